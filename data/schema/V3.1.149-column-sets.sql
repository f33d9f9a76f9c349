-- How the users want the columns of a list: one row a column, under the name of the list.
CREATE TABLE IF NOT EXISTS LBSZB (
    LBMC TEXT, PropName TEXT,
    OrderNumber INTEGER DEFAULT 0,
    Shown INTEGER DEFAULT 1,
    TotalState INTEGER DEFAULT -1, -- 1 totalled, 0 not, -1 cannot be
    Width INTEGER DEFAULT 0,
    SortDirection INTEGER DEFAULT 0 -- 1 ascending, 2 descending
);
CREATE INDEX IF NOT EXISTS LBSZB_KEY ON LBSZB(LBMC);
