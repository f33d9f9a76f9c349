#pragma once

#include "interfaces/messages/INoticeInfo.h"

class TDispute;

// The messages of a company in the local database, and the appeals that it has answered. Every operation raises a
// Refusal on failure.
class NoticeStore {
public:
    explicit NoticeStore(int kjywrid) : m_company(kjywrid) { }

    void Load(const INoticeQuery &query, INoticeInfos &infos) const; // the newest first
    int UnreadCount() const;
    void Save(const INoticeInfo &info) const;
    // A message from the server: known ones keep their read state and the time of their first arrival.
    void Merge(const INoticeInfo &info) const;
    QString NewestTime() const; // when the newest of them was sent; empty when there is none
    void MarkRead(const QString &type) const;
    void MarkRead(qint64 id) const;
    void SetDeadline(qint64 id, const QString &time) const;

    bool LoadAppeal(const QString &number, TDispute &appeal) const; // false when it isn't there
    void SaveAppeal(TDispute &appeal) const;
    void RemoveAppeal(const QString &number) const;

private:
    bool Update(const INoticeInfo &info, qint64 id) const;
    void Insert(const INoticeInfo &info) const;

    const int m_company;
};
