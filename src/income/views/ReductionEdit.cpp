/*
 * A dialog for the relief items of one summary at a time, with buttons to step through the
 * caller's list. LoadCurrent copies the summary at m_position into m_working, and the grid shows
 * and changes the items of that copy. Save verifies and stores the copy, writes it back to the
 * caller's summary and then calls m_onSaved. Stepping and closing both pass through CanLeave, so
 * changes are dropped only when the user says so.
 */
#include "ReductionEdit.h"

#include "CodeEditLink.h"
#include "Declaration.h"
#include "RowChange.h"
#include "ScheduleParts.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/VstUtils.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "ui_ReductionEdit.h"

namespace {

// The cursor starts in this column, and its caption names the row in the question before a
// deletion.
constexpr int ItemColumn = 1;

class TfrmJMSXEdit final : public Tfrm_CustomedDlg {
public:
    TfrmJMSXEdit(const std::vector<IKRV_JMSummary *> &summarys, int position, std::function<void()> onSaved);

    int Position() const { return m_position; }
    void reject() override;

private:
    void BuildGrid();
    void LoadCurrent();
    void ShowItems();
    void Step(int step);

    const QString &PropertyOf(const TVSTCell &cell) const { return m_grid->Columns.GetItem(cell.Column)->PropName; }
    Ref<IKRV_JMItem> NewItem() const;
    QString CellText(const TVSTCell &cell) const;
    std::unique_ptr<TVSTEditLink> NewEditor(const TVSTCell &cell) const;
    bool TakeValue(const TVSTCell &cell, const QString &value);

    void AddItem();
    void DeleteItem(const TVSTCell &cell);
    bool Save();
    bool CanLeave(); // after a question when something has changed

    IKRV_JMItems &Items() const { return *m_working->GetJMItems(); }

    // Only a reference: the caller's list has to outlive the dialog.
    const std::vector<IKRV_JMSummary *> &m_summarys;
    int m_position;
    std::function<void()> m_onSaved;
    // Must stay declared before m_working, whose initialiser uses it.
    IKRV_JMXXManager *m_manager = ReductionManager();
    Ref<IKRV_JMSummary> m_working = m_manager->NewJMSummary(); // a copy of the current one
    // Settled once when the dialog opens; the grid, the save button and the blank row all go by
    // it.
    const bool m_editable = IsMonthOpen();
    bool m_modified = false;

    Ui::ReductionEdit m_ui;
    TVSTGridViewer *m_grid = nullptr;
    TKRVSpeedButton *m_previous;
    TKRVSpeedButton *m_next;
};

TfrmJMSXEdit::TfrmJMSXEdit(const std::vector<IKRV_JMSummary *> &summarys, int position, std::function<void()> onSaved)
    : Tfrm_CustomedDlg(QStringLiteral("frmJMSXEdit")), m_summarys(summarys), m_position(position),
      m_onSaved(std::move(onSaved))
{
    SetupUi(m_ui);
    setWindowTitle(m_editable ? QStringLiteral("减免事项附表填写") : QStringLiteral("减免事项附表查看"));
    m_previous = AddButton("btnPrev", QStringLiteral("上一条"), TKRVSpeedButton::mbkClose);
    m_next = AddButton("btnNext", QStringLiteral("下一条"), TKRVSpeedButton::mbkClose);
    TKRVSpeedButton *const save = AddButton("btnSave", QStringLiteral("保存"));
    TKRVSpeedButton *const back = AddButton("btnBack", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose);
    // In a month that isn't open the dialog is for looking only, and the default button closes it.
    save->setEnabled(m_editable);
    (m_editable ? save : back)->setDefault(true);

    connect(m_previous, &QAbstractButton::clicked, this, [this] { Step(-1); });
    connect(m_next, &QAbstractButton::clicked, this, [this] { Step(1); });
    connect(save, &QAbstractButton::clicked, this, [this] {
        Handle("TfrmJMSXEdit.btnSaveClick", [this] {
            // The open cell editor is ended first, since its value may be what sets m_modified.
            // Without a change nothing is stored.
            if (m_grid->EndEdit() && m_modified)
                Save();
        });
    });
    connect(back, &QAbstractButton::clicked, this, &QWidget::close);
    BuildGrid();
    LoadCurrent();
}

void TfrmJMSXEdit::BuildGrid()
{
    // The first summary decides on captions and columns for all of them, so the list must not be
    // empty and should hold one kind only.
    const bool exempt = m_summarys.front()->JMFS() != 0;
    m_ui.pnlZJMSE->setText(QStringLiteral("总%1：").arg(GetJMFSCaption(exempt)));
    m_grid = new TVSTGridViewer(m_ui.pnlMain);
    TVstUtils::InitVst(m_grid, false, false);
    BuildScheduleColumns(
        m_grid, ThisDeclaration().ReductionLayouts + (exempt ? QStringLiteral("MSSREdit") : QStringLiteral("JMSXEdit")),
        QStringLiteral("JMSX"));
    m_grid->SetEditable(m_editable);
    m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
    m_grid->OnCreateEditor = [this](const TVSTCell &cell) { return NewEditor(cell); };
    m_grid->OnNewText = [this](const TVSTCell &cell, const QString &value) { return TakeValue(cell, value); };
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &word) {
        // The link column shows more than one word; any word but AddWord deletes the row.
        Handle("TfrmJMSXEdit.GridMouseUp", [&] { word == AddWord ? AddItem() : DeleteItem(cell); });
    };
}

void TfrmJMSXEdit::LoadCurrent()
{
    m_working->AssignFrom(m_summarys.at(static_cast<size_t>(m_position)));
    m_modified = false;
    // These two lines keep the position in range, as Step doesn't check it. With three summaries,
    // position 2 disables the next button because 2 + 1 isn't below 3.
    m_previous->setEnabled(m_position > 0);
    m_next->setEnabled(m_position + 1 < static_cast<int>(m_summarys.size()));

    const INsrItem *const person = m_working->GetNsr();
    m_ui.lblXM->setText(GetPersonText(person, QStringLiteral("XM")));
    m_ui.lblZZLX->setText(GetPersonText(person, QStringLiteral("ZZLX")));
    m_ui.lblZZHM->setText(GetPersonText(person, QStringLiteral("ZZHM")));
    m_ui.lblSDXM->setText(GetSDXMCodeDict()->GetNameByCode(m_working->SDXM()));
    m_ui.lblJMSE->setText(m_working->JMJE().ToText());
    ShowItems();
    m_grid->Main()->setCurrentIndex(m_grid->Main()->model()->index(0, ItemColumn)); // Enter opens it
    m_grid->Main()->setFocus();
}

// There is always a row to fill in.
void TfrmJMSXEdit::ShowItems()
{
    // The blank row doesn't set m_modified, so somebody who only looked isn't asked about saving.
    if (m_editable && Items().GetCount() == 0)
        Items().Add(NewItem().Get());
    m_grid->SetRows(&Items());
}

Ref<IKRV_JMItem> TfrmJMSXEdit::NewItem() const
{
    // The new item takes over person, month, income item and kind from the summary. The code lists
    // in NewEditor are chosen by the last three, so an item without them would get the wrong
    // choices.
    const Ref<IKRV_JMItem> item = m_manager->NewJMItem();
    item->SetKJYWRID(m_working->KJYWRID());
    item->SetNsr(m_working->GetNsr());
    item->SetNSRID(m_working->NSRID());
    item->SetSDYF(m_working->SDYF());
    item->SetSDXM(m_working->SDXM());
    item->SetJMFS(m_working->JMFS());
    return item;
}

QString TfrmJMSXEdit::CellText(const TVSTCell &cell) const
{
    const QString &property = PropertyOf(cell);
    const IKRV_JMItem &item = *As<IKRV_JMItem>(cell.Row);
    // Numbered by position, not stored, so the numbers close up after a deletion.
    if (property == QLatin1String("XH"))
        return QString::number(cell.Index.row() + 1);
    if (property == QLatin1String("CZ"))
        return GetRowWords(cell, *m_grid, m_editable);
    if (property == QLatin1String("JMSX"))
        return GetJMXXYHCodeDict()->GetItemNameByCode(item.JMSX());
    // A nature is looked up within its kind, income item and relief, not by its own code alone.
    if (property == QLatin1String("JMXZ"))
        return GetJMXXYHCodeDict()->GetNatureNameByCode(item.JMFS(), item.SDXM(), item.JMSX(), item.JMXZ());
    // What remains is the amount.
    return FormatMoney(item.JMJE());
}

std::unique_ptr<TVSTEditLink> TfrmJMSXEdit::NewEditor(const TVSTCell &cell) const
{
    const QString &property = PropertyOf(cell);
    const IKRV_JMItem &item = *As<IKRV_JMItem>(cell.Row);
    if (property == QLatin1String("JMJE")) {
        auto link = std::make_unique<TPropertyEditLink>(etAmount);
        link->OnEditorCreated = [](TPropertyEditLink &created) {
            SetAmountInput(*qobject_cast<TKRVEdit *>(created.Editor()));
        };
        return link;
    }
    const Ref<IJMXXYHCodeDict> reliefs = GetJMXXYHCodeDict();
    const int kind = item.JMFS();
    const QString sdxm = item.SDXM();
    // The choices are limited to the item's month, from its first to its last day, not to today's
    // date.
    const QString from = GetBaseFuncs()->PeriodFirstDay(item.SDYF()).toString(Qt::ISODate);
    const QString to = GetBaseFuncs()->PeriodLastDay(item.SDYF()).toString(Qt::ISODate);
    if (property == QLatin1String("JMSX"))
        return std::make_unique<TCodeEditLink>(reliefs->GetPeriodItemNameList(kind, sdxm, from, to),
                                               reliefs->GetPeriodItemCodeList(kind, sdxm, from, to), item.JMSX());
    // Natures depend on the relief, so there is no editor for them until one has been chosen.
    if (property == QLatin1String("JMXZ") && !item.JMSX().isEmpty())
        return std::make_unique<TCodeEditLink>(reliefs->GetPeriodNatureNames(kind, sdxm, item.JMSX(), from, to),
                                               reliefs->GetPeriodNatureCodes(kind, sdxm, item.JMSX(), from, to),
                                               item.JMXZ());
    // Columns such as XH and CZ have no editor.
    return nullptr;
}

bool TfrmJMSXEdit::TakeValue(const TVSTCell &cell, const QString &value)
{
    const QString &property = PropertyOf(cell);
    IKRV_JMItem &item = *As<IKRV_JMItem>(cell.Row);
    if (property == QLatin1String("JMJE")) {
        const Money amount = Money::FromDouble(value.toDouble()); // 0 when it was emptied
        // Once set, the mark stays until the summary is saved or loaded again. Typing 100 over 100
        // doesn't set it.
        m_modified = m_modified || amount != item.JMJE();
        item.SetJMJE(amount);
    } else if (!value.isEmpty() && value != item.GetPropValueByName(property)) {
        // Reached only with a code that is new and not empty, so choosing the same relief again
        // keeps its nature.
        item.SetPropValueByName(property, value);
        if (property == QLatin1String("JMSX")) // each has natures of its own
            item.SetJMXZ({});
        m_modified = true;
    }
    m_grid->Refresh();
    return true;
}

void TfrmJMSXEdit::AddItem()
{
    const Ref<IKRV_JMItem> item = NewItem();
    Items().Add(item.Get());
    m_modified = true;
    // The grid has to get the list again before the new item can be selected in it.
    ShowItems();
    m_grid->Select(item.Get());
}

void TfrmJMSXEdit::DeleteItem(const TVSTCell &cell)
{
    const int row = cell.Index.row();
    const QString &caption = m_grid->Columns.GetItem(ItemColumn)->Caption;
    if (!GlobalUIService()->Confirm(QStringLiteral("确认要删除第%1条%2吗？").arg(row + 1).arg(caption)))
        return;
    // The row number serves as index into the items, which holds as long as the grid shows them in
    // the list's own order.
    Items().Delete(row);
    m_modified = true;
    // After the last item was deleted this puts a blank one in its place.
    ShowItems();
}

bool TfrmJMSXEdit::Save()
{
    // Both calls give 0 for success. After a failure the copy and m_modified stay as they are, so
    // the user can correct the entries and try again.
    if (m_manager->VerifyJMSummary(m_working.Get()) != 0) {
        ShowErrorInfoResult(QStringLiteral("校验失败"), m_manager->GetErrorInfo(), QStringLiteral("关闭"));
        return false;
    }
    if (m_manager->SaveObject(m_working.Get(), {}) != 0) {
        ShowErrorInfoResult(QStringLiteral("保存失败"), m_manager->GetErrorInfo(), QStringLiteral("关闭"));
        return false;
    }
    // The caller's summary changes only now that the data is stored, and before m_onSaved, so that
    // the callback finds the new values there.
    m_summarys.at(static_cast<size_t>(m_position))->AssignFrom(m_working.Get());
    m_modified = false;
    m_onSaved();
    GlobalUIService()->ShowInfo(QStringLiteral("保存成功。"));
    return true;
}

bool TfrmJMSXEdit::CanLeave()
{
    // An editor that can't be ended keeps the user here, before anything is asked.
    if (!m_grid->EndEdit())
        return false;
    if (!m_modified)
        return true;
    const int answer = GlobalUIService()->ShowButtons(
        QStringLiteral("提示消息"), QStringLiteral("您的数据尚未保存,是否保存？"), QStringLiteral("保存;不保存;取消"));
    // The answers count from 1 in the order of the captions. 2 leaves without saving, 1 leaves
    // only if saving succeeds, and anything else stays.
    return answer == 2 || (answer == 1 && Save());
}

void TfrmJMSXEdit::Step(int step)
{
    Handle("TfrmJMSXEdit.Step", [&] {
        if (!CanLeave())
            return;
        m_position += step;
        // Copies from the caller's list again, so changes that the user chose not to save are
        // gone, even after stepping back.
        LoadCurrent();
    });
}

void TfrmJMSXEdit::reject()
{
    // Cancelling the question or a failed save keeps the dialog open.
    if (CanLeave())
        Tfrm_CustomedDlg::reject();
}

} // namespace

int ShowJMSXEdit(const std::vector<IKRV_JMSummary *> &summarys, int position, std::function<void()> onSaved)
{
    TfrmJMSXEdit dialog(summarys, position, std::move(onSaved));
    dialog.ShowModal();
    // The summary shown last, which the caller can select: opened at 0 and stepped forward twice,
    // it gives 2.
    return dialog.Position();
}
