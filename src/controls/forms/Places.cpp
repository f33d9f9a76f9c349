/*
 * Translates places between codes, names and the levels of a list field with the help of the place
 * dictionary. A name or code is looked up together with those of the levels above it, so the order
 * from province to street must be kept. ShowPlace fills a field from codes, and PlaceCodes reads
 * the user's choice back.
 */
#include "Places.h"

#include "controls/fields/VertListControl.h"
#include "frame/services/CodeDictService.h"

// The number of names picks the level: none gives the provinces, one the cities of that province,
// three or more the streets.
QString PlacesBelow(const QStringList &names)
{
    const Ref<IJZDZCodeDict> places = GetJZDZCodeDict();
    switch (names.size()) {
    case 0:
        return places->GetProvinceNameList();
    case 1:
        return places->GetCityNameList(names[0]);
    case 2:
        return places->GetCountyNameList(names[0], names[1]);
    default:
        return places->GetStreetNameList(names[0], names[1], names[2]);
    }
}

// The count of names found so far is the level of the next code. It stops at the first gap: with
// province and city codes, an empty county and a street, two names come back. More than four codes
// are not expected.
QStringList PlaceNames(const QStringList &codes)
{
    const Ref<IJZDZCodeDict> places = GetJZDZCodeDict();
    QStringList names;
    for (const QString &code : codes) {
        if (code.isEmpty())
            break;
        switch (names.size()) {
        case 0:
            names += places->GetProvinceNameByCode(codes[0]);
            break;
        case 1:
            names += places->GetCityNameByCode(codes[0], codes[1]);
            break;
        case 2:
            names += places->GetCountyNameByCode(codes[0], codes[1], codes[2]);
            break;
        default:
            names += places->GetStreetNameByCode(codes[0], codes[1], codes[2], codes[3]);
        }
    }
    return names;
}

void ShowPlace(TVertListControl &field, const QStringList &codes)
{
    field.OnListClick = &PlacesBelow;
    // Clears the old place first, since a shorter one sets only its own levels.
    field.ClearValue();
    int level = 0;
    for (const QString &name : PlaceNames(codes))
        field.SetLevelText(++level, name);
}

QStringList PlaceCodes(const TVertListControl &field)
{
    const Ref<IJZDZCodeDict> places = GetJZDZCodeDict();
    const QString province = field.LevelText(1), city = field.LevelText(2), county = field.LevelText(3),
                  street = field.LevelText(4);
    // An empty level is not looked up. With only province and city chosen, the result is two codes
    // and two empty strings.
    return {province.isEmpty() ? QString() : places->GetProvinceCodeByName(province),
            city.isEmpty() ? QString() : places->GetCityCodeByName(province, city),
            county.isEmpty() ? QString() : places->GetCountyCodeByName(province, city, county),
            street.isEmpty() ? QString() : places->GetStreetCodeByName(province, city, county, street)};
}
