#include "DeductionHeader.h"

#include "Rules.h"
#include "Store.h"
#include "frame/services/TaxNsrManager.h"

const PropertyTable &TDeductionHeader::Table()
{
    using T = TDeductionHeader;
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Field<&T::m_BSND>("BSND")
                                  .Field<&T::m_NSRID>("NSRID")
                                  .Field<&T::m_SBBZ>("SBBZ")
                                  .Field<&T::m_HASPO>("HASPO")
                                  .Field<&T::m_POXM>("POXM")
                                  .Field<&T::m_POZZLX>("POZZLX")
                                  .Field<&T::m_POZZHM>("POZZHM")
                                  .Field<&T::m_GXSJ>("GXSJ")
                                  .Field<&T::m_CJLY>("CJLY")
                                  .Field<&T::m_FKXX>("FKXX")
                                  .Field<&T::m_DJYF>("DJYF")
                                  .Field<&T::m_NSRSF>("NSRSF")
                                  .Field<&T::m_FTFS>("FTFS")
                                  .Field<&T::m_YKCJE>("YKCJE");
    return table;
}

void TDeductionHeader::AssignFrom(IBusinessObject *source)
{
    const auto *const other = As<TDeductionHeader>(source);
    if (!other || other == this)
        return;
    TBusinessObject::AssignFrom(source);
    m_details->Clear();
    m_otherDetails->Clear();
    for (TDeductionRow *row : other->Rows()) {
        const Ref<TDeductionRow> copy = MakeRef<TDeductionRow>(row->Kind());
        copy->AssignFrom(row);
        Add(*copy);
    }
}

INsrItem *TDeductionHeader::GetNsr() const
{
    return m_NSRID.isEmpty() ? nullptr : GetTaxNsrManager()->FindNsrByID(m_NSRID);
}

void TDeductionHeader::SetNsr(INsrItem *person)
{
    m_NSRID = person ? person->NSRID() : QString();
    m_KJYWRID = person ? person->KJYWRID() : 0;
}

void TDeductionHeader::SetSpouse(bool has, const QString &name, const QString &zzlx, const QString &zzhm)
{
    m_HASPO = has;
    m_POXM = has ? name : QString();
    m_POZZLX = has ? zzlx : QString();
    m_POZZHM = has ? zzhm : QString();
}

std::vector<TDeductionRow *> TDeductionHeader::Rows() const
{
    std::vector<TDeductionRow *> rows;
    for (const TItems *list : {m_details.Get(), m_otherDetails.Get()}) {
        for (int index = 0; index < list->GetCount(); ++index)
            rows.push_back(list->At<TDeductionRow>(index));
    }
    return rows;
}

std::vector<TDeductionRow *> TDeductionHeader::RowsThatStay() const
{
    std::vector<TDeductionRow *> rows = Rows();
    std::erase_if(rows, [](const TDeductionRow *row) { return row->CZBZ() == dmDeleted; });
    return rows;
}

// Who shares the support is told with the elders.
static TDeductionKind MainKind(TDeductionKind kind)
{
    return kind == TDeductionKind::GTSYR ? TDeductionKind::SYLR : kind;
}

bool TDeductionHeader::IsHis(TDeductionKind kind) const
{
    return std::ranges::any_of(
        Rows(), [&](const TDeductionRow *row) { return row->IsOfTaxpayer() && row->Kind() == MainKind(kind); });
}

bool TDeductionHeader::Tells(const TDeductionRow &row) const
{
    const TDeductionKind kind = MainKind(row.Kind());
    const bool isForOne = kind == TDeductionKind::ZNJY || kind == TDeductionKind::YYZH || kind == TDeductionKind::DBYL;
    return std::ranges::any_of(RowsThatStay(), [&](const TDeductionRow *known) {
        return known->Kind() == kind && (!isForOne || known->PersonName() == row.PersonName());
    });
}

Ref<TDeductionRow> TDeductionHeader::NewRow(TDeductionKind kind) const
{
    Ref<TDeductionRow> row = MakeRef<TDeductionRow>(kind);
    row->SetNSRID(m_NSRID);
    row->SetBSND(m_BSND);
    return row;
}

void TDeductionHeader::Add(TDeductionRow &row)
{
    row.SetPersonState(m_SBBZ);
    (row.Kind() == Info().kind ? m_details : m_otherDetails)->Add(static_cast<IKRV_ZXFJKC_SBMXB *>(&row));
}

void TDeductionHeader::SetStored(int state, const QString &time)
{
    m_SBBZ = state;
    m_GXSJ = time;
    for (TDeductionRow *row : Rows())
        row->SetPersonState(state);
}

void TDeductionHeader::SetPerson(int kjywrid, const QString &year, const QString &nsrid)
{
    m_KJYWRID = kjywrid;
    m_BSND = year;
    m_NSRID = nsrid;
}

void TDeductionHeader::SetAnswer(const QString &reason, const QString &frozenFrom)
{
    m_FKXX = reason;
    m_DJYF = frozenFrom;
}

bool TDeductionHeader::CanEdit()
{
    m_error->Clear();
    return GuardedOrRefused("TDeductionHeader.CanEdit", m_error.Get(), false, [&] {
        DeductionRules::CheckState(DeductionStore::State(m_KJYWRID, m_BSND, m_NSRID));
        return true;
    });
}

ResultCode TDeductionHeader::VerifyRecord()
{
    m_error->Clear();
    return GuardedOrRefused("TDeductionHeader.VerifyRecord", m_error.Get(), -1, [&] {
        DeductionRules::Check(*this);
        return 0;
    });
}

bool TDeductionHeader::SaveHeader()
{
    m_error->Clear();
    return GuardedOrRefused("TDeductionHeader.SaveHeader", m_error.Get(), false, [&] {
        DeductionStore::Save(*this);
        return true;
    });
}
