#pragma once

#include "interfaces/frame/IBusinessObject.h"

#include <QDateTime>
#include <QStringList>

struct IDeclareConfirmationItem;
struct IDeclareConfirmationItems;
struct IDispute;
struct IErrorInfo;
struct INoticeInfo;
struct INoticeInfos;
struct INoticeQuery;
struct IProgressView;
struct IQysdsZgqkItem;
struct IQysdshcInfo;
struct IRiskItem;
struct IRiskItems;
struct IXsxzItem;
struct IXsxzMxItem;
struct IZmclItem;

// The messages of the tax authority, and the invitations to persons who must agree to a declaration.
// Integer results are 0 for success and -1 for failure, with the reason in GetErrorInfo. An object that
// comes as a Ref & is made by the operation when it is empty. Month is "yyyyMM"; the progress view may be null.
struct INoticeManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{6D422DDC-B901-442D-B1CA-516E602E8043}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<INoticeQuery> NewNoticeQuery() = 0;
    virtual Ref<INoticeInfo> NewNoticeInfo() = 0;
    virtual Ref<INoticeInfos> NewNoticeInfos() = 0;
    virtual ResultCode GetNotices(const QString &params) = 0; // from the server
    virtual ResultCode LoadNotices(INoticeQuery *query, Ref<INoticeInfos> &infos) = 0;
    virtual ResultCode SaveNotices(INoticeInfos *infos) = 0;
    virtual int UpdateXHDState() = 0; // how many are unread
    virtual ResultCode MarkedNoticeRead() = 0;
    virtual Ref<IDispute> NewDispute() = 0;
    virtual ResultCode OpenDispute(const QString &params, Ref<IDispute> &dispute, qint64 xxid) = 0;
    virtual ResultCode LoadDispute(const QString &params, Ref<IDispute> &dispute, qint64 xxid) = 0;
    virtual ResultCode SaveDispute(Ref<IDispute> &dispute) = 0;
    virtual ResultCode MarkCurrentNoticeRead() = 0;
    virtual Ref<IRiskItem> NewRiskItem() = 0;
    virtual Ref<IRiskItems> NewRiskItems() = 0;
    virtual ResultCode OpenRisk(const QString &ydlxDm, Ref<IRiskItems> &items, IProgressView *progress) = 0;
    virtual Ref<IDeclareConfirmationItem> NewDeclareConfirmationItem() = 0;
    virtual Ref<IDeclareConfirmationItems> NewDeclareConfirmationItems() = 0;
    virtual ResultCode GetObjectionAppealData(IDeclareConfirmationItems *items, IProgressView *progress,
                                              bool byPeriod) = 0;
    virtual ResultCode SendConfirmationInvitation(IDeclareConfirmationItems *items, IProgressView *progress) = 0;
    virtual ResultCode OpenDispute_fx(const QString &params, Ref<IDispute> &dispute, qint64 xxid,
                                      IProgressView *progress) = 0;
    virtual ResultCode SaveDispute_fx(Ref<IDispute> &dispute, IProgressView *progress) = 0;
    virtual ResultCode OpenXsxzxq(const QString &params, Ref<IXsxzItem> &item, qint64 xxid,
                                  IProgressView *progress) = 0;
    virtual ResultCode SaveXsxzxq(Ref<IXsxzMxItem> &item, IProgressView *progress) = 0;
    virtual Ref<IXsxzItem> NewXsxzItem() = 0;
    virtual ResultCode DownLoadZmcl(Ref<IXsxzMxItem> &item, IProgressView *progress) = 0;
    // The state of each of these persons (NSRID texts) who has to agree to the declaration.
    virtual ResultCode QueryZyssQrzt4Declare(const QString &month, const QStringList &persons,
                                             Ref<IDeclareConfirmationItems> &items, const QDateTime &declared,
                                             IProgressView *progress) = 0;
    // The outcome is in GetErrorInfo: a text, or with code 2 the report of those that failed.
    virtual ResultCode SendConfirmationInvitationEx(const QString &businessCode, const QString &month,
                                                    IDeclareConfirmationItems *items, const QDateTime &declared,
                                                    IProgressView *progress) = 0;
    virtual Ref<IQysdshcInfo> NewQysdshcInfo() = 0;
    virtual Ref<IQysdsZgqkItem> NewQysdsZgqkItem() = 0;
    virtual Ref<IZmclItem> NewZmclItem() = 0;
    virtual ResultCode QueryQysdshcInfo(const QString &xxlx, const QString &params, qint64 xxid,
                                        Ref<IQysdshcInfo> &info, IProgressView *progress) = 0;
    virtual ResultCode SaveQysdshcInfo(IQysdshcInfo *info, IProgressView *progress) = 0;
    virtual ResultCode SaveQysdshcXsxzInfo(IQysdshcInfo *info, IProgressView *progress) = 0;
};
