/*
 * Sorts in three steps: a key for each item, the order of small entries, then the moves in the
 * list itself. KeyReader asks the compare handler if there is one, else the property table, else
 * the item's interface, and makes a TextThenNumber of the answer. Sort packs each key into two
 * integers and keeps the whole texts only where four letters may not decide. Nothing is moved
 * until all keys are read.
 */
#include "SortImpl.h"

#include "Error.h"
#include "Log.h"
#include "PropertyReader.h"
#include "TextOrder.h"

#include <bit>

namespace {

using Key = TextThenNumber; // numbers have no front

Key Number(qint64 number)
{
    return Key(QString(), number);
}

// The order of the bits is the order of the numbers, once those of negative ones are turned.
Key Number(double number)
{
    // Adding 0.0 turns -0.0 into 0.0, so that both zeros get the same key.
    const auto bits = std::bit_cast<qint64>(number + 0.0);
    // Flips all bits but the sign: -2.0 has larger bits than -1.0 and so becomes the smaller
    // number.
    return Number(bits < 0 ? bits ^ std::numeric_limits<qint64>::max() : bits);
}

Key Text(const QString &property, const QString &text)
{
    // Only GH is split at its trailing digits, so there A9 comes before A10; in other texts A10
    // comes first.
    return property == QLatin1String("GH") ? Key(text) : Key(FoldLatin(text), 0);
}

Key FromText(const QString &property, const QString &text, int type)
{
    switch (type) {
    case pdtInteger:
    case pdtInt64: {
        bool read = false;
        const qint64 number = text.toLongLong(&read);
        // This leaves Sort as an exception, since KeyReader calls FromText outside its try; the
        // list is still unchanged then.
        if (!read)
            throw ConvertError(QStringLiteral("'%1' is not a valid integer value").arg(text));
        return Number(number);
    }
    case pdtFloat:
        return Number(text.toDouble());
    case pdtMoney:
        return Number(Money::FromDouble(text.toDouble()).Count());
    default:
        return Text(property, text);
    }
}

Key FromValue(const QString &property, const PropertyValue &value)
{
    if (const auto *text = std::get_if<QString>(&value))
        return Text(property, *text);
    if (const auto *money = std::get_if<Money>(&value))
        return Number(money->Count());
    if (const auto *number = std::get_if<qint64>(&value))
        return Number(*number);
    if (const auto *number = std::get_if<double>(&value))
        return Number(*number);
    return Text(property, PropertyText::FromValue(value));
}

class KeyReader {
public:
    KeyReader(const QString &property, const ISortIntf::CompareHandler &onCompare)
        : m_property(property), m_onCompare(onCompare), m_reader(property)
    { }

    Key operator()(IInterface *item)
    {
        int type = pdtText;
        if (m_onCompare) {
            const QString text = m_onCompare(item, m_property, type);
            return FromText(m_property, text, type);
        }
        QString text;
        try {
            if (const TBusinessObject *object = m_object(item)) {
                if (const PropertyReader::Place place = m_reader.Find(*object); place.property && place.property->value)
                    return FromValue(m_property, place.property->value(*place.object));
            }
            if (auto *object = As<IBusinessObject>(item)) {
                text = object->GetPropValueByName(m_property);
                type = object->GetPropDataTypeByName(m_property);
            }
        } catch (const std::exception &exception) {
            LogMessage(QStringLiteral("[TSortItemsEx.Sort]") + QString::fromUtf8(exception.what()));
            // The key of an empty text equals that of the number 0, so among numbers such an item
            // stands with the zeros.
            return Text(m_property, {});
        }
        return FromText(m_property, text, type);
    }

private:
    const QString m_property;
    const ISortIntf::CompareHandler &m_onCompare;
    ObjectFinder m_object;
    PropertyReader m_reader;
};

constexpr qsizetype LeadLetters = 4;

// The first letters as one number: most pairs are decided without a look at the texts.
quint64 Lead(const QString &text)
{
    quint64 lead = 0;
    // Zeros fill up a short text, which puts it before its longer companions: AB gives
    // 0x0041004200000000.
    for (qsizetype letter = 0; letter < LeadLetters; ++letter)
        lead = lead << 16 | (letter < text.size() ? text[letter].unicode() : 0);
    return lead;
}

struct Entry {
    quint64 lead;
    qint64 number;
    int source; // where the item stands before sorting
};

} // namespace

void TSortImpl::Sort(const QString &property, bool ascending)
{
    const int count = m_items->GetCount();
    if (count < 2)
        return;
    KeyReader read(property, m_onCompare);
    std::vector<Entry> entries;
    entries.reserve(static_cast<size_t>(count));
    std::vector<QString> texts; // only when some are longer than their lead
    bool numbersOnly = true;
    for (int index = 0; index < count; ++index) {
        const Key key = read(m_items->Get(index));
        numbersOnly &= key.front.isEmpty();
        const quint64 lead = Lead(key.front);
        // Inverting the bits reverses the order and, unlike a minus sign, can't overflow. The
        // index isn't inverted, so equal items keep their order when descending, too.
        entries.push_back({ascending ? lead : ~lead, ascending ? key.number : ~key.number, index});
        if (key.front.size() > LeadLetters) {
            texts.resize(static_cast<size_t>(count));
            texts[static_cast<size_t>(index)] = key.front;
        }
    }
    if (numbersOnly) {
        // Without fronts all leads are alike, so the number takes their place. Flipping the top
        // bit makes the signed order an unsigned one: -1 becomes 0x7FFFFFFFFFFFFFFF and 0 becomes
        // 0x8000000000000000.
        for (Entry &entry : entries)
            entry.lead = static_cast<quint64>(entry.number) ^ 1ull << 63;
    }
    std::sort(entries.begin(), entries.end(), [&](const Entry &left, const Entry &right) {
        if (left.lead != right.lead)
            return left.lead < right.lead;
        if (!texts.empty()) {
            // A front of up to four letters has an empty text here, which still sorts rightly:
            // with equal leads, ABCD belongs before ABCDE.
            const int order = texts[static_cast<size_t>(left.source)].compare(texts[static_cast<size_t>(right.source)]);
            if (order != 0)
                return ascending ? order < 0 : order > 0;
        }
        // std::sort doesn't keep the order of equal entries, so the old index decides last.
        return left.number != right.number ? left.number < right.number : left.source < right.source;
    });
    // Follows each cycle of moves. For C, A, B the sources are 1, 2, 0: exchanging 0 and 1 gives
    // A, C, B, exchanging 1 and 2 gives A, B, C, and source 0 ends the cycle. Finished places hold
    // their own index, so later starts pass over them.
    for (int start = 0; start < count; ++start) {
        int place = start;
        for (int source; (source = std::exchange(entries[static_cast<size_t>(place)].source, place)) != start;
             place = source)
            m_items->Exchange(place, source);
    }
}
