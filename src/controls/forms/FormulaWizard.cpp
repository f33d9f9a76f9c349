/*
 * Asks a few questions about a person and shows the tax formula that follows from the answers.
 * Each change of an answer enables or disables the dependent questions, refills the list of days
 * and computes the formula again from the present state of the controls. The result is taken over
 * only by the confirming button, so a cancelled dialog gives an empty text.
 */
#include "FormulaWizard.h"

#include "CustomedDlg.h"
#include "FollowHelp.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/CodeDictService.h"
#include "ui_FormulaWizard.h"

namespace {

class TfrmFormulaWizard final : public Tfrm_CustomedDlg {
public:
    TfrmFormulaWizard(int kind, bool isExecutive);

    QString Formula() const { return m_formula; }

private:
    void ShowHelp();
    void Answered();
    void FillDays();
    void Compute();

    Ui::FormulaWizard m_ui;
    Ref<ILJJZTSCodeDict> m_days = GetLJJZTSCodeDict();
    Ref<ISYGSCodeDict> m_formulas = GetSYGSCodeDict();
    TFollowHintMgr m_help;
    int m_kind;
    // The last choice the user made himself. It outlives a refill of the list that doesn't offer
    // it.
    QString m_chosenDays;
    QString m_formula;
};

TfrmFormulaWizard::TfrmFormulaWizard(int kind, bool isExecutive) : m_kind(kind)
{
    SetupUi(m_ui);
    m_ui.lblSYGS->setFont(Look::Font(14, true));
    const bool mayHaveDomicile = kind == 1;
    m_ui.rbZS_No->setEnabled(mayHaveDomicile);
    // Only kind 1 leaves the question of domicile open; for other kinds the form's preset answer
    // stands.
    m_ui.rbZS_Yes->setEnabled(mayHaveDomicile);
    (isExecutive ? m_ui.rbGG_Yes : m_ui.rbGG_No)->setChecked(true);
    // Connected after the preset above, so that setting it doesn't compute anything yet; the call
    // to Answered at the end does this once. Later, switching between two exclusive answers
    // toggles both buttons and may run Answered twice, with the same result.
    for (auto *answer : Body()->findChildren<QRadioButton *>())
        connect(answer, &QRadioButton::toggled, this, &TfrmFormulaWizard::Answered);
    // Reports choices of the user only, so clearing and refilling the list leaves m_chosenDays as
    // it is.
    connect(m_ui.cbbEdtJZTS, &QComboBox::textActivated, this, [this](const QString &text) {
        m_chosenDays = text;
        Compute();
    });

    connect(AddButton("btnSave", QStringLiteral("确定")), &QAbstractButton::clicked, this, [this] {
        m_formula = m_ui.edtEdtSYGS->text();
        accept();
    });
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    ShowHelp();
    Answered();
}

void TfrmFormulaWizard::ShowHelp()
{
    for (QLabel *label : {m_ui.lblYWZS, m_ui.lblSFSYSSXD, m_ui.lblSFGG, m_ui.lblLJJZTS})
        m_help.Explain(label, FollowHelpText(label->objectName(), QStringLiteral("SYGS")));
}

void TfrmFormulaWizard::Answered()
{
    const bool noDomicile = m_ui.rbZS_No->isChecked();
    for (QWidget *field : std::initializer_list<QWidget *>{m_ui.rbSSXD_No, m_ui.rbSSXD_Yes, m_ui.rbGG_No, m_ui.rbGG_Yes,
                                                           m_ui.cbbEdtJZTS})
        field->setEnabled(noDomicile);
    FillDays();
    Compute();
}

// Which of the days' codes can be asked depends on the treaty and on the kind of income.
void TfrmFormulaWizard::FillDays()
{
    QStringList codes;
    // Kind 1 offers four codes without the treaty and kind 3 three; with the treaty both offer 2
    // and 5. In other cases the list holds nothing but its prompt.
    if (m_ui.rbZS_No->isChecked() && (m_kind == 1 || m_kind == 3)) {
        const bool treaty = m_ui.rbSSXD_Yes->isChecked();
        codes = (treaty            ? QStringLiteral("2,5")
                     : m_kind == 1 ? QStringLiteral("0,1,3,4")
                                   : QStringLiteral("0,1,3"))
                    .split(QLatin1Char(','));
    }
    m_ui.cbbEdtJZTS->clear();
    m_ui.cbbEdtJZTS->addItem(QStringLiteral("-请选择-"));
    for (const QString &code : codes)
        m_ui.cbbEdtJZTS->addItem(m_days->GetNameByCode(code));
    // A choice that is not in the new list gives -1, raised to 0, the prompt. Someone who chose
    // the days of code 3 loses them on answering yes to the treaty and has them back on answering
    // no.
    m_ui.cbbEdtJZTS->setCurrentIndex(qMax(0, m_ui.cbbEdtJZTS->findText(m_chosenDays)));
}

void TfrmFormulaWizard::Compute()
{
    // Disabled answers keep their marks and are passed on as well. With the prompt selected, its
    // text is what is looked up as the days.
    const QString formula =
        m_formulas->GetFormulaCode(m_ui.rbZS_Yes->isChecked(), m_ui.rbSSXD_Yes->isChecked(), m_ui.rbGG_Yes->isChecked(),
                                   m_days->GetCodeByName(m_ui.cbbEdtJZTS->currentText()));
    m_ui.edtEdtSYGS->setText(m_formulas->GetNameByCode(formula));
}

} // namespace

QString ShowFormulaWizard(int kind, bool isExecutive)
{
    return Guarded("ShowFormulaWizard", nullptr, QString(), [&] {
        TfrmFormulaWizard wizard(kind, isExecutive);
        // The dialog's result isn't needed: the formula stays empty unless the confirming button
        // has set it. An exception gives the empty text too.
        wizard.ShowModal();
        return wizard.Formula();
    });
}
