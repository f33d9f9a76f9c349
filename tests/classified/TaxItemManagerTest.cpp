/*
 * Drives the income managers from the row to the table and back. Rows are built by Row or Prize,
 * or written by SQL where thousands are needed, and then saved, loaded, searched, paged, sorted,
 * totalled or deleted. The results are compared with what the manager reports and with what plain
 * SQL finds in KRV_FLSD_MXB. Triggers, renamed tables and a removed file provoke the failures.
 * Company, month and settings are global, so a test that switches them changes what the later
 * calls see.
 */
#include "fixtures/IncomeMonthTest.h"
#include "income/rows/IncomeRows.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QFile>

namespace {

using testing::ElementsAre;

class TaxItemManagerTest : public IncomeMonthTest {
protected:
    // Keeps the order of the rows, so a comparison with the expected list checks the order too.
    static QStringList Persons(IIncomeRows *rows)
    {
        QStringList persons;
        for (int index = 0; index < rows->GetCount(); ++index)
            persons += rows->GetTaxItem(index)->NSRID();
        return persons;
    }
    static Ref<IIncomeRow> Prize(const char *nsrid, const QString &amount, const QString &sdxm = "1001")
    {
        return Row(KRV_FLSD_TaxItemManagerORSD(), nsrid, sdxm, {{"SRE", amount}});
    }

    IIncomeItemManager *const m_prizes = KRV_FLSD_TaxItemManagerORSD();
};

TEST_F(TaxItemManagerTest, EveryValueOfEveryGroupComesBack)
{
    // The properties that belong to one manager's items. The values common to all four are added
    // in the loop.
    const struct {
        IIncomeItemManager *manager;
        const char *sdxm;
        Values own;
    } groups[] = {
        {KRV_FLSD_TaxItemManagerLGH(), "0702", {{"JJBL", "50"}, {"NCXYS", "1"}}},
        {KRV_FLSD_TaxItemManagerCCZL(), "0801", {{"YXKCSF", "12.34"}}},
        {KRV_FLSD_TaxItemManagerCCZRSD(),
         "0902",
         {{"SFTGCCYZPZ", "1"}, {"CCYZ", "56.78"}, {"YXKCSF", "3"}, {"TZDK", "4"}}},
        {m_prizes, "1099", {}},
    };
    for (const auto &group : groups) {
        Values values = group.own;
        // The names don't overlap with the group's own, so nothing is overwritten. The remark
        // holds quotes, markup signs and a character of two UTF-16 units, which must all come back
        // unchanged.
        values.insert({{"SRE", "1000.01"},
                       {"MSSD", "1.5"},
                       {"ZYKCJZE", "2.25"},
                       {"SJJZE", "9"},
                       {"JZLX", "1"},
                       {"SJLY", "3"},
                       {"QT", "7"},
                       {"BZ", "a 'b' & <c>𬭸"},
                       {"QSRQ", "2024-05-02"}});
        const Ref<IIncomeRow> row = Row(group.manager, "N2", group.sdxm, values);
        ASSERT_EQ(Save(group.manager, {row}), 0) << Message(group.manager);

        const Ref<IIncomeRows> loaded = Load(group.manager);
        // The rows of the earlier groups are still in the table, so a count of 1 shows that a
        // manager loads its own items alone.
        ASSERT_EQ(loaded->GetCount(), 1) << group.sdxm;
        const IIncomeRow *const stored = loaded->GetTaxItem(0);
        for (int index = 0; index < row->GetPropCount(); ++index) {
            const QString name = row->GetPropName(index);
            // The tag is the exception: it describes the state of the object, and a loaded row
            // starts with a state of its own.
            EXPECT_EQ(stored->GetPropValue(index), name == "Tag" ? "STATE=1;EDITSTATE=0;" : row->GetPropValue(index))
                << group.sdxm << name.toStdString();
        }
        EXPECT_EQ(stored->XM(), "Li <Lei> & 'Söhne'/𬭸");
        // Money counts ten-thousandths: 1000.01 is 10000100. The total, too, leaves out the other
        // groups.
        EXPECT_EQ(group.manager->GetCurrentSRE(), Money::FromCount(10000100));
    }
}

TEST_F(TaxItemManagerTest, OneOfTwoEqualRowsIsChangedAlone)
{
    const Ref<IIncomeRow> first = Prize("N1", "100");
    // Same person, same item and same month as the first row, so none of these can tell the two
    // apart when one is changed.
    const Ref<IIncomeRow> second = Prize("N1", "200");
    ASSERT_EQ(Save(m_prizes, {first, second}), 0);

    // Another item is no other row.
    const Ref<IIncomeRows> rows = Load(m_prizes);
    // A plain pointer into the list, which therefore has to live as long as the row is used.
    IIncomeRow *const changed = rows->GetTaxItem(0);
    changed->SetSDXM("1002");
    changed->SetSRE(150);
    ASSERT_EQ(Save(m_prizes, {changed}, "SAVETYPE=UPDATE;"), 0) << Message(m_prizes);
    EXPECT_EQ(Read("SELECT group_concat(SDXM||'='||SRE) FROM KRV_FLSD_MXB ORDER BY ROWID"), "1002=150,1001=200");
    ASSERT_EQ(Save(m_prizes, {changed}, "SAVETYPE=DELETE;"), 0);
    EXPECT_EQ(Read("SELECT group_concat(SRE) FROM KRV_FLSD_MXB"), "200");
    ASSERT_EQ(Save(m_prizes, {second}), 0); // the same one again is another row
    // The table now holds 200 twice. The delete has to take one of them and leave the other.
    ASSERT_EQ(Save(m_prizes, {second}, "SAVETYPE=DELETE;"), 0);
    EXPECT_EQ(Read("SELECT group_concat(SRE) FROM KRV_FLSD_MXB"), "200");

    // A second window has deleted it meanwhile.
    EXPECT_EQ(Save(m_prizes, {changed}, "SAVETYPE=UPDATE;"), -1);
    EXPECT_TRUE(Report(m_prizes).contains("纳税人[王芳]：更新出错:记录已不存在"));
    // The earlier saves of this object succeeded, and their result must not survive the failure.
    EXPECT_EQ(changed->GetRowParam("SAVERESULT"), "");
}

TEST_F(TaxItemManagerTest, TheDuplicateCheckTurnsNewRowsIntoChanges)
{
    ASSERT_EQ(Save(m_prizes, {Prize("N1", "100")}), 0);
    const QString id = Read("SELECT WYID FROM KRV_FLSD_MXB");
    // From here on a row with the person and item of a stored one replaces it instead of standing
    // beside it.
    m_prizes->SetDuplicateCheck(true);
    const Ref<IIncomeRow> known = Prize("N1", "110");
    const Ref<IIncomeRow> again = Prize("N2", "22");
    // N1 with 1001 is stored already and is changed to 110. N1 with 1002 and the first row of N2
    // are new. The last row meets the one of N2 inserted a moment ago in the same call and changes
    // it to 22. That makes two new and two changed rows.
    ASSERT_EQ(Save(m_prizes, {known, Prize("N1", "5", "1002"), Prize("N2", "20"), again}), 0);
    EXPECT_EQ(Read("SELECT group_concat(NSRID||SDXM||'='||SRE) FROM KRV_FLSD_MXB"), "N11001=110,N11002=5,N21001=22");
    EXPECT_EQ(known->GetRowParam("SAVETYPE"), "UPDATE");
    // The row takes over the identity of the stored one, so that a later change or deletion hits
    // the same record.
    EXPECT_EQ(known->WYID(), id);
    EXPECT_TRUE(Report(m_prizes).contains("共处理[4]条信息，其中新增[2]条，修改[2]条，删除[0]条。"));
}

TEST_F(TaxItemManagerTest, AFailedRowIsNamedAndTheOthersAreSaved)
{
    // ABORT undoes the refused statement but leaves the transaction open, so the other rows can
    // still be stored.
    Run("CREATE TRIGGER STOP BEFORE INSERT ON KRV_FLSD_MXB WHEN NEW.NSRID='N2' BEGIN SELECT RAISE(ABORT, 'full'); END");
    const Ref<IIncomeRow> refused = Prize("N2", "20");
    const Ref<IIncomeRow> saved = Prize("N3", "30");
    // One stored row is enough for 0, so a caller learns of the refused one from the report. When
    // no row could be stored, as in the call with the refused row alone, the result is -1.
    EXPECT_EQ(Save(m_prizes, {refused, saved}), 0);
    EXPECT_TRUE(Report(m_prizes).contains("纳税人[Li <Lei> & 'Söhne'/") && Report(m_prizes).contains("新增出错:full"));
    // Both parameters are compared as one text. The saved row ends with "10", the refused one with
    // "1", just as a row that is undone further down.
    EXPECT_EQ(saved->GetRowParam("SAVERESULT") + saved->GetRowParam("STATE"), "10");
    EXPECT_EQ(refused->GetRowParam("SAVERESULT") + refused->GetRowParam("STATE"), "1");
    EXPECT_EQ(Save(m_prizes, {refused}), -1);
    EXPECT_EQ(Read("SELECT group_concat(NSRID) FROM KRV_FLSD_MXB"), "N3");

    // Nothing is saved while the month's declaration can't take the new totals.
    Run("CREATE TRIGGER SHUT BEFORE INSERT ON KRV_FLSD_SBZB BEGIN SELECT RAISE(ABORT, 'shut'); END");
    const Ref<IIncomeRow> undone = Prize("N1", "10");
    // N1 isn't stopped by the first trigger, so its row gets into the table. The declaration then
    // fails, and the row has to be taken back with it.
    EXPECT_EQ(Save(m_prizes, {undone}), -1);
    EXPECT_EQ(undone->GetRowParam("SAVERESULT") + undone->GetRowParam("STATE"), "1");
    EXPECT_EQ(Read("SELECT group_concat(NSRID) FROM KRV_FLSD_MXB"), "N3");

    // An empty list has a code of its own, neither success nor failure.
    EXPECT_EQ(Save(m_prizes, {}), 6);
    // The save type is case-sensitive: "insert" isn't known.
    EXPECT_EQ(Save(m_prizes, {saved}, "SAVETYPE=insert;"), -1);
    EXPECT_EQ(Message(m_prizes), "设置保存数据集出错，不支持的保存类型参数[insert]！");
}

TEST_F(TaxItemManagerTest, AMonthIsClearedForItsGroupAlone)
{
    // 5000 rows: 1000 of item 1099 in 202404, 1000 of item 0801 in 202405, and 3000 of item 1099
    // in 202405. SJLY runs from 0 to 9, with 500 rows for each value.
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID, SDYF, SDXM, SJLY, NSRID) WITH RECURSIVE C(X) AS (SELECT 0 UNION ALL SELECT "
        "X+1 "
        "FROM C WHERE X<4999) SELECT ?, CASE X%5 WHEN 0 THEN '202404' ELSE '202405' END, "
        "CASE X%5 WHEN 1 THEN '0801' ELSE '1099' END, X%10, 'N1' FROM C",
        {Company()});
    GlobalSysConfig()->SetMaxPrompt(700);
    const char *const count = "SELECT count(*) FROM KRV_FLSD_MXB";
    // One value that isn't an integer is enough to refuse the whole list.
    EXPECT_EQ(Save(m_prizes, {}, "SAVETYPE=DELETEBySJLY;DELSJLY=3,x;"), -1);
    EXPECT_EQ(Message(m_prizes), "数据来源不是整数！");
    // The sources 3 and 4 have 500 rows each, all of item 1099 in 202405, so 4000 of 5000 remain.
    ASSERT_EQ(Save(m_prizes, {}, "SAVETYPE=DELETEBySJLY;DELSJLY=3,4;"), 0) << Message(m_prizes);
    EXPECT_EQ(Read(count), "4000");
    // Without a month the current one is cleared: the 2000 rows of item 1099 left in 202405 go,
    // while the other month and the other group keep theirs.
    ASSERT_EQ(Save(m_prizes, {}, "SAVETYPE=DELFFYF;"), 0) << Message(m_prizes);
    EXPECT_EQ(Read(count), "2000");
    EXPECT_EQ(Read("SELECT count(*) FROM KRV_FLSD_MXB WHERE SDYF='202404' OR SDXM='0801'"), "2000");
    // Names another month than the current one. What is left are the 1000 rows of item 0801, which
    // this manager must not touch.
    ASSERT_EQ(Save(m_prizes, {}, "SAVETYPE=CANCELFFYF;DELSDYF=202404;"), 0);
    EXPECT_EQ(Read(count), "1000");
}

TEST_F(TaxItemManagerTest, FindsRowsByWhatTheUserTypes)
{
    ASSERT_EQ(Save(m_prizes,
                   {Prize("N1", "1"), Prize("N2", "2"), Prize("N3", "3"), Prize("50_NCXYS0000000000", "4"),
                    Prize("50_HZSB0000000000", "5")}),
              0);
    // What is typed is taken literally. An underscore finds N1 alone, though as a wildcard of LIKE
    // it would match any character, and a quote is just a part of the name. ZZLX 50 finds one of
    // the two persons whose id starts with 50_, and not the one found by "汇总".
    const struct {
        Values condition;
        std::vector<QString> persons;
    } cases[] = {
        {{}, {"N1", "N2", "N3", "50_NCXYS0000000000", "50_HZSB0000000000"}},
        {{{"GH", "A_1"}}, {"N1"}},
        {{{"GH", "A_1"}, {"PreciseQuery", "1"}}, {"N1"}},
        {{{"GH", "_"}}, {"N1"}},
        {{{"GH", "A1"}}, {"N3"}},
        {{{"XM", "& 'S"}}, {"N2"}},
        {{{"XM", "' OR 1=1 --"}}, {}},
        {{{"XM", "农村"}}, {"50_NCXYS0000000000"}},
        {{{"XM", "汇总"}}, {"50_HZSB0000000000"}},
        {{{"ZZLX", "50"}}, {"50_NCXYS0000000000"}},
        {{{"ZZHM", "31N3"}}, {"N3"}},
        {{{"NSRID", "N2"}}, {"N2"}},
        {{{"SDYF_Q", "202406"}, {"SDYF_Z", "202406"}}, {}},
        {{{"QSRQ", "2024-05-02"}}, {}},
    };
    for (const auto &test : cases) {
        const Ref<IIncomeQueryCondition> condition = m_prizes->NewQueryCondition();
        for (auto value = test.condition.begin(); value != test.condition.end(); ++value)
            condition->SetPropValueByName(value.key(), value.value());
        // Rows come back in the order in which they were saved. The message asks for emptiness
        // first, because first() needs a map with an entry.
        EXPECT_EQ(Persons(Load(m_prizes, condition.Get()).Get()), QStringList(test.persons.begin(), test.persons.end()))
            << (test.condition.isEmpty() ? "" : test.condition.first().toStdString());
    }

    Ref<IIncomeRow> row = Prize("N3", "0");
    bool found = false;
    // The stored row of the same person and item fills this one, so 0 becomes 3. Finding nothing
    // isn't an error: the result is 0 as well, and just the flag tells the difference.
    EXPECT_EQ(m_prizes->LoadExistData(row.Get(), found), 0);
    EXPECT_TRUE(found);
    EXPECT_EQ(row->SRE(), 3);
    row = Prize("N3", "0", "1002");
    EXPECT_EQ(m_prizes->LoadExistData(row.Get(), found), 0);
    EXPECT_FALSE(found);
}

TEST_F(TaxItemManagerTest, LoadedRowsAreSearchedWithoutTheTable)
{
    // These rows are never saved, so a search that went to the table would find nothing.
    const Ref<IIncomeRows> source = m_prizes->NewTaxItems();
    // The references in the braces end with the loop. From then on the list alone keeps the rows
    // alive.
    for (const Ref<IIncomeRow> &row : {Prize("N1", "100"), Prize("N2", "200"), Prize("N3", "300"),
                                       Prize("N3", "5", "1002"), Prize("50_NCXYS0000000000", "400")})
        source->AddTaxItem(row.Get());
    // Both ends of a range belong to it: 200 to 300 finds N2 and N3. The tax is a fifth of the
    // income, so SE_Q 60 starts at the 300 of N3 and leaves out the 40 of N2. PreciseQuery no
    // longer accepts a1 for N3.
    const struct {
        Values condition;
        std::vector<QString> persons;
    } cases[] = {
        {{}, {"N1", "N2", "N3", "50_NCXYS0000000000"}}, // of the condition's item, whether their age is known or not
        {{{"SDXM", "1002"}}, {"N3"}},
        {{{"GH", "a1"}}, {"N3"}},
        {{{"GH", "a1"}, {"PreciseQuery", "1"}}, {}},
        {{{"AGE_Q", "20"}, {"AGE_Z", "299"}}, {"N1", "N2", "N3"}},
        {{{"SRE_Q", "200"}, {"SRE_Z", "300"}}, {"N2", "N3"}},
        {{{"SE_Q", "60"}}, {"N3", "50_NCXYS0000000000"}},
        {{{"QSRQ", "2024-05-01"}, {"ZZRQ", "2024-05-30"}}, {}},
    };
    for (const auto &test : cases) {
        const Ref<IIncomeQueryCondition> condition = m_prizes->NewQueryCondition();
        for (auto value = test.condition.begin(); value != test.condition.end(); ++value)
            condition->SetPropValueByName(value.key(), value.value());
        // Starts empty, and QueryObjects supplies the list.
        Ref<IIncomeRows> found;
        ASSERT_EQ(m_prizes->QueryObjects(found, source.Get(), condition.Get(), nullptr), 0) << Message(m_prizes);
        EXPECT_EQ(Persons(found.Get()), QStringList(test.persons.begin(), test.persons.end()))
            << (test.condition.isEmpty() ? "" : test.condition.firstKey().toStdString());
    }
}

TEST_F(TaxItemManagerTest, PagesAreReadAsTheyAreShown)
{
    GlobalSystemBusinessInfo(); // the month of the fixture
    // The rows W1 to W2500 have SREHS from 1 to 2500 and a tax of 1 each, so sums and positions
    // can be told from the number. Row 7 belongs to a person who doesn't exist.
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID, SDYF, SDXM, NSRID, WYID, SREHS, YBTSE) WITH RECURSIVE C(X) AS (SELECT 1 "
        "UNION ALL "
        "SELECT X+1 FROM C WHERE X<2500) SELECT ?, '202405', '1001', CASE X WHEN 7 THEN 'gone' ELSE 'N1' END, 'W'||X, "
        "X, 1 FROM C",
        {Company()});
    ASSERT_EQ(m_prizes->Init(), 0) << Message(m_prizes);
    Ref<IIncomeRows> rows = m_prizes->GetQueryItems();
    ASSERT_EQ(m_prizes->LoadObjects(rows, true, true, nullptr, nullptr, nullptr), 0);
    EXPECT_EQ(rows->GetCount(), 2500);
    // The sum of 1 to 2500, which is 3126250. It comes from SREHS, as the insert leaves SRE out.
    EXPECT_EQ(rows->TotalSRE(), 2500 * 2501 / 2);
    EXPECT_EQ(rows->TotalYBTSE(), 2500);
    // Sum isn't called through the interface, hence the cast, which throws if the list is of
    // another class.
    const auto sum = [&](const char *column) { return dynamic_cast<const TIncomeRows &>(*rows).Sum(column); };
    EXPECT_EQ(sum("YBTSE"), Money(2500));
    Run("UPDATE KRV_FLSD_MXB SET YBTSE=2 WHERE WYID='W2400'");
    EXPECT_EQ(sum("YBTSE"), Money(2501)) << "of rows that nobody has seen";
    IPageInfo *const pages = m_prizes->GetPageInfo();
    ASSERT_EQ(m_prizes->GetPageItems()->GetCount(), 1000);
    // Index 6 is the row W7 with the unknown person. It stays in the list and is marked as an
    // error.
    EXPECT_EQ(m_prizes->GetPageItems()->GetTaxItem(6)->GetRowParam("ISERROR"), "1");
    pages->GotoPage(3);
    // Pages hold 1000 rows, so the third has the last 500, W2001 to W2500.
    ASSERT_EQ(m_prizes->GetPageItems()->GetCount(), 500);
    EXPECT_EQ(m_prizes->GetPageItems()->GetTaxItem(499)->WYID(), "W2500");

    EXPECT_EQ(sum("YBTSE"), Money(2501)) << "of rows that are there";
    EXPECT_FALSE(sum("BZ"));

    EXPECT_EQ(rows->SortBy("SREHS", false), 0);
    pages->GotoPage(1);
    EXPECT_EQ(m_prizes->GetPageItems()->GetTaxItem(0)->SREHS(), 2500);
    // The id is found whatever its case. Sorted downwards, W2500 stands first.
    EXPECT_EQ(rows->IndexOfWYID("w2500"), 0);
    rows->Delete(0);
    EXPECT_EQ(rows->IndexOfWYID("W2499"), 0);
    // 2500 from the time of loading less the 1 of the deleted row. The update of W2400 came after
    // the loading and doesn't count here, though Sum has seen it.
    EXPECT_EQ(rows->TotalYBTSE(), 2499);
    EXPECT_EQ(rows->SortBy("nothing", true), -1);
    rows->InsertTaxItem(rows->GetCount(), rows->GetTaxItem(0)); // is there already
    EXPECT_EQ(rows->GetCount(), 2499);
    EXPECT_THROW(rows->Put(0, nullptr), std::exception);

    // Rows whose person left go to a list of their own, when there is one.
    Ref<IIncomeRows> all;
    const Ref<IIncomeRows> unlinked = m_prizes->NewTaxItems();
    // The row deleted above left the list but not the table, which still has 2500 rows. The 2499
    // here are those without W7, which goes to the other list.
    ASSERT_EQ(m_prizes->LoadObjects(all, true, true, nullptr, nullptr, unlinked.Get()), 0);
    EXPECT_EQ(all->GetCount(), 2499);
    ASSERT_EQ(unlinked->GetCount(), 1);
    EXPECT_EQ(unlinked->GetTaxItem(0)->GetFirstVerifyMsg(), "当前企业没有证件号码为[]的人员信息，请检查。");
}

TEST_F(TaxItemManagerTest, RowsThatNobodyHasSeenAreSortedAsTheOthers)
{
    // The values are meant to clash: incomes repeat after 1000 rows, NULL stands beside empty
    // text, upper case beside lower case, and each fifth row has an unknown person. The order
    // among equals therefore matters as well.
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID, SDYF, SDXM, NSRID, WYID, SRE, YBTSE, BZ, JZLX, QSRQ) WITH RECURSIVE C(X) AS "
        "(SELECT 1 UNION ALL SELECT X+1 FROM C WHERE X<2500) SELECT ?, '202405', '1001', "
        "CASE X%5 WHEN 0 THEN 'gone' ELSE 'N'||(X%5%3+1) END, 'W'||X, X*7%1000, 1, "
        "CASE X%4 WHEN 0 THEN NULL WHEN 1 THEN 'b' WHEN 2 THEN 'A' ELSE '' END, CASE X%3 WHEN 0 THEN X%2 END, "
        "CASE X%6 WHEN 0 THEN '2024-05-0'||(X%9+1) END FROM C",
        {Company()});
    ASSERT_EQ(m_prizes->Init(), 0) << Message(m_prizes);
    const Ref<IIncomeRows> rows = m_prizes->GetQueryItems();
    const auto sorted = [&](const char *property, bool isSeen) {
        // Refers to the same list as rows, so loading fills that list anew and discards the
        // changes of the previous run.
        Ref<IIncomeRows> loaded = rows;
        EXPECT_EQ(m_prizes->LoadObjects(loaded, true, true, nullptr, nullptr, nullptr), 0);
        // Touching the last row is the one difference between the two runs that are compared.
        if (isSeen)
            rows->GetTaxItem(rows->GetCount() - 1);
        // The deleted row is still in the table. Sorting must not bring it back, which the count
        // of 2499 checks.
        rows->Delete(1);
        const Ref<IIncomeRow> changed = rows->GetTaxItem(0); // what is in sight may differ from what is stored
        // Not saved, so a sort that relied on the table alone would put this row in the wrong
        // place.
        changed->SetSRE(555);
        changed->SetBZ("aa");
        QStringList ids;
        // Descending comes first, so the list is left in ascending order when all its ids are
        // collected below.
        for (const bool ascending : {false, true}) {
            EXPECT_EQ(rows->SortBy(property, ascending), 0);
            ids += rows->GetTaxItem(0)->WYID();
        }
        EXPECT_EQ(rows->GetCount(), 2499);
        for (int index = 0; index < rows->GetCount(); ++index)
            ids += rows->GetTaxItem(index)->WYID();
        // Sorting has to keep the changed object itself, not replace it by a new one read from the
        // table.
        EXPECT_GE(rows->IndexOf(changed.Get()), 0) << "the row itself";
        return ids;
    };
    for (const char *property : {"XM", "ZZHM", "GH", "GJ", "NSRID", "SRE", "BZ", "JZLX", "QSRQ", "WYID"})
        EXPECT_EQ(sorted(property, false), sorted(property, true)) << property;
}

TEST_F(TaxItemManagerTest, TotalsBelongToTheCompanyAndMonth)
{
    ASSERT_EQ(Save(m_prizes, {Prize("N1", "100"), Prize("N1", "1", "1002"), Prize("N2", "10")}), 0);
    const auto totals = [&] {
        return QString("%1 %2").arg(m_prizes->GetCurrentRS()).arg(m_prizes->GetCurrentSRE().ToText());
    };
    // N1 has two rows but counts as one person: 100 + 1 + 10 = 111.
    EXPECT_EQ(totals(), "2 111.00");
    // A fifth of 111 is 22.20, or 222000 ten-thousandths.
    EXPECT_EQ(m_prizes->GetCurrentYBTSE(), Money::FromCount(222000));

    const Ref<IKjywrInfo> first = GetGlobalVars()->GetKjywrInfo();
    Enter("B");
    // The month is set again after the change of company, so that the company alone makes the
    // difference.
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    EXPECT_EQ(totals(), "0 0.00");
    EXPECT_TRUE(GetCompanyStore()->Enter(first.Get()));
    GlobalSystemBusinessInfo()->SetSDYF("202404");
    EXPECT_EQ(totals(), "0 0.00");
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    EXPECT_EQ(totals(), "2 111.00");

    // What could not be read is read again.
    Run("UPDATE KRV_FLSD_MXB SET BZ=''");
    Run("ALTER TABLE KRV_FLSD_MXB RENAME TO ELSEWHERE");
    // A failed read shows zeros, just like an empty month, so the error code has to be asked. The
    // zeros must not be kept: with the table back, the totals are 111.00 again.
    EXPECT_EQ(totals(), "0 0.00");
    EXPECT_EQ(m_prizes->GetErrorInfo()->GetCode(), ecDatabase);
    // An empty month could be declared, but one that can't be read must not pass for empty.
    EXPECT_FALSE(KRV_FLSD_TaxItemManagerLGH()->CanDeclare());
    Run("ALTER TABLE ELSEWHERE RENAME TO KRV_FLSD_MXB");
    EXPECT_EQ(totals(), "2 111.00");
}

TEST_F(TaxItemManagerTest, ItemsThatAreNoLongerValidKeepTheMonthBack)
{
    IKRV_FLSD_TaxItemManagerLGH *const interest = KRV_FLSD_TaxItemManagerLGH();
    EXPECT_TRUE(interest->CanDeclare()) << Message(interest);
    // Item 0707 is no longer valid. One row has a known person, the other doesn't, and both have
    // to be found and deleted.
    Run("INSERT INTO KRV_FLSD_MXB(KJYWRID, SDYF, SDXM, NSRID) VALUES(?, '202405', '0707', 'N1'), (?, '202405', '0707', "
        "'gone')",
        {Company(), Company()});
    EXPECT_FALSE(interest->CanDeclare());
    EXPECT_TRUE(interest->ExistInvalidData());
    QString message;
    EXPECT_TRUE(interest->GetInvalidDataInfo(message, "202405"));
    EXPECT_TRUE(message.endsWith("\r\n王芳[居民身份证：31N1]")) << message.toStdString();
    EXPECT_FALSE(interest->GetInvalidDataInfo(message, "202404"));
    // Returns 0 although nothing is deleted, so the result alone doesn't tell that the rows are
    // gone.
    EXPECT_EQ(interest->DeleteInvalidData(""), 0); // no month isn't every month
    EXPECT_TRUE(interest->ExistInvalidData());
    ASSERT_EQ(Save(interest, {Row(interest, "N1", "0799", {{"SRE", "100"}})}), 0);
    // Counts rows, not persons: N1 has two of the three. After the deletion the row of item 0799
    // remains, and the declaration has to follow at once.
    EXPECT_EQ(Read("SELECT SBRC FROM KRV_FLSD_SBZB"), "3");
    EXPECT_EQ(interest->DeleteInvalidData("202405"), 0);
    EXPECT_EQ(Read("SELECT SBRC FROM KRV_FLSD_SBZB"), "1"); // what is declared
    EXPECT_TRUE(interest->GetErrorInfo()->GetMessage().contains("共处理[2]条信息，删除成功[2]条。"));
    EXPECT_EQ(interest->GetErrorInfo()->GetCode(), 0); // no error, but a result
    EXPECT_TRUE(interest->CanDeclare());

    // Item 0708 can be saved, but its presence holds the month back and is reported by a code of
    // its own, 5.
    ASSERT_EQ(Save(interest, {Row(interest, "N1", "0708", {{"SRE", "100"}})}), 0);
    EXPECT_EQ(interest->CheckExistSSDYXSYYLJ(), 5);
    EXPECT_FALSE(interest->CanDeclare());
}

TEST_F(TaxItemManagerTest, CellsAreShownAndReadAsPeopleWriteThem)
{
    IIncomeItemManager *const transfers = KRV_FLSD_TaxItemManagerCCZRSD();
    // Text that names no choice falls back to 0: JZLX then shows the choice that 0 stands for,
    // while CGYFS shows nothing. More than 12 months is stored as 13.
    const struct {
        IIncomeItemManager *manager;
        const char *property, *typed, *stored, *shown;
    } cases[] = {
        {m_prizes, "SDXM", "其他偶然所得", "1099", "其他偶然所得"},
        {m_prizes, "SDYF", "2019年05月", "201905", "2019年05月"},
        {m_prizes, "SL", "20%", "20.00", "20.00%"},
        {m_prizes, "JZLX", "全额扣除", "1", "全额扣除"},
        {m_prizes, "JZLX", "?", "0", "限额扣除"},
        {m_prizes, "QSRQ", "20240503", "2024-05-03", "2024-05-03"},
        {m_prizes, "SRE", "￥1,234.5", "1234.50", "1234.50"},
        {transfers, "SFTGCCYZPZ", "是", "1", "是"},
        {transfers, "SFTGCCYZPZ", "否", "0", "否"},
        {KRV_FLSD_TaxItemManagerLGH(), "CGYFS", "12个月以上", "13", "12个月以上"},
        {KRV_FLSD_TaxItemManagerLGH(), "CGYFS", "abc", "0", ""},
    };
    for (const auto &test : cases) {
        Ref<IIncomeRow> row;
        ASSERT_EQ(test.manager->Init(), 0) << Message(test.manager);
        ASSERT_EQ(test.manager->NewTaxItem(row), 0);
        test.manager->SetItemValueByPropName(row.Get(), test.property, test.typed);
        EXPECT_EQ(row->GetPropValueByName(test.property), test.stored) << test.typed;
        EXPECT_EQ(test.manager->GetItemValueByPropName(row.Get(), test.property), test.shown) << test.typed;
    }
    const Ref<IIncomeRow> row = Prize("50_HZSB0000000000", "1");
    // A month that can't be read has no such fallback and throws.
    EXPECT_THROW(m_prizes->SetItemValueByPropName(row.Get(), "SDYF", "2019-5"), std::exception);
    // The two texts are joined, so both have to be empty: this person's document isn't shown.
    EXPECT_EQ(m_prizes->GetItemValueByPropName(row.Get(), "ZZLX")
                  + m_prizes->GetItemValueByCaption(row.Get(), "证件号码"),
              "");
    // A column out of range and a missing row both give empty text instead of failing.
    EXPECT_EQ(m_prizes->GetItemValue(row.Get(), -1) + m_prizes->GetItemValue(nullptr, 0), "");
}

TEST_F(TaxItemManagerTest, PersonsAreFoundByTheirDocument)
{
    Run("UPDATE KRV_NSRJCXXZB SET NSRZT=1 WHERE NSRID='N3'");
    // The key is the document's type and number with an underscore between them. A missing number
    // is a fault of form, an unknown one means that there is no such person.
    const struct {
        const char *key, *nsrid, *message;
    } cases[] = {
        {"201_31N1", "N1", ""},
        {"50_ncxys0000000000", "50_NCXYS0000000000", ""},
        {"201_", "", "证件类型[或证件号码]不符合校验规则，请检查。"},
        {"201_X", "", "当前企业没有证件号码为[X]的人员信息，请检查。"},
        {"201_31N3", "N3", ""}, // who has left may still be paid
    };
    for (const auto &test : cases) {
        Ref<IIncomeRow> row;
        (void)m_prizes->NewTaxItem(row);
        // The result is -1 exactly where a message is expected, and the row then stays without a
        // person.
        EXPECT_EQ(m_prizes->UpdateNsrInfo(test.key, row.Get(), false, 3), *test.message ? -1 : 0);
        EXPECT_EQ(row->NSRID(), test.nsrid);
        EXPECT_EQ(row->GetFirstVerifyMsg(), test.message);
    }
    EXPECT_EQ(m_prizes->GetNsrInfos()->GetCount(), 3);
}

TEST_F(TaxItemManagerTest, NamesAMissingColumnConfiguration)
{
    const QString file = m_system.Installation() + "/data/Configs/ColumnInfos/KRV_FLSD_ORSD.dat";
    // Has to be gone before Init, which reads the columns from it. Without them saving is refused
    // as well.
    QFile::remove(file);
    EXPECT_EQ(m_prizes->Init(), -1);
    EXPECT_EQ(Message(m_prizes), "[偶然所得]的列信息配置不存在，请检查系统环境是否完整。");
    EXPECT_EQ(Save(m_prizes, {Prize("N1", "1")}), -1);
}

} // namespace
