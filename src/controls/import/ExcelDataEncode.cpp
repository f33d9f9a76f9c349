#include "ExcelDataEncode.h"

#include "frame/DelimitedList.h"
#include "frame/Guarded.h"
#include "frame/TextFiles.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFile>

namespace {

constexpr int HeaderRows = 10; // searched for headings
constexpr int MostColumns = 56;
constexpr int MostEmptyKeys = 3; // in a row, which end the data
const QString NumberCaption = QStringLiteral("证件号码");
const QString NameCaption = QStringLiteral("姓名");

QString WithoutBlanks(const QString &text)
{
    QString plain;
    for (const QChar letter : text) {
        if (!letter.isSpace() && letter != u'*')
            plain += letter;
    }
    return plain;
}

QString WithoutStars(QString text)
{
    return text.remove(u'*').trimmed();
}

QString ColumnLetter(int column)
{
    const QString last(QChar(static_cast<char16_t>(u'A' + column % 26)));
    return column < 26 ? last : QChar(static_cast<char16_t>(u'A' - 1 + column / 26)) + last;
}

} // namespace

Ref<IExcelService> NewExcelService()
{
    IServiceFactory *const root = GetServiceFactory();
    const Ref<IInterface> instance = root ? root->CreateInstance(QString::fromLatin1(IExcelService::Guid)) : nullptr;
    if (!As<IExcelService>(instance))
        throw Error(QStringLiteral("创建Excel访问接口失败！"));
    return As<IExcelService>(instance);
}

TExcelDataEncode::TExcelDataEncode()
    : m_excel(NewExcelService()), m_dictionary(GetCodeDictService()->GetInterLigentMatchDict())
{ }

const TExcelColumnInfoItem *TExcelDataEncode::FindByProperty(const QString &propName) const
{
    const auto item = std::find_if(m_items.begin(), m_items.end(),
                                   [&](const TExcelColumnInfoItem &candidate) { return candidate.ZDM == propName; });
    return item == m_items.end() ? nullptr : &*item;
}

QString TExcelDataEncode::GetCellText(int column, int row) const
{
    return m_cells ? m_cells->Text(column, row) : QString();
}

// The dictionary follows the company, whose users have chosen columns before, and learns the system's captions.
void TExcelDataEncode::Prepare(const IColumnInfos &columns)
{
    m_items.clear();
    m_levels.clear();
    m_dictionary->Clear();
    const QString file = GlobalDKDJSubAppInfo()->ConfigsPath() + QStringLiteral("DKDJInfoDict.xml");
    if (!m_dictionary->LoadFromFile(file))
        LogMessage(QStringLiteral("[TExcelDataEncode.LoadMatchDict]%1").arg(file));
    (void)m_dictionary->SetMatchSection(QString::number(GetGlobalVars()->GetKjywrInfo()->KJYWRID()));

    m_columns.clear();
    for (int index = 0; index < columns.GetCount(); ++index) {
        const IColumnInfo *const column = columns.Items(index);
        if (!column->IsImport())
            continue;
        m_columns.push_back({WithoutBlanks(column->Caption()), column->PropName()});
        IMatchDictItem *const entry = m_dictionary->FindByFieldName(column->PropName());
        if (entry && entry->GetBaseCaption().isEmpty()) {
            entry->SetBaseCaption(m_columns.back().caption);
            entry->SetMatchedCaption(m_columns.back().caption);
        }
    }
    m_dictionary->Save();

    const IMatchDictItem *const number = m_dictionary->Match(NumberCaption);
    m_headerWords = number ? number->GetExCaptions().split(u'\n', Qt::SkipEmptyParts) : QStringList();
    for (QString &word : m_headerWords)
        word = WithoutBlanks(word);
    m_headerWords << NumberCaption;
    m_headerWords.removeAll(QString());
}

bool TExcelDataEncode::LoadExcel(const QString &fileName, const IColumnInfos &columns)
{
    return Guarded("TExcelDataEncode.LoadExcel", nullptr, false, [&] {
        m_cells = nullptr;
        Prepare(columns);
        if (!QFile::exists(fileName) || !m_excel->Open(fileName) || !FindHeader(*m_excel->Sheets()))
            return false;
        FindDataStart();
        FindDataEnd();
        if (m_firstColumn < 0 || m_lastDataRow < 0)
            return false;
        BuildColumnItems();
        return true;
    });
}

bool TExcelDataEncode::FindHeader(IExcelSheets &sheets)
{
    for (int index = 0; index < sheets.Count(); ++index) {
        IExcelCells *const cells = sheets.Sheet(index)->Cells();
        const int columns = cells->ColumnCount();
        for (int row = 0; row < std::min(HeaderRows, cells->RowCount()); ++row) {
            for (int column = 0; column < columns; ++column) {
                const QString text = WithoutBlanks(cells->Text(column, row));
                const auto isIn = [&](const QString &word) { return text.contains(word); };
                if (std::any_of(m_headerWords.begin(), m_headerWords.end(), isIn)) {
                    m_cells = cells;
                    m_keyColumn = column;
                    return true;
                }
            }
        }
    }
    LogMessage(QStringLiteral("[FindHeader]没有找到所在行"));
    return false;
}

void TExcelDataEncode::FindDataStart()
{
    m_headerRow = m_firstDataRow = m_firstColumn = -1;
    const auto isHeading = [&](const QString &text) {
        const auto holds = [&](const QString &word) { return word.contains(text); };
        return text == NameCaption || std::any_of(m_headerWords.begin(), m_headerWords.end(), holds);
    };
    for (int row = 1; row < m_cells->RowCount() && m_firstDataRow < 0; ++row) {
        const QString text = WithoutStars(m_cells->Text(m_keyColumn, row));
        if (!text.isEmpty() && !isHeading(WithoutBlanks(text)))
            m_firstDataRow = row;
    }
    if (m_firstDataRow < 0)
        return;
    m_headerRow = m_firstDataRow - 1;
    for (int column = 0; column < m_cells->ColumnCount() && m_firstColumn < 0; ++column) {
        for (int row = m_headerRow; row >= 0; --row) {
            if (!m_cells->Text(column, row).trimmed().isEmpty())
                m_firstColumn = column;
        }
    }
}

void TExcelDataEncode::FindDataEnd()
{
    m_lastDataRow = m_lastColumn = -1;
    if (m_headerRow < 0)
        return;
    int empty = 0;
    for (int row = m_firstDataRow; row < m_cells->RowCount() && empty < MostEmptyKeys; ++row) {
        if (m_cells->Text(m_keyColumn, row).isEmpty()) {
            ++empty;
        } else {
            m_lastDataRow = row;
            empty = 0;
        }
    }
    for (int column = m_cells->ColumnCount() - 1; column >= m_keyColumn && m_lastColumn < 0; --column) {
        for (int row = 0; row < m_firstDataRow; ++row) {
            if (!m_cells->Text(column, row).isEmpty())
                m_lastColumn = column;
        }
    }
}

const TExcelDataEncode::SystemColumn *TExcelDataEncode::FindCaption(const QString &caption) const
{
    const auto column = std::find_if(m_columns.begin(), m_columns.end(),
                                     [&](const SystemColumn &candidate) { return candidate.caption == caption; });
    return column == m_columns.end() ? nullptr : &*column;
}

void TExcelDataEncode::BuildColumnItems()
{
    const int end = std::min(m_lastColumn + 1, MostColumns);
    for (int column = m_firstColumn; column < end; ++column) {
        const QString caption = WithoutBlanks(m_cells->Text(column, m_headerRow));
        if (const SystemColumn *const same = FindCaption(caption))
            SetColumnMapping(caption, same->propName, column, 1);
    }
    // A title above the heading may tell what the heading doesn't.
    for (int column = m_firstColumn; column < end; ++column) {
        for (int row = m_headerRow; row >= 0; --row) {
            const QString caption = WithoutBlanks(m_cells->Text(column, row));
            if (caption.isEmpty() || FindCaption(caption))
                continue;
            MatchColumn(caption, column);
            break;
        }
    }
}

void TExcelDataEncode::MatchColumn(const QString &caption, int column)
{
    const IMatchDictItem *const entry = m_dictionary->Match(caption);
    if (!entry)
        MapByColumnList(caption, column);
    else if (FindByProperty(entry->GetFieldName()))
        ResolveConflict(caption, entry->GetFieldName(), column, entry->GetMatchKind());
    else
        SetColumnMapping(caption, entry->GetFieldName(), column, entry->GetMatchKind());
}

void TExcelDataEncode::SetColumnMapping(const QString &caption, const QString &propName, int column, int level)
{
    const auto owner = std::find_if(m_columns.begin(), m_columns.end(),
                                    [&](const SystemColumn &candidate) { return candidate.propName == propName; });
    const QString owned = owner == m_columns.end() ? QString() : owner->caption;
    const auto known = std::find_if(m_items.begin(), m_items.end(),
                                    [&](const TExcelColumnInfoItem &item) { return item.Caption == caption; });
    if (known == m_items.end()) {
        m_items.push_back({ColumnLetter(column), caption, owned, column, propName});
        m_levels.insert(propName, level);
    } else if (!propName.isEmpty()) { // of two columns with one heading the first is read
        known->ZDM = propName;
        known->XTSBX = owned;
    }
}

void TExcelDataEncode::ResolveConflict(const QString &caption, const QString &propName, int column, int level)
{
    if (!m_levels.contains(propName))
        return;
    if (level >= m_levels.value(propName))
        return MapByColumnList(caption, column);
    for (TExcelColumnInfoItem &item : m_items) {
        if (item.ZDM == propName) {
            item.ZDM.clear();
            item.XTSBX.clear();
        }
    }
    SetColumnMapping(caption, propName, column, level);
}

void TExcelDataEncode::MapByColumnList(const QString &caption, int column)
{
    const SystemColumn *const same = FindCaption(caption);
    SetColumnMapping(caption, same ? same->propName : QString(), column, same ? 2 : -1);
    if (same)
        m_dictionary->SetMatch(QString(), same->propName, caption);
}

bool TExcelDataEncode::LoadText(const QString &fileName, const IColumnInfos &columns)
{
    return Guarded("TExcelDataEncode.LoadText", nullptr, false, [&] {
        if (!QFile::exists(fileName))
            return false;
        m_cells = nullptr;
        Prepare(columns);
        const QStringList lines = ReadTextFile(fileName).split(u'\n');
        const auto first =
            std::find_if(lines.begin(), lines.end(), [](const QString &line) { return !line.trimmed().isEmpty(); });
        if (first == lines.end())
            return true;
        const QString line = QString(*first).replace(QLatin1String("~~"), QLatin1String("\t"));
        const QStringList fields = line.contains(u',') ? DelimitedList(line, u',')
            : line.contains(u'\t')                     ? line.split(u'\t')
                                                       : DelimitedList(line, u' ');
        if (fields.size() == 1)
            return false;
        for (int column = 0; column < fields.size(); ++column) {
            const QString caption = WithoutStars(fields[column]);
            if (!caption.isEmpty())
                MatchColumn(caption, column);
        }
        return true;
    });
}
