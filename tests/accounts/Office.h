/*
 * Common ground for the tests of companies and logins: a test system connected to a practice
 * authority, and helpers that register, log in and count rows. The helpers are static and go
 * through the global managers, so lambdas can call them without capturing the fixture. They return
 * the manager's own results; the reason for a failure is read afterwards, through Message() or the
 * identity manager's error.
 */
#pragma once

#include "fixtures/PracticeAuthority.h"
#include "fixtures/TestSystem.h"
#include "frame/services/CZYManager.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/SBMMManager.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/workbench/ICompanyViews.h"

#include <gtest/gtest.h>

inline const QString Printer = QStringLiteral("91310115MA10000015"); // the account's own company
inline const QString Caterer = QStringLiteral("91310115MA10000028");
inline const QString Account = QStringLiteral("13800138000");
inline const QString Password = QStringLiteral("Practice123");

// A computer in an office, with the tax authority at the other end of the line.
class Office : public testing::Test {
protected:
    Office() { authority.Connect(system, 5); }

    static IDKDJCompanyManager *Manager() { return GetDKDJCompanyManager(); }
    static QString Message() { return Manager()->ErrorInfo()->GetMessage(); }

    // Returns null if the registration is refused.
    static IKjywrInfo *Register(const QString &taxNumber)
    {
        const Ref<ICompanyRegistration> registration = Manager()->NewRegistration();
        registration->SetTaxNumber(taxNumber);
        registration->SetNetworkMode(true);
        return Manager()->Register(registration.Get(), nullptr);
    }

    static int LogIn(const QString &account, const QString &password, const QString &extra = {})
    {
        const Ref<IIdentityParam> param = GetIdentityManager()->NewAccountParam();
        param->SetAccount(account);
        param->SetPassword(password);
        param->SetExtraText(extra);
        // The kind is set before each account login, as the declaration password switches it to
        // another.
        Manager()->SetLoginKind(lkAccount);
        return GetIdentityManager()->Login(param.Get(), nullptr);
    }

    static int LogInFor(IKjywrInfo *company, const QString &password)
    {
        Manager()->SetLoginKind(lkDeclarePassword);
        TLoginKind kind = lkDeclarePassword;
        // The password is put into the JSON as it is, so it must not contain quotes or
        // backslashes.
        return Manager()->LoginByDeclarePassword(
            company, kind, QStringLiteral(R"({"sbmm":"%1","capText":"","captchaId":""})").arg(password), nullptr);
    }

    // The default condition holds for every row and counts the whole table. Both texts become part
    // of the statement unquoted.
    static int Count(const QString &table, const QString &condition = QStringLiteral("1=1"))
    {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open(QStringLiteral("SELECT * FROM %1 WHERE %2").arg(table, condition)));
        return query->RecordCount();
    }

    // Declared before the authority, so it is built first and destroyed last.
    TestSystem system;
    PracticeAuthority authority;
};
