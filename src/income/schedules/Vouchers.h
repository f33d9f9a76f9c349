#pragma once

#include "Donations.h"

// What donation vouchers deduct in the other months and declarations of a year. In all of them together a voucher never
// deducts more than was given.
class INCOME_API VoucherYear {
public:
    explicit VoucherYear(const DonationKey &own); // without a person: of everybody

    // Raises when the donations, each with what it deducts, go beyond that.
    void Check(const QString &nsrid, const TDonations &donations);
    // The same for donations of classified income, whose deduction follows from the income rows.
    void CheckClassified(const QString &nsrid, const std::vector<DonationShare> &shares, const TDonations &donations);

private:
    struct Use { // of a voucher in one schedule
        TDonationKind kind = dkClassified;
        QString period;
        Money given;
        Money deducted; // in this month alone
        Money ofYear; // in the year so far: a later month has it again
    };
    using Uses = QHash<QString, std::vector<Use>>; // by person and voucher

    static Use UseOf(const TDonation &donation, const DonationKey &schedule);
    static void Add(std::vector<Use> &uses, const Use &use);
    const std::vector<Use> &InMonth(const Use &use, const QString &voucher);

    const DonationKey m_own;
    Uses m_others;
    QHash<std::pair<int, QString>, Uses> m_months; // by kind and month; made when one is asked for
};
