/*
 * Builds the settings pages for the security type of declarations, the way of declaring and the
 * way of paying, with the exported functions that open them. Settings kept in the user
 * configuration are filed by the company's number, so each company has its own. The security page
 * also runs a countdown that keeps its save button disabled; Lock restores it, Tick advances it,
 * and the destructor stores what is left. The other two pages preselect the current choice, write
 * the new one and then call UpdatePaymentFunction.
 */
#include "DeclarePages.h"

#include "controls/fields/KRVComboBox.h"
#include "controls/forms/Handlers.h"
#include "frame/Items.h"
#include "frame/PaymentMenu.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "interfaces/host/IPlatformManager.h"
#include "interfaces/payment/IPayable.h"
#include "workbench/login/ModifySBMM.h"

#include <QFile>
#include <QFormLayout>
#include <QLabel>
#include <QXmlStreamReader>

namespace {

const QString PasswordType = QStringLiteral("0006"); // the one that can be chosen
const QString SubApp = QStringLiteral("M9");
const QString LockSection = QStringLiteral("PassWordWait");

QString Company()
{
    // Serves as the section name in Setting and WriteSetting and as the beginning of the key for
    // the lock, whose section is shared by the companies.
    return GlobalKjywrInfo()->KJYWRBM();
}

QString Setting(const char *key, const char *otherwise)
{
    return GlobalUserConfig()->ReadValue(Company(), QString::fromLatin1(key), QString::fromLatin1(otherwise));
}

void WriteSetting(const char *key, const QString &value)
{
    GlobalUserConfig()->WriteValue(Company(), QString::fromLatin1(key), value);
}

} // namespace

// Security

Tfrm_DeclareSecuritySet::Tfrm_DeclareSecuritySet()
    : TSettingsPage("frmDeclareSecuritySet"), m_types(new TKRVComboBox), m_time(new QLabel)
{
    m_types->setObjectName(QStringLiteral("cbbCertType"));
    m_types->setMaximumWidth(260);
    QFormLayout *form = AddForm();
    form->addRow(QStringLiteral("申报安全类型："), m_types);
    // Shown or hidden later, in showEvent, once it is known whether the list has an entry.
    m_modify =
        AddButton("btnModify", QStringLiteral("修改密码"), [] { ModifyDeclareCode(GlobalKjywrInfo(), nullptr); });
    m_save = AddButton("btnSave", QStringLiteral("保存"), [this] { Save(); });
    m_time->setObjectName(QStringLiteral("lblTime"));
    m_time->hide();
    Column()->addWidget(m_time);
    End();
    // Lock comes last because it may start the timer at once, and it uses the save button and the
    // label created above.
    m_timer.setInterval(1000);
    connect(&m_timer, &QTimer::timeout, this, &Tfrm_DeclareSecuritySet::Tick);
    Lock();
}

// The lock goes on while the page is closed.
Tfrm_DeclareSecuritySet::~Tfrm_DeclareSecuritySet()
{
    // The timer runs only during a lock, so an inactive one means there is nothing to carry over.
    // Otherwise the seconds left are stored with the present time, from which the next Lock
    // subtracts the time spent away.
    if (!m_timer.isActive())
        return;
    GlobalUserConfig()->WriteValue(LockSection, Company() + QStringLiteral("SBMMWaitSecond"),
                                   QString::number(m_seconds));
    GlobalUserConfig()->WriteValue(LockSection, Company() + QStringLiteral("SBMMLastWrongTime"),
                                   QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd hh:mm:ss")));
}

void Tfrm_DeclareSecuritySet::Lock()
{
    const auto read = [](const char *key) {
        return GlobalUserConfig()->ReadValue(LockSection, Company() + QLatin1String(key), {});
    };
    const QDateTime now = QDateTime::currentDateTime();
    const QDateTime last = QDateTime::fromString(read("SBMMLastWrongTime"), QStringLiteral("yyyy-MM-dd hh:mm:ss"));
    // Without a readable time nothing is subtracted and the stored wait counts in full. With 300
    // seconds stored 100 seconds ago, 200 remain. A missing wait reads as 0 and locks nothing.
    const qint64 passed = last.isValid() ? last.secsTo(now) : 0;
    m_seconds = passed < 0 ? 0 : static_cast<int>(read("SBMMWaitSecond").toInt() - passed);
    if (m_seconds <= 0)
        return;
    m_timer.start();
    m_save->setEnabled(false);
    m_time->show();
    // Tick takes one off before it writes the label. With 200 left this makes 201, and the label
    // starts at 3分20秒 instead of a second too low.
    ++m_seconds;
    Tick();
}

void Tfrm_DeclareSecuritySet::Tick()
{
    --m_seconds;
    // 75 seconds appear as 1分15秒.
    m_time->setText(QStringLiteral("%1分%2秒").arg(m_seconds / 60).arg(m_seconds % 60));
    if (m_seconds > 0)
        return;
    m_timer.stop();
    m_save->setEnabled(true);
    m_time->hide();
    // Clears the stored wait, as the next opening would otherwise count from the old value. The
    // destructor writes nothing after this, because the timer has stopped.
    GlobalUserConfig()->WriteValue(LockSection, Company() + QStringLiteral("SBMMWaitSecond"), QStringLiteral("0"));
}

void Tfrm_DeclareSecuritySet::showEvent(QShowEvent *event)
{
    TSettingsPage::showEvent(event);
    QString reason;
    if (m_loaded)
        return;
    // Loaded at the first showing and not in the constructor. After a failure m_loaded stays
    // false, so the next showing tries again.
    m_loaded = LoadTypes(reason);
    m_modify->setVisible(m_types->count() > 0); // declarations secured by a password
    if (m_loaded)
        return;
    // Queued, so that the message opens after the show event has been handled. The reason is
    // copied because the local is gone by then, and with this as the context the call is dropped
    // if the page is destroyed first.
    QMetaObject::invokeMethod(
        this, [reason] { GlobalUIService()->ShowInfo(reason); }, Qt::QueuedConnection);
}

bool Tfrm_DeclareSecuritySet::LoadTypes(QString &reason)
{
    // A second attempt must not add to what an earlier one left.
    m_types->clear();
    QFile file(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("AppComs/crypt/cryptConfig.xml"));
    if (!file.open(QIODevice::ReadOnly)) {
        reason = QStringLiteral("申报设置文件不存在");
        return false;
    }
    QXmlStreamReader xml(&file);
    if (xml.readNextStartElement()) {
        // Walks the children of the root, whatever the root is called. Each child must be a CRYPT,
        // in upper or lower case.
        while (xml.readNextStartElement()) {
            if (xml.name().compare(QLatin1String("CRYPT"), Qt::CaseInsensitive) != 0)
                return false;
            QHash<QString, QString> values;
            while (xml.readNextStartElement()) {
                // Taken before the text is read, since readElementText moves the reader on to the
                // end of the element. The loop relies on that position to find the next sibling.
                const QString name = xml.name().toString();
                values.insert(name, xml.readElementText());
            }
            // Other types in the file are read but not offered. The entry shows DESC and carries
            // the type as its data, which Save reads back.
            if (values.value(QStringLiteral("NAME")) == PasswordType)
                m_types->addItem(values.value(QStringLiteral("DESC")), PasswordType);
        }
    }
    // An error can turn up after entries were added, so the half-read list is emptied; showEvent
    // then hides the password button as well.
    if (xml.hasError()) {
        m_types->clear();
        reason = QStringLiteral("配置CryptConfig.xml文件非法，请检查！");
        return false;
    }
    // Brings the host to the one type offered here as soon as the page loads, without waiting for
    // Save.
    if (Setting("cryptType", "").compare(PasswordType, Qt::CaseInsensitive) != 0)
        GlobalPlatformManager()->SetDeclareSecurityType(SubApp, PasswordType);
    m_types->setCurrentIndex(0);
    return true;
}

void Tfrm_DeclareSecuritySet::Save()
{
    IPlatformManager *host = GlobalPlatformManager();
    const QString type = m_types->currentData().toString();
    // Writes back what was read, which leaves an existing value alone and puts an explicit 0 where
    // there was none.
    WriteSetting("qzaqyz", Setting("qzaqyz", "0"));
    // The type is empty when the list is. The host is called only for a real change, but the
    // message and the log entry below come either way.
    if (!type.isEmpty() && type != host->DeclareSecurityType(SubApp)) {
        HostKit()->SplashStatus(QStringLiteral("正在保存申报安全类型设置。"));
        host->SetDeclareSecurityType(SubApp, type);
        HostKit()->CloseSplash();
    }
    GlobalUIService()->ShowInfo(QStringLiteral("申报安全设置保存成功。"));
    GetGlobalVars()->WriteDKDJLog(QStringLiteral("用户设置申报安全类型为[%1]").arg(host->DeclareSecurityType(SubApp)));
}

// Mode

Tfrm_DeclareModeSet::Tfrm_DeclareModeSet()
    : TSettingsPage("frmDeclareModeSet"),
      m_media(
          new TChoicePanel("rbMediaDeclare", QStringLiteral("介质申报"),
                           QStringLiteral("未连接互联网时，可通过代扣代缴客户端软件完成申报表填写，并导出介质申报文件"
                                          "至办税服务厅申报，并拷贝申报反馈文件导入系统完成申报流程。"))),
      m_network(new TChoicePanel("rbNetDeclare", QStringLiteral("网络申报"),
                                 QStringLiteral("通过在线方式进行申报，请确认本地网络可正常连接税务局。")))
{
    AddChoices({m_network, m_media});
    AddButton("btnSave", QStringLiteral("保存"), [this] { DoSave(); });
    // Zero stands for declaring by media; any other value preselects the network.
    End();
    (GlobalKjywrInfo()->SBMS() != 0 ? m_network : m_media)->Choose();
}

void Tfrm_DeclareModeSet::DoSave()
{
    IKjywrInfo *company = GlobalKjywrInfo();
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    // The shared company object is changed in place before the update is known to succeed, so a
    // copy is needed to go back to.
    const Ref<IKjywrInfo> before = GetGlobalVars()->NewKjywrInfo();
    before->AssignFrom(company);
    company->SetSBMS(m_network->IsChosen() ? 1 : 0);
    company->SetGXSJ({});
    // Leaves only this update's errors for the message below.
    manager->ErrorInfo()->Clear();
    if (manager->Update(company, {}, GlobalUIService()->GetProgressView()) != 0) {
        // Puts back every field that AssignFrom covers, and the panels then follow the restored
        // mode, so that the page doesn't show a choice that wasn't saved.
        company->AssignFrom(before.Get());
        (company->SBMS() != 0 ? m_network : m_media)->Choose();
        return GlobalUIService()->ShowInfo(manager->ErrorInfo()->GetMessage());
    }
    GlobalUIService()->ShowInfo(QStringLiteral("修改成功！"));
    UpdatePaymentFunction();
    GetGlobalVars()->WriteDKDJLog(QStringLiteral("设置用户的申报模式为[%1]").arg(company->SBMS()));
}

// Payment

Tfrm_PayTaxModelSet::Tfrm_PayTaxModelSet()
    : TSettingsPage("frmPayTaxModelSet"),
      m_agreement(
          new TChoicePanel("rbSFXY", QStringLiteral("三方协议缴款（推荐）"),
                           QStringLiteral("单位、税务机关和银行已签订三方协议，申报成功后可直接在系统中缴款。"))),
      m_voucher(new TChoicePanel("rbYHD", QStringLiteral("“银行端查询缴税凭证”缴款"),
                                 QStringLiteral("打印《银行端查询缴税凭证》，在凭证的有效期内前往银行缴税。")))
{
    AddChoices({m_agreement, m_voucher});
    AddButton("tbtSave", QStringLiteral("保存"), [this] { Save(); });
    // Only a stored YHD preselects the voucher; a missing or different value gives the agreement.
    End();
    (Setting("PayTaxModel", "SFXY") == u"YHD" ? m_voucher : m_agreement)->Choose();
}

// Printed for the bank and still to be paid there. What can't be asked for stands in nobody's way.
static bool HasOpenVoucher()
{
    ITaxPayG3Manager *payments = GetTaxPayG3Manager();
    const auto vouchers = MakeRef<TItems>();
    // Tested from left to right: without the payment module or with an offline login nothing is
    // requested. A failed request also counts as no open voucher, so the change isn't held up.
    if (!payments || GetDKDJCompanyManager()->LoginKind() == lkOffline
        || payments->LoadIssuedVouchers(vouchers.Get(), GlobalSystemBusinessInfo()->SDYF(), true,
                                        GlobalUIService()->GetProgressView())
            != 0)
        return false;
    for (int index = 0; index < vouchers->GetCount(); ++index) {
        // One voucher in any state but expired is enough.
        if (vouchers->At<IPayOrder>(index)->StateCaption() != u"已过期")
            return true;
    }
    return false;
}

void Tfrm_PayTaxModelSet::Save()
{
    // The order keeps the request for vouchers to the one case that needs it, a change from
    // voucher to agreement. Saving the same choice or changing to the voucher asks nothing.
    if (m_agreement->IsChosen() && Setting("PayTaxModel", "SFXY") == u"YHD" && HasOpenVoucher()
        && !GlobalUIService()->Confirm(QStringLiteral("您已打印了《银行端查询缴税凭证》而未前往银行缴税，变更缴税方式将"
                                                      "无法获取欠税信息，确定要变更吗？")))
        return;
    WriteSetting("PayTaxModel", m_agreement->IsChosen() ? QStringLiteral("SFXY") : QStringLiteral("YHD"));
    // Called after the write, so that the new setting is already in place.
    UpdatePaymentFunction();
    GlobalUIService()->ShowInfo(QStringLiteral("修改成功！"));
}

// The exported name is also the text given to OpenView; keep the two alike, as in the functions
// below.
extern "C" TELQUIN_API int ShowDeclareSecuritySet(int, const QString &, QString &)
{
    return OpenView<Tfrm_DeclareSecuritySet>("ShowDeclareSecuritySet");
}
static const SettingsEntry showDeclareSecuritySet({"M9302-03-01-00-00", "申报安全设置", 40, &ShowDeclareSecuritySet});

extern "C" TELQUIN_API int ShowDeclareModeSet(int, const QString &, QString &)
{
    return OpenView<Tfrm_DeclareModeSet>("ShowDeclareModeSet");
}
static const SettingsEntry showDeclareModeSet({"M9302-03-02-00-00", "申报模式设置", 50, &ShowDeclareModeSet});

extern "C" TELQUIN_API int ShowPayTaxModeSet(int, const QString &, QString &)
{
    return OpenView<Tfrm_PayTaxModelSet>("ShowPayTaxModeSet");
}
static const SettingsEntry showPayTaxModeSet({"M9302-03-03-00-00", "缴款模式设置", 60, &ShowPayTaxModeSet});
