#include "DictFixture.h"

// Dictionaries from files of the installation and from rule texts.
class HandedDownDictTest : public DictFixture { };

TEST_F(HandedDownDictTest, ValidAndWithdrawnEntries)
{
    EnterCompany(5);
    const char *rows = R"({"gzLb":[{"dm":" 102 ","mc":"工行","xybz":" y "}, {"dm":"313","mc":"旧行","xybz":"N"},
                                   {"dm":"314","mc":"无标志"}, {"dm":"0101","mc":"养老","sjdm":"0100","xybz":"Y"}]})";
    m_system.ReplaceData("Configs/khyhGz.dat", rows);
    const Ref<IBanksCodeDict> banks = GetBanksCodeDict();
    EXPECT_EQ(banks->GetCodeList(), "102\r\n0101\r\n");
    EXPECT_EQ(banks->GetValidNames(), "工行\r\n养老\r\n");
    EXPECT_EQ(banks->GetNameByCode("314"), "无标志"); // withdrawn: still shown, no longer offered
    EXPECT_TRUE(banks->GetCodeByName("旧行").isNull());
    EXPECT_EQ(banks->IndexOfValidCode("313"), -1);
    EXPECT_EQ(banks->UpdateDict(0), 0);
    EXPECT_EQ(Lines(banks->GetValidCodes()).size(), 2);

    SetRule(5, "zxkcdmGz", rows);
    const Ref<ITaxDeductCodeDict> kinds = GetTaxDeductCodeDict();
    EXPECT_EQ(kinds->GetCodeList(), " 102 \r\n313\r\n314\r\n"); // parts of a kind are no kinds
    EXPECT_EQ(kinds->GetValidCodes(), "");
    EXPECT_EQ(kinds->GetName0100(), "");

    // Another company has rules, but none of this kind: it doesn't keep those of the first.
    SetRule(6, "njxxGz", "{}");
    EnterCompany(6);
    EXPECT_EQ(GetCodeDictService()->UpdateAllDict(0), 0);
    EXPECT_EQ(GetTaxDeductCodeDict()->GetCodeList(), "");

    const Ref<IRelationShipCodeDict> relations = GetRelationShipCodeDict();
    EXPECT_EQ(relations->GetCodeByName("配偶"), relations->GetSpouseCode());
    EXPECT_EQ(Lines(relations->GetValidCodes()).size(), 9);
    EXPECT_EQ(relations->IndexOfElderCode("6"), 1);
    EXPECT_EQ(relations->IndexOfElderCode("2"), -1);
    EXPECT_EQ(relations->GetElderNameList(), "父母\r\n祖（外祖）父母\r\n");
}

TEST_F(HandedDownDictTest, ConsolidatedDeclarationIsOpenedForTheCompanyAlone)
{
    SetRule(1, "hzsbktxx", R"({"hzsbktxxLb":["0400","0500","0999x"]})");
    EnterCompany(2);
    EXPECT_FALSE(GetHZSBKTXXCodeDict()->IsItemOpened("0400"));
    EnterCompany(1);
    (void)GetCodeDictService()->UpdateAllDict(0);
    const Ref<IHZSBKTXXCodeDict> opened = GetHZSBKTXXCodeDict();
    EXPECT_EQ(opened->GetCodeList(), "0400\r\n0401\r\n0402\r\n0403\r\n0499\r\n0500\r\n0501\r\n0999x\r\n");
    EXPECT_EQ(opened->GetNameByCode("0501"), "稿酬所得");
    EXPECT_EQ(opened->GetNameByCode("0999x"), "");
    EXPECT_FALSE(opened->IsItemOpened("0101"));
}

TEST_F(HandedDownDictTest, RentOfTheYearOrTheNewestBefore)
{
    const auto maximum = [&](const char *month) {
        GlobalSystemBusinessInfo()->SetSDYF(month);
        GlobalSystemBusinessInfo()->SetSDNF(QString(month).left(4));
        (void)GetCodeDictService()->UpdateAllDict(0);
        return GetZFZJDKJECodeDict()->GetMaxAmount();
    };
    EXPECT_EQ(maximum("202306"), Money(1500));
    EXPECT_EQ(GetZFZJDKJECodeDict()->IndexOfName("北京市"), 0); // no remark is a city
    EXPECT_EQ(GetZFZJDKJECodeDict()->GetAmountByCode("110000"), Money(1500));
    EXPECT_EQ(GetZFZJDKJECodeDict()->GetAmountByCode("654000"), Money(800));
    m_system.ReplaceData("Configs/ZFZJDKJE_2021.dat", "# 城市\n上海市|310000|1800.50\r\n乙|2|x\n");
    EXPECT_EQ(maximum("202306"), Money::FromDouble(1800.5));
    EXPECT_EQ(GetZFZJDKJECodeDict()->GetCodeList(), "310000\r\n2\r\n");
    EXPECT_EQ(GetZFZJDKJECodeDict()->GetAmountByCode("2"), Money());
    EXPECT_EQ(GetZFZJDKJECodeDict()->GetAmountByCode("110000"), Money());
    EXPECT_EQ(maximum("202006"), Money(1500));
    EXPECT_EQ(maximum("201806"), Money());
}

TEST_F(HandedDownDictTest, HelpTextsFollowTheField)
{
    const QString path = m_system.User() + "/help.xml";
    const auto write = [&](const QByteArray &text) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(text);
    };
    write(R"(<x><a Caption="名称" PropName="NSRMC" Hint="甲&lt;"/><a Caption="名称二" PropName="NSRMC_0101" Hint="乙">
        <b/><b Hint="丙"/><b Hint="丁"/></a><a Caption="自定义" PropName="ZDYL1" Hint="戊"/></x>)");
    const Ref<IFollowHelpCodeDict> help = GetFollowHelpCodeDict();
    EXPECT_FALSE(help->HintByPropName("SR", "0701FL").isEmpty()); // what ships
    ASSERT_EQ(help->ReLoadDict(path), 0);
    EXPECT_EQ(help->HintByPropName("NSRMC", ""), "甲<");
    EXPECT_EQ(help->HintByPropName("nsrmc", "0101"), "丙");
    EXPECT_EQ(help->HintByPropName("NSRMC", "0102"), "甲<");
    EXPECT_EQ(help->SetCustomPropName("没有", "X"), -1);
    EXPECT_EQ(help->SetCustomPropName("名称", "X"), 0); // not the user's own column: it stays
    EXPECT_EQ(help->SetCustomPropName("自定义", "BZ9"), 0);
    EXPECT_EQ(help->Save(), 0);
    ASSERT_EQ(help->ReLoadDict(path), 0);
    EXPECT_EQ(help->GetCodeList(), "NSRMC\r\nNSRMC_0101\r\nBZ9\r\n");
    EXPECT_EQ(help->HintByPropName("BZ9", ""), "戊");

    write("<x><a PropName=\"NSRMC\" Hint=\"甲\"/><a");
    EXPECT_EQ(help->ReLoadDict(path), -1);
    EXPECT_TRUE(help->GetErrorInfo()->GetMessage().contains(path));
    EXPECT_TRUE(help->HintByPropName("NSRMC", "").isNull());
}

TEST_F(HandedDownDictTest, EachDamagedFileIsNamed)
{
    const auto message = [](const auto &dict) { return dict->GetErrorInfo()->GetMessage(); };
    GlobalSystemBusinessInfo()->SetSDNF("2018"); // there is no file of rents so old
    for (const char *file : {"xlGz", "khyhGz", "JMXXYH", "AppDownLoad", "FollowHelp"})
        m_system.ReplaceData(QString("Configs/%1.dat").arg(file), "{");
    m_system.ReplaceData("Configs/JSGSConfig.dat", ""); // what a full disk leaves
    m_system.ReplaceData("Configs/gjhdqGz.dat", R"({"gjhdqxxLb":[{"gjdm":"156","gjmc":"中国"}]})");
    EXPECT_TRUE(message(GetJSGSCodeDict()).contains("JSGSConfig.dat"));
    EXPECT_TRUE(message(GetGJDQCodeDict()).contains("gjhdqGz.dat"));
    EXPECT_TRUE(message(GetXELICodeDict()).contains("学历字典"));
    EXPECT_TRUE(message(GetBanksCodeDict()).contains("开户银行信息文件"));
    EXPECT_TRUE(message(GetJMXXYHCodeDict()).contains("JMXXYH.dat"));
    EXPECT_TRUE(message(GetPelliskoDownLoadUrlCodeDict()).contains("AppDownLoad.dat"));
    EXPECT_TRUE(message(GetFollowHelpCodeDict()).contains("FollowHelp.dat"));
    EXPECT_TRUE(message(GetZFZJDKJECodeDict()).contains("ZFZJDKJE_2018.dat"));
    EXPECT_EQ(GetPelliskoDownLoadUrlCodeDict()->GetAppUrl(), "");
    EXPECT_EQ(message(GetRelationShipCodeDict()), "");
}
