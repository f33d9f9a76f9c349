#include "fixtures/Clerk.h"
#include "fixtures/PagesTest.h"
#include "frame/Items.h"
#include "frame/services/Deductions.h"
#include "frame/services/Withholding.h"

#include <QJsonArray>
#include <QUuid>

namespace {

using testing::Contains;
using testing::HasSubstr;

// Employees enter, change and withdraw their deductions on their phones, and the company has to close its month.
class PhonesTest : public PagesTest {
protected:
    PhonesTest()
    {
        Run("UPDATE KRV_NSRJCXXZB SET RZSGLX=10,RZSGRQ='2020-01-01',LZRQ=''");
        GetTaxNsrManager()->ReSet();
        for (int index = 0; index < GetTaxNsrManager()->GetAllNsrItems()->GetCount(); ++index) {
            INsrItem *const person = GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(index);
            if (person->ZZLX() == u"201" && !person->ZZHM().endsWith(u'8')) // those support a parent
                m_people.push_back(person);
        }
        Enter("202401");
    }

    static void Enter(const char *month)
    {
        GlobalSystemBusinessInfo()->SetSDYF(month);
        GlobalSystemBusinessInfo()->SetKJYF(month);
        GlobalSystemBusinessInfo()->SetSDNF(QString(month).left(4));
        (void)GetYKYJCategoryManager()->ReSet();
    }
    static IKRV_YKYJ_TaxItemManager *Wages()
    {
        IKRV_YKYJ_TaxItemManager *const wages = GetYKYJCategoryManager()->GetTaxItemManager("0101");
        EXPECT_EQ(wages->Init(), 0);
        return wages;
    }
    static IKRV_DeclareInfo &Record() { return *GetYKYJCategoryManager()->GetDeclareManager()->GetDeclareInfo(); }

    void OnPhone(const INsrItem &person, const std::function<void(QJsonObject &)> &change)
    {
        const QString id = "2024/" + person.ZRRDZDAH();
        QJsonObject known = m_authority.Document("deductions", id);
        change(known);
        known["changed"] = QDateTime::currentDateTime().addSecs(5).toString("yyyy-MM-dd hh:mm:ss.zzz");
        m_authority.SetDocument("deductions", id, "2024", known);
    }
    static void Own(QJsonObject &known, const char *kind, QJsonObject row)
    {
        row["MXID"] = QUuid::createUuid().toString(QUuid::Id128);
        row["JLID"] = "Z1";
        row["CJLY"] = "0";
        row["KCYXQQ"] = "2024-01-01";
        row["KCYXQZ"] = "2024-12-31";
        known[QLatin1String(kind)] = QJsonArray{row};
    }
    // What the clerk has been told.
    static void Collect(INsrItem *person, IKRV_ZXFJKC_Manager *manager, const Values &values)
    {
        const Ref<IKRV_ZXFJKC_SBZB> header = manager->NewHeader();
        header->SetNsr(person);
        header->SetBSND("2024");
        const Ref<IKRV_ZXFJKC_SBMXB> row = manager->NewDetail();
        for (auto value = values.begin(); value != values.end(); ++value)
            row->SetPropValueByName(value.key(), value.value());
        header->GetDetails()->Add(row.Get());
        ASSERT_TRUE(header->SaveHeader()) << header->ErrorInfo()->GetMessage().toStdString();
    }
    static void CollectChild(INsrItem *person)
    {
        Collect(person, GetZXFJKCZNJYManager(),
                {{"GX", "2"},
                 {"ZNXM", "小林"},
                 {"ZNZZLX", "291"},
                 {"ZNZZHM", "C" + person->GH()},
                 {"ZNGJDQ", "156"},
                 {"ZNCSNY", "2014-03-01"},
                 {"SJYJD", "20"},
                 {"SJYRQQ", "2020-09-01"},
                 {"SJYRQZ", "2029-06-30"},
                 {"JDGJDQ", "156"},
                 {"JDXX", "川沙小学"},
                 {"FPBL", "100"}});
    }
    static void ReportDeductions()
    {
        IKRV_ZXFJKC_ZrrXXManager *const deductions = GetZXFJKCZrrXXManager();
        ASSERT_EQ(deductions->QueryPersons({.year = "2024", .states = {dsToReport, dsFailed}}, nullptr), 0);
        const Ref<IItems> reported = MakeRef<TItems>();
        if (deductions->CheckBeforeReport(deductions->GetAllItems(), reported.Get(), nullptr,
                                          [](bool, int) { return true; })
            == 0)
            (void)deductions->ReportPersons(reported.Get(), nullptr);
    }

    // As a clerk does it, to the accepted declaration.
    void Close(const char *month, Clerk &clerk)
    {
        Enter(month);
        for (const INsrItem *person : m_people) {
            const Ref<IIncomeRow> row = Row(Wages(), person->NSRID().toUtf8(), "0101", {{"SRE", "20000"}});
            ASSERT_EQ(Save(Wages(), {row}), 0) << Message(Wages());
        }
        if (!GetZXFJKCCategoryManager()->CheckLocalData()) {
            EXPECT_EQ(GetZXFJKCCategoryManager()->Download({}, nullptr), 0);
        }
        ReportDeductions();
        ASSERT_EQ(As<IKRV_YKYJ_TaxItemManagerGZXJ>(Wages())->PrefillDeductions(nullptr, {}, nullptr), 0);
        Open("300-06-01-00-00");
        for (const char *step : {"btnTaxCalc", "btnSBBBS", "btnSent"}) {
            Click(Window(), step);
            Settle();
            Settle();
        }
        ASSERT_EQ(Record().SBFKBZ(), fsAccepted)
            << Record().SBFKXX().toStdString() << (clerk.heard.empty() ? "" : clerk.heard.back());
    }
    static QString TaxOf(const INsrItem *person)
    {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open("SELECT YBTSE FROM KRV_YKYJ_GZXJB WHERE NSRID=? AND SDYF=?",
                                {person->NSRID(), GlobalSystemBusinessInfo()->SDYF()}));
        return query->Eof() ? QString() : query->Record()->Value(0)->AsMoney().ToText();
    }

    std::vector<INsrItem *> m_people;
};

TEST_F(PhonesTest, TheMonthFollowsWhatPeopleEnter)
{
    enum Scene { Nothing, BothToldTheChild, ToldLater, TookItBack, ChoseAnother, StillLookedInto, Husband, Wife, All };
    ASSERT_GE(m_people.size(), size_t(All));
    m_people.resize(All);
    const QJsonObject child{
        {"ZNXM", "小林"}, {"ZNZZLX", "227"}, {"ZNZZHM", "E1"}, {"ZNCSNY", "2014-03-01"}, {"FPBL", "100"}};
    for (const Scene scene : {BothToldTheChild, ChoseAnother})
        CollectChild(m_people[scene]);
    ReportDeductions();
    OnPhone(*m_people[BothToldTheChild], [&](QJsonObject &known) { Own(known, "ZNJY", child); });
    OnPhone(*m_people[TookItBack], [&](QJsonObject &known) { Own(known, "ZNJY", child); });
    OnPhone(*m_people[ChoseAnother], [](QJsonObject &known) {
        known["frozen"] = QJsonObject{{PracticeLogin::Company, "202401"}};
    });
    Collect(
        m_people[StillLookedInto], GetZXFJKCZFZJZCManager(),
        {{"GZCS", "110000"}, {"CZFLX", "0"}, {"ZLRQQ", "2024-01-01"}, {"ZLRQZ", "2024-12-31"}, {"ZFZLHTBH", "HT-9"}});
    const Ref<IKRV_ZXFJKC_JTCY> family = GetZXFJKCJTCYManager()->NewFamilyRecord();
    family->SetPerson(m_people[Husband], "2024");
    family->SetHasSpouse(true);
    for (const char *column : {"XM", "ZZLX", "ZZHM"})
        family->SetPropValueByName(column, m_people[Wife]->GetPropValueByName(column));
    family->SetPropValueByName("GJDQ", "156");
    ASSERT_EQ(GetZXFJKCJTCYManager()->SaveFamilyRecord(family.Get()), 0);
    const Values loan{{"FWZSLX", "01"},    {"FWZSBH", "H1"}, {"FWZLDZ_XXDZ", "川沙路1号"}, {"GJJ_SCHKRQ", "2020-01-01"},
                      {"GJJ_DKQX", "360"}, {"KCBL", "100"}};
    Collect(m_people[Husband], GetZXFJKCZFDKZCManager(), loan);
    OnPhone(*m_people[Wife], [](QJsonObject &known) { Own(known, "ZFDK", {{"KCBL", "100"}}); });

    Clerk clerk({"继续算税", "继续申报", "立即获取", "确定", "关闭"});
    Close("202401", clerk);
    EXPECT_THAT(clerk.heard, Contains(HasSubstr("税务局仍在处理，可以继续申报")));
    const char *const january[] = {"450.00", "390.00", "450.00", "390.00", "450.00", "405.00", "450.00", "420.00"};
    for (int scene = 0; scene < All; ++scene)
        EXPECT_EQ(TaxOf(m_people[scene]), january[scene]) << "scene " << scene;

    OnPhone(*m_people[ToldLater], [&](QJsonObject &known) { Own(known, "ZNJY", child); });
    OnPhone(*m_people[TookItBack], [](QJsonObject &known) { known.remove("ZNJY"); });
    Close("202402", clerk);
    const char *const february[] = {"450.00", "390.00", "330.00", "510.00", "450.00", "405.00", "450.00", "420.00"};
    for (int scene = 0; scene < All; ++scene)
        EXPECT_EQ(TaxOf(m_people[scene]), february[scene]) << "scene " << scene;
}

// Whom the tax authority doesn't know as he stands here is reported again, and then the month goes through.
TEST_F(PhonesTest, AfterARefusalThePersonIsToBeReported)
{
    m_people.resize(1);
    INsrItem *const person = m_people.front();
    const QString id = PracticeLogin::Company + u'/' + person->ZRRDZDAH();
    m_authority.SetDocument("person", id, PracticeLogin::Company, {});
    Clerk clerk({"继续算税", "继续申报", "立即获取", "确定", "关闭"});
    Enter("202401");
    ASSERT_EQ(Save(Wages(), {Row(Wages(), person->NSRID().toUtf8(), "0101", {{"SRE", "20000"}})}), 0);
    Open("300-06-01-00-00");
    for (const char *step : {"btnTaxCalc", "btnSBBBS", "btnSent"}) {
        Click(Window(), step);
        Settle();
        Settle();
    }
    EXPECT_TRUE(Record().SBFKXX().contains("的人员未报送")) << Record().SBFKXX().toStdString();
    EXPECT_TRUE(Record().SBFKXX().contains("请先在【人员信息采集】中报送" + person->XM()));
    EXPECT_EQ(person->SBZT(), nssToSubmit);
    const Ref<INsrItems> list = GetTaxNsrManager()->NewNsrItems();
    list->AddNsrItem(person);
    ASSERT_EQ(GetTaxNsrManager()->SubmitNsrItems(list.Get(), {}, nullptr), 0)
        << GetTaxNsrManager()->GetErrorInfo()->GetMessage().toStdString();
    Click(Window(), "btnSent");
    Settle();
    Settle();
    EXPECT_EQ(Record().SBFKBZ(), fsAccepted) << Record().SBFKXX().toStdString();
}

} // namespace
