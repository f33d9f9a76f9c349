/*
 * Checks what a single income row computes and what it complains about. The cases are tables of
 * inputs and expected values: ManagerOf finds the manager for an item, Row builds and computes the
 * row, and the test compares properties or findings. CalcTax works from what the row holds and
 * from global settings, so these have to be in place before a row is built. Verify leaves its
 * findings as JSON in the row.
 */
#include "fixtures/IncomeMonthTest.h"
#include "interfaces/globals/ISysConfig.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

class TaxItemTest : public IncomeMonthTest {
protected:
    // The first two digits of the item decide. Whatever isn't 07, 08 or 09 goes to the manager of
    // occasional income.
    static IIncomeItemManager *ManagerOf(const QString &sdxm)
    {
        if (sdxm.startsWith("07"))
            return KRV_FLSD_TaxItemManagerLGH();
        if (sdxm.startsWith("08"))
            return KRV_FLSD_TaxItemManagerCCZL();
        // The cast gives both branches one type, as the two managers have different interfaces.
        return sdxm.startsWith("09") ? static_cast<IIncomeItemManager *>(KRV_FLSD_TaxItemManagerCCZRSD())
                                     : KRV_FLSD_TaxItemManagerORSD();
    }
};

TEST_F(TaxItemTest, ComputesTheTaxToTheCent)
{
    // Worked out by hand: deductions, taxable income, rate, tax payable, to withhold, due.
    struct Case {
        bool listed;
        const char *sdxm;
        Values inputs;
        Values results;
    };
    // The full lease: 12345.67 less 1000 exempt and 345.67 of taxes leaves 11000, of which a
    // fifth, 2200, is deducted. With the taxes and the donation of 500 that makes 3045.67, so 8300
    // is taxable and the tax at 20% is 1660. Less 100.10 it is 1559.90, and less the 50 already
    // paid 1509.90. The income of 5000.0248 shows that rounding happens once: 1000.00496 gives
    // 1000.00, but by way of 1000.0050 it would become 1000.01.
    const Case cases[] = {
        // Leases: 800 up to 4000 after taxes and exempt income, a fifth above.
        {false, "0899", {{"SRE", "3000"}}, {{"JCFY", "800.00"}, {"YNSSDE", "2200.00"}, {"YNSE", "440.00"}}},
        {false, "0899", {{"SRE", "4000"}}, {{"JCFY", "800.00"}, {"YNSSDE", "3200.00"}, {"YNSE", "640.00"}}},
        {false, "0899", {{"SRE", "4000.01"}}, {{"JCFY", "800.00"}, {"YNSSDE", "3200.01"}, {"YNSE", "640.00"}}},
        {false,
         "0801",
         {{"SRE", "5000.03"}, {"SL", "10"}},
         {{"JCFY", "1000.01"}, {"YNSSDE", "4000.02"}, {"YNSE", "400.00"}}},
        {false, "0899", {{"SRE", "5000.0248"}}, {{"JCFY", "1000.00"}}}, // a fifth is 1000.00496
        {false,
         "0899",
         {{"SRE", "500"}},
         {{"JCFY", "800.00"}, {"YNSSDE", "0.00"}, {"YNSE", "0.00"}, {"YBTSE", "0.00"}}},
        {false,
         "0801",
         {{"SRE", "12345.67"},
          {"SL", "20"},
          {"YXKCSF", "345.67"},
          {"MSSD", "1000"},
          {"ZYKCJZE", "500"},
          {"JMSE", "100.10"},
          {"YKJSE", "50"}},
         {{"JCFY", "2200.00"},
          {"KCJJCXMHJ", "3045.67"},
          {"YNSSDE", "8300.00"},
          {"YNSE", "1660.00"},
          {"YINGKJSE", "1559.90"},
          {"YBTSE", "1509.90"}}},
        {false, "0899", {{"SRE", "3000"}, {"YKJSE", "500"}}, {{"YBTSE", "-60.00"}, {"YINGKJSE", "440.00"}}},
        // Interest and dividends.
        {true, "0701", {{"SRE", "10000"}, {"JJBL", "50"}, {"CGYFS", "6"}}, {{"YNSSDE", "2500.00"}, {"YNSE", "500.00"}}},
        {true, "0701", {{"SRE", "10000"}, {"CGYFS", "13"}}, {{"YNSSDE", "2500.00"}, {"YNSE", "500.00"}}},
        {true, "0701", {{"SRE", "10000"}, {"CGYFS", "1"}}, {{"YNSSDE", "10000.00"}, {"YNSE", "2000.00"}}},
        {false,
         "0701",
         {{"SRE", "10000"}, {"JJBL", "50"}, {"CGYFS", "6"}},
         {{"CGYFS", "0"}, {"YNSSDE", "5000.00"}, {"YNSE", "1000.00"}}},
        {false,
         "0799",
         {{"SRE", "100.13"}, {"JJBL", "50"}, {"SL", "5"}},
         {{"JJBL", "100.00"}, {"SL", "20.00"}, {"YNSE", "20.03"}}},
        {false, "0708", {{"SRE", "1000"}}, {{"MSSD", "250.00"}, {"SL", "10.00"}, {"YNSE", "75.00"}}},
        {false, "0704", {{"SRE", "800"}, {"MSSD", "800"}}, {{"YNSSDE", "0.00"}, {"YNSE", "0.00"}}},
        // Transfers: an auction without a voucher is taxed as a whole, shares deduct an investment.
        {false, "0904", {{"SRE", "10000"}, {"SL", "3"}}, {{"YNSE", "300.00"}}},
        {false,
         "0905",
         {{"SRE", "10000"}, {"CCYZ", "2000"}, {"YXKCSF", "100"}, {"QT", "50"}, {"TZDK", "1000"}},
         {{"QTHJ", "1050.00"}, {"SQKCXMHJ", "3150.00"}, {"YNSSDE", "6850.00"}, {"YNSE", "1370.00"}, {"SL", "20.00"}}},
        {false,
         "0902",
         {{"SRE", "10000"}, {"TZDK", "1000"}},
         {{"QTHJ", "0.00"}, {"YNSSDE", "10000.00"}, {"YNSE", "2000.00"}}},
        // Occasional income, and the largest amount.
        {false, "1099", {{"SRE", "333.33"}}, {{"YNSE", "66.67"}, {"SL", "20.00"}}},
        {false,
         "1008",
         {{"SRE", "9999999999999.99"}, {"ZYKCJZE", "0.04"}},
         {{"YNSSDE", "9999999999999.95"}, {"YNSE", "1999999999999.99"}}},
    };
    for (const Case &test : cases) {
        // Global, so it is set for each case and not carried over from the last. At JJBL 50 and 6
        // months, 10000 of item 0701 leaves 2500 taxable for a listed company. For another one the
        // months are put back to 0 and 5000 is taxable.
        GetGlobalVars()->GetKjywrInfo()->SetSFSS(test.listed);
        const Ref<IIncomeRow> row = Row(ManagerOf(test.sdxm), "N1", test.sdxm, test.inputs);
        // Inputs are among the results where the item overrules them: 0799 turns JJBL 50 into 100
        // and the rate of 5 into 20, so 100.13 gives 20.026, rounded to 20.03.
        for (auto result = test.results.begin(); result != test.results.end(); ++result) {
            EXPECT_EQ(row->GetPropValueByName(result.key()), result.value())
                << test.sdxm << " " << test.inputs["SRE"].toStdString() << ": " << result.key().toStdString();
        }
    }
}

// What was given is deducted up to the limit, and stays what it was when less is deducted.
TEST_F(TaxItemTest, DonationsFillTheirDeduction)
{
    // The limit is 30% of the taxable income. 20000 given from 50000 deducts 15000, and the tax is
    // a fifth of 35000. At 60000 the limit grows to 18000, and JZLX 1 lifts it. A deduction of
    // 5000 typed by hand stays when the income changes, until the given amount is entered anew.
    const struct {
        const char *property, *value;
        const char *given, *deducted, *tax;
    } steps[] = {
        {"SJJZE", "20000", "20000.00", "15000.00", "7000.00"},  {"SRE", "60000", "20000.00", "18000.00", "8400.00"},
        {"JZLX", "1", "20000.00", "20000.00", "8000.00"},       {"JZLX", "0", "20000.00", "18000.00", "8400.00"},
        {"ZYKCJZE", "5000", "20000.00", "5000.00", "11000.00"}, {"SRE", "50000", "20000.00", "5000.00", "9000.00"},
        {"SJJZE", "4000", "4000.00", "4000.00", "9200.00"},
    };
    // One row goes through all the steps, so each starts from what the last one left, and their
    // order matters.
    const Ref<IIncomeRow> row = Row(KRV_FLSD_TaxItemManagerLGH(), "N1", "0799", {{"SRE", "50000"}});
    for (const auto &step : steps) {
        row->SetPropValueByName(step.property, step.value);
        // Tells CalcTax by way of the tag which property was typed. It has to be set before the
        // call, since a typed deduction is treated differently from a computed one.
        row->SetRowParam("COL_USERCHANGE", step.property);
        ASSERT_EQ(row->CalcTax(row->Tag()), 0);
        EXPECT_EQ(row->SJJZE().ToText(), step.given) << step.property << step.value;
        EXPECT_EQ(row->ZYKCJZE().ToText(), step.deducted) << step.property << step.value;
        EXPECT_EQ(row->YNSE().ToText(), step.tax) << step.property << step.value;
    }
}

TEST_F(TaxItemTest, ACooperativesDividendsAreHalvedWhereTheSettingSaysSo)
{
    const Values inputs{{"SRE", "1000.01"}, {"NCXYS", "1"}};
    EXPECT_EQ(Row(KRV_FLSD_TaxItemManagerLGH(), "N1", "0701", inputs)->YNSSDE(), Money::FromCount(10000100));
    // A row is computed when it is built, so the setting needs a new row to show its effect.
    GlobalSysConfig()->SetNCXYSJB(true);
    const Ref<IIncomeRow> row = Row(KRV_FLSD_TaxItemManagerLGH(), "N1", "0701", inputs);
    // Half of 1000.01 is 500.005, which is rounded up to 500.01. A fifth of that is 100.002, so
    // the tax is 100.
    EXPECT_EQ(row->YNSSDE(), Money::FromCount(5000100));
    EXPECT_EQ(row->YNSE(), 100);
}

TEST_F(TaxItemTest, AVoucherDecidesWhatATransferMayDeduct)
{
    const Ref<IIncomeRow> row = Row(KRV_FLSD_TaxItemManagerCCZRSD(), "N1", "0904",
                                    {{"SRE", "10000"}, {"CCYZ", "100"}, {"YXKCSF", "10"}, {"QT", "1"}, {"SL", "20"}});
    // Another view of the same object, which row keeps alive.
    auto *const transfer = As<IKRV_FLSD_TaxItemCCZRSD>(row);
    // Without a voucher the three deductions are cleared and the rate of 20 gives way to 3, so
    // CalcTax finds 3% of 10000. With a voucher the rate returns to 20.
    transfer->AdjustByVoucher();
    (void)row->CalcTax({});
    EXPECT_EQ(transfer->CCYZ() + transfer->YXKCSF() + row->QT(), 0);
    EXPECT_EQ(row->YNSE(), 300);
    transfer->SetSFTGCCYZPZ(1);
    transfer->AdjustByVoucher();
    EXPECT_EQ(row->SL(), 20);
}

TEST_F(TaxItemTest, AnItemWithoutAFormulaIsAFailure)
{
    const Ref<IIncomeRow> row = Row(KRV_FLSD_TaxItemManagerCCZRSD(), "N1", "0999", {{"SRE", "100"}});
    // Changed after the row is built, because building computes the tax and needs an item that has
    // a formula.
    row->SetSDXM("0950");
    EXPECT_EQ(row->CalcTax({}), -1);
    EXPECT_EQ(row->GetErrorInfo()->GetErrorText(), "没找到对应公式");
}

TEST_F(TaxItemTest, ChecksNameTheFieldAndTheReason)
{
    struct Case {
        const char *sdxm;
        Values inputs;
        int result;
        Values findings; // messages by property
    };
    // The result is 0 for no finding, 1 for hints and -1 for errors. The limits are tried on both
    // sides: of 100, a donation of 30 passes, 31 asks, and with JZLX 1 it may reach 100 but not
    // 101. A prize of 800 in item 1006 asks for the exemption, 800.01 doesn't.
    const Case cases[] = {
        {"0799", {{"SRE", "100"}}, 0, {}},
        {"0799", {{"SRE", "0"}}, -1, {{"SRE", "项目[收入]不能小于等于0！"}}},
        {"0899",
         {{"SRE", "-100"}},
         -1,
         {{"SRE",
           "项目[收入]不能小于等于0！以前月份多发的，请更正该月的申报表。"}}}, // and nothing misleading beside it
        {"0902", {{"SRE", "-100"}}, -1, {{"SRE", "项目[收入]不能小于等于0！以前月份多发的，请更正该月的申报表。"}}},
        {"0905", {{"SRE", "0"}, {"SFTGCCYZPZ", "1"}}, 0, {}},
        {"0799", {{"SRE", "10000000000000"}}, -1, {{"SRE", "项目[收入]数据超过了最大范围，请检查！"}}},
        {"0799",
         {{"SRE", "100"}, {"QT", "100"}},
         -1,
         {{"BZ", "根据政策要求，填写【其他】项，需在备注中写明具体扣除项目名称。"}}},
        {"0799", {{"SRE", "100"}, {"QT", "101"}}, -1, {{"QT", "其他不能大于收入。"}}},
        {"0799",
         {{"SRE", "100"}, {"MSSD", "101"}, {"JMSE", "-1"}},
         -1,
         {{"MSSD", "免税收入不能大于收入，请修改。"}, {"JMSE", "项目[减免税额]不能小于零！"}}},
        {"0799", {{"SRE", "100"}, {"ZYKCJZE", "30"}, {"SJJZE", "30"}}, 0, {}},
        {"0799",
         {{"SRE", "100"}, {"ZYKCJZE", "31"}, {"SJJZE", "31"}},
         1,
         {{"ZYKCJZE", "准予扣除的捐赠额超过应纳税所得额的30%，仅全额扣除的捐赠允许超过，是否继续？"}}},
        {"0799", {{"SRE", "100"}, {"ZYKCJZE", "31"}, {"SJJZE", "31"}, {"JZLX", "1"}}, 0, {}},
        {"0799",
         {{"SRE", "100"}, {"ZYKCJZE", "101"}, {"SJJZE", "101"}, {"JZLX", "1"}},
         -1,
         {{"ZYKCJZE", "准予扣除的捐赠额不能大于应纳税所得额。"}}},
        {"0799", {{"SRE", "100"}, {"YKJSE", "21"}}, -1, {{"YBTSE", "应补退税额不能小于0。"}}},
        {"0799", {{"SRE", "100"}, {"ZZRQ", "2024-04-30"}}, -1, {{"QSRQ", "所得起始日期不能大于所得终止日期。"}}},
        {"0701",
         {{"SRE", "100"}, {"JJBL", "30"}},
         -1,
         {{"JJBL", "所得项目[上市公司股息红利所得(沪市、深市、创业板)]减按计税比例只能是0%，50%和100%。"}}},
        {"0799",
         {{"SRE", "100"}, {"MSSD", "-1"}, {"YKJSE", "-1"}, {"ZYKCJZE", "-1"}},
         -1,
         {{"MSSD", "项目[免税收入]不能小于零！"},
          {"YKJSE", "项目[已缴税额]不能小于零！"},
          {"ZYKCJZE", "项目[准予扣除捐赠额]不能小于零！"}}},
        {"0899", {{"SRE", "1000"}, {"SL", "10"}}, -1, {{"SL", "[其他财产租赁所得]税率只能为20%"}}},
        {"0801", {{"SRE", "1000"}, {"SL", "10"}}, 0, {}},
        {"0801", {{"SRE", "1000"}, {"SL", "5"}}, -1, {{"SL", "[个人房屋出租所得]税率只能为10%或20%"}}},
        {"0899", {{"SRE", "1000"}, {"YXKCSF", "1001"}}, -1, {{"YXKCSF", "允许扣除的税费不能大于含税收入"}}},
        {"0902",
         {{"SRE", "1000"}},
         -1,
         {{"SFTGCCYZPZ", "所得项目为[个人房屋转让所得]的[是否提供财产原值凭证]必须为是"}}},
        {"0904", {{"SRE", "1000"}, {"SL", "3"}}, 0, {}},
        {"0904", {{"SRE", "1000"}, {"SL", "20"}}, -1, {{"SL", "不提供财产原值凭证时[税率]只能为2%或者3%"}}},
        {"0904",
         {{"SRE", "1000"}, {"SL", "3"}, {"CCYZ", "1"}, {"YXKCSF", "1"}, {"QT", "1"}, {"BZ", "fee"}},
         -1,
         {{"CCYZ", "不提供财产原值凭证时不允许填写[财产原值]"},
          {"YXKCSF", "不提供财产原值凭证时不允许填写[允许扣除的税费]"},
          {"QT", "不提供财产原值凭证时不允许填写[其他]"}}},
        {"0904",
         {{"SRE", "1000"}, {"SL", "3"}, {"SFTGCCYZPZ", "1"}, {"CCYZ", "-1"}, {"YXKCSF", "-1"}, {"TZDK", "-1"}},
         -1,
         {{"SL", "提供财产原值凭证时[税率]只能为20%"},
          {"CCYZ", "项目[财产原值]不能小于零！"},
          {"YXKCSF", "项目[允许扣除的税费]不能小于零！"},
          {"TZDK", "[投资抵扣]不能小于零"}}},
        {"0999",
         {{"SRE", "1000"}, {"SFTGCCYZPZ", "1"}, {"TZDK", "1"}},
         -1,
         {{"TZDK", "所得项目为[其他财产转让所得]不允许填写[投资抵扣]"}}},
        {"0703", {{"SRE", "100"}}, 1, {{"MSSD", "【证券资金利息所得】免征个人所得税，而免税收入为0.00元，是否继续？"}}},
        {"1006",
         {{"SRE", "800"}},
         1,
         {{"MSSD", "【有奖发票奖金】一次不超过800元的免征个人所得税，而免税收入为0.00元，是否继续？"}}},
        {"1006", {{"SRE", "800.01"}}, 0, {}},
        {"1005", {{"SRE", "10000"}, {"MSSD", "10000"}}, 0, {}},
        {"1008", {{"SRE", "100"}}, 0, {}},
        {"1008",
         {{"SRE", "100"}, {"SDYF", "201912"}},
         -1,
         {{"SDXM", "该所得项目于2020年1月属期正式生效，若之前属期取得了该项所得，请填写到“其他偶然所得”项目中。"}}},
    };
    for (const Case &test : cases) {
        const Ref<IIncomeRow> row = Row(ManagerOf(test.sdxm), "N1", test.sdxm, test.inputs);
        QString property;
        (void)row->Verify(property, {});
        // The second check in a row. Findings left over from the first would carry another RowId
        // than 7 and fail below.
        EXPECT_EQ(row->Verify(property, "EXCEL_ROW=7;"), test.result) << test.sdxm << row->ErrorMsg().toStdString();
        Values findings;
        // A row without findings yields an empty array, whatever its message, and so an empty map.
        for (const QJsonValue &finding : QJsonDocument::fromJson(row->ErrorMsg().toUtf8()).array()) {
            findings.insert(finding["PropName"].toString(), finding["ErrorMsg"].toString());
            EXPECT_EQ(finding["RowId"].toString(), "7");
            // Hints and errors don't mix here: where there is an error, each finding has to be
            // one.
            EXPECT_EQ(finding["Type"].toString(), test.result == 1 ? "Hint" : "Error");
        }
        // Whole maps are compared, so a finding too many fails like a missing one.
        EXPECT_EQ(findings, test.findings) << test.sdxm << row->ErrorMsg().toStdString();
    }

    // A hint lets the row pass, and the manager names the column.
    const Ref<IIncomeRow> row = Row(KRV_FLSD_TaxItemManagerLGH(), "N1", "0701", {{"SRE", "100"}});
    // Set after the row is built, since computing puts the months back to 0 for a company that
    // isn't listed, and the hint would not appear.
    row->SetPropValueByName("CGYFS", "6");
    QString caption;
    EXPECT_EQ(KRV_FLSD_TaxItemManagerLGH()->VerifyObject(row.Get(), caption, {}), 1);
    EXPECT_EQ(caption, "持股月份数");
    // Without EXCEL_ROW in the call the row number is -1.
    EXPECT_EQ(row->ErrorMsg(),
              R"([{"PropName":"CGYFS","RowId":"-1","ErrorMsg":")"
              "提示：“持股月份数”仅适用于上市公司申报股息利息红利所得时填写。"
              R"(","Type":"Hint"}])");
}

TEST_F(TaxItemTest, IdentityFollowsTheLinkedPerson)
{
    const Ref<IIncomeRow> row = Row(KRV_FLSD_TaxItemManagerORSD(), "N1", "1001", {{"SRE", "100"}});
    row->SetXM("old name");
    // The linked person's name hides the one set on the row, but doesn't replace it: it shows
    // again once the link leads nowhere.
    EXPECT_EQ(row->XM(), "王芳");
    // Ids are compared without regard to case.
    row->SetNSRID("n1"); // still the same person
    EXPECT_EQ(row->XM(), "王芳");
    row->SetNSRID("nobody");
    EXPECT_EQ(row->XM(), "old name");
    row->SetNSRID("50_HZSB0000000000");
    EXPECT_EQ(row->ZZLX(), "50");

    // The row has its id of 32 characters before it is ever saved.
    EXPECT_EQ(row->WYID().size(), 32);
    row->SetRowParam("SAVETYPE", "UPDATE");
    EXPECT_EQ(row->GetRowParam("SAVETYPE"), "UPDATE");
    row->ClearRowParams();
    EXPECT_FALSE(row->HasRowParam("SAVETYPE"));
}

} // namespace
