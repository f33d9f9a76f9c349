#include "ImportMemory.h"

#include "HeadingWords.h"
#include "SheetHead.h"
#include "frame/DelimitedList.h"
#include "frame/services/GlobalVars.h"
#include "frame/sheets/ImportSheet.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"

#include <algorithm>
#include <ranges>

using namespace HeadingWords;

namespace {

const QString Section = QStringLiteral("DRXXGZ");

QString Quoted(QString text)
{
    return u'"' + text.replace(u'"', QLatin1String("\"\"")) + u'"';
}

// At commas only: headings may hold blanks.
QStringList ItemsOf(const QString &line)
{
    QStringList items(1);
    bool quoted = false;
    for (qsizetype at = 0; at < line.size(); ++at) {
        const bool isQuote = line[at] == u'"';
        if (isQuote && quoted && line.mid(at + 1, 1) == QLatin1String("\""))
            items.last() += line[at++];
        else if (isQuote)
            quoted = !quoted;
        else if (line[at] == u',' && !quoted)
            items << QString();
        else
            items.last() += line[at];
    }
    return items;
}

// The lines of a key that have as many items.
std::vector<QStringList> Read(const QString &key, qsizetype count)
{
    std::vector<QStringList> lines;
    for (const QString &line : DelimitedList(GlobalUserConfig()->ReadValue(Section, key, {}), u'|')) {
        if (QStringList items = ItemsOf(line); items.size() == count)
            lines.push_back(std::move(items));
    }
    return lines;
}

// The headings as they are known next month. Where two differ in the month only, it stays.
QStringList LastingHeadings(const SheetTable &table)
{
    const QStringList captions = table.Captions();
    QStringList headings;
    for (const QString &caption : captions)
        headings << WithoutMonth(SheetTable::Plain(caption));
    const QStringList all = headings;
    for (qsizetype column = 0; column < captions.size(); ++column) {
        if (all.count(all[column]) > 1)
            headings[column] = SheetTable::Plain(captions[column]);
    }
    return headings;
}

} // namespace

ImportMemory::ImportMemory(const QString &ruleKey, const TSheetHead &head)
    : m_key(ruleKey + QStringLiteral("_choices")), m_company(QString::number(GlobalKjywrInfo()->KJYWRID())),
      m_list(ListOf(head)), m_headings(LastingHeadings(head.Table()))
{
    ReadEarlier(ruleKey, head);
    for (const Word &word : Stored()) {
        if (word.company == m_company)
            m_words.push_back(word);
        else if (IsHere(word) && word.IsTaken())
            m_words.push_back({Agreed, word.company, word.list, word.property, word.heading});
    }
    std::ranges::stable_sort(m_words, {}, [this](const Word &word) { return Weight(word); });
}

QString ImportMemory::ListOf(const TSheetHead &head)
{
    return QString::number(HashOfHeadings(LastingHeadings(head.Table()).join(u'\n').trimmed()));
}

std::vector<ImportMemory::Word> ImportMemory::Stored() const
{
    std::vector<Word> words;
    for (const QStringList &items : Read(m_key, 5))
        words.push_back({static_cast<Answer>(items[0].toInt()), items[1], items[2], items[3], items[4]});
    return words;
}

// Earlier versions kept the columns of each list, and apart from them what each company had said about headings. Then
// a column that was passed over may have been refused.
void ImportMemory::ReadEarlier(const QString &ruleKey, const TSheetHead &head)
{
    std::vector<QStringList> columns = Read(ruleKey + u'_' + m_list, 4);
    const QString hash = QString::number(head.Hash());
    if (columns.empty() && GlobalUserConfig()->ReadValue(ruleKey, QStringLiteral("LastImportExcel"), {}) == hash)
        columns = Read(hash, 4);
    for (const QStringList &items : columns) {
        const QString heading = SheetTable::Plain(items[1]);
        m_words.push_back(
            {Agreed, {}, m_list, items[0], m_headings.contains(heading) ? heading : WithoutMonth(heading)});
    }
    for (const QStringList &items : Read(QStringLiteral("%1_columns_%2").arg(ruleKey, m_company), 3))
        m_words.push_back({items[2] == u'1' ? Agreed : Passed, m_company, {}, items[1], items[0]});
}

int ImportMemory::Weight(const Word &word) const
{
    return word.answer == Passed ? 0 : word.company != m_company ? 1 : 2 + 2 * IsHere(word) + (word.answer > Agreed);
}

bool ImportMemory::KnowsList() const
{
    return std::ranges::any_of(m_words, [this](const Word &word) { return IsHere(word); });
}

std::optional<ImportMemory::Answer> ImportMemory::AnswerTo(const QString &property, int column) const
{
    const QString heading = m_headings.value(column);
    for (const Word &word : m_words | std::views::reverse) {
        if (!heading.isEmpty() && word.property == property && word.heading == heading)
            return word.answer;
    }
    return {};
}

bool ImportMemory::HasTaken(const QString &property, int column) const
{
    const std::optional<Answer> answer = AnswerTo(property, column);
    return answer == Agreed || answer == Chosen;
}

std::optional<int> ImportMemory::ColumnFor(const QString &property, int found, bool isAmount) const
{
    const std::optional<Answer> answer = AnswerTo(property, found);
    const bool isOut = found < 0 || answer == Refused || (answer == Passed && !isAmount);
    for (const Word &word : m_words | std::views::reverse) {
        const auto column = static_cast<int>(word.heading.isEmpty() ? -1 : m_headings.indexOf(word.heading));
        const bool fits = word.heading.isEmpty() || HasTaken(property, column);
        if (word.property != property || !word.IsTaken() || !fits)
            continue;
        const bool holds = IsHere(word) && (word.answer == Chosen || !isAmount);
        return isOut || holds ? std::optional(column) : std::nullopt;
    }
    return {};
}

void ImportMemory::Say(const QString &property, int column, Answer answer)
{
    const QString heading = m_headings.value(column);
    if (!heading.isEmpty() || (column < 0 && answer == Chosen))
        m_said.push_back({answer, m_company, m_list, property, heading});
}

void ImportMemory::Save() const
{
    constexpr size_t most = 5000; // the oldest go first, and own choices last
    std::vector<Word> words = Stored();
    std::erase_if(words, [&](const Word &word) {
        return m_isForgotten && word.company == m_company && (IsHere(word) || m_headings.contains(word.heading));
    });
    for (Word word : m_said) {
        const auto before = std::ranges::find_if(words, [&](const Word &other) { return other.IsAbout(word); });
        if (before != words.end()) {
            if (word.answer < Refused) // who agrees takes back nothing
                word.answer = std::max(word.answer, before->answer);
            words.erase(before);
        }
        words.push_back(word);
    }
    if (words.size() > most)
        std::ranges::stable_partition(words, [](const Word &word) { return word.answer < Refused; });
    QStringList lines;
    for (const Word &word : words | std::views::drop(words.size() > most ? words.size() - most : 0))
        lines << Quoted(QStringList{QString::number(word.answer), word.company, word.list, Quoted(word.property),
                                    Quoted(word.heading)}
                            .join(u','));
    GlobalUserConfig()->WriteValue(Section, m_key, lines.join(u'|'));
}
