#pragma once

#include <QStringList>

struct IErrorInfo;
struct INsrItem;

// What became of a list of persons: one line for each that was refused.
class NsrReport {
public:
    explicit NsrReport(const QString &action) : m_action(action) { }

    void Refuse(const INsrItem &person, const QString &reason);
    void Note(const QString &text) { m_note = text; } // below the summary
    // Puts the report into the error info, a long one as a file; -1 when somebody was refused and nobody got through.
    // The summary stands for the usual sentence.
    int Finish(IErrorInfo &error, int succeeded, const QString &summary = {}) const;
    int Refused() const { return static_cast<int>(m_lines.size()); }

private:
    QString m_action;
    QString m_onlyReason;
    QString m_note;
    QStringList m_lines;
};
