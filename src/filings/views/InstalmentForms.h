#pragma once

#include "FieldForm.h"
#include "interfaces/filings/IKRV_YHBA_FQBAManager.h"

class TVSTGridViewer;

// What a filing says besides its persons.
class InstalmentHeadForm final : public FieldForm {
public:
    explicit InstalmentHeadForm(int kind);

    void ShowHead(IKRV_YHBA_FQBADeclareInfo *head);

private:
    void ShowOtherMethod(); // only with the last method
};

// The part of a person that belongs to the kind of filing, with the yearly plan.
class InstalmentRowForm final : public FieldForm {
public:
    // What the taxed amount is worked out from while the user types: the price of a share, or what was turned into
    // shares in all.
    InstalmentRowForm(int kind, Money basis);
    ~InstalmentRowForm() override;

    void ShowRow(IKRV_YHBA_FQBAItem *row);
    void StoreRow(IKRV_YHBA_FQBAItem *row) const;
    void SetRowReadOnly();
    void EndEdit(); // of a cell
    void FocusOnRow(const QString &property);

private:
    class Plan;
    void Compute(const QString &property);
    Money Number(const char *property) const;
    void Put(const char *property, Money value);

    const int m_kind;
    const Money m_basis;
    std::unique_ptr<Plan> m_plan; // null for options, which have none
};
