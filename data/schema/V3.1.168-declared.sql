-- What the tax authority has of each month, as it last said: number and time of the declaration that holds, its tax, and
-- what of that is still owed (less than nothing: overpaid).
CREATE TABLE IF NOT EXISTS KRV_SBJLB (
    KJYWRID INTEGER, BBLB TEXT, SDYF TEXT, SBLSH TEXT, SBXH TEXT, SBSJ TEXT, YBTSE NUMERIC DEFAULT 0,
    YBTYE NUMERIC DEFAULT 0
);
CREATE UNIQUE INDEX IF NOT EXISTS KRV_SBJLB_KEY ON KRV_SBJLB(KJYWRID, BBLB, SDYF);
