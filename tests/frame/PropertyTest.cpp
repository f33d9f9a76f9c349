#include "frame/BusinessObject.h"
#include "frame/Error.h"
#include "frame/Quantities.h"

#include <gtest/gtest.h>

enum TState { stOpen, stSent };

template <>
struct EnumerationNames<TState> {
    static constexpr const char *Names[] = {"stOpen", "stSent"};
};

namespace {

class TPerson final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override
    {
        static const auto table = PropertyTable(BaseProperties()).Field<&TPerson::m_name>("XM");
        return table;
    }
    QString m_name;
};

class TRow final : public TBusinessObject {
public:
    const PropertyTable &Properties() const override
    {
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&TRow::m_text>("Text")
                                      .Field<&TRow::m_small>("Small")
                                      .Field<&TRow::m_large>("Large")
                                      .Field<&TRow::m_money>("Money")
                                      .Field<&TRow::m_rate>("Rate")
                                      .Field<&TRow::m_flag>("Flag")
                                      .Field<&TRow::m_state>("State")
                                      .Field<&TRow::m_date>("Date")
                                      .Field<&TRow::m_time>("Time")
                                      .Field<&TRow::m_moment>("Moment")
                                      .ReadOnly<&TRow::Doubled>("Doubled")
                                      .Object<&TRow::m_person>("Person");
        return table;
    }
    Money Doubled() const { return m_money * 2; }

    QString m_text;
    int m_small = 0;
    qint64 m_large = 0;
    Money m_money;
    double m_rate = 0;
    bool m_flag = false;
    TState m_state = stOpen;
    QDate m_date;
    QTime m_time;
    QDateTime m_moment;
    Ref<TPerson> m_person;
};

QString Raised(const std::function<void()> &action)
{
    try {
        action();
        return {};
    } catch (const Error &error) {
        return error.Message();
    }
}

} // namespace

TEST(PropertyTest, ReadsAndWritesTexts)
{
    struct Case {
        const char *property;
        const char *text;
        const char *expected; // the value as text, or the message of a refusal
    };
    const Case cases[] = {
        {"Text", " a;b ", " a;b "},
        {"small", "12.5", "12"},
        {"Small", "13.5", "14"},
        {"Small", "", "给[TRow.Small]属性赋值异常，[]不是正确的整型数据格式。"},
        {"Small", "2147483648", "给[TRow.Small]属性赋值异常，[2147483648]数据过大或者过小。"},
        {"Large", "9223372036854775807", "9223372036854775807"},
        {"Large", "1e30", "给[TRow.Large]属性赋值异常，[1e30]数据过大或者过小。"},
        {"Money", "￥1,234.5", "1234.50"},
        {"Money", "-0.005", "-0.01"},
        {"Money", "", "0.00"},
        {"Money", "abc", "给[TRow.Money]属性赋值异常，[abc]不是正确的金额数据格式。"},
        {"Money", "nan", "给[TRow.Money]属性赋值异常，[nan]不是正确的金额数据格式。"},
        {"Rate", "0.125", "0.13"},
        {"Flag", "True", "1"},
        {"Flag", "0", "0"},
        {"Flag", "2", "给[TRow.Flag]属性赋值异常，[2]数据过大或者过小。"},
        {"State", "1", "stSent"},
        {"State", "STOPEN", "stOpen"},
        {"State", "stLost", "给[TRow.State]属性赋值异常，[stLost]数据过大或者过小。"},
        {"Date", "20240131", "2024-01-31"},
        {"Date", "31", "给[TRow.Date]属性赋值异常，[31]不是正确的日期数据格式。"},
        {"Time", "8:30", "08:30:00"},
        {"Moment", "2024/1/31 8:30:05", "2024-01-31 08:30:05"},
        {"Doubled", "7", "0.00"}, // read-only
        {"Missing", "7", ""},
        {"Person.XM", "王芳", "王芳"},
        {"Text.XM", "王芳", ""}, // the head holds no object
    };
    for (const Case &test : cases) {
        const Ref<TRow> row = new TRow;
        row->m_person = new TPerson;
        const QString name = QString::fromUtf8(test.property);
        const QString message = Raised([&] { row->SetPropValueByName(name, QString::fromUtf8(test.text)); });
        EXPECT_EQ((message.isEmpty() ? row->GetPropValueByName(name) : message).toStdString(), test.expected)
            << test.property << " from " << test.text;
    }
}

TEST(PropertyTest, KeepsTheValueWhenATextIsRefused)
{
    const Ref<TRow> row = new TRow;
    row->SetPropValueByName("Money", "5");
    EXPECT_THROW(row->SetPropValueByName("Money", "5x"), ConvertError);
    EXPECT_THROW(row->SetPropValueByName("Small", "1e10"), RangeError);
    EXPECT_EQ(row->m_money, Money(5));
}

TEST(PropertyTest, ListsPropertiesInOrderWithTheirTypes)
{
    const Ref<TRow> row = new TRow;
    EXPECT_EQ(row->GetPropCount(), 12);
    EXPECT_EQ(row->GetPropName(3), "Money");
    EXPECT_EQ(row->IndexOfProperty("MONEY"), 3);
    EXPECT_EQ(row->IndexOfProperty("Missing"), -1);
    EXPECT_EQ(row->GetPropValue(-1), "");
    EXPECT_TRUE(row->HasProperty("person"));
    EXPECT_FALSE(row->HasProperty("Person.XM")) << "nobody is held yet";
    const std::pair<const char *, TPropDataType> types[] = {
        {"Small", pdtInteger}, {"Text", pdtText},        {"Rate", pdtFloat},      {"Money", pdtMoney},
        {"Date", pdtDate},     {"Time", pdtTime},        {"Moment", pdtDateTime}, {"Flag", pdtEnumeration},
        {"Large", pdtInt64},   {"Person", pdtInterface}, {"Missing", pdtUnknown}, {"Person.XM", pdtUnknown}};
    for (const auto &[name, type] : types)
        EXPECT_EQ(row->GetPropDataTypeByName(name), type) << name;
}

TEST(PropertyTest, ClearsAndAssigns)
{
    class TOther final : public TBusinessObject {
    public:
        const PropertyTable &Properties() const override
        {
            static const auto table = PropertyTable(BaseProperties())
                                          .Field<&TOther::m_money>("money") // of another type and letter case
                                          .Field<&TOther::m_doubled>("Doubled")
                                          .Field<&TOther::m_state>("State")
                                          .Field<&TOther::m_date>("Date")
                                          .Field<&TOther::m_own>("Own");
            return table;
        }
        QString m_money, m_state, m_own = "own";
        Money m_doubled;
        QDateTime m_date;
    };
    const Ref<TRow> row = new TRow;
    row->m_money = Money::FromCount(12345);
    row->m_state = stSent;
    const Ref<TOther> other = new TOther;
    other->AssignFrom(row.Get());
    EXPECT_EQ(other->m_money, "1.2345") << "nothing is rounded on the way";
    EXPECT_EQ(other->m_doubled, Money::FromCount(24690));
    EXPECT_EQ(other->m_state, "stSent");
    EXPECT_EQ(other->m_own, "own");
    EXPECT_FALSE(other->m_date.isValid()) << "was never set";
    row->m_date = QDate(2024, 1, 31);
    other->AssignFrom(row.Get());
    EXPECT_EQ(other->m_date, QDate(2024, 1, 31).startOfDay());

    row->SetTagText("tag");
    row->Clear();
    EXPECT_EQ(row->GetPropValueByName("Date"), "0100-01-01");
    EXPECT_EQ(row->GetPropValueByName("Moment"), "0100-01-01 00:00:00");
    EXPECT_TRUE(row->m_money.IsZero());
    EXPECT_EQ(row->m_state, stSent) << "enumerations stay";
    EXPECT_EQ(row->GetTagText(), "tag");
}

TEST(PropertyTest, KeepsSixDecimals)
{
    constexpr std::pair<const char *, const char *> cases[] = {
        {"12.345678", "12.345678"},
        {"12.3456785", "12.345679"},
        {"8.88", "8.88"},
        {"1,000", "1000.00"},
        {"", "0.00"},
        {"-0.1234565", "-0.123457"},
        {"4600", "4600.00"},
        {"0.000001", "0.000001"},
    };
    for (const auto &[given, text] : cases)
        EXPECT_EQ(SixDecimals::FromText(given).ToText(), text) << given;
    EXPECT_THROW(SixDecimals::FromText("a"), ConvertError);
    EXPECT_THROW(SixDecimals::FromText("1e30"), RangeError);
}
