#include "Identity.h"

#include "Texts.h"

#include "frame/Gbk.h"

#include <QDate>

namespace Base {

namespace {

constexpr qsizetype OldSize = 15;
constexpr qsizetype NewSize = 18;

// The check character of the first seventeen digits; 0 when one of them is no digit.
char CheckCharacter(const QByteArray &number)
{
    static constexpr int weights[] = {7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2};
    int sum = 0;
    for (int i = 0; i < 17; ++i) {
        if (!IsAsciiDigit(number[i]))
            return 0;
        sum += (number[i] - '0') * weights[i];
    }
    return "10X98765432"[sum % 11];
}

int DaysIn(int month, int year)
{
    return month == 2 && !QDate::isLeapYear(year) ? 28 : QDate(2000, month, 1).daysInMonth();
}

} // namespace

QString IDCard15To18(const QString &number)
{
    QByteArray digits = ToGbk(number);
    if (digits.size() != OldSize)
        return {};
    digits.insert(6, "19");
    const char check = CheckCharacter(digits);
    return check ? QString::fromLatin1(digits + check) : QString();
}

QString IDCard18To15(const QString &number)
{
    return number.size() == NewSize ? number.first(6) + number.sliced(8, 9) : QString();
}

QString IDCardBirthDate(const QString &number)
{
    const QString full = number.size() == OldSize ? IDCard15To18(number) : number;
    return full.mid(6, 4) + u'-' + full.mid(10, 2) + u'-' + full.mid(12, 2);
}

int IDCardSex(const QString &number)
{
    const QString full = number.size() == OldSize ? IDCard15To18(number) : number;
    if (full.size() < 17 || !IsAsciiDigit(full[16]))
        return -1;
    return full[16].unicode() % 2 == 1 ? 1 : 2;
}

ResultCode CheckIDCard(const QString &number, QString &message)
{
    message.clear();
    const auto invalid = [&](const QString &reason) {
        message = reason;
        return -1;
    };
    const QByteArray digits = ToGbk(number);
    const auto text = [&](int from, int length) { return FromGbk(digits.sliced(from, length)); };
    const auto read = [&](int from, int length) {
        const QByteArray part = digits.sliced(from, length);
        return IsDigitsOnly(QString::fromLatin1(part)) ? part.toInt() : -1;
    };

    if (digits.size() == OldSize)
        return invalid(QStringLiteral("15位身份证不允许保存，请升级为18位身份证。"));
    if (digits.size() != NewSize)
        return invalid(QStringLiteral("身份证号不是18位(实际位数:%1)。").arg(digits.size()));

    const QString unreadable = QStringLiteral("身份证号码无效");
    const int century = read(6, 2);
    if (century < 0)
        return invalid(unreadable);
    if (century < 18 || century > 20)
        return invalid(QStringLiteral("身份证号码中的出生年份不正确(%1)").arg(text(6, 4)));
    const int month = read(10, 2);
    if (month < 0)
        return invalid(unreadable);
    if (month < 1 || month > 12)
        return invalid(QStringLiteral("身份证号码无效:月份必须在01-12之间(%1)").arg(text(10, 2)));
    const int day = read(12, 2);
    const int year = read(6, 4);
    if (day < 0 || year < 0)
        return invalid(unreadable);
    if (day < 1 || day > DaysIn(month, year))
        return invalid(QStringLiteral("身份证号码无效:日期无效,不能为零或超出当月最大值(%1)").arg(text(12, 2)));

    const char last = digits[17] == 'x' ? 'X' : digits[17];
    if (!IsAsciiDigit(last) && last != 'X')
        return invalid(QStringLiteral("身份证号最后1位应为数字或X，您输入的身份证号码为【%1】，请检查。").arg(number));
    const char check = CheckCharacter(digits);
    if (!check)
        return invalid(QStringLiteral("身份证号码无效:身份证前17位必须为数字。"));
    if (check != last) {
        message = QStringLiteral("身份证号码无效:校验位(第18位)错:(%1)").arg(number);
        return 1;
    }
    return 0;
}

bool IsMobileNo(const QString &text)
{
    return text.size() == 11 && text.startsWith(u'1') && IsDigitsOnly(text);
}

bool IsEmail(const QString &text)
{
    if (text.isEmpty())
        return true;
    const qsizetype at = text.indexOf(u'@');
    const qsizetype points = text.count(u'.');
    if (at < 1 || text.count(u'@') != 1 || points == 0)
        return false;
    for (qsizetype i = 0; i < at; ++i) {
        const QChar c = text[i];
        if (!IsAsciiAlnum(c) && c != u'.' && (i == 0 || (c != u'-' && c != u'_')))
            return false;
    }
    // No label of the domain may be missing at its end.
    QStringView domain = QStringView(text).sliced(at + 1);
    for (qsizetype i = 0; i < points; ++i) {
        if (domain.isEmpty() || domain == u".")
            return false;
        domain = domain.sliced(domain.indexOf(u'.') + 1);
    }
    return true;
}

} // namespace Base
