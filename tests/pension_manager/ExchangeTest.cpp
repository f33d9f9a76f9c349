#include "PensionsTest.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"

#include <QJsonArray>

namespace {

// The persons of a practice company. Two of them, 0 and 8, have collected vouchers themselves.
class PensionExchangeTest : public PensionsTest {
protected:
    PensionExchangeTest() : m_authority(14)
    {
        m_authority.Connect(m_system);
        m_login.emplace(lkAccount);
        ITaxNsrManager *const manager = GetTaxNsrManager();
        EXPECT_EQ(manager->DownloadNsrItems("138000", nullptr), 0)
            << manager->GetErrorInfo()->GetMessage().toStdString();
        GoTo(QDate::currentDate().toString("yyyyMM"));
    }

    static INsrItem *Employee(int index) { return GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(index); }
    static QString Month(int month)
    {
        return QStringLiteral("%1%2").arg(QDate::currentDate().year()).arg(month, 2, 10, QLatin1Char('0'));
    }
    static Ref<IKRV_GryljItems> Collect(const QStringList &codes, int person = 1)
    {
        const Ref<IKRV_GryljItems> items = Manager().NewItems();
        for (int index = 0; index < codes.size(); ++index)
            items->AddItem(Record(Employee(person)->NSRID(), Month(index + 1), codes[index]).Get());
        EXPECT_EQ(Manager().SaveObjects(items.Get(), "SAVETYPE=INSERT;", nullptr, nullptr), 0);
        return items;
    }
    // Codes with their states, as they are stored.
    static QString States()
    {
        QStringList texts;
        const Ref<IKRV_GryljItems> items = Load();
        for (int index = items->GetCount() - 1; index >= 0; --index) {
            const IKRV_GryljItem &item = *items->GetItem(index);
            texts << QStringLiteral("%1:%2/%3").arg(item.PZBM()).arg(item.BSZT()).arg(item.YZZT());
        }
        texts.sort();
        return texts.join(QChar(0x20));
    }
    // A voucher as the authority has it.
    void Keep(int person, const char *month, const char *code, const char *collector, int state,
              const char *changed = "2026-01-02 00:00:00")
    {
        const QString archive = Employee(person)->ZRRDZDAH();
        m_authority.SetDocument("pension", code, PracticeLogin::Company + "/" + archive,
                                {{"cjlsh", code},
                                 {"cjxh", code},
                                 {"zrrdah", archive},
                                 {"jcsj", QString::number(QDate::currentDate().year()) + month},
                                 {"jcje", "1000.00"},
                                 {"pzlbDm", "01"},
                                 {"cjrlxDm", collector},
                                 {"hyztDm", state},
                                 {"sypzbh", code},
                                 {"xgrq", changed}});
    }
    void TellOfChange(int person)
    {
        const QString archive = Employee(person)->ZRRDZDAH();
        m_authority.SetDocument(
            "pensionchange", PracticeLogin::Company + "/" + archive, PracticeLogin::Company,
            {{"zrrdah", archive}, {"xgrq", QDateTime::currentDateTime().toString("yyyy-MM-dd hh:mm:ss")}});
    }
    static ResultCode Download(int person)
    {
        const Ref<INsrItems> persons = GetTaxNsrManager()->NewNsrItems();
        persons->AddNsrItem(Employee(person));
        return Manager().Download(persons.Get(), {}, nullptr);
    }

    PracticeAuthority m_authority;
    std::optional<PracticeLogin> m_login;
};

} // namespace

// The end of a code says how its verification goes.
TEST_F(PensionExchangeTest, FollowsRecordsFromSendingToDeletion)
{
    const Ref<IKRV_GryljItems> items = Collect({"A1", "A8", "A9"});
    const Ref<IKRV_GryljItems> taken = Collect({"A1"}, 2);
    (void)items->AddItems(taken.Get());
    ASSERT_EQ(Manager().Declare(items.Get(), nullptr), 0) << Message().toStdString();
    const QString report = Report();
    EXPECT_TRUE(report.contains("报送成功3条，请稍后点击【状态更新】")) << report.toStdString();
    EXPECT_TRUE(report.contains("报送失败1条，清单如下：\r\n" + Employee(2)->XM() + "【居民身份证："))
        << report.toStdString();
    EXPECT_TRUE(report.contains("】,失败原因【凭证编码已被采集。】")) << report.toStdString();
    EXPECT_EQ(States(), "A1:1/0 A1:2/0 A8:1/0 A9:1/0");

    items->Delete(3);
    ASSERT_EQ(Manager().Update(items.Get(), nullptr), 0) << Message().toStdString();
    EXPECT_TRUE(Report().startsWith("验证成功1条记录，验证失败1条记录，待验证1条记录。"));
    EXPECT_EQ(States(), "A1:1/1 A1:2/0 A8:1/0 A9:1/2");
    EXPECT_EQ(Manager().GetKCJE(Employee(1), nullptr), Money(1500));

    const Ref<IKRV_GryljItems> all = Load();
    ASSERT_EQ(Manager().Cancel(all.Get(), nullptr), 0) << Message().toStdString();
    const QString deleted = Report();
    EXPECT_TRUE(deleted.startsWith("共处理4条信息，其中删除成功2条，删除失败2条。失败清单如下："))
        << deleted.toStdString();
    EXPECT_TRUE(deleted.contains("【凭证编码A1】验证成功，不可删除\r\n")) << deleted.toStdString();
    EXPECT_TRUE(deleted.contains("【凭证编码A8】报送成功待验证，不可删除\r\n")) << deleted.toStdString();
    EXPECT_EQ(States(), "A1:1/1 A8:1/0");
    EXPECT_EQ(Manager().Cancel(Load().Get(), nullptr), -1);
    Report();
}

TEST_F(PensionExchangeTest, DeletesWhatTheAuthorityNoLongerHas)
{
    const Ref<IKRV_GryljItems> items = Collect({"A1"});
    ASSERT_EQ(Manager().Declare(items.Get(), nullptr), 0);
    Report();
    m_authority.Fail("NG001", {.kind = Failure::OtherReply, .text = R"({"type":"SUCCESS"})"});
    EXPECT_EQ(Manager().Update(items.Get(), nullptr), -1);
    EXPECT_EQ(States(), "A1:1/0") << "no data is not an empty list";
    m_authority.SetDocument("pension", items->GetItem(0)->CJLSH(), {}, {});
    ASSERT_EQ(Manager().Update(items.Get(), nullptr), 0) << Message().toStdString();
    EXPECT_TRUE(Report().contains("以下记录已经失效，系统将为您删除。"));
    EXPECT_EQ(States(), "");
}

// Otherwise the next try would be a second record beside the one that the authority has.
TEST_F(PensionExchangeTest, ARefusedCorrectionStaysTheSameRecord)
{
    const Ref<IKRV_GryljItems> first = Collect({"A1"}), corrected = Collect({"A2"}, 2);
    ASSERT_EQ(Manager().Declare(first.Get(), nullptr), 0);
    Report();
    ASSERT_EQ(Manager().Declare(corrected.Get(), nullptr), 0);
    Report();
    IKRV_GryljItem &item = *corrected->GetItem(0);
    const QString number = item.CJLSH();
    item.SetPZBM(QStringLiteral("A1"));
    ASSERT_EQ(Manager().Declare(corrected.Get(), nullptr), 0);
    EXPECT_TRUE(Report().contains("凭证编码已被采集。"));
    EXPECT_NE(number, QString());
    EXPECT_EQ(item.CJLSH(), number);
}

// What the authority accepted before a later request failed is known here, and nothing is there twice afterwards.
TEST_F(PensionExchangeTest, KeepsTheAnswersBeforeAFailure)
{
    const Ref<IKRV_GryljItems> items = Manager().NewItems();
    for (int index = 0; index < 60; ++index)
        items->AddItem(
            Record(Employee(index / 12 + 1)->NSRID(), Month(index % 12 + 1), QStringLiteral("C%1x").arg(index)).Get());
    ASSERT_EQ(Manager().SaveObjects(items.Get(), "SAVETYPE=INSERT;", nullptr, nullptr), 0);
    const int before = m_authority.Count("voucher");
    const auto sent = [] {
        return Load([](IKRV_GryljQueryCondition &condition) { condition.SetBSZT(gssSubmitted); })->GetCount();
    };
    m_authority.Fail("NG004", {.kind = Failure::LostReply, .after = 1});
    EXPECT_EQ(Manager().Declare(items.Get(), nullptr), -1);
    EXPECT_EQ(Manager().GetErrorInfo()->GetCode(), ecMessage);
    EXPECT_TRUE(Message().endsWith("此前的50条已处理完毕，结果已保存。")) << Message().toStdString();
    EXPECT_EQ(sent(), 50);
    EXPECT_EQ(m_authority.Count("voucher"), before + 60);
    const auto open = [] { return Load([](IKRV_GryljQueryCondition &condition) { condition.SetBSZT(gssOpen); }); };
    (void)Manager().Cancel(open().Get(), nullptr);
    Report();
    EXPECT_EQ(open()->GetCount(), 10) << "deleted here only they would stay there";
    ASSERT_EQ(Manager().Declare(items.Get(), nullptr), 0) << Message().toStdString();
    Report();
    EXPECT_EQ(sent(), 60);
    EXPECT_EQ(m_authority.Count("voucher"), before + 60);
}

TEST_F(PensionExchangeTest, NamesWhatTheAnswerLeavesOut)
{
    const Ref<IKRV_GryljItems> items = Collect({"A1"});
    const struct {
        const char *code;
        std::function<int()> ask;
        const char *text;
    } cases[] = {
        {"NG004", [&] { return Manager().Declare(items.Get(), nullptr); }, "以下1条记录未收到税务局反馈"},
        {"NG001", [&] { return Manager().Update(items.Get(), nullptr); }, "以下1条记录未收到税务局反馈"},
        {"NG005", [&] { return Manager().Cancel(items.Get(), nullptr); }, "【凭证编码A1】未收到税务局反馈"},
        {"NG003", [&] { return Download(1) + 1; }, "失败原因：【未收到税务局反馈"},
    };
    for (const auto &[code, ask, text] : cases) {
        m_authority.Fail(code, {.kind = Failure::OtherReply, .text = R"({"type":"SUCCESS","data":[]})"});
        EXPECT_EQ(ask(), 0) << code;
        EXPECT_TRUE(Report().contains(text)) << code;
        EXPECT_TRUE(States().startsWith("A1:")) << code;
        ASSERT_EQ(Manager().Declare(items.Get(), nullptr), 0);
        Report();
        items->GetItem(0)->SetYZZT(gvsFailed); // may be deleted
    }
}

TEST_F(PensionExchangeTest, NamesWhatCouldNotBeStored)
{
    const Ref<IKRV_GryljItems> items = Collect({"A1", "A2"});
    Run("CREATE TRIGGER REFUSES BEFORE INSERT ON KRV_GRYLJB WHEN NEW.PZBM='A2' BEGIN SELECT RAISE(ABORT,'no'); END");
    ASSERT_EQ(Manager().Declare(items.Get(), nullptr), 0) << Message().toStdString();
    EXPECT_TRUE(Report().contains("以下1条记录保存失败"));
    EXPECT_EQ(States(), "A1:1/0 A2:0/0");
}

// Vouchers of one person, "month code collector state", and what is kept of them.
TEST_F(PensionExchangeTest, ChoosesAmongVouchersOfOneMonth)
{
    struct Voucher {
        const char *month, *code, *collector;
        int state;
        const char *changed = "2026-01-02 00:00:00";
    };
    const struct {
        std::vector<Voucher> vouchers;
        const char *kept;
    } cases[] = {
        {{{"01", "a", "01", 1}, {"01", "b", "02", 1}}, "a:1/1"},
        {{{"01", "c", "02", 1}, {"01", "d", "01", 1}}, "d:1/1"},
        {{{"01", "e", "02", 1}, {"01", "f", "02", 1}}, "e:1/1"},
        {{{"01", "g", "01", 1}, {"01", "h", "01", 1, "2026-02-02"}}, "g:1/1"},
        {{{"01", "i", "01", 0}, {"01", "j", "01", 1}}, "j:1/1"},
        {{{"01", "k", "01", 2}, {"02", "l", "01", 1}}, "l:1/1"},
        {{{"01", "m", "01", 1, "no date"}}, ""},
        {{}, ""},
    };
    int person = 0;
    for (const auto &[vouchers, kept] : cases) {
        if (++person == 8)
            ++person;
        for (const Voucher &voucher : vouchers)
            Keep(person, voucher.month, voucher.code, voucher.collector, voucher.state, voucher.changed);
        Save(Record(Employee(person)->NSRID(), Month(3), "old"));
        EXPECT_EQ(Download(person), 0) << Message().toStdString();
        EXPECT_EQ(Message(), "下载成功。");
        EXPECT_EQ(States(), kept);
        Run("DELETE FROM KRV_GRYLJB");
    }
    // Whoever has none may come without a list.
    Save(Record(Employee(1)->NSRID(), Month(3), "old"));
    m_authority.Fail("NG003",
                     {.kind = Failure::OtherReply,
                      .text = QStringLiteral(R"({"type":"SUCCESS","data":[{"zrrdah":"%1","mxList":null}]})")
                                  .arg(Employee(1)->ZRRDZDAH())});
    EXPECT_EQ(Download(1), 0) << Message().toStdString();
    EXPECT_EQ(States(), "");
}

// What was told under an archive number that the person no longer has is still his.
TEST_F(PensionExchangeTest, FollowsPersonsToTheirNewNumber)
{
    const Ref<IKRV_GryljItems> items = Collect({"A1"});
    ASSERT_EQ(Manager().Declare(items.Get(), nullptr), 0) << Message().toStdString();
    Report();
    Keep(1, "02", "b", "01", 1);
    INsrItem *const person = Employee(1);
    person->SetBDDAH(person->ZRRDZDAH());
    person->SetZRRDZDAH("310000999999999999");
    ASSERT_EQ(Manager().Update(Load().Get(), nullptr), 0) << Message().toStdString();
    EXPECT_TRUE(Report().startsWith("验证成功1条记录"));
    EXPECT_EQ(States(), "A1:1/1");
    ASSERT_EQ(Download(1), 0) << Message().toStdString();
    EXPECT_EQ(States(), "A1:1/1 b:1/1");
}

TEST_F(PensionExchangeTest, DownloadsWhatHasChanged)
{
    const int months = QDate::currentDate().month();
    ASSERT_EQ(Manager().VerifyBeforeDownload({}, nullptr), 0) << Message().toStdString();
    ASSERT_EQ(Manager().Download(nullptr, {}, nullptr), 0) << Message().toStdString();
    EXPECT_EQ(Report().trimmed(), "更新成功，共更新【2】位人员的信息，其中【0】位处理失败。");
    EXPECT_EQ(Load()->GetCount(), 2 * months);
    EXPECT_EQ(Load()->GetItem(0)->XZSJ().date(), QDate::currentDate());

    m_authority.Fail("NG003", {.kind = Failure::Refused, .errorCode = "1", .errorMessage = "今日不受理。"});
    EXPECT_EQ(Manager().Download(nullptr, {}, nullptr), -1);
    EXPECT_EQ(Message(), "今日不受理。") << "nothing was brought up to date";
    m_authority.Fail("NG003", {.kind = Failure::OtherReply, .text = R"({"type":"SUCCESS"})"});
    EXPECT_EQ(Manager().Download(nullptr, {}, nullptr), -1) << "no data is not an empty list";
    EXPECT_EQ(Load()->GetCount(), 2 * months);

    // Somebody who isn't in the register any more is left out.
    Run("DELETE FROM KRV_NSRJCXXZB WHERE NSRID=?", {Employee(8)->NSRID()});
    GetTaxNsrManager()->ReSet();
    ASSERT_EQ(Manager().Download(nullptr, {}, nullptr), 0) << Message().toStdString();
    EXPECT_TRUE(Report().contains("共更新【1】位人员"));

    Run("CREATE TRIGGER REFUSES BEFORE INSERT ON KRV_GRYLJB BEGIN SELECT RAISE(ABORT,'no'); END");
    EXPECT_EQ(Download(0), -1);
    EXPECT_TRUE(Report().contains("，失败原因：【保存失败】"));
    EXPECT_EQ(Load()->GetCount(), months) << "the old records stay";

    Run("UPDATE KRV_GRYLJB SET YZZT=0");
    EXPECT_EQ(Manager().VerifyBeforeDownload({}, nullptr), -1);
    EXPECT_EQ(Message(), "存在【待验证】的信息，请点击状态更新，获取验证状态后再进行下载更新。");
    Run("UPDATE KRV_GRYLJB SET BSZT=2");
    EXPECT_EQ(Manager().VerifyBeforeDownload({}, nullptr), -1);
    EXPECT_EQ(Message(), "存在【待报送】、【待反馈】或【报送失败】的信息，请先删除或报送成功后再进行下载更新。");
}

// Before the tax is calculated nobody is asked: what waits to be sent stays, and doesn't keep the others' away.
TEST_F(PensionExchangeTest, TakesNewsBesideWhatIsOpen)
{
    const int months = QDate::currentDate().month();
    Collect({"A1"}, 0);
    ASSERT_EQ(Manager().TakeNews(nullptr), 0) << Message().toStdString();
    EXPECT_EQ(Load()->GetCount(), months + 1);
    EXPECT_TRUE(States().contains("A1:0/0"));
    Run("DELETE FROM KRV_GRYLJB WHERE PZBM='A1'");
    ASSERT_EQ(Manager().TakeNews(nullptr), 0) << Message().toStdString();
    EXPECT_EQ(Load()->GetCount(), 2 * months);
    // What was sent counts as soon as it is verified, and his own voucher comes with it.
    ASSERT_EQ(Manager().Declare(Collect({"A1"}).Get(), nullptr), 0) << Message().toStdString();
    Report();
    Keep(1, "02", "b", "01", gvsVerified);
    ASSERT_EQ(Manager().TakeNews(nullptr), 0) << Message().toStdString();
    EXPECT_TRUE(States().contains("A1:1/1") && States().contains("b:1/1")) << States().toStdString();
    // What the authority doesn't have any more is still to be seen.
    const Ref<IKRV_GryljItems> lost = Collect({"A2"}, 2);
    ASSERT_EQ(Manager().Declare(lost.Get(), nullptr), 0) << Message().toStdString();
    Report();
    m_authority.SetDocument("pension", lost->GetItem(0)->CJLSH(), {}, {});
    ASSERT_EQ(Manager().TakeNews(nullptr), 0) << Message().toStdString();
    EXPECT_TRUE(States().contains("A2:1/2")) << States().toStdString();
}

// One voucher that failed doesn't keep the person's others away; it stays until its month has another one.
TEST_F(PensionExchangeTest, TakesNewsBesideWhatFailed)
{
    const Ref<IKRV_GryljItems> items = Collect({"A9"});
    ASSERT_EQ(Manager().Declare(items.Get(), nullptr), 0) << Message().toStdString();
    Report();
    ASSERT_EQ(Manager().Update(items.Get(), nullptr), 0) << Message().toStdString();
    Report();
    ASSERT_EQ(States(), "A9:1/2");
    const std::tuple<const char *, const char *, const char *> news[] = {{"02", "b", "A9:1/2 b:1/1"},
                                                                         {"01", "a", "a:1/1 b:1/1"}};
    for (const auto &[month, code, states] : news) {
        Keep(1, month, code, "01", gvsVerified);
        TellOfChange(1);
        ASSERT_EQ(Manager().TakeNews(nullptr), 0) << Message().toStdString();
        Run("DELETE FROM KRV_GRYLJB WHERE NSRID<>?", {Employee(1)->NSRID()}); // the news of others
        EXPECT_EQ(States(), states);
    }
}

// Their vouchers are older than the last download, so that no change names them.
TEST_F(PensionExchangeTest, AsksAboutWhoIsNew)
{
    ASSERT_EQ(Manager().TakeNews(nullptr), 0) << Message().toStdString();
    for (const bool isDownload : {false, true}) {
        const QString hired = isDownload ? "N1" : "N2";
        AddPerson(hired);
        Keep(GetTaxNsrManager()->GetAllNsrItems()->IndexOfNSRID(hired), "01", hired.toLatin1(), "01", gvsVerified);
        ASSERT_EQ(isDownload ? Manager().Download(nullptr, {}, nullptr) : Manager().TakeNews(nullptr), 0)
            << Message().toStdString();
        if (isDownload)
            Report();
        EXPECT_TRUE(States().contains(hired));
    }
}
