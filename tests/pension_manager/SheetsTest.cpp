#include "PensionsTest.h"
#include "frame/CommonObjects.h"
#include "frame/ExchangeInfos.h"
#include "frame/services/ExcelService.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QTemporaryDir>

namespace {

class PensionSheetsTest : public PensionsTest {
protected:
    // The rows below the template's heading: document, number, code, kind, month, amount.
    void Write(const std::vector<QStringList> &rows)
    {
        IExcelService *const service = GetExcelService();
        ASSERT_TRUE(
            service->Open(GlobalDKDJSubAppInfo()->HelpPath() + QStringLiteral("zy/个人养老金扣除信息导入模版.xls")))
            << service->LastError().toStdString();
        IExcelCells &cells = *service->Sheets()->Sheet(0)->Cells();
        for (size_t row = 0; row < rows.size(); ++row) {
            for (int column = 0; column < rows[row].size(); ++column)
                cells.WriteText(column + 2, static_cast<int>(row) + 1, rows[row][column]);
        }
        ASSERT_TRUE(service->SaveAs(m_file));
    }
    int Import(const QString &kind = {})
    {
        const Ref<TImportInfo> info = MakeRef<TImportInfo>();
        info->SetFileName(m_file);
        info->SetTag(kind);
        return Manager().ImportObjects(info.Get(), nullptr);
    }

    QTemporaryDir m_folder;
    const QString m_file = m_folder.filePath("in.xls");
};

const QString Card = QStringLiteral("居民身份证");

} // namespace

TEST_F(PensionSheetsTest, ImportsRowsAndNamesTheOthers)
{
    const Ref<IKRV_GryljItem> sent = Record("P3", "202601", "S1");
    sent->SetBSZT(gssSubmitted);
    Save(sent);
    Save(Record("P3", "202602", "S2"));
    Save(Record("P3", "202603", "S3"));
    Write({
        {Card, "310P1", "A1", "月度", "2026-01", "1,500.00"},
        {Card, "310P1", "A1", "月度", "2026-02", "1500"},
        {Card, "310P1", "A2", "月度", "2026-01", "1500"},
        {Card, "310P1", "A3", "月度", "2026-03", "很多"},
        {"工作证", "310P1", "A4", "月度", "2026-04", "1"},
        {Card, "310", "A4", "月度", "2026-04", "1"},
        {Card, "310P1", "A4", "年度", "2026-04", "1"},
        {Card, "310P1", "A4", "月度", "四月", "1"},
        {Card, "310P1", "A4", "月度", "2025-04", "1"},
        {Card, "310P3", "S1", "月度", "2026-01", "1"},
        {Card, "310P3", "S2", "月度", "2026-04", "1"}, // still stored for February
        {Card, "310P3", "S3", "月度", "2026-03", "2"},
        {"", "", "A5", "月度", "2026-03", "2"},
    });
    ASSERT_EQ(Import(), 0) << Message().toStdString();
    const QString report = Report();
    EXPECT_TRUE(report.startsWith("共处理13条信息，其中导入成功2条，导入失败11条。失败清单如下：\r\n"))
        << report.toStdString();
    for (const char *fault :
         {"第3行：当前凭证编码已存在，不可重复采集", "第4行：当前缴费时间已经存在采集数据，不可重复采集。",
          "第5行：【缴费金额】不正确", "第6行：【证件类型】不存在",
          "第7行：【人员信息采集】中没有该人员，或其类型不能扣除个人养老金", "第8行：【凭证类别】必须是月度",
          "第9行：【缴费月度】不正确", "第10行：【缴费月度】必须是当前扣除年度内！",
          "第11行：该记录已经报送成功，请先更新状态。", "第12行：当前凭证编码已存在，不可重复采集",
          "第14行：【证件号码】未填写"})
        EXPECT_TRUE(report.contains(QString(fault) + "\r\n")) << fault << "\n" << report.toStdString();
    EXPECT_EQ(Texts().join(','), "P1 202601 A1 0/0,P3 202601 S1 1/0,P3 202602 S2 0/0,P3 202603 S3 0/0");
    EXPECT_EQ(Load()->FindBySdyfNsr("202603", "P3")->JFJE(), Money(2));
}

// Staff hand in lists without it, and nearly all pay by the month: the user is asked once.
TEST_F(PensionSheetsTest, NeedsNoKindForEachVoucher)
{
    IExcelService *const service = GetExcelService();
    service->Reset();
    const QStringList lines[] = {{"姓名", "证件类型", "证件号码", "凭证编号", "缴费年月", "缴费金额"},
                                 {"", Card, "310P1", "A1", "2026年1月", "1500"}};
    for (int row = 0; row < 2; ++row) {
        for (int column = 0; column < lines[row].size(); ++column)
            service->ActiveSheet()->Cells()->WriteText(column, row, lines[row][column]);
    }
    ASSERT_TRUE(service->SaveAs(m_file));
    EXPECT_EQ(Import(), -1);
    EXPECT_EQ(Manager().GetErrorInfo()->GetCode(), IKRV_GryljManager::ecNoKinds);
    EXPECT_EQ(Import("月度"), 0) << Report().toStdString();
    EXPECT_EQ(Texts().join(','), "P1 202601 A1 0/0");
}

// What a spreadsheet makes of months and amounts is read by its value, and a number copied into a colleague's line is
// nobody's.
TEST_F(PensionSheetsTest, ReadsCellsByWhatTheyHold)
{
    Write({{Card, "310P1", "A1", "月度"}, {Card, "310P3", "A2", "月度", "2026-04", "1"}, {"", "", "", "", "", "1"}});
    IExcelService *const service = GetExcelService();
    ASSERT_TRUE(service->Open(m_file));
    IExcelCells &cells = *service->ActiveSheet()->Cells();
    cells.WriteText(1, 1, "王  P1");
    cells.WriteDate(6, 1, QDate(2026, 4, 1));
    cells.WriteNumberWithDecimals(7, 1, 1234.56, 0);
    cells.WriteText(1, 2, "王P1");
    cells.WriteText(0, 3, "合 计");
    ASSERT_TRUE(service->SaveAs(m_file));
    EXPECT_EQ(Import(), 0);
    const QString report = Report();
    EXPECT_TRUE(report.startsWith("共处理2条信息，其中导入成功1条，导入失败1条。")) << report.toStdString();
    EXPECT_TRUE(report.contains("第3行：证件号码属于【王P3】，与填写的姓名【王P1】不一致")) << report.toStdString();
    EXPECT_EQ(Load()->FindBySdyfNsr("202604", "P1")->JFJE(), Money::FromDouble(1234.56));
}

// A number can't keep the last 0 of October, and a heading may say what its amounts are counted in.
TEST_F(PensionSheetsTest, ReadsMonthsAndAmountsAsTheyAreMeant)
{
    Write({{Card, "310P1", "A1", "月度"}, {Card, "310P3", "A2", "月度"}});
    IExcelService *const service = GetExcelService();
    ASSERT_TRUE(service->Open(m_file));
    IExcelCells &cells = *service->ActiveSheet()->Cells();
    cells.WriteText(7, 0, "缴费金额（万元）");
    for (const int row : {1, 2}) {
        cells.WriteNumberWithDecimals(6, row, 2026.1, row == 1 ? 2 : 1);
        cells.WriteNumberWithDecimals(7, row, 0.123456, 6);
    }
    ASSERT_TRUE(service->SaveAs(m_file));
    EXPECT_EQ(Import(), 0);
    const QString report = Report();
    EXPECT_TRUE(report.contains("第3行：【缴费月度】“2026.1”可能是1月，也可能是10月")) << report.toStdString();
    EXPECT_EQ(Texts().join(','), "P1 202610 A1 0/0");
    EXPECT_EQ(Load()->FindBySdyfNsr("202610", "P1")->JFJE(), Money::FromDouble(1234.56));

    // What was paid since January isn't this month's, wherever it stands.
    ASSERT_TRUE(service->Open(m_file));
    service->ActiveSheet()->Cells()->WriteText(7, 0, "累计缴费金额");
    ASSERT_TRUE(service->SaveAs(m_file));
    EXPECT_EQ(Import(), -1);
    EXPECT_EQ(Message(), "您选择的文件缺少【缴费金额】列，请补充或修改列名后重新导入。");
}

TEST_F(PensionSheetsTest, RefusesWhatIsNoWorkbook)
{
    EXPECT_EQ(Import(), -1);
    EXPECT_EQ(Message(), "导入文件不存在，请检查！");
    QFile file(m_file);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write("text") > 0);
    file.close();
    EXPECT_EQ(Import(), -1);
    EXPECT_EQ(Message(), "导入文件读取失败，请检查！");
}

TEST_F(PensionSheetsTest, ExportsTheList)
{
    const Ref<IKRV_GryljItem> item = Record("P1", "202601", "A1", "1500.5");
    item->SetGXSJ(QDateTime(QDate(2026, 6, 1), QTime(8, 0)));
    const Ref<IKRV_GryljItems> items = Manager().NewItems();
    items->AddItem(item.Get());
    const Ref<IExportInfo> info = CreateExportInfo();
    info->SetData(items.Get());
    info->SetFileName(m_file);
    ASSERT_EQ(Manager().ExportObjects(info.Get(), nullptr), 0) << Message().toStdString();
    EXPECT_EQ(Message(), "成功导出1条信息。");
    ASSERT_TRUE(GetExcelService()->Open(m_file));
    QStringList cells;
    for (int column = 0; column < 13; ++column)
        cells << GetExcelService()->Sheets()->Sheet(0)->Cells()->Text(column, 1);
    EXPECT_EQ(cells.join('|'),
              "1|GP1|王P1|居民身份证|310P1|A1|待报送|待验证|月度|2026-01|1500.50|扣缴义务人|2026-06-01");
    EXPECT_TRUE(GetExcelService()->Sheets()->Sheet(0)->Cells()->IsNumber(10, 1));
    // It can be imported again, as a user may have sorted or cut it.
    ASSERT_EQ(Import(), 0) << Report().toStdString();
    EXPECT_TRUE(Report().startsWith("共处理1条信息，其中导入成功1条"));
    EXPECT_EQ(Load()->FindBySdyfNsr("202601", "P1")->JFJE(), Money::FromDouble(1500.5));
    info->SetFileName(m_folder.filePath("missing/out.xls"));
    EXPECT_EQ(Manager().ExportObjects(info.Get(), nullptr), -1);
    EXPECT_EQ(Message(), "写入导出文件出错，请检查！");
}
