/*
 * Edits one instalment filing, with a head form and a grid of its persons. Open finds the stored
 * head or leaves m_head null for a new filing; SetKind then builds the form and the columns, and
 * LoadRows fills the grid. A new head is made when something has to be stored or compared, and
 * dropped again if that comes to nothing. Typed values reach m_head through the form's Store, and
 * IsModified then compares them with what RememberHead noted. Persons are edited through
 * ShowFQBAEdit, which gets callbacks for saving and for moving along the grid.
 */
#include "FilingPage.h"
#include "InstalmentEdit.h"
#include "InstalmentForms.h"
#include "InstalmentPages.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/forms/Exported.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/VstUtils.h"
#include "frame/ExchangeInfos.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IResultListView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QLabel>

namespace {

const QString Insert = QStringLiteral("SAVETYPE=INSERT;"), Update = QStringLiteral("SAVETYPE=UPDATE;"),
              Remove = QStringLiteral("SAVETYPE=DELETE;");

// Indexed by kind - 1, like the two arrays below, so the order follows the kinds' numbers and a
// further kind needs an entry in each.
constexpr const char *Names[] = {"股票期权或认购股票", "股权奖励", "转增股本"};
constexpr const char *Templates[] = {"", "股权奖励个人所得税分期缴纳备案表", "转增股本个人所得税分期缴纳备案表"};
constexpr const char *Exports[] = {"个人取得股票期权或认购股票等取得折扣或补贴收入分期缴纳个人所得税备案表",
                                   "股权奖励分期缴纳个人所得税备案表", "转增股本分期缴纳个人所得税备案表"};

class Tfrm_FQBAMgr final : public TFilingDetail {
public:
    Tfrm_FQBAMgr(const IFiling *filing, bool isReadOnly)
        : TFilingDetail({.className = "Tfrm_FQBAMgr",
                         .caption = "分期备案明细表",
                         .save = "btnReturn",
                         .kinds = "cbbFQBALB",
                         .rows = "pnlDetail",
                         .kindCaption = "分期备案类别：",
                         .noneToDelete = "请选择需要删除的数据。",
                         .deleteQuestion = "确认要删除这%1条信息？"},
                        !filing, isReadOnly),
          m_heads(*GetYHBAFQBADeclareInfoMgr()), m_rows(*GetYHBAFQBAManager())
    {
        m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
        // Called from this constructor because the overrides below can't be reached while the base
        // is still being constructed. The grid's callback is set by then.
        Start(filing);
    }

    // Asks what becomes of changes, and of a filing that can't stay as it is.
    bool CanClose() override
    {
        if (m_isReadOnly || !m_form)
            return true;
        // Stays false unless the lambda gets as far as an answer. A new page gets a head just for
        // the comparison: with nothing typed it closes without a question, and the head is dropped
        // again unless MayLeave has stored it.
        bool mayClose = false;
        Run("FormCloseQuery", [&] {
            const bool isMade = !m_head;
            MakeHead();
            m_form->Store(m_head.Get());
            mayClose = (isMade && !m_form->IsModified(m_head.Get())) || MayLeave();
            if (isMade && !m_isStored)
                DropHead();
        });
        return mayClose;
    }

private:
    FieldForm *HeadForm() const override { return m_form; }

    bool Open(const IFiling *filing) override
    {
        const Ref<IFQBALXCodeDict> kinds = GetFQBALXCodeDict();
        for (const int kind : {ikAwards, ikCapital}) // the law for options has ended
            m_kinds->addItem(kinds->GetNameByCode(QString::number(kind)), kind);
        // The filing passed in tells which one is meant. The head is queried anew by month and
        // picked by its WYSBH; if it is no longer there, Open returns false.
        if (filing) {
            Ref<IItems> heads;
            if (m_heads.QueryDeclareInfos(heads, filing->SDYF(), ProgressWindow()) != 0)
                throw Error(m_heads.GetErrorInfo()->GetErrorText());
            for (int index = 0; index < heads->GetCount(); ++index) {
                if (heads->At<IFiling>(index)->WYSBH() == filing->WYSBH())
                    m_head = heads->At<IKRV_YHBA_FQBADeclareInfo>(index);
            }
            if (!m_head)
                return false;
        }
        SetKind(m_head ? m_head->Kind() : int(ikAwards));
        LoadRows();
        return true;
    }

    void SetKind(int kind)
    {
        // Set before the box, so that ChangeKind finds no difference for a kind the box lists. A
        // stored options filing isn't listed: findData gives -1, and the box shows no choice.
        m_kind = kind;
        m_kinds->setCurrentIndex(m_kinds->findData(kind));
        m_title->setText(QStringLiteral("个人所得税分期缴纳备案表（%1）").arg(QString::fromUtf8(Names[kind - 1])));
        // Clears m_form before the old form is deleted, so it doesn't point to a widget that is
        // going away.
        delete std::exchange(m_form, nullptr);
        m_form = new InstalmentHeadForm(kind);
        m_formPlace->addWidget(m_form);
        ReachBehind(m_kinds, m_form);
        m_form->ShowHead((m_head ? m_head : m_heads.NewDeclareInfo(kind)).Get()); // a new one has its usual values
        if (m_head)
            RememberHead();
        if (m_isReadOnly)
            m_form->SetReadOnly();
        const Ref<IColumnInfos> columns = m_rows.GetColumnInfos(kind);
        m_grid->Columns.Clear();
        TVstUtils::InitVstHeader(m_grid, columns.Get());
    }

    // Makes the present state the one that IsModified compares with, so it belongs right after a
    // head was shown, made or saved. Verify's texts are ignored here; what counts is whether the
    // head is complete.
    void RememberHead()
    {
        m_form->Remember(m_head.Get());
        QString message, property;
        m_isComplete = m_head->Verify(message, property);
    }

    QString CellText(const TVSTCell &cell) const
    {
        const TVSTColumn &column = *m_grid->Columns.GetItem(cell.Column);
        const QString text = cell.Row->GetPropValueByName(column.PropName);
        return column.PropName == u"ZZLX" ? GetZZLXCodeDict()->GetNameByCode(text) : text;
    }

    void LoadRows()
    {
        // Without a head there is nothing to query, and m_items is shown as it is. This is why
        // ChangeKind puts an empty list there first.
        if (m_head && m_rows.QueryItems(m_items, m_head.Get(), ProgressWindow()) != 0)
            ShowInfo(m_rows.GetErrorInfo()->GetErrorText());
        m_grid->SetRows(m_items.Get());
        ShowMonth(m_head ? m_head->SDYF() : GlobalSystemBusinessInfo()->SDYF());
        UpdateButtons(m_items->GetCount() > 0);
    }

    void CheckPersons() override
    {
        QString report;
        for (int index = 0; index < m_items->GetCount(); ++index) {
            const INsrItem *const person = m_items->At<IFilingRow>(index)->Person();
            if (person && person->NSRZT() != 0)
                report +=
                    QStringLiteral("纳税人[%1] 证件号码[%2]状态不能为非正常 \r\n").arg(person->XM(), person->ZZHM());
        }
        if (report.isEmpty())
            return;
        const QString line = QString(51, u'=') + QStringLiteral("\r\n");
        GlobalUIService()->GetResultListView()->ShowText(line + QStringLiteral(" 分期备案附表详细信息\r\n") + line
                                                             + QStringLiteral(" 以下纳税人数据有误：\r\n") + line
                                                             + report,
                                                         QStringLiteral("关闭"), QStringLiteral("结果"));
    }

    bool CheckHead(QString *asked = nullptr)
    {
        QString message, property;
        if (m_head->Verify(message, property))
            return true;
        // With asked, the message is handed back so that MayLeave can add its question. The faulty
        // field gets the focus in both cases.
        if (asked)
            *asked = message;
        else
            ShowInfo(message);
        m_form->FocusOn(property);
        return false;
    }

    int SaveHead(const QString &parameters)
    {
        const Ref<IItems> heads = m_heads.NewDeclareInfos();
        heads->Add(m_head.Get());
        return m_heads.SaveDeclareInfos(heads.Get(), parameters, ProgressWindow());
    }

    // The head is stored and complete afterwards; false when it can't be, and the user knows why.
    bool CheckAndSave()
    {
        // Verify looks at the head and not at the form, so the typed values have to be stored into
        // it first.
        m_form->Store(m_head.Get());
        if (!CheckHead())
            return false;
        // An unchanged head still has to be saved if it isn't stored yet.
        if (m_isStored && !m_form->IsModified(m_head.Get()))
            return true;
        if (SaveHead(Update) != 0) {
            ShowOutcome("保存", m_heads.GetErrorInfo());
            return false;
        }
        m_isStored = true;
        RememberHead();
        return true;
    }

    void MakeHead()
    {
        if (m_head)
            return;
        m_head = m_heads.NewDeclareInfo(m_kind);
        // Noted before the form is stored into the new head, so that IsModified reports what
        // differs from the usual values.
        RememberHead();
    }

    void DropHead()
    {
        m_head = nullptr;
        m_isStored = false;
    }

    bool StoreHead(bool) override
    {
        const bool isMade = !m_head;
        MakeHead();
        if (CheckAndSave())
            return true;
        // A head made for this call goes when saving fails, which keeps m_head null for a new
        // filing that isn't stored. One that was there before stays.
        if (isMade)
            DropHead();
        return false;
    }

    void Save() override
    {
        m_form->Store(m_head.Get());
        const bool isModified = m_form->IsModified(m_head.Get());
        // An unchanged head isn't saved again but still verified, so an incomplete one doesn't get
        // the success message.
        if (isModified ? CheckAndSave() : CheckHead())
            ShowInfo(QStringLiteral("保存成功。"));
    }

    // Reads the head, so typed values count once they are stored into it. Awards give the price of
    // a share, and capital the sum of three amounts, such as 100,000 + 50,000 + 30,000 = 180,000.
    // Options get zero, which Compute doesn't use for them.
    Money Basis() const
    {
        if (m_kind == ikAwards)
            return As<IKRV_YHBA_FQBAGQJLDeclareInfo>(m_head)->MGJG();
        const auto *const capital = As<IKRV_YHBA_FQBAZZGBDeclareInfo>(m_head);
        return m_kind == ikCapital ? capital->WFPLRZZJE() + capital->YYGJZZJE() + capital->ZBGJZZJE() : Money();
    }

    Ref<IKRV_YHBA_FQBAItem> NewRow()
    {
        const Ref<IKRV_YHBA_FQBAItem> row = m_rows.NewItem(m_kind);
        row->SetFiling(m_head.Get());
        return row;
    }

    void AddRow() override { Edit(NewRow(), RowMode::Add); }

    void EditRow(IBusinessObject *row) override
    {
        Edit(As<IKRV_YHBA_FQBAItem>(row), m_isReadOnly ? RowMode::View : RowMode::Change);
        LoadRows();
    }

    void Edit(const Ref<IKRV_YHBA_FQBAItem> &row, RowMode mode)
    {
        // The move callback goes on from the grid's focus, so the edited row has to be selected
        // first.
        if (mode != RowMode::Add)
            m_grid->Select(row.Get());
        ShowFQBAEdit({
            .row = row,
            .mode = mode,
            .month = m_head->SDYF(),
            .basis = Basis(),
            .save = [this, mode](Ref<IKRV_YHBA_FQBAItem> &item) { return SaveRow(item, mode); },
            .move =
                [this](bool isForward, bool &hasMore) {
                    hasMore = isForward ? m_grid->Next() : m_grid->Prior();
                    return Ref(As<IKRV_YHBA_FQBAItem>(m_grid->GetFocusedData()));
                },
        });
    }

    bool SaveRow(Ref<IKRV_YHBA_FQBAItem> &row, RowMode mode)
    {
        const Ref<IItems> rows = m_rows.NewItems();
        rows->Add(row.Get());
        if (m_rows.SaveItems(m_kind, rows.Get(), mode == RowMode::Add ? Insert : Update, ProgressWindow()) != 0) {
            ShowOutcome("保存", m_rows.GetErrorInfo());
            return false;
        }
        // Loading gives the grid a new list. When changing, that waits until EditRow reloads at
        // the end, because the move callback is still walking along the present one.
        if (mode == RowMode::Add)
            LoadRows();
        ShowInfo(QStringLiteral("保存成功。"));
        // row is the caller's own reference: it now gets a fresh item, so the next save inserts
        // another person instead of the same one again.
        if (mode == RowMode::Add)
            row = NewRow();
        return true;
    }

    void RemoveRows(const Ref<IItems> &rows) override
    {
        if (m_rows.SaveItems(m_kind, rows.Get(), Remove, ProgressWindow()) != 0)
            return ShowInfo(m_rows.GetErrorInfo()->GetErrorText());
        LoadRows();
        ShowInfo(QStringLiteral("删除数据成功。"));
    }

    // The rows of a filing go with it.
    bool DeleteFiling()
    {
        if (SaveHead(Remove) == 0)
            return true;
        ShowOutcome("删除", m_heads.GetErrorInfo());
        return false;
    }

    void ChangeKind() override
    {
        const int kind = m_kinds->currentData().toInt();
        if (kind == m_kind)
            return;
        const auto stay = [this] { m_kinds->setCurrentIndex(m_kinds->findData(m_kind)); };
        const bool isMade = !m_head;
        // The form can only be compared with a head, so a new filing gets one here. It is dropped
        // again when the page stays with the old kind.
        MakeHead();
        m_form->Store(m_head.Get());
        if (m_form->IsModified(m_head.Get()) || m_isStored) {
            const int answer = GlobalUIService()->ConfirmYesNoCancel(
                QStringLiteral("当前分期备案表已有数据，是否保存当前备案表，重新添加新的备案表？"));
            // 1 saves the old filing and keeps it, 2 gives it up and deletes it if it was stored,
            // and 3 cancels. After a cancel, a failed save or a failed deletion the box goes back
            // to m_kind.
            if (answer == 3 || (answer == 1 && !CheckAndSave()) || (answer == 2 && m_isStored && !DeleteFiling())) {
                if (isMade)
                    DropHead();
                return stay();
            }
        }
        // The head goes first, so that SetKind shows the usual values of the new kind and LoadRows
        // queries nothing.
        DropHead();
        m_items = m_rows.NewItems();
        SetKind(kind);
        LoadRows();
    }

    bool MayLeave()
    {
        m_form->Store(m_head.Get());
        if (m_form->IsModified(m_head.Get())) {
            const TLeaving leaving = AskBeforeLeaving(SaveQuestion);
            // Saving lets the user leave only if it succeeds. Discarding goes on to the check at
            // the end, which concerns what is stored and not what was typed.
            if (leaving != lvDiscard)
                return leaving == lvSave && CheckAndSave();
        } else if (!m_isComplete) {
            QString message;
            if (!CheckHead(&message) && GlobalUIService()->Confirm(message + QStringLiteral("是否继续操作？")))
                return false;
        }
        // One that was opened stays as it is stored, complete or not.
        return m_isComplete || !m_isNew || !m_isStored || DeleteFiling();
    }

    void Import() override
    {
        QString fileName;
        if (!GlobalUIService()->OpenFileDialog(fileName, QStringLiteral("打开"),
                                               QStringLiteral("导入文件（*.xls;*.xlsx）|*.xls;*.xlsx")))
            return;
        const Ref<TImportInfo> info = MakeRef<TImportInfo>();
        info->SetFileName(fileName);
        info->SetImportOption(m_kind);
        // The tag tells the import which filing and month the rows belong to, so the head has to
        // exist by now.
        info->SetTag(QStringLiteral("WYSBH=%1;SDYF=%2;").arg(m_head->WYSBH(), m_head->SDYF()));
        Ref<IItems> rows;
        if (m_rows.ImportExcel(info.Get(), rows, ProgressWindow()) != 0)
            return ShowInfo(m_rows.GetErrorInfo()->GetErrorText());
        // This page saves the rows after the user's consent; if it is refused, they are let go.
        if (!ConfirmImport(*rows, m_rows.GetErrorInfo()))
            return;
        const bool isSaved = m_rows.SaveItems(m_kind, rows.Get(), Insert, ProgressWindow()) == 0;
        ShowOutcome(isSaved ? "导入结果" : "保存结果", m_rows.GetErrorInfo());
        if (isSaved)
            LoadRows();
    }

    void DownloadTemplate() override
    {
        SaveTemplate(m_rows.GetTemplateFile(m_kind), QString::fromUtf8(Templates[m_kind - 1]),
                     QStringLiteral("模板文件不存在！"), "保存");
    }

    void Export() override
    {
        if (m_items->GetCount() == 0)
            return ShowInfo(QStringLiteral("没有可导出的备案明细。"));
        QString fileName = QString::fromUtf8(Exports[m_kind - 1]) + QStringLiteral(".xls");
        if (!AskExportFile(fileName, QStringLiteral("分期备案附表"), QStringLiteral("导出Excel文件（*.xls）|*.xls"),
                           QStringLiteral(".xls")))
            return;
        Ref<IItems> rows; // says which filing is meant: two lists may be open
        // ExportExcel gets neither the rows nor the filing, so the query has to come directly
        // before it. The || keeps this order and skips the export when the query fails.
        if (m_rows.QueryItems(rows, m_head.Get(), ProgressWindow()) != 0
            || m_rows.ExportExcel(m_kind, fileName, ProgressWindow()) != 0)
            return ShowInfo(m_rows.GetErrorInfo()->GetErrorText());
        ShowExported(fileName);
    }

    IKRV_YHBA_FQBADeclareInfoMgr &m_heads;
    IKRV_YHBA_FQBAManager &m_rows;
    Ref<IKRV_YHBA_FQBADeclareInfo> m_head; // null until a new filing gets its first row
    // Initialised through m_rows, so it has to be declared after it.
    Ref<IItems> m_items = m_rows.NewItems();
    int m_kind = ikAwards;
    bool m_isStored = !m_isNew;
    bool m_isComplete = false; // as it is stored
    InstalmentHeadForm *m_form = nullptr;
};

} // namespace

// A null filing starts a new one. The class can't be named outside this file, so callers get the
// page from here as a TFilingDetail.
TFilingDetail *NewInstalmentPage(const IFiling *filing, bool isReadOnly)
{
    return new Tfrm_FQBAMgr(filing, isReadOnly);
}
