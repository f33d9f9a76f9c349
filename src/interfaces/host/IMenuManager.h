#pragma once

#include "interfaces/frame/Interface.h"

// The host's menu. Functions are named by code, with or without the sub-application in front:
// "300-06-01-00-00" is "M9300-06-01-00-00".
struct IMenuManager : virtual IInterface {
    static constexpr char Guid[] = "{A2FFA8D3-1399-48B4-BE4B-E17E584261FB}";

    virtual void HideFunction(const QString &code) = 0;
    virtual void ShowFunction(const QString &code) = 0;
    virtual ResultCode InitMenu(const QString &area) = 0; // "00" for all; 0 on success
    virtual QString FunctionText(const QString &code) = 0; // the full code, as IPlatformManager::RunFunction takes it
    virtual QString PersonFunction() = 0;
    virtual QString ReliefFunction() = 0;
    virtual QString ModePaymentFunction() = 0; // shown or hidden by the declaration mode
    virtual QString PaymentFunction() = 0;
    virtual bool HasFunction(const QString &code) = 0;
    virtual QString ShareTransferArea() = 0;
    virtual QString ShareTransferFunction() = 0; // only for the companies that register shares
    virtual bool IsHidden(const QString &code) const = 0; // by itself or with all that it belongs to
};
