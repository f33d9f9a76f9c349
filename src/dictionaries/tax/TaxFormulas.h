#pragma once

#include "CalcExpr.h"
#include "frame/Error.h"
#include "interfaces/frame/Money.h"

#include <QHash>

// A tax that can't be computed, with the code that callers know it by.
class TTaxError : public Error {
public:
    TTaxError(int code, const QString &message) : Error(message), code(code) { }
    const int code;
};

// The income items with their brackets, as the formula file has them. Months are "yyyyMM", rates fractions.
//
// An item's selector gives a number from the taxable amount; the bracket that holds it in that month has the
// expressions for tax, rate and quick deduction. In all of them jsje is the amount and qzd the item's threshold.
class TTaxFormulas {
public:
    struct Result {
        Money tax;
        Money rate;
        Money quickDeduction;
    };

    TTaxFormulas() = default;
    explicit TTaxFormulas(const QByteArray &xml); // raises Error when it is not well-formed

    bool IsEmpty() const { return m_items.isEmpty(); }
    // params are further names with their values, "name,value/name,value/". Raises TTaxError.
    Result Compute(const QString &itemCode, Money amount, const QString &month, const QString &params = {}) const;
    Money ItemRate(const QString &itemCode, const QString &month) const; // 1 when there is no single one
    QStringList Rates(const QString &itemCode, const QString &month) const; // "00", "03", ... sorted

private:
    struct Params {
        QStringList names;
        std::vector<double> values;
    };

    // Parsed once for the amount alone, which is how nearly every call comes.
    class Formula {
    public:
        Formula() = default;
        Formula(const QString &text, const QString &threshold);
        const QString &Text() const { return m_text; }
        double Value(Money amount, const Params &params = {}) const; // raises Error

    private:
        QString m_text;
        std::optional<TCalcExpr> m_expression; // empty when it needs params or can't be read
    };

    struct Bracket {
        QString from; // first and last day of validity, "yyyyMMdd"
        QString until;
        std::optional<Money> above; // the selector's bounds; empty when unreadable
        std::optional<Money> upTo;
        Formula tax;
        Formula rate;
        Formula quickDeduction;

        bool HoldsIn(const QString &month) const;
        bool Holds(Money selector) const; // raises Error for unreadable bounds
    };

    struct Item {
        Formula selector;
        std::vector<Bracket> brackets;
    };

    class Reader;
    static Params ReadParams(QString text);

    QHash<QString, Item> m_items;
};
