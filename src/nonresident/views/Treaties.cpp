/*
 * Extends the schedule of reductions with treaty benefits as a third kind. Each override answers
 * for treaty records itself and leaves the other kinds to TReductions. A kind is told by its
 * number where the page asks about a tab, and by the record's interface where only a record is
 * given. ShowFJMJMXXList hands a new instance over to the page.
 */
#include "Treaties.h"

#include "TreatyEdit.h"
#include "controls/forms/Handlers.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/NonResidents.h"
#include "income/Dictionaries.h"
#include "income/views/Declaration.h"
#include "income/views/Reductions.h"

namespace {

// A kind is its index in what Kinds returns, so this has to match the place of the treaty entry
// there.
constexpr int TreatyKind = 2;

// The schedule of reductions, with what treaties take off as a third kind.
class TReliefs final : public TReductions {
public:
    bool Load() override
    {
        TReductions::Load(); // what could not be cleaned keeps nobody from the rest
        return true;
    }
    std::vector<QString> Kinds() const override
    {
        std::vector<QString> kinds = TReductions::Kinds();
        // Forces exactly two entries, whatever the base returns, so that the one pushed next lands
        // at index 2, which is TreatyKind.
        kinds.resize(TreatyKind);
        kinds.push_back(QStringLiteral("协定减免"));
        return kinds;
    }
    QString TabCaption(int kind) const override
    {
        return kind == TreatyKind ? QStringLiteral("税收协定") : TReductions::TabCaption(kind);
    }
    IItems *Records(int kind) const override
    {
        return kind == TreatyKind ? m_manager->GetSSXDItems() : TReductions::Records(kind);
    }
    TScheduleRow Describe(const IBusinessObject &record) const override
    {
        const auto *const treaty = As<const IKRV_FJM_SSXDItem>(&record);
        if (!treaty)
            return TReductions::Describe(record);
        return {treaty->GetNsr(), treaty->NSRID(), ItemName(treaty->SDXM()), treaty->JMSE(), treaty->GetTXZT()};
    }
    std::vector<TVSTColumn> MoreColumns(int kind) const override;
    QString MoreText(const IBusinessObject &record, const QString &property) const override;
    std::optional<bool> EditAlone(int kind, IBusinessObject &record) override
    {
        // No value means that this class has no form for the kind; otherwise the result says
        // whether the record was saved.
        if (kind != TreatyKind)
            return std::nullopt;
        // The cast is not tested: a record passed with TreatyKind must come from that kind's
        // Records.
        return ShowSSXDMXEdit(*As<IKRV_FJM_SSXDItem>(&record));
    }
    bool CanImport(int kind) const override { return kind != TreatyKind; }
    int ExportReports(const QString &fileName, IProgressView *progress) override
    {
        return m_manager->ExportSSXDReports(m_manager->GetSSXDItems(), fileName, progress);
    }

private:
    IKRV_FJM_JMXXManager *const m_manager = KRV_FJM_JMXXManager();
};

std::vector<TVSTColumn> TReliefs::MoreColumns(int kind) const
{
    if (kind != TreatyKind)
        return {};
    std::vector<TVSTColumn> columns{PlainColumn("适用协定条款名称", 150), PlainColumn("居民国（地区）", 110),
                                    PlainColumn("享受协定名称", 150)};
    // These names have to agree with those that MoreText compares, or the column stays empty.
    columns[0].PropName = QStringLiteral("XDNR");
    columns[1].PropName = QStringLiteral("JMG_DQ");
    columns[2].PropName = QStringLiteral("SSXDMCJTK");
    for (TVSTColumn &column : columns)
        column.SortType = stText;
    return columns;
}

QString TReliefs::MoreText(const IBusinessObject &record, const QString &property) const
{
    const auto *const treaty = As<const IKRV_FJM_SSXDItem>(&record);
    if (!treaty)
        return {};
    if (property == QLatin1String("XDNR"))
        return GetJMXXCodeDict()->GetContentName(treaty->XDNR());
    if (property == QLatin1String("SSXDMCJTK"))
        return treaty->SSXDMCJTK();
    if (property != QLatin1String("JMG_DQ"))
        return {};
    // A record without a country of its own shows that of its treaty, the same fallback that the
    // edit form uses.
    const QString home = record.GetPropValueByName(property);
    return GetGJDQCodeDict()->GetShortNameByCode(home.isEmpty() ? treaty->XDGJDM() : home);
}

} // namespace

int ShowFJMJMXXList(ViewId sender)
{
    return OpenView<TSchedulePage>("ShowFJMJMXXList", std::make_unique<TReliefs>(), sender);
}
