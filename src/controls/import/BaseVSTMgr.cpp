#include "BaseVSTMgr.h"

#include "controls/grid/VstUtils.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/CommonObjects.h"
#include "frame/DelimitedList.h"
#include "frame/Log.h"
#include "frame/Painting.h"
#include "frame/sheets/CellTexts.h"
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
constexpr int Messages = 1; // the column behind the row's number
constexpr QRgb ErrorSoft = 0xffffe4e2;
constexpr QRgb HintSoft = 0xfffef3c7;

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
    QString (*name)(IInterface *row);
    QLatin1String propName;
    QLatin1String errorMsg;
    QLatin1String type;
    QLatin1String colId;
    QLatin1String value;
};

struct TBaseVSTMgr::Finding {
    QString message;
    bool isHint; // the row is right all the same
};

// What the grid shows of a row.
struct TBaseVSTMgr::Line {
    const IInterface *row = nullptr;
    QHash<QString, Finding> findings; // by property; the first one counts
    QString messages; // all of them
    QHash<int, QString> cells;
};

const TBaseVSTMgr::Kind *TBaseVSTMgr::KindOf(const IItems *items)
{
    static const Kind kinds[] = {
        {[](const IItems *list) { return As<const INsrItems>(list) != nullptr; },
         [](IInterface *row) { return As<INsrItem>(row)->ErrorText(); },
         [](IInterface *row) { return As<INsrItem>(row)->CellText(); },
         [](IInterface *row) { return As<INsrItem>(row)->XM(); }, QLatin1String("propName"), QLatin1String("errorMsg"),
         QLatin1String("type"), QLatin1String("colId"), QLatin1String("value")},
        {[](const IItems *list) { return As<const IIncomeRows>(list) != nullptr; },
         [](IInterface *row) { return As<IIncomeRow>(row)->ErrorMsg(); },
         [](IInterface *row) { return As<IIncomeRow>(row)->ExcelContent(); },
         [](IInterface *row) { return As<IIncomeRow>(row)->XM(); }, QLatin1String("PropName"),
         QLatin1String("ErrorMsg"), QLatin1String("Type"), QLatin1String("ColId"), QLatin1String("Value")},
    };
    const auto kind = std::ranges::find_if(kinds, [&](const Kind &candidate) { return candidate.has(items); });
    return kind == std::end(kinds) ? nullptr : kind;
}

std::unique_ptr<TBaseVSTMgr> TBaseVSTMgr::CreateBaseVSTMgr(IItems *items, const IColumnInfos *columns)
{
    const LogScope scope(QStringLiteral("TBaseVSTMgrClass.CreateBaseVSTMgr"));
    const Kind *const kind = KindOf(items);
    return kind ? std::unique_ptr<TBaseVSTMgr>(new TBaseVSTMgr(*kind, items, columns)) : nullptr;
}

QStringList TBaseVSTMgr::FindingsOf(const IItems &items)
{
    QStringList findings;
    const Kind *const kind = KindOf(&items);
    for (int index = 0; kind && index < items.GetCount(); ++index) {
        PaintNowAndThen();
        for (const QJsonValue &finding : ReadList(kind->errors(items.Get(index)), "FindingsOf")) {
            findings << QStringLiteral("第%1行 %2：%3")
                            .arg(finding[QLatin1String("RowId")].toVariant().toString(), kind->name(items.Get(index)),
                                 finding[kind->errorMsg].toString());
        }
    }
    findings.removeDuplicates();
    return findings;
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
    QString line; // of the sheet
    bool isRight = true;
    for (const QJsonValue &error : ReadList(m_kind.errors(row), "IsErrorItem")) {
        const QString property = error[m_kind.propName].toString();
        messages.append(error[m_kind.errorMsg].toString());
        line = error[QLatin1String("RowId")].toVariant().toString();
        const bool isHint = error[m_kind.type].toString() == QLatin1String("Hint");
        isRight = isRight && isHint;
        if (!m_line->findings.contains(property))
            m_line->findings.insert(property, {messages.last(), isHint});
    }
    messages.removeDuplicates();
    if (!messages.isEmpty())
        m_line->findings.insert(QString(),
                                {messages.join(u'\n'), isRight}); // at the row's number, which is always in sight
    if (!messages.isEmpty())
        m_line->messages = QStringLiteral("第%1行：").arg(line) + JoinSentences(messages);
    for (const QJsonValue &cell : ReadList(m_kind.cells(row), "VSTGetText"))
        m_line->cells.insert(cell[m_kind.colId].toInt(-1), cell[m_kind.value].toString());
    return *m_line;
}

const TBaseVSTMgr::Finding *TBaseVSTMgr::FindingAt(const TVSTCell &cell)
{
    const Line &line = Read(cell.Row);
    const auto finding = line.findings.constFind(m_grid->Columns.GetItem(cell.Column)->PropName);
    return finding == line.findings.cend() ? nullptr : &*finding;
}

// As it stands in the sheet, but amounts with two decimals, so that their points are in line.
QString TBaseVSTMgr::Shown(int column, const QHash<int, QString> &cells) const
{
    constexpr int money = 2; // as ColumnType tells
    const QString text = cells.value(column);
    const bool isAmount = !text.trimmed().isEmpty() && m_columns->Items(column)->ColumnType() == money;
    const std::optional<Money> amount = isAmount ? CellTexts::Amount(text) : std::nullopt;
    return amount ? amount->ToText() : text;
}

void TBaseVSTMgr::AttachGrid(TVSTGridViewer *grid)
{
    m_grid = grid;
    grid->OnGetText = [this](const TVSTCell &cell) {
        if (cell.Column == Messages)
            return Read(cell.Row).messages;
        const QString text = cell.Column == 0 ? QString::number(cell.Index.row() + 1)
                                              : Shown(cell.Column - Messages - 1, Read(cell.Row).cells);
        return FindingAt(cell) ? QStringLiteral("\u3000 ") + text : text; // room for the icon
    };
    grid->OnPaintText = [this](const TVSTCell &cell, QPainter &painter) {
        if (const Finding *const finding = FindingAt(cell))
            painter.fillRect(m_grid->Main()->visualRect(cell.Index).adjusted(0, 0, -1, -1),
                             QColor(finding->isHint ? HintSoft : ErrorSoft));
    };
    grid->OnAfterPaintCell = [this](const TVSTCell &cell, QPainter &painter, const QRect &rect) {
        if (const Finding *const finding = FindingAt(cell))
            Look::Icon(finding->isHint ? QStringLiteral("warning") : QStringLiteral("error"))
                .paint(&painter, QRect(rect.left() + 6, rect.top(), IconSize, rect.height()));
    };
    grid->OnGetHint = [this](const TVSTCell &cell) {
        const Finding *const finding = FindingAt(cell);
        return finding ? finding->message : m_grid->CellText(cell);
    };

    grid->Columns.Clear();
    grid->Columns.Add({.Caption = QStringLiteral("序号"), .Width = 80, .Fixed = true, .SortType = stNone});
    grid->Columns.Add(
        {.Caption = QStringLiteral("提示信息"), .PropName = QStringLiteral("#"), .Width = 300, .SortType = stNone});
    for (int index = 0; index < m_columns->GetCount(); ++index) {
        TVSTColumn &column = TVstUtils::AddColumnFromInfo(grid, m_columns->Items(index));
        column.Visible = m_columns->Items(index)->Visible();
        column.Editable = false;
        column.Width += IconSize; // a faulty number is read to its end
    }
    grid->BuildColumns();
}

void TBaseVSTMgr::LoadPage()
{
    m_line->row = nullptr; // the rows may have been read anew
    const IItems &rows = *m_pages->PageItems();
    int width = 0; // of the longest reason, which is read to its end
    for (int index = 0; index < rows.GetCount(); ++index) {
        if (!m_kind.errors(rows.Get(index)).isEmpty())
            width = std::max(width, m_grid->fontMetrics().horizontalAdvance(Read(rows.Get(index)).messages));
    }
    constexpr int margins = 24;
    TVSTColumn &column = *m_grid->Columns.GetItem(Messages);
    if (const int wanted = width > 0 ? width + margins : column.Width;
        column.Visible != (width > 0) || column.Width != wanted) {
        column.Visible = width > 0;
        column.Width = wanted;
        m_grid->BuildColumns();
    }
    m_grid->SetRows(&rows);
}
