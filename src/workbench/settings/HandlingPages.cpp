/*
 * Two pages of the system settings, one that brings the company's tax data up to date and one that
 * edits the operator's name and contact details. On the first, download and import both end in
 * DoSave, whose parameter string tells them apart. DoSave changes the shared company object in
 * place, keeps a copy for a failed update, then fills the table and adjusts the menu from the
 * result. The second writes its fields into the shared operator object, has them verified and
 * saved there, and afterwards passes name, mobile and address on to the platform user.
 */
#include "HandlingPages.h"

#include "DeclarePages.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/Ask.h"
#include "frame/Dates.h"
#include "frame/services/CZYManager.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/MenuManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "workbench/companies/TaxNumber.h"

#include <QFileInfo>
#include <QFormLayout>
#include <QHeaderView>
#include <QLabel>
#include <QRegularExpression>
#include <QTreeWidget>

Tfrm_TaxInfoMgr::Tfrm_TaxInfoMgr() : TSettingsPage("frmTaxInfoMgr"), m_items(new QTreeWidget), m_file(new TKRVEdit)
{
    AddText(QStringLiteral("办税信息由税务局下发，包括所得项目、平均工资、减除费用、减免事项等。"));
    // Empty parameters stand for the network download; Import passes a "MediaFile=" entry instead.
    AddButton("btnDown", QStringLiteral("下载"), [this] { DoSave({}); });
    auto *choose = new TKRVSpeedButton(QStringLiteral("选择"));
    choose->setObjectName(QStringLiteral("btnSelect"));
    choose->SetButtonKind(TKRVSpeedButton::mbkCancel);
    m_file->setObjectName(QStringLiteral("edtFile"));
    // The path can only come from the file dialog, not from typing.
    m_file->setReadOnly(true);
    auto *line = new QHBoxLayout;
    line->setSpacing(Look::Gap);
    line->addWidget(new QLabel(QStringLiteral("请选择导入文件：")));
    line->addWidget(m_file, 1);
    line->addWidget(choose);
    Column()->addLayout(line);
    connect(choose, &QAbstractButton::clicked, this, &Tfrm_TaxInfoMgr::SelectRevenueFile);
    AddButton("btnImport", QStringLiteral("导入"), [this] { Import(); });

    m_items->setObjectName(QStringLiteral("lstItems"));
    m_items->setRootIsDecorated(false);
    m_items->setHeaderLabels(
        {QString(), QStringLiteral("项目名称"), QStringLiteral("原更新时间"), QStringLiteral("最新更新时间")});
    TVstUtils::InitTreeStyle(m_items);
    // One width for each of the four header labels; a new column needs a label, a width and a
    // higher loop bound.
    const int widths[] = {50, 180, 170, 170};
    for (int column = 0; column < 4; ++column)
        m_items->setColumnWidth(column, widths[column]);
    // The list takes the spare height through its stretch of 1, so this page needs no End().
    Column()->addWidget(m_items, 1);
}

void Tfrm_TaxInfoMgr::SelectRevenueFile()
{
    // The dialog gets the present path and writes its choice into the same variable. If it returns
    // false, the field keeps what it had.
    QString file = m_file->text();
    if (GlobalUIService()->OpenFileDialog(file, QStringLiteral("选择配置表信息导入文件"),
                                          QStringLiteral("ZIP文件|*.zip")))
        m_file->setText(file);
}

// Checks the chosen path in steps, each with its own message, and hands it to DoSave only when a
// .zip file of that name exists.
void Tfrm_TaxInfoMgr::Import()
{
    IUIService *ui = GlobalUIService();
    QString file = m_file->text().trimmed();
    if (file.isEmpty())
        return ui->ShowInfo(QStringLiteral("您没有选择导入文件！"));
    if (!QFileInfo(file).isFile())
        return ui->ShowInfo(QStringLiteral("您输入的文件名称不存在或者文件类型不匹配！"));
    // The suffix is compared without regard to case, so "A.ZIP" stays as it is. "a.dat" becomes
    // "a.dat.zip", a different file, which is why existence is tested again below.
    if (!file.endsWith(QLatin1String(".zip"), Qt::CaseInsensitive))
        file += QStringLiteral(".zip");
    if (!QFileInfo(file).isFile())
        return ui->ShowInfo(QStringLiteral("选定文件【%1】不存在。").arg(file));
    DoSave(QStringLiteral("MediaFile=") + file);
}

// Runs the update against the shared company object and then lets table, notice and menu follow
// from the difference. Empty parameters mean download, anything else import. Region rules are a
// second step, so their failure leaves the company data already updated.
void Tfrm_TaxInfoMgr::DoSave(const QString &parameters)
{
    IUIService *ui = GlobalUIService();
    IKjywrInfo *company = GlobalKjywrInfo();
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    // Update works on the live object, so its old state is copied first. The copy serves twice: to
    // restore the company on failure and to compare with afterwards.
    const Ref<IKjywrInfo> before = GetGlobalVars()->NewKjywrInfo();
    before->AssignFrom(company);
    // The time is emptied before Update runs; the copy still holds the old one for the table and
    // for a failure.
    company->SetGXSJ({});
    manager->ErrorInfo()->Clear();
    if (manager->Update(company, parameters, ui->GetProgressView()) != 0) {
        company->AssignFrom(before.Get());
        return ui->ShowInfo(manager->ErrorInfo()->GetMessage());
    }
    ShowTimes(before->GXSJ(), company->GXSJ());
    // Only the change from set to cleared brings the notice. A flag that was 0 before, or is still
    // not 0 now, shows nothing.
    if (before->FBMSBBABZ() != 0 && company->FBMSBBABZ() == 0)
        ui->ShowButton(
            QStringLiteral("重要提醒"),
            QStringLiteral("尊敬的纳税人：\n您单位的“分部门申报功能”备案已失效，每个税款所属月份每张申报表仅允许进行"
                           "一次申报，请合理安排个税扣缴申报。若需要重新使用“分部门申报”，请到办税服务厅重新备案。"),
            QStringLiteral("确定"));
    // Functions are shown or hidden according to the data just received, so the menu fits without
    // a restart. Without a menu manager this step is skipped.
    if (IMenuManager *menu = GetMenuManager()) {
        const auto show = [menu](const QString &code, bool shown) {
            shown ? menu->ShowFunction(code) : menu->HideFunction(code);
        };
        show(menu->ReliefFunction(), GetJMXXCodeDict()->GetEnabled());
        // The transfer function is touched only if the menu has the area it belongs to.
        if (menu->HasFunction(menu->ShareTransferArea()))
            show(menu->ShareTransferFunction(), company->SFZDGS());
    }
    const bool imported = !parameters.isEmpty();
    // The result is declared outside the block so that the progress object is gone before a
    // failure message opens.
    int result = 0;
    {
        const Progress shown(ui->GetProgressView(), QStringLiteral("正在处理，请稍候...."));
        result = manager->UpdateRegionRules();
    }
    if (result != 0)
        return ui->ShowInfo(QStringLiteral("行政区划规则文件下载失败，") + manager->ErrorInfo()->GetMessage());
    // Reached only when both the update and the region rules succeeded, so the log entry stands
    // for the whole run.
    GetGlobalVars()->WriteDKDJLog(imported ? QStringLiteral("通过介质导入更新办税信息。")
                                           : QStringLiteral("通过网络下载更新办税信息。"));
    if (!imported)
        ui->ShowInfo(QStringLiteral("办税信息下载成功！"));
}

// All of it is brought up to date at once.
void Tfrm_TaxInfoMgr::ShowTimes(const QDateTime &before, const QDateTime &now)
{
    // The names are narrow strings, read as UTF-8 below. There are no times per item: all nine
    // rows show the same pair, the company's time before and after the update.
    static const char *const names[] = {"所得信息",     "税收协定",   "国籍地区", "平均工资", "减除费用",
                                        "商业健康保险", "公积金上限", "证件类型", "减免事项"};
    const auto text = [](const QDateTime &time) {
        // A time without a real date gives an empty cell, as on a first download with no earlier
        // update.
        return HasDate(time.date()) ? time.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")) : QString();
    };
    // Without this a second download in the same open page would add nine more rows below the old
    // ones.
    m_items->clear();
    int number = 0;
    for (const char *name : names)
        new QTreeWidgetItem(m_items, {QString::number(++number), QString::fromUtf8(name), text(before), text(now)});
}

// Operator

Tfrm_TaxDeclarerInfoMgr::Tfrm_TaxDeclarerInfoMgr() : TSettingsPage("frmTaxDeclarerInfoMgr")
{
    AddText(QStringLiteral("温馨提示：该信息仅用于客户端本地，不会变更税务局登记的企业办税员信息。"));
    QFormLayout *form = AddForm();
    m_name = AddEdit(form, "edtName", QStringLiteral("* 姓名："), 20);
    m_mobile = AddEdit(form, "edtMobilePhone", QStringLiteral("* 手机："), 11);
    m_telephone = AddEdit(form, "edtTelePhone", QStringLiteral("固定电话："), 30);
    m_address = AddEdit(form, "edtAddress", QStringLiteral("联系地址："), 200);
    // Limits what can be typed; Save still tests the mobile number for digits before it uses it.
    AllowKeys(m_mobile, QStringLiteral("0123456789"));
    AllowKeys(m_telephone, QStringLiteral("0123456789-"));
    AddButton("btnSave", QStringLiteral("保存"), [this] { Save(); });
    End();
    // The fields are filled once, when the page is built. Save compares them with the operator
    // object as it is at that moment.
    ICZYManager *person = GetCZYManager();
    m_name->setText(person->Name());
    m_mobile->setText(person->Mobile());
    m_telephone->setText(person->Telephone());
    m_address->setText(person->Address());
}

TKRVEdit *Tfrm_TaxDeclarerInfoMgr::AddEdit(QFormLayout *form, const char *name, const QString &caption, int maxLength)
{
    auto *edit = new TKRVEdit;
    edit->setObjectName(QString::fromLatin1(name));
    edit->setMaxLength(maxLength);
    edit->setMaximumWidth(360);
    form->addRow(caption, edit);
    return edit;
}

// Checks the required fields, puts the changed values into the operator object, verifies and
// stores them, and then updates the platform user. A refusal by Verify or the local save takes the
// values out again.
void Tfrm_TaxDeclarerInfoMgr::Save()
{
    static const QRegularExpression digits(QStringLiteral("^[0-9]+$"));
    const QString mobile = m_mobile->text().trimmed();
    if (m_name->text().trimmed().isEmpty())
        return void(Refuse(m_name, QStringLiteral("姓名必须填写。")));
    if (mobile.isEmpty())
        return void(Refuse(m_mobile, QStringLiteral("手机号必须填写。")));
    if (!digits.match(mobile).hasMatch())
        return void(Refuse(m_mobile, QStringLiteral("手机号码包含非数值型字符。")));

    ICZYManager *person = GetCZYManager();
    // Old value, new value and setter travel together, so one list serves both to apply the
    // changes and to undo them.
    struct Change {
        QString before;
        QString now;
        void (ICZYManager::*set)(const QString &);
    };
    QList<Change> changes{{person->Name(), m_name->text().trimmed(), &ICZYManager::SetName},
                          {person->Mobile(), mobile, &ICZYManager::SetMobile},
                          {person->Telephone(), m_telephone->text().trimmed(), &ICZYManager::SetTelephone},
                          {person->Address(), m_address->text().trimmed(), &ICZYManager::SetAddress}};
    // Entries that are equal apart from letter case count as unchanged: "Li" against "LI" is
    // dropped. If nothing is left, Save ends without a message and without contacting the
    // platform.
    changes.removeIf([](const Change &change) { return change.before.compare(change.now, Qt::CaseInsensitive) == 0; });
    if (changes.isEmpty())
        return;
    // The values go in before the check because Verify examines the operator object itself, not
    // the fields of the page.
    for (const Change &change : std::as_const(changes))
        (person->*change.set)(change.now);
    QString field;
    QString fault;
    // On refusal Verify names the field at fault through its argument, which later decides where
    // the focus goes. After a failed Save the name has no such meaning.
    if (person->Verify(field) != 0) {
        fault = person->ErrorInfo()->GetMessage();
    } else {
        person->PrepareSave(1);
        if (person->Save() != 0)
            fault = QStringLiteral("信息保存失败。");
    }
    if (!fault.isEmpty()) { // the next login would store what was refused
        // The user may see only the general text about saving; the log gets the operator object's
        // own message and the field name.
        LogMessage(QStringLiteral("Tfrm_TaxDeclarerInfoMgr.btnSaveClick:%1,字段名:%2")
                       .arg(person->ErrorInfo()->GetMessage(), field));
        for (const Change &change : std::as_const(changes))
            (person->*change.set)(change.before);
        // "XM" leads to the name field; any other name, or none, leads to the mobile field.
        return void(Refuse(field == u"XM" ? m_name : m_mobile, fault));
    }
    QString parameters = QStringLiteral("SyncType=2;VerifyMobile=2");
    // This comes last, so the platform user changes only after the local save has succeeded. It
    // reads name, mobile and address back from the operator object, which holds the new values by
    // now.
    IPlatformManager *host = GlobalPlatformManager();
    if (host->UpdateUser(host->CurrentUser().id, person->Mobile(), person->Name(), QStringLiteral("admin"),
                         person->Address(), parameters)
        != 0)
        return void(Refuse(m_name, QStringLiteral("信息保存失败。")));
    GlobalUIService()->ShowInfo(QStringLiteral("保存成功。"));
}

extern "C" TELQUIN_API int ShowTaxInfoMgr(int, const QString &, QString &)
{
    return OpenView<Tfrm_TaxInfoMgr>("ShowTaxInfoMgr");
}
// Built during static initialisation, so the page is registered without any call to this file.
static const SettingsEntry showTaxInfoMgr({"M9302-02-02-00-00", "办税信息", 20, &ShowTaxInfoMgr});

extern "C" TELQUIN_API int ShowTaxorInfo(int, const QString &, QString &)
{
    return OpenView<Tfrm_TaxDeclarerInfoMgr>("ShowTaxorInfo");
}
static const SettingsEntry showTaxorInfo({"M9302-02-03-00-00", "办税人员信息", 30, &ShowTaxorInfo});
