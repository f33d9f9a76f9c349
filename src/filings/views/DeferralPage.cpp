/*
 * Shows one deferral filing with its head form above a grid of its persons, and tabs between them
 * where the table has several forms of incentive. m_head and m_items hold the filing; Rebuild
 * makes a new form for another table or filing, LoadRows reads the rows, and ShowRows picks those
 * of the active tab. The head is saved by CheckHead, which moves the form's values into m_head and
 * verifies them, followed by SaveHead. After stored changes to the rows, Reload reads head and
 * rows again. What depends on the table goes through the kind manager that Kind finds by the
 * head's code.
 */
#include "DeferralForms.h"
#include "DeferralPages.h"
#include "FilingPage.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVTabControl.h"
#include "controls/fields/PopMenuControl.h"
#include "controls/forms/Exported.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IResultListView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/filings/DeferredForms.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QFileInfo>
#include <QLabel>

namespace {

// These tell the save calls what to do with the items they get; ChangeForm uses one or the other
// for the same call.
const QString Update = QStringLiteral("SAVETYPE=UPDATE;"), Remove = QStringLiteral("SAVETYPE=DELETE;");

struct Table {
    // The title heads the page, while exported goes into the name of the export file; the two
    // differ for DYBA03 and DYBA04.
    const char *code, *title, *exported;
    // Null marks a table with tabs, which is what HasTabs tests; the data type then comes from the
    // active tab.
    const char *rows; // of a table without tabs
};
// Each code that the dictionary offers needs an entry here, since Rebuild looks up the chosen
// table and an unknown code throws. The reference stays valid because the array is static.
const Table &TableOf(const QString &code)
{
    static constexpr Table tables[] = {
        {"DYBA01", "非上市公司股权激励个人所得税递延纳税备案表", "非上市公司股权激励个人所得税递延纳税备案表", nullptr},
        {"DYBA02", "上市公司股权激励个人所得税延期纳税备案表", "上市公司股权激励个人所得税延期纳税备案表", nullptr},
        {"DYBA03", "技术成果投资入股个人所得税递延纳税备案表", "技术成果投资入股递延纳税备案表", "DYBA0301"},
        {"DYBA04", "递延纳税情况年度报告表", "个人所得税递延纳税情况年度报告表", "DYBA0401"},
    };
    for (const Table &table : tables) {
        if (code == QLatin1String(table.code))
            return table;
    }
    throw Error(QStringLiteral("系统没有编号为[%1]的备案类别。").arg(code));
}

class Tfrm_DYBADetailViewMgr final : public TFilingDetail {
public:
    Tfrm_DYBADetailViewMgr(const IFiling *filing, bool isReadOnly)
        : TFilingDetail({.className = "Tfrm_DYBADetailViewMgr",
                         .caption = "延期备案表",
                         .save = "btnSave",
                         .kinds = "cbbDYBALB",
                         .rows = "vmrqpnlDeinfo",
                         .kindCaption = "递延备案类别：",
                         .noneToDelete = "请选择需要删除的数据项。",
                         .deleteQuestion = "是否确认删除所选数据项？"},
                        !filing, isReadOnly),
          m_manager(*GetYHBADYBAManager())
    {
        m_year->setObjectName(QStringLiteral("lblSDNF"));
        m_kindLine->insertWidget(2, m_year);
        // The tabs have to exist before a filing is opened: Rebuild shows or hides them, and
        // DataType looks for the active one.
        AddTabs();
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            return As<IKRV_YHBA_DYBAItem>(cell.Row)->DisplayText(m_grid->Columns.GetItem(cell.Column)->PropName);
        };
        Start(filing);
    }

    bool CanClose() override
    {
        if (m_isReadOnly || !m_head)
            return true;
        // Stays false unless the handler reaches its last line, so the page remains open when
        // something goes wrong on the way.
        bool mayClose = false;
        Run("btnExitClick", [&] {
            m_form->Store(m_head.Get());
            // Answer 1 saves, 2 closes without saving, and 3 stays. An unchanged form counts as 2
            // without a question. After 1 the page closes only if both the check and the save
            // succeed.
            const int answer = !m_form->IsModified(m_head.Get())
                ? 2
                : GlobalUIService()->ConfirmYesNoCancel(QStringLiteral("您的数据尚未保存，是否保存？"));
            mayClose = answer == 2 || (answer == 1 && CheckHead({}) && SaveHead());
        });
        return mayClose;
    }

private:
    FieldForm *HeadForm() const override { return m_form; }
    // Looked up for each call and not kept, because ChangeKind can give m_head another table. It
    // needs m_head to be set.
    IKRV_YHBA_DYBAKindManager &Kind() const { return *m_manager.GetKindManager(m_head->BALB()); }
    const Table &ThisTable() const { return TableOf(m_head->BALB()); }
    bool HasTabs() const { return !ThisTable().rows; }

    void AddTabs()
    {
        auto *const line = new QHBoxLayout(m_tabs);
        line->setContentsMargins(0, 0, 0, 0);
        line->setSpacing(3 * Look::Gap);
        // The order has to match that of DeferredForms, because DataType takes the place of the
        // active tab as its index there.
        constexpr std::pair<const char *, const char *> tabs[] = {
            {"btnGPQQ", "股票(权)期权"}, {"btnXZXGP", "限制性股票"}, {"btnGQJL", "股权奖励"}};
        for (const auto &[name, caption] : tabs) {
            auto *const tab = new TKRVTabControl(QString::fromUtf8(caption));
            tab->setObjectName(QLatin1String(name));
            tab->Group = 1;
            connect(tab, &QAbstractButton::clicked, this, [this, tab] {
                Run("pgDYBAChange", [&] {
                    tab->SetActive(true);
                    // The rows of all tabs are already in m_items, so a change of tab filters them
                    // again without a query.
                    ShowRows();
                });
            });
            line->addWidget(tab);
            m_tabButtons.push_back(tab);
        }
        line->addStretch();
        // One tab has to be active from the start, as DataType relies on finding one.
        m_tabButtons.front()->SetActive(true);
        m_layout->insertWidget(m_layout->count() - 1, m_tabs); // above the list
        ReachBehind(m_import, m_tabs);
        m_tabs->hide();
    }

    bool Open(const IFiling *filing) override
    {
        const Ref<IDYBASBLBCodeDict> tables = GetDYBASBLBCodeDict();
        for (const QString &code : tables->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts))
            m_kinds->addItem(tables->GetNameByCode(code), code);
        if (filing) {
            // The filing is read again by its key, so the page works on its own object and not on
            // the list's. False tells the caller that it no longer exists.
            m_head = Find(filing->WYSBH());
            if (!m_head)
                return false;
        } else {
            m_head = m_manager.GetKindManager(tables->GetBALB_FSSGS())->NewDeclareItem();
        }
        Rebuild();
        return true;
    }

    // Callers test the result for null; a failed query throws instead, so the two cases stay
    // apart.
    Ref<IKRV_YHBA_DYBADeclareItem> Find(const QString &key)
    {
        const Ref<IKRV_YHBA_DYBAQueryCondition> condition = m_manager.NewQueryCondition();
        condition->SetUNIQUEDECLAREID(key);
        const Ref<IItems> found = m_manager.NewDeclareItems();
        if (m_manager.QueryDeclareItems(found.Get(), condition.Get(), nullptr) != 0)
            throw Error(m_manager.GetErrorInfo()->GetErrorText());
        return found->At<IKRV_YHBA_DYBADeclareItem>(0);
    }

    // For another table, or another filing.
    void Rebuild()
    {
        const QString table = m_head->BALB();
        m_kinds->setCurrentIndex(m_kinds->findData(table));
        m_title->setText(QString::fromUtf8(ThisTable().title));
        m_year->setText(QStringLiteral("报告所属期：%1年").arg(m_head->ReportYear()));
        m_year->setVisible(table == u"DYBA04");
        // The yearly report is the one table that shows a year and offers no import.
        m_import->setVisible(table != u"DYBA04");
        m_tabs->setVisible(HasTabs());
        // m_form is set to null before the old form is deleted, so HeadForm can't hand out a
        // deleted form in the meantime.
        delete std::exchange(m_form, nullptr);
        m_form = new DeferralHeadForm(table);
        m_form->ShowHead(m_head.Get());
        if (m_isReadOnly)
            m_form->SetReadOnly();
        // Set only after ShowHead, so that filling the boxes from the record isn't taken for a
        // click and doesn't run ChangeForm.
        m_form->OnBoxClick = [this](const QString &box) { Run("OnGQJLFSClick", [&] { ChangeForm(box); }); };
        m_formPlace->addWidget(m_form);
        ReachBehind(m_kinds, m_form);
        // Makes ShowRows build the columns anew even if the data type has the same name as before,
        // since another kind manager may now supply them.
        m_columns.clear();
        LoadRows();
    }

    QString DataType() const
    {
        if (!HasTabs())
            return QLatin1String(ThisTable().rows);
        const auto active = std::ranges::find_if(m_tabButtons, [](const TKRVTabControl *tab) { return tab->Active(); });
        // With the second tab active the index is 1, and the data type is the rows of the second
        // form of this table.
        return QLatin1String(DeferredForms(m_head->BALB())[static_cast<size_t>(active - m_tabButtons.begin())].rows);
    }

    void LoadRows()
    {
        const Ref<IKRV_YHBA_DYBAQueryCondition> condition = m_manager.NewQueryCondition();
        condition->SetUNIQUEDECLAREID(m_head->UNIQUEDECLAREID());
        // Sorting is tried only when loading succeeded, and one message covers both. The grid is
        // filled in either case.
        if (Kind().LoadDetailItems(m_items.Get(), condition.Get(), ProgressWindow()) != 0
            || m_items->SortBy(QStringLiteral("ZZLX"), QStringLiteral("ZZHM"), true, true) != 0)
            ShowInfo(m_manager.GetErrorInfo()->GetErrorText());
        ShowRows();
    }

    void ShowRows()
    {
        const QString dataType = DataType();
        // The header is built again only for another data type; a mere reload leaves the columns
        // alone.
        if (m_columns != dataType) {
            m_columns = dataType;
            m_grid->Columns.Clear();
            TVstUtils::InitVstHeader(m_grid, Kind().GetColumnInfos(dataType).Get());
        }
        std::vector<IBusinessObject *> rows;
        for (int index = 0; index < m_items->GetCount(); ++index) {
            if (auto *const row = m_items->At<IKRV_YHBA_DYBAItem>(index); row->SJLB() == dataType)
                rows.push_back(row);
        }
        m_grid->SetRows(rows);
        // Counts the rows of all tabs and not just the shown ones, as Export also takes m_items as
        // a whole.
        UpdateButtons(m_items->GetCount() > 0);
    }

    // After a change of its rows: how many persons there are, and whether it has to be complete.
    void Reload()
    {
        // Replaces m_head and what the form shows, so entries that weren't saved don't survive a
        // Reload. If the filing isn't found, the old head stays.
        if (const Ref<IKRV_YHBA_DYBADeclareItem> head = Find(m_head->UNIQUEDECLAREID())) {
            m_head = head;
            m_form->ShowHead(head.Get());
        }
        LoadRows();
    }

    // The form's values are in m_head afterwards even when the check fails. The tag tells Verify
    // which check is wanted: empty when saving, TAG_ADD before new rows. Verify names the property
    // at fault, and the focus goes there.
    bool CheckHead(const QString &tag)
    {
        m_form->Store(m_head.Get());
        QString message, property;
        if (m_head->Verify(message, property, tag))
            return true;
        ShowInfo(message);
        m_form->FocusOn(property);
        return false;
    }

    bool SaveHead()
    {
        const Ref<IItems> heads = m_manager.NewDeclareItems();
        heads->Add(m_head.Get());
        if (m_manager.SaveDeclareItems(heads.Get(), Update, ProgressWindow()) != 0) {
            ShowInfo(m_manager.GetErrorInfo()->GetErrorText());
            return false;
        }
        // Shown again, so that the form agrees with m_head as it is after the save.
        m_form->ShowHead(m_head.Get());
        return true;
    }

    void Save() override
    {
        // An unchanged form counts as saved without a call to the manager. When SaveHead fails,
        // its own message comes before 保存失败.
        if (CheckHead({}))
            ShowInfo(!m_form->IsModified(m_head.Get()) || SaveHead() ? QStringLiteral("保存成功。")
                                                                     : QStringLiteral("保存失败。"));
    }

    void ChangeKind() override
    {
        const QString table = m_kinds->currentData().toString();
        // Also ends the call when Rebuild or a refused change sets the list back to the head's own
        // table.
        if (table == m_head->BALB())
            return;
        m_form->Store(m_head.Get());
        if (m_form->IsModified(m_head.Get()) || m_items->GetCount() > 0) {
            const int answer = GlobalUIService()->ConfirmYesNoCancel(
                QStringLiteral("当前递延备案表已有数据，是否保存当前备案表，重新添加新的备案表？"));
            // Answer 1 saves the present filing and leaves it, 2 deletes it, and 3 changes
            // nothing. If the check, the save or the deletion fails, the list goes back to the old
            // table, so that it keeps agreeing with m_head.
            if (answer == 3 || (answer == 1 && !(CheckHead({}) && SaveHead())) || (answer == 2 && !DeleteFiling())) {
                m_kinds->setCurrentIndex(m_kinds->findData(m_head->BALB()));
                return;
            }
        }
        m_head = m_manager.GetKindManager(table)->NewDeclareItem();
        Rebuild();
    }

    bool DeleteFiling()
    {
        const Ref<IItems> heads = m_manager.NewDeclareItems();
        heads->Add(m_head.Get());
        if (m_manager.SaveDeclareItems(heads.Get(), Remove, ProgressWindow()) == 0)
            return true;
        ShowInfo(m_manager.GetErrorInfo()->GetErrorText());
        return false;
    }

    // Whoever takes a form of incentive away, takes its data away too.
    void ChangeForm(const QString &box)
    {
        const std::span<const DeferredForm> forms = DeferredForms(m_head->BALB());
        const auto form =
            std::ranges::find_if(forms, [&](const DeferredForm &each) { return box == QLatin1String(each.box); });
        // A box without an entry in DeferredForms has no rows to look after.
        if (form == forms.end())
            return;
        // A form with fields has its figures in columns of a row that stays: they are set to zero
        // and the row is updated. Without fields the rows belong to this form alone and are
        // deleted.
        const bool isReport = form->fields;
        const Ref<IItems> rows = m_manager.NewDetailItems();
        for (int index = 0; index < m_items->GetCount(); ++index) {
            if (m_items->At<IKRV_YHBA_DYBAItem>(index)->SJLB() == QLatin1String(form->rows))
                rows->Add(m_items->Get(index));
        }
        // Storing matters as much as the tick: CheckHead may already have put the cleared box into
        // m_head.
        const auto tickAgain = [&] {
            m_form->SetValue(box, QStringLiteral("1"));
            m_form->Store(m_head.Get());
        };
        // The box has changed before this runs, so a box that isn't set now was just unticked.
        // Only then, and only with rows, is there something to lose.
        const bool loses = !m_form->Has(box) && rows->GetCount() > 0;
        if (loses) {
            const QString caption = static_cast<QAbstractButton *>(m_form->Control(box))->text();
            const QString question = isReport
                ? QStringLiteral(
                    "[%1]递延纳税股票（权）形式已存在明细数据，取消勾选将会清除对应的明细数据，确定要清除吗？")
                : QStringLiteral("[%1]激励方式已存在明细数据，取消该激励方式将会删除明细数据，确定要删除吗？");
            if (!GlobalUIService()->Confirm(question.arg(caption)))
                return tickAgain();
        }
        // Moves the new state of the box into m_head, which the save below needs. If the check
        // fails, a newly ticked box stays ticked but isn't saved yet.
        if (!CheckHead({})) {
            if (loses) // its rows are still there
                tickAgain();
            return;
        }
        // After ticking, the rows found must be left as they are; with an empty list the call
        // below saves just the head.
        if (!loses)
            rows->Clear();
        for (int index = 0; isReport && index < rows->GetCount(); ++index) {
            auto &row = *rows->At<IKRV_YHBA_DYBAItem>(index);
            // form->fields is the beginning of the property names: with P it clears P_ZRGS,
            // P_ZRCGBL, P_SYGS and P_SYCGBL.
            for (const char *field : {"_ZRGS", "_ZRCGBL", "_SYGS", "_SYCGBL"})
                row.SetPropValueByName(QLatin1String(form->fields) + QLatin1String(field), QStringLiteral("0"));
            // Comes after all four are zero, so that what the row derives from them is worked out
            // once from the final values.
            row.Recompute();
        }
        if (Kind().SaveWithDetailItems(m_head.Get(), rows.Get(), isReport ? Update : Remove, ProgressWindow()) != 0) {
            ShowInfo(Kind().GetErrorInfo()->GetErrorText());
            tickAgain();
            // The rows in memory may already have been set to zero, so the stored ones are read
            // back.
            return LoadRows();
        }
        Reload();
    }

    void Edit(DeferralMode mode, IKRV_YHBA_DYBAItem *row)
    {
        // Nothing is read again when the dialog stored nothing.
        if (ShowDYBADetailEdit(mode, m_head.Get(), row))
            Reload();
    }

    void EditRow(IBusinessObject *row) override
    {
        Edit(m_isReadOnly ? DeferralMode::View : DeferralMode::Change, As<IKRV_YHBA_DYBAItem>(row));
    }

    bool StoreHead(bool isForNewRows) override
    {
        return CheckHead(isForNewRows ? QStringLiteral("TAG_ADD") : QString()) && SaveHead();
    }

    // The new row gets the data type of the active tab. The temporary Ref lives until the end of
    // the statement, which keeps the row alive while the dialog is open.
    void AddRow() override { Edit(DeferralMode::Add, Kind().NewDetailItem(m_head.Get(), DataType()).Get()); }

    void RemoveRows(const Ref<IItems> &rows) override
    {
        if (Kind().SaveDetailItems(rows.Get(), Remove, ProgressWindow()) != 0)
            return ShowInfo(m_manager.GetErrorInfo()->GetErrorText());
        Reload();
    }

    void CheckPersons() override
    {
        const Ref<IItems> left = m_manager.NewDetailItems();
        for (int index = 0; index < m_items->GetCount(); ++index) {
            const INsrItem *const person = m_items->At<IFilingRow>(index)->Person();
            // Rows that have no person yet are passed over; a state other than 0 counts as not
            // normal.
            if (person && person->NSRZT() != 0)
                left->Add(m_items->Get(index));
        }
        // Whoever has left still stands in a yearly report.
        if (left->GetCount() == 0 || m_isReadOnly || m_head->BALB() == u"DYBA04")
            return;
        const QString question =
            QStringLiteral(
                "[递延备案附表详细信息]中存在[%1]个[非正常]人员数据，是否清除该数据？\r\n选【是】清除，选【否】不清除")
                .arg(left->GetCount());
        // 1 stands for the first button, 是; any other result leaves the rows in place.
        if (GlobalUIService()->GetResultListView()->ShowText(question, QStringLiteral("是;否"), QStringLiteral("结果"))
            == 1)
            RemoveRows(left);
    }

    void Import() override
    {
        QString fileName;
        if (!GlobalUIService()->OpenFileDialog(fileName, QStringLiteral("打开"),
                                               QStringLiteral("导入文件（*.xls;*.xlsx）|*.xls;*.xlsx")))
            return;
        const Ref<IItems> rows = m_manager.NewDetailItems();
        // Only reads the file into rows. Nothing is stored until the user has agreed in
        // ConfirmImport and SaveImportItems has run.
        if (Kind().ImportFile(fileName, m_head.Get(), rows.Get(), ProgressWindow()) != 0)
            return ShowInfo(Kind().GetErrorInfo()->GetErrorText());
        if (!ConfirmImport(*rows, Kind().GetErrorInfo()))
            return;
        const bool isSaved =
            Kind().SaveImportItems(rows.Get(), QStringLiteral("SAVETYPE=INSERT;"), ProgressWindow()) == 0;
        ShowOutcome(isSaved ? "导入结果" : "保存结果", Kind().GetErrorInfo());
        // After a failed save the page keeps the rows it had.
        if (isSaved)
            Reload();
    }

    void DownloadTemplate() override
    {
        const QString path = Kind().GetTemplateFile();
        SaveTemplate(path, QFileInfo(path).fileName(), QStringLiteral("表模板文件不存在！"), "导出");
    }

    void Export() override
    {
        if (m_items->GetCount() == 0)
            return ShowInfo(QStringLiteral("没有可导出的备案明细。"));
        QString fileName = QStringLiteral("%1_%2.xls")
                               .arg(GlobalSystemBusinessInfo()->SDYF(), QString::fromUtf8(ThisTable().exported));
        if (!AskExportFile(fileName, QStringLiteral("递延备案附表"), QStringLiteral("导出Excel文件（*.xls）|*.xls"),
                           QStringLiteral(".xls")))
            return;
        const Ref<IExportInfo> info = m_manager.NewExportInfo();
        info->SetExportOption(1);
        // All rows of the filing are exported, whichever tab is active.
        info->SetData(m_items.Get());
        info->SetFileName(fileName);
        if (Kind().ExportDetails(m_head.Get(), info.Get(), nullptr) != 0)
            return ShowInfo(Kind().GetErrorInfo()->GetErrorText());
        ShowExported(fileName);
    }

    IKRV_YHBA_DYBAManager &m_manager;
    // Null until Open has found or made a filing; CanClose lets such a page go without a question.
    Ref<IKRV_YHBA_DYBADeclareItem> m_head;
    // Made with m_manager, so it has to be declared after it: members are initialised in the order
    // of their declaration.
    const Ref<IKRV_YHBA_DYBAItems> m_items = m_manager.NewDetailItems();
    QString m_columns; // the data type that the grid has the columns of

    QLabel *const m_year = new QLabel;
    // Replaced by each Rebuild, so no other code should keep this pointer.
    DeferralHeadForm *m_form = nullptr;
    QWidget *const m_tabs = new QWidget;
    std::vector<TKRVTabControl *> m_tabButtons;
};

} // namespace

// A null filing starts a new one; otherwise only its key is used, to read the filing again. The
// caller takes over the page.
TFilingDetail *NewDeferralPage(const IFiling *filing, bool isReadOnly)
{
    return new Tfrm_DYBADetailViewMgr(filing, isReadOnly);
}
