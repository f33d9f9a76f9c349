/*
 * Saves deduction rows through their headers against a database and checks what is kept, what is
 * refused and with which message. A row is written as a kind, such as ZNJY, followed by NAME=value
 * pairs that replace single values of the fixture's row. Collect takes a person, a year and such
 * rows, and gives back an empty string on success or the message of the refusal. Sums then reads
 * what is stored for a person: "-" stands for nothing at all, an empty string for a header whose
 * rows no longer count. m_share is fixture state that outlives a call, so a test sets or clears it
 * before the next Collect that depends on it.
 */
#include "DeductionsTest.h"
#include "interfaces/database/IDBMechanism.h"

namespace {

TEST_F(DeductionsTest, KeepsEveryValue)
{
    INsrItem *const person = Employee();
    m_share = "1500";
    for (const char *text : {"ZNJY", "YYZH", "XLJY", "FXLJY",
                             "ZFDK SYD_SCHKRQ=2021-01-01 SYD_DKQX=99 SYD_JRJGMC=农业银行", "SYLR", "GTSYR", "DBYL"}) {
        SCOPED_TRACE(text);
        // Only the first word names the kind: "ZFDK SYD_SCHKRQ=2021-01-01 ..." gives "ZFDK". The
        // rest is for Row.
        const Group group = GroupOf(QString(text).section(u' ', 0, 0));
        const Ref<IKRV_ZXFJKC_SBZB> header = Header(group.manager, person, "2025");
        // Two kinds can share one header, which then keeps them in separate lists. The reloaded
        // header has to be asked for the same list, or the row seems lost.
        IItems *const rows = group.isOther ? header->GetOtherDetails() : header->GetDetails();
        rows->Add(Row(text).Get());
        header->SetNSRSF("20");
        header->SetYKCJE(Money(1500));
        ASSERT_TRUE(header->SaveHeader()) << header->ErrorInfo()->GetMessage().toStdString();
        Ref<IKRV_ZXFJKC_SBZB> stored;
        ASSERT_EQ(group.manager->LoadHeader("2025", person, stored), 0);
        ASSERT_NE(stored.Get(), nullptr);
        const auto *const before = rows->At<IKRV_ZXFJKC_SBMXB>(0);
        const auto *const after =
            (group.isOther ? stored->GetOtherDetails() : stored->GetDetails())->At<IKRV_ZXFJKC_SBMXB>(0);
        ASSERT_NE(after, nullptr);
        // Both rows have the same type, so one index means the same property in each. A property
        // added to the type later is compared without a change here.
        for (int index = 0; index < before->GetPropCount(); ++index) {
            // The fixture numbers more than a kind has.
            const QString name = before->GetPropName(index);
            if (!QStringList{"ZNZZHM", "ZZHM", "HZZZHM", "ZSBH", "ZSMC"}.contains(name)) {
                EXPECT_EQ(after->GetPropValue(index), before->GetPropValue(index)) << name.toStdString();
            }
        }
    }
}

TEST_F(DeductionsTest, RefusesWhatTheLawDoesntAllow)
{
    // A case names only what differs from the year 2025 and an empty share. The number in a
    // message is the row's place in the list: {"ZNJY", "ZNJY GX=5"} is refused for row 2. Two
    // GTSYR rows lower the limit from 1500.00 to 1000.00, so 1000.01 is a cent too much.
    const struct {
        QStringList rows;
        const char *message, *year = "2025", *share = "";
    } cases[] = {
        {{"ZNJY ZNXM="}, "【子女教育】第1行：【子女姓名】未填写，请检查"},
        {{"ZNJY", "ZNJY GX=5"}, "【子女教育】第2行：【关系】不正确，请检查"},
        {{"ZNJY JDXX="}, "【子女教育】第1行：【就读学校名称】未填写，请检查"},
        {{"ZNJY SJYRQQ=2013-01-01"}, "【子女教育】第1行：【受教育日期起】必须晚于【出生日期】"},
        {{"ZNJY FPBL=60"}, "【子女教育】第1行：【本人扣除比例】不正确，请检查"},
        {{"ZNJY ZNZZLX=208"}, "【子女教育】第1行：证件类型与国籍(地区)不匹配，请确认。"},
        {{"ZNJY ZNZZHM=T1", "ZNJY ZNZZHM=T1"}, "【子女教育】第2行：与第1行重复，请检查"},
        {{"YYZH ZNCSNY=2020-01-01"}, "【3岁以下婴幼儿照护】第1行：该扣除年度不支持采集3岁以下婴幼儿照护。", "2021"},
        {{"SYLR CSRQ=1970-05-10"}, "【赡养老人】第1行：扣除有效期起不能晚于扣除有效期止。"},
        {{"SYLR"}, "【赡养老人】【本年度月扣除金额】不能超过1500.00元。", "2025", "1600"},
        {{"SYLR", "GTSYR", "GTSYR"}, "【赡养老人】【本年度月扣除金额】不能超过1000.00元。", "2025", "1000.01"},
        {{"FXLJY ZSQDSJ=2024-05-01"}, "【职业资格继续教育】第1行：【发证(批准)日期】不在当前扣除年度，请检查"},
        {{"FXLJY ZSMC=13500"}, "【职业资格继续教育】第1行：【证书名称】不再支持采集“会计从业资格”证书"},
        {{"ZFZJ ZLRQZ=2025-06-30", "ZFZJ ZLRQQ=2025-06-01"}, "【住房租金】第2行：租赁期不能重叠。"},
        {{"ZFDK SFJKR=0"}, "【住房贷款】第1行：本人非借款人的，必须录入配偶信息"},
        {{"ZFDK GJJ_DKQX=0"}, "【住房贷款】第1行：【贷款期限(月数)】未填写，请检查"},
        {{"DBYL GRFDJE=60000"}, "【大病医疗】第1行：【个人负担金额】不能大于【医疗支出总金额】"},
    };
    for (const auto &c : cases) {
        // A new person for each case, so that rows of one case can't cause the refusal in another.
        INsrItem *const person = Employee();
        m_share = c.share;
        EXPECT_EQ(Collect(person, c.year, c.rows), QString(c.message));
        EXPECT_EQ(Sums(person, QString(c.year) + "12"), "-") << c.message; // nothing is stored
    }

    INsrItem *const tenant = Employee();
    // The rent has to be stored first: the loan is refused because of it, not for its own values.
    ASSERT_EQ(Collect(tenant, "2025", {"ZFZJ"}), QString());
    EXPECT_EQ(Collect(tenant, "2025", {"ZFDK"}), "纳税人已经采集了住房租金扣除信息，不能再采集住房贷款扣除信息。");
    // Cells are checked alone: the neighbours may still be empty.
    const Ref<IKRV_ZXFJKC_SBMXB> row = GetZXFJKCZNJYManager()->NewDetail();
    row->SetZNXM("小林");
    EXPECT_EQ(row->Verify("VERIFY_PROP=ZNXM;"), 0);
    EXPECT_EQ(row->Verify("VERIFY_PROP=GX;"), -1);
}

TEST_F(DeductionsTest, LooksAtTheOtherPersonsOfTheCompany)
{
    INsrItem *const father = Employee(), *const mother = Employee();
    // The father's part and the mother's 50 pass 100 together. K1 and k1 count as one child, so
    // the numbers are compared without regard to case.
    ASSERT_EQ(Collect(father, "2025", {"ZNJY ZNZZHM=K1"}), QString());
    EXPECT_EQ(
        Collect(mother, "2025", {"ZNJY ZNZZHM=k1 FPBL=50"}), // the same child
        QStringLiteral("【子女教育】子女【小林】的扣除比例与【%1】采集的合计超过100%，请检查。").arg(father->XM()));
    EXPECT_EQ(Sums(mother, "202512"), "-");

    // Even shares are rounded up, by a cent in all.
    m_share = "666.67";
    // Three times 666.67 is 2000.01, a cent above 2000.00, and the third sibling must still be
    // accepted. The number E1 makes it the same elder for all three.
    for (int sibling = 0; sibling < 3; ++sibling)
        EXPECT_EQ(Collect(Employee(), "2022", {"SYLR ZZHM=E1", "GTSYR", "GTSYR"}), QString());
    // Without a share and without GTSYR rows the next person claims E1 as an only child, which
    // contradicts the three siblings already stored.
    m_share.clear();
    EXPECT_TRUE(Collect(Employee(), "2022", {"SYLR ZZHM=E1"}).contains("独生子女"));

    // One refused header leaves what else the transaction holds.
    IDBMechanism *const database = GlobalDKDJMechanism();
    INsrItem *const third = Employee();
    // The outer transaction spans one good and one refused save. If the refusal rolled back more
    // than its own work, the row of the third person would be gone after the commit.
    database->BeginTransaction();
    EXPECT_EQ(Collect(third, "2025", {"ZNJY"}), QString());
    EXPECT_NE(Collect(mother, "2025", {"ZNJY ZNZZHM=K1"}), QString());
    EXPECT_TRUE(database->Commit()) << database->LastError().toStdString();
    EXPECT_EQ(Sums(third, "202512"), "ZNJY 24000.00");
    EXPECT_EQ(Sums(mother, "202512"), "-");
}

// A couple has one home: both stand in the register, and one has named the other.
TEST_F(DeductionsTest, LooksAtTheSpousesHome)
{
    // The message is what she gets, as he saves first; %1 becomes his name. Two halves of a loan
    // make 100% and pass. Rents pass in different cities, or when one ends on 2025-05-31 and the
    // other begins on 2025-06-01.
    const struct {
        QStringList his, hers;
        const char *message;
    } cases[] = {
        {{"ZFDK"}, {"ZFZJ"}, "【住房租金】配偶【%1】已采集住房贷款，夫妻双方不能分别扣除住房贷款和住房租金。"},
        {{"ZFZJ"}, {"ZFDK"}, "【住房贷款】配偶【%1】已采集住房租金，夫妻双方不能分别扣除住房贷款和住房租金。"},
        {{"ZFDK"}, {"ZFDK KCBL=50 SFHQST=1"}, "【住房贷款】住房贷款的扣除比例与配偶【%1】采集的合计超过100%，请检查。"},
        {{"ZFDK KCBL=50 SFHQST=1"}, {"ZFDK KCBL=50 SFHQST=1"}, ""},
        {{"ZFZJ"}, {"ZFZJ"}, "【住房租金】配偶【%1】已采集同一工作城市的住房租金，只能由一方扣除。"},
        {{"ZFZJ"}, {"ZFZJ GZCS=310000"}, ""},
        {{"ZFZJ ZLRQZ=2025-05-31"}, {"ZFZJ ZLRQQ=2025-06-01"}, ""},
    };
    for (const auto &c : cases) {
        INsrItem *const husband = Employee(), *const wife = Employee();
        // Only her record names the other; he gets none of his own, so the couple must be found
        // from one side.
        const Ref<IKRV_ZXFJKC_JTCY> family = GetZXFJKCJTCYManager()->NewFamilyRecord();
        family->SetPerson(wife, "2025");
        family->SetHasSpouse(true);
        for (const auto &[name, value] : {std::pair{"XM", husband->XM()},
                                          {"ZZLX", husband->ZZLX()},
                                          {"ZZHM", husband->ZZHM()},
                                          {"GJDQ", QString("156")}})
            family->SetPropValueByName(name, value);
        ASSERT_EQ(GetZXFJKCJTCYManager()->SaveFamilyRecord(family.Get()), 0);
        ASSERT_EQ(Collect(husband, "2025", c.his), QString());
        EXPECT_EQ(Collect(wife, "2025", c.hers), QString(c.message).replace("%1", husband->XM()));
        // True for the first two cases only, loan against rent in either order. The others are
        // accepted or set the same kind against itself.
        if (*c.message && c.his[0].section(' ', 0, 0) != c.hers[0].section(' ', 0, 0)) {
            // He has no spouse in his own record, but she has named him; or does so later.
            INsrItem *const other = Employee(), *const his = Employee();
            ASSERT_EQ(Collect(other, "2025", c.hers), QString());
            family->SetPerson(other, "2025");
            // The record now belongs to another woman and carries the number of another man, but
            // still the first husband's name. The refusal below therefore can't depend on the
            // name.
            family->SetPropValueByName("ZZHM", his->ZZHM());
            ASSERT_EQ(GetZXFJKCJTCYManager()->SaveFamilyRecord(family.Get()), 0);
            EXPECT_TRUE(Collect(his, "2025", c.his).contains("夫妻双方不能分别扣除"));
            // Without the spouse his home can be stored. Naming him again would then join two
            // homes that exclude each other, so this time the family record is what gets refused.
            family->SetHasSpouse(false);
            ASSERT_EQ(GetZXFJKCJTCYManager()->SaveFamilyRecord(family.Get()), 0);
            ASSERT_EQ(Collect(his, "2025", c.his), QString());
            family->SetHasSpouse(true);
            EXPECT_EQ(GetZXFJKCJTCYManager()->SaveFamilyRecord(family.Get()), -1);
        }
    }
}

// How old somebody is follows from his resident card.
TEST_F(DeductionsTest, BelievesTheResidentCard)
{
    INsrItem *const person = Employee();
    // Characters 7 to 14 of the card, 20230101, win over the entered 2024-06-01. The sum is that
    // of a full year with either date, so the stored date is the real proof.
    ASSERT_EQ(Collect(person, "2025",
                      {"YYZH ZNZZLX=201 ZNCSNY=2024-06-01 ZNZZHM=" + WithCheckCharacter("110105202301017010")}),
              QString());
    EXPECT_EQ(Sums(person, "202512"), "YYZH 24000.00");
    EXPECT_EQ(Header(GetZXFJKCYYZHManager(), person, "2025")->GetDetails()->At<IKRV_ZXFJKC_SBMXB>(0)->ZNCSNY(),
              QDate(2023, 1, 1));
}

TEST_F(DeductionsTest, ReportedRowsGoOnlyByAReport)
{
    INsrItem *const person = Employee();
    // JLID marks the first row as reported, the second has none. After the list is cleared the
    // second vanishes at once, while the first stays as a deletion still to be reported.
    ASSERT_EQ(Collect(person, "2025", {"ZNJY JLID=J1", "ZNJY"}), QString());
    Ref<IKRV_ZXFJKC_SBZB> header = Header(GetZXFJKCZNJYManager(), person, "2025");
    header->GetDetails()->Clear();
    ASSERT_TRUE(header->SaveHeader());
    header = Header(GetZXFJKCZNJYManager(), person, "2025");
    ASSERT_EQ(header->GetDetails()->GetCount(), 1);
    const auto *const row = header->GetDetails()->At<IKRV_ZXFJKC_SBMXB>(0);
    EXPECT_EQ(row->CZBZ(), dmDeleted);
    EXPECT_EQ(row->StateText(), "待报送(删除)");
    EXPECT_EQ(Sums(person, "202512"), QString());

    // While the tax authority looks at it nobody may change it.
    ASSERT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute("UPDATE KRV_ZXFJKC_ZNJYZB SET SBBZ=1"));
    EXPECT_FALSE(header->CanEdit());
    EXPECT_FALSE(header->SaveHeader());
    EXPECT_TRUE(header->ErrorInfo()->GetMessage().contains("待反馈"));
}

} // namespace
