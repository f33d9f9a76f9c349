#pragma once

#include <QList>
#include <QString>

// The content of an ini file in GBK, as other programs read and write it too: names in any letter case,
// and everything that isn't changed stays byte for byte, also what is no valid GBK.
class IniText {
public:
    explicit IniText(const QByteArray &gbk = {});
    QByteArray ToBytes() const;

    bool HasSection(const QString &section) const { return Head(section) >= 0; }
    QString Value(const QString &section, const QString &key, const QString &fallback = {}) const;
    void SetValue(const QString &section, const QString &key, const QString &value);
    void RemoveSection(const QString &section);
    void RemoveKey(const QString &section, const QString &key);

private:
    qsizetype Head(const QString &section) const; // the line of "[section]", -1 when absent
    qsizetype End(qsizetype head) const; // behind the section's last line
    qsizetype Line(const QString &section, const QString &key) const;

    struct TextLine {
        QString text;
        QByteArray bytes; // with the line's end
    };
    TextLine Written(const QString &text) const;

    QByteArray m_end = "\r\n"; // as the file's own lines end
    QList<TextLine> m_lines;
};
