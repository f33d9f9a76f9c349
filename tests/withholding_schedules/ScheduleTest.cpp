/*
 * Checks the rules behind the schedules without a window, by calling their managers directly. The
 * tests write income rows of May 2024 into the tables, have a manager load the month, fill in a
 * schedule and compare the result and the error text. For the insurances a check gives 0 when all
 * is well, -1 when it refuses and 1 for a mere notice. Since the managers work on the database, a
 * change made there by SQL has to show in the next load or check, and several tests rely on this.
 */
#include "fixtures/IncomeMonthTest.h"
#include "frame/Transaction.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ScheduleManager.h"
#include "frame/services/Withholding.h"

#include <QFile>

namespace {

using testing::HasSubstr;
using testing::StartsWith;

// The attached schedules of a month of comprehensive income, May 2024.
class WithholdingScheduleTest : public IncomeMonthTest {
protected:
    // Income of one person may lie in both tables; the schedule of health insurance adds up what
    // the two deduct.
    static constexpr char Wages[] = "KRV_YKYJ_GZXJB";
    static constexpr char Labour[] = "KRV_YKYJ_FGZXJB";

    // Keys become columns and values go into the statement as they are, without quotes, so they
    // must be numbers; the person and the income item are bound. At least one value is needed, or
    // the column list would end in a comma. {"SRE", "3000"} gives "SDXM,SRE" and, at the end of
    // the values, "?,3000".
    static void Earn(const char *table, const char *nsrid, const char *sdxm, const Values &values)
    {
        QStringList columns;
        QStringList texts;
        for (auto value = values.begin(); value != values.end(); ++value) {
            columns += value.key();
            texts += value.value();
        }
        Run(QStringLiteral("INSERT INTO %1(KJYWRID,SDYF,NSRID,SDXM,%2) VALUES(?,'202405',?,?,%3)")
                .arg(QString(table), columns.join(','), texts.join(','))
                .toUtf8(),
            {Company(), QString(nsrid), QString(sdxm)});
    }
    template <class Manager>
    static std::string ErrorOf(Manager *manager)
    {
        // With the code ecResultFile the message is not the text but the path of a file that holds
        // it. The file is removed after reading, so such an error can be fetched only once. Its
        // bytes are taken as UTF-8 if they are valid as such, otherwise as GBK.
        IErrorInfo *const error = manager->GetErrorInfo();
        if (error->GetCode() != ecResultFile)
            return error->GetMessage().toStdString();
        QFile file(error->GetMessage());
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        const QByteArray text = file.readAll();
        file.remove();
        return (text.isValidUtf8() ? QString::fromUtf8(text) : FromGbk(text)).toStdString();
    }
    static void DeclareMonth()
    {
        // The month counts as declared through this row. ReSet goes with each change of the table
        // in these tests, here and where the row is deleted again.
        Run("INSERT OR REPLACE INTO KRV_YKYJ_SBZB(KJYWRID,SDYF,SBCS,SBBZ,SBFKBZ) VALUES(?,'202405',1,2,3)",
            {Company()});
        (void)GetYKYJCategoryManager()->ReSet();
    }

    // One entry serves both kinds of insurance, so the key and the start each stand for two
    // fields.
    struct Policy {
        const char *key; // SYSBM, or SYYLZHBH
        const char *amount;
        const char *from; // BDSXRQ, or SBKCYF_Q
    };
    template <class Manager>
    static Ref<IInsuranceSummary> Fill(Manager *manager, int index, std::initializer_list<Policy> policies)
    {
        // Loads the month anew, then works on a fresh summary that takes the person at this index
        // from the loaded one. The caller decides whether to check or save it.
        EXPECT_EQ(manager->LoadObjects("202405", false), 0) << ErrorOf(manager);
        const Ref<IInsuranceSummary> summary = manager->NewSummary();
        summary->AssignFrom(manager->GetSummarys()->GetItem(index));
        summary->GetItems()->Clear();
        for (const Policy &policy : policies) {
            const Ref<IInsuranceItem> item = manager->NewItem();
            item->SetSYSBM(policy.key);
            // The start of a pension policy, such as "2024-05", is no full date and gives an
            // invalid one here, which only health insurance looks at. An empty text does the same
            // and serves as the missing date.
            item->SetBDSXRQ(QDate::fromString(policy.from, Qt::ISODate));
            item->SetSYYLZHBH(policy.key);
            item->SetSBKCYF_Q(policy.from);
            item->SetSBKCYF_Z(policy.from);
            item->SetBSJYM("0123");
            // The yearly premium of 2400 is the limit for the deducted amount: a case below asks
            // for 2400.01 and is refused.
            item->SetNDBF(2400);
            item->SetYDBF(200);
            item->SetPropValueByName("BQKCJE", policy.amount);
            summary->GetItems()->Add(item.Get());
        }
        return summary;
    }
};

// Both keys are accepted. Ending the first in 2 instead of 1, or beginning it with 2014 instead of
// 2023, makes a key that is refused.
const char *const A = "202300000000000011";
const char *const B = "202300000000000021";
const char *const Since = "2023-11-01";

TEST_F(WithholdingScheduleTest, ChecksHealthInsurance)
{
    IKRV_YKYJ_SYJKBXManager *const manager = KRV_YKYJ_SYJKBXManager();
    // The sum of the policies must equal what the income row deducts: 150 against 200 is refused.
    // With 120 and 80.01 against 200.01 the sums agree, yet the result is 1 because the amount is
    // above 200. The field names the cell at fault and stays empty when the fault concerns the
    // whole schedule.
    const struct {
        const char *required;
        std::initializer_list<Policy> policies;
        int result;
        const char *message;
        const char *field;
    } cases[] = {
        {"200", {{A, "200", Since}}, 0, "", ""},
        {"200", {{"202300000000000012", "200", Since}}, -1, "第1行税优识别码:202300000000000012，不符合", "SYSBM"},
        {"200", {{"201400000000000011", "200", Since}}, -1, "第1行税优识别码:", "SYSBM"},
        {"200", {{A, "100", Since}, {B, "100", "2024-06-01"}}, -1, "第2行保单生效日期不符合规则！", "BDSXRQ"},
        {"200", {{A, "100", Since}, {B, "100", ""}}, -1, "第2行保单生效日期不能为空！", "BDSXRQ"},
        {"200", {{A, "100", Since}, {A, "100", Since}}, -1, "第2行税优识别码[202300000000000011]已存在", "SYSBM"},
        {"200.01", {{A, "120", Since}, {B, "80.01", Since}}, 1, "您当前所得月份填写的商业健康保险费为【200.01】", ""},
        {"200", {{A, "150", Since}}, -1, "本期扣除金额合计【150.00】元与申报表中的扣除金额【200.00】元不一致", ""},
        {"2401", {{A, "2400.01", Since}}, -1, "第1行本期扣除金额超过年度保费", "BQKCJE"},
        {"200", {{A, "0", Since}}, -1, "第1行本期扣除金额不能小于等于0！", "BQKCJE"},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.message);
        // Leaves one person with one income row, so that index 0 is certain in each case.
        Run("DELETE FROM KRV_YKYJ_GZXJB");
        Earn(Wages, "N1", "0101", {{"SRE", "10000"}, {"SYJKBX", test.required}});
        const Ref<IInsuranceSummary> summary = Fill(manager, 0, test.policies);
        // Starts with a value on purpose: the cases without a field prove that the check empties
        // it.
        QString field = "old";
        EXPECT_EQ(manager->CheckSummary(summary.Get(), field), test.result);
        // An empty beginning matches any text, so for the good case it is the result above that
        // counts.
        EXPECT_THAT(ErrorOf(manager), StartsWith(test.message));
        EXPECT_EQ(field, test.field);
    }
}

TEST_F(WithholdingScheduleTest, ChecksPensionInsurance)
{
    IKRV_YKYJ_SYYLBXManager *const manager = KRV_YKYJ_SYYLBXManager();
    // The limit is 6 percent of the income, rounded to cents, and at most 1000. For 5000.10 that
    // is 300.006, hence 300.01 passes and 300.02 does not; 8333.33 gives 499.9998 and so 500;
    // 20000 would give 1200 and is cut to 1000.
    const struct {
        const char *income;
        const char *amount;
        const char *month;
        int result;
        const char *message;
    } cases[] = {
        {"12000", "720", "2024-05", 0, ""},
        {"12000", "720.01", "2024-05", -1, "本月税延养老保险扣除上限为720.00，"},
        {"8333.33", "500", "2024-05", 0, ""},
        {"5000.10", "300.01", "2024-05", 0, ""},
        {"5000.10", "300.02", "2024-05", -1, "本月税延养老保险扣除上限为300.01，"},
        {"20000", "1000.01", "2024-05", -1, "本月税延养老保险扣除上限为1000.00，"},
        {"20000", "100", "202405", -1, "第1行申报扣除月份格式不正确，请填写格式如：2018-01"},
        {"20000", "100", "2024-13", -1, "第1行申报扣除月份格式不正确，请填写格式如：2018-01，月份不能超过12"},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.message);
        Run("DELETE FROM KRV_YKYJ_GZXJB");
        Earn(Wages, "N1", "0101", {{"SRE", test.income}, {"SYYLBX", test.amount}});
        // If this income counted, the limit would be 1000 throughout and 720.01 would pass.
        Earn(Wages, "N1", "0102", {{"SRE", "99999"}}); // deducts nothing of it
        QString field;
        EXPECT_EQ(manager->CheckSummary(Fill(manager, 0, {{"Z1", test.amount, test.month}}).Get(), field), test.result);
        EXPECT_THAT(ErrorOf(manager), StartsWith(test.message));
    }
}

// From what the rows ask for to a month that can be declared, and what stays of it afterwards.
TEST_F(WithholdingScheduleTest, KeepsInsurancesOfAMonth)
{
    IKRV_YKYJ_SYJKBXManager *const manager = KRV_YKYJ_SYJKBXManager();
    // Without income rows there is nothing to fill in, and that does not hold up the declaration.
    ASSERT_EQ(manager->LoadObjects("202405"), 0);
    EXPECT_EQ(manager->GetSummarys()->GetTXZT(), fsNothingToFill);
    EXPECT_TRUE(manager->GetCanDeclare());

    // Two rows of the first person, 150 and 50, must appear as one summary of 200.
    Earn(Wages, "N1", "0101", {{"SYJKBX", "150"}});
    Earn(Labour, "N1", "0402", {{"SYJKBX", "50"}});
    Earn(Wages, "N2", "0101", {{"SYJKBX", "200"}});
    EXPECT_FALSE(manager->GetCanDeclare()) << "the rows came after the schedule was loaded";
    EXPECT_THAT(ErrorOf(manager), testing::AllOf(HasSubstr("王芳"), HasSubstr("商业健康保险附表未填写。")));
    EXPECT_EQ(manager->GetSummarys()->GetItem(0)->Amount(), Money(200));

    EXPECT_EQ(manager->SaveObject(Fill(manager, 0, {{A, "200", Since}}).Get(), nullptr), 0) << ErrorOf(manager);
    EXPECT_EQ(manager->GetSummarys()->GetItem(0)->GetTXZT(), fsFilled);
    // The first person already uses this key in the database, so the second may not, and the
    // message names who has it.
    const Ref<IInsuranceSummary> second = Fill(manager, 1, {{A, "200", Since}});
    QString field;
    EXPECT_EQ(manager->CheckSummary(second.Get(), field), -1);
    EXPECT_EQ(ErrorOf(manager), "第1行税优识别码[202300000000000011]已经被 [王芳] 使用，请检查。");
    EXPECT_EQ(manager->SaveObject(Fill(manager, 1, {{B, "200", Since}}).Get(), nullptr), 0) << ErrorOf(manager);
    EXPECT_TRUE(manager->GetCanDeclare()) << ErrorOf(manager);
    EXPECT_EQ(manager->GetSummarys()->GetPersonCount(), 2);
    EXPECT_EQ(manager->GetSummarys()->GetTotal(), Money(400));
    {
        // The transaction is undone at the end of the block, so the deleted rows are back for the
        // checks that follow.
        const Transaction undone(GlobalDKDJMechanism());
        Run("DELETE FROM KRV_YKYJ_SYJKBXMXB");
        EXPECT_FALSE(manager->GetCanDeclare());
    }
    EXPECT_TRUE(manager->GetCanDeclare()) << ErrorOf(manager);

    // The second person no longer deducts anything, which turns the stored policy into an invalid
    // one. Its key may then be entered for the first person, as if it had been typed for the wrong
    // one.
    Run("UPDATE KRV_YKYJ_GZXJB SET SYJKBX=0 WHERE NSRID='N2'");
    ASSERT_EQ(manager->LoadObjects("202405"), 0);
    EXPECT_EQ(manager->GetInvalidSummarys()->GetCount(), 1);
    const Ref<IInsuranceSummary> typedForAnother = Fill(manager, 0, {{B, "200", Since}});
    EXPECT_EQ(manager->CheckSummary(typedForAnother.Get(), field), 0) << ErrorOf(manager);
    {
        const Transaction undone(GlobalDKDJMechanism());
        // Moved to April, the same row no longer gives way: a key deducted in an earlier month
        // stays with its person.
        Run("UPDATE KRV_YKYJ_SYJKBXMXB SET SDYF='202404' WHERE NSRID='N2'");
        EXPECT_EQ(manager->CheckSummary(typedForAnother.Get(), field), -1) << "it was deducted then";
    }
    DeclareMonth();
    // A declared month refuses even the removal of invalid rows, and both stay. Once the
    // declaration is gone, only the row of the second person is removed.
    EXPECT_EQ(manager->DeleteInvalidData(), -1);
    EXPECT_THAT(ErrorOf(manager), HasSubstr("数据已经申报，不能修改明细数据！"));
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_YKYJ_SYJKBXMXB"), "2");
    Run("DELETE FROM KRV_YKYJ_SBZB");
    (void)GetYKYJCategoryManager()->ReSet();
    EXPECT_EQ(manager->DeleteInvalidData(), 0) << ErrorOf(manager);
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(NSRID) FROM KRV_YKYJ_SYJKBXMXB"), "N1");
}

TEST_F(WithholdingScheduleTest, MakesTheExemptPartOfAuthorsPay)
{
    IKRV_YKYJ_JMXXManager *const manager = KRV_YKYJ_JMXXManager();
    // The exempt part is 30 percent of income less expenses: (3000 - 800) * 0.3 = 660, and 4444.45
    // * 0.3 = 1333.335 becomes 1333.34. The third row claims 3000 where 2400 comes out, which
    // shows that the amount is worked out and not copied; the difference is needed again further
    // down.
    Earn(Labour, "N1", "0501", {{"SRE", "3000"}, {"FY", "800"}, {"MSSD", "660"}});
    Earn(Labour, "N2", "0501", {{"SRE", "5555.56"}, {"FY", "1111.11"}, {"MSSD", "1333.34"}});
    Earn(Labour, "N3", "0501", {{"SRE", "10000"}, {"FY", "2000"}, {"MSSD", "3000"}});
    Ref<IKRV_JMSummarys> made;
    ASSERT_EQ(manager->GetNeedAutoCreateJMItemsForGCSD("202405", made), 0) << ErrorOf(manager);
    ASSERT_EQ(manager->SaveAutoCreateJMItemsForGCSD(made.Get(), nullptr), 0) << ErrorOf(manager);
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(JMJE) FROM KRV_YKYJ_JMMXB"), "660,1333.34,2400");
    // What has been saved is not proposed a second time.
    ASSERT_EQ(manager->GetNeedAutoCreateJMItemsForGCSD("202405", made), 0);
    EXPECT_EQ(made->GetCount(), 0) << "once";

    // Likewise what else the program works out; why wages are exempt only the employer knows.
    Earn("KRV_YKYJ_DDJSB", "N1", "0108", {{"SRE", "400000"}, {"MSSD", "300000"}});
    Earn("KRV_YKYJ_DDJSB", "N2", "0114", {{"SRE", "1000"}, {"MSSD", "250"}});
    Earn(Wages, "N1", "0101", {{"SRE", "15000"}, {"MSSD", "15000"}});
    ASSERT_EQ(manager->GetNeedAutoCreateJMItemsForGCSD("202405", made), 0) << ErrorOf(manager);
    ASSERT_EQ(manager->SaveAutoCreateJMItemsForGCSD(made.Get(), nullptr), 0) << ErrorOf(manager);
    // Item, reason and amount run together: 0108, TQ010007 and 300000. The wages of 15000 are
    // absent, as nothing is made for them.
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(SDXM||JMSX||JMJE) FROM KRV_YKYJ_JMMXB WHERE SDXM<>'0501'"),
              "0108TQ010007300000,0114TQ010008250");
    for (const char *income : {"0101", "0108", "0114"}) {
        const QString reliefs = GetJMXXYHCodeDict()->GetItemNameList(1, income);
        EXPECT_TRUE(reliefs.contains("生育津贴") && reliefs.contains("一次性补偿收入")) << income;
    }
    // Clears the other income items, so that the state below depends on 0501 alone.
    Run("DELETE FROM KRV_YKYJ_DDJSB");
    Run("DELETE FROM KRV_YKYJ_GZXJB");
    Run("DELETE FROM KRV_YKYJ_JMMXB WHERE SDXM<>'0501'");

    ASSERT_EQ(manager->Init("202405", {}), 0);
    // Two persons agree with their rows and the third does not, 3000 against 2400, so the month is
    // filled only in part and the error names that person.
    EXPECT_EQ(manager->GetMSSDSummarys()->GetTXZT(), fsPartly);
    EXPECT_FALSE(manager->GetCanDeclare());
    EXPECT_EQ(ErrorOf(manager),
              "证件类型[居民身份证] 证件号码[31N3] 姓名[赵敏] "
              "原因：[稿酬所得]所得项目的免税收入和免税附表中的免税收入不一致。");

    // Leaves the reductions of two persons without income, and the next statement adds a second
    // reduction to the first person. All three must go; "N1660" is N1 and 660 joined.
    Run("DELETE FROM KRV_YKYJ_FGZXJB WHERE NSRID<>'N1'");
    Run("INSERT INTO KRV_YKYJ_JMMXB(KJYWRID,SDYF,NSRID,SDXM,JMSX,JMJE) VALUES(?,'202405','N1','0501','SXA031900638',1)",
        {Company()});
    ASSERT_EQ(manager->Init("202405", {}), 0);
    EXPECT_EQ(manager->DeleteInvalidData(), 0) << ErrorOf(manager);
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(NSRID||JMJE) FROM KRV_YKYJ_JMMXB"), "N1660");
}

TEST_F(WithholdingScheduleTest, ChecksDonationsByIncomeItem)
{
    IKRV_ScheduleManager *const manager = GetScheduleManager();
    Earn(Wages, "N1", "0101", {{"ZYKCDJZE", "300"}});
    // Reads the month from the database at each call, so what a case has saved is seen by the next
    // load.
    const auto load = [&] {
        Ref<IDonationSchedules> schedules;
        Ref<IDonationSchedules> invalid;
        EXPECT_EQ(manager->LoadMonth(schedules, invalid, nullptr, "202405", dkComprehensive), 0) << ErrorOf(manager);
        return schedules;
    };
    EXPECT_EQ(load()->GetTXZT(), fsUnfilled);
    // The state depends only on whether the deductions for an income item reach the 300 of its
    // row, so a schedule can be filled and still be refused. A deduction entered for 0103 does
    // nothing for 0101, whose sum stays 0.00.
    const struct {
        const char *given, *deducted, *date, *sdxm;
        int state;
        const char *message;
    } cases[] = {
        {"200", "200", "2024-05-31", "0101", fsPartly, "【正常工资薪金】的扣除金额合计[200.00]元与申报表中准予扣除的"},
        {"250", "300", "2024-05-31", "0101", fsFilled, "行【1】扣除金额不能大于捐赠金额。"},
        {"500", "300", "2024-06-01", "0101", fsFilled, "行【1】捐赠日期不在本年度税款所属期内。"},
        {"500", "300", "2023-12-31", "0101", fsFilled, "行【1】捐赠日期不在本年度税款所属期内。"},
        {"500", "300", "", "0101", fsFilled, "行【1】【捐赠日期】未填写，无法保存"},
        {"500", "300", "2024-01-01", "0103", fsPartly, "【正常工资薪金】的扣除金额合计[0.00]元"},
        {"500", "300", "2024-01-01", "0101", fsFilled, ""},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.message);
        const Ref<IDonationSchedule> schedule = load()->GetSchedule(0);
        // The case before has saved its donation, which would otherwise be counted with this one.
        schedule->GetItems()->Clear();
        const Ref<IDonationItem> item = schedule->GetItems()->NewItem();
        item->SetSZDWMC("基金会");
        item->SetSZDWNSRSBH("53100000500000000U");
        item->SetJZPZH("V1");
        item->SetPropValueByName("JZJE", test.given);
        item->SetPropValueByName("KCJE", test.deducted);
        item->SetJZRQ(QDate::fromString(test.date, Qt::ISODate));
        item->SetSDXM(test.sdxm);
        schedule->GetItems()->Add(item.Get());
        EXPECT_EQ(schedule->GetTXZT(), test.state);
        EXPECT_EQ(manager->Verify(schedule.Get()), *test.message ? -1 : 0);
        EXPECT_THAT(ErrorOf(manager), StartsWith(test.message));
        // Saving accepts a schedule that Verify refuses; it is CanDeclare, on freshly loaded data,
        // that must then find the same fault.
        ASSERT_EQ(manager->Save(schedule.Get(), dkComprehensive), 0) << ErrorOf(manager);
        EXPECT_EQ(manager->CanDeclare(load().Get()), !*test.message);
        EXPECT_THAT(ErrorOf(manager), HasSubstr(test.message));
    }
    // The last case stays in the database, with 500 given and 300 deducted.
    EXPECT_EQ(load()->GetTotal(), Money(300)) << "what is deducted, not what was given";
    DeclareMonth();
    EXPECT_EQ(manager->Save(load()->GetSchedule(0), dkComprehensive), -1);
}

} // namespace
