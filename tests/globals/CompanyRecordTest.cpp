/*
 * Checks a company record and the list that holds such records, through their interfaces. Every
 * record test begins with a named record and one subscriber, which appends each change it is told
 * of to a string, then the name the record returns at that moment. Comparing that one string shows
 * both what was told and whether the new value had landed yet. Setters go through one interface
 * and batches through another, both on the same object.
 */
#include "fixtures/TestSystem.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IBaseGlobalVar.h"
#include "interfaces/globals/IKjywrInfos.h"

#include <gtest/gtest.h>

namespace {

class CompanyRecordTest : public testing::Test {
protected:
    void SetUp() override
    {
        // Set before the subscriber registers, so m_told is still empty when a test begins.
        m_company->SetKJYWRMC("旧名");
        // The blanks and lower case matter: the first test unregisters this as "WATCHER" and
        // expects it gone.
        m_record->RegisterChangeNotify(" watcher ", [this](const QList<PropertyChange> &changes) {
            for (const PropertyChange &change : changes)
                m_told += change.name + ":" + change.oldText + ">" + change.newText + ";";
            m_told += "(" + m_company->KJYWRMC() + ")";
        });
    }

    TestSystem m_system;
    Ref<IKjywrInfo> m_company = GetGlobalVars()->NewKjywrInfo();
    IBaseGlobalVar *m_record = As<IBaseGlobalVar>(m_company);
    QString m_told;
};

TEST_F(CompanyRecordTest, TellsOfChangesBeforeTheyLand)
{
    m_company->SetKJYWRMC("新名");
    EXPECT_EQ(m_told, "KJYWRMC:旧名>新名;(旧名)");
    EXPECT_EQ(m_company->KJYWRMC(), "新名");

    m_told.clear();
    m_record->BeginUpdate();
    m_company->SetKJYWRMC("一");
    m_company->SetSFSS(true);
    // A set by property name, here in lower case, must join the same batch. The two name changes
    // are told as one, from the value before the batch to the last one, so 一 never appears.
    m_company->SetPropValueByName("kjywrmc", "二");
    EXPECT_EQ(m_company->KJYWRMC(), "新名");
    m_record->EndUpdate();
    EXPECT_EQ(m_told, "KJYWRMC:新名>二;SFSS:0>1;(新名)");
    EXPECT_EQ(m_company->KJYWRMC(), "二");
    EXPECT_TRUE(m_company->SFSS());

    m_told.clear();
    m_record->BeginUpdate();
    m_company->SetKJYWRMC("三");
    m_record->CancelUpdate();
    m_record->UnregisterChangeNotify("WATCHER");
    m_company->SetLXDH("1");
    // Empty for two reasons: the cancelled batch tells nothing, and the later change comes after
    // the subscriber was removed.
    EXPECT_EQ(m_told, "");
    EXPECT_EQ(m_company->KJYWRMC(), "二");
}

TEST_F(CompanyRecordTest, KeepsAmountsAndTimesThroughABatch)
{
    // The current time carries milliseconds, so a record that kept whole seconds would normally
    // fail the comparison.
    const QDateTime now = QDateTime::currentDateTime();
    m_company->SetGSGBZE(Money::FromCount(12345));
    m_company->SetGSFWDQSJ(now);
    EXPECT_EQ(m_company->GSGBZE(), Money::FromCount(12345));
    EXPECT_EQ(m_company->GSFWDQSJ(), now);
}

TEST_F(CompanyRecordTest, ASubscriberMayFailOrChangeTheRecord)
{
    m_record->RegisterChangeNotify("failing", [](const auto &) { throw std::runtime_error("x"); });
    m_company->SetLXDH("021");
    EXPECT_EQ(m_company->LXDH(), "021");

    // The nested set is itself a change, told before it lands; telling this subscriber of it each
    // time would recurse without end. Both values must still arrive.
    m_record->RegisterChangeNotify("failing", [this](const auto &) { m_company->SetLXR("张三"); });
    m_company->SetLXDH("010");
    EXPECT_EQ(m_company->LXR(), "张三");
    EXPECT_EQ(m_company->LXDH(), "010");
}

TEST_F(CompanyRecordTest, ClearGivesTheFirstValues)
{
    for (const bool temporary : {false, true}) {
        for (const bool inBatch : {false, true}) {
            m_company->SetKJYWRMC("名");
            m_company->SetNJBABZ(0);
            m_company->SetYXBZ(false);
            m_company->SetMarked(true);
            m_company->SetIsTemp(temporary);
            if (inBatch)
                m_record->BeginUpdate();
            m_company->Clear();
            // Also runs when no batch was begun, so an unmatched call must do no harm.
            m_record->EndUpdate();
            EXPECT_EQ(m_company->KJYWRMC(), "");
            EXPECT_EQ(m_company->NJBABZ(), 1);
            EXPECT_TRUE(m_company->YXBZ());
            EXPECT_TRUE(m_company->NeedDownLoad());
            EXPECT_FALSE(m_company->Marked());
            EXPECT_FALSE(m_company->IsTemp());
        }
    }
}

TEST_F(CompanyRecordTest, KnowsBusinessIncomeByTheWholeCode)
{
    // The near misses rule out matching by prefix or by substring: "4100" and "410,411" both
    // contain "410" yet must fail.
    for (const auto &[type, expected] : std::initializer_list<std::pair<const char *, bool>>{
             {"410", true}, {"390", true}, {"41", false}, {"4100", false}, {"410,411", false}, {"", false}}) {
        m_company->SetJJLX(type);
        EXPECT_EQ(m_company->IsSCJYCompany(), expected) << type;
    }
}

TEST_F(CompanyRecordTest, ListFindsAndReplaces)
{
    const Ref<IKjywrInfos> companies = GetGlobalVars()->NewKjywrInfos();
    const auto add = [&](int key, const char *code) {
        Ref<IKjywrInfo> company = GetGlobalVars()->NewKjywrInfo();
        company->SetKJYWRID(key);
        company->SetKJYWRBM(code);
        companies->AddItem(company.Get());
        return company;
    };
    const Ref<IKjywrInfo> first = add(7, "91310000ABC");
    const Ref<IKjywrInfo> second = add(8, "9131");
    second->SetIsTemp(true);

    EXPECT_EQ(companies->FindByCode("91310000abc"), first.Get());
    EXPECT_EQ(companies->FindByKey(8), second.Get());
    EXPECT_EQ(companies->FindByKey(9), nullptr);
    EXPECT_EQ(companies->TempCount(), 1);

    // No entry has key 9, so nothing is replaced and the record must not be appended instead.
    companies->ReplaceByKey(9, m_company.Get());
    EXPECT_EQ(companies->IndexOf(m_company.Get()), -1);
    companies->Insert(0, m_company.Get());
    EXPECT_EQ(companies->First(), m_company.Get());
    EXPECT_EQ(companies->Last(), second.Get());
    // The list is now m_company, first, first: one record may stand in it twice. Removing second
    // therefore finds nothing, and removing m_company returns its index 0 and leaves two entries.
    companies->ReplaceByCode("9131", first.Get());
    EXPECT_EQ(companies->Last(), first.Get());
    EXPECT_EQ(companies->Remove(second.Get()), -1);
    EXPECT_EQ(companies->Remove(m_company.Get()), 0);
    EXPECT_EQ(companies->Count(), 2);
}

} // namespace
