#include "CompanySheet.h"

#include "frame/TextFiles.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/spreadsheet/IExcelSheet.h"

void NameAfterCompany(IExcelSheet &sheet)
{
    constexpr int longest = 31;
    const IKjywrInfo *const company = GlobalKjywrInfo();
    QString name = company ? FileNamePart(company->KJYWRMC()) : QString();
    for (const QChar sign : QStringView(u"[]'")) // not allowed as well
        name.remove(sign);
    name.truncate(longest);
    if (!name.isEmpty() && name.back().isHighSurrogate()) // half a sign
        name.chop(1);
    sheet.SetName(name); // an empty one changes nothing
}
