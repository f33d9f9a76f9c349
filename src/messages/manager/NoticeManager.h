#pragma once

#include "NoticeStore.h"
#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "income/Answers.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"
#include "interfaces/messages/INoticeManager.h"

// Messages are fetched on a thread of its own while the user works on: that thread has a connection of its
// own to the database, and nothing waits for the network.
//
// What lies behind the messages has files of its own: Appeals.cpp, Warnings.cpp, Inquiries.cpp, Verifications.cpp.
class TNoticeManager final : public TBusinessObject, public INoticeManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    Ref<INoticeQuery> NewNoticeQuery() override;
    Ref<INoticeInfo> NewNoticeInfo() override;
    Ref<INoticeInfos> NewNoticeInfos() override;
    ResultCode GetNotices(const QString &params) override;
    ResultCode LoadNotices(INoticeQuery *query, Ref<INoticeInfos> &infos) override;
    ResultCode SaveNotices(INoticeInfos *infos) override;
    int UpdateXHDState() override;
    ResultCode MarkedNoticeRead() override;
    ResultCode MarkCurrentNoticeRead() override;

    Ref<IDispute> NewDispute() override;
    ResultCode OpenDispute(const QString &params, Ref<IDispute> &dispute, qint64 xxid) override;
    ResultCode LoadDispute(const QString &params, Ref<IDispute> &dispute, qint64 xxid) override;
    ResultCode SaveDispute(Ref<IDispute> &dispute) override;
    ResultCode OpenDispute_fx(const QString &params, Ref<IDispute> &dispute, qint64 xxid,
                              IProgressView *progress) override;
    ResultCode SaveDispute_fx(Ref<IDispute> &dispute, IProgressView *progress) override;

    Ref<IRiskItem> NewRiskItem() override;
    Ref<IRiskItems> NewRiskItems() override;
    ResultCode OpenRisk(const QString &ydlxDm, Ref<IRiskItems> &items, IProgressView *progress) override;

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

    Ref<IXsxzItem> NewXsxzItem() override;
    ResultCode OpenXsxzxq(const QString &params, Ref<IXsxzItem> &item, qint64 xxid, IProgressView *progress) override;
    ResultCode SaveXsxzxq(Ref<IXsxzMxItem> &item, IProgressView *progress) override;
    ResultCode DownLoadZmcl(Ref<IXsxzMxItem> &item, IProgressView *progress) override;

    Ref<IQysdshcInfo> NewQysdshcInfo() override;
    Ref<IQysdsZgqkItem> NewQysdsZgqkItem() override;
    Ref<IZmclItem> NewZmclItem() override;
    ResultCode QueryQysdshcInfo(const QString &xxlx, const QString &params, qint64 xxid, Ref<IQysdshcInfo> &info,
                                IProgressView *progress) override;
    ResultCode SaveQysdshcInfo(IQysdshcInfo *info, IProgressView *progress) override;
    ResultCode SaveQysdshcXsxzInfo(IQysdshcInfo *info, IProgressView *progress) override;

private:
    // A result of the body's own, or the failure value with the reason in the error info. All of this belongs to the
    // main thread; GetNotices alone may work beside it, with nothing of the manager's.
    template <class Body>
    int Attempt(const char *operation, int failure, Body &&body)
    {
        return GuardedOrRefused(operation, GetErrorInfo(), failure, body);
    }
    // For what the user waits for: the reason of the tax authority is for the user too.
    template <class Body>
    int AskAttempt(const char *operation, Body &&body)
    {
        return Run(operation, GetErrorInfo(), [&] {
            body();
            return 0;
        });
    }
    static NoticeStore Store();
    void Opened(qint64 xxid); // -1 for what is shown beside a message
    bool TryToStore(const char *what, const std::function<void()> &work);

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
    qint64 m_currentNotice = 0; // whose details were opened last
};
