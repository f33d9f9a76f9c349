#include "frame/services/TaxNsrManager.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <gmock/gmock.h>

#include <QFile>

namespace {

const QString Lin = QStringLiteral("11010519900307701X");
const QString Zhao = QStringLiteral("110105198512127029");

// The numbers above with check characters that hold.
QString Resident(QString number)
{
    static constexpr int weights[] = {7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2};
    int sum = 0;
    for (int place = 0; place < 17; ++place)
        sum += number[place].digitValue() * weights[place];
    number[17] = QLatin1Char("10X98765432"[sum % 11]);
    return number;
}

class TaxNsrManagerTest : public testing::Test {
protected:
    TaxNsrManagerTest() { Enter(QStringLiteral("A")); }

    static Ref<IKjywrInfo> Enter(const QString &code)
    {
        const Ref<IKjywrInfo> company = GetGlobalVars()->NewKjywrInfo();
        company->SetKJYWRBM(code);
        company->SetKJYWRMC(code);
        company->SetSFSS(true);
        company->SetYXBZ(true);
        EXPECT_TRUE(GetCompanyStore()->Save(company.Get()));
        EXPECT_TRUE(GetCompanyStore()->Enter(company.Get()));
        return company;
    }

    static Ref<INsrItem> Person(const QString &name, const QString &number)
    {
        const Ref<INsrItem> person = Manager()->NewNsrItem();
        person->SetXM(name);
        person->SetZZLX(QStringLiteral("201"));
        person->SetZZHM(Resident(number));
        person->SetGJ(QStringLiteral("156"));
        person->DeriveFromProp(QStringLiteral("ZZHM"));
        person->SetLXDH(QStringLiteral("13900000001"));
        person->SetRZSGRQ(QDate(2020, 1, 1));
        return person;
    }
    static Ref<INsrItem> Foreigner(const QString &name, const QString &number)
    {
        const Ref<INsrItem> person = Person(name, Lin);
        person->SetZZLX(QStringLiteral("208"));
        person->SetZZHM(number);
        person->SetGJ(QStringLiteral("840"));
        person->SetWJR_CSGJ(QStringLiteral("840"));
        person->SetWJR_SSSY(QStringLiteral("10"));
        person->SetWJR_SCRJSJ(QDate(2019, 1, 1));
        person->SetWJR_YJLJSJ(QDate(2030, 1, 1));
        return person;
    }

    static int Save(std::initializer_list<Ref<INsrItem>> persons, const char *type = "SAVETYPE=INSERT;")
    {
        const Ref<INsrItems> list = Manager()->NewNsrItems();
        for (const Ref<INsrItem> &person : persons)
            list->AddNsrItem(person.Get());
        return Manager()->SaveNsrItems(list.Get(), QLatin1String(type), nullptr);
    }
    static ITaxNsrManager *Manager() { return GetTaxNsrManager(); }
    static QString Message() { return Manager()->GetErrorInfo()->GetMessage(); }
    static QStringList Names(const INsrItems *list)
    {
        QStringList names;
        for (int index = 0; index < list->GetCount(); ++index)
            names.append(list->GetNsrItem(index)->XM());
        return names;
    }

    TestSystem m_system;
};

TEST_F(TaxNsrManagerTest, KeepsEveryValueOfSavedPersons)
{
    const Ref<INsrItem> foreigner = Foreigner(QStringLiteral("O'Neil & <Söhne>"), QStringLiteral("P1234567"));
    foreigner->SetGRTZE(Money::FromCount(1234500));
    foreigner->SetSFCJ(true);
    foreigner->SetCJZH(QStringLiteral("C1"));
    ASSERT_EQ(Save({foreigner, Person(QStringLiteral("林𬭸"), Lin)}), 0) << Message().toStdString();
    EXPECT_FALSE(foreigner->NSRID().isEmpty());

    QStringList before;
    const INsrItem *stored = Manager()->FindNsrByID(foreigner->NSRID());
    for (int index = 0; index < stored->GetPropCount(); ++index)
        before.append(stored->GetPropValue(index));
    Manager()->ReSet();
    stored = Manager()->FindNsrByCertificate(QStringLiteral("208"), QStringLiteral("p1234567"));
    ASSERT_NE(stored, nullptr);
    for (int index = 0; index < stored->GetPropCount(); ++index)
        EXPECT_EQ(stored->GetPropValue(index), before[index]) << stored->GetPropName(index).toStdString();
    EXPECT_EQ(Names(Manager()->GetForeignNsrItems()), QStringList(foreigner->XM()));
    EXPECT_EQ(Names(Manager()->GetDomesticNsrItems()), QStringList(QStringLiteral("林𬭸")));
}

TEST_F(TaxNsrManagerTest, RefusesWhoIsNotAcceptable)
{
    const struct {
        std::function<void(INsrItem &)> spoil;
        const char *message;
    } cases[] = {
        {[](INsrItem &person) { person.SetXM(QStringLiteral(" ")); }, "人员[姓名]未填写。"},
        {[](INsrItem &person) { person.SetZZHM(Lin.left(17) + u'0'); }, "人员[证件号码]不正确"},
        {[](INsrItem &person) { person.SetGJ(QStringLiteral("840")); }, "人员[国籍(地区)]与[证件类型]不符。"},
        {[](INsrItem &person) { person.SetLXDH({}); }, "请填写以1开头的11位手机号码。"},
        {[](INsrItem &person) { person.SetRZSGRQ({}); }, "人员[任职受雇从业日期]未填写。"},
        {[](INsrItem &person) { person.SetLZRQ(QDate(2019, 12, 31)); }, "必须晚于[任职受雇从业日期]"},
        {[](INsrItem &person) { person.SetNSRZT(1); }, "人员[离职日期]未填写。"},
        {[](INsrItem &person) { person.SetBZ(QString(251, u'x')); }, "人员[备注]长度不能超过250位。"},
    };
    for (const auto &[spoil, message] : cases) {
        const Ref<INsrItem> person = Person(QStringLiteral("林一"), Lin);
        spoil(*person);
        EXPECT_EQ(Save({person}), -1) << message;
        EXPECT_THAT(Message().toStdString(), testing::HasSubstr(message));
    }

    // One bad person doesn't keep the others out.
    const Ref<INsrItem> bad = Person({}, Zhao);
    EXPECT_EQ(Save({bad, Person(QStringLiteral("林一"), Lin)}), 0);
    EXPECT_EQ(Manager()->GetErrorInfo()->GetCode(), ecResultFile);
    QFile report(Message());
    ASSERT_TRUE(report.open(QIODevice::ReadOnly));
    EXPECT_THAT(report.readAll().toStdString(), testing::HasSubstr(bad->ZZHM().toStdString()));
    report.remove();
    EXPECT_EQ(Manager()->GetAllNsrItems()->GetCount(), 1);
}

TEST_F(TaxNsrManagerTest, ChangesPersonsWhereTheyStand)
{
    ASSERT_EQ(Save({Person(QStringLiteral("林一"), Lin), Person(QStringLiteral("赵二"), Zhao)}), 0);
    INsrItem *const lin = Manager()->FindNsrByCertificate(QStringLiteral("201"), Resident(Lin));
    const QString nsrid = lin->NSRID();

    // Imported again, the person keeps the key that income rows know.
    const Ref<INsrItem> again = Person(QStringLiteral("林壹"), Lin);
    ASSERT_EQ(Save({again}), 0);
    EXPECT_EQ(again->NSRID(), nsrid);
    EXPECT_EQ(lin->XM(), QStringLiteral("林壹"));

    // A document can't be taken over from somebody else.
    again->SetZZHM(Resident(Zhao));
    EXPECT_EQ(Save({again}, "SAVETYPE=UPDATE;"), -1);
    EXPECT_EQ(lin->ZZHM(), Resident(Lin));
    EXPECT_EQ(Save({Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"))}, "SAVETYPE=UPDAET;"), -1);

    QString text;
    const QString zhao = Manager()->GetAllNsrItems()->GetNsrItem(1)->NSRID();
    EXPECT_EQ(Manager()->GetSameMobileCount({nsrid, nsrid}, text), 0);
    EXPECT_EQ(Manager()->GetSameMobileCount({nsrid, zhao, nsrid}, text), 2);
    EXPECT_EQ(text.count(QStringLiteral("13900000001")), 2);

    lin->SetSBZT(nssSubmitted);
    ASSERT_EQ(Manager()->BatchModifyNsrItems(Manager()->GetAllNsrItems(), QStringLiteral("GH"),
                                             QStringLiteral("RD0099"), nullptr),
              0);
    EXPECT_EQ(lin->GH(), QStringLiteral("RD0099"));
    EXPECT_EQ(Manager()->GetAllNsrItems()->GetNsrItem(1)->GH(), QStringLiteral("RD0100"));
    EXPECT_EQ(lin->SBZT(), nssSubmitted);
    ASSERT_EQ(Manager()->BatchModifyNsrItems(Manager()->GetAllNsrItems(), QStringLiteral("XL"), QStringLiteral("10"),
                                             nullptr),
              0);
    EXPECT_EQ(lin->SBZT(), nssToSubmit);

    EXPECT_EQ(Save({lin}, "SAVETYPE=DELETE;"), 0);
    EXPECT_EQ(Manager()->FindNsrByID(nsrid), nullptr);
    Manager()->ReSet();
    EXPECT_EQ(Names(Manager()->GetNormalNsrItems()), QStringList(QStringLiteral("赵二")));
}

TEST_F(TaxNsrManagerTest, ShowsValuesAsPeopleReadThem)
{
    const Ref<INsrItem> person = Manager()->NewNsrItem();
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

TEST_F(TaxNsrManagerTest, AFailedSaveChangesNothing)
{
    ASSERT_EQ(Save({Person(QStringLiteral("林一"), Lin)}), 0);
    ASSERT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute(QStringLiteral("DROP TABLE KRV_NSRJCXXFB")));
    EXPECT_EQ(Save({Person(QStringLiteral("林壹"), Lin), Foreigner(QStringLiteral("Smith"), QStringLiteral("P1"))}),
              -1);
    EXPECT_EQ(Names(Manager()->GetAllNsrItems()), QStringList(QStringLiteral("林一")));
    Manager()->ReSet();
    EXPECT_EQ(Names(Manager()->GetAllNsrItems()), QStringList(QStringLiteral("林一")));
}

TEST_F(TaxNsrManagerTest, FollowsTheCompany)
{
    const Ref<INsrItem> lin = Person(QStringLiteral("林一"), Lin);
    ASSERT_EQ(Save({lin}), 0);
    const Ref<IKjywrInfo> first = GlobalKjywrInfo();
    const QString group = QStringLiteral("50_XXA");
    ASSERT_NE(Manager()->FindVirtualNsr(group), nullptr);
    EXPECT_EQ(Manager()->FindVirtualNsr(group)->XM(), QStringLiteral("上市公司股东组"));
    EXPECT_TRUE(Manager()->FindVirtualNsr(QStringLiteral("50_HZSB0000000000"))->IsVirtual());

    Enter(QStringLiteral("B"));
    EXPECT_EQ(Manager()->FindNsrByID(lin->NSRID()), nullptr);
    EXPECT_EQ(Manager()->GetNormalNsrItems()->GetCount(), 0);
    EXPECT_EQ(Manager()->FindVirtualNsr(group), nullptr);
    EXPECT_NE(Manager()->FindVirtualNsr(QStringLiteral("50_XXB")), nullptr);
}

TEST_F(TaxNsrManagerTest, FindsByCondition)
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
        {[](C &c) { c.SetZZLX("50"), c.SetNSRZT(0); }, {"上市公司股东组", "农村信用社", "汇总申报"}},
    };
    for (const auto &[ask, names] : cases) {
        const Ref<C> condition = Manager()->NewNsrQueryCondition();
        ask(*condition);
        const Ref<INsrItems> found = Manager()->NewNsrItems();
        EXPECT_EQ(Manager()->FindNsrItems(found.Get(), condition.Get(), nullptr), 0);
        EXPECT_EQ(Names(found.Get()), names) << &ask - &cases[0].ask;
    }

    Manager()->GetPageInfo()->SetPageSize(2);
    ASSERT_EQ(Manager()->QueryNsrItems(nullptr, Manager()->GetQueryCondition(), nullptr), 0);
    EXPECT_EQ(Names(Manager()->GetPageNsrItems()), QStringList({"林一", "赵二"}));
    Manager()->GetPageInfo()->NextPage();
    EXPECT_EQ(Names(Manager()->GetPageNsrItems()), QStringList("Smith"));
}

TEST_F(TaxNsrManagerTest, ListsFindPersonsWhoseKeysChange)
{
    const Ref<INsrItems> list = Manager()->NewNsrItems();
    const Ref<INsrItem> lin = Person(QStringLiteral("林一"), Lin);
    const Ref<INsrItem> zhao = Person(QStringLiteral("赵二"), Zhao);
    list->AddNsrItem(lin.Get());
    EXPECT_EQ(list->IndexOfCertificate(QStringLiteral("201"), zhao->ZZHM()), -1);
    list->AddNsrItem(zhao.Get());
    EXPECT_EQ(list->IndexOfCertificate(QStringLiteral("201"), zhao->ZZHM()), 1);
    zhao->SetZRRDZDAH(QStringLiteral("7"));
    EXPECT_EQ(list->FindByArchiveNo(QStringLiteral("7")), zhao.Get());
    zhao->SetPropValueByName(QStringLiteral("ZRRDZDAH"), QStringLiteral("8"));
    EXPECT_EQ(list->FindByArchiveNo(QStringLiteral("7")), nullptr);
    list->Delete(0);
    EXPECT_EQ(list->FindByArchiveNo(QStringLiteral("8")), zhao.Get());
    EXPECT_EQ(list->IndexOfCertificate(QStringLiteral("201"), zhao->ZZHM()), 0);
    EXPECT_EQ(list->IndexOfNSRID({}), -1);
}

TEST_F(TaxNsrManagerTest, ExchangesPersonsWithTheTaxAuthority)
{
    PracticeAuthority authority(1200);
    authority.Connect(m_system);
    const PracticeLogin login(lkAccount);

    EXPECT_EQ(Manager()->DownloadNsrItems(QStringLiteral("000000"), nullptr), -1);
    EXPECT_EQ(Message(), QStringLiteral("短信验证码错误，请重新输入。"));
    ASSERT_EQ(Manager()->DownloadNsrItems(QStringLiteral("138000"), nullptr), 0) << Message().toStdString();
    const int downloaded = Manager()->GetAllNsrItems()->GetCount();
    EXPECT_GT(downloaded, 500); // more than one portion
    EXPECT_EQ(Manager()->GetUnsubmittedCount(), 0);
    ASSERT_EQ(Manager()->DownloadNsrItems(QStringLiteral("138000"), nullptr), 0);
    EXPECT_EQ(Manager()->GetAllNsrItems()->GetCount(), downloaded);

    const Ref<INsrItem> lin = Person(QStringLiteral("林一"), Lin);
    lin->SetYHZH(QStringLiteral("6222020200000001"));
    const Ref<INsrItem> renamed = Manager()->NewNsrItem();
    renamed->AssignFrom(Manager()->GetAllNsrItems()->GetNsrItem(0));
    renamed->SetXM(QStringLiteral("别人"));
    renamed->SetSBZT(nssToSubmit);
    ASSERT_EQ(Save({lin}), 0) << Message().toStdString();
    ASSERT_EQ(Save({renamed}, "SAVETYPE=UPDATE;"), 0) << Message().toStdString();
    EXPECT_EQ(Manager()->GetUnsubmittedCount(), 2);
    EXPECT_EQ(Manager()->CheckBeforeExport(), -1);

    ASSERT_EQ(Manager()->SubmitNsrItems(Manager()->GetAllNsrItems(), {}, nullptr), 0) << Message().toStdString();
    Manager()->ReSet();
    const INsrItem *stored = Manager()->FindNsrByID(lin->NSRID());
    EXPECT_EQ(stored->SBZT(), nssSubmitted);
    EXPECT_FALSE(stored->ZRRDZDAH().isEmpty());
    EXPECT_EQ(Manager()->FindNsrByID(renamed->NSRID())->SBZT(), nssFailed);
    EXPECT_EQ(Manager()->FindNsrByID(renamed->NSRID())->FKXX(), QStringLiteral("姓名与证件号码不一致，请核实。"));
    EXPECT_TRUE(Manager()->HasUnsubmittedPersons({lin->NSRID(), renamed->NSRID()}, nullptr));

    const Ref<INsrItems> copies = Manager()->NewNsrItems();
    const Ref<INsrItem> copy = Manager()->NewNsrItem();
    copy->AssignFrom(Manager()->FindNsrByID(lin->NSRID()));
    copies->AddNsrItem(copy.Get());
    EXPECT_EQ(copy->YHZH_YZZT(), nvsVerifying);
    ASSERT_EQ(Manager()->UpdateVerifyStates(copies.Get(), 2, nullptr), 0);
    EXPECT_EQ(Manager()->FindNsrByID(lin->NSRID())->YHZH_YZZT(), nvsVerified);
}

} // namespace
