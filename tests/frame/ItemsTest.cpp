#include "frame/Items.h"
#include "frame/BusinessObject.h"
#include "frame/Error.h"
#include "frame/PageInfo.h"
#include "frame/SortImpl.h"

#include <gtest/gtest.h>

namespace {

class TRow final : public TBusinessObject {
public:
    TRow(const QString &gh, const QString &name, double money, bool flag)
        : m_gh(gh), m_name(name), m_money(Money::FromDouble(money)), m_flag(flag)
    { }
    const PropertyTable &Properties() const override
    {
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&TRow::m_gh>("GH")
                                      .Field<&TRow::m_name>("XM")
                                      .Field<&TRow::m_money>("JE")
                                      .Field<&TRow::m_flag>("BZ");
        return table;
    }
    QString m_gh, m_name;
    Money m_money;
    bool m_flag;
};

Ref<IItems> Rows()
{
    Ref<IItems> rows = new TItems;
    rows->Add(new TRow("a10", "A10", -10, true));
    rows->Add(new TRow("A9", "a9", 9.5, false));
    rows->Add(new TRow("A100", "A100", 10, true));
    rows->Add(new TRow("B1", "Ab", -9.5, false));
    return rows;
}

QString Order(const IItems &items)
{
    QStringList order;
    for (int index = 0; index < items.GetCount(); ++index)
        order.append(items.At<TRow>(index)->m_gh);
    return order.join(' ');
}

Ref<IItems> Plain(int count)
{
    class TPlain final : public TInterfacedObject { };
    Ref<IItems> items = new TItems;
    for (int index = 0; index < count; ++index)
        items->Add(new TPlain);
    return items;
}

} // namespace

TEST(ItemsTest, TellsWhatChanges)
{
    const Ref<IItems> items = Rows();
    QList<std::pair<IInterface *, ItemChange>> changes;
    items->SetOnChange([&](IInterface *item, ItemChange change) { changes.append({item, change}); });
    const Ref<IInterface> first = items->Get(0);
    items->Exchange(0, 3);
    items->Put(0, items->Get(1));
    EXPECT_TRUE(changes.isEmpty());
    items->Delete(3);
    EXPECT_EQ(changes, (QList<std::pair<IInterface *, ItemChange>>{{first.Get(), ItemChange::Deleted}}));
    items->Clear();
    EXPECT_EQ(changes.size(), 4);

    EXPECT_EQ(items->Get(0), nullptr);
    EXPECT_EQ(items->Get(-1), nullptr);
    EXPECT_THROW(items->Delete(0), Error);
    EXPECT_THROW(items->Put(-1, first.Get()), Error);
}

TEST(ItemsTest, SortsByTypeOfProperty)
{
    struct Case {
        const char *property;
        bool ascending;
        const char *order;
    };
    const Case cases[] = {
        {"GH", true, "A9 a10 A100 B1"}, // the digits as a number
        {"GH", false, "B1 A100 a10 A9"},     {"XM", true, "a10 A100 A9 B1"}, // digit by digit
        {"JE", true, "a10 B1 A9 A100"},      {"BZ", true, "A9 B1 a10 A100"}, // equal ones keep their order
        {"Missing", true, "a10 A9 A100 B1"},
    };
    for (const Case &test : cases) {
        const Ref<IItems> items = Rows();
        MakeRef<TSortImpl>(items.Get())->Sort(test.property, test.ascending);
        EXPECT_EQ(Order(*items), test.order) << test.property;
    }
}

TEST(ItemsTest, SortsByHandler)
{
    const Ref<IItems> items = Rows();
    const Ref<TSortImpl> sort = new TSortImpl(items.Get());
    int type = pdtInteger;
    sort->SetOnCompare([&](IInterface *item, const QString &, int &dataType) {
        dataType = type;
        return QString::number(As<TRow>(item)->m_gh.size());
    });
    sort->Sort("length", false);
    EXPECT_EQ(Order(*items), "A100 a10 A9 B1");

    sort->SetOnCompare([](IInterface *, const QString &, int &dataType) {
        dataType = pdtInteger;
        return QStringLiteral("x");
    });
    EXPECT_THROW(sort->Sort("length", true), ConvertError);
    EXPECT_EQ(Order(*items), "A100 a10 A9 B1");
}

TEST(ItemsTest, LeavesWhatCannotBeComparedInOrder)
{
    const Ref<IItems> items = Plain(100);
    const Ref<IInterface> first = items->Get(0), last = items->Get(99);
    MakeRef<TSortImpl>(items.Get())->Sort("GH", true);
    EXPECT_EQ(first, items->Get(0));
    EXPECT_EQ(last, items->Get(99));
}

TEST(ItemsTest, PagesThroughAList)
{
    const Ref<IItems> items = Plain(2500);
    const Ref<TPageInfo> page = new TPageInfo;
    EXPECT_EQ(page->PageIndex(), 0);
    EXPECT_EQ(page->PageCount(), 0);
    EXPECT_EQ(page->PageItems(), nullptr);
    EXPECT_EQ(page->Init(nullptr, nullptr, 10), -1);
    EXPECT_EQ(page->ErrorInfo()->GetCode(), ecException);

    ASSERT_EQ(page->InitOwnPage(items.Get(), 1000), 0);
    EXPECT_EQ(page->PageCount(), 3);
    page->GotoPage(0);
    EXPECT_EQ(page->PageIndex(), 0);
    EXPECT_EQ(page->PageItems()->Get(0), items->Get(0));
    EXPECT_TRUE(page->NextPage());
    EXPECT_EQ(page->PageIndex(), 1);
    EXPECT_EQ(page->PageItems()->Get(0), items->Get(0));
    EXPECT_TRUE(page->NextPage());
    EXPECT_FALSE(page->NextPage()) << "the last page is reached";
    EXPECT_EQ(page->PageItems()->GetCount(), 500);

    items->Add(items->Get(0));
    EXPECT_EQ(page->PageItems()->GetCount(), 501);
    page->GotoPage(99);
    EXPECT_EQ(page->PageIndex(), 3);
    page->GotoPage(-5);
    EXPECT_TRUE(page->IsFirstPage());
    page->SetPageSize(0);
    EXPECT_EQ(page->PageItems()->GetCount(), 1);
    page->SetTotalCount(5);
    EXPECT_EQ(page->TotalCount(), 5);
    EXPECT_EQ(page->PageCount(), 2501);
    page->SetPageSize(std::numeric_limits<int>::max());
    EXPECT_EQ(page->PageCount(), 1);

    // The last page shrinks away under the reader.
    page->SetPageSize(1000);
    page->GotoPage(3);
    while (items->GetCount() > 1500)
        items->Delete(1500);
    EXPECT_EQ(page->PageItems()->GetCount(), 500);
    EXPECT_EQ(page->PageIndex(), 2);
}

TEST(ItemsTest, PageInfoLeavesTheListAlone)
{
    const Ref<IItems> items = Plain(10);
    {
        const Ref<TPageInfo> first = new TPageInfo, second = new TPageInfo;
        (void)first->InitOwnPage(items.Get(), 5);
        (void)second->InitOwnPage(items.Get(), 5);
        EXPECT_EQ(second->PageItems()->GetCount(), 5);
    }
    EXPECT_FALSE(items->GetOnChange());
    items->Clear();
}
