-- An order that was refused, or never arrived, leaves its debts to the order before: YDDLSH names that, and SBYY tells
-- why it had failed.
CREATE TABLE IF NOT EXISTS JKZB (
    YDDLSH TEXT DEFAULT ''
);
CREATE TABLE IF NOT EXISTS JKDDB (
    SBYY TEXT DEFAULT ''
);

-- Whom somebody has named as his spouse.
CREATE INDEX IF NOT EXISTS KRV_ZXFJKC_JTCYB_SPOUSE ON KRV_ZXFJKC_JTCYB(KJYWRID, BSND, ZZHM);
