/*
 * Drives the helpers that forms share with real widgets, keys and clicks. A call that opens a
 * message box blocks until it is closed, so a ModalDriver with one step for each expected box is
 * set up beforehand and takes the boxes in order; Done() is checked where their number is fixed. A
 * call that should stay silent gets no step.
 */
#include "controls/forms/ViewHelpers.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVControlMsgHint.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/FollowHelp.h"
#include "controls/forms/Handlers.h"
#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"
#include "fixtures/TestSystem.h"
#include "frame/ErrorInfo.h"
#include "platform/system/Paths.h"

#include <QHelpEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QTabWidget>
#include <QTextEdit>
#include <QTreeWidget>

#include <gtest/gtest.h>

class ViewHelpersTest : public testing::Test {
protected:
    TestSystem m_system;
};

TEST_F(ViewHelpersTest, ContentFollowsWhatTheUserCanChange)
{
    // Declared first and so destroyed last: the children on the stack are gone before a parent
    // could delete them.
    QWidget form;
    QTabWidget tabs(&form);
    QWidget front, behind;
    tabs.addTab(&front, QStringLiteral("基本信息"));
    tabs.addTab(&behind, QStringLiteral("其他"));
    TKRVEdit first(&front), second(&behind), hidden(&front);
    TKRVCheckBox check(&front);
    QPlainTextEdit memo(&behind);
    hidden.hide();
    first.setText(QStringLiteral("12"));
    // isVisible() is false for every child until the form is shown, and for the page behind even
    // then, so the content can't rest on it.
    const QString before = GetDialogContentText(&form);
    form.show();
    EXPECT_EQ(GetDialogContentText(&form), before) << "the same before it is shown";

    // The first change turns "12" and "" into "1" and "2". Joined without a mark between the
    // fields both would read "12", so the text must keep the fields apart.
    const std::pair<const char *, std::function<void()>> changes[] = {
        {"a character moves on to the next field",
         [&] {
             first.setText(QStringLiteral("1"));
             second.setText(QStringLiteral("2"));
         }},
        {"on a page behind", [&] { second.setText(QStringLiteral("x")); }},
        {"a tick", [&] { check.setChecked(true); }},
        {"a remark", [&] { memo.setPlainText(QStringLiteral("备注")); }},
    };
    for (const auto &[name, change] : changes) {
        first.setText(QStringLiteral("12"));
        second.clear();
        check.setChecked(false);
        memo.clear();
        // Shows that the reset worked; a leftover of the previous round could make the next
        // comparison pass by itself.
        ASSERT_EQ(GetDialogContentText(&form), before) << name;
        change();
        EXPECT_NE(GetDialogContentText(&form), before) << name;
    }
    first.setText(QStringLiteral("12"));
    hidden.setText(QStringLiteral("x"));
    memo.clear();
    EXPECT_EQ(GetDialogContentText(&form), before) << "a field that the form hides";
}

// Five calls but three steps: an error object with nothing set and a result file without a name
// must stay silent, or their box would meet the first step, whose text does not match.
TEST_F(ViewHelpersTest, ShowsHowAnOperationEnded)
{
    const Ref<IErrorInfo> error = CreateErrorInfo();
    QTemporaryFile report(Paths::Temporary() + QStringLiteral("/XXXXXX"));
    QTemporaryFile stranger;
    ASSERT_TRUE(report.open() && stranger.open());
    report.write("第3行：姓名不能为空。\n");
    // Writes the text out for the list to read. QTemporaryFile keeps a closed file until the
    // object is destroyed, so its absence later is the work of ShowErrorInfoResult.
    report.close();
    ModalDriver user{
        [](QWidget &box) {
            EXPECT_EQ(Find<QTextEdit>(box, "lblMsg")->toPlainText(), QStringLiteral("发送成功。"));
            Press(box, Qt::Key_Return);
        },
        [](QWidget &list) {
            EXPECT_EQ(Find<QPlainTextEdit>(list, "memResult")->toPlainText(),
                      QStringLiteral("第3行：姓名不能为空。\n"));
            Click(list, "btn1");
        },
        [&](QWidget &box) {
            EXPECT_EQ(Find<QTextEdit>(box, "lblMsg")->toPlainText(), stranger.fileName());
            Press(box, Qt::Key_Return);
        },
    };
    ShowErrorInfoResult(QStringLiteral("提示"), error.Get(), QStringLiteral("关闭"));
    error->SetError(ecResultFile, {});
    ShowErrorInfoResult(QStringLiteral("提示"), error.Get(), QStringLiteral("关闭"));
    error->SetError(ecMessage, QStringLiteral("发送成功。"));
    ShowErrorInfoResult(QStringLiteral("提示"), error.Get(), QStringLiteral("关闭"));
    error->SetError(ecResultFile, report.fileName());
    ShowErrorInfoResult(QStringLiteral("提示"), error.Get(), QStringLiteral("关闭"));
    EXPECT_FALSE(QFile::exists(report.fileName()));
    error->SetError(ecResultFile, stranger.fileName());
    ShowErrorInfoResult(QStringLiteral("提示"), error.Get(), QStringLiteral("关闭"));
    EXPECT_TRUE(QFile::exists(stranger.fileName())) << "not a report of this program";
    EXPECT_TRUE(user.Done());
}

// Handle shows the text of an Error as it is, while that of another exception, here "map::at",
// gives way to a general sentence. The third handler throws nothing and has no step.
TEST_F(ViewHelpersTest, AHandlerThatRaisesTellsTheUser)
{
    ModalDriver user{Says("操作没有完成：文件【a.xls】无法写入。"), Says("操作没有完成，请重试。")};
    Handle("Test.btnSaveClick", [] { throw Error(QStringLiteral("文件【a.xls】无法写入。")); });
    Handle("Test.btnSaveClick", [] { throw std::runtime_error("map::at"); });
    Handle("Test.btnSaveClick", [] {});
    EXPECT_TRUE(user.Done());
}

// In a dialog, whose default button waits for Enter as well.
TEST_F(ViewHelpersTest, EnterSearchesAndLeadsToWhatIsRefused)
{
    Tfrm_CustomedDlg dialog;
    auto *const layout = new QVBoxLayout(dialog.Body());
    auto *const name = new TKRVEdit, *const number = new TKRVEdit;
    auto *const search = new TKRVSpeedButton("查询");
    for (QWidget *part : std::initializer_list<QWidget *>{name, number, search})
        layout->addWidget(part);
    int searches = 0;
    // The first search finds the number empty and refuses it with a hint, so the focus has to move
    // there; the second, with "1", clears the hint.
    QObject::connect(search, &QAbstractButton::clicked, [&] {
        ++searches;
        number->SetCustomedHintText(number->text().isEmpty() ? "请填写证件号码。" : "");
    });
    SearchOnEnter(dialog.Body(), search);
    // If Enter reached this button as well, the dialog would close and the last check would fail.
    QObject::connect(dialog.AddButton("btnOk", "确定"), &QAbstractButton::clicked, &dialog, &QDialog::accept);
    dialog.show();
    dialog.activateWindow();
    name->setFocus();
    QTest::keyClick(name, Qt::Key_Return);
    QApplication::processEvents();
    EXPECT_EQ(dialog.focusWidget(), number);
    number->setText("1");
    QTest::keyClick(number, Qt::Key_Return);
    QApplication::processEvents();
    EXPECT_EQ(searches, 2);
    EXPECT_TRUE(dialog.isVisible());
}

// An entry without a Type counts as an error, and a hint is left out of the text. Empty or broken
// input also yields -1, yet without a box, so a caller can't assume that the user was told.
TEST_F(ViewHelpersTest, TellsEditErrorsFromHints)
{
    const struct {
        const char *json;
        int result;
        const char *shown;
    } cases[] = {
        {"", -1, nullptr},
        {"[]", 0, nullptr},
        {R"([{"Type":"Hint","ErrorMsg":"请核对"}])", 0, nullptr},
        {R"([{"Type":"Error","ErrorMsg":"收入不能为空"},{"Type":"Hint","ErrorMsg":"请核对"},{"ErrorMsg":"税率有误"}])",
         -1, "【工资】编辑错误:收入不能为空\n【工资】编辑错误:税率有误"},
        {"{broken", -1, nullptr},
    };
    for (const auto &test : cases) {
        // Stays null when no box appears, which equals what fromUtf8 makes of a null pointer.
        QString shown;
        ModalDriver user{[&](QWidget &box) {
            shown = Find<QTextEdit>(box, "lblMsg")->toPlainText();
            Press(box, Qt::Key_Return);
        }};
        EXPECT_EQ(ShowJSONResultMessage(QStringLiteral("工资"), QString::fromUtf8(test.json)), test.result)
            << test.json;
        EXPECT_EQ(shown, QString::fromUtf8(test.shown)) << test.json;
    }
}

// The result tells whether a row remains beyond the one reached, not whether the focus moved: with
// rows 0 to 2, the call made on row 1 goes to row 2 and returns false. A loop that stops on false
// would leave out the last row.
TEST_F(ViewHelpersTest, WalksThroughTheRows)
{
    QTreeWidget tree;
    EXPECT_FALSE(VSTHasFirstNode(&tree));
    EXPECT_FALSE(VSTGotoNextNode(&tree));
    for (int i = 0; i < 3; ++i)
        new QTreeWidgetItem(&tree, {QString::number(i)});
    tree.setCurrentItem(nullptr);
    EXPECT_TRUE(VSTGotoNextNode(&tree)); // without a focus it begins at the first row
    EXPECT_EQ(tree.currentIndex().row(), 0);
    EXPECT_TRUE(VSTGotoNextNode(&tree));
    EXPECT_FALSE(VSTGotoNextNode(&tree)); // there, and nothing behind it
    EXPECT_EQ(tree.currentIndex().row(), 2);
    EXPECT_FALSE(VSTGotoNextNode(&tree));
    EXPECT_EQ(tree.currentIndex().row(), 2);
    EXPECT_TRUE(VSTGotoPrevNode(&tree));
    EXPECT_EQ(tree.selectionModel()->selectedRows().size(), 1);
}

TEST_F(ViewHelpersTest, ExplainsAFieldByItsLabel)
{
    // Chinese characters give the first letter of their reading, full-width brackets vanish and
    // ASCII stays as it is: 收入（元）1a| becomes SRY1a|.
    for (const auto &[caption, key] : {std::pair("备注", "BZ"), std::pair("证件号码", "ZJHM"),
                                       std::pair("收入（元）1a|", "SRY1a|"), std::pair("行", "X")})
        EXPECT_EQ(HelpKeyOfCaption(QString::fromUtf8(caption)), QString::fromUtf8(key)) << caption;

    QWidget form;
    form.resize(420, 160);
    QLabel byCaption(QStringLiteral("<b>*</b> 证件号码："), &form), unknown(QStringLiteral("无此说明"), &form);
    byCaption.move(24, 24);
    unknown.move(24, 60);
    TFollowHintMgr help;
    help.BindForm(QStringLiteral("NSGLRY"), &form);
    form.show();
    EXPECT_EQ(byCaption.cursor().shape(), Qt::WhatsThisCursor);
    EXPECT_EQ(unknown.cursor().shape(), Qt::WhatsThisCursor);
    QHelpEvent rest(QEvent::ToolTip, QPoint(3, 3), byCaption.mapToGlobal(QPoint(3, 3)));
    QApplication::sendEvent(&byCaption, &rest);
    auto *balloon = form.findChild<TControlMsgHint *>();
    ASSERT_TRUE(balloon && balloon->isVisible());
    SavePicture(*balloon, QStringLiteral("follow-help"), true);
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(&byCaption, &leave);
    EXPECT_FALSE(balloon->isVisible());
}
