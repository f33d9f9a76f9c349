#pragma once

#include "frame/BusinessObject.h"
#include "frame/Error.h"
#include "frame/Guarded.h"
#include "frame/Transaction.h"
#include "income/IncomeMonth.h"
#include "interfaces/IDBMechanism.h"
#include "interfaces/IMonthRows.h"

struct IColumnInfos;
struct IProgressView;
struct IQueryCondition;

constexpr int ecSchedule = 1000003; // what was entered is at fault; the message is for the user

// Ends an operation with an error for the user.
class Refusal : public Error {
public:
    Refusal(int code, const QString &message) : Error(message), code(code) { }

    const int code;
};

// What the managers of attached schedules have in common.
class TScheduleManager : public TBusinessObject {
protected:
    explicit TScheduleManager(const char *name);

    // The body guarded under the operation's full name; a Refusal ends it with its own code.
    template <class Result, class Body>
    Result Run(const char *operation, Result failure, Body &&body)
    {
        return Guarded((m_name + '.' + operation).constData(), m_error.Get(), failure, [&]() -> Result {
            try {
                return body();
            } catch (const Refusal &refusal) {
                m_error->SetError(refusal.code, refusal.Message());
                return failure;
            }
        });
    }

    Ref<IErrorInfo> m_error;

private:
    QByteArray m_name;
};

// A manager that holds the schedule of one company and month.
class TMonthScheduleManager : public TScheduleManager, public IMonthRows {
public:
    int ReSet() override
    {
        Forget();
        return 0;
    }

protected:
    using TScheduleManager::TScheduleManager;

    virtual void DoLoad(IProgressView *progress) = 0; // the schedule of m_month
    virtual void DoClear() = 0;

    // Reads the schedule of the current company unless it is loaded. What can't be read whole is empty.
    void Load(const QString &month, bool again, IProgressView *progress = nullptr);
    void Forget();
    void ForgetOtherCompany(); // whose schedule is never shown
    void LoadIfNeeded(const QString &month = {}); // when nothing is loaded; by default the current month

    IncomeMonth m_month;

private:
    bool m_loaded = false;
};

// What an operation was given; raises when it is nothing.
template <class T>
T &Given(T *object)
{
    if (!object)
        throw Error(QStringLiteral("Nothing was given"));
    return *object;
}

QString DatabaseFailure(); // what the user reads when a statement fails

// The rows of a statement. All of these raise on failure.
Ref<IDBQuery> OpenQuery(const QString &sql, std::initializer_list<DBValue> values);
Ref<IDBQuery> OpenQuery(const QString &sql, std::initializer_list<DBValue> values, int code, const QString &failure);
void Commit(Transaction &transaction);
void Execute(IDBCommand *command, const QString &sql, std::initializer_list<DBValue> values, int code = ecDatabase);

// Whether a list that is filtered by work number, name and document shows the person, who may be missing.
bool Shows(const IQueryCondition &condition, const INsrItem *person);

// "姓名【%1】证件类型【%2】证件号码【%3】"
QString DescribePerson(const INsrItem *person);

// The columns of a layout file, all of which a record has to fill; raises when they can't be read.
Ref<IColumnInfos> RequiredColumns(const QString &layout);
// The caption of the first column that the record leaves empty, or whose amount is 0.
QString FindEmptyColumn(const TBusinessObject &record, const IColumnInfos &columns);
