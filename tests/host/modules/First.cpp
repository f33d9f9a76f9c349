/*
 * Registers a greeting that asks the counter for its next number at each call.
 */
#include "Greeting.h"

namespace {

class TGreeting final : public TInterfacedObject, public IGreeting {
public:
    QString Text() override { return QStringLiteral("first %1").arg(Counter()->Next()); }
};

} // namespace

static const ServiceRegistration<IGreeting, TGreeting> registration;
