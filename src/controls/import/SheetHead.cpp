#include "SheetHead.h"

#include "ExcelDataEncode.h"
#include "frame/DelimitedList.h"
#include "frame/services/GlobalVars.h"
#include "frame/sheets/ImportSheet.h"
#include "interfaces/globals/IUserConfig.h"

#include <QFile>

namespace {

constexpr int HeaderRows = 10; // searched for headings
const QString NameCaption = QStringLiteral("姓名");
const QString NumberCaption = QStringLiteral("证件号码");
const QString RuleSection = QStringLiteral("DRXXGZ");
const QString LastImport = QStringLiteral("LastImportExcel");

quint32 HashOfRow(const IExcelCells &cells, int row)
{
    QString text;
    for (int column = 0; column < cells.ColumnCount(); ++column)
        text += cells.Text(column, row).trimmed();
    return HashOfHeadings(text.remove(u'*'));
}

// Every import needs one of these columns.
bool IsHeaderRow(const IExcelCells &cells, int row)
{
    for (int column = 0; column < cells.ColumnCount(); ++column) {
        const QString text = cells.Text(column, row);
        if (text.contains(NameCaption) || text.contains(NumberCaption))
            return true;
    }
    return false;
}

int HeaderRowOf(const IExcelCells &cells)
{
    for (int row = 0; row < std::min(HeaderRows, cells.RowCount()); ++row) {
        if (!cells.IsRowEmpty(row) && IsHeaderRow(cells, row))
            return row;
    }
    return -1;
}

QString Quoted(QString text)
{
    return u'"' + text.replace(u'"', QLatin1String("\"\"")) + u'"';
}

// At commas only: headings may hold blanks.
QStringList RuleItems(const QString &rule)
{
    QStringList items(1);
    bool quoted = false;
    for (qsizetype at = 0; at < rule.size(); ++at) {
        const bool isQuote = rule[at] == u'"';
        if (isQuote && quoted && rule.mid(at + 1, 1) == QLatin1String("\""))
            items.last() += rule[at++];
        else if (isQuote)
            quoted = !quoted;
        else if (rule[at] == u',' && !quoted)
            items << QString();
        else
            items.last() += rule[at];
    }
    return items;
}

} // namespace

TSheetHead::TSheetHead() : m_excel(NewExcelService()) { }

bool TSheetHead::Open(const QString &fileName, QString &missing)
{
    missing = NameCaption;
    if (!QFile::exists(fileName) || !m_excel->Open(fileName))
        return false;
    IExcelSheets *const sheets = m_excel->Sheets();
    for (int index = 0; index < sheets->Count() && m_headerRow < 0; ++index) {
        m_cells = sheets->Sheet(index)->Cells();
        m_headerRow = HeaderRowOf(*m_cells);
    }
    if (m_headerRow < 0)
        return false;
    missing = NumberCaption;
    for (int row = m_headerRow + 1; row < m_cells->RowCount() && m_dataRow < 0; ++row) {
        if (!m_cells->IsRowEmpty(row))
            m_dataRow = row;
    }
    return m_dataRow >= 0;
}

QStringList TSheetHead::Headings() const
{
    QStringList headings;
    for (int column = 0; column < m_cells->ColumnCount(); ++column) {
        const QString heading = Heading(column).remove(u'*');
        const bool isRepeated = !heading.isEmpty() && headings.contains(heading);
        headings << (isRepeated ? QStringLiteral("%1（第%2列）").arg(heading).arg(column + 1) : heading);
    }
    return headings;
}

int TSheetHead::IndexOfHeading(const QString &text) const
{
    return text.isEmpty() ? -1 : static_cast<int>(Headings().indexOf(text));
}

QStringList TSheetHead::HiddenRows() const
{
    QStringList rows;
    for (int row = m_headerRow + 1; row < m_cells->RowCount(); ++row) {
        if (m_cells->IsRowHidden(row) && !m_cells->IsRowEmpty(row))
            rows << QString::number(row + 1);
    }
    return rows;
}

quint32 TSheetHead::Hash() const
{
    return HashOfRow(*m_cells, m_headerRow);
}

quint32 TSheetHead::HashOfTemplate(const QString &fileName)
{
    const Ref<IExcelService> excel = NewExcelService();
    return excel->Open(fileName) ? HashOfRow(*excel->ActiveSheet()->Cells(), 0) : 0;
}

TExcelColumnInfoRecs TSheetHead::RulesOfTemplate(const IColumnInfos &columns) const
{
    TExcelColumnInfoRecs rules;
    const QStringList headings = Headings();
    for (int column = 0; column < headings.size(); ++column) {
        QString caption = headings[column].trimmed();
        if (caption == QStringLiteral("证照类型") || caption == QStringLiteral("证照号码"))
            caption[1] = u'件';
        for (int index = 0; index < columns.GetCount() && !caption.isEmpty(); ++index) {
            const IColumnInfo *const info = columns.Items(index);
            if (info->Caption() == caption) {
                rules.push_back(
                    {info->PropName(), Heading(column), column, info->Caption(), info->IsMust(), Sample(column)});
                break;
            }
        }
    }
    return rules;
}

QHash<QString, QString> LoadImportRules(const QString &ruleKey, quint32 hash)
{
    const IUserConfig *const settings = GlobalUserConfig();
    const QString key = QString::number(hash);
    if (settings->ReadValue(ruleKey, LastImport, {}) != key)
        return {};
    QHash<QString, QString> headings;
    for (const QString &rule : DelimitedList(settings->ReadValue(RuleSection, key, {}), u'|')) {
        const QStringList items = RuleItems(rule);
        headings.insert(items.first(), items.size() == 4 ? items[1] : QString());
    }
    return headings;
}

void SaveImportRules(const QString &ruleKey, quint32 hash, const TExcelColumnInfoRecs &rules)
{
    QStringList list;
    for (const TExcelColumnInfoRec &rule : rules) {
        const QStringList items = {Quoted(rule.PropName), Quoted(rule.ExcelCaption), Quoted(rule.Caption),
                                   QString::number(rule.IsMust ? 1 : 0)};
        list << Quoted(items.join(u','));
    }
    const QString key = QString::number(hash);
    GlobalUserConfig()->WriteValue(ruleKey, LastImport, key);
    GlobalUserConfig()->WriteValue(RuleSection, key, list.join(u'|'));
}
