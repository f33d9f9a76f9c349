#include "RowLoader.h"

#include "ColumnTypes.h"
#include "IncomeFilter.h"
#include "IncomeRows.h"
#include "frame/FormatSQL.h"
#include "frame/Painting.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Statements.h"
#include "income/Steps.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

namespace {

constexpr int ecQuery = 2002007;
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
class RowLoader::Reader final : public TInterfacedObject, public TIncomeRows::Source {
public:
    // Rows can wait until somebody looks at them when each has a person who may have it.
    Reader(IncomeGroup &group, const StoredRowsOf &source, bool linkPersons, bool checkPersons)
        : m_group(group), m_source(source), m_linkPersons(linkPersons), m_sample(group.MakeRow())
    {
        const Ref<IDBQuery> ids = Rows(QStringLiteral("SELECT t.ROWID%1%2")
                                           .arg(checkPersons ? QStringLiteral(",t.NSRID") : QString(), source.All()));
        m_ids.reserve(static_cast<size_t>(ids->RecordCount()));
        IDBValue *const nsrid = checkPersons ? ids->Record()->Value(1) : nullptr;
        for (IDBValue *const id = ids->Record()->Value(0); !ids->Eof(); ids->Next()) {
            m_ids.push_back(id->AsInteger());
            if (nsrid && CanWait) {
                const INsrItem *const person = FindItemPerson(nsrid->AsText());
                CanWait = person && !group.DoFilterNsr(*person, nullptr);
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
        Ref<IIncomeRow> row = m_group.MakeRow();
        row->SetSDXM(m_portion->sdxm->AsText());
        m_portion->columns.Read(dynamic_cast<TBusinessObject &>(*row));
        if (m_portion->jzlx && m_portion->jzlx->AsText().isEmpty())
            row->SetJZLX(MixedDonations);
        row->SetTag(QStringLiteral("STATE=1;EDITSTATE=0;"));
        row->SetOnLoadNsr(&FindItemPerson);
        m_linked = !m_linkPersons || m_group.DoUpdateNsrInfo(m_portion->nsrid->AsText(), *row, true, -1) == 0;
        if (!m_linked)
            row->SetRowParam(QStringLiteral("ISERROR"), QStringLiteral("1"));
        m_portion->query->Next();
        ++m_next;
        return row;
    }
    bool Linked() const { return m_linked; } // the person of the last row

    // The database adds them up without a row being made.
    std::optional<Money> Sum(const QString &property) override
    {
        const QString version = GlobalDKDJMechanism()->DataVersion();
        if (m_sumsOf != version) {
            QStringList columns;
            QStringList sums{QStringLiteral("0")};
            for (int index = 0; index < m_group.GetColumnInfos()->GetCount(); ++index) {
                const IColumnInfo &column = *m_group.GetColumnInfos()->Items(index);
                const QString leaf = column.PropName().section(u'.', -1);
                const bool isNumber = column.ColumnType() == ctMoney || column.ColumnType() == ctInteger;
                if (!isNumber || column.FieldName().isEmpty() || column.FieldName() != leaf)
                    continue;
                columns += column.PropName();
                sums += QStringLiteral("SUM(t.%1)").arg(column.FieldName());
            }
            m_sums.clear();
            const Ref<IDBQuery> query = Rows(QStringLiteral("SELECT ") + sums.join(u',') + m_source.All());
            for (int index = 0; index < columns.size(); ++index)
                m_sums.insert(columns[index], query->Record()->Value(index + 1)->AsMoney().Rounded());
            m_sumsOf = version;
        }
        const auto sum = m_sums.constFind(property);
        return sum == m_sums.constEnd() ? std::nullopt : std::optional(*sum);
    }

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

    IncomeGroup &m_group;
    StoredRowsOf m_source;
    bool m_linkPersons;
    Ref<IIncomeRow> m_sample;
    std::vector<qint64> m_ids;
    size_t m_next = 0;
    std::optional<Portion> m_portion;
    bool m_linked = true;
    QString m_sumsOf; // the version of the data
    QHash<QString, Money> m_sums; // by column
};

int ItemPageSize()
{
    const QString section = QStringLiteral("SysConfig");
    const QString key = QStringLiteral("PageSize");
    ISubAppInfo *const application = GlobalDKDJSubAppInfo();
    const int own = application->ReadUserIni(section, key, QStringLiteral("0")).toInt();
    return own != 0 ? own : application->ReadSysConfig(section, key, QStringLiteral("1000")).toInt();
}

void RowLoader::Load(IIncomeRows &items, bool linkPersons, const IIncomeQueryCondition &condition,
                     IProgressView *progress, IIncomeRows *unlinked)
{
    const IncomeFilter filter(condition);
    const QString persons = filter.needsPersons
        ? QStringLiteral(" LEFT JOIN KRV_NSRJCXXZB n ON t.KJYWRID=n.KJYWRID AND t.NSRID=n.NSRID")
        : QString();
    const StoredRowsOf source{QStringLiteral(" FROM ") + m_group.GetTableName() + QStringLiteral(" t") + persons,
                              QString::number(IncomeMonth::Current().company),
                              filter.sql + m_group.DoFilterRows(condition)
                                  + m_group.ItemCondition(QStringLiteral("t."))};

    const bool isShown = &items == m_group.GetQueryItems();
    const Ref<Reader> reader = MakeRef<Reader>(m_group, source, linkPersons, isShown && unlinked);
    if (reader->Remaining() == 0)
        return;

    if (isShown && reader->CanWait) {
        const auto [income, tax] = SumsOf(source.All(), condition, reader->Remaining());
        dynamic_cast<TIncomeRows &>(items).Open(reader.Get(), ItemPageSize(), income, tax);
        return;
    }

    const int count = reader->Remaining();
    Steps steps(progress, QStringLiteral("正在加载[%1]信息[%2/%3]，请稍候").arg(m_group.GetItemName()), count);
    for (int index = 0; index < count; ++index) {
        steps.MoveTo(index);
        PaintNowAndThen();
        const Ref<IIncomeRow> row = reader->Next();
        if (reader->Linked())
            items.AddTaxItem(row.Get());
        else if (unlinked)
            unlinked->AddTaxItem(row.Get());
    }
}

// Income and tax of the rows that a condition finds. The totals of the whole month are known already.
std::pair<Money, Money> RowLoader::SumsOf(const QString &from, const IIncomeQueryCondition &condition, int count)
{
    const QString month = IncomeMonth::Current().month;
    if (condition.SDYF_Q() == month && condition.SDYF_Z() == month && count == m_group.GetCurrentRC())
        return {m_group.GetCurrentSRE(), m_group.GetCurrentYBTSE()};
    const Ref<IDBQuery> sums = Rows(QStringLiteral("SELECT SUM(%1), SUM(YBTSE) FROM (SELECT t.*%2)")
                                        .arg(QString::fromLatin1(m_group.DoGetIncome()), from));
    return {sums->Record()->Value(0)->AsMoney(), sums->Record()->Value(1)->AsMoney()};
}
