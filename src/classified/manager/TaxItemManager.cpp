#include "TaxItemManager.h"

#include "Public.h"
#include "TaxItem.h"
#include "frame/FormatSQL.h"
#include "frame/Module.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/IncomeQueryCondition.h"
#include "income/Statements.h"
#include "interfaces/classified/IKRV_FLSD_TaxItems.h"
#include "interfaces/classified/IKRV_FLSD_TaxQueryCondition.h"
#include "interfaces/income/IKRV_DeclareManager.h"

// A group of classified income. Its name stands in messages and reports, its caption on its import template.
struct TaxItemGroup {
    const char *sdxm; // of new rows
    const char *name;
    const char *caption;
    const char *columns;
    const char *codes;
    const char *closedCode; // still listed, but not for new rows
    Ref<IIncomeRow> (*makeRow)();
};

namespace {

class TKRV_FLSD_TaxItems final : public TIncomeRows, public IKRV_FLSD_TaxItems { };

class TKRV_FLSD_TaxQueryCondition final : public TIncomeQueryCondition, public IKRV_FLSD_TaxQueryCondition { };

template <class Row>
Ref<IIncomeRow> Make()
{
    return Ref<IIncomeRow>(new Row);
}

constexpr TaxItemGroup Interest{
    "0701",
    "利息股息红利所得",
    "利息、股息、红利所得",
    "KRV_FLSD_LXGXHLSD",
    "0701,0702,0703,0704,0705,0706,0707,0708,0799,0709",
    "0707",
    &Make<TKRV_FLSD_TaxItemLGH>,
};
constexpr TaxItemGroup Lease{
    "0899", "财产租赁所得", "财产租赁所得", "KRV_FLSD_CCZLSD", "0801,0899", "", &Make<TKRV_FLSD_TaxItemCCZL>,
};
constexpr TaxItemGroup Occasional{
    "1001",
    "偶然所得",
    "偶然所得",
    "KRV_FLSD_ORSD",
    "1001,1002,1003,1004,1005,1006,1008,1099",
    "",
    &Make<TKRV_FLSD_TaxItemORSD>,
};
constexpr TaxItemGroup Transfer{
    "0904",
    "财产转让所得",
    "财产转让所得",
    "KRV_FLSD_CCZRSD",
    "0902,0904,0905,0999",
    "",
    &Make<TKRV_FLSD_TaxItemCCZRSD>,
};

class TKRV_FLSD_TaxItemManagerCCZL final : public TKRV_FLSD_TaxItemManager, public IKRV_FLSD_TaxItemManagerCCZL {
public:
    TKRV_FLSD_TaxItemManagerCCZL() : TKRV_FLSD_TaxItemManager(Lease) { }
};

class TKRV_FLSD_TaxItemManagerORSD final : public TKRV_FLSD_TaxItemManager, public IKRV_FLSD_TaxItemManagerORSD {
public:
    TKRV_FLSD_TaxItemManagerORSD() : TKRV_FLSD_TaxItemManager(Occasional) { }
};

class TKRV_FLSD_TaxItemManagerCCZRSD final : public TKRV_FLSD_TaxItemManager, public IKRV_FLSD_TaxItemManagerCCZRSD {
public:
    TKRV_FLSD_TaxItemManagerCCZRSD() : TKRV_FLSD_TaxItemManager(Transfer) { }
};

// Two of its items may no longer be declared: interest on savings and the commercial pension.
class TKRV_FLSD_TaxItemManagerLGH final : public TKRV_FLSD_TaxItemManager, public IKRV_FLSD_TaxItemManagerLGH {
public:
    TKRV_FLSD_TaxItemManagerLGH() : TKRV_FLSD_TaxItemManager(Interest) { }

    int CheckExistSSDYXSYYLJ() override;
    bool CanDeclare() override;
    bool ExistInvalidData() override;
    bool GetInvalidDataInfo(QString &message, const QString &month) override;
    int DeleteInvalidData(const QString &month) override;

private:
    static QString Savings() { return GetSDXMCodeDict()->GetCode0707(); }
    int Refuse(const QString &sdxm, int result);
};

const QString Line = QString(51, QLatin1Char('='));

QString RowsOf(const QString &sdxm)
{
    return FormatSQL(QStringLiteral("FROM KRV_FLSD_MXB WHERE KJYWRID=%d AND SDXM=%q"),
                     {IncomeMonth::Current().company, sdxm});
}

QString RowsOf(const QString &sdxm, const QString &month)
{
    return RowsOf(sdxm) + QStringLiteral(" AND SDYF=") + QuoteSQL(month);
}

bool Exist(const QString &rows, int errorCode)
{
    return !Select(QStringLiteral("SELECT 1 ") + rows + QStringLiteral(" LIMIT 1"), {}, errorCode)->Eof();
}

} // namespace

TKRV_FLSD_TaxItemManager::TKRV_FLSD_TaxItemManager(const TaxItemGroup &group)
    : TIncomeItemManager("TKRV_FLSD_TaxItemManager", QString::fromLatin1(group.sdxm)), m_group(group)
{ }

QString TKRV_FLSD_TaxItemManager::GetItemName() const
{
    return QString::fromUtf8(m_group.name);
}

QString TKRV_FLSD_TaxItemManager::GetItemCaption() const
{
    return QString::fromUtf8(m_group.caption);
}

Ref<IIncomeRow> TKRV_FLSD_TaxItemManager::MakeRow() const
{
    return m_group.makeRow();
}

Ref<IIncomeRows> TKRV_FLSD_TaxItemManager::MakeRows() const
{
    return Ref<IIncomeRows>(new TKRV_FLSD_TaxItems);
}

Ref<IIncomeQueryCondition> TKRV_FLSD_TaxItemManager::MakeCondition() const
{
    return Ref<IIncomeQueryCondition>(new TKRV_FLSD_TaxQueryCondition);
}

QString TKRV_FLSD_TaxItemManager::DoGetColumnConfigName() const
{
    return QString::fromLatin1(m_group.columns);
}

QStringList TKRV_FLSD_TaxItemManager::DoGetSDXMList() const
{
    return QString::fromLatin1(m_group.codes).split(QLatin1Char(','));
}

bool TKRV_FLSD_TaxItemManager::IsOwnSDXM(const QString &code) const
{
    return code != QLatin1String(m_group.closedCode) && DoGetSDXMList().contains(code);
}

IKRV_DeclareManager *TKRV_FLSD_TaxItemManager::Declarations() const
{
    return DeclareManager();
}

int TKRV_FLSD_TaxItemManagerLGH::Refuse(const QString &sdxm, int result)
{
    Fail(ecMessage,
         QStringLiteral("申报数据中存在所得项目【%1】，不能申报。").arg(GetSDXMCodeDict()->GetNameByCode(sdxm)));
    return result;
}

int TKRV_FLSD_TaxItemManagerLGH::CheckExistSSDYXSYYLJ()
{
    constexpr int exists = 5;
    return Run("CheckExistSSDYXSYYLJ", -1, [&] {
        GetErrorInfo()->Clear();
        const QString pension = GetSDXMCodeDict()->GetCode0708();
        return Exist(RowsOf(pension, IncomeMonth::Current().month), ecDatabase) ? Refuse(pension, exists) : 0;
    });
}

bool TKRV_FLSD_TaxItemManagerLGH::ExistInvalidData()
{
    return Run("ExistInvalidData", false, [&] {
        GetErrorInfo()->Clear();
        return Exist(RowsOf(Savings()), ecMessage);
    });
}

bool TKRV_FLSD_TaxItemManagerLGH::GetInvalidDataInfo(QString &message, const QString &month)
{
    return Run("GetInvalidDataInfo", false, [&] {
        GetErrorInfo()->Clear();
        IKRV_DeclareManager *const declarations = Declarations();
        if (declarations && declarations->IsDeclared())
            return false;
        const Ref<IDBQuery> query =
            Select(QStringLiteral("SELECT DISTINCT NSRID ") + RowsOf(Savings(), month), {}, ecMessage);
        if (query->RecordCount() == 0)
            return false;
        message =
            QStringLiteral("根据《财政部 Varnholt关于储蓄存款利息所得有关个人所得税政策的通知》（财税〔2008〕132号），"
                           "Morvane不支持填报\"储蓄存款利息所得\"。系统将为您清除以下人员的数据。\r\n")
            + Line;
        IDBValue *const nsrid = query->Record()->Value(0);
        for (; !query->Eof(); query->Next()) {
            if (const INsrItem *person = FindItemPerson(nsrid->AsText())) {
                message += QStringLiteral("\r\n%1[%2：%3]")
                               .arg(person->XM(), GetZZLXCodeDict()->GetNameByCode(person->ZZLX()), person->ZZHM());
            }
        }
        Refuse(Savings(), 0);
        return true;
    });
}

int TKRV_FLSD_TaxItemManagerLGH::DeleteInvalidData(const QString &month)
{
    return Run("DeleteInvalidData", -1, [&] {
        GetErrorInfo()->Clear();
        Transaction transaction(GlobalDKDJMechanism());
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        Execute(command.Get(), QStringLiteral("DELETE ") + RowsOf(Savings(), month), {});
        const qint64 count = command->ChangedRows();
        if (count > 0 && Summarize() != 0)
            return -1;
        Commit(transaction);
        ForgetTotals();
        GetErrorInfo()->SetMessage(
            QStringLiteral("%1\r\n共处理[%2]条信息，删除成功[%2]条。\r\n%1").arg(Line).arg(count));
        return 0;
    });
}

bool TKRV_FLSD_TaxItemManagerLGH::CanDeclare()
{
    // A check that could not run keeps the month back too.
    if (CheckExistSSDYXSYYLJ() != 0)
        return false;
    QString message;
    return !GetInvalidDataInfo(message, IncomeMonth::Current().month) && GetErrorInfo()->GetMessage().isEmpty();
}

static const ServiceRegistration<IKRV_FLSD_TaxItemManagerLGH, TKRV_FLSD_TaxItemManagerLGH> lgh;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerCCZL, TKRV_FLSD_TaxItemManagerCCZL> cczl;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerORSD, TKRV_FLSD_TaxItemManagerORSD> orsd;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerCCZRSD, TKRV_FLSD_TaxItemManagerCCZRSD> cczrsd;
