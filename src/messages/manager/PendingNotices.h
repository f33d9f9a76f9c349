/*
 * Answers the INoticeManager calls for disputes, risks, XSXZ and QYSDSHC items with one fixed
 * refusal. The methods that would create an object return an empty Ref; the operations go through
 * Refuse, which puts the text into the shared error info and returns -1. The class leaves the
 * other methods of the interface to a derived class.
 */
#pragma once

#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "interfaces/messages/INoticeManager.h"

// clang-format off
struct IDispute : virtual IInterface { };
// Empty definitions make these types complete, so that a Ref to them can be returned and destroyed
// here. A source file that includes this header can't also include one that defines the same
// interfaces in full, as that would be a redefinition.
struct IQysdsZgqkItem : virtual IInterface { };
struct IQysdshcInfo : virtual IInterface { };
struct IRiskItem : virtual IInterface { };
struct IRiskItems : virtual IInterface { };
struct IXsxzItem : virtual IInterface { };
struct IXsxzMxItem : virtual IInterface { };
struct IZmclItem : virtual IInterface { };

// What the message centre still lacks: answers to appeals, warnings and inquiries.
// Each refuses with a text for the user; an operation leaves this list when it is built, and the file goes
// with the last one.
class TPendingNotices : public TBusinessObject, public INoticeManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    // An empty Ref, with no error set: the caller has to test it before use.
    Ref<IDispute> NewDispute() override { return {}; }
    ResultCode OpenDispute(const QString &, Ref<IDispute> &, qint64) override { return Refuse(); }
    ResultCode LoadDispute(const QString &, Ref<IDispute> &, qint64) override { return Refuse(); }
    ResultCode SaveDispute(Ref<IDispute> &) override { return Refuse(); }
    Ref<IRiskItem> NewRiskItem() override { return {}; }
    Ref<IRiskItems> NewRiskItems() override { return {}; }
    ResultCode OpenRisk(const QString &, Ref<IRiskItems> &, IProgressView *) override { return Refuse(); }
    ResultCode OpenDispute_fx(const QString &, Ref<IDispute> &, qint64, IProgressView *) override { return Refuse(); }
    ResultCode SaveDispute_fx(Ref<IDispute> &, IProgressView *) override { return Refuse(); }
    ResultCode OpenXsxzxq(const QString &, Ref<IXsxzItem> &, qint64, IProgressView *) override { return Refuse(); }
    ResultCode SaveXsxzxq(Ref<IXsxzMxItem> &, IProgressView *) override { return Refuse(); }
    Ref<IXsxzItem> NewXsxzItem() override { return {}; }
    ResultCode DownLoadZmcl(Ref<IXsxzMxItem> &, IProgressView *) override { return Refuse(); }
    Ref<IQysdshcInfo> NewQysdshcInfo() override { return {}; }
    Ref<IQysdsZgqkItem> NewQysdsZgqkItem() override { return {}; }
    Ref<IZmclItem> NewZmclItem() override { return {}; }
    ResultCode QueryQysdshcInfo(const QString &, const QString &, qint64, Ref<IQysdshcInfo> &, IProgressView *) override { return Refuse(); }
    ResultCode SaveQysdshcInfo(IQysdshcInfo *, IProgressView *) override { return Refuse(); }
    ResultCode SaveQysdshcXsxzInfo(IQysdshcInfo *, IProgressView *) override { return Refuse(); }

private:
    // Arguments are ignored, so a Ref passed in for the result keeps what it held. The caller
    // finds the text through GetErrorInfo.
    int Refuse()
    {
        m_error->SetError(ecMessage, QStringLiteral("当前版本暂不支持该功能，请前往办税服务厅处理。"));
        return -1;
    }

    // One object for the whole lifetime, so the pointer from GetErrorInfo stays good as long as
    // this object does.
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};
// clang-format on
