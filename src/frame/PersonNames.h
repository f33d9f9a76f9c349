#pragma once

#include "interfaces/taxpayer/INsrItems.h"

#include <QHash>

// How a field offers persons by name: with the number at work behind it or, for namesakes without one, the number of
// their document.
class PersonNames {
public:
    PersonNames() = default;
    explicit PersonNames(const INsrItems &persons)
    {
        for (int index = 0; index < persons.GetCount(); ++index)
            ++m_persons[persons.GetNsrItem(index)->XM()];
    }

    QString Of(const INsrItem &person) const
    {
        const QString name = person.XM();
        const bool isAlike = person.GH().isEmpty() && m_persons.value(name) > 1;
        const QString note = isAlike ? person.ZZHM() : person.GH();
        return name.isEmpty() || note.isEmpty() ? name : QStringLiteral("%1[%2]").arg(name, note);
    }

private:
    QHash<QString, int> m_persons; // with that name
};
