/*
 * Takes companies through their life with the company manager: registering, entering, changing
 * columns, splitting into departments, refreshing handling data and removal. The tests drive
 * Manager() and compare what it returns with its list, the global record and the rows in the
 * database, since these have to agree after each step. The practice authority supplies the company
 * data; a test rewrites its document or sets a failure before the call that should meet it.
 * Registration comes first, because the later calls work on the record that it yields.
 */
#include "Office.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/accounts/ICompanyTaxItems.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>

namespace {

class CompaniesTest : public Office {
protected:
    // Reads the stored document, changes one field and stores it under the same key, so the other
    // fields stay as they were. The change is made at the authority alone: a record registered
    // earlier doesn't have it yet.
    void BeginToDeclareByDepartment()
    {
        const QString djxh = QStringLiteral("10213101000000000001");
        QJsonObject values = authority.Document(QStringLiteral("company"), djxh);
        values["FBMSBBABZ"] = 1;
        authority.SetDocument(QStringLiteral("company"), djxh, Printer, values);
    }
};

int logins = 0;

TEST_F(CompaniesTest, RegistersTwoAndGoesFromOneToTheOther)
{
    // The counter lives at namespace scope and outlasts the test; a repeated run in the same
    // process would otherwise start from 2.
    logins = 0;
    // The product is 0 whatever the count, so the callback can count and still give the same
    // result each time. It captures nothing and reaches the counter as a global.
    Manager()->SetOnLogined([](int) { return ++logins * 0; });
    ASSERT_TRUE(Manager()->Init());
    ASSERT_EQ(Manager()->Companies()->Count(), 0);

    // Blanks at both ends must not matter: registering the bare number further down has to return
    // this same record.
    IKjywrInfo *printer = Register(QStringLiteral(" %1 ").arg(Printer));
    ASSERT_NE(printer, nullptr) << qPrintable(Message());
    IKjywrInfo *caterer = Register(Caterer);
    ASSERT_NE(caterer, nullptr) << qPrintable(Message());
    EXPECT_EQ(Manager()->LoginKind(), lkOffline); // a registration is no login
    EXPECT_EQ(Manager()->Companies()->IndexOfCode(Caterer), 1);
    // Register was given a tax number and no name or date, so both must have been fetched.
    EXPECT_EQ(printer->KJYWRMC(), QStringLiteral("上海晨光印刷有限公司"));
    EXPECT_EQ(printer->DJRQ().date(), QDate(2016, 5, 12));

    for (IKjywrInfo *company : {printer, caterer}) {
        // The option lets Enter succeed though nobody has logged in. The first company isn't left
        // before the second is entered, so the second Enter has to replace the global record.
        ASSERT_TRUE(Manager()->Enter(company, QStringLiteral("IgnoreLogin=1;"), nullptr)) << qPrintable(Message());
        EXPECT_EQ(GlobalKjywrInfo()->KJYWRBM(), company->KJYWRBM());
        EXPECT_GT(GetZHCSCodeDict()->GetDDZGPJGZ(), Money()); // from the company's own rule texts
    }
    EXPECT_EQ(logins, 2);

    GlobalKjywrInfo()->Clear(); // as forms do before they refill it
    // The global record has contents of its own: clearing it must not empty the registered record
    // of the company entered last.
    EXPECT_EQ(caterer->KJYWRBM(), Caterer);
    EXPECT_EQ(Register(Printer), printer); // once more is no second company
    EXPECT_EQ(Count(QStringLiteral("KJYWRXXB")), 2);
}

// The cases share one system and nothing is cleaned up between them, so whatever one of them
// leaves behind also shows in the next. The registration at the end proves that the refusals don't
// block the number.
TEST_F(CompaniesTest, ARefusedRegistrationLeavesNothingBehind)
{
    const auto failure = [](Failure::Kind kind, const QString &text = {}) {
        Failure failure;
        failure.kind = kind;
        failure.text = text;
        return failure;
    };
    const QString lost = QStringLiteral("没有连接到税务局，请检查网络后重试。");
    // The code names the request that is to fail and is null in the first five cases, which are
    // refused without any fault on the line. Printer has 18 characters: left(14) is one short of
    // the minimum of 15, and three more zeros make 21, one above the maximum of 20. The blank
    // within a number is an error, unlike blanks around it.
    const struct {
        QString taxNumber;
        const char *code;
        Failure failure;
        QString message;
    } cases[] = {
        {QString(), nullptr, {}, QStringLiteral("请输入纳税人识别号。")},
        {QStringLiteral("9131 0115MA10000015"),
         nullptr,
         {},
         QStringLiteral("您输入的纳税人识别号格式不正确，只允许输入数字或字母。")},
        {Printer.left(14), nullptr, {}, QStringLiteral("您输入的纳税人识别号长度不正确，应为15至20位。")},
        {Printer + QStringLiteral("000"),
         nullptr,
         {},
         QStringLiteral("您输入的纳税人识别号长度不正确，应为15至20位。")},
        {QStringLiteral("91310115MA19999999"),
         nullptr,
         {},
         QStringLiteral("未查询到该纳税人识别号的登记信息，请核实后重新输入。")},
        {Printer, "NL001", failure(Failure::LostReply), lost},
        {Printer, "NL002", failure(Failure::LostReply), lost},
        {Printer, "NL002", failure(Failure::HalfReply), lost},
        {Printer, "NL002", failure(Failure::OtherReply, QStringLiteral(R"({"type":"SUCCESS","data":{}})")),
         QStringLiteral("办税信息不完整，请稍后再试。")},
    };
    for (const auto &test : cases) {
        // Set anew for each case, since a failure serves for one request: the final registration
        // succeeds without any reset.
        if (test.code)
            authority.Fail(QString::fromLatin1(test.code), test.failure);
        EXPECT_EQ(Register(test.taxNumber), nullptr) << qPrintable(test.message);
        EXPECT_EQ(Message(), test.message);
        // Neither count can be negative, so a sum of 0 means that both tables are empty.
        EXPECT_EQ(Count(QStringLiteral("KJYWRXXB")) + Count(QStringLiteral("PZB_NEW")), 0);
        EXPECT_EQ(Manager()->Companies()->Count(), 0);
    }
    EXPECT_NE(Register(Printer), nullptr) << qPrintable(Message());
}

// The second argument of Remove makes the difference. With false the company leaves the list but
// its rows stay, and a new registration takes up the old key; with true its rows and report files
// go, and the next registration gets a key never used before.
TEST_F(CompaniesTest, RemovedCompaniesComeBackOnlyWithTheRowsThatWereKept)
{
    ASSERT_NE(Register(Printer), nullptr) << qPrintable(Message());
    IKjywrInfo *caterer = Register(Caterer);
    ASSERT_NE(caterer, nullptr) << qPrintable(Message());
    // Kept as a number, so that the comparisons after the removal don't have to read the removed
    // record.
    const int key = caterer->KJYWRID();
    const QString rows = QStringLiteral("KJYWRID=%1").arg(key);
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // One row goes to the caterer's key and one to key 1. The second must survive when the
    // caterer's data is deleted.
    ASSERT_TRUE(
        command->Execute(QStringLiteral("INSERT INTO KRV_NSRJCXXZB (KJYWRID,NSRID) VALUES (?,'1'),(1,'2')"), {key}));

    Manager()->Remove(caterer, false, {});
    EXPECT_EQ(Manager()->Companies()->Count(), 1);
    // Init reads the register again: the rows that were kept must not bring the removed company
    // back by themselves.
    ASSERT_TRUE(Manager()->Init());
    EXPECT_EQ(Manager()->Companies()->Count(), 1);
    caterer = Register(Caterer);
    ASSERT_NE(caterer, nullptr) << qPrintable(Message());
    EXPECT_EQ(caterer->KJYWRID(), key);
    EXPECT_EQ(Count(QStringLiteral("KRV_NSRJCXXZB"), rows), 1);

    const QDir reports(GlobalDKDJSubAppInfo()->QueryDataPath());
    // Creates the directory itself if it isn't there yet; QFile::open would not create it.
    reports.mkpath(QStringLiteral("."));
    // The two files differ only in the DJXH within their names, so the removal has to select by
    // that part and leave one of them.
    for (const QString &djxh : {caterer->DJXH(), Manager()->Companies()->First()->DJXH()}) {
        QFile file(reports.filePath(QStringLiteral("SB0701_%1__202401_1.dat").arg(djxh)));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    }
    Manager()->Remove(caterer, true, {});
    EXPECT_EQ(reports.entryList(QDir::Files).size(), 1);
    // No rows for the removed key but some for others: the first check finds a table that was
    // forgotten, the second one that was emptied altogether.
    for (const char *table : {"KRV_NSRJCXXZB", "PZB_NEW", "KJYWRXXB"}) {
        EXPECT_EQ(Count(QString::fromLatin1(table), rows), 0) << table;
        EXPECT_GT(Count(QString::fromLatin1(table)), 0) << table;
    }

    // What was kept for it outside of the database never belongs to another one.
    caterer = Register(Caterer);
    ASSERT_NE(caterer, nullptr) << qPrintable(Message());
    EXPECT_GT(caterer->KJYWRID(), key);
    const int second = caterer->KJYWRID();
    // Takes the higher keys out of the table without telling the manager. If a new key were just
    // the highest stored one plus one, then with key 1 left it would be 2, no greater than second,
    // and the strict comparison below would fail.
    ASSERT_TRUE(command->Execute(QStringLiteral("DELETE FROM KJYWRXXB WHERE KJYWRID>1"))); // as an older copy has it
    ASSERT_TRUE(Manager()->Init());
    caterer = Register(Caterer);
    ASSERT_NE(caterer, nullptr) << qPrintable(Message());
    EXPECT_GT(caterer->KJYWRID(), second);
}

// The columns are written once through the registered record and once through the global one.
// Either way both records must end up with all of them.
TEST_F(CompaniesTest, ColumnsReachEveryRecordOfTheCompany)
{
    IKjywrInfo *company = Register(Printer);
    ASSERT_NE(company, nullptr) << qPrintable(Message());
    ASSERT_TRUE(Manager()->Enter(company, QStringLiteral("IgnoreLogin=1;"), nullptr)) << qPrintable(Message());
    // This value contains a semicolon and an equals sign itself and is still expected back whole,
    // while the next text is split into four columns at its semicolons.
    EXPECT_EQ(Manager()->UpdateColumns(company, QStringLiteral("BZ=总部; 税号=…15")), 0);
    EXPECT_EQ(Manager()->UpdateColumns(GlobalKjywrInfo(), QStringLiteral("BMBH=7;BMMC=七部;CINDEX=4;FBMSBSFQY=True")),
              0);
    // Loads the list from the database again, so that a change made only in memory would be
    // noticed.
    ASSERT_TRUE(Manager()->Init());
    // The casts give both pointers the same type; without that the braced list has no element type
    // to deduce.
    for (const IKjywrInfo *record : {static_cast<const IKjywrInfo *>(Manager()->Companies()->First()),
                                     static_cast<const IKjywrInfo *>(GlobalKjywrInfo())}) {
        EXPECT_EQ(record->BZ(), QStringLiteral("总部; 税号=…15"));
        EXPECT_EQ(record->BMBH() + record->BMMC(), QStringLiteral("7七部"));
        EXPECT_EQ(record->CINDEX(), 4);
        EXPECT_TRUE(record->FBMSBSFQY());
    }
}

// A company that declares by department is registered once for each of them.
struct Departments final : TInterfacedObject, IBranchSetView {
    // Answers with the next prepared number. An empty one plays the cancelled window and returns
    // false before anything is written; otherwise the result is whether UpdateColumns accepted the
    // number. takeFirst needs a list that isn't empty, so a test must prepare one number for each
    // question it provokes.
    bool BranchSet(IKjywrInfo *company, bool isNew) override
    {
        asked += isNew ? QStringLiteral("new ") : QStringLiteral("here ");
        const QString number = numbers.takeFirst();
        return !number.isEmpty()
            && GetDKDJCompanyManager()->UpdateColumns(company, QStringLiteral("BMBH=%1;FBMSBSFQY=1;").arg(number)) == 0;
    }
    bool SetNumber() override { return false; }
    QStringList numbers;
    // The questions in the order they came: "here" for the company already registered, "new" for
    // one being added, each with a blank after it.
    QString asked;
};

TEST_F(CompaniesTest, DepartmentsOfOneCompanyHaveNumbersOfTheirOwn)
{
    // Changed before the first registration, so from the start each registration here asks for a
    // number and uses up one entry of the list.
    BeginToDeclareByDepartment();
    const Ref<Departments> view = MakeRef<Departments>();
    view->numbers = {"1", "1", "2", ""};
    Manager()->SetBranchSetView(view.Get());

    EXPECT_NE(Register(Printer), nullptr) << qPrintable(Message());
    EXPECT_EQ(Register(Printer), nullptr); // the number is taken
    EXPECT_NE(Register(Printer), nullptr) << qPrintable(Message());
    EXPECT_EQ(Register(Printer), nullptr); // cancelled
    // Four attempts leave two valid rows: neither the refused number nor the cancelled window may
    // count.
    EXPECT_EQ(Count(QStringLiteral("KJYWRXXB"), QStringLiteral("YXBZ=1")), 2);
    EXPECT_EQ(Manager()->Companies()->Count(), 2);

    // Those that were removed without their data come back by their numbers, in any order.
    const auto key = [](const IKjywrInfo *department) { return department ? department->KJYWRID() : 0; };
    // From here on only keys are compared. The helper gives 0 for a refused registration, so a
    // null result fails the comparison and is never followed.
    const int first = key(Manager()->Companies()->Item(0)), second = key(Manager()->Companies()->Item(1));
    const auto remove = [&](int department) {
        Manager()->Remove(Manager()->Companies()->FindByKey(department), false, {});
    };
    // One number for each of the five registrations below: 2 brings back second, then 1 and 2
    // bring back both, 3 was never used and makes a new company, and the last 2 still finds second
    // although 3 was added in between.
    view->numbers = {"2", "1", "2", "3", "2"};
    remove(second);
    EXPECT_EQ(key(Register(Printer)), second) << qPrintable(Message());
    remove(first);
    remove(second);
    EXPECT_EQ(key(Register(Printer)), first) << qPrintable(Message());
    EXPECT_EQ(key(Register(Printer)), second) << qPrintable(Message());
    remove(second);
    EXPECT_GT(key(Register(Printer)), second) << "a new one";
    EXPECT_EQ(key(Register(Printer)), second) << qPrintable(Message());
    EXPECT_EQ(Manager()->Companies()->Count(), 3);
    // Counts all rows, valid or not. The four returns reused their rows; had each added one, there
    // would be seven.
    EXPECT_EQ(Count(QStringLiteral("KJYWRXXB")), 3);
    // The manager isn't part of the fixture, so the view is withdrawn before the test lets go of
    // it.
    Manager()->SetBranchSetView(nullptr);
}

// Who adds the second department of a company that is here already says first which one that is.
TEST_F(CompaniesTest, TheCompanyThatIsHereIsAskedForItsNumberBeforeAnotherDepartmentIsAdded)
{
    // Registered before the authority's document changes, so no question is asked yet and the
    // record has no number.
    const IKjywrInfo *const first = Register(Printer);
    ASSERT_NE(first, nullptr) << qPrintable(Message());
    BeginToDeclareByDepartment();
    const Ref<Departments> view = MakeRef<Departments>();
    Manager()->SetBranchSetView(view.Get());
    // The first Register takes the empty answer to "here" and stops. The second takes "1" for the
    // company that is here and then the empty answer to "new", so nothing is added, but the 1
    // stays.
    view->numbers = {"", "1", ""};
    EXPECT_EQ(Register(Printer), first) << "he doesn't know it";
    EXPECT_EQ(Register(Printer), first) << "he doesn't add another one";
    EXPECT_EQ(Manager()->Companies()->Count(), 1);
    view->numbers = {"2"};
    const IKjywrInfo *const second = Register(Printer);
    ASSERT_NE(second, nullptr) << qPrintable(Message());
    EXPECT_NE(second->KJYWRID(), first->KJYWRID());
    EXPECT_EQ(first->BMBH() + second->BMBH(), QStringLiteral("12"));
    // The third registration asks only "new", since the first company had its number by then.
    EXPECT_EQ(view->asked, QStringLiteral("here here new new "));
    Manager()->SetBranchSetView(nullptr);
}

// The tax authority keeps declarations under the number: a department that has some can't get another one. What was
// declared before, or is void, is no obstacle.
TEST_F(CompaniesTest, ADepartmentKeepsTheNumberThatItDeclaredUnder)
{
    IKjywrInfo *company = Register(Printer);
    ASSERT_NE(company, nullptr) << qPrintable(Message());
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // Returns void, because ASSERT_TRUE leaves the function with a bare return. A failure
    // therefore ends the lambda and not the test.
    const auto declare = [&](int kjywrid) {
        ASSERT_TRUE(command->Execute(
            QStringLiteral("INSERT INTO KRV_YKYJ_SBZB(KJYWRID,SDYF,SBCS,SBBZ) VALUES(?,'202401',1,2)"), {kjywrid}));
    };
    declare(company->KJYWRID() + 1); // another one's
    for (const char *number : {"1", "2"})
        EXPECT_EQ(Manager()->UpdateColumns(company, QStringLiteral("BMBH=%1;").arg(number)), 0)
            << qPrintable(Message());
    declare(company->KJYWRID());
    EXPECT_EQ(Manager()->UpdateColumns(company, QStringLiteral("BMBH=3;")), -1);
    EXPECT_EQ(Message(), QStringLiteral("该部门已进行过申报，部门编号不能修改。"));
    // The number is named again but equals the stored one, so this is no change of number and the
    // new name is accepted along with it.
    EXPECT_EQ(Manager()->UpdateColumns(company, QStringLiteral("BMBH=2;BMMC=二部;")), 0) << qPrintable(Message());
    EXPECT_EQ(company->BMBH() + company->BMMC(), QStringLiteral("2二部"));
    // Makes the declaration void, after which the number may change to 4. Resetting the flag makes
    // it count again for the next step.
    ASSERT_TRUE(command->Execute(QStringLiteral("UPDATE KRV_YKYJ_SBZB SET ZFBZ=1")));
    EXPECT_EQ(Manager()->UpdateColumns(company, QStringLiteral("BMBH=4;")), 0) << qPrintable(Message());
    ASSERT_TRUE(command->Execute(QStringLiteral("UPDATE KRV_YKYJ_SBZB SET ZFBZ=0")));
    // The declaration stands again, but this record for the same SDYF has an empty BMBH: it was
    // made before there was a number, so 5 is accepted.
    ASSERT_TRUE(
        command->Execute(QStringLiteral("INSERT INTO KRV_SBJLB(KJYWRID,BBLB,SDYF,BMBH) VALUES(?,'SB0701','202401','')"),
                         {company->KJYWRID()}));
    EXPECT_EQ(Manager()->UpdateColumns(company, QStringLiteral("BMBH=5;")), 0) << qPrintable(Message());
}

TEST_F(CompaniesTest, HandlingDataIsFetchedAnewOrReadFromAMedium)
{
    IKjywrInfo *company = Register(Printer);
    ASSERT_NE(company, nullptr) << qPrintable(Message());
    ASSERT_TRUE(Manager()->Enter(company, QStringLiteral("IgnoreLogin=1;"), nullptr)) << qPrintable(Message());
    // Sets the kind and nothing more; the updates below succeed without a login having been made
    // in this test.
    Manager()->SetLoginKind(lkDeclarePassword);

    const QString djxh = company->DJXH();
    QJsonObject values = authority.Document(QStringLiteral("company"), djxh);
    values["LXDZ"] = QStringLiteral("新地址");
    authority.SetDocument(QStringLiteral("company"), djxh, Printer, values);
    IKjywrInfo *current = GlobalKjywrInfo();
    // Emptied so that a valid time after the successful Update can only come from that Update.
    current->SetGXSJ({});
    // Spoils the first attempt only: the same call right after it has to succeed without further
    // preparation.
    authority.Fail(QStringLiteral("NL002"), {Failure::LostReply});
    EXPECT_EQ(Manager()->Update(current, {}, nullptr), -1);
    EXPECT_NE(Message(), QString());
    EXPECT_EQ(Manager()->Update(current, {}, nullptr), 0) << qPrintable(Message());
    EXPECT_TRUE(current->GXSJ().isValid());
    // Update was given the global record, yet the address is read from the registered one, so the
    // fetched data must reach both.
    EXPECT_EQ(company->LXDZ(), QStringLiteral("新地址"));

    const QString file = system.User() + QStringLiteral("/handling.json");
    const QString zip = system.User() + QStringLiteral("/办税信息.zip");
    // Writes handling data for the given owner, packs it and returns what Update makes of it. The
    // rules entry is the same for any owner, so the DJXH alone decides between the two calls.
    const auto import = [&](const QString &owner) {
        const QJsonObject data{{"company", QJsonObject{{"DJXH", owner}, {"LXDZ", "介质地址"}}},
                               {"rules", QJsonArray{QJsonObject{{"LXID", "test"}, {"GZXX", "{}"}}}}};
        QFile target(file);
        EXPECT_TRUE(target.open(QIODevice::WriteOnly));
        target.write(QJsonDocument(data).toJson());
        // Closing writes out what QFile still buffers; packed earlier, the file could be
        // incomplete.
        target.close();
        QFile::remove(zip);
        EXPECT_TRUE(GetBaseFuncs()->ZipFileList(file, zip));
        current->SetGXSJ({});
        return Manager()->Update(current, QStringLiteral("MediaFile=") + zip, nullptr);
    };
    // A refused medium must not be applied in part: the address fetched before has to stay.
    EXPECT_EQ(import(QStringLiteral("1")), -1); // of another company
    EXPECT_EQ(company->LXDZ(), QStringLiteral("新地址"));
    EXPECT_EQ(import(djxh), 0) << qPrintable(Message());
    EXPECT_EQ(company->LXDZ(), QStringLiteral("介质地址"));
}

TEST_F(CompaniesTest, AsksTheAuthorityAboutACompany)
{
    IKjywrInfo *company = Register(Printer);
    ASSERT_NE(company, nullptr) << qPrintable(Message());
    ASSERT_TRUE(Manager()->Enter(company, QStringLiteral("IgnoreLogin=1;"), nullptr)) << qPrintable(Message());
    Ref<IItems> items;
    EXPECT_EQ(Manager()->QueryTaxTypes(company, items, nullptr), -1); // offline
    EXPECT_NE(Message(), QString());
    ASSERT_EQ(LogInFor(company, Password), 0) << qPrintable(Message());

    ASSERT_EQ(Manager()->QueryTaxTypes(company, items, nullptr), 0) << qPrintable(Message());
    ASSERT_EQ(items->GetCount(), 1);
    EXPECT_EQ(items->At<ISFZRDItem>(0)->LeviedSubItem(), QStringLiteral("工资薪金所得"));
    ASSERT_EQ(Manager()->QueryCrossRegionMatters(company, items, nullptr), 0) << qPrintable(Message());
    ASSERT_EQ(items->GetCount(), 1);
    // The number found by the second query goes into the third, so the authority's answers have to
    // fit together.
    const QString number = items->At<IKQYSSSXItem>(0)->ReportNumber();
    QString reply;
    ASSERT_EQ(Manager()->QueryCrossRegion(
                  QStringLiteral(R"({"wcjyhdssglzmbh":"%1","djxhList":["%2"]})").arg(number, company->DJXH()), reply,
                  nullptr),
              0)
        << qPrintable(Message());
    // A missing level in the reply gives an undefined value and in the end an empty string, so a
    // malformed reply fails the comparison without a crash.
    EXPECT_EQ(QJsonDocument::fromJson(reply.toUtf8())["data"][0]["djxh"].toString(), company->DJXH());
    QString state;
    EXPECT_EQ(Manager()->QueryDownloadPermission(state, nullptr), 0) << qPrintable(Message());
    EXPECT_EQ(state, QStringLiteral("00"));
    EXPECT_EQ(Manager()->UpdateRegionRules(), 0) << qPrintable(Message());
    EXPECT_NE(GetXZQHDMCodeDict()->GetNameByCode(QStringLiteral("3100")), QString());
}

} // namespace
