#include "Rounding.h"

#include <QtGlobal>

#include <charconv>
#include <cmath>

namespace {

constexpr double Powers[] = {1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
constexpr int Digits = 15;

// Works on the fifteen decimal digits, so that 1.005 is the half that a person sees in it.
double RoundDigits(int decimals, double value)
{
    char text[40]; // d.dddddddddddddde+ddd
    const char *const end =
        std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific, Digits - 1).ptr;
    int exponent = 0;
    const char *const sign = text + Digits + 2;
    std::from_chars(sign + 1, end, exponent);
    if (*sign == '-')
        exponent = -exponent;
    qint64 digits = text[0] - '0';
    std::from_chars(text + 2, text + Digits + 1, digits);
    digits += (text[0] - '0') * 100'000'000'000'000;

    int unit = exponent - (Digits - 1); // the value is digits * 10^unit
    const int surplus = -unit - decimals;
    if (surplus > Digits)
        return 0;
    if (surplus > 0) {
        const auto power = static_cast<qint64>(Powers[surplus]);
        digits = (digits + power / 2) / power;
        unit = -decimals;
    }
    if (digits == 0)
        return 0;
    // Dividing by an exact power of ten gives the double that the decimal number reads as.
    const double rounded = unit < 0 && unit >= -22 ? static_cast<double>(digits) / std::pow(10.0, -unit)
                                                   : static_cast<double>(digits) * std::pow(10.0, unit);
    return std::copysign(rounded, value);
}

} // namespace

double RoundTo(int decimals, double value)
{
    if (value == 0 || !std::isfinite(value))
        return value;
    if (decimals >= 0 && decimals < Digits) {
        // Away from a half, the digits behind the fifteenth make no difference.
        const double scaled = std::abs(value) * Powers[decimals];
        const double whole = std::floor(scaled);
        const double rest = scaled - whole - 0.5;
        if (std::abs(rest) > 0.01 && scaled < 1e11) {
            const double rounded = rest > 0 ? whole + 1 : whole;
            return rounded == 0 ? 0 : std::copysign(rounded / Powers[decimals], value);
        }
    }
    return RoundDigits(decimals, value);
}
