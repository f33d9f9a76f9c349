/*
 * Checks the settings of the program, the user and the company from the typed getters down to the
 * enciphered file or the database row behind them. Most tests store raw text through the
 * application object and then ask the settings object, which shows how that text is interpreted.
 * Others go the opposite way and write through a setter, then read the raw entry. The tests about
 * the file itself compare its bytes before and after a write that has to fail.
 */
#include "fixtures/TestSystem.h"
#include "frame/Error.h"
#include "frame/IniText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/globals/IUserDBConfig.h"

#include <QDir>

#include <gtest/gtest.h>

#include <csignal>
#include <sys/resource.h>

namespace {

// A file that can't be opened gives the same empty result as an empty file, so a comparison of two
// results doesn't prove that the file exists.
QByteArray Bytes(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

class SettingsTest : public testing::Test {
protected:
    QString File() const { return m_application->Path() + "SysConfig.dat"; }
    void Store(const char *key, const QString &value) { m_application->WriteSysConfig("SysConfig", key, value); }

    // Must stay the first member: the two pointers below are fetched while the fixture is
    // initialised, in the order of declaration, and need a running system. For the same reason it
    // is destroyed last.
    TestSystem m_system;
    ISubAppInfo *m_application = GlobalDKDJSubAppInfo();
    ISysConfig *m_settings = GlobalSysConfig();
};

TEST_F(SettingsTest, EverySettingHasAValueInANewInstallation)
{
    EXPECT_GT(m_settings->GetPropCount(), 170);
    // Goes through the settings by index, so one without a usable value in a fresh installation is
    // reported by its name.
    for (int index = 0; index < m_settings->GetPropCount(); ++index)
        EXPECT_NO_THROW(m_settings->GetPropValue(index)) << m_settings->GetPropName(index).toStdString();
    EXPECT_EQ(m_settings->PageSize(), 1000);
    EXPECT_EQ(m_settings->AutoGetFeedbackWaittingTime(), 30);
    EXPECT_EQ(m_settings->ZFGJJSXCS(), Money::FromCount(1200));
    EXPECT_TRUE(m_settings->SDXMEnable());
    EXPECT_FALSE(m_settings->HideSBExport());
    EXPECT_EQ(m_settings->XWTSMsg(), "具体流程请咨询主管税务机关。");
    EXPECT_EQ(m_settings->ChannelID_DL(), m_settings->ChannelID());
    EXPECT_EQ(m_settings->DBConnectType(), 1); // ships with the program
}

TEST_F(SettingsTest, WhatIsWrittenTakesEffect)
{
    m_settings->SetMaxPrompt(500);
    EXPECT_EQ(m_settings->BlockSize(), 500); // the same key
    m_settings->SetPayType(3);
    EXPECT_EQ(m_application->ReadSysConfig("PayTaxes", "PayType", {}), "3");
    m_settings->SetPropValueByName("ShowCZTFYJSE", "0");
    EXPECT_FALSE(m_settings->ShowCZTFYJSE());

    // These three stand in the platform's own file and have precedence there.
    Store("MainListShowCount", "5");
    EXPECT_EQ(m_settings->MainListShowCount(), 5);
    m_settings->SetMainListShowCount(12);
    m_settings->SetFkIntervalDtmm(60);
    m_settings->SetFkIntervalWszm(15);
    EXPECT_EQ(m_settings->MainListShowCount(), 12);
    EXPECT_EQ(m_settings->FkIntervalDtmm(), 60);
    EXPECT_EQ(m_settings->FkIntervalWszm(), 15);

    // This first question fixes the answer for the run. Without it the 1 stored next could be the
    // value that is read.
    EXPECT_EQ(m_settings->ZCMS(), 0);
    Store("ZCMS", "1");
    EXPECT_EQ(m_settings->ZCMS(), 0); // decided once a run

    Store("PageSize", "viele");
    // Text that is no number is not handled alike everywhere: PageSize throws, while
    // AutoFeedbackTime below falls back to 30.
    EXPECT_THROW(m_settings->PageSize(), ConvertError);
    Store("AutoFeedbackTime", "x");
    EXPECT_EQ(m_settings->AutoFeedbackTime(), 30);
    Store("CheckKjywrRevenueFile", "true"); // other programs write it too, in either way
    EXPECT_TRUE(m_settings->CheckKjywrRevenueFile());
    Store("RevenueFilePath", "");
    // An entry that is present but empty wins over the default. Section and key are found in any
    // case of letters, here all small.
    EXPECT_EQ(m_application->ReadSysConfig("sysconfig", "revenuefilepath", "default"), "");

    // Clear must not lose what was written: BlockSize still gives the 500 that was set through
    // MaxPrompt.
    m_settings->Clear();
    EXPECT_EQ(m_settings->BlockSize(), 500);
}

TEST_F(SettingsTest, FileIsEncipheredAndLeavesNoPlainText)
{
    Store("TSZF_NSRXM", "张三");
    EXPECT_FALSE(Bytes(File()).contains("TSZF_NSRXM"));
    const QString plain = m_system.User() + "/plain.ini";
    // Searching the raw bytes only shows that the name isn't readable there. Deciphering a copy
    // proves that the value was really stored and can be read back.
    ASSERT_TRUE(GetBaseFuncs()->CommonDecryptFile(File(), plain, GetGlobalVars()->GetFileCryptKey(), false));
    EXPECT_EQ(IniText(Bytes(plain)).Value("SysConfig", "TSZF_NSRXM"), "张三");
    EXPECT_TRUE(QDir(m_application->TempPath()).isEmpty());
}

TEST_F(SettingsTest, AFullDiskLosesNothing)
{
    Store("TSZF_NSRXM", "张三");
    const QByteArray before = Bytes(File());

    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    // A write beyond the size limit raises SIGXFSZ, which would end the test process by default.
    // Ignored, it lets the write fail with an error, as on a full disk.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit is lowered, to exactly the present size of the file; the hard limit
    // stays, so that the old value can be restored. The 200 further characters no longer fit.
    const rlimit full = {static_cast<rlim_t>(before.size()), limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool written = m_application->WriteSysConfig("SysConfig", "IdentifyURL", QString(200, 'x'));
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, handler);

    EXPECT_FALSE(written);
    EXPECT_EQ(Bytes(File()), before);
    EXPECT_TRUE(QDir(m_application->TempPath()).isEmpty());
}

TEST_F(SettingsTest, AMonthMayMoveWithTheCalendar)
{
    const QDate today = QDate::currentDate();
    const QString now = today.toString("yyyyMM");
    // The form is month, bar, offset in months from today. With an offset the month in front is
    // the earliest result, so 209901|-3 stays 209901, and 202001|5 goes no further than the
    // current month. An empty offset counts as zero. 000000 sets no lower bound, but alone it
    // gives no month.
    const std::pair<const char *, QString> cases[] = {
        {"", ""},
        {"2020", ""},
        {"000000", ""},
        {"202001", "202001"},
        {"000000|-3", today.addMonths(-3).toString("yyyyMM")},
        {"202001|5", now},
        {"209901|-3", "209901"},
        {"202001|", now},
    };
    for (const auto &[stored, expected] : cases) {
        Store("XTZXKYYF", stored);
        EXPECT_EQ(m_settings->XTZXKYNY(), expected) << stored;
    }
}

TEST_F(SettingsTest, AHintHasItsTime)
{
    const QString now = QDate::currentDate().toString("yyyyMM");
    const QString next = QDate::currentDate().addMonths(1).toString("yyyyMM");
    // The form is first month, end month, text, and 000000 leaves that side open. The end month
    // itself is already too late, so a hint that ends now is gone while one that ends next month
    // still shows. A thirteenth month or a missing text gives no hint. Quotes and the blanks at
    // the edges are dropped, those inside stay.
    const std::pair<QString, const char *> cases[] = {
        {"000000|000000|请及时缴款", "请及时缴款"},
        {"000000|000000|\" 请及时 缴款 \"", "请及时 缴款"},
        {now + "|" + next + "|到月底", "到月底"},
        {"000000|" + now + "|已过期", ""},
        {next + "|000000|未开始", ""},
        {"202013|000000|坏月份", ""},
        {"000000|000000", ""},
    };
    for (const auto &[stored, expected] : cases) {
        Store("HintAfterWLSBSuccess", stored);
        EXPECT_EQ(m_settings->HintAfterWLSBSuccess(), expected) << stored.toStdString();
    }
}

TEST_F(SettingsTest, FirstHintComesOnceForEachCompany)
{
    Store("JZSBHint", "第一行|第二行");
    IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
    company->SetKJYWRBM("913101");
    EXPECT_EQ(m_settings->JZSBFirstHint(), "第一行\r\n第二行");
    EXPECT_EQ(m_settings->JZSBFirstHint(), "");
    // This code is the beginning of the one before. It still gets its hint, so the companies
    // already served must be compared by whole codes and not by a search in joined text.
    company->SetKJYWRBM("91310");
    EXPECT_EQ(m_settings->JZSBFirstHint(), "第一行\r\n第二行");
    company->SetKJYWRBM("9132");
    // This company hasn't had the hint yet either, so the empty answer comes from the mode set
    // here.
    company->SetSBMS(1);
    EXPECT_EQ(m_settings->JZSBFirstHint(), "");
}

TEST_F(SettingsTest, UserSettingsStandInTheUsersFile)
{
    IUserConfig *user = GlobalUserConfig();
    // Without a stored time the answer lies in the year 9999, so callers can't take an early date
    // as the sign for never.
    EXPECT_EQ(user->LastSBFKTime().date().year(), 9999);
    const QDateTime time(QDate(2024, 2, 29), QTime(8, 5, 9));
    user->SetLastSBFKTime(time);
    EXPECT_EQ(user->LastSBFKTime(), time);
    user->WriteImportRuleExcel("工资", "A=B");
    // The Excel variant of the writer puts EXCEL behind the name, so the general reader needs the
    // longer name.
    EXPECT_EQ(user->ReadImportRule("工资EXCEL"), "A=B");
    user->WritePanelHidden("更多", true);
    EXPECT_TRUE(user->ReadPanelHidden("更多"));
    user->EraseSection("MorePanelHide");
    EXPECT_FALSE(user->SectionExists("MorePanelHide"));
    user->SetNavBtnPosition("left");
    // This one goes to the system's ini file although it is set through the user's settings; the
    // user's own file gives only the default.
    EXPECT_EQ(m_application->ReadSysIni("SysConfig", "NavBtnPosition", {}), "left");
    EXPECT_EQ(m_application->ReadUserIni("SysConfig", "NavBtnPosition", "none"), "none");
}

TEST_F(SettingsTest, CompanySettingsReplaceTheirOwnRowOnly)
{
    IUserDBConfig *config = GlobalUserDBConfig();
    config->SetConfigParam(5, "标记", "1", "0", "");
    // Company, name and the fourth argument together select the row. This call replaces the first
    // value, the next one with 1 adds a second row, hence the two records counted below. The
    // apostrophe shows that a value can't break the statement.
    config->SetConfigParam(5, "标记", "it's 2", "0", "");
    config->SetConfigParam(5, "标记", "3", "1", "");
    EXPECT_EQ(config->GetConfigParam(5, "标记", "-", "0"), "it's 2");
    EXPECT_EQ(config->GetConfigParam(5, "标记", "-", "1"), "3");
    EXPECT_EQ(config->GetConfigParam(6, "标记", "-", "0"), "-");
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    ASSERT_TRUE(query->Open("SELECT * FROM USERPZB WHERE KJYWRID=5"));
    EXPECT_EQ(query->RecordCount(), 2);
    ASSERT_TRUE(GlobalDKDJMechanism()->NewCommand()->Execute("UPDATE USERPZB SET YXBZ=0"));
    // Rows whose YXBZ is 0 are treated as if they weren't there, so the default comes back.
    EXPECT_EQ(config->GetConfigParam(5, "标记", "-", "0"), "-");

    IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
    company->SetKJYWRID(1);
    EXPECT_FALSE(config->SFJZSBMM());
    config->SetSFJZSBMM(true);
    config->SetSFSZSBMM(true);
    config->SetSBMMPWD("Geheim1");
    EXPECT_TRUE(config->SFJZSBMM());
    EXPECT_TRUE(config->SFSZSBMM());
    EXPECT_EQ(config->SBMMPWD(), "Geheim1");
    company->SetKJYWRID(2);
    EXPECT_EQ(config->SBMMPWD(), "");
}

TEST(SettingsFileTest, AnUnreadableFileIsLeftAlone)
{
    TestSystem system;
    ISubAppInfo *application = GetGlobalVars()->GetSubAppInfo95(); // reads its file at the first question
    const QString path = application->Path() + "SysConfig.dat";
    const QByteArray noise(64, '\x5a');
    QFile file(path);
    // Has to be written before the first question to the application object, since that question
    // loads the file.
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(noise) == noise.size());
    file.close();
    EXPECT_EQ(application->ReadSysConfig("SysConfig", "PageSize", "7"), "7");
    EXPECT_EQ(application->ReadSysConfig("SysConfig", "DBConnectType", "0"), "1") << "what ships counts";
    // Writing is refused while the file can't be deciphered; otherwise the few settings known here
    // would replace everything that stood in it.
    EXPECT_FALSE(application->WriteSysConfig("SysConfig", "PageSize", "8"));
    EXPECT_EQ(Bytes(path), noise);

    ASSERT_TRUE(QFile::remove(path)); // without a file there are the shipped settings
    EXPECT_EQ(application->ReadSysConfig("SysConfig", "DBConnectType", "0"), "1");
    EXPECT_TRUE(QFile::exists(path));
}

} // namespace
