/*
 * Takes four kinds of report through their pages, from entering and saving to sending and reading
 * the state in the list. A test opens a page by its number and hands Do a list of steps: lambdas
 * that work in a dialog, and the messages expected. Messages raised while a lambda is still
 * running are answered by the steps after it, so the order of the list is the order of events. The
 * last two tests cover persons of the same name and a report that no longer exists.
 */
#include "FilingPages.h"
#include "frame/Items.h"
#include "interfaces/globals/ISubAppInfo.h"

namespace {

// The four kinds that are saved whole: technology for shares, technology for money, incentives, persons abroad.
class ReportPagesTest : public FilingPages {
protected:
    ReportPagesTest() { GlobalDKDJSubAppInfo()->WriteSysConfig("SysConfig", "AutoFeedbackTime", "0"); }

    static QTreeView *Rows(QWidget &dialog, const char *panel)
    {
        // The panel has to exist; the grid is looked for at any depth below it.
        return Find<QWidget>(dialog, panel)->findChild<QTreeView *>();
    }
    // Into neighbouring cells, as at the keyboard; an empty text leaves a cell as it is.
    static void Enter(QWidget &dialog, QTreeView *grid, int row, int column, const QStringList &texts)
    {
        // Puts the focus into the first cell; from there only Tab moves on, so the texts must
        // follow the order of the columns.
        ClickCell(grid, row, column);
        for (const QString &text : texts) {
            auto *const editor = qobject_cast<QLineEdit *>(dialog.focusWidget());
            ASSERT_TRUE(editor) << qPrintable(text) << " has no cell";
            if (!text.isEmpty()) {
                editor->selectAll();
                Type(dialog, text);
                // An open list would get the next key, so the choice is made before Tab leaves the
                // cell.
                if (QWidget *const list = QApplication::activePopupWidget();
                    list && editor->inherits("TIntelligentSearch"))
                    QTest::keyClick(list, Qt::Key_Return); // picks the first one
            }
            Press(dialog, Qt::Key_Tab);
            // Lets the events run, so that the next cell can take the focus before the next round
            // asks who has it.
            QTest::qWait(1);
        }
        // The last Tab may have opened one more cell, which is left unchanged. Without an editor
        // Escape isn't sent, since a QDialog would take it as its own dismissal.
        if (qobject_cast<QLineEdit *>(dialog.focusWidget()))
            Press(dialog, Qt::Key_Escape);
    }
    // What the field already holds isn't selected first, so a filled field has to be cleared
    // before a second choice.
    static void PickCountry(QWidget &dialog, const char *field, const QString &country)
    {
        Find<QLineEdit>(dialog, field)->setFocus();
        Type(dialog, country);
        Press(dialog, Qt::Key_Return);
    }
};

} // namespace

TEST_F(ReportPagesTest, FilesTechnologyForShares)
{
    Open("300-10-03-00-00");
    // There is no record yet that could be sent.
    EXPECT_FALSE(Find<QWidget>(Window(), "btnFSSB")->isEnabled());
    // Nothing entered, nothing asked, nothing kept.
    Do("btnAdd", {[](QWidget &dialog) { dialog.close(); }});
    const auto adds = [](QWidget &dialog) { // another blank row is a change
        ClickCell(Rows(dialog, "vstPerson"), 0, 0);
        dialog.close();
        EXPECT_TRUE(dialog.isVisible());
        dialog.close();
    };
    // The first close uses two messages: the question is accepted, and the save it starts stops at
    // the missing address, so the dialog stays. The second close is answered with 不保存, and no row
    // reaches the list.
    Do("btnAdd", {adds, Says("数据已修改，是否保存？"), Says("【地址】不能为空。"), Presses("不保存")});
    EXPECT_EQ(List()->model()->rowCount(), 0);

    // Saves three times: with nothing entered, with persons but no items, and complete. Each
    // attempt meets its own message in the list of steps below. The change to "Li" comes after the
    // good save and is dropped on closing.
    const auto edits = [&](QWidget &dialog) {
        Click(dialog, "btnSave");
        Fill(dialog, {{"edtDZ", "Road 1"}, {"edtLXR", "Wang"}, {"edtLXDH", "58990000"}});
        QTreeView *const persons = Rows(dialog, "vstPerson"), *const items = Rows(dialog, "vstKJCG");
        // Starts at column 2. The two empty texts pass over columns 3 and 6, and the second of
        // these keeps its 0.00 in the line checked next.
        Enter(dialog, persons, 0, 2, {Name(0), "", "yjy", Day(0), "", "12.34567", "Unit", "50000"});
        // Numbers are brought to the places of their column: 12.34567 becomes 12.3457 and 50000
        // becomes 50000.00.
        EXPECT_EQ(Line(persons, 0).section('|', 5), "yjy|" + Day(0) + "|0.00|12.3457|Unit|50000.00");
        SavePicture(dialog, "filing-technology-edit");
        Click(dialog, "btnSave");
        Enter(dialog, items, 0, 1, {"Battery", "new"});
        Click(dialog, "btnSave");
        Fill(dialog, {{"edtLXR", "Li"}});
        dialog.close();
    };
    Do("btnAdd",
       {edits, Says("数据不完整，请补充。"), Says("请填写科技成果基本情况。"), Says("保存成功。"), Presses("不保存")});
    ASSERT_EQ(List()->model()->rowCount(), 1) << "what was saved is there, though not the change after it";
    // Sending works on the chosen row, so one is clicked first.
    ClickCell(List(), 0, 3);
    Do("btnFSSB", {Says("税务局已接收。"), Says("申报成功，备案编号：BA")});
    EXPECT_TRUE(Line(List(), 0).contains("|申报成功|BA")) << qPrintable(Line(List(), 0));
    SavePicture(Window(), "filing-technology");
    // An accepted filing opens for reading only, after a message saying so. "Wang" shows that the
    // dropped "Li" was not stored.
    Do("btnModify", {Says("只支持查看数据"), [&](QWidget &dialog) {
                         EXPECT_EQ(Find<QLineEdit>(dialog, "edtLXR")->text(), "Wang");
                         EXPECT_TRUE(Find<QLineEdit>(dialog, "edtLXR")->isReadOnly());
                         EXPECT_FALSE(Find<QWidget>(dialog, "btnSave")->isEnabled());
                         dialog.close();
                     }});
    // Deleting is confirmed and reports a result, yet the accepted filing stays in the list.
    Do("btnDel", {Says("确认要删除这【1】条记录？"), Says("删除结果")});
    EXPECT_EQ(List()->model()->rowCount(), 1);
}

TEST_F(ReportPagesTest, FilesMoneyForTechnology)
{
    Open("300-10-04-00-00");
    const auto edits = [&](QWidget &dialog) {
        EXPECT_FALSE(Find<QWidget>(dialog, "edtQT")->isVisible());
        // The text field belongs to this choice and shows only while it is selected.
        Click(dialog, "rbQT");
        EXPECT_TRUE(Find<QWidget>(dialog, "edtQT")->isVisible());
        Click(dialog, "rbGJGX");
        Find<QComboBox>(dialog, "cbxKJCGLX")->setCurrentIndex(1);
        Find<QComboBox>(dialog, "cbxZHFS")->setCurrentIndex(0);
        Fill(dialog,
             {{"edtKJCGMC", "Battery"},
              {"edtJSHTXMMC", "Project"},
              {"edtZHSRE", "100000"},
              {"edtZHSRSJ", Day(-3)},
              {"edtGSJGWJMC", "Notice"}});
        QTreeView *const persons = Rows(dialog, "vstPerson");
        Enter(dialog, persons, 0, 2, {Name(0), "", "30000.004", Day(0)});
        // A click on the first cell of a row adds another row, which the second person needs.
        ClickCell(persons, 0, 0);
        ASSERT_EQ(persons->model()->rowCount(), 2) << "增加";
        Enter(dialog, persons, 1, 2, {Name(1), "", "20000.004", Day(0)});
        SavePicture(dialog, "filing-reward-edit");
        // The good save comes first, so the later closes have a stored state to differ from.
        Click(dialog, "btnSave");
        // There is no month 13. Closing asks whether to save, the save is accepted and then
        // refused for the date, and the dialog stays.
        Fill(dialog, {{"edtZHSRSJ", "2026-13-01"}});
        dialog.close();
        EXPECT_TRUE(dialog.isVisible());
        // The wrong date is entered once more, so that the second close meets it too; this time
        // 不保存 lets the dialog go without a check.
        Fill(dialog, {{"edtZHSRSJ", "2026-13-01"}});
        dialog.close(); // nobody has to mend what he drops
    };
    Do("btnAdd",
       {edits, Says("保存成功。"), Says("数据已修改，是否保存？"), Says("2026-13-01不是有效的时间。"),
        Presses("不保存")});
    ASSERT_EQ(List()->model()->rowCount(), 1);
    // Each amount is rounded before adding: 30000.004 and 20000.004 give 30000.00 + 20000.00 =
    // 50000.00, while the raw sum 50000.008 would show as 50000.01.
    EXPECT_TRUE(Line(List(), 0).contains("|Battery|2|50000.00|" + Day(0) + "|未申报|")) << qPrintable(Line(List(), 0));
    ClickCell(List(), 0, 3);
    // The refusal is used up by the first sending, so the same button succeeds on the second try.
    m_authority.Fail("NA001", {.kind = Failure::Refused, .errorMessage = "系统维护中"});
    Do("btnFSSB", {Says("申报失败，原因：系统维护中")}); // and nothing to wait for
    Do("btnFSSB", {Says("税务局已接收"), Says("申报成功")});
    SavePicture(Window(), "filing-rewards");
}

TEST_F(ReportPagesTest, ReportsAnIncentive)
{
    Open("300-10-05-00-00");
    Do("btnAdd", {[](QWidget &dialog) { dialog.close(); }}); // untouched
    const auto edits = [&](QWidget &dialog) {
        Fill(dialog, {{"edtEdtSSQYMC", "Beta"}});
        // A foreign country leaves the typed name alone. Choosing 中国 below replaces "Beta" with
        // the name of the own company and locks the field.
        PickCountry(dialog, "cbbEdtSSQYGJ", "德国");
        EXPECT_EQ(Find<QLineEdit>(dialog, "edtEdtSSQYMC")->text(), "Beta");
        // PickCountry types without selecting, so the old country would otherwise stay in front of
        // the new one.
        Find<QLineEdit>(dialog, "cbbEdtSSQYGJ")->clear();
        PickCountry(dialog, "cbbEdtSSQYGJ", "中国");
        EXPECT_EQ(Find<QLineEdit>(dialog, "edtEdtSSQYMC")->text(), GlobalKjywrInfo()->KJYWRMC());
        EXPECT_FALSE(Find<QWidget>(dialog, "edtEdtSSQYMC")->isEnabled());
        // With the company abroad there is no province to choose.
        PickCountry(dialog, "cbbEdtBDQYGJ", "德国");
        EXPECT_FALSE(Find<QWidget>(dialog, "vlcEdtBDQYSHENG")->isEnabled());
        Click(dialog, "rbKGGS");
        Click(dialog, "rbGQJL");
        Fill(dialog, {{"edtEdtBDQYMC", "Alpha"}, {"dtpEdtJDSSGQJLJHRQ", Day(-1)}});
        QTreeView *const persons = Rows(dialog, "VSTEdit");
        // The row has no person yet, so the attempt to add another brings 请选择人员。, the first
        // message in the list of steps.
        ClickCell(persons, 0, 9); // 增加 wants the last row to be in order
        Enter(dialog, persons, 0, 1, {Name(0)});
        // This cell is edited with a combo box, which Enter can't fill because it expects line
        // edits; so the choice, Tab, wait and Escape are done by hand.
        ClickCell(persons, 0, 4);
        auto *const position = qobject_cast<QComboBox *>(dialog.focusWidget());
        ASSERT_TRUE(position);
        position->setCurrentIndex(1);
        Press(dialog, Qt::Key_Tab);
        QTest::qWait(1);
        Press(dialog, Qt::Key_Escape);
        Enter(dialog, persons, 0, 5, {"100", "12.345678", Day(0)});
        // This amount column keeps two places and the next one six, so 12.345678 is shown whole.
        EXPECT_TRUE(Line(persons, 0).contains("|高层|100.00|12.345678|" + Day(0) + "|"))
            << qPrintable(Line(persons, 0));
        SavePicture(dialog, "filing-incentive-edit");
        Click(dialog, "btnSave");
    };
    // Saving here also sends the report. The answer is not waited for but fetched with btnHQFK
    // afterwards.
    Do("btnAdd", {edits, Says("请选择人员。"), Says("报送请求成功，请及时获取反馈！")});
    ASSERT_EQ(List()->model()->rowCount(), 1);
    ClickCell(List(), 0, 3);
    Do("btnHQFK", {Says("申报成功")});
    SavePicture(Window(), "filing-incentives");

    // A sixth decimal is a change.
    const auto changes = [&](QWidget &dialog) {
        // Passes through the person's cell and the one after it without typing; the name must
        // survive that.
        Enter(dialog, Rows(dialog, "VSTEdit"), 0, 1, {"", ""}); // left without a choice
        EXPECT_TRUE(Line(Rows(dialog, "VSTEdit"), 0).contains("|" + Name(0) + "|"));
        Enter(dialog, Rows(dialog, "VSTEdit"), 0, 6, {"12.345679"});
        // The changed report isn't sent yet, so closing asks first. The Escape given below
        // declines, the dialog stays open, and btnSave can still send it.
        dialog.close();
        Click(dialog, "btnSave");
    };
    {
        // Do isn't used because no button opens this dialog: Return on the chosen row does.
        ModalDriver user{changes, Says("尚未报送，关闭后已填写的内容将丢失，是否关闭？", Qt::Key_Escape),
                         Says("报送请求成功")};
        ClickCell(List(), 0, 3);
        QTest::keyClick(List(), Qt::Key_Return);
        Settle();
        EXPECT_TRUE(user.Done());
    }
    // The corrected report needs its own feedback before its state can be checked and it can be
    // voided.
    ClickCell(List(), 0, 3);
    Do("btnHQFK", {Says("申报成功")});
    EXPECT_TRUE(Line(List(), 0).contains("|更正申报|申报成功")) << qPrintable(Line(List(), 0));
    Do("btnZFSB", {Says("确认要作废这1条信息？"), Says("作废成功！")});
    EXPECT_TRUE(Line(List(), 0).endsWith("|作废")) << qPrintable(Line(List(), 0));

    // What is wrong with the conditions stands at the fields.
    Click(Window(), "btn_Find");
    // The range runs from today back to yesterday, so its start lies after its end.
    Fill(Window(), {{"edtBGSJQ", Day(0)}, {"edtBGSJZ", Day(-1)}});
    Click(Window(), "btnSearch");
    EXPECT_EQ(Find<QWidget>(Window(), "edtBGSJQ")->property("CustomedHintText"), "[报告时间起]不能大于[报告时间止]。");
    // A search with wrong conditions leaves the list as it was.
    EXPECT_EQ(List()->model()->rowCount(), 1);
    Click(Window(), "btnReset");
    EXPECT_EQ(Find<QWidget>(Window(), "edtBGSJQ")->property("CustomedHintText"), "");
}

TEST_F(ReportPagesTest, ReportsPersonsAbroad)
{
    const int year = QDate::currentDate().year() - 1;
    Open("300-10-06-00-00");
    EXPECT_EQ(Find<QLineEdit>(Window(), "edtPCSSND")->text(), QString::number(year));
    // Opens a second page in the same window rather than a dialog, so it is looked up by its name
    // once the events have settled.
    Click(Window(), "btnAdd");
    Settle();
    auto *page = Find<QWidget>(Window(), "Tfrm_PYCJDetailListView");
    ASSERT_TRUE(page);
    // Without a year no dialog for a person appears, only the message.
    Do(*page, "btnAdd", {Says("添加前，请先选择【派出年度】。")});
    Fill(*page, {{"gdPYND", QString::number(year)}});
    Settle();
    const auto adds = [&](QWidget &dialog) {
        PickPerson(dialog, "edtXM", Name(0));
        PickCountry(dialog, "edtPWGJHDQ", "德国");
        Fill(dialog,
             {{"edtJWGZDWMC", "GmbH"},
              {"dtPQQXQ", QString("%1-01-01").arg(year)},
              {"dtPQQXZ", QString("%1-06-30").arg(year)}});
        // No income is entered yet, so this save is refused and the dialog stays open; the second
        // one passes with 1000.
        Click(dialog, "btnSave");
        Fill(dialog, {{"edtJNWSR", "1000"}});
        SavePicture(dialog, "filing-abroad-edit");
        Click(dialog, "btnSave");
    };
    Do(*page, "btnAdd", {adds, Says("【境内外收入】应大于0。")});
    // The same panel name now finds the grid of persons, as the page with them is in front.
    ASSERT_EQ(Grid("pnlClientPanel")->model()->rowCount(), 1);
    SavePicture(Window(), "filing-abroad-persons");
    // Cancelling the question keeps the page and its unsaved person, which the next step saves.
    Do(*page, "btnExit", {Presses("取消")});
    Do(*page, "btnSave", {Says("保存成功，请及时进行申报。")});
    Do(*page, "btnSave", {Says("未修改，无需保存。")});
    // Nothing is unsaved any more, so leaving asks nothing and needs no steps.
    Click(*page, "btnExit");
    Settle();
    ASSERT_EQ(List()->model()->rowCount(), 1);
    ClickCell(List(), 0, 3);
    Do("btnDeclare", {Says("税务局已接收"), Says("申报成功")});
    EXPECT_TRUE(Line(List(), 0).contains("|申报成功")) << qPrintable(Line(List(), 0));
    SavePicture(Window(), "filing-abroad");

    // Its number leads to the persons; a change makes it a correction.
    ClickCell(List(), 0, 2);
    Settle();
    // The page was left before, so the old pointer must not be used again.
    page = Find<QWidget>(Window(), "Tfrm_PYCJDetailListView");
    ASSERT_TRUE(page);
    // The year is fixed once the report exists, and so is the person in the dialog below.
    EXPECT_FALSE(Find<QWidget>(*page, "gdPYND")->isEnabled());
    {
        // The click on the cell opens the dialog, so the driver has to be ready before it.
        ModalDriver user{[&](QWidget &dialog) {
            EXPECT_FALSE(Find<QWidget>(dialog, "edtXM")->isEnabled());
            Fill(dialog, {{"edtJNWSR", "2000"}});
            Click(dialog, "btnSave");
        }};
        ClickCell(Grid("pnlClientPanel"), 0, 3);
        EXPECT_TRUE(user.Done());
    }
    // While a change can't be stored, the report is no correction.
    const auto repeats = [&](QWidget &dialog) {
        PickPerson(dialog, "edtXM", Name(0));
        PickCountry(dialog, "edtPWGJHDQ", "德国");
        Fill(dialog,
             {{"edtJWGZDWMC", "AG"},
              {"dtPQQXQ", QString("%1-06-30").arg(year)},
              {"dtPQQXZ", QString("%1-07-31").arg(year)},
              {"edtJNWSR", "1000"}});
        Click(dialog, "btnSave");
    };
    // The dialog accepts the entry by itself; the overlap with the other row is found only when
    // the page saves.
    Do(*page, "btnAdd", {repeats});
    Do(*page, "btnSave", {Says("第2行：与第1行的派遣期限重叠。")});
    // Removes the overlapping row, so that the remaining change to 2000 can be saved.
    Do(*page, "btnDel", {Says("确认要删除这1条信息？"), Says("删除成功。")});
    // Importing is still possible after the failed save and ends only with the successful one,
    // when the report has become a correction.
    EXPECT_TRUE(Find<QWidget>(*page, "btnImport")->isEnabled());
    Do(*page, "btnSave", {Says("保存成功，需及时重新申报。")});
    EXPECT_FALSE(Find<QWidget>(*page, "btnImport")->isEnabled());

    // A colleague has corrected it meanwhile: his version isn't undone, and can be taken over.
    const Ref<IKRV_YHBA_PYCJQueryCondition> condition = GetYHBAPYCJBGBManager()->NewQueryCondition();
    condition->SetYear(QString::number(year));
    const Ref<IItems> reports = GetYHBAPYCJBGBManager()->NewSBInfos();
    ASSERT_EQ(GetYHBAPYCJBGBManager()->QueryReports(reports.Get(), condition.Get(), nullptr), 0);
    const QString key = reports->At<IFiling>(0)->WYSBH();
    // Gives the version held by the authority other numbers than the local one has, as if somebody
    // else had sent it since.
    QJsonObject accepted = m_authority.Document("filing", key);
    accepted["fslsh"] = "colleague";
    accepted["sbjlh"] = "SB9999999999";
    m_authority.SetDocument("filing", key, PracticeLogin::Company, accepted);
    Click(*page, "btnExit");
    Settle();
    ClickCell(List(), 0, 3);
    // The own change is not sent. Accepting the offer takes over the other version, and the row
    // counts as 申报成功 again.
    Do("btnDeclare",
       {Says("未发送，税务局已受理该备案更新的版本"), Says("是否获取？"), Says("已获取税务局受理的版本。")});
    EXPECT_TRUE(Line(List(), 0).contains("|申报成功")) << qPrintable(Line(List(), 0));
}

TEST_F(ReportPagesTest, TellsNamesakesApart)
{
    const INsrItems &persons = *GetTaxNsrManager()->GetAllNsrItems();
    const QString name = Name(0);
    const Ref<INsrItems> renamed = GetTaxNsrManager()->NewNsrItems();
    // Both copies get the same name and an empty GH, so of the values used here only ZZHM tells
    // them apart.
    for (const int index : {0, 1}) {
        const Ref<INsrItem> person = GetTaxNsrManager()->NewNsrItem();
        person->AssignFrom(persons.GetNsrItem(index));
        person->SetXM(name);
        person->SetGH({});
        renamed->AddNsrItem(person.Get());
    }
    ASSERT_EQ(GetTaxNsrManager()->SaveNsrItems(renamed.Get(), "SAVETYPE=UPDATE;", nullptr), 0);
    // The second person is the one looked for, so simply taking the first match by name would
    // fail. The text has the form name[number].
    const QString number = renamed->GetNsrItem(1)->ZZHM(), shown = QString("%1[%2]").arg(name, number);

    Open("300-10-03-00-00");
    const auto awards = [&](QWidget &dialog) {
        QTreeView *const rows = Rows(dialog, "vstPerson");
        Enter(dialog, rows, 0, 2, {shown});
        EXPECT_TRUE(Line(rows, 0).contains("|" + name + "|") && Line(rows, 0).contains(number))
            << qPrintable(Line(rows, 0));
        dialog.close();
    };
    Do("btnAdd", {awards, Presses("不保存")});

    QString parameters = "SDYF=;";
    // Opens the page of persons directly, without going through the list of reports.
    ASSERT_TRUE(GlobalPlatformManager()->RunFunction("300-10-06-01-00", parameters));
    Settle();
    auto *const page = Find<QWidget>(Window(), "Tfrm_PYCJDetailListView");
    Fill(*page, {{"gdPYND", "2025"}});
    const auto sends = [&](QWidget &dialog) {
        PickPerson(dialog, "edtXM", shown);
        // The number shows which of the two was chosen; the name couldn't.
        EXPECT_EQ(Find<QLineEdit>(dialog, "edtZZHM")->text(), number);
        dialog.close();
    };
    Do(*page, "btnAdd", {sends, Presses("不保存")});
}

// A report that can't be read is asked for again, and nothing works on it meanwhile.
TEST_F(ReportPagesTest, DoesNothingWithoutAReport)
{
    // The same message is expected twice: when the page opens, and again when btnAdd asks for the
    // report.
    ModalDriver user{Says("该报告已被删除。"), Says("该报告已被删除。")};
    QString parameters = "WYSBH=gone;SDYF=2025;";
    ASSERT_TRUE(GlobalPlatformManager()->RunFunction("300-10-06-01-00", parameters));
    Settle();
    EXPECT_FALSE(Find<QWidget>(Window(), "btnSave")->isEnabled());
    Click(Window(), "btnAdd");
    EXPECT_TRUE(user.Done());
}
