#include "fixtures/Company.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/ExchangeInfos.h"
#include "frame/Items.h"
#include "frame/services/ExcelService.h"
#include "frame/services/TaxPayment.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

namespace {

// A company in February 2026 that asks for its part of the tax of 2025.
class RefundTest : public testing::Test {
protected:
    RefundTest()
    {
        m_authority.Connect(m_system);
        m_login.emplace(lkAccount);
        m_authority.GoTo("2026-02-02");
    }

    static IHdTfSxfManager &Manager() { return *GetHdTfSxfManager(); }
    static std::string Said() { return Manager().GetErrorInfo()->GetMessage().toStdString(); }
    static std::string State()
    {
        EXPECT_EQ(Manager().QueryRefundInfo(nullptr), 0) << Said();
        return Manager().Refund().state.toStdString();
    }
    static int Apply(const QString &account)
    {
        const Ref<IItems> accounts = MakeRef<TItems>();
        EXPECT_EQ(Manager().LoadAccounts(accounts.Get(), nullptr), 0) << Said();
        for (int index = 0; index < accounts->GetCount(); ++index) {
            if (auto *const found = accounts->At<IPayAccount>(index); found->FKRZH().endsWith(account))
                return Manager().ApplyRefund(found, nullptr);
        }
        ADD_FAILURE() << "no account " << qPrintable(account);
        return -2;
    }
    void AddTicket(int number, const char *amount, const char *kind = "10", const char *day = "2025-05-10")
    {
        const QString id = QString("T%1").arg(number);
        m_authority.SetDocument("ticket", id, PracticeLogin::Company,
                                {{"dzsphm", id},
                                 {"skzlDm", kind},
                                 {"sjje", amount},
                                 {"jkrq", day},
                                 {"skssqq", "2025-04-01"},
                                 {"zsxmmc", "个人所得税"},
                                 {"zspmmc", number % 2 ? "综合所得" : "分类所得"}});
    }

    TestSystem m_system;
    PracticeAuthority m_authority;
    std::optional<PracticeLogin> m_login;
};

} // namespace

// Two percent of the whole, without late fees and other years.
TEST_F(RefundTest, ComputesTheFeeOnTheTotal)
{
    for (int number : {1, 2, 3})
        AddTicket(number, "10.30");
    AddTicket(4, "500.00", "20");
    AddTicket(5, "500.00", "10", "2024-12-31");
    EXPECT_EQ(State(), "06");
    EXPECT_EQ(Manager().CheckList()->GetCount(), 3);
    EXPECT_EQ(Manager().Refund().paid, Money::FromDouble(30.9));
    EXPECT_FALSE(Manager().Refund().fee);
    ASSERT_EQ(Manager().ConfirmCheckList(nullptr), 0) << Said();
    EXPECT_EQ(Manager().Refund().fee, Money::FromDouble(0.62));
    ASSERT_EQ(Manager().Statement()->GetCount(), 2) << "one row a kind of income";
    const auto &row = *Manager().Statement()->At<IBusinessObject>(1);
    EXPECT_EQ(row.GetPropValueByName("pzhm"), "T1-T3");
    EXPECT_EQ(row.GetPropValueByName("bqtysl"), "2");
    EXPECT_EQ(row.GetPropValueByName("se"), "20.60");
}

TEST_F(RefundTest, FollowsAnApplication)
{
    ASSERT_EQ(State(), "06");
    EXPECT_EQ(Manager().CheckList()->GetCount(), 12) << "whoever hasn't paid yet can try it";
    ASSERT_EQ(Manager().ConfirmCheckList(nullptr), 0) << Said();
    EXPECT_EQ(Manager().Refund().fee, Money(396));
    EXPECT_EQ(Apply("0044"), -1) << "the director's own";
    EXPECT_EQ(State(), "06");

    m_authority.Fail("NM010", {.kind = Failure::LostReply});
    EXPECT_EQ(Apply("0011"), -1);
    EXPECT_EQ(State(), "04") << "it had arrived";
    EXPECT_EQ(Apply("0026"), 0) << Said();
    EXPECT_TRUE(Manager().Refund().account.endsWith("0011")) << "there is one application";
    ASSERT_EQ(Manager().CancelApplication(nullptr), 0) << Said();
    EXPECT_EQ(Manager().Refund().state, "06");

    ASSERT_EQ(Apply("0026"), 0) << Said();
    EXPECT_EQ(Said(), "退付手续费申请已提交。");
    for (const char *state : {"04", "07", "01", "01"})
        EXPECT_EQ(State(), state);
    EXPECT_EQ(Manager().CheckList()->At<IBusinessObject>(0)->GetPropValueByName("tf"), "1");
    EXPECT_EQ(Manager().CancelApplication(nullptr), -1);
    EXPECT_EQ(Said(), "当前申请状态不允许撤销。");
}

TEST_F(RefundTest, ApplicationsEndInMarch)
{
    m_authority.GoTo("2026-03-30");
    ASSERT_EQ(State(), "06");
    EXPECT_EQ(Apply("0011"), 0) << Said();
    m_authority.GoTo("2026-03-31");
    EXPECT_EQ(Manager().CancelApplication(nullptr), -1);
    EXPECT_EQ(Said(), "已超过退付手续费申请期限。");
}

TEST_F(RefundTest, ExportsItsWorkbooks)
{
    const QTemporaryDir folder;
    const Ref<TExportInfo> info = MakeRef<TExportInfo>();
    info->SetFileName(folder.filePath("a.xls"));
    ASSERT_EQ(State(), "06");
    ASSERT_EQ(Manager().ConfirmCheckList(nullptr), 0) << Said();
    ASSERT_EQ(Manager().ExportRefundFile(info.Get(), nullptr), 0) << Said();
    ASSERT_TRUE(GetExcelService()->Open(info->FileName()));
    const auto text = [](int sheet, int column, int row) {
        return GetExcelService()->Sheets()->Sheet(sheet)->Cells()->Text(column, row).toStdString();
    };
    EXPECT_EQ(text(0, 2, 2), "2025-01-01 至 2025-12-31");
    EXPECT_EQ(text(0, 6, 5), "12");
    EXPECT_EQ(text(0, 9, 6), "19800.00");
    EXPECT_EQ(text(1, 4, 5), "1100.00");
    EXPECT_EQ(text(1, 8, 5), "否");
    EXPECT_EQ(text(1, 4, 17), "19800.00");

    info->SetExportKind(1);
    ASSERT_EQ(Manager().ExportRefundFile(info.Get(), nullptr), 0) << Said();
    ASSERT_TRUE(GetExcelService()->Open(info->FileName()));
    EXPECT_EQ(text(0, 3, 16), "19800.00");
    EXPECT_EQ(text(0, 3, 17), "396.00");

    ASSERT_EQ(Apply("0026"), 0) << Said();
    m_login.reset();
    ASSERT_EQ(m_system.StartAnew(), "");
    m_authority.Connect(m_system);
    m_login.emplace(lkAccount);
    m_authority.GoTo("2026-02-20");
    ASSERT_EQ(State(), "04") << "applied for before this start";
    for (const char *account : {"3100150009000000026", ""}) {
        ASSERT_EQ(Manager().ExportRefundFile(info.Get(), nullptr), 0) << Said();
        ASSERT_TRUE(GetExcelService()->Open(info->FileName()));
        EXPECT_EQ(text(0, 1, 19), account) << "of this company only";
        EXPECT_EQ(text(0, 1, 22), "2026-02-02") << "the day of the application";
        ASSERT_TRUE(EnterCompany(QStringLiteral("91310115MA10000028")));
    }
}
