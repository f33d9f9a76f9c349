#pragma once

#include "PendingNotices.h"
#include "interfaces/INoticeInfo.h"

#include <QMutex>

// Messages are fetched on a thread of its own while the user works on: that thread has a connection of its
// own to the database, and nothing waits for the network.
class TNoticeManager final : public TPendingNotices {
public:
    Ref<INoticeQuery> NewNoticeQuery() override;
    Ref<INoticeInfo> NewNoticeInfo() override;
    Ref<INoticeInfos> NewNoticeInfos() override;
    int GetNotices(const QString &params) override;
    int LoadNotices(INoticeQuery *query, Ref<INoticeInfos> &infos) override;
    int SaveNotices(INoticeInfos *infos) override;
    int UpdateXHDState() override;
    int MarkedNoticeRead() override;

private:
    template <class Body>
    int Attempt(const char *operation, int failure, Body &&body);

    QRecursiveMutex m_mutex;
};
