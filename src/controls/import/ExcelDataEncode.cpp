#include "ExcelDataEncode.h"

#include "frame/DelimitedList.h"
#include "frame/Guarded.h"
#include "frame/TextFiles.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFile>
#include <QRegularExpression>

namespace {

QString ColumnLetter(int column)
{
    const QString last(QChar(static_cast<char16_t>(u'A' + column % 26)));
    return column < 26 ? last : QChar(static_cast<char16_t>(u'A' - 1 + column / 26)) + last;
}

// What the employer pays for somebody is nothing that is deducted from his pay.
bool IsOfEmployer(const QString &heading)
{
    static const QRegularExpression words(QStringLiteral("单位|公司|企业|雇主"));
    return heading.contains(words);
}

// 个人公积金, 公积金(个人部分) and 代扣公积金 all are the 公积金 that is deducted.
QString WithoutEmployee(QString heading)
{
    static const QRegularExpression words(QStringLiteral("[(]?(个人(部分|缴纳|缴费|承担)?|代扣(代缴|款项|部分)?)[)]?"));
    return heading.remove(words);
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

const TExcelColumnInfoItem *TExcelDataEncode::FindByProperty(const QString &propName) const
{
    const auto item = std::find_if(m_items.begin(), m_items.end(),
                                   [&](const TExcelColumnInfoItem &candidate) { return candidate.ZDM == propName; });
    return item == m_items.end() ? nullptr : &*item;
}

// A list that the system exported has only headings that it knows, among them those that it computes.
bool TExcelDataEncode::IsExported(const std::vector<Heading> &headings, const IColumnInfos &columns)
{
    QStringList entered;
    QStringList computed;
    for (int index = 0; index < columns.GetCount(); ++index) {
        const IColumnInfo *const column = columns.Items(index);
        (column->IsImport() ? entered : computed) << SheetTable::Plain(column->Caption());
    }
    const auto isComputed = [&](const Heading &heading) { return computed.contains(heading.caption); };
    return std::ranges::any_of(headings, isComputed) && std::ranges::all_of(headings, [&](const Heading &heading) {
               return isComputed(heading) || entered.contains(heading.caption);
           });
}

void TExcelDataEncode::ReadSystemColumns(const IColumnInfos &columns, bool isOfSystem)
{
    const Ref<IInterLigentMatchDict> dictionary = GetCodeDictService()->GetInterLigentMatchDict();
    const QString file = GlobalDKDJSubAppInfo()->ConfigsPath() + QStringLiteral("DKDJInfoDict.xml");
    if (!dictionary->LoadFromFile(file))
        LogMessage(QStringLiteral("[TExcelDataEncode.LoadMatchDict]%1").arg(file));
    m_columns.clear();
    for (int index = 0; index < columns.GetCount(); ++index) {
        const IColumnInfo *const column = columns.Items(index);
        const QString caption = SheetTable::Plain(column->Caption());
        if (!column->IsImport() || (!isOfSystem && caption == QStringLiteral("其他")))
            continue;
        SystemColumn &known = m_columns.emplace_back(SystemColumn{caption, column->PropName(), {}});
        const IMatchDictItem *const entry = dictionary->FindByFieldName(column->PropName());
        for (const QString &name : entry ? entry->GetExCaptions().split(u'\n', Qt::SkipEmptyParts) : QStringList())
            known.names << SheetTable::Plain(name);
    }
}

void TExcelDataEncode::Map(const SystemColumn &column, size_t heading, bool isGuess)
{
    m_items[heading].ZDM = column.propName;
    m_items[heading].XTSBX = column.caption;
    m_items[heading].IsGuess = isGuess;
}

void TExcelDataEncode::MatchWhole(const std::vector<Heading> &headings)
{
    const auto isOneOf = [](const QStringList &names, const QString &heading) {
        return names.contains(heading) || names.contains(heading + QStringLiteral("保险")); // 养老, 医疗, 失业
    };
    const auto match = [&](const QStringList &names, const SystemColumn &column) {
        std::vector<size_t> found;
        for (size_t index = 0; index < headings.size(); ++index) {
            const QString heading = headings[index].group + headings[index].caption;
            if (m_items[index].ZDM.isEmpty() && (isOneOf(names, heading) || isOneOf(names, WithoutEmployee(heading))))
                found.push_back(index);
        }
        if (!found.empty())
            Map(column, found.front(), found.size() > 1);
    };
    for (const SystemColumn &column : m_columns)
        match({column.caption}, column);
    for (const SystemColumn &column : m_columns) {
        if (!FindByProperty(column.propName))
            match(column.names, column);
    }
}

// The heading that has the longest known name in it, and least besides.
void TExcelDataEncode::Guess(const std::vector<Heading> &headings)
{
    struct Candidate {
        qsizetype known, besides;
        const SystemColumn *column;
        size_t heading;
    };
    std::vector<Candidate> candidates;
    for (const SystemColumn &column : m_columns) {
        const QStringList names = column.names + QStringList(column.caption);
        for (size_t index = 0; index < headings.size(); ++index) {
            const QString heading = headings[index].group + headings[index].caption;
            const bool isInWan = heading.contains(QStringLiteral("万元")); // 1.2 would become 1.20 yuan
            if (isInWan || IsOfEmployer(heading) || SheetTable::IsOfRelative(heading))
                continue;
            for (const QString &name : names) {
                if (name.size() > 1 && heading.contains(name))
                    candidates.push_back({name.size(), heading.size() - name.size(), &column, index});
            }
        }
    }
    std::ranges::stable_sort(candidates, [](const Candidate &one, const Candidate &other) {
        return std::pair(-one.known, one.besides) < std::pair(-other.known, other.besides);
    });
    for (const Candidate &candidate : candidates) {
        if (m_items[candidate.heading].ZDM.isEmpty() && !FindByProperty(candidate.column->propName))
            Map(*candidate.column, candidate.heading, true);
    }
}

void TExcelDataEncode::MatchHeadings(const std::vector<Heading> &headings, const IColumnInfos &columns, bool isTemplate)
{
    ReadSystemColumns(columns, isTemplate || IsExported(headings, columns));
    m_items.clear();
    for (const Heading &heading : headings)
        m_items.push_back(
            {.ExcelCaption = ColumnLetter(heading.column), .Caption = heading.caption, .ColumnIndex = heading.column});
    MatchWhole(headings);
    Guess(headings);
}

void TExcelDataEncode::Match(const SheetTable &table, const IColumnInfos &columns, bool isTemplate)
{
    std::vector<Heading> headings;
    for (size_t column = 0; column < table.Columns().size(); ++column) {
        const SheetTable::Column &heading = table.Columns()[column];
        if (!heading.Plain.isEmpty())
            headings.push_back({heading.Plain, heading.Group, static_cast<int>(column)});
    }
    MatchHeadings(headings, columns, isTemplate);
}

bool TExcelDataEncode::LoadExcel(const QString &fileName, const IColumnInfos &columns)
{
    return Guarded("TExcelDataEncode.LoadExcel", nullptr, false, [&] {
        m_items.clear();
        const Ref<IExcelService> excel = NewExcelService(); // of its own, since the user's file stays open
        const SheetTable table =
            QFile::exists(fileName) && excel->Open(fileName) ? SheetTable::Find(*excel, {}) : SheetTable();
        if (!table.HasNumber() || !table.HasData())
            return false;
        Match(table, columns, false);
        return true;
    });
}

bool TExcelDataEncode::LoadText(const QString &fileName, const IColumnInfos &columns)
{
    return Guarded("TExcelDataEncode.LoadText", nullptr, false, [&] {
        m_items.clear();
        if (!QFile::exists(fileName))
            return false;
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
        std::vector<Heading> headings;
        for (int column = 0; column < fields.size(); ++column) {
            if (const QString caption = SheetTable::Plain(fields[column]); !caption.isEmpty())
                headings.push_back({caption, {}, column});
        }
        MatchHeadings(headings, columns, false);
        return true;
    });
}
