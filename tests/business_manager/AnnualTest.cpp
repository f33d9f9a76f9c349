/*
 * Settles last year for two investors: it computes and stores the settlement, corrects it and
 * takes the correction back, checks the entries, and compares them with what the authority knows
 * about talents, collected deductions and other filings. Most tests first call Earn, which gives
 * the company a profit and computes both rows. Changes on the authority's side are made through
 * SetInvestor and reach a row only with the next query. The rows, the company and the error
 * information belong to one shared manager, so a table of cases works on copies or restores the
 * company each time.
 */
#include "BusinessTest.h"

#include <QFile>

namespace {

// Last year's settlement, as it is opened for the first time.
class AnnualTest : public BusinessTest {
protected:
    // EXPECT is used because ASSERT returns from the function, which a constructor doesn't allow.
    AnnualTest() { EXPECT_EQ(Manager().Init(LastYear, LastYearsEnd), 0) << Said(&Manager()); }

    static INDSBManager &Manager() { return *GetNDSBManager(); }
    static INDSBQYItem &Company() { return *Manager().GetNDSBQYItem(); }
    static INDSBTZZItems &Rows() { return *Manager().GetNDSBTZZItems(); }
    static INDSBTZZItem &Row(int index) { return *Rows().GetItem(index); }
    static void Earn()
    {
        // Income 1600000 less costs of 900000 + 100000 leaves 600000, and the adjustment of 10000
        // raises it to 610000. Split 60 to 40 and less 60000 each, that makes taxable incomes of
        // 306000 and 184000, which many tests rely on.
        Set(&Company(),
            {{"SRZE", "1600000"}, {"CBFYZE_YYCB", "900000"}, {"CBFYZE_SS", "100000"}, {"NSTZZJE_ZZZC", "10000"}});
        EXPECT_EQ(Manager().CalculateTax(), 0) << Said(&Manager());
    }
    // The first talent entry that holds where the company is.
    void MakeTalent(int row, const char *code = "G012019A")
    {
        GlobalKjywrInfo()->SetZGSWJG("14404940000");
        // This changes only what the authority would answer; the row learns of it through the
        // query that follows.
        SetInvestor(row, {{"ywlxDms", QJsonArray{code}}});
        EXPECT_EQ(Manager().QueryGdrcBmd("2025", &Rows(), nullptr), 0) << Said(&Manager());
    }
    static QString Report()
    {
        // When the check ends with a result file, the error message is the path of that file and
        // not a text for the user. The file is encoded in GBK.
        QFile file(Manager().GetErrorInfo()->GetMessage());
        EXPECT_TRUE(file.open(QIODevice::ReadOnly)) << Said(&Manager());
        return FromGbk(file.readAll());
    }
};

} // namespace

TEST_F(AnnualTest, SettlesTheYear)
{
    EXPECT_EQ(Count("KRV_SCJY_NDSB_TZZXX"), 2) << "what was built is stored";
    EXPECT_EQ(Texts(&Row(0), {"TZZJCFY", "FPBL"}), "60000.00/60.0000");
    // The tax already paid has to be there before Earn computes, otherwise YBTSE would be the full
    // tax.
    ASSERT_EQ(Manager().DownloadYJXX(LastYear, LastYearsEnd, &Rows(), nullptr), 0) << Said(&Manager());
    Earn();
    const auto figures = [](int row) { return Texts(&Row(row), {"YNSSDE", "SL", "YNSE", "YYJSE", "YBTSE"}); };
    // 306000 * 30% - 40500 = 51300, less 49500 already paid is 1800. The second row is 184000 *
    // 20% - 10500 = 26300, less 25500 is 800.
    EXPECT_EQ(figures(0), "306000.00/0.30/51300.00/49500.00/1800.00");
    EXPECT_EQ(figures(1), "184000.00/0.20/26300.00/25500.00/800.00");
    EXPECT_EQ(Texts(&Company(), {"CBFYZE", "LRZE", "NSTZZJE_BYXKCDXMJEHJ", "NSTZZJE", "NSTZHSD"}),
              "1000000.00/600000.00/10000.00/10000.00/610000.00");

    // More than is owed comes back; what the user has entered for the deduction stays.
    Set(&Row(0), {{"ZXKC_ZFGJJ", "100000"}});
    // The deductions grow to 60000 + 100000, so 206000 remain taxable. That drops into the 20
    // percent bracket: 41200 - 10500 = 30700, and less 49500 it is -18800. The annual result may
    // be negative, as a refund.
    EXPECT_EQ(Manager().CalculateTax(), 0);
    EXPECT_EQ(Texts(&Row(0), {"YXKCDGRFYJQTKC", "YNSSDE", "YBTSE"}), "160000.00/206000.00/-18800.00");
    ASSERT_EQ(Manager().SaveNDSBData(), 0) << Said(&Manager());
    ASSERT_EQ(Manager().LoadNDSBData(LastYear, LastYearsEnd), 0) << Said(&Manager());
    EXPECT_EQ(Texts(&Row(0), {"YXKCDGRFYJQTKC", "YNSSDE", "YBTSE"}), "160000.00/206000.00/-18800.00");

    // Once declared, the first investor's figures are frozen: the company's income falls to 1, yet
    // his 206000 stays, while the second, who hasn't declared, is computed anew and gets 0.00.
    Declare(&Row(0), brAnnual);
    ASSERT_EQ(Manager().Init(LastYear, LastYearsEnd), 0) << Said(&Manager());
    Set(&Company(), {{"SRZE", "1"}});
    EXPECT_EQ(Manager().CalculateTax(), 0);
    EXPECT_EQ(Texts(&Row(0), {"YNSSDE"}) + " " + Texts(&Row(1), {"YNSSDE"}), "206000.00 0.00");
}

// A correction keeps the advance declarations out of it, and sums that aren't stored are no change.
TEST_F(AnnualTest, CorrectsASettlement)
{
    Earn();
    // One reduction of the annual report is stored, so that the correction has an attached row to
    // back up and later to restore.
    Give(&Row(0), Row(0).GetJMSXItems(), GetJMSXManager()->NewJMSXItem(), {{"JMSXDM", "A"}, {"JMSE", "1"}});
    Row(1).SetUPDATESTATUS(rsChanged);
    ASSERT_EQ(Manager().SaveNDSBData(), 0) << Said(&Manager());
    // Copies that reduction as one of the advance declaration for the same investor and period,
    // with an amount of 9. Code that selects by investor and period alone would pick up both.
    Run("INSERT INTO KRV_SCJY_JMSXB SELECT KJYWRID,NSRID,SKSSQQ,SKSSQZ,1,'ADVANCE',JMXZDM,9 FROM KRV_SCJY_JMSXB");
    for (int row = 0; row < 2; ++row)
        Declare(&Row(row), brAnnual);
    ASSERT_EQ(Manager().Init(LastYear, LastYearsEnd), 0) << Said(&Manager());
    EXPECT_EQ(Manager().CheckCanRunGZForTZZItem(&Row(0)), 0);
    ASSERT_EQ(Manager().RunGZ(&Rows(), nullptr), 0) << Said(&Manager());
    // The company's record is backed up once for each of the two investors, while only the annual
    // reduction goes into its backup table. A 2 there would mean that the advance one was taken
    // along.
    EXPECT_EQ(Count("KRV_SCJY_NDSB_QYXXBG"), 2);
    EXPECT_EQ(Count("KRV_SCJY_JMSXBBG"), 1);
    EXPECT_EQ(Texts(Row(0).GetDeclareInfo(), {"SBZT", "SBLX", "SBCS"}), "1/1/1")
        << "what it declared itself isn't deducted elsewhere";
    ASSERT_EQ(Manager().Init(LastYear, LastYearsEnd), 0) << Said(&Manager());
    // Computing fills in sums that the database doesn't hold. If that counted as an edit, the
    // check for taking the correction back would find changes that nobody made.
    EXPECT_EQ(Manager().CalculateTax(), 0);
    EXPECT_EQ(Manager().CheckCanRollBackGZForTZZItem(&Row(0)), 0) << Said(&Manager());

    // The live reduction is removed, so the rollback can pass only by fetching it from the backup.
    Run("DELETE FROM KRV_SCJY_JMSXB WHERE BBLB=2");
    // Just one of the two investors is rolled back, which shows that the other one's backup and
    // state are left alone.
    const Ref<INDSBTZZItems> first = Manager().NewNDSBTZZItems();
    first->Add(&Row(0));
    ASSERT_EQ(Manager().RollBackGZ(first.Get(), nullptr), 0) << Said(&Manager());
    // One restored annual reduction and one untouched advance reduction make 2.
    EXPECT_EQ(Count("KRV_SCJY_JMSXB", "BBLB=2") + Count("KRV_SCJY_JMSXB", "JMSXDM='ADVANCE'"), 2);
    EXPECT_EQ(Count("KRV_SCJY_NDSB_QYXXBG"), 1) << "of the other investor";
    // The first investor is declared again, with the correction gone; the second is still in the
    // middle of his.
    EXPECT_EQ(Texts(&Row(0), {"SBZT", "SBLX"}) + " " + Texts(&Row(1), {"SBZT", "SBLX"}), "4/0 1/1");
}

TEST_F(AnnualTest, ChecksInvestorsAndTheCompany)
{
    Earn();
    const std::string name = Row(0).GetHDXXTZZItem()->XM().toStdString();
    // Limits are inclusive: 8400, 12000 and 36000 pass, and one cent more is refused. The limit
    // for SYLR follows the period, so 24000.01 is too much in 2022. With several faults only the
    // first is named. Limits come before the comparison with the attached rows, which is why
    // 2400.01 reports the limit and 1 reports the mismatch.
    const struct {
        Values values;
        const char *message;
    } cases[] = {
        {{}, ""},
        {{{"ZXFJKC_JXJY", "8400"}, {"ZXFJKC_ZFDKLX", "12000"}, {"ZXFJKC_SYLR", "36000"}}, ""},
        {{{"ZXFJKC_JXJY", "8400.01"}}, " [继续教育]不能超过8400元！"},
        {{{"ZXFJKC_ZFDKLX", "12000.01"}}, " [住房贷款利息]不能超过12000元！"},
        {{{"ZXFJKC_ZFZJ", "18000.01"}}, " [住房租金]不能超过18000元！"},
        {{{"ZXFJKC_ZFDKLX", "1"}, {"ZXFJKC_ZFZJ", "1"}}, " [住房贷款利息]与[住房租金]不能同时填写！"},
        {{{"ZXFJKC_SYLR", "36000.01"}}, " [赡养老人]不能超过36000元！"},
        {{{"ZXFJKC_SYLR", "24000.01"}, {"SKSSQQ", "2022-01-01"}, {"SKSSQZ", "2022-12-31"}},
         " [赡养老人]不能超过24000元！"},
        {{{"YFQDDQTKC_SYJKBX", "2400.01"}}, " [商业健康保险]不能超过2400！"},
        {{{"ZXFJKC_YYEZH", "-1"}, {"TZDK", "-1"}}, " [3岁以下婴幼儿照护]不能小于0。"},
        {{{"YFQDDQTKC_SYJKBX", "1"}}, " [商业健康保险]的主、附表填写金额不一致。"},
        {{{"YFQDDQTKC_SYYLBX", "12000.01"}}, " [税延养老保险]不能超过12000！"},
        {{{"YFQDDQTKC_SYYLBX", "12000"}}, " [税延养老保险]的主、附表填写金额不一致。"},
        {{{"JMSE", "1"}}, " [减免税额]的主、附表填写金额不一致。"},
        {{{"ZYKCDGRJZZC", "0.5"}}, " [准予扣除的个人捐赠支出]不能超过上限【0】！"},
    };
    for (const auto &[values, message] : cases) {
        const Ref<INDSBTZZItem> row = Manager().NewNDSBTZZItem();
        // Each case gets a fresh copy, so a bad value from one can't cause the message of the
        // next.
        row->AssignFrom(&Row(0));
        Set(row.Get(), values);
        EXPECT_EQ(Manager().CheckDataForTZZItem(row.Get()), *message ? -1 : 0);
        EXPECT_EQ(Said(&Manager()), *message ? name + message : "");
    }

    // Each amount is one cent over its bound: 1600000 is the income and 610000 the adjusted
    // profit. In the third case two fields are negative and the first is named.
    const struct {
        Values values;
        const char *message;
    } companies[] = {
        {{{"GZLXSR", "1600000.01"}}, "[其中：国债利息收入]不能大于[收入总额]。"},
        {{{"YQNDKS", "610000.01"}}, "[弥补以前年度亏损]不能大于[纳税调整后所得]。"},
        {{{"NSTZZJE_QT", "-1"}, {"NSTZZJE_GJSWZJGDBZKCDZC", "-1"}}, "[纳税调整增加额]中[其他]不能小于0。"},
        {{{"NSTZZJE_GJSWZJGDBZKCDZC", "-1"}}, "[纳税调整增加额]中[Varnholt规定不准扣除的支出]不能小于0。"},
        {{{"NSTZJSE", "-1"}}, "[纳税调整减少额]不能小于0。"},
    };
    const Ref<INDSBQYItem> good = Manager().NewNDSBQYItem();
    good->AssignFrom(&Company());
    for (const auto &[values, message] : companies) {
        // The check reads the manager's own company, so the good values are put back before each
        // case instead of using a copy.
        Company().AssignFrom(good.Get());
        Set(&Company(), values);
        EXPECT_EQ(Manager().CheckNDSBData4Profit(), -1);
        EXPECT_EQ(Said(&Manager()), message);
    }
    QString message;
    // NSTZJSE is still -1 from the last case, yet Verify names the field set here. It hands its
    // message back through the argument, not through the manager's error information.
    Set(&Company(), {{"NSTZZJE_GHJF", "-1"}});
    EXPECT_EQ(Company().Verify(message), -1);
    EXPECT_EQ(message, "[工会经费]不能小于0。");
}

// A talent who doesn't claim his reduction is named, who claims another amount can have it computed.
TEST_F(AnnualTest, KnowsTalents)
{
    Earn();
    MakeTalent(0);
    ASSERT_EQ(Row(0).GetBMDYWLXList(), QStringList("G012019A"));
    // The result 4 is a question with a list to read, not a refusal; the investor may go on
    // without the reduction.
    EXPECT_EQ(Manager().CheckNDSBData(), 4);
    EXPECT_EQ(Manager().GetErrorInfo()->GetCode(), ecResultFile);
    const INsrItem &person = *GetTaxNsrManager()->FindNsrByID(Row(0).NSRID());
    EXPECT_EQ(
        Report(),
        "以下纳税人符合横琴粤澳深度合作区高端人才和紧缺人才个人所得税优惠政策，但未享受该减免，请确认是否继续。\n\r"
            + person.XM() + "【居民身份证：" + person.ZZHM() + "】\n\r" + QString(66, u'-') + "\n\r");

    // The reduction is attached without an amount, so the claim exists but doesn't match the
    // computed one. The check answers 3, which offers the recalculation.
    Give(&Row(0), Row(0).GetJMSXItems(), GetJMSXManager()->NewJMSXItem(),
         {{"JMSXDM", "SXA031901276"}, {"JMXZDM", "0005039902"}});
    EXPECT_EQ(Manager().CheckDataForTZZItem(&Row(0)), 3);
    ASSERT_EQ(Manager().ReCalculateTaxForGdrcJmse(&Row(0)), 0) << Said(&Manager());
    // The reduction brings the tax down to 15 percent: 306000 * 15% = 45900, so 51300 - 45900 =
    // 5400 is taken off. No prepaid tax was downloaded here, so all of 45900 is due.
    EXPECT_EQ(Texts(&Row(0), {"YNSSDE", "YNSE", "JMSE", "YBTSE"}), "306000.00/51300.00/5400.00/45900.00");
    EXPECT_EQ(Manager().CheckNDSBData(), 0) << Said(&Manager());

    // An unknown ID makes both queries fail before there is an answer to use. The real one is kept
    // aside, because the row is needed again below.
    const QString investor = Row(1).NSRID();
    Row(1).SetNSRID("nobody");
    EXPECT_EQ(Manager().QueryGdrcBmd("2025", &Rows(), nullptr), -1);
    EXPECT_EQ(Said(&Manager()), "获取高端和紧缺人才白名单信息失败，失败原因为[未查询到投资者信息]。");
    EXPECT_EQ(Manager().FillZxfjkc(&Row(1), nullptr), -1);
    EXPECT_EQ(Said(&Manager()), "预填失败。失败原因为[未查询到投资者信息]。");
    Row(1).SetNSRID(investor);
    // Asked again with both investors known, so that the open question about the first one stands
    // beside the fault below.
    MakeTalent(0);

    // A fault weighs more than a question.
    Row(0).GetJMSXItems()->Clear();
    // Without attached rows the total has to go too, otherwise the first row would have a mismatch
    // of its own and the wrong fault might be named.
    Row(0).SetJMSE({});
    Row(1).SetTZDK(-1);
    EXPECT_EQ(Manager().CheckNDSBData(), -1);
    EXPECT_TRUE(QString::fromStdString(Said(&Manager())).endsWith("[投资抵扣]不能小于0。"));
}

TEST_F(AnnualTest, FillsInWhatWasCollected)
{
    Earn();
    EXPECT_EQ(Manager().FillZxfjkc(&Row(0), nullptr), 0);
    EXPECT_EQ(Said(&Manager()), "预填成功。预填数据仅供参考，请确认无误后再申报。");
    // 24000 + 36000 = 60000 is filled in, and the taxable income follows at once from 306000 to
    // 246000, without a separate calculation.
    EXPECT_EQ(Texts(&Row(0), {"ZXFJKC_ZNJY", "ZXFJKC_SYLR", "ZXFJKCHJ", "YNSSDE"}),
              "24000.00/36000.00/60000.00/246000.00");
    // Loan interest and rent exclude each other, so when both were collected nothing is filled in
    // at all and the result is 1, although the message speaks of success.
    EXPECT_EQ(Manager().FillZxfjkc(&Row(1), nullptr), 1);
    EXPECT_EQ(Said(&Manager()),
              "预填成功。但纳税人同时采集了住房贷款利息和住房租金支出，请通知纳税人修改【2025】年度专项附加扣除信息后再"
              "重新预填");
    EXPECT_EQ(Texts(&Row(1), {"ZXFJKCHJ"}), "0.00");

    // The same sum in other fields is a change too.
    Set(&Row(0), {{"ZXFJKC_ZNJY", "0"}, {"ZXFJKC_SYLR", "60000"}, {"UPDATESTATUS", "0"}});
    EXPECT_EQ(Manager().FillZxfjkc(&Row(0), nullptr), 0);
    // The total is 60000 before and after, so comparing ZXFJKCHJ alone would miss the change; the
    // status shows that the single fields are compared.
    EXPECT_EQ(Texts(&Row(0), {"ZXFJKC_SYLR", "UPDATESTATUS"}), "36000.00/1");

    SetInvestor(0, {{"zxfjkc", QJsonObject()}});
    EXPECT_EQ(Manager().FillZxfjkc(&Row(0), nullptr), -1);
    EXPECT_TRUE(QString::fromStdString(Said(&Manager())).startsWith("预填失败。纳税人未采集"));
    EXPECT_EQ(Texts(&Row(0), {"ZXFJKCHJ"}), "60000.00") << "nothing came, nothing changes";
    m_authority.Fail("NR011", {.kind = Failure::Refused, .errorCode = "10001", .errorMessage = "系统维护"});
    EXPECT_EQ(Manager().FillZxfjkc(&Row(0), nullptr), -1);
    EXPECT_EQ(Said(&Manager()), "预填失败。失败原因为[系统维护]。");
    ASSERT_EQ(Manager().ClearZxfjkc(&Row(0)), 0);
    // Clearing also computes again: the taxable income is back at 306000.
    EXPECT_EQ(Texts(&Row(0), {"ZXFJKCHJ", "YNSSDE"}), "0.00/306000.00");

    QString prompt;
    Set(&Row(0), {{"ZXKCHJ", "1"}});
    EXPECT_EQ(Manager().HintedBeforeZHSBNDSB(&Row(0), prompt, nullptr), 1);
    EXPECT_TRUE(prompt.startsWith("您已选择在经营所得中扣除“减除费用、专项扣除”，"));
}

// Nobody deducts the same twice in a year.
TEST_F(AnnualTest, FindsWhatWasDeductedElsewhere)
{
    // Marks a report as filed and adds the amounts it deducted. Without arguments it is a filed
    // report that deducted nothing.
    const auto filed = [](QJsonObject amounts = {}) {
        amounts["sfsb"] = "Y";
        return amounts;
    };
    const QJsonObject no = {{"sfsb", "N"}};
    const QString forbidden = "根据税法规定，上述费用或扣除不可在本次申报中重复享受。";
    // Only what the row claims and the other report deducted too is named: ZXKCHJ of 5 doesn't
    // appear when the wages hold only tzzjcfy. The result -1 forbids, 1 asks the user and 0 lets
    // him go on. Periods that end in 2020 aren't compared, even with the same 60000 on both sides.
    const struct {
        const char *name;
        QJsonObject wages, business;
        Values row;
        int result;
        QString message;
    } cases[] = {
        {"nothing filed", no, no, {{"TZZJCFY", "60000"}}, 0, {}},
        {"wages",
         filed({{"tzzjcfy", "60000"}}),
         no,
         {{"TZZJCFY", "60000"}, {"ZXKCHJ", "5"}},
         -1,
         "该纳税人已经在2025年度综合所得汇算清缴中填报了\"减除费用\"，" + forbidden},
        {"both",
         filed({{"tzzjcfy", "60000"}, {"syylbx", "1"}}),
         filed({{"zxkcehj", "5"}}),
         {{"TZZJCFY", "60000"}, {"ZXKCHJ", "5"}, {"YFQDDQTKC_SYJKBX", "1"}},
         -1,
         "该纳税人已经在2025年度综合所得汇算清缴中填报了\"减除费用、商业健康保险或税延养老保险\"，在2025年度经营所得汇"
         "算清缴中填报了"
         "\"专项扣除\"，"
             + forbidden},
        {"other business", no, filed({{"tzzjcfy", "60000"}}), {{"TZZJCFY", "0"}}, 0, {}},
        {"nobody deducts the 60,000",
         filed(),
         no,
         {{"TZZJCFY", "0"}},
         -1,
         "该纳税人可享受每年6万元的减除费用扣除，请填报减除费用后再继续办理。如仍需调整减除费用金额，请前往当地办税服务"
         "厅办理。"},
        {"collected and deducted nowhere",
         filed(),
         no,
         {{"TZZJCFY", "60000"}},
         1,
         "该纳税人填报了专项附加扣除但未在综合所得汇算清缴和经营所得汇算清缴中享受，请确认是否继续保存？"},
        {"deducted here", filed(), no, {{"TZZJCFY", "60000"}, {"ZXFJKCHJ", "1"}}, 0, {}},
        {"before 2021", filed({{"tzzjcfy", "60000"}}), no, {{"TZZJCFY", "60000"}, {"SKSSQZ", "2020-12-31"}}, 0, {}},
    };
    for (const auto &[name, wages, business, values, result, message] : cases) {
        // All three reports are replaced each time, so no case sees the amounts of the one before.
        SetInvestor(0, {{"zhsdSxkc", wages}, {"scjyBbSxkc", no}, {"qtScjyBbSxkc", business}});
        const Ref<INDSBTZZItem> row = Manager().NewNDSBTZZItem();
        row->AssignFrom(&Row(0));
        Set(row.Get(), values);
        QString said;
        EXPECT_EQ(Manager().VerifyDoubleDipping(row.Get(), said, nullptr), result) << name << Said(&Manager());
        EXPECT_EQ(said, message) << name;
    }
    // A lost reply must not pass for "nothing deducted elsewhere": the result is -1, and the error
    // code tells it from a real double deduction.
    m_authority.Fail("NR019", {.kind = Failure::LostReply});
    QString said;
    EXPECT_EQ(Manager().VerifyDoubleDipping(&Row(0), said, nullptr), -1);
    EXPECT_EQ(Manager().GetErrorInfo()->GetCode(), ecException);
}
