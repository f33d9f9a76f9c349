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
    ResultCode GetNotices(const QString &params) override;
    ResultCode LoadNotices(INoticeQuery *query, Ref<INoticeInfos> &infos) override;
    ResultCode SaveNotices(INoticeInfos *infos) override;
    int UpdateXHDState() override;
    ResultCode MarkedNoticeRead() override;
    ResultCode MarkCurrentNoticeRead() override;
    Ref<IDeclareConfirmationItem> NewDeclareConfirmationItem() override;
    Ref<IDeclareConfirmationItems> NewDeclareConfirmationItems() override;
    ResultCode GetObjectionAppealData(IDeclareConfirmationItems *items, IProgressView *progress,
                                      bool byPeriod) override;
    ResultCode SendConfirmationInvitation(IDeclareConfirmationItems *items, IProgressView *progress) override;
    ResultCode QueryZyssQrzt4Declare(const QString &month, const QStringList &persons,
                                     Ref<IDeclareConfirmationItems> &items, const QDateTime &declared,
                                     IProgressView *progress) override;
    ResultCode SendConfirmationInvitationEx(const QString &businessCode, const QString &month,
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
