/*
 * Lets the user register one company by its tax number. The number field does the registering, and
 * the dialog closes as accepted only once that has yielded a company.
 */
#include "NewCompany.h"

#include "TaxNumber.h"
#include "controls/style/Look.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QBoxLayout>

Tfrm_NewCompany_STD::Tfrm_NewCompany_STD(QWidget *parent)
    : Tfrm_CustomedDlg(QStringLiteral("frmNewCompany"), parent), m_number(new TTaxNumber)
{
    setWindowTitle(QStringLiteral("添加单位"));
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->addWidget(m_number);
    layout->addStretch();
    m_save = AddButton("btnSave", QStringLiteral("保存"));
    connect(m_save, &QAbstractButton::clicked, this, &Tfrm_NewCompany_STD::Save);
    connect(AddButton("btnClose", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    m_number->setFocus();
}

void Tfrm_NewCompany_STD::Save()
{
    // Disabled while Register runs, so that a second click can't start another registration in the
    // meantime.
    m_save->setEnabled(false);
    const bool registered = m_number->Register() != nullptr;
    m_save->setEnabled(true);
    // After a failure the dialog stays open for another try or for closing.
    if (!registered)
        return;
    GlobalUIService()->ShowInfo(QStringLiteral("保存成功。"));
    accept();
}
