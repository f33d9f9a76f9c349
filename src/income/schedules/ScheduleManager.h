#pragma once

#include "frame/BusinessObject.h"
#include "income/IncomeMonth.h"
#include "income/Statements.h"
#include "interfaces/income/IMonthRows.h"

struct IColumnInfos;
struct IProgressView;
struct IQueryCondition;

constexpr int ecSchedule = 1000003; // what was entered is at fault; the message is for the user

// What the managers of attached schedules have in common.
class INCOME_API TScheduleManager : public TBusinessObject {
protected:
    explicit TScheduleManager(const char *name);

    template <class Result, class Body>
    Result Run(const char *operation, Result failure, Body &&body)
    {
        return GuardedOrRefused(m_name + '.' + operation, m_error.Get(), failure, std::forward<Body>(body));
    }

    Ref<IErrorInfo> m_error;

private:
    QByteArray m_name;
};

// A manager that holds the schedule of one company and month.
class INCOME_API TMonthScheduleManager : public TScheduleManager, public IMonthRows {
public:
    ResultCode ReSet() override
    {
        Forget();
        return 0;
    }

protected:
    // The tables that the schedule is read from; without any, whatever is stored may change it.
    explicit TMonthScheduleManager(const char *name, QStringList tables = {})
        : TScheduleManager(name), m_tables(std::move(tables))
    { }

    virtual void DoLoad(IProgressView *progress) = 0; // the schedule of m_month
    virtual void DoClear() = 0;

    // Before anything is saved or removed; raises where the month has to stay as it is.
    virtual void RequireOpenMonth() const { }

    // Reads the schedule of the current company unless it is loaded and its tables have stayed as they were. What can't
    // be read whole is empty.
    void Load(const QString &month, bool again, IProgressView *progress = nullptr);
    void Forget();
    void ForgetOtherCompany(); // whose schedule is never shown
    void LoadIfNeeded(const QString &month = {}); // what is loaded, else by default the current month
    void KeepLoaded(); // what was stored just now stands in memory too

    IncomeMonth m_month;

private:
    const QStringList m_tables;
    bool m_loaded = false;
    QString m_version; // of the tables, when the schedule was read
};

// What an operation was given; raises when it is nothing.
template <class T>
T &Given(T *object)
{
    if (!object)
        throw Error(QStringLiteral("Nothing was given"));
    return *object;
}

// Whether a list that is filtered by work number, name and document shows the person, who may be missing.
INCOME_API bool Shows(const IQueryCondition &condition, const INsrItem *person);

// "姓名【%1】证件类型【%2】证件号码【%3】"
INCOME_API QString DescribePerson(const INsrItem *person);

// Whether an operation's parameters hold SAVETYPE=DELETE;
INCOME_API bool OnlyRemoves(const QString &params);

// The columns of a layout file; raises when they can't be read.
INCOME_API Ref<IColumnInfos> RequiredColumns(const QString &layout);
// The caption of the first required column that the record leaves empty, or whose amount is 0.
INCOME_API QString FindEmptyColumn(const TBusinessObject &record, const IColumnInfos &columns);
