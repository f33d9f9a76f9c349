#pragma once

#include "PendingNotices.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"
#include "interfaces/messages/INoticeInfo.h"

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
    int MarkCurrentNoticeRead() override;
    Ref<IDeclareConfirmationItem> NewDeclareConfirmationItem() override;
    Ref<IDeclareConfirmationItems> NewDeclareConfirmationItems() override;
    int GetObjectionAppealData(IDeclareConfirmationItems *items, IProgressView *progress, bool byPeriod) override;
    int SendConfirmationInvitation(IDeclareConfirmationItems *items, IProgressView *progress) override;
    int QueryZyssQrzt4Declare(const QString &month, const QStringList &persons, Ref<IDeclareConfirmationItems> &items,
                              const QDateTime &declared, IProgressView *progress) override;
    int SendConfirmationInvitationEx(const QString &businessCode, const QString &month,
                                     IDeclareConfirmationItems *items, const QDateTime &declared,
                                     IProgressView *progress) override;

private:
    template <class Body>
    int Attempt(const char *operation, int failure, Body &&body);
    template <class Body>
    int AskAttempt(const char *operation, Body &&body);

    QRecursiveMutex m_mutex;
    qint64 m_currentNotice = 0; // whose details were opened last
};
