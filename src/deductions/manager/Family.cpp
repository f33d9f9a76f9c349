#include "Family.h"

#include "Rules.h"
#include "Store.h"
#include "frame/Module.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"

const PropertyTable &TFamily::Table()
{
    using T = TFamily;
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Field<&T::m_NSRID>("NSRID")
                                  .Field<&T::m_BSND>("BSND")
                                  .Field<&T::m_CYGX>("CYGX")
                                  .Field<&T::m_XM>("XM")
                                  .Field<&T::m_ZZLX>("ZZLX")
                                  .Field<&T::m_ZZHM>("ZZHM")
                                  .Field<&T::m_GJDQ>("GJDQ")
                                  .Field<&T::m_BZ>("BZ")
                                  .Field<&T::m_RZZT>("RZZT")
                                  .Field<&T::m_CJLY>("CJLY");
    return table;
}

void TFamily::SetPerson(const INsrItem *person, const QString &year)
{
    SetPerson(person->KJYWRID(), year, person->NSRID());
}

void TFamily::SetPerson(int kjywrid, const QString &year, const QString &nsrid)
{
    m_KJYWRID = kjywrid;
    m_BSND = year;
    m_NSRID = nsrid;
}

bool TFamily::IsSameSpouse(const TFamily &other) const
{
    return m_CYGX == other.m_CYGX && m_XM == other.m_XM && m_ZZLX == other.m_ZZLX && m_ZZHM == other.m_ZZHM;
}

bool TFamily::IsLike(const TFamily &other) const
{
    return IsSameSpouse(other) && m_GJDQ == other.m_GJDQ && m_BZ == other.m_BZ;
}

void TFamily::SetNone()
{
    m_CYGX = QStringLiteral("0");
    for (QString *text : {&m_XM, &m_ZZLX, &m_ZZHM, &m_GJDQ, &m_BZ})
        text->clear();
    m_RZZT = 0;
}

QString TFamily::Fault(const QString &property) const
{
    if (!HasSpouse() || IsOfTaxpayer())
        return {};
    const auto isAsked = [&](const char *name) { return property.isEmpty() || property == QLatin1String(name); };
    if (isAsked("XM") && m_XM.trimmed().isEmpty())
        return QStringLiteral("配偶的【姓名】未填写，请检查");
    if (isAsked("ZZLX") && GetZZLXCodeDict()->IndexOfCode(m_ZZLX) < 0)
        return QStringLiteral("配偶的【证件类型】未填写，请检查");
    if (isAsked("ZZHM") && m_ZZHM.trimmed().isEmpty())
        return QStringLiteral("配偶的【证件号码】未填写，请检查");
    if (isAsked("GJDQ") && GetGJDQCodeDict()->IndexOfCode(m_GJDQ) < 0)
        return QStringLiteral("配偶的【国籍(地区)】未填写，请检查");
    // The number says something about the document and the person only together with the type.
    if (property.isEmpty() || property == QLatin1String("ZZHM")) {
        const INsrItem *const taxpayer = GetTaxNsrManager()->FindNsrByID(m_NSRID);
        if (taxpayer && taxpayer->ZZLX() == m_ZZLX && taxpayer->ZZHM().compare(m_ZZHM, Qt::CaseInsensitive) == 0)
            return QStringLiteral("配偶不能是纳税人本人。");
        if (const QString fault = DeductionRules::NumberFault(m_ZZLX, m_ZZHM); !fault.isEmpty())
            return fault;
    }
    return property.isEmpty() ? DeductionRules::PaperFault(m_ZZLX, m_GJDQ, m_BZ) : QString();
}

ResultCode TFamily::Verify(const QString &parameters)
{
    m_error->Clear();
    return Guarded("TFamily.Verify", m_error.Get(), -1, [&] {
        const QString fault = Fault(GetParamValue(parameters, QStringLiteral("VERIFY_PROP")));
        if (!fault.isEmpty())
            m_error->SetError(ecMessage, fault);
        return fault.isEmpty() ? 0 : -1;
    });
}

class TFamilyManager final : public TBusinessObject, public IKRV_ZXFJKC_JTCYManger {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    Ref<IKRV_ZXFJKC_JTCY> NewFamilyRecord() override { return MakeRef<TFamily>(); }
    ResultCode LoadFamilyRecord(const QString &year, const INsrItem *person, Ref<IKRV_ZXFJKC_JTCY> &record) override
    {
        return Run("LoadFamilyRecord",
                   [&] { record = DeductionStore::LoadFamily(person->KJYWRID(), year, person->NSRID()); });
    }
    ResultCode SaveFamilyRecord(IKRV_ZXFJKC_JTCY *record) override
    {
        return Run("SaveFamilyRecord", [&] {
            DeductionStore::AsOne([&] {
                auto &family = *As<TFamily>(record);
                if (DeductionStore::SaveFamily(family))
                    DeductionRules::CheckHomes(family.KJYWRID(), family.BSND(), family.NSRID());
            });
        });
    }

private:
    template <class Body>
    int Run(const char *operation, Body &&body)
    {
        m_error->Clear();
        return GuardedOrRefused(QByteArray("TFamilyManager.") + operation, m_error.Get(), -1, [&] {
            body();
            return 0;
        });
    }

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

static const ServiceRegistration<IKRV_ZXFJKC_JTCYManger, TFamilyManager> registration;
