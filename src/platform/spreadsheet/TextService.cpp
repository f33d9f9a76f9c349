#include "frame/InterfacedObject.h"
#include "frame/Module.h"
#include "interfaces/spreadsheet/ITextService.h"

namespace {

class TTextService final : public TInterfacedObject, public ITextService {
public:
    void Reset() override { } // text files are read in one go: nothing of them is kept
};

const ServiceRegistration<ITextService, TTextService> registration;

} // namespace
