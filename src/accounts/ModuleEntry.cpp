/*
 * Ties five account interfaces to their implementing classes through static registration objects,
 * whose constructors run when the module loads, without a call from elsewhere.
 */
#include "CZYManager.h"
#include "DKDJCompanyManager.h"
#include "IdentityManager.h"
#include "LogManager.h"
#include "SBMMManager.h"
#include "frame/Module.h"

static const ServiceRegistration<IDKDJCompanyManager, TDKDJCompanyManager> companies;
static const ServiceRegistration<IIdentityManager, TIdentityManager> identity;
static const ServiceRegistration<ICZYManager, TCZYManager> operators;
static const ServiceRegistration<ISBMMManager, TSBMMManager> declarePasswords;
static const ServiceRegistration<ILogManager, TLogManager> usage;
