#include "controls/forms/Exported.h"
#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"
#include "fixtures/TestSystem.h"
#include "frame/services/UIService.h"

#include <QDesktopServices>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTextEdit>

#include <gtest/gtest.h>

namespace {

QAbstractButton *Button(QWidget &box, const char *name)
{
    return Find<QAbstractButton>(box, name);
}

// A button's name, or a key.
void Answer(QWidget &box, const QString &how)
{
    if (how == QLatin1String("Esc"))
        Press(box, Qt::Key_Escape);
    else if (how == QLatin1String("Enter"))
        Press(box, Qt::Key_Return);
    else
        Click(box, how.toLatin1());
}

// Takes what would go to the user's browser or viewer.
class Browser : public QObject {
    Q_OBJECT

public:
    Browser()
    {
        for (const char *scheme : {"https", "file"})
            QDesktopServices::setUrlHandler(QString::fromLatin1(scheme), this, "Open");
    }
    ~Browser() override
    {
        for (const char *scheme : {"https", "file"})
            QDesktopServices::unsetUrlHandler(QString::fromLatin1(scheme));
    }

    QStringList opened;

public slots:
    void Open(const QUrl &address) { opened << address.toString(); }
};

QString Shown(QWidget &box)
{
    return box.findChild<QTextEdit *>(QStringLiteral("lblMsg"))->toPlainText();
}

} // namespace

class MessagesTest : public testing::Test {
protected:
    IUIService *ui() { return GetUIService(); }

    TestSystem m_system;
};

TEST_F(MessagesTest, EveryBoxAnswersAsItWasClosed)
{
    bool checked = false;
    const QString text = QStringLiteral("当前数据尚未保存，是否继续？");
    const auto confirm = [&] { return int(ui()->Confirm(text)); };
    const auto yesNoCancel = [&] { return ui()->ConfirmYesNoCancel(text); };
    const auto yesNo = [&] { return ui()->ConfirmYesNo(text); };
    const auto ok = [&] { return ui()->ConfirmOkCheck(text, checked, QStringLiteral("不再提示")); };
    const auto open = [&] { return ui()->ShowOpenChoice(QStringLiteral("导出成功！")); };
    const auto three = [&] {
        return ui()->ShowButtons(QStringLiteral("提醒"), text, QStringLiteral("保存;不保存;取消"));
    };
    const auto outer = [&] {
        return ui()->ShowButtons(QStringLiteral("提醒"), text, QStringLiteral("我要备份;;我要退出"));
    };
    const auto two = [&] {
        return ui()->ShowButtons(QStringLiteral("提醒"), text, QStringLiteral("我要备份;我要退出;"));
    };
    const auto wrong = [&] { return ui()->ShowButtons(QStringLiteral("提醒"), text, QStringLiteral("一个;两个")); };
    const auto one = [&] { return ui()->ShowButton(QStringLiteral("提醒"), text, QStringLiteral("知道了")); };

    const struct {
        const char *name;
        std::function<int()> call;
        std::vector<std::pair<const char *, int>> answers;
    } boxes[] = {
        {"confirm", confirm, {{"btnLeft", 1}, {"btnRight", 0}, {"Enter", 1}, {"Esc", 0}, {"btn_Close", 0}}},
        {"yes-no-cancel",
         yesNoCancel,
         {{"btnLeft", 1}, {"btnCenter", 2}, {"btnRight", 3}, {"Esc", 3}, {"btn_Close", 3}}},
        {"yes-no", yesNo, {{"btnLeft", 1}, {"btnRight", 2}, {"Esc", 2}}},
        {"ok-check", ok, {{"btnLeft", 1}, {"Esc", 2}}},
        {"open-choice", open, {{"btnLeft", 1}, {"btnCenter", 2}, {"btnRight", 3}, {"Esc", 3}}},
        {"three-buttons", three, {{"btnLeft", 1}, {"btnCenter", 2}, {"btnRight", 3}, {"Esc", 3}}},
        {"outer-buttons", outer, {{"btnLeft", 1}, {"btnRight", 2}, {"btn_Close", 3}}},
        {"two-buttons", two, {{"btnLeft", 1}, {"btnCenter", 2}, {"Esc", 3}}},
        {"no-button", wrong, {{"btn_Close", 3}}},
        {"one-button", one, {{"btnLeft", 1}, {"Esc", 3}}},
    };
    for (const auto &box : boxes) {
        for (const auto &[how, result] : box.answers) {
            ModalDriver user{[&, how = how](QWidget &window) {
                SavePicture(window, QStringLiteral("message-") + QLatin1String(box.name));
                Answer(window, QString::fromLatin1(how));
            }};
            EXPECT_EQ(box.call(), result) << box.name << ' ' << how;
            EXPECT_TRUE(user.Done()) << box.name;
        }
    }
}

// Enter only goes on: nobody wants a spreadsheet program after each export.
TEST_F(MessagesTest, OpensWhatWasExportedWhenAsked)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath(QStringLiteral("工资 5%.xls"));
    Browser browser;
    ModalDriver user{[](QWidget &box) { Answer(box, QStringLiteral("Enter")); },
                     [](QWidget &box) { Answer(box, QStringLiteral("btnLeft")); },
                     [](QWidget &box) { Answer(box, QStringLiteral("btnCenter")); },
                     [](QWidget &box) { Answer(box, QStringLiteral("btnCenter")); }};
    for (const QString &written : {file, file, file, folder.path()})
        ShowExported(written);
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(browser.opened,
              QStringList({QUrl::fromLocalFile(file).toString(), QUrl::fromLocalFile(folder.path()).toString(),
                           QUrl::fromLocalFile(folder.path()).toString()}));
}

TEST_F(MessagesTest, ShowsTheTextAsMeant)
{
    const QString marked = QStringLiteral("第一行\\n第二行");
    ModalDriver user{
        [](QWidget &box) {
            EXPECT_EQ(Shown(box), QStringLiteral("第一行\n第二行"));
            Answer(box, QStringLiteral("Enter"));
        },
        [&](QWidget &box) {
            EXPECT_EQ(Shown(box), marked);
            SavePicture(box, QStringLiteral("message-warning"));
            Answer(box, QStringLiteral("Enter"));
        },
        [](QWidget &box) {
            EXPECT_EQ(Shown(box), QStringLiteral("导入失败"));
            QTest::mouseClick(Button(box, "btnDetail"), Qt::LeftButton);
            SavePicture(box, QStringLiteral("message-detail"), true);
            EXPECT_EQ(box.findChild<QWidget *>(QStringLiteral("moInfo"))->isVisible(), true);
            QTest::mouseClick(Button(box, "btnDetail"), Qt::LeftButton);
            EXPECT_EQ(box.findChild<QWidget *>(QStringLiteral("moInfo"))->isVisible(), false);
            Answer(box, QStringLiteral("btnLeft"));
        },
        [](QWidget &box) {
            SavePicture(box, QStringLiteral("message-long"));
            EXPECT_LE(box.height(), box.screen()->availableGeometry().height());
            Press(box, Qt::Key_PageDown);
            EXPECT_GT(Find<QTextEdit>(box, "lblMsg")->verticalScrollBar()->value(), 0);
            Answer(box, QStringLiteral("btnLeft"));
        },
    };
    ui()->ShowInfo({});
    ui()->ShowWarning(QStringLiteral("  \r\n"));
    ui()->ShowInfo(marked);
    ui()->ShowWarning(marked);
    ui()->ShowError(QStringLiteral("导入失败#3第3行：证件号码不能为空。#3第8行：姓名不能为空。"));
    ui()->ShowInfo(
        QStringLiteral("/home/user/very/long/path/without/any/blank/in/it/that/must/be/broken/somewhere.xls ")
        + QStringLiteral("深圳市某某进出口贸易有限责任公司第一分公司").repeated(200));
    EXPECT_TRUE(user.Done());
}

TEST_F(MessagesTest, AgreementComesFirst)
{
    ModalDriver user{
        [](QWidget &box) {
            SavePicture(box, QStringLiteral("message-agree"));
            EXPECT_FALSE(Button(box, "btnLeft")->isEnabled());
            QTest::keyClick(box.focusWidget(), Qt::Key_Space);
            EXPECT_TRUE(Button(box, "btnLeft")->isEnabled());
            QTest::keyClick(box.focusWidget(), Qt::Key_Space);
            EXPECT_FALSE(Button(box, "btnLeft")->isEnabled());
            QTest::keyClick(box.focusWidget(), Qt::Key_Space);
            QTest::keyClick(box.focusWidget(), Qt::Key_Return);
        },
        [](QWidget &box) {
            EXPECT_FALSE(Button(box, "btn_Close")->isVisible());
            EXPECT_LT(box.width(), 600) << "a long agreement wraps";
            Answer(box, QStringLiteral("Esc"));
        },
    };
    EXPECT_TRUE(ui()->ConfirmAgree(QStringLiteral("请确认申报数据真实、完整。"), QStringLiteral("我已阅读并同意")));
    EXPECT_FALSE(ui()->InfoAgree(QStringLiteral("请确认申报数据真实、完整。"),
                                 QStringLiteral("我已阅读并同意服务协议及隐私政策的全部内容；").repeated(4)));
    EXPECT_TRUE(user.Done());
}

TEST_F(MessagesTest, TickingAsksFirst)
{
    for (const bool agrees : {false, true}) {
        bool checked = false;
        ModalDriver user{
            [](QWidget &box) {
                QTest::mouseClick(Button(box, "chk"), Qt::LeftButton, {}, QPoint(8, 8));
                Answer(box, QStringLiteral("btnRight"));
            },
            [&](QWidget &box) {
                EXPECT_EQ(Shown(box), QStringLiteral("以后将不再提醒，确定吗？"));
                Answer(box, agrees ? QStringLiteral("btnLeft") : QStringLiteral("btnRight"));
            },
        };
        EXPECT_EQ(ui()->ConfirmYesNoCheckConfirm(QStringLiteral("是否更新？"), checked, QStringLiteral("不再提醒"),
                                                 QStringLiteral("以后将不再提醒，确定吗？")),
                  2);
        EXPECT_EQ(checked, agrees);
        EXPECT_TRUE(user.Done());
    }
}

TEST_F(MessagesTest, OpensTheLinksOfAMessage)
{
    Browser browser;
    ModalDriver user{[](QWidget &box) {
        EXPECT_EQ(Shown(box), QStringLiteral("详见操作手册，或访问https://tax.example.cn/help?a=1&b=2。"));
        SavePicture(box, QStringLiteral("message-links"));
        auto *text = Find<QTextEdit>(box, "lblMsg");
        for (const char *word : {"操作手册", "tax.example", "详见"}) {
            QTextCursor cursor = text->document()->find(QString::fromUtf8(word));
            cursor.setPosition(cursor.selectionStart() + 1);
            QTest::mouseClick(text->viewport(), Qt::LeftButton, {}, text->cursorRect(cursor).center());
        }
        Press(box, Qt::Key_Return);
    }};
    ui()->ShowInfo(QStringLiteral(
        "url=详见操作手册，或访问https://tax.example.cn/help?a=1&b=2。hplSufix=操作手册=/opt/手册.pdf;没有=x"));
    EXPECT_EQ(browser.opened, QStringList(QStringLiteral("https://tax.example.cn/help?a=1&b=2")))
        << "a message may come from outside: it opens no file";
    EXPECT_TRUE(user.Done());
}

// Two editions are recoloured by a file; what it lacks or misspells keeps the colour of the design.
TEST_F(MessagesTest, WearsTheSkinOfItsEdition)
{
    const QTemporaryDir installation;
    const auto write = [&](const char *name, const QByteArray &content) {
        QFile file(installation.filePath(QString::fromLatin1(name)));
        ASSERT_TRUE(QFileInfo(file).dir().mkpath(QStringLiteral(".")) && file.open(QIODevice::WriteOnly));
        file.write(content);
    };
    write("data/installation.ini", "[Platform]\nAppCode=97\n");
    qputenv("TELQUIN_INSTALL", installation.path().toLocal8Bit());
    ModalDriver user{
        [](QWidget &box) {
            EXPECT_EQ(box.palette().color(QPalette::Window), QColor(Qt::white));
            Press(box, Qt::Key_Return);
        },
        [](QWidget &box) {
            SavePicture(box, QStringLiteral("message-skin"));
            EXPECT_EQ(box.palette().color(QPalette::Window), QColor(Qt::white));
            EXPECT_EQ(Find<QWidget>(box, "lblSysTitle")->palette().color(QPalette::WindowText), QColor(0, 0, 255));
            EXPECT_EQ(Button(box, "btnLeft")->palette().color(QPalette::Button), QColor(0x12, 0x80, 0x40));
            EXPECT_EQ(Button(box, "btnRight")->palette().color(QPalette::Button), QColor(Qt::white));
            EXPECT_EQ(Button(box, "btnRight")->palette().color(QPalette::ButtonText), QColor(0, 0x80, 0));
            EXPECT_NE(Button(box, "btnDetail")->palette().color(QPalette::ButtonText), QColor(0, 0x80, 0))
                << "of neither kind";
            Press(box, Qt::Key_Return);
        },
    };
    ui()->Confirm(QStringLiteral("没有皮肤文件"));
    write("modules/SysSkin.ini",
          "[SysSkin]\r\ngclFormTitleFontColor=$FF0000\r\ngclMButtonColor=4227090\r\n"
          "gclSysFontColor=black\r\ngclMButtonCancelHotTrackColor=\r\ngclMButtonFontColor=$8000\r\n");
    ui()->Confirm(QStringLiteral("确定删除吗？"), QStringLiteral("共3人"));
    EXPECT_TRUE(user.Done());
}

#include "MessagesTest.moc"
