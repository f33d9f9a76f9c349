/*
 * Reads a company's rows for one month and turns what stands in the way of declaring them into
 * lines of text. The four public functions share the helpers above them: these build the SQL for
 * the item tables, and mostly bind just the company and the month. Person ids from the rows are
 * looked up with FindItemPerson and shown as name and number in brackets. Faults are gathered and
 * returned, while a failure to find out is thrown as a Refusal.
 */
#include "Checks.h"

#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "income/Employment.h"
#include "income/OtherDepartments.h"
#include "income/Statements.h"
#include "income/declare/ReportParts.h"
#include "withholding/items/TaxItemColumns.h"
#include "withholding/items/TaxItemGroup.h"

#include <QSet>

namespace {

// Of the rows that a table has of the given items.
QStringList PersonFaults(const IKRV_DeclareInfo &record, const TaxItemGroup &group)
{
    // A bound parameter stands for one value, so the list of codes is written into the text: codes
    // A and B become IN ('A','B'). Company and month are still bound.
    const Ref<IDBQuery> rows =
        Select(QStringLiteral("SELECT NSRID FROM %1 WHERE KJYWRID=? AND SDYF=? AND SDXM IN ('%2')")
                   .arg(QLatin1String(group.table), group.Codes().join(QStringLiteral("','"))),
               {record.KJYWRID(), record.SDYF()});
    // Faults are gathered by row, so a person with two faulty rows is named twice.
    QStringList faults;
    for (IDBRecord *const row = rows->Record(); !rows->Eof(); rows->Next()) {
        PaintNowAndThen();
        const QString nsrid = row->Value(0)->AsText();
        // The lookup can give null, so the id goes along with it.
        const QString fault = PersonFault(FindItemPerson(nsrid), nsrid);
        if (!fault.isEmpty())
            faults += fault;
    }
    return faults;
}

// The manager's error belongs to the CanDeclare call just before it. Only an ecMessage error holds
// faults of the rows; with another code the check itself has failed, and that is thrown so that it
// doesn't pass for a fault to correct.
QStringList RowFaults(IKRV_YKYJ_TaxItemManager &manager)
{
    if (manager.CanDeclare())
        return {};
    const IErrorInfo *const error = manager.GetErrorInfo();
    if (error->GetCode() != ecMessage)
        throw Refusal(error);
    // One fault to a line; empty lines are dropped, so that they don't count towards the limit in
    // FindItemFaults.
    return error->GetMessage().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts);
}

// The numbered parameters let each SELECT of the union use the same two values, however many
// tables there are and even when two such unions are nested in one query. The backup suffix is put
// right behind the table name. UNION ALL keeps duplicates, so a caller that wants each person once
// has to say DISTINCT.
QString AllRows(const QString &columns, const QString &backup = {})
{
    QStringList tables;
    for (const QString &table : TaxItemTables())
        tables += QStringLiteral("SELECT %1 FROM %2%3 WHERE KJYWRID=?1 AND SDYF=?2").arg(columns, table, backup);
    return tables.join(QStringLiteral(" UNION ALL "));
}

// Expects the person id in the first column. An id without a person is listed as it is, so that no
// finding gets lost.
QStringList NamesOf(const Ref<IDBQuery> &persons)
{
    QStringList names;
    for (IDBValue *const nsrid = persons->Record()->Value(0); !persons->Eof(); persons->Next()) {
        const INsrItem *const person = FindItemPerson(nsrid->AsText());
        names += person ? QStringLiteral("%1 [%2]").arg(person->XM(), person->ZZHM()) : nsrid->AsText();
    }
    return names;
}

// Persons, items and amounts of the rows that are taxed over the year.
QString CumulativeRows()
{
    // The callers read these columns by position: 0 is the person, 1 the item, 2 the amount.
    QStringList selects;
    for (const TaxItemGroup *group : {&TaxItemGroups::Wages, &TaxItemGroups::CumulativeLabour}) {
        selects += QStringLiteral("SELECT NSRID,SDXM,SRE FROM %1 WHERE KJYWRID=?1 AND SDYF=?2 AND SDXM IN ('%2')")
                       .arg(QLatin1StringView(group->table), group->Codes().join(QStringLiteral("','")));
    }
    return selects.join(QStringLiteral(" UNION ALL "));
}

// Whose wages or commissions call for a look at when he worked here: who comes back, also in the months before when
// they are declared late, and whose work had ended.
void CheckEmployment(const IKRV_DeclareInfo &record, const Employment &employment, StaffFindings &findings)
{
    const Ref<IDBQuery> rows = Select(CumulativeRows(), {record.KJYWRID(), record.SDYF()});
    for (IDBRecord *const row = rows->Record(); !rows->Eof(); rows->Next()) {
        PaintNowAndThen();
        const INsrItem *const person = FindItemPerson(row->Value(0)->AsText());
        if (!person)
            continue;
        const QString who = QStringLiteral("%1 [%2] ").arg(person->XM(), person->ZZHM());
        const Money paid = row->Value(2)->AsMoney();
        const QString item = row->Value(1)->AsText();
        // The end of the work is only worth reporting when something was paid; a row with a zero
        // amount is passed over.
        if (const std::optional<Employment::End> end = employment.EndOf(*person, item); end && !paid.IsZero()) {
            (end->HasLeft() ? findings.left : findings.changed) +=
                who + end->Describe() + QStringLiteral("，本月收入%1元").arg(paid.ToText());
        }
        // Someone hired before the declared month has nothing to show here. When May is declared,
        // a person hired in March is skipped, while one hired in May or June is looked at.
        if (GetBaseFuncs()->PeriodOfDate(person->RZSGRQ()) < record.SDYF())
            continue;
        const Employment::Months months = employment.Earlier(*person, item);
        QStringList names;
        for (size_t month = 0; month < months.size(); ++month) {
            // Index 0 is January, so entries 0 and 2 give "1月、3月".
            if (months[month])
                names += QStringLiteral("%1月").arg(month + 1);
        }
        if (!names.isEmpty())
            findings.returned += who + names.join(u'、');
    }
}

// Who was paid by another department of the company this year.
QStringList FindMoved(const IKRV_DeclareInfo &record)
{
    const IncomeMonth month{record.KJYWRID(), record.SDYF()};
    const QHash<QString, QString> paid = PaidByOtherDepartments(month);
    if (paid.isEmpty())
        return {};
    const Ref<IDBQuery> rows = Select(CumulativeRows(), {month.company, month.month});
    QStringList persons;
    for (IDBRecord *const row = rows->Record(); !rows->Eof(); rows->Next()) {
        const QString nsrid = row->Value(0)->AsText();
        // Only persons whom another department has paid are looked up.
        if (const INsrItem *const person = paid.contains(nsrid) ? FindItemPerson(nsrid) : nullptr)
            persons += QStringLiteral("%1 [%2] %3").arg(person->XM(), person->ZZHM(), paid.value(nsrid));
    }
    // Someone with both wages and commissions has two rows, which give the same line.
    persons.removeDuplicates();
    return persons;
}

} // namespace

QJsonObject FindItemFaults(const IKRV_DeclareInfo &record)
{
    // With 25 faults the text has 20 of them and a line of dots; with exactly 20 it has them all.
    // Faults of persons come first, so those of the rows are the first to be cut.
    constexpr int most = 20;
    QJsonObject texts;
    for (const TaxItemGroup *group : TaxItemGroups::All()) {
        IKRV_YKYJ_TaxItemManager *const manager = GetYKYJCategoryManager()->GetTaxItemManager(group->FirstCode());
        QStringList faults = PersonFaults(record, *group) + RowFaults(*manager);
        if (faults.isEmpty())
            continue;
        if (faults.size() > most)
            faults = faults.first(most) << QStringLiteral("……");
        // The first word of checkKeys is the key: "a b" gives "a".
        texts[QString::fromLatin1(group->checkKeys).section(u' ', 0, 0)] =
            manager->GetItemCaption() + QStringLiteral("：") + faults.join(QStringLiteral("\r\n"));
    }
    return texts;
}

QStringList FindForbiddenChanges(const IKRV_DeclareInfo &record)
{
    // First the persons who have a row now but none in the backup tables, whatever the item.
    QStringList changes = NamesOf(
        Select(QStringLiteral("SELECT DISTINCT NSRID FROM (%1) WHERE NSRID NOT IN (%2)")
                   .arg(AllRows(QStringLiteral("NSRID")), AllRows(QStringLiteral("NSRID"), QStringLiteral("BG"))),
               {record.KJYWRID(), record.SDYF()}));
    // Then the persons whose deductions differ from the backup of the same item. Columns A and B
    // give "r.A<>b.A OR r.B<>b.B". The brackets around this in the query are needed because AND
    // binds more tightly than OR: without them the second comparison would also match other
    // companies and months.
    QStringList changed;
    for (const QString &column : TaxItemColumns::DeductionsOf(TaxItemColumns::SpecialAdditional))
        changed += QStringLiteral("r.%1<>b.%1").arg(column);
    changes += NamesOf(Select(
        QStringLiteral("SELECT r.NSRID FROM KRV_YKYJ_GZXJB r JOIN KRV_YKYJ_GZXJBBG b ON b.KJYWRID=r.KJYWRID AND "
                       "b.SDYF=r.SDYF AND b.NSRID=r.NSRID AND b.SDXM=r.SDXM WHERE r.KJYWRID=?1 AND r.SDYF=?2 AND "
                       "(%1)")
            .arg(changed.join(QStringLiteral(" OR "))),
        {record.KJYWRID(), record.SDYF()}));
    return changes;
}

bool HasMarkedRows(const IKRV_DeclareInfo &record)
{
    // One marked row is enough for the answer, so the query stops at the first.
    return !Select(QStringLiteral("SELECT 1 FROM (%1) WHERE GXBZ=1 LIMIT 1").arg(AllRows(QStringLiteral("GXBZ"))),
                   {record.KJYWRID(), record.SDYF()})
                ->Eof();
}

StaffFindings CheckStaff(const IKRV_DeclareInfo &record)
{
    StaffFindings findings;
    for (const TaxItemGroup *group : TaxItemGroups::All())
        findings.errors += PersonFaults(record, *group);

    // Each manager is asked for the persons who no longer fit its item. Someone can turn up under
    // several of them, which is why the line ends with the item's name.
    for (IKRV_YKYJ_TaxItemManager *manager : GetYKYJCategoryManager()->GetTaxItemManagers()) {
        Ref<INsrItems> persons;
        if (manager->LoadNsrByOption(persons, true, nullptr, prNoLongerFit, nullptr, record.SDYF()) != 0)
            throw Refusal(manager->GetErrorInfo());
        for (int index = 0; index < persons->GetCount(); ++index) {
            const INsrItem &person = *persons->GetNsrItem(index);
            findings.unfit += QStringLiteral("%1 [%2] %3").arg(person.XM(), person.ZZHM(), manager->GetItemName());
        }
    }

    // What counts is that there is a wage row, not its amount: an employee with a row of zero
    // isn't missing.
    QSet<QString> paid;
    const Ref<IDBQuery> wages = Select(QStringLiteral("SELECT NSRID FROM KRV_YKYJ_GZXJB WHERE KJYWRID=? AND SDYF=?"),
                                       {record.KJYWRID(), record.SDYF()});
    for (IDBValue *const nsrid = wages->Record()->Value(0); !wages->Eof(); wages->Next())
        paid.insert(nsrid->AsText());

    const Employment employment({record.KJYWRID(), record.SDYF()});
    const int employee = GetRZSGCYLXCodeDict()->GetEmployeeCode().toInt();
    const int declaredAlone = GetSBFSCodeDict()->GetDetailDeclareCode().toInt();
    const INsrItems *const staff = GetTaxNsrManager()->GetAllNsrItems();
    for (int index = 0; index < staff->GetCount(); ++index) {
        const INsrItem &person = *staff->GetNsrItem(index);
        // All four conditions have to hold before someone is reported as missing; a wage row or
        // another kind of employment is enough to leave a person out.
        if (!person.SFWJR() && person.SBFS() == declaredAlone && !paid.contains(person.NSRID())
            && employment.KindsOf(person).contains(employee))
            findings.missing += QStringLiteral("%1 [%2]").arg(person.XM(), person.ZZHM());
    }
    CheckEmployment(record, employment, findings);
    findings.moved = FindMoved(record);
    return findings;
}
