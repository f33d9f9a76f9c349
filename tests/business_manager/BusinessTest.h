/*
 * Sets up a practice world for the business tests: a test system, an authority with a fixed date,
 * and a company that is logged in and has its taxpayers downloaded. The helpers work on three
 * levels: the authority's documents (Become, Assess, SetInvestor), the business objects by
 * property name (Set, Texts, Give, Donate), and the database (Count, Run, Declare). A change on
 * one level doesn't reach the others by itself; the manager has to query or load again.
 * AdvanceTest adds a half-year's declaration ready to be computed.
 */
#pragma once

#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/Gbk.h"
#include "frame/services/Business.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/database/IDBCommand.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/income/IKRV_ScheduleManager.h"

#include <gtest/gtest.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QTemporaryDir>

// A company that two investors share, on 10 July 2026: nobody has paid the second quarter yet.
class BusinessTest : public testing::Test {
protected:
    inline static const QString From = QStringLiteral("2026-01-01"), To = QStringLiteral("2026-06-30"),
                                LastYear = QStringLiteral("2025-01-01"), LastYearsEnd = QStringLiteral("2025-12-31");

    explicit BusinessTest(const char *today = "2026-07-10")
    {
        // The order counts: the authority is connected and has its date before anything asks it,
        // and the login comes before the download, which needs a company.
        m_authority.Connect(m_system);
        m_authority.GoTo(today);
        Become("172");
        m_login.emplace(lkAccount);
        EXPECT_EQ(GetTaxNsrManager()->DownloadNsrItems("138000", nullptr), 0);
    }

    // The registration type has to be known before the company logs in.
    void Become(const QString &jjlx)
    {
        // Reads the whole document and writes it back with one member replaced, so the rest of the
        // company stays as it was.
        QJsonObject company = m_authority.Document("company", PracticeLogin::Company);
        company["JJLX"] = jjlx;
        m_authority.SetDocument("company", PracticeLogin::Company, company["KJYWRBM"].toString(), company);
    }
    // What the authority says from now on.
    void Assess(const QJsonObject &values)
    {
        QJsonObject business = m_authority.Document("business", PracticeLogin::Company);
        // Only the named members are replaced, and changes from earlier calls stay. A nested list
        // is replaced as a whole, not merged.
        for (auto value = values.begin(); value != values.end(); ++value)
            business[value.key()] = value.value();
        m_authority.SetDocument("business", PracticeLogin::Company, PracticeLogin::Company, business);
    }
    void SetInvestor(int index, const QJsonObject &values)
    {
        QJsonArray investors = m_authority.Document("business", PracticeLogin::Company)["tzzList"].toArray();
        // Qt's JSON values are copies, so the changed investor has to be put back into the array,
        // and the array into the document.
        QJsonObject investor = investors[index].toObject();
        for (auto value = values.begin(); value != values.end(); ++value)
            investor[value.key()] = value.value();
        investors[index] = investor;
        Assess({{"tzzList", investors}});
    }

    using Values = std::initializer_list<std::pair<const char *, QString>>;
    static void Set(IBusinessObject *object, Values values)
    {
        // The values go in as text and in the order given, so a later one can overwrite what an
        // earlier one has caused.
        for (const auto &[name, value] : values)
            object->SetPropValueByName(QString::fromUtf8(name), value);
    }
    // "150000.00/19500.00"
    static std::string Texts(const IBusinessObject *object, std::initializer_list<const char *> names)
    {
        // Reading the properties as text compares the formatting too: "60.0000" and "60.00" would
        // differ.
        QStringList texts;
        for (const char *name : names)
            texts += object->GetPropValueByName(QString::fromUtf8(name));
        return texts.join('/').toStdString();
    }
    template <class Manager>
    static std::string Said(Manager *manager)
    {
        // Returned as std::string, because gtest prints that readably when a check fails.
        return manager->GetErrorInfo()->GetMessage().toStdString();
    }

    // Without a condition the query ends in WHERE 1, which counts the whole table.
    static qint64 Count(const QString &table, const QString &where = "1")
    {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open(QString("SELECT COUNT(*) FROM %1 WHERE %2").arg(table, where))) << table.toStdString();
        return query->Record()->Value(0)->AsInteger();
    }
    static void Run(const QString &sql)
    {
        EXPECT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(sql)) << sql.toStdString();
    }
    // As filing does it, which isn't part of the program.
    static void Declare(IBusinessInvestor *row, TBusinessReport report, TBusinessState state = bsDeclared)
    {
        // The record takes investor and period from the row and goes straight to the database. The
        // row itself isn't changed, so a test that needs the new state in the manager has to call
        // Init again.
        const Ref<ISCJYDeclareInfo> record = GetSCJYDecFeedManager()->NewDeclareInfo();
        record->SetBBLB(report);
        record->SetNSRID(row->NSRID());
        record->SetSKSSQQ(row->SKSSQQ());
        record->SetSKSSQZ(row->SKSSQZ());
        record->SetSBZT(state);
        record->SetSBXH("102131000100000001");
        const Ref<ISCJYDeclareInfos> records = GetSCJYDecFeedManager()->NewDeclareInfos();
        records->Add(record.Get());
        EXPECT_EQ(GetSCJYDecFeedManager()->SaveDeclareInfos(records.Get()), 0);
    }
    // The type of the list is a parameter because each kind of attached row has its own list
    // class.
    template <class Rows>
    static void Give(IBusinessInvestor *row, Rows *list, const Ref<IAttachedRow> &attached, Values values)
    {
        Set(attached.Get(), values);
        list->Add(attached.Get());
        // The entry went into the list and not through the row, so the row is marked as changed by
        // hand.
        row->SetUPDATESTATUS(rsChanged);
    }
    static void Donate(IBusinessInvestor *row, const char *amount)
    {
        // The list creates the entry but doesn't hold it until Add is called. JZJE and KCJE get
        // the same amount.
        const Ref<IDonationItem> donation = row->GetScheduleItem()->GetItems()->NewItem();
        Set(donation.Get(),
            {{"JZJE", amount}, {"KCJE", amount}, {"JZPZH", "JZ001"}, {"SZDWMC", "上海市慈善基金会"}, {"SDXM", "0201"}});
        donation->SetKCBL(1);
        row->GetScheduleItem()->GetItems()->Add(donation.Get());
        row->SetUPDATESTATUS(rsChanged);
    }

    TestSystem m_system;
    PracticeAuthority m_authority;
    // Optional, because the login must not happen when the members are constructed but only after
    // the authority has been prepared. Members are destroyed in reverse order, so the login goes
    // before the authority and the system it uses.
    std::optional<PracticeLogin> m_login;
    const QTemporaryDir m_folder;
};

// With the half-year's advance declaration, built from the assessment.
class AdvanceTest : public BusinessTest {
protected:
    AdvanceTest()
    {
        EXPECT_EQ(Manager().InitByHDXX(From, To), 0) << Said(&Manager());
        // Row(0) and Row(1) are dereferenced without a check in the tests, so the count is
        // verified here first.
        EXPECT_EQ(Rows().GetCount(), 2);
    }

    static IYJSBManager &Manager() { return *GetYJSBManager(); }
    static IYJSBQYItem &Company() { return *Manager().GetYJSBQYItem(); }
    static IYJSBTZZItems &Rows() { return *Manager().GetYJSBTZZItems(); }
    static IYJSBTZZItem &Row(int index) { return *Rows().GetItem(index); }
    // The default figures leave a profit of 300000. The calculation runs at once, so both rows are
    // up to date when the call returns.
    static void Earn(const char *income = "800000", const char *costs = "500000")
    {
        Set(&Company(), {{"SRZE", income}, {"CBFYZE", costs}});
        EXPECT_EQ(Manager().CalculateTax(), 0) << Said(&Manager());
    }
    // Saving is refused while an investor can't be computed, so the figures have to be valid
    // before this is called.
    static void Store() { EXPECT_EQ(Manager().SaveObject(), 0) << Said(&Manager()); }
};
