#include "Law.h"
#include "Months.h"
#include "Rules.h"
#include "Store.h"
#include "frame/Dates.h"
#include "frame/services/TaxNsrManager.h"

#include <map>

// What has to fit together between the deductions of a person and those of the
// others.
namespace DeductionRules {

namespace {

QString NameOf(const QString &nsrid)
{
    const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(nsrid);
    return person ? person->XM() : nsrid;
}

[[noreturn]] void Refuse(const TDeductionHeader &header, const QString &reason)
{
    throw Refusal(ecMessage, QStringLiteral("【%1】%2").arg(QString::fromUtf8(header.Info().caption), reason));
}

Months WindowIn(IDBRecord &record)
{
    const QDate first = record.Value(QStringLiteral("KCYXQQ"))->AsDate();
    const QDate last = record.Value(QStringLiteral("KCYXQZ"))->AsDate();
    return HasDate(first) && HasDate(last) ? Months{MonthOf(first), MonthOf(last)} : Months();
}

// All that the parents deduct for a child in one month.
void CheckChild(const TDeductionHeader &header, const TDeductionRow &child)
{
    if (child.ZNZZHM().isEmpty())
        return;
    static const QString select =
        QStringLiteral("SELECT NSRID,KCYXQQ,KCYXQZ,FPBL FROM %1 "
                       "WHERE KJYWRID=?1 AND BSND=?2 AND ZNZZHM=?3 AND ZNZZLX=?4 AND CZBZ<>2");
    const Ref<IDBQuery> rows = Select(select.arg(QStringLiteral("KRV_ZXFJKC_ZNJYMXB")) + QStringLiteral(" UNION ALL ")
                                          + select.arg(QStringLiteral("KRV_ZXFJKC_YYZHMXB")),
                                      {header.KJYWRID(), header.BSND(), child.ZNZZHM(), child.ZNZZLX()});
    std::map<int, std::map<QString, Money>> shares; // by month and person
    for (; !rows->Eof(); rows->Next()) {
        const Months months = WindowIn(*rows->Record());
        const Money share = rows->Record()->Value(QStringLiteral("FPBL"))->AsMoney();
        for (int month = months.first; month <= months.last; ++month) {
            Money &known = shares[month][rows->Record()->Value(0)->AsText()];
            known = std::max(known, share);
        }
    }
    for (const auto &[month, persons] : shares) {
        Money sum;
        QString other;
        for (const auto &[nsrid, share] : persons) {
            sum += share;
            if (nsrid != header.NSRID())
                other = nsrid;
        }
        if (sum > Money(100) && persons.contains(header.NSRID()))
            Refuse(header,
                   QStringLiteral("子女【%1】的扣除比例与【%2】采集的合计超过100%，请检查。")
                       .arg(child.ZNXM(), NameOf(other)));
    }
}

void CheckElder(const TDeductionHeader &header, const TDeductionRow &elder)
{
    if (elder.Kind() != TDeductionKind::SYLR || elder.ZZHM().isEmpty())
        return;
    const Ref<IDBQuery> rows = Select(QStringLiteral("SELECT DISTINCT Z.NSRID,Z.YKCJE,Z.NSRSF FROM "
                                                     "KRV_ZXFJKC_SYLRMXB M JOIN KRV_ZXFJKC_SYLRZB Z "
                                                     "ON Z.KJYWRID=M.KJYWRID AND Z.BSND=M.BSND AND Z.NSRID=M.NSRID "
                                                     "WHERE M.KJYWRID=? AND M.BSND=? AND M.ZZHM=? AND M.ZZLX=? AND "
                                                     "M.CZBZ<>2"),
                                      {header.KJYWRID(), header.BSND(), elder.ZZHM(), elder.ZZLX()});
    Money sum;
    QString other;
    bool hasOnlyChild = false;
    const int persons = rows->RecordCount();
    for (; !rows->Eof(); rows->Next()) {
        const QString nsrid = rows->Record()->Value(0)->AsText();
        sum += rows->Record()->Value(1)->AsMoney();
        hasOnlyChild = hasOnlyChild || rows->Record()->Value(2)->AsText() == QLatin1String("10");
        if (nsrid != header.NSRID())
            other = nsrid;
    }
    if (persons < 2)
        return;
    if (hasOnlyChild)
        Refuse(header,
               QStringLiteral("被赡养人【%1】已由【%2】采集，其中一方为独生子女，请检查。")
                   .arg(elder.XM(), NameOf(other)));
    // Even shares are rounded: a cent for each.
    if (sum > DeductionLaw::Of(header.BSND()).SYLR + Money::FromCount(100) * persons)
        Refuse(header,
               QStringLiteral("被赡养人【%1】的月扣除金额与【%2】采集的合计超过标准，请检查。")
                   .arg(elder.XM(), NameOf(other)));
}

Ref<IDBQuery> RowsOf(const TDeductionHeader &header, TDeductionKind kind, const QString &nsrid)
{
    return Select(QStringLiteral("SELECT * FROM %1 WHERE KJYWRID=? AND BSND=? AND NSRID=? AND CZBZ<>2")
                      .arg(QString::fromLatin1(InfoOf(kind).table)),
                  {header.KJYWRID(), header.BSND(), nsrid});
}

// Null when there is none in the register. It is enough that one of them has named the other.
const INsrItem *SpouseOf(const TDeductionHeader &header)
{
    ITaxNsrManager *const persons = GetTaxNsrManager();
    if (const INsrItem *const named =
            header.HASPO() ? persons->FindNsrByCertificate(header.POZZLX(), header.POZZHM()) : nullptr)
        return named->NSRID() == header.NSRID() ? nullptr : named;
    const INsrItem *const person = persons->FindNsrByID(header.NSRID());
    if (!person)
        return nullptr;
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID FROM KRV_ZXFJKC_JTCYB WHERE KJYWRID=? AND BSND=? "
                              "AND ZZHM=? AND ZZLX=? AND CYGX='1' AND NSRID<>?"),
               {header.KJYWRID(), header.BSND(), person->ZZHM(), person->ZZLX(), person->NSRID()});
    return query->Eof() ? nullptr : persons->FindNsrByID(query->Record()->Value(0)->AsText());
}

// One home: bought or rented, and shared with the spouse.
void CheckHome(const TDeductionHeader &header, const TDeductionRow &home)
{
    const bool isLoan = home.Kind() == TDeductionKind::ZFDK;
    const TDeductionKind otherKind = isLoan ? TDeductionKind::ZFZJ : TDeductionKind::ZFDK;
    if (!home.IsAsTold() && !RowsOf(header, otherKind, header.NSRID())->Eof())
        throw Refusal(ecMessage,
                      isLoan ? QStringLiteral("纳税人已经采集了住房租金扣除信息，不"
                                              "能再采集住房贷款扣除信息。")
                             : QStringLiteral("纳税人已经采集了住房贷款扣除信息，不"
                                              "能再采集住房租金扣除信息。"));
    const INsrItem *const spouse = SpouseOf(header);
    if (!spouse)
        return;
    if (!RowsOf(header, otherKind, spouse->NSRID())->Eof())
        Refuse(header,
               (isLoan ? QStringLiteral("配偶【%"
                                        "1】已采集住房租金，夫妻双方不能分"
                                        "别扣除住房贷款和住房租金。")
                       : QStringLiteral("配偶【%"
                                        "1】已采集住房贷款，夫妻双方不能分"
                                        "别扣除住房贷款和住房租金。"))
                   .arg(spouse->XM()));
    for (const Ref<IDBQuery> rows = RowsOf(header, home.Kind(), spouse->NSRID()); !rows->Eof(); rows->Next()) {
        IDBRecord &record = *rows->Record();
        if (isLoan && record.Value(QStringLiteral("KCBL"))->AsMoney() + home.KCBL() > Money(100))
            Refuse(header,
                   QStringLiteral("住房贷款的扣除比例与配偶【%1】采集的合计超过100%，请检查。").arg(spouse->XM()));
        const Months shared = WindowIn(record).Cut({MonthOf(home.KCYXQQ()), MonthOf(home.KCYXQZ())});
        if (!isLoan && !shared.IsEmpty() && record.Value(QStringLiteral("GZCS"))->AsText() == home.GZCS())
            Refuse(header,
                   QStringLiteral("配偶【%1】已采集同一工作城市的住房租金，只能由一方扣除。").arg(spouse->XM()));
    }
}

} // namespace

void CheckHomes(int kjywrid, const QString &year, const QString &nsrid)
{
    for (const DeductionGroup group : {DeductionGroup::ZFDK, DeductionGroup::ZFZJ}) {
        const Ref<TDeductionHeader> header = DeductionStore::Load(group, kjywrid, year, nsrid);
        for (const TDeductionRow *row : header ? header->RowsThatStay() : std::vector<TDeductionRow *>()) {
            if (header->CanChange(*row))
                CheckHome(*header, *row);
        }
    }
}

void CheckOthers(const TDeductionHeader &header)
{
    for (const TDeductionRow *row : header.RowsThatStay()) {
        if (!header.CanChange(*row))
            continue;
        if (header.Group() == DeductionGroup::SYLR)
            CheckElder(header, *row);
        else if (row->IsAsTold()) // what others have entered since stops nothing else
            continue;
        else if (header.Group() == DeductionGroup::ZNJY || header.Group() == DeductionGroup::YYZH)
            CheckChild(header, *row);
        else if (header.Group() == DeductionGroup::ZFDK || header.Group() == DeductionGroup::ZFZJ)
            CheckHome(header, *row);
    }
}

} // namespace DeductionRules
