#pragma once

#include "interfaces/income/IIncomeItemManager.h"

// The rows of one group of classified income.
struct IKRV_FLSD_TaxItemManager : virtual IIncomeItemManager {
    static constexpr char Guid[] = "{00696EBF-AAD8-43B6-9263-74D849CFAAE1}";
};

struct IKRV_FLSD_TaxItemManagerLGH : virtual IKRV_FLSD_TaxItemManager {
    static constexpr char Guid[] = "{A0D55D8C-0E5E-4AD1-BCA6-595D9B4F5C37}";

    // 5 when the month has rows of the commercial pension item that is no longer valid.
    virtual ResultCode CheckExistSSDYXSYYLJ() = 0;
};

struct IKRV_FLSD_TaxItemManagerCCZL : virtual IKRV_FLSD_TaxItemManager {
    static constexpr char Guid[] = "{18CE97B8-ABDA-4F3C-ABA1-DAD74C2FEF93}";
};

struct IKRV_FLSD_TaxItemManagerCCZRSD : virtual IKRV_FLSD_TaxItemManager {
    static constexpr char Guid[] = "{14313DF7-AAF6-4422-B037-6F35C40C262B}";
};

struct IKRV_FLSD_TaxItemManagerORSD : virtual IKRV_FLSD_TaxItemManager {
    static constexpr char Guid[] = "{A4C65384-F6F3-450D-8714-54CA883A3FF7}";
};
