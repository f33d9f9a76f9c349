-- What the tax authority was last told of persons who have been changed since, as JSON: what another computer has
-- reported meanwhile is found by it.
CREATE TABLE IF NOT EXISTS KRV_NSRSCBSB (
    KJYWRID INTEGER, NSRID TEXT, JL TEXT
);
CREATE UNIQUE INDEX IF NOT EXISTS KRV_NSRSCBSB_KEY ON KRV_NSRSCBSB(KJYWRID, NSRID);

-- The same of their deductions, by year.
CREATE TABLE IF NOT EXISTS KRV_ZXFJKC_SCBSB (
    KJYWRID INTEGER, BSND TEXT, NSRID TEXT, JL TEXT
);
CREATE INDEX IF NOT EXISTS KRV_ZXFJKC_SCBSB_KEY ON KRV_ZXFJKC_SCBSB(KJYWRID, BSND, NSRID);
