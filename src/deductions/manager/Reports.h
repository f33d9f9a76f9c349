#pragma once

#include "Store.h"
#include "frame/Ask.h"

struct INsrItems;

// What became of persons: counts, and a line for each thing that somebody has to look at.
class DeductionOutcome {
public:
    void Add(const QString &nsrid, const QString &reason); // 姓名[证件号码]：reason
    void Add(const DeductionOutcome &other)
    {
        m_lines.insert(m_lines.end(), other.m_lines.begin(), other.m_lines.end());
    }
    // Into the error info: the summary alone, or a result file with the lines behind it, in the register's order.
    void Tell(IErrorInfo *error, const QString &summary) const;

private:
    struct Line {
        QString nsrid, text;
    };
    std::vector<Line> m_lines;
};

// The way of a year's deductions to the tax authority and back. What the authority refuses as a whole raises an
// AskError.
class DeductionReports {
public:
    DeductionReports(int kjywrid, const QString &year) : m_kjywrid(kjywrid), m_year(year) { }

    struct Result {
        int accepted = 0, refused = 0, waiting = 0, lost = 0, frozen = 0;
        QStringList unanswered; // nobody has told what became of their reports
        QString failure; // why it has ended early
        DeductionOutcome outcome;

        void Add(const Result &other);
        QString Summary(const QString &action) const;
    };
    // Whoever has been sent awaits feedback until the authority has said something, whatever happens to the answer.
    Result Report(const QStringList &nsrids, IProgressView *view);
    Result Feedback(const QStringList &nsrids, Progress *progress = nullptr, const QString &parameters = {});
    int AskForNews(const QString &since) const; // how many persons somebody has told something about

    struct Download {
        int persons = 0, kept = 0, failed = 0;
        QSet<QString> decided; // of whom the employer has told the year already, or another one withholds
        QString failure; // why some couldn't be asked about
        int waiting = 0; // for the answer to a report
        DeductionOutcome outcome;
    };
    // Of chosen persons all is replaced; otherwise what the authority doesn't know yet stays.
    Download Fetch(const QStringList &nsrids, bool areChosen, IProgressView *view);
    // For everybody when persons is null, in the year of the income month; the outcome stands in the error info.
    static int DownloadFor(int kjywrid, const INsrItems *persons, IProgressView *view, IErrorInfo *error);
    // What has been asked about since the program started.
    struct Asked {
        QString last; // time
        QSet<QString> persons;
    };
    // Fetches what persons and other computers have told since the last download, and all of who is new here. Nothing
    // happens offline.
    void TakeNews(Asked &asked, IProgressView *view);

    using Answers = QHash<QString, QJsonObject>; // by archive number

private:
    Result Settle(std::vector<PersonYear> persons, const Answers &answers, Progress *progress);
    std::vector<PersonYear> FollowOthers(const QStringList &nsrids, const Answers &answers, Result &result,
                                         Progress *progress) const;
    // What had arrived stands there, and maybe somebody has corrected it since; the rest has to be reported again.
    void FindLost(Result &result, Progress *progress) const;
    void NoteReport(qsizetype persons) const;

    const int m_kjywrid;
    const QString m_year;
};
