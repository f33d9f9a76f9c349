/*
 * Saves the records of share transfers with their detail rows, loads them again and compares them
 * with the income rows they belong to. Row and Fill build valid data, and the tests then spoil a
 * part of it or change the tables by SQL. One manager keeps the records, so Init has to run again
 * before they follow a change of the income table. The outcome is read from the manager's lists
 * and messages as well as from the tables.
 */
#include "ScheduleTest.h"

namespace {

class ShareTransferTest : public ScheduleTest {
protected:
    // The row passes Verify as it stands, which the first case of ChecksRows relies on, so a test
    // can spoil one field and know the cause. The apostrophe in the receiver's name has to survive
    // the way through SQL.
    Ref<IGQZR_MXItem> Row(const char *contract, const QString &price = "100") const
    {
        const Ref<IGQZR_MXItem> row = m_manager->NewMXItem();
        row->SetCRF_ZRHTBH(contract);
        row->SetCRF_GQZRFE(1);
        row->SetCRF_ZRGQZQYZGFBZ(100);
        row->SetPropValueByName("CRF_GQZRHTXYJG", price);
        row->SetSRF_KJYWRBM("code");
        row->SetSRF_KJYWRMC("O'Neill & Co");
        row->SetSRF_SZSF("310000");
        return row;
    }
    void Fill(IGQZR_Item *record, std::initializer_list<Ref<IGQZR_MXItem>> rows) const
    {
        record->SetBTZQYKJYWRBM("91310115MA10000028");
        record->SetGQZRSJ(QDate(2024, 5, 9));
        for (const Ref<IGQZR_MXItem> &row : rows)
            record->GetMXItems()->Add(row.Get());
    }

    IGQZRFB_Manager *const m_manager = FLSD_GQZRFB_Manager();
};

TEST_F(ShareTransferTest, OneRecordForEachIncomeRow)
{
    AddIncome("N1", "0905", {{"SRE", "100"}}, "W1");
    AddIncome("N1", "0905", {{"SRE", "50.5"}}, "W2");
    AddIncome("N2", "0904", {{"SRE", "9"}}, "W3");
    AddIncome("N3", "0905", {{"SRE", "9"}}, "W4");
    Run("UPDATE KRV_NSRJCXXZB SET NSRZT=1 WHERE NSRID='N3'");
    GetTaxNsrManager()->ReSet();
    ASSERT_TRUE(m_manager->Init(0, nullptr)) << ErrorOf(m_manager);
    // The same list is used after the later calls of Init, which refill it in place.
    IGQZR_Items *const records = m_manager->GetGQZRItems();
    ASSERT_EQ(records->GetCount(), 3) << "also of who has left since";
    EXPECT_EQ(records->GetFillState(), fsUnfilled);
    // N1 counts once for W1 and W2, and N3 is the second person. The income of N2 has item 0904
    // and gets no record.
    EXPECT_EQ(records->GetPersonCount(), 2);
    EXPECT_FALSE(m_manager->GetCanDeclare());
    EXPECT_TRUE(m_manager->GetErrorInfo()->GetMessage().startsWith(
        "以下人员待填写或数据校验不通过：\r\n姓名【王芳】证件类型【居民身份证】证件号码【31N1】"))
        << ErrorOf(m_manager);

    const Ref<IGQZR_MXItem> first = Row("C1", "60.0049");
    // Money counts ten-thousandths, so this is 33.3333 percent. The share keeps its four decimals,
    // while the price of 60.0049 comes back as 60.00.
    first->SetCRF_ZRGQZQYZGFBZ(Money::FromCount(333333));
    Fill(records->FindByGQZRWYID("W1"), {first, Row("C2", "40")});
    // One cent below the income of 50.5. CheckZfbjeYzx has to notice it, although GetCanDeclare
    // stays true.
    Fill(records->FindByGQZRWYID("W2"), {Row("C1", "50.49")});
    Fill(records->FindByGQZRWYID("W4"), {Row("C1", "9")});
    ASSERT_EQ(m_manager->SaveObjects(records, false, nullptr), 0) << ErrorOf(m_manager);
    ASSERT_TRUE(m_manager->Init(0, nullptr));
    EXPECT_EQ(records->GetFillState(), fsFilled);
    const IGQZR_Item *const stored = records->FindByGQZRWYID("W1");
    ASSERT_EQ(stored->GetMXItems()->GetCount(), 2);
    EXPECT_EQ(stored->GetMXItems()->GetItem(0)->CRF_GQZRHTXYJG(), 60) << "whole cents";
    EXPECT_EQ(stored->GetMXItems()->GetItem(0)->CRF_ZRGQZQYZGFBZ(), Money::FromCount(333333));
    EXPECT_EQ(stored->GetMXItems()->GetItem(1)->SRF_KJYWRMC(), "O'Neill & Co");
    EXPECT_EQ(stored->GQZRSJ(), QDate(2024, 5, 9));
    EXPECT_TRUE(m_manager->GetCanDeclare()) << ErrorOf(m_manager);
    EXPECT_FALSE(m_manager->CheckZfbjeYzx());
    EXPECT_NE(
        ErrorOf(m_manager).find("股权转让所得收入合计值，不等于【个人股东股权转让信息表】中股权转让合同（协议）价格"
                                "合计值，"),
        std::string::npos)
        << ErrorOf(m_manager);
    // No Init follows, so the check has to see the new amount in the table by itself.
    Run("UPDATE KRV_FLSD_MXB SET SRE=50.49 WHERE WYID='W2'");
    EXPECT_TRUE(m_manager->CheckZfbjeYzx()) << ErrorOf(m_manager);

    // The record W2 is left without income and becomes an invalid item at the next Init. Saved
    // with true, it is deleted with its rows, which leaves W1 with two rows and W4 with one.
    Run("DELETE FROM KRV_FLSD_MXB WHERE WYID='W2'");
    ASSERT_TRUE(m_manager->Init(0, nullptr));
    EXPECT_EQ(records->GetCount(), 2);
    ASSERT_EQ(m_manager->GetInvalidItems()->GetCount(), 1);
    EXPECT_FALSE(m_manager->GetCanDeclare());
    EXPECT_TRUE(m_manager->GetErrorInfo()->GetMessage().startsWith("以下人员数据无需填写：")) << ErrorOf(m_manager);
    ASSERT_EQ(m_manager->SaveObjects(m_manager->GetInvalidItems(), true, nullptr), 0);
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_GQZRFB"), "2");
    EXPECT_EQ(Read("SELECT COUNT(*) FROM KRV_FLSD_GQZR_MXB"), "3");
}

TEST_F(ShareTransferTest, ARecordIsStoredWithItsRowsOrNotAtAll)
{
    for (const char *id : {"W1", "W2", "W3"})
        AddIncome("N1", "0905", {{"SRE", "100"}}, id);
    ASSERT_TRUE(m_manager->Init(0, nullptr));
    IGQZR_Items *const records = m_manager->GetGQZRItems();
    for (int index = 0; index < 3; ++index)
        Fill(records->GetItem(index), {Row("old")});
    ASSERT_EQ(m_manager->SaveObjects(records, false, nullptr), 0);

    for (int index = 0; index < 3; ++index) {
        records->GetItem(index)->SetBTZQYMC("new");
        records->GetItem(index)->GetMXItems()->Add(Row(index == 1 ? "bad" : "new").Get());
    }
    // In SQLite, FAIL keeps what was changed before it, so the manager itself has to take back
    // whatever it has already written of W2.
    Run("CREATE TRIGGER stop BEFORE INSERT ON KRV_FLSD_GQZR_MXB WHEN NEW.CRF_ZRHTBH='bad' BEGIN SELECT "
        "RAISE(FAIL,'no'); END");
    // 1 stands for a partial success: W1 and W3 are stored, W2 keeps its former state.
    EXPECT_EQ(m_manager->SaveObjects(records, false, nullptr), 1);
    EXPECT_EQ(ErrorOf(m_manager), "共处理【3】条数据，其中成功【2】。");
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(GQZRWYID) FROM KRV_FLSD_GQZRFB WHERE BTZQYMC='new'"), "W1,W3");
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(CRF_ZRHTBH) FROM KRV_FLSD_GQZR_MXB WHERE GQZRWYID='W2'"), "old");
}

TEST_F(ShareTransferTest, ChecksRows)
{
    using Change = void (*)(IGQZR_MXItem &);
    const struct {
        Change change;
        const char *message;
    } cases[] = {
        {[](IGQZR_MXItem &) {}, ""},
        {[](IGQZR_MXItem &row) { row.SetCRF_ZRGQZQYZGFBZ(Money::FromCount(1000001)); },
         "转让股权占企业总股份比重需介于0和100%。"},
        {[](IGQZR_MXItem &row) { row.SetCRF_ZRGQZQYZGFBZ(0); }, "转让股权占企业总股份比重需介于0和100%。"},
        {[](IGQZR_MXItem &row) { row.SetSRF_SZSF({}); }, "[受让方类型]为[组织]时，[受让方所在省份]不能为空。"},
        {[](IGQZR_MXItem &row) {
             row.SetSRF_SZSF({});
             row.SetSRF_SRFLX(1);
         },
         ""},
        {[](IGQZR_MXItem &row) {
             row.SetCRF_SFFQDYNS(true);
             row.SetCRF_XGHLSF(-1);
         },
         "相关合理税费需大于等于0。备案编号不能为空。"},
    };
    for (const auto &each : cases) {
        // A fresh row for each case, so that the changes don't add up.
        const Ref<IGQZR_MXItem> row = Row("C");
        each.change(*row);
        QString message;
        // An empty message means that the row must pass, any other that it must fail. 1000001 is
        // 100.0001 percent, the smallest step beyond the limit.
        EXPECT_EQ(row->Verify("CHECK=ALL;", message), !*each.message);
        EXPECT_EQ(message, each.message);
    }

    const Ref<IGQZR_Item> record = m_manager->NewGQZRItem();
    QString message;
    // Without CHECK=ALL the check stops at the first finding. With it the findings are joined, and
    // the message is replaced, not extended.
    EXPECT_FALSE(record->Verify({}, message));
    EXPECT_EQ(message, "被投资企业统一社会信用代码不能为空。");
    EXPECT_FALSE(record->Verify("CHECK=ALL;", message));
    EXPECT_EQ(message, "被投资企业统一社会信用代码不能为空。股权转让时间不能为空。明细信息未填写。");
    // Differs from the other row in its price alone, which isn't enough to tell two rows apart.
    const Ref<IGQZR_MXItem> again = Row("C", "7");
    Fill(record.Get(), {Row("C"), again});
    EXPECT_FALSE(record->Verify({}, message));
    EXPECT_EQ(message, "【行2】填写的明细数据重复，请修改。");
    again->SetSRF_YGQCRFGX(1);
    EXPECT_EQ(again->SRF_YGQCRFGX(), 2) << "a company is nobody's relative";
    // The type has to come before the relation, which the setter would otherwise turn into 2
    // again. The two rows are no longer duplicates either.
    again->SetSRF_SRFLX(1);
    EXPECT_EQ(again->SRF_YGQCRFGX(), 1);
    EXPECT_TRUE(record->Verify({}, message)) << message.toStdString();

    const Ref<IGQZR_Item> copy = record->Clone();
    EXPECT_TRUE(copy->IsSameAs(record.Get()));
    copy->GetMXItems()->GetItem(0)->SetCRF_GQYZ(Money::FromCount(40)); // less than a cent
    EXPECT_TRUE(copy->IsSameAs(record.Get()));
    // 99.9999 against 100 percent: a share is compared to its last decimal, unlike the amount
    // above. The clone has rows of its own, or the record would have changed with it.
    copy->GetMXItems()->GetItem(0)->SetCRF_ZRGQZQYZGFBZ(Money::FromCount(999999));
    EXPECT_FALSE(copy->IsSameAs(record.Get()));
}

} // namespace
