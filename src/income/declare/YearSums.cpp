/*
 * Carries changes in earlier months over into the year's running sums of a later one. Queries on
 * the declarations find the months that were amended or declared late since this month was sent.
 * Two more queries give, by person, the sums in the last earlier row as they were and as they are
 * now. The difference goes onto the rows of this month, whose tax is calculated again before they
 * are stored. After repeated amendments the old sums can't be had, so the persons are at most
 * named and no row is changed.
 */
#include "YearSums.h"

#include "DeclareInfo.h"
#include "frame/PropertyText.h"
#include "income/Statements.h"
#include "income/rows/RowTable.h"
#include "interfaces/income/IIncomeQueryCondition.h"
#include "interfaces/income/IIncomeRows.h"

#include <QHash>

namespace {

using SumsOfPersons = QHash<QString, std::vector<Money>>; // by NSRID

// The last of the year's earlier rows that everybody has, from tables with a condition each.
SumsOfPersons LastRows(std::initializer_list<std::pair<QString, QString>> tables, const QString &sdxm,
                       const IKRV_DeclareInfo &record, const std::vector<YearSum> &sums)
{
    // Column 0 is there to sort by and column 1 to find the person. The sums start at column 2 in
    // the order of the parameter, so results can be compared by index.
    QStringList columns{QStringLiteral("SDYF"), QStringLiteral("NSRID")};
    for (const YearSum &sum : sums)
        columns += QLatin1StringView(sum.upTo);
    QStringList selects;
    for (const auto &[table, condition] : tables) {
        // The numbered parameters are shared by the joined SELECTs and bound once. For a record of
        // 202405 this takes 202401 to 202404.
        selects += QStringLiteral("SELECT %1 FROM %2 WHERE KJYWRID=?1 AND SDXM=?2 AND SDYF>=?3 AND SDYF<?4%3")
                       .arg(columns.join(u','), table, condition);
    }
    const Ref<IDBQuery> query =
        Select(selects.join(QStringLiteral(" UNION ALL ")) + QStringLiteral(" ORDER BY 1"),
               {record.KJYWRID(), sdxm, record.SDYF().left(4) + QStringLiteral("01"), record.SDYF()});
    SumsOfPersons persons;
    for (; !query->Eof(); query->Next()) {
        std::vector<Money> &values = persons[query->Record()->Value(1)->AsText()];
        // Months come in ascending order, so a later row replaces the earlier one: of 202402 and
        // 202404, the sums of 202404 remain.
        values.clear();
        for (int column = 2; column < columns.size(); ++column)
            values.push_back(query->Record()->Value(column)->AsMoney());
    }
    return persons;
}

// The earlier months, quoted, that were declared for the first time after this one.
QString DeclaredLate(const QString &declarations, const IKRV_DeclareInfo &record)
{
    // A month is late when its first sent declaration is younger than the last one sent for this
    // month, none of its sent ones has GZQDS set, and its highest SBCS belongs to a sent one.
    // While this month has no sent declaration, the inner MAX is NULL, the comparison doesn't hold
    // and no month is late.
    const Ref<IDBQuery> query = Select(
        QStringLiteral("SELECT QUOTE(SDYF) FROM %1 d WHERE KJYWRID=?1 AND SDYF>=?2 AND SDYF<?3 AND SBBZ=%2 GROUP BY "
                       "SDYF HAVING MAX(IFNULL(GZQDS,0))=0 AND MIN(SBSJ)>(SELECT MAX(SBSJ) FROM %1 WHERE KJYWRID=?1 "
                       "AND SDYF=?3 AND SBBZ=%2) AND MAX(SBCS)=(SELECT MAX(SBCS) FROM %1 WHERE KJYWRID=?1 AND "
                       "SDYF=d.SDYF)")
            .arg(declarations)
            .arg(dsSent),
        {record.KJYWRID(), record.SDYF().left(4) + QStringLiteral("01"), record.SDYF()});
    QStringList months;
    for (IDBValue *const month = query->Record()->Value(0); !query->Eof(); query->Next())
        months += month->AsText();
    return months.join(u',');
}

// The earlier months whose last declaration is an amendment that this one's didn't know of. What was taken over from
// somebody else may be one, too.
struct AmendedMonths {
    QString quoted;
    bool isRepeated = false; // what was before the first of several amendments, sent or not, is kept nowhere
};

AmendedMonths AmendedSince(const QString &declarations, const IKRV_DeclareInfo &record, const QString &late)
{
    // The second column tells whether the old sums are lost. A single sent amendment gives 1;
    // another one, an unsent one beside it or a set GZQDS brings it to 2 or more. Unlike in
    // DeclaredLate, a month without a sent declaration of its own compares with '', so that
    // earlier amendments still count.
    const Ref<IDBQuery> query = Select(
        QStringLiteral(
            "SELECT SDYF,COUNT(*)+MAX(IFNULL(GZQDS,0))+EXISTS(SELECT 1 FROM %1 WHERE KJYWRID=?1 AND "
            "SDYF=d.SDYF AND SBLX=%2 AND SBBZ<>%3) FROM %1 d WHERE KJYWRID=?1 AND SDYF>=?2 AND SDYF<?3 AND SDYF NOT IN "
            "(%4) AND (SBLX=%2 OR GZQDS=1) AND SBBZ=%3 AND SBSJ>IFNULL((SELECT MAX(SBSJ) FROM %1 WHERE KJYWRID=?1 AND "
            "SDYF=?3 AND SBBZ=%3),'') GROUP BY SDYF HAVING MAX(SBCS)=(SELECT MAX(SBCS) FROM %1 WHERE KJYWRID=?1 AND "
            "SDYF=d.SDYF AND SBBZ=%3)")
            .arg(declarations)
            .arg(dtAmendment)
            .arg(dsSent)
            .arg(late),
        {record.KJYWRID(), record.SDYF().left(4) + QStringLiteral("01"), record.SDYF()});
    AmendedMonths amended;
    QStringList months;
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        months += u'\'' + row->Value(0)->AsText() + u'\'';
        amended.isRepeated = amended.isRepeated || row->Value(1)->AsInteger() > 1;
    }
    amended.quoted = months.join(u',');
    return amended;
}

} // namespace

QStringList FollowAmendedMonths(IIncomeItemManager &manager, const IKRV_DeclareInfo &record,
                                const QString &declarations, const std::vector<YearSum> &sums, Following following)
{
    const bool isOpen = following == Following::Open;
    const bool hasBefore = std::ranges::any_of(sums, &YearSum::isBefore);
    // Late months matter only to kinds of income whose rows hold the sums of before.
    const QString late = hasBefore ? DeclaredLate(declarations, record) : QString();
    const auto [amended, isRepeated] = AmendedSince(declarations, record, late);
    if ((amended.isEmpty() && late.isEmpty()) || (isOpen && isRepeated))
        return {};
    const Ref<IIncomeQueryCondition> month = manager.NewQueryCondition(); // the user may be in another one
    month->ResetIncome(false);
    month->SetSDYF_Q(record.SDYF());
    month->SetSDYF_Z(record.SDYF());
    Ref<IIncomeRows> rows;
    if (manager.LoadObjects(rows, true, false, month.Get(), nullptr, nullptr) != 0)
        throw Refusal(manager.GetErrorInfo());
    if (rows->GetCount() == 0)
        return {};

    const QString table = manager.GetTableName();
    // Late months had no rows to count then, so they are left out; amended ones are read from the
    // second table instead. Either list may be empty: in SQLite NOT IN () holds for every row and
    // IN () for none.
    const SumsOfPersons were =
        LastRows({{table, QStringLiteral(" AND SDYF NOT IN (%1) AND SDYF NOT IN (%2)").arg(amended, late)},
                  {manager.GetBGTableName(), QStringLiteral(" AND SDYF IN (%1)").arg(amended)}},
                 manager.GetSDXM(), record, sums);
    const SumsOfPersons are = LastRows({{table, {}}}, manager.GetSDXM(), record, sums);
    // Stands in for a person without earlier rows, whose sums are zero.
    const std::vector<Money> nothing(sums.size());
    const bool mayHaveFollowed = isOpen || !late.isEmpty(); // what was declared late may have been entered in time
    const RowTable stored(table, manager.GetColumnInfos(), false);
    QStringList names;
    for (int index = 0; index < rows->GetCount(); ++index) {
        IIncomeRow &row = *rows->GetTaxItem(index);
        if (isRepeated) {
            // Persons without earlier rows have nothing to adjust and aren't named.
            if (are.contains(row.NSRID()) || were.contains(row.NSRID()))
                names += row.XM() + QStringLiteral("（以前月份多次更正，须自行调整）");
            continue;
        }
        const std::vector<Money> now = are.value(row.NSRID(), nothing), then = were.value(row.NSRID(), nothing);
        std::vector<Money> values;
        // Say the sum of before was 3000 and is 3500 now. A row that still has 3000 must follow;
        // one with another value counts as adjusted already. If no sum of before has changed, the
        // row can't show which it is and stays as it is.
        bool hasFollowed = now == then, canTell = !mayHaveFollowed; // only sums of before that have changed do
        for (size_t sum = 0; sum < sums.size(); ++sum) {
            values.push_back(PropertyText::ToMoney(row.GetPropValueByName(QLatin1StringView(sums[sum].property))));
            if (mayHaveFollowed && sums[sum].isBefore) {
                canTell = canTell || now[sum] != then[sum];
                hasFollowed = hasFollowed || values[sum] != then[sum];
            }
        }
        if (hasFollowed || !canTell)
            continue;
        // With 8000 in the row, 3000 then and 3500 now, 8500 is set. A difference that would lead
        // below zero ends at zero.
        for (size_t sum = 0; sum < sums.size(); ++sum) {
            row.SetPropValueByName(QLatin1StringView(sums[sum].property),
                                   std::max(Money(), values[sum] + now[sum] - then[sum]).ToText());
        }
        (void)row.CalcTax({}); // what is wrong with the row, its month tells
        // Stored only after CalcTax, so that the update takes the new sums and the tax together.
        const auto &object = dynamic_cast<const TBusinessObject &>(row);
        RowTable::Statement update = stored.Prepare(GlobalDKDJMechanism(), RowTable::Update, object.Properties());
        if (!update.Execute(object))
            throw Refusal(ecMessage, DescribeFailure(update.LastError()));
        names += row.XM();
    }
    return names;
}

QString DescribeFollowed(const QStringList &persons)
{
    // Makes a sentence of an empty list as well, so look first whether there are names.
    return QStringLiteral("以前月份更正后，以下人员的本年累计数已相应调整，请核对：%1。")
        .arg(persons.join(QStringLiteral("、")));
}
