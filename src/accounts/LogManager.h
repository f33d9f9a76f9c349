#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/accounts/ILogManager.h"

#include <QUuid>

// Usage events stay on this computer: they go to the log.
class TLogManager final : public TInterfacedObject, public ILogManager {
public:
    QString SessionId() override { return m_session; }
    void Start() override;
    void SendEvents(const QString &events) override;

private:
    const QString m_session = QUuid::createUuid().toString(QUuid::Id128);
};
