#include "CellTexts.h"

#include "frame/Dates.h"
#include "frame/PlainText.h"
#include "frame/PropertyText.h"
#include "frame/Rounding.h"
#include "interfaces/dictionaries/IBaseCodeDict.h"
#include "interfaces/spreadsheet/IExcelCells.h"

#include <QRegularExpression>

namespace CellTexts {

namespace {

constexpr int FirstDay = 14611; // 1940-01-01, as sheets count days
constexpr int LastDay = 73050; // 2099-12-31

} // namespace

// Without what says that it is money.
static QString WithoutCurrency(const QString &text)
{
    static const QRegularExpression currency(QStringLiteral("^(人民币|RMB|CNY|[￥¥])|(元整?|RMB|CNY)$"),
                                             QRegularExpression::CaseInsensitiveOption);
    QString plain = Narrow(text);
    plain.removeIf([](QChar letter) { return letter.isSpace(); });
    return plain.remove(currency);
}

std::optional<Money> Amount(const QString &text)
{
    // A comma groups thousands: 5000,33 isn't half a million.
    static const QRegularExpression number(
        QStringLiteral("^[+-]?[￥¥]?([0-9]*|[0-9]{1,3}(,[0-9]{3})+)([.][0-9]*)?([eE][+-]?[0-9]{1,2})?$"));
    const QString plain = WithoutCurrency(text);
    const bool hasDigits = std::ranges::any_of(plain, [](QChar letter) { return letter.isDigit(); });
    if (!number.match(plain).hasMatch() || (!hasDigits && !text.trimmed().isEmpty())) // a lone ￥ is no zero
        return std::nullopt;
    try {
        return PropertyText::ToMoney(plain);
    } catch (const std::exception &) {
        return std::nullopt; // too large, or no digit at all
    }
}

std::optional<Money> Cents(const QString &text)
{
    const std::optional<QString> number = Number(text);
    return number ? std::optional(Money::FromDouble(RoundTo(2, number->toDouble()))) : std::nullopt;
}

std::optional<QString> Number(const QString &text)
{
    if (!Amount(text))
        return std::nullopt;
    QString number;
    for (const QChar letter : WithoutCurrency(text)) {
        if (letter.isDigit() || QStringLiteral("+-.eE").contains(letter))
            number += letter;
    }
    return number;
}

QString InYuan(const QString &text, int unit)
{
    const std::optional<QString> number = unit == 1 || text.trimmed().isEmpty() ? std::nullopt : Number(text);
    return number ? Money::FromDouble(RoundTo(4, number->toDouble() * unit)).ToText() : text;
}

std::optional<QDate> Date(const QString &text)
{
    const QString plain = Narrow(text).replace(u'号', u'日');
    bool isNumber = false;
    const int day = plain.trimmed().toInt(&isNumber);
    if (isNumber && day >= FirstDay && day <= LastDay)
        return QDate(1899, 12, 30).addDays(day);
    const QDate date = StrToDateTimeDefEx(plain, {}).date();
    return date.isValid() && date.year() > 1899 ? std::optional(date) : std::nullopt;
}

std::optional<QString> Month(const QString &text)
{
    static const QRegularExpression pattern(QStringLiteral("^([12][0-9]{3})[-/.年]?([0-9]{1,2})月?$"));
    const QRegularExpressionMatch match = pattern.match(Narrow(text).trimmed());
    const std::optional<QDate> date =
        match.hasMatch() ? QDate(match.captured(1).toInt(), match.captured(2).toInt(), 1) : Date(text);
    return date && date->isValid() ? std::optional(date->toString(QStringLiteral("yyyyMM"))) : std::nullopt;
}

bool IsUnclearMonth(const QString &shown)
{
    static const QRegularExpression pattern(QStringLiteral("^[12][0-9]{3}[.]1$"));
    return shown.trimmed().contains(pattern);
}

QString UnclearMonthText(const QString &shown)
{
    const QString year = shown.trimmed().left(4);
    return QStringLiteral("“%1”可能是1月，也可能是10月，请改为%2-01或%2-10。").arg(shown.trimmed(), year);
}

std::optional<QString> Month(const IExcelCells &cells, int column, int row)
{
    const QString shown = cells.DateText(column, row);
    return cells.IsNumber(column, row) && IsUnclearMonth(shown) ? std::nullopt : Month(shown);
}

bool Yes(const QString &text)
{
    static const QStringList words = {"是", "有", "对", "正确", "√", "Y", "YES", "T", "TRUE", "1"};
    return words.contains(text.trimmed(), Qt::CaseInsensitive);
}

QString Said(const QString &text)
{
    static const QRegularExpression error(QStringLiteral("^#(N/A|NAME\\?|REF!|VALUE!|DIV/0!|NUM!|NULL!)$"));
    return text.startsWith(u'#') && text.contains(error) ? QString() : WithoutDashes(WithoutMarks(text));
}

QString Name(const QString &text)
{
    static const QRegularExpression filling(QStringLiteral("(?<=[\\p{Han}·])\\s+(?=[\\p{Han}·])"),
                                            QRegularExpression::UseUnicodePropertiesOption);
    return text.simplified().remove(filling);
}

QString WithoutRemark(const QString &name)
{
    static const QRegularExpression remark(QStringLiteral("\\s*([(（\\[【][^)）\\]】]*[)）\\]】]|[*＊#★]+)$"));
    QString plain = name;
    while (plain.contains(remark) && plain.indexOf(remark) > 0)
        plain.remove(remark);
    return plain;
}

bool HasLostDigits(const QString &number, bool isNumberCell)
{
    constexpr int kept = 15, certain = 18;
    static const QRegularExpression digits(QStringLiteral("^[0-9]+$"));
    return number.size() >= (isNumberCell ? kept + 1 : certain) && number.contains(digits)
        && number.sliced(kept).count(u'0') == number.size() - kept;
}

QString Code(const IBaseCodeDict &dictionary, const QString &text)
{
    const QString name = text.trimmed();
    const QString code = dictionary.GetCodeByAnyName(name);
    return code.isEmpty() && dictionary.IndexOfCode(name) >= 0 ? name : code;
}

} // namespace CellTexts
