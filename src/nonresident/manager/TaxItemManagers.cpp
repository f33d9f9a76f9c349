/*
 * Defines a record for each group of non-residents' income and the manager class that works from
 * it, then registers the managers under their interfaces. Groups without rules of their own use
 * TPlainManager; the others override hooks of the common class. Wages and the bonus of a year are
 * tied together: wages can't be deleted while there is a bonus in that month, and saving them
 * recalculates and saves the bonus. The equity manager builds its sums of the year from its own
 * table and from what OtherComputers knows, and SumOf needs those months in order.
 */
#include "OtherComputers.h"
#include "TaxItem.h"
#include "TaxItemManager.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "income/rows/Exemption.h"
#include "income/rows/InterestManager.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/nonresident/IEarlierMonths.h"
#include "nonresident/declare/DeclareManager.h"

#include <QFile>
#include <QSet>

// The thirteen managers of non-residents' income, and what is particular to each.

namespace {

// Gives each row class a function of the same type, so that a constexpr record can hold its
// address in makeRow. The new row is put into a Ref at once.
template <class Row>
Ref<IIncomeRow> Make()
{
    return Ref<IIncomeRow>(new Row);
}

// The managers keep a reference to their record, so these records stay at namespace scope, where
// they live as long as the program.
constexpr NonResidentItems Wages{
    .name = "无住所个人正常工资薪金",
    .caption = "无住所个人正常工资薪金所得",
    .columns = "KRV_FJM_WJRZCGZXJ",
    .codes = "0102",
    .isWork = true,
    .isEmployment = true,
    .ofEmployees = true,
    .makeRow = &Make<TKRV_FJM_TaxItemWJRZCGZXJ>,
};
constexpr NonResidentItems MonthsBonus{
    .name = "无住所个人数月奖金",
    .caption = "无住所个人数月奖金",
    .columns = "KRV_FJM_WJRYSYJJMXB",
    .codes = "0104",
    .isWork = true,
    .isEmployment = true,
    .ofEmployees = true,
    .makeRow = &Make<TKRV_FJM_TaxItemWJRYSYJJ>,
};
// Stored in the same table as Wages, which is why PersonsWithBonus can find these rows there by
// their code.
constexpr NonResidentItems YearBonus{
    .name = "全年一次性奖金收入",
    .caption = "非居民全年一次性奖金收入",
    .columns = "KRV_FJM_QNJ",
    .codes = "0103",
    .isWork = true,
    .isEmployment = true,
    .ofEmployees = true,
    .makeRow = &Make<TKRV_FJM_TaxItemQNJ>,
};
constexpr NonResidentItems Severance{
    .name = "解除劳动合同一次性补偿金",
    .caption = "非居民解除劳动合同一次性补偿金",
    .columns = "KRV_FJM_JCLDHTYCXBC",
    .codes = "0108",
    .isWork = true,
    .isEmployment = true,
    .ofEmployees = true,
    .makeRow = &Make<TKRV_FJM_TaxItemJCLDHTYCXBC>,
};
constexpr NonResidentItems Equity{
    .name = "个人股权激励收入",
    .caption = "非居民个人股权激励收入",
    .columns = "KRV_FJM_GPQQXQSR",
    .codes = "0109",
    .isWork = true,
    .isEmployment = true,
    .ofEmployees = true,
    .makeRow = &Make<TKRV_FJM_TaxItemGPQQXQSR>,
};
constexpr NonResidentItems Pension{
    .name = "税收递延型商业养老金",
    .caption = "非居民税收递延型商业养老金",
    .columns = "KRV_FJM_SSDYXSYYLJ",
    .codes = "0114",
    .isWork = true,
    .isEmployment = true,
    .ofEmployees = false,
    .makeRow = &Make<TKRV_FJM_TaxItemSSDYXSYYLJ>,
};
// New rows get 0401, the first code. isEmployment is true for the group, yet the manager overrides
// IsOnlyRow, so only some of these codes are held to one row a month.
constexpr NonResidentItems Labour{
    .name = "劳务报酬所得",
    .caption = "非居民劳务报酬所得",
    .columns = "KRV_FJM_LWBCMXB",
    .codes = "0401,0402,0403,0404,0499",
    .isWork = true,
    .isEmployment = true,
    .ofEmployees = false,
    .makeRow = &Make<TKRV_FJM_TaxItemLWBC>,
};
constexpr NonResidentItems AuthorsPay{
    .name = "稿酬所得",
    .caption = "非居民稿酬所得",
    .columns = "KRV_FJM_GCSD",
    .codes = "0500",
    .isWork = true,
    .isEmployment = false,
    .ofEmployees = false,
    .makeRow = &Make<TKRV_FJM_TaxItemGCSD>,
};
constexpr NonResidentItems Royalties{
    .name = "特许权使用费所得",
    .caption = "非居民特许权使用费所得",
    .columns = "KRV_FJM_TXQSYF",
    .codes = "0600",
    .isWork = true,
    .isEmployment = false,
    .ofEmployees = false,
    .makeRow = &Make<TKRV_FJM_TaxItemTXQSYFSD>,
};
constexpr NonResidentItems Interest{
    .name = "利息股息红利所得",
    .caption = "非居民利息股息红利所得",
    .columns = "KRV_FJM_LGH",
    .codes = "0701",
    .isWork = false,
    .isEmployment = false,
    .ofEmployees = false,
    .makeRow = &Make<TKRV_FJM_TaxItemLGH>,
    .classified = ClassifiedItem::Interest,
};
constexpr NonResidentItems Lease{
    .name = "财产租赁所得",
    .caption = "非居民财产租赁所得",
    .columns = "KRV_FJM_CCZL",
    .codes = "0899",
    .isWork = false,
    .isEmployment = false,
    .ofEmployees = false,
    .makeRow = &Make<TKRV_FJM_TaxItemCCZL>,
    .classified = ClassifiedItem::Lease,
};
constexpr NonResidentItems Transfer{
    .name = "财产转让所得",
    .caption = "非居民财产转让所得",
    .columns = "KRV_FJM_CCZRSD",
    .codes = "0904",
    .isWork = false,
    .isEmployment = false,
    .ofEmployees = false,
    .makeRow = &Make<TKRV_FJM_TaxItemCCZRSD>,
    .classified = ClassifiedItem::Transfer,
};
constexpr NonResidentItems Occasional{
    .name = "偶然所得",
    .caption = "非居民偶然所得",
    .columns = "KRV_FJM_ORSD",
    .codes = "1001",
    .isWork = false,
    .isEmployment = false,
    .ofEmployees = false,
    .makeRow = &Make<TKRV_FJM_TaxItemORSD>,
    .classified = ClassifiedItem::Occasional,
};

// A group without rules of its own.
template <const NonResidentItems &Items, class Interface>
class TPlainManager final : public TKRV_FJM_TaxItemManager, public Interface {
public:
    TPlainManager() : TKRV_FJM_TaxItemManager(Items) { }
};

// The pattern needs %1 to %3 for name, kind of document and number. They are filled in a single
// call, so a percent sign with a digit inside a name isn't taken for a place to fill.
QString Describe(const INsrItem &person, const QString &pattern)
{
    return pattern.arg(person.XM(), GetZZLXCodeDict()->GetNameByCode(person.ZZLX()), person.ZZHM());
}

// The tax on the bonus of a year depends on the wages of its month.
class TKRV_FJM_TaxItemManagerWJRZCGZXJ final : public TKRV_FJM_TaxItemManager, public IKRV_FJM_TaxItemManagerWJRZCGZXJ {
public:
    TKRV_FJM_TaxItemManagerWJRZCGZXJ() : TKRV_FJM_TaxItemManager(Wages) { }

protected:
    bool SupportsPreMonthCopy() const override { return true; }
    void DoCopyTaxItem(IIncomeRow &row) override
    {
        As<IKRV_FJM_TaxItem>(&row)->SetJCFY(GetZHCSCodeDict()->GetWZSFYKCS());
    }
    QString DoDescribeCopy(const IIncomeRow &row) const override
    {
        QStringList taken;
        // Only amounts above zero are named: with YKJSE and ZYKCJZE at zero and JMSE above it, the
        // note speaks of JMSE alone. Without one the text is empty.
        for (const auto &[caption, amount] :
             {std::pair{"已缴税额", row.YKJSE()}, {"减免税额", row.JMSE()}, {"准予扣除的捐赠额", row.ZYKCJZE()}}) {
            if (amount > 0)
                taken += QString::fromUtf8(caption) + amount.ToText() + QStringLiteral("元");
        }
        return taken.isEmpty()
            ? QString()
            : QStringLiteral("已一并复制%1，请核对是否适用于本月。").arg(taken.join(QStringLiteral("、")));
    }
    void DoCheckSave(IIncomeRows *rows, const QString &params) override;
    void DoAfterSaveObjects(const std::vector<IIncomeRow *> &rows, const QString &params) override;

private:
    static QSet<QString> PersonsWithBonus(const QString &month);
};

// Asks the shared table of work for the bonus code in one month and company. The month is a
// parameter because a clearing may concern another month than the current one.
QSet<QString> TKRV_FJM_TaxItemManagerWJRZCGZXJ::PersonsWithBonus(const QString &month)
{
    QSet<QString> persons;
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID FROM KRV_FJM_LDSDB WHERE KJYWRID=? AND SDYF=? AND SDXM=?"),
               {IncomeMonth::Current().company, month, GetSDXMCodeDict()->GetCode0103()});
    // The value is fetched once and read anew after each Next, so it has to follow the query from
    // record to record.
    for (IDBValue *const nsrid = query->Record()->Value(0); !query->Eof(); query->Next())
        persons.insert(nsrid->AsText());
    return persons;
}

// Whoever has a bonus keeps his wages, also when the whole month is cleared.
void TKRV_FJM_TaxItemManagerWJRZCGZXJ::DoCheckSave(IIncomeRows *rows, const QString &params)
{
    // The common check comes first: it requires an undeclared month before anything is asked about
    // bonuses.
    TKRV_FJM_TaxItemManager::DoCheckSave(rows, params);
    const auto value = [&](const char *name) { return GetBaseFuncs()->GetValue(params, QString::fromLatin1(name)); };
    // With rows, only a deletion can take wages away, so other saves end here. Null rows mean that
    // the month is cleared, and that goes on whatever SAVETYPE says.
    if (rows && value("SAVETYPE") != QLatin1String("DELETE"))
        return;
    const QString month = rows || value("DELSDYF").isEmpty() ? IncomeMonth::Current().month : value("DELSDYF");
    QSet<QString> keeping = PersonsWithBonus(month);
    if (rows) {
        QSet<QString> deleted;
        for (int index = 0; index < rows->GetCount(); ++index)
            deleted.insert(rows->GetTaxItem(index)->NSRID());
        // Leaves only persons who have a bonus and are being deleted: with bonuses for A and B and
        // rows of B and C deleted, B remains. For a clearing this step is skipped, and each person
        // with a bonus counts.
        keeping &= deleted;
    }
    QString message;
    for (const QString &nsrid : std::as_const(keeping)) {
        if (const INsrItem *const person = FindItemPerson(nsrid)) {
            message += Describe(*person,
                                QStringLiteral("人员 [姓名]：[%1]， [证件类型]：[%2]， [证件号码]：[%3] "
                                               "存在全年一次性奖金数据，请先删除。\r\n"));
        }
    }
    if (!message.isEmpty())
        throw Refusal(ecMessage, message);
}

// Saved wages change the basis of the year's bonus, so the bonus rows of the same persons are
// loaded, recalculated and saved through the bonus manager. If none of them has a bonus, it ends
// after one query.
void TKRV_FJM_TaxItemManagerWJRZCGZXJ::DoAfterSaveObjects(const std::vector<IIncomeRow *> &rows, const QString &)
{
    if (rows.empty())
        return;
    const QSet<QString> having = PersonsWithBonus(IncomeMonth::Current().month);
    QSet<QString> changed;
    for (const IIncomeRow *row : rows)
        changed.insert(row->NSRID());
    changed &= having;
    if (changed.isEmpty())
        return;

    IIncomeItemManager *const bonuses = KRV_FJM_TaxItemManagerQNJ();
    if (!bonuses)
        throw Refusal(ecMessage, QStringLiteral("创建全年一次性奖金管理接口失败！"));
    const Ref<IIncomeQueryCondition> condition = bonuses->NewQueryCondition();
    // One person narrows the query. With several, the rows of everybody are loaded and the loop
    // below picks out the changed ones.
    if (changed.size() == 1)
        condition->SetNSRID(*changed.begin());
    Ref<IIncomeRows> stored;
    if (bonuses->LoadObjects(stored, true, false, condition.Get(), nullptr, nullptr) != 0)
        throw Refusal(bonuses->GetErrorInfo());
    const Ref<IIncomeRows> affected = bonuses->NewTaxItems();
    for (int index = 0; index < stored->GetCount(); ++index) {
        IIncomeRow *const row = stored->GetTaxItem(index);
        if (!changed.contains(row->NSRID()))
            continue;
        // Every row is calculated before the first is saved, so an error here comes before any
        // bonus has been written.
        if (row->CalcTax({}) != 0)
            throw Refusal(row->GetErrorInfo());
        affected->AddTaxItem(row);
    }
    // The bonus manager is a TPlainManager and doesn't have this method's override, so the inner
    // save doesn't lead back here.
    if (bonuses->SaveObjects(affected.Get(), QStringLiteral("SAVETYPE=UPDATE;"), nullptr) != 0)
        throw Refusal(bonuses->GetErrorInfo());
    if (bonuses->GetErrorInfo()->GetCode() == ecResultFile)
        QFile::remove(bonuses->GetErrorInfo()->GetMessage()); // nobody is shown the report of a save inside another
}

// Where nothing is given as exempt, as much is as may be.
class TKRV_FJM_TaxItemManagerJCLDHTYCXBC final : public TKRV_FJM_TaxItemManager,
                                                 public IKRV_FJM_TaxItemManagerJCLDHTYCXBC {
public:
    TKRV_FJM_TaxItemManagerJCLDHTYCXBC() : TKRV_FJM_TaxItemManager(Severance) { }

protected:
    bool ConvertColumnValue(IIncomeRow &row, const IColumnInfo &column, const QString &text) override
    {
        // MSSD empty or "0.00" is left to ExemptIncome to work out; an amount such as "5000" gives
        // false and leaves the row untouched here.
        if (column.PropName().compare(QLatin1String("MSSD"), Qt::CaseInsensitive) != 0)
            return TKRV_FJM_TaxItemManager::ConvertColumnValue(row, column, text);
        if (!text.isEmpty() && text.toDouble() != 0)
            return false;
        ExemptIncome(row);
        return true;
    }

    // The income may stand in a later column, and a sheet without the column leaves the part open as well.
    void DoCompleteImported(IIncomeRow &row, const QStringList &) override
    {
        if (row.MSSD().IsZero())
            ExemptIncome(row);
    }
};

// What the year has brought before the month, whichever computer has declared it.
class TKRV_FJM_TaxItemManagerGPQQXQSR final : public TKRV_FJM_TaxItemManager,
                                              public IKRV_FJM_TaxItemManagerGPQQXQSR,
                                              public IEarlierMonths {
public:
    TKRV_FJM_TaxItemManagerGPQQXQSR() : TKRV_FJM_TaxItemManager(Equity) { }

    ResultCode UpdateTaxItemBasicData(IIncomeRow *item, IIncomeRows *, int) override
    {
        return Run("UpdateTaxItemBasicData", -1, [&] {
            auto &row = dynamic_cast<IKRV_FJM_TaxItemGPQQXQSR &>(*item);
            const QString entered = row.GetRowParam(QStringLiteral("COL_USERCHANGE"));
            // A zero is open only if the user hasn't put it there: a property named in
            // COL_USERCHANGE counts as filled even at zero.
            const auto isOpen = [&](const Money &amount, const char *property) {
                return amount.IsZero() && !entered.contains(QLatin1String(property));
            };
            // Income and tax paid belong together, so if one of them is taken nothing is filled
            // in, MSSD and JMSE included.
            if (!isOpen(row.LJXQSR(), "LJXQSR") || !isOpen(row.YKJSE(), "YKJSE"))
                return 0;
            const std::vector<OtherComputers::Row> months = EarlierMonths(row);
            if (months.empty())
                return 0;
            const OtherComputers::Row sums = SumOf(months);
            row.SetLJXQSR(sums.income);
            row.SetYKJSE(sums.before);
            if (isOpen(row.MSSD(), "MSSD"))
                row.SetMSSD(sums.exempt);
            if (isOpen(row.JMSE(), "JMSE"))
                row.SetJMSE(sums.relief);
            return 0;
        });
    }

    QStringList FindOutdatedSums() override
    {
        return Run("FindOutdatedSums", QStringList(), [&] {
            OtherComputers::Forget();
            Ref<IIncomeRows> rows;
            if (LoadObjects(rows, true, true, NewQueryCondition().Get(), nullptr, nullptr) != 0)
                throw Refusal(GetErrorInfo());
            QStringList persons;
            for (int index = 0; index < rows->GetCount(); ++index) {
                auto &row = dynamic_cast<IKRV_FJM_TaxItemGPQQXQSR &>(*rows->GetTaxItem(index));
                const bool isKnown = OtherComputers::Of(row.GetNsr(), GetSDXM()).isKnown;
                const std::vector<OtherComputers::Row> months = EarlierMonths(row);
                const OtherComputers::Row sums = SumOf(months);
                const bool isOther = sums.income != row.LJXQSR() || sums.before != row.YKJSE();
                // A person is listed if the other computers' figures aren't known, or if there are
                // months to add up and the row differs from them. With sums of 30000 and 900 and a
                // row of 30000 and 800 the second holds; without such months the entered amounts
                // stand.
                if (!isKnown || (!months.empty() && isOther))
                    persons += QStringLiteral("%1【%2】").arg(row.XM(), row.ZZHM());
            }
            return persons;
        });
    }

    QString FollowAmendments() override
    {
        return Run("FollowAmendments", QString(), [&] {
            IKRV_DeclareManager &declarations = *Declarations();
            // Once the month is declared its rows stay as they are, and the empty text says that
            // nothing was followed.
            if (declarations.IsDeclared())
                return QString();
            const Ref<IKRV_DeclareInfo> record = declarations.GetDeclareInfo();
            QStringList persons;
            AsOne([&] { persons = FollowAmendedIncentives(*record, Following::Open); });
            if (persons.isEmpty())
                return QString();
            (void)declarations.Summarize(record.Get(), nullptr); // the next change of a row does it as well
            return DescribeFollowed(persons);
        });
    }

private:
    // Each with the sums of the year up to it, as it was declared or entered.
    std::vector<OtherComputers::Row> EarlierMonths(const IIncomeRow &row) const
    {
        const IncomeMonth current = IncomeMonth::Current();
        OtherComputers others = OtherComputers::Of(row.GetNsr(), GetSDXM());
        std::erase_if(others.rows, [&](const OtherComputers::Row &each) { return each.month > current.month; });
        // For 202405 this takes the months from 202401 up to 202404, and for January none. Year
        // and month have a fixed length, so comparing them as text keeps their order. SRE+LJXQSR
        // makes the income of each month a sum of the year up to it.
        const Ref<IDBQuery> own = Select(
            QStringLiteral("SELECT SDYF,SRE+LJXQSR,MSSD,JMSE,YKJSE,YBTSE FROM KRV_FJM_LDSDB WHERE KJYWRID=? AND "
                           "NSRID=? AND SDXM=? AND SDYF>=? AND SDYF<?"),
            {current.company, row.NSRID(), GetSDXM(), current.month.left(4) + QStringLiteral("01"), current.month});
        for (; !own->Eof(); own->Next()) {
            const QString month = own->Record()->Value(0)->AsText();
            const auto amount = [&](int column) { return own->Record()->Value(column)->AsMoney(); };
            // A month that the other computers report is taken from them and not from the table,
            // so that it doesn't count twice. The order of the columns has to match the members of
            // Row: income, exempt, relief, before, due.
            if (!others.isKnown || !others.months.contains(month))
                others.rows.push_back({month, amount(1), amount(2), amount(3), amount(4), amount(5)});
        }
        // SumOf lets a later month replace an earlier one, so it depends on this order.
        std::ranges::sort(others.rows, {}, &OtherComputers::Row::month);
        return others.rows;
    }

    // A month's sums hold those before it, unless its computer didn't know of them.
    static OtherComputers::Row SumOf(const std::vector<OtherComputers::Row> &months)
    {
        OtherComputers::Row sums;
        for (const OtherComputers::Row &month : months) {
            // Each month either is a sum that replaces the earlier ones or stands alone and is
            // added. First 10000 with 300 due gives 10000 and 300; then 25000 with 300 before and
            // 500 due gives 25000 and 800. A third month of 5000 with nothing before and 100 due
            // stands alone, as tax is already known, and gives 30000 and 900. Without tax so far
            // only a lower income shows it: 4000 after 10000 gives 14000.
            const bool isAlone = month.before.IsZero() && (sums.before > 0 || month.income < sums.income);
            sums.income = isAlone ? sums.income + month.income : month.income;
            sums.before = (isAlone ? sums.before : month.before) + month.due;
            sums.exempt = month.exempt;
            sums.relief = month.relief;
        }
        return sums;
    }
};

class TKRV_FJM_TaxItemManagerSSDYXSYYLJ final : public TKRV_FJM_TaxItemManager,
                                                public IKRV_FJM_TaxItemManagerSSDYXSYYLJ {
public:
    TKRV_FJM_TaxItemManagerSSDYXSYYLJ() : TKRV_FJM_TaxItemManager(Pension) { }
};

// Commissions come once a month, all other labour as often as it is done.
class TKRV_FJM_TaxItemManagerLWBC final : public TKRV_FJM_TaxItemManager, public IKRV_FJM_TaxItemManagerLWBC {
public:
    TKRV_FJM_TaxItemManagerLWBC() : TKRV_FJM_TaxItemManager(Labour) { }

    QString GetPersonRule() const override { return QStringLiteral("雇员以外的境外人员才能填写该所得"); }
    ResultCode LoadNsrByOption(Ref<INsrItems> &persons, bool clear, IIncomeRows *rows, int option,
                               IProgressView *progress, const QString &month) override;

protected:
    // Decides by the row and not by the group: 0402 and 0403 go by the base class's key, the other
    // codes by WYID.
    bool IsOnlyRow(const IIncomeRow &row) const override
    {
        const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
        return row.SDXM() == items->GetCode0402() || row.SDXM() == items->GetCode0403();
    }
    std::optional<PersonRefusal> DoFilterKind(int employment, const IIncomeRow *row) const override;
};

std::optional<TIncomeItemManager::PersonRefusal> TKRV_FJM_TaxItemManagerLWBC::DoFilterKind(int employment,
                                                                                           const IIncomeRow *row) const
{
    constexpr int ecKindOfEmployment = 2002027;
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    const Ref<IRZSGCYLXCodeDict> kinds = GetRZSGCYLXCodeDict();
    const QString kind = QString::number(employment);
    // Employees are refused with or without a row. The rest depends on the income item and passes
    // as long as no row is given.
    if (kind == kinds->GetEmployeeCode())
        return PersonRefusal{ecKindOfEmployment, QStringLiteral("雇员不允许填写劳务报酬所得"), "XM"};
    // Each of the two codes is closed to one kind: 0402 to securities brokers and 0403 to
    // insurance agents. Any other kind but employees may have both.
    const bool isOther = row
        && ((row->SDXM() == items->GetCode0402() && kind == kinds->GetSecuritiesBrokerCode())
            || (row->SDXM() == items->GetCode0403() && kind == kinds->GetInsuranceAgentCode()));
    if (!isOther)
        return std::nullopt;
    // The refusal names SDXM and not XM, as the same person may well have a row of another item.
    return PersonRefusal{ecKindOfEmployment,
                         QStringLiteral("【人员信息采集】中人员的任职受雇从业类型为[%1]不允许填写该所得项目")
                             .arg(kinds->GetNameByCode(kind)),
                         "SDXM"};
}

// Whether somebody may have a row depends on its income item here.
ResultCode TKRV_FJM_TaxItemManagerLWBC::LoadNsrByOption(Ref<INsrItems> &persons, bool clear, IIncomeRows *rows,
                                                        int option, IProgressView *progress, const QString &month)
{
    if (option != prNoLongerFit)
        return TKRV_FJM_TaxItemManager::LoadNsrByOption(persons, clear, rows, option, progress, month);
    return Run("LoadNsrByOption", -1, [&] {
        if (!persons)
            persons = GetTaxNsrManager()->NewNsrItems();
        if (clear)
            persons->Clear();
        Ref<IIncomeRows> list(rows);
        if (!rows || rows->GetCount() == 0) {
            list = NewTaxItems();
            const Ref<IIncomeQueryCondition> all = MakeCondition();
            if (LoadObjects(list, true, false, all.Get(), progress, nullptr) != 0)
                return -1;
        }
        QSet<QString> seen;
        for (int index = 0; index < list->GetCount(); ++index) {
            const IIncomeRow *const row = list->GetTaxItem(index);
            INsrItem *const person = row->GetNsr();
            // DoFilterNsr returns a value when it refuses, so rows that fit are passed over. A
            // person is marked as seen only when refused; otherwise a first row that fits would
            // hide a later one that doesn't.
            if (!person || seen.contains(person->NSRID()) || !DoFilterNsr(*person, row))
                continue;
            seen.insert(person->NSRID());
            persons->AddNsrItem(person);
        }
        return 0;
    });
}

// An auction goes without a voucher at first, at a rate of its own.
class TKRV_FJM_TaxItemManagerCCZRSD final : public TKRV_FJM_TaxItemManager, public IKRV_FJM_TaxItemManagerCCZRSD {
public:
    TKRV_FJM_TaxItemManagerCCZRSD() : TKRV_FJM_TaxItemManager(Transfer) { }

protected:
    void DoNewTaxItem(IIncomeRow &row) override
    {
        TKRV_FJM_TaxItemManager::DoNewTaxItem(row);
        // Comes after the common step, so that this rate is the one that stays. first() needs at
        // least one rate for the row's code and month.
        row.SetSL(ClassifiedRates(row.SDXM(), row.SDYF()).All().first());
    }
};

// The template is given the common class to build on, so interest follows the rules of both.
class TKRV_FJM_TaxItemManagerLGH final : public TInterestManager<TKRV_FJM_TaxItemManager, IKRV_FJM_TaxItemManagerLGH> {
public:
    TKRV_FJM_TaxItemManagerLGH() : TInterestManager(Interest) { }
};

template <const NonResidentItems &Items, class Interface>
using Plain = ServiceRegistration<Interface, TPlainManager<Items, Interface>>;

// No code here uses these objects by name; their construction when the program starts is what
// registers the managers.
const ServiceRegistration<IKRV_FJM_TaxItemManagerWJRZCGZXJ, TKRV_FJM_TaxItemManagerWJRZCGZXJ> wages;
const Plain<MonthsBonus, IKRV_FJM_TaxItemManagerWJRYSYJJ> monthsBonus;
const Plain<YearBonus, IKRV_FJM_TaxItemManagerQNJ> yearBonus;
const ServiceRegistration<IKRV_FJM_TaxItemManagerJCLDHTYCXBC, TKRV_FJM_TaxItemManagerJCLDHTYCXBC> severance;
const ServiceRegistration<IKRV_FJM_TaxItemManagerGPQQXQSR, TKRV_FJM_TaxItemManagerGPQQXQSR> equity;
const ServiceRegistration<IKRV_FJM_TaxItemManagerSSDYXSYYLJ, TKRV_FJM_TaxItemManagerSSDYXSYYLJ> pension;
const ServiceRegistration<IKRV_FJM_TaxItemManagerLWBC, TKRV_FJM_TaxItemManagerLWBC> labour;
const Plain<AuthorsPay, IKRV_FJM_TaxItemManagerGCSD> authorsPay;
const Plain<Royalties, IKRV_FJM_TaxItemManagerTXQSYFSD> royalties;
const ServiceRegistration<IKRV_FJM_TaxItemManagerLGH, TKRV_FJM_TaxItemManagerLGH> interest;
const Plain<Lease, IKRV_FJM_TaxItemManagerQTCCZL> lease;
const ServiceRegistration<IKRV_FJM_TaxItemManagerCCZRSD, TKRV_FJM_TaxItemManagerCCZRSD> transfer;
const Plain<Occasional, IKRV_FJM_TaxItemManagerORSD> occasional;

} // namespace
