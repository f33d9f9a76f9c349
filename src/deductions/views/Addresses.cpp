#include "Addresses.h"

#include "interfaces/deductions/IKRV_ZXFJKC_SBMXB.h"

namespace Addresses {

static QStringList CodesOf(const IKRV_ZXFJKC_SBMXB &row)
{
    return {row.FWZLDZ_SHENG(), row.FWZLDZ_SHI(), row.FWZLDZ_QX(), row.FWZLDZ_JD()};
}

QString TextOf(const IKRV_ZXFJKC_SBMXB &row)
{
    return PlaceNames(CodesOf(row)).join(QString());
}

void Show(const IKRV_ZXFJKC_SBMXB &row, TVertListControl &field)
{
    ShowPlace(field, CodesOf(row));
}

bool Take(const QStringList &codes, IKRV_ZXFJKC_SBMXB &row)
{
    if (codes == CodesOf(row))
        return false;
    row.SetFWZLDZ_SHENG(codes.value(0));
    row.SetFWZLDZ_SHI(codes.value(1));
    row.SetFWZLDZ_QX(codes.value(2));
    row.SetFWZLDZ_JD(codes.value(3));
    return true;
}

} // namespace Addresses
