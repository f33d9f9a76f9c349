#pragma once

#include "IFiling.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"

struct IProgressView;

// Kinds of instalment filing, as in the dictionary.
enum TInstalmentKind { ikOptions = 1, ikAwards = 2, ikCapital = 3 };

// A filing by which persons pay their tax in instalments. Its fields are properties, named like the controls that
// show them.
struct IKRV_YHBA_FQBADeclareInfo : virtual IFiling {
    static constexpr char Guid[] = "{EB2C98F5-652B-45A1-AB7C-27B0C6197A64}";

    virtual int SBZT() const = 0; // 0 not sent, 2 sent
    virtual int CLZT() const = 0; // 0 none, 3 success, 4 failure, 5 in process
    virtual int Kind() const = 0; // TInstalmentKind
    virtual QString KindName() const = 0;
    // Whether it can be handed in, but for its rows; else what is wrong, and with which property.
    virtual bool Verify(QString &message, QString &property) const = 0;
};

struct IKRV_YHBA_FQBAGPQQDeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{CF9F80C0-8A2A-412F-8072-A33CF95F5F4F}";

    virtual QString FQJSLB() const = 0; // who pays in instalments: 1 an executive, 2 anybody else
    virtual void SetFQJSLB(const QString &value) = 0;
};

struct IKRV_YHBA_FQBAGQJLDeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{6E73B10E-5FB1-461A-A36E-5DBD8DD69BAD}";

    virtual int GQJGQDFF() const = 0; // how the price was found, 1 to 4
    virtual Money MGJG() const = 0; // price of a share
    virtual void SetGQJGQDFF(int value) = 0;
};

struct IKRV_YHBA_FQBAZZGBDeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{C83E9066-AEE7-45E2-B4F9-4270E008B389}";

    virtual Money WFPLRZZJE() const = 0; // turned into shares: undistributed profit,
    virtual Money YYGJZZJE() const = 0; // surplus reserve
    virtual Money ZBGJZZJE() const = 0; // and capital reserve
};

// Keeps and sends instalment filings. Results are 0 or -1 with the reason in the error info; sending and feedback leave
// a text for the user there in any case. Lists hold IKRV_YHBA_FQBADeclareInfo.
struct IKRV_YHBA_FQBADeclareInfoMgr : virtual IBusinessObject {
    static constexpr char Guid[] = "{B993F51B-AF45-4168-8C38-7A8869C43EE5}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IKRV_YHBA_FQBADeclareInfo> NewDeclareInfo(int kind) = 0;
    virtual Ref<IItems> NewDeclareInfos() = 0;
    // Those made in an income month, or all without one; none after a failure.
    virtual ResultCode QueryDeclareInfos(Ref<IItems> &filings, const QString &month, IProgressView *progress) = 0;
    virtual ResultCode SaveDeclareInfos(IItems *filings, const QString &parameters, IProgressView *progress) = 0;
    virtual ResultCode SendDeclare(IItems *filings, IProgressView *progress) = 0;
    virtual ResultCode GetFeedback(IItems *filings, IProgressView *progress) = 0;
};
