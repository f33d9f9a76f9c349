/*
 * Lists the persons with their donations for a month and opens the editor for one of them on a
 * second page of the same view. Showing the list starts a timer, whose Load initializes the
 * manager, fills the grid through Search and may offer to delete useless donations. Saved or
 * deleted donations set m_changed, and the destructor then tells the sender once, however many
 * changes there were.
 */
#include "DonationList.h"

#include "Declaration.h"
#include "DonationEdit.h"
#include "Pages.h"
#include "ScheduleParts.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "ui_ScheduleList.h"

int ShowJZQKList(ViewId sender)
{
    return OpenView<Tfrm_QtfbJZQKFB>("ShowJZQKList", sender);
}

Tfrm_QtfbJZQKFB::Tfrm_QtfbJZQKFB(ViewId sender)
    : Tfrm_QtfbBase("frm_QtfbJZQKFB", QStringLiteral("捐赠情况附表"), QStringLiteral("FLSD_QTFB_JZQKFB_List")),
      m_sender(sender)
{
    const auto open = [this](const TVSTCell &cell) { Handle("Tfrm_QtfbJZQKFB.Edit", [&] { Edit(cell.Row); }); };
    m_grid->OnLinkClick = [open](const TVSTCell &cell, const QString &) { open(cell); };
    m_grid->OnDblClick = open;

    // Single shot, so showing the view leads to one Load; starting it again while it waits only
    // restarts it.
    m_tmrInit.setSingleShot(true);
    m_tmrInit.setInterval(1);
    connect(&m_tmrInit, &QTimer::timeout, this, [this] { Handle("Tfrm_QtfbJZQKFB.tmrInitTimer", [this] { Load(); }); });
}

Tfrm_QtfbJZQKFB::~Tfrm_QtfbJZQKFB()
{
    if (m_changed)
        PostViewMessage(m_sender, dmDataChanged, 1);
}

void Tfrm_QtfbJZQKFB::showEvent(QShowEvent *event)
{
    Tfrm_QtfbBase::showEvent(event);
    // Spontaneous events come from the window system, as when a window is restored, and need no
    // reload. On the editor's page a reload would exchange the rows behind a person being edited.
    if (!event->spontaneous() && m_ui->pgBase->currentWidget() == m_ui->tsList)
        m_tmrInit.start(); // once the view has been painted
}

void Tfrm_QtfbJZQKFB::Load()
{
    IKRV_JZXXManager *const manager = DonationManager();
    if (manager->Init(SDYF(), {}) != 0)
        return ShowErrorInfo(manager->GetErrorInfo());
    // Set before Search, because the cell texts depend on it.
    m_editable = IsMonthOpen();
    Search();
    // Useless donations are offered for deletion only after the list is filled, and only in an
    // open month.
    m_grid->Main()->setFocus();
    // In a month that was declared they may be what the declaration says.
    if (m_editable && manager->GetUseLessSummerys()->GetCount() > 0 && ShowJZQKErrorInfo(SDYF()))
        m_changed = true;
}

void Tfrm_QtfbJZQKFB::Search()
{
    IKRV_JZXXManager *const manager = DonationManager();
    const Ref<IKRV_JZXXQueryCondition> condition = manager->NewJZXXQueryCondition();
    condition->SetSDYF(SDYF());
    condition->SetGH(m_ui->edtEdtGH->text());
    condition->SetXM(m_ui->edtEdtXM->text());
    condition->SetZZLX(GetZZLXCodeDict()->GetCodeByName(m_ui->cbxEdtZZLX->currentText().trimmed()));
    condition->SetZZHM(m_ui->edtEdtZZHM->text());
    condition->SetTXZT(GetTXZTFilter());
    // The result goes into a collection of its own, so a filter doesn't narrow what Edit looks up
    // in the manager. On failure the grid keeps its former rows.
    const Ref<IKRV_JZXXSummerys> found = manager->NewJZXXSummerys();
    if (manager->LoadObjects(condition.Get(), found.Get(), GlobalUIService()->GetProgressView()) != 0)
        return ShowErrorInfo(manager->GetErrorInfo());
    m_grid->SetRows(found.Get());
}

QString Tfrm_QtfbJZQKFB::DoGetCellText(const TVSTCell &cell) const
{
    const auto *const summary = As<IKRV_JZXXSummery>(cell.Row);
    const QString property = GetColumnPropName(cell.Column);
    if (property == QLatin1String("CZ"))
        return m_editable ? QStringLiteral("填写") : QStringLiteral("查看");
    if (property == QLatin1String("TXZT"))
        return GetTXZTCaption(summary->GetTXZT());
    const QString person = GetPersonText(summary->GetNsr(), property);
    // An empty text means that the column isn't one of the person's or has no value there; the
    // base class then answers.
    return person.isEmpty() ? Tfrm_QtfbBase::DoGetCellText(cell) : person;
}

void Tfrm_QtfbJZQKFB::Edit(IBusinessObject *row)
{
    const QString nsrid = row->GetPropValueByName(QStringLiteral("NSRID"));
    IKRV_JZXXManager *const manager = DonationManager();
    if (manager->Init(SDYF(), {}) != 0)
        return ShowErrorInfo(manager->GetErrorInfo());
    // The person is looked up again by NSRID after Init, so that the editor works on the manager's
    // present object and not on a row that may be outdated.
    IKRV_JZXXSummery *const summary = manager->GetJZXXSummerys()->FindByNSRID(nsrid);
    if (summary != As<IKRV_JZXXSummery>(row)) // another window has saved donations
        Search();
    // The person is gone from the manager: the list has just been reloaded, and there is nothing
    // to open.
    if (!summary)
        return;
    // Created on first use and kept for later persons; Load replaces its contents.
    if (!m_edit) {
        m_edit = new Tfra_JZQKEdit;
        m_ui->pnlFrame->addWidget(m_edit);
        m_edit->OnBack = [this](bool refresh) { DoBackList(refresh); };
        m_edit->OnSaved = [this] { m_changed = true; };
    }
    m_edit->SetEditable(m_editable);
    m_edit->Load(summary);
    m_ui->pgBase->setCurrentWidget(m_ui->tsEdit);
    m_edit->setFocus();
}

void Tfrm_QtfbJZQKFB::DoBackList(bool refresh)
{
    m_ui->pgBase->setCurrentWidget(m_ui->tsList);
    m_grid->Main()->setFocus();
    // Without a reload a redraw is enough, since the editor writes saved values back into the
    // summary it was given.
    if (!refresh)
        return m_grid->Refresh();
    // Search gives the grid new rows, so the position has to be saved before it and restored after
    // it.
    m_grid->SaveBookmark();
    Search();
    m_grid->GotoBookmark();
}

bool Tfrm_QtfbJZQKFB::CanClose()
{
    // On the list page nothing can be unsaved, and m_edit may not exist yet, so the page is tested
    // first.
    return m_ui->pgBase->currentWidget() == m_ui->tsList || m_edit->CanLeave();
}
