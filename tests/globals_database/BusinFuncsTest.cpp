/*
 * Checks the helpers for large tables, for stored parameters and for names that carry the
 * company's code, against a real database. The block tests fill a table of 10000 rows, set a small
 * block size and count what a condition has touched. Run and Read go to the connection directly,
 * so results are judged without the functions under test.
 */
#include "fixtures/TestSystem.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/IBusinFuncs.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"

#include <gtest/gtest.h>

namespace {

class BusinFuncsTest : public testing::Test {
protected:
    // The assertion leaves only this helper and not the calling test, which goes on after a failed
    // statement with the failure recorded.
    void Run(const char *sql)
    {
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        ASSERT_TRUE(command->Execute(sql)) << command->LastError().toStdString();
    }

    // Gives the first column of the first row, or a null string when there is no row.
    QString Read(const char *sql)
    {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open(sql)) << query->LastError().toStdString();
        return query->Eof() ? QString() : query->Record()->Value(0)->AsText();
    }

    TestSystem m_system;
};

TEST_F(BusinFuncsTest, SegmentsChangeExactlyTheRowsOfTheCondition)
{
    IBusinFuncs *const functions = GlobalBusinFuncs();
    // N runs from 0 to 9999 and COMPANY is 1 for odd N, so the condition below meets 2500 odd rows
    // under 5000 and 2500 even rows from 5000 on.
    Run("CREATE TABLE BIG(COMPANY INTEGER, N INTEGER, MARK TEXT DEFAULT '');"
        "INSERT INTO BIG(COMPANY, N) WITH RECURSIVE C(X) AS (SELECT 0 UNION ALL SELECT X+1 FROM C WHERE X<9999)"
        " SELECT X%2, X FROM C");
    GlobalSysConfig()->SetBlockSize(700);

    // Half of the rows meet a condition with OR, in every segment; each of them is changed once.
    const QString condition = "COMPANY=1 AND N<5000 OR COMPANY=0 AND N>=5000";
    QString error = "old";
    // The assignment appends, so a row hit twice would hold xx and drop out of the count. That
    // would happen if the condition were joined to the limits of a block without brackets, since
    // its part after OR would then apply in every block.
    ASSERT_TRUE(functions->BlockUpdateTable("BIG", "MARK=MARK||'x'", error, condition)) << error.toStdString();
    EXPECT_EQ(error, "");
    EXPECT_EQ(Read("SELECT count(*) FROM BIG WHERE MARK='x'"), "5000");
    EXPECT_EQ(Read("SELECT count(*) FROM BIG WHERE MARK='x' AND (COMPANY=1)=(N<5000)"), "5000");
    ASSERT_TRUE(functions->BlockDeleteTable("BIG", error, condition));
    EXPECT_EQ(Read("SELECT count(*) FROM BIG"), "5000");
    EXPECT_EQ(Read("SELECT count(*) FROM BIG WHERE MARK='x'"), "0");
    // No row meets this condition, which counts as success.
    ASSERT_TRUE(functions->BlockDeleteTable("BIG", error, "N<0"));
    EXPECT_EQ(Read("SELECT count(*) FROM BIG"), "5000");

    // A failing segment is told; what came before it stays done.
    Run("CREATE TRIGGER STOP BEFORE DELETE ON BIG WHEN OLD.N=5001 BEGIN SELECT RAISE(ABORT, 'stop'); END");
    EXPECT_FALSE(functions->BlockDeleteTable("BIG", error, {}));
    EXPECT_TRUE(error.startsWith("分段删除[BIG]表ROWID为[")) << error.toStdString();
    EXPECT_TRUE(error.endsWith("]间数据时出错！"));
    // With blocks of 700 row ids, the one that holds 5001 can't begin before 4302. Earlier blocks
    // are gone, while the abort takes back the whole failing statement, so row 5001 is still
    // there.
    EXPECT_GT(Read("SELECT min(N) FROM BIG").toInt(), 4000);
    EXPECT_NE(Read("SELECT count(*) FROM BIG WHERE N=5001"), "0");

    struct Case {
        QString table, assignment, condition, error;
    };
    // Blank names are refused before the database is asked. An unknown table and a broken
    // condition both fail in the first query and therefore give the same kind of message.
    for (const Case &wrong :
         {Case{" ", "A=1", "", "表名不能为空！"}, Case{"BIG", " ", "", "更新字段信息不能为空！"},
          Case{"NONE", "A=1", "", "查询[NONE]表数据时出错！"}, Case{"BIG", "A=1", "N=", "查询[BIG]表数据时出错！"}}) {
        EXPECT_FALSE(functions->BlockUpdateTable(wrong.table, wrong.assignment, error, wrong.condition));
        EXPECT_EQ(error, wrong.error);
    }
}

TEST_F(BusinFuncsTest, ParametersAreKeptOnceInCapitals)
{
    IBusinFuncs *const functions = GlobalBusinFuncs();
    EXPECT_TRUE(functions->UpdateDKDJCSB(" kind ", "name", " it's ", "a"));
    EXPECT_EQ(Read("SELECT CSZ || BZ FROM CSB WHERE CSLX='KIND' AND CSM='NAME'"), "it'sa");
    // Kind and name are trimmed and put in capitals, so this meets the row of the first call and
    // replaces its value and remark instead of adding a row.
    EXPECT_TRUE(functions->UpdateDKDJCSB("KIND", "Name ", "second", ""));
    EXPECT_EQ(Read("SELECT group_concat(CSZ || BZ) FROM CSB WHERE CSLX='KIND'"), "second");
    EXPECT_EQ(Read("SELECT length(GXSJ) FROM CSB WHERE CSLX='KIND'"), "19");
    EXPECT_FALSE(functions->UpdateDKDJCSB("KIND", " ", "x", ""));
    Run("DROP TABLE CSB");
    EXPECT_FALSE(functions->UpdateDKDJCSB("KIND", "NAME", "x", ""));
}

TEST_F(BusinFuncsTest, NamesCarryTheCompanyCode)
{
    IBusinFuncs *const functions = GlobalBusinFuncs();
    const Ref<IKjywrInfo> company = GetGlobalVars()->NewKjywrInfo();
    // The first digit is skipped. Usually the next two are the region, as in 13301000000 giving
    // 33, but some offices keep four, as 14403000000 giving 4403.
    const std::pair<const char *, const char *> regions[] = {
        {"13502000000", "3502"}, {"13301000000", "33"}, {"14400000000", "44"}, {"14403000000", "4403"}, {"", ""}};
    for (const auto &[office, region] : regions) {
        company->SetZGSWJG(office);
        EXPECT_EQ(functions->GetRegionCode(company.Get()), region);
    }
    GlobalKjywrInfo()->SetKJYWRBM("91X");
    GlobalKjywrInfo()->SetZGSWJG("13702000000");
    EXPECT_EQ(functions->GetRegionCode(nullptr), "3702");
    // The third part between underscores is taken, here c; with fewer parts nothing follows the
    // company's code.
    EXPECT_EQ(functions->JoinCompanyCode("a_b_c_d"), "91X_c");
    EXPECT_EQ(functions->JoinCompanyCode("a_b"), "91X_");
    const QString file = functions->GetTempFileName("list", ".xls");
    EXPECT_TRUE(file.startsWith(GlobalDKDJSubAppInfo()->TempPath() + "list_91X_2")) << file.toStdString();
    EXPECT_TRUE(file.endsWith(".xls"));
    EXPECT_EQ(functions->GetKeyField("CSB"), "ROWID");
}

} // namespace
