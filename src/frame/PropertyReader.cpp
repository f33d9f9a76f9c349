/*
 * Reads a property by its name from one object after another and remembers what it found for the
 * last class, so that a list of like objects needs one search. A name with points becomes a chain
 * of readers: Find follows it from object to held object, and Value and Text read at its end.
 */
#include "PropertyReader.h"

TBusinessObject *ObjectFinder::operator()(IInterface *item)
{
    if (!item)
        return nullptr;
    auto *address = reinterpret_cast<char *>(item);
    // Within one exact class the business object lies at a fixed distance from the interface, so
    // the cast is made once per change of class; a failed one is remembered too.
    if (m_class != &typeid(*item)) {
        m_class = &typeid(*item);
        auto *object = As<TBusinessObject>(item);
        m_step = object ? std::optional(reinterpret_cast<char *>(object) - address) : std::nullopt;
    }
    return m_step ? reinterpret_cast<TBusinessObject *>(address + *m_step) : nullptr;
}

PropertyReader::PropertyReader(const QString &name) : m_name(name)
{
    // "A.B.C" keeps "A" here and gives "B.C" to the next reader, which splits it again.
    if (const qsizetype point = name.indexOf(QLatin1Char('.')); point >= 0) {
        m_name = name.first(point);
        m_rest = std::make_unique<PropertyReader>(name.mid(point + 1));
    }
}

PropertyReader::Place PropertyReader::Find(const TBusinessObject &object)
{
    if (const PropertyTable &table = object.Properties(); m_table != &table) {
        m_table = &table;
        m_property = table.Find(m_name);
    }
    if (!m_rest || !m_property)
        return {&object, m_property};
    // A property that holds no object, or holds none at the moment, gives an empty place, and so
    // an empty value or text.
    const TBusinessObject *held = m_property->object ? m_held(m_property->object(object)) : nullptr;
    return held ? m_rest->Find(*held) : Place();
}

PropertyValue PropertyReader::Value(const TBusinessObject &object)
{
    const Place place = Find(object);
    return place.property && place.property->value ? place.property->value(*place.object) : PropertyValue();
}

QString PropertyReader::Text(const TBusinessObject &object)
{
    const Place place = Find(object);
    return place.property ? place.object->Text(*place.property) : QString();
}
