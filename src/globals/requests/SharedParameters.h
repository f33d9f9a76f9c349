#pragma once

#include <QString>

// What travels with requests beside their body: the transport takes it from the root's shared values.
void ShareParameter(const QString &name, const QString &value); // replaces an earlier one
void UnshareParameter(const QString &name);

// The code with which this edition of the client makes itself known.
QString RequestSource();

// Six digits.
QString RequestRegion();

bool IsOfflineLogin();
QString AccountToken();
QString DeclarePasswordToken();

struct LoginToken {
    QString token;
    QString kind; // 1 account, 2 declaration password under an account, 3 declaration password; may be empty
};

// A request with the account code speaks for the person, every other one for the current company.
LoginToken CurrentLoginToken(const QString &code, const QString &accountCode);

// After an answer that the login has expired: the next use of the declaration password logs in again.
void ForgetExpiredLogin();
