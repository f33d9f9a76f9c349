#include "YearTest.h"

namespace {

using testing::ElementsAre;

// Who is paid the whole year gets his 60,000 deducted at once in the next.
class ConfirmedTest : public YearTest {
protected:
    IYKYJ_KC6WManager *const m_manager = GetYKYJKC6WManager();

    static void Pay(const char *table, const char *nsrid, const char *sdxm, int months, int amount)
    {
        for (int month = 1; month <= months; ++month) {
            Run(QString("INSERT INTO %1(KJYWRID,WYID,NSRID,SDYF,SDXM,SRE) VALUES(?,?,?,?,?,?)").arg(table),
                {Company(), QString("%1%2%3").arg(nsrid, sdxm).arg(month), QString(nsrid),
                 QString::number(202300 + month), QString(sdxm), amount});
        }
    }
    static QStringList Keys(const IKRV_YKYJ_Jcfy6wItems &items)
    {
        QStringList keys;
        for (int index = 0; index < items.GetCount(); ++index)
            keys += items.GetItem(index)->GetKey();
        return keys;
    }
};

TEST_F(ConfirmedTest, FindsWhoQualifiesInLastYearsRows)
{
    AddPerson("N4", "4", "钱一");
    AddPerson("N5", "5", "孙二");
    AddPerson("N6", "6", "李三");
    Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=10, RZSGRQ='2020-01-01', SFKCJCFY=1");
    Run("UPDATE KRV_NSRJCXXZB SET LZRQ='2023-12-31' WHERE NSRID='N5'");
    GetTaxNsrManager()->ReSet();
    Pay("KRV_YKYJ_GZXJB", "N1", "0101", 12, 5000); // 60,000 to the cent
    Run("UPDATE KRV_YKYJ_GZXJB SET SRE=CASE SDYF WHEN '202312' THEN 4999.89 ELSE 5000.01 END"); // more, as floats
    Pay("KRV_YKYJ_GZXJB", "N2", "0101", 12, 4999);
    Pay("KRV_YKYJ_QNJMXB", "N2", "0103", 1, 13); // a bonus makes it too much
    Pay("KRV_YKYJ_GZXJB", "N3", "0101", 11, 1000);
    bool complete = false;
    EXPECT_EQ(m_manager->CheckLastYearData(complete, nullptr), 0);
    EXPECT_TRUE(complete);
    Pay("KRV_YKYJ_FGZXJB", "N4", "0489", 12, 100);
    Pay("KRV_YKYJ_GZXJB", "N5", "0101", 12, 100); // has left
    Pay("KRV_YKYJ_FGZXJB", "N6", "0401", 12, 100); // labour that isn't taxed over the year
    Ref<IKRV_YKYJ_Jcfy6wItems> items;
    ASSERT_EQ(m_manager->StatLocalList(items, nullptr), 0) << m_manager->GetErrorInfo()->GetMessage().toStdString();
    EXPECT_THAT(Keys(*items), ElementsAre("N1", "N4"));
    EXPECT_EQ(m_manager->LoadConfirmList(items, nullptr), 0);
    EXPECT_EQ(items->GetCount(), 0);
}

// Or somebody who is on it would seem unsaved, and be added again.
TEST_F(ConfirmedTest, FindsWhoIsOnAListThatWasFilledAnew)
{
    const Ref<IKRV_YKYJ_Jcfy6wItems> items = m_manager->NewJcfyItems();
    for (const char *nsrid : {"N1", "N2"}) {
        const Ref<IKRV_YKYJ_Jcfy6wItem> item = m_manager->NewJcfyItem();
        item->SetNSRID(nsrid);
        items->Clear();
        items->Add(item.Get());
        EXPECT_EQ(items->FindByKey(nsrid), item.Get());
    }
}

} // namespace
