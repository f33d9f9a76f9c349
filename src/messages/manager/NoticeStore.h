#pragma once

#include "interfaces/messages/INoticeInfo.h"

// The messages of a company in the local database. Every operation raises on failure.
class NoticeStore {
public:
    explicit NoticeStore(int kjywrid) : m_company(kjywrid) { }

    void Load(const INoticeQuery &query, INoticeInfos &infos) const; // the newest first
    int UnreadCount() const;
    void Save(const INoticeInfo &info) const;
    // A message from the server: known ones keep their read state and the time of their first arrival.
    void Merge(const INoticeInfo &info) const;
    QString LastQueryTime() const; // empty when there was none
    void MarkRead(const QString &type) const;
    void MarkRead(qint64 id) const;

private:
    bool Update(const INoticeInfo &info, qint64 id) const;
    void Insert(const INoticeInfo &info) const;

    const int m_company;
};
