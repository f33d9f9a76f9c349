#pragma once

#include "IncomeMonth.h"
#include "law/WorkedMonths.h"

#include <QDate>
#include <QHash>

#include <optional>

// What somebody was for the company in a month, and in which months of its year he has worked here: all of them count,
// also those before he left and came back. The register knows his present employment and keeps those before it. What
// was before the first day that it knows is told by his income: the rows stored here and the months that the tax
// authority's sums name.
class INCOME_API Employment {
public:
    using Months = std::bitset<12>; // January first
    struct Post {
        int kind;
        QDate first;
        QDate last; // none when he does other work since an unknown day
    };
    // Why he isn't at that work any more: he has left, or does other work since.
    struct End {
        QDate last; // the register's empty day when nobody knows it
        int kind = 0; // of the other work
        QDate first{}; // its first day
        bool HasLeft() const { return kind == 0; }
        QString Describe() const; // "已于2026-03-31离职"
        QString Question() const; // before an income is saved
    };

    explicit Employment(IncomeMonth month) : m_month(std::move(month)), m_last(m_month.month.toInt()) { }
    // The whole of it. Who does other work since an unknown day isn't what he was any more.
    static Employment InYear(const QString &year)
    {
        Employment whole({IncomeMonth::Current().company, year + QStringLiteral("12")});
        whole.m_isWholeYear = true;
        return whole;
    }

    // With an income item, those of the work that it is paid for.
    Months Of(const INsrItem &person, const QString &sdxm = {}) const;
    Months AsEmployee(const INsrItem &person) const
    {
        return Of(person, QStringLiteral("0101"));
    } // he deducts for them
    // Those before his present employment, or before that which the item is paid for.
    Months Earlier(const INsrItem &person, const QString &sdxm = {}) const;
    // The employment that the item is paid for, when he does other work since.
    std::optional<Post> Former(const INsrItem &person, const QString &sdxm) const;
    // Whether he was here before his present employment, by the month and the year before it.
    bool HasEarlier(const INsrItem &person) const;

    // The kinds of employment that he had in the month: two when he did other work from a day within it.
    QList<int> KindsOf(const INsrItem &person) const;
    // The kinds that he has had by the month, without the present one: he may still be paid for them.
    QList<int> FormerKinds(const INsrItem &person) const;
    // None when he worked here in the month, or hadn't begun. With an income item, the end of the work that it is paid
    // for.
    std::optional<End> EndOf(const INsrItem &person, const QString &sdxm = {}) const;

    bool IsOf(const IncomeMonth &month) const { return m_month == month; }

private:
    using Paid = QHash<QString, WorkedMonths>; // by item
    const Paid *Find(const INsrItem &person) const;
    // That began by the month, before the present one; of any kind, or of this one.
    const Post *LastPost(const INsrItem &person, int kind = 0) const;
    bool IsPresent(const INsrItem &person) const; // whether the present employment had begun
    static int LastMonthOf(const INsrItem &person); // of the present employment
    void ReadPaid() const;
    void ReadFormer() const;

    IncomeMonth m_month; // from January to this one
    int m_last; // its number, 202401
    bool m_isWholeYear = false;
    mutable bool m_isPaidRead = false; // few persons need it
    mutable QHash<QString, Paid> m_paid; // who was paid before he was employed, by NSRID
    mutable bool m_isFormerRead = false; // likewise
    mutable QHash<QString, QList<Post>> m_former; // the first one first
    mutable QHash<QString, QList<int>> m_paidAs; // last month, by NSRID
};
