#include "SheetPersons.h"

#include "CellTexts.h"
#include "Simplified.h"
#include "frame/Painting.h"
#include "frame/PlainText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"

#include <QRegularExpression>

QString SheetPersons::CodeOf(const QString &text)
{
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    const QString type = Simplified(text.trimmed());
    return type == documents->GetSfzAlias() ? documents->GetCode201() : CellTexts::Code(*documents, type);
}

QString SheetPersons::CodeOfNumber(const QString &text)
{
    const QString number = PlainNumber(text);
    static const QRegularExpression resident(QStringLiteral("^(?!8[123]|9)[0-9]{17}[0-9X]$"));
    QString reason;
    const bool isResident = number.contains(resident) && GetBaseFuncs()->CheckIDCard(number, reason) == 0;
    return isResident ? GetZZLXCodeDict()->GetCode201() : QString();
}

QString SheetPersons::TypeOf(const QString &text, const QString &number)
{
    const QString told = CodeOf(text);
    const bool isPassport = text.trimmed() == QStringLiteral("护照"); // a Chinese one is another type
    if (!text.trimmed().isEmpty() && !isPassport)
        return told;
    if (m_persons.isEmpty()) {
        const INsrItems &all = *GetTaxNsrManager()->GetAllNsrItems();
        for (int index = 0; index < all.GetCount(); ++index) {
            PaintNowAndThen();
            const QString known = PlainNumber(all.GetNsrItem(index)->ZZHM());
            m_persons.insert(known, m_persons.contains(known) ? nullptr : all.GetNsrItem(index));
        }
    }
    const INsrItem *const person = m_persons.value(PlainNumber(number));
    return person ? person->ZZLX() : isPassport ? told : CodeOfNumber(number);
}

INsrItem *SheetPersons::Find(const QString &text, const QString &number)
{
    const QString type = TypeOf(text, number);
    return type.isEmpty() ? nullptr : GetTaxNsrManager()->FindNsrByCertificate(type, number);
}

bool SheetPersons::IsSameName(const QString &one, const QString &other)
{
    const auto plain = [](const QString &name) {
        return Narrow(name).removeIf(
            [](QChar letter) { return letter.isSpace() || QStringView(u"·•・‧･.").contains(letter); });
    };
    return one == other || plain(one).compare(plain(other), Qt::CaseInsensitive) == 0;
}

QString OtherNameText(const INsrItem &person, const QString &name)
{
    return QStringLiteral("证件号码属于【%1】，与填写的姓名【%2】不一致，请确认。").arg(person.XM(), name);
}

QString LostDigitsText(const QString &caption)
{
    return QStringLiteral("%1单元格为数字格式，末位已丢失，请改为文本格式后重新填写。").arg(caption);
}
