/*
 * Builds four settings pages and the exported functions that open them. Each constructor reads the
 * current state from global services, fills the page and calls End() after its last button is
 * added. The three pages that store something have a Save, which checks the input, writes through
 * a service and reports the outcome in a message. Nothing is cached between openings: a page reads
 * its values anew when it is constructed. The static entries next to the open functions tie each
 * of them to a code and a caption.
 */
#include "CompanyPages.h"

#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "workbench/companies/Departments.h"

#include <QDir>
#include <QFormLayout>
#include <QLabel>
#include <QStandardPaths>
#include <QTemporaryFile>

// Company

Tfrm_CompanyInfo::Tfrm_CompanyInfo() : TSettingsPage("frmCompanyInfo")
{
    const IKjywrInfo *company = GlobalKjywrInfo();
    QFormLayout *form = AddForm();
    // Captures the form pointer by value. The object name is the only handle to a row afterwards,
    // since the label isn't kept in a member.
    const auto add = [form](const char *name, const QString &caption, const QString &text) {
        auto *value = new QLabel(text.isEmpty() ? QStringLiteral("--") : text);
        value->setObjectName(QString::fromLatin1(name));
        // Without this QLabel guesses the format, and a name or address that looks like markup
        // would be rendered instead of shown as it is written.
        value->setTextFormat(Qt::PlainText);
        value->setWordWrap(true);
        value->setTextInteractionFlags(Qt::TextSelectableByMouse);
        form->addRow(caption, value);
    };
    add("edtKJYWRBM", QStringLiteral("纳税人识别号："), company->KJYWRBM());
    add("edtKJYWRMC", QStringLiteral("单位名称："), company->KJYWRMC());
    add("edtZGSWJG", QStringLiteral("主管税务机关："), company->ZGSWJGMC());
    add("edtZGSWSKFJ", QStringLiteral("主管税务所(科、分局)："), company->ZGSWSKFJ_MC());
    add("edtFDDBR", QStringLiteral("法定代表人（或单位负责人）："), company->FRDB());
    add("edtCWFZR", QStringLiteral("财务负责人："), company->CWFZR());
    add("edtTrade", QStringLiteral("行业："), company->HYMC());
    add("edtForm", QStringLiteral("企业类型："), company->JJLXMC());
    add("edtAddr", QStringLiteral("地址："), company->LXDZ());
    add("edtPostCode", QStringLiteral("邮政编码："), company->YZBM());
    // With other values m_department stays null. Save reads it without a test, which holds because
    // the button that calls Save is created in this same branch.
    if (company->FBMSBBABZ() == 1) {
        m_department = new TKRVEdit;
        m_department->setObjectName(QStringLiteral("edtBMBH"));
        m_department->setMaximumWidth(120);
        TakeDepartmentNumber(m_department);
        m_department->setText(company->BMBH());
        form->addRow(QStringLiteral("部门编号："), m_department);
        AddButton("btnSave", QStringLiteral("保存"), [this] { Save(); });
    }
    End();
}

void Tfrm_CompanyInfo::Save()
{
    // Refusals come first, each with its own message: an empty number, then a number that
    // DepartmentNumberFault objects to. Only then is the user asked to confirm, and only when the
    // number differs from the stored one. Saving the same number again goes through without a
    // question.
    IUIService *ui = GlobalUIService();
    IKjywrInfo *company = GlobalKjywrInfo();
    const QString number = m_department->text().trimmed();
    if (number.isEmpty())
        return ui->ShowInfo(QStringLiteral("请输入部门编号。"));
    if (const QString fault = DepartmentNumberFault(number); !fault.isEmpty())
        return ui->ShowInfo(fault);
    if (number != company->BMBH()
        && !ui->Confirm(
            QStringLiteral("综合所得税款计算时，仅支持获取相同部门编号的往期累计数，请确认是否继续修改部门编号？")))
        return;
    // SetValue is called on the same string for each pair, so one update carries all three
    // columns. With the number 0012, both BMBH and BMMC get 0012, and FBMSBSFQY gets 1.
    QString columns;
    for (const auto &[name, value] : {std::pair("BMBH", number), {"BMMC", number}, {"FBMSBSFQY", QStringLiteral("1")}})
        GetBaseFuncs()->SetValue(columns, QString::fromLatin1(name), value);
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    // Zero means success here; after another result the manager's own error text is shown.
    const bool saved = manager->UpdateColumns(company, columns) == 0;
    ui->ShowInfo(saved ? QStringLiteral("保存成功。") : manager->ErrorInfo()->GetMessage());
}

// Deductions

TFrm_ZXFJKCDownload::TFrm_ZXFJKCDownload() : TSettingsPage("frmZXFJKCDownload")
{
    AddText(QStringLiteral("注意事项："), true);
    AddText(QStringLiteral("1、本功能将从税务局下载并更新系统中全部员工的专项附加扣除信息。"));
    AddText(QStringLiteral("2、税务局的数据会有一至三天的延迟，如果未下载到信息，请改日再试。"));
    AddText(QStringLiteral("3、采集来源为纳税人的信息，将被本次下载的信息替换。"));
    auto *agree = new TKRVCheckBox;
    agree->setObjectName(QStringLiteral("chkEnter"));
    agree->setText(QStringLiteral("我已清楚上述提醒内容，确认要下载更新。"));
    Column()->addWidget(agree);
    QAbstractButton *enter = AddButton("btnEnter", QStringLiteral("确认"), [] {
        // Looked up at the click and not when the page is built, so the page opens without the
        // module too and says so only when it is needed.
        IKRV_ZXFJKC_CategoryManager *manager = GetZXFJKCCategoryManager();
        if (!manager)
            return GlobalUIService()->ShowInfo(QStringLiteral("专项附加扣除模块未安装。"));
        (void)manager->Download(QStringLiteral("QL=1;"), GlobalUIService()->GetProgressView());
        ShowErrorInfoResult(QStringLiteral("下载结果"), manager->GetErrorInfo(), QStringLiteral("关闭"));
    });
    // The toggled signal comes only when the tick changes, so the starting state has to be set by
    // hand to match the empty box.
    enter->setEnabled(false);
    connect(agree, &QAbstractButton::toggled, enter, &QWidget::setEnabled);
    End();
}

// Sums of earlier months

Tfrm_TaxBaseSource::Tfrm_TaxBaseSource()
    : TSettingsPage("frmTaxBaseSource"),
      m_online(new TChoicePanel("rbNet", QStringLiteral("在线算税"),
                                QStringLiteral("通过网络从税务局获取往期申报数据，进行累计预扣预缴税款的计算。"))),
      m_local(new TChoicePanel("rbLocal", QStringLiteral("离线算税"),
                               QStringLiteral("无需网络，从本地系统中获取往期申报数据，进行累计预扣预缴税款的计算。")))
{
    AddText(QStringLiteral("综合所得预扣预缴累计算税方式："), true);
    AddChoices({m_online, m_local});
    AddButton("btnConfirm", QStringLiteral("确定"), [this] { Save(); });
    End();
    // Without the module the online choice is shown as the preset, and Save then refuses.
    IYKYJPreviousTaxManager *previous = GetYKYJPreviousTaxManager();
    (!previous || previous->IsOnline() ? m_online : m_local)->Choose();
}

void Tfrm_TaxBaseSource::Save()
{
    // The value of SBBZ at which the month is left alone.
    constexpr int declared = 2;
    IUIService *ui = GlobalUIService();
    IYKYJPreviousTaxManager *previous = GetYKYJPreviousTaxManager();
    if (!previous)
        return ui->ShowInfo(QStringLiteral("综合所得模块未安装。"));
    // Choosing what is already set ends here, so the notice about computing again and the download
    // below happen only on a real change, in either direction.
    if (previous->IsOnline() == m_online->IsChosen())
        return ui->ShowInfo(QStringLiteral("设置成功。"));
    // Stored before the download, and not taken back if that fails: the new mode stays and the
    // user sees the error.
    previous->SetOnline(m_online->IsChosen());
    ui->ShowInfo(QStringLiteral("保存成功，算税方式发生变化，请自行确认当前未申报的综合所得申报表是否需重新算税。"));
    IKRV_YKYJ_CategoryManager *incomes = GetYKYJCategoryManager();
    IKRV_YKYJ_DeclareManager *declaration = incomes ? incomes->GetYKYJDeclareManager() : nullptr;
    const QString month = declaration ? declaration->GetSDYF() : QString();
    // The length test also guards the pointers: without a manager or a declaration the month is
    // empty, and the condition is decided before declaration is used. 202401 stops here, as
    // January has no earlier months in its year; 202403 goes on unless it is declared already.
    if (month.size() != 6 || month.endsWith(QLatin1String("01")) || declaration->GetDeclareInfo()->SBBZ() == declared)
        return;
    const auto managers = incomes->GetTaxItemManagers();
    // One category with rows is enough. With none there is nobody to fetch sums for, and the
    // download is spared.
    const bool hasRows = std::any_of(managers.begin(), managers.end(),
                                     [](IKRV_YKYJ_TaxItemManager *manager) { return manager->GetCurrentRC() > 0; });
    if (hasRows && previous->Download(ui->GetProgressView()) != 0)
        ui->ShowInfo(previous->GetErrorInfo()->GetMessage());
}

// Amendments

static const QString BackupSection = QStringLiteral("SysConfig");

static bool IsAmendBackupOn()
{
    // A missing value counts as on, so the export works until somebody switches it off.
    return GlobalUserConfig()->ReadValue(BackupSection, QStringLiteral("AmendBackup"), QStringLiteral("1")) == u"1";
}

Tfrm_AmendBackup::Tfrm_AmendBackup()
    : TSettingsPage("frmAmendBackup"), m_enabled(new TKRVCheckBox), m_folder(new TKRVEdit)
{
    AddText(
        QStringLiteral("启用本功能后，更正某一税款所属月份的综合所得申报表时，如果后续月份已经申报，系统会自动将更正"
                       "前的申报表导出为Excel文件。"));
    m_enabled->setObjectName(QStringLiteral("chkBackup"));
    m_enabled->setText(QStringLiteral("启用往期更正申报自动导出功能"));
    m_enabled->setChecked(IsAmendBackupOn());
    Column()->addWidget(m_enabled);
    m_folder->setObjectName(QStringLiteral("edtPath"));
    // An empty path isn't stored as such; the field then offers the desktop, which is written only
    // by Save.
    const QString folder = GlobalUserConfig()->ReadValue(BackupSection, QStringLiteral("AmendBackupPath"), {});
    m_folder->setText(folder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::DesktopLocation) : folder);
    // Shows the beginning of a long path instead of its end.
    m_folder->setCursorPosition(0);
    auto *choose = new TKRVSpeedButton(QStringLiteral("选择"));
    choose->setObjectName(QStringLiteral("btnSelect"));
    choose->SetButtonKind(TKRVSpeedButton::mbkCancel);
    auto *line = new QHBoxLayout;
    line->setSpacing(Look::Gap);
    line->addWidget(new QLabel(QStringLiteral("备份路径选择：")));
    line->addWidget(m_folder, 1);
    line->addWidget(choose);
    Column()->addLayout(line);
    AddButton("btnSave", QStringLiteral("保存"), [this] { Save(); });
    End();
    connect(choose, &QAbstractButton::clicked, this, [this] {
        // The same variable is the starting folder and receives the choice. On Windows a chosen
        // D:/Copies appears in the field as D:\Copies\.
        QString path = m_folder->text();
        if (GlobalUIService()->SelectFolder(path, QStringLiteral("选择目录"), path))
            m_folder->setText(QDir::toNativeSeparators(path + QLatin1Char('/')));
    });
}

bool Tfrm_AmendBackup::Save()
{
    const QDir folder(m_folder->text());
    // Nothing is created yet: the file appears only with open(), under a name in which the X's are
    // replaced, and it is removed again when probe goes out of scope.
    QTemporaryFile probe(folder.filePath(QStringLiteral("XXXXXX")));
    // The tick is tested first, so switching the export off neither creates the folder nor fails
    // on a bad path. Otherwise mkpath creates the missing folders, and opening the probe shows
    // whether a file can really be written there.
    if (m_enabled->isChecked() && !(folder.mkpath(QStringLiteral(".")) && probe.open())) {
        GlobalUIService()->ShowInfo(QStringLiteral("该文件夹不能用于备份：") + WriteFault(probe.fileTemplate()));
        m_folder->setFocus();
        return false;
    }
    GlobalUserConfig()->WriteValue(BackupSection, QStringLiteral("AmendBackup"),
                                   m_enabled->isChecked() ? QStringLiteral("1") : QStringLiteral("0"));
    // The path is kept even when the export is off, so it is there again when somebody turns it
    // on.
    GlobalUserConfig()->WriteValue(BackupSection, QStringLiteral("AmendBackupPath"), m_folder->text());
    GlobalUIService()->ShowInfo(QStringLiteral("保存成功。"));
    return true;
}

bool Tfrm_AmendBackup::CanClose()
{
    // Declining the question returns true and leaves the stored settings as they were. Accepting
    // returns the result of Save, so an unusable folder gives false here.
    if (m_enabled->isChecked() != IsAmendBackupOn()
        && GlobalUIService()->Confirm(QStringLiteral("当前界面数据有变动，是否保存？")))
        return Save();
    return true;
}

// C linkage keeps the exported name unmangled. The parameters are unnamed because nothing in them
// is used.
extern "C" TELQUIN_API int ShowCompanyInfo(int, const QString &, QString &)
{
    return OpenView<Tfrm_CompanyInfo>("ShowCompanyInfo");
}
static const SettingsEntry showCompanyInfo({"M9302-02-01-00-00", "单位信息", 10, &ShowCompanyInfo});

extern "C" TELQUIN_API int ShowDownLoadZXFJKC(int, const QString &, QString &)
{
    return OpenView<TFrm_ZXFJKCDownload>("ShowDownLoadZXFJKC");
}
static const SettingsEntry showDownLoadZXFJKC({"M9302-04-01-00-00", "专项附加扣除下载", 90, &ShowDownLoadZXFJKC});

extern "C" TELQUIN_API int ShowTaxBaseSetting(int, const QString &, QString &)
{
    return OpenView<Tfrm_TaxBaseSource>("ShowTaxBaseSetting");
}
static const SettingsEntry showTaxBaseSetting({"M9302-03-04-00-00", "算税方式设置", 70, &ShowTaxBaseSetting});

extern "C" TELQUIN_API int ShowAmendBackupSetting(int, const QString &, QString &)
{
    return OpenView<Tfrm_AmendBackup>("ShowAmendBackupSetting");
}
static const SettingsEntry showAmendBackupSetting({"M9302-03-05-00-00", "更正申报备份", 80, &ShowAmendBackupSetting});
