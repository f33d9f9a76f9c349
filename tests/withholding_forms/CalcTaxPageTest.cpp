/*
 * Drives the calculation step of a declaration as a user would and compares what the grid shows
 * with what the database holds. Earn stores incomes, Open shows a fresh page that computes them,
 * and the helpers then read cells, change the item or open the reckoning of a row. Dialogs are
 * answered by a ModalDriver, which has to exist before the call that opens them.
 */
#include "withholding/views/forms/CalcTaxPage.h"
#include "FormsTest.h"
#include "controls/grid/GridViewer.h"

#include <QTreeView>

namespace {

class CalcTaxPageTest : public FormsTest {
protected:
    CalcTaxPageTest() { EnterMonth("202401"); }

    // As the second step of the declaration.
    void Open(bool byUser = true)
    {
        // The old page is destroyed first; the assignment alone would build the new one while the
        // old still exists.
        m_page.reset();
        m_page = std::make_unique<TCalcTaxPage>(0, nullptr);
        m_page->resize(1180, 600);
        m_page->show();
        m_page->Enter(byUser);
        for (const char *button : {"btnExport", "pcntrl_ReCalc"}) // too early: nothing is open yet
            Click(*m_page, button);
        // The columns arrive after Enter has returned, so the event loop has to run before a test
        // may look at the grid.
        EXPECT_TRUE(QTest::qWaitFor([this] { return Grid().Columns.Count() > 0; }));
    }
    TVSTGridViewer &Grid() { return *m_page->findChild<TVSTGridViewer *>(); }
    // Joins the cells of one row with spaces, so that a test compares a single string. The texts
    // are formatted as in the grid: 30000.00, not the 30000 of the database.
    QString Cells(int row, std::initializer_list<const char *> properties)
    {
        QStringList cells;
        for (const char *property : properties)
            cells << Grid().Row(row)->GetPropValueByName(QString(property));
        return cells.join(' ');
    }
    void Choose(const char *item) { Enter(*m_page, "cbxSDXM", QString(item)); }
    // Calls the handler itself, so the row needs no position on the screen.
    void ShowReckoning(int row) { Grid().OnDblClick({.Row = Grid().Row(row)}); }

    std::unique_ptr<TCalcTaxPage> m_page;
};

TEST_F(CalcTaxPageTest, ComputesTheMonthWhenItOpens)
{
    Earn("0101", "N1", {{"SRE", "30000"}, {"JBYLAOBXF", "1200"}, {"ZNJYZC", "2000"}});
    Earn("0101", "N3", {{"SRE", "20000"}});
    Earn("0103", "N1", {{"SRE", "36000"}});
    // For N1, 30000 - 1200 - 2000 - 5000 leaves 21800, of which 3 % are 654. For N3, 15000 give
    // 450, and the bonus of 36000 gives 1080.
    Open();
    EXPECT_EQ(Read("SELECT GROUP_CONCAT(YBTSE) FROM KRV_YKYJ_GZXJB"), "654,450");
    // GXBZ is 1 while a row waits for its computation and 0 afterwards.
    EXPECT_EQ(Read("SELECT YBTSE||' '||GXBZ FROM KRV_YKYJ_QNJMXB"), "1080 0");
    ASSERT_EQ(Grid().RowCount(), 2);
    EXPECT_GT(Grid().Columns.Count(), 15);
    EXPECT_EQ(Cells(0, {"XM", "SRE", "YNSSDE", "YBTSE"}), "王芳 30000.00 21800.00 654.00");
    // The label sums up both items, not just the one in the grid: 654 + 450 + 1080 = 2184.
    EXPECT_TRUE(Text(*m_page, "lblYBTSE").contains("2,184.00")) << qPrintable(Text(*m_page, "lblYBTSE"));
    SavePicture(*m_page, "calculation");

    Click(*m_page, "btnFind");
    Find<TKRVEdit>(*m_page, "edtEdtXM")->setText("赵");
    Click(*m_page, "btnSearch");
    ASSERT_EQ(Grid().RowCount(), 1);
    EXPECT_EQ(Cells(0, {"XM"}), "赵敏");
    Choose("全年一次性奖金收入");
    EXPECT_EQ(Grid().RowCount(), 0); // the search holds for all items
    Click(*m_page, "btnClear");
    Click(*m_page, "btnSearch");
    EXPECT_EQ(Cells(0, {"SRE", "YBTSE"}), "36000.00 1080.00");

    // What changed since can be computed by hand.
    Run("UPDATE KRV_YKYJ_QNJMXB SET SRE=40000, GXBZ=1");
    // A twelfth of 40000 is 3333.33, above the 3000 up to which 3 % apply, so the tax is 40000 *
    // 10 % - 210 = 3790.
    Click(*m_page, "pcntrl_ReCalc");
    EXPECT_EQ(Cells(0, {"SRE", "YBTSE"}), "40000.00 3790.00");
}

// The results are kept while the page is left for another step. Whatever the tax comes from makes them anew.
TEST_F(CalcTaxPageTest, ComputesAnewWhatChangedMeanwhile)
{
    Earn("0101", "N1", {{"SRE", "30000"}});
    Open();
    EnterMonth("202402");
    Earn("0101", "N1", {{"SRE", "30000"}});
    const auto openAgain = [this] {
        m_page->Enter(true);
        QTest::qWait(20); // the page opens with a timer
        return Cells(0, {"YBTSE"});
    };
    // Keeps just the pointer, which is enough for string literals.
    const auto run = [](const char *sql) { return [sql] { Run(sql); }; };
    // The changes build on each other, so their order counts. At first both months give 60000 -
    // 10000 = 50000, whose tax is 50000 * 10 % - 2520 = 2480; less January's 750 that is 1730.
    // With 20000 in January and 31000 now, 41000 remain and give 1580 - 750 = 830, as the stored
    // tax of January stays 750.
    const struct {
        const char *what;
        std::function<void()> change;
        const char *tax;
    } changes[] = {
        {"nothing", [] {}, "1730.00"},
        {"the row", run("UPDATE KRV_YKYJ_GZXJB SET SRE=31000,GXBZ=1 WHERE SDYF='202402'"), "1830.00"},
        {"an earlier month", run("UPDATE KRV_YKYJ_GZXJB SET SRE=20000 WHERE SDYF='202401'"), "830.00"},
        {"the list of 60,000",
         run("INSERT INTO KRV_YKYJ_KC6WB(KJYWRID,BSND,NSRID,SFKC) SELECT KJYWRID,'2024',NSRID,1 FROM KRV_NSRJCXXZB "
             "WHERE NSRID='N1'"),
         "0.00"},
        {"the list again", run("DELETE FROM KRV_YKYJ_KC6WB"), "830.00"},
        {"the person", [] { SetPerson("N1", "SFKCJCFY=0"); }, "1830.00"},
        {"a reduction", run("UPDATE KRV_YKYJ_GZXJB SET JMSE=100 WHERE SDYF='202402'"), "1730.00"},
    };
    ModalDriver hint{Says("【2024年01月】的申报表尚未申报成功")}; // once
    Open();
    EXPECT_TRUE(hint.Done());
    for (const auto &[what, change, tax] : changes) {
        change();
        EXPECT_EQ(openAgain(), tax) << what;
        EXPECT_TRUE(GetYKYJUnevenTaxManager()->IsCalculated()) << what;
        EXPECT_EQ(Read("SELECT YBTSE FROM KRV_YKYJ_GZXJB WHERE SDYF='202402'") + ".00", tax) << what;
    }
    GetYKYJPreviousTaxManager()->SetOnline(true); // the authority's earlier months count
    EXPECT_FALSE(GetYKYJUnevenTaxManager()->IsCalculated());
    // Taken back before the month changes, so that the source of the earlier months can't be the
    // reason for the last result.
    GetYKYJPreviousTaxManager()->SetOnline(false);
    EnterMonth("202401");
    EXPECT_FALSE(GetYKYJUnevenTaxManager()->IsCalculated());
}

// Every figure of the tax can be followed back.
TEST_F(CalcTaxPageTest, ShowsTheWholeReckoningOfAPerson)
{
    // 30000 less these four deductions and 5000 is 20600, of which 3 % are 618. The 3000.00 shown
    // in edtZXFJKC are ZNJYZC and GRYLJ.
    Earn("0101", "N1",
         {{"SRE", "30000"}, {"JBYLAOBXF", "1200"}, {"ZNJYZC", "2000"}, {"GRYLJ", "1000"}, {"SYJKBX", "200"}});
    Earn("0107", "N1", {{"SRE", "120000"}, {"FTYFS", "40"}});
    // Three years make 100000 a year, which is 40000 beyond the 60000 deducted.
    Earn("0111", "N3", {{"SRE", "300000"}, {"YEARNUM", "3"}});
    Earn("0103", "N3", {{"SRE", "36000"}, {"QT", "100"}, {"BZ", "x"}});
    SetPerson("N2", "RZSGLX=22");
    // 20000 less 20 % is 16000, less a quarter of that 12000, less 24 and 5000 is 6976; 3 % of it
    // are 209.28.
    Earn("0402", "N2", {{"SRE", "20000"}, {"YXKCDSF", "24"}});
    Open();
    struct Reckoning {
        const char *item;
        const char *title;
        std::vector<std::pair<const char *, const char *>> shown;
    };
    const Reckoning reckonings[] = {
        {"正常工资薪金所得",
         "工资薪金明细查看",
         {{"edtXM", "王芳"}, {"edtZXFJKC", "3000.00"}, {"edtJC", "5000.00"}, {"edtSL", "3%"}, {"edtYBTSE", "618.00"}}},
        {"内退一次性补偿金",
         "内退一次性补偿金所得明细查看",
         {{"edtFTYFS", "40个月"}, {"edtYFTSR", "3000.00"}, {"edtDYGZXJ", "30000.00"}}},
        {"劳务报酬所得(保险", "劳务报酬所得(保险营销员、证券经纪人、其他连续劳务)明细查看", {{"edtYBTSE", "209.28"}}},
        {"全年一次性奖金收入",
         "全年一次性奖金收入明细查看",
         {{"edtSRE", "36000.00"}, {"edtNJ", "0.00"}, {"edtBQQTKCHJ", "100.00"}, {"edtYNSSDE", "35900.00"}}},
        {"提前退休一次性补贴",
         "提前退休一次性补贴所得明细查看",
         {{"edtYearNum", "3年"}, {"edtNJJCFY", "60000.00"}, {"KRVEditNJYNSSDE", "40000.00"}}},
    };
    for (const Reckoning &reckoning : reckonings) {
        auto *const items = Find<QComboBox>(*m_page, "cbxSDXM");
        items->setCurrentIndex(items->findText(QString(reckoning.item), Qt::MatchStartsWith));
        // Row 0 has to show something in each column that names a property, so a new column may
        // need a value in the incomes above.
        for (int column = 0; column < Grid().Columns.Count(); ++column) {
            const QString property = Grid().Columns.GetItem(column)->PropName;
            if (property.isEmpty() || property == "GH")
                continue; // nobody has a number here
            EXPECT_FALSE(Grid().Main()->model()->index(0, column).data().toString().isEmpty())
                << reckoning.item << ' ' << property.toStdString();
        }
        ModalDriver user{[&](QWidget &form) {
            EXPECT_EQ(form.windowTitle(), reckoning.title);
            for (const auto &[control, text] : reckoning.shown)
                EXPECT_EQ(Text(form, control), text) << control;
            form.resize(1120, 720);
            SavePicture(form, QString("reckoning-%1").arg(&reckoning - reckonings));
            Press(form, Qt::Key_Return);
        }};
        ShowReckoning(0);
        EXPECT_TRUE(user.Done()) << reckoning.item;
    }
}

TEST_F(CalcTaxPageTest, ExplainsTheTaxOnInternalRetirement)
{
    Earn("0107", "N1", {{"SRE", "120000"}, {"FTYFS", "40"}});
    Open();
    ModalDriver user{
        [](QWidget &form) {
            // The second step answers the explanation while this click still waits; the form is
            // closed after that.
            Click(form, "btnJSSM");
            form.close();
        },
        [](QWidget &explanation) {
            EXPECT_EQ(explanation.windowTitle(), "查看计税说明");
            SavePicture(explanation, "internal-retirement");
            Press(explanation, Qt::Key_Return);
        },
    };
    ShowReckoning(0);
    EXPECT_TRUE(user.Done());
}

// Without the months before May the tax can't be worked out. The page says so and still lists the
// row, whose tax stays 0 and whose GXBZ stays 1, so it goes on waiting for its computation.
TEST_F(CalcTaxPageTest, StoresNothingWhenEarlierMonthsCannotBeHad)
{
    EnterMonth("202405");
    Earn("0101", "N1", {{"SRE", "30000"}});
    ModalDriver user{[](QWidget &message) { QTest::keyClick(&message, Qt::Key_Return); }};
    Open();
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(Grid().RowCount(), 1);
    EXPECT_EQ(Read("SELECT YBTSE||' '||GXBZ FROM KRV_YKYJ_GZXJB"), "0 1");
}

} // namespace
