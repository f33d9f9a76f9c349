#pragma once

#include "Attempt.h"
#include "AuthorityClock.h"
#include "frame/InterfacedObject.h"
#include "frame/Patience.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/income/IKRV_DeclareInfo.h"
#include "interfaces/workbench/ICompanyViews.h"

#include <QHash>

#include <atomic>

class TDKDJCompanyManager final : public TInterfacedObject, public IDKDJCompanyManager {
public:
    TDKDJCompanyManager();

    // clang-format off
    IErrorInfo *ErrorInfo() override { return m_error.Get(); }
    ICompanySelectView *Selector() override { return m_selector; }
    void SetCompanySelectView(ICompanySelectView *view) override { m_selector = view; }
    void SetBureauCompanyPicker(IBureauCompanyPicker *view) override { m_bureauPicker = view; }
    void SetBranchSetView(IBranchSetView *view) override { m_branchSetView = view; }
    void SetRegisterCompanyView(IRegisterCompanyView *view) override { m_registerView = view; }
    void SetLoginViewer(ILoginViewer *view) override { m_loginViewer = view; }
    void SetDepartmentPicker(IDepartmentPicker *view) override { m_departmentPicker = view; }
    void SetOperatorCollectView(IOperatorCollectView *view) override { m_operatorView = view; }
    void SetWelcomeView(IWelcomeView *view) override { m_welcomeView = view; }
    void SetOnLogined(LoginHandler handler) override { m_onLogined = handler; }
    TLoginKind LoginKind() override;
    void SetLoginKind(TLoginKind kind) override
    {
        m_kind = kind;
        m_clock.Forget();
        m_patience = {};
    }
    void CompanyChanged(IKjywrInfo *, const QString &) override { } // UpdateColumns has told everyone already
    void HomePageShown() override { }
    // clang-format on
    IKjywrInfos *Companies() override;
    bool Login(IProgressView *progress) override;
    IKjywrInfo *Register(ICompanyRegistration *registration, IProgressView *progress) override;
    bool Enter(IKjywrInfo *company, const QString &parameters, IProgressView *progress) override;
    ResultCode Update(IKjywrInfo *company, const QString &parameters, IProgressView *progress) override;
    Ref<ICompanyRegistration> NewRegistration() override;
    ResultCode UpdateColumns(IKjywrInfo *company, const QString &columns) override;
    bool AskForDepartment() override;
    bool Init() override;
    ResultCode LoginByDeclarePassword(IKjywrInfo *company, TLoginKind &kind, const QString &credentials,
                                      IProgressView *progress) override;
    IKRV_DeclareInfos *DeclareInfos() override;
    void Remove(IKjywrInfo *company, bool deleteData, const QString &parameters) override;
    ResultCode QueryCrossRegion(const QString &request, QString &reply, IProgressView *progress) override;
    ResultCode QueryDownloadPermission(QString &state, IProgressView *progress) override;
    ResultCode UpdateRegionRules() override;
    QString CurrentDateTime() override;
    QString AuthorityDateTime() override
    {
        const QString now = CurrentDateTime();
        return m_clock.IsRight() ? now : QString();
    }
    ResultCode QueryTaxTypes(IKjywrInfo *company, Ref<IItems> &items, IProgressView *progress) override;
    ResultCode QueryCrossRegionMatters(IKjywrInfo *company, Ref<IItems> &items, IProgressView *progress) override;
    QString DescribeMonth(IKjywrInfo *company) override;
    QString DescribeData(IKjywrInfo *company) override;
    bool HasDeclared() override;
    bool ResumeLogin(IKjywrInfo *company) override;

private:
    static bool HasDeclaredAsDepartment(const IKjywrInfo *company);
    Ref<IKjywrInfo> FindAtAuthority(const QString &taxNumber, IProgressView *progress);
    Ref<IKjywrInfo> AddCompany(IKjywrInfo *found, const QJsonObject &handlingData);
    bool AsksForBranch(const QJsonObject &handlingData) const; // for the number of a department
    Ref<IKjywrInfo> Settle(IKjywrInfo *company, bool hasNumber, const QJsonObject &handlingData);
    bool RegisterFirst(Ref<IKjywrInfo> &company);
    Ref<IKjywrInfo> ChooseCompany(Ref<IKjywrInfo> company);
    bool IsAuthorised(IKjywrInfo *company);
    bool Authorise(IKjywrInfo *company);
    void MakeCurrent(IKjywrInfo *company);
    void UpdateRecords(IKjywrInfo *company); // the same company is held by the list, the hub and the callers

    Ref<IErrorInfo> m_error;
    Ref<IKjywrInfos> m_companies;
    Ref<IKRV_DeclareInfos> m_declareInfos;
    QHash<QString, QString> m_tokens; // of the logins by declaration password, by company
    AuthorityClock m_clock;
    Patience m_patience; // with the authority, which may not tell its time
    std::atomic<TLoginKind> m_kind = lkOffline; // threads ask too
    std::atomic<bool> m_registering = false;
    bool m_loggedIn = false;
    bool m_hasEntered = false; // a company, in this run
    LoginHandler m_onLogined = nullptr;

    ICompanySelectView *m_selector = nullptr;
    IBureauCompanyPicker *m_bureauPicker = nullptr;
    IBranchSetView *m_branchSetView = nullptr;
    IRegisterCompanyView *m_registerView = nullptr;
    ILoginViewer *m_loginViewer = nullptr;
    IDepartmentPicker *m_departmentPicker = nullptr;
    IOperatorCollectView *m_operatorView = nullptr;
    IWelcomeView *m_welcomeView = nullptr;
};
