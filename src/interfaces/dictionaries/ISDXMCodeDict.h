#pragma once

#include "IBaseCodeDict.h"

// The items that have a getter for their code and one for their name.
// clang-format off
#define INCOME_ITEM_GETTERS(GETTERS) \
    GETTERS(0800) GETTERS(0900) GETTERS(0500) GETTERS(0701) GETTERS(0400) GETTERS(1001) GETTERS(0904) \
    GETTERS(9901) GETTERS(0600) GETTERS(0101) GETTERS(0102) GETTERS(0103) GETTERS(0104) GETTERS(0105) \
    GETTERS(0106) GETTERS(0107) GETTERS(0108) GETTERS(0109) GETTERS(0110) GETTERS(0111) GETTERS(0903) \
    GETTERS(0112) GETTERS(0113) GETTERS(0100) GETTERS(0200) GETTERS(0301) GETTERS(0902) GETTERS(0801) \
    GETTERS(0899) GETTERS(0905) GETTERS(0901) GETTERS(0999) GETTERS(9999) GETTERS(0702) GETTERS(0703) \
    GETTERS(0704) GETTERS(0705) GETTERS(0706) GETTERS(0707) GETTERS(0799) GETTERS(1002) GETTERS(1003) \
    GETTERS(1004) GETTERS(1005) GETTERS(1006) GETTERS(1099) GETTERS(0401) GETTERS(0402) GETTERS(0403) \
    GETTERS(0499) GETTERS(0708) GETTERS(0709) GETTERS(0114) GETTERS(1008) GETTERS(0489) GETTERS(0404)
// clang-format on

// Income items (所得项目), such as 0101 normal wages: what every row, declaration and tax turns on.
struct ISDXMCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{5CAC0D06-FC8F-44E0-8DA0-0B747C5E48A8}";

    virtual QString GetZspmByName(const QString &name) const = 0; // the collection item (征收品目)
    virtual QString GetZspmByCode(const QString &code) const = 0;
    virtual QString GetZspmByAny(const QString &text) const = 0; // name, short name or code
    virtual QString GetNewCodeByCode(const QString &code) const = 0;

    // GetCode0800 and GetName0800 and so on; items no longer in use have an empty name.
#define GETTERS(code)                                                                                                  \
    virtual QString GetCode##code() const = 0;                                                                         \
    virtual QString GetName##code() const = 0;
    INCOME_ITEM_GETTERS(GETTERS)
#undef GETTERS

    virtual bool IsNonWageCode(const QString &code) const = 0; // listed, neither wages nor 0903
    virtual QString GetNonWageCodesQuoted(const QString &separator, const QString &quote) const = 0;
    virtual QString GetNonWageNamesQuoted(const QString &separator, const QString &quote) const = 0;
    virtual QString GetNamesByCodes(const QString &codes) const = 0; // both joined by commas

    // Sub-items (所得子目) of an item, lists joined by commas.
    virtual QString GetSubItemValues(const QString &code) const = 0;
    virtual QString GetSubItemNames(const QString &code) const = 0;
    virtual int IndexOfSubItemName(const QString &code, const QString &name) const = 0;
    virtual int IndexOfSubItemValue(const QString &code, const QString &value) const = 0;
    virtual int GetSubItemCount(const QString &code) const = 0;
    virtual QString GetSubItemValue(const QString &code, const QString &name) const = 0;
    virtual QString GetSubItemName(const QString &code, const QString &value) const = 0;
};
