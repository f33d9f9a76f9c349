#include "SheetTable.h"

#include <QHash>
#include <QRegularExpression>

#include <algorithm>

namespace {

enum Rank { None, Mentioned, OneHeading, BothHeadings }; // for name and document number
constexpr int SearchedRows = 10;
constexpr int MostHeadingLines = 3;
constexpr int LongestGroup = 12;
const QString NameCaption = QStringLiteral("姓名");
const QString NumberCaption = QStringLiteral("证件号码");

bool IsName(const QString &plain)
{
    constexpr int longest = 8;
    return plain.endsWith(NameCaption) && plain.size() <= longest && !SheetTable::IsOfRelative(plain);
}

bool IsNumber(const QString &plain)
{
    constexpr int longest = 14;
    static const QRegularExpression number(QStringLiteral("证[件照]编?号|身份证"));
    static const QRegularExpression other(QStringLiteral("类型|种类|地址|有效|日期"));
    return plain.size() <= longest && plain.contains(number) && !plain.contains(other)
        && !SheetTable::IsOfRelative(plain);
}

// What a cell of a heading can't be.
bool IsValue(const QString &plain)
{
    static const QRegularExpression value(QStringLiteral("^[-+￥¥]?[0-9][-0-9.,，:/年月日%]*$"));
    return plain.contains(value);
}

bool IsUnit(const QString &plain)
{
    static const QRegularExpression unit(QStringLiteral("^[(]?(单位:)?(人民币)?(元|万元|天|月|%)[)]?$"));
    return plain.contains(unit);
}

bool SaysLittle(const QString &plain)
{
    static const QRegularExpression words(QStringLiteral(
        "^(个人|单位|公司|企业|类型|种类|号码|名称|金额|数额|基数|比例|税前|税后|[小合]计)(部分|缴纳|承担|缴费)?$"));
    return plain.contains(words);
}

// Groups that make another thing of what stands below them.
bool Qualifies(const QString &group)
{
    static const QRegularExpression words(QStringLiteral("累计|上月|上期|去年|上年|税后|实发|单位|公司|企业|雇主"));
    return group.contains(words);
}

QString Shown(QString text)
{
    return text.remove(u'*').remove(u'＊').simplified();
}

} // namespace

QString SheetTable::Plain(const QString &heading)
{
    QString plain;
    for (const QChar letter : heading) {
        if (letter == u'（' || letter == u'）')
            plain += letter == u'（' ? u'(' : u')';
        else if (letter == u'：')
            plain += u':';
        else if (!letter.isSpace() && letter.isPrint() && letter != u'*' && letter != u'＊')
            plain += letter;
    }
    return plain;
}

bool SheetTable::IsOfRelative(const QString &plain)
{
    static const QRegularExpression relative(QStringLiteral("配偶|爱人|父母|子女|孩子|家属|监护人|联系人|担保人"));
    static const QRegularExpression person(QStringLiteral("姓名|证|电话|手机|出生|生日|性别|国籍"));
    return plain.contains(relative) && plain.contains(person);
}

SheetTable::SheetTable(IExcelSheet &sheet) : m_sheet(&sheet)
{
    if (!FindAnchor())
        return;
    if (m_first > 0 && IsGroupLine(m_first - 1))
        --m_first;
    while (m_last - m_first + 1 < MostHeadingLines && IsLowerLine(m_last + 1))
        ++m_last;
    BuildColumns();
    for (int row = m_last + 1; row < Cells().RowCount() && m_dataRow < 0; ++row) {
        if (!Cells().IsRowEmpty(row) && !IsFooter(row))
            m_dataRow = row;
    }
}

std::vector<SheetTable> SheetTable::Find(IExcelService &excel)
{
    std::vector<SheetTable> tables;
    for (int index = 0; index < excel.Sheets()->Count(); ++index) {
        IExcelSheet *const sheet = excel.Sheets()->Sheet(index);
        if (!sheet->Visible())
            continue;
        if (SheetTable table(*sheet); table)
            tables.insert(sheet == excel.ActiveSheet() ? tables.begin() : tables.end(), std::move(table));
    }
    // A summary without document numbers, or a sheet that only explains, isn't meant when there is a better one.
    std::ranges::stable_sort(tables, std::greater(), &SheetTable::m_rank);
    const int best = tables.empty() ? 0 : tables.front().m_rank;
    const bool hasData =
        std::ranges::any_of(tables, [&](const SheetTable &table) { return table.m_rank == best && table.HasData(); });
    std::erase_if(tables, [&](const SheetTable &table) {
        return hasData ? !table.HasData() || (best > Mentioned && table.m_rank == Mentioned) : table.m_rank < best;
    });
    return tables;
}

SheetTable SheetTable::Find(IExcelService &excel, const QString &sheetName)
{
    if (IExcelSheet *const sheet = sheetName.isEmpty() ? nullptr : excel.Sheets()->Find(sheetName)) {
        if (SheetTable table(*sheet); table)
            return table;
    }
    const std::vector<SheetTable> tables = Find(excel);
    return tables.empty() ? SheetTable() : tables.front();
}

QStringList SheetTable::Texts(int row) const
{
    QStringList texts;
    for (int column = 0; column < Cells().ColumnCount(); ++column)
        texts << Plain(Cells().Text(column, row));
    return texts;
}

bool SheetTable::FindAnchor()
{
    for (int row = 0; row < std::min(SearchedRows, Cells().RowCount()); ++row) {
        if (Cells().IsRowEmpty(row))
            continue;
        const QStringList texts = Texts(row);
        const auto first = [&](bool (*is)(const QString &)) {
            const auto found = std::find_if(texts.begin(), texts.end(), is);
            return found == texts.end() ? -1 : static_cast<int>(found - texts.begin());
        };
        const int name = first(IsName), number = first(IsNumber);
        const auto filled = texts.size() - texts.count(QString());
        const auto mentions = [](const QString &text) {
            return text.contains(NameCaption) || text.contains(NumberCaption);
        };
        const int rank = name >= 0 && number >= 0 && name != number ? BothHeadings
            : (name >= 0 || number >= 0) && filled > 1              ? OneHeading
            : std::any_of(texts.begin(), texts.end(), mentions)     ? Mentioned
                                                                    : None;
        if (rank > m_rank) {
            m_rank = rank;
            m_first = m_last = row;
            m_name = name;
            m_number = number;
        }
    }
    return m_rank > 0;
}

// Titles of several columns, not of the whole sheet.
bool SheetTable::IsGroupLine(int row) const
{
    int filled = 0;
    for (const QString &text : Texts(row)) {
        if (text.size() > LongestGroup || text.contains(u':') || IsValue(text))
            return false;
        filled += !text.isEmpty();
    }
    return filled > 1;
}

// A second line of headings stands below titles of several columns, or says 个人 or 元. It names nobody, and a line
// in which somebody has prepared a few cells isn't one.
bool SheetTable::IsLowerLine(int row) const
{
    if (row >= Cells().RowCount())
        return false;
    const QStringList above = Texts(m_last), texts = Texts(row);
    const auto isBelowGroup = [&](qsizetype column) {
        return column < texts.size() && !texts[column].isEmpty() && above[column].isEmpty();
    };
    bool isFilled = false;
    for (qsizetype column = 0; column < texts.size(); ++column) {
        const QString &text = texts[column];
        if (text.isEmpty())
            continue;
        if (column == m_name || column == m_number || IsValue(text)
            || !(isBelowGroup(column) || isBelowGroup(column + 1) || SaysLittle(text) || IsUnit(text)))
            return false;
        isFilled = true;
    }
    return isFilled;
}

void SheetTable::BuildColumns()
{
    for (int row = m_first; row <= m_last; ++row)
        m_lines.push_back(Texts(row));
    const auto count = static_cast<size_t>(Cells().ColumnCount());
    m_columns.resize(count);
    for (size_t column = 0; column < count; ++column) {
        Column &result = m_columns[column];
        const auto place = static_cast<qsizetype>(column);
        for (int line = static_cast<int>(m_lines.size()) - 1; line >= 0; --line) {
            const QStringList &texts = m_lines[static_cast<size_t>(line)];
            if (result.Plain.isEmpty()) {
                const bool isPlainUnit = IsUnit(texts[place]) && !texts[place].contains(u'万'); // which must be seen
                if (!texts[place].isEmpty() && (line == 0 || !isPlainUnit)) {
                    result.Plain = texts[place];
                    result.Caption = Shown(Cells().Text(static_cast<int>(column), m_first + line));
                }
                continue;
            }
            // The nearest title at the left belongs to this column too, unless it is a heading of its own.
            qsizetype owner = place;
            while (owner > 0 && texts[owner].isEmpty())
                --owner;
            if (owner != place && m_lines[static_cast<size_t>(line) + 1][owner].isEmpty())
                continue;
            // The employer's name above the persons titles the whole sheet.
            qsizetype persons = std::max(m_name, m_number);
            while (persons > 0 && texts[persons].isEmpty())
                --persons;
            if (owner == persons && Qualifies(texts[owner]))
                continue;
            result.Group = texts[owner] + result.Group;
        }
    }
    QHash<QString, int> uses;
    for (const Column &column : m_columns)
        ++uses[column.Plain];
    for (Column &column : m_columns) {
        const bool saysLittle = SaysLittle(column.Plain) || uses[column.Plain] > 1;
        if (!column.Group.isEmpty() && (saysLittle || Qualifies(column.Group)))
            column.Caption = column.Group + u'-' + column.Caption;
        else if (!Qualifies(column.Group) && !saysLittle)
            column.Group.clear();
    }
    for (size_t column = 0; column < count; ++column) {
        const QString whole = m_columns[column].Group + m_columns[column].Plain;
        if (m_number < 0 && IsNumber(whole))
            m_number = static_cast<int>(column);
    }
}

QStringList SheetTable::Captions() const
{
    QStringList captions;
    for (const Column &column : m_columns) {
        const bool isRepeated = !column.Caption.isEmpty() && captions.contains(column.Caption);
        captions << (isRepeated ? QStringLiteral("%1（第%2列）").arg(column.Caption).arg(captions.size() + 1)
                                : column.Caption);
    }
    return captions;
}

int SheetTable::IndexOf(const QString &caption, int expected) const
{
    const QString plain = Plain(caption);
    if (plain.isEmpty())
        return -1;
    const QStringList captions = Captions();
    std::vector<int> whole, part;
    for (int column = 0; column < captions.size(); ++column) {
        if (Plain(captions[column]) == plain)
            whole.push_back(column);
        else if (m_columns[static_cast<size_t>(column)].Plain == plain)
            part.push_back(column);
    }
    for (const std::vector<int> &found : {whole, part}) {
        if (std::ranges::find(found, expected) != found.end())
            return expected;
        if (found.size() == 1)
            return found.front();
    }
    return -1;
}

bool SheetTable::IsRepeated(int row) const
{
    const auto repeats = [&](const QStringList &line) {
        for (const int key : {m_name, m_number}) {
            if (key >= 0 && !line[key].isEmpty())
                return line[key] == Plain(Cells().Text(key, row));
        }
        return line == Texts(row);
    };
    return std::ranges::any_of(m_lines, repeats);
}

bool SheetTable::IsFooter(const IExcelCells &cells, int row, int numberColumn)
{
    // 合计, 印刷部小计, 审核人：陈建国, 备注：含税; but not the department 审核部
    static const QRegularExpression words(QStringLiteral(
        "^(本页|部门)?([合小总]计|(审核|复核)(?![^(:]*[部科处组室岗心]$)|制表人?|负责人|经办人)|"
        "^(总?经理|总监|财务|会计|出纳|人事|审批|批准|备注|说明|注)[^:]{0,4}:|[合小总]计([(].*[)])?:?$"));
    if (numberColumn >= 0) {
        if (const QString number = Plain(cells.Text(numberColumn, row)); !number.isEmpty() && !number.contains(words))
            return false;
    }
    for (int column = 0; column < cells.ColumnCount(); ++column) {
        if (const QString text = Plain(cells.Text(column, row)); !text.isEmpty() && !IsValue(text))
            return text.contains(words);
    }
    return false;
}

IExcelSheet *FindMeantSheet(IExcelService &excel, const std::function<bool(const IExcelCells &cells)> &fits)
{
    if (IExcelSheet *const open = excel.ActiveSheet(); open->Visible() && fits(*open->Cells()))
        return open;
    for (int index = 0; index < excel.Sheets()->Count(); ++index) {
        if (IExcelSheet *const sheet = excel.Sheets()->Sheet(index); sheet->Visible() && fits(*sheet->Cells()))
            return sheet;
    }
    return nullptr;
}
