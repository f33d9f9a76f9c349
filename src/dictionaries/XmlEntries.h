#pragma once

#include <QByteArray>
#include <QXmlStreamAttributes>

#include <functional>

// The files of captions and help texts hold one element an entry below their root.
// The same document with the entries' attributes changed: the function gets an entry's number and attributes.
// Raises when the document is damaged.
QByteArray ChangeXmlEntries(const QByteArray &document, const std::function<void(int, QXmlStreamAttributes &)> &change);

void SetXmlAttribute(QXmlStreamAttributes &attributes, const QString &name, const QString &value);
