#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"
#include "fixtures/TestSystem.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/UIService.h"
#include "platform/system/Paths.h"
#include "platform/system/ViewMessages.h"

#include <QLabel>
#include <QLineEdit>
#include <QMainWindow>
#include <QPlainTextEdit>

#include <gtest/gtest.h>

namespace {

class NoticesTest : public testing::Test {
protected:
    NoticesTest()
    {
        m_system.Program().Window().resize(900, 600);
        m_system.Program().Window().show();
    }

    QWidget &Window() { return m_system.Program().Window(); }
    QWidget *Corner() { return Find<QWidget>(Window(), "frmCornerPopup"); }
    QString Text(const char *label) { return Find<QLabel>(*Corner(), label)->text(); }
    QString Ignore() { return Find<QAbstractButton>(*Corner(), "lblIgio")->text(); }

    TestSystem m_system;
};

// Pictures tell their steps apart by their widths: 101, 102 and so on.
class Guides {
public:
    Guides()
    {
        for (int step = 1; step <= 4; ++step) {
            QImage picture(100 + step, 100, QImage::Format_RGB32);
            picture.fill(Qt::white);
            picture.save(Path(QStringLiteral("%1.png").arg(step)));
        }
    }

    QString Path(const QString &name) const { return m_folder.filePath(name); }

    QString Write(const QString &module, const QString &last = {}) const
    {
        QString steps;
        for (int step = 1; step <= 4; ++step)
            steps += QStringLiteral("<Step code='%1' ImagePath='%1.png' position='10,20' CloseRect='0,0,20,20' "
                                    "NextRect='20,0,40,20' LastRect='40,0,60,20' ClickRect='60,0,80,20' "
                                    "LinkFunCode='F%1' %2/>")
                         .arg(step)
                         .arg(step == 4 ? last : QString());
        QFile file(Path(QStringLiteral("guide.xml")));
        if (file.open(QIODevice::WriteOnly))
            file.write(QStringLiteral("<Guides><Moudles><!-- --><Moudle MoudleName='%1'>%2</Moudle></Moudles></Guides>")
                           .arg(module, steps)
                           .toUtf8());
        return file.fileName();
    }

private:
    QTemporaryDir m_folder;
};

int StepOf(QWidget &guide)
{
    for (const QLabel *label : guide.findChildren<QLabel *>()) {
        if (!label->pixmap().isNull())
            return label->width() - 100;
    }
    return 0;
}

} // namespace

TEST_F(NoticesTest, AGuideGoesWhereTheUserSays)
{
    const Guides guides;
    const auto click = [](QWidget &guide, int place) {
        QTest::mouseClick(&guide, Qt::LeftButton, {}, {10 + place, 30});
    };
    constexpr int close = 10, next = 30, back = 50, open = 70;
    struct Case {
        const char *module;
        std::vector<int> clicks; // 0 presses Enter, -1 Esc
        std::vector<int> steps; // what is shown before each of them
        const char *result;
    };
    const Case cases[] = {
        {"Plain", {next, 0, back, open}, {1, 2, 3, 2}, "F2"}, {"Plain", {next, next, next, next}, {1, 2, 3, 4}, ""},
        {"Plain", {back, next, close}, {1, 1, 2}, ""},        {"ZZGZXJ1", {next, -1}, {1, 2}, ",CheckEd"},
        {"GZHS", {next, next, close}, {1, 2, 4}, ""},         {"update", {-1, 0, open}, {1, 1, 1}, "F1"}, // has no keys
    };
    for (const Case &sample : cases) {
        std::vector<int> shown;
        ModalDriver user{[&](QWidget &guide) {
            for (const int place : sample.clicks) {
                shown.push_back(StepOf(guide));
                if (place > 0)
                    click(guide, place);
                else
                    QTest::keyClick(&guide, place ? Qt::Key_Escape : Qt::Key_Return);
            }
            EXPECT_FALSE(guide.isVisible());
        }};
        QString result;
        EXPECT_TRUE(
            GetUIService()->ShowGuideLayer(0, guides.Write(sample.module), sample.module, {0, 0, 900, 600}, result));
        EXPECT_TRUE(user.Done());
        EXPECT_EQ(shown, sample.steps) << sample.module;
        EXPECT_EQ(result, sample.result) << sample.module;
    }
}

// Half a guide would leave the user before a dark window.
TEST_F(NoticesTest, AGuideThatCannotBeReadIsNotShown)
{
    const Guides guides;
    ModalDriver nobody{};
    QString result;
    const std::pair<QString, const char *> cases[] = {
        {guides.Path(QStringLiteral("missing.xml")), "Plain"},
        {guides.Write(QStringLiteral("Plain")), "Other"},
        {guides.Write(QStringLiteral("Plain"), QStringLiteral("StopTime='soon'")), "Plain"},
        {guides.Write(QStringLiteral("Plain"), QStringLiteral("open")), "Plain"}, // no XML
    };
    for (const auto &[file, module] : cases)
        EXPECT_FALSE(GetUIService()->ShowGuideLayer(0, file, module, {0, 0, 900, 600}, result));
    EXPECT_TRUE(nobody.Done());
    ModalDriver user{Says(QStringLiteral("传入参数值为空"))};
    EXPECT_FALSE(GetUIService()->ShowGuideLayer(0, QStringLiteral(" "), {}, {}, result));
    EXPECT_TRUE(user.Done());
}

TEST_F(NoticesTest, ShowsANewUserAround)
{
    Window().show();
    ModalDriver user{[&](QWidget &guide) {
        Window().resize(1000, 700); // the user maximises it
        QCoreApplication::processEvents();
        EXPECT_EQ(guide.geometry(), Window().geometry());
        for (const char *picture : {"guide-home", "guide-persons", "guide-deductions", "guide-declare", "guide-payment"}) {
            SavePicture(guide, picture);
            QTest::mouseClick(&guide, Qt::LeftButton, {}, guide.rect().center() + QPoint(200, 160));
        }
    }};
    QString result;
    EXPECT_TRUE(
        GetUIService()->ShowGuideLayer(0, Paths::Data() + "/guide/guide.xml", "FirstSteps", {0, 0, 900, 600}, result));
    EXPECT_EQ(result, "300-02-01-00-00"); // the persons come first
}

TEST_F(NoticesTest, QueueInTheCornerAndLeaveTheFocusAlone)
{
    QLineEdit field(&Window());
    field.show();
    field.setFocus();
    const auto queue = [](const QString &title, int seconds, ViewId view = 0) {
        GetBaseFuncs()->ShowCornerPopup(view, 7, title, QStringLiteral("<b>内容</b>"), seconds);
    };
    const QString longTitle =
        QStringLiteral("关于全体扣缴义务人在申报期内及时办理扣缴申报并核对人员信息的温馨提示（第二次）");
    queue(longTitle, 0);
    queue(QStringLiteral("第二条"), 1);
    EXPECT_EQ(Text("lblTitle"), QStringLiteral("第二条"));
    EXPECT_EQ(Ignore(), QStringLiteral("忽略(1s)"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return Corner()->geometry().bottom() == 589; }));
    SavePicture(Window(), QStringLiteral("corner-popup"));
    EXPECT_TRUE(field.hasFocus());
    Window().resize(800, 500);
    QCoreApplication::processEvents();
    EXPECT_EQ(Corner()->geometry().bottomRight(), QPoint(789, 489));

    // It goes by itself, and the first one is back.
    EXPECT_TRUE(QTest::qWaitFor([&] { return Ignore() == QStringLiteral("忽略<<"); }));
    EXPECT_TRUE(Text("lblTitle").endsWith(QChar(0x2026)));
    ModalDriver user{[&](QWidget &message) {
        EXPECT_EQ(message.windowTitle(), longTitle);
        EXPECT_EQ(Find<QPlainTextEdit>(message, "moInfo")->toPlainText(), "<b>内容</b>");
        Click(message, "btnClose");
    }};
    Click(*Corner(), "lblView");
    EXPECT_TRUE(user.Done());
    EXPECT_FALSE(Corner()->isVisible());

    // Who queued a notice shows it.
    struct View : QObject {
        bool event(QEvent *event) override
        {
            const ViewMessage *message = ViewMessage::From(event);
            asked = message ? message->number : asked;
            return message || QObject::event(event);
        }
        qint64 asked = 0;
    } view;
    queue(QStringLiteral("第三条"), 0, RegisterView(&view));
    queue(QStringLiteral("第四条"), 0);
    Click(*Corner(), "lblIgio");
    Click(*Corner(), "lblView");
    EXPECT_EQ(view.asked, 7);
    EXPECT_FALSE(Corner()->isVisible());
}
