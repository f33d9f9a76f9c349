#include "IncomeItemManager.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/ResultFile.h"
#include "income/Statements.h"
#include "income/Steps.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QSet>

namespace {

enum {
    ecDeclared = 2002004,
    ecRowsOfMonth = 2002025,
    ecNoFormerMonth = 2002026,
};
constexpr int NothingCopied = 6;
constexpr char InsertRows[] = "SAVETYPE=INSERT;";

const QString NewLine = QStringLiteral("\r\n");

// The messages of a row's findings of one type, Error or Hint.
QStringList Findings(const IIncomeRow &row, const char *type)
{
    QStringList messages;
    for (const QJsonValue &finding : QJsonDocument::fromJson(row.ErrorMsg().toUtf8()).array()) {
        if (finding[QLatin1String("Type")].toString() == QLatin1String(type))
            messages += finding[QLatin1String("ErrorMsg")].toString();
    }
    return messages;
}

QString Describe(const INsrItem &person)
{
    return QStringLiteral("姓名[%1] 证件类型[%2] 证件号码[%3]，")
        .arg(person.XM(), GetZZLXCodeDict()->GetNameByCode(person.ZZLX()), person.ZZHM());
}

// Why a person's row of last month isn't taken over, if so.
QString RefuseCopy(const INsrItem &person, const QString &month, bool hasRow)
{
    if (!IsPastMonth()) {
        if (person.RZSGLX() != GetRZSGCYLXCodeDict()->GetEmployeeCode().toInt())
            return QStringLiteral("人员类型为[非雇员]。");
        if (person.NSRZT() != 0)
            return QStringLiteral("人员状态为[非正常]。");
    }
    if (hasRow)
        return QStringLiteral("该人员数据已存在，不能覆盖。");
    if (GetBaseFuncs()->PeriodOfDate(person.RZSGRQ()) > month)
        return QStringLiteral("人员[任职受雇日期]大于当前月份。");
    return {};
}

} // namespace

void TIncomeItemManager::RequireOpenMonth() const
{
    IKRV_DeclareManager *const declarations = Declarations();
    if (declarations && declarations->IsDeclared()) {
        throw Refusal(
            ecDeclared,
            QStringLiteral("发放月份[%1]的数据已经正常申报，不能再重新生成数据！").arg(declarations->GetSDYF()));
    }
}

// The persons of the given rows, or of the stored ones of a month; having chooses among these by their sums.
QSet<QString> TIncomeItemManager::PersonsOfRows(const IIncomeRows *rows, const QString &month, const char *having) const
{
    QSet<QString> persons;
    for (int index = 0; rows && index < rows->GetCount(); ++index)
        persons.insert(rows->GetTaxItem(index)->NSRID());
    if (rows)
        return persons;
    const QString table = GetTableName();
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID FROM %1 WHERE KJYWRID=? AND SDYF=?%2 GROUP BY NSRID %3")
                   .arg(table, ItemCondition(), QString::fromLatin1(having)),
               {IncomeMonth::Current().company, month}, ecRowsOfMonth,
               QStringLiteral("查询[%1]表[%2]所得月份的明细数据出错。").arg(table, month));
    for (IDBValue *const nsrid = query->Record()->Value(0); !query->Eof(); query->Next())
        persons.insert(nsrid->AsText());
    return persons;
}

ResultCode TIncomeItemManager::LoadNsrByOption(Ref<INsrItems> &persons, bool clear, IIncomeRows *rows, int option,
                                               IProgressView *progress, const QString &month)
{
    return Run("LoadNsrByOption", -1, [&] {
        if (!Ready()
            || (option != prWithoutRows && option != prWithoutIncome && option != prWithIncome
                && option != prNoLongerFit))
            return -1;
        ITaxNsrManager *const reg = GetTaxNsrManager();
        if (!reg)
            return Fail(ecException, QStringLiteral("创建纳税人管理接口失败！"));
        if (!persons)
            persons = reg->NewNsrItems();
        if (clear)
            persons->Clear();

        const char *const having = option == prWithoutIncome ? "HAVING SUM(SRE)=0"
            : option == prWithIncome                         ? "HAVING SUM(SRE)<>0"
                                                             : "";
        const QString wanted = month.trimmed();
        const QSet<QString> known =
            PersonsOfRows(rows, wanted.isEmpty() ? IncomeMonth::Current().month : wanted, having);
        INsrItems *const all = reg->GetAllNsrItems();
        const int count = all->GetCount();
        Steps steps(progress, QStringLiteral("正在查询[%1]纳税人[%2/%3]").arg(GetItemName()), count);
        for (int index = 0; index < count; ++index) {
            steps.MoveTo(index);
            INsrItem *const person = all->GetNsrItem(index);
            if (known.contains(person->NSRID()) == (option == prWithoutRows))
                continue;
            const bool mustFit = option == prWithoutRows;
            if (mustFit || option == prNoLongerFit) {
                if (DoFilterNsr(*person, nullptr).has_value() == mustFit)
                    continue;
            }
            persons->AddNsrItem(person);
        }
        return 0;
    });
}

ResultCode TIncomeItemManager::GenerateZeroSRObjects(INsrItems *persons, IIncomeRows *target, IProgressView *progress,
                                                     const QString &params)
{
    return Run("GenerateZeroSRObjects", -1, [&] {
        m_error->Clear();
        if (!Ready())
            return -1;
        RequireOpenMonth();
        return DoGenerateZeroSRObjects(*persons, target ? *target : *m_queryItems, progress, params);
    });
}

int TIncomeItemManager::DoGenerateZeroSRObjects(INsrItems &persons, IIncomeRows &target, IProgressView *progress,
                                                const QString &params)
{
    const QString sdxm = GetBaseFuncs()->GetValue(params, QStringLiteral("SDXM"));
    const QString source = GetBaseFuncs()->GetValue(params, QStringLiteral("SJLY"));
    const Ref<IIncomeRows> rows = NewTaxItems();
    QStringList refused;
    {
        const int count = persons.GetCount();
        Steps steps(progress, QStringLiteral("正在准备生成数据[%1/%2]，请稍等"), count);
        for (int index = 0; index < count; ++index) {
            steps.MoveTo(index);
            INsrItem *const person = persons.GetNsrItem(index);
            Ref<IIncomeRow> row = MakeRow();
            row->SetSDXM(sdxm);
            if (NewTaxItem(row) != 0)
                return -1;
            row->SetNSRID(person->NSRID());
            row->SetNsr(person);
            if (!source.isEmpty())
                row->SetSJLY(source.toInt());
            if (row->CalcTax({}) != 0) {
                refused += Describe(*person) + QStringLiteral("计算税款失败。");
                continue;
            }
            QString caption;
            (void)VerifyObject(row.Get(), caption, QString::fromLatin1(InsertRows));
            const QStringList errors = Findings(*row, "Error");
            for (const QString &message : errors)
                refused += Describe(*person) + message;
            if (errors.isEmpty())
                rows->AddTaxItem(row.Get());
        }
    }
    m_error->Clear();
    if (SaveGenerated(*rows, &target, refused, progress) < 0)
        return -1;
    if (!refused.isEmpty())
        ReplaceResultFile(refused.join(NewLine));
    return 0;
}

ResultCode TIncomeItemManager::ImportFromPreMonth(const QString &month, QString &, IIncomeRows *target,
                                                  IProgressView *progress)
{
    return Run("ImportFromPreMonth", -1, [&] {
        m_error->Clear();
        if (!Ready())
            return -1;
        if (!SupportsPreMonthCopy())
            return Fail(ecMessage, QStringLiteral("当前所得不支持复制上月数据。"));
        RequireOpenMonth();
        return DoImportFromPreMonth(month, target, progress);
    });
}

int TIncomeItemManager::DoImportFromPreMonth(const QString &month, IIncomeRows *target, IProgressView *progress)
{
    const QString former = GetBaseFuncs()->PrevPeriod(month);
    const QString current = IncomeMonth::Current().month;
    if (former >= current) {
        return Fail(ecNoFormerMonth,
                    QStringLiteral("不支持从[%1]所得月份数据生成[%2]所得月份明细数据。").arg(former, current));
    }
    const Ref<IIncomeQueryCondition> condition = MakeCondition(); // of all items of the group
    condition->SetSDYF_Q(former);
    condition->SetSDYF_Z(former);
    Ref<IIncomeRows> source = NewTaxItems();
    if (LoadObjects(source, true, false, condition.Get(), progress, nullptr) != 0)
        return -1;
    const int count = source->GetCount();
    if (count == 0)
        return 0;

    const QSet<QString> known = PersonsOfRows(nullptr, month, "");
    const QDate first = GetBaseFuncs()->PeriodFirstDay(month);
    const QDate last = GetBaseFuncs()->PeriodLastDay(month);
    const QString paid = GlobalSystemBusinessInfo()->KJYF();
    const Ref<IIncomeRows> rows = NewTaxItems();
    QStringList refused;
    QStringList hints;
    {
        Steps steps(progress, QStringLiteral("正在重新算税[%1/%2]"), count);
        for (int index = 0; index < count; ++index) {
            steps.MoveTo(index);
            IIncomeRow *const row = source->GetTaxItem(index);
            INsrItem *const person = FindItemPerson(row->NSRID());
            if (!person) {
                refused += QStringLiteral("存在无对应人员的无效数据。");
                LogMessage(QStringLiteral("%1.ImportFromPreMonth NSRID【%2】无对应人员信息。")
                               .arg(QString::fromLatin1(m_name), row->NSRID()));
                continue;
            }
            const QString reason = RefuseCopy(*person, month, known.contains(person->NSRID()));
            if (!reason.isEmpty()) {
                refused += Describe(*person) + reason;
                continue;
            }
            row->SetNsr(person);
            row->SetSDYF(month);
            row->SetKJYF(paid);
            row->SetQSRQ(first);
            row->SetZZRQ(last);
            row->SetWYID(GetBaseFuncs()->NewGUIDStr());
            DoCopyTaxItem(*row);
            if (row->CalcTax({}) != 0) {
                refused += Describe(*person) + QStringLiteral("计算税款失败。");
                continue;
            }
            QString property;
            (void)row->Verify(property, {});
            const QStringList errors = Findings(*row, "Error");
            for (const QString &message : errors)
                refused += Describe(*person) + message;
            if (!errors.isEmpty())
                continue;
            for (const QString &message : Findings(*row, "Hint"))
                hints += Describe(*person) + message;
            rows->AddTaxItem(row);
        }
    }

    const int done = SaveGenerated(*rows, target, refused, progress);
    if (done < 0)
        return -1;
    QString report = GetItemName() + QStringLiteral(" 复制上月数据") + NewLine + QString(51, u'=') + NewLine;
    const QString copied = QStringLiteral("成功【%1】条，").arg(done);
    const QString failed = QStringLiteral("失败【%1】条").arg(count - done);
    const QString hintText = hints.join(NewLine) + NewLine;
    const QString failText = QStringLiteral("，失败原因：") + NewLine + refused.join(NewLine) + NewLine;
    if (refused.isEmpty())
        report += copied + failed + QStringLiteral("。")
            + (hints.isEmpty() ? QString() : QStringLiteral("提醒；") + NewLine + hintText);
    else if (done > 0 && !hints.isEmpty())
        report += copied + QStringLiteral("提醒：") + NewLine + hintText + NewLine + failed + failText;
    else
        report += copied + failed + failText;
    ReplaceResultFile(report);
    return done > 0 ? 0 : NothingCopied;
}

// How many of the new rows were saved, or -1. These go to target, the others are named among the refused.
int TIncomeItemManager::SaveGenerated(IIncomeRows &rows, IIncomeRows *target, QStringList &refused,
                                      IProgressView *progress)
{
    const int count = rows.GetCount();
    if (count > 0 && SaveObjects(&rows, QString::fromLatin1(InsertRows), progress) != 0)
        return -1;
    int saved = 0;
    for (int index = 0; index < count; ++index) {
        IIncomeRow *const row = rows.GetTaxItem(index);
        if (row->GetRowParam(QStringLiteral("SAVERESULT")) != QLatin1String("1")) {
            refused += Describe(*row->GetNsr()) + QStringLiteral("保存失败。");
            continue;
        }
        ++saved;
        if (target)
            target->AddTaxItem(row);
    }
    return saved;
}

// One operation gives one report: that of the save inside it goes.
void TIncomeItemManager::ReplaceResultFile(const QString &report)
{
    if (m_error->GetCode() == ecResultFile)
        QFile::remove(m_error->GetMessage());
    GiveResultFile(report, m_error.Get());
}
