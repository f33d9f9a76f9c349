#pragma once

#include "income/Export.h"
#include "interfaces/frame/Money.h"

#include <QDate>
#include <QFile>

struct INsrItem;

// Writes a report in the tax authority's XML format, all on one line behind the declaration. The file grows
// as it is written, so a long report takes no more memory than a short one. Raises when the disk is full.
class INCOME_API TaxML {
public:
    // The business kind names the file; the schema follows the name space in the start tag as it is given.
    TaxML(const QString &folder, const QString &businessKind, const char *type, const char *schema,
          bool isMain = false);
    // For a start tag of another form. The file is TaxMLBd_<name>.xml.
    TaxML(const QString &folder, const QString &name, const QByteArray &startTag);
    static QByteArray Namespace();

    void Open(const char *element);
    void Close(const char *element);
    void Write(const char *element, const QString &text);
    void Write(const char *element, const char *text) { Write(element, QString::fromUtf8(text)); }
    void Write(const char *element, int number) { Write(element, QString::number(number)); }
    // 1234.5: no zeros at the end, but so many decimals at least.
    void Write(const char *element, Money amount, int decimals = 0);
    void Write(const char *element, const QDate &date); // yyyy-MM-dd, or nothing
    void NewLine(int indent); // for the few reports that have lines
    void WriteName(const char *element, const QString &name);

    // Document, country (the person's own unless another one is given) and numbers; empty elements without a person.
    void WritePerson(const char *nameElement, const INsrItem *person, const QString &country = {});

    QString Finish(); // the file's name

private:
    void Flush();

    QFile m_file;
    QByteArray m_text;
};
