#include "DictFixture.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/globals/IUserConfig.h"

#include <QDir>

class CodeDictTest : public DictFixture { };

TEST_F(CodeDictTest, ServiceSharesReleasesAndReloads)
{
    ICodeDictService *service = GetCodeDictService();
    EXPECT_EQ(service->UpdateAllDict(0), 0);
    const Ref<ISDXMCodeDict> items = service->GetSDXMCodeDict();
    const Ref<IJSGSCodeDict> formulas = service->GetJSGSCodeDict();
    const Ref<ISIFUCodeDict> yesNo = service->GetSIFUCodeDict();
    EXPECT_TRUE(service->GetSDXMCodeDict() == items);

    EXPECT_EQ(service->UpdateAllDict(0), 0);
    EXPECT_FALSE(service->GetSDXMCodeDict() == items);
    EXPECT_EQ(items->GetNameByCode("0101"), "正常工资薪金"); // for who keeps it
    EXPECT_TRUE(service->GetJSGSCodeDict() == formulas);
    EXPECT_TRUE(service->GetSIFUCodeDict() == yesNo);
}

TEST_F(CodeDictTest, LooksUpWholeTextsInAnyLetterCase)
{
    m_system.ReplaceData("Configs/gjhdqGz.dat", R"({"gjhdqxxLb":[
        {"gjdm":"156","gjmc":"中国","gjjc":"中国"}, {"gjdm":"344","gjmc":"香港特别行政区","gjjc":"中国香港"},
        {"gjdm":"158","gjmc":"台湾","gjjc":"台湾"}, {"gjdm":"840","gjmc":"美国","gjjc":"USA"},
        {"gjdm":"841","gjmc":"美国","gjjc":"美"}, {"gjmc":null,"gjjc":"无"}]})");
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    EXPECT_EQ(countries->GetErrorInfo()->GetMessage(), "");
    EXPECT_EQ(countries->GetCodeByName("美国"), "841"); // of equal names the last one
    EXPECT_EQ(countries->IndexOfShortName("usa"), 3);
    EXPECT_TRUE(countries->GetCodeByName("usa").isNull());
    EXPECT_EQ(countries->GetCodeByAnyName("uSa"), "840");
    EXPECT_EQ(countries->GetCodeByAnyName(" USA"), QString(""));
    EXPECT_FALSE(countries->GetCodeByAnyName(" USA").isNull());
    EXPECT_EQ(countries->GetCodeOrName("840"), "美国");
    EXPECT_EQ(countries->GetCodeOrName("USA"), "840");
    EXPECT_TRUE(countries->GetCodeOrName("美").startsWith("84"));
    EXPECT_EQ(countries->GetShortNameByCode("158"), "中国台湾"); // whatever the file says
    EXPECT_FALSE(countries->GetNameByCode("").isNull());
    EXPECT_EQ(countries->GetCodeList(), "156\r\n344\r\n158\r\n840\r\n841\r\n\r\n");
    EXPECT_EQ(countries->UpdateDict(0), 0);
    EXPECT_EQ(Lines(countries->GetCodeList()).size(), 5);
    EXPECT_TRUE(countries->IsChinaName("香港特别行政区"));
    EXPECT_FALSE(countries->IsChinaName("某国"));
}

TEST_F(CodeDictTest, CountriesFitTheDocument)
{
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    const auto names = [&](const char *document) { return Lines(countries->GetRegionNameList(document)); };
    EXPECT_EQ(names("210"), QStringList({"中国香港", "中国澳门"}));
    EXPECT_EQ(names("201").size(), 249);
    EXPECT_EQ(names("208").size(), 245);
    EXPECT_FALSE(names("208").contains("中国台湾"));
    EXPECT_EQ(countries->GetShortName156(), "中国");
}

TEST_F(CodeDictTest, OneDamagedFileIsNamedAndLeavesTheOthersAlone)
{
    m_system.ReplaceData("Configs/gjhdqGz.dat", "{\"gjhdqxxLb\":");
    m_system.ReplaceData("Configs/JSGSConfig.dat", "no cipher text");
    EXPECT_EQ(GetGJDQCodeDict()->GetErrorInfo()->GetErrorText(), "解析国籍或地区文件异常，请联系主管税务机关。");
    EXPECT_EQ(GetGJDQCodeDict()->GetCodeList(), "");
    EXPECT_EQ(GetJSGSCodeDict()->GetErrorInfo()->GetCode(), 2000005);

    // Without formulas wages still have their tables; all else says what is missing.
    Money tax, rate, quickDeduction;
    const auto compute = [&](const char *item) {
        return GetJSGSCodeDict()->GetSeSlSskcs(item, tax, 5000, rate, quickDeduction, "202106", "1", {});
    };
    EXPECT_EQ(compute("0101"), 0);
    EXPECT_EQ(tax, Money(290));
    EXPECT_EQ(compute("0401"), -1);
    EXPECT_EQ(GetJSGSCodeDict()->GetErrorInfo()->GetCode(), 2000008);
    EXPECT_EQ(Lines(GetSDXMCodeDict()->GetCodeList()).size(), 51);
}

TEST_F(CodeDictTest, LeavesNoDecipheredCopyBehind)
{
    const QDir temporary = QFileInfo(GetBaseFuncs()->NewTempFileName(".~tmp")).dir(); // this process has one of its own
    EXPECT_EQ(GetJSGSCodeDict()->GetItemRate("0999", "202106"), Money::FromDouble(0.2));
    EXPECT_EQ(temporary.entryList(QDir::Files), QStringList());
}

TEST_F(CodeDictTest, IncomeItems)
{
    // There is no rule text in the database: the list is the program's own.
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    const QStringList codes = Lines(items->GetCodeList());
    EXPECT_EQ(codes.first(), "0100");
    EXPECT_EQ(codes.last(), "1099");
    EXPECT_TRUE(std::is_sorted(codes.begin(), codes.end()));
    EXPECT_EQ(items->GetNameByCode("0301"), "承包经营、承租经营"); // a former item
    EXPECT_EQ(items->GetNameByCode("0100"), "工资薪金所得");
    EXPECT_EQ(items->GetName0301(), "");
    EXPECT_EQ(items->GetCode0499() + items->GetName0499(), "0499其他非连续劳务报酬");
    EXPECT_EQ(items->GetZspmByCode("0707"), "101060701");
    EXPECT_EQ(items->GetZspmByAny("股权转让所得"), "101060905");
    EXPECT_FALSE(items->GetZspmByCode("0200").isNull());
    EXPECT_TRUE(items->GetZspmByCode("0301").isNull());

    EXPECT_FALSE(items->IsNonWageCode("0101"));
    EXPECT_FALSE(items->IsNonWageCode("0903"));
    EXPECT_TRUE(items->IsNonWageCode("0904"));
    const QString quoted = items->GetNonWageCodesQuoted(",", "'");
    EXPECT_TRUE(quoted.startsWith("'0200','0400',") && quoted.endsWith(",'1099'"));
    EXPECT_EQ(quoted.count(','), 36);
    EXPECT_EQ(items->GetNamesByCodes("0101,0500,9999"), "正常工资薪金,稿酬所得,");
    EXPECT_TRUE(items->GetSubItemValues("0000").isNull());
    EXPECT_FALSE(items->GetSubItemValues("0101").isNull());
}

TEST_F(CodeDictTest, IdentityDocuments)
{
    EnterCompany(1);
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    EXPECT_EQ(documents->GetCodeByName("身份证"), "201");
    EXPECT_EQ(documents->GetCodeByName("港澳居民居住证"), "237"); // a short name will do
    EXPECT_EQ(documents->GetCodeByName("特别证件"), "");
    EXPECT_EQ(documents->GetCodeOrName("特别证件"), "50");
    EXPECT_EQ(documents->IndexOfName("身份证"), 0);
    EXPECT_EQ(documents->IndexOfName("特别证件"), 12);
    const QStringList names = Lines(documents->GetNameList());
    EXPECT_EQ(names.size(), 12);
    EXPECT_FALSE(names.contains("特殊证件类型"));

    const std::pair<const char *, const char *> registrationTypes[] = {
        {"", "431"}, {"50", "431"}, {"99", "433"}, {"233", "433"}, {"299", "299"}, {"239", ""}, {"777", ""}};
    for (const auto &[code, type] : registrationTypes)
        EXPECT_EQ(documents->GetZRRDJZCLXByCode(code), type) << code;

    EXPECT_EQ(documents->GetCompanySpecialNo(), "50_XX123");
    EXPECT_EQ(documents->GetNon201CodesQuoted(",", "'"), "'227','210','213','237','238','208','233','239','240','241'");
    EXPECT_EQ(Lines(documents->GetNonIdCardNameList()).size(), 10);
    EXPECT_EQ(documents->GetRelatedNames("台湾居民来往大陆通行证"), "中华人民共和国台湾居民居住证");
    EXPECT_EQ(Lines(documents->GetRelatedNames("外国护照")).size(), 5);
    EXPECT_EQ(documents->GetRelatedNames("居民身份证"), "");
    EXPECT_EQ(documents->GetPersonNameByCode("291"), "出生医学证明");
    EXPECT_EQ(documents->IndexOfCode("291"), -1);
    EXPECT_EQ(documents->GetCode203() + documents->GetName203() + documents->GetName99(), "203外籍人编码");
    EXPECT_EQ(documents->GetSfdsfjyList().join(','), "201,227,210,213,237,238,233,50");
    EXPECT_FALSE(documents->IsNotCode201("-1"));
    EXPECT_TRUE(documents->IsNotCode201("227"));
}

TEST_F(CodeDictTest, FormulaOfForeignStaff)
{
    const struct {
        bool hasDomicile;
        bool isTreatyResident;
        bool isExecutive;
        const char *days;
        const char *formula;
    } cases[] = {
        {true, true, true, "9", "8"},    {false, true, false, "2", "4"},  {false, true, false, "5", "6"},
        {false, true, false, "0", ""},   {false, false, true, "0", "1"},  {false, false, true, "1", "3"},
        {false, false, false, "0", "0"}, {false, false, false, "1", "2"}, {false, false, false, "4", "7"},
        {false, false, true, "3", "5"},  {false, false, false, "2", ""},
    };
    const Ref<ISYGSCodeDict> formulas = GetSYGSCodeDict();
    for (const auto &c : cases)
        EXPECT_EQ(formulas->GetFormulaCode(c.hasDomicile, c.isTreatyResident, c.isExecutive, c.days), c.formula)
            << c.days;
    EXPECT_EQ(formulas->GetFormulaName8(), formulas->GetNameByCode("8"));
}

TEST_F(CodeDictTest, YesAndNo)
{
    const Ref<ISIFUCodeDict> yesNo = GetSIFUCodeDict();
    const std::pair<const char *, int> texts[] = {{"是", 1}, {"Yes", 1}, {"否", 0}, {"No", 0}, {"yes", -1}, {"es", -1},
                                                  {"e", -1}, {"o", -1},  {"|", -1}, {"", -1},  {"确定", 1}, {"正", -1}};
    for (const auto &[text, value] : texts)
        EXPECT_EQ(yesNo->ParseYesNoInt(text), value) << text;
    EXPECT_EQ(yesNo->GetTextOfCode("1"), "是");
    EXPECT_EQ(yesNo->GetTextOfCode("x"), "－请选择－");
    EXPECT_TRUE(yesNo->GetTextOfCode("").isNull());
    yesNo->SetYesText("有");
    (void)yesNo->UpdateDict(0);
    EXPECT_EQ(yesNo->GetTextList(), "－请选择－\r\n有\r\n否"); // no empty choice at the end
}

TEST_F(CodeDictTest, DivisionsAndTreatyRates)
{
    const Ref<IXZQHDMCodeDict> divisions = GetXZQHDMCodeDict();
    EXPECT_EQ(divisions->GetFullName("320583"), "江苏省  苏州市");
    EXPECT_EQ(divisions->GetFullName("329900"), "江苏省");
    EXPECT_EQ(divisions->GetFullName("310115"), "上海市");
    EXPECT_EQ(divisions->IndexOfCode("# 省级"), -1);

    const Ref<IXDSLCodeDict> rates = GetXDSLCodeDict();
    EXPECT_EQ(rates->GetRatesCommaText("0600", "202106"), "5.00,6.00,7.00,7.50,8.00,9.00,10.00,12.50,15.00,25.00");
    EXPECT_EQ(rates->IndexOfRate("7.50", "0701", "202106"), 3);
    EXPECT_EQ(rates->IndexOfRate("6.00", "0701", "202106"), -1);
    EXPECT_TRUE(rates->GetRatesText("0101", "202106").isNull());
}

TEST_F(CodeDictTest, ParametersOfTheMonth)
{
    EnterCompany(7);
    GlobalSystemBusinessInfo()->SetSDYF("201912");
    SetRule(7, "pjgzxxGz", R"({"ypjgzLb":[{"yxqq":"2019-01-01","yxqz":"2019-12-31","pjgz":"8000.5"},
                                          {"yxqq":"20200101","yxqz":"20201231","pjgz":9000}]})");
    SetRule(7, "njxxGz", R"({"njsxLb":[{"yxqq":"20190101","yxqz":"20201231","njsx":"x"}]})");
    SetRule(7, "cjrjmsxGz", R"({"jmsxLb":[{"yxqq":"2019-12-01","yxqz":"2019-12-31","jmsx":"6000"}]})");
    SetRule(7, "zfgjjnjjyxxGz",
            R"({"zfgjjnjjygzLb":[{"swjgDm":"13201","jygz":"5"},{"swjgDm":"13100000000","jygz":"1"}]})");

    // The rule text of the housing fund is missing: its limit is 0, all others are there.
    const Ref<IZHCSCodeDict> parameters = GetZHCSCodeDict();
    EXPECT_EQ(parameters->GetErrorInfo()->GetCode(), ecException);
    EXPECT_TRUE(parameters->GetErrorInfo()->GetMessage().contains("gjjxxGz"));
    EXPECT_EQ(parameters->GetZYKCGJJ(), Money());
    EXPECT_EQ(parameters->GetDDZGPJGZ(), Money::FromDouble(8000.5));
    EXPECT_EQ(parameters->GetDDZGNDPJGZ(), Money(96006)); // no yearly list: twelve months
    EXPECT_EQ(parameters->GetYZSFYKCS(), Money(5000));
    EXPECT_EQ(parameters->GetWZSFYKCS(), Money(5000));
    EXPECT_EQ(parameters->GetSYJKBXKCSX(), Money(200));
    EXPECT_EQ(parameters->GetTDHYSYJKBXKCSX(), Money(2400));
    EXPECT_EQ(parameters->GetCJRJMSX(), Money(6000));
    EXPECT_EQ(parameters->GetZFGJJNJJYGZ(), 1);

    EXPECT_EQ(parameters->GetDDZGPJGZBySDYF("202003"), Money(9000));
    EXPECT_EQ(parameters->GetDDZGPJGZBySDYF("202103"), Money::FromDouble(8000.5)); // no row: as now
    EXPECT_EQ(parameters->GetDDZGPJGZ_YXQQ("201905"), "20190101");
    EXPECT_EQ(parameters->GetDDZGPJGZ_YXQZ("202005"), "20201231");
    EXPECT_EQ(parameters->GetDDZGPJGZ_YXQZ("202105"), "");

    EnterCompany(7, "14403000000");
    EXPECT_EQ(parameters->UpdateDict(0), -1);
    EXPECT_EQ(parameters->GetZFGJJNJJYGZ(), 2); // a region without a rule
}

TEST_F(CodeDictTest, RuleTextsThatShipCoverThePresentMonth)
{
    EnterCompany(1);
    for (const QFileInfo &rule : QDir(m_system.Installation() + "/data/practice/rules").entryInfoList({"*.json"})) {
        QFile file(rule.filePath());
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        SetRule(1, rule.baseName().toUtf8(), file.readAll());
    }
    const Ref<IZHCSCodeDict> parameters = GetZHCSCodeDict();
    EXPECT_EQ(parameters->GetErrorInfo()->GetMessage(), "");
    EXPECT_GT(parameters->GetDDZGPJGZ(), Money(12000));
    EXPECT_EQ(parameters->GetDDZGNDPJGZ(), parameters->GetDDZGPJGZ() * 12);
    EXPECT_GT(parameters->GetZYKCGJJ(), Money(4000));
    EXPECT_GT(parameters->GetCJRJMSX(), Money());
}

TEST_F(CodeDictTest, RuleTextsOfOtherCompanies)
{
    GlobalSystemBusinessInfo()->SetSDYF("202106");
    const auto rule = [](int limit) {
        return QStringLiteral(R"({"njsxLb":[{"yxqq":"20210101","yxqz":"20211231","njsx":"%1"}]})").arg(limit).toUtf8();
    };
    SetRule(1, "njxxGz", rule(100), "2021-01-01 00:00:00");
    SetRule(2, "njxxGz", rule(200), "2021-03-01 00:00:00");
    SetRule(3, "gjjxxGz", "{}");
    const auto annuity = [&](int company) {
        EnterCompany(company);
        (void)GetCodeDictService()->UpdateAllDict(0);
        return GetZHCSCodeDict()->GetZYKCNJBySDYF("202106");
    };
    EXPECT_EQ(annuity(1), Money(100));
    EXPECT_EQ(annuity(4), Money(200)); // it has none at all: the newest of any company
    EXPECT_EQ(annuity(3), Money()); // it has others: this one was not meant for it
}

TEST_F(CodeDictTest, MatchesCaptionsOfAnImport)
{
    const QString path = m_system.User() + "/fields.xml";
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(R"(<?xml version="1.0"?><fields><f FieldName="XM" BaseCaption="姓名"/>
        <f FieldName="ZZHM" BaseCaption="证件号码"><e ExCaption="身份证号"/><e ExCaption="ID No"/></f>
        <f FieldName="SRE" BaseCaption="本期收入"/></fields>)");
    file.close();

    const Ref<IInterLigentMatchDict> fields = GetCodeDictService()->GetInterLigentMatchDict();
    EXPECT_FALSE(fields->LoadFromFile(path + "x"));
    ASSERT_TRUE(fields->LoadFromFile(path));
    (void)fields->SetMatchSection("Import7");
    const auto match = [&](const char *caption) {
        const IMatchDictItem *item = fields->Match(caption);
        return item ? item->GetFieldName() + QString::number(item->GetMatchKind()) : QString();
    };
    EXPECT_EQ(match("姓名"), "XM2");
    EXPECT_EQ(match("id no"), "ZZHM3");
    EXPECT_EQ(match("姓名（必填）"), "XM4");
    EXPECT_EQ(match("工号"), QString());
    EXPECT_EQ(match(""), QString()); // a column without a heading belongs to no field

    // The user says that income is meant; that holds from now on, also after a restart.
    fields->SetMatch("姓名", "SRE", "姓名");
    EXPECT_EQ(match("姓名"), "SRE1");
    fields->Save();
    EXPECT_EQ(GlobalUserConfig()->ReadValue("Import7", "SRE", {}), "姓名");
    EXPECT_EQ(GlobalUserConfig()->ReadValue("Import7", "XM", {}), "Empty");
    ASSERT_TRUE(fields->LoadFromFile(path));
    EXPECT_EQ(fields->FindByFieldName("XM")->GetMatchedCaption(), "");
    EXPECT_EQ(match("姓名"), "SRE1");

    // Another company has made no choices yet, and doesn't get those of the first.
    (void)fields->SetMatchSection("Import8");
    EXPECT_EQ(match("姓名"), "XM2");
    fields->Save();
    EXPECT_EQ(GlobalUserConfig()->ReadValue("Import8", "SRE", {}), "");

    fields->GetItem(0)->SetBaseCaption("员工姓名 <新>");
    fields->UpdateDict();
    ASSERT_TRUE(fields->LoadFromFile(path));
    EXPECT_EQ(fields->GetCount(), 3);
    EXPECT_EQ(match("员工姓名 <新>"), "XM2");
    EXPECT_EQ(match("ID No"), "ZZHM3");
}
