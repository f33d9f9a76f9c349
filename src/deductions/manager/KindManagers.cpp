#include "Law.h"
#include "Store.h"
#include "frame/Module.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/deductions/IKRV_ZXFJKC_Manager.h"

namespace {

// The manager of one group; the interface is what the group is asked for by.
template <class Interface, DeductionGroup Group>
class TKindManager : public TBusinessObject, public Interface {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    Ref<IKRV_ZXFJKC_SBZB> NewHeader() override { return MakeRef<TDeductionHeader>(Group); }
    Ref<IKRV_ZXFJKC_SBMXB> NewDetail() override { return NewRow(InfoOf(Group).kind); }
    ResultCode LoadHeader(const QString &year, INsrItem *person, Ref<IKRV_ZXFJKC_SBZB> &header) override
    {
        return Run("LoadHeader", [&] {
            header = DeductionStore::Load(Group, person->KJYWRID(), year, person->NSRID());
            return 0;
        });
    }

protected:
    static Ref<IKRV_ZXFJKC_SBMXB> NewRow(TDeductionKind kind) { return MakeRef<TDeductionRow>(kind); }

    template <class Body>
    int Run(const char *operation, Body &&body)
    {
        m_error->Clear();
        return GuardedOrRefused(QByteArray("TKindManager.") + operation, m_error.Get(), -1, body);
    }

private:
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

class TLoanManager final : public TKindManager<IKRV_ZXFJKC_ZFDKZCManager, DeductionGroup::ZFDK> {
public:
    ResultCode CheckLoanSpouse(const QString &year, INsrItem *person, const QString &zzlx, const QString &zzhm) override
    {
        return Run("CheckLoanSpouse", [&] {
            if (person->ZZLX() == zzlx && person->ZZHM().compare(zzhm, Qt::CaseInsensitive) == 0)
                throw Refusal(ecMessage, QStringLiteral("配偶不能是纳税人本人。"));
            const INsrItem *const spouse = GetTaxNsrManager()->FindNsrByCertificate(zzlx, zzhm);
            if (!spouse)
                return 0;
            const auto load = [&](DeductionGroup group) {
                Ref<TDeductionHeader> header = DeductionStore::Load(group, spouse->KJYWRID(), year, spouse->NSRID());
                return header ? header : MakeRef<TDeductionHeader>(group);
            };
            if (!load(DeductionGroup::ZFZJ)->RowsThatStay().empty())
                throw Refusal(ecMessage, QStringLiteral("配偶【%1】已采集住房租金扣除信息。").arg(spouse->XM()));
            for (const TDeductionRow *loan : load(DeductionGroup::ZFDK)->RowsThatStay()) {
                if (loan->KCBL() == Money(100))
                    throw Refusal(ecMessage,
                                  QStringLiteral("配偶【%1】已按100%采集住房贷款扣除信息。").arg(spouse->XM()));
            }
            return 0;
        });
    }
};

class TElderManager final : public TKindManager<IKRV_ZXFJKC_SYLRManager, DeductionGroup::SYLR> {
public:
    Ref<IKRV_ZXFJKC_SBMXB> NewCoSupporter() override
    {
        Ref<IKRV_ZXFJKC_SBMXB> row = NewRow(TDeductionKind::GTSYR);
        row->SetGX(GetRelationShipCodeDict()->GetSiblingCode());
        return row;
    }
    Money GetMonthlyLimit(const QString &year) override
    {
        Money limit;
        Run("GetMonthlyLimit", [&] {
            limit = DeductionLaw::Of(year).SYLR;
            return 0;
        });
        return limit;
    }
};

class TEducationManager final : public TKindManager<IKRV_ZXFJKC_JXJYManager, DeductionGroup::JXJY> {
public:
    Ref<IKRV_ZXFJKC_SBMXB> NewJXJYDetail(int kind) override
    {
        return NewRow(kind == 0 ? TDeductionKind::XLJY : TDeductionKind::FXLJY);
    }
    bool IsCertificateAccepted(const QString &year) override { return Codes::IsCertificateAccepted(year); }
};

template <class Interface, DeductionGroup Group>
using Registration = ServiceRegistration<Interface, TKindManager<Interface, Group>>;

const Registration<IKRV_ZXFJKC_ZNJYManager, DeductionGroup::ZNJY> children;
const Registration<IKRV_ZXFJKC_YYZHManager, DeductionGroup::YYZH> infants;
const Registration<IKRV_ZXFJKC_ZFZJZCManager, DeductionGroup::ZFZJ> rent;
const Registration<IKRV_ZXFJKC_DBYLManager, DeductionGroup::DBYL> illness;
const ServiceRegistration<IKRV_ZXFJKC_ZFDKZCManager, TLoanManager> loans;
const ServiceRegistration<IKRV_ZXFJKC_SYLRManager, TElderManager> elders;
const ServiceRegistration<IKRV_ZXFJKC_JXJYManager, TEducationManager> education;

} // namespace
