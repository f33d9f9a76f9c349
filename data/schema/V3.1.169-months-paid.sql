-- FFYF: the months that a downloaded sum stands for, "yyyyMM" joined by commas; null in sums of before.
CREATE TABLE IF NOT EXISTS KRV_YKYJ_WQLJB (FFYF TEXT);
