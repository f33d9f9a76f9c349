#include "Greeting.h"

#include "interfaces/frame/Export.h"

namespace {

// Has the name of a class in another module.
class TGreeting final : public TInterfacedObject, public ICounter {
public:
    int Next() override { return ++m_last; }

private:
    int m_last = 0;
};

} // namespace

static const ServiceRegistration<ICounter, TGreeting> registration;

extern "C" TELQUIN_API int SecondExport()
{
    return 2;
}
