/*
 * Times the register of persons from loading to deleting. It loads 50,000 persons, finds them by
 * id, searches and sorts them, and then changes, imports and deletes some. These steps share one
 * manager and one database and build on each other: the import expects exactly the first 50,000 to
 * be there, and the delete takes persons that the import has added. Results that are wrong in the
 * middle abort the run or end it with 1.
 */
#include "fixtures/Company.h"
#include "fixtures/LongestPause.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/ResidentNumber.h"
#include "fixtures/TestSystem.h"
#include "frame/services/ExcelService.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/UIService.h"

#include <QApplication>
#include <QTemporaryDir>

constexpr int Persons = 50000;
// Used twice: as the number of changed persons and as the number of imported ones.
constexpr int Many = 20000;

// New persons under the headings of the template.
static TExcelColumnInfoRecs WriteSheet(const QString &file)
{
    // A cell with a text is repeated on each line. The two without one differ from line to line:
    // column 0 gets the line's number, the other a resident number made from it.
    const struct {
        const char *property, *heading, *cell;
    } columns[] = {
        {"GH", "工号", nullptr},
        {"XM", "姓名", "林一"},
        {"ZZLX", "证件类型", "居民身份证"},
        {"ZZHM", "证件号码", nullptr},
        {"GJ", "国籍(地区)", "中国"},
        {"XB", "性别", "男"},
        {"CSNY", "出生日期", "1990-03-07"},
        {"NSRZT", "人员状态", "正常"},
        {"RZSGLX", "任职受雇从业类型", "雇员"},
        {"LXDH", "手机号码", "13900000001"},
        {"RZSGRQ", "任职受雇从业日期", "2020-01-01"},
        {"XL", "学历", "大学本科"},
        {"KHYH", "开户银行", "中国工商银行"},
        {"YHZH", "银行账号", "6222020200000001"},
        {"LXDZ_SHENG", "联系地址(省)", "上海市"},
        {"LXDZ_XXDZ", "联系地址(详细地址)", "川沙路1号"},
    };
    GetExcelService()->Reset();
    IExcelCells *const cells = GetExcelService()->Sheets()->Sheet(0)->Cells();
    TExcelColumnInfoRecs roles;
    for (const auto &[property, heading, cell] : columns) {
        // The number of roles so far is the next free column, so the roles and the sheet keep the
        // same order.
        const int column = static_cast<int>(roles.size());
        roles.push_back({property, heading, column, heading, false, {}});
        // Row 0 holds the headings, so person 0 stands in row 1.
        cells->WriteText(column, 0, heading);
        for (int line = 0; line < Many; ++line)
            cells->WriteText(column, line + 1,
                             cell         ? QString::fromUtf8(cell)
                                 : column ? ResidentNumber(line)
                                          : QString::number(line));
    }
    if (!GetExcelService()->SaveAs(file))
        std::abort();
    // Empties the shared service again, so the import has to read the saved file.
    GetExcelService()->Reset();
    return roles;
}

// Reads the sheet into two lists, one for good and one for faulty persons, and saves the good
// ones. Reading and saving are timed apart and added for the total.
static void Import(ITaxNsrManager *manager)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath(QStringLiteral("persons.xls"));
    // The roles returned here tell the import which column holds which property.
    const TExcelColumnInfoRecs roles = WriteSheet(file);
    const Ref<INsrItems> good = manager->NewNsrItems(), faulty = manager->NewNsrItems();
    QString rowMap;
    IProgressView *const view = GlobalUIService()->GetProgressView();
    // Runs through both the reading and the saving, and is asked after them.
    Bench::LongestPause pause;
    const double read =
        Bench::Milliseconds([&] { (void)manager->ImportExcel(file, good.Get(), faulty.Get(), roles, rowMap, view); });
    const double save = Bench::Milliseconds([&] { (void)manager->SaveNsrItems(good.Get(), "SAVETYPE=INSERT;", view); });
    Bench::Line("persons import: longest pause (limit 200)", pause.Milliseconds(), "ms");
    // 50,000 and 20,000 make 70,000; a single refused row is enough to end the run here. The text
    // printed is that of the first faulty person, or the manager's own if there is none.
    if (manager->GetAllNsrItems()->GetCount() != Persons + Many) {
        std::printf("%s\n",
                    qPrintable(faulty->GetCount() ? faulty->GetNsrItem(0)->ErrorText()
                                                  : manager->GetErrorInfo()->GetMessage()));
        std::abort();
    }
    Bench::Line("persons import (limit 10000)", read + save, "ms");
    Bench::Line("persons import: reading", read, "ms");
}

// Some that were never reported, in a company that has paid everybody for a year.
static void Delete(ITaxNsrManager *manager, int kjywrid)
{
    constexpr int some = 100;
    // The recursive part counts from 202501 to 202512, and joining it with the persons gives
    // twelve rows for each who has a ZRRDZDAH. The key is the id followed by the month, such as
    // N000003202501, and so is unique within the company.
    if (!GlobalDKDJMechanism()->NewCommand()->Execute(
            "WITH M(SDYF) AS (VALUES(202501) UNION ALL SELECT SDYF+1 FROM M WHERE SDYF<202512) INSERT INTO "
            "KRV_YKYJ_GZXJB(KJYWRID,NSRID,SDYF,SDXM,WYID) SELECT KJYWRID,NSRID,SDYF,'0101',NSRID||SDYF FROM "
            "KRV_NSRJCXXZB,M WHERE KJYWRID=? AND ZRRDZDAH<>''",
            {kjywrid}))
        std::abort();
    const Ref<INsrItems> persons = manager->NewNsrItems();
    // Takes the places 50,000 to 50,099, which exist only after the import.
    for (int index = 0; index < some; ++index)
        persons->AddNsrItem(manager->GetAllNsrItems()->GetNsrItem(Persons + index));
    // Created after the list is filled, so that the pause belongs to the deleting.
    Bench::LongestPause pause;
    if (manager->SaveNsrItems(persons.Get(), "SAVETYPE=DELETE;", nullptr) != 0)
        std::abort();
    Bench::Line("persons: longest pause of deleting 100 (limit 200)", pause.Milliseconds(), "ms");
}

// Against updates of the same rows with all their columns, prepared once.
static void Save(ITaxNsrManager *manager, int kjywrid)
{
    // Works on new objects filled from the register's first 20,000, which are then given to the
    // manager for saving.
    const Ref<INsrItems> changed = manager->NewNsrItems();
    for (int index = 0; index < Many; ++index) {
        const Ref<INsrItem> person = manager->NewNsrItem();
        person->AssignFrom(manager->GetAllNsrItems()->GetNsrItem(index));
        changed->AddNsrItem(person.Get());
    }
    IDBMechanism *const database = GlobalDKDJMechanism();
    QStringList columns;
    const Ref<IDBQuery> query = database->NewQuery();
    // One row is enough, as just the names of the columns are wanted.
    query->Open(QStringLiteral("SELECT * FROM KRV_NSRJCXXZB LIMIT 1"));
    for (int field = 0; field < query->FieldCount(); ++field)
        columns.append(query->Fields()->At(field)->Name());
    // The values are collected before the timing, so the plain update is measured without the cost
    // of reading properties.
    std::vector<std::vector<DBValue>> rows(Many);
    for (int index = 0; index < Many; ++index) {
        const INsrItem *const person = changed->GetNsrItem(index);
        for (const QString &column : columns)
            rows[static_cast<size_t>(index)].emplace_back(person->GetPropValueByName(column));
        // The two values of the WHERE clause go last, since their question marks follow those of
        // the columns.
        rows[static_cast<size_t>(index)].insert(rows[static_cast<size_t>(index)].end(), {kjywrid, person->NSRID()});
    }
    // Lives outside the timed function, so the numbering goes on from one call to the next.
    int round = 0;
    const Bench::Times times = Bench::Compare(
        [&] {
            // Gives each person a phone number with the counter's last four digits: 1 becomes
            // 13900000001, and 10000 starts again at 13900000000.
            for (int index = 0; index < Many; ++index)
                changed->GetNsrItem(index)->SetLXDH(
                    QStringLiteral("1390000%1").arg(++round % 10000, 4, 10, QChar(u'0')));
            if (manager->SaveNsrItems(changed.Get(), "SAVETYPE=UPDATE;", nullptr) != 0)
                std::abort();
        },
        [&] {
            const Ref<IDBCommand> command = database->NewCommand();
            // Joining puts =?, between the names and the pattern adds the last =?: columns A and B
            // give SET A=?,B=? before the WHERE.
            command->SetSQL(QStringLiteral("UPDATE KRV_NSRJCXXZB SET %1=? WHERE KJYWRID=? AND NSRID=?")
                                .arg(columns.join(QStringLiteral("=?,"))));
            // One transaction around the 20,000 updates, so the comparison is not dominated by
            // commits.
            database->BeginTransaction();
            for (const std::vector<DBValue> &row : rows) {
                // Each place of the row fills the question mark of the same number, so the order
                // in which the row was built must stay that of the statement.
                for (size_t place = 0; place < row.size(); ++place)
                    command->Params()->At(static_cast<int>(place))->SetValue(row[place]);
                command->Execute();
            }
            if (!database->Commit())
                std::abort();
        },
        3);
    // The ratio is the manager's time over that of the plain updates; 2 means twice as long.
    Bench::Line("persons save (ratio limit 2)", times.first, "ms", times.first / times.second);
}

// Returns 1 without going on if the company or its 50,000 persons are not there, as the later
// steps reach persons by their position.
int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    if (!company)
        return 1;
    AddPersons(company->KJYWRID(), Persons);

    ITaxNsrManager *const manager = GetTaxNsrManager();
    double load = 1e300;
    for (int round = 0; round < 5; ++round) {
        // Outside the stopwatch, so each of the five rounds times the loading alone and the
        // fastest counts.
        manager->ReSet();
        load = std::min(load, Bench::Milliseconds([&] { (void)manager->Init({}, nullptr); }));
    }
    if (manager->GetAllNsrItems()->GetCount() != Persons)
        return 1;
    Bench::Line("persons: load 50,000", load, "ms");

    int found = 0;
    // One look-up ahead, so that work done at the first one would not count in the loop below.
    manager->FindNsrByID("N000000");
    const double lookUp = Bench::Milliseconds([&] {
        // The hits are counted and compared with 50,000 at the end, which also keeps the look-ups
        // from being dropped.
        for (int person = 0; person < Persons; ++person)
            found += manager->FindNsrByID("N" + QString::number(person).rightJustified(6, u'0')) != nullptr;
    });
    Bench::Line("persons: 50,000 look-ups by id", lookUp, "ms");

    const Ref<INsrQueryCondition> condition = manager->NewNsrQueryCondition();
    // A part of a name; the search has to find at least one person for the run to succeed.
    condition->SetXM(QStringLiteral("0049"));
    const Ref<INsrItems> matches = manager->NewNsrItems();
    Bench::Line("persons list: search (limit 50)",
                Bench::Milliseconds([&] { (void)manager->FindNsrItems(matches.Get(), condition.Get(), nullptr); }),
                "ms");
    (void)manager->QueryNsrItems(nullptr, manager->NewNsrQueryCondition().Get(), nullptr);
    INsrItems *const list = manager->GetQueryNsrItems();
    // The same list is sorted three times, so each sorting after the first starts from the order
    // the one before it left.
    for (const char *property : {"XM", "GH", "CSNY"}) {
        const QByteArray name = QByteArray("persons list: sort by ") + property + " (limit 200)";
        Bench::Line(name.constData(), Bench::Milliseconds([&] { list->SortByProp(property, false); }), "ms");
    }
    // The changes come first, while the register still holds just the added persons; the import
    // must precede the delete.
    Save(manager, company->KJYWRID());
    Import(manager);
    Delete(manager, company->KJYWRID());
    return found == Persons && matches->GetCount() > 0 ? 0 : 1;
}
