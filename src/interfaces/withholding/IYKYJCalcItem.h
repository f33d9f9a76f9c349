#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

struct INsrItem;

// A calculated row as the calculation pages show it. For 0101, 0402, 0403 and 0489 the amounts are those since
// January; BQSRE, BQMSSD and BQFY are always the month's own.
struct IYKYJCalcItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{42FEBCFA-2708-4B4D-AF35-93FB6664C597}";

    virtual int KJYWRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual INsrItem *GetNsr() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString XM() const = 0;
    virtual QString ZZLX() const = 0;
    virtual QString ZZHM() const = 0;
    virtual QString SDXM() const = 0; // 0100 for wages, 0401 for all labour, else the row's own
    virtual QString SDZM() const = 0; // the row's own code for labour, else empty
    virtual Money SRE() const = 0;
    virtual Money MSSD() const = 0;
    virtual Money JCFY() const = 0;
    virtual Money ZXKC() const = 0;
    virtual Money BQQTKCHJ() const = 0;
    virtual Money ZXFJKC() const = 0;
    virtual Money QTKC() const = 0; // 0109: other deductions of the year so far
    virtual Money YNSSDE() const = 0;
    virtual Money SL() const = 0; // percent
    virtual Money SSKCS() const = 0;
    virtual Money YNSE() const = 0;
    virtual Money JMSE() const = 0;
    virtual Money YINGKJSE() const = 0;
    virtual Money YKJSE() const = 0;
    virtual Money YBTSE() const = 0;
    virtual Money ZYKCDJZE() const = 0;
    virtual Money FY() const = 0;
    virtual Money DYGZXJ() const = 0; // 0107: wages of the month
    virtual Money LJSRE() const = 0; // 0109: income of the year before this month
    virtual Money GRYLJ() const = 0;
};

struct IYKYJCalcItems : virtual IItems {
    virtual IYKYJCalcItem *GetItem(int index) const = 0;
};
