#pragma once

#include "IAttachedRows.h"

#include <QStringList>

// A reduction for talents: where it holds (leading digits of the tax office's code) and for which entry of the white
// list. The user may change the amount when CanEdit is set.
struct IGDRCJMSXItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{6BDA50C9-6E45-4A8B-8CF9-EA1D595D6F66}";

    TALENT_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

// What the reduction of a talent is computed from.
struct IGDRCJMSECALItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{CA7F0DFE-252A-4DF2-8FAA-C5250A24496B}";

    TALENT_INPUT_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

// Reductions and tax treaties of investors.
struct IJMSXManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{51D4702A-CC47-4629-98DC-89D2EEC54832}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode LoadJMSXItems(const QString &skssqq, const QString &skssqz, int bblb,
                                     Ref<IJMSXItems> &items) = 0;
    virtual ResultCode CheckJMSX(IJMSXItems *items) = 0; // 4: ask the message
    virtual ResultCode DeleteJMSX(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) = 0;
    virtual ResultCode SaveJMSX(IJMSXItems *items) = 0;
    virtual Ref<IJMSXItem> NewJMSXItem() = 0;
    virtual Ref<IJMSXItems> NewJMSXItems() = 0;

    virtual Ref<ISSXDItem> NewSSXDItem() = 0;
    virtual ResultCode SaveSSXD(ISSXDItem *item) = 0; // nothing for who isn't in the register
    virtual ResultCode LoadSSXDItem(const QString &nsrid, const QString &skssqq, const QString &skssqz, int bblb,
                                    Ref<ISSXDItem> &item) = 0;
    virtual ResultCode DeleteSSXD(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) = 0;

    // The tax of individual businesses is halved: computes that row of the list from the taxable income and all other
    // reductions. 1 when its amount has changed.
    virtual ResultCode CalcGtgshGbzs(IJMSXItems *items, Money taxable, Money otherReductions) = 0;
    virtual bool IsGtgsjbzsApplicable(const QString &skssqq, const QString &skssqz) = 0;
    // Names of the reductions to choose from, each ended by a line break.
    virtual void InitJMSX(const QString &skssqq, const QString &skssqz, const QStringList &talentCodes,
                          QString &names) = 0;

    virtual bool IsGDRCJMDQ() = 0; // the company is where talents have a reduction
    virtual Money CalculateGdrcJmse(IGDRCJMSECALItem *item) = 0;
    virtual IGDRCJMSXItem *GetGDRCJMSXItemByJMSXDM(const QString &jmsxdm) = 0; // null when absent, as below
    virtual Ref<IGDRCJMSECALItem> NewGDRCJMSECALItem() = 0;
    virtual IGDRCJMSXItem *GetGDRCJMSXXXByBMDYWLX(const QStringList &talentCodes) = 0; // the first that holds here
    virtual QStringList GetGDRCJMSXDMList() = 0;
};
