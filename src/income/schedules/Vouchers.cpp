#include "Vouchers.h"

#include "ScheduleManager.h"
#include "frame/RowReader.h"
#include "frame/services/CodeDictService.h"

#include <QMap>

namespace {

bool IsBusiness(TDonationKind kind)
{
    return kind == dkBusinessAdvance || kind == dkBusinessAnnual;
}

QString KeyOf(const QString &nsrid, const TDonation &donation)
{
    const QString voucher = donation.JZPZH().trimmed();
    return voucher.isEmpty() ? QString() : (nsrid + u'\n' + voucher).toUpper();
}

} // namespace

VoucherYear::Use VoucherYear::UseOf(const TDonation &donation, const DonationKey &schedule)
{
    const bool isOfYear = IsBusiness(schedule.kind) || donation.SDXM() == GetSDXMCodeDict()->GetCode0109();
    return {schedule.kind, schedule.period, donation.JZJE(), isOfYear ? Money() : donation.KCJE(),
            isOfYear ? donation.KCJE() : Money()};
}

// The parts of one schedule belong together.
void VoucherYear::Add(std::vector<Use> &uses, const Use &use)
{
    const auto known =
        std::ranges::find_if(uses, [&](const Use &each) { return each.kind == use.kind && each.period == use.period; });
    if (known == uses.end()) {
        uses.push_back(use);
        return;
    }
    known->given += use.given;
    known->deducted += use.deducted;
    known->ofYear += use.ofYear;
}

VoucherYear::VoucherYear(const DonationKey &own) : m_own(own)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT * FROM KRV_FLSD_JZMXB WHERE KJYWRID=?1 AND SDYF>=?2 AND SDYF<?3 AND NOT (MKLX=?4 "
                              "AND SDYF=?5) AND (?6='' OR NSRID=?6)"),
               {own.company, own.period.left(4), QString::number(own.period.left(4).toInt() + 1), own.kind, own.period,
                own.nsrid});
    IDBValue *const kind = query->Record()->Value(QStringLiteral("MKLX"));
    for (const RowReader reader(query.Get(), TDonation::Table()); !query->Eof(); query->Next()) {
        TDonation donation;
        reader.Read(donation);
        const DonationKey schedule{own.company, static_cast<TDonationKind>(kind->AsInteger()), donation.NSRID(),
                                   donation.SDYF()};
        if (const QString key = KeyOf(schedule.nsrid, donation); !key.isEmpty())
            Add(m_others[key], UseOf(donation, schedule));
    }
}

// What the month's income rows really deduct. Donations may be left over from rows that have gone.
const std::vector<VoucherYear::Use> &VoucherYear::InMonth(const Use &use, const QString &voucher)
{
    const std::pair<int, QString> month{use.kind, use.period};
    if (!m_months.contains(month)) {
        Uses &uses = m_months[month];
        for (const Donor &donor : DonationStore::ReadDonors({m_own.company, use.period}, use.kind)) {
            if (donor.jzlx == Donor::NoRow)
                continue;
            const DonationKey schedule{m_own.company, use.kind, donor.nsrid, use.period};
            const Ref<TDonations> parts = use.kind == dkClassified ? donor.SpreadDeduction() : donor.donations;
            for (int index = 0; index < parts->GetCount(); ++index)
                Add(uses[KeyOf(donor.nsrid, *parts->GetItem(index))], UseOf(*parts->GetItem(index), schedule));
        }
    }
    return m_months[month][voucher];
}

void VoucherYear::Check(const QString &nsrid, const TDonations &donations)
{
    QMap<QString, std::vector<Use>> vouchers; // in an order that stays
    QHash<QString, QString> names;
    for (int index = 0; index < donations.GetCount(); ++index) {
        const TDonation &donation = *donations.GetItem(index);
        const QString key = KeyOf(nsrid, donation);
        if (!m_others.contains(key))
            continue;
        Add(vouchers[key], UseOf(donation, m_own));
        names.insert(key, donation.JZPZH());
    }
    for (auto voucher = vouchers.begin(); voucher != vouchers.end(); ++voucher) {
        std::vector<Use> &uses = *voucher;
        if (uses.front().deducted + uses.front().ofYear <= 0)
            continue;
        for (const Use &use : std::as_const(m_others)[voucher.key()]) {
            if (IsBusiness(use.kind))
                uses.push_back(use);
            else
                std::ranges::copy(InMonth(use, voucher.key()), std::back_inserter(uses));
        }
        Money given;
        Money deducted;
        QHash<int, Money> ofYear; // by kind of declaration; that of business income follows its advances
        for (const Use &use : uses) {
            given = std::max(given, use.given);
            deducted += use.deducted;
            Money &most = ofYear[IsBusiness(use.kind) ? dkBusinessAnnual : use.kind];
            most = std::max(most, use.ofYear);
        }
        for (const Money most : std::as_const(ofYear))
            deducted += most;
        if (deducted > given) {
            throw Refusal(
                ecSchedule,
                QStringLiteral("捐赠凭证【%1】本年度在各月份及各类申报中共扣除%2元，而捐赠金额只有%3元，请核对。"
                               "分次扣除时，捐赠金额须填写凭证上的全部金额。")
                    .arg(names[voucher.key()], deducted.ToText(), given.ToText()));
        }
    }
}

void VoucherYear::CheckClassified(const QString &nsrid, const std::vector<DonationShare> &shares,
                                  const TDonations &donations)
{
    Donor donor{.nsrid = nsrid, .shares = shares};
    donor.donations->Assign(&donations);
    Check(nsrid, *donor.SpreadDeduction());
}
