/*
 * Asks the practice authority for what a declaration depends on: the default period, the
 * assessment of company and investors, holdings in others, and the size of the company. It also
 * checks how the states of the investors become one state of the company. The managers keep the
 * last answer, so a change made on the authority's side shows only after the next query, and the
 * steps within a test build on each other.
 */
#include "BusinessTest.h"

#include "interfaces/business/ICYQYXTZQKBGManager.h"

static QString DefaultPeriod()
{
    // The period comes back through the two arguments. It runs from January to the end of the last
    // quarter that is over: the first half-year on 10 July.
    QString from, to;
    GetHDXXManager()->GetDefaultPeriod(0, from, to);
    return from + " " + to;
}

class JanuaryTest : public BusinessTest {
protected:
    // On 5 January no quarter of the new year has ended, so the whole previous year has to be
    // proposed.
    JanuaryTest() : BusinessTest("2027-01-05") { }
};

TEST_F(JanuaryTest, ProposesLastYear)
{
    EXPECT_EQ(DefaultPeriod().toStdString(), "2026-01-01 2026-12-31");
}

TEST_F(BusinessTest, AsksForTheAssessment)
{
    EXPECT_EQ(DefaultPeriod().toStdString(), "2026-01-01 2026-06-30");
    IHDXXManager &manager = *GetHDXXManager();
    EXPECT_EQ(manager.GetMatchObstacle(To), 0) << "nobody has said anything yet";
    Ref<IHDXXQYItem> company;
    ASSERT_EQ(manager.QueryEnterpriseHDXX(From, To, 0, company), 0) << Said(&manager);
    EXPECT_EQ(Texts(company.Get(), {"QYLX", "NSQXDM", "JSBS", "YSSDL"}), "3/08/0/0.0000");
    Assess({{"fsgz", "Y"}, {"zxrq", "2026-06-15"}, {"czyy", "3"}});
    // The authority has changed its mind, but the manager still goes by the query before that.
    EXPECT_FALSE(manager.NegativeRuleOn()) << "the last answer counts";
    Ref<IHDXXTZZItems> investors;
    ASSERT_EQ(manager.QueryInvestorHDXX(From, To, 0, investors), 0) << Said(&manager);
    ASSERT_EQ(investors->GetCount(), 2);
    // The answer identifies a person by certificate, and the local ID has to be found from its
    // type and number.
    EXPECT_EQ(investors->GetItem(1)->NSRID(),
              GetTaxNsrManager()->FindNsrByCertificate("201", investors->GetItem(1)->ZZHM())->NSRID());
    // The rule applies from 2026-06-15: a period that ends on 30 June may keep a negative result,
    // one that ends on 31 May may not.
    EXPECT_TRUE(manager.NegativeRuleOn() && manager.MayKeepNegative(To) && !manager.MayKeepNegative("2026-05-31"));
    EXPECT_EQ(manager.GetMatchObstacle(To), moLargeIncome);

    // Who holds shares in others is taxed by his books.
    ICYQYXTZQKBGManager &holdings = *GetCYQYXTZQKBGManager();
    Ref<ICYQYXTZQKBGItems> reports;
    // The result 1 means that there is no report, which is different from a failed query.
    EXPECT_EQ(holdings.QueryQyxtzxx(reports, nullptr, nullptr), 1);
    EXPECT_EQ(Said(&holdings), "查询不到持有权益性投资情况报告");
    const Ref<ICYQYXTZQKBGItem> report = holdings.NewCYQYXTZQKBGItem();
    report->Setsfcyqyxtz("Y");
    report->Setyxqq("2026-07-01");
    report->Setxgrq("2026-07-10");
    // The number is given by the authority on saving, so whatever is sent here is replaced; the
    // first report gets 000000000001.
    report->Setqyxtzxxxh("ignored");
    ASSERT_EQ(holdings.SaveQyxtzxx(report.Get(), nullptr), 0) << Said(&holdings);
    ASSERT_EQ(holdings.QueryQyxtzxx(reports, nullptr, nullptr), 0) << Said(&holdings);
    EXPECT_EQ(reports->GetItem(0)->yxqq() + reports->GetItem(0)->qyxtzxxxh(), "2026-07-01000000000001");
    Assess({{"jsbs", "1"}});
    ASSERT_EQ(manager.QueryEnterpriseHDXX(From, To, 0, company), 0);
    // The authority now says jsbs 1, but the reported holding outweighs it and the company is
    // still treated as 0.
    EXPECT_EQ(company->JSBS(), 0);
    EXPECT_EQ(manager.GetMatchObstacle(To), moEquityInvestment);

    m_authority.Fail("NR001", {.kind = Failure::OtherReply, .text = R"({"type":"SUCCESS","data":{}})"});
    EXPECT_EQ(manager.QueryEnterpriseHDXX(From, To, 0, company), -1) << "a success without its data";
}

TEST_F(BusinessTest, AsksForTheSizeOfTheCompany)
{
    IYJSBManager &manager = *GetYJSBManager();
    Ref<IYQJNInfo> info;
    // A missing end date is refused with a message of its own.
    EXPECT_EQ(manager.QueryYqjnxx(From, {}, info), -1);
    EXPECT_EQ(Said(&manager), "参数异常。");
    ASSERT_EQ(manager.QueryYqjnxx(From, To, info), 0) << Said(&manager);
    EXPECT_EQ(info->QYHXLXDM(), "000000000052");
    ASSERT_EQ(manager.QuerySfscsb(From, To, info), 0);
    EXPECT_TRUE(info->SFSCSB());
    ASSERT_EQ(manager.SaveYqjnqygm("000000000051", "2026"), 0) << Said(&manager);
    ASSERT_EQ(manager.QueryYqjnxx(From, To, info), 0);
    // Both queries write into the same info, and saving another size has also turned SFSCSB from 1
    // to 0.
    ASSERT_EQ(manager.QuerySfscsb(From, To, info), 0);
    EXPECT_EQ(Texts(info.Get(), {"QYHXLXDM", "SFSCSB"}), "000000000051/0");
}

// How far each company is with the last period that has ended.
TEST_F(AdvanceTest, TellsHowFarCompaniesAre)
{
    // Joins one number for each company listed; an empty text means that no company has a record
    // for the period.
    const auto states = [] {
        Ref<ISCJYDeclareInfos> states;
        EXPECT_EQ(GetSCJYDecFeedManager()->QueryCompanyStates(states, nullptr), 0);
        QStringList texts;
        for (int index = 0; index < states->GetCount(); ++index)
            texts += QString::number(states->GetItem(index)->SBZT());
        return texts.join(' ').toStdString();
    };
    EXPECT_EQ(states(), "");
    // Only the first investor has a record so far, and his state, 4, stands for the company. When
    // the second is merely sent, the lower 2 takes over.
    Declare(&Row(0), brAdvance);
    EXPECT_EQ(states(), "4");
    Declare(&Row(1), brAdvance, bsSent);
    EXPECT_EQ(states(), "2") << "the slowest counts";
    // The records stay, but their period no longer ends with the last one that is over, so they
    // must not count for it.
    Run("UPDATE KRV_SCJY_SBZB SET SKSSQZ='2026-03-31'");
    EXPECT_EQ(states(), "") << "of the quarter before";
    Run("UPDATE KRV_SCJY_SBZB SET SKSSQZ='2026-05-31'");
    EXPECT_EQ(states(), "") << "of May, by who declares every month";
}
