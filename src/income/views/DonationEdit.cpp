/*
 * Edits the donations of one person in a grid. Load copies the list's summary into a working copy,
 * the grid callbacks and row links change only that copy, and Save checks and stores it before
 * writing it back to the list's object. The flag m_modified links these steps: changes set it,
 * Load and Save clear it, and Leave reads it to decide whether to ask. The owner has to assign
 * OnBack and OnSaved before the user can act, and to call SetEditable before Load.
 */
#include "DonationEdit.h"

#include "CodeEditLink.h"
#include "Declaration.h"
#include "RowChange.h"
#include "ScheduleParts.h"
#include "controls/fields/KRVEdit.h"
#include "controls/grid/VstUtils.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "ui_DonationEdit.h"

namespace {

constexpr int TextLength = 256;

QString KindCaption(int kind)
{
    // The codes come from the dictionary at run time, so they are compared one by one. A kind that
    // matches none gives an empty caption.
    const Ref<IYXLZJZECodeDict> kinds = GetYXLZJZECodeDict();
    return kind == kinds->IndexOfMixedDeduction()  ? QStringLiteral("全额+限额")
        : kind == kinds->IndexOfFullDeduction()    ? QStringLiteral("全额扣除的教育和公益事业捐赠")
        : kind == kinds->IndexOfLimitedDeduction() ? QStringLiteral("限额扣除的教育和公益事业捐赠")
                                                   : QString();
}

} // namespace

Tfra_JZQKEdit::Tfra_JZQKEdit()
    : m_ui(std::make_unique<Ui::DonationEdit>()), m_summary(DonationManager()->NewJZXXSummery())
{
    m_ui->setupUi(this);
    CreateGrid();
    connect(m_ui->btnSave, &QAbstractButton::clicked, this,
            [this] { Handle("Tfra_JZQKEdit.btnSaveClick", [this] { Save(); }); });
    connect(m_ui->btnBack, &QAbstractButton::clicked, this, [this] {
        Handle("Tfra_JZQKEdit.btnBackClick", [this] {
            // Stay keeps the editor open. The list is told to reload only if leaving itself saved;
            // after an earlier save its object already has the new values, and a redraw is enough.
            if (const TLeaving leaving = Leave(); leaving != Stay)
                OnBack(leaving == Saved);
        });
    });
}

Tfra_JZQKEdit::~Tfra_JZQKEdit() = default;

void Tfra_JZQKEdit::CreateGrid()
{
    m_grid = new TVSTGridViewer(m_ui->pnlVst);
    TVstUtils::InitVst(m_grid, false, true);
    // The list gives the focus to this widget as a whole, and the proxy passes it on to the grid.
    setFocusProxy(m_grid->Main());
    BuildScheduleColumns(m_grid, QStringLiteral("FLSD_QTFB_JZQKFB_Edit"), QStringLiteral("SJZDWMC"));
    m_grid->OnGetText = [this](const TVSTCell &cell) { return GetCellText(cell); };
    m_grid->OnEditing = [this](const TVSTCell &cell) { return CanEdit(cell); };
    m_grid->OnCreateEditor = [this](const TVSTCell &cell) { return NewEditor(cell); };
    m_grid->OnNewText = [this](const TVSTCell &cell, const QString &text) { return TakeText(cell, text); };
    m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &word) {
        Handle("Tfra_JZQKEdit.VstMouseUp", [&] {
            // Any word other than AddWord counts as a request to delete. The new row is passed on
            // so that it gets selected.
            if (word == AddWord)
                ShowRows(AddRow());
            else
                DeleteRow(cell.Row);
        });
    };
}

void Tfra_JZQKEdit::SetEditable(bool editable)
{
    m_editable = editable;
    m_grid->SetEditable(editable);
    m_ui->btnSave->setEnabled(editable);
}

void Tfra_JZQKEdit::Load(IKRV_JZXXSummery *summary)
{
    m_source = summary;
    // Until a save, changes stay in the copy, so leaving without saving needs no undoing in the
    // list's object.
    m_summary->AssignFrom(summary);
    m_modified = false;

    const INsrItem *const person = summary->GetNsr();
    m_ui->pnlXM->setText(GetPersonText(person, QStringLiteral("XM")));
    m_ui->pnlZZLX->setText(GetPersonText(person, QStringLiteral("ZZLX")));
    m_ui->pnlZZHM->setText(GetPersonText(person, QStringLiteral("ZZHM")));
    m_ui->pnlJZLX->setText(KindCaption(summary->JZLXHZ()));
    m_ui->pnlSJJZE->setText(FormatMoney(summary->SJJZJEHZ()));
    m_ui->pnlYXKCDJZE->setText(FormatMoney(summary->ZYKCJZEHZ()));
    // Has to come after m_summary is filled, and before the current cell is set, because it gives
    // the grid its rows.
    ShowRows();
    const int first = m_grid->Columns.IndexOfPropName(QStringLiteral("SJZDWMC"));
    m_grid->Main()->setCurrentIndex(m_grid->Main()->model()->index(0, first)); // Enter opens it
}

void Tfra_JZQKEdit::ShowRows(IBusinessObject *selected)
{
    const IKRV_JZXXItems *const donations = m_summary->GetJZXXItems();
    if (donations->GetCount() == 0 && m_editable) {
        // AddRow sets m_modified. Restoring the old value lets a user open a person without
        // donations and go back without being asked, while a deletion made just before still
        // counts as a change.
        const bool modified = m_modified;
        AddRow(); // the user's work has not begun with it
        m_modified = modified;
    }
    m_grid->SetRows(donations);
    if (selected)
        m_grid->Select(selected);
}

QString Tfra_JZQKEdit::GetCellText(const TVSTCell &cell) const
{
    const auto *const donation = As<IKRV_JZXXItem>(cell.Row);
    const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
    if (property == QLatin1String("XH"))
        return QString::number(cell.Index.row() + 1);
    // The words depend on m_editable, so a closed month can be told apart here.
    if (property == QLatin1String("CZ"))
        return GetRowWords(cell, *m_grid, m_editable);
    if (property == QLatin1String("JZLX"))
        return GetYXLZJZECodeDict()->GetNameByCode(QString::number(donation->JZLX()));
    if (property == QLatin1String("JZJE"))
        return FormatMoney(donation->JZJE());
    return m_grid->PropertyText(cell);
}

// Of a person with one kind of donations, each is of that kind.
bool Tfra_JZQKEdit::CanEdit(const TVSTCell &cell) const
{
    const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
    // Other columns are let through here; whether the grid takes input at all is decided by
    // SetEditable.
    return property != QLatin1String("JZLX") || m_summary->JZLXHZ() == GetYXLZJZECodeDict()->IndexOfMixedDeduction();
}

std::unique_ptr<TVSTEditLink> Tfra_JZQKEdit::NewEditor(const TVSTCell &cell) const
{
    const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
    if (property == QLatin1String("JZLX")) {
        const Ref<IYXLZJZECodeDict> kinds = GetYXLZJZECodeDict();
        QStringList codes;
        QStringList names;
        // Only the two pure kinds are offered: the mixed one describes a person's donations
        // together, not a single one. Names and codes are joined in the same order, so that they
        // match by position.
        for (const int kind : {kinds->IndexOfFullDeduction(), kinds->IndexOfLimitedDeduction()}) {
            codes << QString::number(kind);
            names << kinds->GetNameByCode(codes.last());
        }
        return std::make_unique<TCodeEditLink>(names.join(QLatin1Char('\n')), codes.join(QLatin1Char('\n')),
                                               cell.Row->GetPropValueByName(property));
    }
    const bool isAmount = property == QLatin1String("JZJE");
    auto link = std::make_unique<TPropertyEditLink>(isAmount ? etAmount : etText);
    // The limits are set in a callback because the edit control doesn't exist yet when the link is
    // made.
    link->OnEditorCreated = [isAmount](TPropertyEditLink &created) {
        auto &edit = dynamic_cast<TKRVEdit &>(*created.Editor());
        if (isAmount)
            SetAmountInput(edit);
        else
            edit.setMaxLength(TextLength);
    };
    return link;
}

bool Tfra_JZQKEdit::TakeText(const TVSTCell &cell, const QString &text)
{
    auto *const donation = As<IKRV_JZXXItem>(cell.Row);
    const QString &property = m_grid->Columns.GetItem(cell.Column)->PropName;
    if (property == QLatin1String("JZLX")) {
        // An empty or unchanged choice must not set m_modified, or the user would be asked to save
        // nothing. It would also clear the receiver below.
        if (text.isEmpty() || text.toInt() == donation->JZLX())
            return true;
        donation->SetJZLX(text.toInt());
        donation->SetSJZDWMC({}); // other receivers are allowed
    } else if (property == QLatin1String("JZJE")) {
        // Text that is no number, an empty one included, converts to 0 and so sets the amount to
        // 0.
        const Money amount = Money::FromDouble(text.toDouble());
        if (amount == donation->JZJE())
            return true;
        donation->SetJZJE(amount);
    } else {
        donation->SetPropValueByName(property, text.trimmed());
    }
    m_modified = true;
    m_grid->Refresh();
    return true;
}

// Gives the new donation the person, month and kind of the summary. For a person with mixed
// donations that is the mixed kind, which the column's editor doesn't offer, so it stays until one
// of the two others is chosen.
IKRV_JZXXItem *Tfra_JZQKEdit::AddRow()
{
    const Ref<IKRV_JZXXItem> donation = DonationManager()->NewJZXXItem();
    if (INsrItem *const person = m_summary->GetNsr()) {
        donation->SetNSRID(person->NSRID());
        donation->SetNsr(person);
    }
    donation->SetKJYWRID(m_summary->KJYWRID());
    donation->SetSDYF(m_summary->SDYF());
    donation->SetJZLX(m_summary->JZLXHZ());
    m_summary->GetJZXXItems()->Add(donation.Get());
    m_modified = true;
    return donation.Get();
}

void Tfra_JZQKEdit::DeleteRow(IBusinessObject *row)
{
    if (!GlobalUIService()->Confirm(QStringLiteral("确认删除？")))
        return;
    IKRV_JZXXItems *const donations = m_summary->GetJZXXItems();
    for (int index = 0; index < donations->GetCount(); ++index) {
        // Found by identity, not by content, since two donations may look alike. The loop ends
        // after the deletion because the count and the later indexes have changed.
        if (donations->GetItem(index) == As<IKRV_JZXXItem>(row)) {
            donations->Delete(index);
            break;
        }
    }
    m_modified = true;
    // If that was the last donation, ShowRows puts an empty one in its place, so there is a row to
    // type in.
    ShowRows();
}

bool Tfra_JZQKEdit::Save()
{
    // Text in an open cell reaches the copy only when editing ends, so this comes before the
    // check. If the cell can't be closed, nothing is saved.
    if (!m_grid->EndEdit() || !CheckMonthOpen())
        return false;
    IKRV_JZXXManager *const manager = DonationManager();
    // The summary is stored only if the verification passed. On failure the copy, the list's
    // object and m_modified stay as they are, and the user can correct and try again.
    if (manager->VerifyJZXXSummary(m_summary.Get()) != 0 || manager->SaveObject(m_summary.Get(), {}) != 0) {
        ShowErrorInfo(manager->GetErrorInfo());
        TVstUtils::EditNamedCell(m_grid, manager->GetErrorInfo()->GetMessage());
        return false;
    }
    // Only now does the list's object change, so it doesn't show values that weren't stored.
    m_source->AssignFrom(m_summary.Get());
    m_modified = false;
    OnSaved();
    return true;
}

Tfra_JZQKEdit::TLeaving Tfra_JZQKEdit::Leave()
{
    // Has to precede the test of m_modified, since closing the cell may be what sets it.
    if (!m_grid->EndEdit())
        return Stay;
    // Discarded also stands for having nothing to save; the callers only need to know that they
    // may go on.
    if (!m_editable || !m_modified)
        return Discarded;
    const int answer = GlobalUIService()->ShowButtons(
        QStringLiteral("提示信息"), QStringLiteral("您的数据尚未保存，是否保存？"), QStringLiteral("保存;不保存;取消"));
    // A save that fails keeps the user here, so his input isn't lost.
    if (answer == 1)
        return Save() ? Saved : Stay;
    return answer == 2 ? Discarded : Stay;
}

bool Tfra_JZQKEdit::CanLeave()
{
    return Leave() != Stay;
}
