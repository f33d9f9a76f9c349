-- Under which department's number the tax authority has a month: empty for what was declared before there was one.
CREATE TABLE IF NOT EXISTS KRV_SBJLB (
    KJYWRID INTEGER, BBLB TEXT, SDYF TEXT, SBLSH TEXT, SBXH TEXT, SBSJ TEXT, YBTSE NUMERIC DEFAULT 0,
    YBTYE NUMERIC DEFAULT 0, BMBH TEXT
);
