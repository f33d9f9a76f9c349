/*
 * Tests the company list as a user works with it: searching, sorting, deleting, reading the states
 * of the month and entering a company. The companies are registered first, then a ModalDriver is
 * given one handler for each modal window or message in the order they come up, and only then does
 * Select or ShowMutilCompanyViewer open the list. Handlers may be nested, as a click in the list
 * can open a message before the list's own handler has ended. Done() at the end shows that the
 * whole script was played.
 */
#include "Desk.h"
#include "controls/grid/GridViewer.h"
#include "fixtures/Impatient.h"
#include "fixtures/PracticeLogin.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/workbench/WorkbenchEntries.h"
#include "platform/system/ViewMessages.h"
#include "workbench/companies/CompanyMgrView.h"

#include <QHeaderView>
#include <QLabel>
#include <QTreeView>

namespace {

// Adds to Desk the view under test and helpers that look into its grid and into the database.
class CompanyListTest : public Desk {
protected:
    static TVSTGridViewer *Grid(QWidget &window) { return window.findChild<TVSTGridViewer *>(); }

    // Reads the rows from top to bottom as the grid has them now, so one comparison covers both
    // the filter and the order.
    static QStringList Numbers(QWidget &window)
    {
        QStringList numbers;
        for (int row = 0; row < Grid(window)->RowCount(); ++row)
            numbers << As<IKjywrInfo>(Grid(window)->Row(row))->KJYWRBM();
        return numbers;
    }

    // A table name can't be a bound value, so it is put into the text, while the company's KJYWRID
    // is bound to the "?".
    static int Rows(const QString &table, int company)
    {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open(QStringLiteral("SELECT * FROM %1 WHERE KJYWRID=?").arg(table), {company}));
        return query->RecordCount();
    }

    // One view serves all Select calls of a test, so a second call also shows what the first has
    // left behind.
    TFrmCompanyMgrView list;
};

TEST_F(CompanyListTest, FindsArrangesAndRemarks)
{
    ASSERT_TRUE(Register(Printer));
    IKjywrInfo *caterer = Register(Caterer);
    caterer->SetKJYWRMC("上海市浦东新区某某某某餐饮管理服务有限责任公司陆家嘴第一分公司世纪大道店");
    // The first window and the message about the default order belong to the first Select, the
    // last handler to the second one.
    ModalDriver user{
        [&](QWidget &window) {
            window.resize(1070, 640);
            SavePicture(window, "companies", true);
            EXPECT_TRUE(Find<QLabel>(window, "lblSummary")->text().endsWith("经营所得预缴申报情况：0/1"));
            Find<QLineEdit>(window, "edtNSRMC")->setText("餐饮");
            Click(window, "btnSearch");
            EXPECT_EQ(Numbers(window), QStringList{Caterer});
            EXPECT_FALSE(Find<QWidget>(window, "btnUp")->isEnabled()); // a part of the list has no order of its own
            Find<QLineEdit>(window, "edtNSRMC")->clear();
            Click(window, "btnSearch");

            auto *header = Grid(window)->Main()->header();
            // Three clicks on the same header turn the order round each time. The last leaves
            // Printer on top, so that btnUp has a row to move Caterer past.
            for (const QStringList &order : {QStringList{Printer, Caterer}, {Caterer, Printer}, {Printer, Caterer}}) {
                // The position is the left edge of section 2 within the viewport, so the click
                // lands 20 pixels inside that column.
                const QPoint number(header->sectionViewportPosition(2) + 20, 10);
                QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, number);
                EXPECT_EQ(Numbers(window), order);
            }

            Grid(window)->Select(caterer);
            Click(window, "btnUp");
            EXPECT_EQ(Numbers(window), (QStringList{Caterer, Printer}));
            Click(window, "btnSaveIndex");
            // Column 8 ends up in BZ, which is compared after the companies have been read again.
            // The text holds "=" and ";" and has to come back unchanged.
            EXPECT_TRUE(Grid(window)->StoreText({.Row = caterer, .Column = 8}, "A=1;B=2"));
            window.close();
        },
        Says("作为默认排序"),
        [&](QWidget &window) {
            EXPECT_EQ(Numbers(window), (QStringList{Caterer, Printer}));
            window.close();
        },
    };
    // Closing the list without entering a company gives nullptr.
    EXPECT_EQ(list.Select(lkOffline, nullptr, "ShowDelete=1;"), nullptr);
    ASSERT_TRUE(Companies()->Init()); // reads the database again
    EXPECT_EQ(Companies()->Companies()->FindByCode(Caterer)->BZ(), "A=1;B=2");
    list.Select(lkOffline, nullptr, "ShowDelete=1;");
    EXPECT_TRUE(user.Done());

    const QString added = QStringLiteral("91310115MA10000031");
    // Borrows the document of a registered company and changes both its identifiers, so that the
    // authority knows a third one.
    QJsonObject values = authority.Document("company", Companies()->Companies()->First()->DJXH());
    values["DJXH"] = added;
    values["KJYWRBM"] = added;
    authority.SetDocument("company", added, added, values);
    // The two known companies change places before the third is registered. Its CINDEX has to be 2
    // all the same, counted from 0.
    Companies()->Companies()->Exchange(0, 1);
    EXPECT_EQ(Register(added)->CINDEX(), 2); // behind the others
}

TEST_F(CompanyListTest, DeletesAllButTheCurrentCompany)
{
    IKjywrInfo *printer = Register(Printer);
    // Keeps the number and not the pointer, because the company is deleted before its rows are
    // counted.
    const int caterer = Register(Caterer)->KJYWRID();
    ASSERT_TRUE(Companies()->Enter(printer, "IgnoreLogin=1;", nullptr));
    // Without rows at the start, the count of 0 at the end would prove nothing.
    ASSERT_GT(Rows("PZB_NEW", caterer), 0);
    GlobalKjywrInfo()->SetBZ("UnLocalInit"); // may be entered again, but is current all the same
    // The first message answers the press of btnDelete with nothing ticked. The question and the
    // two messages after it follow from the press after SelectAll, which ticks the current company
    // too.
    ModalDriver user{
        [&](QWidget &window) {
            QTreeView *const tree = Grid(window)->Main();
            QTest::mouseClick(tree->viewport(), Qt::LeftButton, {},
                              tree->visualRect(tree->model()->index(1, 3)).center()); // to look at it
            // Clicking a row makes it current but doesn't tick it, so this press finds no company
            // to delete.
            Click(window, "btnDelete");
            Grid(window)->SelectAll(true);
            Click(window, "btnDelete");
            EXPECT_EQ(Numbers(window), QStringList{Printer});
            EXPECT_FALSE(Find<QWidget>(window, "btnDelete")->isVisible());
            window.close();
        },
        Says("请选择需要删除的企业"),
        [](QWidget &question) {
            const QString text = Find<QTextEdit>(question, "lblMsg")->toPlainText();
            EXPECT_TRUE(text.contains("餐饮")) << qPrintable(text);
            EXPECT_TRUE(text.contains("人员0名，已申报0个月")) << qPrintable(text);
            question.findChild<QCheckBox *>()->click(); // all data: asked once more
            QTest::keyClick(&question, Qt::Key_Return);
        },
        Says("删除后数据将不可恢复"),
        Says("不能删除当前登录的企业"),
    };
    list.Select(lkOffline, nullptr, "ShowDelete=1;");
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Rows("PZB_NEW", caterer), 0);
    EXPECT_EQ(Rows("KJYWRXXB", caterer), 0);
}

TEST_F(CompanyListTest, TellsRegistrationsOfOneNumberApart)
{
    IKjywrInfo *printer = Register(Printer);
    IKjywrInfo *branch = Register(Caterer);
    // With the number and the name of Printer, the branch differs to the eye by its tax office
    // alone, which the question therefore has to name.
    branch->SetKJYWRBM(Printer);
    branch->SetKJYWRMC(printer->KJYWRMC());
    branch->SetZGSWSKFJ_MC("第二税务所");
    ASSERT_TRUE(Companies()->Enter(printer, "IgnoreLogin=1;", nullptr));
    ModalDriver user{
        [&](QWidget &window) {
            SavePicture(window, "companies-one-number", true);
            // Ticks by the object, as the number now fits both rows.
            Grid(window)->SetChecked({branch}, true);
            Click(window, "btnDelete");
            window.close();
        },
        [](QWidget &question) {
            const QString text = Find<QTextEdit>(question, "lblMsg")->toPlainText();
            EXPECT_TRUE(text.contains("（第二税务所）")) << qPrintable(text);
            question.close();
        },
    };
    list.Select(lkOffline, nullptr, "ShowDelete=1;");
    EXPECT_TRUE(user.Done());
}

// An accountant of many companies sees who isn't done, and goes from one to the other without a password each time.
TEST_F(CompanyListTest, TellsWhoIsDoneAndRemembersLogins)
{
    IKjywrInfo *printer = Register(Printer);
    IKjywrInfo *caterer = Register(Caterer);
    // ASSERT_TRUE leaves just this lambda: a statement that fails is reported, and the test runs
    // on.
    const auto run = [](const QString &sql) {
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        ASSERT_TRUE(command->Execute(sql)) << command->LastError().toStdString();
    };
    const QString month = GlobalSystemBusinessInfo()->KJYF();
    GlobalSystemBusinessInfo()->SetSDYF(month);
    // %3 fills the last six columns: "1,1,2,3,3,'2024-06-01 10:00:00'" is SBCS 1, SBRC 1, SBBZ 2,
    // SBFKBZ 3, KKFKBZ 3 and the time in SBSJ.
    const QString insert =
        "INSERT INTO %1(KJYWRID,SDYF,SBCS,SBRC,SBBZ,SBFKBZ,KKFKBZ,SBSJ) VALUES(%2,'" + month + "',%3)";
    run(insert.arg("KRV_YKYJ_SBZB").arg(printer->KJYWRID()).arg("1,1,1,0,0,''")); // never sent
    run(insert.arg("KRV_YKYJ_SBZB").arg(caterer->KJYWRID()).arg("1,1,2,3,3,'2024-06-01 10:00:00'"));
    run(insert.arg("KRV_FLSD_SBZB").arg(caterer->KJYWRID()).arg("1,1,1,4,0,''"));
    // No SBZB row is written for this kind, so its line in the description comes from KRV_SBJLB:
    // YBTSE 9 with YBTYE 0 reads as paid.
    run(QStringLiteral("INSERT INTO KRV_SBJLB(KJYWRID,BBLB,SDYF,SBLSH,YBTSE,YBTYE) VALUES(%1,'SB0703','%2','X',9,0)")
            .arg(caterer->KJYWRID())
            .arg(month)); // by another computer
    EXPECT_EQ(Companies()->DescribeMonth(caterer),
              "综合所得：申报成功,无需缴款\n分类所得：申报失败\n非居民所得：申报成功,缴款成功\n"
              "限售股转让所得：没有需申报的人员");
    // 202402 has KKFKBZ 0 with YBTSE 100 and counts as overdue. 202403 was settled by its first
    // filing (KKFKBZ 1), and the unsent second one makes no new debt. In 202404 the first filing
    // is unpaid, and the unsent second one doesn't hide it.
    for (const char *rest : {"'202402',1,1,2,3,0,100", "'202403',1,1,2,3,1,100", "'202403',2,1,1,0,0,100",
                             "'202404',1,1,2,3,0,100", "'202404',2,1,1,0,0,100"}) // an amendment has only begun
        run("INSERT INTO KRV_YKYJ_SBZB(KJYWRID,SDYF,SBCS,SBRC,SBBZ,SBFKBZ,KKFKBZ,YBTSE) VALUES("
            + QString::number(caterer->KJYWRID()) + u',' + rest + u')');
    EXPECT_EQ(Companies()->DescribeMonth(caterer).section('\n', -1), "2024年02月、2024年04月的税款已逾期未缴");
    ModalDriver user{[&](QWidget &window) {
        SavePicture(window, "companies-states");
        const auto state = [&](int row) { return Grid(window)->Main()->model()->index(row, 7).data().toString(); };
        EXPECT_EQ(state(0), "待申报");
        EXPECT_EQ(state(1), "申报成功,无需缴款") << "behind one that was never sent";
        window.close();
    }};
    list.Select(lkOffline, nullptr, "ShowDelete=1;");
    EXPECT_TRUE(user.Done());

    TLoginKind kind = lkDeclarePassword;
    Companies()->SetLoginKind(kind);
    // The first pass leaves 202401 behind, so in the second pass entering Caterer has to bring the
    // month back.
    for (IKjywrInfo *company : {printer, caterer}) {
        ASSERT_EQ(Companies()->LoginByDeclarePassword(company, kind, R"({"sbmm":"Practice123"})", nullptr), 0);
        ASSERT_TRUE(Companies()->Enter(company, {}, nullptr)) << Companies()->ErrorInfo()->GetMessage().toStdString();
        EXPECT_EQ(GlobalSystemBusinessInfo()->SDYF(), month) << "not the month that was chosen in another company";
        GlobalSystemBusinessInfo()->SetSDYF("202401");
    }
    // The current token is gone and no handler is left for a password window, so Select has to
    // manage with the login kept from the loop above.
    GetSBMMManager()->SetToken({});
    EXPECT_EQ(list.Select(lkDeclarePassword, printer, {}), printer) << "no password again";
}

// Whoever only looks at the list goes on where he was.
TEST_F(CompanyListTest, LeavesThePagesForAnotherCompanyOnly)
{
    // Takes the place of the main window: it counts how often it is asked to leave its pages and
    // answers 999 to stay or 0 to go.
    struct MainWindow : QObject {
        bool event(QEvent *event) override
        {
            auto *message = ViewMessage::From(event);
            if (!message || message->message != vmLeaveViews)
                return QObject::event(event);
            ++asked;
            message->answer = busy ? 999 : 0;
            return true;
        }
        int asked = 0;
        bool busy = true;
    } window;
    IKjywrInfo *printer = Register(Printer);
    IKjywrInfo *caterer = Register(Caterer);
    ASSERT_TRUE(Companies()->Enter(printer, "IgnoreLogin=1;", nullptr));
    Companies()->SetLoginKind(lkOffline);
    Companies()->SetCompanySelectView(&list);
    const auto enters = [&](IKjywrInfo *company) {
        // Copies company, since the handler runs long after enters has returned.
        return [=, this](QWidget &companies) { Grid(companies)->OnDblClick({.Row = company}); };
    };
    // One handler for each call of show: close the list, enter the current company, enter Caterer
    // while the pages are busy, enter Caterer when they are free. Only the last two have to ask
    // the window, hence 0 and later 2.
    ModalDriver user{[](QWidget &companies) { companies.close(); }, enters(printer), enters(caterer), enters(caterer)};
    const auto show = [&] {
        ShowMutilCompanyViewer(RegisterView(&window));
        return GlobalKjywrInfo()->KJYWRBM();
    };
    EXPECT_EQ(show(), Printer);
    EXPECT_EQ(show(), Printer);
    EXPECT_EQ(window.asked, 0);
    EXPECT_EQ(show(), Printer) << "a page has something to save";
    window.busy = false;
    EXPECT_EQ(show(), Caterer);
    EXPECT_EQ(window.asked, 2);
    EXPECT_TRUE(user.Done());
    // The view is a member of the fixture, so its pointer is withdrawn before the test ends.
    Companies()->SetCompanySelectView(nullptr);
}

// A person may act for one company by the account, for another by its declaration password only.
TEST_F(CompanyListTest, EntersWithTheRightToActForACompany)
{
    const PracticeLogin login(lkAccount);
    IKjywrInfo *caterer = Register(Caterer);
    const QString token = GetSBMMManager()->Token();
    const auto enter = [&](QWidget &window) { Grid(window)->OnDblClick({.Row = caterer}); };
    // The list's handler enters Caterer three times. The first try gets no reply and opens no
    // password window; the two password handlers belong to the second and third tries and run
    // inside them.
    ModalDriver user{
        [&](QWidget &window) {
            authority.Fail("NL011", {.kind = Failure::NoReply});
            {
                // Lives for this block alone, so the later tries wait for their replies in the
                // usual way.
                const Impatient user; // who isn't asked for a password that he may not need
                enter(window);
                Impatient::Rest();
            }
            enter(window);
            EXPECT_EQ(GetSBMMManager()->Token(), token); // given up: all as before
            enter(window);
        },
        [](QWidget &password) {
            SavePicture(password, "login-auth", true);
            password.close();
        },
        [](QWidget &password) {
            Find<QLineEdit>(password, "edtSBMM")->setText("Practice123");
            Click(password, "btnSBMM");
        },
    };
    EXPECT_EQ(list.Select(lkAccount, nullptr, {}), caterer);
    EXPECT_TRUE(user.Done());
    // Entering by the declaration password must not change the kind of login for the other
    // companies.
    EXPECT_EQ(Companies()->LoginKind(), lkAccount);
    EXPECT_TRUE(Companies()->Enter(caterer, {}, nullptr));
    // Printer is still open to the account, and again without a password window, as the script has
    // been played out.
    EXPECT_TRUE(list.Select(lkAccount, Companies()->Companies()->FindByCode(Printer), {}));
}

} // namespace
