#include "NsrCells.h"

#include "NsrTexts.h"
#include "frame/Ask.h"
#include "frame/services/CodeDictService.h"
#include "frame/sheets/CellTexts.h"

namespace {

// Empty for a name that a sound dictionary doesn't have; for one that could not be read nobody but it is to blame.
QString CodeIn(const IBaseCodeDict &dictionary, const QString &text)
{
    const QString code = CellTexts::Code(dictionary, text);
    if (const QString failure = NsrTexts::FailureOf(dictionary); code.isEmpty() && !failure.isEmpty())
        throw AskError({}, failure);
    return code;
}

QString ReasonCodes(const QString &text)
{
    const Ref<ISSSYCodeDict> reasons = GetSSSYCodeDict();
    static const QRegularExpression between(QStringLiteral("[,，、;；]"));
    QStringList codes;
    for (const QString &name : text.split(between, Qt::SkipEmptyParts)) {
        codes.append(CodeIn(*reasons, name));
        if (codes.back().isEmpty())
            return {};
    }
    codes.removeDuplicates();
    return codes.join(u',');
}

QString DocumentCode(const QString &text)
{
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    return text == documents->GetSfzAlias() ? NsrRules::ResidentCard : CodeIn(*documents, text);
}

QString CodeOf(std::string_view column, const QString &text)
{
    if (column == "ZZLX" || column == "WJR_QTZZLX")
        return DocumentCode(text);
    if (column == "GJ" || column == "WJR_CSGJ")
        return CodeIn(*GetGJDQCodeDict(), text);
    if (column == "XB")
        return CodeIn(*GetNSRXBCodeDict(), text);
    if (column == "NSRZT")
        return CodeIn(*GetNSRZTCodeDict(), text);
    if (column == "RZSGLX")
        return CodeIn(*GetRZSGCYLXCodeDict(), text);
    if (column == "RZNDJYQK")
        return CodeIn(*GetRZNDJYQKCodeDict(), text);
    if (column == "XL")
        return CodeIn(*GetXELICodeDict(), text);
    if (column == "ZW")
        return CodeIn(*GetZIWUCodeDict(), text);
    if (column == "KHYH")
        return CodeIn(*GetBanksCodeDict(), text);
    return ReasonCodes(text); // WJR_SSSY
}

// The levels of an address, from the province down.
const QStringList Levels = {"_SHENG", "_SHI", "_QX", "_JD"};

struct Region {
    explicit Region(const QString &column)
        : address(column.left(column.lastIndexOf(u'_'))), level(Levels.indexOf(column.mid(address.size())))
    { }

    QString Column(qsizetype of) const { return address + Levels[of]; }

    QString address;
    qsizetype level;
};

QString RegionCode(const Region &region, const QString &text, const TNsrItem &person)
{
    QStringList above;
    for (qsizetype level = 0; level < region.level; ++level)
        above.append(NsrTexts::Display(person, region.Column(level)));
    const Ref<IJZDZCodeDict> regions = GetJZDZCodeDict();
    switch (region.level) {
    case 0:
        return regions->GetProvinceCodeByName(text);
    case 1:
        return regions->GetCityCodeByName(above[0], text);
    case 2:
        return regions->GetCountyCodeByName(above[0], above[1], text);
    default:
        return regions->GetStreetCodeByName(above[0], above[1], above[2], text);
    }
}

} // namespace

QString NsrCells::Code(const NsrSheetColumn &column, const QString &text, const TNsrItem &person)
{
    const QString name = QLatin1String(column.name);
    const bool isRegion = column.kind == NsrKind::Region;
    const QString above = isRegion && Region(name).level > 0
        ? person.GetPropValueByName(Region(name).Column(Region(name).level - 1))
        : QString();
    QString &code = m_codes[name + u'|' + above + u'|' + text];
    if (code.isNull()) {
        code = isRegion ? RegionCode(Region(name), text, person) : CodeOf(column.name, text);
        if (code.isNull())
            code = QStringLiteral("");
    }
    return code;
}

bool NsrCells::Read(const NsrSheetColumn &column, const QString &text, TNsrItem &person)
{
    const QString name = QLatin1String(column.name);
    QString value;
    switch (column.kind) {
    case NsrKind::Text:
        value = text;
        break;
    case NsrKind::Code:
    case NsrKind::Region:
        value = Code(column, text, person);
        break;
    case NsrKind::Date:
        if (const std::optional<QDate> date = CellTexts::Date(text))
            value = date->toString(Qt::ISODate);
        break;
    case NsrKind::YesNo:
        if (const int yes = GetSIFUCodeDict()->ParseYesNo(text); yes >= 0)
            value = QString::number(yes);
        else if (text == QLatin1String("1") || text == QLatin1String("0"))
            value = text;
        break;
    case NsrKind::Number:
        if (const std::optional<Money> amount = CellTexts::Amount(text))
            value = amount->ToText();
        break;
    }
    if (value.isEmpty() || value == QLatin1String("-1")) // the prompt of a list
        return false;
    if (column.kind == NsrKind::Region && value != person.GetPropValueByName(name)) {
        // What lay in another city is not in this one.
        const Region region(name);
        for (qsizetype level = region.level + 1; level < Levels.size(); ++level) {
            if (TNsrItem::Table().Find(region.Column(level)))
                person.SetPropValueByName(region.Column(level), {});
        }
    }
    person.SetPropValueByName(name, value);
    return true;
}

QString NsrCells::Show(const NsrSheetColumn &column, const TNsrItem &person)
{
    const QString name = QLatin1String(column.name);
    if (column.kind != NsrKind::Code && column.kind != NsrKind::Region)
        return NsrTexts::Display(person, name);
    QString &text = m_texts[name + u'|' + person.GetPropValueByName(name)];
    if (text.isNull()) {
        text = NsrTexts::Display(person, name);
        if (text.isNull())
            text = QStringLiteral("");
    }
    return text;
}
