#include "Merging.h"

#include "Records.h"

#include <QJsonArray>

namespace {

QJsonObject RowOf(const QJsonObject &record, const TDeductionRow &row)
{
    const QJsonArray rows = record[QLatin1String(InfoOf(row.Kind()).name)].toArray();
    for (const QJsonValue &known : rows) {
        if (known["MXID"].toString() == row.MXID())
            return known.toObject();
    }
    return {};
}

// Whether one member of what is told is still as both sides knew it.
bool IsAsAgreed(const char *member, const QJsonObject &record, const QJsonObject &agreed)
{
    return !agreed.isEmpty() && record[QLatin1String(member)] == agreed[QLatin1String(member)];
}

// Whether somebody else has told the same child, studies or home in another row.
bool IsToldTwice(const TDeductionRow &row, const TDeductionRow &told)
{
    if (row.CZBZ() == dmDeleted || told.IsOfTaxpayer() || told.Kind() != row.Kind())
        return false;
    return row.Kind() == TDeductionKind::ZFDK || (!InfoOf(row.Kind()).key.empty() && row.Key() == told.Key());
}

// Whether a report has left a trace: a row that only it has told, or that somebody has told everything and taken it
// back.
bool HasArrived(const PersonYear &own, const PersonYear &told, const QJsonObject &there, const QJsonObject &agreed)
{
    bool isFirst = agreed.isEmpty();
    for (const Ref<TDeductionHeader> &header : own.headers) {
        for (const TDeductionRow *row : header ? header->Rows() : std::vector<TDeductionRow *>()) {
            isFirst = isFirst && row->JLID().isEmpty();
            if (row->JLID().isEmpty() && RowOf(agreed, *row).isEmpty() && !RowOf(there, *row).isEmpty())
                return true;
        }
    }
    return isFirst && told.isReported && there.isEmpty();
}

} // namespace

DeductionMerge::DeductionMerge(const PersonYear &own, PersonYear told, const QJsonObject &agreed, Occasion occasion)
    : person(std::move(told)), m_occasion(occasion)
{
    const bool isOpen = own.State() == dsToReport || own.State() == dsFailed;
    const QJsonObject here = agreed.isEmpty() ? QJsonObject() : DeductionRecords::Told(own);
    const bool isSettled = own.State() == dsReported && agreed.isEmpty();
    const QJsonObject there = isSettled ? QJsonObject() : DeductionRecords::Told(person);
    m_hasArrived = occasion == LostAnswer && HasArrived(own, person, there, agreed);
    // What has changed there since a report whose answer got lost was changed knowing it.
    const auto mayDiffer = [&](const char *member) {
        return occasion != LostAnswer || there[QLatin1String(member)] == agreed[QLatin1String(member)];
    };
    for (size_t group = 0; group < person.headers.size(); ++group) {
        const Ref<TDeductionHeader> &before = own.headers[group];
        Ref<TDeductionHeader> &header = person.headers[group];
        if (!before)
            continue;
        std::vector<TDeductionRow *> unsent = before->Rows();
        std::erase_if(unsent, [&](const TDeductionRow *row) { return !IsUnsent(*row, header.Get(), there, agreed); });
        // What was deleted and entered anew takes the place of the deletion.
        std::ranges::stable_partition(unsent, [](const TDeductionRow *row) { return row->CZBZ() == dmDeleted; });
        const bool isShareUnsent = isOpen && DeductionGroup(group) == DeductionGroup::SYLR && header
            && !header->IsCollectedByTaxpayer() && !header->IsSharedLike(*before) && !IsAsAgreed("SYLRZB", here, agreed)
            && mayDiffer("SYLRZB");
        if (unsent.empty() && !isShareUnsent)
            continue;
        hasUnsent = true;
        if (isShareUnsent) {
            if (!agreed.isEmpty() && !IsAsAgreed("SYLRZB", there, agreed))
                overruled.append(QStringLiteral("赡养老人的分摊方式"));
            header->SetNSRSF(before->NSRSF());
            header->SetFTFS(before->FTFS());
            header->SetYKCJE(before->YKCJE());
        }
        MergeRows(*before, header, unsent);
    }
    if (DeductionRecords::IsTakenOver(agreed))
        DeleteTakenOver(own, agreed);
    if (person.family && person.family->IsOfTaxpayer())
        return;
    const bool isSame = person.family ? own.family && own.family->IsLike(*person.family) : !own.family;
    if (isOpen && (own.family || own.isAlone) && !IsAsAgreed("JTCY", here, agreed) && mayDiffer("JTCY")) {
        if (!isSame && !agreed.isEmpty() && !IsAsAgreed("JTCY", there, agreed))
            overruled.append(QStringLiteral("配偶"));
        hasUnsent = hasUnsent || !isSame;
        person.family = own.family;
        person.isAlone = own.isAlone;
    } else if (!person.family && !person.isAlone) {
        person.family = own.family;
    }
}

bool DeductionMerge::IsUnsent(const TDeductionRow &row, const TDeductionHeader *told, const QJsonObject &there,
                              const QJsonObject &agreed)
{
    if (row.IsOfTaxpayer() || row.IsAsTold())
        return false;
    if (row.CZBZ() != dmDeleted && told && told->IsHis(row.Kind())) {
        const bool isTold = told->Tells(row);
        (isTold ? followed : leftToHim).append(row.Title());
        return !isTold && m_occasion != Report;
    }
    const QJsonObject before = RowOf(agreed, row), now = RowOf(there, row);
    // Taken over from last year and left as it was: whoever has told the year already knows better.
    if (DeductionRecords::IsTakenOver(agreed) && row.JLID().isEmpty() && !before.isEmpty()) {
        const bool isAsTakenOver = DeductionRecords::TellTheSame(before, DeductionRecords::Told(row));
        const bool isToldHere = person.isReported || !there.isEmpty(); // by a computer of the company
        if (!isToldHere && !(isAsTakenOver && person.HasOwnEntries()))
            return true;
        if (isAsTakenOver) {
            if (!isToldHere && row.Kind() != TDeductionKind::GTSYR)
                givenUp.append(row.Title());
            else if (now.isEmpty() || !DeductionRecords::TellTheSame(before, now))
                followed.append(row.Title());
            return false;
        }
    }
    // What had arrived and was changed since counts as it stands there.
    const bool isAsBefore = now.isEmpty() ? before.isEmpty() : DeductionRecords::TellTheSame(before, now);
    const bool isDeleted = now.isEmpty() && !row.JLID().isEmpty();
    const bool hasArrived = row.JLID().isEmpty() && before.isEmpty() && !now.isEmpty();
    if (isDeleted || hasArrived || (m_occasion == LostAnswer && (m_hasArrived || !isAsBefore))) {
        const bool isSame =
            now.isEmpty() ? row.CZBZ() == dmDeleted : DeductionRecords::TellTheSame(DeductionRecords::Told(row), now);
        if (!isSame)
            followed.append(row.Title());
        return false;
    }
    if (!before.isEmpty() && !isAsBefore)
        overruled.append(row.Title());
    return true;
}

// Nothing is left here of a row that was taken over from last year and then deleted. Another computer may have told it
// since, as it was taken over there.
void DeductionMerge::DeleteTakenOver(const PersonYear &own, const QJsonObject &agreed)
{
    QSet<QString> kept;
    for (const Ref<TDeductionHeader> &header : own.headers) {
        for (const TDeductionRow *row : header ? header->Rows() : std::vector<TDeductionRow *>())
            kept.insert(row->MXID());
    }
    for (const Ref<TDeductionHeader> &header : person.headers) {
        for (TDeductionRow *row : header ? header->Rows() : std::vector<TDeductionRow *>()) {
            const QJsonObject before = RowOf(agreed, *row);
            const bool isUnsent = row->CZBZ() != dmNone; // entered anew here, in the place of that one
            if (before.isEmpty() || row->IsOfTaxpayer() || isUnsent || kept.contains(row->MXID()))
                continue;
            if (DeductionRecords::TellTheSame(before, DeductionRecords::Told(*row))) {
                row->SetCZBZ(dmDeleted);
                hasUnsent = true;
            } else {
                followed.append(row->Title());
            }
        }
    }
}

void DeductionMerge::MergeRows(TDeductionHeader &own, Ref<TDeductionHeader> &header,
                               const std::vector<TDeductionRow *> &rows)
{
    if (!header) {
        header = MakeRef<TDeductionHeader>(own.Group());
        header->AssignFrom(&own);
        header->GetDetails()->Clear();
        header->GetOtherDetails()->Clear();
    }
    for (TDeductionRow *row : rows) {
        Ref<TDeductionRow> kept = row;
        for (IItems *list : {header->GetDetails(), header->GetOtherDetails()}) {
            for (int index = list->GetCount() - 1; index >= 0; --index) {
                const auto &told = *list->At<TDeductionRow>(index);
                if (told.MXID() != row->MXID() && !IsToldTwice(*row, told))
                    continue;
                if (told.JLID() != row->JLID()) {
                    kept = MakeRef<TDeductionRow>(row->Kind());
                    kept->AssignFrom(row);
                    kept->SetMXID(told.MXID());
                    kept->SetJLID(told.JLID());
                    kept->SetCZBZ(dmModified);
                }
                list->Delete(index);
            }
        }
        header->Add(*kept);
    }
}
