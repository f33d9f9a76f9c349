/*
 * Supplies the caption of a calculation list and puts the question whether the accumulated basic
 * deduction is to be renewed. The dialog class stays private to this unit, and callers reach it
 * through one function that runs it modally. They get two answers back: whether the user
 * confirmed, and which of the two options was chosen.
 */
#include "CalcLists.h"

#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/Dictionaries.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QLabel>
#include <QVBoxLayout>

QString CalcListName(const TaxItemGroup &group)
{
    // Groups are told apart by address, so pass the shared TaxItemGroups objects; a copy would
    // match none of these tests and end up with the name of its first code.
    if (&group == &TaxItemGroups::CumulativeLabour)
        return QString::fromUtf8(group.menuName);
    const bool isManagers = &group == &TaxItemGroups::Wages || &group == &TaxItemGroups::Labour;
    return isManagers ? QString::fromUtf8(group.name) : ItemName(group.FirstCode());
}

namespace {

class Tfrm_ReCalcJcfy final : public Tfrm_CustomedDlg {
public:
    Tfrm_ReCalcJcfy() : Tfrm_CustomedDlg(QStringLiteral("frmReCalcJcfy"))
    {
        setWindowTitle(QStringLiteral("提示信息"));
        auto *const lines = new QVBoxLayout(Body());
        lines->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
        const auto text = [&](const char *words) {
            auto *const label = new QLabel(QString::fromUtf8(words));
            label->setWordWrap(true);
            lines->addWidget(label);
        };
        text("人员的任职受雇从业日期等信息当时填错、现已改正的，选“更新”；只更正收入或扣除的，选“不更新”。");
        text("税款计算时，我选择（如只需对部分人员进行更新，请选择“不更新”，后续再使用【重新计算】-"
             "【选中人员】功能）：");
        m_use = new TKRVRadioButton;
        m_use->setObjectName(QStringLiteral("rbUse"));
        m_use->setText(QStringLiteral("更新累计扣除的减除费用"));
        lines->addWidget(m_use);
        text("根据人员当前信息（任职受雇从业日期、离职日期、是否扣除减除费用）重新计算累计减除费用。");
        m_remain = new TKRVRadioButton;
        m_remain->setObjectName(QStringLiteral("rbRemain"));
        m_remain->setText(QStringLiteral("不更新累计扣除的减除费用"));
        lines->addWidget(m_remain);
        text("使用本次更正前的累计减除费用计算税款，保持不变（如之前已误更新，请撤销更正）。");
        // Both buttons are created by now, and neither is checked in this constructor.
        for (TKRVRadioButton *const choice : {m_use, m_remain})
            choice->SetTabOnEnter(false); // goes on with the chosen one
        SetBodySize({560, 290});
        // Confirming without a choice shows a message and leaves the dialog open, so Accepted
        // implies that one button is checked and Renews has a real answer.
        connect(AddButton("btnConfirm", QStringLiteral("确定")), &QAbstractButton::clicked, this, [this] {
            if (m_use->isChecked() || m_remain->isChecked())
                accept();
            else
                GlobalUIService()->ShowInfo(QStringLiteral("请选择是否更新累计扣除的减除费用。"));
        });
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
    }
    bool Renews() const { return m_use->isChecked(); }

private:
    TKRVRadioButton *m_use;
    TKRVRadioButton *m_remain;
};

} // namespace

bool ShowReCalcJcfy(bool &renews)
{
    Tfrm_ReCalcJcfy dialog;
    const bool isConfirmed = dialog.ShowModal() == QDialog::Accepted;
    // The result is written on cancel too, as false, so the caller never reads an old value.
    renews = isConfirmed && dialog.Renews();
    return isConfirmed;
}
