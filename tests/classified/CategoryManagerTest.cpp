#include "fixtures/IncomeMonthTest.h"
#include "frame/services/BaseFuncs.h"

#include <QDir>

namespace {

using testing::ElementsAre;

class CategoryManagerTest : public IncomeMonthTest {
protected:
    // "category: report report"
    static QStringList Describe(IKRV_CategoryItems *categories)
    {
        QStringList lines;
        for (int index = 0; index < categories->GetCount(); ++index) {
            IKRV_CategoryItem *const category = categories->GetItem(index);
            QString line = category->GetCode() + (category->GetEnable() ? ":" : " off:");
            for (int report = 0; report < category->GetReportItems()->GetCount(); ++report)
                line += " " + category->GetReportItems()->GetItem(report)->GetName();
            lines += line;
        }
        return lines;
    }
};

TEST_F(CategoryManagerTest, OffersWhatShips)
{
    IKRV_CategoryManager *const manager = CategoryManager();
    ASSERT_TRUE(manager);
    EXPECT_THAT(Describe(manager->GetReportCategories()),
                ElementsAre("0700: 利息股息红利所得", "0800: 财产租赁所得", "0900: 财产转让所得", "1000: 偶然所得"));
    EXPECT_EQ(manager->GetAnnexCategories()->GetCount(), 3);
    for (IKRV_CategoryItems *list : {manager->GetReportCategories(), manager->GetAnnexCategories()}) {
        for (int index = 0; index < list->GetCount(); ++index) {
            IKRV_ReportItem *const report = list->GetItem(index)->GetReportItems()->GetItem(0);
            EXPECT_TRUE(report->GetTaxItemManager()) << report->GetName().toStdString();
        }
    }
    EXPECT_THAT(QDir(GetBaseFuncs()->GetTempDir()).entryList({"*.~tmp"}, QDir::Files), ElementsAre());
}

TEST_F(CategoryManagerTest, ReadsItsConfiguration)
{
    ConfigureReports(R"(<?xml version="1.0" encoding="UTF-8"?>
<Root>
  <!-- a comment --><Other/>
  <RepType TYPE="02"><RepCategory CODE="link">
    <Report CLASS="none" CAPTION="donations" ENABLE="no" NbFuncCode="300-19-01-00-00"/></RepCategory></RepType>
  <RepType TYPE="3"><RepCategory><Report CLASS="x"/></RepCategory></RepType>
  <RepType TYPE="1">
    <RepCategory CODE="Ab">
      <Report CLASS="{A4C65384-F6F3-450D-8714-54CA883A3FF7}" CAPTION="first" ENABLE="true"/>
      <Report CLASS="{A4C65384-F6F3-450D-8714-54CA883A3FF7}" CAPTION="blank" ENABLE=" TRUE"/>
      <Report CLASS="{7B9F2869-4F26-459A-AF3E-ABE162033EBE}" CAPTION="a schedule" ENABLE="TRUE"/>
      <Report CLASS="{a0d55d8c-0e5e-4ad1-bca6-595d9b4f5c37}" CAPTION="second" ENABLE="TRUE"/>
    </RepCategory>
    <RepCategory CODE="empty"><Report CLASS="{7B9F2869-4F26-459A-AF3E-ABE162033EBE}" ENABLE="TRUE"/></RepCategory>
    <RepCategory CODE="faulty"><Report CLASS="no GUID"/></RepCategory>
    <RepCategory CODE="late"/>
  </RepType>
</Root>)");
    IKRV_CategoryItems *const reports = CategoryManager()->GetReportCategories();
    EXPECT_THAT(Describe(reports), ElementsAre("Ab: first second", "faulty off:"));
    EXPECT_EQ(reports->IndexOfCode("aB"), 0);
    EXPECT_EQ(reports->GetItem(0)->GetReportItems()->IndexOfCode("{a4c65384-F6F3-450D-8714-54CA883A3FF7}"), -1);

    IKRV_CategoryItems *const annexes = CategoryManager()->GetAnnexCategories();
    EXPECT_THAT(Describe(annexes), ElementsAre("link off: donations"));
    EXPECT_ANY_THROW(annexes->GetItem(0)->GetReportItems()->GetItem(0)->GetTaxItemManager());

    IKRV_CategoryItem *copy = nullptr;
    reports->NewItem(copy);
    copy->AssignFrom(reports->GetItem(0));
    EXPECT_THAT(Describe(reports), ElementsAre("Ab: first second", "faulty off:", "Ab: first second"));
    EXPECT_EQ(reports->RemoveItem(copy), 2);
}

} // namespace
