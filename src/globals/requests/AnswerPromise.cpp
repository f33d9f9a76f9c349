#include "AnswerPromise.h"

#include <QJsonArray>
#include <QJsonObject>

#include <algorithm>

static bool Take(QStringView &text, QChar sign)
{
    if (!text.startsWith(sign))
        return false;
    text = text.sliced(1);
    return true;
}

static QString TakeWord(QStringView &text)
{
    const auto *const end =
        std::ranges::find_if(text, [](QChar sign) { return QStringView(u" |=#[]{}").contains(sign); });
    const QString word = text.first(end - text.begin()).toString();
    text = text.sliced(word.size());
    return word;
}

AnswerPromise::AnswerPromise(QStringView text) : m_mayBeEmpty(Take(text, u'?')), m_needs(ReadNeeds(text)) { }

std::vector<AnswerPromise::Need> AnswerPromise::ReadNeeds(QStringView &text)
{
    std::vector<Need> needs;
    for (text = text.trimmed(); !text.isEmpty() && !Take(text, u']') && !Take(text, u'}'); text = text.trimmed()) {
        Need &need = needs.emplace_back();
        do
            need.push_back(ReadCondition(text));
        while (Take(text, u'|'));
    }
    return needs;
}

AnswerPromise::Condition AnswerPromise::ReadCondition(QStringView &text)
{
    Condition condition;
    if (Take(text, u'!'))
        condition.kind = Condition::Absent;
    condition.name = TakeWord(text);
    if (Take(text, u'=')) {
        condition.kind = Condition::Equal;
        condition.value = TakeWord(text);
    } else if (Take(text, u'#')) {
        condition.kind = Condition::Amount;
    } else if (Take(text, u'{')) {
        condition.kind = Condition::Object;
        condition.entry = ReadNeeds(text);
    } else if (Take(text, u'[')) {
        condition.kind = Condition::List;
        condition.hasEntries = Take(text, u'+');
        condition.entry = ReadNeeds(text);
    }
    return condition;
}

bool AnswerPromise::Condition::IsMet(const QJsonValue &owner) const
{
    const QJsonValue member = name.isEmpty() ? owner : owner[name];
    if (member.isObject())
        return kind == Object && FirstUnmet(entry, member).isEmpty();
    if (member.isArray()) {
        const QJsonArray entries = member.toArray();
        return kind == List && !(hasEntries && entries.isEmpty())
            && std::ranges::all_of(entries,
                                   [this](const QJsonValue &each) { return FirstUnmet(entry, each).isEmpty(); });
    }
    const QString text = member.toVariant().toString().trimmed();
    bool isNumber = false;
    switch (kind) {
    case Given:
        return !text.isEmpty();
    case Absent:
        return text.isEmpty();
    case Equal:
        return text == value;
    case Amount:
        return text.toDouble(&isNumber) >= 0 && isNumber;
    case Object:
    case List:
        break;
    }
    return false;
}

QString AnswerPromise::FirstUnmet(const std::vector<Need> &needs, const QJsonValue &owner)
{
    const auto unmet = std::ranges::find_if(needs, [&](const Need &need) {
        return std::ranges::none_of(need, [&](const Condition &condition) { return condition.IsMet(owner); });
    });
    return unmet == needs.end() ? QString() : unmet->front().name + QStringLiteral("…");
}

QString AnswerPromise::Missing(const QJsonValue &answer) const
{
    const bool isEmpty = answer.isObject() && answer.toObject().isEmpty();
    return isEmpty && m_mayBeEmpty ? QString() : FirstUnmet(m_needs, answer);
}
