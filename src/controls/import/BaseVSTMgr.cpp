#include "BaseVSTMgr.h"

#include "controls/grid/VstUtils.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/CommonObjects.h"
#include "frame/Log.h"
#include "interfaces/income/IIncomeRows.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QHash>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPainter>
#include <QTreeView>

namespace {

constexpr int DefaultPageSize = 1000;
constexpr int IconSize = 16;
constexpr QRgb ErrorSoft = 0xffffe4e2;

QJsonArray ReadList(const QString &json, const char *what)
{
    if (json.isEmpty())
        return {};
    QJsonParseError failure;
    const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8(), &failure);
    if (!document.isArray())
        LogMessage(QStringLiteral("[TBaseVSTMgr.%1]%2").arg(QLatin1String(what), failure.errorString()));
    return document.array();
}

} // namespace

// Where a kind of row keeps its findings and cells, and how these name their members.
struct TBaseVSTMgr::Kind {
    bool (*has)(const IItems *items);
    QString (*errors)(IInterface *row);
    QString (*cells)(IInterface *row);
    QLatin1String propName;
    QLatin1String errorMsg;
    QLatin1String colId;
    QLatin1String value;
};

// What the grid shows of a row.
struct TBaseVSTMgr::Line {
    const IInterface *row = nullptr;
    QHash<QString, QString> errors; // by property; the first one counts. All of them at the row's number
    QHash<int, QString> cells;
};

std::unique_ptr<TBaseVSTMgr> TBaseVSTMgr::CreateBaseVSTMgr(IItems *items, const IColumnInfos *columns)
{
    static const Kind kinds[] = {
        {[](const IItems *list) { return As<const INsrItems>(list) != nullptr; },
         [](IInterface *row) { return As<INsrItem>(row)->ErrorText(); },
         [](IInterface *row) { return As<INsrItem>(row)->CellText(); }, QLatin1String("propName"),
         QLatin1String("errorMsg"), QLatin1String("colId"), QLatin1String("value")},
        {[](const IItems *list) { return As<const IIncomeRows>(list) != nullptr; },
         [](IInterface *row) { return As<IIncomeRow>(row)->ErrorMsg(); },
         [](IInterface *row) { return As<IIncomeRow>(row)->ExcelContent(); }, QLatin1String("PropName"),
         QLatin1String("ErrorMsg"), QLatin1String("ColId"), QLatin1String("Value")},
    };
    const LogScope scope(QStringLiteral("TBaseVSTMgrClass.CreateBaseVSTMgr"));
    for (const Kind &kind : kinds) {
        if (kind.has(items))
            return std::unique_ptr<TBaseVSTMgr>(new TBaseVSTMgr(kind, items, columns));
    }
    return nullptr;
}

TBaseVSTMgr::TBaseVSTMgr(const Kind &kind, IItems *items, const IColumnInfos *columns)
    : m_kind(kind), m_items(items), m_columns(CreateColumnInfos()), m_pages(CreatePageInfo()),
      m_line(std::make_unique<Line>())
{
    m_columns->Assign(columns);
    (void)m_pages->InitOwnPage(items, DefaultPageSize);
}

TBaseVSTMgr::~TBaseVSTMgr() = default;

const TBaseVSTMgr::Line &TBaseVSTMgr::Read(IInterface *row)
{
    if (m_line->row == row)
        return *m_line;
    *m_line = {.row = row};
    QStringList messages;
    for (const QJsonValue &error : ReadList(m_kind.errors(row), "IsErrorItem")) {
        const QString property = error[m_kind.propName].toString();
        messages.append(error[m_kind.errorMsg].toString());
        if (!m_line->errors.contains(property))
            m_line->errors.insert(property, messages.last());
    }
    messages.removeDuplicates();
    if (!messages.isEmpty())
        m_line->errors.insert(QString(), messages.join(u'\n'));
    for (const QJsonValue &cell : ReadList(m_kind.cells(row), "VSTGetText"))
        m_line->cells.insert(cell[m_kind.colId].toInt(-1), cell[m_kind.value].toString());
    return *m_line;
}

const QString *TBaseVSTMgr::ErrorOf(const TVSTCell &cell)
{
    const Line &line = Read(cell.Row);
    const auto error = line.errors.constFind(m_grid->Columns.GetItem(cell.Column)->PropName);
    return error == line.errors.cend() ? nullptr : &*error;
}

void TBaseVSTMgr::AttachGrid(TVSTGridViewer *grid)
{
    m_grid = grid;
    grid->OnGetText = [this](const TVSTCell &cell) {
        const QString text =
            cell.Column == 0 ? QString::number(cell.Index.row() + 1) : Read(cell.Row).cells.value(cell.Column - 1);
        return ErrorOf(cell) ? QStringLiteral("\u3000 ") + text : text; // room for the icon
    };
    grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        if (ErrorOf(cell))
            painter.fillRect(m_grid->Main()->visualRect(cell.Index).adjusted(0, 0, -1, -1), QColor(ErrorSoft));
    };
    grid->OnAfterPaintCell = [this](const TVSTCell &cell, QPainter &painter, const QRect &rect) {
        if (ErrorOf(cell))
            Look::Icon(QStringLiteral("error"))
                .paint(&painter, QRect(rect.left() + 6, rect.top(), IconSize, rect.height()));
    };
    grid->OnGetHint = [this](const TVSTCell &cell) {
        const QString *const error = ErrorOf(cell);
        return error ? *error : m_grid->CellText(cell);
    };

    grid->Columns.Clear();
    grid->Columns.Add({.Caption = QStringLiteral("序号"), .Width = 64, .Fixed = true, .SortType = stNone});
    for (int index = 0; index < m_columns->GetCount(); ++index) {
        TVSTColumn &column = TVstUtils::AddColumnFromInfo(grid, m_columns->Items(index));
        column.Visible = true;
        column.Editable = false;
        column.Width += IconSize; // a faulty number is read to its end
    }
    grid->BuildColumns();
}

void TBaseVSTMgr::LoadPage()
{
    m_line->row = nullptr; // the rows may have been read anew
    m_grid->SetRows(m_pages->PageItems());
}
