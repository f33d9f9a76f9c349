/*
 * Supplies the shared category manager with the settings of classified income: its configuration
 * file, two lookups for the income item managers and the schedule managers, and the functions that
 * make the declaration and export managers. The derived class adds no behaviour of its own.
 */
#include "income/CategoryManager.h"
#include "classified/manager/declare/DeclareExport.h"
#include "classified/manager/declare/DeclareManager.h"
#include "frame/Module.h"
#include "frame/services/ClassifiedIncome.h"

namespace {

QList<IIncomeItemManager *> OptionalItems()
{
    // Looked up at each call, not when the manager is built. The same four stand in the first
    // lookup of the constructor.
    return {KRV_FLSD_TaxItemManagerLGH(), KRV_FLSD_TaxItemManagerCCZL(), KRV_FLSD_TaxItemManagerCCZRSD(),
            KRV_FLSD_TaxItemManagerORSD()};
}

class TKRV_FLSD_CategoryManager final : public TCategoryManager, public IKRV_FLSD_CategoryManager {
public:
    TKRV_FLSD_CategoryManager()
        : TCategoryManager({
            .manager = "TKRV_FLSD_CategoryManager",
            .configuration = QStringLiteral("KRV_FLSD_CategoryConfig.dat"),
            .managers = {&FindManager<&KRV_FLSD_TaxItemManagerLGH, &KRV_FLSD_TaxItemManagerCCZL,
                                      &KRV_FLSD_TaxItemManagerCCZRSD, &KRV_FLSD_TaxItemManagerORSD>,
                         &FindManager<&KRV_FLSD_JMXXManager, &KRV_FLSD_JZXXManager, &FLSD_GQZRFB_Manager>},
            .optionalItems = &OptionalItems,
            .declarations = &NewDeclareManager,
            .exports = &NewExportManager,
        })
    { }
};

} // namespace

static const ServiceRegistration<IKRV_FLSD_CategoryManager, TKRV_FLSD_CategoryManager> registration;
