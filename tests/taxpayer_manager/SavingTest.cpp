/*
 * Tests what saving, deleting and changing in bulk do to the register, and what the manager says
 * about it. The tests save persons through the fixture, then set states on the register's live
 * records or write rows straight into the database, to reach situations that saving alone does not
 * create. The result code, the message and the records are checked together, since a result of 0
 * can still come with persons refused, skipped or reported.
 */
#include "PersonsTest.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QFile>

namespace {

// Sex and birthday stand in the number of a resident card.
TEST_F(PersonsTest, BelievesTheResidentCard)
{
    const Ref<INsrItem> person = Person(QStringLiteral("林一"), Lin);
    person->SetXB(2);
    person->SetCSNY(QDate(1999, 9, 9));
    // Save corrects the caller's object too: XB goes from 2 back to 1 and the birthday from
    // 1999-09-09 to 1990-03-07.
    ASSERT_EQ(Save({person}), 0) << Message().toStdString();
    EXPECT_EQ(person->XB(), 1);
    EXPECT_EQ(person->CSNY(), QDate(1990, 3, 7));
}

TEST_F(PersonsTest, TellsWhoWasRefused)
{
    const Ref<INsrItem> bad = Person({}, Zhao);
    // One good person out of two is enough for 0. The refusal shows only in the code ecResultFile,
    // and the message is then the path of a report.
    EXPECT_EQ(Save({bad, Person(QStringLiteral("林一"), Lin)}), 0);
    EXPECT_EQ(Manager()->GetErrorInfo()->GetCode(), ecResultFile);
    EXPECT_TRUE(Message().endsWith(QStringLiteral(".~tmp")));
    QFile report(Message());
    ASSERT_TRUE(report.open(QIODevice::ReadOnly));
    EXPECT_THAT(report.readAll().toStdString(), testing::HasSubstr(bad->ZZHM().toStdString()));
    // The report outlasts the call, so the test removes it.
    report.remove();
    EXPECT_EQ(Manager()->GetAllNsrItems()->GetCount(), 1);
}

TEST_F(PersonsTest, KeepsOneRecordForOnePerson)
{
    const Ref<INsrItem> smith = Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"));
    smith->SetWJR_QTZZLX(QStringLiteral("208"));
    smith->SetWJR_QTZZHM(QStringLiteral("P2"));
    ASSERT_EQ(Save({smith}), 0) << Message().toStdString();
    const QString twin = QStringLiteral("该证件已登记为人员[Smith]的其他证件，请勿重复采集。");
    // A document counts in either role and in either case of letters: p2 is the second document of
    // the stored person, and further down P1 comes back as the second document of a new one.
    EXPECT_EQ(Save({Foreigner(QStringLiteral("Smith"), QStringLiteral("p2"))}), -1);
    EXPECT_EQ(Message(), twin);
    const Ref<INsrItem> other = Foreigner(QStringLiteral("Smith"), QStringLiteral("P3"));
    other->SetWJR_QTZZLX(QStringLiteral("208"));
    other->SetWJR_QTZZHM(QStringLiteral("P1"));
    EXPECT_EQ(Save({other}), -1);
    EXPECT_EQ(Message(), twin);

    // The special-case form knows only a part of the record.
    const Ref<INsrItem> again = Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"));
    // Type and number are those of the first person, so this changes that record. The empty second
    // document does not wipe out P2, while the new telephone is taken.
    again->SetLXDH(QStringLiteral("13900000002"));
    ASSERT_EQ(Save({again}), 0) << Message().toStdString();
    EXPECT_EQ(Manager()->FindNsrByID(smith->NSRID())->WJR_QTZZHM(), QStringLiteral("P2"));
    EXPECT_EQ(Manager()->FindNsrByID(smith->NSRID())->LXDH(), QStringLiteral("13900000002"));
}

// Each department taxes by what it has paid itself.
TEST_F(PersonsTest, NamesWhoComesFromAnotherDepartment)
{
    // Both departments share the code and DJXH D and differ in BMBH and BMMC, which are filled in
    // after the first Enter and so need a second Save. The returned KJYWRID is the company key for
    // the income rows.
    const auto enter = [](const char *number) {
        const Ref<IKjywrInfo> department = Enter(QStringLiteral("D"));
        department->SetDJXH(QStringLiteral("D"));
        department->SetBMBH(QString::fromLatin1(number));
        department->SetBMMC(QStringLiteral("%1部").arg(QLatin1String(number)));
        EXPECT_TRUE(GetCompanyStore()->Save(department.Get()) && GetCompanyStore()->Enter(department.Get()));
        return department->KJYWRID();
    };
    GlobalSystemBusinessInfo()->SetSDYF(QStringLiteral("202403"));
    const int first = enter("1");
    const Ref<INsrItem> moved = Person(QStringLiteral("林一"), Lin);
    ASSERT_EQ(Save({moved}), 0) << Message().toStdString();
    EXPECT_EQ(Message(), QStringLiteral("保存成功。"));
    // The ?2 uses the second parameter once more, so the month serves as WYID and as SDYF. With
    // 202403 as the current month, 202312 belongs to another year, and January and February remain
    // to be named.
    for (const char *month : {"202312", "202401", "202402"}) {
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        ASSERT_TRUE(command->Execute(
            "INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,WYID,NSRID,SDYF,SDXM,SRE) VALUES(?,?,?,?2,'0101',9000)",
            {first, QString::fromLatin1(month), moved->NSRID()}))
            << command->LastError().toStdString();
    }
    enter("2");
    // Zhao has no income elsewhere, so two are saved and one is listed.
    ASSERT_EQ(Save({Person(QStringLiteral("林一"), Lin), Person(QStringLiteral("赵二"), Zhao)}), 0);
    EXPECT_TRUE(Message().startsWith(QStringLiteral("成功保存2条人员信息。\n以下1人今年已由其他部门发放工资")));
    EXPECT_TRUE(Message().contains(QStringLiteral("林一（1部：1月、2月）"))) << Message().toStdString();
}

TEST_F(PersonsTest, DeletesOnlyWhoLeavesNothingBehind)
{
    const Ref<INsrItem> person = Person(QStringLiteral("林一"), Lin);
    ASSERT_EQ(Save({person}), 0);
    INsrItem *const lin = Manager()->FindNsrByID(person->NSRID());
    // The cases build on each other, so their order matters. The third clears ZRRDZDAH but leaves
    // the state nssSubmitted; the state alone doesn't block, and the income row becomes the reason
    // for the refusal.
    const struct {
        std::function<void()> before;
        const char *message;
    } cases[] = {
        {[&] { lin->SetSBZT(nssAwaitingFeedback); }, "该人员的报送状态为待反馈，请稍后再次点击【报送】取回结果。"},
        {[&] { lin->SetSBZT(nssSubmitted), lin->SetZRRDZDAH(QStringLiteral("7")); }, "该人员已报送成功过，不能删除。"},
        {[&] {
             lin->SetZRRDZDAH({});
             ASSERT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(
                 QStringLiteral("INSERT INTO KRV_FLSD_MXB (KJYWRID,WYID,NSRID) VALUES (?,'1',?)"),
                 {lin->KJYWRID(), lin->NSRID()}));
         },
         "该人员存在收入或扣除数据，请先删除这些数据。"},
    };
    for (const auto &[before, message] : cases) {
        before();
        EXPECT_EQ(Save({person}, "SAVETYPE=DELETE;"), -1) << message;
        EXPECT_THAT(Message().toStdString(), testing::StartsWith(message));
    }
    ASSERT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(QStringLiteral("DELETE FROM KRV_FLSD_MXB")));
    // Nobody could take back a spouse on record by himself.
    ASSERT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(
        QStringLiteral("INSERT INTO KRV_ZXFJKC_JTCYB (KJYWRID,BSND,NSRID,CYGX) VALUES (?,'2025',?,'1')"),
        {lin->KJYWRID(), lin->NSRID()}));
    EXPECT_EQ(Save({person}, "SAVETYPE=DELETE;"), 0) << Message().toStdString();
    // The spouse row does not stop the deletion and has to disappear along with the person.
    const Ref<IDBQuery> spouses = GlobalDKDJMechanism()->NewQuery();
    ASSERT_TRUE(spouses->Open(QStringLiteral("SELECT 1 FROM KRV_ZXFJKC_JTCYB")));
    EXPECT_TRUE(spouses->Eof());
    EXPECT_EQ(Manager()->GetAllNsrItems()->GetCount(), 0);
}

TEST_F(PersonsTest, ChangesManyAtOnce)
{
    ASSERT_EQ(Save({Person(QStringLiteral("林一"), Lin), Person(QStringLiteral("赵二"), Zhao),
                    Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"))}),
              0);
    // The live list in the order of saving, so indexes 0 to 2 are Lin, Zhao and Smith throughout.
    INsrItems *const all = Manager()->GetAllNsrItems();
    const auto modify = [&](const char *property, const char *value) {
        EXPECT_EQ(Manager()->BatchModifyNsrItems(all, property, value, nullptr), 0) << Message().toStdString();
    };
    const auto texts = [&](QString (INsrItem::*text)() const) {
        QStringList list;
        for (int index = 0; index < 3; ++index)
            list.append((all->GetNsrItem(index)->*text)());
        return list.join(u',');
    };
    const auto states = [&] {
        QList<int> list;
        for (int index = 0; index < 3; ++index)
            list.append(all->GetNsrItem(index)->SBZT());
        return list;
    };

    all->GetNsrItem(0)->SetSBZT(nssSubmitted);
    // A number at the end counts up and keeps its width: RD0099 is followed by RD0100 and RD0101.
    // Text without one goes to everybody as it is, quote and dashes included, and an empty value
    // clears the field.
    for (const auto &[first, numbers] :
         {std::pair("RD0099", "RD0099,RD0100,RD0101"), std::pair("A", "A,A,A"), std::pair("099", "099,100,101"),
          std::pair("x'--", "x'--,x'--,x'--"), std::pair("", ",,")}) {
        modify("GH", first);
        EXPECT_EQ(texts(&INsrItem::GH), QString::fromUtf8(numbers));
    }
    EXPECT_EQ(states(), QList<int>({nssSubmitted, nssToSubmit, nssToSubmit}))
        << "work numbers are the company's affair";

    // The first record has the value already and keeps its state. The second awaits feedback and
    // is passed over without an error. The third takes the value and therefore has to be submitted
    // again.
    all->GetNsrItem(0)->SetXL(QStringLiteral("10"));
    all->GetNsrItem(1)->SetSBZT(nssAwaitingFeedback);
    all->GetNsrItem(2)->SetSBZT(nssSubmitted);
    modify("XL", "10");
    EXPECT_EQ(texts(&INsrItem::XL), QStringLiteral("10,,10"));
    EXPECT_EQ(states(), QList<int>({nssSubmitted, nssAwaitingFeedback, nssToSubmit}));

    // The leaving dates come with the copies that the dialog has filled in.
    const Ref<INsrItems> copies = Manager()->NewNsrItems();
    const Ref<INsrItem> copy = Manager()->NewNsrItem();
    copy->AssignFrom(all->GetNsrItem(0));
    // Set on the copy alone, so the date can reach the register only through the batch call, which
    // names just NSRZT.
    copy->SetLZRQ(QDate(2024, 5, 31));
    copies->AddNsrItem(copy.Get());
    ASSERT_EQ(Manager()->BatchModifyNsrItems(copies.Get(), QStringLiteral("NSRZT"), QStringLiteral("1"), nullptr), 0);
    EXPECT_EQ(all->GetNsrItem(0)->LZRQ(), QDate(2024, 5, 31));
    EXPECT_EQ(all->GetNsrItem(0)->NSRZT(), 1);

    EXPECT_EQ(Manager()->BatchModifyNsrItems(all, QStringLiteral("XM"), QStringLiteral("x"), nullptr), -1);
}

TEST_F(PersonsTest, CountsByToday)
{
    const QDate today = QDate::currentDate();
    const Ref<INsrItem> brief = Person(QStringLiteral("林一"), Lin);
    // Hired and gone within the current month, whatever day the test runs. On the first of a month
    // both dates coincide, which the rules allow.
    brief->SetRZSGRQ(QDate(today.year(), today.month(), 1));
    brief->SetLZRQ(today);
    brief->SetNSRZT(1);
    ASSERT_EQ(Save({brief, Person(QStringLiteral("赵二"), Zhao)}), 0) << Message().toStdString();
    EXPECT_EQ(Manager()->GetHiredThisMonthCount(), 1);
    EXPECT_EQ(Manager()->GetLeftThisMonthCount(), 1);
    EXPECT_EQ(Manager()->GetNormalNsrItems()->GetCount(), 1);
}

// A company without a registration number can't submit anybody: its records have to be in order by themselves.
TEST_F(PersonsTest, ChecksRecordsBeforeAnExport)
{
    ASSERT_EQ(Save({Person(QStringLiteral("林一"), Lin)}), 0);
    EXPECT_EQ(Manager()->CheckBeforeExport(), 0) << Message().toStdString();
    // Cleared in the register directly, since Save would refuse a person without a telephone.
    Manager()->GetAllNsrItems()->GetNsrItem(0)->SetLXDH({});
    EXPECT_EQ(Manager()->CheckBeforeExport(), -1);
    EXPECT_THAT(Message().toStdString(), testing::HasSubstr("林一"));
    // With a registration number being submitted is what counts: Lin never was, and the message
    // says so although the telephone is still missing.
    GlobalKjywrInfo()->SetDJXH(QStringLiteral("10213101000000000001"));
    EXPECT_EQ(Manager()->CheckBeforeExport(), -1);
    EXPECT_THAT(Message().toStdString(), testing::HasSubstr("未报送成功"));
}

} // namespace
