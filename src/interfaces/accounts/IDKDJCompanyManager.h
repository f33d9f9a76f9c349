#pragma once

#include "interfaces/frame/Interface.h"

struct IBranchSetView;
struct IBureauCompanyPicker;
struct ICompanySelectView;
struct IDepartmentPicker;
struct IErrorInfo;
struct IItems;
struct IKRV_DeclareInfos;
struct IKjywrInfo;
struct IKjywrInfos;
struct ILoginViewer;
struct IOperatorCollectView;
struct IProgressView;
struct IRegisterCompanyView;
struct IWelcomeView;

// How the current user came in. Every kind but the first is an online login.
enum TLoginKind { lkOffline, lkAccount, lkQRCode, lkDeclarePassword };

inline bool IsAccountLogin(TLoginKind kind)
{
    return kind == lkAccount || kind == lkQRCode;
}

// What a company is registered with.
struct ICompanyRegistration : virtual IInterface {
    virtual void SetTaxNumber(const QString &value) = 0;
    virtual void SetName(const QString &value) = 0;
    virtual void SetNetworkMode(bool value) = 0; // false: by media
    virtual void SetFlag(int value) = 0; // always 0
};

// The companies of this installation: registration, login and the way from one to the other.
// It drives the windows that the workbench hands in and keeps them. Results are 0 for success.
struct IDKDJCompanyManager : virtual IInterface {
    static constexpr char Guid[] = "{D68E0B5B-4805-4120-9E24-DFAF1E6903EA}";
    using LoginHandler = int (*)(int reserved);

    virtual IErrorInfo *ErrorInfo() = 0;
    virtual ICompanySelectView *Selector() = 0; // the company list, null before it was handed in
    virtual IKjywrInfos *Companies() = 0;
    virtual void SetCompanySelectView(ICompanySelectView *view) = 0;
    virtual void SetBureauCompanyPicker(IBureauCompanyPicker *view) = 0;
    virtual void SetBranchSetView(IBranchSetView *view) = 0;
    virtual void SetRegisterCompanyView(IRegisterCompanyView *view) = 0;
    virtual void SetLoginViewer(ILoginViewer *view) = 0;
    virtual void SetDepartmentPicker(IDepartmentPicker *view) = 0;
    virtual void SetOperatorCollectView(IOperatorCollectView *view) = 0;
    virtual void SetOnLogined(LoginHandler handler) = 0; // called after every login and company switch
    virtual bool Login(IProgressView *progress) = 0;
    virtual IKjywrInfo *Register(ICompanyRegistration *registration, IProgressView *progress) = 0; // null on failure
    // Makes the company current. IgnoreLogin=1 among the parameters skips the login.
    virtual bool Enter(IKjywrInfo *company, const QString &parameters, IProgressView *progress) = 0;
    // Stores the company; with GXSJ 0 its handling data is fetched anew, or read from the zip of MediaFile=path.
    virtual ResultCode Update(IKjywrInfo *company, const QString &parameters, IProgressView *progress) = 0;
    virtual void CompanyChanged(IKjywrInfo *company, const QString &parameters) = 0;
    virtual Ref<ICompanyRegistration> NewRegistration() = 0;
    // Name=value pairs of KJYWRMC, CINDEX, FBMSBBABZ, BMBH, BMMC and FBMSBSFQY, or a remark alone: "BZ=any text".
    virtual ResultCode UpdateColumns(IKjywrInfo *company, const QString &columns) = 0;
    // The number of the current company's department, when it declares by department and has none. False without one.
    virtual bool AskForDepartment() = 0;
    virtual bool Init() = 0;
    virtual void SetWelcomeView(IWelcomeView *view) = 0;
    // The credentials are a JSON text of sbmm, capText and captchaId. 3: refused, and the password may be changed.
    virtual ResultCode LoginByDeclarePassword(IKjywrInfo *company, TLoginKind &kind, const QString &credentials,
                                              IProgressView *progress) = 0;
    virtual TLoginKind LoginKind() = 0;
    virtual void SetLoginKind(TLoginKind kind) = 0;
    virtual void HomePageShown() = 0;
    virtual IKRV_DeclareInfos *DeclareInfos() = 0; // one current record of comprehensive income per company
    // Marks the company invalid, or deletes every row of it for good.
    virtual void Remove(IKjywrInfo *company, bool deleteData, const QString &parameters) = 0;
    virtual ResultCode QueryCrossRegion(const QString &request, QString &reply,
                                        IProgressView *progress) = 0; // JSON texts
    // "01" downloads were never opened, "03" they have expired, any other state allows them.
    virtual ResultCode QueryDownloadPermission(QString &state, IProgressView *progress) = 0;
    virtual ResultCode UpdateRegionRules() = 0;
    virtual QString CurrentDateTime() = 0; // yyyy-MM-dd hh:mm:ss
    virtual QString AuthorityDateTime() = 0; // the same, but empty while only this computer's is known
    virtual ResultCode QueryTaxTypes(IKjywrInfo *company, Ref<IItems> &items,
                                     IProgressView *progress) = 0; // of ISFZRDItem
    virtual ResultCode QueryCrossRegionMatters(IKjywrInfo *company, Ref<IItems> &items,
                                               IProgressView *progress) = 0; // of IKQYSSSXItem
    // How far the income month's declarations of a company are, a line for each kind of income.
    virtual QString DescribeMonth(IKjywrInfo *company) = 0;
    virtual QString DescribeData(IKjywrInfo *company) = 0; // what this computer keeps of it
    virtual bool HasDeclared() = 0; // anything, for any company
    // Takes up a login by declaration password that the company had earlier in this run.
    virtual bool ResumeLogin(IKjywrInfo *company) = 0;
};
