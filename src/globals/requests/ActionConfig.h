#pragma once

#include "AnswerPromise.h"
#include "frame/IniText.h"

#include <QElapsedTimer>
#include <QHash>

#include <filesystem>

struct IHttpHead;

// Actions.ini gives every business code its service path, the way its answer is fetched, and what that has to hold.
// A change of the file counts within a second.
class ActionConfig {
public:
    // The poll path stands for codes that name none.
    explicit ActionConfig(const QString &pollPath) : m_pollPath(pollPath) { }

    void Fill(IHttpHead &head, const QString &code);
    AnswerPromise Promise(const QString &code) { return Find(code).answer; }

private:
    struct Action {
        QString hasBody;
        QString isCompress;
        QString isCrypt;
        QString polled;
        int pollInterval;
        int requests;
        QString path;
        QString pollPath;
        AnswerPromise answer;
    };

    const Action &Find(const QString &code);
    void Refresh();
    Action Read(const QString &code) const;

    QString m_pollPath;
    QString m_path;
    QElapsedTimer m_sinceLooked;
    std::filesystem::file_time_type m_changed;
    IniText m_ini;
    QHash<QString, Action> m_actions; // those that were asked for
};
