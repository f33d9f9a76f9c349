#include "Dictionaries.h"

#include "Refusal.h"
#include "frame/services/CodeDictService.h"
#include "income/ClassifiedRates.h"

QString Known(const QString &name, const ICodeDict &dictionary)
{
    if (name.isEmpty()) {
        if (const QString failure = dictionary.GetErrorInfo()->GetMessage(); !failure.isEmpty())
            throw Refusal(ecMessage, failure);
    }
    return name;
}

QString DictionaryItemCode(const QString &sdxm)
{
    if (sdxm == QLatin1String("0501"))
        return QStringLiteral("0500");
    return sdxm == QLatin1String("0601") ? QStringLiteral("0600") : sdxm;
}

QString StoredItemCode(const QString &code)
{
    if (code == QLatin1String("0500"))
        return QStringLiteral("0501");
    return code == QLatin1String("0600") ? QStringLiteral("0601") : code;
}

QString ItemName(const QString &sdxm)
{
    if (sdxm == QLatin1String("0201")) // business income, as investors declare it
        return GetSDXMCodeDict()->GetName0200();
    return GetSDXMCodeDict()->GetNameByCode(DictionaryItemCode(sdxm));
}

bool IsTaxedInPart(const QString &sdxm)
{
    const ClassifiedItem *const item = FindClassifiedItem(sdxm);
    return item && item->isTaxedInPart;
}
