-- Payment state of declarations, and what was owed when the last order to pay it was made. WYSBH is the declaration's
-- key; for one that this computer doesn't have, its SBXH.
CREATE TABLE IF NOT EXISTS JKZB (
    KJYWRID INTEGER, WYSBH TEXT,
    KKFHDM TEXT, KKFHMC TEXT,
    SBXH TEXT, BBLB TEXT, SDYF TEXT, NSRID TEXT, SBLX INTEGER DEFAULT 0,
    YBTYE NUMERIC DEFAULT 0, ZNJ NUMERIC DEFAULT 0, JKQX TEXT, DDLSH TEXT
);
CREATE INDEX IF NOT EXISTS JKZB_ORDER ON JKZB(KJYWRID, DDLSH);

-- Orders to pay. JKFS: 1 agreement, 2 UnionPay, 3 voucher for a bank, 4 code, 5 platform. DDZT: 0 sent without an
-- answer so far, 1 issued, 2 being deducted, 3 paid, 4 failed, 5 void, 6 ended.
CREATE TABLE IF NOT EXISTS JKDDB (
    KJYWRID INTEGER, DDLSH TEXT, JKFS INTEGER DEFAULT 0, DDZT INTEGER DEFAULT 0,
    DZSPHM TEXT, HJJE NUMERIC DEFAULT 0, CJSJ TEXT
);
CREATE UNIQUE INDEX IF NOT EXISTS JKDDB_KEY ON JKDDB(KJYWRID, DDLSH);
CREATE INDEX IF NOT EXISTS JKDDB_STATE ON JKDDB(KJYWRID, DDZT);
