/*
 * Follows an objection that a person raises in the remark of a declared row, from the message it
 * causes to its end. The fixture declares two rows, and the tests then fetch messages, open what a
 * message points to by its YWKZZD and ID, answer it and save. The answer decides the way: "Y"
 * leads on to a ZYSSFX and an XSXZ message, "N" to an employment objection leads to QYSDSHC and
 * QYSDSXSXZ. Steps build on one another, so their order matters. The last test needs no
 * declaration and checks the rules for one correction line.
 */
#include "fixtures/WithheldMonthTest.h"
#include "frame/services/NoticeManager.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"
#include "interfaces/messages/IDispute.h"
#include "interfaces/messages/INoticeInfo.h"
#include "interfaces/messages/IQysdshcInfo.h"
#include "interfaces/messages/IRiskItems.h"
#include "interfaces/messages/IXsxzItem.h"

#include <QJsonDocument>

namespace {

// The shape that SetzmclList takes: an array of objects with a name and the Base64 text of the
// content. The same Base64 text is looked for again after the download.
const QString Proof = QStringLiteral(R"([{"fileName":"合同.png","fileBytes":"YWJj"}])");
// SaveDispute and SaveXsxzxq put their own words and "原因：" before this text, while OpenRisk
// reports it bare.
const QString NoAnswer = QStringLiteral("网络异常，未收到税务局反馈信息，请稍后重试。");

// Two persons get money; what the second row's remark says reaches the company as a message.
class AppealsTest : public WithheldMonthTest {
protected:
    // Row 0 gets 20000 and row 1 gets 5000, and either remark can raise an objection. The report
    // must be accepted before the tests look for messages. Called again after Go(), it declares
    // another month.
    void DeclareWith(const char *remark, const char *wageRemark = "")
    {
        Enter("0101", 0, {{"SRE", "20000"}, {"BZ", wageRemark}});
        Enter("0401", 1, {{"SRE", "5000"}, {"BZ", remark}});
        Calculate();
        DeclareAndGetAccepted();
    }
    // The unread one of a type, with these words in its title.
    Ref<INoticeInfo> Message(const char *type, int count = 1, const char *title = "")
    {
        // LoadNotices sees only what has been fetched, so each look fetches first. A count of 0 is
        // how the tests state that a message is no longer unread.
        EXPECT_EQ(m_notices->GetNotices({}), 0);
        const Ref<INoticeQuery> query = m_notices->NewNoticeQuery();
        query->SetISREAD("0");
        query->SetXXLX(type);
        query->SetXXBT(title);
        Ref<INoticeInfos> found;
        EXPECT_EQ(m_notices->LoadNotices(query.Get(), found), 0);
        EXPECT_EQ(found->Count(), count) << type;
        // The failed count is already recorded; a blank message lets the caller dereference the
        // result all the same.
        return found->Count() > 0 ? found->Get(0) : m_notices->NewNoticeInfo();
    }
    Ref<IDispute> OpenAppeal(const INoticeInfo &message)
    {
        Ref<IDispute> appeal;
        EXPECT_EQ(m_notices->OpenDispute(message.YWKZZD(), appeal, message.ID()), 0) << Error();
        return appeal;
    }
    // Fills in what SaveDispute needs at once: whether the income exists, for each line, then the
    // explanation, the name and the phone number.
    static void Answer(IDispute &appeal, const char *exists)
    {
        QJsonArray lines = QJsonDocument::fromJson(appeal.ssmxlb().toUtf8()).array();
        // An objection to an employment has no income lines, so one is made from the number of the
        // objection itself to carry the answer.
        if (lines.isEmpty())
            lines << QJsonObject{{"ssmxxh", appeal.zyssxh()}};
        for (qsizetype index = 0; index < lines.size(); ++index) {
            // toObject() gives a copy, so the changed line has to be stored back into the array.
            QJsonObject line = lines[index].toObject();
            line["czbz"] = exists;
            lines[index] = line;
        }
        appeal.Setssmxlb(QString::fromUtf8(QJsonDocument(lines).toJson()));
        // The apostrophe would end an SQL literal, and the last character lies outside the basic
        // plane and takes two QChars. Both must come back unchanged when the answer is loaded
        // again.
        appeal.Setfksm("it's 𬭸");
        appeal.Setfkrxm("王晓梅");
        appeal.Setfkrlxdh("13800138000");
    }
    // Counts the persons that GetObjectionAppealData returns: 1 while the objection is open, 0
    // once it was proved wrong or withdrawn.
    int MustAgree()
    {
        Ref<IDeclareConfirmationItems> persons = m_notices->NewDeclareConfirmationItems();
        EXPECT_EQ(m_notices->GetObjectionAppealData(persons.Get(), nullptr, false), 0) << Error();
        return persons->GetCount();
    }
    // As std::string, so that gtest prints the text itself when a comparison fails.
    std::string Error() { return m_notices->GetErrorInfo()->GetMessage().toStdString(); }

    INoticeManager *m_notices = GetNoticeManager();
};

TEST_F(AppealsTest, AreDeniedAndProved)
{
    DeclareWith("申诉");
    const Ref<INoticeInfo> message = Message("ZYSS");
    Message("ZYSS"); // fetched in the same second again: there once
    Ref<IDispute> appeal = OpenAppeal(*message);
    EXPECT_EQ(appeal->ssrXm(), NameOf(1)) << "not the first person of the report";
    const QJsonArray lines = QJsonDocument::fromJson(appeal->ssmxlb().toUtf8()).array();
    ASSERT_EQ(lines.size(), 1);
    EXPECT_EQ(lines[0]["sre"].toString(), "5000.00");
    EXPECT_EQ(MustAgree(), 1);

    // The answer gets lost: what was typed stays, and can be sent again.
    Answer(*appeal, "Y");
    // The authority has taken the answer although its reply is lost. So the first save fails
    // without a verdict, the second meets a server error, and the third learns that the answer was
    // there already.
    m_authority.Fail("NO004", {Failure::LostReply});
    EXPECT_EQ(m_notices->SaveDispute(appeal), -1);
    EXPECT_EQ(Error(), ("提交申诉争议失败，原因：" + NoAnswer).toStdString());
    EXPECT_EQ(Message("ZYSS")->YXQZ(), appeal->xqfkrq()) << "the deadline stays when the message comes again";
    appeal = OpenAppeal(*message);
    EXPECT_EQ(appeal->DataOrigin(), 0);
    EXPECT_FALSE(appeal->Sffk());
    EXPECT_EQ(appeal->fksm(), "it's 𬭸");
    m_authority.Fail(
        "NO004",
        {.kind = Failure::Refused, .errorCode = "SC_BUSINESS_VALID_ERROR_INVOKE_THIRDPRATY_SERVER_ERROR_1133"});
    EXPECT_EQ(m_notices->SaveDispute(appeal), -1);
    EXPECT_FALSE(appeal->Sffk()) << "trouble at the server is no answer";
    // Still -1, but this refusal proves that the answer arrived. Sffk() becomes true and the
    // message stops being unread, which neither failure before it caused.
    EXPECT_EQ(m_notices->SaveDispute(appeal), -1);
    EXPECT_EQ(Error(), "该笔申诉您已提交反馈，请勿重复操作。");
    EXPECT_TRUE(appeal->Sffk());
    Message("ZYSS", 0);

    const Ref<INoticeInfo> request = Message("ZYSSFX");
    Ref<IDispute> feedback;
    ASSERT_EQ(m_notices->OpenDispute_fx(request->YWKZZD(), feedback, request->ID(), nullptr), 0) << Error();
    EXPECT_EQ(feedback->fkrxm(), "") << "the first answer isn't this one";
    Answer(*feedback, "Y");
    feedback->SetZmcllb("");
    EXPECT_EQ(m_notices->SaveDispute_fx(feedback, nullptr), -1) << "no list of proofs";
    // An empty array is accepted although it names no proof; only the missing list was refused.
    feedback->SetZmcllb("[]");
    ASSERT_EQ(m_notices->SaveDispute_fx(feedback, nullptr), 0) << Error();
    Message("ZYSSFX", 0);

    const Ref<INoticeInfo> inquiry = Message("XSXZ");
    Ref<IXsxzItem> task;
    ASSERT_EQ(m_notices->OpenXsxzxq(inquiry->YWKZZD(), task, inquiry->ID(), nullptr), 0) << Error();
    ASSERT_EQ(task->xsxzmxList()->GetCount(), 1);
    Ref<IXsxzMxItem> detail = task->xsxzmxList()->GetItem(0);
    EXPECT_EQ(detail->ysczmcl(), "");
    detail->SetzmclList(Proof);
    // Here, unlike with the dispute, sending again after a lost reply succeeds, and the authority
    // must not store the proof a second time.
    m_authority.Fail("NO017", {Failure::LostReply});
    EXPECT_EQ(m_notices->SaveXsxzxq(detail, nullptr), -1);
    EXPECT_EQ(Error(), ("提交线上询证反馈失败，原因：" + NoAnswer).toStdString());
    EXPECT_EQ(m_notices->SaveXsxzxq(detail, nullptr), 0) << Error();
    EXPECT_EQ(m_authority.Count("proof", PracticeLogin::Company), 1) << "sent twice, kept once";
    ASSERT_EQ(m_notices->OpenXsxzxq(inquiry->YWKZZD(), task, -1, nullptr), 0);
    EXPECT_EQ(task->rwzt(), "32");
    detail = task->xsxzmxList()->GetItem(0);
    // The content of the proof is looked for only after this call, which puts it into the list of
    // the detail.
    ASSERT_EQ(m_notices->DownLoadZmcl(detail, nullptr), 0) << Error();
    EXPECT_TRUE(detail->zmclList().contains("YWJj"));
    EXPECT_EQ(m_notices->MarkCurrentNoticeRead(), 0);
    Message("XSXZ", 0); // -1 has left the inquiry the current one
    EXPECT_EQ(MustAgree(), 0);
}

// The remark stands in the wage row this time, so person 0 objects, and to the employment instead
// of an amount.
TEST_F(AppealsTest, AreAdmittedAndCorrected)
{
    DeclareWith("", "任职申诉");
    Ref<IDispute> appeal = OpenAppeal(*Message("ZYSS"));
    EXPECT_EQ(appeal->sssxDm(), "30");
    EXPECT_EQ(appeal->ssrXm(), NameOf(0));
    EXPECT_FALSE(appeal->ExistMX());
    Answer(*appeal, "N");
    ASSERT_EQ(m_notices->SaveDispute(appeal), 0) << Error();
    EXPECT_FALSE(appeal->fkrq().isEmpty());
    // Admitting the objection leaves the person among those who must agree, unlike the proved
    // denial in the test before.
    EXPECT_EQ(MustAgree(), 1);

    const Ref<INoticeInfo> message = Message("QYSDSHC");
    Ref<IQysdshcInfo> task;
    ASSERT_EQ(m_notices->QueryQysdshcInfo("QYSDSHC", message->YWKZZD(), message->ID(), task, nullptr), 0) << Error();
    EXPECT_EQ(task->ssnd(), "2024");
    ASSERT_EQ(task->ydxxList()->GetCount(), 1);
    EXPECT_EQ(task->ydxxList()->GetItem(0)->sre(), "20000.00");
    const Ref<IQysdsZgqkItem> correction = m_notices->NewQysdsZgqkItem();
    correction->SetJE(Money::FromDouble(1234.5));
    correction->SetSBRQ("2024-06-03");
    correction->SetSKSSQQ("2024-01");
    // Months are enough for the period. The end is stored as the last day of its month, so
    // "2024-12" comes back as "2024-12-31".
    correction->SetSKSSQZ("2024-12");
    task->cgqkList()->Add(correction.Get());
    ASSERT_EQ(task->CheckQysdsZgqkItem(), 0);
    ASSERT_EQ(m_notices->SaveQysdshcInfo(task.Get(), nullptr), 0) << Error();
    Message("QYSDSHC", 0);
    ASSERT_EQ(m_notices->QueryQysdshcInfo("QYSDSHC", message->YWKZZD(), -1, task, nullptr), 0);
    EXPECT_EQ(task->rwzt(), "32");
    ASSERT_EQ(task->cgqkList()->GetCount(), 1);
    EXPECT_EQ(task->cgqkList()->GetItem(0)->JE().ToText(), "1234.50");
    EXPECT_EQ(task->cgqkList()->GetItem(0)->SKSSQZ(), "2024-12-31");

    const Ref<INoticeInfo> inquiry = Message("QYSDSXSXZ");
    ASSERT_EQ(m_notices->QueryQysdshcInfo("QYSDSXSXZ", inquiry->YWKZZD(), inquiry->ID(), task, nullptr), 0);
    EXPECT_EQ(task->rwzt(), "15");
    const Ref<IZmclItem> proof = m_notices->NewZmclItem();
    proof->SetfileName("a.png");
    proof->SetfileBytes("YWJj");
    task->ysczmcl()->Add(proof.Get());
    ASSERT_EQ(m_notices->SaveQysdshcXsxzInfo(task.Get(), nullptr), 0) << Error();
    ASSERT_EQ(m_notices->QueryQysdshcInfo("QYSDSXSXZ", inquiry->YWKZZD(), -1, task, nullptr), 0);
    ASSERT_EQ(task->ysczmcl()->GetCount(), 1);
    // A proof added here counts as new until it was sent; what comes back from a query doesn't.
    EXPECT_FALSE(task->ysczmcl()->GetItem(0)->IsNew());
}

TEST_F(AppealsTest, EndWhenThePersonWithdrawsThem)
{
    DeclareWith("申诉");
    const Ref<INoticeInfo> message = Message("ZYSS");
    // The accepted report has to be opened for amendment before the row can change. The income
    // stays at 5000 and only the remark differs, so the remark alone ends the objection.
    ASSERT_EQ(Manager()->StartAmend(Record(), nullptr), 0) << Reason();
    Enter("0401", 1, {{"SRE", "5000"}, {"BZ", "撤销申诉"}});
    Calculate();
    DeclareAndGetAccepted();
    EXPECT_EQ(MustAgree(), 0);
    EXPECT_EQ(OpenAppeal(*message)->ssztDm(), "80");
    Message("ZYSS", 0); // settled by itself
}

// Months of wages after somebody had left, as long as they stay declared.
TEST_F(AppealsTest, WarnOfWagesAfterLeaving)
{
    DeclareWith("");
    Message("FXTS", 0, "离职");
    const QString archive = GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(0)->ZRRDZDAH();
    const QString id = PracticeLogin::Company + '/' + archive;
    // The document is read, changed in one field and put back, so that the rest of the person
    // stays as it was.
    QJsonObject person = m_authority.Document("person", id);
    // This lies before January and February 2024, so the wages of both months count as paid after
    // leaving and the warning lists 202401 and 202402.
    person["LZRQ"] = "2023-11-30";
    m_authority.SetDocument("person", id, PracticeLogin::Company, person);
    Go("202402");
    DeclareWith("");
    const Ref<INoticeInfo> message = Message("FXTS", 1, "离职");
    EXPECT_TRUE(message->YWKZZD().contains("10300200"));
    Ref<IRiskItems> rows;
    ASSERT_EQ(m_notices->OpenRisk("10300200", rows, nullptr), 0) << Error();
    EXPECT_EQ(rows->GetSKSSYFList(), "202401,202402");
    EXPECT_EQ(rows->GetItem(0)->GetSBBMC(), "综合所得预扣预缴申报");
    EXPECT_EQ(rows->GetItem(0)->bqsr(), "20000.00");
    // The rows still hold the earlier result. A failed call has to empty them, or old rows would
    // pass for the new answer.
    m_authority.Fail("NO001", {Failure::LostReply});
    EXPECT_EQ(m_notices->OpenRisk("10300200", rows, nullptr), -1);
    EXPECT_EQ(rows->GetCount(), 0);
    EXPECT_EQ(Error(), NoAnswer.toStdString());
}

TEST(CorrectionTest, SaysWhatIsWrong)
{
    const TestSystem system;
    const Ref<IQysdsZgqkItem> line = GetNoticeManager()->NewQysdsZgqkItem();
    // "VERIFY_PROP=SKSSQQ;" limits the check to one property, and empty parameters check the whole
    // line. The result is the text of the first rule broken, or nothing if the line passes.
    const auto check = [&](const char *property) {
        const QString params = *property ? QStringLiteral("VERIFY_PROP=%1;").arg(property) : QString();
        return line->Verify(params) == 0 ? std::string() : line->GetErrorInfo()->GetMessage().toStdString();
    };
    EXPECT_EQ(check(""), "【申报表所属期起】不能为空。");
    line->SetSKSSQQ("2023-12-01");
    EXPECT_EQ(check("SKSSQQ"), "") << "the others aren't asked for";
    line->SetSKSSQZ("2024-01");
    EXPECT_EQ(check("SKSSQQ"), "申报表所属期起止必须为同一年度。");
    // Compared as plain text, "2023-12" would sort before "2023-12-01" and the end would seem to
    // precede the start.
    line->SetSKSSQZ("2023-12");
    EXPECT_EQ(check("SKSSQZ"), "") << "the same month, with a day and without";
    line->SetSKSSQZ("2023-01-01");
    EXPECT_EQ(check("SKSSQZ"), "申报表所属期起不可大于申报表所属期止。");
    line->SetSKSSQZ("2023-12-31");
    EXPECT_EQ(check(""), "【申报/更正申报日期】不能为空。");
    line->SetSBRQ("2024-01-10");
    EXPECT_EQ(check("JE"), "");
    EXPECT_EQ(check(""), "【调减成本/费用金额】为0时，须在【其他情况说明】栏说明具体情形。");
    // 4000 characters are the last length allowed: 4001 are refused, 4000 pass.
    line->SetQTQKSM(QString(4001, 'a'));
    EXPECT_EQ(check(""), "【其他情况说明】长度不能超过4000个字符。");
    line->SetQTQKSM(QString(4000, 'a'));
    EXPECT_EQ(check(""), "");
    line->SetJE(Money::FromDouble(-1));
    const Ref<IQysdshcInfo> task = GetNoticeManager()->NewQysdshcInfo();
    task->cgqkList()->Add(GetNoticeManager()->NewQysdsZgqkItem().Get());
    // AssignFrom copies the values, so the change to the first item leaves the original line at
    // -1. Only the second item breaks a rule, and the message counts from 1: index 1 is "第2行".
    task->cgqkList()->GetItem(0)->AssignFrom(line.Get());
    task->cgqkList()->GetItem(0)->SetJE(Money::FromDouble(1));
    task->cgqkList()->Add(line.Get());
    EXPECT_EQ(task->CheckQysdsZgqkItem(), -1);
    EXPECT_EQ(task->GetErrorInfo()->GetMessage(), "第2行：【调减成本/费用金额】不能小于0。");
}

} // namespace
