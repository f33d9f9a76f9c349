#pragma once

#include "Columns.h"

struct IErrorInfo;
struct INsrItem;

// What belongs to an investor's row of a declaration. It takes its key from there when it is stored. In all managers
// results are 0, or -1 with the reason in the error info; saving only adds: what was there is deleted before.

struct IAttachedRow : virtual IBusinessObject {
    ATTACHED_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

struct IJMSXItem : virtual IAttachedRow {
    static constexpr char Guid[] = "{7BBD1485-29F7-4BD4-9D23-E17C15C421F4}";

    JMSX_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

struct ISYJKBXItem : virtual IAttachedRow {
    static constexpr char Guid[] = "{94CA9F0A-56C7-4F17-9048-EA451464B648}";

    SYJKBX_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

struct ISYYLBXItem : virtual IAttachedRow {
    static constexpr char Guid[] = "{D51715A3-452B-4F14-9503-EDBFAAFAF8B4}";

    SYYLBX_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

template <class Item>
struct IAttachedRows : virtual IItems {
    virtual Item *GetItem(int index) const = 0;
    virtual void Assign(const IItems *source) = 0; // copies of its rows
    virtual Money GetTotal() const = 0; // reduction, or what is deducted in the period
};

struct IJMSXItems : virtual IAttachedRows<IJMSXItem> {
    static constexpr char Guid[] = "{678D5BBA-EC98-43BC-B12C-FEF4B21E582F}";

    virtual IJMSXItem *Find(const QString &jmsxdm, const QString &jmxzdm) const = 0; // the last one, null when absent
};
struct ISYJKBXItems : virtual IAttachedRows<ISYJKBXItem> { };
struct ISYYLBXItems : virtual IAttachedRows<ISYYLBXItem> {
    static constexpr char Guid[] = "{54E7BE06-F60C-40E7-A6BB-B78127181F4E}";
};

// What a tax treaty exempts. UPDATESTATUS 2 deletes it when it is saved.
struct ISSXDItem : virtual IAttachedRow {
    static constexpr char Guid[] = "{50FEAEDB-2957-4B26-A3FF-F08974B2FEAF}";

    SSXD_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
    VALUE_ACCESS(int, KJYWRID)
    VALUE_ACCESS(int, UPDATESTATUS)
    virtual QString XDGJDM() const = 0; // the person's nationality
    virtual QString SSXDMCJTK() const = 0; // name and article of the treaty
    virtual INsrItem *GetNsr() const = 0; // null when the person left the register
    virtual void SetNsr(INsrItem *person) = 0;
};

struct ISYJKBXManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{6143527D-BB9E-4F5E-B262-219F6B0FBAE9}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode LoadSYJKBXItems(const QString &skssqq, const QString &skssqz, int bblb,
                                       Ref<ISYJKBXItems> &items) = 0;
    virtual ResultCode CheckSYJKBX(ISYJKBXItems *items) = 0;
    virtual ResultCode DeleteSYJKBX(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) = 0;
    virtual ResultCode SaveSYJKBX(ISYJKBXItems *items) = 0;
    virtual Ref<ISYJKBXItem> NewSYJKBXItem() = 0;
    virtual Ref<ISYJKBXItems> NewSYJKBXItems() = 0;
};

struct ISYYLBXManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{7EA1E07F-40B8-4F94-A0B1-3246D40140C5}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode LoadSYYLBXItems(const QString &skssqq, const QString &skssqz, int bblb,
                                       Ref<ISYYLBXItems> &items) = 0;
    // The rows may deduct 6 % of the income's share (in percent), and 1,000 for each month until the date.
    virtual ResultCode CheckSYYLBX(const QString &ignored, const QString &date, Money income, Money share,
                                   ISYYLBXItems *items) = 0;
    virtual ResultCode DeleteSYYLBX(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) = 0;
    virtual ResultCode SaveSYYLBX(ISYYLBXItems *items) = 0;
    virtual Ref<ISYYLBXItem> NewSYYLBXItem() = 0;
    virtual Ref<ISYYLBXItems> NewSYYLBXItems() = 0;
};
