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
const QString DonationKind = QStringLiteral("JZLX");
const QString Unlinked = QStringLiteral("ISERROR"); // the row's person may not have it
const QStringList OfPerson{"GH", "XM", "ZZLX", "ZZHM", "GJ"};

Ref<IDBQuery> Rows(const QString &sql)
{
    return Select(sql, {}, ecQuery, QStringLiteral("查询数据库信息失败！"));
}

// Which rows of a table t are meant.
struct StoredRowsOf {
    QString All() const { return from + QStringLiteral(" WHERE t.KJYWRID=") + company + where; }
    // The plus keeps the engine from finding them by their keys instead of their places.
    QString Among(const QStringList &ids) const
    {
        return from + QStringLiteral(" WHERE t.ROWID IN (") + ids.join(u',') + QStringLiteral(") AND +t.KJYWRID=")
            + company + where;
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
        : m_group(group), m_source(source), m_linkPersons(linkPersons)
    {
        const Ref<IDBQuery> ids = Rows(QStringLiteral("SELECT t.ROWID%1%2")
                                           .arg(checkPersons ? QStringLiteral(",t.NSRID") : QString(), source.All()));
        m_rest.reserve(static_cast<size_t>(ids->RecordCount()));
        IDBValue *const nsrid = checkPersons ? ids->Record()->Value(1) : nullptr;
        for (IDBValue *const id = ids->Record()->Value(0); !ids->Eof(); ids->Next()) {
            m_rest.push_back({id->AsInteger(), nullptr});
            if (nsrid && CanWait) {
                const INsrItem *const person = FindItemPerson(nsrid->AsText());
                CanWait = person && !group.DoFilterNsr(*person, nullptr);
            }
        }
        std::ranges::sort(m_rest, {}, &Stored::id); // faster than the database would
    }

    bool CanWait = true;

    int Remaining() const override { return static_cast<int>(m_rest.size() - m_next); }

    Ref<IIncomeRow> Next() override
    {
        if (!m_rest[m_next].row)
            MakePortion();
        return std::exchange(m_rest[m_next++].row, nullptr);
    }

    // What a column of its own or the person of a row says needs no row.
    std::optional<std::vector<PropertyValue>> Values(const PropertyInfo &wanted) override
    {
        const QString column = wanted.name.section(u'.', -1);
        const bool isStored = GlobalDKDJMechanism()->HasField(m_group.GetTableName(), column);
        const Ref<IIncomeRow> row = m_group.MakeRow();
        auto &object = dynamic_cast<TBusinessObject &>(*row);
        const PropertyInfo *const property = object.Properties().Find(wanted.name);
        if (!property || (isStored ? !property->assign || column == DonationKind : !OfPerson.contains(column)))
            return std::nullopt;
        const Ref<IDBQuery> query = Rows(QStringLiteral("SELECT t.ROWID,t.NSRID")
                                         + (isStored ? QStringLiteral(",t.") + column : QString()) + m_source.All());
        row->SetOnLoadNsr(&FindItemPerson);
        const RowReader reader(query.Get(), object.Properties(), RowReader::Leaves);
        const PropertyValue unset = property->value(object);
        QHash<qint64, PropertyValue> known;
        known.reserve(query->RecordCount());
        for (IDBValue *const id = query->Record()->Value(0); !query->Eof(); query->Next()) {
            if (isStored)
                property->assign(object, unset);
            reader.Read(object);
            known.insert(id->AsInteger(), property->value(object));
        }
        std::vector<PropertyValue> values;
        for (size_t place = m_next; place < m_rest.size(); ++place) {
            const auto &[id, made] = m_rest[place];
            if (!made && !known.contains(id))
                throw Gone();
            values.push_back(made ? property->value(dynamic_cast<const TBusinessObject &>(*made)) : known[id]);
        }
        return values;
    }

    void Arrange(std::vector<Ref<IIncomeRow>> made, const std::vector<size_t> &order) override
    {
        std::vector<Stored> all;
        for (Ref<IIncomeRow> &row : made)
            all.push_back({0, std::move(row)});
        std::move(m_rest.begin() + static_cast<std::ptrdiff_t>(m_next), m_rest.end(), std::back_inserter(all));
        m_rest.clear();
        m_next = 0;
        for (const size_t place : order)
            m_rest.push_back(std::move(all[place]));
    }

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
    struct Stored {
        qint64 id;
        Ref<IIncomeRow> row; // once it is made
    };

    // The next rows that nobody has made yet.
    void MakePortion()
    {
        constexpr size_t size = 1000;
        std::vector<Stored *> portion;
        QStringList ids;
        for (size_t place = m_next; place < m_rest.size() && portion.size() < size; ++place) {
            if (!m_rest[place].row) {
                portion.push_back(&m_rest[place]);
                ids += QString::number(m_rest[place].id);
            }
        }
        std::ranges::sort(portion, {}, &Stored::id);
        const Ref<IDBQuery> query = Rows(QStringLiteral("SELECT t.ROWID ROWPLACE,t.*") + m_source.Among(ids)
                                         + QStringLiteral(" ORDER BY t.ROWID"));
        if (query->RecordCount() != static_cast<int>(portion.size()))
            throw Gone();
        IDBRecord &record = *query->Record();
        const RowReader columns(query.Get(), dynamic_cast<TBusinessObject &>(*m_group.MakeRow()).Properties(),
                                RowReader::Leaves);
        IDBValue *const nsrid = record.Value(QStringLiteral("NSRID"));
        IDBValue *const sdxm = record.Value(QStringLiteral("SDXM"));
        const bool hasKind = query->Fields()->IndexOf(DonationKind) >= 0; // not every kind of income has it
        IDBValue *const donationKind = hasKind ? record.Value(DonationKind) : nullptr;
        for (Stored *const stored : portion) {
            const Ref<IIncomeRow> row = m_group.MakeRow();
            row->SetSDXM(sdxm->AsText());
            columns.Read(dynamic_cast<TBusinessObject &>(*row));
            if (donationKind && donationKind->AsText().isEmpty())
                row->SetJZLX(MixedDonations);
            row->SetTag(QStringLiteral("STATE=1;EDITSTATE=0;"));
            row->SetOnLoadNsr(&FindItemPerson);
            if (m_linkPersons && m_group.DoUpdateNsrInfo(nsrid->AsText(), *row, true, -1) != 0)
                row->SetRowParam(Unlinked, QStringLiteral("1"));
            stored->row = row;
            query->Next();
        }
    }

    static Error Gone() { return Error(QStringLiteral("记录已不存在，请重新查询。")); } // deleted since

    IncomeGroup &m_group;
    StoredRowsOf m_source;
    bool m_linkPersons;
    std::vector<Stored> m_rest;
    size_t m_next = 0;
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
    m_group.DoBeforeLoad();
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
        if (!row->HasRowParam(Unlinked))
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
