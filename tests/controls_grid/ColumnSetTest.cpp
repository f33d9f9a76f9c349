/*
 * Checks that a user's choice of columns, with their order, width, totals and sorting, is stored
 * under a key and comes back. The storage is reached in three ways: the manager directly (Load,
 * change the items, Save, Apply), the dialog that Choose opens, and a TVSTLayout on a grid. Each
 * test starts from PayColumns(), whose positions 0 to 4 are the row numbers first clicked in the
 * dialog.
 */
#include "controls/grid/ColumnSet.h"
#include "GridPanel.h"
#include "controls/grid/GridLayout.h"
#include "fixtures/ModalDriver.h"
#include "fixtures/TestSystem.h"
#include "frame/CommonObjects.h"
#include "frame/services/ColumnSetManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"

#include <QAbstractButton>
#include <QCheckBox>

#include <gmock/gmock.h>

namespace {

const QString Key = QStringLiteral("正常工资薪金");

struct Definition {
    const char *caption;
    const char *property;
    int type;
    bool fixed = false;
    bool must = false;
};

// Every column starts visible, exported and 100 wide, so another state seen later comes from a
// choice that was made.
Ref<IColumnInfos> Columns(std::initializer_list<Definition> definitions)
{
    Ref<IColumnInfos> columns = CreateColumnInfos();
    for (const Definition &definition : definitions) {
        Ref<IColumnInfo> column = CreateColumnInfo();
        column->SetCaption(QString::fromUtf8(definition.caption));
        column->SetPropName(QString::fromUtf8(definition.property));
        column->SetColumnType(definition.type);
        column->SetFix(definition.fixed);
        column->SetIsMust(definition.must);
        column->SetVisible(true);
        column->SetIsExport(true);
        column->SetWidth(100);
        columns->Add(column.Get());
    }
    return columns;
}

Ref<IColumnInfos> PayColumns()
{
    return Columns({{"工号", "GH", 0, true},
                    {"姓名", "XM", 0, false, true},
                    {"收入", "SRE", 3},
                    {"应纳税额", "YNSE", 3},
                    {"备注", "BZ", 0}});
}

std::vector<QString> Shown(IColumnInfos &columns)
{
    std::vector<QString> shown;
    for (int index = 0; index < columns.GetCount(); ++index) {
        if (columns.Items(index)->Visible())
            shown.push_back(columns.Items(index)->PropName());
    }
    return shown;
}

} // namespace

class ColumnSetTest : public testing::Test {
protected:
    static void Click(QWidget &dialog, const char *name)
    {
        QTest::mouseClick(dialog.findChild<QWidget *>(QString::fromLatin1(name)), Qt::LeftButton);
    }
    // A box of the list: 2 shows a column, 3 totals it.
    static void ClickCell(QWidget &dialog, int row, int column)
    {
        QTreeView *tree = dialog.findChild<TVSTGridViewer *>()->Main();
        // An item view takes its mouse events on the viewport, and visualRect() gives coordinates
        // of that viewport.
        QTest::mouseClick(tree->viewport(), Qt::LeftButton, {},
                          tree->visualRect(tree->model()->index(row, column)).center());
    }
    static void Escape(QWidget &box) { QTest::keyClick(&box, Qt::Key_Escape); }
    static void Enter(QWidget &box) { QTest::keyClick(&box, Qt::Key_Return); }
    // The temporary PayColumns() lives until the end of the full expression, thus until the dialog
    // has closed.
    bool Choose(IColumnInfos &columns) { return Tfrm_ColumnSet::Execute(&columns, Key, PayColumns().Get(), true); }

    TestSystem system;
    // Declared after system, as members are set up in that order and the manager is to be fetched
    // from a system that is ready.
    IColumnSetManager &manager = *GetColumnSetManager();
};

TEST_F(ColumnSetTest, KeepsWhatTheUserChose)
{
    const Ref<IColumnInfos> columns = PayColumns();
    const Ref<IColumnSetItems> items = manager.Load(Key, columns.Get());
    ASSERT_TRUE(items);
    ASSERT_EQ(items->GetCount(), 5);
    items->Find("BZ")->SetShown(false);
    items->Find("YNSE")->SetTotalState(0);
    items->Find("YNSE")->SetWidth(150);
    // YNSE at 2 now comes before XM at 4.
    items->Find("YNSE")->SetOrderNumber(2);
    items->Find("XM")->SetOrderNumber(4);
    items->Find("SRE")->SetSortDirection(sdDescending);
    ASSERT_EQ(manager.Save(Key, items.Get()), 0);

    // The next version of the program has a column more and one less.
    const Ref<IColumnInfos> later = Columns({{"工号", "GH", 0, true},
                                             {"姓名", "XM", 0},
                                             {"证件号码", "ZZHM", 0},
                                             {"应纳税额", "YNSE", 3},
                                             {"备注", "BZ", 0}});
    manager.Apply(Key, later.Get());
    // BZ was hidden and SRE is gone; ZZHM, of which nothing is stored, is shown behind the known
    // ones.
    EXPECT_THAT(Shown(*later), testing::ElementsAre("GH", "YNSE", "XM", "ZZHM"));
    EXPECT_EQ(later->Items(1)->Width(), 150);
    EXPECT_EQ(later->Items(1)->Tag(), "0");
    QString property;
    // The sort is read from the store, not from the columns, so it still names SRE, which later
    // lacks.
    EXPECT_EQ(manager.StoredSort(Key, property), sdDescending);
    EXPECT_EQ(property, "SRE");

    const Ref<IColumnInfos> others = PayColumns();
    manager.Apply("劳务报酬", others.Get());
    EXPECT_THAT(Shown(*others), testing::ElementsAre("GH", "XM", "SRE", "YNSE", "BZ"));
}

TEST_F(ColumnSetTest, DialogChangesTheColumns)
{
    const Ref<IColumnInfos> columns = PayColumns();
    // Three calls of Choose use up five steps: a dialog and the message after its saving, a dialog
    // confirmed with nothing changed and thus without a message, and again a dialog with its
    // message.
    ModalDriver user{
        [](QWidget &dialog) {
            ClickCell(dialog, 0, 2); // fixed: stays
            ClickCell(dialog, 1, 2); // has to be shown
            ClickCell(dialog, 4, 2);
            // Also makes row 3 the current one, which BtnUP then moves to 2 and to 1, where the
            // fixed row 0 stops it.
            ClickCell(dialog, 3, 3);
            Click(dialog, "BtnUP"); // above the income
            Click(dialog, "BtnUP");
            Click(dialog, "BtnUP"); // not above a fixed column
            SavePicture(dialog, "column-set", true);
            Click(dialog, "btnOk");
        },
        Enter,
        [](QWidget &dialog) { Click(dialog, "btnOk"); },
        [](QWidget &dialog) { // by the keyboard alone
            // End goes to the last row, the hidden BZ, Space ticks it again and Return confirms.
            // The focus is asked for anew before each key.
            for (const int key : {Qt::Key_End, Qt::Key_Space, Qt::Key_Return})
                QTest::keyClick(dialog.focusWidget(), Qt::Key(key));
        },
        Enter,
    };
    EXPECT_TRUE(Choose(*columns));
    EXPECT_THAT(Shown(*columns), testing::ElementsAre("GH", "YNSE", "XM", "SRE"));
    EXPECT_EQ(columns->Items(1)->Tag(), "0");
    EXPECT_FALSE(Choose(*columns)); // nothing was changed
    EXPECT_TRUE(Choose(*columns));
    EXPECT_EQ(Shown(*columns).size(), 5u);
    EXPECT_TRUE(user.Done());
}

TEST_F(ColumnSetTest, ShowsOrHidesAllAndStartsAnew)
{
    const Ref<IColumnInfos> columns = PayColumns();
    ModalDriver user{
        [](QWidget &dialog) {
            // All are shown, so one click hides them, except GH, which is fixed, and XM, which
            // must be shown.
            Click(dialog, "chkSFXS");
            Click(dialog, "btnOk");
        },
        Enter,
        [](QWidget &dialog) {
            // The question opens inside this click, so the next step runs before this one goes on
            // to Escape.
            Click(dialog, "btnReset");
            QTest::keyClick(&dialog, Qt::Key_Escape); // asks whether to save
        },
        Enter, // reset
        Enter, // save
        Enter, // saved
    };
    EXPECT_TRUE(Choose(*columns));
    EXPECT_THAT(Shown(*columns), testing::ElementsAre("GH", "XM"));
    EXPECT_TRUE(Choose(*columns));
    EXPECT_EQ(Shown(*columns).size(), 5u);
    EXPECT_TRUE(user.Done());
}

TEST_F(ColumnSetTest, AFailedSaveKeepsTheDialogOpen)
{
    const Ref<IColumnInfos> columns = PayColumns();
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // The trigger makes every insert into LBSZB fail, and with it the saving.
    ASSERT_TRUE(command->Execute("CREATE TRIGGER FULL BEFORE INSERT ON LBSZB BEGIN SELECT RAISE(ABORT, 'full'); END"));
    ModalDriver user{
        [](QWidget &dialog) {
            ClickCell(dialog, 4, 2);
            // Returns once the next step has closed the failure message, so the check below sees
            // the dialog after it.
            Click(dialog, "btnOk");
            EXPECT_TRUE(dialog.isVisible());
            QTest::keyClick(&dialog, Qt::Key_Escape);
        },
        Enter, // the failure
        Escape, // not to be saved then
    };
    EXPECT_FALSE(Choose(*columns));
    EXPECT_EQ(Shown(*columns).size(), 5u);
    EXPECT_TRUE(user.Done());
}

TEST_F(ColumnSetTest, LayoutKeepsWidthsAndSorting)
{
    GridPanel panel;
    const auto load = [&] {
        auto layout = std::make_unique<TVSTLayout>(panel.grid, Key);
        layout->Load(PayColumns().Get());
        return layout;
    };
    auto layout = load();
    panel.Fill(30);
    EXPECT_EQ(panel.grid->SummaryText(1), QStringLiteral("合计"));
    EXPECT_EQ(panel.grid->SummaryText(2), QStringLiteral("记录数：30"));
    panel.ClickHeader(3);
    panel.ClickHeader(3);
    EXPECT_GT(panel.Row(0)->income, panel.Row(29)->income);
    panel.grid->Main()->header()->resizeSection(3, 170);
    // The new layout is loaded before the assignment destroys the old one, so width and sorting
    // must have been stored by then; the destructor of the old layout would come too late.
    layout = load();
    panel.Fill(20);
    EXPECT_GT(panel.Row(0)->income, panel.Row(19)->income);
    EXPECT_EQ(panel.grid->Columns.GetItem(3)->Width, 170);
    QString property;
    EXPECT_EQ(layout->StoredSort(property), sdDescending);
    EXPECT_EQ(property, "SRE");
    SavePicture(panel, "grid-layout");
}
