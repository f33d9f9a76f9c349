#pragma once

#include "ICodeDict.h"
#include "interfaces/frame/Money.h"

// Amounts by which the withholding declaration computes and checks (综合参数).
// Months are "yyyyMM"; what names no month is that of the income month at the last load.
struct IZHCSCodeDict : virtual ICodeDict {
    static constexpr char Guid[] = "{0FB7BA89-3BAB-40E4-9FA2-AB25AA6CB4C2}";

    virtual Money GetAmountA() const = 0; // always 0, as B and C
    virtual Money GetDDZGPJGZ() const = 0; // local average wage
    virtual Money GetZYKCGJJ() const = 0; // upper limit of the housing fund
    virtual Money GetAmountB() const = 0;
    virtual Money GetAmountC() const = 0;
    virtual Money GetYZSFYKCS() const = 0; // monthly basic deduction, with a domicile
    virtual Money GetWZSFYKCS() const = 0; // and without
    virtual Money GetYYCYFYFJJCS() const = 0; // additional deduction
    virtual Money GetDDZGPJGZBySDYF(const QString &month) const = 0;
    virtual Money GetZYKCGJJBySDYF(const QString &month) const = 0;
    virtual Money GetYZSFYKCSBySDYF(const QString &month) const = 0;
    virtual Money GetWZSFYKCSBySDYF(const QString &month) const = 0;
    virtual Money GetYYCYFYFJJCSBySDYF(const QString &month) const = 0;
    virtual QString GetDDZGPJGZ_YXQQ(const QString &month) const = 0; // since when the average wage of that month holds
    virtual QString GetDDZGPJGZ_YXQZ(const QString &month) const = 0; // and until when
    virtual QString GetSBQX(const QString &text) const = 0; // filing deadline; always empty
    virtual Money GetSYJKBXKCSX() const = 0; // upper limit of commercial health insurance
    virtual Money GetTDHYSYJKBXKCSX() const = 0; // the same for certain industries
    virtual Money GetDDZGNDPJGZ() const = 0; // local average wage of a year
    virtual Money GetZYKCNJBySDYF(const QString &month) const = 0; // upper limit of the annuity
    virtual Money GetCJRJMSX() const = 0; // upper limit of the relief for disabled persons
    virtual int GetZFGJJNJJYGZ() const = 0; // how housing fund and annuity are checked; -1 not at all
};
