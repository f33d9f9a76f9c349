#pragma once

#include "FilingStore.h"

#include <functional>

struct IErrorInfo;
struct IProgressView;

// The way of filings to the tax authority and back. A sending is stored as open before it goes out, under a number of
// its own; the next feedback settles what became of it. The given objects follow.
class FilingReports {
public:
    FilingReports(const FilingKind &kind, IErrorInfo *error, IProgressView *view)
        : m_kind(kind), m_error(error), m_view(view)
    { }

    // Each gives 0 when the authority received, or answered for, at least one of them, else -1. The error info has a
    // line for each in any case.
    int Send(const std::vector<TFiling *> &filings);
    int Feedback(const std::vector<TFiling *> &filings);
    int Void(const std::vector<TFiling *> &filings); // 0 only when all are void
    // Stores the filing as it is given and sends it; stored stays what was, when the authority refuses to take it.
    // 0 as well when the answer got lost.
    int SendWhole(TFiling &filing);
    // Nothing is sent over an accepted version that this computer doesn't know: it would be undone without a word. This
    // puts it in the place of what is stored. 0 only when all are taken.
    int TakeAccepted(const std::vector<TFiling *> &filings);

private:
    enum Result { RefusedToTake, Received, AnswerLost };
    Result Transmit(TFiling &filing, const std::function<void()> &store, const std::function<void()> &undo);
    static QString Newer(TFiling &filing);
    QString NewerThanStored(TFiling &filing) const;
    static void Take(TFiling &filing);
    void Say(const TFiling &filing, const QString &text);
    int Tell(bool isGood);
    static QString Settle(TFiling &filing, const QJsonValue &answer);
    static QString Outcome(const TFiling &filing);

    const FilingKind &m_kind;
    IErrorInfo *const m_error;
    IProgressView *const m_view;
    QStringList m_lines;
};

// "未申报", "申报处理中" and so on.
QString StateCaption(int state);
int StateByCaption(const QString &caption); // -1 for any other text

// In the words of messages: persons whom the authority doesn't know yet; empty when it knows all.
QString UnreportedPersons(const TFiling &filing);
