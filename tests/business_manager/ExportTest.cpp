/*
 * Writes the advance and the annual form to a workbook in the test's folder, opens it again with
 * the Excel service and compares single cells. The tests first compute the tax and then attach
 * more rows than the first lines of a table can show, because the export has to move what stands
 * below them. Expected figures are those in the objects at the time of the export, which doesn't
 * calculate anew. A workbook has to be opened before Cells can read it, since the service keeps
 * the current one.
 */
#include "BusinessTest.h"
#include "frame/services/ExcelService.h"

namespace {

class ExportTest : public AdvanceTest {
protected:
    // Cells of the workbook that was written last: "(column,row)" to text.
    static std::string Cells(int sheet, std::initializer_list<std::pair<int, int>> places)
    {
        // Sheets and columns count from 0. The reference belongs to the workbook that is open now.
        const IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(sheet)->Cells();
        QStringList texts;
        for (const auto &[column, row] : places)
            texts << cells.Text(column, row);
        // An empty cell leaves two bars side by side, so a missing text shows up in the
        // comparison.
        return texts.join('|').toStdString();
    }
    QString File() const { return m_folder.filePath("form.xls"); }

    static void Reduce(IBusinessInvestor *row, int count)
    {
        // Each row carries 1.5, so the total tells how many were written: 19 rows make 28.5 and 4
        // make 6.
        for (int index = 0; index < count; ++index)
            Give(row, row->GetJMSXItems(), GetJMSXManager()->NewJMSXItem(),
                 {{"JMSXDM", "SXA031900042"}, {"JMXZDM", "0005012710"}, {"JMSE", "1.5"}});
    }
};

} // namespace

TEST_F(ExportTest, WritesTheAdvanceForm)
{
    Earn();
    IYJSBTZZItem &row = Row(0);
    for (int account = 0; account < 3; ++account)
        Give(&row, row.GetSYYLBXItems(), GetSYYLBXManager()->NewSYYLBXItem(),
             {{"SYYLZHBH", "A1"},
              {"SBKCYF_Q", "202601"},
              {"SBKCYF_Z", "202606"},
              {"BSJYM", "0123"},
              {"BQKCJE", "10.5"}});
    for (int policy = 0; policy < 22; ++policy)
        Give(&row, row.GetSYJKBXItems(), GetSYJKBXManager()->NewSYJKBXItem(),
             {{"SYSBM", QString::number(policy)}, {"BDSXRQ", "2026-01-01"}, {"JZBQKCJE", "1"}});
    Reduce(&row, 19);
    Set(row.GetSSXDItem(), {{"JMSE", "7"}, {"JMG_MC", "A&B"}, {"SM", "说明"}});
    for (int donation = 0; donation < 7; ++donation)
        Donate(&row, "1234.5");
    // Set after Earn and without a new calculation. The form therefore shows the 100 next to an
    // unchanged taxable income of 150000.
    row.SetZYKCDGRJZZC(100);
    // Kept as a fraction and printed in percent: 0.1 becomes 10 in the form.
    Set(&Company(), {{"YSSDL", "0.1"}});
    ASSERT_EQ(Manager().ExportYJSBData(File(), &row), 0) << Said(&Manager());
    ASSERT_TRUE(GetExcelService()->Open(File()));

    const INsrItem &person = *GetTaxNsrManager()->FindNsrByID(row.NSRID());
    const std::string name = person.XM().toStdString(), number = person.NSRSBH().toStdString(),
                      company = GlobalKjywrInfo()->KJYWRMC().toStdString();
    EXPECT_EQ(Cells(0, {{0, 1}, {1, 2}, {0, 3}, {2, 4}}),
              "税款所属期：2026年01月01日-2026年06月30日|" + name + "|纳税人识别号：" + number
                  + "                     金额单位：人民币元（列至角分）|" + company);
    EXPECT_EQ(Cells(0, {{1, 5}}),
              "■查账征收（据实预缴）     □查账征收（按上年应纳税所得额预缴）                □核定应税所得率征收       "
              "□核定应纳税所得额征收                        □税务机关认可的其他方式 ______ ");
    const auto amount = [&](int line) { return GetExcelService()->Sheets()->Sheet(0)->Cells()->AmountText(6, line); };
    QStringList amounts;
    // Reading the amounts as numbers makes the comparison independent of trailing zeros.
    // QString::number keeps six digits by default, enough for these amounts; from 1000000 on it
    // would switch to an exponent.
    for (int line = 8; line <= 32; ++line)
        amounts += QString::number(amount(line).toDouble());
    EXPECT_EQ(amounts.join(' ').toStdString(),
              "800000 500000 300000 0 10 60 30000 30000 0 0 0 0 0 0 0 0 0 100 150000 20 10500 19500 0 0 19500");

    EXPECT_EQ(Cells(1, {{3, 4}}), "□ 个人独资企业投资者        ■ 合伙企业自然人合伙人       □ 其他");

    // Prepared lines that nobody needs are gone, others are added; what stands below stays there.
    EXPECT_EQ(Cells(1, {{0, 12}, {1, 12}, {4, 12}, {8, 12}, {9, 12}, {0, 13}}),
              "3|" + name + "|" + person.ZZHM().toStdString() + "|202601-202606|0123|" + Cells(1, {{0, 13}}));
    EXPECT_NE(Cells(1, {{0, 13}}), "4");
    // The policies are numbered from 1 in the form but got their SYSBM from a counter that starts
    // at 0, hence 22 next to 21.
    EXPECT_EQ(Cells(2, {{0, 28}, {6, 28}, {8, 28}}), "22|21|2026年01月01日");
    EXPECT_EQ(Cells(3, {{0, 21}, {2, 21}, {4, 21}}), "19|经营所得|残疾、孤老、烈属减征个人所得税");
    // The total has moved to the line right below the nineteenth reduction.
    EXPECT_NE(Cells(3, {{0, 22}}).find("合计"), std::string::npos) << Cells(3, {{0, 21}, {0, 22}, {0, 23}});
    EXPECT_EQ(GetExcelService()->Sheets()->Sheet(3)->Cells()->AmountText(7, 22).toDouble(), 28.5);
    EXPECT_EQ(Cells(4, {{1, 3}, {1, 4}, {4, 11}}), name + "|A&B|说明");
    EXPECT_EQ(Cells(5, {{2, 1}, {0, 15}, {3, 15}, {5, 15}, {7, 15}, {8, 15}, {9, 15}}),
              "2026年|7|上海市慈善基金会|JZ001|1234.5|30%|经营所得");
}

TEST_F(ExportTest, WritesTheAnnualForm)
{
    INDSBManager &annual = *GetNDSBManager();
    ASSERT_EQ(annual.Init(LastYear, LastYearsEnd), 0) << Said(&annual);
    INDSBTZZItem &row = *annual.GetNDSBTZZItems()->GetItem(0);
    Set(annual.GetNDSBQYItem(), {{"SRZE", "1600000"}, {"CBFYZE_YYCB", "1000000"}, {"NSTZZJE_ZZZC", "10000"}});
    Set(&row, {{"ZXFJKC_SYLR", "1"}, {"ZXFJKC_YYEZH", "2"}});
    // The profit is 1600000 - 1000000 + 10000 = 610000, and 60 % of it is 366000. Less 60000 and
    // the two deductions of 1 and 2, 305997 remains; at 30 % less 40500 the tax is 51299.1.
    ASSERT_EQ(annual.CalculateTax(), 0);
    // Added after the calculation, so the four reductions appear in their own table while the tax
    // on the first sheet stays as it was.
    Reduce(&row, 4);
    ASSERT_EQ(annual.ExportNDSBData(File(), &row), 0) << Said(&annual);
    ASSERT_TRUE(GetExcelService()->Open(File()));
    const IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(0)->Cells();
    const auto at = [&](int line) { return cells.AmountText(8, line).toDouble(); };
    for (const auto &[line, value] : std::initializer_list<std::pair<int, double>>{
             {6, 1600000}, {8, 1000000}, {9, 1000000}, {16, 600000}, {17, 10000},   {32, 10000},  {37, 10000},
             {43, 610000}, {45, 60},     {46, 60003},  {47, 60000},  {53, 3},       {59, 1},      {60, 2},
             {61, 0},      {67, 305997}, {68, 30},     {69, 40500},  {70, 51299.1}, {73, 51299.1}})
        EXPECT_EQ(at(line), value) << line;
    EXPECT_EQ(Cells(0, {{0, 2}, {3, 4}}),
              "纳税人姓名：" + row.GetHDXXTZZItem()->XM().toStdString() + "|"
                  + GlobalKjywrInfo()->KJYWRMC().toStdString());
    EXPECT_EQ(Cells(3, {{0, 6}, {1, 6}}), "4|经营所得");
    EXPECT_EQ(GetExcelService()->Sheets()->Sheet(3)->Cells()->AmountText(6, 7).toDouble(), 6);
    // Without a file name the export is refused.
    EXPECT_EQ(annual.ExportNDSBData({}, &row), -1);
}
