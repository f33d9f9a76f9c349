/*
 * Checks the quarterly advance declaration against a practice authority: the tax of each investor,
 * the credit for tax already paid, and the splitting of long requests. The fixture has already
 * built the declaration with two investors, so a test sets figures on the shared company and rows,
 * calls the manager and compares the results as text. Order matters, because downloaded amounts
 * and the company's figures feed the calculation. The canned replies and refusals are set on the
 * authority just before the call that is to meet them.
 */
#include "BusinessTest.h"

// Two investors, 60 and 40 percent; the first quarter was declared and paid.
TEST_F(AdvanceTest, ComputesWhatTheAuthorityComputes)
{
    // Profit is 800000 - 500000 = 300000. The first investor gets 60 percent, 180000, less 30000
    // for six months at 5000, which leaves 150000. At 20 percent less 10500 that is 19500, and
    // 6000 already paid leaves 13500.
    Set(&Company(), {{"SRZE", "800000"}, {"CBFYZE", "500000"}});
    ASSERT_EQ(Manager().DownloadYJXX(From, To, &Rows(), nullptr), 0) << Said(&Manager());
    ASSERT_EQ(Manager().CalculateTax(), 0) << Said(&Manager());
    const auto figures = [](int row) { return Texts(&Row(row), {"FPBL", "YNSSDE", "YNSE", "YYJSE", "YBTSE"}); };
    EXPECT_EQ(figures(0), "60.0000/150000.00/19500.00/6000.00/13500.00");
    EXPECT_EQ(figures(1), "40.0000/90000.00/7500.00/3000.00/4500.00");
    EXPECT_EQ(Texts(&Company(), {"LRZE", "BTZDWJYSD", "SBFS"}), "300000.00/300000.00/1");

    // What is stored comes back, and computing it again changes nothing.
    Store();
    // An empty list takes the place of the computed rows, so whatever Init shows afterwards has
    // come from the database.
    const Ref<IYJSBTZZItems> none = Manager().NewYJSBTZZItems();
    Manager().SetYJSBTZZItems(none.Get());
    ASSERT_EQ(Manager().Init(From, To), 0) << Said(&Manager());
    ASSERT_EQ(Manager().CalculateTax(), 0);
    EXPECT_EQ(figures(0), "60.0000/150000.00/19500.00/6000.00/13500.00");
    // A recalculation that gives the same figures must leave the status alone, or merely opening a
    // stored declaration would make it look edited.
    EXPECT_EQ(Row(0).UPDATESTATUS(), rsUnchanged);
    EXPECT_EQ(Texts(Row(0).GetDeclareInfo(), {"SBZT", "SBLX", "SBCS"}), "1/0/0");

    // The two results are a twelfth of 306000 and of 184000, the incomes that the annual
    // settlement in AnnualTest arrives at.
    ASSERT_EQ(Manager().DownloadHDXX_SNYYNSSDE(From, To, nullptr), 0) << Said(&Manager());
    EXPECT_EQ(Texts(&Row(0), {"SNYYNSSDE"}) + " " + Texts(&Row(1), {"SNYYNSSDE"}), "25500.00 15333.33");
}

// Each way to the taxable income. The row is new, so that what is proposed once is proposed.
TEST_F(AdvanceTest, KnowsSevenWaysToTheTax)
{
    // Method 1 takes the share of the profit less 5000 a month: 100000 - 15000 = 85000. Method 2
    // multiplies SNYYNSSDE by the months, 8000 * 3. Method 3 is income * YSSDL * share, 200000 *
    // 0.1 * 50%. Method 4 grosses up the costs, 90000 / 0.9 * 0.1 = 10000. Method 5 is 300000 *
    // 0.1 less 15000. Method 6 is 5000 * 3. Method 7 goes backwards from the tax: 100000 * 0.01 =
    // 1000, and 1000 / 5% = 20000.
    const struct {
        int method;
        Values company, row;
        // In the half-cent case 470.895 becomes 470.90, and the tax is taken from that rounded
        // amount: 23.545 gives 23.55, while 5 percent of 470.895 would give 23.54. Tax paid in
        // excess ends at 0.00, except in the method 3 case that runs to December, where 500 - 600
        // stays -100.00.
        const char *lastDay, *figures; // YNSSDE, SL, SSKCS, YNSE, YBTSE
    } cases[] = {
        {1, {{"SRZE", "100000"}}, {{"FPBL", "100"}}, "2026-03-31", "85000.00/0.10/1500.00/7000.00/7000.00"},
        {1, {{"SRZE", "100000"}}, {{"FPBL", "100"}, {"QTKC", "90000"}}, "2026-03-31", "0.00/0.05/0.00/0.00/0.00"},
        {1,
         {{"SRZE", "100000"}},
         {{"FPBL", "100"}, {"YYJSE", "9000"}},
         "2026-12-31",
         "40000.00/0.10/1500.00/2500.00/0.00"},
        // Half a cent of what little is left counts.
        {1,
         {{"SRZE", "161376.33"}},
         {{"FPBL", "50"}, {"QTKC", "50217.27"}},
         "2026-06-30",
         "470.90/0.05/0.00/23.55/23.55"},
        {2, {}, {{"SNYYNSSDE", "8000"}}, "2026-03-31", "24000.00/0.05/0.00/1200.00/1200.00"},
        {3, {{"SRZE", "200000"}, {"YSSDL", "0.1"}}, {{"FPBL", "50"}}, "2026-03-31", "10000.00/0.05/0.00/500.00/500.00"},
        {3,
         {{"SRZE", "200000"}, {"YSSDL", "0.1"}},
         {{"FPBL", "50"}, {"YYJSE", "600"}},
         "2026-06-30",
         "10000.00/0.05/0.00/500.00/0.00"},
        {3,
         {{"SRZE", "200000"}, {"YSSDL", "0.1"}},
         {{"FPBL", "50"}, {"YYJSE", "600"}},
         "2026-12-31",
         "10000.00/0.05/0.00/500.00/-100.00"},
        {4,
         {{"CBFYZE", "90000"}, {"YSSDL", "0.1"}},
         {{"FPBL", "100"}},
         "2026-03-31",
         "10000.00/0.05/0.00/500.00/500.00"},
        {5,
         {{"SRZE", "300000"}, {"YSSDL", "0.1"}},
         {{"FPBL", "100"}},
         "2026-03-31",
         "15000.00/0.05/0.00/750.00/750.00"},
        {6, {{"YYNSSDE", "5000"}}, {{"FPBL", "100"}}, "2026-03-31", "15000.00/0.05/0.00/750.00/750.00"},
        {7,
         {{"SRZE", "100000"}, {"YSSDL", "0.01"}},
         {{"FPBL", "100"}},
         "2026-03-31",
         "20000.00/0.05/0.00/1000.00/1000.00"},
        // The ends of the brackets, also between two of them.
        {2, {}, {{"SNYYNSSDE", "30000"}}, "2026-01-31", "30000.00/0.05/0.00/1500.00/1500.00"},
        {2, {}, {{"SNYYNSSDE", "30000.005"}}, "2026-01-31", "30000.01/0.10/1500.00/1500.00/1500.00"},
        {2, {}, {{"SNYYNSSDE", "500000.01"}}, "2026-01-31", "500000.01/0.35/65500.00/109500.00/109500.00"},
        {7,
         {{"SRZE", "1500.01"}, {"YSSDL", "1"}},
         {{"FPBL", "100"}},
         "2026-01-31",
         "30000.10/0.10/1500.00/1500.01/1500.01"},
    };
    for (const auto &[method, company, values, lastDay, figures] : cases) {
        const Ref<IYJSBQYItem> part = Manager().NewYJSBQYItem();
        Set(part.Get(), company);
        part->SetSBFS(method);
        // Only the investor's tax is computed below, not the whole declaration, so the profit is
        // put in by hand. The cases of method 1 have no costs, which makes it equal to the income.
        part->SetLRZE(part->SRZE());
        Manager().SetYJSBQYItem(part.Get());
        const Ref<IYJSBTZZItem> row = Manager().NewYJSBTZZItem();
        // The months between these two dates scale the monthly amounts: the same income of 100000
        // leaves 85000 up to March and 40000 up to December.
        Set(row.Get(), {{"SKSSQQ", From}, {"SKSSQZ", lastDay}});
        Set(row.Get(), values);
        EXPECT_EQ(Manager().CalculateTaxForTZZItem(row.Get()), 0) << Said(&Manager());
        EXPECT_EQ(Texts(row.Get(), {"YNSSDE", "SL", "SSKCS", "YNSE", "YBTSE"}), figures)
            << method << " " << lastDay << " " << (values.size() ? values.begin()->second.toStdString() : "");
    }
}

// All others are computed; the one that can't be is named and isn't stored.
TEST_F(AdvanceTest, SaysWhoseTaxCantBeComputed)
{
    // Method 7 gives 100000 * 0.01 = 1000 of tax for the whole company, so the second investor's
    // 40 percent is the 400.00 expected below, even though the first row fails.
    Set(&Company(), {{"SBFS", "7"}, {"YSSDL", "0.01"}, {"SRZE", "100000"}});
    Row(0).SetFPBL(-10);
    EXPECT_EQ(Manager().CalculateTax(), -1);
    EXPECT_NE(Said(&Manager()).find(Row(0).GetHDXXTZZItem()->XM().toStdString()), std::string::npos);
    EXPECT_EQ(Texts(&Row(1), {"YNSE"}), "400.00");
    EXPECT_EQ(Manager().SaveObject(), -1);
    // Counts can't be negative, so a sum of 0 proves that none of the three tables got a row: a
    // refused save leaves no half of a declaration.
    EXPECT_EQ(Count("KRV_SCJY_YJSB_TZZXX") + Count("KRV_SCJY_YJSB_QYXX") + Count("KRV_SCJY_SBZB"), 0);

    Row(0).SetUPDATESTATUS(rsDeleted);
    EXPECT_EQ(Manager().CalculateTax(), 0) << "who is deleted holds up nobody: " << Said(&Manager());

    // Once the share is valid again the same row computes and can be stored, so the earlier
    // failure doesn't stick to the manager.
    Row(0).SetUPDATESTATUS(rsChanged);
    Row(0).SetFPBL(60);
    EXPECT_EQ(Manager().CalculateTax(), 0) << Said(&Manager());
    Store();
}

// What was paid, what is left of it, and how much of that this investor may use.
TEST_F(AdvanceTest, CreditsPrepaidTax)
{
    // The investor's part of the balance is his share of it less what he used before: 50 percent
    // of 1000 is 500, and 600 used leaves 0. In a correction the 300 this declaration used itself
    // are given back, 500 - (600 - 300) = 200. The balance only fills what is still owed after
    // SJYJ: with 150 owed and 200 paid, none of the 500 is used.
    const struct {
        const char *name;
        QJsonObject known;
        int sblx;
        const char *fpbl, *ynse, *figures; // SJYJ, SJYuJ, YYJSE
    } cases[] = {
        {"half of the balance", {{"yjse", "200"}, {"yjseye", "1000"}}, 0, "50", "800", "200.00/500.00/700.00"},
        {"paid more than is owed", {{"yjse", "200"}, {"yjseye", "1000"}}, 0, "50", "150", "200.00/500.00/200.00"},
        {"used before", {{"yjseye", "1000"}, {"zrrysyyjse", "600"}}, 0, "50", "800", "0.00/0.00/0.00"},
        {"a correction uses its own again",
         {{"yjseye", "1000"}, {"zrrysyyjse", "600"}, {"zrrysbsyyjse", "300"}},
         1,
         "50",
         "800",
         "0.00/200.00/200.00"},
        {"and what was paid outside", {{"yjse", "200"}, {"hxzgYjse", "50"}}, 0, "50", "800", "250.00/0.00/250.00"},
    };
    for (const auto &[name, known, sblx, fpbl, ynse, figures] : cases) {
        // The answer carries the ZRRDZDAH of the first row's investor, so that it is about him.
        // Amounts that a case doesn't mention are sent as 0.00.
        QJsonObject answer = {{"zrrdah", GetTaxNsrManager()->FindNsrByID(Row(0).NSRID())->ZRRDZDAH()}};
        for (const char *member : {"yjse", "yjseye", "ysyyjse", "zrrysyyjse", "zrrysbsyyjse"})
            answer[QLatin1String(member)] = known.value(QLatin1String(member)).toString("0.00");
        // Unlike the others this member is left out altogether when the case doesn't name it;
        // where present it adds to yjse, 200 + 50 = 250.
        if (known.contains("hxzgYjse"))
            answer["hxzgYjse"] = known["hxzgYjse"];
        m_authority.Fail(
            "NR009",
            {.kind = Failure::OtherReply,
             .text = QJsonDocument(QJsonObject{{"type", "SUCCESS"}, {"data", QJsonArray{answer}}}).toJson()});
        // Declaration type, share and tax have to be set before the download, because the credit
        // is worked out from them while the answer is taken in.
        Row(0).SetSBLX(sblx);
        Set(&Row(0), {{"FPBL", fpbl}, {"YNSE", ynse}, {"JMSE", "0"}});
        ASSERT_EQ(Manager().DownloadYJXX(From, To, &Rows(), nullptr), 0) << name << Said(&Manager());
        EXPECT_EQ(Texts(&Row(0), {"SJYJ", "SJYuJ", "YYJSE"}), figures) << name;
    }
}

// A request has a limit; the second one is refused here, so that it shows.
TEST_F(AdvanceTest, AsksForManyInSeveralRequests)
{
    // With after = 1 the first request still gets its answer and the second is refused. A call
    // that fits into one request succeeds, and one that needs two fails.
    const Failure secondFails{.kind = Failure::Refused, .errorCode = "10001", .errorMessage = "系统维护", .after = 1};
    // Fills the manager's own list with copies of the first row up to the count. It never shrinks
    // the list, so the counts below have to rise: 50, 51, 180, 181.
    const auto add = [](int count) {
        while (Rows().GetCount() < count) {
            const Ref<IYJSBTZZItem> row = Manager().NewYJSBTZZItem();
            row->AssignFrom(&Row(0));
            Rows().Add(row.Get());
        }
    };
    // NR005 takes 50 investors per request, so the 51st needs a second one.
    for (const auto &[count, result] : {std::pair(50, 0), std::pair(51, -1)}) {
        add(count);
        m_authority.Fail("NR005", secondFails);
        EXPECT_EQ(Manager().DownloadHDXX_SNYYNSSDE(From, To, nullptr), result) << count;
    }
    // NR009 takes 180 per request, so 181 rows are the first to run into the refusal.
    for (const auto &[count, result] : {std::pair(180, 0), std::pair(181, -1)}) {
        add(count);
        m_authority.Fail("NR009", secondFails);
        EXPECT_EQ(Manager().DownloadYJXX(From, To, &Rows(), nullptr), result) << count;
    }
    EXPECT_EQ(Said(&Manager()), "获取预缴信息失败，失败原因为[系统维护]。");
    // The list still has 181 rows and needs two requests again, but the refusal is used up by now.
    EXPECT_EQ(Manager().DownloadYJXX(From, To, &Rows(), nullptr), 0) << "nothing of it was left behind";
}
