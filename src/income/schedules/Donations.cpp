/*
 * Holds the rules for donations that income rows deduct, and the database access behind them.
 * ReadDonors gathers what the rows of a month deduct into shares for each person and puts the
 * stored donations beside them; SpreadDeduction then deals those donations out to the shares. The
 * check functions raise a Refusal at the first thing that is wrong, while the FillStateOf
 * functions only answer with a state. Replace writes a person's donations back and raises the
 * counter that Changes reports. Totals are compared exactly, without tolerance.
 */
#include "Donations.h"

#include "ScheduleManager.h"
#include "frame/RowReader.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/Dictionaries.h"
#include "income/rows/IncomeRow.h"
#include "interfaces/frame/IColumnInfos.h"
#include "platform/database/DataKeeper.h"

const PropertyTable &TDonation::Table()
{
    using T = TDonation;
    // Two names can stand for one field: SZDWMC and SJZDWMC share m_SJZDWMC, SZDWNSRSBH and
    // SJZDWKJYWRBM share m_SJZDWKJYWRBM, so setting one changes what the other reads. NSRID and
    // KCBL go through setters, which also change the person and JZLX.
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Object<&T::m_person>("Nsr")
                                  .Property<&T::NSRID, &T::SetNSRID>("NSRID")
                                  .Field<&T::m_SDYF>("SDYF")
                                  .Field<&T::m_JZLX>("JZLX")
                                  .Field<&T::m_XMMC>("XMMC")
                                  .Field<&T::m_SJZDWMC>("SJZDWMC")
                                  .Field<&T::m_SJZDWKJYWRBM>("SJZDWKJYWRBM")
                                  .Field<&T::m_SJLY>("SJLY")
                                  .Field<&T::m_JZPZH>("JZPZH")
                                  .Field<&T::m_JZJE>("JZJE")
                                  .Field<&T::m_SZDWSZSF>("SZDWSZSF")
                                  .Field<&T::m_SJZDWMC>("SZDWMC")
                                  .Field<&T::m_SJZDWKJYWRBM>("SZDWNSRSBH")
                                  .Field<&T::m_JZRQ>("JZRQ")
                                  .Property<&T::KCBL, &T::SetKCBL>("KCBL")
                                  .Field<&T::m_BZ>("BZ")
                                  .Field<&T::m_SDXM>("SDXM")
                                  .Field<&T::m_KCJE>("KCJE")
                                  .Field<&T::m_SKSSQQ>("SKSSQQ")
                                  .Field<&T::m_SKSSQZ>("SKSSQZ");
    return table;
}

void TDonation::AssignFrom(IBusinessObject *source)
{
    const auto *other = As<TDonation>(source);
    // The base runs first, so that the kind and the person set below have the last word. A source
    // of another class gets no further than this.
    TBusinessObject::AssignFrom(source);
    if (!other)
        return;
    m_JZLX = other->m_JZLX; // the ratio knows only two kinds
    m_person = other->m_person;
}

// Looks the person up only when the ID changes. Setting the same ID again keeps the person that is
// there, even one given by SetNsr.
void TDonation::SetNSRID(const QString &value)
{
    if (m_NSRID == value)
        return;
    m_NSRID = value;
    m_person = FindItemPerson(value);
}

// The ratio is not stored but derived from JZLX: the full kind gives the 100 code, every other
// kind, the mixed one included, gives the 30 code.
int TDonation::KCBL() const
{
    const Ref<IKCBLCodeDict> ratios = GetKCBLCodeDict();
    const bool full = m_JZLX == GetYXLZJZECodeDict()->IndexOfFullDeduction();
    return (full ? ratios->GetRatio100Code() : ratios->GetRatio30Code()).toInt();
}

// Any code but the 100 one makes the kind limited. Reading the ratio of a mixed donation and
// setting it again would thus lose the mixed kind.
void TDonation::SetKCBL(int value)
{
    const Ref<IYXLZJZECodeDict> kinds = GetYXLZJZECodeDict();
    const bool full = value == GetKCBLCodeDict()->GetRatio100Code().toInt();
    m_JZLX = full ? kinds->IndexOfFullDeduction() : kinds->IndexOfLimitedDeduction();
}

Money TotalOf(const TDonations &donations)
{
    Money total;
    for (int index = 0; index < donations.GetCount(); ++index)
        total += donations.GetItem(index)->JZJE();
    return total;
}

int FillStateOf(const TDonations &donations, Money actual)
{
    // Without donations the state is unfilled, even if the actual amount is zero as well.
    if (donations.GetCount() == 0)
        return fsUnfilled;
    return TotalOf(donations) == actual ? fsFilled : fsPartly;
}

// A voucher may stand there once for each income item that the donation is deducted from.
static void CheckRows(const TDonations &donations, IColumnInfos &columns, bool byItem)
{
    const int mixed = GetYXLZJZECodeDict()->IndexOfMixedDeduction();
    // Maps a voucher to the row that had it first, counted from 1 as in the messages.
    QHash<QString, int> rowOfVoucher;
    for (int index = 0; index < donations.GetCount(); ++index) {
        const TDonation &donation = *donations.GetItem(index);
        if (const QString empty = FindEmptyColumn(donation, columns); !empty.isEmpty())
            throw Refusal(ecSchedule, QStringLiteral("行【%1】【%2】未填写，无法保存").arg(index + 1).arg(empty));
        if (!byItem && donation.JZLX() == mixed) // it was not said which of the two it is
            throw Refusal(ecSchedule,
                          QStringLiteral("行【%1】【%2】未填写，无法保存")
                              .arg(index + 1)
                              .arg(columns.CaptionOfPropName(QStringLiteral("JZLX"))));
        // Case doesn't matter, so ab1 and AB1 clash. By item, the key also holds the income item
        // behind a line break, which lets AB1 stand once for each of two items but not twice for
        // one.
        const QString voucher = donation.JZPZH().toUpper() + (byItem ? u'\n' + donation.SDXM() : QString());
        if (const auto first = rowOfVoucher.constFind(voucher); first != rowOfVoucher.cend())
            throw Refusal(
                ecSchedule,
                QStringLiteral("【行%1】与【行%2】的捐赠凭证号相同，请勿重复添加。").arg(*first).arg(index + 1));
        rowOfVoucher.insert(voucher, index + 1);
    }
}

void CheckDonations(const TDonations &donations, Money actual, IColumnInfos &columns)
{
    // The rows come first, so an empty cell is reported before a total that it may have spoilt.
    CheckRows(donations, columns, false);
    if (TotalOf(donations) != actual)
        throw Refusal(ecSchedule, QStringLiteral("捐赠金额总额不等于【实际捐赠额】，无法保存。"));
}

static Money DeductedOf(const TDonations &donations, const QString &sdxm)
{
    Money deducted;
    for (int index = 0; index < donations.GetCount(); ++index) {
        if (const TDonation &donation = *donations.GetItem(index); donation.SDXM() == sdxm)
            deducted += donation.KCJE();
    }
    return deducted;
}

// An income item may stand in the shares only once, because the whole deduction of the item is
// compared with each share. Rows are checked for gaps and repeats first, then for amounts and
// dates, and the totals of the items come last.
void CheckDeductions(const TDonations &donations, const std::vector<DonationShare> &shares, const QDate &lastDay,
                     IColumnInfos &columns)
{
    CheckRows(donations, columns, true);
    for (int index = 0; index < donations.GetCount(); ++index) {
        const TDonation &donation = *donations.GetItem(index);
        if (donation.KCJE() > donation.JZJE())
            throw Refusal(ecSchedule, QStringLiteral("行【%1】扣除金额不能大于捐赠金额。").arg(index + 1));
        // With 31 March as the last day, a donation has to lie between 1 January and 31 March of
        // that year, both included.
        if (donation.JZRQ() < QDate(lastDay.year(), 1, 1) || donation.JZRQ() > lastDay)
            throw Refusal(ecSchedule, QStringLiteral("行【%1】捐赠日期不在本年度税款所属期内。").arg(index + 1));
    }
    std::vector<DonationShare> items = shares;
    for (int index = 0; index < donations.GetCount(); ++index) { // and what no income row deducts
        const QString &sdxm = donations.GetItem(index)->SDXM();
        // An item that only donations name joins with an allowed amount of zero, so that a
        // deduction from it is refused below. Without this it would pass unseen.
        if (std::ranges::none_of(items, [&](const DonationShare &item) { return item.sdxm == sdxm; }))
            items.push_back({.sdxm = sdxm});
    }
    for (const DonationShare &item : items) {
        const Money deducted = DeductedOf(donations, item.sdxm);
        if (deducted != item.allowed) {
            throw Refusal(ecSchedule,
                          QStringLiteral("【%1】的扣除金额合计[%2]元与申报表中准予扣除的捐赠额[%3]元不一致，请修改。")
                              .arg(ItemName(item.sdxm), deducted.ToText(), item.allowed.ToText()));
        }
    }
}

int FillStateOf(const TDonations &donations, const std::vector<DonationShare> &shares)
{
    if (donations.GetCount() == 0)
        return fsUnfilled;
    Money deducted;
    for (int index = 0; index < donations.GetCount(); ++index)
        deducted += donations.GetItem(index)->KCJE();
    // Each share takes its amount off the total, and what remains belongs to items without a
    // share. With shares of 100 and 50 and donations that deduct 100, 50 and, from a third item,
    // 20, there is 20 left and the state is partly filled.
    for (const DonationShare &share : shares) {
        if (DeductedOf(donations, share.sdxm) != share.allowed)
            return fsPartly;
        deducted -= share.allowed;
    }
    return deducted.IsZero() ? fsFilled : fsPartly;
}

void CheckLimit(const TDonations &donations, const std::vector<DonationShare> &shares, bool byItem)
{
    // By item, only what the full donations of that item deduct counts. Otherwise their whole
    // given amounts count, and the item is ignored.
    const auto inFull = [&](const QString &sdxm) {
        Money sum;
        for (int index = 0; index < donations.GetCount(); ++index) {
            const TDonation &donation = *donations.GetItem(index);
            if (donation.JZLX() == GetYXLZJZECodeDict()->IndexOfFullDeduction() && (!byItem || donation.SDXM() == sdxm))
                sum += byItem ? donation.KCJE() : donation.JZJE();
        }
        return sum;
    };
    const auto require = [](Money excess, Money covered) {
        // If 500 is deducted where the limit is 300, the excess is 200. Full donations of 150
        // leave 50 uncovered, and that is the amount in the message.
        if (excess > covered) {
            throw Refusal(ecSchedule,
                          QStringLiteral("准予扣除的捐赠额超过限额%1元，仅全额扣除的捐赠允许超过，请核对。")
                              .arg((excess - covered).ToText()));
        }
    };
    Money excess;
    for (const DonationShare &share : shares) {
        excess += share.excess;
        if (byItem)
            require(share.excess, inFull(share.sdxm));
    }
    if (!byItem)
        require(excess, inFull({}));
}

void Donor::AddShare(const DonationShare &row)
{
    // Rows of the same item and kind add up in one share. The same item with another kind gets a
    // share of its own, since Dealer ranks shares by kind.
    auto share = std::ranges::find_if(
        shares, [&](const DonationShare &known) { return known.sdxm == row.sdxm && known.jzlx == row.jzlx; });
    // The iterator is taken from insert because the old one is no longer valid once the vector has
    // grown.
    if (share == shares.end())
        share = shares.insert(share, {.sdxm = row.sdxm, .jzlx = row.jzlx});
    share->actual += row.actual;
    share->allowed += row.allowed;
    share->excess += row.excess;
    actual += row.actual;
    allowed += row.allowed;
}

namespace {

// Deals donations out to the income rows of their own kind first, then to those that have both. Those that are
// deductible in full come before the others, which have no part in what goes beyond the limit.
class Dealer {
public:
    struct Part { // of a donation
        QString sdxm;
        Money given;
        Money deducted;
    };

    // Works on a copy of the shares. What one donation takes is gone for the next, so the order of
    // the calls to Deal decides the outcome.
    explicit Dealer(const std::vector<DonationShare> &shares) : m_left(shares) { }

    // Returns at least one part, and the given amounts of the parts add up to the amount passed
    // in. There has to be at least one share.
    std::vector<Part> Deal(int jzlx, Money amount)
    {
        const bool isFull = jzlx == m_full;
        const auto rankOf = [&](const DonationShare *share) {
            return share->jzlx == jzlx ? 0 : share->jzlx == m_mixed ? 1 : 2;
        };
        std::vector<DonationShare *> order;
        // The pointers stay valid because m_left keeps its size while donations are dealt.
        for (DonationShare &share : m_left)
            order.push_back(&share);
        // The sort is stable, so shares of the same rank stay in the order in which they were
        // added.
        std::ranges::stable_sort(order, {}, rankOf);

        std::vector<Part> parts;
        const auto deal = [&](Money DonationShare::*most) {
            for (DonationShare *const share : order) {
                // Three things bound what a share takes: the rest of the donation, the field this
                // pass is after, and the part of the actual donation that the share has not been
                // given yet.
                const Money given = std::min({amount, share->*most, share->actual});
                if (given <= 0)
                    continue;
                // A limited donation leaves the excess alone. Take a share with 1000 actual, 500
                // allowed and 200 excess: a full donation of 300 takes 200 in the first pass and
                // 100 in the second, which leaves 700, 200 and 0. A limited donation of 700 is
                // then given whole but deducts only 200, and both together make up the 500.
                const Money deducted = std::min(given, share->allowed - (isFull ? Money() : share->excess));
                share->actual -= given;
                share->allowed -= deducted;
                if (isFull)
                    share->excess = std::max(Money(), share->excess - deducted);
                amount -= given;
                // Several passes, or shares of one item with different kinds, end up in a single
                // part for that item.
                auto part = std::ranges::find_if(parts, [&](const Part &known) { return known.sdxm == share->sdxm; });
                if (part == parts.end())
                    part = parts.insert(part, {share->sdxm});
                part->given += given;
                part->deducted += deducted;
            }
        };
        if (isFull) { // all of it is deducted, where the rows have room
            // The excess goes first because limited donations cannot cover it, then the rest of
            // what is allowed. The pass over the actual amounts below places what is given but no
            // longer deducted.
            deal(&DonationShare::excess);
            deal(&DonationShare::allowed);
        }
        deal(&DonationShare::actual);
        // Reached with an amount of zero or when no share has room left. SpreadDeduction relies on
        // there being a first part.
        if (parts.empty())
            parts.push_back({order.front()->sdxm});
        // If the rows take only 80 of a donation of 100, the last part is given the other 20
        // without any deduction for them.
        parts.back().given += amount; // what no row knows of
        return parts;
    }

private:
    // What the shares still have room for. If excess is within allowed at the start, Deal keeps it
    // so, and allowed less excess doesn't become negative.
    std::vector<DonationShare> m_left;
    const int m_full = GetYXLZJZECodeDict()->IndexOfFullDeduction();
    const int m_mixed = GetYXLZJZECodeDict()->IndexOfMixedDeduction();
};

} // namespace

// Without shares the result is the donor's own list, not a copy. Otherwise it is a new list, but
// the donor's donations change too, although the method is const: each gets its first item and the
// sum of what its parts deduct.
Ref<TDonations> Donor::SpreadDeduction() const
{
    if (shares.empty())
        return donations;
    Dealer dealer(shares);
    std::vector<std::vector<Dealer::Part>> dealt(static_cast<size_t>(donations->GetCount()));
    // Full donations are dealt in the first round, before limited ones can use up the actual
    // amounts of the rows. The parts are kept by index, so the result still has the donations in
    // their own order.
    for (const bool isFull : {true, false}) {
        for (int index = 0; index < donations->GetCount(); ++index) {
            const TDonation &donation = *donations->GetItem(index);
            if ((donation.JZLX() == GetYXLZJZECodeDict()->IndexOfFullDeduction()) == isFull)
                dealt[static_cast<size_t>(index)] = dealer.Deal(donation.JZLX(), std::max(donation.JZJE(), Money()));
        }
    }
    auto result = MakeRef<TDonations>();
    for (int index = 0; index < donations->GetCount(); ++index) {
        TDonation &donation = *donations->GetItem(index);
        const std::vector<Dealer::Part> &parts = dealt[static_cast<size_t>(index)];
        donation.SetSDXM(parts.front().sdxm);
        // The sum starts from zero, or a second call would add to that of the first.
        donation.SetKCJE({});
        for (const Dealer::Part &each : parts) {
            const auto part = MakeRef<TDonation>();
            // The copy brings the other details along, then gets its own item and amounts. A
            // donation of 300 with 200 for one item and 100 for another becomes two records.
            part->AssignFrom(&donation);
            part->SetSDXM(each.sdxm);
            part->SetJZJE(each.given);
            part->SetKCJE(each.deducted);
            result->Add(part.Get());
            donation.SetKCJE(donation.KCJE() + each.deducted);
        }
    }
    return result;
}

namespace {

// Shared by all writers. The number means something only when compared with one read earlier.
int changes = 0;

// Values have to be bound in this order: company, kind, person, month. Read and Replace both build
// on it.
const QString OfKey = QStringLiteral("KJYWRID=? AND MKLX=? AND NSRID=? AND SDYF=?");

// What the income rows of a month deduct: person, kind of deduction, deducted and actual donation, income item and
// the income before donations. Comprehensive income, which may add up over the year, knows its limits itself.
QString DeductionsOf(TDonationKind kind)
{
    // ReadDonors takes a NULL income to mean that there is no excess to work out.
    const QString unknown = QStringLiteral("NULL");
    // Without IFNULL a single missing deduction would make the whole income NULL, and the excess
    // of the row would go unnoticed.
    const QString net = QStringLiteral("SRE-IFNULL(MSSD,0)-IFNULL(SQKCXMHJ,0)-IFNULL(JCFY,0)");
    // For items that begin with 07 only JJBL percent of the income counts, or all of it where JJBL
    // is NULL: 10000 at 70 gives 7000.
    const QString taxedPart =
        QStringLiteral("(%1)*CASE WHEN SDXM LIKE '07%' THEN IFNULL(JJBL,100) ELSE 100 END/100.0").arg(net);
    const QHash<int, QList<std::pair<QString, QString>>> tables = {
        {dkComprehensive,
         {{QStringLiteral("KRV_YKYJ_GZXJB"), unknown},
          {QStringLiteral("KRV_YKYJ_FGZXJB"), unknown},
          {QStringLiteral("KRV_YKYJ_QNJMXB"), unknown},
          {QStringLiteral("KRV_YKYJ_DDJSB"), unknown}}},
        {dkNonResident,
         {{QStringLiteral("KRV_FJM_LDSDB"), net + QStringLiteral("+IFNULL(LJXQSR,0)-IFNULL(FY,0)")},
          {QStringLiteral("KRV_FJM_FLDSDB"), taxedPart}}},
    };
    if (kind == dkClassified) {
        // Here the rows tell the kind of donation, and the actual amount apart from the deducted
        // one. The columns have to keep the order of the selects below, because ReadDonors reads
        // them by position.
        return QStringLiteral("SELECT NSRID,JZLX,ZYKCJZE,SJJZE,SDXM,%1 FROM KRV_FLSD_MXB WHERE KJYWRID=?1 AND SDYF=?2 "
                              "AND ZYKCJZE>0 ORDER BY ROWID")
            .arg(taxedPart);
    }
    if (!tables.contains(kind))
        throw Refusal(ecMessage, QStringLiteral("该申报暂不支持准予扣除的捐赠附表。"));
    QStringList selects;
    for (const auto &[table, income] : tables[kind]) {
        // The kind is 0 for all these rows, and the deducted amount serves as the actual one too.
        // The numbered ?1 and ?2 let all selects of the union share the same two values.
        selects += QStringLiteral("SELECT NSRID,0,ZYKCDJZE,ZYKCDJZE,SDXM,%1 FROM %2 WHERE KJYWRID=?1 AND SDYF=?2 AND "
                                  "ZYKCDJZE>0")
                       .arg(income, table);
    }
    // A plain UNION would merge rows that are equal in every column and lose their amounts.
    return selects.join(QStringLiteral(" UNION ALL "));
}

Ref<TDonation> ReadDonation(const RowReader &reader)
{
    const auto donation = MakeRef<TDonation>();
    reader.Read(*donation);
    return donation;
}

} // namespace

int DonationStore::Changes()
{
    return changes;
}

std::vector<Donor> DonationStore::ReadDonors(const IncomeMonth &month, TDonationKind kind)
{
    Ref<IDBQuery> rows;
    Ref<IDBQuery> stored;
    // The SQL is built in the capture, so an unsupported kind is refused before any reading
    // starts.
    ReadBeside(GlobalDKDJMechanism(), [&, deductions = DeductionsOf(kind)] {
        rows = Select(deductions, {month.company, month.month});
        stored =
            Select(QStringLiteral("SELECT * FROM KRV_FLSD_JZMXB WHERE KJYWRID=? AND SDYF=? AND MKLX=? ORDER BY ROWID"),
                   {month.company, month.month, kind});
    });

    std::vector<Donor> donors;
    // Holds positions, not pointers, because donors move when the vector grows. For the same
    // reason a reference from donorOf is good only until the next call.
    QHash<QString, size_t> positions;
    const auto donorOf = [&](const QString &nsrid) -> Donor & {
        // IDs that differ only in case are one person, who keeps the spelling met first.
        const auto known = positions.constFind(nsrid.toUpper());
        if (known != positions.cend())
            return donors[*known];
        positions.insert(nsrid.toUpper(), donors.size());
        donors.emplace_back().nsrid = nsrid;
        return donors.back();
    };

    const int mixed = GetYXLZJZECodeDict()->IndexOfMixedDeduction();
    for (IDBRecord *const row = rows->Record(); !rows->Eof(); rows->Next()) {
        Donor &donor = donorOf(row->Value(0)->AsText());
        const int jzlx = static_cast<int>(row->Value(1)->AsInteger());
        // The first row sets the kind, and a later row of another kind turns it into the mixed
        // one.
        donor.jzlx = donor.jzlx == Donor::NoRow || donor.jzlx == jzlx ? jzlx : mixed;
        const Money deducted = row->Value(2)->AsMoney();
        // The limit applies to the single row: 500 deducted with a limit of 300 is an excess of
        // 200, and room left in another row doesn't make up for it.
        const Money excess =
            row->Value(5)->IsNull() ? Money() : std::max(Money(), deducted - DonationLimit(row->Value(5)->AsMoney()));
        donor.AddShare({row->Value(4)->AsText(), jzlx, row->Value(3)->AsMoney(), deducted, excess});
    }
    // Someone with stored donations but no income row becomes a donor too, with NoRow as kind and
    // no shares. As the income rows went first, such donors stand at the end.
    for (const RowReader reader(stored.Get(), TDonation::Table()); !stored->Eof(); stored->Next()) {
        const Ref<TDonation> donation = ReadDonation(reader);
        donorOf(donation->NSRID()).donations->Add(donation.Get());
    }
    return donors;
}

Ref<TDonations> DonationStore::Read(const DonationKey &key)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT * FROM KRV_FLSD_JZMXB WHERE %1 ORDER BY ROWID").arg(OfKey),
               {key.company, key.kind, key.nsrid, key.period});
    const auto donations = MakeRef<TDonations>();
    for (const RowReader reader(query.Get(), TDonation::Table()); !query->Eof(); query->Next())
        donations->Add(ReadDonation(reader).Get());
    return donations;
}

// MKLX is among the columns but is no property of TDonation, so Replace has to set it before it
// inserts.
DonationStore::Writer::Writer()
    : m_remove(GlobalDKDJMechanism()->NewCommand()),
      m_donations(GlobalDKDJMechanism(), QStringLiteral("KRV_FLSD_JZMXB"),
                  {"KJYWRID", "MKLX", "NSRID", "SDYF", "SKSSQQ", "SKSSQZ", "JZLX", "XMMC", "SJZDWMC", "SJZDWKJYWRBM",
                   "JZPZH", "JZJE", "SDXM", "SZDWSZSF", "JZRQ", "KCJE", "BZ", "SJLY"},
                  TDonation::Table(), {}, RowWriter::InCents)
{ }

// Removes what is stored under the key, then inserts the list in its order. These are separate
// statements, so a caller that wants all or nothing has to join them itself.
void DonationStore::Writer::Replace(const DonationKey &key, const TDonations *donations)
{
    if (key.nsrid.isEmpty())
        throw Error(QStringLiteral("The donations have no person"));
    // Counted before the first statement, so that a write that fails halfway also shows as a
    // change.
    ++changes;
    Execute(m_remove.Get(), QStringLiteral("DELETE FROM KRV_FLSD_JZMXB WHERE ") + OfKey,
            {key.company, key.kind, key.nsrid, key.period});
    m_donations.SetValue(QStringLiteral("KJYWRID"), key.company);
    m_donations.SetValue(QStringLiteral("MKLX"), key.kind);
    m_donations.SetValue(QStringLiteral("NSRID"), key.nsrid);
    m_donations.SetValue(QStringLiteral("SDYF"), key.period);
    for (int index = 0; donations && index < donations->GetCount(); ++index)
        Require(m_donations.Insert(*donations->GetItem(index)), m_donations);
}
