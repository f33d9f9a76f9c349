#pragma once

#include "interfaces/accounts/IDKDJCompanyManager.h"

#include <QString>

#include <functional>
#include <vector>

struct ICustomerReqHeader;
struct IHttpClient;

// What travels with a request beside its body. What is empty doesn't.
struct Parameter {
    const char *name;
    QString value;
};
using Parameters = std::vector<Parameter>;
Ref<ICustomerReqHeader> AsHeader(IHttpClient &client, const Parameters &parameters);

// Components of the desktop find what the last request of the main thread said in the root's shared values.
void ShowParameters(const Parameters &parameters);

// The code with which this edition of the client makes itself known.
QString RequestSource();

// Six digits.
QString RequestRegion();

// Who is logged in, as requests say it. The managers' own values change on the main thread.
struct Login {
    TLoginKind kind = lkOffline;
    QString archiveNumber;
    QString accountToken;
    QString declareToken;
    bool coversCompany = false; // the account, the current company

    static Login Now(); // in bound work that of the moment in which it was handed over
};

// Runs work on another thread with the login of now.
std::function<void(const std::function<void()> &work)> LoginOfNow();

bool IsOfflineLogin();

struct LoginToken {
    QString token;
    QString kind; // 1 account, 2 declaration password under an account, 3 declaration password; may be empty
};

// A request with the account code speaks for the person, every other one for the current company.
LoginToken CurrentLoginToken(const QString &code, const QString &accountCode);

// After an answer that the login has expired: the next use of the declaration password logs in again.
void ForgetExpiredLogin();
