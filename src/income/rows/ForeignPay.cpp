#include "ForeignPay.h"

#include "IncomeRow.h"
#include "frame/Dates.h"
#include "frame/services/CodeDictService.h"
#include "income/IncomeMonth.h"
#include "income/Statements.h"
#include "interfaces/income/IIncomeItemManager.h"

bool ForeignPay::IsApportioned() const
{
    if (formula.isEmpty())
        return false;
    const Ref<ISYGSCodeDict> formulas = GetSYGSCodeDict();
    return formula != formulas->GetFormulaCode7() && formula != formulas->GetFormulaCode8();
}

std::optional<Money> ForeignPay::TaxedIncome() const
{
    const Ref<ISYGSCodeDict> formulas = GetSYGSCodeDict();
    const Money days = daysHere + daysAbroad;
    const Money pay = paidHere + paidAbroad;
    const auto share = [&](Money amount) {
        return days > 0 ? CentsOfQuotient(static_cast<__int128>(amount.Count()) * daysHere.Count(), days.Count())
                        : Money();
    };
    if (formula == formulas->GetFormulaCode0() || formula == formulas->GetFormulaCode4())
        return share(paidHere);
    if (formula == formulas->GetFormulaCode2() || formula == formulas->GetFormulaCode6())
        return share(pay);
    if (formula == formulas->GetFormulaCode3() || formula == formulas->GetFormulaCode5()) {
        const auto abroad = static_cast<__int128>(daysAbroad.Count()) * paidAbroad.Count();
        return days > 0 && pay > 0
            ? CentsOfQuotient(static_cast<__int128>(pay.Count()) * days.Count() - abroad, days.Count())
            : Money();
    }
    if (formula == formulas->GetFormulaCode1())
        return paidHere;
    return std::nullopt;
}

// Between two days, both included.
static Money DaysFrom(const QDate &first, const QDate &last)
{
    return static_cast<int>(first.daysTo(last)) + 1;
}

QString ForeignPay::DescribeOddDays(const QDate &first, const QDate &last, const INsrItem *person) const
{
    const Money days = daysHere + daysAbroad, all = DaysFrom(first, last);
    if (!IsApportioned() || !HasDate(first) || days <= 0 || days == all)
        return {};
    if (person) { // who came or left meanwhile worked fewer days
        const QDate left = HasDate(person->LZRQ()) ? std::min(last, person->LZRQ()) : last;
        if (days == DaysFrom(std::max(first, person->RZSGRQ()), left))
            return {};
    }
    return QStringLiteral("境内、境外工作天数合计%1天，而%2共%3天，应填写全部公历天数")
        .arg(days.ToDouble())
        .arg(first.toString(QStringLiteral("yyyy年M月")))
        .arg(all.ToDouble());
}

void TIncomeRow::VerifyWorkDays(Findings &found, const ForeignPay &pay)
{
    const Money all = DaysFrom(QSRQ(), ZZRQ());
    const bool isTooMany = pay.IsApportioned() && HasDate(QSRQ()) && pay.daysHere + pay.daysAbroad > all;
    if (found.Error(isTooMany, "JNTS",
                    QStringLiteral("境内、境外天数之和不能大于所得期间的天数[%1]。").arg(all.ToDouble())))
        return;
    const QString odd = pay.DescribeOddDays(QSRQ(), ZZRQ(), GetNsr());
    if (found.Hint(!odd.isEmpty(), "JNTS", odd + QStringLiteral("，是否继续？")))
        AskToConfirm(QStringLiteral("JNTS"));
}

QStringList OddWorkDays(const IIncomeItemManager &wages)
{
    const IncomeMonth month = IncomeMonth::Current();
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID,SYGS,JNTS,JWTS,QSRQ,ZZRQ FROM %1 WHERE KJYWRID=? AND SDYF=? AND SDXM=? AND "
                              "SYGS<>''")
                   .arg(wages.GetTableName()),
               {month.company, month.month, wages.GetSDXM()});
    QStringList persons;
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        const INsrItem *const person = FindItemPerson(row->Value(0)->AsText());
        const ForeignPay pay{row->Value(1)->AsText(), row->Value(2)->AsMoney(), row->Value(3)->AsMoney(), {}, {}};
        const QString odd = pay.DescribeOddDays(row->Value(4)->AsDate(), row->Value(5)->AsDate(), person);
        if (person && !odd.isEmpty())
            persons += person->XM() + QStringLiteral("：") + odd;
    }
    return persons;
}

Money ForeignPay::FollowEntry(const ForeignPay &before, Money incomeBefore, Money income)
{
    if (!before.IsApportioned())
        return income;
    if (income != incomeBefore) {
        // A row that is being filled, in whatever order, names the pay itself.
        const bool isPay = incomeBefore.IsZero() && income == before.paidHere + before.paidAbroad;
        if (before.TaxedIncome() == incomeBefore && !isPay)
            *this = {};
        return income;
    }
    if (IsApportioned())
        return income;
    const Money paid = paidHere + paidAbroad;
    *this = {.formula = formula};
    return paid.IsZero() ? income : paid;
}

void TIncomeRow::VerifyForeignPay(Findings &found, const ForeignPay &pay)
{
    if (!pay.IsApportioned())
        return;
    const Ref<ISYGSCodeDict> formulas = GetSYGSCodeDict();
    const bool isForOthers = pay.formula == formulas->GetFormulaCode0() || pay.formula == formulas->GetFormulaCode2();
    if (found.Hint(isForOthers && GetNsr() && GetNsr()->ZW() == GetZIWUCodeDict()->GetCode1(), "SYGS",
                   QStringLiteral("该人员的职务为[高层]，而所选公式适用于非高管，是否继续？")))
        AskToConfirm(QStringLiteral("SYGS"));
    found.Error(pay.daysHere < 0, "JNTS", QStringLiteral("项目[境内天数]必须大于等于0"));
    found.Error(pay.daysAbroad < 0, "JWTS", QStringLiteral("项目[境外天数]必须大于等于0"));
    found.Error(pay.paidHere < 0, "JNZF", QStringLiteral("项目[境内支付]必须大于等于0"));
    found.Error(pay.paidAbroad < 0, "JWZF", QStringLiteral("项目[境外支付]必须大于等于0"));
    if (pay.daysHere + pay.daysAbroad <= 0) {
        found.Error(true, "JNTS", QStringLiteral("项目[收入所属工作期间公历天数]必须大于0"));
        found.Error(true, "JWTS", QStringLiteral("项目[收入所属工作期间公历天数]必须大于0"));
        found.Error(true, "SRE", QStringLiteral("录入的明细中项目[收入所属工作期间公历天数]必须大于0"));
    }
    const auto isSplit = [](Money days) { return days > 0 && days.Count() % (Money::Scale / 2) != 0; };
    found.Error(isSplit(pay.daysHere), "JNTS", QStringLiteral("项目[境内工作天数]只能为0.5的倍数，请检查！"));
    found.Error(isSplit(pay.daysAbroad), "JWTS", QStringLiteral("项目[境外工作天数]只能为0.5的倍数，请检查！"));
}
