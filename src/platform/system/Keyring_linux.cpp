#include "Keyring.h"

#include "Paths.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>

// As the desktops' secret service sends it.
struct KeyringSecret {
    QDBusObjectPath session;
    QByteArray parameters;
    QByteArray value;
    QString contentType;
};
Q_DECLARE_METATYPE(KeyringSecret)

using KeyringAttributes = QMap<QString, QString>;
Q_DECLARE_METATYPE(KeyringAttributes)

static QDBusArgument &operator<<(QDBusArgument &argument, const KeyringSecret &secret)
{
    argument.beginStructure();
    argument << secret.session << secret.parameters << secret.value << secret.contentType;
    argument.endStructure();
    return argument;
}

static const QDBusArgument &operator>>(const QDBusArgument &argument, KeyringSecret &secret)
{
    argument.beginStructure();
    argument >> secret.session >> secret.parameters >> secret.value >> secret.contentType;
    argument.endStructure();
    return argument;
}

namespace Keyring {

namespace {

constexpr int Patience = 1000; // milliseconds; nobody waits for a desktop that hangs

// The results, or nothing.
QVariantList Call(const QString &path, const char *interface, const char *operation, const QVariantList &arguments)
{
    QDBusMessage call = QDBusMessage::createMethodCall(
        QStringLiteral("org.freedesktop.secrets"), path,
        QStringLiteral("org.freedesktop.Secret.") + QLatin1String(interface), QString::fromLatin1(operation));
    call.setArguments(arguments);
    const QDBusMessage answer = QDBusConnection::sessionBus().call(call, QDBus::Block, Patience);
    return answer.type() == QDBusMessage::ReplyMessage ? answer.arguments() : QVariantList();
}

QVariantList CallService(const char *operation, const QVariantList &arguments)
{
    return Call(QStringLiteral("/org/freedesktop/secrets"), "Service", operation, arguments);
}

// Empty when there is no keyring.
QDBusObjectPath Session()
{
    if (qEnvironmentVariableIsEmpty("DBUS_SESSION_BUS_ADDRESS"))
        return {};
    qDBusRegisterMetaType<KeyringSecret>();
    qDBusRegisterMetaType<KeyringAttributes>();
    const QVariantList opened =
        CallService("OpenSession", {QStringLiteral("plain"), QVariant::fromValue(QDBusVariant(QString()))});
    return opened.value(1).value<QDBusObjectPath>();
}

KeyringAttributes Attributes()
{
    return {{QStringLiteral("application"), QStringLiteral("telquin")}, {QStringLiteral("folder"), Paths::User()}};
}

} // namespace

QByteArray Read()
{
    const QDBusObjectPath session = Session();
    if (session.path().isEmpty())
        return {};
    const QVariantList found = CallService("SearchItems", {QVariant::fromValue(Attributes())});
    const auto items = qdbus_cast<QList<QDBusObjectPath>>(found.value(0));
    if (items.isEmpty())
        return {};
    const QVariantList answer = Call(items.front().path(), "Item", "GetSecret", {QVariant::fromValue(session)});
    return answer.isEmpty() ? QByteArray() : qdbus_cast<KeyringSecret>(answer.front()).value;
}

bool Write(const QByteArray &secret)
{
    const QDBusObjectPath session = Session();
    if (session.path().isEmpty())
        return false;
    const QVariantMap properties{
        {QStringLiteral("org.freedesktop.Secret.Item.Label"), QStringLiteral("Telquin")},
        {QStringLiteral("org.freedesktop.Secret.Item.Attributes"), QVariant::fromValue(Attributes())}};
    const KeyringSecret value{session, {}, secret, QStringLiteral("application/octet-stream")};
    Call(QStringLiteral("/org/freedesktop/secrets/aliases/default"), "Collection", "CreateItem",
         {properties, QVariant::fromValue(value), true});
    return Read() == secret; // a keyring that asks the user first has stored nothing yet
}

} // namespace Keyring
