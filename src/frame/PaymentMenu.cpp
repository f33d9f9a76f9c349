/*
 * Sets the payment functions of the menu by the configured pay type: type 1 shows the platform's
 * function and hides the one here, other types do the reverse. For those the stored PayTaxModel
 * then decides on the function of the payment mode.
 */
#include "PaymentMenu.h"

#include "frame/services/GlobalVars.h"
#include "frame/services/MenuManager.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/IUserConfig.h"

void UpdatePaymentFunction()
{
    constexpr int byPlatform = 1, always = 3;
    IMenuManager *const menu = GetMenuManager();
    if (!menu)
        return;
    const QString here = QStringLiteral("M9300-07-00-00-00"), platform = QStringLiteral("M9300-20-00-00-00");
    const int type = GlobalSysConfig()->PayType();
    menu->HideFunction(type == byPlatform ? here : platform);
    menu->ShowFunction(type == byPlatform ? platform : here);
    // The mode has no say on the platform, so its function is left as it is.
    if (type == byPlatform)
        return;
    const QString mode = GlobalUserConfig()->ReadValue(GlobalKjywrInfo()->KJYWRBM(), QStringLiteral("PayTaxModel"),
                                                       QStringLiteral("SFXY"));
    // Type 3 shows it in any mode, other types only with SFXY.
    if (type == always || mode == u"SFXY")
        menu->ShowFunction(menu->ModePaymentFunction());
    else
        menu->HideFunction(menu->ModePaymentFunction());
}
