#pragma once

#include "frame/Quantities.h"
#include "income/rows/IncomeRow.h"
#include "interfaces/classified/IKRV_FLSD_XSGItem.h"

// What one person got for restricted shares of one stock, sold at one price from one account.
class TKRV_FLSD_XSGItem final : public TIncomeRow, public IKRV_FLSD_XSGItem {
public:
    const PropertyTable &Properties() const override;

    ResultCode Verify(QString &propName, const QString &params) override; // finds the first fault only

    int GetSLList(QString &list, int &defaultIndex) override;

    // By which two rows of a month are one.
    QString Transfer() const;

protected:
    int DoCalcTax(const QString &params) override;

private:
    QString m_ZQZH;
    QString m_GPDM;
    QString m_GPMC;
    SixDecimals m_MGJSJG;
    qint64 m_ZRGFS = 0;
    int m_SFTGCCYZPZ = 1; // -1 when a sheet doesn't say
    Money m_XSGYZ;
    Money m_HLSF;
    Money m_XSGYZHHLSFXJ;
};
