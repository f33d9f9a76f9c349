#include "GridPanel.h"
#include "fixtures/TestSystem.h"
#include "frame/CommonObjects.h"

#include <QStandardItemModel>

#include <gmock/gmock.h>

TEST(VstUtilsTest, ColumnsFromDefinitions)
{
    TestSystem system;
    GridPanel panel;
    TVSTColumns &columns = panel.grid->Columns;
    TVstUtils::InitVstHeaderFromFile(panel.grid, "FLSD_QTFB_JZQKFB_List");
    ASSERT_EQ(columns.Count(), 10);
    EXPECT_EQ(columns.GetItem(0)->Width, 30);
    EXPECT_EQ(columns.GetItem(6)->Alignment, Qt::AlignRight);
    TVstUtils::InitVstHeaderFromFile(panel.grid, "没有的文件");
    EXPECT_EQ(columns.Count(), 10);

    const Ref<IColumnInfos> infos = CreateColumnInfos();
    for (int kind = 0; kind < 3; ++kind) { // shown, only exported, neither
        const Ref<IColumnInfo> info = CreateColumnInfo();
        info->SetPropName(QStringList{"GH", "XM", "BZ"}[kind]);
        info->SetVisible(kind == 0);
        info->SetIsExport(kind == 1);
        infos->Add(info.Get());
    }
    TVstUtils::InitVstHeader(panel.grid, infos.Get(), {}, false);
    ASSERT_EQ(columns.Count(), 2);
    EXPECT_FALSE(columns.GetItem(1)->Visible);
}

TEST(VstUtilsTest, GivesAPlainTreeTheSameLook)
{
    QStandardItemModel model(6, 3);
    model.setHorizontalHeaderLabels({"所得项目名称", "填写状态", "收入合计"});
    for (int row = 0; row < 6; ++row) {
        model.setItem(row, 0, new QStandardItem("利息股息红利所得"));
        model.setItem(row, 1, new QStandardItem("未填写"));
        model.setItem(row, 2, new QStandardItem("12,000.00"));
    }
    QTreeView tree;
    tree.setRootIsDecorated(false);
    tree.setModel(&model);
    TVstUtils::InitTreeStyle(&tree);
    tree.resize(600, 300);
    tree.setColumnWidth(0, 260);
    tree.show();
    tree.setCurrentIndex(model.index(1, 0));
    SavePicture(tree, "tree-plain");
    EXPECT_EQ(tree.header()->height(), 44);
    EXPECT_EQ(tree.visualRect(model.index(2, 0)).height(), 40);
    TVstUtils::InitTreeStyle(&tree, 30);
    EXPECT_EQ(tree.visualRect(model.index(2, 0)).height(), 30);
}
