/*
 * Builds the pages of the registration wizard on a common base and carries out what they save. The
 * first registers a company, removes the others and enters the new one. The second shows data read
 * through global objects, and the third stores the operator and then makes him known to the host.
 * The last turns its controls into a settings string for automatic backups. InitFrame refreshes a
 * page when it comes up, and SaveInfo decides whether the wizard may go on.
 */
#include "RegisterSteps.h"

#include "TaxNumber.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVControlMsgHint.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/style/Look.h"
#include "frame/Log.h"
#include "frame/Module.h"
#include "frame/services/Backups.h"
#include "frame/services/CZYManager.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfos.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/host/IPlatformManager.h"

#include <QBoxLayout>
#include <QDir>
#include <QFormLayout>
#include <QLabel>
#include <QSpinBox>

#include <cmath>

namespace {

// The number also stands in the text of the message in CountFault, so change both together.
constexpr int MostCopies = 100;

} // namespace

// Sets a column of fixed width in the middle of the page, with the note on top and the form below.
// The stretch at the end takes up spare height, so the rows stay together at the top. Derived
// pages add their rows through Form().
TFrameRegBase::TFrameRegBase(const QString &note) : m_form(new QFormLayout)
{
    constexpr int width = 520;
    auto *column = new QWidget;
    column->setFixedWidth(width);
    auto *rows = new QVBoxLayout(column);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(20);
    auto *label = new QLabel(note);
    label->setWordWrap(true);
    label->setFont(Look::Font(16, true));
    rows->addWidget(label);
    rows->addLayout(m_form);
    rows->addStretch();
    m_form->setHorizontalSpacing(12);
    m_form->setVerticalSpacing(14);
    m_form->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(column, 0, Qt::AlignHCenter);
}

// Company

TFrameBaseInfo_STD::TFrameBaseInfo_STD() : TFrameRegBase(QStringLiteral("请录入单位信息")), m_number(new TTaxNumber)
{
    Form()->addRow(m_number);
}

void TFrameBaseInfo_STD::InitFrame()
{
    m_number->setFocus();
}

// The companies of before leave the list only now, when there is a new one in their place.
bool TFrameBaseInfo_STD::SaveInfo()
{
    // Null means that no company was registered. The old ones are then still untouched, as nothing
    // is removed before this point.
    const Ref<IKjywrInfo> company = m_number->Register();
    if (!company) {
        GlobalPlatformManager()->RegistrationFailed();
        return false;
    }
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    // Runs from the end, so that a removal doesn't shift the entries still to be visited: with
    // three companies the order is 2, 1, 0. Counting up would skip the neighbour of each one
    // removed.
    for (int index = manager->Companies()->Count() - 1; index >= 0; --index) {
        // Compared by id, which spares the new company even if the list holds it as another
        // object.
        if (IKjywrInfo *other = manager->Companies()->Item(index); other->KJYWRID() != company->KJYWRID())
            manager->Remove(other, false, QStringLiteral("YXBZ=0;"));
    }
    // Sent before Enter, so the wizard has the company even when entering it fails.
    emit Registered(company.Get());
    // A failure here is only shown. The registration stands, and the page still counts as saved.
    if (!manager->Enter(company.Get(), QStringLiteral("IgnoreLogin=1;"), GlobalUIService()->GetProgressView()))
        GlobalUIService()->ShowInfo(manager->ErrorInfo()->GetMessage());
    return true;
}

// Handling data

TframeTaxInfo::TframeTaxInfo()
    : TFrameRegBase(QStringLiteral("已获取以下办税信息")), m_name(AddLabel("lblNsrmc", QStringLiteral("单位名称："))),
      m_place(AddLabel("lblSZD", QStringLiteral("所在地："))),
      m_validity(AddLabel("lblYXQQ", QStringLiteral("办税信息有效期："))),
      m_wage(AddLabel("lblNPJGZ", QStringLiteral("年平均工资（元）："))),
      m_fund(AddLabel("lblYGJJJCSX", QStringLiteral("公积金每月扣除上限（元）：")))
{ }

// Appends one row to the form. The constructor calls it from its initialisers, which run in the
// order the members are declared in the class, so that order is also the order of the rows. Plain
// text keeps a name containing markup characters as it is.
QLabel *TframeTaxInfo::AddLabel(const char *name, const QString &caption)
{
    auto *label = new QLabel;
    label->setObjectName(QString::fromLatin1(name));
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    Form()->addRow(caption, label);
    return label;
}

void TframeTaxInfo::InitFrame()
{
    // Takes dates with or without hyphens and drops a time behind them: "2024-01-31 00:00:00"
    // becomes "20240131" and is shown as 2024-01-31. A year of 9999 stands for no end and is shown
    // as such; text that isn't a date gives an empty string.
    const auto date = [](const QString &text) {
        const QDate day = QDate::fromString(QString(text).remove(QLatin1Char('-')).left(8), QStringLiteral("yyyyMMdd"));
        const bool open = text.startsWith(QLatin1String("9999"));
        return open ? QStringLiteral("长期") : day.toString(Qt::ISODate);
    };

    // Read afresh each time the page comes up, so after going back and registering another company
    // the page shows the data of the one that is current then.
    const IKjywrInfo *company = GlobalKjywrInfo();
    const QString month = GlobalSystemBusinessInfo()->SDYF();
    const Ref<IZHCSCodeDict> parameters = GetZHCSCodeDict();
    // The host's region comes first; the company's own code, cut to its first four characters,
    // fills in when the host has none.
    QString region = GlobalPlatformManager()->RegionCode().trimmed();
    if (region.isEmpty())
        region = company->XZQH().left(4);
    m_name->setText(company->KJYWRMC());
    // Short codes are filled up with zeros on the right, "11" to "1100", while longer ones pass
    // unchanged. An empty code is caught first, as it would otherwise be looked up as "0000".
    m_place->setText(region.isEmpty() ? QString()
                                      : GetXZQHDMCodeDict()->GetFullName(region.leftJustified(4, QLatin1Char('0'))));
    m_validity->setText(QStringLiteral("%1 至 %2")
                            .arg(date(parameters->GetDDZGPJGZ_YXQQ(month)), date(parameters->GetDDZGPJGZ_YXQZ(month))));
    m_wage->setText(parameters->GetDDZGNDPJGZ().ToText());
    m_fund->setText(parameters->GetZYKCGJJ().ToText());
    // The caption is a widget of its own in the form, so it has to be hidden along with the value.
    Form()->labelForField(m_fund)->setVisible(GlobalSysConfig()->CheckZFGJJSX());
    m_fund->setVisible(GlobalSysConfig()->CheckZFGJJSX());
}

// Operator

TframeTaxorCollect::TframeTaxorCollect()
    : TFrameRegBase(QStringLiteral("请录入备案办税人员信息")),
      m_name(AddEdit("edt_XM", QStringLiteral("* 姓名："), 20)),
      m_mobile(AddEdit("edt_SJ", QStringLiteral("* 手机："), 11)),
      m_telephone(AddEdit("edt_GDDH", QStringLiteral("固定电话："), 30)),
      m_address(AddEdit("edt_LXDZ", QStringLiteral("联系地址："), 200))
{
    m_address->SetTabOnEnter(false); // the default button instead
    AllowKeys(m_mobile, QStringLiteral("0123456789"));
    AllowKeys(m_telephone, QStringLiteral("0123456789-"));
}

TKRVEdit *TframeTaxorCollect::AddEdit(const char *name, const QString &caption, int maxLength)
{
    auto *edit = new TKRVEdit;
    edit->setObjectName(QString::fromLatin1(name));
    edit->setMaxLength(maxLength);
    Form()->addRow(caption, edit);
    return edit;
}

// Loads what the operator manager holds whenever the page comes up, so text that was typed but
// never saved is replaced.
void TframeTaxorCollect::InitFrame()
{
    ICZYManager *person = GetCZYManager();
    m_name->setText(person->Name());
    m_mobile->setText(person->Mobile());
    m_telephone->setText(person->Telephone());
    m_address->setText(person->Address());
    m_name->setFocus();
}

// Looks only for the two mandatory fields, with blanks not counting as input. Any closer check of
// the content is left to the manager's Verify.
bool TframeTaxorCollect::CheckInput()
{
    if (m_name->text().trimmed().isEmpty())
        return Refuse(m_name, QStringLiteral("请输入姓名。"));
    if (m_mobile->text().trimmed().isEmpty())
        return Refuse(m_mobile, QStringLiteral("请输入手机号码。"));
    return true;
}

// Stores in a fixed order: the fields go into the manager, Verify judges what it now holds, Save
// writes it, and only then does the host hear of the operator. Verify and Save both report success
// as 0.
bool TframeTaxorCollect::SaveInfo()
{
    if (!CheckInput())
        return false;
    ICZYManager *person = GetCZYManager();
    person->SetName(m_name->text().trimmed());
    person->SetMobile(m_mobile->text().trimmed());
    person->SetTelephone(m_telephone->text().trimmed());
    person->SetAddress(m_address->text().trimmed());
    person->PrepareSave(1);
    QString field;
    // Verify names the field at fault. "SJ" leads to the mobile number; for any other name the
    // message appears at the name field.
    if (person->Verify(field) != 0)
        return Refuse(field == u"SJ" ? m_mobile : m_name, person->ErrorInfo()->GetMessage());
    if (person->Save() != 0)
        return Refuse(m_name, person->ErrorInfo()->GetMessage());
    return HandOver();
}

// Updates the host's current user if there is one, and otherwise adds the operator as a new user
// for the current company.
bool TframeTaxorCollect::HandOver()
{
    ICZYManager *person = GetCZYManager();
    IPlatformManager *host = GlobalPlatformManager();
    const QString role = QStringLiteral("admin");
    // The result of the update is dropped on purpose, so a host that refuses it doesn't hold up
    // the wizard.
    if (const HostUser user = host->CurrentUser(); !user.id.isEmpty()) {
        QString parameters = QStringLiteral("SyncType=2;VerifyMobile=2");
        (void)host->UpdateUser(user.id, person->Mobile(), person->Name(), role, person->Address(), parameters);
        return true;
    }
    const QString company = QString::number(GlobalKjywrInfo()->KJYWRID());
    // Two failures are told apart: a code other than 0 keeps the user on the page, though the
    // operator is already saved, while an exception is only logged and the wizard goes on.
    try {
        if (host->AddUser(person->Mobile(), person->Name(), role, person->Address(), company,
                          QStringLiteral("SyncType=2"))
            != 0)
            return Refuse(m_name, QStringLiteral("新增办税员信息失败。"));
    } catch (const std::exception &exception) { // the operator is stored; the host can do without
        LogMessage(QStringLiteral("单企业新增办税员信息失败。") + QString::fromUtf8(exception.what()));
    }
    return true;
}

// Backup

TframeDBBackup::TframeDBBackup()
    : TFrameRegBase(QStringLiteral("请设置数据自动备份")), m_enabled(new TKRVCheckBox), m_remind(new TKRVCheckBox),
      m_keepLast(new TKRVCheckBox), m_count(new QSpinBox), m_folder(new TKRVEdit)
{
    m_enabled->setObjectName(QStringLiteral("chkAutoBackup"));
    m_enabled->setText(QStringLiteral("启动自动备份"));
    // This, the limit of 10 copies and the reminder left off are the defaults; they hold unless
    // ShowSettings finds stored settings at the end.
    m_enabled->setChecked(true);
    m_remind->setObjectName(QStringLiteral("chkBackupTip"));
    m_remind->setText(QStringLiteral("自动备份前提醒"));
    m_keepLast->setObjectName(QStringLiteral("chkAutoDel"));
    m_keepLast->setText(QStringLiteral("自动备份只保留最后"));
    m_keepLast->setChecked(true);
    m_count->setObjectName(QStringLiteral("edtNum"));
    // Wider than the 1 to 100 that CountFault accepts, so that a wrong number can be entered and
    // answered with a message. A narrower range would keep the spin box from ever holding one.
    m_count->setRange(0, 999);
    m_count->setValue(10);
    m_count->setAccessibleName(QStringLiteral("保留的备份份数"));
    m_folder->setObjectName(QStringLiteral("edt_Path"));
    m_folder->setReadOnly(true);
    m_folder->setText(QDir::toNativeSeparators(GetBackups()->Folder()));
    m_folder->setCursorPosition(0);
    auto *choose = new TKRVSpeedButton(QStringLiteral("选择"));
    choose->setObjectName(QStringLiteral("btnLeft"));
    choose->SetButtonKind(TKRVSpeedButton::mbkCancel);

    auto *folder = new QHBoxLayout;
    folder->setSpacing(Look::Gap);
    folder->addWidget(m_folder, 1);
    folder->addWidget(choose);
    auto *copies = new QHBoxLayout;
    copies->setSpacing(Look::Gap);
    copies->addWidget(m_keepLast);
    copies->addWidget(m_count);
    copies->addWidget(new QLabel(QStringLiteral("份数据")));
    copies->addStretch();
    Form()->addRow(m_enabled);
    Form()->addRow(m_remind);
    Form()->addRow(QStringLiteral("备份目录："), folder);
    Form()->addRow(copies);

    // Turning backups off greys out what depends on them. These connections must exist before
    // ShowSettings runs, or stored settings with backups off would leave the controls enabled.
    for (QWidget *widget : {static_cast<QWidget *>(m_remind), static_cast<QWidget *>(m_keepLast),
                            static_cast<QWidget *>(m_count), static_cast<QWidget *>(choose)})
        connect(m_enabled, &QCheckBox::toggled, widget, &QWidget::setEnabled);
    for (TKRVCheckBox *box : {m_enabled, m_remind, m_keepLast})
        box->SetTabOnEnter(false); // the default button instead
    m_folder->SetTabOnEnter(false);

    auto *hint = new TControlMsgHint(m_count);
    // The hint goes as soon as the number changes; the number is judged again only when editing
    // ends, not at every digit.
    connect(m_count, &QSpinBox::valueChanged, hint, &QWidget::hide);
    connect(m_count, &QSpinBox::editingFinished, this, [this, hint] {
        if (const QString fault = CountFault(); !fault.isEmpty())
            hint->PopupFollowing(fault, m_count);
    });
    connect(choose, &QAbstractButton::clicked, this, [this] {
        // Starts as the present folder and is taken over only if the choice was confirmed.
        QString path = m_folder->text();
        if (GlobalUIService()->SelectFolder(path, QStringLiteral("选择目录")))
            m_folder->setText(QDir::toNativeSeparators(path));
    });
    ShowSettings(GetBackups()->Settings());
}

// Puts stored settings into the controls. The folder isn't among them here, as the constructor
// takes it from the backup service.
void TframeDBBackup::ShowSettings(const QString &settings)
{
    if (settings.isEmpty())
        return; // the usual ones stand already
    const auto value = [&](const char *name) { return GetParamValue(settings, QString::fromLatin1(name)); };
    // Only "1" switches a flag on; any other text, or none, switches it off.
    m_enabled->setChecked(value("Enable") == QLatin1String("1"));
    m_remind->setChecked(value("HintWhenBak") == QLatin1String("1"));
    m_keepLast->setChecked(value("AutoDelete") == QLatin1String("1"));
    // Text that isn't a number becomes 0, which CountFault turns down when the page is saved.
    m_count->setValue(value("SaveLastCnt").toInt());
}

// Writes the string whose flags and count ShowSettings reads back, such as
// Enable=1;HintWhenBak=0;BackupPath=D:\Backup;AutoDelete=1;SaveLastCnt=10. The names must match in
// both places.
QString TframeDBBackup::Settings() const
{
    const auto flag = [](const QCheckBox *box) { return box->isChecked() ? QStringLiteral("1") : QStringLiteral("0"); };
    // All values go in with a single arg call, so a folder name containing something like %4 isn't
    // mistaken for a placeholder.
    return QStringLiteral("Enable=%1;HintWhenBak=%2;BackupPath=%3;AutoDelete=%4;SaveLastCnt=%5")
        .arg(flag(m_enabled), flag(m_remind), m_folder->text(), flag(m_keepLast), QString::number(m_count->value()));
}

// Serves both the hint beside the field and the check on saving: 0 and 101 each give a message, 1
// and 100 give none.
QString TframeDBBackup::CountFault() const
{
    return m_count->value() == 0        ? QStringLiteral("备份的数据需要大于0份，请修改")
        : m_count->value() > MostCopies ? QStringLiteral("备份的数据不能大于100份，请修改")
                                        : QString();
}

// Everything that can be refused is asked or checked before the host gets the settings, so a
// refusal up to there changes nothing.
bool TframeDBBackup::SaveInfo()
{
    if (!m_enabled->isChecked()
        && !GlobalUIService()->Confirm(
            QStringLiteral("您未启用【自动备份】功能，若数据丢失或损坏，将无法恢复。是否确定不启用该功能？")))
        return false;
    if (const QString fault = CountFault(); !fault.isEmpty())
        return Refuse(m_count, fault);
    // The semicolon separates the entries of the settings string, so the rest of the path would be
    // read as another entry.
    if (m_folder->text().contains(QLatin1Char(';'))) // it would end there
        return Refuse(m_folder, QStringLiteral("备份目录的名称不能包含分号，请重新选择。"));
    // A refusal by the host is reported at the folder field and keeps the user on the page.
    if (!HostKit()->SetAutoDBSaveRestoreEx(Settings()))
        return Refuse(m_folder, QStringLiteral("备份目录无法写入，请重新选择。"));
    // Written only once the host has accepted the settings.
    GlobalUserConfig()->WriteValue(QStringLiteral("SysConfig"), QStringLiteral("DBBackupTip"), QStringLiteral("1"));
    return true;
}
