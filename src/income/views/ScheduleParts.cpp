#include "ScheduleParts.h"

#include "controls/grid/VstUtils.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/taxpayer/INsrItem.h"

QString GetPersonText(const INsrItem *person, const QString &property)
{
    if (!person)
        return {};
    if (property == QLatin1String("GH"))
        return person->GH();
    if (property == QLatin1String("XM"))
        return person->XM();
    if (property == QLatin1String("ZZHM"))
        return person->ZZHM();
    return property == QLatin1String("ZZLX") ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX()) : QString();
}

void BuildScheduleColumns(TVSTGridViewer *grid, const QString &layout, const QString &widest)
{
    const auto finish = [](const IColumnInfo &, TVSTColumn &column) {
        column.Links = column.PropName == QLatin1String("CZ");
        if (column.DisplayType == dtAmount)
            column.Footer = {smSum, QStringLiteral("#,##0.00;-#,##0.00"), Qt::AlignRight};
    };
    TVstUtils::InitVstHeaderFromFile(grid, layout, finish, false);
    if (const int index = grid->Columns.IndexOfPropName(widest); index >= 0)
        grid->SetAutoSizeColumn(index, grid->Columns.GetItem(index)->Width);
}

QString GetRowWords(const TVSTCell &cell, const TVSTGridViewer &grid, bool editable)
{
    if (!editable)
        return QStringLiteral("--");
    const QString remove = QStringLiteral("删除");
    return cell.Index.row() == grid.RowCount() - 1 ? AddWord + QStringLiteral("  ") + remove : remove;
}
