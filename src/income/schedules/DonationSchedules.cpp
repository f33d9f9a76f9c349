/*
 * Holds the donations of one person and period, compares them with what the income rows require,
 * and loads, checks and stores them for the schedule manager. LoadMonth makes one schedule for
 * each donor and sorts them into a required and an invalid list; CanDeclare later runs the checks
 * over a loaded list, and DeleteInvalid clears the entries of the other from the store. Classified
 * income is checked against one actual amount, the other kinds against shares by income item. A
 * list also remembers whether its reading was completed, since an empty month and a failed one
 * look alike otherwise.
 */
#include "DonationSchedules.h"

#include "Donations.h"
#include "Vouchers.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NonResidents.h"
#include "frame/services/Withholding.h"
#include "income/rows/IncomeRow.h"
#include "interfaces/frame/IColumnInfos.h"

#include <QFile>
#include <QSet>

namespace {

// Of business income, which is declared by quarters and years.
QString PeriodOf(const QDate &from, const QDate &to)
{
    const QString month = QStringLiteral("yyyyMM");
    // January to March 2024 gives "202401-202403". Load puts this text into the key and SetPeriod
    // into SDYF, from which Save builds its key, so a changed format would no longer match
    // donations stored before.
    return from.toString(month) + QLatin1Char('-') + to.toString(month);
}

// A schedule made by the default constructor has company 0, kind dkClassified and an empty
// donation list of its own. The other constructor shares the list it is given, so changes to the
// items show through both references.
class TDonationSchedule final : public TBusinessObject, public IDonationSchedule {
public:
    TDonationSchedule() = default;
    TDonationSchedule(const DonationKey &key, const Ref<TDonations> &donations)
        : m_SDYF(key.period), m_company(key.company), m_kind(key.kind), m_donations(donations)
    {
        // Goes through the setter so that the person is looked up along with the number.
        SetNSRID(key.nsrid);
    }

    const PropertyTable &Properties() const override
    {
        using T = TDonationSchedule;
        // NSRID is bound to its setter, not to the field, so that a write by name also refreshes
        // the person. TXZT and JZJE are computed from the donations and can't be written.
        static const auto table = PropertyTable(BaseProperties())
                                      .Object<&T::m_person>("Nsr")
                                      .Property<&T::NSRID, &T::SetNSRID>("NSRID")
                                      .Field<&T::m_SDYF>("SDYF")
                                      .ReadOnly<&T::GetTXZT>("TXZT")
                                      .ReadOnly<&T::GetJZJE>("JZJE")
                                      .Field<&T::m_actual>("SJJZE");
        return table;
    }
    void AssignFrom(IBusinessObject *source) override
    {
        TBusinessObject::AssignFrom(source);
        if (const auto *other = As<TDonationSchedule>(source)) {
            // These fields aren't in the property table. The donations are assigned into the
            // existing list instead of taking over its reference, which would leave two schedules
            // editing one list.
            m_company = other->m_company;
            m_kind = other->m_kind;
            m_base = other->m_base;
            m_shares = other->m_shares;
            m_donations->Assign(other->m_donations.Get());
        }
    }

    INsrItem *GetNsr() const override { return m_person.Get(); }
    QString NSRID() const override { return m_nsrid; }
    void SetNSRID(const QString &value) override
    {
        m_nsrid = value;
        m_person = FindItemPerson(value);
    }
    IDonationItems *GetItems() override { return m_donations.Get(); }
    Money GetRequired() const override { return m_actual; }
    QList<std::pair<QString, Money>> GetRequiredItems() const override
    {
        // Adds up the shares of the same sdxm and keeps the order of first appearance: A 100, B
        // 50, A 20 gives A 120, B 50.
        QList<std::pair<QString, Money>> items;
        for (const DonationShare &share : m_shares) {
            const auto known = std::ranges::find(items, share.sdxm, &std::pair<QString, Money>::first);
            if (known == items.end())
                items.append({share.sdxm, share.allowed});
            else
                known->second += share.allowed;
        }
        return items;
    }
    // LoadMonth sets the parts: the spread deduction for classified income, the donations
    // themselves for other kinds. A schedule from NewSchedule or Load has none and answers with
    // its donations.
    IDonationItems *GetDeclaredItems() override { return m_parts ? m_parts.Get() : m_donations.Get(); }
    void SetParts(const Ref<TDonations> &parts) { m_parts = parts; }
    void SetPeriod(const QDate &from, const QDate &to) override { m_SDYF = PeriodOf(from, to); }

    // Donations that are deducted in full come first; the others share 30 % of the income.
    void SetBase(Money value) override { m_base = std::max(value, Money()); }
    // With a base of 10000 and a share of 3000, donations of 2000 in full and 5000 limited allow
    // 2000 + 3000 = 5000. With 9000 in full the sum would be 12000, so the base caps it at 10000.
    Money GetLimit() const override
    {
        Money full;
        Money limited;
        for (int index = 0; index < m_donations->GetCount(); ++index)
            (IsFull(index) ? full : limited) += m_donations->GetItem(index)->JZJE();
        return std::min(full + std::min(limited, Share()), m_base);
    }
    // Looks at one donation alone, so these limits may add up to more than GetLimit: with a share
    // of 3000, two limited donations of 2500 each get 2500, but together only 3000.
    Money GetItemLimit(int index) const override
    {
        return std::min(m_donations->GetItem(index)->JZJE(), IsFull(index) ? m_base : Share());
    }

    Money GetJZJE() const { return TotalOf(*m_donations); }
    // What counts towards what is required.
    Money GetTotal() const
    {
        if (m_kind == dkClassified)
            return GetJZJE();
        Money deducted;
        for (int index = 0; index < m_donations->GetCount(); ++index)
            deducted += m_donations->GetItem(index)->KCJE();
        return deducted;
    }
    int GetTXZT() const override
    {
        return m_kind == dkClassified ? FillStateOf(*m_donations, m_actual) : FillStateOf(*m_donations, m_shares);
    }
    void SetRequired(const Donor &donor)
    {
        m_actual = donor.actual;
        m_shares = donor.shares;
    }
    void Check(IColumnInfos &columns) const
    {
        if (m_kind == dkClassified)
            CheckDonations(*m_donations, m_actual, columns);
        else
            CheckDeductions(*m_donations, m_shares, GetBaseFuncs()->PeriodLastDay(m_SDYF), columns);
    }
    // The leading :: is needed, since the member of the same name hides the free function.
    void CheckLimit() const { ::CheckLimit(*m_donations, m_shares, m_kind != dkClassified); }
    void CheckVouchers(VoucherYear &year) const
    {
        if (m_kind == dkClassified)
            year.CheckClassified(m_nsrid, m_shares, *m_donations);
        else
            year.Check(m_nsrid, *m_donations);
    }
    TDonationKind Kind() const { return m_kind; }
    const TDonations &Donations() const { return *m_donations; }
    // Company 0 is resolved at each call, so such a schedule follows the current company. The kind
    // is a parameter because Save receives it separately, while a schedule from NewSchedule still
    // says dkClassified.
    DonationKey Key(TDonationKind kind) const
    {
        return {m_company ? m_company : IncomeMonth::Current().company, kind, m_nsrid, m_SDYF};
    }
    DonationKey Key() const { return Key(m_kind); }

    TELQUIN_VALUE(QString, SDYF)

private:
    Money Share() const { return DonationLimit(m_base); }
    bool IsFull(int index) const
    {
        return m_donations->GetItem(index)->JZLX() == GetYXLZJZECodeDict()->IndexOfFullDeduction();
    }

    int m_company = 0; // 0: the current one
    TDonationKind m_kind = dkClassified;
    QString m_nsrid;
    Ref<INsrItem> m_person;
    Ref<TDonations> m_donations = MakeRef<TDonations>();
    Ref<TDonations> m_parts;
    Money m_actual; // what the income rows say
    std::vector<DonationShare> m_shares; // by income item
    Money m_base;
};

class TDonationSchedules final : public TItems, public IDonationSchedules {
public:
    int GetTXZT() const override
    {
        // Without this, a month that failed to load would get its state from an empty list.
        if (!m_read)
            return fsUnfilled;
        return CommonFillState(GetCount(), [this](int index) { return At<TDonationSchedule>(index)->GetTXZT(); });
    }
    // Counts a person once however many schedules they have, ignoring the case of NSRID: "ab1" and
    // "AB1" are one. Unfilled schedules don't count.
    int GetPersonCount() const override
    {
        QSet<QString> persons;
        for (int index = 0; index < GetCount(); ++index) {
            if (At<TDonationSchedule>(index)->GetTXZT() != fsUnfilled)
                persons.insert(GetSchedule(index)->NSRID().toUpper());
        }
        return static_cast<int>(persons.size());
    }
    Money GetTotal() const override
    {
        Money total;
        for (int index = 0; index < GetCount(); ++index)
            total += At<TDonationSchedule>(index)->GetTotal();
        return total;
    }
    IDonationSchedule *GetSchedule(int index) const override { return At<IDonationSchedule>(index); }

    // A month whose donations could not be read isn't taken for one without any.
    bool IsRead() const { return m_read; }
    void SetRead() { m_read = true; }

private:
    bool m_read = false;
};

Ref<IColumnInfos> ColumnsOf(TDonationKind kind)
{
    return RequiredColumns(kind == dkClassified ? QStringLiteral("FLSD_QTFB_JZQKFB_Edit.dat")
                                                : QStringLiteral("QTFB_JZKCFB_Edit.dat"));
}

void RequireOpenMonth(TDonationKind kind)
{
    // A kind that matches none of the branches, such as dkBusinessAdvance, hands null to
    // RequireUndeclared.
    IKRV_CategoryManager *categories = nullptr;
    if (kind == dkComprehensive)
        categories = GetYKYJCategoryManager();
    else if (kind == dkClassified)
        categories = CategoryManager();
    else if (kind == dkNonResident)
        categories = KRV_FJM_CategoryManager();
    RequireUndeclared(categories);
}

// Needs at least one schedule, because the first one supplies the columns and the key; CanDeclare
// returns earlier for an empty list. All schedules must share company, kind and month, as those of
// one LoadMonth do.
QString FindFaults(const IDonationSchedules &schedules)
{
    const auto &first = *schedules.At<TDonationSchedule>(0);
    const Ref<IColumnInfos> columns = ColumnsOf(first.Kind());
    DonationKey month = first.Key();
    // The key now stands for the whole month and not for the first person, as one VoucherYear
    // serves all schedules.
    month.nsrid.clear();
    VoucherYear vouchers(month);
    QString faults;
    for (int index = 0; index < schedules.GetCount(); ++index) {
        const auto &schedule = *schedules.At<TDonationSchedule>(index);
        // Caught inside the loop so that one person's refusal doesn't hide those of the others.
        // The first refusal skips the remaining checks of that person, so each schedule adds at
        // most one line. Other exceptions end the whole run.
        try {
            schedule.Check(*columns);
            schedule.CheckLimit();
            schedule.CheckVouchers(vouchers);
        } catch (const Refusal &refusal) {
            faults += DescribePerson(schedule.GetNsr()) + refusal.Message() + QStringLiteral("\r\n");
        }
    }
    return faults;
}

} // namespace

Ref<IDonationSchedule> TKRV_ScheduleManager::NewSchedule()
{
    return MakeRef<TDonationSchedule>();
}

ResultCode TKRV_ScheduleManager::LoadMonth(Ref<IDonationSchedules> &schedules, Ref<IDonationSchedules> &invalid,
                                           IProgressView *, const QString &month, TDonationKind kind, bool)
{
    return Run("LoadMonth", -1, [&] {
        m_error->Clear();
        // Both lists are handed out before anything is read. If reading throws, the caller holds a
        // list that isn't marked as read, which shows as unfilled and which CanDeclare refuses.
        // The typed reference is kept for SetRead, which the interface lacks.
        const auto required = MakeRef<TDonationSchedules>();
        schedules = required;
        invalid = MakeRef<TDonationSchedules>();
        const IncomeMonth wanted{IncomeMonth::Current().company, month};
        // Donors whose jzlx is NoRow go to the invalid list, the rest to the required one.
        for (const Donor &donor : DonationStore::ReadDonors(wanted, kind)) {
            const Ref<TDonations> parts = kind == dkClassified ? donor.SpreadDeduction() : donor.donations;
            const auto schedule =
                MakeRef<TDonationSchedule>(DonationKey{wanted.company, kind, donor.nsrid, month}, donor.donations);
            schedule->SetRequired(donor);
            schedule->SetParts(parts);
            (donor.jzlx == Donor::NoRow ? invalid : schedules)->Add(schedule.Get());
        }
        // Must stay after the loop, or a list cut short by an exception would pass for a complete
        // one.
        required->SetRead();
        return 0;
    });
}

ResultCode TKRV_ScheduleManager::Load(Ref<IDonationSchedule> &schedule, TDonationKind kind, const QString &nsrid,
                                      const QDate &from, const QDate &to)
{
    return Run("Load", -1, [&] {
        m_error->Clear();
        // Only the two business kinds use both dates; for a month the end date is ignored, and
        // 2024-03-15 gives "202403".
        const bool isMonth = kind != dkBusinessAdvance && kind != dkBusinessAnnual;
        const DonationKey key{IncomeMonth::Current().company, kind, nsrid,
                              isMonth ? from.toString(QStringLiteral("yyyyMM")) : PeriodOf(from, to)};
        schedule = MakeRef<TDonationSchedule>(key, DonationStore::Read(key));
        return 0;
    });
}

ResultCode TKRV_ScheduleManager::Verify(IDonationSchedule *schedule)
{
    return Run("Verify", -1, [&] {
        m_error->Clear();
        // The cast to a reference throws for a foreign implementation of the interface, where a
        // pointer cast would give null.
        const auto &checked = dynamic_cast<const TDonationSchedule &>(Given(schedule));
        checked.Check(*ColumnsOf(checked.Kind()));
        VoucherYear vouchers(checked.Key());
        checked.CheckVouchers(vouchers);
        return 0;
    });
}

ResultCode TKRV_ScheduleManager::Save(IDonationSchedule *schedule, TDonationKind kind)
{
    return Run("Save", -1, [&] {
        m_error->Clear();
        RequireOpenMonth(kind);
        const auto &stored = dynamic_cast<const TDonationSchedule &>(Given(schedule));
        if (kind == dkBusinessAdvance || kind == dkBusinessAnnual) // nobody verifies them as a schedule before
            VoucherYear(stored.Key(kind)).Check(stored.NSRID(), stored.Donations());
        // Opened after the checks, so a refusal leaves the stored donations untouched.
        Transaction transaction(GlobalDKDJMechanism());
        DonationStore::Writer().Replace(stored.Key(kind), &stored.Donations());
        Commit(transaction);
        return 0;
    });
}

ResultCode TKRV_ScheduleManager::DeleteInvalid(IDonationSchedules *invalid)
{
    return Run("DeleteInvalid", -1, [&] {
        m_error->Clear();
        // An empty list has no first entry to take the kind from, and nothing to delete either.
        // The kind of the first entry decides for all.
        if (Given(invalid).GetCount() > 0)
            RequireOpenMonth(invalid->At<TDonationSchedule>(0)->Kind());
        Transaction transaction(GlobalDKDJMechanism());
        DonationStore::Writer writer;
        // Null means that nothing takes the place of the stored donations. All removals share one
        // transaction and are committed together.
        for (int index = 0; index < Given(invalid).GetCount(); ++index)
            writer.Replace(invalid->At<TDonationSchedule>(index)->Key(), nullptr);
        Commit(transaction);
        return 0;
    });
}

bool TKRV_ScheduleManager::CanDeclare(IDonationSchedules *schedules)
{
    return Run("CanDeclare", false, [&] {
        m_error->Clear();
        // Comes before the test for an empty list, because a month that couldn't be read may be
        // empty too and would otherwise be declared as one without donations.
        if (!dynamic_cast<TDonationSchedules &>(Given(schedules)).IsRead())
            throw Refusal(ecDatabase, DatabaseFailure);
        if (schedules->GetCount() == 0)
            return true;
        const QString faults = FindFaults(*schedules);
        if (faults.isEmpty())
            return true;
        QFile report(GetBaseFuncs()->NewTempFileName(QStringLiteral(".txt")));
        const QByteArray text = faults.toUtf8();
        // QFile buffers its output, so a full disk may show only at the flush. If any step fails,
        // the faults themselves become the message in place of the file's name, and the caller
        // still learns them.
        if (report.open(QIODevice::WriteOnly) && report.write(text) == text.size() && report.flush())
            m_error->SetError(ecResultFile, report.fileName());
        else
            m_error->SetError(ecMessage, faults);
        return false;
    });
}
