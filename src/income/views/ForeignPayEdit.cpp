#include "ForeignPayEdit.h"

#include "IncomeDetails.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/FormulaWizard.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"

#include <QLabel>

static const QString Formula = QStringLiteral("SYGS");

QString TForeignPayEdit::FormulaNames(const QStringList &codes)
{
    QStringList names{QStringLiteral("-请选择-")};
    for (const QString &code : codes)
        names += GetSYGSCodeDict()->GetNameByCode(code);
    return names.join(QStringLiteral("\r\n"));
}

QString TForeignPayEdit::FormulaCodes(const QStringList &codes)
{
    return QStringLiteral("\r\n") + codes.join(QStringLiteral("\r\n"));
}

bool TForeignPayEdit::HasResidentCard() const
{
    return Row()->ZZLX() == GetZZLXCodeDict()->GetCode201();
}

bool TForeignPayEdit::NeedsDetails() const
{
    const Ref<ISYGSCodeDict> formulas = GetSYGSCodeDict();
    const QString formula = Row()->GetPropValueByName(Formula);
    return !formula.isEmpty() && !HasResidentCard() && formula != formulas->GetFormulaCode7()
        && formula != formulas->GetFormulaCode8();
}

QString TForeignPayEdit::ShownValue(const QString &property) const
{
    return property == Formula && HasResidentCard() ? QString() : TIncomeEdit::ShownValue(property);
}

bool TForeignPayEdit::IsEditable(const QString &property, const QString &sdxm) const
{
    return TIncomeEdit::IsEditable(property, sdxm) && (property != Formula || !HasResidentCard());
}

void TForeignPayEdit::AfterShowData(const QString &, bool editable)
{
    if (!m_details)
        return;
    const bool details = editable && NeedsDetails();
    m_details->setEnabled(details);
    auto *const income = static_cast<TKRVEdit *>(GetDataControl(QStringLiteral("SRE")));
    QPalette palette = income->palette();
    palette.setColor(QPalette::Base, QColor(details ? Look::SurfaceSoft : Look::Surface));
    income->setPalette(palette);
    if (details) { // it is their sum: Tab goes on to them
        income->setReadOnly(true);
        income->setFocusPolicy(Qt::ClickFocus);
    }
}

void TForeignPayEdit::AddDetailButton(const char *name)
{
    auto *const details = new TKRVSpeedButton(QStringLiteral("请录入明细"));
    details->setObjectName(QString::fromLatin1(name));
    details->SetButtonKind(TKRVSpeedButton::mbkClose);
    m_details = details;
    AddCell({}, m_details);
    connect(m_details, &QAbstractButton::clicked, this, [this] {
        Handle("TForeignPayEdit.btnLLMXClick", [this] {
            if (ShowSREDetailsEdit(*Manager(), *Row()))
                ComputeAndShow();
        });
    });
}

void TForeignPayEdit::AddFormulaHelp(const char *text, int wizard)
{
    m_wizard = wizard;
    QLabel *const help = AddNote("lblFormula", Look::TextMuted);
    help->setText(QString::fromUtf8(text).arg(QStringLiteral("<a href=\"#\">帮助</a>")));
    help->setTextFormat(Qt::RichText);
    help->setTextInteractionFlags(Qt::LinksAccessibleByMouse);
    connect(help, &QLabel::linkActivated, this,
            [this] { Handle("TForeignPayEdit.Label13Click", [this] { ChooseFormula(); }); });
}

void TForeignPayEdit::ChooseFormula()
{
    const INsrItem *const person = Row()->GetNsr();
    const QString name = ShowFormulaWizard(m_wizard, person && person->ZW() == GetZIWUCodeDict()->GetCode1());
    if (name.isEmpty() || !GetDataControl(Formula)->isEnabled())
        return;
    Row()->SetPropValueByName(Formula, GetSYGSCodeDict()->GetCodeByName(name));
    ComputeAndShow();
    (m_details->isEnabled() ? m_details : GetDataControl(QStringLiteral("SRE")))->setFocus();
}
