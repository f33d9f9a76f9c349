#include "DictFixture.h"

class FixedDictTest : public DictFixture { };

template <class I>
static bool HasEntries(I &dict)
{
    if constexpr (std::is_base_of_v<IBaseCodeDict, I>)
        return !dict.GetCodeList().isEmpty() && !dict.GetNameList().isEmpty()
            && dict.GetErrorInfo()->GetMessage().isEmpty();
    else
        return true;
}
static bool HasEntries(IZXFJKCCodeDict &dict)
{
    return dict.GetCode0201() == "0201";
}
static bool HasEntries(IEduPhaseCodeDict &dict)
{
    return !dict.GetPhaseCodeList().isEmpty();
}
static bool HasEntries(IJMXXYHCodeDict &dict)
{
    return !dict.GetItemCodeList(0, {}).isEmpty();
}
static bool HasEntries(IJMXXCodeDict &dict)
{
    return dict.GetEnabled() && !dict.GetTreatyCodes().isEmpty();
}
static bool HasEntries(IJZDZCodeDict &dict)
{
    return !dict.GetProvinceCodeList().isEmpty();
}

TEST_F(FixedDictTest, EveryDictionaryThatShipsHasEntries)
{
    EnterCompany(1);
    for (const QFileInfo &rule : QDir(m_system.Installation() + "/data/practice/rules").entryInfoList({"*.json"})) {
        QFile file(rule.filePath());
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        SetRule(1, rule.baseName().toUtf8(), file.readAll());
    }
#define CODE_DICT(name, atMonthSwitch) EXPECT_TRUE(HasEntries(*Get##name##CodeDict())) << #name;
#include "interfaces/dictionaries/CodeDictionaries.def"
    EXPECT_FALSE(GetPelliskoDownLoadUrlCodeDict()->GetAppUrl().isEmpty());
    EXPECT_FALSE(GetPelliskoDownLoadUrlCodeDict()->GetWebUrl().isEmpty());
    EXPECT_EQ(GetTaxDeductCodeDict()->GetName0200(), "专项附加扣除");
}

TEST_F(FixedDictTest, QualificationsOfTheYear)
{
    const Ref<IJNRYZYZGCodeDict> skilled = GetJNRYZYZGCodeDict();
    const Ref<IZYJSRYZYZGCodeDict> professional = GetZYJSRYZYZGCodeDict();
    const std::tuple<const char *, int, int> years[] = {
        {"2020", 221, 79}, {"2021", 235, 86}, {"2099", 235, 86}, {"2100", 221, 79}, {"", 221, 79}};
    for (const auto &[year, skilledCount, professionalCount] : years) {
        EXPECT_EQ(Lines(skilled->GetValidNameList(year)).size(), skilledCount) << year;
        EXPECT_EQ(Lines(professional->GetValidNameList(year)).size(), professionalCount) << year;
    }
    EXPECT_FALSE(skilled->GetNameByCode("28600").isNull()); // a stored code has its name in every year
    // These two and the rents share an identifier.
    EXPECT_FALSE(As<IZYJSRYZYZGCodeDict>(skilled) || As<IJNRYZYZGCodeDict>(GetZFZJDKJECodeDict()));
}

TEST_F(FixedDictTest, CodesOfTheirOwn)
{
    const Ref<IDKFSCodeDict> loans = GetDKFSCodeDict();
    loans->SetFundLoanCode("9");
    EXPECT_EQ(loans->GetFundLoanCode() + loans->GetNameByCode("1"), "9公积金贷款");
    EXPECT_EQ(loans->UpdateDict(0), 0);
    EXPECT_EQ(loans->GetFundLoanCode(), "1");
    EXPECT_EQ(Lines(loans->GetCodeList()).size(), 3);

    const Ref<ISSSYCodeDict> reasons = GetSSSYCodeDict();
    EXPECT_EQ(reasons->CodeListByNameList("任职受雇,没有,转让财产,"), "10,30");
    EXPECT_EQ(reasons->NameListByCodeList("90"), "其他");
    EXPECT_EQ(reasons->CodeListByNameList(""), "");

    const Ref<IYXLZJZECodeDict> donations = GetYXLZJZECodeDict();
    EXPECT_EQ(donations->GetDeductionRatio(donations->GetCodeByName("混合")), "0.00");
    EXPECT_TRUE(donations->GetDeductionRatio("9").isNull());
    EXPECT_EQ(donations->IndexOfFullDeduction(), 1);

    const Ref<IDYBASJLBCodeDict> filings = GetDYBASJLBCodeDict();
    EXPECT_EQ(As<IBusinessObject>(filings.Get())->GetPropValueByName("JSRG_BASE"), "DYBA0301");
    EXPECT_EQ(filings->GetNameByCode(filings->GetSSGS_XZXGP()), "上市公司-限制性股票");

    const Ref<IXTCSCodeDict> parameters = GetXTCSCodeDict();
    EXPECT_EQ(parameters->GetQzsbbsName() + parameters->GetNRByCode("QZSBBS"), "强制申报标识N");
    EXPECT_EQ(parameters->GetHqsbName() + parameters->GetHqsbValue(), "");

    const Ref<IEduPhaseCodeDict> education = GetEduPhaseCodeDict();
    EXPECT_EQ(education->GetPhaseNameByCode("30") + education->GetDegreeNameByCode("30"), "高中阶段教育大学专科");
    EXPECT_EQ(education->GetDegreeCodeByName("义务教育"), "");
    EXPECT_TRUE(education->GetNameByCode("10").isNull());
    EXPECT_EQ(education->IndexOfDegreeCode("14"), 2);
}
