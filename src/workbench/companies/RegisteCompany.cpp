/*
 * Leads a new user through registering a company, page by page, and hands the company back to the
 * caller. ShowRegiste starts at the first page and runs the dialog; each press of the next button
 * has the current page save itself, and only success moves on or, on the last page, accepts. The
 * company arrives by signal from the first page and is kept until the end. The page index ties
 * together the stacked widget, the list of frames and the step display, so their order must agree.
 */
#include "RegisteCompany.h"

#include "ProcedureFlow.h"
#include "RegisterSteps.h"
#include "controls/style/Look.h"
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/host/IPlatformManager.h"
#include "workbench/login/LoginPage.h"

#include <QBoxLayout>
#include <QStackedWidget>

TFrmRegisteCompany::TFrmRegisteCompany()
    : Tfrm_CustomedDlg(QStringLiteral("frmRegisteCompany")), m_pages(new QStackedWidget),
      m_network(NewLink("lbl_NetConfig", QStringLiteral("网络设置")))
{
    const QString edition = QStringLiteral("M7");
    const bool special = GlobalPlatformManager()->AppCode() == edition;
    setWindowTitle(
        QStringLiteral("欢迎进入%1，初次使用请按本向导操作")
            .arg(special ? GlobalPlatformManager()->SubAppName(edition) : QStringLiteral("Morvane（Telquin）")));

    auto *company = new TFrameBaseInfo_STD;
    // Kept in a Ref, so the company stays alive until the wizard has finished and ShowRegiste
    // passes it on.
    connect(company, &TFrameBaseInfo_STD::Registered, this, [this](IKjywrInfo *registered) { m_company = registered; });
    // The captions below follow this order, and the company has to come first because later pages
    // read the data of the one entered there.
    m_frames = {company, new TframeTaxInfo, new TframeTaxorCollect, new TframeDBBackup};
    for (TFrameRegBase *frame : m_frames)
        m_pages->addWidget(frame);
    m_flow = new TProcedureFlow(static_cast<int>(m_frames.size()),
                                {QStringLiteral("录入单位信息"), QStringLiteral("获取办税信息"),
                                 QStringLiteral("备案办税人员信息"), QStringLiteral("设置数据自动备份")});

    QSizePolicy space = m_network->sizePolicy();
    // The link shows on the first step only; keeping its space stops the rest from jumping up when
    // it goes.
    space.setRetainSizeWhenHidden(true);
    m_network->setSizePolicy(space);
    connect(m_network, &QAbstractButton::clicked, this, [] { GlobalPlatformManager()->ShowNetworkSettings(); });

    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
    layout->setSpacing(2 * Look::Gap);
    layout->addWidget(m_network, 0, Qt::AlignRight);
    layout->addWidget(m_flow);
    layout->addSpacing(Look::Gap);
    layout->addWidget(m_pages, 1);
    SetBodySize({864, 470});

    m_prior = AddButton("btnPre", QStringLiteral("上一步"), TKRVSpeedButton::mbkClose);
    m_next = AddButton("btnNext", QStringLiteral("下一步"));
    m_next->setDefault(true);
    setTabOrder(m_next, m_prior);
    connect(m_next, &QAbstractButton::clicked, this, &TFrmRegisteCompany::NextStep);
    connect(m_prior, &QAbstractButton::clicked, this, &TFrmRegisteCompany::PriorStep);
}

int TFrmRegisteCompany::ShowRegiste(Ref<IKjywrInfo> &company)
{
    // Failed is the fallback handed to Guarded; company is written only when the wizard was
    // accepted, so the caller's value survives a cancel.
    return Guarded("TFrmRegisteCompany.ShowRegiste", nullptr, static_cast<int>(Failed), [&] {
        HostKit()->CloseSplash();
        ShowStep(0); // whoever gave up before is no longer registered
        if (ShowModal() != mrOk)
            return Cancelled;
        // Set by now, since the last page is reached only after the first one has saved and sent
        // its signal.
        company = m_company;
        return Registered;
    });
}

// QDialog brings Escape and the window's close button here too, so neither leaves the wizard
// unasked.
void TFrmRegisteCompany::reject()
{
    if (GlobalUIService()->Confirm(QStringLiteral("软件设置还未完成，是否确认要退出系统？")))
        Tfrm_CustomedDlg::reject();
}

void TFrmRegisteCompany::ShowStep(int index)
{
    m_pages->setCurrentIndex(index);
    m_flow->LocateFlow(index + 1);
    // Hidden on the first page, which keeps PriorStep from asking for index -1.
    m_prior->setVisible(index > 0);
    m_network->setVisible(index == 0);
    m_next->setText(index + 1 < m_pages->count() ? QStringLiteral("下一步") : QStringLiteral("开始使用"));
    m_next->setFocus(); // where the step has no field to begin with
    // Comes after the focus was put on the button, so that a page with fields can move it to its
    // own. The comma expression only supplies the bool that Guarded returns; a page that fails to
    // fill is still shown.
    Guarded("TFrmRegisteCompany.InitFrame", nullptr, false, [&] { return m_frames[index]->InitFrame(), true; });
}

void TFrmRegisteCompany::NextStep()
{
    const int index = m_pages->currentIndex();
    // No second press may start another save of the same page while this one is running.
    m_next->setEnabled(false);
    const Ref<IErrorInfo> error = CreateErrorInfo();
    const bool saved =
        Guarded("TFrmRegisteCompany.NextStep", error.Get(), false, [&] { return m_frames[index]->SaveInfo(); });
    m_next->setEnabled(true);
    GlobalUIService()->ShowInfo(error->GetMessage());
    if (!saved)
        return;
    // With four pages, indexes 0 to 2 lead on to the next page and 3 closes the wizard as
    // accepted.
    if (index + 1 < m_pages->count())
        ShowStep(index + 1);
    else
        accept();
}

// Goes back without saving the page that is left.
void TFrmRegisteCompany::PriorStep()
{
    ShowStep(m_pages->currentIndex() - 1);
}
