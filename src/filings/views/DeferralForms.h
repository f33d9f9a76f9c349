#pragma once

#include "FieldForm.h"
#include "interfaces/filings/IKRV_YHBA_DYBAManager.h"

// What a deferral filing says besides its persons. Its boxes tell which forms of incentive it has rows for.
class DeferralHeadForm final : public FieldForm {
public:
    explicit DeferralHeadForm(const QString &table);

    std::function<void(const QString &box)> OnBoxClick;

    void ShowHead(IKRV_YHBA_DYBADeclareItem *head);
    bool Has(const QString &box) const { return Value(box) == u'1'; }

private:
    void OpenAwardFields(); // they are about 股权奖励 only
};

// Adds, changes or shows what one person got; a new row may lack its person. True when something was stored.
enum class DeferralMode { Add = 0, Change = 1, View = 2 };
bool ShowDYBADetailEdit(DeferralMode mode, IKRV_YHBA_DYBADeclareItem *head, IKRV_YHBA_DYBAItem *row);
