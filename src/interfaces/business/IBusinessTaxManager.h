#pragma once

#include "IAttachedRows.h"
#include "IHDXXManager.h"
#include "ISCJYDecFeedManager.h"

#include <QStringList>

struct IDonationSchedule;

enum TRowStatus { rsUnchanged = 0, rsChanged = 1, rsDeleted = 2, rsNew = 3 }; // UPDATESTATUS

struct IYJXXItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{F0AC111D-27F8-4C7E-8F6A-7A70A8726209}";

    YJXX_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

// What belongs to an investor's row, each with getter and setter. Only the declaration's record may be missing.
#define INVESTOR_PARTS(PART)                                                                                           \
    PART(IJMSXItems, JMSXItems)                                                                                        \
    PART(ISYJKBXItems, SYJKBXItems)                                                                                    \
    PART(ISYYLBXItems, SYYLBXItems)                                                                                    \
    PART(IYJXXItem, YJXXItem)                                                                                          \
    PART(IHDXXTZZItem, HDXXTZZItem)                                                                                    \
    PART(ISSXDItem, SSXDItem)                                                                                          \
    PART(IDonationSchedule, ScheduleItem)                                                                              \
    PART(ISCJYDeclareInfo, DeclareInfo)

// An investor in a declaration of business income. AssignFrom copies its parts too.
struct IBusinessInvestor : virtual IBusinessObject {
    INVESTOR_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
#define PART(Type, Name)                                                                                               \
    virtual Type *Get##Name() const = 0;                                                                               \
    virtual void Set##Name(Type *value) = 0;
    INVESTOR_PARTS(PART)
#undef PART
    virtual bool SBLock() const = 0; // declared, or sent and not answered: nothing changes it
};

// What a declaration says of the company, the same for all investors.
struct IBusinessCompany : virtual IBusinessObject {
    VALUE_ACCESS(QString, SKSSQQ)
    VALUE_ACCESS(QString, SKSSQZ)
    VALUE_ACCESS(int, QYLX)
    virtual bool Equals(IBusinessObject *other) const = 0;
};

// What the managers of advance declarations and annual settlements have in common. Each holds one period, "yyyy-MM-dd".
// Results are 0, or -1 with the reason in the error info, unless said otherwise; rows are investors of its kind.
struct IBusinessTaxManager : virtual IBusinessObject {
    virtual IErrorInfo *GetErrorInfo() = 0;
    // Opens a period. The annual settlement also takes over what the assessment says: 1 when it has changed.
    virtual ResultCode Init(const QString &skssqq, const QString &skssqz) = 0;
    // Builds the declaration afresh from the authority's assessment. Nothing is stored.
    virtual ResultCode InitByHDXX(const QString &skssqq, const QString &skssqz) = 0;
    virtual ResultCode DownloadYJXX(const QString &skssqq, const QString &skssqz, IItems *rows,
                                    IProgressView *progress) = 0;
    virtual ResultCode CalculateTax() = 0; // all rows that aren't locked; the message names those that failed
    virtual ResultCode CalculateTaxForTZZItem(IBusinessInvestor *row) = 0;
    virtual ResultCode CheckDataForTZZItem(IBusinessInvestor *row) = 0;

    // Corrections of what was declared. 4: ask before the start; 1: ask the message before it is withdrawn.
    virtual ResultCode CheckCanRunGZForTZZItem(IBusinessInvestor *row) = 0;
    virtual ResultCode RunGZ(IItems *rows, IProgressView *progress) = 0;
    virtual ResultCode CheckCanRollBackGZForTZZItem(IBusinessInvestor *row) = 0;
    virtual ResultCode RollBackGZ(IItems *rows, IProgressView *progress) = 0;
};
