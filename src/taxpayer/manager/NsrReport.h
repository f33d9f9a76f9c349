#pragma once

#include <QStringList>

struct IErrorInfo;
struct INsrItem;

// What became of a list of persons: one line for each that was refused.
class NsrReport {
public:
    explicit NsrReport(const QString &action) : m_action(action) { }

    void Refuse(const INsrItem &person, const QString &reason);
    // Puts the report into the error info, a long one as a file; -1 when nobody got through.
    int Finish(IErrorInfo &error, int succeeded) const;

private:
    QString m_action;
    QString m_onlyReason;
    QStringList m_lines;
};
