#pragma once

#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/TestSystem.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfos.h"

#include <QLabel>

#include <gtest/gtest.h>

inline const QString Printer = QStringLiteral("91310115MA10000015"); // the practice account's own company
inline const QString Caterer = QStringLiteral("91310115MA10000028");

// The desk of somebody who declares, with the practice authority at the other end of the line.
class Desk : public testing::Test {
protected:
    Desk() { authority.Connect(system, 5); }

    static IDKDJCompanyManager *Companies() { return GetDKDJCompanyManager(); }

    static IKjywrInfo *Register(const QString &taxNumber)
    {
        const Ref<ICompanyRegistration> registration = Companies()->NewRegistration();
        registration->SetTaxNumber(taxNumber);
        registration->SetNetworkMode(true);
        return Companies()->Register(registration.Get(), nullptr);
    }

    TestSystem system;
    PracticeAuthority authority;
};
