-- What the tax authority has of a company without a department's number, as it last said: it counts for the year of each
-- department, though it is the month of but one (KRV_SBJLB) or of none.
CREATE TABLE IF NOT EXISTS KRV_QYSBJLB (
    DJXH TEXT, BBLB TEXT, SDYF TEXT, SBLSH TEXT
);
CREATE UNIQUE INDEX IF NOT EXISTS KRV_QYSBJLB_KEY ON KRV_QYSBJLB(DJXH, BBLB, SDYF);
