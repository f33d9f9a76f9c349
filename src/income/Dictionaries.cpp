#include "Dictionaries.h"

#include "Refusal.h"
#include "interfaces/dictionaries/ICodeDict.h"

QString Known(const QString &name, const ICodeDict &dictionary)
{
    if (name.isEmpty()) {
        if (const QString failure = dictionary.GetErrorInfo()->GetMessage(); !failure.isEmpty())
            throw Refusal(ecMessage, failure);
    }
    return name;
}
