#pragma once

#include "ICodeDict.h"

// Administrative divisions in four levels, from province to street (居住地址).
// ByName and the lists take names at every level, ByCode takes codes. It loads beside the caller's work:
// the first lookup waits for it.
struct IJZDZCodeDict : virtual ICodeDict {
    static constexpr char Guid[] = "{1AF84379-E198-4604-A278-6F89163F9078}";

    virtual QString GetProvinceCodeList() const = 0;
    virtual QString GetProvinceNameList() const = 0;
    virtual QString GetProvinceNameByCode(const QString &province) const = 0;
    virtual QString GetProvinceCodeByName(const QString &province) const = 0;
    virtual QString GetCityCodeByName(const QString &province, const QString &city) const = 0;
    virtual QString GetCityCodeList(const QString &province) const = 0;
    virtual QString GetCityNameByCode(const QString &province, const QString &city) const = 0;
    virtual QString GetCityNameList(const QString &province) const = 0;
    virtual QString GetCountyCodeByName(const QString &province, const QString &city, const QString &county) const = 0;
    virtual QString GetCountyCodeList(const QString &province, const QString &city) const = 0;
    virtual QString GetCountyNameByCode(const QString &province, const QString &city, const QString &county) const = 0;
    virtual QString GetCountyNameList(const QString &province, const QString &city) const = 0;
    virtual QString GetStreetCodeByName(const QString &province, const QString &city, const QString &county,
                                        const QString &street) const = 0;
    virtual QString GetStreetCodeList(const QString &province, const QString &city, const QString &county) const = 0;
    virtual QString GetStreetNameByCode(const QString &province, const QString &city, const QString &county,
                                        const QString &street) const = 0;
    virtual QString GetStreetNameList(const QString &province, const QString &city, const QString &county) const = 0;

    // Without Hong Kong, Macao and Taiwan.
    virtual QString GetProvincesCodeListWithoutGAT() const = 0;
    virtual QString GetProvincesNameListWithoutGAT() const = 0;

    // Provinces and the five cities that plan for themselves.
    virtual QString GetProvinceLevelCodeList() const = 0;
    virtual QString GetProvinceLevelNameList() const = 0;
    virtual QString GetProvinceLevelNameByCode(const QString &code) const = 0;
    virtual QString GetProvinceLevelCodeByName(const QString &name) const = 0;

    virtual bool AddressCodeExist(const QString &code) const = 0;
    virtual QString GetUpperCode(const QString &code) const = 0; // a province is its own; empty for an unknown code
};
