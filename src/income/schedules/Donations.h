#pragma once

#include "ScheduleLists.h"
#include "frame/BusinessObject.h"
#include "frame/RowWriter.h"
#include "frame/Value.h"
#include "income/IncomeMonth.h"
#include "interfaces/database/IDBCommand.h"
#include "interfaces/income/IKRV_JZXXManager.h"
#include "interfaces/income/IKRV_ScheduleManager.h"
#include "interfaces/taxpayer/INsrItem.h"

struct IColumnInfos;

// One donation, as the schedule of classified income and that of all declarations see it.
class INCOME_API TDonation final : public TBusinessObject, public IKRV_JZXXItem, public IDonationItem {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    void AssignFrom(IBusinessObject *source) override;
    INsrItem *GetNsr() const override { return m_person.Get(); }
    void SetNsr(INsrItem *person) override { m_person = person; }
    QString NSRID() const override { return m_NSRID; }
    void SetNSRID(const QString &value) override;

    QString SZDWMC() const override { return m_SJZDWMC; }
    QString SZDWNSRSBH() const override { return m_SJZDWKJYWRBM; }
    int KCBL() const override;
    void SetSZDWMC(const QString &value) override { m_SJZDWMC = value; }
    void SetSZDWNSRSBH(const QString &value) override { m_SJZDWKJYWRBM = value; }
    void SetKCBL(int value) override;

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(int, JZLX, 0)
    TELQUIN_VALUE(QString, XMMC)
    TELQUIN_VALUE(QString, SJZDWMC)
    TELQUIN_VALUE(QString, SJZDWKJYWRBM)
    TELQUIN_VALUE(int, SJLY, 0)
    TELQUIN_VALUE(QString, JZPZH)
    TELQUIN_VALUE(Money, JZJE)
    TELQUIN_VALUE(QString, SZDWSZSF)
    TELQUIN_VALUE(QDate, JZRQ)
    TELQUIN_VALUE(QString, BZ)
    TELQUIN_VALUE(QString, SDXM)
    TELQUIN_VALUE(Money, KCJE)
    TELQUIN_VALUE(QDate, SKSSQQ)
    TELQUIN_VALUE(QDate, SKSSQZ)

private:
    QString m_NSRID;
    Ref<INsrItem> m_person;
};

class INCOME_API TDonations final : public TItems, public IKRV_JZXXItems, public IDonationItems {
public:
    TDonation *GetItem(int index) const override { return IItems::At<TDonation>(index); }
    Ref<IDonationItem> NewItem() override { return MakeRef<TDonation>(); }
    void Assign(const IKRV_JZXXItems *source) override { CopyRecords<TDonation>(*this, source); }
};

INCOME_API Money TotalOf(const TDonations &donations);
INCOME_API int FillStateOf(const TDonations &donations, Money actual);

// Raises what is wrong with a person's donations, which have to make up the actual donation of the income rows.
INCOME_API void CheckDonations(const TDonations &donations, Money actual, IColumnInfos &columns);

struct DonationShare { // what the rows of one income item and one kind of donation say
    QString sdxm;
    int jzlx = 0;
    Money actual;
    Money allowed;
    Money excess = {}; // what is deducted beyond the limit of donations that aren't deductible in full
};

// The same for donations that each say from which income item they are deducted, and how much. They have to make up
// what every item deducts, and lie between January and the last day.
INCOME_API void CheckDeductions(const TDonations &donations, const std::vector<DonationShare> &shares,
                                const QDate &lastDay, IColumnInfos &columns);
INCOME_API int FillStateOf(const TDonations &donations, const std::vector<DonationShare> &shares);
// Raises when the donations that are deductible in full don't make up what goes beyond the limit.
INCOME_API void CheckLimit(const TDonations &donations, const std::vector<DonationShare> &shares, bool byItem);

// Whose donations a person's stored ones are: those of a kind of income in a month or period.
struct DonationKey {
    int company = 0;
    TDonationKind kind = dkClassified;
    QString nsrid;
    QString period; // SDYF
};

// A person who gave something in a month: what the income rows deduct, and the donations behind it.
struct INCOME_API Donor {
    static constexpr int NoRow = -999;

    QString nsrid;
    int jzlx = NoRow;
    Money allowed;
    Money actual;
    std::vector<DonationShare> shares;
    Ref<TDonations> donations = MakeRef<TDonations>();

    void AddShare(const DonationShare &row); // of one income row
    // Gives each donation the income item that it is deducted from and its part of what is deducted. The result holds a
    // donation that several items deduct in as many parts.
    Ref<TDonations> SpreadDeduction() const;
};

// The one store of donations, whatever they were entered for.
namespace DonationStore {

INCOME_API std::vector<Donor> ReadDonors(const IncomeMonth &month, TDonationKind kind);
INCOME_API Ref<TDonations> Read(const DonationKey &key);
INCOME_API int Changes(); // counts the writes, so that who keeps donations sees that they are out of date

// Replaces one person's donations after another.
class INCOME_API Writer {
public:
    Writer();
    void Replace(const DonationKey &key, const TDonations *donations); // null only removes them

private:
    Ref<IDBCommand> m_remove;
    RowWriter m_donations;
};

} // namespace DonationStore
