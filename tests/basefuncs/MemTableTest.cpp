/*
 * Drives the in-memory data set through its interface: fields are defined first, then the table is
 * opened, rows are appended and posted, and the cursor walks over them. The fixture defines four
 * fields but leaves the table closed, so a test has to call Open before it adds rows. One test
 * follows rows through moving, editing and emptying; the other collects the refusals, some
 * reported by exceptions and some by a false result.
 */
#include "fixtures/TestSystem.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/basefuncs/IMemDataSet.h"

#include <gtest/gtest.h>

namespace {

class MemTableTest : public testing::Test {
protected:
    MemTableTest()
    {
        // The size counts bytes, and the last argument makes the field required, so Post refuses a
        // row without it.
        table->AddFieldDef("XM", ftString, 10, true);
        table->AddFieldDef("SRE", ftCurrency, 0, false);
        table->AddFieldDef("XH", ftAutoInc, 0, false);
        table->AddFieldDef("RQ", ftDate, 0, false);
    }

    void Add(const QString &name, double income)
    {
        table->Append();
        // The field was defined as "XM"; the lower case shows that lookup by name ignores case.
        table->SetAsString("xm", name);
        table->SetAsFloatByIndex(1, income);
        EXPECT_TRUE(table->Post());
    }

    TestSystem system;
    // This reference keeps the object alive while the pointer below merely borrows it. Members are
    // initialised in the order of declaration, so it has to stay above the pointer.
    const Ref<IInterface> made = GetBaseFuncs()->NewMemDataSet();
    IMemDataSet *table = dynamic_cast<IMemDataSet *>(made.Get());
};

} // namespace

TEST_F(MemTableTest, KeepsRowsInOrder)
{
    ASSERT_TRUE(table->Open());
    EXPECT_EQ(table->GetRecNo(), 0);
    EXPECT_TRUE(table->Eof() && table->Bof());
    Add(QStringLiteral("张三"), 1200.5);
    Add(QStringLiteral("欧阳修文长孙"), 0); // ten bytes hold five characters
    Add(QStringLiteral("李四"), 3);
    // Walks back to the first row, so that the next loop sees the rows from number 1 on.
    while (!table->Bof())
        table->Prior();
    QStringList rows;
    for (; !table->Eof(); table->Next())
        rows << QStringLiteral("%1 %2 %3 %4")
                    .arg(table->GetRecNo())
                    .arg(table->GetAsString("XM"), table->GetAsString("SRE"))
                    .arg(table->GetAsInteger("XH"));
    EXPECT_EQ(rows, (QStringList{"1 张三 1200.5 1", "2 欧阳修文长 0 2", "3 李四 3 3"}));
    EXPECT_EQ(table->GetAsString("RQ"), "");
    EXPECT_FALSE(table->GetAsDateTime("RQ").isValid());

    table->Edit();
    table->SetAsString("RQ", "2026-12-01");
    table->Prior(); // a step away keeps the change
    table->Next();
    EXPECT_EQ(table->GetAsDateTime("RQ").date(), QDate(2026, 12, 1));
    EXPECT_EQ(table->GetRecordCount(), 3);

    // Emptying closes the table as well but keeps the field definitions, so Open is enough to use
    // it again.
    table->EmptyTable();
    EXPECT_FALSE(table->Active());
    ASSERT_TRUE(table->Open());
    Add(QStringLiteral("王五"), 1);
    EXPECT_EQ(table->GetAsInteger("XH"), 1); // counts anew
}

TEST_F(MemTableTest, RefusesWhatDoesNotFit)
{
    EXPECT_ANY_THROW(table->Append()); // not open
    ASSERT_TRUE(table->Open());
    EXPECT_ANY_THROW(table->SetAsString("XM", "x"));
    EXPECT_FALSE(table->Post());
    table->Append();
    EXPECT_FALSE(table->Post()); // without a name
    EXPECT_ANY_THROW(table->SetAsString("SRE", "much"));
    EXPECT_ANY_THROW(table->GetAsString("NAME"));
    // The four fields have the indexes 0 to 3, which makes 4 the first one out of range.
    EXPECT_ANY_THROW(table->GetAsStringByIndex(4));
    table->SetAsString("XM", "x");
    EXPECT_TRUE(table->Post());

    table->CloseAndClearFields();
    EXPECT_EQ(table->GetFieldDefCount(), 0);
    // The unknown type 99 is accepted as a definition and refused when the table opens.
    table->AddFieldDef("X", 99, 0, false);
    EXPECT_FALSE(table->Open());
}
