#include "RegisterTest.h"

#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"

namespace {

// The list of a company that has no persons yet.
class DownloadTest : public RegisterTest {
protected:
    using RegisterTest::RegisterTest;

    static int Count() { return Persons().GetDomesticNsrItems()->GetCount(); } // on the first tab

    static ModalDriver::Step Enter(std::initializer_list<const char *> codes)
    {
        return [codes = std::vector<const char *>(codes)](QWidget &check) {
            SavePicture(check, "sms-code", true);
            EXPECT_FALSE(Find<QWidget>(check, "btnSend")->isEnabled());
            for (const char *code : codes) {
                Find<QLineEdit>(check, "edtCode")->setText(code);
                Click(check, "btnSave");
            }
        };
    }
};

class NobodyReportedTest : public DownloadTest {
protected:
    NobodyReportedTest() : DownloadTest(0) { }
};

} // namespace

TEST_F(DownloadTest, FetchesThePersonsOfAnEmptyRegister)
{
    int shown = 0;
    ModalDriver right{Presses("下载"),
                      Enter({"13800", "13800a", "000000", "138000"}), // a wrong code doesn't end the dialog
                      Says("6位数字"),
                      Says("6位数字"),
                      Says("下载失败，【短信验证码错误"),
                      [&](QWidget &message) {
                          shown = Grid().RowCount();
                          Says("下载成功")(message);
                      }};
    Open(right);
    EXPECT_GT(shown, 10);
    EXPECT_EQ(shown, Count());
    SavePicture(Window(), "persons", true);

    ModalDriver nothing{}; // to ask, now that there are persons
    Open(nothing);
    EXPECT_EQ(Grid().RowCount(), Count());
}

TEST_F(NobodyReportedTest, IsToldSo)
{
    ModalDriver user{Presses("下载"), Enter({"138000"}), Says("未下载到符合条件的人员信息")};
    Open(user);
    EXPECT_EQ(Text("lblPageRecCount"), "共0条记录");
}

// Every stop on the way ends with one message and leaves the register as it was.
TEST_F(DownloadTest, SaysWhyNothingCanBeFetched)
{
    const auto stops = [this](const char *why, std::initializer_list<ModalDriver::Step> steps) {
        SCOPED_TRACE(why);
        ModalDriver user(steps);
        Open(user);
        EXPECT_EQ(Count(), 0);
    };
    const auto permit = [this](const char *state) {
        QJsonObject company = m_authority.Document("company", PracticeLogin::Company);
        company["download"] = state;
        m_authority.SetDocument("company", PracticeLogin::Company, company["KJYWRBM"].toString(), company);
    };
    const Failure refused{.kind = Failure::Refused, .errorCode = "99", .errorMessage = "系统维护中"};

    permit("01");
    stops("never opened", {Says("前往办税服务厅开通【Telquin数据下载】功能")});
    permit("03");
    stops("expired", {Says("功能已过期")});
    permit("02");
    stops("declined", {Presses("取消")});
    stops("code not entered", {Presses("下载"), Presses("取消")});
    m_authority.Fail("NC007", refused);
    stops("permission unknown", {Says("系统维护中")});
    m_authority.Fail("NL009", refused);
    stops("no code sent", {Presses("下载"), Says("系统维护中")});

    const QString own = GlobalKjywrInfo()->DJXH();
    GlobalKjywrInfo()->SetDJXH(PracticeLogin::OtherCompany);
    stops("not allowed to act for the company", {Says("请授予办税权限")});
    GlobalKjywrInfo()->SetDJXH(own);
    GetDKDJCompanyManager()->SetLoginKind(lkDeclarePassword);
    stops("not logged in by account", {[](QWidget &offer) {
              EXPECT_TRUE(Find<QTextEdit>(offer, "lblMsg")->toPlainText().contains("切换实名方式登录"));
              Presses("取消")(offer);
          }});
    GlobalKjywrInfo()->SetFBMSBSFQY(true);
    stops("a department, which asks nothing", {});
}
