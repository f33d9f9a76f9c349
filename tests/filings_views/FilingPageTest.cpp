/*
 * Works the filing pages as a user does: opens a list, clicks, types, answers the dialogs that
 * come up, and then checks fields, grids and the store. Two families of filings are covered, each
 * with a list, a page for the head with a grid of rows, and a dialog for one row. Do() is given
 * the expected dialogs in order: a text to be read, a button to press, or a lambda that works the
 * dialog itself. Tests that start from stored data create it through the managers with NewListed()
 * or NewAward() before they open the list. After leaving a page they call Settle() before they
 * look at the list again.
 */
#include "FilingPages.h"
#include "controls/forms/CustomedViewer.h"
#include "frame/Items.h"
#include "frame/PropertyText.h"

namespace {

class FilingPageTest : public FilingPages {
protected:
    // A stored filing of options of a listed company.
    static Ref<IItems> NewListed(const char *contact)
    {
        IKRV_YHBA_DYBAManager &manager = *GetYHBADYBAManager();
        IKRV_YHBA_DYBAKindManager &kind = *manager.GetKindManager("DYBA02");
        const Ref<IKRV_YHBA_DYBADeclareItem> head = kind.NewDeclareItem();
        for (const auto &[field, value] : {std::pair("GPDM", "600000"), {"GQJLFSGPQQ", "1"}, {"LXR", contact}})
            head->SetPropValueByName(field, value);
        Ref<IItems> heads = MakeRef<TItems>();
        const Ref<IItems> rows = MakeRef<TItems>();
        heads->Add(head.Get());
        // The head is stored before its row is, since the row is made for this head and belongs to
        // it.
        EXPECT_EQ(manager.SaveDeclareItems(heads.Get(), {}, nullptr), 0);
        const Ref<IKRV_YHBA_DYBAItem> row = kind.NewDetailItem(head.Get(), "DYBA0201");
        row->SetPerson(GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(0));
        // The first pair sets the type for the whole list; it is spelled with a QString because
        // Day() gives one.
        for (const auto &[field, value] :
             {std::pair("RZSGYS", QString("12")), {"XQR", Day(-1)}, {"XQRSJ", "10"}, {"XQGS", "100"}})
            row->SetPropValueByName(field, value);
        rows->Add(row.Get());
        EXPECT_EQ(kind.SaveDetailItems(rows.Get(), {}, nullptr), 0);
        return heads;
    }
    // A stored filing of two awards to one person.
    static Ref<IKRV_YHBA_FQBADeclareInfo> NewAward()
    {
        IKRV_YHBA_FQBADeclareInfoMgr &heads = *GetYHBAFQBADeclareInfoMgr();
        IKRV_YHBA_FQBAManager &manager = *GetYHBAFQBAManager();
        const Ref<IKRV_YHBA_FQBADeclareInfo> head = heads.NewDeclareInfo(ikAwards);
        for (const auto &[field, value] : {std::pair("GXJSQYZSBH", "GR2024"),
                                           {"DZ", "川沙路1号"},
                                           {"LXR", "王芳"},
                                           {"DH", "58990000"},
                                           {"GBZE", "10000000"},
                                           {"MGJG", "12.35"}})
            head->SetPropValueByName(field, value);
        const Ref<IItems> list = MakeRef<TItems>(), rows = MakeRef<TItems>();
        list->Add(head.Get());
        EXPECT_EQ(heads.SaveDeclareInfos(list.Get(), {}, nullptr), 0);
        // Same person twice, and the day of the award tells the rows apart. TriesAFailedSaveAgain
        // relies on this when it moves one row onto the day of the other.
        for (const int day : {0, -1}) {
            const Ref<IKRV_YHBA_FQBAItem> row = manager.NewItem(ikAwards);
            row->SetFiling(head.Get());
            row->SetPerson(GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(0));
            // The figures have to agree with each other: 1235 is the 12.35 of the head times 100,
            // and the one planned instalment of 100 covers the 100 in YNSSDE.
            for (const auto &[field, value] : {std::pair("GQJLSJ", Day(day)),
                                               {"CGFS", "100"},
                                               {"JSJG", "1235"},
                                               {"YNSSDE", "100"},
                                               {"JXJNSJ_1", Day(0)},
                                               {"JXJNSE_1", "100"}})
                row->SetPropValueByName(field, value);
            rows->Add(row.Get());
        }
        EXPECT_EQ(manager.SaveItems(ikAwards, rows.Get(), {}, nullptr), 0);
        return head;
    }
};

} // namespace

// A new award filing from the first click to the authority's answer.
TEST_F(FilingPageTest, FilesAnAwardInInstalments)
{
    Open("300-10-01-00-00");
    EXPECT_FALSE(Find<QWidget>(Window(), "btnFSSB")->isEnabled());
    Click(Window(), "btn_Add");
    QWidget *page = Find<QWidget>(Window(), "Tfrm_FQBAMgr");
    ASSERT_TRUE(page);
    // The head is checked before a row may be added, so this click ends in a message and the row
    // dialog doesn't open.
    Do(*page, "btn_Add", {Says("【高新技术企业证书编号】不能为空。")});
    Fill(*page,
         {{"edtGXJSQYZSBH", "GR202431000015"},
          {"edtDZ", "Road 1"},
          {"edtLXR", "Wang"},
          {"edtDH", "5899a0000"},
          {"edtGBZE", "10000000"},
          {"edtMGJG", "12.35"}});
    EXPECT_EQ(Find<QLineEdit>(*page, "edtDH")->text(), "58990000") << "no letters";
    // Runs while the dialog is open. Its first two saves fail and bring up the messages that
    // follow it in the Do() below: first the missing person, then the total of the plan.
    const auto edits = [&](QWidget &dialog) {
        Click(dialog, "btnSave");
        PickPerson(dialog, "edt_XM", Name(0));
        EXPECT_EQ(Find<QLineEdit>(dialog, "edt_ZZHM")->text(),
                  GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(0)->ZZHM());
        EXPECT_EQ(dialog.focusWidget()->objectName(), "edtGQJLSJ") << "what is asked about the person";
        Fill(dialog, {{"edtGQJLSJ", Day(0)}, {"edtCGFS", "20000"}});
        // 20000 times the 12.35 typed into the head.
        EXPECT_EQ(Find<QLineEdit>(dialog, "edtJSJG")->text(), "247000.00");
        Fill(dialog, {{"edtYNSSDE", "32480"}});
        auto *const plan = Find<QWidget>(dialog, "VSTData")->findChild<QTreeView *>();
        const auto enter = [&](int column, const QStringList &texts) { // Enter goes on to the next cell
            ClickCell(plan, 0, column);
            for (const QString &text : texts) {
                qobject_cast<QLineEdit *>(dialog.focusWidget())->selectAll();
                Type(dialog, text);
                Press(dialog, Qt::Key_Return);
            }
            // The last Return has moved on to one more cell; Escape closes that editor and leaves
            // the dialog open.
            Press(dialog, Qt::Key_Escape);
        };
        // 6496 is a fifth of the 32480 entered above, so the plan falls short and the next save is
        // refused.
        enter(1, {Day(0), "6496"});
        EXPECT_EQ(Line(plan, 0), "第1年|" + Day(0) + "|6496.00");
        EXPECT_EQ(Line(plan, 5), "合计||6496.00");
        Click(dialog, "btnSave");
        // The first instalment now covers the whole 32480, which makes the total match and lets
        // the save through.
        enter(2, {"32480"});
        SavePicture(dialog, "filing-instalment-edit");
        Click(dialog, "btnSave");
        // After a successful save the dialog stays open and empty for the next person, so it can
        // be cancelled without a question.
        EXPECT_EQ(Find<QLineEdit>(dialog, "edt_XM")->text(), "") << "nobody is chosen any more";
        EXPECT_EQ(Find<QLineEdit>(dialog, "edtYNSSDE")->text(), "0.00");
        Click(dialog, "btnCancel");
    };
    Do(*page, "btn_Add", {edits, Says("请选择人员。"), Says("计划缴税金额合计【6496.00】"), Says("保存成功。")});
    EXPECT_TRUE(Line(Grid("pnlDetail"), 0).contains(Name(0) + "|")) << qPrintable(Line(Grid("pnlDetail"), 0));
    SavePicture(Window(), "filing-instalment-page");
    Click(*page, "btnExit");
    Settle();
    ASSERT_EQ(List()->model()->rowCount(), 1);
    // The click ticks the filing, and the tick is what the buttons above the list work on. It
    // outlasts the send, so the feedback needs no second click.
    ClickCell(List(), 0, 3);
    Do("btnFSSB", {Says("税务局已接收。")});
    EXPECT_TRUE(Line(List(), 0).endsWith("申报处理中"));
    Do("btnHQFK", {Says("申报成功，备案编号：BA")}); // it is still ticked
    EXPECT_TRUE(Line(List(), 0).endsWith("申报成功")) << qPrintable(Line(List(), 0));
    ClickCell(List(), 0, 3);
    SavePicture(Window(), "filing-instalments");
    EXPECT_FALSE(Find<QWidget>(Window(), "btn_Modify")->isEnabled());
    // The button for deleting can still be clicked: the confirmation comes first and the refusal
    // after it.
    Do("btn_Del", {Says("确认要删除这1条信息？"), Says("已申报数据不可删除。")});
}

// Options of an unlisted company; a form of incentive that goes takes its rows along.
TEST_F(FilingPageTest, FilesDeferredOptions)
{
    Open("300-10-02-00-00");
    Click(Window(), "btn_Add");
    QWidget *page = Find<QWidget>(Window(), "Tfrm_DYBADetailViewMgr");
    ASSERT_TRUE(page);
    // The checks of the head come one after the other: first the number of persons must be above
    // 0, then a form of incentive must be chosen.
    Do(*page, "btn_Add", {Says("【近6个月平均人数】应大于0。")});
    Fill(*page, {{"edtLYPJRS", "40"}});
    Do(*page, "btn_Add", {Says("请选择股权激励方式。")});
    Click(*page, "chkGQJLFSGPQQ");
    EXPECT_FALSE(Find<QWidget>(*page, "edtBDGSMC")->isEnabled());
    // Three saves fail before the fourth succeeds: one without a person, one for the thirteenth
    // month, and one because a count of 0 isn't taken as data. The messages in the Do() below
    // follow this order.
    const auto edits = [&](QWidget &dialog) {
        Click(dialog, "btnSave");
        PickPerson(dialog, "edtEdtXM", Name(0));
        Fill(dialog, {{"edtSYR", "2024-13-01"}, {"edtGS", "0"}});
        Click(dialog, "btnSave");
        Click(dialog, "btnSave");
        EXPECT_FALSE(Find<QWidget>(dialog, "edtJJR")->isEnabled()) << "not chosen";
        Fill(dialog, {{"edtSYR", Day(0, -2)}, {"edtXQR", Day(-1)}, {"edtKCSR", Day(0, 2)}, {"edtGS", "5000"}});
        SavePicture(dialog, "filing-deferral-edit");
        Click(dialog, "btnSave");
    };
    Do(*page, "btn_Add",
       {edits, Says("纳税人信息不全，系统不能进行保存，请检查！"), Says("您输入的日期不合法，请重新输入"),
        Says("未填写任何激励方式数据，不允许保存，请检查。"), Says("保存成功")});
    EXPECT_TRUE(Line(Grid("vmrqpnlDeinfo"), 0).contains("|5000|")) << qPrintable(Line(Grid("vmrqpnlDeinfo"), 0));
    SavePicture(Window(), "filing-deferral-page");

    // Escape answers the question with no, so the tick has to come back.
    Do(*page, "chkGQJLFSGPQQ", {Says("取消该激励方式将会删除明细数据", Qt::Key_Escape)});
    EXPECT_TRUE(Find<QAbstractButton>(*page, "chkGQJLFSGPQQ")->isChecked());
    // This time the user agrees, but a head with 0 persons fails its check. The rows and the tick
    // go together or not at all, so both must still be there.
    Fill(*page, {{"edtLYPJRS", "0"}});
    Do(*page, "chkGQJLFSGPQQ", {Says("取消该激励方式将会删除明细数据"), Says("【近6个月平均人数】应大于0。")});
    EXPECT_TRUE(Find<QAbstractButton>(*page, "chkGQJLFSGPQQ")->isChecked()) << "as long as it has rows";
    EXPECT_EQ(Grid("vmrqpnlDeinfo")->model()->rowCount(), 1);
    Fill(*page, {{"edtLYPJRS", "40"}});
    Do(*page, "btnSave", {Says("保存成功。")});
    Click(*page, "btnExit");
    Settle();
    ASSERT_EQ(List()->model()->rowCount(), 1);
    Do("btnFSSB", {Says("发送申报")});
    EXPECT_FALSE(Find<QWidget>(Window(), "btnHQFK")->isEnabled()) << "the authority wants some time";
    SavePicture(Window(), "filing-deferrals");
}

// Nothing that the user has entered goes without his word, and nothing stays that nobody would find again.
TEST_F(FilingPageTest, AsksBeforeAFilingIsLeft)
{
    // Queries the store anew at each call, so it shows what was saved and not what is typed on the
    // page.
    const auto heads = [] {
        Ref<IItems> found;
        EXPECT_EQ(GetYHBAFQBADeclareInfoMgr()->QueryDeclareInfos(found, GlobalSystemBusinessInfo()->SDYF(), nullptr),
                  0);
        return found;
    };
    const Ref<IKRV_YHBA_FQBADeclareInfo> head = NewAward();
    ASSERT_EQ(heads()->GetCount(), 1);
    Open("300-10-01-00-00");
    ClickCell(List(), 0, 3);
    Click(Window(), "btn_Modify");
    QWidget *page = Find<QWidget>(Window(), "Tfrm_FQBAMgr");
    Fill(*page, {{"edtLXR", "Li"}});

    // Closing the list is the same question.
    auto *const list = dynamic_cast<Tfrm_CustomedViewer *>(Find<QWidget>(Window(), "Tfrm_FQBADeclare"));
    {
        // The driver must exist before CanClose() is called, because that call doesn't return
        // until its question has been answered.
        ModalDriver user{Presses("取消")};
        EXPECT_FALSE(list->CanClose());
        EXPECT_TRUE(user.Done());
    }
    EXPECT_EQ(Find<QLineEdit>(*page, "edtLXR")->text(), "Li");
    // The typed name is given up, and the stored one has to be untouched.
    Do(*page, "btnExit", {Presses("不保存")});
    EXPECT_EQ(heads()->At<IBusinessObject>(0)->GetPropValueByName("LXR"), "王芳");

    // One that was stored incomplete is left as it is.
    head->SetPropValueByName("DZ", "");
    const Ref<IItems> changed = MakeRef<TItems>();
    changed->Add(head.Get());
    // The manager takes a head without an address; it is the page that asks about it when it is
    // left.
    ASSERT_EQ(GetYHBAFQBADeclareInfoMgr()->SaveDeclareInfos(changed.Get(), {}, nullptr), 0);
    Settle();
    ClickCell(List(), 0, 3);
    Click(Window(), "btn_Modify");
    page = Find<QWidget>(Window(), "Tfrm_FQBAMgr");
    Do(*page, "btnExit", {Says("【地址】不能为空。是否继续操作？", Qt::Key_Escape)});
    EXPECT_EQ(heads()->GetCount(), 1);

    // Somebody has deleted it meanwhile.
    ASSERT_EQ(GetYHBAFQBADeclareInfoMgr()->SaveDeclareInfos(changed.Get(), "SAVETYPE=DELETE;", nullptr), 0);
    // The list was read before the deletion and still shows the row, so the loss comes to light
    // when the page is opened. The page appears all the same, but rows can't be added.
    ClickCell(List(), 0, 3);
    Do("btn_Modify", {Says("该备案已被删除。")});
    page = Find<QWidget>(Window(), "Tfrm_FQBAMgr");
    EXPECT_FALSE(Find<QWidget>(*page, "btn_Add")->isEnabled());
    Click(*page, "btnExit");
    Settle();
    // Leaving the page has brought the list up to date.
    EXPECT_EQ(List()->model()->rowCount(), 0);
}

// What was typed into the head counts for the rows at once, and no change of them takes it back.
TEST_F(FilingPageTest, KeepsTheTypedHeadBesideItsRows)
{
    (void)NewAward();
    Open("300-10-01-00-00");
    ClickCell(List(), 0, 3);
    Click(Window(), "btn_Modify");
    QWidget &page = *Find<QWidget>(Window(), "Tfrm_FQBAMgr");
    // Typed but not saved: the dialog below must take this price from the page, as the store still
    // has 12.35.
    Fill(page, {{"edtMGJG", "20"}});
    const auto edits = [](QWidget &dialog) {
        Fill(dialog, {{"edtCGFS", "1234567890"}});
        // 1234567890 times 20. The product is beyond the range of 32 bits, so it also shows that
        // no digits are lost on the way.
        EXPECT_EQ(Find<QLineEdit>(dialog, "edtJSJG")->text(), "24691357800.00");
        Click(dialog, "btnCancel");
    };
    ClickCell(Grid("pnlDetail"), 0, 2);
    // Cancelling a changed row brings up the question; agreeing to it stores the row, which the
    // second visit then reads back.
    Do(page, "btn_Modify", {edits, Says("数据已修改，是否保存？"), Says("保存成功。")});
    ClickCell(Grid("pnlDetail"), 0, 2);
    Do(page, "btn_Modify", {[](QWidget &dialog) {
           EXPECT_EQ(Find<QLineEdit>(dialog, "edtCGFS")->text(), "1234567890") << "whole";
           Click(dialog, "btnCancel");
       }});
}

// A filing waits in its list until the authority has accepted it, whatever month or day has come.
TEST_F(FilingPageTest, ShowsOldFilingsThatAreOpen)
{
    // Of the two filings in each family the first is to be accepted and the second stays open.
    const QStringList accepted = {NewAward()->WYSBH(), NewListed("Li")->At<IFiling>(0)->WYSBH()};
    (void)NewAward();
    (void)NewListed("Wang");
    // Written straight into the table and without a WHERE, so the old month and day reach the four
    // filings made above. The two listed in accepted get state 2, the others state 0.
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    ASSERT_TRUE(command->Execute("UPDATE KRV_YHBA_SBB SET SDYF='202401',BASJ='2024-01-30 09:00:00',"
                                 "ZT=CASE WHEN WYSBH IN (?,?) THEN 2 ELSE 0 END",
                                 {accepted[0], accepted[1]}));
    for (const char *view : {"300-10-01-00-00", "300-10-02-00-00"}) {
        Open(view);
        // One of two is left in each list: the accepted one is hidden because of its age, the open
        // one stays despite the same dates.
        ASSERT_EQ(List()->model()->rowCount(), 1) << view;
        EXPECT_TRUE(Line(List(), 0).contains("未申报")) << qPrintable(Line(List(), 0));
    }
}

// What wasn't stored is still new: the next 保存 tries again.
TEST_F(FilingPageTest, TriesAFailedSaveAgain)
{
    (void)NewAward();
    Open("300-10-01-00-00");
    ClickCell(List(), 0, 3);
    Click(Window(), "btn_Modify");
    QWidget &page = *Find<QWidget>(Window(), "Tfrm_FQBAMgr");
    const auto edits = [&](QWidget &dialog) {
        Fill(dialog, {{"edtGQJLSJ", Day(0)}}); // now the award of the other row
        // Two clicks on purpose: the refused save must leave the row marked as changed, or the
        // second click would have nothing to store and bring no message.
        Click(dialog, "btnSave");
        Click(dialog, "btnSave");
        // No other row has this day, so the save goes through, and the cancel after it has nothing
        // left to ask.
        Fill(dialog, {{"edtGQJLSJ", Day(-2)}});
        Click(dialog, "btnSave");
        Click(dialog, "btnCancel");
    };
    ClickCell(Grid("pnlDetail"), 1, 2);
    Do(page, "btn_Modify", {edits, Says("该人员已在本备案表中。"), Says("该人员已在本备案表中。"), Says("保存成功。")});
    EXPECT_TRUE(Line(Grid("pnlDetail"), 1).contains(Day(-2))) << qPrintable(Line(Grid("pnlDetail"), 1));
}

// Months of employment belong to all rows of a person, and count as a change by themselves.
TEST_F(FilingPageTest, MendsARefusedFiling)
{
    IKRV_YHBA_DYBAManager &manager = *GetYHBADYBAManager();
    // This contact makes the authority turn the filing down, as the state in the list shows below.
    const Ref<IItems> heads = NewListed("退回");
    ASSERT_EQ(manager.SendDeclare(heads.Get(), nullptr), 0);
    ASSERT_EQ(manager.GetFeedback(heads.Get(), nullptr), 0);

    Open("300-10-02-00-00");
    EXPECT_TRUE(Line(List(), 0).endsWith("申报失败|反馈信息")) << qPrintable(Line(List(), 0));
    Click(Window(), "btn_Modify");
    QWidget &page = *Find<QWidget>(Window(), "Tfrm_DYBADetailViewMgr");
    // The head is changed as well, so that the filing and a row of it are mended in one visit.
    Fill(page, {{"edtLXR", "Li"}});
    ClickCell(Grid("vmrqpnlDeinfo"), 0, 2);
    Do(page, "btn_Modify",
       {[&](QWidget &dialog) {
            EXPECT_EQ(Find<QLineEdit>(dialog, "edtRZSGYS")->text(), "12.00");
            // The one field changed in this dialog; the question after the cancel shows that it
            // counts as a change.
            Fill(dialog, {{"edtRZSGYS", "13"}});
            SavePicture(dialog, "filing-listed-edit");
            Click(dialog, "btnCancel");
        },
        Says("您是否保存当前修改？"), Says("保存成功")});
    EXPECT_TRUE(Line(Grid("vmrqpnlDeinfo"), 0).contains("|13.00|")) << qPrintable(Line(Grid("vmrqpnlDeinfo"), 0));
    Click(page, "btnExit");
    Settle();
    Do("btnFSSB", {Says("发送申报")});
    // A refused filing may be sent again once it is mended, and the link to the former feedback
    // stays in its line.
    EXPECT_TRUE(Line(List(), 0).endsWith("申报处理中|反馈信息")) << qPrintable(Line(List(), 0));
}

// What follows from a field appears while the user types; he may overwrite it.
TEST_F(FilingPageTest, ComputesWhileTyping)
{
    // The cases by their numbers: (12.5 - 10) * 1000 = 2500. A price of 13 above 12.5 would give a
    // negative amount and counts as 0. With a quantity of 0 nothing is computed and the typed 7
    // stays. 12.5 percent of 100000 is 12500, and a fifth of that is 2500. A fifth of 100.02 is
    // 20.004, rounded to 20.00.
    struct {
        int kind;
        Texts typed;
        const char *field, *result;
    } cases[] = {
        {ikOptions, {{"edtXQRGJG", "10"}, {"edtSCJG", "12.5"}, {"edtXQRGSL", "1000"}}, "edtYNSSDE", "2500.00"},
        {ikOptions, {{"edtXQRGJG", "13"}, {"edtSCJG", "12.5"}, {"edtXQRGSL", "1000"}}, "edtYNSSDE", "0.00"},
        {ikOptions, {{"edtYNSSDE", "7"}, {"edtXQRGJG", "10"}, {"edtXQRGSL", "0"}}, "edtYNSSDE", "7.00"},
        {ikCapital, {{"edtCGBL", "12.5"}}, "edtJSJG", "12500.00"},
        {ikCapital, {{"edtCGBL", "12.5"}}, "edtYNSSDE", "2500.00"},
        {ikCapital, {{"edtJSJG", "100.02"}}, "edtYNSSDE", "20.00"},
    };
    // The order of storing decides the rows of the list: options come first and capital second,
    // which the click in the loop below counts on.
    for (const int kind : {ikOptions, ikCapital}) {
        const Ref<IKRV_YHBA_FQBADeclareInfo> head = GetYHBAFQBADeclareInfoMgr()->NewDeclareInfo(kind);
        // 60000 and 40000 add up to the 100000 of which the capital cases take their share.
        for (const auto &[field, value] : {std::pair("GXJSQYZSBH", "GR2024"),
                                           {"DZ", "甲"},
                                           {"LXR", "王芳"},
                                           {"DH", "58990000"},
                                           {"GBZE", "10000000"},
                                           {"NXSE", "1"},
                                           {"ZCZE", "1"},
                                           {"YGRS", "1"},
                                           {"WFPLRZZJE", "60000"},
                                           {"ZBGJZZJE", "40000"}})
            head->SetPropValueByName(field, value);
        const Ref<IItems> heads = MakeRef<TItems>();
        heads->Add(head.Get());
        ASSERT_EQ(GetYHBAFQBADeclareInfoMgr()->SaveDeclareInfos(heads.Get(), {}, nullptr), 0);
    }
    Open("300-10-01-00-00");
    for (const auto &one : cases) {
        ClickCell(List(), one.kind == ikOptions ? 0 : 1, 3);
        Click(Window(), "btn_Modify");
        QWidget &page = *Find<QWidget>(Window(), "Tfrm_FQBAMgr");
        Do(page, "btn_Add",
           {[&](QWidget &dialog) {
                Fill(dialog, one.typed);
                // Leaving the last field lets it finish its input before the result is read.
                Find<QWidget>(dialog, "edt_XM")->setFocus();
                EXPECT_EQ(PropertyText::ToMoney(Find<QLineEdit>(dialog, one.field)->text()).ToText(), one.result);
                // Escape at the question keeps the dialog open, so a second cancel is needed; it
                // discards the row, and no case leaves data behind for the next.
                Click(dialog, "btnCancel");
                EXPECT_TRUE(dialog.isVisible()) << "whoever gives up the question stays";
                Click(dialog, "btnCancel");
            },
            Says("数据已修改，是否保存？", Qt::Key_Escape), Presses("不保存")});
        Click(page, "btnExit");
        Settle();
    }
}

// Another kind is another filing: the one that was begun goes when the user doesn't want it.
TEST_F(FilingPageTest, DropsAFilingOfTheWrongKind)
{
    // Counts what the store holds for the current month, whatever the page shows.
    const auto stored = [] {
        Ref<IItems> found;
        EXPECT_EQ(GetYHBAFQBADeclareInfoMgr()->QueryDeclareInfos(found, GlobalSystemBusinessInfo()->SDYF(), nullptr),
                  0);
        return found->GetCount();
    };
    Open("300-10-01-00-00");
    Click(Window(), "btn_Add");
    QWidget &page = *Find<QWidget>(Window(), "Tfrm_FQBAMgr");
    Fill(page,
         {{"edtGXJSQYZSBH", "GR1"},
          {"edtDZ", "Road"},
          {"edtLXR", "Wang"},
          {"edtDH", "58990000"},
          {"edtGBZE", "10"},
          {"edtMGJG", "12"}});
    // The head is stored before the row dialog opens, so one filing exists although the dialog is
    // cancelled.
    Do(page, "btn_Add", {[](QWidget &dialog) { Click(dialog, "btnCancel"); }});
    ASSERT_EQ(stored(), 1);
    // Setting the index from code doesn't emit activated(), which Qt sends for a choice by the
    // user, so it is emitted by hand. The driver comes first because the question blocks that
    // emit.
    const auto choose = [&](const char *answer) {
        ModalDriver user{Presses(answer)};
        auto *const kinds = Find<QComboBox>(page, "cbbFQBALB");
        kinds->setCurrentIndex(1);
        emit kinds->activated(1);
        EXPECT_TRUE(user.Done());
    };
    // Cancelling keeps the filing; answering no deletes it from the store and switches the page to
    // the form of the other kind.
    choose("取消");
    EXPECT_EQ(stored(), 1);
    choose("否");
    EXPECT_EQ(stored(), 0);
    EXPECT_TRUE(Find<QWidget>(page, "edtNXSE")) << "the other form";
    // Nothing of it is stored yet, and it goes only when the user says so.
    Fill(page, {{"edtDZ", "Road"}});
    Do(page, "btnExit", {Presses("取消")});
    EXPECT_EQ(Find<QLineEdit>(page, "edtDZ")->text(), "Road");
    Do(page, "btnExit", {Presses("不保存")});
    Settle();
    EXPECT_TRUE(List()->isVisible());
    EXPECT_EQ(stored(), 0);
}

// The yearly report of deferred shares has a row for each person, whichever forms of incentive he had.
TEST_F(FilingPageTest, ReportsTheYearOfAnyForm)
{
    Open("300-10-02-00-00");
    Click(Window(), "btn_Add");
    QWidget &page = *Find<QWidget>(Window(), "Tfrm_DYBADetailViewMgr");
    auto *const tables = Find<QComboBox>(page, "cbbDYBALB");
    // Looked up by its text, so the test doesn't depend on the order of the entries.
    tables->setCurrentIndex(tables->findText("递延纳税情况年度报告表"));
    emit tables->activated(tables->currentIndex());
    Click(page, "chkGQJLFSXZXGP");
    const auto edits = [](QWidget &dialog) {
        PickPerson(dialog, "edtEdtXM", Name(0));
        Fill(dialog, {{"edtXZXGP_ZRGS", "100"}, {"edtXZXGP_SYGS", "300"}, {"edtXZXGP_ZRCGBL", "1.5"}});
        EXPECT_FALSE(Find<QWidget>(dialog, "edtGPQQ_ZRGS")->isEnabled()) << "not chosen";
        // Follows from the 1.5 typed above; the field is a result and takes no input itself.
        EXPECT_EQ(Find<QLineEdit>(dialog, "edtZTQK_ZRCGBL")->text(), "1.5000%");
        EXPECT_FALSE(Find<QWidget>(dialog, "edtZTQK_ZRCGBL")->isEnabled()) << "what was typed there would be lost";
        SavePicture(dialog, "deferral-report");
        Click(dialog, "btnSave");
    };
    Do(page, "btn_Add", {edits, Says("保存成功")});
    QTreeView *const rows = Grid("vmrqpnlDeinfo");
    EXPECT_TRUE(Line(rows, 0).endsWith("|100|1.5000|300|0.0000|0.00")) << qPrintable(Line(rows, 0));
    // The row belongs to the person and not to the form of incentive, so unticking sets its
    // figures to 0 and leaves the row in place. In FilesDeferredOptions the question speaks of
    // deleting the rows instead.
    Do(page, "chkGQJLFSXZXGP", {Says("取消勾选将会清除对应的明细数据")});
    EXPECT_TRUE(Line(rows, 0).endsWith("|0|0.0000|0|0.0000|0.00")) << qPrintable(Line(rows, 0));
}

// Neither leaving the dialog by Escape, nor a send or a deletion behind the back of the page, may
// lose input or let the user work on what can't be stored.
TEST_F(FilingPageTest, LosesNothingOfADeferral)
{
    const Ref<IItems> heads = NewListed("Li");
    Open("300-10-02-00-00");
    Click(Window(), "btn_Modify");
    QWidget &page = *Find<QWidget>(Window(), "Tfrm_DYBADetailViewMgr");
    Fill(page, {{"edtLXR", "Wang"}});
    ClickCell(Grid("vmrqpnlDeinfo"), 0, 2);
    // One field is as it was again, the other isn't.
    Do(page, "btn_Modify",
       {[](QWidget &dialog) {
            // The stored values are 10 and 100. edtXQGS goes to 200 and back to 100, which must
            // not make the dialog forget that edtXQRSJ is still changed.
            Fill(dialog, {{"edtXQRSJ", "11"}, {"edtXQGS", "200"}});
            Fill(dialog, {{"edtXQGS", "100"}});
            QTest::keyClick(&dialog, Qt::Key_Escape);
        },
        Says("您是否保存当前修改？"), Says("保存成功")});
    EXPECT_TRUE(Line(Grid("vmrqpnlDeinfo"), 0).contains("|11.00|")) << qPrintable(Line(Grid("vmrqpnlDeinfo"), 0));
    EXPECT_EQ(Find<QLineEdit>(page, "edtLXR")->text(), "Wang");

    // It was sent meanwhile: what can't be stored isn't worked on.
    IKRV_YHBA_DYBAManager &manager = *GetYHBADYBAManager();
    // Sent through the manager while the page is open, so the buttons have to look at the present
    // state and not at the one the page was opened with.
    ASSERT_EQ(manager.SendDeclare(heads.Get(), nullptr), 0);
    for (const char *button : {"btn_Add", "btn_Modify"}) {
        ClickCell(Grid("vmrqpnlDeinfo"), 0, 2);
        Do(page, button, {Says("该备案已申报，不能修改。")});
    }
    Click(page, "btnExit");
    Settle();

    // Another one is gone when it is to be opened.
    const Ref<IItems> gone = NewListed("Wang");
    // The new filing was stored without the list knowing, so it has to be searched again to show
    // both.
    Click(Window(), "btnSearch");
    ASSERT_EQ(List()->model()->rowCount(), 2);
    ClickCell(List(), 1, 3);
    // Deleted after the search, so its line is still there to be clicked.
    ASSERT_EQ(manager.SaveDeclareItems(gone.Get(), "SAVETYPE=DELETE;", nullptr), 0);
    Do("btn_Modify", {Says("该备案已被删除。")});
    QWidget &empty = *Find<QWidget>(Window(), "Tfrm_DYBADetailViewMgr");
    // A page without its filing offers nothing that would change or store data; leaving it is what
    // remains.
    for (const char *button : {"btnSave", "btn_Add", "btn_Modify", "btn_Del", "btn_Import"})
        EXPECT_FALSE(Find<QWidget>(empty, button)->isEnabled()) << button;
    Click(empty, "btnExit");
    Settle();
    // The filing that was sent is still there; the deleted one has gone from the list.
    EXPECT_EQ(List()->model()->rowCount(), 1);
}
