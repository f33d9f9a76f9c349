/*
 * Registers an init procedure that throws and then a service; statics of one file are constructed
 * in order, so the procedure comes first.
 */
#include "Greeting.h"

namespace {

class TGreeting final : public TInterfacedObject, public ILateGreeting {
public:
    QString Text() override { return QStringLiteral("late"); }
};

struct Failure {
    Failure()
    {
        RegisterInitProc([] { throw Error(QStringLiteral("no such device")); });
    }
};

} // namespace

static const Failure failure;
static const ServiceRegistration<ILateGreeting, TGreeting> registration;
