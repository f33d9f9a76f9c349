/*
 * Builds the category manager for non-residents' income from one block of settings, which names
 * its configuration, lists where its item and schedule managers are found and says how its
 * declaration and export managers are made; the registration at the end offers it as the service
 * IKRV_FJM_CategoryManager.
 */
#include "income/CategoryManager.h"
#include "DeclareManager.h"
#include "frame/Module.h"
#include "frame/services/NonResidents.h"

namespace {

QList<IIncomeItemManager *> OptionalItems()
{
    // Each of these is also in the first FindManager list below, so a manager added here has to be
    // added there too to be found the same way.
    return {KRV_FJM_TaxItemManagerLGH(), KRV_FJM_TaxItemManagerQTCCZL(), KRV_FJM_TaxItemManagerCCZRSD(),
            KRV_FJM_TaxItemManagerORSD()};
}

class TKRV_FJM_CategoryManager final : public TCategoryManager, public IKRV_FJM_CategoryManager {
public:
    TKRV_FJM_CategoryManager()
        : TCategoryManager({
            .manager = "TKRV_FJM_CategoryManager",
            .configuration = QStringLiteral("KRV_FJM_CategoryConfig.dat"),
            .managers =
                {&FindManager<&KRV_FJM_TaxItemManagerWJRZCGZXJ, &KRV_FJM_TaxItemManagerWJRYSYJJ,
                              &KRV_FJM_TaxItemManagerQNJ, &KRV_FJM_TaxItemManagerJCLDHTYCXBC,
                              &KRV_FJM_TaxItemManagerGPQQXQSR, &KRV_FJM_TaxItemManagerSSDYXSYYLJ,
                              &KRV_FJM_TaxItemManagerLWBC, &KRV_FJM_TaxItemManagerGCSD, &KRV_FJM_TaxItemManagerTXQSYFSD,
                              &KRV_FJM_TaxItemManagerLGH, &KRV_FJM_TaxItemManagerQTCCZL, &KRV_FJM_TaxItemManagerCCZRSD,
                              &KRV_FJM_TaxItemManagerORSD>,
                 &FindManager<&KRV_FJM_JMXXManager, &FJM_GQZRFB_Manager>},
            .optionalItems = &OptionalItems,
            .declarations = &NewFJMDeclareManager,
            .exports = &NewFJMExportManager,
        })
    { }
};

} // namespace

static const ServiceRegistration<IKRV_FJM_CategoryManager, TKRV_FJM_CategoryManager> registration;
