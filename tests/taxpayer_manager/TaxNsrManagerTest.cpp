/*
 * Tests the register as the rest of the program uses it: values that survive storage, lookups by
 * key, document or condition, texts for display, and the change to another company. Several tests
 * look twice, first at the records in memory and then, after ReSet, at what the database has kept.
 * Pointers from the Find methods lead to the register's own records, so they show later changes.
 * The last test needs no register and tries the lookups of a list alone.
 */
#include "PersonsTest.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IPageInfo.h"

#include <QFile>

namespace {

TEST_F(PersonsTest, KeepsEveryValueOfSavedPersons)
{
    const Ref<INsrItem> foreigner = Foreigner(QStringLiteral("O'Neil & <Söhne>"), QStringLiteral("P1234567"));
    foreigner->SetGRTZE(Money::FromCount(1234500));
    foreigner->SetSFCJ(true);
    // Needs SFCJ beside it, or saving would empty it and the comparison would prove nothing.
    foreigner->SetCJZH(QStringLiteral("C1"));
    // The last character of the second name lies outside the 16-bit range and takes two units in a
    // QString.
    ASSERT_EQ(Save({foreigner, Person(QStringLiteral("林𬭸"), Lin)}), 0) << Message().toStdString();
    EXPECT_FALSE(foreigner->NSRID().isEmpty());

    QStringList before;
    const INsrItem *stored = Manager()->FindNsrByID(foreigner->NSRID());
    for (int index = 0; index < stored->GetPropCount(); ++index)
        before.append(stored->GetPropValue(index));
    // The texts were copied out first, and the record is looked up anew afterwards, with a small p
    // for the stored P.
    Manager()->ReSet();
    stored = Manager()->FindNsrByCertificate(QStringLiteral("208"), QStringLiteral("p1234567"));
    ASSERT_NE(stored, nullptr);
    for (int index = 0; index < stored->GetPropCount(); ++index)
        EXPECT_EQ(stored->GetPropValue(index), before[index]) << stored->GetPropName(index).toStdString();
    EXPECT_EQ(Names(Manager()->GetForeignNsrItems()), QStringList(foreigner->XM()));
    EXPECT_EQ(Names(Manager()->GetDomesticNsrItems()), QStringList(QStringLiteral("林𬭸")));
}

TEST_F(PersonsTest, ChangesPersonsWhereTheyStand)
{
    ASSERT_EQ(Save({Person(QStringLiteral("林一"), Lin), Person(QStringLiteral("赵二"), Zhao)}), 0);
    // Points to the register's own record, which is changed in place when the person is imported
    // again, as the new name shows.
    INsrItem *const lin = Manager()->FindNsrByCertificate(QStringLiteral("201"), WithCheckCharacter(Lin));
    const QString nsrid = lin->NSRID();

    // Imported again, the person keeps the key that income rows know.
    const Ref<INsrItem> again = Person(QStringLiteral("林壹"), Lin);
    ASSERT_EQ(Save({again}), 0);
    EXPECT_EQ(again->NSRID(), nsrid);
    EXPECT_EQ(lin->XM(), QStringLiteral("林壹"));

    // A document can't be taken over from somebody else.
    again->SetZZHM(WithCheckCharacter(Zhao));
    EXPECT_EQ(Save({again}, "SAVETYPE=UPDATE;"), -1);
    EXPECT_EQ(lin->ZZHM(), WithCheckCharacter(Lin));
    // A misspelled SAVETYPE is refused, not taken for an insert.
    EXPECT_EQ(Save({Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"))}, "SAVETYPE=UPDAET;"), -1);

    QString text;
    const QString zhao = Manager()->GetAllNsrItems()->GetNsrItem(1)->NSRID();
    // Repeated keys count once: Lin twice shares the number with nobody, which gives 0, while Lin,
    // Zhao and Lin again are two people with one number.
    EXPECT_EQ(Manager()->GetSameMobileCount({nsrid, nsrid}, text), 0);
    EXPECT_EQ(Manager()->GetSameMobileCount({nsrid, zhao, nsrid}, text), 2);
    EXPECT_EQ(text.count(QStringLiteral("13900000001")), 2);

    EXPECT_EQ(Save({lin}, "SAVETYPE=DELETE;"), 0);
    EXPECT_EQ(Manager()->FindNsrByID(nsrid), nullptr);
    Manager()->ReSet();
    EXPECT_EQ(Names(Manager()->GetNormalNsrItems()), QStringList(QStringLiteral("赵二")));
}

TEST_F(PersonsTest, ShowsValuesAsPeopleReadThem)
{
    const Ref<INsrItem> person = Manager()->NewNsrItem();
    // Values go in as text. 0100-01-01 counts as no date and is shown as nothing, while 1990-03-07
    // comes back as it is.
    const struct {
        const char *property, *value, *shown;
    } cases[] = {
        {"XB", "-1", ""}, // not the "please select" of the dictionary
        {"XB", "2", "女"},          {"ZZLX", "201", "居民身份证"},
        {"GJ", "156", "中国"},      {"SBZT", "2", "报送成功"},
        {"SFCJ", "1", "是"},        {"CSNY", "1990-03-07", "1990-03-07"},
        {"LZRQ", "0100-01-01", ""}, {"LXDZ_SHENG", "310000", "上海市"},
    };
    for (const auto &[property, value, shown] : cases) {
        person->SetPropValueByName(property, value);
        EXPECT_EQ(Manager()->GetPropDisplayText(person.Get(), property), shown) << property;
    }
}

TEST_F(PersonsTest, AFailedSaveChangesNothing)
{
    ASSERT_EQ(Save({Person(QStringLiteral("林一"), Lin)}), 0);
    // Makes the save fail. Its list holds a change to Lin and a new person, and neither may
    // remain, in memory or after ReSet.
    ASSERT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(QStringLiteral("DROP TABLE KRV_NSRJCXXFB")));
    EXPECT_EQ(Save({Person(QStringLiteral("林壹"), Lin), Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"))}),
              -1);
    EXPECT_EQ(Names(Manager()->GetAllNsrItems()), QStringList(QStringLiteral("林一")));
    Manager()->ReSet();
    EXPECT_EQ(Names(Manager()->GetAllNsrItems()), QStringList(QStringLiteral("林一")));
}

TEST_F(PersonsTest, FollowsTheCompany)
{
    const Ref<INsrItem> lin = Person(QStringLiteral("林一"), Lin);
    ASSERT_EQ(Save({lin}), 0);
    const Ref<IKjywrInfo> first = GlobalKjywrInfo();
    // The key ends in the company's code: 50_XXA for A, 50_XXB for B.
    const QString group = QStringLiteral("50_XXA");
    ASSERT_NE(Manager()->FindVirtualNsr(group), nullptr);
    EXPECT_EQ(Manager()->FindVirtualNsr(group)->XM(), QStringLiteral("上市公司股东组"));
    EXPECT_TRUE(Manager()->FindVirtualNsr(QStringLiteral("50_HZSB0000000000"))->IsVirtual());

    // Nothing is called on the manager to announce the change, yet its next lookup has to answer
    // for B, which has no persons.
    Enter(QStringLiteral("B"));
    EXPECT_EQ(Manager()->FindNsrByID(lin->NSRID()), nullptr);
    EXPECT_EQ(Manager()->GetNormalNsrItems()->GetCount(), 0);
    EXPECT_EQ(Manager()->FindVirtualNsr(group), nullptr);
    EXPECT_NE(Manager()->FindVirtualNsr(QStringLiteral("50_XXB")), nullptr);
}

TEST_F(PersonsTest, FindsByCondition)
{
    const Ref<INsrItem> old = Person(QStringLiteral("赵二"), Zhao);
    old->SetNSRZT(1);
    old->SetLZRQ(QDate(2024, 5, 31));
    old->SetGH(QStringLiteral("A_20"));
    const Ref<INsrItem> lin = Person(QStringLiteral("林一"), Lin);
    lin->SetGH(QStringLiteral("A3"));
    const Ref<INsrItem> smith = Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"));
    smith->SetSFGL(true);
    ASSERT_EQ(Save({lin, old, smith}), 0) << Message().toStdString();

    using C = INsrQueryCondition;
    // Names match in part and regardless of case, or as a whole with SetPreciseQuery. An
    // underscore is an ordinary character: it finds A_20 but not A3. Ranges of GH compare numbers
    // as numbers, so A3 lies between A2 and A10, though as plain text A10 would come before A2.
    // SetSFCJLSGL has no effect once the advanced query is off. The virtual persons appear only in
    // the row that asks for type 50.
    const struct {
        std::function<void(C &)> ask;
        QStringList names;
    } cases[] = {
        {[](C &) {}, {"林一", "赵二", "Smith"}},
        {[](C &c) { c.SetXM("mit"); }, {"Smith"}},
        {[](C &c) { c.SetXM("mit"), c.SetPreciseQuery(true); }, {}},
        {[](C &c) { c.SetXM("smith"), c.SetPreciseQuery(true); }, {"Smith"}},
        {[](C &c) { c.SetGH("_"); }, {"赵二"}},
        {[](C &c) { c.SetNSRZT(0), c.SetSFWJR(0); }, {"林一"}},
        {[](C &c) { c.SetSFCJLSGL(1); }, {"Smith"}},
        {[](C &c) { c.SetSFCJLSGL(1), c.SetAdvancedQuery(false); }, {"林一", "赵二", "Smith"}},
        {[](C &c) { c.SetLZYF("202405"); }, {"赵二"}},
        {[](C &c) { c.SetGH_Q("A2"), c.SetGH_Z("A10"); }, {"林一"}},
        {[](C &c) { c.SetAGE_Q(200); }, {}},
        {[](C &c) { c.SetGXSJ_Q("0100-01-01"), c.SetGXSJ_Z("9999-12-31"); }, {"林一", "赵二", "Smith"}},
        {[](C &c) { c.SetGXSJ_Q("2020-01-01"), c.SetGXSJ_Z("0100-01-01"); }, {"林一", "赵二", "Smith"}}, // open end
        {[](C &c) { c.SetGXSJ_Q("0100-01-01"), c.SetGXSJ_Z("2020-01-01"); }, {}},
        {[](C &c) { c.SetZZLX("50"), c.SetNSRZT(0); }, {"上市公司股东组", "农村信用社", "汇总申报"}},
    };
    for (const auto &[ask, names] : cases) {
        const Ref<C> condition = Manager()->NewNsrQueryCondition();
        ask(*condition);
        const Ref<INsrItems> found = Manager()->NewNsrItems();
        EXPECT_EQ(Manager()->FindNsrItems(found.Get(), condition.Get(), nullptr), 0);
        EXPECT_EQ(Names(found.Get()), names) << &ask - &cases[0].ask;
    }

    // Three persons at two per page leave Smith for the second page.
    Manager()->GetPageInfo()->SetPageSize(2);
    ASSERT_EQ(Manager()->QueryNsrItems(nullptr, Manager()->GetQueryCondition(), nullptr), 0);
    EXPECT_EQ(Names(Manager()->GetPageNsrItems()), QStringList({"林一", "赵二"}));
    Manager()->GetPageInfo()->NextPage();
    EXPECT_EQ(Names(Manager()->GetPageNsrItems()), QStringList("Smith"));
}

TEST_F(PersonsTest, ListsFindPersonsWhoseKeysChange)
{
    const Ref<INsrItems> list = Manager()->NewNsrItems();
    const Ref<INsrItem> lin = Person(QStringLiteral("林一"), Lin);
    const Ref<INsrItem> zhao = Person(QStringLiteral("赵二"), Zhao);
    list->AddNsrItem(lin.Get());
    // Asked before Zhao is added, so that a list which remembers its keys has to notice the
    // addition.
    EXPECT_EQ(list->IndexOfCertificate(QStringLiteral("201"), zhao->ZZHM()), -1);
    list->AddNsrItem(zhao.Get());
    EXPECT_EQ(list->IndexOfCertificate(QStringLiteral("201"), zhao->ZZHM()), 1);
    zhao->SetZRRDZDAH(QStringLiteral("7"));
    EXPECT_EQ(list->FindByArchiveNo(QStringLiteral("7")), zhao.Get());
    // The key changes without the list being told, here by property name and above by the setter;
    // the old 7 must no longer be found.
    zhao->SetPropValueByName(QStringLiteral("ZRRDZDAH"), QStringLiteral("8"));
    EXPECT_EQ(list->FindByArchiveNo(QStringLiteral("7")), nullptr);
    // Zhao moves up from index 1 to 0, and both lookups have to follow.
    list->Delete(0);
    EXPECT_EQ(list->FindByArchiveNo(QStringLiteral("8")), zhao.Get());
    EXPECT_EQ(list->IndexOfCertificate(QStringLiteral("201"), zhao->ZZHM()), 0);
    // An empty key finds nobody, although the person left in the list was never saved.
    EXPECT_EQ(list->IndexOfNSRID({}), -1);
}

} // namespace
