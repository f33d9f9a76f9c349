#include "IncomeGroup.h"

#include "Exemption.h"
#include "ItemCells.h"
#include "frame/FormatSQL.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/ClassifiedRates.h"
#include "income/Statements.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

namespace {

enum {
    ecDeclared = 2002004,
    ecNoSuchPerson = 2002022,
    ecDocument = 2002046,
};

// What keeps a row from its person stands in the row alone, since rows are also read while others wait to see
// the manager's last error.
int RefusePerson(IIncomeRow &row, int code, const QString &message, const QByteArray &propName, int rowNumber)
{
    row.GetErrorInfo()->SetError(code, message);
    row.SetErrorMsg({});
    row.AddVerifyInfo(QString::fromLatin1(propName), message, QString::number(rowNumber), false);
    return -1;
}

} // namespace

QByteArrayList IncomeGroup::DoGetSums() const
{
    return {DoGetIncome(), "MSSD", "YNSE", "YINGKJSE", "YKJSE", "YBTSE"};
}

QString IncomeGroup::DoGetNewSDXM(const QString &wanted) const
{
    return IsOwnSDXM(wanted) ? wanted : GetSDXM();
}

Refusal IncomeGroup::ForeignItem(const QString &code)
{
    return {ecMessage, QStringLiteral("不支持的所得项目类型[%1]！").arg(code)};
}

void IncomeGroup::DoCompleteImported(IIncomeRow &row, const QStringList &entered)
{
    if (IsWhollyExempt(row.SDXM()) && !entered.contains(QStringLiteral("MSSD")))
        ExemptIncome(row);
}

void IncomeGroup::DoNewTaxItem(IIncomeRow &row)
{
    const IncomeMonth current = IncomeMonth::Current();
    IKRV_DeclareManager *const declarations = Declarations();
    const Ref<const IKRV_DeclareInfo> declaration = declarations ? declarations->GetDeclareInfo() : nullptr;
    if (m_rowDefaults.month != current.month || m_rowDefaults.sdxm != row.SDXM()) {
        m_rowDefaults = {current.month, row.SDXM(), GetBaseFuncs()->PeriodFirstDay(current.month),
                         GetBaseFuncs()->PeriodLastDay(current.month),
                         FindClassifiedItem(row.SDXM())
                             ? ClassifiedRates(row.SDXM(), current.month).Usual()
                             : GetJSGSCodeDict()->GetItemRate(row.SDXM(), current.month) * 100};
    }
    row.SetKJYWRID(current.company);
    row.SetSDYF(current.month);
    row.SetKJYF(declaration ? declaration->KJYF() : GlobalSystemBusinessInfo()->KJYF());
    row.SetOnLoadNsr(&FindItemPerson);
    row.SetQSRQ(m_rowDefaults.first);
    row.SetZZRQ(m_rowDefaults.last);
    row.SetSL(m_rowDefaults.rate);
    row.SetTag(QStringLiteral("STATE=1;EDITSTATE=0;"));
}

int IncomeGroup::DoFilterLoadedList(const IIncomeRow &wanted, const IIncomeRows &stored)
{
    return stored.FindSDXM(wanted.SDXM(), 0);
}

QStringList IncomeGroup::DoGetKeyColumns(const IIncomeRow &) const
{
    return {QStringLiteral("NSRID"), QStringLiteral("SDXM")};
}

void IncomeGroup::Summarize()
{
    IKRV_DeclareManager *const declarations = Declarations();
    if (!declarations)
        throw Refusal(ecMessage, QStringLiteral("未指定申报信息。"));
    if (!declarations->Summarize(declarations->GetDeclareInfo().Get(), GetErrorInfo()))
        throw Refusal(GetErrorInfo());
}

void IncomeGroup::DoAfterModifyColumn(IIncomeRow &row, const QString &property)
{
    if (property == QLatin1String("SRE"))
        ExemptIncome(row);
}

int IncomeGroup::DoUpdateNsrInfo(const QString &key, IIncomeRow &row, bool byNSRID, int rowNumber)
{
    ITaxNsrManager *const persons = GetTaxNsrManager();
    if (!persons)
        return RefusePerson(row, ecException, QStringLiteral("创建纳税人管理接口失败！"), "XM", rowNumber);
    if (INsrItem *const group = persons->FindVirtualNsr(key.toUpper())) {
        row.SetNSRID(group->NSRID());
        row.SetNsr(group);
        return 0;
    }

    const QString type = key.section(QLatin1Char('_'), 0, 0);
    const QString number = key.section(QLatin1Char('_'), 1);
    if (!byNSRID && (type.isEmpty() || number.isEmpty())) {
        return RefusePerson(row, ecDocument, QStringLiteral("证件类型[或证件号码]不符合校验规则，请检查。"), "ZZLX",
                            rowNumber);
    }
    INsrItem *const person = byNSRID ? persons->FindNsrByID(key) : persons->FindNsrByCertificate(type, number);
    if (!person) {
        const QString message = QStringLiteral("当前企业没有证件号码为[%1]的人员信息，请检查。");
        return RefusePerson(row, ecNoSuchPerson, message.arg(byNSRID ? row.ZZHM() : number), "ZZHM", rowNumber);
    }
    row.SetNSRID(person->NSRID());
    row.SetNsr(person);
    const std::optional<PersonRefusal> refusal = DoFilterNsr(*person, &row);
    return refusal ? RefusePerson(row, refusal->code, refusal->message, refusal->propName, rowNumber) : 0;
}

std::optional<IncomeGroup::PersonRefusal> IncomeGroup::DoFilterNsr(const INsrItem &person, const IIncomeRow *row)
{
    if (IsPastMonth() || person.IsVirtual())
        return std::nullopt;
    std::optional<PersonRefusal> refusal = DoFilterKind(person.RZSGLX(), row);
    const auto fits = [&](int kind) { return !DoFilterKind(kind, row); };
    return refusal && std::ranges::any_of(Employed().FormerKinds(person), fits) ? std::nullopt : refusal;
}

const Employment &IncomeGroup::Employed() const
{
    const IncomeMonth month = IncomeMonth::Current();
    const bool isOfMonth = m_employment && m_employment->second.IsOf(month);
    if (isOfMonth && m_holders > 0)
        return m_employment->second;
    const QString version = GlobalDKDJMechanism()->DataVersion();
    if (!isOfMonth || m_employment->first != version)
        m_employment.emplace(version, Employment(month));
    return m_employment->second;
}

QString IncomeGroup::ItemCondition(const QString &alias) const
{
    QStringList codes;
    for (const QString &code : DoGetSDXMList())
        codes += QuoteSQL(code);
    return QStringLiteral(" AND %1SDXM IN (%2)").arg(alias, codes.join(QLatin1Char(',')));
}

void IncomeGroup::RequireOpenMonth() const
{
    IKRV_DeclareManager *const declarations = Declarations();
    if (declarations && declarations->IsDeclared()) {
        throw Refusal(
            ecDeclared,
            QStringLiteral("发放月份[%1]的数据已经正常申报，不能再重新生成数据！").arg(declarations->GetSDYF()));
    }
}
