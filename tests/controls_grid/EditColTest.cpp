/*
 * Checks the dialog of ShowEditCol, in which a column, an operation and a value are chosen for a
 * grid, and the answer that it fills in. The fixture puts further columns behind those of
 * GridPanel, and Choose() works the dialog as a user would. The call returns true once btnOk is
 * accepted and false after Escape.
 */
#include "controls/grid/EditCol.h"
#include "GridPanel.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "fixtures/ModalDriver.h"
#include "fixtures/TestSystem.h"

#include <QAbstractButton>

#include <gmock/gmock.h>

class EditColTest : public testing::Test {
protected:
    // The four columns get the numbers 9 to 12, by which the tests choose them; the caption would
    // not do, because 收入 now stands for two columns. BuildColumns() comes before the rows are
    // filled in.
    EditColTest()
    {
        panel.grid->Columns.Add({.Caption = "收入", .PropName = "BQSR", .DisplayType = dtAmount}); // the caption again
        panel.grid->Columns.Add({.Caption = "入职日期", .PropName = "RZRQ", .DisplayType = dtNumber});
        panel.grid->Columns.Add({.Caption = "减除费用", .PropName = "BQQTKC.JCFY", .DisplayType = dtAmount});
        panel.grid->Columns.Add({.Caption = "协定税率", .PropName = "XDSL", .DisplayType = dtAmount});
        panel.grid->BuildColumns();
        panel.Fill(4);
    }

    // The name and the Widget type must fit a child of the dialog, since the result is
    // dereferenced at once.
    template <class Widget>
    static Widget &Find(QWidget &dialog, const char *name)
    {
        return *dialog.findChild<Widget *>(QString::fromLatin1(name));
    }
    static void Choose(QWidget &dialog, int column, int operation, const QString &value)
    {
        auto &columns = Find<TKRVComboBox>(dialog, "CBoxCol");
        // The entries carry the column number as their data; their position in the list can
        // differ, as not every column is offered.
        columns.setCurrentIndex(columns.findData(column));
        Find<TKRVComboBox>(dialog, "BtnOperater").setCurrentIndex(operation);
        auto &edit = Find<TKRVEdit>(dialog, "EditValue");
        edit.setFocus();
        edit.selectAll();
        QTest::keyClicks(&edit, value);
        QTest::mouseClick(&Find<QWidget>(dialog, "btnOk"), Qt::LeftButton);
    }

    TestSystem system;
    GridPanel panel;
    TEditColRec answer;
};

TEST_F(EditColTest, AnswersTheChosenColumn)
{
    panel.Click(0, 4);
    panel.Click(1, 4, Qt::ControlModifier);
    ModalDriver user{
        [](QWidget &dialog) {
            EXPECT_EQ(Find<TKRVComboBox>(dialog, "CBoxCol").currentText(),
                      QStringLiteral("收入")); // where the focus was
            EXPECT_EQ(Find<TKRVComboBox>(dialog, "CBoxCol").findText("减除费用"), -1);
            SavePicture(dialog, "edit-column", true);
            // Minus and letter are refused and the third decimal is cut: "-12a.505" ends as 12.50,
            // not rounded to 12.51.
            Choose(dialog, 9, 1, "-12a.505"); // the second column of that caption
        },
        [](QWidget &dialog) { QTest::keyClick(&dialog, Qt::Key_Escape); },
    };
    ASSERT_TRUE(ShowEditCol(panel.grid, {}, answer));
    EXPECT_EQ(answer.Column, 9);
    EXPECT_EQ(answer.Value, "12.50");
    EXPECT_EQ(GetOperatorText(answer.Operator), QStringLiteral("＋"));
    EXPECT_EQ(answer.Scope, TEditColRec::scSelected);
    EXPECT_FALSE(ShowEditCol(panel.grid, {}, answer));
    EXPECT_TRUE(user.Done());
}

TEST_F(EditColTest, RefusesWhatCannotBeApplied)
{
    QStringList messages;
    const auto note = [&](QWidget &box) {
        messages += box.findChild<QWidget *>("lblMsg")->property("plainText").toString();
        QTest::keyClick(&box, Qt::Key_Return);
    };
    ModalDriver user{
        [](QWidget &dialog) {
            // This step goes on through all four attempts: each refusal opens its message inside
            // the click on btnOk, a note step closes it, and the dialog stays open for the next.
            Choose(dialog, -1, 0, {});
            EXPECT_FALSE(Find<TKRVEdit>(dialog, "EditValue").isEnabled()) << "a column chosen later empties it";
            // Month 13 and day 45 make no date; the last attempt gives a real one, which is
            // answered as typed, without separators.
            Choose(dialog, 10, 0, "20241345");
            // At index 4 stands the division, for which zero is refused.
            Choose(dialog, 4, 4, "0");
            Choose(dialog, 10, 0, "20240131");
        },
        note,
        note,
        note,
    };
    EXPECT_TRUE(ShowEditCol(panel.grid, {}, answer));
    EXPECT_THAT(messages,
                testing::ElementsAre(QStringLiteral("请选择需要编辑的列！"),
                                     QStringLiteral("您输入的日期不符合要求，请重新输入！"),
                                     QStringLiteral("除数不能为零，请重新输入！")));
    EXPECT_EQ(answer.Value, "20240131");
}

TEST_F(EditColTest, OffersOnlyWhatCanBeEntered)
{
    panel.grid->Columns.Add({.Caption = "累计子女教育", .PropName = "LJZXFJKC.ZNJYZC", .DisplayType = dtAmount});
    panel.grid->BuildColumns();
    TEditColOptions options;
    // Leaves out column 9 but not 4, though both have the caption 收入: the property decides.
    options.IsEntered = [](const QString &property) { return property != "BQSR"; };
    for (const bool isBelowDeclared : {false, true}) {
        options.HideCumulative = isBelowDeclared;
        ModalDriver user{[&](QWidget &dialog) {
            const auto &columns = Find<TKRVComboBox>(dialog, "CBoxCol");
            EXPECT_EQ(columns.findData(9), -1) << "worked out";
            EXPECT_GE(columns.findData(4), 0);
            EXPECT_EQ(columns.findText("累计子女教育") < 0, isBelowDeclared);
            QTest::keyClick(&dialog, Qt::Key_Escape);
        }};
        EXPECT_FALSE(ShowEditCol(panel.grid, {}, answer, options));
        EXPECT_TRUE(user.Done());
    }
}

TEST_F(EditColTest, OffersTheValuesOfASpecialColumn)
{
    TEditColOptions options;
    // Gives the same list whichever column asks. The texts are shown and the values answered by
    // the same index: 1 shows "10" and yields "0.1".
    options.OnGetValues = [](const QString &, QStringList &texts, int &index, QStringList &values) {
        texts = {"5", "10"};
        values = {"0.05", "0.1"};
        index = 1;
    };
    ModalDriver user{[](QWidget &dialog) {
        auto &columns = Find<TKRVComboBox>(dialog, "CBoxCol");
        columns.setCurrentIndex(columns.findData(12));
        SavePicture(dialog, "edit-column-list", true);
        QTest::mouseClick(&Find<QWidget>(dialog, "btnOk"), Qt::LeftButton);
    }};
    ASSERT_TRUE(ShowEditCol(panel.grid, {}, answer, options));
    EXPECT_EQ(answer.Value, "0.1");
}
