#pragma once

#include <QDate>
#include <QString>

#include <vector>

namespace Book {

// The number with so many decimals, halves rounded up as people do it: 1.005 gives 1.01.
QString FixedText(double number, int decimals);

// The number with all its digits, without exponent.
QString PlainText(double number);

QDate DateOf(double days, bool from1904);
double DaysOf(const QDate &date, bool from1904);

// A number format such as "#,##0.00;[Red]-#,##0.00" or "yyyy年m月d日", ready to show numbers.
class NumberFormat {
public:
    explicit NumberFormat(const QString &format);

    static QString Builtin(int number); // General for numbers without a format
    static QString WithDecimals(int decimals);

    bool IsDate() const { return !m_sections.empty() && m_sections.front().kind == Kind::Date; }
    bool IsPercent() const { return !m_sections.empty() && m_sections.front().percent > 0; }
    QString Text(double number, bool from1904) const;

private:
    enum class Kind { General, Number, Date, Text };
    struct Part {
        char16_t symbol = 0; // 0 = the text as it stands
        int length = 0;
        QString text;
    };
    struct Section {
        Kind kind = Kind::General;
        std::vector<Part> parts; // of dates, and of numbers up to the decimal point
        QString suffix;
        int decimals = 0;
        int optionalDecimals = 0;
        int percent = 0;
        int thousands = 0; // that the format leaves away
        int exponent = 0;
        int digits = 0; // places for digits before the point
        QString condition; // "<", "=" and so on: for numbers of which that is true
        double limit = 0;
        bool isAmount = false; // grouped or with decimals: signs and units around it are only decoration
    };

    static Section Read(QStringView section);
    const Section &SectionFor(double number) const;
    static QString NumberText(const Section &section, double number);
    static QString DateText(const Section &section, double days, bool from1904);

    std::vector<Section> m_sections;
};

} // namespace Book
