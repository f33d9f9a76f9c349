#include "TaxItemManager.h"

#include "EarlierSums.h"
#include "Settlements.h"
#include "frame/Ask.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GryljManager.h"
#include "income/Statements.h"
#include "tax/TaxItem.h"

// What other modules and schedules have to say about the rows of a month.

Ref<IIncomeRows> TKRV_YKYJ_TaxItemManager::AllRows(IProgressView *progress)
{
    Ref<IIncomeRows> rows;
    const Ref<IIncomeQueryCondition> all = MakeCondition();
    if (LoadObjects(rows, true, false, all.Get(), progress, nullptr) != 0)
        throw Refusal(GetErrorInfo());
    return rows;
}

static QString NameOf(const QString &nsrid)
{
    const INsrItem *const person = FindItemPerson(nsrid);
    return person ? person->XM() : nsrid;
}

static QSet<QString> SettledPersons(const IIncomeRows &rows)
{
    QStringList persons;
    for (int index = 0; index < rows.GetCount(); ++index)
        persons += rows.GetTaxItem(index)->NSRID();
    try {
        return PersonsWithSettledYear(persons);
    } catch (const AskError &error) { // whom they change can't be sent any more
        throw Refusal(ecMessage, QStringLiteral("未能查询人员的年度汇算状态，请稍后再预填：%1").arg(error.Message()));
    }
}

QString TKRV_YKYJ_TaxItemManager::FetchReturned(IProgressView *progress) const
{
    const IncomeMonth month = IncomeMonth::Current();
    const Ref<IDBQuery> newcomers = Select(
        QStringLiteral("SELECT 1 FROM %1 r JOIN KRV_NSRJCXXZB p ON p.KJYWRID=r.KJYWRID AND p.NSRID=r.NSRID WHERE "
                       "r.KJYWRID=? AND r.SDYF=? AND p.RZSGRQ>=? LIMIT 1")
            .arg(GetTableName()),
        {month.company, month.month, month.month.left(4) + QStringLiteral("-02-01")});
    try {
        return newcomers->Eof() ? QString() : FetchEarlierSums(progress);
    } catch (const Refusal &refusal) {
        return QStringLiteral("未能获取往月累计数据，今年重新入职的人员可能扣除不足，请稍后重新预填：")
            + refusal.Message();
    }
}

int TKRV_YKYJ_TaxItemManager::Prefill(IIncomeRows *items, const QString &message, IProgressView *progress,
                                      const std::function<bool(TKRV_YKYJ_TaxItem &row)> &fill)
{
    const Ref<IIncomeRows> rows = items ? Ref<IIncomeRows>(items) : AllRows(progress);
    const Ref<IIncomeRows> changed = NewTaxItems();
    const QSet<QString> settled = SettledPersons(*rows);
    QStringList leftOut;
    int filled = 0;
    for (int index = 0; index < rows->GetCount(); ++index) {
        auto *const row = dynamic_cast<TKRV_YKYJ_TaxItem *>(rows->GetTaxItem(index));
        if (!row || !IsOwnSDXM(row->SDXM()))
            continue; // a summary row
        const int before = row->Fingerprint();
        if (settled.contains(row->NSRID())) {
            const TaxItemRef copy = MakeRef<TKRV_YKYJ_TaxItem>();
            copy->AssignFrom(row);
            fill(*copy);
            if (copy->Fingerprint() != before)
                leftOut += NameOf(row->NSRID());
            continue;
        }
        filled += fill(*row);
        if (row->Fingerprint() == before)
            continue;
        if (row->CalcTax({}) != 0) { // nobody gets the new deduction with the old tax
            const INsrItem *const person = row->GetNsr();
            GetErrorInfo()->SetError(ecMessage, (person ? person->XM() : QString()) + QStringLiteral("计算税款失败。"));
            return -1;
        }
        changed->AddTaxItem(row);
    }
    if (changed->GetCount() > 0 && SaveObjects(changed.Get(), QStringLiteral("SAVETYPE=UPDATE;"), progress) != 0)
        return -1;
    QString outcome = message.arg(filled);
    if (!leftOut.isEmpty())
        outcome +=
            QStringLiteral("已办理年度汇算的%1人不能再修改，未预填：%2。").arg(leftOut.size()).arg(leftOut.join(u'、'));
    GetErrorInfo()->SetError(ecMessage, outcome);
    return 0;
}

ResultCode TKRV_YKYJ_TaxItemManager::PrefillPension(IIncomeRows *items, IProgressView *progress)
{
    return Run("PrefillPension", -1, [&] {
        GetErrorInfo()->Clear();
        if (!m_group.IsEntered(u"GRYLJ"))
            throw Refusal(ecMessage, QStringLiteral("该所得项目不能扣除个人养老金。"));
        const QString note = FetchReturned(progress);
        IKRV_GryljManager *const pensions = GetGryljManager();
        if (!pensions)
            throw Refusal(ecMessage, QStringLiteral("创建纳税人个人养老金管理接口失败！"));
        Ref<IKRV_GryljKcItems> paid;
        if (pensions->InitKcItems({}, paid) != 0)
            throw Refusal(pensions->GetErrorInfo());

        // Wages come first; nobody deducts his pension twice.
        QSet<QString> employees;
        if (&m_group != &TaxItemGroups::Wages) {
            const IncomeMonth month = IncomeMonth::Current();
            const Ref<IDBQuery> query =
                Select(QStringLiteral("SELECT NSRID FROM KRV_YKYJ_GZXJB WHERE KJYWRID=? AND SDYF=?"),
                       {month.company, month.month});
            for (IDBValue *const nsrid = query->Record()->Value(0); !query->Eof(); query->Next())
                employees.insert(nsrid->AsText());
        }
        return Prefill(items, QStringLiteral("个人养老金预填成功%1人。") + note, progress, [&](TKRV_YKYJ_TaxItem &row) {
            const int place = paid->IndexOf(row.NSRID());
            const bool deducts = place >= 0 && !employees.contains(row.NSRID());
            row.SetGRYLJ(deducts ? paid->GetItem(place)->KCJE() : Money());
            return deducts;
        });
    });
}

// What may be wrong while somebody types, but not in a declaration.
bool TKRV_YKYJ_TaxItemManager::CanDeclare()
{
    return Run("CanDeclare", false, [&] {
        GetErrorInfo()->Clear();
        QStringList reasons = ReductionFaults();
        if (m_group.Has(u"ZYKCDJZE"))
            reasons += DonationFaults();
        if (m_group.IsEntered(u"GRYLJ"))
            reasons += PensionFaults();
        if (&m_group == &TaxItemGroups::Bonus)
            reasons += BonusFaults();
        if (reasons.isEmpty())
            return true;
        Fail(ecMessage, reasons.join(QStringLiteral("\r\n")));
        return false;
    });
}

// Rows that wait for their calculation hold results of what they were: they say nothing yet. What earlier months were
// reduced by stands, even if the year's tax has fallen below it since.
QStringList TKRV_YKYJ_TaxItemManager::ReductionFaults() const
{
    const IncomeMonth month = IncomeMonth::Current();
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID FROM %1 WHERE KJYWRID=? AND SDYF=?%2 AND GXBZ=0 AND JMSE>YNSE")
                   .arg(GetTableName(), ItemCondition()),
               {month.company, month.month});
    QStringList faults;
    for (IDBValue *const nsrid = query->Record()->Value(0); !query->Eof(); query->Next())
        faults += QStringLiteral("【%1】减免税额不能大于应纳税额。").arg(NameOf(nsrid->AsText()));
    return faults;
}

// Rows of an earlier release or of another program.
QStringList TKRV_YKYJ_TaxItemManager::PensionFaults() const
{
    const IncomeMonth month = IncomeMonth::Current();
    const Money limit = TKRV_YKYJ_TaxItem::PensionLimit(month.month);
    const Ref<IDBQuery> query = Select(QStringLiteral("SELECT NSRID FROM %1 WHERE KJYWRID=? AND SDYF=?%2 AND GRYLJ>?")
                                           .arg(GetTableName(), ItemCondition()),
                                       {month.company, month.month, limit});
    QStringList faults;
    for (IDBValue *const nsrid = query->Record()->Value(0); !query->Eof(); query->Next())
        faults +=
            QStringLiteral("【%1】累计个人养老金超过全年可扣除上限%2元。").arg(NameOf(nsrid->AsText()), limit.ToText());
    return faults;
}

// The first one may have become known only with the earlier months, when this one was saved already.
QStringList TKRV_YKYJ_TaxItemManager::BonusFaults() const
{
    const QStringList others = PersonsWithOtherBonus();
    const QSet<QString> twice(others.begin(), others.end());
    const IncomeMonth month = IncomeMonth::Current();
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID FROM %1 WHERE KJYWRID=? AND SDYF=?").arg(GetTableName()),
               {month.company, month.month});
    QStringList faults;
    for (IDBValue *const nsrid = query->Record()->Value(0); !query->Eof(); query->Next()) {
        if (const QString person = nsrid->AsText(); twice.contains(person))
            faults += QStringLiteral("【%1】").arg(NameOf(person)) + OneBonusAYear;
    }
    return faults;
}

// Only donations that are deductible in full, as the schedule has them, may go beyond 30 % of the income. Of earlier
// months what has a schedule here counts: the others were declared on another computer, and accepted.
QStringList TKRV_YKYJ_TaxItemManager::DonationFaults() const
{
    const IncomeMonth month = IncomeMonth::Current();
    const bool isOfYear = m_group.cumulative || &m_group == &TaxItemGroups::ShareIncentives;
    const QString income = m_group.cumulative
        ? QStringLiteral("LJSRE-LJFY-LJMSSR-LJJCFY-LJZXKC-(%1)-GRYLJ-LJQTKC").arg(SpecialAdditional())
        : QStringLiteral("%1-FY-MSSD-BQQTKCHJ").arg(QLatin1String(DoGetIncome()));
    const QString donations = QStringLiteral(
        "(SELECT IFNULL(SUM(KCJE),0) FROM KRV_FLSD_JZMXB d WHERE d.KJYWRID=r.KJYWRID AND d.NSRID=r.NSRID AND "
        "d.SDXM=r.SDXM AND d.SDYF BETWEEN ?3 AND ?2 AND d.MKLX=1 AND %1)");
    const QString deducted = m_group.cumulative
        ? QStringLiteral("MIN(LJZYKCDJZE,ZYKCDJZE+%1)").arg(donations.arg(QStringLiteral("d.SDYF<?2")))
        : QStringLiteral("ZYKCDJZE");
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT NSRID,%1,%2,%3 FROM %4 r WHERE KJYWRID=?1 AND SDYF=?2%5 AND GXBZ=0 AND ZYKCDJZE>0")
            .arg(deducted, income, donations.arg(QStringLiteral("d.JZLX=?4")), GetTableName(), ItemCondition()),
        {month.company, month.month, isOfYear ? month.month.left(4) + QStringLiteral("01") : month.month,
         GetYXLZJZECodeDict()->IndexOfFullDeduction()});
    QStringList faults;
    for (; !query->Eof(); query->Next()) {
        const auto amount = [&](int column) { return query->Record()->Value(column)->AsMoney(); };
        const Money excess = amount(1) - DonationLimit(amount(2)) - amount(3);
        if (excess > 0) {
            faults += QStringLiteral("【%1】准予扣除的捐赠额超过限额%2元，请核对。")
                          .arg(NameOf(query->Record()->Value(0)->AsText()), excess.ToText());
        }
    }
    return faults;
}
