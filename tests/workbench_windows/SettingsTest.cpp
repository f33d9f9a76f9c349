/*
 * Opens the pages and dialogs of the settings one by one, works them through their widgets and
 * compares the messages they show with what is stored afterwards. The fixture registers and enters
 * one company before each of its tests, so the pages find a current company. Modal boxes block the
 * call that opens them; a ModalDriver with the expected answers is therefore created before the
 * click and asked afterwards whether it is done. Failures of the tax authority are queued at the
 * simulated one for a named request and hit the next click that sends it. Stored state is read
 * back through the global services, through a second copy of the page or by SQL.
 */
#include "Desk.h"
#include "fixtures/PracticeLogin.h"
#include "frame/services/Backups.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CZYManager.h"
#include "frame/services/MenuManager.h"
#include "frame/services/PlatformManager.h"
#include "frame/services/Withholding.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/globals/IUserDBConfig.h"
#include "workbench/companies/Departments.h"
#include "workbench/companies/OperatorForms.h"
#include "workbench/companies/SelectQYXX.h"
#include "workbench/entry/Repairs.h"
#include "workbench/login/DownloadApp.h"
#include "workbench/login/ModifySBMM.h"
#include "workbench/settings/BackupPages.h"
#include "workbench/settings/CompanyPages.h"
#include "workbench/settings/DatabaseVersion.h"
#include "workbench/settings/DeclarePages.h"
#include "workbench/settings/HandlingPages.h"

#include <QComboBox>
#include <QDir>
#include <QHeaderView>
#include <QLineEdit>
#include <QTabWidget>
#include <QTreeWidget>

namespace {

class SettingsTest : public Desk {
protected:
    // A constructor returns nothing, so the fatal ASSERT macros can't be used here; a failed entry
    // is reported and the test still runs.
    SettingsTest()
    {
        EXPECT_TRUE(Companies()->Enter(Register(Printer), "IgnoreLogin=1;", nullptr));
        Companies()->SetLoginKind(lkDeclarePassword);
    }

    // Presses the button and reads what it says.
    static void Says(QWidget &page, const char *button, std::initializer_list<const char *> texts)
    {
        // One press for each text. The driver is new in each round, so a message that belongs to
        // the second press can't satisfy the first.
        for (const char *text : texts) {
            // The member hides the function of the same name outside the class; without the colons
            // this would look for a page and a button.
            ModalDriver user{::Says(QString::fromUtf8(text))};
            Find<QAbstractButton>(page, button)->click();
            EXPECT_TRUE(user.Done()) << text;
        }
    }
    // Clicks instead of setting the state, so the handlers of the page run. On a check box a
    // second call takes the tick away again.
    static void Choose(QWidget &page, const char *choice) { Find<QAbstractButton>(page, choice)->click(); }
    // Sets the text in one go, past whatever filters single keys. That is how characters which
    // can't be typed still reach the check made when saving.
    static void Enter(QWidget &page, const char *field, const char *text)
    {
        Find<QLineEdit>(page, field)->setText(QString::fromUtf8(text));
    }
    // Titles of the top level only, read from the tree at each call so that an entry which comes
    // or goes after a save is noticed.
    QStringList Menu() const
    {
        QStringList titles;
        // In this const method the member is const too, hence the cast to reach the window.
        const auto *menu = const_cast<TestSystem &>(system).Program().Window().findChild<QTreeWidget *>();
        for (int row = 0; row < menu->topLevelItemCount(); ++row)
            titles.append(menu->topLevelItem(row)->text(0));
        return titles;
    }
};

TEST_F(SettingsTest, ShowsAsManyCopiesAsHaveRoom)
{
    // Starting at 10 keeps the day at two digits, so the names run from 20240610120000000 to
    // 20240629120000000 and have the same length.
    for (int day = 10; day < 30; ++day) {
        QFile copy(GetBackups()->Folder() + "/LOMVEXData_202406" + QString::number(day) + "120000000.db");
        // The files stay empty: the list is filled without a readable database in them.
        ASSERT_TRUE(QDir().mkpath(GetBackups()->Folder()) && copy.open(QIODevice::WriteOnly));
    }
    Tfrm_BackupRestore page;
    page.resize(690, 500); // as in the window of the settings
    page.show();
    const auto *const copies = Find<QTreeWidget>(page, "lstCopies");
    ASSERT_EQ(copies->topLevelItemCount(), 20);
    // Measured from a real row, as the height depends on font and style. With rows of 20 pixels
    // the viewport would need at least 160 for the eight demanded below.
    const int row = copies->visualItemRect(copies->topLevelItem(0)).height();
    EXPECT_GE(copies->viewport()->height() / row, 8);
    Find<QAbstractButton>(page, "btnLook")->click();
    SavePicture(page, "settings-backups");
}

// Three pages in a row on one company: a choice counts only after the save, and a save that fails
// puts the page back to what is stored.
TEST_F(SettingsTest, HowTheCompanyDeclaresAndPays)
{
    Tfrm_DeclareSecuritySet security;
    security.show();
    EXPECT_EQ(Find<QComboBox>(security, "cbbCertType")->currentText(), "申报密码");
    Says(security, "btnSave", {"申报安全设置保存成功。"});

    EXPECT_EQ(GlobalKjywrInfo()->SBMS(), 1);
    Tfrm_DeclareModeSet mode;
    EXPECT_TRUE(Find<QAbstractButton>(mode, "rbNetDeclare")->isChecked());
    Choose(mode, "rbMediaDeclare");
    // Has to be queued before the save, because the click sends the request at once. It is used up
    // by that one request, so the second save gets through.
    authority.Fail("NL002", {Failure::LostReply});
    Says(mode, "btnSave", {"没有连接到税务局"});
    EXPECT_EQ(GlobalKjywrInfo()->SBMS(), 1);
    EXPECT_TRUE(Find<QAbstractButton>(mode, "rbNetDeclare")->isChecked());
    // Needed again: the failed save has moved the selection back to rbNetDeclare.
    Choose(mode, "rbMediaDeclare");
    Says(mode, "btnSave", {"修改成功！"});
    EXPECT_EQ(GlobalKjywrInfo()->SBMS(), 0);

    Companies()->SetLoginKind(lkOffline);
    Tfrm_PayTaxModelSet payment;
    SavePicture(payment, "settings-payment");
    ASSERT_TRUE(Menu().contains("税款缴纳"));
    Choose(payment, "rbYHD");
    Says(payment, "tbtSave", {"修改成功！"});
    EXPECT_FALSE(Menu().contains("税款缴纳"));
    // Built after the save, so its selection comes from what was stored and not from the buttons
    // of the first page.
    Tfrm_PayTaxModelSet reopened;
    EXPECT_TRUE(Find<QAbstractButton>(reopened, "rbYHD")->isChecked());
    // Goes on with the first page, to show that the menu entry also comes back without a new
    // start.
    Choose(payment, "rbSFXY");
    Says(payment, "tbtSave", {"修改成功！"});
    EXPECT_TRUE(Menu().contains("税款缴纳"));
}

using PaymentModeTest = Desk;

// Who pays by agreement from now on doesn't see any more what the bank waits for.
TEST_F(PaymentModeTest, WarnsOfAVoucherThatIsNotPaid)
{
    // Replaces the entry that SettingsTest makes; this test is built on Desk alone so that the
    // company is not entered twice.
    const PracticeLogin login(lkDeclarePassword);
    const QDate day = GetBaseFuncs()->PeriodFirstDay(GlobalSystemBusinessInfo()->SDYF());
    // An order of the current company for the first day of the current period, made just now. It
    // has to be there before the first save.
    authority.SetDocument("payorder", "V1", PracticeLogin::Company,
                          {{"ddlsh", "V1"},
                           {"djxh", PracticeLogin::Company},
                           {"ddzt", 1},
                           {"jkfs", 3},
                           {"made", QDateTime::currentDateTime().toString(Qt::ISODate)},
                           {"mxList", QJsonArray{QJsonObject{{"skssqq", day.toString(Qt::ISODate)}}}}});
    Tfrm_PayTaxModelSet page;
    ModalDriver user{Says("修改成功！"), Says("未前往银行缴税", Qt::Key_Escape), Says("未前往银行缴税"),
                     Says("修改成功！")};
    // Three saves, four messages. rbYHD is stored at once; the first rbSFXY stops at the warning,
    // left with Escape; the second passes the warning and ends with the message of success.
    for (const char *choice : {"rbYHD", "rbSFXY", "rbSFXY"}) {
        Find<QAbstractButton>(page, choice)->click();
        Find<QAbstractButton>(page, "tbtSave")->click();
    }
    EXPECT_TRUE(user.Done());
}

TEST_F(SettingsTest, NewsOfTheTaxAuthority)
{
    Tfrm_TaxInfoMgr page;
    // Remembered to prove that a download whose reply is lost doesn't move the time of the last
    // update.
    const QDateTime before = GlobalKjywrInfo()->GXSJ();
    authority.Fail("NL002", {Failure::LostReply});
    Says(page, "btnDown", {"没有连接到税务局"});
    EXPECT_EQ(GlobalKjywrInfo()->GXSJ(), before);
    Says(page, "btnDown", {"办税信息下载成功！"});
    SavePicture(page, "settings-handling");
    auto *items = Find<QTreeWidget>(page, "lstItems");
    // Fatal, because the lines below reach for index 8, the last of the nine rows; with fewer rows
    // the pointer would be null.
    ASSERT_EQ(items->topLevelItemCount(), 9);
    EXPECT_EQ(items->topLevelItem(8)->text(1), "减免事项");
    EXPECT_EQ(items->topLevelItem(8)->text(2), before.toString("yyyy-MM-dd HH:mm:ss"));

    // Three ways to name no usable file: no path, a path that doesn't exist, and an existing file
    // without the ending. In the last case .zip is appended before looking, so /etc/hostname is
    // reported as /etc/hostname.zip.
    Says(page, "btnImport", {"您没有选择导入文件！"});
    Enter(page, "edtFile", "/none.zip");
    Says(page, "btnImport", {"不存在或者文件类型不匹配"});
    Enter(page, "edtFile", "/etc/hostname");
    Says(page, "btnImport", {"选定文件【/etc/hostname.zip】不存在。"});
}

// What is refused isn't stored by the next login either.
TEST_F(SettingsTest, TheOperator)
{
    ICZYManager *person = GetCZYManager();
    person->SetName("张三");
    person->SetMobile("13800138000");
    // Saved first, so that the refused entries below have a stored name and number they could
    // wrongly replace.
    ASSERT_EQ(person->Save(), 0);
    Tfrm_TaxDeclarerInfoMgr page;
    Enter(page, "edtName", "");
    Says(page, "btnSave", {"姓名必须填写。"});
    Enter(page, "edtName", "李四");
    auto *mobile = Find<QLineEdit>(page, "edtMobilePhone");
    mobile->clear();
    // Typed key by key, since the field drops what is no digit: of 1a3-8 there remains 138.
    QTest::keyClicks(mobile, "1a3-8");
    EXPECT_EQ(mobile->text(), "138");
    // Set as a whole, the blank stays in the text and the check made when saving has to find it.
    Enter(page, "edtMobilePhone", "138 0");
    Says(page, "btnSave", {"手机号码包含非数值型字符。"});
    Enter(page, "edtMobilePhone", "1380");
    Says(page, "btnSave", {"11位手机号码"});
    // After a refusal the cursor stands in the field that has to be corrected.
    EXPECT_EQ(page.focusWidget(), Find<QWidget>(page, "edtMobilePhone"));
    EXPECT_EQ(person->Name() + person->Mobile(), "张三13800138000");
    Enter(page, "edtMobilePhone", "13900139000");
    // click() doesn't move the focus. It is set here by hand, so that the check after the save can
    // tell whether the page pulled it back to the number.
    Find<QWidget>(page, "btnSave")->setFocus();
    Says(page, "btnSave", {"保存成功。"});
    EXPECT_EQ(page.focusWidget(), Find<QWidget>(page, "btnSave"));
    EXPECT_EQ(person->Name() + person->Mobile(), "李四13900139000");
    // The platform keeps its own record of the user, which has to follow the new name.
    EXPECT_EQ(GetPlatformManager()->CurrentUser().name, "李四");
}

// Only a company that declares by department has a number to change.
TEST_F(SettingsTest, TheCompany)
{
    IKjywrInfo *company = GlobalKjywrInfo();
    // Built while the company has no departments: the page then has no button to save with, not
    // merely a disabled one.
    Tfrm_CompanyInfo plain;
    EXPECT_EQ(Find<QLabel>(plain, "edtKJYWRMC")->text(), company->KJYWRMC());
    EXPECT_FALSE(Find<QWidget>(plain, "btnSave"));

    company->SetFBMSBBABZ(1);
    // The text is a row of pairs, each ended by a semicolon. It has to be applied before the next
    // page is built, as the page decides at its construction which fields it offers.
    ASSERT_EQ(Companies()->UpdateColumns(company, "BMBH=1;BMMC=A;FBMSBSFQY=1;"), 0);
    Tfrm_CompanyInfo page;
    SavePicture(page, "settings-company");
    Enter(page, "edtBMBH", "");
    Says(page, "btnSave", {"请输入部门编号。"});
    Enter(page, "edtBMBH", "1a");
    Says(page, "btnSave", {"部门编号只能为三位以内的数字"});
    Enter(page, "edtBMBH", "12");
    // Answers for two presses: the first ends at the question with Escape and leaves number 1, the
    // second is confirmed and stores 12.
    ModalDriver user{::Says("是否继续修改部门编号？", Qt::Key_Escape), ::Says("是否继续修改部门编号？"),
                     ::Says("保存成功。")};
    Find<QAbstractButton>(page, "btnSave")->click();
    EXPECT_EQ(company->BMBH(), "1");
    Find<QAbstractButton>(page, "btnSave")->click();
    EXPECT_EQ(company->BMBH(), "12");
    EXPECT_TRUE(user.Done());
}

// The choice of where the tax is worked out, then the download of deductions, whose button depends
// on a tick.
TEST_F(SettingsTest, HowTaxIsWorkedOut)
{
    IYKYJPreviousTaxManager *previous = GetYKYJPreviousTaxManager();
    ASSERT_TRUE(previous);
    // A known start. Without it the first confirmation could already be a change and show the
    // other message.
    previous->SetOnline(true);
    Tfrm_TaxBaseSource source;
    SavePicture(source, "settings-calculation");
    Says(source, "btnConfirm", {"设置成功。"});
    Choose(source, "rbLocal");
    Says(source, "btnConfirm", {"算税方式发生变化"});
    EXPECT_FALSE(previous->IsOnline());
    Tfrm_TaxBaseSource reopened;
    EXPECT_TRUE(Find<QAbstractButton>(reopened, "rbLocal")->isChecked());

    TFrm_ZXFJKCDownload deductions;
    auto *enter = Find<QAbstractButton>(deductions, "btnEnter");
    EXPECT_FALSE(enter->isEnabled());
    Choose(deductions, "chkEnter");
    authority.Fail("NZ004", {Failure::LostReply});
    // Closes whatever window reports the result; its text isn't looked at, only that one comes up
    // and goes.
    ModalDriver user{[](QWidget &result) { result.close(); }};
    enter->click();
    EXPECT_TRUE(user.Done());
    // The button is free again after the lost reply, so the user can try once more without
    // reopening the page.
    EXPECT_TRUE(enter->isEnabled());
}

// The page asks about changes when it is closed, and a folder alone isn't such a change.
TEST_F(SettingsTest, TheBackupOfAmendments)
{
    // The default "none" tells a key that was never written from one stored as blank.
    const auto stored = [](const char *key) { return GlobalUserConfig()->ReadValue("SysConfig", key, "none"); };
    Tfrm_AmendBackup page;
    // Puts only the question that precedes closing; the page itself lives on and is used again by
    // the steps that follow.
    const auto close = [&] { EXPECT_NE(SendViewMessage(page.Id(), vmCloseQuery), 999); };
    EXPECT_TRUE(Find<QAbstractButton>(page, "chkBackup")->isChecked());
    Enter(page, "edtPath", "/tmp/copies");
    close(); // asks nothing for the folder alone
    EXPECT_EQ(stored("AmendBackupPath"), "none");
    Choose(page, "chkBackup");
    ModalDriver user{::Says("当前界面数据有变动，是否保存？"), ::Says("保存成功。")};
    close();
    EXPECT_TRUE(user.Done());
    // Switch and folder joined: "0" for the tick taken away, then "/tmp/copies". The folder
    // entered earlier is stored together with the switch.
    EXPECT_EQ(stored("AmendBackup") + stored("AmendBackupPath"), "0/tmp/copies");
    Choose(page, "chkBackup");
    // With the tick set again the folder must exist. Nothing can be created under /proc, so this
    // one is missing on whatever machine runs the test.
    Enter(page, "edtPath", "/proc/gone");
    ModalDriver warned{::Says("该文件夹不能用于备份：文件夹【/proc/gone】不存在。")};
    Click(page, "btnSave");
    EXPECT_TRUE(warned.Done());
    // The refusal comes before anything is written: the switch is still 0, although the page shows
    // it ticked.
    EXPECT_EQ(stored("AmendBackup") + stored("AmendBackupPath"), "0/tmp/copies");
}

// Asked once, when nobody is known yet; the same texts as in the wizard.
TEST_F(SettingsTest, ANewOperator)
{
    Tfrm_CZYDataCollect form;
    // Four presses, three messages: no name, no number, then 1380013800a, which has eleven
    // characters but not eleven digits. The fourth press closes the window.
    ModalDriver user{[](QWidget &window) {
                         SavePicture(window, "operator", true);
                         Click(window, "btnSave1");
                         Enter(window, "edt_XM", "张三");
                         Click(window, "btnSave1");
                         Enter(window, "edt_SJ", "1380013800a");
                         Click(window, "btnSave1");
                         Enter(window, "edt_SJ", "13800138000");
                         Click(window, "btnSave1");
                     },
                     ::Says("请输入姓名。"), ::Says("请输入手机号码。"), ::Says("正确的11位手机号码")};
    EXPECT_TRUE(form.Collect());
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(GetCZYManager()->Name() + GetCZYManager()->Mobile(), "张三13800138000");
    // An operator is known by now, so nothing is asked. No driver stands by; a window here would
    // block the test.
    EXPECT_FALSE(form.Collect());
}

// Three windows in a row, each closed by its own handler; the order of the handlers is that of the
// three calls at the end.
TEST_F(SettingsTest, WaysToTheTaxAuthority)
{
    ModalDriver user{[](QWidget &welcome) {
                         SavePicture(welcome, "welcome");
                         // A click on the welcome picture itself is enough to close it.
                         QTest::mouseClick(&welcome, Qt::LeftButton);
                     },
                     [](QWidget &window) {
                         SavePicture(window, "download-app");
                         // A code that couldn't be loaded or drawn would leave a null pixmap
                         // behind, without a message.
                         EXPECT_FALSE(Find<QLabel>(window, "imgAPP")->pixmap().isNull());
                         window.close();
                     },
                     [](QWidget &window) {
                         SavePicture(window, "forgotten-declare-password");
                         EXPECT_FALSE(Find<QLabel>(window, "imgQRCode")->pixmap().isNull());
                         EXPECT_TRUE(Find<QWidget>(window, "imgWeb"));
                         window.close();
                     }};
    TfrmDkdjWelcome().ShowModal();
    ShowDownloadAppView(nullptr);
    ShowSBMMModSelector();
    EXPECT_TRUE(user.Done());
}

// Sets up a second department beside an existing one, chooses it from the list, saves it unchanged
// and at last switches it off.
TEST_F(SettingsTest, Departments)
{
    IKjywrInfo *company = Companies()->Companies()->First();
    company->SetFBMSBBABZ(1);
    ASSERT_EQ(Companies()->UpdateColumns(company, "BMBH=1;BMMC=A;FBMSBSFQY=1;"), 0);
    // A copy of the first company under an id of its own, with no department number and the
    // department switched off: the state in which the dialog has to ask for both.
    const Ref<IKjywrInfo> second = GetGlobalVars()->NewKjywrInfo();
    second->AssignFrom(company);
    second->SetKJYWRID(company->KJYWRID() + 1);
    second->SetBMBH({});
    second->SetFBMSBSFQY(false);
    // Has to be in the list before the dialog opens, because the choice further down is made from
    // that same list.
    Companies()->Companies()->AddItem(second.Get());

    TFrmAddCompanyBMXX settings;
    // Four presses: no number, number 1 that the first department holds, a name with a semicolon,
    // and a valid pair. The semicolon is also what ends a pair in the texts for UpdateColumns,
    // such as BMMC=A;.
    ModalDriver user{[](QWidget &window) {
                         EXPECT_EQ(Find<QLabel>(window, "lblWhich")->text(), "请设置新添加的部门：");
                         SavePicture(window, "department", true);
                         Click(window, "btnSave");
                         Enter(window, "edtBMBH", "1");
                         Enter(window, "edtBMMC", "B");
                         Click(window, "btnSave");
                         Enter(window, "edtBMBH", "2");
                         Enter(window, "edtBMMC", "B;1");
                         Click(window, "btnSave");
                         Enter(window, "edtBMMC", "二部B");
                         Click(window, "btnSave");
                     },
                     ::Says("部门编号不能为空。"), ::Says("已被本企业使用"), ::Says("部门名称只能为"),
                     ::Says("部门设置成功。")};
    EXPECT_TRUE(settings.BranchSet(second.Get(), true));
    EXPECT_TRUE(user.Done());
    EXPECT_EQ(second->BMBH() + second->BMMC(), "2二部B");
    EXPECT_TRUE(second->FBMSBSFQY());

    Tfrm_SelectBM departments;
    ModalDriver choice{[](QWidget &window) {
        SavePicture(window, "departments", true);
        // One step down from the first row leads to the second department, and Return takes it.
        Press(window, Qt::Key_Down);
        Press(window, Qt::Key_Return);
    }};
    // Compares identity: what comes back is the entry of the list, not a copy of it.
    EXPECT_EQ(departments.Select(Companies()->Companies()), second);

    // Its own number is no obstacle, and it can be switched off.
    ModalDriver off{[](QWidget &window) {
                        EXPECT_EQ(Find<QLabel>(window, "lblWhich")->text(),
                                  "请先设置本机已有的部门（人员0名，已申报0个月），再设置新添加的：");
                        Click(window, "btnSave");
                    },
                    ::Says("部门设置成功。"),
                    [](QWidget &window) {
                        Find<QAbstractButton>(window, "chkSFQYFBM")->click();
                        Click(window, "btnSave");
                    },
                    ::Says("部门设置成功。")};
    // The first call saves number 2 again, which the company itself holds, and the second takes
    // the tick away. The driver serves both windows in turn.
    EXPECT_TRUE(settings.BranchSet(second.Get(), false));
    EXPECT_TRUE(settings.BranchSet(second.Get(), false));
    EXPECT_TRUE(off.Done());
    EXPECT_FALSE(second->FBMSBSFQY());
}

TEST_F(SettingsTest, OneOfSeveralRegistrations)
{
    // The same taxpayer number with a second registration: copied from the first, then given its
    // own DJXH, bureau and name. Registering by number now finds two and has to ask.
    const QString other = "10213101000000000777";
    QJsonObject values = authority.Document("company", Companies()->Companies()->First()->DJXH());
    values["DJXH"] = other;
    values["ZGSWSKFJ_DM"] = "13101150200";
    values["KJYWRMC"] = "上海晨光印刷有限公司第二分公司";
    authority.SetDocument("company", other, Printer, values);
    TfrmSelectQYXX picker;
    Companies()->SetBureauCompanyPicker(&picker);
    ModalDriver user{[&](QWidget &window) {
                         SavePicture(window, "registrations", true);
                         auto *list = Find<QTreeWidget>(window, "vstQYXX");
                         EXPECT_EQ(list->topLevelItemCount(), 2);
                         Click(window, "btnSave");
                         Enter(window, "edtZgksfj", "第二税务所");
                         // The filter works on Return, not while the text changes. Part of the
                         // name is enough: 第二税务所 finds the bureau whose full name ends with it.
                         QTest::keyClick(Find<QWidget>(window, "edtZgksfj"), Qt::Key_Return);
                         // Leaves only this handler when it fails, before a wrong row could be
                         // ticked.
                         ASSERT_EQ(list->topLevelItemCount(), 1);
                         EXPECT_EQ(list->topLevelItem(0)->text(3), "上海市浦东新区税务局第二税务所");
                         list->topLevelItem(0)->setCheckState(0, Qt::Checked);
                         Click(window, "btnSave");
                     },
                     ::Says("请选择一家企业！"), ::Says("您选择的单位为【上海晨光印刷有限公司第二分公司】")};
    const IKjywrInfo *chosen = Register(Printer);
    ASSERT_TRUE(chosen);
    EXPECT_EQ(chosen->DJXH(), other);
    EXPECT_TRUE(user.Done());
    // The picker is a local object, so the companies must let go of it before it is destroyed.
    Companies()->SetBureauCompanyPicker(nullptr);
}

// A click on the heading of the first day sorts, one on another heading doesn't.
TEST_F(SettingsTest, WhatACompanyDoesElsewhere)
{
    QJsonObject values = authority.Document("company", GlobalKjywrInfo()->DJXH());
    // The later date comes first on purpose: ascending order then differs from the order of
    // arrival.
    values["crossRegion"] =
        QJsonArray{QJsonObject{{"bh", "1"}, {"yxqq", "2024-03-01"}}, QJsonObject{{"bh", "2"}, {"yxqq", "2023-06-15"}}};
    authority.SetDocument("company", GlobalKjywrInfo()->DJXH(), Printer, values);
    ModalDriver user{[](QWidget &window) {
        // The list is on the second tab; its headings have to be shown before they can be clicked.
        window.findChild<QTabWidget *>()->setCurrentIndex(1);
        auto *const list = Find<QTreeWidget>(window, "vstKqyss");
        QString order;
        for (const int column : {0, 2, 2, 0}) {
            // The position counts from the viewport of the header, which is also where the click
            // goes; 20 and 10 pixels further in lies the heading itself and not its border.
            const QPoint place(list->header()->sectionViewportPosition(column) + 20, 10);
            QTest::mouseClick(list->header()->viewport(), Qt::LeftButton, {}, place);
            order += list->topLevelItem(0)->text(0);
        }
        // The number of the top row after each click: column 0 leaves 1, column 2 sorts ascending
        // and brings up 2, once more descending gives 1, and column 0 leaves that alone.
        EXPECT_EQ(order, "1211");
        SavePicture(window, "company-matters");
        window.close();
    }};
    ShowCompanyTaxInfo(GlobalKjywrInfo(), nullptr);
    EXPECT_TRUE(user.Done());
}

TEST_F(SettingsTest, ScriptsOfTheDatabaseRunAgain)
{
    // The last part goes down by one and keeps its width, 145 to 144 and 1000 to 0999, and a
    // missing V is added. There is a lower bound: 050 gives 082, and V3.2.001 stays. Without a
    // numeric third part the result is empty.
    const std::pair<const char *, const char *> versions[] = {{"V3.1.145", "V3.1.144"},
                                                              {"V3.1.050", "V3.1.082"},
                                                              {"3.1.200", "V3.1.199"},
                                                              {"V3.1.1000", "V3.1.0999"},
                                                              {"V3.1.x", ""},
                                                              {"V3.2.001", "V3.2.001"},
                                                              {"V3", ""},
                                                              {"", ""}};
    for (const auto &[version, previous] : versions)
        EXPECT_EQ(PreviousVersion(version).toStdString(), previous) << version;

    const auto stored = [] {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open("SELECT CSZ FROM CSB WHERE CSM='KRVDB'"));
        return query->Record()->Value(0)->AsText();
    };
    // The first run puts the stored version at V3.1.144. The second starts from that and goes one
    // lower, instead of back up to the same value.
    ASSERT_TRUE(RunCSBUpdate("test"));
    EXPECT_EQ(stored(), "V3.1.144");
    ASSERT_TRUE(RunCSBUpdate("test"));
    EXPECT_EQ(stored(), "V3.1.143") << "one that stands lower isn't raised";

    // Has to be set before the message is shown: the interceptor recognises the failure of the
    // database in it and offers the repair in its place.
    GetGlobalVars()->SetDBErrorHandler(&ShowDBErrorInterceptor);
    ModalDriver user{::Says("尝试修复"), ::Says("是否确认尝试修复？"), ::Says("修复完成")};
    GlobalUIService()->ShowInfo("执行数据库操作失败，请联系主管税务机关。");
    EXPECT_TRUE(user.Done());
    EXPECT_TRUE(system.Program().WantsRestart());
    // The repair only lowers the stored version and asks for a restart; it is the new start that
    // runs the scripts and raises the version again.
    ASSERT_EQ(system.StartAnew(), "");
    // Compared as text, character by character, which gives the right order as long as both
    // numbers have three digits.
    EXPECT_GT(stored(), "V3.1.145");
}

// What earlier releases wrote; each repair runs once, and a failed one changes nothing.
TEST_F(SettingsTest, DataOfEarlierReleases)
{
    const auto run = [](const char *sql) {
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        EXPECT_TRUE(command->Execute(QString::fromUtf8(sql))) << command->LastError().toStdString();
    };
    // Gives the first value of the first row, or "none" when there is no row, so an empty table
    // isn't mistaken for an empty value.
    const auto read = [](const char *sql) {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open(QString::fromUtf8(sql))) << query->LastError().toStdString();
        return query->Eof() ? std::string("none") : query->Record()->Value(0)->AsText().toStdString();
    };
    // Five persons in the old tables: a, c and e can be carried over, b with a number of 15 digits
    // and d with type 999 can't. The remaining rows give a and c one oddity for each repair that
    // is checked below.
    run("INSERT INTO NSRJCXXZB(KJYWRID,NSRID,XM,ZZLX,ZZHM,CSNY,SBZT,KHYH) VALUES"
        "(1,'a','甲','201','310101199001010014','1990-01-01 00:00:00',1,'105999'),"
        "(1,'b','乙','201','310101900101001','1990-01-01',2,''),"
        "(2,'c','丙','208','E1','0100-01-01',2,'313'), (2,'d','丁','999','E2','',2,''),"
        "(2,'e','戊','240','W1','1980-02-03',2,'');"
        "UPDATE NSRJCXXZB SET RZSGRQ='2018-05-01 00:00:00' WHERE NSRID='c';"
        "INSERT INTO NSRJCXXBDB(KJYWRID,NSRID,BDYF,SFGY,NSRZT) VALUES(1,'a','999999','10',1);"
        "INSERT INTO NSRJCXXFB(KJYWRID,NSRID,XMZW,QTZZLX,QTZZHM) VALUES(1,'a','x','1','2'),(2,'c','Ping','1','');"
        "INSERT INTO KRV_ZXFJKC_ZNJYZB(KJYWRID,BSND,NSRID,HASPO,POXM,POZZLX,POZZHM,GXSJ) VALUES"
        "(1,'2019','a',1,'旧',201,'1','2019-01-01');"
        "INSERT INTO KRV_ZXFJKC_ZFZJZCZB(KJYWRID,BSND,NSRID,HASPO,POXM,POZZLX,POZZHM,GXSJ) VALUES"
        "(1,'2019','a',1,'新',201,'2','2019-05-01');"
        "INSERT INTO KRV_ZXFJKC_ZNJYMXB(KJYWRID,BSND,NSRID,ZNXM,ZNZZLX,ZNZZHM) VALUES"
        "(1,'2019','a','子','201','310101201001010013'),(1,'2019','a','女','201','310101201001010021');"
        "INSERT INTO KRV_YKYJ_GZXJB(KJYWRID,NSRID,SDYF,BZ) "
        "VALUES(1,'a','202101','x上年各月均有申报且收入不超过6万元')");
    // Stops the transfer in a later table than the one counted next: zero persons there proves
    // that their rows were rolled back too.
    run("CREATE TRIGGER STOP BEFORE INSERT ON KRV_NSRJCXXFB BEGIN SELECT RAISE(ABORT, 'stop'); END");
    RepairData();
    EXPECT_EQ(read("SELECT count(*) FROM KRV_NSRJCXXZB"), "0") << "all or nothing";
    run("DROP TRIGGER STOP");
    {
        ModalDriver user{::Says("未能转入人员信息采集，请重新采集：乙（310101900101001）、丁（E2）。")};
        // The first start transfers and reports b and d. The failed attempt before hasn't been
        // marked as done, or nothing would happen here; the second start must stay silent.
        for (int start = 0; start < 2; ++start)
            RepairData();
        EXPECT_TRUE(user.Done()) << "told once";
    }
    // Id, state, day of birth and kind of employment joined. For a the state went from 1 to 0 and
    // 10 came from the table of changes; for c the impossible year 0100 became blank; e kept its
    // day.
    EXPECT_EQ(read("SELECT group_concat(NSRID||SBZT||CSNY||ifnull(RZSGLX,'')) FROM (SELECT * FROM KRV_NSRJCXXZB"
                   " ORDER BY NSRID)"),
              "a01990-01-0110,c2,e21980-02-03");
    // A day that got lost in a release since.
    run("UPDATE KRV_NSRJCXXZB SET RZSGRQ='0000-00-00', CSNY='1991-01-01' WHERE NSRID='c'");
    // Takes back the mark of this one repair, so that it runs again. It fetches the lost day from
    // the old table and leaves alone the birthday changed since.
    GlobalUserDBConfig()->SetConfigParam(-1, "RepairRQGSForNSR", "0", "Repaired", {});
    RepairData();
    EXPECT_EQ(read("SELECT RZSGRQ||CSNY FROM KRV_NSRJCXXZB WHERE NSRID='c'"), "2018-05-011991-01-01");
    // Type 1 without a number became blank rather than NULL; a NULL would drop the whole row from
    // group_concat, and with it the name.
    EXPECT_EQ(read("SELECT group_concat(WJR_XM||WJR_QTZZLX) FROM KRV_NSRJCXXFB"), "Ping");
    // Two tables name a spouse for the same person and year. The record of 2019-05-01 wins over
    // that of 2019-01-01, and only one member of the family is left.
    EXPECT_EQ(read("SELECT group_concat(XM||CYGX||GJDQ) FROM KRV_ZXFJKC_JTCYB"), "新1156");
    // The relation follows from the 17th digit of the identity number: 1 is odd, a son, and gives
    // 2; 2 is even, a daughter, and gives 3.
    EXPECT_EQ(read("SELECT group_concat(ZNXM||GX) FROM KRV_ZXFJKC_ZNJYMXB"), "子2,女3");
    // Only the known phrase is replaced; the x before it stands for text of the user and stays.
    EXPECT_EQ(read("SELECT BZ FROM KRV_YKYJ_GZXJB"), "x上年各月均有申报且全年收入不超过6万元");
    EXPECT_EQ(read("SELECT count(*) FROM USERPZB WHERE KJYWRID=-1 AND PZVALUE='1'"), "8"); // one waits for its file
}

} // namespace
