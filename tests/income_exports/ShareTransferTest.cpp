#include "classified/ScheduleTest.h"
#include "frame/services/ExcelService.h"

#include <QDir>

namespace {

class ShareTransferExportTest : public ScheduleTest { };

TEST_F(ShareTransferExportTest, FillsAFormForEachRecord)
{
    IGQZRFB_Manager *const manager = FLSD_GQZRFB_Manager();
    Run("UPDATE KRV_NSRJCXXZB SET XM='A/B' WHERE NSRID='N1'");
    AddIncome("N1", "0905", {{"SRE", "100"}}, "W1");
    AddIncome("N1", "0905", {{"SRE", "100"}}, "W2");
    ASSERT_TRUE(manager->Init(0, nullptr)) << ErrorOf(manager);
    IGQZR_Items *const records = manager->GetGQZRItems();
    ASSERT_EQ(records->GetCount(), 2);
    records->FindByGQZRWYID("W1")->SetBTZQYZCZB(500);
    for (int row = 0; row < 7; ++row) {
        const Ref<IGQZR_MXItem> item = manager->NewMXItem();
        item->SetCRF_ZRHTBH(QString::number(row));
        item->SetCRF_GQZRHTXYJG(row);
        item->SetCRF_ZRGQZQYZGFBZ(Money::FromCount(333333));
        records->FindByGQZRWYID("W1")->GetMXItems()->Add(item.Get());
    }

    const QTemporaryDir folder;
    const QString target = folder.filePath("new/folder");
    ASSERT_EQ(manager->ExportObjects(records, target, 0, nullptr), 0) << ErrorOf(manager);
    const QStringList files = QDir(target).entryList(QDir::Files, QDir::Name);
    ASSERT_EQ(files.size(), 2) << "of one person and month";
    EXPECT_TRUE(files.contains("A_B_居民身份证_31N1_202405_个人股东股权转让信息表.xls"))
        << files.join('\n').toStdString();
    int filled = 0;
    for (const QString &file : files) {
        ASSERT_TRUE(GetExcelService()->Open(target + '/' + file));
        const IExcelCells &cells = *GetExcelService()->ActiveSheet()->Cells();
        EXPECT_EQ(cells.Text(3, 2), "□纳税人申报 ■扣缴义务人申报 □被投资企业申报");
        if (cells.Text(3, 7) != "500.00")
            continue;
        ++filled;
        EXPECT_EQ(cells.Text(2, 16) + ' ' + cells.Text(4, 16) + ' ' + cells.Text(5, 16), "6 33.3333 6.00");
        EXPECT_EQ(cells.Text(0, 18), "填表人：") << "what is below moves down";
    }
    EXPECT_EQ(filled, 1);

    // Nobody left who could be exported.
    Run("DELETE FROM KRV_FLSD_MXB");
    ASSERT_TRUE(manager->Init(0, nullptr));
    EXPECT_EQ(manager->ExportObjects(records, target, 0, nullptr), 0) << "there is nothing to export";
    EXPECT_EQ(manager->ExportObjects(records, {}, 0, nullptr), -1);
    EXPECT_EQ(ErrorOf(manager), "未指定保存的文件名。");
}

} // namespace
