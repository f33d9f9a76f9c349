/*
 * Reads the database configuration from XML and keeps one mechanism for each configured name. Both
 * loaders end in Load, which first collects all entries and only then creates or changes
 * connections.
 */
#include "Service.h"

#include "DataKeeper.h"
#include "Mechanism.h"

#include <QDir>
#include <QFile>
#include <QXmlStreamReader>

Ref<IDBService> NewDBService()
{
    return MakeRef<TDBService>();
}

IDBMechanism *TDBService::Connection(const QString &name)
{
    // The service keeps the reference; the caller gets a plain pointer, or null for an unknown
    // name.
    return m_connections.value(name).Get();
}

bool TDBService::LoadConfigFile(const QString &baseFolder, const QString &file)
{
    QFile source(file);
    if (!source.open(QIODevice::ReadOnly))
        return false;
    QXmlStreamReader xml(&source); // heeds the encoding that the file declares
    return Load(baseFolder, xml);
}

bool TDBService::LoadConfigText(const QString &baseFolder, const QString &text)
{
    QXmlStreamReader xml(text);
    return Load(baseFolder, xml);
}

bool TDBService::Load(const QString &baseFolder, QXmlStreamReader &xml)
{
    QList<QHash<QString, QString>> databases;
    if (!xml.readNextStartElement() || xml.name() != QLatin1String("DBCONFIG"))
        return false;
    while (xml.readNextStartElement()) {
        if (xml.name() != QLatin1String("DATABASES")) {
            xml.skipCurrentElement();
            continue;
        }
        while (xml.readNextStartElement()) {
            QHash<QString, QString> &database = databases.emplace_back();
            while (xml.readNextStartElement()) {
                const QString name = xml.name().toString();
                // Skipped because readElementText treats child elements as an error, which would
                // reject the whole configuration.
                if (name == QLatin1String("DETAILS"))
                    xml.skipCurrentElement(); // for other engines
                else
                    database.insert(name, xml.readElementText());
            }
        }
    }
    // Checked before any connection is touched, so a malformed text changes nothing.
    if (xml.hasError())
        return false;

    bool found = false;
    for (const QHash<QString, QString> &database : databases) {
        const QString name = database.value(QStringLiteral("NAME"));
        // Entries without a name, for another engine or not enabled are passed over; a connection
        // already known under such a name stays as it is.
        if (name.isEmpty() || database.value(QStringLiteral("CONTYPE")) != QLatin1String("SQLITE")
            || database.value(QStringLiteral("ENABLE")).compare(QLatin1String("True"), Qt::CaseInsensitive) != 0)
            continue;
        QString file = QDir(baseFolder).absoluteFilePath(database.value(QStringLiteral("LOCALDB")));
        // A semicolon separates the parts of a connection string, so such a path is quoted and its
        // own quotes are doubled: a;b.db becomes "a;b.db".
        if (file.contains(QLatin1Char(';')))
            file = QLatin1Char('"') + file.replace(QLatin1Char('"'), QStringLiteral("\"\"")) + QLatin1Char('"');
        const QString connection = database.value(QStringLiteral("CONSTR")).replace(QLatin1String("%LOCALDB%"), file);
        // Creates an empty reference for a new name. A known mechanism is kept, so pointers from
        // Connection stay valid after loading again.
        Ref<TDBMechanism> &known = m_connections[name];
        if (known)
            known->SetConnectionString(connection); // whoever uses it goes on with the new one
        else
            known = MakeRef<TDBMechanism>(connection);
        found = true;
    }
    return found;
}
