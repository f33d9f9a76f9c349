/*
 * Feeds investors, the company's part, tax reductions and insurance policies with values just
 * inside and just outside the rules, and compares what the checks return and say. Tables of cases
 * drive the tests: a loop builds a new object for each case, sets the fields of that case on it,
 * runs the check and reads the message with Said. A refusal is -1 with a message and a pass is 0,
 * while CheckJMSX can also answer 4. The manager and the global taxpayer data stay in place within
 * a test, so later steps build on what earlier ones have set.
 */
#include "BusinessTest.h"

// The first rule that isn't kept, in the order of the rules.
TEST_F(AdvanceTest, ChecksInvestors)
{
    // Leaves a profit of 2000000 - 1500000 = 500000, of which the first investor's share of 60 %
    // is 300000. The limit for donations further down follows from it.
    Earn("2000000", "1500000");
    const std::string name = Row(0).GetHDXXTZZItem()->XM().toStdString();
    // Pairs of cases show the order of the rules: 2400.01 is stopped by the limit, whereas 2400
    // gets past it and fails the next rule, the comparison with the attached table, which is empty
    // here. In the case with two negative amounts only the first one is reported.
    const struct {
        Values values;
        const char *message; // behind the name; null: passes
    } cases[] = {
        {{}, nullptr},
        {{{"TZZJCFY", "7500"}}, " [投资者减除费用]必须是5000的倍数且不能超过30000元！"},
        {{{"TZZJCFY", "35000"}}, " [投资者减除费用]必须是5000的倍数且不能超过30000元！"},
        {{{"TZZJCFY", "5000.5"}}, " [投资者减除费用]必须是5000的倍数且不能超过30000元！"},
        {{{"TZZJCFY", "-5000"}}, " [投资者减除费用]不能小于0。"},
        {{{"JMSE", "9999999"}}, " [减免税额]不能超过应纳税额！"},
        {{{"JMSE", "1"}}, " [减免税额]的主、附表填写金额不一致。"},
        {{{"SYJKBX", "2400.01"}}, " [商业健康保险]不能超过2400！"},
        {{{"SYJKBX", "2400"}}, " [商业健康保险]的主、附表填写金额不一致。"},
        {{{"SYYLBX", "6000.01"}}, " [税延养老保险]不能超过Min（收入总额*分配比例*6%，12000）！"},
        {{{"SYYLBX", "6000"}}, " [税延养老保险]的主、附表填写金额不一致。"},
        {{{"ZFGJJ", "-1"}, {"QTKC", "-1"}}, " [住房公积金]不能小于0。"},
        {{{"ZYKCDGRJZZC", "300000"}}, " [准予扣除的捐赠额]不能超过上限【0.00】！"},
    };
    for (const auto &[values, message] : cases) {
        // A copy for each case keeps its values out of the next one and leaves the manager's own
        // row as Earn made it.
        const Ref<IYJSBTZZItem> row = Manager().NewYJSBTZZItem();
        row->AssignFrom(&Row(0));
        Set(row.Get(), values);
        EXPECT_EQ(Manager().CheckDataForTZZItem(row.Get()), message ? -1 : 0);
        // A case that passes expects an empty text, so the message of the case before must not
        // linger.
        EXPECT_EQ(Said(&Manager()), message ? name + message : "");
    }

    // A donation beyond 30 % of what is left of the income.
    Donate(&Row(0), "90000");
    // The income left is 500000 * 60 % - 30000 = 270000, and 30 % of that is 81000. So 80000
    // passes and 81001 is refused.
    IDonationItem &donation = *Row(0).GetScheduleItem()->GetItems()->GetItem(0);
    donation.SetKCJE(80000);
    Row(0).SetZYKCDGRJZZC(80000);
    EXPECT_EQ(Manager().CheckDataForTZZItem(&Row(0)), 0) << Said(&Manager());
    // Only the amount in the attached table goes up; the row's own total stays at 80000. That is
    // why the message names the table and its line.
    donation.SetKCJE(81001);
    EXPECT_EQ(Manager().CheckDataForTZZItem(&Row(0)), -1);
    EXPECT_EQ(Said(&Manager()), name + "【捐赠扣除附表】第1行：[实际扣除金额]不能超过上限【81000.00】！");
}

TEST_F(AdvanceTest, ChecksTheCompany)
{
    // The base is the assessed amount that the income is measured against. Of the combinations
    // here only QYLX 2 with SBFS 3 has to reach it: 9999.99 against 10000 fails there and passes
    // with SBFS 4 or with the defaults set in the loop. A loss is allowed by itself, but not
    // together with losses of earlier years, not even 0.01.
    const struct {
        Values values;
        const char *base, *message;
    } cases[] = {
        {{}, "0", ""},
        {{{"LRZE", "-1"}}, "0", ""},
        {{{"LRZE", "-1"}, {"YQNDKS", "0.01"}}, "0", "[利润总额]为负数，[弥补以前年度亏损]只能填0。"},
        {{{"SRZE", "-1"}}, "0", "[收入总额]不能小于0。"},
        {{{"CBFYZE", "-1"}}, "0", "[成本费用]不能小于0。"},
        {{{"YQNDKS", "-1"}}, "0", "[弥补以前年度亏损]不能小于0。"},
        {{{"QYLX", "2"}, {"SBFS", "3"}, {"SRZE", "9999.99"}},
         "10000",
         "收入总额必须大于等于定期定额申报的\"累计计税依据合计值\"和\"累计核定计税依据合计值\"取大值10000元。"},
        {{{"QYLX", "2"}, {"SBFS", "4"}, {"SRZE", "9999.99"}}, "10000", ""},
        {{{"SRZE", "9999.99"}}, "10000", ""},
    };
    for (const auto &[values, base, message] : cases) {
        const Ref<IYJSBQYItem> company = Manager().NewYJSBQYItem();
        Set(company.Get(), {{"QYLX", "3"}, {"SBFS", "1"}});
        // Comes after the defaults so that a case can replace QYLX and SBFS.
        Set(company.Get(), values);
        Manager().SetYJSBQYItem(company.Get());
        Set(Row(0).GetYJXXItem(), {{"HXZGSRE", base}});
        EXPECT_EQ(Manager().CheckYjsbData4Profit(), *message ? -1 : 0);
        EXPECT_EQ(Said(&Manager()), message);
    }
    Set(&Company(), {{"SKSSQZ", To}});
    EXPECT_EQ(Manager().CheckYJSBData(), 0) << Said(&Manager());
    // The shares are 60 and 40, which makes exactly 100 and passes above. With 40.01 the sum is
    // 100.01.
    Row(1).SetFPBL(Money::FromDouble(40.01));
    EXPECT_EQ(Manager().CheckYJSBData(), -1);
    EXPECT_EQ(Said(&Manager()), "当前投资者分配比例合计超过100%，请修改分配比例后再申报。");
}

// Half of the tax on a first part of the income; other reductions count as far as they are for that part.
TEST_F(AdvanceTest, HalvesTheTaxOfIndividualBusinesses)
{
    // The halved part of the income ends at 1000000 for 2022 and at 2000000 for 2026; without a
    // date the result is that of 2022. For 1200000 in 2022 the tax on 1000000 is 350000 - 65500 =
    // 284500, and half of it 142250. For 2500000 in 2026 the tax on 2000000 is 634500; of the
    // other reductions 10000 * 2000000 / 2500000 = 8000 count, which leaves 626500 / 2 = 313250.
    // If the others exceed the tax, the result is 0 and not negative.
    const struct {
        const char *lastDay;
        double taxable, others;
        const char *amount;
    } cases[] = {
        {"2022-12-31", 1200000, 0, "142250.00"},     {"2026-12-31", 1200000, 0, "177250.00"},
        {"2026-12-31", 2500000, 10000, "313250.00"}, {"", 1200000, 0, "142250.00"},
        {"2026-12-31", 800000, 300000, "0.00"},      {"2026-12-31", 100.1, 0, "2.50"},
    };
    IJMSXManager &reductions = *GetJMSXManager();
    for (const auto &[lastDay, taxable, others, amount] : cases) {
        const Ref<IJMSXItems> items = reductions.NewJMSXItems();
        for (int row = 0; row < 3; ++row) {
            items->Add(reductions.NewJMSXItem().Get());
            // The first row is some other reduction, the next two both carry the code of the
            // halving. It is written in lower case here and in upper case further down, so the
            // comparison must ignore case.
            Set(items->GetItem(row), {{"SKSSQZ", lastDay}, {"JMSXDM", row == 0 ? "SXA031900042" : "sxa031901222"}});
        }
        // The other reductions come in by two ways, half as a row of the list and half as an
        // argument. The expected amounts are right only if both are added up.
        items->GetItem(0)->SetJMSE(Money::FromDouble(others / 2));
        EXPECT_EQ(reductions.CalcGtgshGbzs(items.Get(), Money::FromDouble(taxable), Money::FromDouble(others / 2)),
                  QString(amount) == "0.00" ? 0 : 1);
        // With two rows for the halving the whole amount goes to the last one and the earlier one
        // shows 0.00, so it isn't counted twice.
        EXPECT_EQ(Texts(items->GetItem(1), {"JMSE"}) + " " + Texts(items->GetItem(2), {"JMSE"}),
                  std::string("0.00 ") + amount)
            << lastDay << " " << taxable;
    }

    // Who is one has to claim it.
    Earn();
    EXPECT_EQ(Manager().CheckDataForTZZItem(&Row(0)), 0) << "a partnership: " << Said(&Manager());
    // Nothing but the JJLX changes, and the row that has just passed is refused because it lacks
    // the reduction.
    GlobalKjywrInfo()->SetJJLX("411");
    EXPECT_EQ(Manager().CheckDataForTZZItem(&Row(0)), -1);
    EXPECT_EQ(Said(&Manager()), "纳税人符合个体工商户减半征收个人所得税优惠政策，但未享受该减免，请修改。");
    Give(&Row(0), Row(0).GetJMSXItems(), reductions.NewJMSXItem(),
         {{"JMSXDM", "SXA031901222"}, {"JMXZDM", "0005049901"}});
    // The new reduction has no amount yet; the calculation fills it in. The tax is 150000 * 20 % -
    // 10500 = 19500, half of it is 9750, and 9750 remains to be paid.
    EXPECT_EQ(Manager().CalculateTax(), 0);
    EXPECT_EQ(Texts(&Row(0), {"YNSE", "JMSE", "YBTSE"}), "19500.00/9750.00/9750.00");
    EXPECT_EQ(Manager().CheckDataForTZZItem(&Row(0)), 0) << Said(&Manager());
}

TEST_F(AdvanceTest, ChecksReductions)
{
    IJMSXManager &reductions = *GetJMSXManager();
    using Rows = std::initializer_list<Values>;
    const Values nothing = {}, personal = {{"JMSXDM", "SXA031900470"}, {"JMXZDM", "1"}, {"JMSE", "1"}};
    // A row without any entry is passed over but still counts for the numbering, which starts at
    // 1. A row that has a code and an amount but no JMXZDM is incomplete. Two rows clash only if
    // both codes agree: the second row differs from the first in JMXZDM, so it is the third that
    // is reported.
    const struct {
        Rows rows;
        int result;
        const char *message;
    } cases[] = {
        {{}, 0, ""},
        {{nothing}, 0, ""},
        {{nothing, {{"JMSXDM", "A"}, {"JMSE", "0.01"}}}, -1, "第2行减免信息填写不完整，请检查。"},
        {{{{"JMSXDM", "A"}, {"JMXZDM", "1"}}, {{"JMSXDM", "A"}, {"JMXZDM", "2"}}, {{"JMSXDM", "A"}, {"JMXZDM", "1"}}},
         -1,
         "第3行与第1行减免事项与性质均相同，请检查。"},
        {{personal}, 4, nullptr},
    };
    for (const auto &[rows, result, message] : cases) {
        const Ref<IJMSXItems> items = reductions.NewJMSXItems();
        for (const Values &values : rows) {
            items->Add(reductions.NewJMSXItem().Get());
            Set(items->GetItem(items->GetCount() - 1), values);
        }
        EXPECT_EQ(reductions.CheckJMSX(items.Get()), result);
        // Without an expected message only its form is checked: three indented lines.
        if (message)
            EXPECT_EQ(Said(&reductions), message);
        else
            EXPECT_EQ(QString::fromStdString(Said(&reductions)).count("\n\r    "), 3);
        if (result == 4) {
            // The same list is checked again, so the change from 4 to 0 comes from the JJLX alone.
            GlobalKjywrInfo()->SetJJLX("410");
            EXPECT_EQ(reductions.CheckJMSX(items.Get()), 0) << "he is in business for himself";
        }
    }

    // Talents have theirs in a few places only.
    const auto offered = [&](const QStringList &codes) {
        // InitJMSX hands the names back through its last argument, one after the other with a line
        // break behind each.
        QString names;
        reductions.InitJMSX(LastYear, LastYearsEnd, codes, names);
        return names;
    };
    const QStringList entries = {"G012018", "G012019B", "G012019A"};
    // Two things have to come together, a tax office in one of those places and a fitting entry.
    // Here the entries are there but the office isn't, so the lookup gives null.
    EXPECT_EQ(reductions.GetGDRCJMSXXXByBMDYWLX(entries), nullptr);
    EXPECT_FALSE(offered(entries).contains("人才"));
    EXPECT_TRUE(offered(entries).contains("残疾、孤老、烈属减征个人所得税\r\n"));
    GlobalKjywrInfo()->SetZGSWJG("14404940000");
    ASSERT_TRUE(reductions.IsGDRCJMDQ());
    EXPECT_EQ(Texts(reductions.GetGDRCJMSXXXByBMDYWLX(entries), {"JMSXDM"}), "SXA031901277")
        << "the first entry counts";
    EXPECT_TRUE(offered(entries).contains("横琴粤澳深度合作区高端人才"));
    // The opposite case: the office fits, but there is no entry.
    EXPECT_FALSE(offered({}).contains("横琴"));
}

TEST_F(AdvanceTest, ChecksInsurances)
{
    ISYJKBXManager &policies = *GetSYJKBXManager();
    // Both rows of a case start from these values. The policy takes effect after the end of June
    // but still within the year, which is allowed; the first day of 2027 is not.
    const Values good = {{"SYSBM", "201800000000000001"},
                         {"BDSXRQ", "2026-12-31"},
                         {"NDBF", "2400"},
                         {"YDBF", "200"},
                         {"JZBQKCJE", "1500"},
                         {"SKSSQZ", To}};
    // With 1500 in the first row, 900 in the second just reaches the limit of 2400, and 900.01
    // exceeds it. An empty second set leaves both rows with the same number. That is reported
    // before the sum of 3000, but after a mistake in the first row, because the rows are gone
    // through in order.
    const struct {
        Values first, second;
        const char *message;
    } policyCases[] = {
        {{}, {{"JZBQKCJE", "900"}, {"SYSBM", "201900000000000001"}}, ""},
        {{}, {{"JZBQKCJE", "900.01"}, {"SYSBM", "201900000000000001"}}, "本期扣除金额合计不能超过上限2400.00。"},
        {{}, {}, "【行2】税优识别码[201800000000000001]已存在，不允许重复添加。"},
        {{{"SYSBM", ""}}, {}, "【行1】税优识别码不能为空！"},
        {{{"SYSBM", "201400000000000001"}},
         {},
         "【行1】税优识别码:201400000000000001，不符合税优识别码规则，请重新填写！"},
        {{{"BDSXRQ", ""}}, {}, "【行1】保单生效日期不能为空！"},
        {{{"BDSXRQ", "2027-01-01"}}, {}, "【行1】保单生效日期不符合规则！"},
        {{{"YDBF", "2400.01"}}, {}, "【行1】月度保费不能大于年度保费，请修改。"},
        {{{"JZBQKCJE", "0"}}, {}, "【行1】本期扣除金额不能小于等于0！"},
        {{{"JZBQKCJE", "2400.01"}}, {}, "【行1】本期扣除金额超过年度保费，无法保存。"},
    };
    for (const auto &[first, second, message] : policyCases) {
        const Ref<ISYJKBXItems> items = policies.NewSYJKBXItems();
        for (const Values &values : {first, second}) {
            items->Add(policies.NewSYJKBXItem().Get());
            Set(items->GetItem(items->GetCount() - 1), good);
            Set(items->GetItem(items->GetCount() - 1), values);
        }
        EXPECT_EQ(policies.CheckSYJKBX(items.Get()), *message ? -1 : 0);
        EXPECT_EQ(Said(&policies), message);
    }

    // A policy belongs to one person, whether stored or being filled in.
    const std::string name = Row(1).GetHDXXTZZItem()->XM().toStdString();
    Give(&Row(1), Row(1).GetSYJKBXItems(), policies.NewSYJKBXItem(), good);
    const Ref<ISYJKBXItems> mine = policies.NewSYJKBXItems();
    mine->Add(policies.NewSYJKBXItem().Get());
    Set(mine->GetItem(0), good);
    // Tells the check whose policies these are. Without the owner it couldn't tell a policy of his
    // own from one that somebody else uses.
    Set(mine->GetItem(0), {{"NSRID", Row(0).NSRID()}, {"BBLB", "1"}});
    const auto taken = "【行1】税优识别码[201800000000000001]已经被 [" + name + "] 使用，请检查。";
    EXPECT_EQ(policies.CheckSYJKBX(mine.Get()), -1);
    EXPECT_EQ(Said(&policies), taken);
    Earn();
    Store();
    // With the rows gone from the manager, the second check can find the other owner only in the
    // database.
    Manager().SetYJSBTZZItems(nullptr);
    EXPECT_EQ(policies.CheckSYJKBX(mine.Get()), -1);
    EXPECT_EQ(Said(&policies), taken);

    ISYYLBXManager &accounts = *GetSYYLBXManager();
    const Values account = {{"SYYLZHBH", "A1"}, {"BSJYM", "0123"}, {"SBKCYF_Q", "202601"}, {"SBKCYF_Z", "202603"},
                            {"NDBF", "9000"},   {"YDBF", "750"},   {"BQKCJE", "3000"}};
    // The share of the income would allow 200000 * 50 % * 6 % = 6000, but the cap is 3000, a
    // quarter of 12000 for a period that ends in March. A yearly premium of 2000 lowers it
    // further. Empty fields are reported before badly written ones: the second month is missing in
    // the case where the first is malformed too.
    const struct {
        Values values;
        const char *message;
    } accountCases[] = {
        {{}, ""},
        {{{"BQKCJE", "3000.01"}}, "本月税延养老保险扣除上限为3000.00，您填写的值已超上限，请注意。"},
        {{{"NDBF", "2000"}}, "本月税延养老保险扣除上限为2000.00，您填写的值已超上限，请注意。"},
        {{{"SYYLZHBH", ""}}, "【行1】【税延养老账户编号】不能为空。"},
        {{{"SBKCYF_Q", "2026-01"}, {"SBKCYF_Z", ""}}, "【行1】【申报扣除月份】不能为空。"},
        {{{"SBKCYF_Q", "2026-01"}}, "【行1】申报扣除月份格式不正确，请填写格式如：201801"},
        {{{"SBKCYF_Q", "202613"}}, "【行1】申报扣除月份格式不正确，请填写格式如：201801，月份不能超过12"},
        {{{"SBKCYF_Q", "202600"}}, "【行1】申报扣除月份格式不正确，请填写格式如：201801"},
        {{{"SBKCYF_Q", "202604"}}, "【行1】申报扣除月份起不能大于申报扣除月份止。"},
        {{{"BSJYM", "12a4"}}, "【行1】【报税校验码】必须为四位数字。"},
    };
    for (const auto &[values, message] : accountCases) {
        const Ref<ISYYLBXItems> items = accounts.NewSYYLBXItems();
        items->Add(accounts.NewSYYLBXItem().Get());
        Set(items->GetItem(0), account);
        // Replaces single fields of the valid account, so that just the rule in question is
        // broken.
        Set(items->GetItem(0), values);
        EXPECT_EQ(accounts.CheckSYYLBX({}, "2026-03-31", 200000, 50, items.Get()), *message ? -1 : 0);
        EXPECT_EQ(Said(&accounts), message);
    }
}
