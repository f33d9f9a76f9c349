/*
 * Checks how a report that is kept as one whole, head and rows together, is stored, sent,
 * corrected and voided. A minimal kind of filing, with one text in the head and one count per row,
 * is defined here and handed to FilingStore and FilingReports. The tests build a note in memory,
 * pass it on and compare a one-line digest read back from the store. Failures of the authority are
 * set up before the call that is to meet them. A send brings a report to state 1 and a feedback to
 * state 2, so the order of calls matters.
 */
#include "filings/manager/FilingReports.h"
#include "filings_manager/FilingsTest.h"
#include "frame/ErrorInfo.h"
#include "income/Refusal.h"

namespace {

// A report that is saved whole, and can be corrected and voided.
class TNote final : public TFiling {
public:
    // Defined below Notes, because it hands that object to the base class, while Notes needs this
    // class complete to create one.
    explicit TNote(const QString &table);
    const PropertyTable &Fields() const override
    {
        static const auto table = PropertyTable(BaseProperties()).Field<&TNote::text>("TEXT");
        return table;
    }
    QString text;
};

class TNoteRow final : public TFilingRow {
public:
    using TFilingRow::TFilingRow;
    const PropertyTable &Fields() const override
    {
        // Stored() asks the rows for their value by this name, so the two must stay the same.
        static const auto table = PropertyTable(BaseProperties()).Field<&TNoteRow::count>("COUNT");
        return table;
    }
    FilingCount count;
};

constexpr FilingRows Rows[] = {{"", "", ""}};
constexpr FilingTable Tables[] = {{"", "", "", Rows}};
const FilingKind Notes = {
    .code = "NOTE",
    .tables = Tables,
    .newFiling = [](const QString &table) -> Ref<TFiling> { return MakeRef<TNote>(table); },
    .newRow = [](const QString &rows) -> Ref<TFilingRow> { return MakeRef<TNoteRow>(rows); },
    .caption = [](const TFiling &) { return QStringLiteral("报告"); },
    .fault = [](const TFiling &) { return QString(); },
    .hasCorrections = true,
};
TNote::TNote(const QString &table) : TFiling(Notes, table) { }

class ReportTest : public FilingsTest {
protected:
    // Persons 0 to persons - 1 get one row with a count of 1, so two persons read "1 1" once
    // stored.
    static Ref<TNote> NewNote(const QString &text, int persons)
    {
        Ref<TNote> note = MakeRef<TNote>("2025");
        note->text = text;
        for (int person = 0; person < persons; ++person)
            Add(*note, person, 1);
        return note;
    }
    // A negative person leaves the row without one; together with a count of 0 this makes a blank
    // row.
    static void Add(TNote &note, int person, int count)
    {
        const Ref<TNoteRow> row = MakeRef<TNoteRow>(QString());
        if (person >= 0)
            row->SetPerson(Person(person));
        row->count.value = count;
        note.List({})->Add(row.Get());
    }
    // A new object for each call, but with the same m_error, so Said() gives the message of the
    // call just made.
    FilingReports Reports() { return {Notes, m_error.Get(), nullptr}; }
    std::string Said() const { return m_error->GetMessage().toStdString(); }
    // "text: counts of the rows, state, C for a correction"
    static std::string Stored(const TNote &note)
    {
        // Read back by its key, so changes that exist only in memory don't show; an unstored note
        // gives an empty text.
        const Ref<TFiling> stored = FilingStore::Find(Notes, note.WYSBH());
        if (!stored)
            return {};
        QStringList rows;
        for (const TFilingRow *row : stored->Rows())
            rows << row->GetPropValueByName("COUNT");
        // Text b with rows of 1 and 2, in state 2 and marked as a correction, gives "b: 1 2, 2C".
        return QString("%1: %2, %3%4")
            .arg(As<TNote>(stored)->text, rows.join(' '))
            .arg(stored->ZT())
            .arg(stored->GZBZ() ? "C" : "")
            .toStdString();
    }

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

} // namespace

// Head and list are one: what is missing goes, blank rows are nobody's business.
TEST_F(ReportTest, SavesAReportWhole)
{
    const Ref<TNote> note = NewNote("a", 2);
    Add(*note, -1, 0);
    FilingStore::SaveWhole(*note);
    EXPECT_EQ(Stored(*note), "a: 1 1, 0");
    EXPECT_EQ(note->BARS(), 2);
    EXPECT_EQ(note->List({})->GetCount(), 3) << "the blank row is still there to be filled";

    const Ref<TNote> copy = MakeRef<TNote>(QString());
    copy->AssignFrom(note.Get());
    // The list goes from 1, 1, blank to 1, blank, 5. The store has to drop the row of person 0 as
    // well as add the new one to read "1 5".
    note->List({})->Delete(0);
    Add(*note, 3, 5);
    note->text = "b";
    FilingStore::SaveWhole(*note);
    EXPECT_EQ(Stored(*note), "b: 1 5, 0");
    EXPECT_EQ(copy->List({})->GetCount(), 3) << "a copy has rows of its own";
    EXPECT_EQ(copy->WYSBH(), note->WYSBH());
}

// Whatever the authority refuses to take was never sent: the stored report is the former one.
TEST_F(ReportTest, StoresAReportBySendingIt)
{
    const Ref<TNote> note = NewNote("a", 1);
    m_authority.Fail("NA001", {.kind = Failure::Refused, .errorMessage = "系统维护中"});
    EXPECT_EQ(Reports().SendWhole(*note), -1);
    EXPECT_EQ(Stored(*note), "");
    EXPECT_EQ(note->ZT(), fisNew);
    // Without a reply the report may have arrived, so it counts as sent and is stored in state 1;
    // the feedback settles it.
    m_authority.Fail("NA001", {.kind = Failure::LostReply});
    EXPECT_EQ(Reports().SendWhole(*note), 0) << "the next feedback will tell";
    EXPECT_EQ(Stored(*note), "a: 1, 1");
    EXPECT_EQ(Reports().Feedback({note.Get()}), 0);
    EXPECT_EQ(Stored(*note), "a: 1, 2");
    const QString number = note->BABH();

    note->text = "b";
    Add(*note, 1, 2);
    // The failure is used up by the first send, which leaves the accepted version stored; the
    // second send delivers the same change.
    m_authority.Fail("NA001", {.kind = Failure::Refused, .errorMessage = "系统维护中"});
    EXPECT_EQ(Reports().SendWhole(*note), -1);
    EXPECT_EQ(Stored(*note), "a: 1, 2");
    EXPECT_EQ(Reports().SendWhole(*note), 0) << Said();
    EXPECT_EQ(Reports().Feedback({note.Get()}), 0);
    EXPECT_EQ(Stored(*note), "b: 1 2, 2C");
    EXPECT_EQ(note->BABH(), number) << "a correction keeps it";
    EXPECT_EQ(m_authority.Count("filing", PracticeLogin::Company), 1);
}

// A saved change of an accepted report waits to be sent; the authority holds the former version meanwhile.
TEST_F(ReportTest, CorrectsAnAcceptedReport)
{
    const Ref<TNote> note = NewNote("a", 2);
    FilingStore::SaveWhole(*note);
    EXPECT_EQ(Reports().Send({note.Get()}), 0) << Said();
    EXPECT_THROW(FilingStore::SaveWhole(*note), Refusal) << "its outcome is open";
    EXPECT_EQ(Reports().Feedback({note.Get()}), 0);
    // Removing a row of an accepted report takes it from state 2 back to 0 and marks it as a
    // correction. It still can't be removed, although 0 is also the state of an unsent one.
    FilingStore::RemoveRows(Notes, {note->Rows().front()});
    EXPECT_EQ(Stored(*note), "a: 1, 0C");
    EXPECT_THROW(FilingStore::Remove({note.Get()}), Refusal);
    EXPECT_EQ(Reports().Send({note.Get()}), 0) << Said();
    EXPECT_EQ(Reports().Feedback({note.Get()}), 0);
    EXPECT_EQ(Stored(*note), "a: 1, 2C");
}

TEST_F(ReportTest, VoidsReports)
{
    const Ref<TNote> good = NewNote("a", 1), checked = NewNote("核查中", 1), open = NewNote("c", 1);
    for (TNote *note : {good.Get(), checked.Get(), open.Get()})
        FilingStore::SaveWhole(*note);
    EXPECT_EQ(Reports().Send({good.Get(), checked.Get()}), 0) << Said();
    EXPECT_EQ(Reports().Feedback({good.Get(), checked.Get()}), 0) << Said();
    // A lost reply to NA004 makes Void() report a plain failure, one to NA003 leaves the outcome
    // open: the state stays accepted until the feedback turns it void.
    m_authority.Fail("NA004", {.kind = Failure::LostReply});
    EXPECT_EQ(Reports().Void({good.Get()}), -1);
    EXPECT_NE(Said().find("作废失败，原因："), std::string::npos) << Said();
    m_authority.Fail("NA003", {.kind = Failure::LostReply});
    EXPECT_EQ(Reports().Void({good.Get()}), -1);
    EXPECT_NE(Said().find("作废请求已发送，但未收到答复，请获取反馈确认结果。"), std::string::npos) << Said();
    EXPECT_EQ(good->ZT(), fisAccepted);
    EXPECT_EQ(Reports().Feedback({good.Get()}), 0);
    EXPECT_EQ(good->ZT(), fisVoid);

    // None of the three can be voided: the first already is, the second is held back by its text,
    // the third was not sent. The last two keep their state.
    EXPECT_EQ(Reports().Void({good.Get(), checked.Get(), open.Get()}), -1);
    EXPECT_NE(Said().find("作废失败，原因：该报告正在核查，暂不能作废。"), std::string::npos) << Said();
    EXPECT_EQ(Stored(*checked), "核查中: 1, 2");
    EXPECT_EQ(Stored(*open), "c: 1, 0");
    EXPECT_THROW(FilingStore::SaveWhole(*good), Refusal);
}
