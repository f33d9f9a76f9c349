#include "frame/RowReader.h"
#include "TestDatabase.h"

namespace {

class TRow final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table()
    {
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&TRow::id>("KJYWRID")
                                      .Field<&TRow::name>("XM")
                                      .Field<&TRow::income>("SRE")
                                      .Field<&TRow::date>("QSRQ")
                                      .Field<&TRow::listed>("SFSS")
                                      .ReadOnly<&TRow::Caption>("MC");
        return table;
    }
    QString Caption() const { return name; }

    int id = 9;
    QString name = "old";
    Money income = 9;
    QDate date;
    bool listed = true;
};

TEST(RowReaderTest, ColumnsFillThePropertiesOfTheirName)
{
    TestDatabase database;
    const Ref<IDBQuery> query = database->NewQuery();
    ASSERT_TRUE(
        query->Open("SELECT 1 AS kjywrid, '甲' AS XM, 1234.5 AS SRE, '2024-02-29' AS QSRQ, 1 AS SFSS, 'x' AS MC,"
                    " 'y' AS OTHER UNION ALL SELECT 2, NULL, NULL, '', '', 'x', 'y'"));
    const RowReader reader(query.Get(), TRow::Table());
    const Ref<TRow> row = MakeRef<TRow>();
    reader.Read(*row);
    EXPECT_EQ(row->id, 1);
    EXPECT_EQ(row->name, "甲");
    EXPECT_EQ(row->income, Money::FromCount(12345000));
    EXPECT_EQ(row->date, QDate(2024, 2, 29));
    EXPECT_TRUE(row->listed);

    query->Next();
    reader.Read(*row);
    EXPECT_EQ(row->id, 2);
    EXPECT_EQ(row->name, "");
    EXPECT_EQ(row->income, Money());
    EXPECT_EQ(row->date, QDate(100, 1, 1));
    EXPECT_FALSE(row->listed);
}

} // namespace
