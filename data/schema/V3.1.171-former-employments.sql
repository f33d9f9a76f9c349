-- What persons were employed as before their present employment: kind, first and last day. Who comes back, or does other
-- work since, was somebody else in the months before. Without a last day it went on until the next one began.
CREATE TABLE IF NOT EXISTS KRV_NSRRZLSB (
    KJYWRID INTEGER, NSRID TEXT, RZSGLX INTEGER, RZSGRQ TEXT, LZRQ TEXT
);
CREATE INDEX IF NOT EXISTS KRV_NSRRZLSB_KEY ON KRV_NSRRZLSB(KJYWRID, NSRID);
