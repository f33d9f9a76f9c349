#include "Addresses.h"

#include "controls/fields/VertListControl.h"
#include "frame/services/CodeDictService.h"
#include "interfaces/deductions/IKRV_ZXFJKC_SBMXB.h"

namespace Addresses {

static QStringList NamesOf(const IKRV_ZXFJKC_SBMXB &row)
{
    const Ref<IJZDZCodeDict> places = GetJZDZCodeDict();
    const QString province = row.FWZLDZ_SHENG(), city = row.FWZLDZ_SHI(), county = row.FWZLDZ_QX(),
                  street = row.FWZLDZ_JD();
    QStringList names;
    if (!province.isEmpty())
        names.append(places->GetProvinceNameByCode(province));
    if (!province.isEmpty() && !city.isEmpty())
        names.append(places->GetCityNameByCode(province, city));
    if (names.size() == 2 && !county.isEmpty())
        names.append(places->GetCountyNameByCode(province, city, county));
    if (names.size() == 3 && !street.isEmpty())
        names.append(places->GetStreetNameByCode(province, city, county, street));
    return names;
}

QString TextOf(const IKRV_ZXFJKC_SBMXB &row)
{
    return NamesOf(row).join(QString());
}

void Show(const IKRV_ZXFJKC_SBMXB &row, TVertListControl &field)
{
    field.OnListClick = [](const QStringList &chosen) {
        const Ref<IJZDZCodeDict> places = GetJZDZCodeDict();
        switch (chosen.size()) {
        case 0:
            return places->GetProvinceNameList();
        case 1:
            return places->GetCityNameList(chosen[0]);
        case 2:
            return places->GetCountyNameList(chosen[0], chosen[1]);
        default:
            return places->GetStreetNameList(chosen[0], chosen[1], chosen[2]);
        }
    };
    field.ClearValue();
    int level = 0;
    for (const QString &name : NamesOf(row))
        field.SetLevelText(++level, name);
}

QStringList CodesIn(const TVertListControl &field)
{
    const Ref<IJZDZCodeDict> places = GetJZDZCodeDict();
    const QString province = field.LevelText(1), city = field.LevelText(2), county = field.LevelText(3),
                  street = field.LevelText(4);
    return {province.isEmpty() ? QString() : places->GetProvinceCodeByName(province),
            city.isEmpty() ? QString() : places->GetCityCodeByName(province, city),
            county.isEmpty() ? QString() : places->GetCountyCodeByName(province, city, county),
            street.isEmpty() ? QString() : places->GetStreetCodeByName(province, city, county, street)};
}

bool Take(const QStringList &codes, IKRV_ZXFJKC_SBMXB &row)
{
    if (codes == QStringList{row.FWZLDZ_SHENG(), row.FWZLDZ_SHI(), row.FWZLDZ_QX(), row.FWZLDZ_JD()})
        return false;
    row.SetFWZLDZ_SHENG(codes.value(0));
    row.SetFWZLDZ_SHI(codes.value(1));
    row.SetFWZLDZ_QX(codes.value(2));
    row.SetFWZLDZ_JD(codes.value(3));
    return true;
}

} // namespace Addresses
