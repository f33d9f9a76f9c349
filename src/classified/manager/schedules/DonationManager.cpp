/*
 * Holds the donations that are deducted from classified income, as one summary per donor, for one
 * company and month. Init, or the first call that needs them, loads the donors from DonationStore
 * and splits them into two lists: m_donors, which is shown and verified, and m_useless, which
 * DeleteUseLessData empties. Saving goes through a DonationStore writer inside a transaction; it
 * requires an undeclared month but doesn't check limits or vouchers, which is left to the two
 * verifying methods. Init notices changes of the store by comparing its change count with the one
 * noted at loading.
 */
#include "frame/Module.h"
#include "frame/QueryCondition.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/GlobalVars.h"
#include "income/Steps.h"
#include "income/schedules/DonationSchedules.h"
#include "income/schedules/Donations.h"
#include "income/schedules/Vouchers.h"
#include "interfaces/classified/IKRV_FLSD_JZXXManager.h"
#include "interfaces/frame/IColumnInfos.h"

namespace {

const QString EditLayout = QStringLiteral("FLSD_QTFB_JZQKFB_Edit.dat");

class TKRV_FLSD_JZXXSummery final : public TBusinessObject, public IKRV_JZXXSummery {
public:
    const PropertyTable &Properties() const override
    {
        using T = TKRV_FLSD_JZXXSummery;
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&T::m_KJYWRID>("KJYWRID")
                                      .Object<&T::m_person>("Nsr")
                                      .Field<&T::m_SDYF>("SDYF")
                                      .Field<&T::m_ZYKCJZEHZ>("ZYKCJZEHZ")
                                      .Field<&T::m_SJJZJEHZ>("SJJZJEHZ")
                                      .ReadOnly<&T::GetTotalJZJEByJZXXItems>("TotalJZJEByJZXXItems")
                                      .Object<&T::m_donations>("JZXXItems")
                                      .ReadOnly<&T::GetTXZT>("TXZT")
                                      .Field<&T::m_JZLXHZ>("JZLXHZ")
                                      .Field<&T::m_nsrid>("NSRID");
        return table;
    }

    void AssignFrom(IBusinessObject *source) override
    {
        TBusinessObject::AssignFrom(source);
        // m_shares isn't in the property table, so it is copied here; without that, the limit and
        // voucher checks would judge the copy by the shares it had before. The donations go into
        // this object's own list, which isn't exchanged for the source's.
        if (const auto *other = As<TKRV_FLSD_JZXXSummery>(source)) {
            m_person = other->m_person;
            m_shares = other->m_shares;
            m_donations->Assign(other->m_donations.Get());
        }
    }
    INsrItem *GetNsr() const override { return m_person.Get(); }
    void SetNsr(INsrItem *person) override
    {
        m_person = person;
        // Without a person the id stays as it is, so the donations can still be found and stored
        // under it.
        if (person)
            m_nsrid = person->NSRID();
    }
    Money GetTotalJZJEByJZXXItems() const override { return TotalOf(*m_donations); }
    IKRV_JZXXItems *GetJZXXItems() override { return m_donations.Get(); }
    void SetJZXXItems(IKRV_JZXXItems *items) override
    {
        const Ref<TDonations> donations = As<TDonations>(items);
        // The caller's list is shared, not copied. A list of another class is replaced by a new
        // empty one, so m_donations isn't null and can be dereferenced without a test.
        m_donations = donations ? donations : MakeRef<TDonations>();
    }
    int GetTXZT() const override { return FillStateOf(*m_donations, m_SJJZJEHZ); }

    // Who left the register is still known by the key.
    const QString &Nsrid() const { return m_nsrid; }
    const TDonations &Donations() const { return *m_donations; }
    void Take(const Donor &donor, const IncomeMonth &month)
    {
        m_KJYWRID = month.company;
        m_SDYF = month.month;
        m_nsrid = donor.nsrid;
        m_person = FindItemPerson(donor.nsrid);
        m_ZYKCJZEHZ = donor.allowed;
        m_SJJZJEHZ = donor.actual;
        m_JZLXHZ = donor.jzlx;
        m_donations = donor.donations;
        m_shares = donor.shares;
    }
    void RequireLimits(VoucherYear &vouchers) const
    {
        try {
            CheckLimit(*m_donations, m_shares, false);
            vouchers.CheckClassified(m_nsrid, m_shares, *m_donations);
        } catch (const Refusal &refusal) {
            // Puts the person in front of the message, since Verify runs through all donors and
            // the user has to find the right one. Other exceptions pass unchanged.
            throw Refusal(ecSchedule, DescribePerson(m_person.Get()) + refusal.Message());
        }
    }

    void RequireVouchers() const
    {
        // Builds a VoucherYear for this one person, where Verify shares one among all donors.
        // CheckLimit isn't called, so a summary that passes here can still be refused by Verify.
        VoucherYear({m_KJYWRID, dkClassified, m_nsrid, m_SDYF}).CheckClassified(m_nsrid, m_shares, *m_donations);
    }

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(Money, ZYKCJZEHZ)
    TELQUIN_VALUE(Money, SJJZJEHZ)
    TELQUIN_VALUE(int, JZLXHZ, Donor::NoRow)

private:
    QString m_nsrid;
    Ref<INsrItem> m_person;
    Ref<TDonations> m_donations = MakeRef<TDonations>();
    std::vector<DonationShare> m_shares;
};

class TKRV_FLSD_JZXXSummerys final : public TRecords<IKRV_JZXXSummerys, IKRV_JZXXSummery> {
public:
    int GetTXZT() const override
    {
        return CommonFillState(GetCount(), [this](int index) { return GetItem(index)->GetTXZT(); });
    }
    int GetFilledCount() const override
    {
        int count = 0;
        for (int index = 0; index < GetCount(); ++index)
            count += GetItem(index)->GetTXZT() == fsFilled;
        return count;
    }
    void Assign(const IKRV_JZXXSummerys *source) override { CopyRecords<TKRV_FLSD_JZXXSummery>(*this, source); }
    IKRV_JZXXSummery *FindByNSRID(const QString &nsrid) const override
    {
        // Searched by Nsrid(), not through the person, who may be missing. Both sides are put in
        // upper case, so that "ab1" finds "AB1".
        return GetItem(m_index.Find(nsrid.toUpper(), GetCount(),
                                    [this](int index) { return At<TKRV_FLSD_JZXXSummery>(index)->Nsrid().toUpper(); }));
    }

private:
    KeyIndex m_index;
};

class TKRV_FLSD_JZXXQueryCondition final : public TQueryCondition, public IKRV_JZXXQueryCondition {
public:
    const PropertyTable &Properties() const override
    {
        using T = TKRV_FLSD_JZXXQueryCondition;
        static const auto table = PropertyTable(ConditionProperties())
                                      .Field<&T::m_KJYWRID>("KJYWRID")
                                      .Field<&T::m_SDYF>("SDYF")
                                      .Field<&T::m_TXZT>("TXZT");
        return table;
    }

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(int, TXZT, 0)
};

// Stores a person's donations as a whole.
void Store(DonationStore::Writer &writer, const IKRV_JZXXSummery *summary)
{
    // Null raises in Given, and a summary of another class raises std::bad_cast; neither reaches
    // the store.
    const auto &stored = dynamic_cast<const TKRV_FLSD_JZXXSummery &>(Given(summary));
    writer.Replace({stored.KJYWRID(), dkClassified, stored.Nsrid(), stored.SDYF()}, &stored.Donations());
}

class TKRV_FLSD_JZXXManager final : public TMonthScheduleManager, public IKRV_FLSD_JZXXManager {
public:
    TKRV_FLSD_JZXXManager() : TMonthScheduleManager("TKRV_FLSD_JZXXManager") { }

    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    IKRV_JZXXSummerys *GetJZXXSummerys() override
    {
        ForgetOtherCompany();
        return m_donors.Get();
    }
    IKRV_JZXXSummerys *GetUseLessSummerys() override
    {
        ForgetOtherCompany();
        return m_useless.Get();
    }
    // Runs the whole check: it may load the month first, and on a failure the reason stands in the
    // error info.
    bool GetCanDeclare() override { return Verify() == 0; }

    Ref<IKRV_JZXXItem> NewJZXXItem() override { return MakeRef<TDonation>(); }
    Ref<IKRV_JZXXItems> NewJZXXItems() override { return MakeRef<TDonations>(); }
    Ref<IKRV_JZXXSummery> NewJZXXSummery() override { return MakeRef<TKRV_FLSD_JZXXSummery>(); }
    Ref<IKRV_JZXXSummerys> NewJZXXSummerys() override { return MakeRef<TKRV_FLSD_JZXXSummerys>(); }
    Ref<IKRV_JZXXQueryCondition> NewJZXXQueryCondition() override
    {
        const auto condition = MakeRef<TKRV_FLSD_JZXXQueryCondition>();
        condition->SetSDYF(IncomeMonth::Current().month);
        return condition;
    }

    ResultCode Init(const QString &month, const QString &params) override;
    ResultCode LoadObjects(IKRV_JZXXQueryCondition *condition, IKRV_JZXXSummerys *list,
                           IProgressView *progress) override;
    ResultCode DeleteUseLessData(const QString &month) override;
    ResultCode SaveObject(IKRV_JZXXSummery *summary, const QString &params) override;
    ResultCode SaveObjects(IKRV_JZXXSummerys *list, const QString &params, IProgressView *progress) override;
    ResultCode Verify() override;
    ResultCode VerifyJZXXSummary(IKRV_JZXXSummery *summary) override;

    ResultCode ImportJZFromFile(IImportInfo *) override { return Undecided(); }
    ResultCode ExportTemplate(IExportInfo *) override { return Undecided(); }
    ResultCode ExportObjects(IExportInfo *) override { return Undecided(); }

private:
    void DoLoad(IProgressView *progress) override;
    void DoClear() override
    {
        // Both lists are emptied in place, not replaced, so that pointers handed out by the
        // getters stay valid.
        m_donors->Clear();
        m_useless->Clear();
    }
    int Undecided()
    {
        m_error->SetError(ecSchedule, QStringLiteral("需求未确定。"));
        return -1;
    }

    Ref<TKRV_FLSD_JZXXSummerys> m_donors = MakeRef<TKRV_FLSD_JZXXSummerys>();
    Ref<TKRV_FLSD_JZXXSummerys> m_useless = MakeRef<TKRV_FLSD_JZXXSummerys>();
    int m_changes = 0; // of the store, when the lists were read
};

} // namespace

ResultCode TKRV_FLSD_JZXXManager::Init(const QString &month, const QString &params)
{
    return Run("Init", -1, [&] {
        // The lists are read again when the caller forces it or the store has changed since: read
        // at a count of 4, they are renewed once Changes() gives 5. Otherwise Load decides by what
        // is loaded.
        Load(month, params == QLatin1String("FORCEUPDATE") || m_changes != DonationStore::Changes());
        return 0;
    });
}

void TKRV_FLSD_JZXXManager::DoLoad(IProgressView *)
{
    // Noted before reading: a change that comes in during the read then makes the counts differ,
    // and the next Init reads again. Noted afterwards, it would go unseen.
    m_changes = DonationStore::Changes();
    const std::vector<Donor> donors = DonationStore::ReadDonors(m_month, dkClassified);
    DoClear(); // what is painted may have asked for them already
    // A jzlx of NoRow puts the donor in m_useless, any other value in m_donors, so each donor
    // stands in one list.
    for (const Donor &donor : donors) {
        const auto summary = MakeRef<TKRV_FLSD_JZXXSummery>();
        summary->Take(donor, m_month);
        (donor.jzlx == Donor::NoRow ? m_useless : m_donors)->Add(summary.Get());
    }
}

ResultCode TKRV_FLSD_JZXXManager::LoadObjects(IKRV_JZXXQueryCondition *condition, IKRV_JZXXSummerys *list,
                                              IProgressView *progress)
{
    return Run("LoadObjects", -1, [&] {
        LoadIfNeeded(Given(condition).SDYF());
        Steps steps(progress, QStringLiteral("正在加载数据[%1/%2]，请稍候"), m_donors->GetCount());
        for (int index = 0; index < m_donors->GetCount(); ++index) {
            steps.MoveTo(index);
            IKRV_JZXXSummery *const summary = m_donors->GetItem(index);
            // A state of 0 in the condition lets summaries of any fill state through. The list is
            // given the manager's own summaries, not copies, so changes made to them show in
            // m_donors too.
            if ((condition->TXZT() == 0 || condition->TXZT() == summary->GetTXZT())
                && Shows(*condition, summary->GetNsr()))
                Given(list).Add(summary);
        }
        return 0;
    });
}

ResultCode TKRV_FLSD_JZXXManager::DeleteUseLessData(const QString &month)
{
    return Run("DeleteUseLessData", -1, [&] {
        // Comes first, so that a refusal leaves both the table and m_useless as they were.
        RequireUndeclared(CategoryManager());
        LoadIfNeeded(month);
        // Deletes by the income rows as they stand in the database, not by m_useless. A person's
        // donations go when no income row of that company and month has a ZYKCJZE above 0: with
        // rows of 0 and 0 they are deleted, with rows of 0 and 500 they stay. A person without any
        // income row loses them too.
        Execute(
            QStringLiteral("DELETE FROM KRV_FLSD_JZMXB WHERE KJYWRID=? AND SDYF=? AND MKLX=? AND NOT EXISTS (SELECT "
                           "1 FROM KRV_FLSD_MXB b WHERE b.KJYWRID=KRV_FLSD_JZMXB.KJYWRID AND "
                           "b.SDYF=KRV_FLSD_JZMXB.SDYF AND b.NSRID=KRV_FLSD_JZMXB.NSRID AND b.ZYKCJZE>0)"),
            {m_month.company, month, dkClassified});
        m_useless->Clear();
        return 0;
    });
}

ResultCode TKRV_FLSD_JZXXManager::SaveObject(IKRV_JZXXSummery *summary, const QString &)
{
    return Run("SaveObject", -1, [&] {
        RequireUndeclared(CategoryManager());
        // Commit raises when it fails, so 0 is returned once the donations are stored.
        Transaction transaction(GlobalDKDJMechanism());
        DonationStore::Writer writer;
        Store(writer, summary);
        Commit(transaction);
        return 0;
    });
}

ResultCode TKRV_FLSD_JZXXManager::SaveObjects(IKRV_JZXXSummerys *list, const QString &, IProgressView *progress)
{
    return Run("SaveObjects", -1, [&] {
        RequireUndeclared(CategoryManager());
        Steps steps(progress, QStringLiteral("正在保存数据[%1/%2]，请稍候"), Given(list).GetCount());
        // One transaction for the whole list: if a summary fails, Commit isn't reached, so those
        // written before it aren't committed either. A null list has been refused before the
        // transaction begins.
        Transaction transaction(GlobalDKDJMechanism());
        DonationStore::Writer writer;
        for (int index = 0; index < list->GetCount(); ++index) {
            steps.MoveTo(index);
            Store(writer, list->GetItem(index));
        }
        Commit(transaction);
        return 0;
    });
}

ResultCode TKRV_FLSD_JZXXManager::Verify()
{
    return Run("Verify", -1, [&] {
        LoadIfNeeded();
        if (m_donors->GetCount() == 0)
            return 0;
        const Ref<IColumnInfos> columns = RequiredColumns(EditLayout);
        VoucherYear vouchers({.company = m_month.company, .kind = dkClassified, .period = m_month.month});
        for (int index = 0; index < m_donors->GetCount(); ++index) {
            const auto &summary = *m_donors->At<TKRV_FLSD_JZXXSummery>(index);
            // An exception from either check ends the loop, so the user reads about the first
            // donor at fault and not about later ones.
            CheckDonations(summary.Donations(), summary.SJJZJEHZ(), *columns);
            summary.RequireLimits(vouchers);
        }
        return 0;
    });
}

ResultCode TKRV_FLSD_JZXXManager::VerifyJZXXSummary(IKRV_JZXXSummery *summary)
{
    return Run("VerifyJZXXSummary", -1, [&] {
        const auto &checked = dynamic_cast<const TKRV_FLSD_JZXXSummery &>(Given(summary));
        // Checks the summary as it was given, unsaved changes included, not the one in m_donors.
        CheckDonations(checked.Donations(), summary->SJJZJEHZ(), *RequiredColumns(EditLayout));
        checked.RequireVouchers();
        return 0;
    });
}

static const ServiceRegistration<IKRV_FLSD_JZXXManager, TKRV_FLSD_JZXXManager> registration;
static const ServiceRegistration<IKRV_ScheduleManager, TKRV_ScheduleManager> schedules; // of all declarations
