#include "Rates.h"
#include "Reductions.h"
#include "frame/ErrorInfo.h"
#include "frame/Module.h"
#include "frame/RowReader.h"
#include "frame/services/Business.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Answers.h"
#include "income/Dictionaries.h"

TSSXDItem::TSSXDItem() : m_KJYWRID(GlobalKjywrInfo()->KJYWRID()), m_person(GetTaxNsrManager()->NewNsrItem()) { }

const PropertyTable &TSSXDItem::Table()
{
    using T = TSSXDItem;
    static const auto table = PropertyTable(BaseProperties()) ATTACHED_VALUES(VALUE_FIELD, PERCENT_FIELD)
                                  SSXD_VALUES(VALUE_FIELD, PERCENT_FIELD)
                                      .Field<&T::m_KJYWRID>("KJYWRID")
                                      .Field<&T::m_UPDATESTATUS>("UPDATESTATUS")
                                      .ReadOnly<&T::XDGJDM>("XDGJDM")
                                      .ReadOnly<&T::SSXDMCJTK>("SSXDMCJTK");
    return table;
}

void TSSXDItem::AssignFrom(IBusinessObject *source)
{
    TBusinessObject::AssignFrom(source);
    if (const auto *other = As<TSSXDItem>(source))
        m_person = other->m_person;
}

QString TSSXDItem::SSXDMCJTK() const
{
    return m_SSXDDM.isEmpty() ? QString() : GetJMXXCodeDict()->GetItemName(m_SSXDDM);
}

bool TSSXDItem::IsUntouched() const
{
    const auto isEmpty = []<class T>(const T &value) {
        if constexpr (std::is_same_v<T, QString>)
            return value.isEmpty();
        else
            return value.IsZero();
    };
#define IS_EMPTY(Type, Name) &&isEmpty(m_##Name)
    return m_NSRID.isEmpty() SSXD_VALUES(IS_EMPTY, );
#undef IS_EMPTY
}

namespace {

VALUE_RECORD(TGDRCJMSXItem, IGDRCJMSXItem, TALENT_VALUES)
VALUE_RECORD(TGDRCJMSECALItem, IGDRCJMSECALItem, TALENT_INPUT_VALUES)

const AttachedTable &Treaties()
{
    static const AttachedTable table("KRV_SCJY_SSXDSXB", TSSXDItem::Table(), QStringLiteral("税收协定信息"),
                                     QStringLiteral("税收协定"));
    return table;
}

// Regions that reduce the tax of talents: reduction, nature, tax office, white list, whether the user may change it.
std::vector<Ref<IGDRCJMSXItem>> Talents()
{
    constexpr struct {
        const char *jmsxdm, *jmxzdm, *swjgdm, *ywlxdm;
        bool canEdit;
    } known[] = {
        {"SXA031901196", "0005039901", "46", "G012018", false},
        {"SXA031901276", "0005039902", "440494", "G012019A", false},
        {"SXA031901277", "0005039903", "440494", "G012019B", true},
        {"SXA031901313", "0005039904", "440115", "G012024A", true},
        {"SXA031901314", "0005039905", "440115", "G012024B", true},
    };
    std::vector<Ref<IGDRCJMSXItem>> items;
    for (const auto &each : known) {
        const auto item = MakeRef<TGDRCJMSXItem>();
        item->SetJMSXDM(QString::fromLatin1(each.jmsxdm));
        item->SetJMXZDM(QString::fromLatin1(each.jmxzdm));
        item->SetSWJGDM(QString::fromLatin1(each.swjgdm));
        item->SetYWLXDM(QString::fromLatin1(each.ywlxdm));
        item->SetCanEdit(each.canEdit);
        items.push_back(item.Get());
    }
    return items;
}

// The code of the company's tax office begins with a digit that says nothing about the region.
bool IsHere(const IGDRCJMSXItem &talent)
{
    return GlobalKjywrInfo()->ZGSWJG().mid(1).startsWith(talent.SWJGDM(), Qt::CaseInsensitive);
}

bool IsSame(const QString &one, const QString &other)
{
    return one.compare(other, Qt::CaseInsensitive) == 0;
}

// Reductions that only people in business for themselves can have.
void WarnOfReductions(const IJMSXItems &items, int &result, IErrorInfo &error)
{
    static const QStringList personal = {"SXA031900470", "SXA031900068", "SXA031901029"};
    static const QStringList entitled = {"410", "411", "412", "413", "420", "421", "422", "423"};
    if (entitled.contains(GlobalKjywrInfo()->JJLX()))
        return;
    for (int index = 0; index < items.GetCount(); ++index) {
        if (!personal.contains(items.GetItem(index)->JMSXDM()))
            continue;
        QString text =
            QStringLiteral("以下减免政策一般适用于单位登记注册类型属于“个体工商户”或“个人合伙”的单位，当前被投"
                           "资单位不在可享受范围内，请确认是否继续：");
        const Ref<IJMXXYHCodeDict> names = GetJMXXYHCodeDict();
        for (const QString &code : personal)
            text += QStringLiteral("\n\r    ") + Known(names->GetItemNameByCode(code), *names);
        error.SetError(ecMessage, text);
        result = 4;
        return;
    }
}

class TJMSXManager final : public TAttachedManager<IJMSXManager> {
public:
    TJMSXManager()
        : TAttachedManager(
            "TJMSXManager",
            {"KRV_SCJY_JMSXB", TJMSXItem::Table(), QStringLiteral("减免事项信息"), QStringLiteral("减免事项")})
    { }

    ResultCode LoadJMSXItems(const QString &skssqq, const QString &skssqz, int bblb, Ref<IJMSXItems> &items) override
    {
        return LoadRows<TJMSXItem, TJMSXItems>("LoadJMSXItems", skssqq, skssqz, bblb, items);
    }
    ResultCode CheckJMSX(IJMSXItems *items) override
    {
        return Do("CheckJMSX", [&] {
            int result = 0;
            if (!items)
                return result;
            for (int index = 0; index < items->GetCount(); ++index) {
                const IJMSXItem &row = *items->GetItem(index);
                if (row.JMSXDM().isEmpty() || row.JMXZDM().isEmpty()) {
                    if (!row.JMSE().IsZero())
                        throw Refusal(ecMessage, QStringLiteral("第%1行减免信息填写不完整，请检查。").arg(index + 1));
                    continue;
                }
                for (int other = 0; other < items->GetCount(); ++other) {
                    const IJMSXItem &second = *items->GetItem(other);
                    if (other != index && row.JMSXDM() == second.JMSXDM() && row.JMXZDM() == second.JMXZDM())
                        throw Refusal(ecMessage,
                                      QStringLiteral("第%1行与第%2行减免事项与性质均相同，请检查。")
                                          .arg(other + 1)
                                          .arg(index + 1));
                }
            }
            WarnOfReductions(*items, result, *m_error);
            return result;
        });
    }
    ResultCode DeleteJMSX(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) override
    {
        return RemoveRows("DeleteJMSX", skssqq, skssqz, bblb, nsrid);
    }
    ResultCode SaveJMSX(IJMSXItems *items) override { return SaveRows("SaveJMSX", items); }
    Ref<IJMSXItem> NewJMSXItem() override { return MakeRef<TJMSXItem>(); }
    Ref<IJMSXItems> NewJMSXItems() override { return MakeRef<TJMSXItems>(); }

    Ref<ISSXDItem> NewSSXDItem() override { return MakeRef<TSSXDItem>(); }
    ResultCode SaveSSXD(ISSXDItem *item) override
    {
        return Do("SaveSSXD", [&] {
            if (!item || item->NSRID().isEmpty() || !item->GetNsr() || !GetTaxNsrManager()->FindNsrByID(item->NSRID()))
                return 0;
            if (item->UPDATESTATUS() == rsDeleted)
                Treaties().Remove(item->SKSSQQ(), item->SKSSQZ(), item->BBLB(), item->NSRID());
            else
                Treaties().Replace(dynamic_cast<const TSSXDItem &>(*item));
            return 0;
        });
    }
    ResultCode LoadSSXDItem(const QString &nsrid, const QString &skssqq, const QString &skssqz, int bblb,
                            Ref<ISSXDItem> &item) override
    {
        return Do("LoadSSXDItem", [&] {
            const auto found = MakeRef<TSSXDItem>();
            found->SetNsr(GetTaxNsrManager()->FindNsrByID(nsrid));
            if (!nsrid.isEmpty()) {
                const Ref<IDBQuery> query = Treaties().Open(skssqq, skssqz, bblb, nsrid);
                if (!query->Eof())
                    RowReader(query.Get(), TSSXDItem::Table()).Read(*found);
            }
            item = found;
            return 0;
        });
    }
    ResultCode DeleteSSXD(const QString &skssqq, const QString &skssqz, int bblb, const QString &nsrid) override
    {
        return Do("DeleteSSXD", [&] {
            Treaties().Remove(skssqq, skssqz, bblb, nsrid);
            return 0;
        });
    }

    ResultCode CalcGtgshGbzs(IJMSXItems *items, Money taxable, Money otherReductions) override
    {
        return Do("CalcGtgshGbzs", [&] {
            IJMSXItem *halving = nullptr;
            for (int index = 0; items && index < items->GetCount(); ++index) {
                if (IsSame(items->GetItem(index)->JMSXDM(), HalvingItem))
                    halving = items->GetItem(index);
            }
            if (!halving)
                return 0;
            Unrounded reduced = Exact(otherReductions);
            for (int index = 0; index < items->GetCount(); ++index) {
                if (!IsSame(items->GetItem(index)->JMSXDM(), HalvingItem))
                    reduced += Exact(items->GetItem(index)->JMSE());
            }
            // The other reductions count as far as they are for the part that is halved.
            const QString month = MonthOf(halving->SKSSQZ());
            const Money limit = TaxLaw::HalvedIncome.In(month);
            if (taxable > limit)
                reduced *= Exact(limit) / Exact(taxable);
            const Unrounded tax = TSLXXManager::TaxOf(std::min(taxable, limit), month);
            const Money before = halving->JMSE();
            halving->SetJMSE(ToCents(std::max<Unrounded>(0, tax - reduced) / 2));
            return halving->JMSE() == before ? 0 : 1;
        });
    }
    bool IsGtgsjbzsApplicable(const QString &skssqq, const QString &skssqz) override
    {
        return Guarded("TJMSXManager.IsGtgsjbzsApplicable", m_error.Get(), false, [&] {
            return GetHDXXManager()->SkipReductionCodeCheck() == 0
                && GetJMXXYHCodeDict()
                       ->GetPeriodNatureCodes(0, GetSDXMCodeDict()->GetCode0200(), HalvingItem, skssqq, skssqz)
                       .contains(HalvingNature);
        });
    }
    void InitJMSX(const QString &skssqq, const QString &skssqz, const QStringList &talentCodes, QString &names) override
    {
        names.clear();
        Guarded("TJMSXManager.InitJMSX", m_error.Get(), 0, [&] {
            const Ref<IJMXXYHCodeDict> dictionary = GetJMXXYHCodeDict();
            const QString codes =
                dictionary->GetPeriodItemCodeList(0, GetSDXMCodeDict()->GetCode0200(), skssqq, skssqz);
            static const QRegularExpression lineEnds(QStringLiteral("[\r\n]+"));
            for (const QString &code : codes.split(lineEnds, Qt::SkipEmptyParts)) {
                const IGDRCJMSXItem *talent = GetGDRCJMSXItemByJMSXDM(code);
                if (!talent || (IsHere(*talent) && talentCodes.contains(talent->YWLXDM())))
                    names += dictionary->GetItemNameByCode(code) + QStringLiteral("\r\n");
            }
            return 0;
        });
    }

    bool IsGDRCJMDQ() override
    {
        return Guarded("TJMSXManager.IsGDRCJMDQ", m_error.Get(), false, [&] {
            return std::ranges::any_of(m_talents, [](const Ref<IGDRCJMSXItem> &talent) { return IsHere(*talent); });
        });
    }
    Money CalculateGdrcJmse(IGDRCJMSECALItem *item) override
    {
        return item ? std::max(Money(), ToCents(Exact(item->YNSE()) - Exact(item->YNSSDE()) * TaxLaw::TalentRate / 100))
                    : Money();
    }
    IGDRCJMSXItem *GetGDRCJMSXItemByJMSXDM(const QString &jmsxdm) override
    {
        return Find([&](const IGDRCJMSXItem &talent) { return IsSame(talent.JMSXDM(), jmsxdm); });
    }
    Ref<IGDRCJMSECALItem> NewGDRCJMSECALItem() override { return MakeRef<TGDRCJMSECALItem>(); }
    IGDRCJMSXItem *GetGDRCJMSXXXByBMDYWLX(const QStringList &talentCodes) override
    {
        return Guarded("TJMSXManager.GetGDRCJMSXXXByBMDYWLX", m_error.Get(), static_cast<IGDRCJMSXItem *>(nullptr),
                       [&]() -> IGDRCJMSXItem * {
                           for (const QString &code : talentCodes) {
                               IGDRCJMSXItem *const talent =
                                   Find([&](const IGDRCJMSXItem &known) { return IsSame(known.YWLXDM(), code); });
                               if (talent && IsHere(*talent))
                                   return talent;
                           }
                           return nullptr;
                       });
    }
    QStringList GetGDRCJMSXDMList() override
    {
        QStringList codes;
        for (const Ref<IGDRCJMSXItem> &talent : m_talents)
            codes += talent->JMSXDM();
        return codes;
    }

private:
    template <class Test>
    IGDRCJMSXItem *Find(Test test) const
    {
        const auto found =
            std::ranges::find_if(m_talents, [&](const Ref<IGDRCJMSXItem> &talent) { return test(*talent); });
        return found == m_talents.end() ? nullptr : found->Get();
    }

    const std::vector<Ref<IGDRCJMSXItem>> m_talents = Talents();
};

const ServiceRegistration<IJMSXManager, TJMSXManager> registration;

} // namespace
