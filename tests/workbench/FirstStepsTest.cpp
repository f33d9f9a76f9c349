#include "fixtures/PracticeAuthority.h"
#include "fixtures/TestSystem.h"
#include "fixtures/Walk.h"
#include "frame/services/BaseFuncs.h"

#include <QTest>

#include <gtest/gtest.h>

namespace {

const QString TaxNumber = QStringLiteral("91310115MA10000015");

// The program itself on the computer of a new user, with the tax authority at the other end of the line.
class FirstStepsTest : public testing::Test {
protected:
    FirstStepsTest()
    {
        authority.Connect(system, 5);
        // A notice comes in December only, and this user has read it: all year the steps are the same.
        QDir(user.path()).mkdir("telquin");
        GetBaseFuncs()->IniWriteString(
            user.filePath("telquin/user.ini"), "Tips",
            QStringLiteral("ZxfjkcAnnualMove_%1_10213101000000000001").arg(QDate::currentDate().year() + 1), "1");
    }

    int Run(const QStringList &steps) const { return Walk(user.path(), steps); }
    QStringList Files(const QString &folder) const { return QDir(user.filePath(folder)).entryList(QDir::Files); }

    TestSystem system;
    PracticeAuthority authority;
    QTemporaryDir user;
};

const QStringList Register{"edtNSRSBH=" + TaxNumber,
                           "edtQRNSRSBH=" + TaxNumber,
                           "btnNext",
                           "?已获取以下办税信息",
                           "btnNext",
                           "edt_XM=张三",
                           "edt_SJ=13800138000",
                           "btnNext",
                           "开始使用",
                           "?安全防护措施",
                           "我已知晓",
                           "确定"};
const QStringList LogIn{"edtAccount=13800138000", "edtPassword=Practice123", "btnStatic"};
const QStringList HomePage{"?上海晨光印刷有限公司"};
const QStringList FirstVisit = QStringList{"?使用引导", "!"} + HomePage; // is shown around
const QStringList Close{"!"};

// Steps through a message: it has to be there, and "确定" ends it.
QStringList Confirm(const QString &text)
{
    return {"?" + text, "确定"};
}

TEST_F(FirstStepsTest, FromTheWizardToTheHomePageAndOut)
{
    EXPECT_EQ(Run(Register + LogIn + FirstVisit + Close), 0);
    EXPECT_EQ(Files("telquin/dataBackup").size(), 1);
    EXPECT_EQ(Run(LogIn + HomePage + Close), 0); // the company is remembered
    EXPECT_EQ(Run(QStringList{"?忘记密码"} + Close), 0); // or leaves at the login window
    authority.GoTo(QDate::currentDate().addDays(2).toString(Qt::ISODate));
    EXPECT_EQ(Run(LogIn + Confirm("相差一天以上，请校准本机时间") + HomePage + Close), 0);
    authority.Connect(system, 60);
    authority.Fail("NL012", {Failure::NoReply, -1});
    EXPECT_EQ(Run(LogIn + HomePage + Close), 0) << "nobody waits long to hear the time";
}

// The request that was refused for it goes out once more.
TEST_F(FirstStepsTest, AnExpiredLoginLeadsBackToTheWork)
{
    ASSERT_EQ(Run(Register + LogIn + FirstVisit + Close), 0);
    Failure expired;
    expired.kind = Failure::Refused;
    expired.errorCode = "19008";
    expired.times = 2; // the home page asks for the company's name before
    authority.Fail("NL001", expired);
    const QString other = "91310115MA10000028";
    EXPECT_EQ(Run(LogIn + HomePage
                  + QStringList{"单位管理", "btnAdd", "edtNSRSBH=" + other, "edtQRNSRSBH=" + other, "btnSave"}
                  + Confirm("您的登录已超时") + LogIn + Confirm("保存成功。") + Close + HomePage + Close),
              0);
}

TEST_F(FirstStepsTest, ByACodeThatIsScanned)
{
    authority.Fail("NL007", {Failure::LostReply});
    const QStringList scan{"扫码登录"};
    EXPECT_EQ(
        Run(Register + scan + Confirm("获取二维码失败") + QStringList{"账号密码登录"} + scan + FirstVisit + Close), 0);
}

TEST_F(FirstStepsTest, ByDeclarationPasswordThatHasToBeChanged)
{
    const QStringList logIn{"申报密码登录", "edtSBMM=Practice123", "btnSBMM"}; // knows the only company
    ASSERT_EQ(Run(Register + logIn + FirstVisit + Close), 0);
    const QString company = "10213101000000000001";
    QJsonObject values = authority.Document("company", company);
    values["initialPassword"] = true;
    authority.SetDocument("company", company, TaxNumber, values);
    EXPECT_EQ(Run(logIn + Confirm("当前申报密码为初始密码")
                  + QStringList{"edtYSBMM=Practice123", "edtXSBMM=Better2024", "edtConfirm=better2024", "btnOK"}
                  + Confirm("两次输入的新申报密码不一致") + QStringList{"edtConfirm=Better2024", "btnOK"}
                  + Confirm("申报密码修改成功") + QStringList{"edtSBMM=Better2024", "btnSBMM"} + HomePage + Close),
              0);
}

// Where several people share the computer: a copy on the desktop, then a tool clears the data.
TEST_F(FirstStepsTest, LeavesASharedComputerWithABackup)
{
    const QString tool = user.filePath("telquin/M9/Data/HallTool.exe");
    QDir().mkpath(QFileInfo(tool).path());
    QFile script(tool);
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    script.write("#!/bin/sh\necho $1 > cleared.tmp && mv cleared.tmp cleared\n");
    script.close();
    script.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    QFile desktop(user.filePath("Desktop")); // a file can't take the copy
    ASSERT_TRUE(desktop.open(QIODevice::WriteOnly));
    const QStringList backUp = Close + QStringList{"?系统中的数据将自动清空", "我要备份"};
    EXPECT_EQ(
        Run(Register + LogIn + FirstVisit + backUp + Confirm("备份出错") + HomePage + Close + QStringList{"我要退出"}),
        0);
    desktop.remove();
    EXPECT_EQ(Run(LogIn + HomePage + backUp + Confirm("备份成功")), 0);

    ASSERT_EQ(Files("Desktop").size(), 1);
    QString files;
    ASSERT_TRUE(
        GetBaseFuncs()->UnZipAndList(user.filePath("Desktop/" + Files("Desktop")[0]), user.filePath("copy"), files));
    const QStringList archives = Files("copy");
    ASSERT_EQ(archives.size(), 3) << qPrintable(files);
    EXPECT_TRUE(archives[1].startsWith("LOMVEXData_M9_"));
    ASSERT_TRUE(GetBaseFuncs()->UnZipAndList(user.filePath("copy/" + archives[1]), user.filePath("copy/data"), files));
    EXPECT_GT(QFileInfo(user.filePath("copy/data/LOMVEXData.db")).size(), 100000);
    QFile cleared(user.filePath("telquin/M9/Data/cleared"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return cleared.exists(); }));
    ASSERT_TRUE(cleared.open(QIODevice::ReadOnly));
    EXPECT_EQ(cleared.readAll(), "Event=OnExit\n");
}

TEST_F(FirstStepsTest, OfflineWithAPasswordThatLocks)
{
    const QStringList password{"edtpwPri=Local#2024", "edtpwAgn=Local#2024", "btnOffineNext"};
    const QStringList offline{"lblOffLine"};
    const QString question = "离线登录只能查看和维护本地数据";
    // A decision that was not finished is asked for again.
    ASSERT_EQ(Run(Register + offline + QStringList{"btnOffineNext"} + Confirm("请设置登录密码") + Close), 0);
    ASSERT_EQ(Run(offline + QStringList{"edtpwPri=Local#2024", "edtpwAgn=Local#2025", "btnOffineNext"}
                  + Confirm("密码不一致") + password + Confirm("登录密码设置成功")
                  + QStringList{"edtConventionPassword=Local#2024", "chkJZMM", "btnConvention"} + Confirm(question)
                  + FirstVisit + Close),
              0);
    // The remembered password stands in the field.
    ASSERT_EQ(Run(offline + QStringList{"btnConvention"} + Confirm(question) + HomePage + Close), 0);

    const auto wrong = [&](int left) {
        return QStringList{"edtConventionPassword=wrong", "btnConvention"}
        + Confirm(left ? QStringLiteral("您还有%1次机会").arg(left) : QStringLiteral("系统登录将锁定"));
    };
    // Neither another page nor a new start brings the tries back or ends the lock.
    ASSERT_EQ(Run(offline + wrong(4) + wrong(3) + QStringList{"lblOnLine"} + offline + wrong(2) + Close), 0);
    ASSERT_EQ(Run(offline + wrong(1) + wrong(0) + QStringList{"?4分5"} + Close), 0);
    ASSERT_EQ(Run(offline + QStringList{"?秒后重新登录", "lblOnLine"} + LogIn + HomePage + Close), 0);
}

// A login, pictures and codes that never come keep nobody from another way in, nor from leaving.
TEST_F(FirstStepsTest, OfflineWhileTheAuthorityKeepsSilent)
{
    authority.Connect(system, 60);
    authority.Fail("NL005", {Failure::NoReply, -1});
    authority.Fail("NL006", {Failure::NoReply, -1});
    authority.Fail("NL007", {Failure::NoReply, -1});
    const QStringList offline{"lblOffLine", "rbAbandon", "btnOffineNext"};
    EXPECT_EQ(Run(Register + LogIn + QStringList{"取消"} + Confirm("已取消等待税务局的答复。")
                  + QStringList{"扫码登录", "账号密码登录"} + offline + Confirm("是否确定不启用登录密码") + FirstVisit
                  + Close),
              0);
}

// A clear text, and the user can go on.
TEST_F(FirstStepsTest, WhatGoesWrongIsSaidAndLeavesNothingHalfDone)
{
    const auto number = [](const QString &text) {
        return QStringList{"edtNSRSBH=" + text, "edtQRNSRSBH=" + text, "btnNext"};
    };
    const QString lost = "没有连接到税务局，请检查网络后重试。";
    const QStringList leave = Close + Confirm("是否确认要退出系统");
    authority.Fail("NL001", {Failure::LostReply});
    authority.Fail("NL002", {Failure::LostReply});
    ASSERT_EQ(Run(number("9131") + Confirm("长度不正确") + number("91310115MA10000099") + Confirm("没有连接到税务局")
                  + number("91310115MA10000099") + Confirm("未查询到该纳税人识别号的登记信息") + number(TaxNumber)
                  + Confirm(lost) + leave),
              0);
    // The wizard begins again until it has been walked to its end.
    ASSERT_EQ(Run(Register.first(5) + QStringList{"?手机"} + leave), 0);

    authority.Fail("NL006", {Failure::LostReply});
    ASSERT_EQ(Run(Register + QStringList{"btnStatic"} + Confirm("请输入登录账号。")
                  + QStringList{"edtAccount=13800138000", "btnStatic"} + Confirm("请输入密码。") + LogIn + Confirm(lost)
                  + QStringList{"btnStatic"} + Confirm("请输入验证码。") + Close),
              0);
    // The failure is remembered: the next start asks for the code too.
    ASSERT_EQ(Run(LogIn + Confirm("请输入验证码。") + Close), 0);
}

} // namespace
