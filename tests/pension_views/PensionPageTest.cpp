#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/PopMenuControl.h"
#include "fixtures/PagesTest.h"
#include "frame/services/GryljManager.h"

#include <QComboBox>
#include <QLineEdit>

namespace {

// The list of the current year, opened from the menu.
class PensionPageTest : public PagesTest {
protected:
    PensionPageTest()
    {
        GlobalSystemBusinessInfo()->SetSDYF(QDate::currentDate().toString("yyyyMM"));
        GlobalSystemBusinessInfo()->SetSDNF(QDate::currentDate().toString("yyyy"));
        Open("300-22-00-00-00");
    }

    QString Lines() // code, states
    {
        QStringList lines;
        for (int row = 0; row < Grid("pnlVST")->model()->rowCount(); ++row)
            lines << Line(Grid("pnlVST"), row).section('|', 5, 7);
        return lines.join(' ');
    }
    // Fills the form that is open.
    static void Fill(QWidget &form, const QString &code, const QString &month, const QString &amount)
    {
        if (Find<QWidget>(form, "edtXM")->isEnabled())
            Find<TIntelligentSearch>(form, "edtXM")->Pick(2);
        Find<QLineEdit>(form, "edtPZBM")->setText(code);
        Find<QLineEdit>(form, "dtJFYF")->setText(month);
        Find<QLineEdit>(form, "edtJFJE")->setText(amount);
        Click(form, "btnSave");
    }
    static QString ThisYear(const char *month) { return QString::number(QDate::currentDate().year()) + month; }
};

} // namespace

TEST_F(PensionPageTest, TakesARecordFromEntryToDeletion)
{
    EXPECT_EQ(Lines(), "");
    Do("btnAdd",
       {[](QWidget &form) {
            Click(form, "btnSave");
            Fill(form, "A9", {}, "1500");
            EXPECT_EQ(form.focusWidget()->objectName(), "dtJFYF");
            Fill(form, "A9", ThisYear("-01"), "1500");
        },
        Says("未修改，无需保存。"), Says("【缴费月度】不能为空！"), Says("保存成功！")});
    EXPECT_EQ(Lines(), "A9|待报送|待验证");
    SavePicture(Window(), "pension-list");

    // The same month again, then another one.
    Do("btnAdd",
       {[](QWidget &form) {
            Fill(form, "A2", ThisYear("-01"), "1500");
            SavePicture(form, "pension-edit");
            Fill(form, "A2", ThisYear("-02"), "1500");
        },
        Says("当前缴费时间已经存在采集数据，不可重复采集。"), Says("保存成功！")});
    EXPECT_EQ(Lines(), "A2|待报送|待验证 A9|待报送|待验证");

    const ModalDriver::Step close = Presses("关闭");
    Do("btnDeclare", {Says("是否对选择的【2】条信息进行报送？"), close});
    EXPECT_EQ(Lines(), "A2|报送成功|待验证 A9|报送成功|待验证");
    Do("btnDeclare", {Says("当前选择的数据无可报送的记录。")});
    Do("btnUpdate", {Says("是否对选择的【2】条信息进行更新？"), close});
    EXPECT_EQ(Lines(), "A2|报送成功|验证成功 A9|报送成功|验证失败");

    // A record that failed can be changed, one that was verified can't.
    QTreeView *const grid = Grid("pnlVST");
    const auto open = [&](int row) {
        ClickCell(grid, row, 1);
        QTest::keyClick(grid, Qt::Key_Return);
    };
    {
        ModalDriver user{[](QWidget &form) {
                             EXPECT_FALSE(Find<QWidget>(form, "btnSave")->isEnabled());
                             Click(form, "btnCancel");
                         },
                         [](QWidget &form) {
                             Find<QLineEdit>(form, "edtPZBM")->setText("A3");
                             Click(form, "btnCancel");
                         },
                         Presses("保存"), Says("保存成功！")};
        open(0);
        open(1);
        EXPECT_TRUE(user.Done());
    }
    EXPECT_EQ(Lines(), "A2|报送成功|验证成功 A3|待报送|待验证");
    ClickCell(grid, 1, 1);
    Do("btnCancel", {Says("确认要删除这【1】条信息？\n" + grid->model()->index(1, 2).data().toString()), close});
    EXPECT_EQ(Lines(), "A2|报送成功|验证成功");
}

TEST_F(PensionPageTest, SearchesAndDownloads)
{
    Click(Window(), "btnSearch");
    SavePicture(Window(), "pension-search");
    EXPECT_EQ(Find<QComboBox>(Window(), "cbbYZZT")->currentText(), "－请选择－");
    const auto choose = [this](int entry) {
        ModalDriver user{Presses("关闭")};
        emit Find<TPopControl>(Window(), "btnDownload")->PopSelect({{}, entry == 0 ? "N_All" : "N_Select"});
        Settle();
        EXPECT_TRUE(user.Done());
    };
    choose(0);
    const int months = QDate::currentDate().month();
    EXPECT_EQ(Text("lblPageRecCount"), QStringLiteral("共%1条记录").arg(5 * months));
    Find<QLineEdit>(Window(), "dtJFYF")->setText(ThisYear("-01"));
    Click(Window(), "btnQuery");
    Settle();
    EXPECT_EQ(Grid("pnlVST")->model()->rowCount(), 5);
    Click(Window(), "btnReset");
    Click(Window(), "btnQuery");
    Settle();
    EXPECT_EQ(Grid("pnlVST")->model()->rowCount(), 5 * months);

    ModalDriver user{[](QWidget &form) {
                         Click(form, "btnOK");
                         auto *const number = Find<TIntelligentSearch>(form, "edtZZHM");
                         number->Pick(2);
                         EXPECT_EQ(Find<QLineEdit>(form, "edtXM")->text(), "李伟秀");
                         EXPECT_FALSE(number->text().contains('[')) << "the number alone";
                         SavePicture(form, "pension-download");
                         Click(form, "btnOK");
                     },
                     Says("请确定要下载更新的人员。"), Says("下载成功。")};
    emit Find<TPopControl>(Window(), "btnDownload")->PopSelect({{}, "N_Select"});
    Settle();
    EXPECT_TRUE(user.Done());
}
