#include "PensionsTest.h"

// What a person may deduct, by month of income, first and last day of employment.
TEST_F(PensionsTest, AddsUpWhatWasPaidWithinTheEmployment)
{
    const struct {
        const char *month, *hired, *left;
        QString sum;
    } cases[] = {
        {"202606", "2020-01-01", "", "9000.00"},
        {"202606", "2026-03-10", "", "6000.00"},
        {"202606", "", "2026-04-30", "6000.00"},
        {"202608", "", "", "12000.00"},
        {"202609", "", "", "12000.00"},
        {"202601", "2026-02-01", "", "0.00"},
        {"202606", "2026-03-31", "2026-04-01", "3000.00"},
    };
    int number = 10;
    for (const auto &[month, hired, left, sum] : cases) {
        GoTo(month);
        const QString nsrid = QStringLiteral("P%1").arg(++number);
        AddPerson(nsrid, hired, left);
        for (int paid = 202601; paid <= 202612; ++paid) {
            const Ref<IKRV_GryljItem> item = Record(nsrid, QString::number(paid), QString::number(paid));
            item->SetYZZT(gvsVerified);
            Save(item);
        }
        Save(Record(nsrid, "202512", "last year"));

        EXPECT_EQ(Manager().GetKCJEByNsrID(nsrid, nullptr).ToText(), sum) << number;
        Ref<IKRV_GryljKcItems> sums;
        ASSERT_EQ(Manager().InitKcItems({}, sums), 0) << Message().toStdString();
        const IKRV_GryljKcItem *const own = sums->GetItem(sums->IndexOf(nsrid));
        EXPECT_EQ(own ? own->KCJE().ToText() : "0.00", sum) << number;
    }
    EXPECT_EQ(Manager().GetKCJEByNsrID("nobody", nullptr), Money());
    EXPECT_EQ(Message(), "纳税人不存在，请确认。");
}

TEST_F(PensionsTest, LeavesTheSumsAloneWhenTheyCannotBeRead)
{
    Ref<IKRV_GryljKcItems> sums;
    Run("ALTER TABLE KRV_GRYLJB RENAME TO AWAY");
    EXPECT_EQ(Manager().InitKcItems({}, sums), -1);
    EXPECT_FALSE(sums);
}

TEST_F(PensionsTest, NamesWhoCannotDeductYet)
{
    QString path;
    EXPECT_EQ(Manager().VerifyBeforeDeclare(path, nullptr), 0);
    Save(Record("P1", "202605", "A1"));
    Save(Record("P2", "202605", "B1"));
    Save(Record("P1", "202606", "A2"));
    Save(Record("P3", "202607", "later"));
    ASSERT_EQ(Manager().VerifyBeforeDeclare(path, nullptr), 1);
    EXPECT_EQ(path, Message());
    const QString text = Report();
    EXPECT_TRUE(text.startsWith("2位纳税人【个人养老金扣除信息】验证状态不为验证成功")) << text.toStdString();
    EXPECT_TRUE(text.contains("==============缴费月份为2026年06月==============\r\n王P1[310P1]\r\n"
                              "==============缴费月份为2026年05月==============\r\n"))
        << text.toStdString();
    EXPECT_FALSE(text.contains("P3"));
}
