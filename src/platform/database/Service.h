#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/database/IDBService.h"

#include <QHash>

class TDBMechanism;

class TDBService final : public TInterfacedObject, public IDBService {
public:
    IDBMechanism *Connection(const QString &name) override;
    bool LoadConfigFile(const QString &baseFolder, const QString &file) override;
    bool LoadConfigText(const QString &baseFolder, const QString &text) override;

private:
    bool Load(const QString &baseFolder, QXmlStreamReader &xml);

    QHash<QString, Ref<TDBMechanism>> m_connections;
};
