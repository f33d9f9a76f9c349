/*
 * Gives the person tests a current company, builders for persons and short ways to the manager.
 * Person and Foreigner build records in memory alone, Save hands them to the manager in one list,
 * and Message reads what the last call left behind. The company store and the manager are global,
 * so a company has to be entered before anything is saved. TwoDesks moves that global state
 * between two companies with the same DJXH.
 */
#pragma once

#include "fixtures/Company.h"
#include "fixtures/ResidentNumber.h"
#include "fixtures/TestSystem.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/IKjywrInfos.h"

#include <gmock/gmock.h>

// Person passes these through WithCheckCharacter, so a test compares with the person's ZZHM or
// does the same itself.
inline const QString Lin = QStringLiteral("110105199003077016");
inline const QString Zhao = QStringLiteral("110105198512127029");

// A company with an empty register, and persons to fill it with.
class PersonsTest : public testing::Test {
protected:
    PersonsTest() { Enter(QStringLiteral("A")); }

    static Ref<IKjywrInfo> Enter(const QString &code)
    {
        const Ref<IKjywrInfo> company = GetGlobalVars()->NewKjywrInfo();
        company->SetKJYWRBM(code);
        company->SetKJYWRMC(code);
        company->SetSFSS(true);
        company->SetYXBZ(true);
        EXPECT_TRUE(GetCompanyStore()->Save(company.Get()));
        EXPECT_TRUE(GetCompanyStore()->Enter(company.Get()));
        return company;
    }

    static Ref<INsrItem> Person(const QString &name, const QString &number)
    {
        const Ref<INsrItem> person = Manager()->NewNsrItem();
        person->SetXM(name);
        person->SetZZLX(QStringLiteral("201"));
        person->SetZZHM(WithCheckCharacter(number));
        person->SetGJ(QStringLiteral("156"));
        // Needs ZZLX and ZZHM first: from Lin's number it takes the birthday 1990-03-07 and XB 1.
        person->DeriveFromProp(QStringLiteral("ZZHM"));
        person->SetLXDH(QStringLiteral("13900000001"));
        person->SetRZSGRQ(QDate(2020, 1, 1));
        return person;
    }
    static Ref<INsrItem> Foreigner(const QString &name, const QString &number)
    {
        // The birthday and XB taken from Lin's number stay, since nothing is derived again after
        // the type changes.
        const Ref<INsrItem> person = Person(name, Lin);
        person->SetZZLX(QStringLiteral("208"));
        person->SetZZHM(number);
        person->SetGJ(QStringLiteral("840"));
        person->SetWJR_CSGJ(QStringLiteral("840"));
        person->SetWJR_SSSY(QStringLiteral("10"));
        person->SetWJR_SCRJSJ(QDate(2019, 1, 1));
        person->SetWJR_YJLJSJ(QDate(2030, 1, 1));
        return person;
    }

    static ResultCode Save(std::initializer_list<Ref<INsrItem>> persons, const char *type = "SAVETYPE=INSERT;")
    {
        const Ref<INsrItems> list = Manager()->NewNsrItems();
        for (const Ref<INsrItem> &person : persons)
            list->AddNsrItem(person.Get());
        return Manager()->SaveNsrItems(list.Get(), QLatin1String(type), nullptr);
    }
    static ITaxNsrManager *Manager() { return GetTaxNsrManager(); }
    static QString Message() { return Manager()->GetErrorInfo()->GetMessage(); }
    static QStringList Names(const INsrItems *list)
    {
        QStringList names;
        for (int index = 0; index < list->GetCount(); ++index)
            names.append(list->GetNsrItem(index)->XM());
        return names;
    }

    // Constructed before the body of PersonsTest() runs, so the system stands when company A is
    // entered.
    TestSystem m_system;
};

// The current company at two desks, each with a register of its own.
class TwoDesks {
public:
    TwoDesks()
    {
        const QString company = GlobalKjywrInfo()->DJXH();
        const Ref<IKjywrInfo> other = EnterCompany(m_codes[1]);
        other->SetDJXH(company);
        EXPECT_TRUE(GetCompanyStore()->Save(other.Get()));
        SitDownAt(0);
    }
    void SitDownAt(int desk) const
    {
        const Ref<IKjywrInfos> companies = GetCompanyStore()->Load();
        for (int index = 0; index < companies->Count(); ++index) {
            if (companies->Item(index)->KJYWRBM() == m_codes[desk])
                (void)GetCompanyStore()->Enter(companies->Item(index));
        }
        // The result of Enter is dropped above, so this catches a desk whose company was not found
        // or not entered.
        ASSERT_EQ(GlobalKjywrInfo()->KJYWRBM(), m_codes[desk]);
    }

private:
    // Initialized before the constructor body, so the first code is that of the company current
    // until then, not B.
    const QString m_codes[2] = {GlobalKjywrInfo()->KJYWRBM(), QStringLiteral("B")};
};
