#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/host/IMenuManager.h"

#include <QSet>

class TPlatformManager;

// Which functions the menu offers. What is hidden is hidden with all that lies below it.
class TMenuManager final : public TInterfacedObject, public IMenuManager {
public:
    explicit TMenuManager(TPlatformManager &platform) : m_platform(platform) { }

    void HideFunction(const QString &code) override;
    void ShowFunction(const QString &code) override;
    ResultCode InitMenu(const QString &area) override;
    QString FunctionText(const QString &code) override;
    QString PersonFunction() override;
    QString ReliefFunction() override;
    QString ModePaymentFunction() override;
    QString PaymentFunction() override;
    bool HasFunction(const QString &code) override;
    QString ShareTransferArea() override;
    QString ShareTransferFunction() override;
    bool IsHidden(const QString &code) const override;

private:
    static QSet<QString> AtStart();
    void Change();

    TPlatformManager &m_platform;
    QSet<QString> m_hidden = AtStart(); // full codes
};
