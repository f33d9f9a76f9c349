/*
 * Adapts two shared schedule managers, one for reductions and one for share transfers, to
 * classified income. Each class hands its base the names of its tables and, for reductions, of the
 * layouts too, and overrides one hook with the declaration check; the work itself is done in the
 * bases. Both are registered under their classified interfaces.
 */
#include "frame/Module.h"
#include "frame/services/ClassifiedIncome.h"
#include "income/IncomeMonth.h"
#include "income/schedules/ReductionManager.h"
#include "income/schedules/ShareTransferManager.h"
#include "interfaces/classified/IFLSD_GQZRFB_Manager.h"
#include "interfaces/classified/IKRV_FLSD_JMXXManager.h"

namespace {

class TKRV_FLSD_JMXXManager final : public TReductionManager, public IKRV_FLSD_JMXXManager {
public:
    // The category manager is reached through a function, since its own settings refer back to
    // this manager. With functions on both sides instead of stored pointers, neither has to exist
    // while the other is constructed.
    TKRV_FLSD_JMXXManager()
        : TReductionManager({
            .manager = "TKRV_FLSD_JMXXManager",
            .incomeRows = QStringLiteral("KRV_FLSD_MXB"),
            .table = QStringLiteral("KRV_FLSD_JMMXB"),
            .reducedLayout = QStringLiteral("FLSD_QTFB_JMSXFB_JMSXEdit.dat"),
            .exemptLayout = QStringLiteral("FLSD_QTFB_JMSXFB_MSSREdit.dat"),
            .income = QStringLiteral("分类所得"),
            .itemGroups = {QStringLiteral("07"), QStringLiteral("08"), QStringLiteral("09"), QStringLiteral("10")},
            .categories = [] { return static_cast<IKRV_CategoryManager *>(CategoryManager()); },
        })
    { }

protected:
    void RequireOpenMonth() const override { RequireUndeclared(CategoryManager()); }
};

class TFLSD_GQZRFB_Manager final : public TShareTransferManager, public IFLSD_GQZRFB_Manager {
public:
    TFLSD_GQZRFB_Manager()
        : TShareTransferManager({
            .manager = "TFLSD_GQZRFB_Manager",
            .incomeTable = QStringLiteral("KRV_FLSD_MXB"),
            .table = QStringLiteral("KRV_FLSD_GQZRFB"),
            .rowTable = QStringLiteral("KRV_FLSD_GQZR_MXB"),
        })
    { }

protected:
    void RequireOpenMonth() const override { RequireUndeclared(CategoryManager()); }
};

} // namespace

static const ServiceRegistration<IKRV_FLSD_JMXXManager, TKRV_FLSD_JMXXManager> reductions;
static const ServiceRegistration<IFLSD_GQZRFB_Manager, TFLSD_GQZRFB_Manager> transfers;
