#pragma once

#include "GridViewer.h"
#include "interfaces/frame/IColumnInfos.h"

// The common set-up of the lists.
struct CONTROLS_API TVstUtils {
    // Called for each column made from a definition, before the grid shows it.
    using ColumnCallback = std::function<void(const IColumnInfo &info, TVSTColumn &column)>;

    // The measures of a list for a plain QTreeView; height 0 means the usual ones.
    static void InitTreeStyle(QTreeView *tree, int height = 0);
    static void InitVst(TVSTGridViewer *grid, bool checkBoxes, bool footer);

    // Columns from a layout file of the installation, such as "FLSD_QTFB_JMSXFB_JMSXEdit"; without the file
    // the columns stay.
    static void InitVstHeaderFromFile(TVSTGridViewer *grid, const QString &name, const ColumnCallback &callback = {},
                                      bool leadColumn = true);
    // Columns from definitions: the visible and the exported ones, behind a narrow column for the check boxes.
    static void InitVstHeader(TVSTGridViewer *grid, const IColumnInfos *infos, const ColumnCallback &callback = {},
                              bool leadColumn = true);
    static TVSTColumn &AddColumnFromInfo(TVSTGridViewer *grid, const IColumnInfo *info);

    // Opens the cell of which a message speaks, as "行【2】【扣除金额】未填写".
    static void EditNamedCell(TVSTGridViewer *grid, const QString &message);
};
