#pragma once

#include "IBanksCodeDict.h"
#include "ICZFLXCodeDict.h"
#include "IDKFSCodeDict.h"
#include "IDYBAJSCGCodeDict.h"
#include "IDYBASBLBCodeDict.h"
#include "IDYBASJLBCodeDict.h"
#include "IEduPhaseCodeDict.h"
#include "IFQBALXCodeDict.h"
#include "IFWZSLXCodeDict.h"
#include "IFollowHelpCodeDict.h"
#include "IGJDQCodeDict.h"
#include "IHZSBKTXXCodeDict.h"
#include "IInterLigentMatchDict.h"
#include "IJMXXCodeDict.h"
#include "IJMXXYHCodeDict.h"
#include "IJNRYZYZGCodeDict.h"
#include "IJSGSCodeDict.h"
#include "IJXJYLXCodeDict.h"
#include "IJZDZCodeDict.h"
#include "IKCBLCodeDict.h"
#include "ILJJZTSCodeDict.h"
#include "INJLQFSCodeDict.h"
#include "INJLQYYCodeDict.h"
#include "INSRSFCodeDict.h"
#include "INSRXBCodeDict.h"
#include "INSRZTCodeDict.h"
#include "IPelliskoDownLoadUrlCodeDict.h"
#include "IRZNDJYQKCodeDict.h"
#include "IRZSGCYLXCodeDict.h"
#include "IRelationShipCodeDict.h"
#include "ISBFSCodeDict.h"
#include "ISDXMCodeDict.h"
#include "ISIFUCodeDict.h"
#include "ISKZLCodeDict.h"
#include "ISSSYCodeDict.h"
#include "ISYGSCodeDict.h"
#include "ISYLRFTFSCodeDict.h"
#include "ITaxDeductCodeDict.h"
#include "IXDSLCodeDict.h"
#include "IXELICodeDict.h"
#include "IXSXZFXXCLXCodeDict.h"
#include "IXTCSCodeDict.h"
#include "IXZQHDMCodeDict.h"
#include "IYQQRZTCodeDict.h"
#include "IYXLZJZECodeDict.h"
#include "IZFZJDKJECodeDict.h"
#include "IZHCSCodeDict.h"
#include "IZIWUCodeDict.h"
#include "IZXFJKCCodeDict.h"
#include "IZYJSRYZYZGCodeDict.h"
#include "IZZLXCodeDict.h"
#include "interfaces/frame/IBusinessObject.h"

// Hands out the code dictionaries; each is made and loaded at its first request and then shared.
// The service may let one go when the month changes: who keeps a dictionary keeps the Ref.
// A getter does not fail: a dictionary that can't be loaded is empty and has the reason in its error info.
struct ICodeDictService : virtual IBusinessObject {
    static constexpr char Guid[] = "{5E66734C-D7F6-412E-BB11-75A736E78733}";

    virtual IErrorInfo *GetErrorInfo() const = 0;

    // GetZZLXCodeDict and so on; the .def lists them all.
#define CODE_DICT(name, atMonthSwitch) virtual Ref<I##name##CodeDict> Get##name##CodeDict() = 0;
#include "CodeDictionaries.def"

    // Brings the dictionaries to another income month: 0, or -1 with the reason in the error info.
    virtual ResultCode UpdateAllDict(int flag) = 0;
    // Matches the captions of an import; it is empty until its user loads it.
    virtual Ref<IInterLigentMatchDict> GetInterLigentMatchDict() = 0;
};
