/*
 * Takes reports on persons sent abroad from a draft through saving, declaring and feedback, and
 * then through corrections, sheets and competing versions. A report carries its rows, its state ZT
 * and the mark GZBZ in memory, and the calls for filing update that same object; a second copy
 * read from the database shows what was really stored. Reports accepted earlier in a test remain
 * known to the authority and influence what it says to later ones.
 */
#include "FilingsTest.h"
#include "frame/Gbk.h"

#include <QJsonArray>

namespace {

class DispatchTest : public FilingsTest {
protected:
    using Report = Ref<IKRV_YHBA_PYCJBGBSBInfo>;
    static constexpr const char *Germany = "276", *France = "250";

    static IKRV_YHBA_PYCJBGBManager &Manager() { return *GetYHBAPYCJBGBManager(); }
    static std::string Said() { return Manager().GetErrorInfo()->GetMessage().toStdString(); }

    // Adds the row to the list in memory; nothing is stored until the report is saved. The list
    // keeps the row alive after the local reference ends, so the returned pointer is good as long
    // as the row stays in the list.
    static IFilingRow *AddPerson(const Report &report, int person, const char *country, const char *from,
                                 const char *to, Values values = {})
    {
        const Ref<IKRV_YHBA_PYCJDetailItem> row = Manager().NewDetailItem(report.Get());
        row->SetPerson(Person(person));
        Set(row.Get(), {{"PWJGHDQ", country}, {"JWGZDWMC", "GmbH"}, {"PQQXQ", from}, {"PQQXZ", to}, {"JNWSR", "100"}});
        Set(row.Get(), values);
        report->List()->Add(row.Get());
        return row.Get();
    }
    // A draft for 2025 in which each person is in Germany from January 1 to June 30. Other tests
    // place a second stay on June 30 to overlap by exactly one day.
    static Report NewReport(int persons)
    {
        Report report = Manager().NewSBInfo("2025");
        for (int person = 0; person < persons; ++person)
            AddPerson(report, person, Germany, "2025-01-01", "2025-06-30");
        return report;
    }
    static Report Accepted(int persons)
    {
        Report report = NewReport(persons);
        EXPECT_EQ(Manager().SaveReport(report.Get(), nullptr), 0) << Said();
        File(report);
        return report;
    }
    // Declares and fetches the answer. Both calls also return 0 when the authority refuses the
    // content, so a test that depends on acceptance has to look at ZT or at the message.
    static void File(const Report &report)
    {
        const Ref<IItems> list = List(report.Get());
        EXPECT_EQ(Manager().Declare(list.Get(), nullptr), 0) << Said();
        EXPECT_EQ(Manager().GetFeedback(list.Get(), nullptr), 0) << Said();
    }
    // Gives "" for success and the message otherwise, so that one comparison covers both the
    // result and the reason.
    static std::string Save(const Report &report)
    {
        return Manager().SaveReport(report.Get(), nullptr) == 0 ? "" : Said();
    }
    // Loads a separate copy by WYSBH. For a report that was never saved nothing is found, and the
    // result is null.
    static Report Stored(const Report &report)
    {
        const Ref<IKRV_YHBA_PYCJQueryCondition> condition = Manager().NewQueryCondition();
        condition->SetWYSBH(report->WYSBH());
        condition->SetFlag(1);
        const Ref<IItems> found = Manager().NewSBInfos();
        EXPECT_EQ(Manager().QueryReports(found.Get(), condition.Get(), nullptr), 0) << Said();
        return found->At<IKRV_YHBA_PYCJBGBSBInfo>(0);
    }
};

} // namespace

TEST_F(DispatchTest, ChecksStaysAbroad)
{
    const char *const outside = "第1行：派遣期限不在派出年度2025年内。";
    // A stay has to touch the year of the report with at least one day: one that ends on
    // 2025-01-01 passes, one that ends on 2024-12-31 doesn't.
    const struct {
        const char *country, *from, *to;
        Values values;
        const char *message;
    } cases[] = {
        {Germany, "2024-07-01", "2025-01-01", {}, ""},
        {Germany, "2026-01-01", "2026-06-30", {}, outside},
        {Germany, "2024-01-01", "2024-12-31", {}, outside},
        {Germany, "2025-06-30", "2025-06-29", {}, "第1行：【派遣期限止】不能早于【派遣期限起】。"},
        {"156", "2025-01-01", "2025-06-30", {}, "第1行：【派往国家(地区)】不能是中国。"},
        {Germany, "2025-01-01", "2025-06-30", {{"JNWSR", "0"}}, "第1行：【境内外收入】应大于0。"},
        {Germany, "2025-01-01", "2025-06-30", {{"JWGZDWMC", ""}}, "第1行：【境外工作单位名称】不能为空。"},
    };
    for (const auto &one : cases) {
        const Report report = NewReport(0);
        AddPerson(report, 0, one.country, one.from, one.to, one.values);
        EXPECT_EQ(Save(report), one.message);
    }
    // Two countries at a time are possible, the same one twice isn't.
    for (const char *country : {France, Germany}) {
        const Report report = NewReport(1);
        AddPerson(report, 1, country, "2025-06-30", "2025-12-31");
        AddPerson(report, 0, country, "2025-06-30", "2025-12-31");
        EXPECT_EQ(Save(report), country == France ? "" : "第3行：与第1行的派遣期限重叠。");
    }
    EXPECT_EQ(Save(Manager().NewSBInfo("2025")), "请填写派遣人员。");
    // This report has no persons either, but the year is checked first.
    EXPECT_EQ(Save(Manager().NewSBInfo("2999")), "派出年度不能晚于当前年度。");
}

// What was accepted once can be changed and sent again, under the same number.
TEST_F(DispatchTest, CorrectsAReport)
{
    const Report report = Accepted(3);
    const QString number = report->BABH();
    const Ref<IItems> two = List(report->List()->At<IFilingRow>(0), report->List()->At<IFilingRow>(1));
    // This row and the text below are not saved. Deleting a stored row must neither lose them nor
    // store them by the way.
    AddPerson(report, 5, Germany, "2025-01-01", "2025-06-30");
    report->List()->At<IBusinessObject>(2)->SetPropValueByName("BZ", "typed");
    EXPECT_EQ(Manager().DeleteDetails(report.Get(), List(report->List()->At<IFilingRow>(0)).Get(), nullptr), 0)
        << Said();
    // Checks two values at once: 1 means that ZT is back at 0 and GZBZ is set.
    EXPECT_EQ(report->ZT() * 10 + report->GZBZ(), 1);
    EXPECT_EQ(report->List()->GetCount(), 3);
    // The typed text has moved from index 2 to 1, because the row before it is gone. Three rows
    // remain in memory, but only two in the database, as the added person was never saved.
    EXPECT_EQ(report->List()->At<IBusinessObject>(1)->GetPropValueByName("BZ"), "typed");
    EXPECT_EQ(Stored(report)->List()->GetCount(), 2);
    // These are the two rows that are stored. The unsaved third one doesn't count as remaining, so
    // deleting both is refused.
    const Ref<IItems> rest = List(report->List()->At<IFilingRow>(0), report->List()->At<IFilingRow>(1));
    EXPECT_EQ(Manager().DeleteDetails(report.Get(), rest.Get(), nullptr), -1);
    EXPECT_EQ(Said(), "已申报成功过的报告至少保留一名已保存的人员。");
    EXPECT_EQ(Manager().DeleteReports(List(report.Get()).Get(), nullptr), -1);
    ASSERT_EQ(Save(report), "");
    File(report);
    EXPECT_EQ(report->ZT(), fisAccepted);
    EXPECT_EQ(report->BABH(), number);
    EXPECT_TRUE(report->GZBZ());

    // Of a report that was never saved only the list changes.
    const Report fresh = NewReport(3);
    EXPECT_EQ(Manager().DeleteDetails(fresh.Get(), List(fresh->List()->At<IFilingRow>(0)).Get(), nullptr), 0) << Said();
    EXPECT_EQ(fresh->List()->GetCount(), 2);
    EXPECT_FALSE(Stored(fresh));
}

TEST_F(DispatchTest, ReplacesPersonsByThoseOfASheet)
{
    const QString file = m_folder.filePath("a.xls");
    ASSERT_EQ(Manager().ExportExcel(NewReport(5).Get(), file, nullptr), 0) << Said();
    const Report report = Accepted(3);
    // The import replaces the 3 persons by the 5 of the sheet instead of adding up to 8, and it
    // stores the result itself, without another saving.
    ASSERT_EQ(Manager().ImportExcel(file, report.Get(), nullptr), 0) << Said();
    EXPECT_EQ(Said(), "成功导入5条。");
    const Report stored = Stored(report);
    EXPECT_EQ(stored->ZT() * 10 + stored->GZBZ(), 1);
    EXPECT_EQ(stored->List()->GetCount(), 5);
    EXPECT_TRUE(stored->IsUnchanged(report.Get()));

    // What is wrong is told by the lines of the sheet, and nothing of it comes in.
    const Report wrong = NewReport(2);
    AddPerson(wrong, 0, Germany, "2025-06-30", "2025-07-31");
    ASSERT_EQ(Manager().ExportExcel(wrong.Get(), m_folder.filePath("b.xls"), nullptr), 0) << Said();
    EXPECT_EQ(Manager().ImportExcel(m_folder.filePath("b.xls"), report.Get(), nullptr), -1);
    QFile told(Manager().GetErrorInfo()->GetMessage());
    ASSERT_TRUE(told.open(QIODevice::ReadOnly));
    const QString text = FromGbk(told.readAll());
    EXPECT_TRUE(text.startsWith("共读取3条，有误1条，未导入。")) << qPrintable(text);
    EXPECT_TRUE(text.contains("第6行：与第4行的派遣期限重叠。")) << qPrintable(text);
    EXPECT_EQ(report->List()->GetCount(), 5);
}

// Who works with an older copy can't take back what was accepted since.
TEST_F(DispatchTest, CorrectsOnlyTheAcceptedVersion)
{
    const auto execute = [](const QString &sql) {
        EXPECT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(sql, {})) << qPrintable(sql);
    };
    const Report report = Accepted(2);
    // Keeps the tables as they are with two accepted persons. After four were accepted they are
    // put back, so the local data is older than what the authority holds.
    for (const char *table : {"KRV_YHBA_SBB", "KRV_YHBA_MXB"})
        execute(QString("CREATE TABLE %1_COPY AS SELECT * FROM %1").arg(table));
    AddPerson(report, 2, Germany, "2025-01-01", "2025-06-30");
    AddPerson(report, 3, Germany, "2025-01-01", "2025-06-30");
    ASSERT_EQ(Save(report), "");
    File(report);
    for (const char *table : {"KRV_YHBA_SBB", "KRV_YHBA_MXB"}) {
        // The tables are emptied and filled again instead of being replaced by the copies, since
        // CREATE TABLE AS takes over the rows but no keys or indexes.
        execute(QString("DELETE FROM %1").arg(table));
        execute(QString("INSERT INTO %1 SELECT * FROM %1_COPY").arg(table));
    }

    const Report older = Stored(report);
    // Asking for feedback succeeds and marks the report as outdated, but doesn't replace its two
    // rows.
    EXPECT_EQ(Manager().GetFeedback(List(older.Get()).Get(), nullptr), 0);
    EXPECT_NE(Said().find("税务局已受理该备案更新的版本，共4条明细"), std::string::npos) << Said();
    EXPECT_TRUE(older->IsOutdated());
    // An outdated report can still be edited and saved. Declaring is what fails, because two rows
    // would overwrite four.
    older->List()->At<IBusinessObject>(0)->SetPropValueByName("JNWSR", "200");
    ASSERT_EQ(Save(older), "");
    const Ref<IItems> list = List(older.Get());
    EXPECT_EQ(Manager().Declare(list.Get(), nullptr), -1);
    EXPECT_NE(Said().find("共4条明细，与本机不同的人员："), std::string::npos) << Said();
    EXPECT_NE(Said().find(Person(3)->XM().toStdString()), std::string::npos) << Said();
    ASSERT_TRUE(older->IsOutdated());
    // Fetches the accepted version into the local data, which then has four rows under the same
    // number. The change of JNWSR is made anew after that and can be filed without losing anybody.
    ASSERT_EQ(As<IFilingVersions>(&Manager())->TakeAccepted(list.Get(), nullptr), 0) << Said();
    EXPECT_EQ(Stored(report)->List()->GetCount(), 4);
    EXPECT_EQ(Stored(report)->BABH(), report->BABH());
    older->List()->At<IBusinessObject>(0)->SetPropValueByName("JNWSR", "200");
    ASSERT_EQ(Save(older), "");
    File(older);
    EXPECT_EQ(m_authority.Document("filing", report->WYSBH())["mxList"].toArray().size(), 4);
}

// An authority that keeps no versions can't stop a filing. One that answers without saying anything can.
TEST_F(DispatchTest, AsksForOtherVersionsOnlyWhereThereCanBeSome)
{
    const Failure unknown{.kind = Failure::Refused, .times = -1, .errorCode = "1", .errorMessage = "业务代码不存在"};
    m_authority.Fail("NA004", unknown);
    const Report report = Accepted(1);
    AddPerson(report, 1, Germany, "2025-01-01", "2025-06-30");
    ASSERT_EQ(Save(report), "");
    // Now the query is answered as a success but without data. It remains open whether another
    // version exists, so nothing is sent, whereas the refusal as an unknown business code doesn't
    // hold up the filing.
    m_authority.Fail("NA004", {.kind = Failure::OtherReply, .text = R"({"type":"SUCCESS","data":null})"});
    EXPECT_EQ(Manager().Declare(List(report.Get()).Get(), nullptr), -1);
    EXPECT_NE(Said().find("未发送，税务局返回的数据无法读取"), std::string::npos) << Said();
    m_authority.Fail("NA004", unknown);
    File(report);
    EXPECT_EQ(report->ZT(), fisAccepted) << Said();
    EXPECT_EQ(m_authority.Document("filing", report->WYSBH())["mxList"].toArray().size(), 2);
}

// Two reports of a year can't have the same days; who is abroad for longer stands in both years.
TEST_F(DispatchTest, IsRefusedWhatWasReportedBefore)
{
    (void)Accepted(1);
    const Report again = Manager().NewSBInfo("2025"), next = Manager().NewSBInfo("2026");
    AddPerson(again, 0, Germany, "2025-06-30", "2026-01-31");
    AddPerson(next, 0, Germany, "2025-06-30", "2026-01-31");
    // Both can be saved, as the check for overlaps when saving looks at the rows of one report.
    // The clash with the accepted stay on 2025-06-30 shows up when the first is filed.
    ASSERT_EQ(Save(again) + Save(next), "");
    File(again);
    EXPECT_NE(Said().find("】2025-06-30至2026-01-31的派遣信息已报送，备案编号：BA"), std::string::npos) << Said();
    // The same days pass here, because the accepted stay belongs to the report of 2025 and this
    // one is for 2026.
    File(next);
    EXPECT_EQ(next->ZT(), fisAccepted) << Said();
}
