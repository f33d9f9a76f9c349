#include "controls/forms/CustomedViewer.h"
#include "fixtures/ModalDriver.h"
#include "fixtures/Pictures.h"
#include "frame/Module.h"
#include "frame/services/HostKit.h"
#include "frame/services/MenuManager.h"
#include "frame/services/PlatformManager.h"
#include "host/platform/Functions.h"
#include "host/platform/Host.h"
#include "host/platform/Restoring.h"
#include "host/platform/TopBar.h"

#include <QAbstractButton>
#include <QCoreApplication>
#include <QDialog>
#include <QFile>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPointer>
#include <QPushButton>
#include <QScreen>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QTreeWidget>

#include <gtest/gtest.h>

// The host alone, with one module of views that stands in for four of the program's own.
class MainWindowTest : public testing::Test {
protected:
    MainWindowTest()
    {
        qputenv("TELQUIN_HOME", QFile::encodeName(m_folder.filePath("user")));
        qputenv("TELQUIN_INSTALL", QFile::encodeName(m_folder.filePath("installation")));
        const QDir folder(m_folder.filePath("installation/modules"));
        folder.mkpath(".");
        for (const char *name : {"CategoryIncomeView.so", "PensionView.so", "ToolboxView.so", "WorkbenchView.so"})
            QFile::copy(QCoreApplication::applicationDirPath() + "/views/Views.so", folder.filePath(name));
        m_host = std::make_unique<Host>();
        EXPECT_TRUE(m_host->LoadModules().isEmpty());
        m_host->Window().show();
    }

    MainWindow &Window() { return m_host->Window(); }
    QWidget *View(const QString &name) { return Window().findChild<QWidget *>(name); }
    QAbstractButton *MessageCentre()
    {
        for (auto *const button : Window().menuWidget()->findChildren<QAbstractButton *>()) {
            if (button->text().startsWith("消息中心"))
                return button;
        }
        return nullptr;
    }
    static void Settle()
    {
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    static QString Run(const QString &code, QString parameters = {})
    {
        const bool done = GetPlatformManager()->RunFunction(code, parameters);
        Settle();
        return done ? QString() : GetParamValue(parameters, "ExecuteMsg");
    }

    QTemporaryDir m_folder;
    std::unique_ptr<Host> m_host;
};

TEST_F(MainWindowTest, OpensFunctions)
{
    EXPECT_EQ(Run("M9300-22-00-00-00", "A=1;"), "");
    ASSERT_TRUE(View("22-00-00-00 A=1;"));
    EXPECT_TRUE(View("22-00-00-00 A=1;")->isVisible());
    EXPECT_EQ(GetPlatformManager()->NavigationModule(), "个人养老金扣除信息采集");
    SavePicture(Window(), "main-window");

    EXPECT_EQ(Run("300-22-01-00-00"), "");
    EXPECT_TRUE(View("22-00-00-00 A=1;")) << "stays behind the new one";
    EXPECT_EQ(Run("300-22-02-00-00", "CloseOldForm=1;"), "");
    EXPECT_FALSE(View("22-01-00-00 "));
    EXPECT_EQ(GetPlatformManager()->NavigationPosition(), "M9300-22-02-00-00");
    EXPECT_EQ(Run("300-22-00-00-00", "B=2"), "");
    EXPECT_FALSE(View("22-00-00-00 A=1;")) << "a function has one view";

    EXPECT_EQ(Run("M9300-99-00-00-00"), "系统没有编号为[M9300-99-00-00-00]的功能。");
    EXPECT_EQ(Run("300-06-01-00-00", "A=1"), "【综合所得申报】尚未提供。");
}

TEST_F(MainWindowTest, OpensAsItWasClosed)
{
    const auto reopen = [this](const QRect &place) {
        Window().setGeometry(place);
        Window().close();
        m_host.reset();
        m_host = std::make_unique<Host>();
        Window().show();
        QCoreApplication::processEvents();
        return Window().geometry();
    };
    const QRect place(30, 60, 740, 620); // the screen of the tests has room for it
    EXPECT_EQ(reopen(place), place);
    const QRect area = Window().screen()->availableGeometry();
    const QRect fitted = reopen(place.translated(area.width() - 100, 0)); // as on a larger screen
    EXPECT_EQ(fitted.size(), place.size());
    EXPECT_TRUE(area.contains(fitted));
}

TEST_F(MainWindowTest, TheCompanyIsCutLast)
{
    const QString name = "上海川沙经济园区对外服务有限公司";
    TopBar bar;
    for (const char *title : {"消息中心（12）", "单位管理", "系统设置", "操作手册"})
        bar.AddCommand(title, "company", {}, {});
    bar.Update(name, TopBar::Online);
    const auto *const shown = bar.findChild<QLabel *>("company");
    bar.show();
    for (const int width : {1200, 760}) {
        bar.resize(width, bar.height());
        EXPECT_EQ(shown->text(), name) << width;
        SavePicture(bar, QStringLiteral("top-bar-%1").arg(width));
    }
}

TEST_F(MainWindowTest, AWidePageScrollsAndTheWindowStays)
{
    const QSize before = Window().size();
    Run("300-22-00-00-00");
    QWidget *const page = View("22-00-00-00 ");
    page->setMinimumSize(4000, 3000);
    Settle();
    EXPECT_EQ(Window().size(), before);
    EXPECT_EQ(page->width(), 4000);
    page->setMinimumSize(0, 0);
    Settle();
    EXPECT_LT(page->width(), before.width()) << "else it takes the place that there is";
    EXPECT_GT(page->width(), before.width() / 2);
}

TEST_F(MainWindowTest, GoesOnBelowAPageThatClosed)
{
    Window().activateWindow();
    Run("300-22-00-00-00");
    auto *const field = new QLineEdit(View("22-00-00-00 "));
    field->show();
    field->setFocus();
    Run("300-19-01-00-00"); // which has no entry in the menu
    EXPECT_NE(Window().focusWidget(), field);
    View("19-01-00-00 ")->close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_EQ(Window().focusWidget(), field);
    EXPECT_EQ(Window().findChild<QTreeWidget *>()->currentItem()->text(0), "个人养老金扣除信息采集");
}

// But not when a question has just opened, and the menu still has the focus.
TEST_F(MainWindowTest, EnterOpensWhatIsChosenInTheMenu)
{
    auto *const menu = Window().findChild<QTreeWidget *>();
    menu->setCurrentItem(menu->findItems("个人养老金扣除信息采集", Qt::MatchExactly).value(0));
    Window().activateWindow();
    menu->setFocus();
    Settle();
    QDialog question(&Window());
    QPushButton yes("是", &question);
    yes.setDefault(true);
    QObject::connect(&yes, &QPushButton::clicked, &question, &QDialog::accept);
    question.open();
    QTest::keyClick(&question, Qt::Key_Return);
    Settle();
    EXPECT_EQ(question.result(), QDialog::Accepted);
    EXPECT_FALSE(View("22-00-00-00 "));
    QTest::keyClick(menu, Qt::Key_Return);
    Settle();
    EXPECT_TRUE(View("22-00-00-00 "));
}

TEST_F(MainWindowTest, AsksViewsBeforeItCloses)
{
    Run("300-22-00-00-00");
    Run("300-22-01-00-00");
    QWidget *view = View("22-00-00-00 ");
    view->setProperty("busy", true);
    Run("300-22-00-00-00", "B=2");
    EXPECT_TRUE(view->isVisible()) << "what the user wants to keep is shown, not hidden behind a new page";
    EXPECT_FALSE(View("22-00-00-00 B=2"));
    QFile copy(Restoring::Database() + ".restore"); // that the next start would put in the place of the data
    ASSERT_TRUE(QDir().mkpath(QFileInfo(copy).path()) && copy.open(QIODevice::WriteOnly));
    GetPlatformManager()->Restart();
    EXPECT_FALSE(Window().close());
    EXPECT_TRUE(Window().isVisible());
    EXPECT_FALSE(m_host->WantsRestart());
    EXPECT_FALSE(copy.exists()) << "the data change on";
    view->setProperty("busy", false);
    view->setProperty("asked", 0);
    EXPECT_TRUE(Window().close());
    EXPECT_EQ(view->property("asked"), 1) << "once";
}

// An amendment that begins on a page changes the month below the others.
TEST_F(MainWindowTest, APageStaysWhenItSendsTheOthersAway)
{
    Run("300-22-01-00-00");
    Run("300-19-01-00-00");
    auto *const page = qobject_cast<Tfrm_CustomedViewer *>(View("19-01-00-00 "));
    ASSERT_TRUE(page);
    View("22-01-00-00 ")->setProperty("busy", true);
    EXPECT_EQ(SendViewMessage(Window().Id(), vmLeaveViews, page->Id()), ViewRefuses);
    View("22-01-00-00 ")->setProperty("busy", false);
    EXPECT_EQ(SendViewMessage(Window().Id(), vmLeaveViews, page->Id()), 0);
    Settle();
    EXPECT_FALSE(View("22-01-00-00 "));
    EXPECT_TRUE(View("19-01-00-00 "));
}

// The menu leads to the list; what was typed on the page that came in its place would be out of reach.
TEST_F(MainWindowTest, HidesNoUnsavedPageBehindItsList)
{
    const auto choose = [this] {
        auto *const menu = Window().findChild<QTreeWidget *>();
        emit menu->itemClicked(menu->findItems("个人养老金扣除信息采集", Qt::MatchExactly).value(0), 0);
        Settle();
    };
    Run("300-22-01-00-00");
    const QPointer<QWidget> page = View("22-01-00-00 ");
    page->setProperty("busy", true);
    Run("300-19-01-00-00");
    choose();
    EXPECT_TRUE(page && page->isVisible());
    EXPECT_FALSE(View("22-00-00-00 "));
    page->setProperty("busy", false);
    choose();
    EXPECT_FALSE(page);
    EXPECT_TRUE(View("22-00-00-00 "));
}

// Somebody looks a number up while he fills in a form.
TEST_F(MainWindowTest, ReturnsToTheFormAndItsList)
{
    Run("300-22-00-00-00");
    Run("300-22-01-00-00");
    const QPointer<QWidget> list = View("22-00-00-00 "), form = View("22-01-00-00 ");
    Run("300-19-01-00-00");
    QTest::qWait(QApplication::doubleClickInterval()); // until then a click is the second of two
    auto *const menu = Window().findChild<QTreeWidget *>();
    emit menu->itemClicked(menu->findItems("个人养老金扣除信息采集", Qt::MatchExactly).value(0), 0);
    Settle();
    ASSERT_TRUE(form && form->isVisible());
    form->close();
    Settle();
    EXPECT_TRUE(list && list->isVisible());
}

// Work lets events through, such as the second click on an entry of the menu, and comes back to its page.
TEST_F(MainWindowTest, ClosesNoPageThatIsAtWork)
{
    auto *const menu = Window().findChild<QTreeWidget *>();
    QTreeWidgetItem *const pension = menu->findItems("个人养老金扣除信息采集", Qt::MatchExactly).value(0);
    emit menu->itemClicked(pension, 0);
    const QPointer<QWidget> page = View("22-00-00-00 ");
    ASSERT_TRUE(page);
    emit menu->itemClicked(menu->findItems("个人养老金扣除信息采集", Qt::MatchExactly).value(0), 0);
    Settle();
    EXPECT_EQ(View("22-00-00-00 "), page) << "a double click opens one page";
    {
        const Tfrm_CustomedViewer::Work work(qobject_cast<Tfrm_CustomedViewer *>(page));
        QTest::qWait(QApplication::doubleClickInterval() + 50);
        emit menu->itemClicked(menu->findItems("个人养老金扣除信息采集", Qt::MatchExactly).value(0), 0);
        Settle();
        EXPECT_EQ(View("22-00-00-00 "), page);
        Run("300-22-00-00-00", "B=2"); // by the program: the new one comes, the old one goes later
        EXPECT_TRUE(View("22-00-00-00 B=2"));
        ASSERT_TRUE(page);
        EXPECT_FALSE(Window().close());
        EXPECT_TRUE(Window().isVisible());
    }
    Settle();
    EXPECT_FALSE(page);
    EXPECT_FALSE(Window().isVisible()) << "it was asked to close, and now may";
}

// Its timer may have been due when it closed.
TEST_F(MainWindowTest, AClosedPageStaysUntilItsWorkHasEnded)
{
    Run("300-22-00-00-00");
    const QPointer<QWidget> page = View("22-00-00-00 ");
    ASSERT_TRUE(page);
    page->close();
    {
        const Tfrm_CustomedViewer::Work work(qobject_cast<Tfrm_CustomedViewer *>(page));
        Settle();
        ASSERT_TRUE(page);
    }
    Settle(); // tells the page
    Settle();
    EXPECT_FALSE(page);
}

TEST_F(MainWindowTest, EntersThroughTheWorkbench)
{
    ASSERT_TRUE(m_host->Enter());
    const QPointer<QWidget> home = View("home");
    ASSERT_TRUE(home);
    Run("300-22-00-00-00");
    EXPECT_FALSE(home->isVisible());
    auto *menu = Window().findChild<QTreeWidget *>();
    emit menu->itemClicked(menu->topLevelItem(0), 0);
    EXPECT_TRUE(home->isVisible());
    MessageCentre()->click();
    EXPECT_EQ(menu->currentItem()->text(0), "首页") << "no page was opened";
    menu->setCurrentItem(menu->topLevelItem(2)); // by an arrow key, which opens nothing either
    EXPECT_NE(menu->currentItem()->text(0), "首页");
    QFocusEvent left(QEvent::FocusOut);
    QApplication::sendEvent(menu, &left);
    EXPECT_EQ(menu->currentItem()->text(0), "首页");
    Run("300-22-00-00-00");
    HostKit()->CloseALLOtherForm();
    HostKit()->ModuleFormShowProc(RegisterView(home), {});
    EXPECT_TRUE(home->isVisible());

    home->setProperty("backup failed", true);
    GetPlatformManager()->Restart();
    EXPECT_FALSE(Window().close());
    EXPECT_FALSE(m_host->WantsRestart());
    EXPECT_TRUE(home && home->isVisible());
    home->setProperty("backup failed", false);
    EXPECT_TRUE(Window().close());
    ASSERT_TRUE(home) << "a view that only hides stays";
    delete home;
}

TEST_F(MainWindowTest, OffersWhatTheMenuManagerAllows)
{
    const auto titles = [&] {
        QStringList titles;
        const auto *menu = Window().findChild<QTreeWidget *>();
        for (int row = 0; row < menu->topLevelItemCount(); ++row)
            titles.append(menu->topLevelItem(row)->text(0));
        return titles;
    };
    EXPECT_EQ(titles().count("税款缴纳"), 1);
    GetMenuManager()->HideFunction("300-07-00-00-00");
    EXPECT_EQ(titles().count("税款缴纳"), 0);
    GetMenuManager()->ShowFunction("M9300-20-00-00-00");
    EXPECT_EQ(titles().count("税款缴纳"), 1);
    GetPlatformManager()->SetBadge("KRV-ERVNU-MESSAGE", 3);
    EXPECT_EQ(MessageCentre()->text(), "消息中心（3）");
}

TEST_F(MainWindowTest, ShowsSettingsAndStatus)
{
    HostKit()->SplashStatus("正在初始化系统...");
    EXPECT_TRUE(Window().findChild<QLabel *>("status")->isVisible());
    HostKit()->CloseSplash();
    EXPECT_FALSE(Window().findChild<QLabel *>("status")->isVisible());

    QString seen;
    QTimer::singleShot(0, [&] {
        QWidget *dialog = QApplication::activeModalWidget();
        ASSERT_TRUE(dialog);
        auto *const page = dialog->findChild<QWidget *>("pay");
        if (page)
            seen = dialog->windowTitle();
        SavePicture(*dialog, "system-settings");
        auto *const titles = dialog->findChild<QListWidget *>();
        const auto choose = [titles](int row) {
            QTest::mouseClick(titles->viewport(), Qt::LeftButton, {},
                              titles->visualItemRect(titles->item(row)).center());
            QCoreApplication::processEvents();
            return titles->currentRow();
        };
        page->setProperty("busy", true); // what was entered there can't be saved
        EXPECT_EQ(choose(1), 0);
        EXPECT_TRUE(titles->item(0)->isSelected() && page->isVisible());
        page->setProperty("busy", false);
        EXPECT_EQ(choose(1), 1);
        EXPECT_TRUE(dialog->findChild<QWidget *>("next"));
        dialog->close();
    });
    EXPECT_EQ(Run("01010-01-09", "FunTitle=设置;"), "");
    EXPECT_EQ(seen, "设置");
    EXPECT_EQ(Run("01010-01-09", "NoVisibleMenus=|M9302-03-03-00-00|M9302-05-03-00-00"), "当前没有可以设置的项目。");
}

// The program never came to its home page, so nobody knows whether the database is good.
TEST_F(MainWindowTest, BacksUpNothingAfterAStartThatFailed)
{
    const QString backups = m_folder.filePath("backups");
    const QString data = GetPlatformManager()->SubAppPath("M9") + "Data/";
    QDir().mkpath(data);
    QFile database(data + "LOMVEXData.db");
    ASSERT_TRUE(database.open(QIODevice::WriteOnly) && database.write("rows") > 0);
    database.close();
    EXPECT_FALSE(HostKit()->SetAutoDBSaveRestoreEx("Enable=1;BackupPath=/proc/none"));
    ASSERT_TRUE(HostKit()->SetAutoDBSaveRestoreEx("Enable=1;BackupPath=" + backups));
    m_host.reset();
    EXPECT_TRUE(QDir(backups).isEmpty());
}

TEST_F(MainWindowTest, AKilledWriterOfSettingsHoldsUpNobody)
{
    m_host.reset();
    const QString locks[] = {m_folder.filePath("user/host.ini.lock"), m_folder.filePath("user/M9/user.ini.lock")};
    for (const QString &lock : locks) {
        QDir().mkpath(QFileInfo(lock).path());
        ASSERT_TRUE(QFile(lock).open(QIODevice::WriteOnly));
    }
    m_host = std::make_unique<Host>();
    for (const QString &lock : locks)
        EXPECT_FALSE(QFile::exists(lock)) << qPrintable(lock);
}

TEST_F(MainWindowTest, RemembersWhatTheUserSet)
{
    IPlatformManager *platform = GetPlatformManager();
    EXPECT_EQ(platform->CurrentUser().id, "");
    EXPECT_EQ(platform->AddUser("13800000000", "王芳", "admin", "上海", "7", "SyncType=2"), 0);
    EXPECT_EQ(platform->CurrentUser().name, "王芳");
    EXPECT_EQ(platform->DeclareSecurityType("M9"), "0006");
    platform->SetDeclareSecurityType("M9", "0001");
    EXPECT_EQ(platform->DeclareSecurityType("M9"), "0001");
    EXPECT_FALSE(platform->ProxySettings()->InUse());

    platform->PrepareBackup();
    EXPECT_TRUE(QFile::exists(platform->PlatformPath() + "Data/AppData.db"));
    EXPECT_TRUE(QFile::exists(platform->PlatformPath() + "Data/TavoAccount.db"));
}

// F1 opens it for the page that is shown.
TEST(ManualTest, HasAChapterForEveryFunction)
{
    QFile manual(QCoreApplication::applicationDirPath() + "/../data/manual/manual.html");
    ASSERT_TRUE(manual.open(QIODevice::ReadOnly));
    const QByteArray text = manual.readAll();
    for (const FunctionArea &area : Functions::Areas())
        EXPECT_TRUE(text.contains("name=\"" + QByteArray(area.prefix).left(2) + '"')) << area.prefix;
}
