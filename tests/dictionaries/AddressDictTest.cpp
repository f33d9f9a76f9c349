#include "DictFixture.h"

class AddressDictTest : public DictFixture {
protected:
    void Replace(const char *divisions, const char *streets = R"({"gzLb":[]})")
    {
        m_system.ReplaceData("Configs/jzdzGz.dat", divisions);
        m_system.ReplaceData("Configs/jdxzGz.dat", streets);
    }
};

TEST_F(AddressDictTest, PutsEveryDivisionInItsPlace)
{
    Replace(R"({"gzLb":[
                {"jc":"2","sjdm":"320000","dm":"320500","mc":"苏州市","xybz":"Y"},
                {"jc":"3","sjdm":"110000","dm":"110101","mc":" 东城区 "},
                {"jc":"1","dm":"110000","mc":"北京市"}, {"jc":"1","sjdm":"","dm":"320000","mc":"江苏省"},
                {"dm":"810000","mc":"香港特别行政区"}, {"dm":"999999","mc":""},
                {"jc":"2","sjdm":"320000","dm":"320700","mc":"连云港市"},
                {"jc":"3","sjdm":"320500","dm":"320583","mc":"昆山市"},
                {"jc":"2","sjdm":"770000","dm":"770100","mc":"无省市"}]})",
            R"({"gzLb":[{"xzqhszdm":"320583","dm":"320583100","mc":"玉山镇"},
                {"xzqhszdm":"320700","dm":"320700100","mc":"开发区"}, {"xzqhszdm":"110101","dm":"110101001","mc":"东华门街道"},
                {"xzqhszdm":"550101","dm":"550101001","mc":"无县街道"}, {"dm":"1","mc":"x"}]})");
    const Ref<IJZDZCodeDict> regions = GetJZDZCodeDict();
    EXPECT_EQ(regions->GetErrorInfo()->GetMessage(), "");
    EXPECT_EQ(regions->GetProvinceNameList(), "北京市\r\n江苏省\r\n香港特别行政区\r\n");
    EXPECT_EQ(regions->GetProvincesCodeListWithoutGAT(), "110000\r\n320000\r\n");
    EXPECT_EQ(regions->GetProvinceLevelCodeList(),
              "110000\r\n320000\r\n810000\r\n440300\r\n210200\r\n370200\r\n330200\r\n350200\r\n");
    EXPECT_EQ(regions->GetProvinceLevelNameByCode("350200"), "厦门市");

    // A municipality is its own city, a region its own city and county, a city without counties its own county.
    EXPECT_EQ(regions->GetCityNameList("北京市"), "北京市\r\n");
    EXPECT_EQ(regions->GetCountyNameList("北京市", "北京市"), "东城区\r\n");
    EXPECT_EQ(regions->GetCountyCodeList("香港特别行政区", "香港特别行政区"), "810000\r\n");
    EXPECT_EQ(regions->GetCityCodeList("江苏省"), "320500\r\n320700\r\n");
    EXPECT_EQ(regions->GetCountyCodeByName("江苏省", "连云港市", "连云港市"), "320700");
    EXPECT_EQ(regions->GetStreetNameList("江苏省", "连云港市", "连云港市"), "开发区\r\n");
    EXPECT_EQ(regions->GetStreetNameByCode("110000", "110000", "110101", "110101001"), "东华门街道");
    EXPECT_EQ(regions->GetStreetCodeByName("江苏省", "苏州市", "昆山市", "玉山镇"), "320583100");
    EXPECT_TRUE(regions->GetStreetCodeByName("江苏省", "连云港市", "昆山市", "玉山镇").isNull());

    const std::pair<const char *, const char *> upper[] = {{"110000", "110000"},    {"110101", "110000"},
                                                           {"320583100", "320583"}, {"770100", "770000"},
                                                           {"550101001", "550101"}, {"999999", ""}};
    for (const auto &[code, parent] : upper) {
        EXPECT_EQ(regions->GetUpperCode(code), parent) << code;
        EXPECT_EQ(regions->AddressCodeExist(code), *parent != 0) << code;
    }
}

TEST_F(AddressDictTest, ReloadsGiveOneWholeTreeAndOutliveTheirCallers)
{
    const Ref<IJZDZCodeDict> regions = GetJZDZCodeDict();
    for (int load = 0; load < 3; ++load) {
        EXPECT_EQ(regions->UpdateDict(0), 0);
        EXPECT_EQ(regions->GetCityCodeByName("江苏省", "苏州市"), "320500"); // what stood answers meanwhile
    }
    EXPECT_EQ(Lines(regions->GetProvinceCodeList()).size(), 34);
    EXPECT_EQ(Lines(regions->GetCityNameList("江苏省")).size(), 13);
    EXPECT_EQ(regions->GetStreetNameByCode("440000", "441900", "441900", "441900003"), "东城街道");

    regions->ClearDict();
    EXPECT_EQ(regions->GetProvinceCodeList(), "");
    // The last load may still run when the system ends.
    EXPECT_EQ(regions->UpdateDict(0), 0);
}

TEST_F(AddressDictTest, TakesTheRuleTextWhenAFileIsDamaged)
{
    EnterCompany(3);
    Replace("{\"gzLb\":[", "{}");
    EXPECT_TRUE(GetJZDZCodeDict()->GetErrorInfo()->GetMessage().contains("jzdzGz.dat"));
    EXPECT_EQ(GetJZDZCodeDict()->GetProvinceCodeList(), "");

    SetRule(3, "jzdzGz", R"({"gzLb":[{"dm":"320000","mc":"江苏省"}]})");
    SetRule(3, "jdxzGz", R"({"gzLb":[{"xzqhszdm":"320583","dm":"320583100","mc":"玉山镇"}]})");
    GetJZDZCodeDict()->ClearDict();
    EXPECT_EQ(GetJZDZCodeDict()->UpdateDict(0), 0);
    EXPECT_EQ(GetJZDZCodeDict()->GetErrorInfo()->GetMessage(), "");
    EXPECT_EQ(GetJZDZCodeDict()->GetProvinceNameList(), "江苏省\r\n");
    EXPECT_TRUE(GetJZDZCodeDict()->AddressCodeExist("320583100"));
}
