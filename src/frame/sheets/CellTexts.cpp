#include "CellTexts.h"

#include "frame/Dates.h"
#include "frame/PropertyText.h"
#include "interfaces/dictionaries/IBaseCodeDict.h"

#include <QRegularExpression>

namespace CellTexts {

namespace {

constexpr int FirstDay = 14611; // 1940-01-01, as sheets count days
constexpr int LastDay = 73050; // 2099-12-31

} // namespace

std::optional<Money> Amount(const QString &text)
{
    QString plain;
    for (const QChar letter : text) {
        if (letter != u'，' && letter != u'¥' && !letter.isSpace())
            plain += letter;
    }
    static const QRegularExpression number(QStringLiteral("^[￥]?[+-]?[￥]?[0-9,]*[.]?[0-9]*([eE][+-]?[0-9]{1,2})?$"));
    if (!number.match(plain).hasMatch())
        return std::nullopt;
    try {
        return PropertyText::ToMoney(plain);
    } catch (const std::exception &) {
        return std::nullopt; // too large, or no digit at all
    }
}

std::optional<QDate> Date(const QString &text)
{
    bool isNumber = false;
    const int day = text.trimmed().toInt(&isNumber);
    if (isNumber && day >= FirstDay && day <= LastDay)
        return QDate(1899, 12, 30).addDays(day);
    const QDate date = StrToDateTimeDefEx(text, {}).date();
    return date.isValid() && date.year() > 1899 ? std::optional(date) : std::nullopt;
}

std::optional<QString> Month(const QString &text)
{
    static const QRegularExpression pattern(QStringLiteral("^([12][0-9]{3})[-/.年]?([0-9]{1,2})月?$"));
    const QRegularExpressionMatch match = pattern.match(text.trimmed());
    const std::optional<QDate> date =
        match.hasMatch() ? QDate(match.captured(1).toInt(), match.captured(2).toInt(), 1) : Date(text);
    return date && date->isValid() ? std::optional(date->toString(QStringLiteral("yyyyMM"))) : std::nullopt;
}

bool Yes(const QString &text)
{
    static const QStringList words = {QStringLiteral("是"),   QStringLiteral("有"), QStringLiteral("对"),
                                      QStringLiteral("正确"), QStringLiteral("Y"),  QStringLiteral("T"),
                                      QStringLiteral("TRUE"), QStringLiteral("1")};
    return words.contains(text.trimmed(), Qt::CaseInsensitive);
}

QString Code(const IBaseCodeDict &dictionary, const QString &text)
{
    const QString name = text.trimmed();
    const QString code = dictionary.GetCodeByAnyName(name);
    return code.isEmpty() && dictionary.IndexOfCode(name) >= 0 ? name : code;
}

} // namespace CellTexts
