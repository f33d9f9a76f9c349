#pragma once

#include "IncomeEdit.h"

// The form of an income that foreign staff may have earned here and abroad. Where a formula says which part of it is
// taxed, days and payments are entered in place of the income.
class TForeignPayEdit : public TIncomeEdit {
protected:
    using TIncomeEdit::TIncomeEdit;

    // Both below the income, and only in forms that have the field SYGS.
    void AddDetailButton(const char *name);
    void AddFormulaHelp(const char *text, int wizard); // %1 is the word to click

    bool HasFormula() const { return m_details != nullptr; }
    bool HasResidentCard() const;

    // Of the field SYGS: the formulas to choose from.
    static QString FormulaNames(const QStringList &codes);
    static QString FormulaCodes(const QStringList &codes);

    QString ShownValue(const QString &property) const override;
    bool IsEditable(const QString &property, const QString &sdxm) const override;
    void AfterShowData(const QString &sdxm, bool editable) override;

private:
    bool NeedsDetails() const;
    void ChooseFormula();

    QPushButton *m_details = nullptr;
    int m_wizard = 0;
};
