#include "CarryOver.h"

#include "Law.h"
#include "Months.h"
#include "Rules.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

namespace {

constexpr int Portion = 500; // persons
constexpr int FailedIdentity = 2;

QString ReasonToLeaveOut(const INsrItem &person, const QString &year)
{
    if (person.NSRZT() != 0)
        return QStringLiteral("人员状态为非正常。");
    const QString left = HasDate(person.LZRQ()) ? person.LZRQ().toString(QStringLiteral("yyyyMM")) : QString();
    if (!left.isEmpty() && left < std::max(year + QStringLiteral("01"), GlobalSystemBusinessInfo()->SDYF()))
        return QStringLiteral("已离职。");
    if (person.RZSGLX() != 10)
        return QStringLiteral("非雇员。");
    return person.RZZT() == nvsFailed ? QStringLiteral("身份验证不通过。") : QString();
}

bool IsStillTrue(TDeductionRow &row)
{
    const TDeductionKind kind = row.Kind();
    if (row.IsOfTaxpayer() || row.CZBZ() == dmDeleted || !row.FKXX().isEmpty() || row.YZZT() == FailedIdentity
        || kind == TDeductionKind::FXLJY || kind == TDeductionKind::DBYL)
        return false;
    row.SetWindow();
    return kind == TDeductionKind::GTSYR || (HasDate(row.KCYXQQ()) && row.KCYXQQ() <= row.KCYXQZ());
}

// Null when nothing of it is left.
Ref<TDeductionHeader> InYear(const TDeductionHeader &last, const QString &year, const QString &now)
{
    Ref<TDeductionHeader> header = MakeRef<TDeductionHeader>(last.Group());
    header->AssignFrom(const_cast<TDeductionHeader *>(&last));
    header->SetBSND(year);
    header->SetCollector(false);
    header->SetAnswer({}, {});
    bool hasMain = false;
    for (IItems *list : {header->GetDetails(), header->GetOtherDetails()}) {
        for (int index = list->GetCount() - 1; index >= 0; --index) {
            TDeductionRow &row = *list->At<TDeductionRow>(index);
            row.SetBSND(year);
            if (!IsStillTrue(row)) {
                list->Delete(index);
                continue;
            }
            row.SetMXID(GetBaseFuncs()->NewGUIDStr());
            row.SetJLID({});
            row.SetCZBZ(dmNone);
            row.SetGXSJ(now);
            hasMain = hasMain || row.Kind() != TDeductionKind::GTSYR;
        }
    }
    if (!hasMain)
        return {};
    if (header->Group() == DeductionGroup::SYLR)
        DeductionRules::FollowLaw(*header, last);
    header->SetStored(dsToReport, now);
    return header;
}

} // namespace

CarryOver CarryDeductionsOver(int kjywrid, const QString &year, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在迁入上年数据，请稍候..."));
    const QString last = QString::number(year.toInt() - 1);
    const QHash<QString, int> known = DeductionStore::States(kjywrid, year);
    const QHash<QString, int> before = DeductionStore::States(kjywrid, last);
    CarryOver result;
    QStringList candidates;
    const INsrItems *const persons = GetTaxNsrManager()->GetAllNsrItems();
    for (int index = 0; index < persons->GetCount(); ++index) { // in the order of the register
        const INsrItem &person = *persons->GetNsrItem(index);
        const auto state = before.constFind(person.NSRID());
        if (state == before.constEnd())
            continue;
        QString reason = ReasonToLeaveOut(person, year);
        if (known.contains(person.NSRID()))
            reason = QStringLiteral("当前扣除年度已有专项附加扣除信息。");
        else if (*state == dsFrozen)
            reason = QStringLiteral("上年信息已冻结。");
        if (reason.isEmpty())
            candidates.append(person.NSRID());
        else
            result.outcome.Add(person.NSRID(), reason);
    }

    const QString now = DeductionStore::Now();
    for (qsizetype first = 0; first < candidates.size(); first += Portion) {
        progress.MoveTo(static_cast<int>(first * 100 / candidates.size()));
        std::vector<PersonYear> carried;
        for (PersonYear &person : DeductionStore::LoadYears(kjywrid, last, candidates.mid(first, Portion))) {
            bool isEmpty = true;
            for (Ref<TDeductionHeader> &header : person.headers) {
                if (header)
                    header = InYear(*header, year, now);
                isEmpty = isEmpty && !header;
            }
            if (isEmpty) {
                result.outcome.Add(person.nsrid,
                                   QStringLiteral("没有在当前扣除年度仍有效的、由扣缴义务人采集的信息。"));
                continue;
            }
            if (person.family)
                person.family->SetPerson(kjywrid, year, person.nsrid);
            carried.push_back(std::move(person));
        }
        AsOne([&] { DeductionStore::ReplaceYears(kjywrid, year, carried); });
        result.persons += static_cast<int>(carried.size());
    }
    return result;
}

bool HasSomethingToCarryOver(int kjywrid, const QString &year)
{
    const auto exists = [&](const QString &table, const QString &condition, const QString &when) {
        return !Select(QStringLiteral("SELECT 1 FROM %1 WHERE KJYWRID=? AND BSND=?%2 LIMIT 1").arg(table, condition),
                       {kjywrid, when})
                    ->Eof();
    };
    bool hasLast = false;
    for (int group = 0; group < DeductionGroups; ++group) {
        const DeductionGroupInfo &info = InfoOf(DeductionGroup(group));
        if (exists(DeductionStore::TableOf(DeductionGroup(group)), {}, year))
            return false;
        hasLast = hasLast
            || exists(DeductionStore::TableOf(info.kind), QStringLiteral(" AND CJLY='1' AND CZBZ<>2"),
                      QString::number(year.toInt() - 1));
    }
    return hasLast;
}
