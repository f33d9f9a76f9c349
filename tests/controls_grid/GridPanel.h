#pragma once

#include "controls/grid/VstUtils.h"
#include "fixtures/Pictures.h"
#include "fixtures/SampleRows.h"

#include <QHeaderView>
#include <QScrollBar>
#include <QTest>
#include <QTreeView>

// A list of pay in a form, as the user sees it.
class GridPanel : public QWidget {
public:
    GridPanel()
    {
        resize(760, 420);
        grid = new TVSTGridViewer(this);
        TVstUtils::InitVst(grid, true, true);
        grid->SetAllowSort(true);
        grid->SetValueObject(MakeRef<TBusinessValueObject>());
        const auto amount = [](const char *caption, const char *property) {
            return TVSTColumn{.Caption = caption,
                              .PropName = property,
                              .Alignment = Qt::AlignRight,
                              .DisplayType = dtAmount,
                              .Footer = {smSum, "#,##0.00;-#,##0.00", Qt::AlignRight}};
        };
        TVSTColumn income = amount("收入", "SRE");
        income.Editable = true;
        grid->SetColumns({
            {.Width = 30, .Fixed = true},
            {.Caption = "工号",
             .PropName = "GH",
             .Width = 80,
             .Fixed = true,
             .SortType = stText,
             .Footer = {smCount, "合计"}},
            {.Caption = "姓名",
             .PropName = "XM",
             .Width = 110,
             .Fixed = true,
             .SortType = stText,
             .Footer = {smCount, "记录数：0"}},
            {.Caption = "任职受雇日期", .PropName = "RZSJ", .SortType = stNone},
            income,
            amount("应纳税额", "YNSE"),
            {.Caption = "天数",
             .PropName = "TS",
             .Width = 80,
             .Alignment = Qt::AlignRight,
             .Editable = true,
             .DisplayType = dtNumber},
            {.Caption = "是否居民个人", .PropName = "SFJM", .SortType = stText, .DisplayType = dtBoolean},
            {.Caption = "备注", .PropName = "BZ", .Width = 200, .Editable = true, .SortType = stText},
        });
        show();
        activateWindow();
        QApplication::processEvents();
    }

    void Fill(int count)
    {
        rows = SampleRows(count);
        grid->SetRows(rows.Get());
    }

    SampleRow *Row(int index) { return As<SampleRow>(grid->Row(index)); }
    QPoint Place(int row, int column) const
    {
        const QModelIndex index = grid->Main()->model()->index(row, column);
        grid->Main()->scrollTo(index);
        return grid->Main()->visualRect(index).center();
    }
    void Click(int row, int column, Qt::KeyboardModifiers keys = Qt::NoModifier)
    {
        QTest::mouseClick(grid->Main()->viewport(), Qt::LeftButton, keys, Place(row, column));
    }
    void ClickHeader(int column)
    {
        QHeaderView *header = grid->Main()->header();
        QTest::mouseClick(header->viewport(), Qt::LeftButton, {},
                          {header->sectionViewportPosition(column) + header->sectionSize(column) / 2, 20});
    }
    void Press(int key, Qt::KeyboardModifiers keys = Qt::NoModifier)
    {
        QTest::keyClick(QApplication::focusWidget() ? QApplication::focusWidget() : grid->Main(), Qt::Key(key), keys);
    }

    TVSTGridViewer *grid;
    Ref<TItems> rows;
};
