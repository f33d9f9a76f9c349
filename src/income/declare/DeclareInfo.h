#pragma once

#include "frame/BusinessObject.h"
#include "frame/Value.h"
#include "income/Export.h"
#include "interfaces/income/IKRV_DeclareInfo.h"

// RowsHere for SQL, of the records "d" of a kind's table: '' when the rows are those that were declared.
INCOME_API QString RowsHereSQL(const QString &reportKind);

// One row of a table of declarations; its columns are the properties.
class INCOME_API TKRV_DeclareInfo : public TBusinessObject, public virtual IKRV_DeclareInfo {
public:
    explicit TKRV_DeclareInfo(const QString &reportKind) : m_reportKind(reportKind) { }

    static const PropertyTable &Table();
    const PropertyTable &Properties() const override { return Table(); }

    QString GetBBLB() const override { return m_reportKind; }
    TDeclareActions GetDeclareActions() const override;
    QString GetStateCaption() const override;
    int QDSY() const override { return 1; }
    void SetQDSY(int) override { }
    TRowsHere RowsHere() const override;
    void SetRowsHere(TRowsHere value) override;

    TELQUIN_VALUE(QString, WYSBH)
    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, KJYF)
    TELQUIN_VALUE(int, SBRS, 0)
    TELQUIN_VALUE(int, SBRC, 0)
    TELQUIN_VALUE(int, SBCS, 1)
    TELQUIN_VALUE(Money, SRE)
    TELQUIN_VALUE(Money, YNSE)
    TELQUIN_VALUE(Money, YINGKJSE)
    TELQUIN_VALUE(Money, YKJSE)
    TELQUIN_VALUE(Money, YBTSE)
    TELQUIN_VALUE(QDateTime, SBSJ, PropertyText::ClearedDate, QTime(0, 0))
    TELQUIN_VALUE(QDateTime, FKSJ, PropertyText::ClearedDate, QTime(0, 0))
    TELQUIN_VALUE(int, SBLX, dtNormal)
    TELQUIN_VALUE(int, SBBZ, 0)
    TELQUIN_VALUE(int, ZFBZ, vsNone)
    TELQUIN_VALUE(QString, ZFPCH)
    TELQUIN_VALUE(int, SBFKBZ, fsNone)
    TELQUIN_VALUE(QString, SBFKXX)
    TELQUIN_VALUE(int, KKFKBZ, psDue)
    TELQUIN_VALUE(QString, KKFKXX)
    TELQUIN_VALUE(QString, YZPZXH)
    TELQUIN_VALUE(QString, YHDZSPHM)
    TELQUIN_VALUE(QString, MD5BM)
    TELQUIN_VALUE(QString, SBLSH)
    TELQUIN_VALUE(QString, YBLSH)
    TELQUIN_VALUE(QString, SBXH)
    TELQUIN_VALUE(QString, YSBLSH)
    TELQUIN_VALUE(int, SYBZ, 0)

private:
    QString m_reportKind;
    int m_GZQDS = 0; // 1: the rows before this amendment aren't kept any more
};

// The state by which other functions decide; 3 is a month that waits to be sent.
INCOME_API int DeclareStateCode(const IKRV_DeclareInfo &record);

// What became of the payment; an older refusal to void the declaration would hide it.
INCOME_API void TakePayment(IKRV_DeclareInfo &record, int state);

// daFeedback, daPay
INCOME_API QString ActionNames(TDeclareActions actions);
