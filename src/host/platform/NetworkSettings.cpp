#include "NetworkSettings.h"

#include "HostSettings.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/InterfacedObject.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/UIService.h"
#include "interfaces/globals/INetManager.h"
#include "platform/system/UserSecrets.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QSpinBox>

namespace {

QVariant Setting(const char *name)
{
    return HostSettings().value(QLatin1String("Proxy/") + QLatin1String(name));
}

class TProxySettings final : public TInterfacedObject, public IProxySettings {
public:
    bool InUse() const override { return Setting("InUse").toBool(); }
    int Kind() const override { return Setting("Kind").toInt(); }
    QString Password() const override { return UserSecrets::Decrypt(Setting("Password").toString()); }
    int Port() const override { return Setting("Port").toInt(); }
    QString Address() const override { return Setting("Address").toString(); }
    QString User() const override { return Setting("User").toString(); }
};

} // namespace

Ref<IProxySettings> NewProxySettings()
{
    return Ref<IProxySettings>(new TProxySettings);
}

void EditNetworkSettings()
{
    const TProxySettings current;
    Tfrm_CustomedDlg dialog(QStringLiteral("frmNetConfig"));
    dialog.setWindowTitle(QStringLiteral("网络设置"));
    auto *inUse = new QCheckBox(QStringLiteral("使用代理服务器"));
    auto *kind = new QComboBox;
    kind->addItems({QStringLiteral("HTTP"), QStringLiteral("SOCKS 5")});
    auto *address = new QLineEdit(current.Address());
    auto *port = new QSpinBox;
    port->setRange(0, 65535);
    auto *user = new QLineEdit(current.User());
    auto *password = new QLineEdit(current.Password());
    password->setEchoMode(QLineEdit::Password);
    inUse->setObjectName(QStringLiteral("chkProxy"));
    address->setObjectName(QStringLiteral("edtAddress"));
    port->setObjectName(QStringLiteral("edtPort"));
    password->setObjectName(QStringLiteral("edtPassword"));

    auto *form = new QFormLayout(dialog.Body());
    form->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    form->setVerticalSpacing(12);
    form->addRow(inUse);
    form->addRow(QStringLiteral("类型："), kind);
    form->addRow(QStringLiteral("地址："), address);
    form->addRow(QStringLiteral("端口："), port);
    form->addRow(QStringLiteral("用户名："), user);
    form->addRow(QStringLiteral("密码："), password);
    dialog.SetBodySize({420, 290});
    for (QWidget *field : std::initializer_list<QWidget *>{kind, address, port, user, password}) {
        field->setEnabled(current.InUse());
        QObject::connect(inUse, &QCheckBox::toggled, field, &QWidget::setEnabled);
    }
    inUse->setChecked(current.InUse());
    kind->setCurrentIndex(current.Kind());
    port->setValue(current.Port());
    QObject::connect(dialog.AddButton("btnOK", QStringLiteral("确定")), &QAbstractButton::clicked, &dialog, [&] {
        if (inUse->isChecked() && (address->text().trimmed().isEmpty() || port->value() == 0))
            return GetUIService()->ShowInfo(QStringLiteral("请输入代理服务器的地址和端口。"));
        dialog.accept();
    });
    QObject::connect(dialog.AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose),
                     &QAbstractButton::clicked, &dialog, &QDialog::reject);
    if (dialog.ShowModal() != mrOk)
        return;

    QSettings &settings = HostSettings();
    settings.beginGroup(QStringLiteral("Proxy"));
    settings.setValue(QStringLiteral("InUse"), inUse->isChecked());
    settings.setValue(QStringLiteral("Kind"), kind->currentIndex());
    settings.setValue(QStringLiteral("Address"), address->text().trimmed());
    settings.setValue(QStringLiteral("Port"), port->value());
    settings.setValue(QStringLiteral("User"), user->text().trimmed());
    settings.setValue(QStringLiteral("Password"),
                      password->text().isEmpty() ? QString() : UserSecrets::Encrypt(password->text()));
    settings.endGroup();
    // Whoever can't log in without a proxy must not have to start the program again.
    for (INetManager *manager : {GetGlobalVars()->GetNetManager(), GlobalNetManagerCloud(), GlobalNetManagerJson()})
        (void)manager->Init({});
}
