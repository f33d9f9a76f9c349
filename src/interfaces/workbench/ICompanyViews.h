#pragma once

#include "interfaces/accounts/IDKDJCompanyManager.h"
#include "interfaces/globals/IKjywrInfos.h"

// The windows that the company manager drives. It keeps plain pointers: a window belongs to the module that
// made it and takes itself back with a null when it goes earlier than the manager.

// The wizard of a first registration.
struct IRegisterCompanyView : virtual IInterface {
    enum Outcome { Failed = -1, Registered = 0, Cancelled = 3 };
    virtual int ShowRegiste(Ref<IKjywrInfo> &company) = 0;
};

// The company list. Null when nothing was chosen.
struct ICompanySelectView : virtual IInterface {
    virtual Ref<IKjywrInfo> Select() = 0;
    // With a company: that company when the login may act for it. Without one the list is shown.
    virtual Ref<IKjywrInfo> Select(TLoginKind kind, IKjywrInfo *company, const QString &parameters) = 0;
};

// The choice among several registrations of one tax number.
struct IBureauCompanyPicker : virtual IInterface {
    virtual Ref<IKjywrInfo> Pick(IKjywrInfos *candidates) = 0;
};

// The settings of a company that declares by department.
struct IBranchSetView : virtual IInterface {
    virtual bool BranchSet(IKjywrInfo *company, bool isNew) = 0; // or here already, without a number
    virtual bool SetNumber() = 0; // of the current one alone
};

// The choice among the departments of one company.
struct IDepartmentPicker : virtual IInterface {
    virtual Ref<IKjywrInfo> Select(IKjywrInfos *departments) = 0;
};

struct ILoginViewer : virtual IInterface {
    virtual bool ShowLongin(const QString &parameters) = 0; // true when logged in
    // A company that comes in is preselected; the one chosen comes back. 0 when logged in, else -1.
    virtual int ShowLogin(Ref<IKjywrInfo> &company, const QString &parameters) = 0;
};

struct IOperatorCollectView : virtual IInterface {
    virtual bool Collect() = 0; // false when the operator is known and nothing was shown
};

struct IWelcomeView : virtual IInterface {
    virtual int ShowModal() = 0;
};
