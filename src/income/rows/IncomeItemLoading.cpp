#include "IncomeFilter.h"
#include "IncomeItemManager.h"
#include "frame/FormatSQL.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Statements.h"
#include "income/Steps.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

namespace {

enum {
    ecQuery = 2002007,
    ecExistingRow = 2002035,
};

constexpr int MixedDonations = 2;

Ref<IDBQuery> Rows(const QString &sql)
{
    return Select(sql, {}, ecQuery, QStringLiteral("查询数据库信息失败！"));
}

// Which rows of a table t are meant.
struct StoredRowsOf {
    QString All() const { return from + QStringLiteral(" WHERE t.KJYWRID=") + company + where; }
    // The plus keeps the engine from finding them by their keys instead of their places.
    QString Between(qint64 first, qint64 last) const
    {
        return from + QStringLiteral(" WHERE t.ROWID BETWEEN %1 AND %2 AND +t.KJYWRID=").arg(first).arg(last) + company
            + where;
    }

    QString from;
    QString company;
    QString where;
};

} // namespace

// Makes the stored rows that a condition finds one after the other. They are read in portions: small ones stay in the
// processor's memory, and a page of a large month needs only the first.
class TIncomeItemManager::Reader final : public TInterfacedObject, public TIncomeRows::Source {
public:
    // Rows can wait until somebody looks at them when each has a person who may have it.
    Reader(TIncomeItemManager &manager, const StoredRowsOf &source, bool linkPersons, bool checkPersons)
        : m_manager(manager), m_source(source), m_linkPersons(linkPersons), m_sample(manager.MakeRow())
    {
        const Ref<IDBQuery> ids = Rows(QStringLiteral("SELECT t.ROWID%1%2")
                                           .arg(checkPersons ? QStringLiteral(",t.NSRID") : QString(), source.All()));
        m_ids.reserve(static_cast<size_t>(ids->RecordCount()));
        IDBValue *const nsrid = checkPersons ? ids->Record()->Value(1) : nullptr;
        for (IDBValue *const id = ids->Record()->Value(0); !ids->Eof(); ids->Next()) {
            m_ids.push_back(id->AsInteger());
            if (nsrid && CanWait) {
                const INsrItem *const person = FindItemPerson(nsrid->AsText());
                CanWait = person && !manager.DoFilterNsr(*person, nullptr);
            }
        }
        std::ranges::sort(m_ids); // faster than the database would
    }

    bool CanWait = true;

    int Remaining() const override { return static_cast<int>(m_ids.size() - m_next); }

    Ref<IIncomeRow> Next() override
    {
        if (!m_portion || m_portion->query->Eof())
            m_portion.emplace(*this);
        if (m_portion->query->Eof() || m_portion->id->AsInteger() != m_ids[m_next])
            throw Error(QStringLiteral("记录已不存在，请重新查询。")); // deleted since
        Ref<IIncomeRow> row = m_manager.MakeRow();
        row->SetSDXM(m_portion->sdxm->AsText());
        m_portion->columns.Read(dynamic_cast<TBusinessObject &>(*row));
        if (m_portion->jzlx && m_portion->jzlx->AsText().isEmpty())
            row->SetJZLX(MixedDonations);
        row->SetTag(QStringLiteral("STATE=1;EDITSTATE=0;"));
        row->SetOnLoadNsr(&FindItemPerson);
        m_linked = !m_linkPersons || m_manager.DoUpdateNsrInfo(m_portion->nsrid->AsText(), *row, true, -1) == 0;
        if (!m_linked)
            row->SetRowParam(QStringLiteral("ISERROR"), QStringLiteral("1"));
        m_portion->query->Next();
        ++m_next;
        return row;
    }
    bool Linked() const { return m_linked; } // the person of the last row

private:
    struct Portion {
        static constexpr size_t size = 1000;

        explicit Portion(const Reader &reader)
            : query(Rows(Statement(reader))),
              columns(query.Get(), dynamic_cast<TBusinessObject &>(*reader.m_sample).Properties(), RowReader::Leaves),
              id(query->Record()->Value(0)), nsrid(query->Record()->Value(QStringLiteral("NSRID"))),
              sdxm(query->Record()->Value(QStringLiteral("SDXM")))
        {
            const QString donationKind = QStringLiteral("JZLX");
            if (query->Fields()->IndexOf(donationKind) >= 0)
                jzlx = query->Record()->Value(donationKind);
        }

        static QString Statement(const Reader &reader)
        {
            const size_t end = std::min(reader.m_next + size, reader.m_ids.size());
            return QStringLiteral("SELECT t.ROWID ROWPLACE,t.*")
                + reader.m_source.Between(reader.m_ids[reader.m_next], reader.m_ids[end - 1])
                + QStringLiteral(" ORDER BY t.ROWID");
        }

        Ref<IDBQuery> query;
        RowReader columns;
        IDBValue *id;
        IDBValue *nsrid;
        IDBValue *sdxm;
        IDBValue *jzlx = nullptr; // not every kind of income has it
    };

    TIncomeItemManager &m_manager;
    StoredRowsOf m_source;
    bool m_linkPersons;
    Ref<IIncomeRow> m_sample;
    std::vector<qint64> m_ids;
    size_t m_next = 0;
    std::optional<Portion> m_portion;
    bool m_linked = true;
};

QString TIncomeItemManager::ItemCondition(const QString &alias) const
{
    QStringList codes;
    for (const QString &code : DoGetSDXMList())
        codes += QuoteSQL(code);
    return QStringLiteral(" AND %1SDXM IN (%2)").arg(alias, codes.join(QLatin1Char(',')));
}

ResultCode TIncomeItemManager::LoadObjects(Ref<IIncomeRows> &items, bool clear, bool linkPersons,
                                           IIncomeQueryCondition *condition, IProgressView *progress,
                                           IIncomeRows *unlinked)
{
    return Run("LoadObjects", -1, [&] {
        m_error->Clear();
        if (!Ready())
            return -1;
        if (!items)
            items = NewTaxItems();
        if (clear)
            items->Clear();
        const Ref<IIncomeQueryCondition> wanted = condition ? condition : NewQueryCondition();
        return DoLoadObjects(*items, linkPersons, *wanted, progress, unlinked);
    });
}

int TIncomeItemManager::DoLoadObjects(IIncomeRows &items, bool linkPersons, const IIncomeQueryCondition &condition,
                                      IProgressView *progress, IIncomeRows *unlinked)
{
    const IncomeFilter filter(condition);
    const QString persons = filter.needsPersons
        ? QStringLiteral(" LEFT JOIN KRV_NSRJCXXZB n ON t.KJYWRID=n.KJYWRID AND t.NSRID=n.NSRID")
        : QString();
    const StoredRowsOf source{QStringLiteral(" FROM ") + GetTableName() + QStringLiteral(" t") + persons,
                              QString::number(IncomeMonth::Current().company),
                              filter.sql + ItemCondition(QStringLiteral("t."))};

    const bool isShown = &items == m_queryItems.Get();
    const Ref<Reader> reader = MakeRef<Reader>(*this, source, linkPersons, isShown && unlinked);
    if (reader->Remaining() == 0)
        return 0;

    if (isShown && reader->CanWait) {
        const auto [income, tax] = SumsOf(source.All(), condition, reader->Remaining());
        dynamic_cast<TIncomeRows &>(items).Open(reader.Get(), PageSize(), income, tax);
        return 0;
    }

    const int count = reader->Remaining();
    Steps steps(progress, QStringLiteral("正在加载[%1]信息[%2/%3]，请稍等").arg(GetItemName()), count);
    for (int index = 0; index < count; ++index) {
        steps.MoveTo(index);
        const Ref<IIncomeRow> row = reader->Next();
        if (reader->Linked())
            items.AddTaxItem(row.Get());
        else if (unlinked)
            unlinked->AddTaxItem(row.Get());
    }
    return 0;
}

// Income and tax of the rows that a condition finds. The totals of the whole month are known already.
std::pair<Money, Money> TIncomeItemManager::SumsOf(const QString &from, const IIncomeQueryCondition &condition,
                                                   int count)
{
    const QString month = IncomeMonth::Current().month;
    if (condition.SDYF_Q() == month && condition.SDYF_Z() == month && count == CurrentTotals().rows)
        return {CurrentSum(DoGetIncome()), CurrentSum("YBTSE")};
    const Ref<IDBQuery> sums = Rows(
        QStringLiteral("SELECT SUM(%1), SUM(YBTSE) FROM (SELECT t.*%2)").arg(QString::fromLatin1(DoGetIncome()), from));
    return {sums->Record()->Value(0)->AsMoney(), sums->Record()->Value(1)->AsMoney()};
}

ResultCode TIncomeItemManager::QueryObjects(Ref<IIncomeRows> &result, IIncomeRows *source,
                                            IIncomeQueryCondition *condition, IProgressView *)
{
    return Run("QueryObjects", -1, [&] {
        m_error->Clear();
        if (!Ready())
            return -1;
        if (!result)
            result = NewTaxItems();
        for (int index = 0; index < source->GetCount(); ++index) {
            IIncomeRow *const row = source->GetTaxItem(index);
            if (!condition || Matches(*row, *condition))
                result->AddTaxItem(row);
        }
        return 0;
    });
}

ResultCode TIncomeItemManager::LoadExistData(IIncomeRow *item, bool &found)
{
    found = false;
    return Run("LoadExistData", -1, [&] {
        const Ref<IIncomeQueryCondition> condition = NewQueryCondition();
        condition->SetNSRID(item->NSRID());
        Ref<IIncomeRows> rows = NewTaxItems();
        if (LoadObjects(rows, true, false, condition.Get(), nullptr, nullptr) != 0) {
            return Fail(ecExistingRow,
                        QStringLiteral("查询纳税人[%1]证件号码[%2]的[%3]相关信息出错。")
                            .arg(item->XM(), item->ZZHM(), GetItemName()));
        }
        const int position = DoFilterLoadedList(*item, *rows);
        found = position >= 0;
        if (found)
            item->AssignFrom(rows->GetTaxItem(position));
        return 0;
    });
}

int TIncomeItemManager::DoFilterLoadedList(const IIncomeRow &wanted, const IIncomeRows &stored)
{
    return stored.FindSDXM(wanted.SDXM(), 0);
}
