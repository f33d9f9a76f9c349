#include "PensionsTest.h"
#include "interfaces/frame/IPageInfo.h"

// Changes to a record that is in order, and what the check says.
TEST_F(PensionsTest, ChecksTheFields)
{
    const struct {
        const char *column;
        QString value;
        const char *message;
    } cases[] = {
        {"NSRID", "", "【纳税人】不能为空！"},
        {"SDYF", "", "【缴费月度】不能为空！"},
        {"SDYF", "202112", "仅针对【2022年1月1日】及之后扣除的个人养老金可享受扣除，请确认。"},
        {"SDYF", "202512", "【缴费月度】必须是当前扣除年度内！"},
        {"SDYF", "20261", "【缴费月度】必须是当前扣除年度内！"},
        {"PZBM", "", "【凭证编码】不能为空！"},
        {"PZBM", QString(51, '1'), "【凭证编码】长度不能超过50！"},
        {"PZBM", QString(50, '1'), ""},
        {"JFJE", "0", "【缴费金额】必须大于0！"},
        {"JFJE", "-1", "【缴费金额】必须大于0！"},
        {"JFJE", "0.01", ""},
    };
    for (const auto &[column, value, message] : cases) {
        const Ref<IKRV_GryljItem> item = Record("P1", "202606", "A1");
        item->SetPropValueByName(column, value);
        EXPECT_EQ(item->Verify({}), *message ? -1 : 0) << column << value.toStdString();
        EXPECT_EQ(item->GetErrorInfo()->GetMessage(), message);
    }
    const Ref<IKRV_GryljItem> item = Record("", "202606", "");
    EXPECT_EQ(item->Verify("VERIFY_PROP=PZBM;"), -1);
    EXPECT_EQ(item->GetErrorInfo()->GetMessage(), "【凭证编码】不能为空！");
}

TEST_F(PensionsTest, ChecksAgainstWhatIsStored)
{
    const Ref<IKRV_GryljItem> sent = Record("P1", "202605", "A1");
    sent->SetBSZT(gssSubmitted);
    Save(sent);
    const auto verify = [](const Ref<IKRV_GryljItem> &item) {
        return Manager().VerifyObject(item.Get(), {}) == 0 ? QString() : Message();
    };
    EXPECT_EQ(verify(Record("P1", "202605", "A2")), "该记录已经报送成功，请先更新状态。");
    EXPECT_EQ(verify(Record("P1", "202606", "A1")), "当前凭证编码已存在，不可重复采集。");
    EXPECT_EQ(verify(Record("P2", "202606", "A1")), "");
    sent->SetYZZT(gvsFailed);
    Save(sent);
    EXPECT_EQ(verify(sent), "");
}

TEST_F(PensionsTest, KeepsOneRecordForPersonAndMonth)
{
    const Ref<IKRV_GryljItem> first = Record("P1", "202605", "A1");
    Save(first);
    Save(Record("P1", "202606", "A2"));
    first->SetSDYF("202606"); // moves, and replaces what that month had
    ASSERT_EQ(Manager().SaveObject(first.Get(), "SAVETYPE=UPDATE;"), 0);
    EXPECT_EQ(Texts(), QStringList{"P1 202606 A1 0/0"});
    EXPECT_EQ(Manager().SaveObject(first.Get(), "nothing"), -1);
    EXPECT_EQ(Message(), "");
    ASSERT_EQ(Manager().SaveObject(Record("P1", "202606", "other").Get(), "SAVETYPE=DELETE;"), 0);
    EXPECT_EQ(Texts(), QStringList());
}

TEST_F(PensionsTest, FindsRecords)
{
    Save(Record("P1", "202605", "A_1"));
    Save(Record("P1", "202606", "AB1"));
    const Ref<IKRV_GryljItem> sent = Record("P2", "202606", "B%1");
    sent->SetBSZT(gssSubmitted);
    Save(sent);
    Save(Record("gone", "202606", "C"));
    Save(Record("P3", "202512", "D"));
    const struct {
        std::function<void(IKRV_GryljQueryCondition &)> ask;
        const char *codes;
    } cases[] = {
        {[](auto &) {}, "B%1 AB1 A_1"},
        {[](auto &condition) { condition.SetSDYF("202512"); }, "D"},
        {[](auto &condition) { condition.SetPZBM("_1"); }, "A_1"},
        {[](auto &condition) { condition.SetPZBM("%"); }, "B%1"},
        {[](auto &condition) { condition.SetPZBM("'"); }, ""},
        {[](auto &condition) { condition.SetBSZT(1); }, "B%1"},
        {[](auto &condition) { condition.SetYZZT(3); }, "B%1 AB1 A_1"},
        {[](auto &condition) { condition.SetNsrItem(Person("P2")); }, "B%1"},
        {[](auto &condition) { condition.SetXM("p1"); }, "AB1 A_1"},
        {[](auto &condition) {
             condition.SetZZHM("310P");
             condition.SetPreciseQuery(true);
         },
         ""},
    };
    for (const auto &[ask, codes] : cases) {
        QStringList found;
        const Ref<IKRV_GryljItems> items = Load(ask);
        for (int index = 0; index < items->GetCount(); ++index)
            found << items->GetItem(index)->PZBM();
        EXPECT_EQ(found.join(' '), codes);
    }
}

// The list reads records when somebody looks at them, and is whole all the same.
TEST_F(PensionsTest, ShowsAPageAtATime)
{
    for (const char *code : {"A1", "A2", "A3"})
        Save(Record("P1", QStringLiteral("20260%1").arg(code[1]), code));
    ASSERT_EQ(Manager().Init({}), 0);
    Manager().GetPager()->SetPageSize(2);
    const Ref<IKRV_GryljQueryCondition> condition = Manager().NewQueryCondition();
    Ref<IKRV_GryljItems> all = Manager().GetAllItems();
    const auto page = [&](int index) {
        EXPECT_EQ(Manager().LoadObjects(all, condition.Get(), nullptr), 0);
        Manager().GetPager()->SetPageIndex(index);
        QStringList codes;
        for (int row = 0; row < Manager().GetPageItems()->GetCount(); ++row)
            codes << Manager().GetPageItems()->GetItem(row)->PZBM();
        return codes.join(' ');
    };
    EXPECT_EQ(page(1), "A3 A2");
    EXPECT_EQ(page(2), "A1");
    condition->SetPZBM("B");
    EXPECT_EQ(page(1), "");
    condition->SetPZBM("A");
    EXPECT_EQ(page(1), "A3 A2");
    all->Delete(0); // from now on it holds the others itself
    Run("DELETE FROM KRV_GRYLJB");
    EXPECT_EQ(Texts(all), (QStringList{"P1 202601 A1 0/0", "P1 202602 A2 0/0"}));
}

// A row that the table refuses is named; the others stay.
TEST_F(PensionsTest, NamesTheRecordsThatCouldNotBeSaved)
{
    Run("CREATE TRIGGER REFUSES BEFORE INSERT ON KRV_GRYLJB WHEN NEW.PZBM='bad' BEGIN SELECT RAISE(ABORT,'no'); END");
    const Ref<IKRV_GryljItems> items = Manager().NewItems(), failed = Manager().NewItems();
    for (const char *code : {"A1", "bad"})
        items->AddItem(Record(*code == 'A' ? "P1" : "P2", "202606", code).Get());
    EXPECT_EQ(Manager().SaveObjects(items.Get(), "SAVETYPE=INSERT;", nullptr, failed.Get()), 0);
    EXPECT_EQ(Message(), "共保存2条记录，保存失败1条。");
    ASSERT_EQ(failed->GetCount(), 1);
    EXPECT_EQ(failed->GetItem(0)->PZBM(), "bad");
    EXPECT_EQ(Texts(), QStringList{"P1 202606 A1 0/0"});
}

TEST_F(PensionsTest, LooksRecordsUp)
{
    const Ref<IKRV_GryljItems> items = Manager().NewItems();
    for (const char *code : {"A1", "A2", "A3"})
        items->AddItem(Record("P1", QStringLiteral("20260%1").arg(code[1]), code).Get());
    EXPECT_EQ(items->IndexOfPZBM("P1", "A3"), 2);
    items->Delete(0);
    EXPECT_EQ(items->IndexOfPZBM("P1", "A3"), 1);
    EXPECT_EQ(items->IndexOfPZBM("P1", "A1"), -1);
    EXPECT_EQ(items->FindBySdyfZrrdah("202602", "31P1"), items->GetItem(0));
    EXPECT_EQ(items->FindByCJLSH({}), nullptr);
    As<ISortIntf>(items)->Sort("SDYF", false);
    EXPECT_EQ(items->IndexOfPZBM("P1", "A3"), 0);
}

TEST_F(PensionsTest, OffersWhoMayHaveRecords)
{
    AddPerson("other", "2020-01-01", {}, 29);
    AddPerson("intern", "2020-01-01", {}, 23);
    Run("UPDATE KRV_NSRJCXXZB SET ZRRDZDAH='' WHERE NSRID='P2'");
    GetTaxNsrManager()->ReSet();
    ASSERT_EQ(Manager().Init({}), 0) << Message().toStdString();
    const INsrItems *const persons = Manager().GetChangedItems();
    QStringList found;
    for (int index = 0; index < persons->GetCount(); ++index)
        found << persons->GetNsrItem(index)->NSRID();
    EXPECT_EQ(found.join(' '), "P1 P3 intern");
}
