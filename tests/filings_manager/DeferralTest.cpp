/*
 * Runs deferral filings from an in-memory head through its rows to the saved, sent and answered
 * state, and checks the exact messages on the way. A head is created by its table, saved, and then
 * gets rows whose data type must fit that table. Saving goes through the kind manager that the
 * head's BALB selects, while sending and feedback go through the common manager. Both leave their
 * text in one shared error info, so a message has to be read before the next call replaces it.
 * What one test files stays known to the authority for its later steps, which makes the order of
 * the filings part of the test.
 */
#include "FilingsTest.h"
#include "frame/ExchangeInfos.h"
#include "frame/Gbk.h"

namespace {

class DeferralTest : public FilingsTest {
protected:
    using Head = Ref<IKRV_YHBA_DYBADeclareItem>;
    using Row = Ref<IKRV_YHBA_DYBAItem>;

    static IKRV_YHBA_DYBAManager &Manager() { return *GetYHBADYBAManager(); }
    static IKRV_YHBA_DYBAKindManager &Kind(const Head &head) { return *Manager().GetKindManager(head->BALB()); }
    static std::string Said() { return Manager().GetErrorInfo()->GetMessage().toStdString(); }

    // The defaults make a head that passes the strict check for the tables used here, so a test
    // names just what it wants to differ. The given values are set last and therefore win over a
    // default of the same name.
    static Head NewHead(const char *table, Values values = {})
    {
        const Head head = Manager().GetKindManager(table)->NewDeclareItem();
        Set(head.Get(),
            {{"GQJLFSGPQQ", "1"},
             {"LYPJRS", "40"},
             {"GPDM", "600000"},
             {"JSCGMC", "甲"},
             {"JSCGLX", "1"},
             {"FZBM", "乙"},
             {"JSCGZSBH", "丙"},
             {"PGJ", "100"}});
        Set(head.Get(), values);
        return head;
    }
    static Head SavedHead(const char *table, Values values = {})
    {
        const Head head = NewHead(table, values);
        // EXPECT and not ASSERT, because the ASSERT macros return without a value and compile only
        // in void functions. A head that could not be saved is thus still returned, and the
        // failure shows up here with its message.
        EXPECT_EQ(Manager().SaveDeclareItems(List(head.Get()).Get(), "SAVETYPE=UPDATE;", nullptr), 0) << Said();
        return head;
    }
    // Builds a row in memory without saving it. The types DYBA0301 and DYBA0401 get no defaults
    // besides the person, so a DYBA0401 row made without values is incomplete, which some tests
    // rely on. The head and the data type must match, as the new row is used at once without a
    // check for null.
    static Row NewRow(const Head &head, const char *dataType, int person, Values values = {})
    {
        const Row row = Kind(head).NewDetailItem(head.Get(), dataType);
        row->SetPerson(Person(person));
        const QString type = QString::fromLatin1(dataType);
        if (type == "DYBA0101")
            Set(row.Get(), {{"SYR", Day(0, -2)}, {"XQR", Day(-1)}, {"KCSR", Day(0, 2)}, {"GS", "5000"}});
        else if (type == "DYBA0103")
            Set(row.Get(), {{"SYR", Day(0, -2)}, {"JJR", Day(-1)}, {"KCSR", Day(0, 2)}, {"GS", "5000"}});
        else if (type == "DYBA0201")
            Set(row.Get(), {{"RZSGYS", "12"}, {"XQR", Day(-1)}, {"XQRSJ", "10"}, {"XQGS", "100"}});
        else if (type == "DYBA0202")
            Set(row.Get(), {{"RZSGYS", "12"}, {"SYR", Day(-1)}, {"SYRSJ", "10"}, {"JLGPS", "100"}});
        else if (type == "DYBA0203")
            Set(row.Get(),
                {{"RZSGYS", "12"},
                 {"GPDJR", Day(-9)},
                 {"GPDJRSJ", "10"},
                 {"JJR", Day(-1)},
                 {"JJRSJ", "11"},
                 {"BPCJJS", "10"},
                 {"ZGPS", "10"}});
        // Set after the defaults, so that a case can overwrite one of them or empty it with "".
        Set(row.Get(), values);
        return row;
    }
    template <class... Items>
    static int Save(const Head &head, const Items &...rows)
    {
        // The rows go into one list and one call, so rows that belong together are seen together
        // by the manager. Calling Save again with a row that is already stored doesn't store it
        // twice, although the save type is INSERT.
        return Kind(head).SaveDetailItems(List(rows.Get()...).Get(), "SAVETYPE=INSERT;", nullptr);
    }
    static Ref<IKRV_YHBA_DYBAItems> RowsOf(const Head &head)
    {
        // Reads the rows back by the head's UNIQUEDECLAREID, so that the tests compare what was
        // stored and not the objects they still hold.
        const Ref<IKRV_YHBA_DYBAQueryCondition> condition = Manager().NewQueryCondition();
        condition->SetUNIQUEDECLAREID(head->UNIQUEDECLAREID());
        const Ref<IKRV_YHBA_DYBAItems> rows = Manager().NewDetailItems();
        EXPECT_EQ(Kind(head).LoadDetailItems(rows.Get(), condition.Get(), nullptr), 0) << Said();
        return rows;
    }
    // Sends it and gives the last line that the user reads.
    static std::string Declare(const Head &head)
    {
        // Feedback is asked for only after a successful sending. Otherwise the message of the
        // refused sending stays in place and is what gets returned.
        if (Manager().SendDeclare(List(head.Get()).Get(), nullptr) == 0) {
            EXPECT_EQ(Manager().GetFeedback(List(head.Get()).Get(), nullptr), 0) << Said();
        }
        // The two characters looked for take three bytes each in UTF-8, hence the 6. What remains
        // is everything behind their first occurrence, without the introduction that names the
        // filing.
        return Said().substr(Said().find("）：") + 6);
    }
    // Writes each stored row as the last digit of its data type followed by its group number: a
    // DYBA0203 row in group 1 becomes "31".
    static std::string Groups(const Head &head)
    {
        QStringList groups;
        const Ref<IKRV_YHBA_DYBAItems> rows = RowsOf(head);
        for (int index = 0; index < rows->GetCount(); ++index)
            groups << rows->At<IKRV_YHBA_DYBAItem>(index)->SJLB().right(1)
                    + QString::number(rows->At<IKRV_YHBA_DYBAItem>(index)->ZH());
        return groups.join(' ').toStdString();
    }
};

} // namespace

// What one person got belongs together, at most one row of each data type.
TEST_F(DeferralTest, GroupsRowsOfAPerson)
{
    const Head head = SavedHead("DYBA02");
    const Row options = NewRow(head, "DYBA0201", 0), restricted = NewRow(head, "DYBA0203", 0);
    ASSERT_EQ(Save(head, options, restricted), 0) << Said();
    EXPECT_EQ(Groups(head), "11 31");
    // Group 1 already holds a DYBA0201 row of this person, so a second one opens group 2 and reads
    // "12".
    ASSERT_EQ(Save(head, NewRow(head, "DYBA0201", 0)), 0) << Said();
    EXPECT_EQ(Groups(head), "11 31 12");
    // The two rows saved before come along once more and keep their places. Just the DYBA0202 row
    // is new, and it is expected in group 2.
    ASSERT_EQ(Save(head, options, restricted, NewRow(head, "DYBA0202", 0)), 0) << Said();
    EXPECT_EQ(Groups(head), "11 31 12 21") << "none twice";

    const Head other = SavedHead("DYBA02");
    // The same in a single call: the second DYBA0201 row of person 0 opens group 2, the DYBA0203
    // row still joins group 1, and person 1 starts again at group 1.
    ASSERT_EQ(Save(other, NewRow(other, "DYBA0201", 0), NewRow(other, "DYBA0201", 0), NewRow(other, "DYBA0203", 0),
                   NewRow(other, "DYBA0201", 1)),
              0)
        << Said();
    EXPECT_EQ(Groups(other), "11 12 31 11");
}

// An incomplete filing can be kept as long as nothing hangs on it, a wrong one can't.
TEST_F(DeferralTest, ChecksHeads)
{
    // The tag decides how strict the check is. With an empty tag a missing head count or form of
    // incentive passes, with TAG_ADD it is refused. The case with both GQJLFSGQJL and BDGSSFXZXHY
    // fails even with an empty tag, because these two values contradict each other, while
    // BDGSSFXZXHY alone passes.
    struct {
        const char *table;
        Values change;
        const char *tag, *message;
    } cases[] = {
        {"DYBA01", {}, "TAG_ADD", ""},
        {"DYBA01", {{"LYPJRS", ""}}, "", ""},
        {"DYBA01", {{"LYPJRS", ""}}, "TAG_ADD", "【近6个月平均人数】应大于0。"},
        {"DYBA01", {{"GQJLFSGPQQ", "0"}}, "", ""},
        {"DYBA01", {{"GQJLFSGPQQ", "0"}}, "TAG_ADD", "请选择股权激励方式。"},
        {"DYBA01", {{"GQJLFSGQJL", "1"}, {"BDGSSFXZXHY", "1"}}, "", "限制性行业的股权奖励不能递延纳税。"},
        {"DYBA01", {{"BDGSSFXZXHY", "1"}}, "", ""},
        {"DYBA02", {{"GPDM", ""}}, "TAG_ADD", "【股票代码】不能为空。"},
        {"DYBA03", {{"JSCGLX", "0"}}, "TAG_ADD", "【技术成果类型】不能为空。"},
        {"DYBA03", {{"PGJ", "0"}}, "TAG_ADD", "【评估价】应大于0。"},
        {"DYBA04", {{"GQJLFSGPQQ", "0"}}, "TAG_ADD", "请选择递延纳税股票（权）形式。"},
    };
    for (const auto &one : cases) {
        QString message, property;
        // An empty expected message stands for success, so the return value is derived from it:
        // Verify must be true exactly when nothing is to be told.
        EXPECT_EQ(NewHead(one.table, one.change)->Verify(message, property, one.tag), !*one.message);
        EXPECT_EQ(message.toStdString(), one.message) << one.table << one.tag;
    }
    // An empty choice writes -1.
    const Head head = NewHead("DYBA01", {{"BGSSFXZXHY", "-1"}});
    EXPECT_EQ(head->GetPropValueByName("BGSSFXZXHY"), "");
}

TEST_F(DeferralTest, ChecksRows)
{
    // KCSR must lie at least three years after SYR and one year after XQR, and the later day
    // counts. From 2024-02-29 three years lead to 2027-02-28, as 2027 has no 29 February; that is
    // later than 2026-06-30. With 2022-05-10 and 2025-03-31 the second rule wins: 2026-03-31
    // against 2025-05-10. XQR itself may be at most ten years after SYR, and not before
    // 2016-09-01.
    struct {
        const char *table, *dataType;
        // The DYBA0201 case of 2022-12-31 has twelve months to pay, which end on 2023-12-31,
        // whereas a recent exercise gets 36 months in the test of sending. For DYBA0401 a total
        // such as ZTQK_ZRGS doesn't count as an entry, but the smallest share of a single form,
        // 0.0001, does.
        Values change;
        const char *message;
    } cases[] = {
        {"DYBA01", "DYBA0101", {{"SYR", "2024-02-29"}, {"XQR", "2025-06-30"}, {"KCSR", "2027-02-28"}}, ""},
        {"DYBA01",
         "DYBA0101",
         {{"SYR", "2024-02-29"}, {"XQR", "2025-06-30"}, {"KCSR", "2027-02-27"}},
         "【可出售日】不能早于2027-02-28。"},
        {"DYBA01",
         "DYBA0101",
         {{"SYR", "2022-05-10"}, {"XQR", "2025-03-31"}, {"KCSR", "2026-03-30"}},
         "【可出售日】不能早于2026-03-31。"},
        {"DYBA01",
         "DYBA0101",
         {{"SYR", "2015-05-10"}, {"XQR", "2025-05-11"}, {"KCSR", "2027-01-01"}},
         "【行权日】不能晚于2025-05-10。"},
        {"DYBA01",
         "DYBA0101",
         {{"SYR", "2015-05-10"}, {"XQR", "2016-08-31"}, {"KCSR", "2027-01-01"}},
         "【行权日】不能早于2016-09-01。"},
        {"DYBA01", "DYBA0101", {{"GS", ""}}, "【股数】和【持股比例(0%-100%)】至少填写一项。"},
        {"DYBA01", "DYBA0101", {{"GS", ""}, {"CGBL", "1.5"}}, ""},
        {"DYBA01", "DYBA0101", {{"QDCB", "-1"}}, "【取得成本】不能小于0。"},
        {"DYBA01", "DYBA0103", {{"SYR", ""}}, "【授予日】不能为空。"},
        {"DYBA02", "DYBA0201", {}, ""},
        {"DYBA02", "DYBA0201", {{"XQJ", "10.01"}}, "【行权价】不能大于【行权日市价】。"},
        {"DYBA02", "DYBA0201", {{"XQR", "2022-12-31"}}, "延期缴税期限已于2023-12-31届满，不能备案。"},
        {"DYBA02", "DYBA0203", {{"BPCJJS", "11"}}, "【本批次解禁数】不能大于【总股票数】。"},
        {"DYBA02", "DYBA0202", {{"RZSGYS", "0"}}, "【任职受雇月数】应大于0。"},
        {"DYBA03", "DYBA0301", {{"GS", "10"}}, "【持股比例(0%-100%)】应大于0。"},
        {"DYBA04", "DYBA0401", {{"ZTQK_ZRGS", "9"}}, "请填写递延纳税情况。"},
        {"DYBA04", "DYBA0401", {{"GPQQ_SYCGBL", "0.0001"}}, ""},
    };
    for (const auto &one : cases) {
        QString message;
        EXPECT_EQ(NewRow(NewHead(one.table), one.dataType, 0, one.change)->Verify(message), !*one.message);
        EXPECT_EQ(message.toStdString(), one.message) << one.dataType;
    }
    // A data type of another table gives null and no row, which is why the helper for rows needs a
    // fitting pair.
    EXPECT_FALSE(Kind(NewHead("DYBA01")).NewDetailItem(NewHead("DYBA01").Get(), "DYBA0201"));
}

// A yearly report tells what became of shares that were filed before.
TEST_F(DeferralTest, SendsFilingsAndTheirReport)
{
    // With 20 employees the limit of 30% is 6 persons. The filings have 4 and 3 persons, each
    // within the limit; the second is refused because both together make 7.
    const Head first = SavedHead("DYBA01", {{"LYPJRS", "20"}}), second = SavedHead("DYBA01", {{"LYPJRS", "20"}});
    ASSERT_EQ(Save(first, NewRow(first, "DYBA0101", 0), NewRow(first, "DYBA0101", 1), NewRow(first, "DYBA0101", 2),
                   NewRow(first, "DYBA0101", 3)),
              0)
        << Said();
    // The 27 bytes are nine characters of three bytes each. The number behind them differs from
    // run to run and is left out.
    EXPECT_EQ(Declare(first).substr(0, 27), "申报成功，备案编号") << Said();
    ASSERT_EQ(Save(second, NewRow(second, "DYBA0101", 4), NewRow(second, "DYBA0101", 5), NewRow(second, "DYBA0101", 6)),
              0)
        << Said();
    EXPECT_EQ(Declare(second), "申报失败，原因：激励对象7人，超过近6个月平均人数20人的30%。");

    // Files a new yearly report for person 0 with 1000 shares transferred and the given number
    // left. The sum of both is held against the 5000 shares filed before: 1000 + 5000 = 6000 is
    // too much, 1000 + 4000 just fits. Refused reports don't count, so the next one starts from
    // the same 5000.
    const auto report = [&](const char *left, Values more = {}) {
        const Head head = SavedHead("DYBA04");
        const Row row = NewRow(head, "DYBA0401", 0, {{"GPQQ_ZRGS", "1000"}, {"GPQQ_SYGS", left}});
        Set(row.Get(), more);
        EXPECT_EQ(Save(head, row), 0) << Said();
        return Declare(head);
    };
    const std::string name = Person(0)->XM().toStdString();
    EXPECT_EQ(report("5000"), "申报失败，原因：【" + name + "】的【股票期权】共6000股，超过已备案的5000股。");
    EXPECT_EQ(report("4000", {{"JSRG_SYGS", "1"}}),
              "申报失败，原因：【" + name + "】没有【技术成果投资入股】的递延纳税备案。");
    // He has got another document since, and with it another number; his shares are the same.
    const QString archive = Person(0)->ZRRDZDAH(), fresh = "319999999999999999", company = PracticeLogin::Company;
    // The owner is what connects two numbers of one person. The new number is registered with the
    // same owner, so that the authority can still find the shares filed under the old one.
    const QString owner = m_authority.Document("archive", archive)["owner"].toString();
    ASSERT_FALSE(owner.isEmpty());
    m_authority.SetDocument("archive", fresh, owner, {{"number", fresh}, {"owner", owner}});
    // The company's entry for the person moves to the new number too, and the old key is left with
    // an empty document.
    QJsonObject person = m_authority.Document("person", company + '/' + archive);
    person["ZRRDZDAH"] = fresh;
    m_authority.SetDocument("person", company + '/' + fresh, company, person);
    m_authority.SetDocument("person", company + '/' + archive, company, {});
    // The local person has to follow, since rows made from here on take the person from this
    // object.
    Person(0)->SetZRRDZDAH(fresh);
    EXPECT_EQ(report("4000").substr(0, 27), "申报成功，备案编号") << Said();

    const Head listed = SavedHead("DYBA02");
    // Two rows are sent, and the deadline looked for is that of the row exercised 100 days ago, 36
    // months after its day. It is calculated from the current date, so the test doesn't age.
    const QDate exercised = QDate::currentDate().addDays(-100);
    ASSERT_EQ(Save(listed, NewRow(listed, "DYBA0201", 0, {{"XQR", exercised.toString(Qt::ISODate)}}),
                   NewRow(listed, "DYBA0201", 1)),
              0);
    const QString end = exercised.addMonths(36).toString(Qt::ISODate);
    EXPECT_NE(Declare(listed).find(QString("最迟应于%1缴清税款。").arg(end).toStdString()), std::string::npos)
        << Said();
}

TEST_F(DeferralTest, SendsOnlyWhatIsComplete)
{
    // For filings that must be stopped before they are sent: SendDeclare itself returns -1, and
    // its message begins with the words for "not sent" instead of a reason given by the authority.
    const auto refusal = [&](const Head &head) {
        EXPECT_EQ(Manager().SendDeclare(List(head.Get()).Get(), nullptr), -1);
        return Said().substr(Said().find("）：") + 6);
    };
    // The head chooses two forms, GQJLFSGPQQ by default and GQJLFSXZXGP here. One row of the first
    // form isn't enough, because each chosen form needs rows of its own.
    const Head head = SavedHead("DYBA01", {{"GQJLFSXZXGP", "1"}, {"LYPJRS", "19"}});
    ASSERT_EQ(Save(head, NewRow(head, "DYBA0101", 0)), 0) << Said();
    EXPECT_EQ(refusal(head), "未发送，【限制性股票】没有明细数据。");
    // Persons 1 to 5 join person 0. That makes 6, and 30% of 19 is 5.7, so the limit is passed by
    // a fraction and must not be rounded up to 6.
    for (int person = 1; person < 6; ++person)
        ASSERT_EQ(Save(head, NewRow(head, "DYBA0103", person)), 0) << Said();
    EXPECT_EQ(refusal(head), "未发送，激励对象6人，超过近6个月平均人数19人的30%。");

    // A row that was stored incomplete is named with its person.
    const Head report = SavedHead("DYBA04");
    ASSERT_EQ(Save(report, NewRow(report, "DYBA0401", 0)), 0) << Said();
    EXPECT_EQ(refusal(report), "未发送，" + Person(0)->XM().toStdString() + "：请填写递延纳税情况。");
    // Unlike the rows of DYBA02, where a person may stand several times, a second DYBA0401 row of
    // the same person is refused when it is saved.
    EXPECT_EQ(Save(report, NewRow(report, "DYBA0401", 0)), -1);
    EXPECT_EQ(Said(), "该人员已在本备案表中。");
}

TEST_F(DeferralTest, AddsUpTheYearAndNamesIt)
{
    const Head head = NewHead("DYBA04");
    const Row row = NewRow(head, "DYBA0401", 0,
                           {{"GPQQ_ZRGS", "1000"},
                            {"GPQQ_ZRCGBL", "1.5"},
                            {"GPQQ_SYGS", "4000"},
                            {"GPQQ_SYCGBL", "6"},
                            {"GQJL_SYGS", "2000"},
                            {"GQJL_SYCGBL", "3"}});
    // The totals are derived from the single forms: 4000 + 2000 = 6000 shares left and 6 + 3 = 9
    // percent. A form without an entry adds nothing, so 1000 and 1.5 stay as they are. Percentages
    // are shown with four decimals, shares without any.
    row->Recompute();
    QStringList totals;
    for (const char *field : {"ZTQK_ZRGS", "ZTQK_ZRCGBL", "ZTQK_SYGS", "ZTQK_SYCGBL"})
        totals << row->DisplayText(field);
    EXPECT_EQ(totals.join('/'), "1000/1.5000/6000/9.0000");

    // The month is global and other tests read it too, so it is kept and put back below. The
    // checks in between are EXPECTs, since a failing ASSERT would leave before that.
    const QString now = GlobalSystemBusinessInfo()->SDYF();
    // A report made in December is already for the running year; up to November, and in January,
    // it is for the year before.
    for (const auto &[month, year] : {std::pair("202511", "2024"), {"202512", "2025"}, {"202601", "2025"}}) {
        GlobalSystemBusinessInfo()->SetSDYF(month);
        EXPECT_EQ(NewHead("DYBA04")->ReportYear(), year) << month;
    }
    GlobalSystemBusinessInfo()->SetSDYF(now);
}

// No digit of a price is lost on the way through a sheet.
// A form of incentive goes with its rows, or both stay.
TEST_F(DeferralTest, SavesTheFilingWithItsRowsOrNeither)
{
    const Head head = SavedHead("DYBA01", {{"GQJLFSXZXGP", "1"}});
    const Row options = NewRow(head, "DYBA0101", 0), restricted = NewRow(head, "DYBA0103", 0);
    ASSERT_EQ(Save(head, options, restricted), 0) << Said();
    // The trigger makes the deletion of rows fail in the middle of the work. RAISE(FAIL) doesn't
    // take back what was changed before it, so the old head can survive only if the manager rolls
    // back its own transaction.
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    ASSERT_TRUE(
        command->Execute("CREATE TRIGGER stop BEFORE DELETE ON KRV_YHBA_MXB BEGIN SELECT RAISE(FAIL,'no'); END", {}));
    // Changed in memory only. It reaches the database through the call below, together with the
    // deletion of the rows that need this form.
    head->SetPropValueByName("GQJLFSXZXGP", "0");
    const auto remove = [&] {
        return int(
            Kind(head).SaveWithDetailItems(head.Get(), List(restricted.Get()).Get(), "SAVETYPE=DELETE;", nullptr));
    };
    const QString before = Stored("NR", *head);
    EXPECT_EQ(remove(), -1);
    EXPECT_EQ(Stored("NR", *head), before);
    ASSERT_TRUE(command->Execute("DROP TRIGGER stop", {}));
    // The same objects are used again once the trigger is gone, so a failed attempt must leave
    // them fit for a second one. The row of the other form remains.
    EXPECT_EQ(remove(), 0) << Said();
    EXPECT_NE(Stored("NR", *head), before);
    EXPECT_EQ(RowsOf(head)->GetCount(), 1);
}

TEST_F(DeferralTest, KeepsTheDecimalsOfPrices)
{
    // Exported from one filing and imported into another, so the imported row can't be mistaken
    // for the stored one. The prices use four decimals, and XQJ stays below XQRSJ as the check of
    // rows demands.
    const Head head = SavedHead("DYBA02"), other = SavedHead("DYBA02");
    ASSERT_EQ(Save(head, NewRow(head, "DYBA0201", 0, {{"XQRSJ", "12.3456"}, {"XQJ", "10.1235"}})), 0) << Said();
    TExportInfo info;
    // The object lives on the stack. The additional reference keeps its count above zero, so that
    // nobody who releases it deletes it.
    info.AddRef();
    info.SetFileName(m_folder.filePath("a.xls"));
    ASSERT_EQ(Kind(head).ExportDetails(head.Get(), &info, nullptr), 0) << Said();
    const Ref<IItems> rows = MakeRef<TItems>();
    ASSERT_EQ(Kind(other).ImportFile(info.FileName(), other.Get(), rows.Get(), nullptr), 0) << Said();
    ASSERT_EQ(rows->GetCount(), 1);
    EXPECT_TRUE(rows->At<IFilingRow>(0)->Equals(RowsOf(head)->At<IFilingRow>(0)));
}

// Three sheets, and only those that the filing has chosen.
TEST_F(DeferralTest, ExportsAndImportsSheets)
{
    const Head head = SavedHead("DYBA01", {{"GQJLFSXZXGP", "1"}});
    ASSERT_EQ(Save(head, NewRow(head, "DYBA0101", 0, {{"CGBL", "12.3456"}}), NewRow(head, "DYBA0103", 1)), 0) << Said();
    TExportInfo info;
    info.AddRef();
    info.SetFileName(m_folder.filePath("a.xls"));
    ASSERT_EQ(Kind(head).ExportDetails(head.Get(), &info, nullptr), 0) << Said();

    // This filing has only the default form, so one of the two exported rows comes in. The other
    // is left out and explained in a report.
    const Head other = SavedHead("DYBA01");
    const Ref<IItems> rows = MakeRef<TItems>();
    ASSERT_EQ(Kind(other).ImportFile(info.FileName(), other.Get(), rows.Get(), nullptr), 0) << Said();
    ASSERT_EQ(rows->GetCount(), 1);
    EXPECT_EQ(rows->At<IBusinessObject>(0)->GetPropValueByName("CGBL"), "12.3456");
    EXPECT_EQ(rows->At<IBusinessObject>(0)->GetPropValueByName("XQR"), Day(-1));
    // When rows were left out, the message is the path of a report file in GBK and not the text
    // itself. The import still returns 0.
    QFile report(Manager().GetErrorInfo()->GetMessage());
    ASSERT_TRUE(report.open(QIODevice::ReadOnly));
    EXPECT_TRUE(FromGbk(report.readAll()).contains("备案表未选择该激励方式"));
    EXPECT_EQ(Kind(other).SaveImportItems(rows.Get(), "SAVETYPE=INSERT;", nullptr), 0) << Said();
    EXPECT_TRUE(QFile::exists(Kind(other).GetTemplateFile()));

    // Half a share is a slip, and not the whole number below it. A sheet under another name isn't passed over.
    ASSERT_TRUE(GetExcelService()->Open(info.FileName()));
    IExcelCells &cells = *GetExcelService()->Sheets()->Find("股票(权)期权")->Cells();
    // Looks for the header cell by its text, without the asterisks it may carry, and writes into
    // the cell below it, the first row of data. That way the test doesn't depend on the layout of
    // the sheet.
    for (int line = 0; line < cells.RowCount(); ++line) {
        for (int column = 0; column < cells.ColumnCount(); ++column) {
            if (cells.Text(column, line).remove('*') == "股数")
                cells.WriteText(column, line + 1, "10.5");
        }
    }
    ASSERT_TRUE(GetExcelService()->SaveAs(info.FileName()));
    ASSERT_EQ(Kind(other).ImportFile(info.FileName(), other.Get(), rows.Get(), nullptr), 0) << Said();
    QFile slip(Manager().GetErrorInfo()->GetMessage());
    ASSERT_TRUE(slip.open(QIODevice::ReadOnly));
    EXPECT_TRUE(FromGbk(slip.readAll()).contains("【股数】项数据不合法，无法导入，请检查。[10.5]"));
    ASSERT_TRUE(GetExcelService()->Open(info.FileName()));
    // The renamed sheet belongs to a form that this filing hasn't chosen, and still the whole
    // import is refused. Here the message is the text itself, as no report is written.
    ASSERT_TRUE(GetExcelService()->Sheets()->Find("限制性股票")->SetName("限制股"));
    ASSERT_TRUE(GetExcelService()->SaveAs(info.FileName()));
    EXPECT_EQ(Kind(other).ImportFile(info.FileName(), other.Get(), rows.Get(), nullptr), -1);
    EXPECT_EQ(Said(), "无法识别工作表【限制股】，请将名称改为【限制性股票】。");
}
