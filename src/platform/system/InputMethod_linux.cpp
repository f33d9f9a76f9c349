#include "InputMethod.h"

#include <QDBusConnection>
#include <QDBusMessage>

namespace {

constexpr int Patience = 100; // milliseconds; a form must not wait for a desktop that hangs

// Asks Fcitx, the input framework of Chinese desktops; the answer's text, or nothing.
QString Ask(const char *operation, const QVariantList &arguments = {})
{
    if (qEnvironmentVariableIsEmpty("DBUS_SESSION_BUS_ADDRESS"))
        return {};
    QDBusMessage call =
        QDBusMessage::createMethodCall(QStringLiteral("org.fcitx.Fcitx5"), QStringLiteral("/controller"),
                                       QStringLiteral("org.fcitx.Fcitx.Controller1"), QString::fromLatin1(operation));
    call.setArguments(arguments);
    call.setAutoStartService(false);
    const QDBusMessage answer = QDBusConnection::sessionBus().call(call, QDBus::Block, Patience);
    return answer.type() == QDBusMessage::ReplyMessage ? answer.arguments().value(0).toString() : QString();
}

} // namespace

QString CurrentInputMethod()
{
    const QString name = Ask("CurrentInputMethod");
    return name.startsWith(QLatin1String("keyboard-")) ? QString() : name; // a plain layout
}

void ActivateInputMethod(const QString &name)
{
    Ask("SetCurrentIM", {name});
}
