#pragma once

#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/Handlers.h"
#include "income/ClassifiedRates.h"
#include "income/views/IncomeEdit.h"

// Adds to a form what the transfer of property asks. What was sold at an auction may lack the voucher of what it had
// cost; it is then taxed by a small share of the price.
template <class Form>
class TVoucherEdit : public Form {
protected:
    using Form::Form;

    void AddVoucher()
    {
        m_voucher = this->AddRadioPair("pnlEdtSFTGCCYZPZ", QStringLiteral("是否提供财产原值凭证"),
                                       {QStringLiteral("rbYES"), QStringLiteral("rbNO")},
                                       {QStringLiteral("是"), QStringLiteral("否")}, 2);
        QObject::connect(m_voucher.first, &QAbstractButton::toggled, this, [this](bool provided) {
            if (this->IsFilling())
                return;
            Handle("TVoucherEdit.rbYESClick", [&] {
                Provide(*this->Row(), provided);
                this->ComputeAndShow();
            });
        });
    }

    virtual void AdjustByVoucher(IIncomeRow &row) = 0; // the rate, and what can't be deducted without one

    QStringList Items() const override { return FormItems(ClassifiedItem::Transfer); }
    void StartItem(IIncomeRow &row) override { Provide(row, NeedsVoucher(row.SDXM())); }
    // The last rate is the one with a voucher, where there are others.
    QString Choices(const QString &property) override
    {
        const QString choices = Form::Choices(property);
        const QString line = QStringLiteral("\r\n");
        const qsizetype last = choices.lastIndexOf(line, -3) + line.size();
        if (property != QLatin1String("SL") || last < line.size())
            return choices;
        return HasVoucher() ? choices.mid(last) : choices.left(last);
    }
    bool IsEditable(const QString &property, const QString &sdxm) const override
    {
        static const QStringList ofVoucher = {"CCYZ", "YXKCSF", "QT"};
        if (property == QLatin1String("TZDK"))
            return FindClassifiedItem(sdxm) && FindClassifiedItem(sdxm)->hasInvestments;
        return HasVoucher() || !ofVoucher.contains(property);
    }
    void AfterShowData(const QString &sdxm, bool editable) override
    {
        const auto [yes, no] = m_voucher;
        (HasVoucher() ? yes : no)->setChecked(true);
        yes->setEnabled(editable);
        no->setEnabled(editable);
        no->setVisible(!NeedsVoucher(sdxm));
    }

private:
    static bool NeedsVoucher(const QString &sdxm)
    {
        const ClassifiedItem *const item = FindClassifiedItem(sdxm);
        return !item || item->needsVoucher;
    }
    bool HasVoucher() const
    {
        return this->Row()->GetPropValueByName(QStringLiteral("SFTGCCYZPZ")) == QLatin1String("1");
    }
    void Provide(IIncomeRow &row, bool provided)
    {
        row.SetPropValueByName(QStringLiteral("SFTGCCYZPZ"), provided ? QStringLiteral("1") : QStringLiteral("0"));
        AdjustByVoucher(row);
    }

    std::pair<TKRVRadioButton *, TKRVRadioButton *> m_voucher;
};
