#include "DictFixture.h"

class ReliefDictTest : public DictFixture {
protected:
    void EnterMonth(const char *month) { GlobalSystemBusinessInfo()->SetSDYF(month); }
};

TEST_F(ReliefDictTest, ItemsNaturesAndTreaties)
{
    m_system.ReplaceData("Configs/jmxxGz.dat", R"({"jmxxLb":[
        {"jmsxdm":"SXA1","jmsxmc":"甲","jmxzLb":[{"jmxzdm":"1","jmxzmc":"一","yxbz":"N"}]},
        {"jmsxdm":"SXA2","jmsxmc":"甲","jmxzLb":[{"jmxzdm":"2","jmxzmc":"二"},{"jmxzdm":"3","jmxzmc":"三","yxbz":"X"}]},
        {"jmsxdm":"SXA3","jmsxmc":"丙","jmxzLb":[]}]})");
    m_system.ReplaceData("Configs/ssxdGz.dat", R"({"xdnrxxLb":[],"ssxdxxLb":[{"ssxddm":"39201","ssxdmc":"旧"}]})");
    m_system.ReplaceData("Configs/ssxdGz_2020.dat", R"({"xdnrxxLb":[
        {"xdnrdm":"10","xdnrmc":"股息","ssyhsxdm":"S10","jmjzmc":"依据","yxbz":"y","xybz":"Y"},
        {"xdnrdm":"11","xdnrmc":"利息","yxbz":"Y","xybz":"N"}],
        "ssxdxxLb":[{"ssxddm":"39201","ssxdmc":"新","yxbz":"Y","xybz":"Y"},{"ssxddm":"84001","ssxdmc":"美"}]})");
    EnterMonth("202001");
    const Ref<IJMXXCodeDict> reliefs = GetJMXXCodeDict();
    EXPECT_TRUE(reliefs->GetEnabled());
    EXPECT_EQ(reliefs->GetItemCodes(), "SXA1\r\nSXA2\r\n"); // an item without natures is none
    EXPECT_EQ(reliefs->GetValidItemCodes(), "SXA2\r\n");
    EXPECT_EQ(reliefs->GetValidItemCode("甲"), "SXA2");
    EXPECT_EQ(reliefs->GetNatureName("sxa2", "3"), "三");
    EXPECT_EQ(reliefs->GetValidNatureNames("SXA2"), "二\r\n");
    EXPECT_EQ(reliefs->GetValidNatureCode("SXA2", "三"), "");
    EXPECT_EQ(reliefs->GetContentNames(), "股息\r\n");
    EXPECT_EQ(reliefs->GetContentItemCode("10") + reliefs->GetContentBasisName("10"), "S10依据");
    EXPECT_EQ(reliefs->GetTreatyCodes(), "39201\r\n84001\r\n");
    EXPECT_EQ(reliefs->GetValidTreatyNames(), "新\r\n");

    EnterMonth("201912");
    EXPECT_EQ(reliefs->NewInstance()->GetTreatyName("39201"), "旧");
    EXPECT_EQ(reliefs->GetTreatyName("39201"), "新"); // it is an object of its own
    reliefs->Update("200005"); // before there were reliefs
    EXPECT_FALSE(reliefs->GetEnabled());

    // Without reliefs there are treaties all the same.
    m_system.ReplaceData("Configs/jmxxGz.dat", R"({"jmxxLb":[]})");
    EXPECT_EQ(reliefs->NewInstance()->GetTreatyName("39201"), "旧");

    // Of a damaged file the last good one stays.
    m_system.ReplaceData("Configs/jmxxGz.dat", "{");
    reliefs->Update({});
    EXPECT_FALSE(reliefs->GetEnabled());
    EXPECT_EQ(reliefs->GetItemName("SXA1"), "甲");
}

TEST_F(ReliefDictTest, WhatTheLawGivesForATreatyContent)
{
    const Ref<IJMXXCodeDict> reliefs = GetJMXXCodeDict();
    const QString basis = reliefs->GetTreatyBasisName("11", "SXA031900438");
    EXPECT_TRUE(basis.startsWith("我国对外签订的"));
    EXPECT_EQ(reliefs->GetTreatyBasisCode("11", "SXA031900438"), "0005135501");
    EXPECT_EQ(reliefs->GetTreatyBasisCode("11", "SXA031900436"), "");
    EXPECT_EQ(reliefs->GetTreatyBasisCode("11", ""), "");
    EXPECT_EQ(reliefs->GetTreatyBasisCodeByName("12", "SXA031900440", basis), "0005135601");
    EXPECT_EQ(reliefs->GetTreatyBasisNameByCode("10", "SXA031900436", "0005135401"), basis);
    EXPECT_EQ(reliefs->GetTreatyItemCodeByName("10", "税收协定减免股息所得个人所得税"), "SXA031900436");
    EXPECT_EQ(reliefs->GetTreatyItemCodeByName("13", ""), "");
    // The data that ships says the same.
    for (const char *content : {"10", "11", "12"}) {
        EXPECT_EQ(reliefs->GetContentItemCode(content), reliefs->GetTreatyItemCode(content));
        EXPECT_EQ(reliefs->GetContentItemName(content), reliefs->GetTreatyItemName(content));
        EXPECT_EQ(reliefs->GetContentBasisCode(content),
                  reliefs->GetTreatyBasisCode(content, reliefs->GetTreatyItemCode(content)));
    }
}

TEST_F(ReliefDictTest, ReliefsOfAnIncomeItemAndPeriod)
{
    const Ref<IJMXXYHCodeDict> reliefs = GetJMXXYHCodeDict();
    EXPECT_EQ(reliefs->GetErrorInfo()->GetMessage(), "");
    // Legal aid has reliefs of its own, other labour those of its category.
    EXPECT_EQ(reliefs->GetItemCodeList(1, "0404"), "TQ040401\r\nSXA031999999\r\n");
    EXPECT_EQ(reliefs->GetItemCodeList(1, "0401"), "SXA031999999\r\n");
    EXPECT_EQ(reliefs->VerifyJMSXDM(0, "0401", "SXA031900042"), 0);
    EXPECT_EQ(reliefs->VerifyJMSXDM(1, "0401", "SXA031900042"), -1);
    EXPECT_EQ(reliefs->VerifyJMSXDM(0, "0799", "SXA031900042"), -1);
    EXPECT_EQ(reliefs->VerifyJMXZDM(0, "0101", "sxa031900042", "0005012710"), 0);
    EXPECT_EQ(reliefs->VerifyJMXZDM(0, "0101", "SXA031900042", "0005012711"), -1);
    EXPECT_EQ(reliefs->GetNatureNameByCode(0, "0101", "SXA031900042", "0005012710"),
              GetJMXXCodeDict()->GetDisabilityItemName());
    EXPECT_EQ(reliefs->GetItemNameByCode("SXA031999999"), "其他");

    // The halved tax of sole proprietors holds from 2021 to 2027.
    const auto halved = [&](const char *start, const char *end) {
        return reliefs->GetPeriodItemCodeList(0, "0201", start, end).contains("SXA031901222");
    };
    EXPECT_FALSE(halved("2020-12-01", "2020-12-31"));
    EXPECT_TRUE(halved("2020-12-01", "2021-01-01"));
    EXPECT_TRUE(halved("2027-12-31", "2028-01-31"));
    EXPECT_FALSE(halved("2028-01-01", "2028-01-31"));
    EXPECT_EQ(reliefs->GetPeriodNatureCodes(0, "0201", "SXA031901222", "2021-06-01", "2021-06-30"), "0005049901\r\n");
    for (const char *item : {"0101", "0401", "0500", "0600", "0701", "0801", "0905", "1099"}) {
        for (const int kind : {0, 1})
            EXPECT_FALSE(reliefs->GetPeriodItemNameList(kind, item, "2026-12-01", "2026-12-31").isEmpty()) << item;
    }
}
