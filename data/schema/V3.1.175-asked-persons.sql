-- Up to when the tax authority has been asked about persons: their deductions (ZXFJKC) or pensions (GRYLJ) of a year, by
-- its clock, under the archive numbers of that time. Whoever has no row is asked about as a whole, so each installation
-- begins with none.
CREATE TABLE IF NOT EXISTS KRV_NSRCXB (
    KJYWRID INTEGER, YWLB TEXT, BSND TEXT, NSRID TEXT, ZRRDZDAH TEXT, CXSJ TEXT
);
CREATE UNIQUE INDEX IF NOT EXISTS KRV_NSRCXB_KEY ON KRV_NSRCXB(KJYWRID, YWLB, BSND, NSRID);
