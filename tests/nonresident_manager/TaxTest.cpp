#include "fixtures/Foreigners.h"
#include "frame/services/TaxNsrManager.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace {

using TaxTest = ForeignersTest<IncomeMonthTest>;

TEST_F(TaxTest, FollowsTheRulesOfEachItem)
{
    // Worked out by hand from the monthly table, or the yearly one for a compensation.
    struct Case {
        const char *sdxm;
        Values inputs;
        Values results;
    };
    const Case cases[] = {
        // Wages: by days and payments, then less 5000.
        {"0102",
         {{"SYGS", "0"}, {"JNTS", "10"}, {"JWTS", "20"}, {"JNZF", "30000"}, {"JWZF", "60000"}},
         {{"SRE", "10000.00"}, {"GZTS", "30.00"}, {"SRZE", "90000.00"}, {"YNSSDE", "5000.00"}, {"YNSE", "290.00"}}},
        {"0102",
         {{"SYGS", "2"}, {"JNTS", "10"}, {"JWTS", "20"}, {"JNZF", "30000"}, {"JWZF", "60000"}},
         {{"SRE", "30000.00"}, {"YNSE", "3590.00"}}},
        {"0102",
         {{"SYGS", "5"}, {"JNTS", "10"}, {"JWTS", "20"}, {"JNZF", "30000"}, {"JWZF", "60000"}},
         {{"SRE", "50000.00"}}},
        {"0102", {{"SYGS", "1"}, {"JNZF", "30000"}, {"JWZF", "60000"}}, {{"SRE", "30000.00"}}},
        {"0102", {{"SYGS", "7"}, {"JNZF", "30000"}, {"SRE", "4000"}}, {{"SRE", "4000.00"}, {"YNSE", "0.00"}}},
        {"0102",
         {{"SYGS", "0"}, {"JNTS", "30"}, {"JWZF", "30000"}, {"SRE", "30000"}}, // as a sheet fills it
         {{"SYGS", "0"}, {"SRE", "0.00"}, {"YNSE", "0.00"}}},
        {"0102", {{"SRE", "10000"}, {"JMSE", "300"}}, {{"YNSE", "290.00"}, {"YINGKJSE", "-10.00"}, {"YBTSE", "0.00"}}},
        // A bonus for several months: a sixth of it finds the rate.
        {"0104",
         {{"SRE", "60000"}, {"YXKCSF", "500"}, {"QT", "300"}},
         {{"SQKCXMHJ", "800.00"}, {"YNSSDE", "59200.00"}, {"SL", "10.00"}, {"SSKCS", "210.00"}, {"YNSE", "4660.00"}}},
        {"0108",
         {{"SRE", "100000"}, {"MSSD", "30000"}, {"YKJSE", "1000"}},
         {{"YNSSDE", "70000.00"}, {"SL", "10.00"}, {"YNSE", "4480.00"}, {"YBTSE", "3480.00"}}},
        {"0108", {{"SRE", "36000"}}, {{"SL", "3.00"}, {"YNSE", "1080.00"}}},
        // Equity incentives: the tax of the year so far, less what was withheld.
        {"0109",
         {{"SRE", "60000"}, {"LJXQSR", "60000"}, {"YKJSE", "3000"}},
         {{"YNSSDE", "120000.00"}, {"SL", "20.00"}, {"YNSE", "15540.00"}, {"YBTSE", "12540.00"}}},
        {"0114",
         {{"SRE", "10000"}, {"QT", "500"}, {"JMSE", "100"}, {"YKJSE", "1000"}},
         {{"MSSD", "2500.00"}, {"YNSE", "700.00"}, {"YINGKJSE", "600.00"}, {"YBTSE", "0.00"}}},
        // Labour: a fifth is costs, agents have a quarter more, legal aid is exempt.
        {"0401", {{"SRE", "10000"}, {"YKJSE", "1000"}}, {{"FY", "2000.00"}, {"YNSE", "590.00"}, {"YBTSE", "0.00"}}},
        {"0402",
         {{"SRE", "10000"}, {"YXKCSF", "100"}},
         {{"ZYCB", "2000.00"}, {"SQKCXMHJ", "2100.00"}, {"YNSSDE", "5900.00"}, {"YNSE", "380.00"}}},
        {"0499", {{"SRE", "1234.57"}}, {{"FY", "246.91"}, {"YNSSDE", "987.66"}, {"YNSE", "29.63"}}},
        {"0404", {{"SRE", "5000"}, {"MSSD", "1"}}, {{"FY", "0.00"}, {"MSSD", "5000.00"}, {"YNSE", "0.00"}}},
        // Author's pay: 30 % exempt at least, unless that can't be.
        {"0500", {{"SRE", "10000"}, {"MSSD", "3000"}}, {{"MSSD", "3000.00"}, {"YNSE", "290.00"}}},
        {"0500", {{"SRE", "10000"}, {"MSSD", "9000"}}, {{"MSSD", "2400.00"}, {"YNSE", "350.00"}}},
        {"0600",
         {{"SRE", "50000"}, {"XDSL", "10"}, {"YKJSE", "5000"}},
         {{"YNSE", "7590.00"}, {"XDJM", "3590.00"}, {"YINGKJSE", "4000.00"}, {"YBTSE", "0.00"}}},
        {"0102", {{"SRE", "30000"}, {"ZYKCDJZE", "5000"}}, {{"YNSSDE", "20000.00"}, {"YBTSE", "2590.00"}}},
        {"0401", {{"SRE", "10000"}, {"XDJM", "100"}}, {{"YNSE", "590.00"}, {"YBTSE", "490.00"}}},
        {"0600", {{"SRE", "10000"}, {"XDSL", "10"}}, {{"YNSE", "590.00"}, {"XDJM", "0.00"}}},
        {"0701",
         {{"SRE", "10000"}, {"JJBL", "50"}, {"XDSL", "10"}, {"YKJSE", "600"}},
         {{"YNSE", "1000.00"}, {"XDJM", "500.00"}, {"YINGKJSE", "500.00"}, {"YBTSE", "-100.00"}}},
        {"0703", {{"SRE", "10000"}, {"JJBL", "50"}}, {{"JJBL", "100.00"}, {"YNSE", "2000.00"}}},
        {"0899", {{"SRE", "10000"}, {"YXKCSF", "500"}}, {{"JCFY", "1900.00"}, {"YNSE", "1520.00"}}},
        {"0801", {{"SRE", "500"}, {"SL", "10"}}, {{"JCFY", "800.00"}, {"YNSE", "0.00"}}},
        {"0904", {{"SRE", "100000"}}, {{"SL", "3.00"}, {"YNSE", "3000.00"}}},
        {"0905",
         {{"SRE", "10000"}, {"CCYZ", "2000"}, {"QT", "100"}, {"TZDK", "1000"}},
         {{"QTHJ", "1100.00"}, {"SQKCXMHJ", "3100.00"}, {"SL", "20.00"}, {"YNSE", "1380.00"}}},
        {"1003", {{"SRE", "1000"}}, {{"SL", "20.00"}, {"YNSE", "200.00"}}},
    };
    for (const Case &test : cases) {
        const Ref<IIncomeRow> row = NewRow("F1", test.sdxm, test.inputs);
        for (auto result = test.results.begin(); result != test.results.end(); ++result) {
            EXPECT_EQ(row->GetPropValueByName(result.key()), result.value())
                << test.sdxm << " " << test.inputs["SRE"].toStdString() << ": " << result.key().toStdString();
        }
    }
}

// A fifth is taken from the tax of a treaty row when the income was just entered anew.
TEST_F(TaxTest, ANewIncomeBringsItsOwnExemption)
{
    const Ref<IIncomeRow> row = NewRow("F1", "0500", {{"SRE", "10000"}, {"MSSD", "3000"}});
    ASSERT_EQ(row->CalcTax("COL_USERCHANGE=SRE;"), 0);
    EXPECT_EQ(row->MSSD(), 2400);
}

// 30 % of the income before them; more is for the user to confirm, since donations can be deductible in full.
TEST_F(TaxTest, DonationsHaveALimit)
{
    const struct {
        const char *sdxm;
        Values income;
        int limit;
        int most;
    } cases[] = {
        {"0102", {{"SRE", "30000"}}, 7500, 25000}, {"0109", {{"SRE", "10000"}, {"LJXQSR", "20000"}}, 9000, 30000},
        {"0401", {{"SRE", "10000"}}, 2400, 8000},  {"0701", {{"SRE", "10000"}, {"JJBL", "50"}}, 1500, 5000},
        {"0899", {{"SRE", "10000"}}, 2400, 8000},  {"1003", {{"SRE", "10000"}}, 3000, 10000},
    };
    for (const auto &test : cases) {
        for (const auto &[donation, result] :
             {std::pair{test.limit, 0}, {test.limit + 1, 1}, {test.most, 1}, {test.most + 1, -1}}) {
            Values values = test.income;
            values["ZYKCDJZE"] = QString::number(donation);
            QString property;
            const Ref<IIncomeRow> row =
                NewRow(*test.sdxm == '0' && test.sdxm[1] == '1' ? "F1" : "F3", test.sdxm, values);
            EXPECT_EQ(row->Verify(property, {}), result)
                << test.sdxm << ' ' << donation << row->ErrorMsg().toStdString();
        }
    }
}

TEST_F(TaxTest, ChecksNameTheFieldAndTheReason)
{
    struct Case {
        const char *sdxm;
        Values inputs;
        QStringList findings; // property and message
    };
    const QString noVoucher = "不提供财产原值凭证时";
    const Case cases[] = {
        {"0102", {{"SRE", "0"}}, {}},
        {"0401", {{"SRE", "0"}}, {"SRE 收入不能小于等于零，请检查。"}},
        {"0401", {{"SRE", "-100"}}, {"SRE 收入不能小于零，请检查。以前月份多发的，请更正该月的申报表。"}},
        {"0801", {{"SRE", "-100"}}, {"SRE 收入不能小于零，请检查。以前月份多发的，请更正该月的申报表。"}},
        {"0102",
         {{"SYGS", "0"}},
         {"JNTS 项目[收入所属工作期间公历天数]必须大于0", "JWTS 项目[收入所属工作期间公历天数]必须大于0",
          "SRE 录入的明细中项目[收入所属工作期间公历天数]必须大于0"}},
        {"0102",
         {{"SYGS", "0"}, {"JNTS", "10.3"}, {"JWTS", "0.5"}, {"JNZF", "9000"}},
         {"JNTS 项目[境内工作天数]只能为0.5的倍数，请检查！"}},
        {"0102",
         {{"SYGS", "0"}, {"JNTS", "11"}, {"JWTS", "20.5"}, {"JNZF", "9000"}},
         {"JNTS 境内、境外天数之和不能大于所得期间的天数[31]。"}},
        {"0102",
         {{"SRE", "1000"}, {"QT", "100"}},
         {"BZ 根据政策要求，填写【其他】项，需在备注中写明具体扣除项目名称。"}},
        {"0104", {{"SRE", "0"}}, {"SRE 项目[当月取得数月奖金额]不能小于等于零，请检查。"}},
        {"0109",
         {{"SRE", "1000"}, {"MSSD", "1000.01"}},
         {"MSSD 本年累计免税收入不能大于本月股权激励收入 + 本年累计股权激励收入（不含本月），请检查。"}},
        {"0103", {{"SRE", "1000"}}, {" 检测到该人员不存在工资薪金数据，请先填写。"}},
        {"0500",
         {{"SRE", "10000"}, {"JMSE", "400"}},
         {"JMSE 减免税额不能大于应纳税额", "YKJSE 累计已纳税额不能大于应纳税额 - 减免税额"}},
        {"0600", {{"SRE", "10000"}, {"XDSL", "7.2"}}, {"XDSL 【7.2】不是有效的协定税率。"}},
        {"0709",
         {{"SRE", "10000"}, {"JJBL", "30"}},
         {"JJBL 所得项目[持有创新企业境内发行存托凭证]减按计税比例只能是0%，50%和100%。"}},
        {"0801", {{"SRE", "10000"}, {"SL", "15"}}, {"SL [个人房屋出租所得]税率只能为10%或20%"}},
        {"0904", {{"SRE", "10000"}, {"CCYZ", "5"}}, {"CCYZ " + noVoucher + "不允许填写[财产原值]"}},
        {"0904", {{"SRE", "10000"}, {"SFTGCCYZPZ", "1"}}, {"SL 提供财产原值凭证时[税率]只能为20%"}},
        {"0999",
         {{"SRE", "10000"}, {"TZDK", "5"}, {"SFTGCCYZPZ", "1"}},
         {"TZDK 所得项目为[其他财产转让所得]不允许填写[投资抵扣]"}},
    };
    for (const Case &test : cases) {
        const Ref<IIncomeRow> row = NewRow("F1", test.sdxm, test.inputs);
        QString property;
        EXPECT_EQ(row->Verify(property, {}), test.findings.isEmpty() ? 0 : -1) << test.sdxm;
        QStringList findings;
        for (const QJsonValue &finding : QJsonDocument::fromJson(row->ErrorMsg().toUtf8()).array())
            findings += finding["PropName"].toString() + ' ' + finding["ErrorMsg"].toString();
        EXPECT_EQ(findings, test.findings) << test.sdxm;
    }
}

// What the register says of somebody is compared with what his tax rests on; the user may know better.
TEST_F(TaxTest, AsksAboutDaysAndPositions)
{
    const char *const days = "境内、境外工作天数合计16天，而2024年5月共31天，应填写全部公历天数，是否继续？";
    const char *const position = "该人员的职务为[高层]，而所选公式适用于非高管，是否继续？";
    const struct {
        const char *person; // columns of the register
        const char *formula, *daysAbroad;
        const char *question;
    } cases[] = {{"ZW='3'", "0", "20", ""}, {"ZW='3'", "0", "5", days}, {"ZW='1'", "0", "20", position},
                 {"ZW='1'", "1", "20", ""}, {"ZW='1'", "5", "20", ""},  {"ZW='3',RZSGRQ='2024-05-16'", "0", "5", ""}};
    for (const auto &test : cases) {
        Run((QByteArray("UPDATE KRV_NSRJCXXZB SET ") + test.person + " WHERE NSRID='F1'").constData());
        GetTaxNsrManager()->ReSet();
        const Ref<IIncomeRow> row =
            NewRow("F1", "0102", {{"SYGS", test.formula}, {"JNTS", "11"}, {"JWTS", test.daysAbroad}, {"JNZF", "9000"}});
        QString property;
        EXPECT_EQ(row->Verify(property, {}), *test.question ? 1 : 0) << test.person << test.formula;
        const QJsonArray findings = QJsonDocument::fromJson(row->ErrorMsg().toUtf8()).array();
        EXPECT_EQ(findings.isEmpty() ? QString() : findings[0]["ErrorMsg"].toString(), test.question);
    }
}

TEST_F(TaxTest, AnIncomeThatIsEnteredLaterDoesWithoutItsFormula)
{
    const Ref<IIncomeRow> row = NewRow("F1", "0102", {});
    // A sheet has the income behind the formula.
    const std::pair<const char *, const char *> cells[] = {{"SYGS", "0"},     {"JNTS", "10"}, {"JWTS", "20"},
                                                           {"JNZF", "30000"}, {"JWZF", "0"},  {"SRE", "30000"}};
    for (const auto &[property, text] : cells)
        row->SetPropValueByName(property, text);
    (void)row->CalcTax({});
    EXPECT_EQ(row->SRE(), 10000);
    row->SetPropValueByName("SRE", "12000");
    (void)row->CalcTax({});
    EXPECT_EQ(row->SRE(), 12000);
    EXPECT_EQ(row->GetPropValueByName("SYGS"), "");
}

// The tax is too high by nobody's fault otherwise: without a formula there is none.
TEST_F(TaxTest, ARowThatCannotBeTaxedIsAFailure)
{
    const Ref<IIncomeRow> row = NewRow("F1", "0999", {{"SRE", "100"}});
    row->SetSDXM("0950");
    EXPECT_EQ(row->CalcTax({}), -1);
    EXPECT_FALSE(row->CalcError().isEmpty());
}

} // namespace
