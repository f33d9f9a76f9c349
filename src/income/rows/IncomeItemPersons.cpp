#include "IncomeItemManager.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

namespace {

enum {
    ecNoSuchPerson = 2002022,
    ecAbnormalPerson = 2002023,
    ecDocument = 2002046,
};

} // namespace

ResultCode TIncomeItemManager::UpdateNsrInfo(const QString &key, IIncomeRow *item, bool byNSRID, int row)
{
    return Run("UpdateNsrInfo", -1, [&] {
        m_error->Clear();
        const int result = DoUpdateNsrInfo(key, *item, byNSRID, row);
        if (result != 0)
            m_error->Assign(item->GetErrorInfo());
        return result;
    });
}

// What keeps a row from its person stands in the row alone, since rows are also read while others wait to see
// the manager's last error.
static int RefusePerson(IIncomeRow &row, int code, const QString &message, const QByteArray &propName, int rowNumber)
{
    row.GetErrorInfo()->SetError(code, message);
    row.SetErrorMsg({});
    row.AddVerifyInfo(QString::fromLatin1(propName), message, QString::number(rowNumber), false);
    return -1;
}

int TIncomeItemManager::DoUpdateNsrInfo(const QString &key, IIncomeRow &row, bool byNSRID, int rowNumber)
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

std::optional<TIncomeItemManager::PersonRefusal> TIncomeItemManager::DoFilterNsr(const INsrItem &person,
                                                                                 const IIncomeRow *)
{
    if (person.NSRZT() == 0 || IsPastMonth())
        return std::nullopt;
    return PersonRefusal{ecAbnormalPerson, QStringLiteral("状态不能为[非正常]。"), "XM"};
}

INsrItems *TIncomeItemManager::GetNsrInfos()
{
    m_personsRead.Get([&](const IncomeMonth &) -> std::optional<bool> {
        m_persons = nullptr;
        if (QueryNsrInfos({}, m_persons) == 0)
            return true;
        LogMessage(QStringLiteral("[QueryNsrInfos]") + m_error->GetMessage());
        return std::nullopt;
    });
    return m_persons.Get();
}

ResultCode TIncomeItemManager::QueryNsrInfos(const QString &params, Ref<INsrItems> &persons)
{
    return Run("QueryNsrInfos", -1, [&] {
        m_error->Clear();
        ITaxNsrManager *const reg = GetTaxNsrManager();
        if (!reg)
            return Fail(ecException, QStringLiteral("创建纳税人管理接口失败！"));
        if (!persons)
            persons = reg->NewNsrItems();
        persons->Clear();
        return DoQueryNsrInfos(params, *persons);
    });
}

int TIncomeItemManager::DoQueryNsrInfos(const QString &params, INsrItems &persons)
{
    ITaxNsrManager *const reg = GetTaxNsrManager();
    const auto value = [&](const char *name) { return GetBaseFuncs()->GetValue(params, QString::fromLatin1(name)); };
    const Ref<INsrQueryCondition> condition = reg->NewNsrQueryCondition();
    const bool ofGroup = GetGlobalVars()->GetKjywrInfo()->SFSS() && value("ZZLX") == GetZZLXCodeDict()->GetCode50();

    condition->SetZZLX(value("ZZLX"));
    condition->SetNSRZT(0);
    if (!ofGroup) {
        const auto take = [&](const char *name, void (IQueryCondition::*set)(int)) {
            if (const QString text = value(name); !text.isEmpty())
                (condition.Get()->*set)(text.toInt());
        };
        if (IsPastMonth())
            condition->SetNSRZT(-1);
        condition->SetPreciseQuery(value("QUERYMATCH") == QLatin1String("PRECISE"));
        condition->SetAdvancedQuery(value("ADVANCE") == QLatin1String("TRUE"));
        condition->SetGH(value("GH"));
        condition->SetXM(value("XM"));
        condition->SetZZHM(value("ZZHM"));
        condition->SetGJ(value("GJ"));
        take("NSRZT", &IQueryCondition::SetNSRZT);
        take("SFGY", &IQueryCondition::SetSFGY);
        take("SFGDTZZ", &IQueryCondition::SetSFGDTZZ);
        take("SFCJLSGL", &IQueryCondition::SetSFCJLSGL);
        take("SFWJR", &IQueryCondition::SetSFWJR);
    }
    if (reg->FindNsrItems(&persons, condition.Get(), nullptr) != 0) {
        m_error->Assign(reg->GetErrorInfo());
        return -1;
    }
    if (ofGroup)
        return 0;
    const Ref<INsrItems> fitting = reg->NewNsrItems();
    for (int index = 0; index < persons.GetCount(); ++index) {
        if (INsrItem *const person = persons.GetNsrItem(index); !DoFilterNsr(*person, nullptr))
            fitting->AddNsrItem(person);
    }
    persons.Assign(fitting.Get());
    return 0;
}
