#include "YearTest.h"

namespace {

using testing::ElementsAre;

class SummaryTest : public YearTest {
protected:
    IKRV_YKYJ_TaxItemManagerHZXM *const m_manager = GetYKYJCategoryManager()->GetSummaryManager();

    Ref<IIncomeRow> Summary(const char *sdxm, const Values &values) { return Row(m_manager, "", sdxm, values); }
    void Enter(const char *sdxm, const Values &values)
    {
        EXPECT_EQ(m_manager->SaveObject(Summary(sdxm, values).Get(), "SAVETYPE=INSERT;"), 0) << Message(m_manager);
    }
};

TEST_F(SummaryTest, WorksOutTheTaxOfManyPersons)
{
    struct Case {
        const char *sdxm;
        Values values;
        QString result; // taxable income, quick deduction, tax, what remains of it
    };
    const Case cases[] = {
        {"0101",
         {{"SRE", "50000"}, {"LJSRE", "100000"}, {"LJJCFY", "20000"}, {"SL", "3"}},
         "80000.00 0.00 2400.00 2400.00"},
        {"0101",
         {{"LJSRE", "100000"}, {"LJZXKC", "5000"}, {"ZNJYZC", "2000"}, {"SL", "10"}, {"YKJSE", "1000"}},
         "93000.00 2520.00 6780.00 5780.00"},
        {"0401", {{"SRE", "60000"}, {"FY", "12000"}, {"SL", "30"}}, "48000.00 2000.00 12400.00 12400.00"},
        {"0103", {{"SRE", "100000"}, {"NJ", "1000"}, {"SL", "10"}}, "99000.00 210.00 9690.00 9690.00"},
        {"0109", {{"SRE", "100000"}, {"LJSRE", "50000"}, {"SL", "20"}}, "150000.00 16920.00 13080.00 13080.00"},
        {"0501", {{"SRE", "10000"}, {"FY", "2000"}}, "5600.00 0.00 1120.00 1120.00"}, // 30 % are exempt
        {"0114", {{"SRE", "1000"}, {"JMSE", "30"}}, "750.00 0.00 75.00 45.00"}, // 25 %
    };
    for (const Case &item : cases) {
        const Ref<IIncomeRow> row = Summary(item.sdxm, item.values);
        EXPECT_EQ(
            QStringList({row->YNSSDE().ToText(), row->SSKCS().ToText(), row->YNSE().ToText(), row->YBTSE().ToText()})
                .join(' '),
            item.result)
            << item.sdxm;
    }
    Ref<IIncomeRow> aid;
    ASSERT_EQ(m_manager->NewTaxItem(aid), 0);
    aid->SetSDXM("0404");
    EXPECT_EQ(m_manager->NewTaxItem(aid), -1);
}

TEST_F(SummaryTest, ChecksCostsAndATaxThatFollowsFromTheRate)
{
    const std::tuple<const char *, Values, const char *, int, const char *> cases[] = {
        {"0501", {{"SRE", "1000"}, {"FY", "1000.01"}}, "", -1, "费用不能大于收入，请检查。"},
        {"0402", {{"SRE", "1000"}, {"LJSRE", "1000"}, {"LJFY", "1000.01"}}, "", -1, "费用不能大于收入，请检查。"},
        {"0501", {{"SRE", "10000"}, {"FY", "2000"}}, "1600", 1, "应纳税额与按税率20%计算的1120.00元不一致，请核对。"},
        {"0501", {{"SRE", "10000"}, {"FY", "2000"}}, "1120", 0, ""},
        {"0401", {{"SRE", "60000"}, {"FY", "12000"}, {"SL", "30"}}, "10400", 0, ""}, // of two persons
    };
    for (const auto &[sdxm, values, tax, result, message] : cases) {
        const Ref<IIncomeRow> row = Summary(sdxm, values);
        if (*tax) {
            row->SetPropValueByName("YNSE", tax);
            (void)row->CalcTax({});
        }
        QString property;
        EXPECT_EQ(row->Verify(property, {}), result) << sdxm << tax;
        EXPECT_EQ(row->GetFirstVerifyMsg(), QString(message)) << sdxm << tax;
    }
}

// Several persons have several quick deductions, so the user may know better.
TEST_F(SummaryTest, KeepsTheTaxThatWasEntered)
{
    Enter("0101", {{"SRE", "80000"}, {"LJSRE", "80000"}, {"SL", "10"}});
    const Ref<IIncomeRow> row = Load(m_manager)->GetTaxItem(0);
    EXPECT_EQ(row->XM(), QStringLiteral("汇总申报"));
    const auto enter = [&](const char *property, const char *text) {
        m_manager->SetItemValueByPropName(row.Get(), property, text);
        (void)row->CalcTax({});
        return row->YNSE().ToText();
    };
    EXPECT_EQ(enter("YNSE", "3000"), "3000.00");
    EXPECT_EQ(enter("BZ", "两人"), "3000.00");
    EXPECT_EQ(m_manager->SaveObject(row.Get(), "SAVETYPE=UPDATE;"), 0) << Message(m_manager);
    const Ref<IIncomeRow> stored = Load(m_manager)->GetTaxItem(0);
    (void)stored->CalcTax({});
    EXPECT_EQ(stored->YNSE(), 3000);
    EXPECT_EQ(enter("LJSRE", "90000"), "6480.00");
    EXPECT_EQ(enter("SL", "3%"), "2700.00");
}

TEST_F(SummaryTest, HasOneRowForEachItemAndRate)
{
    Enter("0101", {{"SRE", "50000"}, {"LJSRE", "50000"}, {"SL", "3"}});
    Enter("0101", {{"SRE", "70000"}, {"LJSRE", "70000"}, {"SL", "10"}});
    Enter("0402", {{"SRE", "900"}, {"LJSRE", "900"}});
    Enter("0403", {{"SRE", "100"}, {"LJSRE", "100"}});
    Enter("0401", {{"SRE", "10"}});
    EXPECT_EQ(m_manager->GetRows("0101"), 2);
    EXPECT_EQ(m_manager->GetSRE("0101"), 120000);
    EXPECT_EQ(m_manager->GetSRE({}), 121010);

    const Ref<IIncomeRow> other = Summary("0101", {{"SRE", "60000"}, {"LJSRE", "60000"}, {"SL", "3"}});
    bool found = false;
    EXPECT_EQ(m_manager->LoadExistData(other.Get(), found), 0);
    EXPECT_TRUE(found);
    EXPECT_EQ(other->SRE(), 60000);
    EXPECT_EQ(m_manager->SaveObject(other.Get(), "SAVETYPE=UPDATE;"), 0) << Message(m_manager);
    EXPECT_EQ(m_manager->GetSRE("0101"), 130000);

    EXPECT_EQ(m_manager->SaveObjects(nullptr, "SAVETYPE=DELFFYF;SDXM=0402;", nullptr), 0) << Message(m_manager);
    EXPECT_EQ(m_manager->GetSRE({}), 130010);
}

} // namespace
