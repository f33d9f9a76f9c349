#include "Insurances.h"

#include "income/IncomeMonth.h"
#include "income/rows/IncomeRow.h"

#include <QSet>

const PropertyTable &TInsuranceItem::Table()
{
    using T = TInsuranceItem;
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Field<&T::m_NSRID>("NSRID")
                                  .Field<&T::m_SDYF>("SDYF")
                                  .Field<&T::m_SYSBM>("SYSBM")
                                  .Field<&T::m_BDSXRQ>("BDSXRQ")
                                  .Field<&T::m_SYYLZHBH>("SYYLZHBH")
                                  .Field<&T::m_SBKCYF_Q>("SBKCYF_Q")
                                  .Field<&T::m_SBKCYF_Z>("SBKCYF_Z")
                                  .Field<&T::m_BSJYM>("BSJYM")
                                  .Field<&T::m_NDBF>("NDBF")
                                  .Field<&T::m_YDBF>("YDBF")
                                  .Field<&T::m_BQKCJE>("BQKCJE");
    return table;
}

const PropertyTable &TInsuranceSummary::Properties() const
{
    using T = TInsuranceSummary;
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Field<&T::m_NSRID>("NSRID")
                                  .Field<&T::m_SDYF>("SDYF")
                                  .Object<&T::m_person>("Nsr")
                                  .Field<&T::m_amount>("Amount")
                                  .Field<&T::m_income>("Income")
                                  .ReadOnly<&T::GetTXZT>("TXZT");
    return table;
}

void TInsuranceSummary::AssignFrom(IBusinessObject *source)
{
    const auto *other = As<TInsuranceSummary>(source);
    TBusinessObject::AssignFrom(source);
    if (!other || other == this)
        return;
    m_person = other->m_person;
    CopyRecords<TInsuranceItem>(*m_items, other->m_items.Get());
}

void TInsuranceSummary::SetPerson(int company, const QString &month, const QString &nsrid)
{
    m_KJYWRID = company;
    m_SDYF = month;
    m_NSRID = nsrid;
    m_person = FindItemPerson(nsrid);
}

Money TInsuranceSummary::GetTotal() const
{
    Money total;
    for (int index = 0; index < m_items->GetCount(); ++index)
        total += m_items->GetItem(index)->BQKCJE();
    return total;
}

int TInsuranceSummary::GetTXZT() const
{
    if (m_items->GetCount() == 0)
        return fsUnfilled;
    return GetTotal() == m_amount ? fsFilled : fsPartly;
}

int TInsuranceSummarys::GetTXZT() const
{
    return CommonFillState(GetCount(), [this](int index) { return GetItem(index)->GetTXZT(); });
}

int TInsuranceSummarys::GetPersonCount() const
{
    int count = 0; // each person has one summary
    for (int index = 0; index < GetCount(); ++index)
        count += GetItem(index)->GetTXZT() != fsUnfilled;
    return count;
}

Money TInsuranceSummarys::GetTotal() const
{
    Money total;
    for (int index = 0; index < GetCount(); ++index)
        total += GetItem(index)->GetTotal();
    return total;
}

TInsuranceSummary *TInsuranceSummarys::Find(const QString &nsrid) const
{
    return At<TInsuranceSummary>(
        m_index.Find(nsrid, GetCount(), [this](int index) { return GetItem(index)->NSRID(); }));
}

// The rules of one policy or account.

static std::optional<InsuranceFault> Fault(const char *field, const QString &message)
{
    return InsuranceFault{QString::fromLatin1(field), message};
}

static bool IsTooLarge(Money amount)
{
    return amount.Count() > 10'000'000'000'000 * Money::Scale - 1;
}

static std::optional<InsuranceFault> FindPolicyFault(const IInsuranceItem &item, const QDate &lastDay)
{
    const QString code = item.SYSBM();
    if (code.isEmpty())
        return Fault("SYSBM", QStringLiteral("税优识别码不能为空！"));
    if (code.size() != 18 || code.first(4).toInt() <= 2014 || !code.endsWith(u'1'))
        return Fault("SYSBM", QStringLiteral("税优识别码:%1，不符合税优识别码规则，请重新填写！").arg(code));
    if (item.BDSXRQ() == PropertyText::ClearedDate || !item.BDSXRQ().isValid())
        return Fault("BDSXRQ", QStringLiteral("保单生效日期不能为空！"));
    if (item.BDSXRQ() > lastDay)
        return Fault("BDSXRQ", QStringLiteral("保单生效日期不符合规则！"));

    const struct {
        const char *field;
        QString caption;
        Money value;
        QString aboveYear;
    } amounts[] = {
        {"NDBF", QStringLiteral("年度保费"), item.NDBF(), {}},
        {"YDBF", QStringLiteral("月度保费"), item.YDBF(), QStringLiteral("月度保费不能大于年度保费，请修改。")},
        {"BQKCJE", QStringLiteral("本期扣除金额"), item.BQKCJE(),
         QStringLiteral("本期扣除金额超过年度保费，无法保存。")},
    };
    for (const auto &[field, caption, value, aboveYear] : amounts) {
        if (value <= 0)
            return Fault(field, caption + QStringLiteral("不能小于等于0！"));
        if (IsTooLarge(value))
            return Fault(field, caption + QStringLiteral("超过最大范围！"));
        if (value > item.NDBF())
            return Fault(field, aboveYear);
    }
    return std::nullopt;
}

static std::optional<InsuranceFault> FindAccountFault(const IInsuranceItem &item, const QDate &)
{
    if (item.SYYLZHBH().isEmpty())
        return Fault("SYYLZHBH", QStringLiteral("【税延养老账户编号】不能为空。"));
    for (const QString &month : {item.SBKCYF_Q(), item.SBKCYF_Z()}) {
        if (month.isEmpty())
            return Fault("SBKCYF_Q", QStringLiteral("【申报扣除月份】不能为空。"));
        const QString wrong = QStringLiteral("申报扣除月份格式不正确，请填写格式如：2018-01");
        const bool isMonth = month.size() == 7 && month[4] == u'-' && month.first(4).toInt() >= 1000
            && month.last(2).toInt() >= 1 && month[5].isDigit() && month[6].isDigit();
        if (!isMonth)
            return Fault("SBKCYF_Q", wrong);
        if (month.last(2).toInt() > 12)
            return Fault("SBKCYF_Q", wrong + QStringLiteral("，月份不能超过12"));
    }
    if (item.SBKCYF_Q() > item.SBKCYF_Z())
        return Fault("SBKCYF_Q", QStringLiteral("申报扣除月份起不能大于申报扣除月份止。"));
    const QString check = item.BSJYM();
    if (check.isEmpty())
        return Fault("BSJYM", QStringLiteral("【报税校验码】不能为空。"));
    if (check.size() != 4 || !std::ranges::all_of(check, [](QChar c) { return c >= u'0' && c <= u'9'; }))
        return Fault("BSJYM", QStringLiteral("【报税校验码】必须为四位数字。"));
    if (item.NDBF() <= 0)
        return Fault("NDBF", QStringLiteral("【年度保费】不能为空。"));
    if (item.YDBF() > item.NDBF())
        return Fault("YDBF", QStringLiteral("【月度保费】不能大于【年度保费】。"));
    if (item.BQKCJE() <= 0)
        return Fault("BQKCJE", QStringLiteral("【本期扣除金额】不能为空。"));
    return std::nullopt;
}

const InsuranceKind InsuranceKind::Health{
    .columns = {"SYSBM", "BDSXRQ"},
    .hasOwner = true,
    .findFault = &FindPolicyFault,
    .repeated =
        [](const IInsuranceItem &item) {
            return QStringLiteral("税优识别码[%1]已存在，不允许重复添加。").arg(item.SYSBM());
        },
    .keyOf = [](const IInsuranceItem &item) { return item.SYSBM(); },
};

const InsuranceKind InsuranceKind::Pension{
    .columns = {"SYYLZHBH", "SBKCYF_Q", "SBKCYF_Z", "BSJYM"},
    .hasOwner = false,
    .findFault = &FindAccountFault,
    .repeated =
        [](const IInsuranceItem &item) {
            return QStringLiteral("税延养老账户编号/报税校验码【%1,%2】已存在，请勿重复添加。")
                .arg(item.SYYLZHBH(), item.BSJYM());
        },
    .keyOf = [](const IInsuranceItem &item) { return item.SYYLZHBH() + u'+' + item.BSJYM(); },
};

Money PensionInsuranceLimit(Money income, Money premiums)
{
    return std::min({CentsOf(income, 6), Money(1000), premiums});
}
