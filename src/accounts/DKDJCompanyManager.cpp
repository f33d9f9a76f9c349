/*
 * Registers, updates, removes and enters companies, and leads the user through login. Records live
 * in three places: the database, the list m_companies and the global current record, which is a
 * copy of its own. Changes therefore go to the database first and are then handed on by
 * UpdateRecords. Login picks a company, makes sure of its authorisation and ends in MakeCurrent,
 * as Enter does. Windows are reached through optional view interfaces, most of which may be unset.
 */
#include "DKDJCompanyManager.h"

#include "CompanyData.h"
#include "IdentityManager.h"
#include "frame/Ask.h"
#include "frame/Dates.h"
#include "frame/ErrorInfo.h"
#include "frame/Transaction.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QScopeGuard>

namespace {

// Collects the input for Register, which casts back to this type to read the fields; a
// registration made elsewhere is refused there.
class TCompanyRegistration final : public TInterfacedObject, public ICompanyRegistration {
public:
    // Brings the number into one form before it is checked and sent: " 91abc " becomes "91ABC".
    void SetTaxNumber(const QString &value) override { taxNumber = value.trimmed().toUpper(); }
    void SetName(const QString &) override { } // the authority knows it
    void SetNetworkMode(bool value) override { network = value; }
    void SetFlag(int) override { }

    QString taxNumber;
    bool network = true;
};

// Raises for the first rule that is broken, from the plainest on, so that the user reads the
// message that fits. Lengths 15 and 20 are still allowed.
void CheckTaxNumber(const QString &taxNumber)
{
    static const QRegularExpression characters(QStringLiteral("^[0-9A-Za-z]+$"));
    if (taxNumber.isEmpty())
        throw Error(QStringLiteral("请输入纳税人识别号。"));
    if (!characters.match(taxNumber).hasMatch())
        throw Error(QStringLiteral("您输入的纳税人识别号格式不正确，只允许输入数字或字母。"));
    if (taxNumber.size() < 15 || taxNumber.size() > 20)
        throw Error(QStringLiteral("您输入的纳税人识别号长度不正确，应为15至20位。"));
}

// Both are needed: the filing with the authority and the user's choice to declare by department.
bool IsDepartment(const IKjywrInfo *company)
{
    return company->FBMSBBABZ() == 1 && company->FBMSBSFQY();
}

// Behind all others, in whatever order the user has put them.
int NextPlace(const IKjywrInfos *companies)
{
    // One more than the highest place in use: places 0, 5 and 2 give 6, where the count would give
    // 3. An empty list gives 0.
    int place = 0;
    for (int index = 0; index < companies->Count(); ++index)
        place = std::max(place, companies->Item(index)->CINDEX() + 1);
    return place;
}

// Departments of one company share a DJXH; this finds the one that stands first in the list.
IKjywrInfo *FindByDJXH(const IKjywrInfos *companies, const QString &djxh)
{
    for (int index = 0; index < companies->Count(); ++index) {
        if (companies->Item(index)->DJXH() == djxh)
            return companies->Item(index);
    }
    return nullptr;
}

} // namespace

TDKDJCompanyManager::TDKDJCompanyManager() : m_error(CreateErrorInfo()) { }

bool TDKDJCompanyManager::Init()
{
    return Attempt("TDKDJCompanyManager.Init", m_error.Get(), false, [&] {
        // A failed load raises before the assignment, so the list from before stays.
        m_companies = CompanyData::Load();
        return true;
    });
}

// A first registration comes before any login, yet it has to ask the tax authority.
TLoginKind TDKDJCompanyManager::LoginKind()
{
    // Replaces the offline kind just while Register runs; m_kind itself doesn't change.
    return m_kind == lkOffline && m_registering ? lkDeclarePassword : m_kind.load();
}

IKjywrInfos *TDKDJCompanyManager::Companies()
{
    // After a failed load the caller gets an empty list instead of null. That list is kept, so the
    // next call doesn't load again; Init or Login does.
    if (!m_companies && !Init())
        m_companies = GetGlobalVars()->NewKjywrInfos();
    return m_companies.Get();
}

// Registration

Ref<ICompanyRegistration> TDKDJCompanyManager::NewRegistration()
{
    return MakeRef<TCompanyRegistration>();
}

// Looks the company up at the authority, fetches its handling data and stores it. Where
// departments are in play, it then settles which one the new record stands for. The list holds the
// records returned, so the raw pointer outlives the local references. Null without an error text
// means that the user chose none.
IKjywrInfo *TDKDJCompanyManager::Register(ICompanyRegistration *registration, IProgressView *progress)
{
    return Attempt("TDKDJCompanyManager.Register", m_error.Get(), static_cast<IKjywrInfo *>(nullptr),
                   [&]() -> IKjywrInfo * {
                       const auto *wanted = As<TCompanyRegistration>(registration);
                       if (!wanted)
                           throw Error(QStringLiteral("注册信息异常，请重新录入。"));
                       if (!wanted->network)
                           throw Error(QStringLiteral("请使用网络申报模式注册。"));
                       CheckTaxNumber(wanted->taxNumber);
                       // Before the first login the kind is offline as well; that is allowed,
                       // because LoginKind then gives another one.
                       if (m_loggedIn && m_kind == lkOffline)
                           throw Error(QStringLiteral("当前为离线登录模式，请先切换到在线登录模式后再注册单位。"));

                       m_registering = true;
                       // Resets the flag on every way out, exceptions included; otherwise
                       // LoginKind would go on hiding the offline kind.
                       const auto registered = qScopeGuard([this] { m_registering = false; });
                       const Ref<IKjywrInfo> found = FindAtAuthority(wanted->taxNumber, progress);
                       if (!found)
                           return nullptr; // the user chose none
                       // Fetched once and used for both calls of AddCompany. The inner block ends
                       // the progress display before a window can open.
                       QJsonObject data;
                       {
                           const Progress shown(progress, QStringLiteral("正在获取办税信息，请稍候..."));
                           data = CompanyData::FetchHandlingData(found->DJXH());
                       }
                       // AddCompany doesn't say whether it found or added the company; the list
                       // does: an unchanged count means that it was there.
                       const int before = Companies()->Count();
                       Ref<IKjywrInfo> company = AddCompany(found.Get(), data);
                       if (!AsksForBranch(data))
                           return company.Get();
                       const Ref<IKjywrInfo> known = m_companies->Count() == before ? company : nullptr;
                       // If the user gives the company that is already there no department, it
                       // stays the only one and is the result. Once it is a department, the second
                       // AddCompany no longer takes it for the same company and adds a new record.
                       if (known) { // it has to be told from the department that is added
                           if (!m_branchSetView->BranchSet(known.Get(), false) || !IsDepartment(known.Get()))
                               return known.Get();
                           company = AddCompany(found.Get(), data);
                       }
                       const bool isSet = m_branchSetView->BranchSet(company.Get(), true);
                       company = Settle(company.Get(), isSet, data);
                       // When the further department was dropped, the company that was there
                       // before is returned, if this call had found one.
                       return company ? company.Get() : known.Get();
                   });
}

// One tax number can stand for several registrations; then the user says which is meant.
Ref<IKjywrInfo> TDKDJCompanyManager::FindAtAuthority(const QString &taxNumber, IProgressView *progress)
{
    // No candidate is an error, a single one is taken without asking, several go to the picker,
    // whose null means that the user chose none.
    const Ref<IKjywrInfos> candidates = GetGlobalVars()->NewKjywrInfos();
    {
        const Progress shown(progress, QStringLiteral("正在查询单位登记信息，请稍候..."));
        const QJsonArray companies = ListIn(Ask("NL001", {{"nsrsbh", taxNumber}}), "companies");
        for (const QJsonValue &values : companies) {
            const Ref<IKjywrInfo> company = GetGlobalVars()->NewKjywrInfo();
            CompanyData::Fill(company.Get(), values.toObject());
            candidates->AddItem(company.Get());
        }
    }
    if (candidates->Count() == 0)
        throw Error(QStringLiteral("未查询到该纳税人识别号的登记信息，请核实后重新输入。"));
    if (candidates->Count() == 1)
        return candidates->First();
    if (!m_bureauPicker)
        throw Error(QStringLiteral("该税号对应多家单位，无法确定需要注册的单位。"));
    return m_bureauPicker->Pick(candidates.Get());
}

// A company without departments is refreshed in place. Otherwise a record is added, either a
// removed one brought back or a copy of what the authority told.
Ref<IKjywrInfo> TDKDJCompanyManager::AddCompany(IKjywrInfo *found, const QJsonObject &handlingData)
{
    const Ref<IKjywrInfo> known = FindByDJXH(Companies(), found->DJXH());
    if (known && !IsDepartment(known.Get())) { // registered once more: nothing but news
        CompanyData::Store(known.Get(), handlingData);
        UpdateRecords(known.Get());
        return known;
    }
    IDBMechanism *database = GlobalDKDJMechanism();
    // Spans Revive and Store, so that a removed company doesn't become visible again without its
    // new data.
    Transaction transaction(database);
    // Where departments are asked about, a removed record can't be picked yet: its number isn't
    // known. Settle does that later.
    Ref<IKjywrInfo> company = known || AsksForBranch(handlingData) ? nullptr : CompanyData::Revive(found->DJXH());
    if (!company) {
        company = CompanyData::Copy(found);
        company->SetYXBZ(true);
        company->SetSBMS(1); // declares over the network
        company->SetCINDEX(NextPlace(m_companies.Get()));
    }
    CompanyData::Store(company.Get(), handlingData);
    if (!transaction.Commit())
        throw Error(database->LastError());
    // Comes after the commit, so that the list doesn't show a company that the database hasn't
    // got.
    m_companies->AddItem(company.Get());
    return company;
}

bool TDKDJCompanyManager::AsksForBranch(const QJsonObject &handlingData) const
{
    // Without a view to ask with, departments play no part. The detour through a variant accepts
    // both 1 and "1"; a missing value counts as 0.
    return m_branchSetView && handlingData["company"]["FBMSBBABZ"].toVariant().toInt() == 1;
}

// The number of a new record tells which department it stands for; one that was removed comes back in its place. Null
// when a further department got no number: then there is nothing to tell it by.
Ref<IKjywrInfo> TDKDJCompanyManager::Settle(IKjywrInfo *company, bool hasNumber, const QJsonObject &handlingData)
{
    // A record may stay if it got a number or is the first in the list with its DJXH. If it stays
    // and no removed one matches, nothing changes. If a removed one matches, that takes over and
    // the new record is deleted. If it may not stay, it is deleted and the result is null.
    const bool stays = hasNumber || FindByDJXH(m_companies.Get(), company->DJXH()) == company;
    IDBMechanism *database = GlobalDKDJMechanism();
    Transaction transaction(database);
    const Ref<IKjywrInfo> removed = stays ? CompanyData::Revive(company->DJXH(), company->BMBH()) : nullptr;
    if (stays && !removed)
        return company;
    if (removed) {
        // Store doesn't take these three from the authority's data, so they have to be carried
        // over by hand before it saves the record.
        if (IsDepartment(company)) {
            removed->SetBMBH(company->BMBH());
            removed->SetBMMC(company->BMMC());
            removed->SetFBMSBSFQY(true);
        }
        CompanyData::Store(removed.Get(), handlingData);
    }
    CompanyData::DeleteAllRows(company->KJYWRID());
    if (!transaction.Commit())
        throw Error(database->LastError());
    // The list follows after the commit; if that fails, it still matches the database.
    m_companies->Remove(company);
    if (removed)
        m_companies->AddItem(removed.Get());
    return removed;
}

ResultCode TDKDJCompanyManager::Update(IKjywrInfo *company, const QString &parameters, IProgressView *progress)
{
    return Attempt("TDKDJCompanyManager.Update", m_error.Get(), -1, [&] {
        const bool isCurrent = company->KJYWRID() == GetGlobalVars()->GetKjywrInfo()->KJYWRID();
        // A company with an update time is just saved with the values it has. Without one, its
        // handling data is obtained anew, and Store then sets the time.
        if (HasDate(company->GXSJ().date())) {
            if (!GetCompanyStore()->Save(company))
                throw Error(GetCompanyStore()->ErrorInfo()->GetMessage());
            UpdateRecords(company);
            return 0;
        }
        Progress shown(progress, QStringLiteral("正在更新办税信息，请稍候..."));
        static const QString media = QStringLiteral("MediaFile=");
        // All that follows the prefix is the path, whatever characters it contains. Without the
        // prefix the path is empty and the data comes from the authority.
        const QString file = parameters.startsWith(media) ? parameters.mid(media.size()) : QString();
        CompanyData::Store(company,
                           file.isEmpty() ? CompanyData::FetchHandlingData(company->DJXH())
                                          : CompanyData::ReadHandlingData(file));
        shown.MoveTo(70);
        // Has to come before Enter, which is given the global record: that one must hold the new
        // values by then.
        UpdateRecords(company);
        if (isCurrent && !GetCompanyStore()->Enter(GetGlobalVars()->GetKjywrInfo()))
            throw Error(GetCompanyStore()->ErrorInfo()->GetMessage());
        return 0;
    });
}

// The same company can exist as the caller's record, as the one in the list and as the global
// copy. Whichever of the last two isn't the caller's own object is brought up to date.
void TDKDJCompanyManager::UpdateRecords(IKjywrInfo *company)
{
    IKjywrInfo *current = GetGlobalVars()->GetKjywrInfo();
    for (IKjywrInfo *record : {Companies()->FindByKey(company->KJYWRID()), current}) {
        if (record && record != company && record->KJYWRID() == company->KJYWRID())
            record->AssignFrom(company);
    }
}

ResultCode TDKDJCompanyManager::UpdateColumns(IKjywrInfo *company, const QString &columns)
{
    return Attempt("TDKDJCompanyManager.UpdateColumns", m_error.Get(), -1, [&] {
        // Checks and saving work on a copy; the caller's record changes after everything has
        // succeeded.
        const Ref<IKjywrInfo> record = CompanyData::Copy(company);
        if (columns.startsWith(QLatin1String("BZ="))) { // a remark stands alone and may hold any character
            record->SetBZ(columns.mid(3));
        } else {
            // Other columns in the text are ignored. An empty value counts as not given, so the
            // column keeps what it has.
            for (const char *name : {"KJYWRMC", "CINDEX", "FBMSBBABZ", "BMBH", "BMMC", "FBMSBSFQY"}) {
                const QString column = QString::fromLatin1(name);
                if (const QString value = GetBaseFuncs()->GetValue(columns, column); !value.isEmpty())
                    record->SetPropValueByName(column, value);
            }
        }
        // The tax authority has the declarations under the number: without it nobody could amend them.
        if (!company->BMBH().isEmpty() && record->BMBH() != company->BMBH() && HasDeclaredAsDepartment(company))
            throw Error(QStringLiteral("该部门已进行过申报，部门编号不能修改。"));
        // A number must be unique among the departments of one company, told by KJYWRBM without
        // regard to case. The record itself is skipped by its key, and records that aren't
        // departments don't take part.
        for (int index = 0; IsDepartment(record.Get()) && index < Companies()->Count(); ++index) {
            const IKjywrInfo *other = Companies()->Item(index);
            if (other->KJYWRID() != record->KJYWRID() && IsDepartment(other) && other->BMBH() == record->BMBH()
                && other->KJYWRBM().compare(record->KJYWRBM(), Qt::CaseInsensitive) == 0)
                throw Error(QStringLiteral("当前部门编号已被本企业使用，请输入其他部门编号。"));
        }
        if (!GetCompanyStore()->Save(record.Get()))
            throw Error(GetCompanyStore()->ErrorInfo()->GetMessage());
        company->AssignFrom(record.Get());
        UpdateRecords(company);
        return 0;
    });
}

// True when work can go on: no filing for departments, a number that is already there, or one
// entered now. The window opens just in the last case; without a view the answer is then false.
bool TDKDJCompanyManager::AskForDepartment()
{
    const IKjywrInfo &company = *GlobalKjywrInfo();
    return company.FBMSBBABZ() != 1 || !company.BMBH().isEmpty() || (m_branchSetView && m_branchSetView->SetNumber());
}

void TDKDJCompanyManager::Remove(IKjywrInfo *company, bool deleteData, const QString &)
{
    Attempt("TDKDJCompanyManager.Remove", m_error.Get(), false, [&] {
        const Ref<IKjywrInfo> removed = company; // the list may hold the last reference
        if (deleteData) {
            // The rows go before the reports: DeleteReports looks in the database for others with
            // the same DJXH and must not find this company.
            CompanyData::DeleteAllRows(removed->KJYWRID());
            CompanyData::DeleteReports(removed->DJXH(), removed->BMBH());
        } else {
            CompanyData::Hide(removed->KJYWRID());
        }
        // Searched by key, since the caller's record may be a copy and not the object in the list.
        // A failure above skips this, and the company stays visible.
        if (const int index = Companies()->IndexOfKey(removed->KJYWRID()); index >= 0)
            m_companies->DeleteItem(index);
        return true;
    });
}

// Login

bool TDKDJCompanyManager::Login(IProgressView *)
{
    // True once a company has been entered, false when the user gave up. Errors raised on the way
    // end the login with their text in the error info.
    return Attempt("TDKDJCompanyManager.Login", m_error.Get(), false, [&] {
        // The windows have shown what went wrong on the way.
        const auto end = [this](bool entered) {
            m_error->Clear();
            return entered;
        };
        m_companies = CompanyData::Load();
        Ref<IKjywrInfo> company;
        if (m_companies->Count() == 0 && !RegisterFirst(company))
            return end(false);
        if (!m_loginViewer)
            throw Error(QStringLiteral("系统异常，请联系主管税务机关。"));
        // Nothing from an earlier login may count in this one: neither the state nor the tokens of
        // single companies.
        m_loggedIn = false;
        m_tokens.clear();
        // 0 means that the login succeeded; any other result ends the loop. The window may put the
        // company that the user named there into the reference. Without a chosen and authorised
        // company, the loop logs out and shows the window again.
        while (m_loginViewer->ShowLogin(company, {}) == 0) {
            m_loggedIn = true;
            const Ref<IKjywrInfo> chosen = ChooseCompany(company);
            if (chosen && Authorise(chosen.Get())) {
                MakeCurrent(chosen.Get());
                if (m_operatorView)
                    m_operatorView->Collect();
                return end(true);
            }
            m_loggedIn = false; // back to the login window
            GetIdentityManager()->Logout();
            company = nullptr;
        }
        return end(false);
    });
}

bool TDKDJCompanyManager::RegisterFirst(Ref<IKjywrInfo> &company)
{
    if (!m_registerView)
        throw Error(QStringLiteral("系统异常，请联系主管税务机关。"));
    if (m_welcomeView)
        m_welcomeView->ShowModal();
    // The window's answer alone isn't enough: a company has to be in the list too, since the login
    // that follows needs one.
    if (m_registerView->ShowRegiste(company) == IRegisterCompanyView::Registered && m_companies->Count() > 0)
        return true;
    for (int index = 0; index < m_companies->Count(); ++index) // left half way: the next start begins anew
        CompanyData::Hide(m_companies->Item(index)->KJYWRID());
    return false;
}

// The login window knows a company only when the user has named one there.
Ref<IKjywrInfo> TDKDJCompanyManager::ChooseCompany(Ref<IKjywrInfo> company)
{
    // A sole company needs no question. With several, the selector asks, and without a selector
    // the first is taken.
    if (!company && m_companies->Count() == 1)
        return m_companies->First();
    if (!company) {
        if (!m_selector)
            return m_companies->First();
        GetGlobalVars()->SetKjywrInfo(nullptr); // else the list takes the last run's company for the current one
        return m_selector->Select(m_kind, nullptr, {});
    }
    // Reached when a company is named. The user is asked if at least two departments share its
    // DJXH; otherwise the named one stands. A null from the picker sends Login back to its window.
    const Ref<IKjywrInfos> departments = GetGlobalVars()->NewKjywrInfos();
    for (int index = 0; index < m_companies->Count(); ++index) {
        IKjywrInfo *other = m_companies->Item(index);
        if (IsDepartment(other) && other->DJXH() == company->DJXH())
            departments->AddItem(other);
    }
    if (departments->Count() < 2 || !m_departmentPicker)
        return company;
    return m_departmentPicker->Select(departments.Get());
}

// Three ways lead to yes: offline the login itself is enough, an account login covers the
// companies listed for it, and otherwise the company's own token must be the one in use.
bool TDKDJCompanyManager::IsAuthorised(IKjywrInfo *company)
{
    if (m_kind == lkOffline)
        return m_loggedIn;
    if (IsAccountLogin(m_kind) && GetIdentityManager()->Companies()->IndexOf(company->DJXH()) >= 0)
        return true;
    // One token is in use at a time. After company A logs in with t1 and B with t2, t2 is current
    // and A no longer counts as authorised until ResumeLogin puts t1 back.
    const QString token = GetSBMMManager()->Token();
    return !token.isEmpty() && m_tokens.value(company->DJXH()) == token;
}

// False when this company hasn't logged in by password since the last login began; the token in
// use then stays as it is.
bool TDKDJCompanyManager::ResumeLogin(IKjywrInfo *company)
{
    const QString token = m_tokens.value(company->DJXH());
    if (!token.isEmpty())
        GetSBMMManager()->SetToken(token);
    return !token.isEmpty();
}

bool TDKDJCompanyManager::Authorise(IKjywrInfo *company)
{
    // The selector opens only if authorisation is still lacking.
    return IsAuthorised(company) || (m_selector && m_selector->Select(m_kind, company, {}));
}

bool TDKDJCompanyManager::Enter(IKjywrInfo *company, const QString &parameters, IProgressView *progress)
{
    return Attempt("TDKDJCompanyManager.Enter", m_error.Get(), false, [&] {
        if (!company)
            throw Error(QStringLiteral("参数异常，单位信息未指定。"));
        Ref<IKjywrInfo> entered = company;
        // IgnoreLogin=1 skips both the login window and the authorisation.
        if (GetBaseFuncs()->GetValue(parameters, QStringLiteral("IgnoreLogin")) != u"1") {
            if (!m_loggedIn && m_loginViewer) {
                // The window may exchange the company in the reference, so everything after this
                // works with entered and not with the argument. Closing it is no error: the result
                // is false without a text.
                if (m_loginViewer->ShowLogin(entered, {}) != 0 || !entered)
                    return false;
                m_loggedIn = true;
            }
            if (!Authorise(entered.Get()))
                throw Error(QStringLiteral("您还未取得单位【%1】的办税授权。").arg(entered->KJYWRMC()));
        }
        const Progress shown(progress, QStringLiteral("正在切换单位，请稍候..."));
        MakeCurrent(entered.Get());
        return true;
    });
}

// The hub gets a record of its own, since forms clear and refill it. When the dictionaries of the new company
// can't be had, the one before stays.
void TDKDJCompanyManager::MakeCurrent(IKjywrInfo *company)
{
    // The reference keeps the former record alive after the store has put another in its place.
    const Ref<IKjywrInfo> before = GetGlobalVars()->GetKjywrInfo();
    ICompanyStore *store = GetCompanyStore();
    if (!store->Enter(CompanyData::Copy(company).Get())) {
        // Read before the way back, since entering the former company uses the same error info.
        const QString reason = store->ErrorInfo()->GetMessage();
        // A key of 0 or less means that no company was entered before, so there are no
        // dictionaries to restore and the record alone is put back.
        if (before->KJYWRID() > 0)
            store->Enter(before.Get());
        else
            GetGlobalVars()->SetKjywrInfo(before.Get());
        throw Error(reason);
    }
    // A month that was chosen in one company says nothing about the next.
    if (std::exchange(m_hasEntered, true) && before->KJYWRID() != company->KJYWRID()
        && !GlobalSystemBusinessInfo()->SwitchSDYF({}, nullptr))
        LogMessage(GlobalSystemBusinessInfo()->GetErrorInfo()->GetMessage());
    // Told after the company and its month have been settled, so a listener finds the new state.
    if (m_onLogined)
        m_onLogined(0);
}

ResultCode TDKDJCompanyManager::LoginByDeclarePassword(IKjywrInfo *company, TLoginKind &, const QString &credentials,
                                                       IProgressView *progress)
{
    // A third result next to 0 and -1: the login failed, but the caller may offer to change the
    // password.
    static constexpr int mayChangePassword = 3;
    return Attempt("TDKDJCompanyManager.LoginByDeclarePassword", m_error.Get(), -1, [&] {
        const Progress shown(progress, QStringLiteral("正在登录，请稍候..."));
        QJsonObject request = QJsonDocument::fromJson(credentials.toUtf8()).object();
        // Set after parsing, so the company given here replaces a DJXH that the credentials might
        // contain.
        request["DJXH"] = company->DJXH();
        try {
            const QString token = TokenIn(Ask("NL003", request, QStringLiteral("IgnoreToken=true;")).toObject());
            // Kept for each company, so that ResumeLogin can return to it later without asking for
            // the password again.
            m_tokens.insert(company->DJXH(), token);
            GetSBMMManager()->SetToken(token);
            return 0;
        } catch (const AskError &error) {
            // Caught here and not left to Attempt, which would turn each failure into -1 and lose
            // the code that decides between the two results.
            m_error->SetError(ecMessage, error.Message());
            return error.code == u"11002" ? mayChangePassword : -1;
        }
    });
}
