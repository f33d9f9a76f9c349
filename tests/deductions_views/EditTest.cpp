/*
 * Drives the real deduction editor as a user would and then looks at the database.
 * ShowZXFJKCEditView blocks while its window is open, so a ModalDriver with the user's steps has
 * to exist before the call. Inside those steps, further drivers answer the messages that a click
 * brings up and must likewise be created before the click; Done tells that the expected messages
 * came. The editor returns true when something was saved while it was open, even if later changes
 * were dropped. Sums and Item read the stored result independently of the window.
 */
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/grid/GridViewer.h"
#include "deductions/common/Codes.h"
#include "deductions/views/DeductionEdit.h"
#include "deductions_manager/DeductionsTest.h"
#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QTreeView>

namespace {

// Gives the tests access to the lists in the editor by what a user sees, button and column
// caption, so they don't depend on column numbers. Dates that must lie in the deduction year are
// built from m_year.
class EditTest : public DeductionsTest {
protected:
    EditTest() : m_year(GlobalSystemBusinessInfo()->SDNF()) { }

    // The list of the tab that is open, by the button that adds to it.
    static TVSTGridViewer &Grid(QWidget &editor, const char *add = "btnAdd")
    {
        // Several tabs have a button of this name, and only that of the open tab is visible. A tab
        // must therefore be opened by its own button before its list is asked for.
        for (auto *button : editor.findChildren<QAbstractButton *>(QLatin1String(add))) {
            if (button->isVisible())
                return *button->parentWidget()->findChild<TVSTGridViewer *>();
        }
        // A reference can't be null, so a closed tab or a wrong name ends the test here.
        throw std::runtime_error("no such list");
    }
    static void Add(QWidget &editor, const char *add = "btnAdd")
    {
        TVSTGridViewer &grid = Grid(editor, add);
        grid.parentWidget()->parentWidget()->findChild<QAbstractButton *>(QLatin1String(add))->click();
        // Ends the editing that a new row may begin, so that Put and IsOpen start from a closed
        // cell.
        grid.EndEdit();
    }
    static TVSTCell Cell(TVSTGridViewer &grid, const char *column, int row = 0)
    {
        const QString caption = QString::fromUtf8(column);
        // Required columns carry an asterisk: "就读学校名称" is found as "*就读学校名称". The missing one of
        // the two lookups gives a negative index, so the larger is the column.
        const int place = std::max(grid.Columns.IndexOfCaption(caption), grid.Columns.IndexOfCaption(u'*' + caption));
        EXPECT_GE(place, 0) << column;
        return {grid.Row(row), place, 0, nullptr, grid.Main()->model()->index(row, place)};
    }
    // As if it were entered there; codes by their names.
    static void Put(TVSTGridViewer &grid, const char *column, const QString &text, CodeList list = CodeList::None)
    {
        // Lists with codes store the code while Text shows the name. A failed ASSERT leaves only
        // this helper; the calling test goes on.
        ASSERT_TRUE(grid.StoreText(Cell(grid, column), list == CodeList::None ? text : Codes::CodeOf(list, text)));
    }
    static QString Text(TVSTGridViewer &grid, const char *column, int row = 0)
    {
        return grid.CellText(Cell(grid, column, row));
    }
    static bool IsOpen(TVSTGridViewer &grid, const char *column)
    {
        const bool isOpen = grid.EditCell(Cell(grid, column));
        // Escape closes the cell again, or the next step would meet an open editor. The key goes
        // to whatever has the focus in the window, and to the list itself if nothing has.
        QTest::keyClick(grid.window()->focusWidget() ? grid.window()->focusWidget() : &grid, Qt::Key_Escape);
        return isOpen;
    }
    // Fills the first row with a child that can be saved. Nationality and birth date are left out
    // because the resident card supplies both; the number gives 2014-03-01, well before the
    // schooling that starts on 2020-09-01.
    void FillChild(TVSTGridViewer &grid, const QString &name)
    {
        Put(grid, "子女姓名", name);
        Put(grid, "关系", "子", CodeList::Child);
        Put(grid, "证件类型", "居民身份证", CodeList::PersonPaper);
        Put(grid, "证件号码", WithCheckCharacter("110105201403017000"));
        Put(grid, "当前受教育阶段", "义务教育", CodeList::Stage);
        Put(grid, "受教育日期起", "2020-09-01");
        Put(grid, "就读国家(地区)", "中国", CodeList::Country);
        Put(grid, "就读学校名称", "川沙小学");
        Put(grid, "本人扣除比例(%)", "100");
    }
    Ref<IKRV_ZXFJKC_ZRRXXItem> Item(INsrItem *person) const
    {
        // Loaded anew on each call, so a test that calls it after the editor has closed sees what
        // was stored and not what the window held.
        Ref<IKRV_ZXFJKC_ZRRXXItem> item = GetZXFJKCZrrXXManager()->NewItem();
        EXPECT_EQ(GetZXFJKCZrrXXManager()->LoadPerson(m_year, person, item.Get()), 0);
        return item;
    }

    const QString m_year;
};

TEST_F(EditTest, EntersSomebodyAndGoesOnAfterTheSave)
{
    INsrItem *const person = Employee();
    ModalDriver user{
        [&](QWidget &editor) {
            {
                // No person is chosen yet, so the tab refuses. The braces end the driver before
                // the next message needs another one.
                ModalDriver answer{Says("纳税人信息不完整，不能增加明细")};
                Click(editor, "btnZNJY");
                EXPECT_TRUE(answer.Done());
            }
            ASSERT_TRUE(Find<TIntelligentSearch>(editor, "edtXM")->Pick(person->XM()));
            EXPECT_EQ(Find<TIntelligentSearch>(editor, "edtZZHM")->text(), person->ZZHM());
            {
                // Choosing yes on the elders' tab without adding a row doesn't count as something
                // to save.
                ModalDriver answer{Says("没有需要保存的专项附加扣除信息")};
                Click(editor, "btnSYLR");
                Click(editor, "RBtnYes");
                Click(editor, "btnSave");
                EXPECT_TRUE(answer.Done());
            }
            Click(editor, "btnZNJY");
            Add(editor);
            FillChild(Grid(editor), "小林");
            SavePicture(editor, "deductions-children");
            {
                ModalDriver answer{Says("保存成功！")};
                Click(editor, "btnSave");
                EXPECT_TRUE(answer.Done());
            }
            // Read while the editor is still open, so the save itself has written it: 12 months of
            // 2000.
            EXPECT_EQ(Sums(person, m_year + "12"), "ZNJY 24000.00");
            {
                ModalDriver answer{Says("未修改，无需保存。")};
                Click(editor, "btnSave");
                EXPECT_TRUE(answer.Done());
            }
            // What comes after the save is asked about, and updates.
            Put(Grid(editor), "本人扣除比例(%)", "50");
            // Closing with unsaved changes asks first, and the save it leads to reports its
            // success; the driver answers both in this order. The one row is changed in place:
            // half of 24000.00 is the 12000.00 expected below.
            ModalDriver answer{Presses("保存"), Says("保存成功！")};
            editor.close();
            EXPECT_TRUE(answer.Done());
        },
    };
    EXPECT_TRUE(ShowZXFJKCEditView(nullptr, m_year));
    EXPECT_EQ(Sums(person, m_year + "12"), "ZNJY 12000.00");
}

TEST_F(EditTest, LeadsToTheCellThatIsMissing)
{
    INsrItem *const person = Employee();
    ModalDriver user{
        [&](QWidget &editor) {
            ASSERT_TRUE(Find<TIntelligentSearch>(editor, "edtXM")->Pick(person->XM()));
            Click(editor, "btnZNJY");
            Add(editor);
            TVSTGridViewer &grid = Grid(editor);
            FillChild(grid, "小林");
            // The asterisk tells what must be filled in: the school's name has one, the end of the
            // education has none.
            EXPECT_GE(grid.Columns.IndexOfCaption("*就读学校名称"), 0);
            EXPECT_GE(grid.Columns.IndexOfCaption("教育终止日期"), 0);
            for (const char *column : {"就读国家(地区)", "受教育日期起"})
                Put(grid, column, {});
            // The country is emptied first, yet the message names the date first, so the order
            // isn't that of the entries. The second answer is for the question on closing, as the
            // refused save leaves the changes pending.
            ModalDriver answer{Says("【受教育时间起】、【就读国家(地区)】未填写，请检查"), Presses("不保存")};
            Click(editor, "btnSave");
            // The focus goes to the first cell the message names, which is called 受教育时间起 there and
            // 受教育日期起 in the caption.
            EXPECT_EQ(grid.GetFocusedCell().Column, Cell(grid, "受教育日期起").Column);
            EXPECT_TRUE(grid.findChild<TKRVDateEdit *>()) << "the cell is open";
            EXPECT_EQ(Find<QAbstractButton>(editor, "btnCancel")->text(), "取消");
            editor.close();
            EXPECT_TRUE(answer.Done());
        },
    };
    EXPECT_FALSE(ShowZXFJKCEditView(nullptr, m_year));
}

TEST_F(EditTest, TellsNamesakesApart)
{
    INsrItem *const first = Employee(), *const second = Employee();
    // Namesakes are made by saving a copy of the second person under the first one's name, as an
    // update so that the number stays.
    const Ref<INsrItem> renamed = Manager()->NewNsrItem();
    renamed->AssignFrom(second);
    renamed->SetXM(first->XM());
    ASSERT_EQ(Save({renamed}, "SAVETYPE=UPDATE;"), 0) << Message().toStdString();
    ModalDriver user{
        [&](QWidget &editor) {
            auto *const name = Find<TIntelligentSearch>(editor, "edtXM");
            // The name alone fits two persons and must not pick either of them. With the number in
            // brackets it is unique.
            EXPECT_FALSE(name->Pick(first->XM()));
            for (const INsrItem *person : {first, second}) {
                EXPECT_TRUE(name->Pick(QStringLiteral("%1[%2]").arg(person->XM(), person->ZZHM())));
                EXPECT_EQ(Find<TIntelligentSearch>(editor, "edtZZHM")->text(), person->ZZHM());
            }
            editor.close();
        },
    };
    EXPECT_FALSE(ShowZXFJKCEditView(nullptr, m_year));
}

TEST_F(EditTest, AsksBeforeAnotherPersonTakesThePlaceOfWhatIsUnsaved)
{
    INsrItem *const first = Employee(), *const second = Employee();
    ModalDriver user{
        [&](QWidget &editor) {
            auto *const name = Find<TIntelligentSearch>(editor, "edtXM");
            // Pick succeeds even when the question is cancelled, so what it returns says nothing
            // about who is shown. The checks after it look at the name field instead.
            const auto choose = [&](INsrItem *person, const char *answer) {
                ModalDriver asked{Presses(answer)};
                ASSERT_TRUE(name->Pick(person->XM()));
                EXPECT_TRUE(asked.Done());
            };
            ASSERT_TRUE(name->Pick(first->XM()));
            Click(editor, "btnZNJY");
            Add(editor);
            FillChild(Grid(editor), "小林");
            choose(second, "取消");
            EXPECT_EQ(name->text(), first->XM());
            EXPECT_EQ(Text(Grid(editor), "子女姓名"), "小林");
            {
                ModalDriver asked{Presses("保存"), Says("保存成功！")};
                ASSERT_TRUE(name->Pick(second->XM()));
                EXPECT_TRUE(asked.Done());
            }
            EXPECT_EQ(name->text(), second->XM());
            Click(editor, "btnZNJY");
            // The rows of the first person must not pass over to the second.
            EXPECT_EQ(Grid(editor).RowCount(), 0);
            Add(editor);
            // The row just added, though still empty, is enough to be asked about.
            choose(first, "不保存");
            EXPECT_EQ(name->text(), first->XM());
            editor.close();
        },
    };
    // The save made for the first person counts, although the last change was discarded.
    EXPECT_TRUE(ShowZXFJKCEditView(nullptr, m_year));
    EXPECT_EQ(Sums(first, m_year + "12"), "ZNJY 24000.00");
    EXPECT_EQ(Sums(second, m_year + "12"), "-");
}

TEST_F(EditTest, RowsFollowWhatIsEntered)
{
    INsrItem *const person = Employee();
    // With a JLID the row counts as reported, so deleting it further down only marks it and it can
    // come back.
    ASSERT_EQ(Collect(person, m_year, {"ZNJY JLID=J1 ZNXM=小赵"}), QString());
    ModalDriver user{
        [&](QWidget &editor) {
            Click(editor, "btnZNJY");
            TVSTGridViewer &children = Grid(editor);
            // A resident card settles nationality and birth date, so both are filled in and
            // locked. The birth date comes from the number: 20150301 becomes 2015-03-01.
            Put(children, "证件类型", "居民身份证", CodeList::PersonPaper);
            EXPECT_EQ(Text(children, "国籍(地区)"), "中国");
            EXPECT_FALSE(IsOpen(children, "国籍(地区)"));
            Put(children, "证件号码", WithCheckCharacter("110105201503017000"));
            EXPECT_EQ(Text(children, "出生日期"), "2015-03-01");
            EXPECT_FALSE(IsOpen(children, "出生日期"));
            {
                ModalDriver answer{Says("【证件号码】不正确")};
                // The same number without its proper check character is refused, and the cell
                // keeps the good one.
                Put(children, "证件号码", "110105201503017000");
                EXPECT_TRUE(answer.Done());
            }
            EXPECT_EQ(Text(children, "证件号码"), WithCheckCharacter("110105201503017000"));
            Put(children, "证件类型", "台湾居民来往大陆通行证", CodeList::PersonPaper);
            EXPECT_EQ(Text(children, "国籍(地区)"), "中国台湾");
            EXPECT_FALSE(IsOpen(children, "备注"));
            // This paper says nothing about the nationality, so the one derived from the former
            // paper is cleared, and the remark opens for entry.
            Put(children, "证件类型", "其他个人证件", CodeList::PersonPaper);
            EXPECT_EQ(Text(children, "国籍(地区)"), QString());
            EXPECT_TRUE(IsOpen(children, "备注"));
            Put(children, "受教育日期起", m_year + "-03-01");
            EXPECT_EQ(Text(children, "扣除有效期起"), m_year + "-03");
            // An emptied percentage goes back to the prompt to choose, while an emptied name is
            // ignored and the old one stays.
            Put(children, "本人扣除比例(%)", QString());
            EXPECT_EQ(Text(children, "本人扣除比例(%)"), "－请选择－");
            Put(children, "子女姓名", QString());
            EXPECT_EQ(Text(children, "子女姓名"), "小赵") << "a name can't be emptied";

            // Deleted and changed again, it comes back.
            {
                ModalDriver answer{Says("删除后需要重新报送方能真正删除")};
                // The delete button works on the selected row, so the selection has to come first.
                children.Select(children.Row(0));
                Click(editor, "btnDelete");
                EXPECT_EQ(Text(children, "状态"), "待报送(删除)");
            }
            {
                ModalDriver answer{Says("将自动撤销该记录的删除操作")};
                Put(children, "就读学校名称", "北蔡小学");
                EXPECT_TRUE(answer.Done());
            }
            EXPECT_EQ(Text(children, "状态"), "待报送");

            Click(editor, "btnSYLR");
            EXPECT_FALSE(Find<QWidget>(editor, "btnDelete1")->isHidden());
            // Yes fills in the full 3000.00 a month and locks cbxFTFS. No must take the amount
            // away again, as it would be wrong for shared care.
            Click(editor, "RBtnYes");
            EXPECT_EQ(Find<TKRVEdit>(editor, "edtBNDYKCJE")->text(), "3000.00");
            EXPECT_FALSE(Find<QWidget>(editor, "cbxFTFS")->isEnabled());
            for (auto *button : editor.findChildren<QAbstractButton *>("RBtnNo")) {
                if (button->isVisible()) // the spouse's tab has one too
                    button->click();
            }
            EXPECT_EQ(Find<TKRVEdit>(editor, "edtBNDYKCJE")->text(), QString());
            Add(editor);
            TVSTGridViewer &elders = Grid(editor);
            Put(elders, "身份证件类型", "居民身份证", CodeList::PersonPaper);
            // The number is put together from 6 digits, the year and 8 more. With 2025 the elder
            // is born on 1965-05-20 and turns 60 in May, so the deduction runs from 2025-05 to
            // 2025-12.
            Put(elders, "身份证件号码",
                WithCheckCharacter(QString::number(110105LL) + QString::number(m_year.toInt() - 60) + "05207000"));
            EXPECT_EQ(Text(elders, "关系"), "父母");
            EXPECT_EQ(Text(elders, "扣除有效期起"), m_year + "-05");
            EXPECT_EQ(Text(elders, "扣除有效期止"), m_year + "-12");

            Click(editor, "btnJXJY");
            // This tab's list is found by a button name of its own, which has to be passed to Grid
            // as well.
            Add(editor, "btnFXLAdd");
            TVSTGridViewer &qualifications = Grid(editor, "btnFXLAdd");
            Put(qualifications, "继续教育类型", "专业技术人员职业资格", CodeList::Qualification);
            Put(qualifications, "证书名称", "教师资格", CodeList::ProfessionalCertificate);
            EXPECT_EQ(Text(qualifications, "证书名称"), "教师资格");
            // The certificates on offer depend on the type, so another type clears the one chosen
            // before.
            Put(qualifications, "继续教育类型", "技能人员职业资格", CodeList::Qualification);
            EXPECT_EQ(Text(qualifications, "证书名称"), QString());
            ModalDriver answer{Presses("不保存")};
            editor.close();
            EXPECT_TRUE(answer.Done());
        },
    };
    EXPECT_FALSE(ShowZXFJKCEditView(Item(person).Get(), m_year));
    // The row was changed in the window, even its percentage emptied, so the old sum shows that
    // discarding left the database alone.
    EXPECT_EQ(Sums(person, m_year + "12"), "ZNJY 24000.00") << "nothing was saved";
}

TEST_F(EditTest, KeepsAHomeAndASpouse)
{
    INsrItem *const person = Employee();
    ModalDriver user{
        [&](QWidget &editor) {
            // Focus and key events need an active window, or leaving a field would have no effect.
            editor.activateWindow();
            EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
            Click(editor, "RBtnHas");
            // Setting the text isn't enough: the Tab key takes the focus away, and that is when
            // the editor takes over what was entered.
            const auto leave = [&](const char *name, const QString &text) {
                auto *const edit = Find<QLineEdit>(editor, name);
                edit->setFocus();
                edit->setText(text);
                QTest::keyClick(edit, Qt::Key_Tab);
            };
            leave("edtPOXM", "赵二");
            auto *const paper = Find<TKRVComboBox>(editor, "cbxPOZZLX");
            paper->setCurrentIndex(paper->findText("中国护照"));
            // Qt emits activated only for a choice by the user, not for setCurrentIndex, so the
            // test does it to make the country follow the paper.
            emit paper->activated(paper->currentIndex());
            EXPECT_EQ(Find<TIntelligentSearch>(editor, "cbxPOGJ")->text(), "中国");
            EXPECT_FALSE(Find<QWidget>(editor, "cbxPOGJ")->isEnabled());
            leave("edtPOZZHM", "E1");

            Click(editor, "btnZFDK");
            {
                ModalDriver answer{Says("无住房贷款信息，无需删除。")};
                Click(editor, "btnClear");
                EXPECT_TRUE(answer.Done());
            }
            editor.activateWindow(); // a message takes that away
            EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
            Click(editor, "rbHQST");
            // Somebody who isn't the borrower can't keep rbHQST: the choice moves to rbNotHQST and
            // is locked.
            Click(editor, "rbNotJKR");
            EXPECT_FALSE(Find<QWidget>(editor, "rbHQST")->isEnabled());
            EXPECT_TRUE(Find<QAbstractButton>(editor, "rbNotHQST")->isChecked());
            auto *const house = Find<TKRVComboBox>(editor, "cbxFWZSLX");
            house->setCurrentIndex(house->findText("不动产权证"));
            leave("edtFWZSBH", "H1");
            leave("edtFWZLDZ_XXDZ", "川沙路1号");
            // There is no month 13. The field accepts the text, and the refusal comes only on
            // saving.
            leave("dtpGJJ_SCHKRQ", "2020-13-15");
            {
                ModalDriver answer{Says("2020-13-15不是有效的时间。")};
                Click(editor, "btnSave");
                EXPECT_TRUE(answer.Done());
            }
            editor.activateWindow();
            EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
            leave("dtpGJJ_SCHKRQ", "2020-01-15");
            leave("edtGJJ_DKQX", "360");
            // The month of the first payment counts: 360 months from 2020-01 end with 2039-12, not
            // 2040-01.
            EXPECT_EQ(Find<TKRVDateEdit>(editor, "dtpGJJ_KCYXQZ")->Date(), QDate(2039, 12, 1)); // a month
            SavePicture(editor, "deductions-loan");
            {
                ModalDriver answer{Says("保存成功！")};
                Click(editor, "btnSave");
                EXPECT_TRUE(answer.Done());
            }
            editor.close();
        },
    };
    EXPECT_TRUE(ShowZXFJKCEditView(Item(person).Get(), m_year));
    // The loan gives 1000 a month for 12 months.
    EXPECT_EQ(Sums(person, m_year + "12"), "ZFDK 12000.00");
    EXPECT_EQ(Item(person)->GetFamily()->XM(), "赵二");
    // The spouse entered once must arrive in two places, the family record and the header of the
    // loan.
    EXPECT_EQ(Item(person)->GetHeader(DeductionGroup::ZFDK)->POXM(), "赵二");
}

} // namespace
