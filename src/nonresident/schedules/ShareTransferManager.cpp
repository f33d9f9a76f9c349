#include "income/schedules/ShareTransferManager.h"
#include "frame/Module.h"
#include "frame/services/NonResidents.h"

namespace {

class TFJM_GQZRFB_Manager final : public TShareTransferManager, public IFJM_GQZRFB_Manager {
public:
    TFJM_GQZRFB_Manager()
        : TShareTransferManager({
            .manager = "TFJM_GQZRFB_Manager",
            .incomeTable = QStringLiteral("KRV_FJM_FLDSDB"),
            .table = QStringLiteral("KRV_FJM_GQZRFB"),
            .rowTable = QStringLiteral("KRV_FJM_GQZR_MXB"),
        })
    { }

protected:
    void RequireOpenMonth() const override { RequireUndeclared(KRV_FJM_CategoryManager()); }
};

} // namespace

static const ServiceRegistration<IFJM_GQZRFB_Manager, TFJM_GQZRFB_Manager> registration;
