/*
 * Drives instalment filings, each a head with rows of persons, from saving through sending and
 * feedback to Excel sheets. Heads and rows have a manager each: a head must be stored before its
 * rows, and saving rows keeps the head's count of persons up to date. Sending takes heads only,
 * checks them together with their stored rows, and leaves two states on the head that decide what
 * may still be changed. Each manager has its own error info, so Said() goes with calls on heads
 * and RowsSaid() with calls on rows.
 */
#include "FilingsTest.h"
#include "fixtures/Workbook.h"
#include "frame/ExchangeInfos.h"
#include "frame/Gbk.h"
#include "interfaces/frame/IColumnInfos.h"

namespace {

// The states as the tests meet them: SBZT is 0 while a filing can be sent and 2 once it has gone
// out; CLZT is 5 while the answer is open, 3 when accepted and 4 when refused. A refused filing
// has SBZT 0 again.
class InstalmentTest : public FilingsTest {
protected:
    using Head = Ref<IKRV_YHBA_FQBADeclareInfo>;
    using Row = Ref<IKRV_YHBA_FQBAItem>;

    static IKRV_YHBA_FQBADeclareInfoMgr &Heads() { return *GetYHBAFQBADeclareInfoMgr(); }
    static IKRV_YHBA_FQBAManager &Rows() { return *GetYHBAFQBAManager(); }
    static std::string Said() { return Heads().GetErrorInfo()->GetMessage().toStdString(); }
    static std::string RowsSaid() { return Rows().GetErrorInfo()->GetMessage().toStdString(); }

    // One set of values that passes the checks of all three kinds. The caller's values come last
    // and win.
    static Head NewHead(int kind, Values values = {})
    {
        const Head head = Heads().NewDeclareInfo(kind);
        Set(head.Get(),
            {{"GXJSQYZSBH", "GR202431000015"},
             {"DZ", "川沙路1号"},
             {"LXR", "王芳"},
             {"DH", "58990000"},
             {"GBZE", "10,000,000.00"},
             {"MGJG", "12.35"},
             {"NXSE", "1000000"},
             {"ZCZE", "1000000"},
             {"YGRS", "40"},
             {"WFPLRZZJE", "500000.00"}});
        Set(head.Get(), values);
        return head;
    }
    // Its tax is paid at once.
    static Row NewRow(const Head &head, int person, Values values = {})
    {
        const Row row = Rows().NewItem(head->Kind());
        row->SetFiling(head.Get());
        row->SetPerson(Person(person));
        // The amounts fit the head: 20,000 shares at 12.35 are 247,000, and 20% of 50,000 is
        // 10,000. A test that changes the price or the shares has to change JSJG as well. Options
        // get no defaults here.
        if (head->Kind() == ikAwards)
            Set(row.Get(), {{"GQJLSJ", Day(0)}, {"CGFS", "20000"}, {"JSJG", "247000"}, {"YNSSDE", "32480"}});
        else if (head->Kind() == ikCapital)
            Set(row.Get(), {{"CGBL", "10"}, {"JSJG", "50000"}, {"YNSSDE", "10000"}});
        Set(row.Get(), values);
        // Comes after the caller's values so that a changed tax is still planned in full. For the
        // same reason a plan passed in values would be overwritten in its first instalment; it has
        // to be set on the finished row.
        Set(row.Get(), {{"JXJNSJ_1", Day(0)}, {"JXJNSE_1", row->YNSSDE().ToText()}});
        return row;
    }
    static Head SavedHead(int kind, Values values = {})
    {
        const Head head = NewHead(kind, values);
        EXPECT_EQ(Heads().SaveDeclareInfos(List(head.Get()).Get(), "SAVETYPE=INSERT;", nullptr), 0) << Said();
        return head;
    }
    // Puts all rows into one call, so they are checked and counted together.
    template <class... Items>
    static int SaveRows(Items... rows)
    {
        return Rows().SaveItems(0, List(rows.Get()...).Get(), "SAVETYPE=INSERT;", nullptr);
    }
    // A whole filing of one person.
    static Head Filed(int kind = ikAwards, int person = 0, Values values = {})
    {
        // Only the values of the head can be changed here; the row has its defaults.
        const Head head = SavedHead(kind, values);
        EXPECT_EQ(SaveRows(NewRow(head, person)), 0) << RowsSaid();
        return head;
    }
    static int Send(const Head &head) { return Heads().SendDeclare(List(head.Get()).Get(), nullptr); }
    static int Feedback(const Head &head) { return Heads().GetFeedback(List(head.Get()).Get(), nullptr); }
    static int Remove(const Head &head)
    {
        return Heads().SaveDeclareInfos(List(head.Get()).Get(), "SAVETYPE=DELETE;", nullptr);
    }
    // A filing without rows, or one that has been deleted, gives an empty list and no error.
    static Ref<IItems> RowsOf(const Head &head)
    {
        Ref<IItems> rows;
        EXPECT_EQ(Rows().QueryItems(rows, head.Get(), nullptr), 0) << RowsSaid();
        return rows;
    }
};

} // namespace

// Keys, numbers and counts belong to the store; who saved when and in which month never changes.
TEST_F(InstalmentTest, KeepsFilingsAndTheirPersons)
{
    const Head head = NewHead(ikAwards);
    // The key exists before the head is stored, so rows can refer to it early; they still can't be
    // saved before it.
    EXPECT_EQ(head->WYSBH().size(), 32);
    EXPECT_EQ(SaveRows(NewRow(head, 0)), -1) << "its filing isn't stored";
    EXPECT_EQ(RowsSaid(), "请先保存备案表。");
    // UPDATE also stores a head that isn't there yet.
    ASSERT_EQ(Heads().SaveDeclareInfos(List(head.Get()).Get(), "SAVETYPE=UPDATE;", nullptr), 0) << Said();
    const QString saved = Stored("BASJ", *head);
    EXPECT_EQ(saved, head->BASJ().toString("yyyy-MM-dd HH:mm:ss"));

    const Row first = NewRow(head, 0, {{"CGBL", "12.3456"}}), second = NewRow(head, 1);
    ASSERT_EQ(SaveRows(first, second), 0) << RowsSaid();
    EXPECT_EQ(RowsSaid(), "成功保存2条记录。");
    const Ref<IItems> rows = RowsOf(head);
    ASSERT_EQ(rows->GetCount(), 2);
    EXPECT_EQ(rows->At<IFilingRow>(0)->Person(), Person(0)) << "the person of the register";
    EXPECT_EQ(rows->At<IBusinessObject>(0)->GetPropValueByName("CGBL"), "12.3456");
    EXPECT_EQ(rows->At<IBusinessObject>(0)->GetPropValueByName("JXJNSJ_1"), Day(0));

    // An old object can't hit a row that came later.
    ASSERT_EQ(Rows().SaveItems(0, List(second.Get()).Get(), "SAVETYPE=DELETE;", nullptr), 0) << RowsSaid();
    ASSERT_EQ(SaveRows(NewRow(head, 2)), 0) << RowsSaid();
    // The row is already gone, so this returns 0 and must leave the new row alone: 2 - 1 + 1 = 2.
    ASSERT_EQ(Rows().SaveItems(0, List(second.Get()).Get(), "SAVETYPE=DELETE;", nullptr), 0) << RowsSaid();
    EXPECT_EQ(RowsOf(head)->GetCount(), 2);
    // Read from the table, which has followed the rows although the head itself wasn't saved
    // again.
    EXPECT_EQ(Stored("BARS", *head), "2");

    // Saving the head must not disturb the count of persons, which is checked below. A price that
    // was emptied comes back as 0.00.
    Set(head.Get(), {{"LXR", "李明"}, {"MGJG", ""}});
    ASSERT_EQ(Heads().SaveDeclareInfos(List(head.Get()).Get(), "SAVETYPE=UPDATE;", nullptr), 0) << Said();
    Ref<IItems> found;
    ASSERT_EQ(Heads().QueryDeclareInfos(found, head->SDYF(), nullptr), 0) << Said();
    ASSERT_EQ(found->GetCount(), 1);
    EXPECT_EQ(found->At<IBusinessObject>(0)->GetPropValueByName("LXR"), "李明");
    EXPECT_EQ(found->At<IBusinessObject>(0)->GetPropValueByName("MGJG"), "0.00");
    EXPECT_EQ(found->At<IFiling>(0)->BARS(), 2);
    ASSERT_EQ(Heads().QueryDeclareInfos(found, "201901", nullptr), 0) << Said();
    EXPECT_EQ(found->GetCount(), 0);

    // Who stands in a filing stays in the register.
    const Ref<INsrItems> persons = GetTaxNsrManager()->NewNsrItems();
    persons->AddNsrItem(Person(0));
    // Has to be tried while the head still exists, since its row is what holds the person.
    EXPECT_EQ(GetTaxNsrManager()->SaveNsrItems(persons.Get(), "SAVETYPE=DELETE;", nullptr), -1);
    EXPECT_EQ(Remove(head), 0) << Said();
    EXPECT_EQ(Remove(head), 0) << "what is gone is gone";
    // The rows go with their head.
    EXPECT_EQ(RowsOf(head)->GetCount(), 0);
}

// A filing is sent once, whatever happens to the answers.
TEST_F(InstalmentTest, LearnsWhatBecameOfASending)
{
    const Head head = Filed();
    // The filing arrives but its answer doesn't. The result is -1, yet the head must count as
    // sent, or the user would send it twice.
    m_authority.Fail("NA001", {.kind = Failure::LostReply});
    EXPECT_EQ(Send(head), -1);
    EXPECT_EQ(Said(),
              "股权奖励个人所得税分期缴纳备案表（备案时间：" + Stored("BASJ", *head).toStdString()
                  + "）：已发送，但未收到答复，请稍后获取反馈，请勿重复发送。");
    EXPECT_EQ(head->SBZT(), 2);
    EXPECT_EQ(head->CLZT(), 5);
    // From here until the feedback, sending, deleting and adding rows are all refused.
    EXPECT_EQ(Send(head), -1);
    EXPECT_NE(Said().find("未发送，已申报，无需重复申报"), std::string::npos) << Said();
    EXPECT_EQ(Remove(head), -1);
    EXPECT_EQ(Said(), "该备案已申报，不能删除。");
    EXPECT_EQ(SaveRows(NewRow(head, 1)), -1);
    EXPECT_EQ(RowsSaid(), "该备案已申报，不能修改。");

    // Here the question fails, not the filing. A prepared failure is used up by one call, so the
    // next feedback gets through.
    m_authority.Fail("NA002", {.kind = Failure::Refused, .errorMessage = "系统维护中"});
    EXPECT_EQ(Feedback(head), -1);
    EXPECT_EQ(head->CLZT(), 5) << "nothing has changed";
    EXPECT_EQ(Feedback(head), 0) << Said();
    EXPECT_EQ(head->CLZT(), 3);
    EXPECT_NE(Said().find("申报成功，备案编号：BA"), std::string::npos) << Said();
    EXPECT_EQ(m_authority.Count("filing", PracticeLogin::Company), 1);

    // An answer without a receipt tells as little; without a connection nothing has left, and it can be sent again.
    const Head unclear = Filed(ikAwards, 2);
    // Without a connection it is certain that nothing has left, so the stored state stays 0,
    // unlike after a lost answer.
    PracticeAuthority::Disconnect(m_system);
    EXPECT_EQ(Send(unclear), -1);
    EXPECT_NE(Said().find("未发送，没有连接到税务局，请检查网络后重试。"), std::string::npos) << Said();
    EXPECT_EQ(Stored("ZT", *unclear), "0");
    // Must come before the next sending, which has to reach the authority to get its odd answer.
    m_authority.Connect(m_system);
    // Claims success but carries no data, so it is treated like a lost answer.
    m_authority.Fail("NA001", {.kind = Failure::OtherReply, .text = R"({"type":"SUCCESS","data":null})"});
    EXPECT_EQ(Send(unclear), -1);
    EXPECT_NE(Said().find("已发送，但未收到答复，请稍后获取反馈，请勿重复发送。"), std::string::npos) << Said();
    EXPECT_EQ(unclear->CLZT(), 5);

    // One that never arrived can be sent again; should the first still come, it is refused.
    const Head other = Filed(ikAwards, 1);
    // A clear refusal, in contrast, shows that nothing was taken, and the head goes back to
    // unsent.
    m_authority.Fail("NA001", {.kind = Failure::Refused, .errorMessage = "系统维护中"});
    EXPECT_EQ(Send(other), -1);
    EXPECT_NE(Said().find("申报失败，原因：系统维护中"), std::string::npos) << Said();
    EXPECT_EQ(Stored("ZT", *other), "0") << "as before";
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    // Leaves the store as if the program had stopped in the middle of sending, under a number that
    // the authority has never seen.
    ASSERT_TRUE(command->Execute("UPDATE KRV_YHBA_SBB SET ZT=1,FSLSH='LOST' WHERE WYSBH=?", {other->WYSBH()}));
    EXPECT_EQ(Feedback(other), 0) << Said();
    EXPECT_NE(Said().find("税务局未收到该申报，请重新发送。"), std::string::npos) << Said();
    EXPECT_EQ(other->SBZT(), 0);
    // The feedback has also closed the number at the authority. Otherwise a late arrival could
    // stand beside the filing that is sent anew.
    EXPECT_TRUE(m_authority.Document("filingsent", "LOST")["dead"].toBool());
}

// What the authority sends back can be mended and sent again.
TEST_F(InstalmentTest, SendsARefusedFilingAgain)
{
    // The contact's name steers the answers: "returned" is refused at the first feedback, "under
    // review" is still open then and accepted at the second.
    const Head head = Filed(ikAwards, 0, {{"LXR", "退回"}}), waiting = Filed(ikAwards, 1, {{"LXR", "审核中"}});
    EXPECT_EQ(Heads().SendDeclare(List(head.Get(), waiting.Get()).Get(), nullptr), 0) << Said();
    EXPECT_EQ(Heads().GetFeedback(List(head.Get(), waiting.Get()).Get(), nullptr), 0) << Said();
    EXPECT_EQ(QString::fromStdString(Said()).count("\r\n"), 1) << "a line for each";
    EXPECT_EQ(waiting->CLZT(), 5);
    EXPECT_EQ(Feedback(waiting), 0) << Said();
    EXPECT_EQ(waiting->CLZT(), 3);

    EXPECT_EQ(head->SBZT(), 0);
    EXPECT_EQ(head->CLZT(), 4);
    // The answer has been fetched already, so the result is -1, but the reason for the refusal can
    // still be read.
    EXPECT_EQ(Feedback(head), -1) << "it has nothing new to ask";
    EXPECT_NE(Said().find("申报失败，原因：备案资料不完整，请补充后重新报送。"), std::string::npos) << Said();
    // Saving is allowed again because the refusal has put SBZT back to 0.
    Set(head.Get(), {{"LXR", "王芳"}});
    ASSERT_EQ(Heads().SaveDeclareInfos(List(head.Get()).Get(), "SAVETYPE=UPDATE;", nullptr), 0) << Said();
    EXPECT_EQ(head->CLZT(), 4) << "until it is sent again";
    EXPECT_EQ(Send(head), 0) << Said();
    EXPECT_EQ(Feedback(head), 0) << Said();
    EXPECT_EQ(head->CLZT(), 3);

    // The same once more is a repeated filing.
    const Head again = Filed();
    EXPECT_EQ(Send(again), 0) << Said();
    // 0 says that an answer was fetched, not that it was a good one: the filing is refused as a
    // double of the accepted one, whose number the message gives.
    EXPECT_EQ(Feedback(again), 0);
    EXPECT_NE(Said().find("与已受理的备案重复，备案编号：" + head->BABH().toStdString()), std::string::npos) << Said();
}

TEST_F(InstalmentTest, SendsOnlyWhatIsComplete)
{
    const Head empty = SavedHead(ikAwards), unknown = SavedHead(ikAwards), good = Filed();
    // The row can still be saved without this number; only the sending demands it.
    Person(3)->SetZRRDZDAH({});
    ASSERT_EQ(SaveRows(NewRow(unknown, 3)), 0) << RowsSaid();
    // One filing that goes out is enough for the result 0. The two others are told only in the
    // message, which has a line for each head in the order of the list.
    EXPECT_EQ(Heads().SendDeclare(List(empty.Get(), unknown.Get(), good.Get()).Get(), nullptr), 0) << Said();
    const QStringList lines = Heads().GetErrorInfo()->GetMessage().split("\r\n");
    ASSERT_EQ(lines.size(), 3) << Said();
    EXPECT_TRUE(lines[0].endsWith("未发送，没有明细数据")) << Said();
    EXPECT_TRUE(lines[1].endsWith("请先在【人员信息采集】中报送：" + Person(3)->XM())) << Said();
    EXPECT_TRUE(lines[2].endsWith("税务局已接收。")) << Said();
    EXPECT_EQ(empty->SBZT() + unknown->SBZT(), 0);

    // Rows that have become wrong because the head was changed are noticed.
    const Head capital = Filed(ikCapital);
    // The row stays as it was saved with 50,000, which is now more than the 40,000 of the head.
    // Saving the head doesn't look at this, so the sending has to.
    Set(capital.Get(), {{"WFPLRZZJE", "40000.00"}});
    ASSERT_EQ(Heads().SaveDeclareInfos(List(capital.Get()).Get(), "SAVETYPE=UPDATE;", nullptr), 0) << Said();
    EXPECT_EQ(Send(capital), -1);
    EXPECT_NE(Said().find("计税金额合计【50000.00】大于转增股本金额【40000.00】。"), std::string::npos) << Said();
    const Head award = Filed(ikAwards, 1);
    // At 20.00 the 20,000 shares would be 400,000, but the row still says 247,000.
    Set(award.Get(), {{"MGJG", "20.00"}});
    ASSERT_EQ(Heads().SaveDeclareInfos(List(award.Get()).Get(), "SAVETYPE=UPDATE;", nullptr), 0) << Said();
    EXPECT_EQ(Send(award), -1);
    EXPECT_NE(Said().find("以下人员的计税金额不是每股价格与股份数之积，请修改：" + Person(1)->XM().toStdString()),
              std::string::npos)
        << Said();
}

TEST_F(InstalmentTest, ChecksHeads)
{
    // Each case changes a valid head; property is the name of the field that the message is about.
    // A blank counts as empty, and options need no price. Sales of 200,000,000.00 still pass for
    // ikCapital, while assets one cent above that don't.
    struct {
        int kind;
        Values change;
        const char *message, *property;
    } cases[] = {
        {ikAwards, {}, "", ""},
        {ikCapital, {}, "", ""},
        {ikOptions, {}, "", ""},
        {ikAwards, {{"DZ", " "}}, "【地址】不能为空。", "DZ"},
        {ikAwards, {{"GBZE", ""}}, "【总股本（实收资本）】应大于0。", "GBZE"},
        {ikAwards, {{"GQJGQDFF", "4"}}, "【其他合理方法】不能为空。", "GQJGQDFFXX"},
        {ikOptions, {{"MGJG", ""}}, "", ""},
        {ikCapital, {{"YGRS", "501"}}, "【员工人数】超过中小高新技术企业的标准。", "YGRS"},
        {ikCapital, {{"NXSE", "200000000.00"}}, "", ""},
        {ikCapital, {{"ZCZE", "200000000.01"}}, "【资产总额】超过中小高新技术企业的标准。", "ZCZE"},
    };
    for (const auto &one : cases) {
        QString message, property;
        // An empty message stands for a head that must pass.
        EXPECT_EQ(NewHead(one.kind, one.change)->Verify(message, property), !*one.message);
        EXPECT_EQ(message.toStdString(), one.message);
        EXPECT_EQ(property, one.property) << one.message;
    }
}

// A plan for 32,480.00 of an award on the first day of a year.
TEST_F(InstalmentTest, ChecksThePlan)
{
    const int year = QDate::currentDate().year();
    const auto day = [&](int years, const char *rest) { return QString::number(year + years) + rest; };
    // The lines are the instalments in order, each with its day and amount. Five times 6,496 is
    // 32,480. Empty instalments may stand before or between filled ones, but each filled one must
    // lie in a later year than the one before. The award's own year is the first of five, so the
    // last day of year + 4 passes and the next day doesn't. A sum that is 0.05 short is refused.
    struct {
        std::vector<std::pair<QString, const char *>> lines;
        QString message;
    } cases[] = {
        {{{day(0, "-04-15"), "6496"},
          {day(1, "-04-15"), "6496"},
          {day(2, "-04-15"), "6496"},
          {day(3, "-04-15"), "6496"},
          {day(4, "-12-31"), "6496"}},
         ""},
        {{{"", ""}, {day(0, "-12-01"), "32480"}}, ""},
        {{{day(0, "-12-01"), "16240"}, {"", ""}, {day(2, "-12-01"), "16240"}}, ""},
        {{{day(0, "-12-01"), "16240"}, {day(5, "-01-01"), "16240"}},
         QString("分期缴税不能超过5个公历年度，最晚为%1年12月31日。").arg(year + 4)},
        {{{day(0, "-04-15"), "16240"}, {day(0, "-12-15"), "16240"}}, "第2年的计划缴税时间应在上一次的下一年度或以后。"},
        {{{day(-1, "-12-31"), "32480"}}, "【第1年计划缴税时间】不能早于" + day(0, "-01-01") + "。"},
        {{{day(0, "-04-15"), "32479.95"}}, "计划缴税金额合计【32479.95】与应缴个人所得税【32480.00】不一致。"},
        {{{day(0, "-04-15"), ""}}, "第1年的计划缴税时间和金额应同时填写。"},
        {{{"", ""}, {"", "32480"}}, "第2年的计划缴税时间和金额应同时填写。"},
        {{}, "请填写分期缴税计划。"},
    };
    // One head is enough for all cases, because the rows are only checked and never stored.
    const Head head = NewHead(ikAwards);
    for (const auto &one : cases) {
        const Row row = NewRow(head, 0, {{"GQJLSJ", day(0, "-01-01")}});
        // NewRow has planned the whole tax for today. The case without lines would otherwise find
        // that plan instead of none.
        Set(row.Get(), {{"JXJNSJ_1", ""}, {"JXJNSE_1", ""}});
        for (size_t line = 0; line < one.lines.size(); ++line) {
            const QString number = QString::number(line + 1);
            row->SetPropValueByName("JXJNSJ_" + number, one.lines[line].first);
            row->SetPropValueByName("JXJNSE_" + number, one.lines[line].second);
        }
        QString message, property;
        EXPECT_EQ(row->Verify(message, property), one.message.isEmpty());
        EXPECT_EQ(message, one.message);
    }
}

TEST_F(InstalmentTest, ChecksRows)
{
    // A capital row may be off by a cent from 20% of 50,000: 10,000.01 passes and 10,000.02
    // doesn't. For awards the limit is 45% of 247,000, or 111,150.00, and a cent above it fails. A
    // day given as "0" counts as empty. In the full options case no purchase price is set, so 10
    // pieces at a market price of 5 give 50.
    struct {
        int kind;
        Values change;
        const char *message;
    } cases[] = {
        {ikAwards, {}, ""},
        {ikCapital, {}, ""},
        {ikCapital, {{"YNSSDE", "10000.01"}}, ""},
        {ikCapital, {{"YNSSDE", "10000.02"}}, "应缴个人所得税应为计税金额的20%。"},
        {ikCapital, {{"CGBL", "100.0001"}}, "【持股比例(0%-100%)】不能大于100%。"},
        {ikAwards, {{"YNSSDE", "111150.01"}}, "应缴个人所得税不能大于计税金额的45%。"},
        {ikAwards, {{"CGFS", ""}, {"CGBL", "1"}}, ""},
        {ikAwards, {{"CGFS", ""}}, "【获得股份数】和【持股比例（0%-100%）】至少填写一项。"},
        {ikAwards, {{"GQJLSJ", "0"}}, "【股权奖励时间】不能为空。"},
        {ikOptions, {}, "【有价证券种类】不能为空。"},
        {ikOptions,
         {{"YJZQZL", "股票"},
          {"YJZQMC", "甲"},
          {"XQRGSJ", "2016-01-05"},
          {"XQRGSL", "10"},
          {"SCJG", "5"},
          {"YNSSDE", "50"},
          {"FQYS", "6"}},
         ""},
    };
    for (const auto &one : cases) {
        QString message, property;
        EXPECT_EQ(NewRow(NewHead(one.kind), 0, one.change)->Verify(message, property), !*one.message);
        EXPECT_EQ(message.toStdString(), one.message);
    }
    // Awarded twice on different days is two awards; entered twice is a mistake.
    const Head head = Filed();
    // The same person on the same day as in the stored row.
    EXPECT_EQ(SaveRows(NewRow(head, 0)), -1);
    EXPECT_EQ(RowsSaid(), "该人员已在本备案表中。");
    EXPECT_EQ(SaveRows(NewRow(head, 0, {{"GQJLSJ", Day(-1)}})), 0) << RowsSaid();
    // Two rows but one person: the count is of persons, not of rows.
    EXPECT_EQ(Stored("BARS", *head), "1");
    const Ref<IItems> rows = RowsOf(head);
    // The rows meet their own stored copies here, which must not be taken for doubles.
    EXPECT_EQ(Rows().SaveItems(0, rows.Get(), "SAVETYPE=UPDATE;", nullptr), 0) << "nothing is its own double";
}

// An exported filing can be read again; a sheet with empty amounts is worked out.
TEST_F(InstalmentTest, ExportsAndImportsSheets)
{
    const Head head = Filed(ikCapital);
    ASSERT_EQ(SaveRows(NewRow(head, 1)), 0) << RowsSaid();
    (void)RowsOf(head);
    const QString file = m_folder.filePath("a.xls");
    // The export is given a kind and a file but no filing: it writes the rows of the query just
    // before, so that query must stay ahead of it.
    ASSERT_EQ(Rows().ExportExcel(ikCapital, file, nullptr), 0) << RowsSaid();

    ASSERT_TRUE(GetExcelService()->Open(file));
    const char *const sheet = "分期缴税信息";
    EXPECT_EQ(Cells(sheet, 2, {0, 1, 3, 4}), "地址/川沙路1号/联系人/王芳");
    EXPECT_EQ(Cells(sheet, 8, {0, 1, 5, 6}), "00002/李伟秀/10.0000/50000.00");
    // The sum of two rows of 50,000.00. The import has to leave this line out.
    EXPECT_EQ(Cells(sheet, 9, {0, 1, 5, 6}), "合计///100000.00");
    const Head other = SavedHead(ikCapital);
    TImportInfo info;
    // The info is a local object, so it keeps a reference of its own while the manager takes and
    // gives back others.
    info.AddRef();
    info.SetFileName(file);
    info.SetImportOption(ikCapital);
    // The tag names the filing that the rows will belong to; the exported one plays no part any
    // more.
    info.SetTag("WYSBH=" + other->WYSBH() + ";SDYF=" + other->SDYF() + ";");
    Ref<IItems> rows;
    ASSERT_EQ(Rows().ImportExcel(&info, rows, nullptr), 0) << RowsSaid();
    // Even a successful import answers with a result file, so the message is a path and not a
    // text.
    EXPECT_EQ(Rows().GetErrorInfo()->GetCode(), ecResultFile);
    ASSERT_EQ(rows->GetCount(), 2) << "nobody is called 合计";
    EXPECT_EQ(rows->At<IFilingRow>(1)->Person(), Person(1));
    EXPECT_EQ(rows->At<IBusinessObject>(1)->GetPropValueByName("JXJNSE_1"), "10000.00");
    EXPECT_EQ(RowsOf(other)->GetCount(), 0) << "nothing is stored before the user agrees";
    EXPECT_EQ(Rows().SaveItems(ikCapital, rows.Get(), "SAVETYPE=INSERT;", nullptr), 0) << RowsSaid();
    EXPECT_EQ(RowsOf(other)->GetCount(), 2);

    // The same sheet once more brings nobody twice.
    ASSERT_EQ(Rows().ImportExcel(&info, rows, nullptr), 0) << RowsSaid();
    // The list is filled anew and not added to: the two rows from before are gone, and both
    // persons of the sheet already stand in the filing.
    EXPECT_EQ(rows->GetCount(), 0);

    // The import option is still ikCapital, so a template for awards doesn't fit.
    info.SetFileName(Rows().GetTemplateFile(ikAwards));
    EXPECT_EQ(Rows().ImportExcel(&info, rows, nullptr), -1);
    EXPECT_EQ(RowsSaid(), "您选择的文件非系统模板，请下载系统导入模板填写。");
}

// A unit behind a heading doesn't matter. What isn't understood is named before anything is taken.
TEST_F(InstalmentTest, NamesHeadingsThatItDoesNotKnow)
{
    const Head head = SavedHead(ikOptions);
    const QString bought = QStringLiteral("行权/认购价格");
    // Fills a template under the given heading and imports it. Gives the worked-out YNSSDE if
    // exactly one row came out and the message otherwise, so one comparison covers both outcomes.
    const auto import = [&](const QString &heading, int lines = 1) {
        EXPECT_TRUE(GetExcelService()->Open(Rows().GetTemplateFile(ikOptions)));
        IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(0)->Cells();
        int headings = 0;
        // The captions aren't at a fixed line, so they are looked for by the first one.
        while (headings < cells.RowCount() && cells.Text(0, headings) != "工号")
            ++headings;
        for (int column = 0; column < cells.ColumnCount(); ++column) {
            const QString caption = cells.Text(column, headings).remove('*');
            for (const auto &[wanted, text] : {std::pair("证件类型", QString("居民身份证")),
                                               {"证件号码", Person(0)->ZZHM()},
                                               {"有价证券种类", "股票"},
                                               {"有价证券名称", "甲"},
                                               {"行权/认购时间", Day(-9)},
                                               {"行权/认购价格", "10"},
                                               {"行权/认购数量", "1000"},
                                               {"市场价格", "20"},
                                               {"分期月数", "6"}}) {
                // Writes the same text into each of the lines, which makes them exact doubles.
                for (int line = 1; caption == wanted && line <= lines; ++line)
                    cells.WriteText(column, headings + line, text);
            }
            if (caption == bought)
                cells.WriteText(column, headings, heading);
        }
        TImportInfo info;
        info.AddRef();
        info.SetFileName(m_folder.filePath("a.xls"));
        info.SetTag("WYSBH=" + head->WYSBH() + ";");
        EXPECT_TRUE(GetExcelService()->SaveAs(info.FileName()));
        Ref<IItems> rows;
        const int result = Rows().ImportExcel(&info, rows, nullptr);
        return result == 0 && rows->GetCount() == 1 ? rows->At<IBusinessObject>(0)->GetPropValueByName("YNSSDE")
                                                    : Rows().GetErrorInfo()->GetMessage();
    };
    // (20 - 10) * 1,000 = 10,000.00, and the unit in the heading is ignored.
    EXPECT_EQ(import(bought + "（元）"), "10000.00");
    EXPECT_EQ(import(bought, 2), "10000.00") << "the same line twice isn't two purchases";
    // The renamed column is both missing under its old name and unknown under its new one; both
    // are told at once.
    EXPECT_EQ(import("单价"),
              "缺少列【行权/认购价格】，没有内容时请保留空列。\n"
              "无法识别列【单价】，请改为导入模板中的列名，不需要的请删除。");
    // This unit can't be ignored, as the price would be wrong by a factor of 10,000. The import
    // refuses instead of converting.
    EXPECT_EQ(import(bought + "（万元）"), "列【行权/认购价格（万元）】的单位不是元，请换算后导入。");
}

// The template as a clerk fills it: what can be worked out may be left empty, a faulty line keeps nobody else out.
TEST_F(InstalmentTest, ImportsAFilledTemplate)
{
    const Head head = SavedHead(ikCapital);
    ASSERT_TRUE(GetExcelService()->Open(Rows().GetTemplateFile(ikCapital)));
    IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(0)->Cells();
    int headings = 0;
    while (headings < cells.RowCount() && cells.Text(0, headings) != "工号")
        ++headings;
    ASSERT_LT(headings, cells.RowCount());
    // A missing caption fails the test but gives column 0, so the remaining steps still run.
    const auto column = [&](const QString &caption) {
        for (int index = 0; index < cells.ColumnCount(); ++index) {
            if (cells.Text(index, headings).remove('*') == caption)
                return index;
        }
        ADD_FAILURE() << qPrintable(caption);
        return 0;
    };
    // Leaves the taxable amount and the tax empty, so the import has to work them out and compare
    // the tax with the plan.
    const auto write = [&](int line, const QString &number, const QString &rate, const QString &amount) {
        const QString day = QDate(QDate::currentDate().year() + 1, 3, 5).toString("yyyy/M/d");
        for (const auto &[caption, text] : {std::pair("证件类型", QString("居民身份证")),
                                            {"证件号码", number},
                                            {"持股比例(0%-100%)", rate},
                                            {"第1年计划缴税时间", day},
                                            {"第1年计划缴税金额", amount}})
            cells.WriteText(column(caption), headings + line, text);
    };
    write(1, Person(0)->ZZHM(), "12.3456%", "￥12，345.60");
    // Nobody in the register has this number.
    write(3, "110101199001011237", "1", "1000");
    // 1% of 500,000 is 5,000 and 20% of that is 1,000, so a plan of 999 doesn't agree.
    write(4, Person(1)->ZZHM(), "1", "999");
    write(5, Person(0)->ZZHM(), "12.3456", "12345.6");
    write(6, Person(2)->ZZHM(), "many", "1000");
    // A comma in this place is no thousands separator, so the amount is refused and not guessed.
    write(7, Person(3)->ZZHM(), "1", "1000,00");
    cells.WriteText(column("姓名"), headings + 8, "审核人：王芳");
    cells.WriteText(0, headings + 9, "合计"); // of a department
    write(10, Person(4)->ZZHM(), "1", "1000");
    cells.WriteText(column("证件号码"), headings + 11, "盖章");
    const QString file = m_folder.filePath("a.xls");
    ASSERT_TRUE(GetExcelService()->SaveAs(file));

    TImportInfo info;
    info.AddRef();
    info.SetFileName(file);
    info.SetTag("WYSBH=" + head->WYSBH() + ";");
    Ref<IItems> rows;
    // The result is 0 although five lines are faulty; they are only named in the report file.
    ASSERT_EQ(Rows().ImportExcel(&info, rows, nullptr), 0) << RowsSaid();
    ASSERT_EQ(rows->GetCount(), 2);
    EXPECT_EQ(rows->At<IFilingRow>(1)->Person(), Person(4));
    // 12.3456% of the head's 500,000 is 61,728.00, and 20% of that is the planned 12,345.60.
    EXPECT_EQ(rows->At<IBusinessObject>(0)->GetPropValueByName("JSJG"), "61728.00");
    EXPECT_EQ(rows->At<IBusinessObject>(0)->GetPropValueByName("YNSSDE"), "12345.60");
    QFile report(Rows().GetErrorInfo()->GetMessage());
    ASSERT_TRUE(report.open(QIODevice::ReadOnly));
    const std::string text = FromGbk(report.readAll()).toStdString();
    // One part for the totals, then one for each of the five faults; what couldn't be read as a
    // number is quoted in brackets.
    for (const char *part : {"共读取[7]条信息，其中[2]条信息正确", "在系统中不存在", "不一致", "该人员已在本备案表中。",
                             "[many]", "[1000,00]"})
        EXPECT_NE(text.find(part), std::string::npos) << part << " in " << text;
}
