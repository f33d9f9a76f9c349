#include "VstUtils.h"

#include "controls/style/Look.h"
#include "frame/CommonObjects.h"
#include "frame/Error.h"
#include "frame/Log.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFile>
#include <QHeaderView>
#include <QPainter>
#include <QRegularExpression>
#include <QStyledItemDelegate>
#include <QTreeView>

namespace {

constexpr int HeaderHeight = 44;
constexpr int RowHeight = 40;

class RowDelegate final : public QStyledItemDelegate {
public:
    RowDelegate(int height, QObject *parent) : QStyledItemDelegate(parent), m_height(height) { }

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        return {QStyledItemDelegate::sizeHint(option, index).width(), m_height};
    }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::paint(painter, option, index);
        const QRect &cell = option.rect;
        painter->fillRect(cell.left(), cell.bottom(), cell.width(), 1, QColor(Look::Line));
        painter->fillRect(cell.right(), cell.top(), 1, cell.height(), QColor(Look::Line));
    }

private:
    int m_height;
};

struct ColumnLook {
    Qt::Alignment alignment;
    TVSTSortType sort;
    TVSTDisplayType display;
};

std::optional<ColumnLook> LookOf(int columnType)
{
    switch (columnType) {
    case 0:
        return ColumnLook{Qt::AlignLeft, stText, dtText};
    case 1:
    case 2:
    case 3:
    case 12:
        return ColumnLook{Qt::AlignRight, stNumber, dtAmount};
    case 6:
    case 7:
    case 8:
        return ColumnLook{Qt::AlignLeft, stNumber, dtNumber};
    case 10:
        return ColumnLook{Qt::AlignRight, stCustom, dtAmount};
    case 11:
        return ColumnLook{Qt::AlignLeft, stText, dtBoolean};
    case 13:
        return ColumnLook{Qt::AlignHCenter, stText, dtText};
    default:
        return std::nullopt;
    }
}

} // namespace

void TVstUtils::InitTreeStyle(QTreeView *tree, int height)
{
    Look::Apply();
    const QFont font = Look::Font(14);
    tree->setFont(font);
    tree->header()->setFont(font);
    tree->header()->setFixedHeight(height ? height : HeaderHeight);
    tree->header()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    tree->setItemDelegate(new RowDelegate(height ? height : RowHeight, tree));
    tree->setUniformRowHeights(true);
    tree->setFrameShape(QFrame::NoFrame);
}

void TVstUtils::InitVst(TVSTGridViewer *grid, bool checkBoxes, bool footer)
{
    if (!grid)
        throw Error(QStringLiteral("InitVst参数对象未初始化。"));
    grid->SetValueObject(MakeRef<TPropValueObject>());
    grid->SetStyle(4);
    grid->SetFooterHeight(RowHeight);
    grid->SetShowFooter(footer);
    grid->SetAllowSort(false);
    grid->SetShowCheckBox(checkBoxes);
    grid->SetShowSelectAll(checkBoxes);
}

void TVstUtils::InitVstHeaderFromFile(TVSTGridViewer *grid, const QString &name, const ColumnCallback &callback,
                                      bool leadColumn)
{
    const QString file = GlobalDKDJSubAppInfo()->ColumnInfoPath() + name + QStringLiteral(".dat");
    const Ref<IColumnInfos> infos = QFile::exists(file) ? CreateColumnInfos() : nullptr;
    if (infos && infos->Init(file))
        InitVstHeader(grid, infos.Get(), callback, leadColumn);
    else
        LogMessage(QStringLiteral("[TVstUtils.InitVstHeaderFromFile]没有列定义文件：") + file);
}

void TVstUtils::InitVstHeader(TVSTGridViewer *grid, const IColumnInfos *infos, const ColumnCallback &callback,
                              bool leadColumn)
{
    grid->Columns.Clear();
    try {
        if (leadColumn)
            grid->Columns.Add({.Width = 30, .Fixed = true});
        for (int index = 0; index < infos->GetCount(); ++index) {
            const IColumnInfo *info = infos->Items(index);
            if (!info->Visible() && !info->IsExport())
                continue;
            TVSTColumn &column = AddColumnFromInfo(grid, info);
            if (callback)
                callback(*info, column);
        }
    } catch (const std::exception &exception) {
        LogMessage(QStringLiteral("[TVstUtils.InitVstHeader]") + QString::fromUtf8(exception.what()));
    }
    grid->BuildColumns();
}

TVSTColumn &TVstUtils::AddColumnFromInfo(TVSTGridViewer *grid, const IColumnInfo *info)
{
    TVSTColumn &column = grid->Columns.Add();
    column.Tag = info->Tag();
    column.Visible = info->Visible();
    column.Caption = info->Caption();
    column.PropName = info->PropName();
    column.Fixed = info->Fix();
    column.Width = info->Width();
    column.Editable = info->Editable();
    column.SettingFlag = !info->IsImport();
    if (const std::optional<ColumnLook> look = LookOf(info->ColumnType())) {
        column.Alignment = look->alignment;
        column.SortType = look->sort;
        column.DisplayType = look->display;
    }
    return column;
}

void TVstUtils::EditNamedCell(TVSTGridViewer *grid, const QString &message)
{
    static const QRegularExpression place(QStringLiteral("行【(\\d+)】【?([^】]+)"));
    const QRegularExpressionMatch found = place.match(message);
    const int row = found.captured(1).toInt() - 1;
    for (int column = 0; row >= 0 && row < grid->RowCount() && column < grid->Columns.Count(); ++column) {
        const QString &caption = grid->Columns.GetItem(column)->Caption;
        if (!caption.isEmpty() && found.capturedView(2).startsWith(caption)) {
            grid->EditCell({grid->Row(row), column, 0, nullptr, grid->Main()->model()->index(row, column)});
            return;
        }
    }
}
