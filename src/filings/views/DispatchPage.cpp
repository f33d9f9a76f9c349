/*
 * Shows and edits the dispatch report of one year, with the company on top and the persons in a
 * grid. Load reads or creates m_stored and copies it to m_edited; adding, editing and deleting
 * work on the copy, and comparing the two tells whether something is unsaved. Commands that need a
 * report first call HasReport, which takes over a year typed in the field and repeats a failed
 * load. Changing the year or leaving goes through CanLeave, which asks about unsaved changes. The
 * report's state decides in ShowPersons which buttons work.
 */
#include "DispatchForms.h"
#include "FieldForm.h"
#include "FilingPage.h"
#include "Views.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/PopMenuControl.h"
#include "controls/forms/Exported.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/Items.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QLabel>
#include <QTimer>
#include <QTreeView>

namespace {

// Whom a company had abroad in a year. What is typed changes a copy of the stored report.
class Tfrm_PYCJDetailListView final : public TFilingPage {
public:
    // A month fixes the year: 202305 gives 2023 and locks the year field. Without one the user
    // chooses the year, and the report is found or made after that.
    Tfrm_PYCJDetailListView(const QString &key, const QString &month)
        : TFilingPage("Tfrm_PYCJDetailListView", QStringLiteral("frmPYCJDetailListView"),
                      QStringLiteral("派员出境个人所得税事项报告表")),
          m_manager(*GetYHBAPYCJBGBManager()), m_key(key), m_yearText(month.left(4)), m_canChooseYear(month.isEmpty())
    {
        setWindowTitle(QStringLiteral("派员出境个人所得税事项报告表"));
        m_month->hide();
        m_add = AddTool(m_tools, "btnAdd", "添加", [this] { Add(); });
        m_delete = AddTool(m_tools, "btnDel", "删除", [this] { DeleteChosen(); });
        m_import->setObjectName(QStringLiteral("btnImport"));
        m_import->SetButtonKind(TKRVSpeedButton::mbkClose);
        m_import->AddItem({QStringLiteral("导入文件"), QStringLiteral("N_ImportFile")});
        m_import->AddItem({QStringLiteral("模板下载"), QStringLiteral("N_ModuleDownload")});
        connect(m_import, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
            entry.Code == u"N_ImportFile" ? Run("DoImport", [this] { Import(); })
                                          : Run("ModuleDownload", [] { DownloadTemplate(); });
        });
        m_tools->addWidget(m_import);
        m_save = AddTool(m_tools, "btnSave", "保存", [this] { SaveAsked(); });
        m_export = AddTool(m_tools, "btnExport", "导出", [this] { Export(); });
        AddTool(m_tools, "btnExit", "退出", [this] { Leave(); });
        m_tools->addStretch();
        AddHeader();
        AddPersons();
        // The zero timer runs from the event loop, after the constructor is done. Load may show
        // messages and a progress window, which shouldn't happen while the page is still being
        // built.
        QTimer::singleShot(0, this, [this] {
            Run("FormShow", [this] {
                Load();
                m_canChooseYear ? m_year->setFocus() : m_grid->Main()->setFocus();
            });
        });
    }

    // The answer starts as false, so the page stays open if the check doesn't get as far as giving
    // one. Once Leave has settled the question, m_isLeft keeps it from being asked twice.
    bool CanClose() override
    {
        bool mayClose = false;
        Run("CanLeave", [&] { mayClose = m_isLeft || CanLeave(); });
        return mayClose;
    }

private:
    void AddHeader()
    {
        m_layout->addWidget(NewHeading(QStringLiteral("扣缴单位基本情况")));
        auto *const line = new QHBoxLayout;
        line->setSpacing(Look::Gap);
        const auto add = [&](const char *caption, QWidget *field, const char *name, int stretch) {
            field->setObjectName(QLatin1String(name));
            line->addWidget(new QLabel(QString::fromUtf8(caption)));
            line->addWidget(field, stretch);
        };
        auto *const company = new TKRVEdit, *const number = new TKRVEdit;
        company->setText(GlobalKjywrInfo()->KJYWRMC());
        number->setText(GlobalKjywrInfo()->KJYWRBM());
        for (TKRVEdit *edit : {company, number}) {
            edit->setReadOnly(true);
            // A name too long for the field shows its beginning, not its end.
            edit->setCursorPosition(0);
            edit->setFocusPolicy(Qt::NoFocus);
        }
        add("派出单位名称：", company, "edtCompanyName", 3);
        add("派出单位纳税人识别号：", number, "edtCompanyNsrsbh", 2);
        add("派出年度：", m_year, "gdPYND", 0);
        m_year->SetCalendarMode(cmYears);
        m_year->SetDateFmt(QStringLiteral("yyyy"));
        m_year->setPlaceholderText(QStringLiteral("请选择年度"));
        // The field has to start empty, since HasReport takes an empty text to mean that no year
        // has been chosen. Load puts the year in once it is known.
        m_year->clear();
        m_year->setEnabled(m_canChooseYear);
        // ChooseYear's false reports that the year was refused or that the user chose to stay with
        // the present report.
        m_year->OnSelectDate = [this](const QDate &date) { return ChooseYear(date.year()); };
        m_layout->addLayout(line);
    }

    void AddPersons()
    {
        m_grid = AddGrid(m_layout, "pnlClientPanel");
        // The two columns added first have no property. They shift the others, so the running
        // number is column 1 and GH is column 2; CellText relies on this.
        m_grid->Columns.Add({.Width = 30, .Fixed = true});
        m_grid->Columns.Add(PlainColumn("序号", 50, Qt::AlignCenter));
        constexpr std::tuple<const char *, const char *, int> columns[] = {{"工号", "GH", 90},
                                                                           {"姓名", "XM", 100},
                                                                           {"证件类型", "ZZLX", 130},
                                                                           {"证件号码", "ZZHM", 180},
                                                                           {"职务", "ZW", 70},
                                                                           {"派往国家(地区)", "PWJGHDQ", 130},
                                                                           {"境外工作单位名称", "JWGZDWMC", 200},
                                                                           {"境外工作单位地址", "JWGZDWDZ", 200},
                                                                           {"派遣期限起", "PQQXQ", 100},
                                                                           {"派遣期限止", "PQQXZ", 100},
                                                                           {"境内外收入", "JNWSR", 120},
                                                                           {"境外缴税情况", "JSQK", 200},
                                                                           {"备注", "BZ", 200}};
        for (const auto &[caption, property, width] : columns) {
            // Amounts sort as numbers. As text, 1000 would come before 900.
            const bool isAmount = QLatin1String(property) == u"JNWSR";
            m_grid->Columns.Add({.Caption = QString::fromUtf8(caption),
                                 .PropName = QLatin1String(property),
                                 .Width = width,
                                 .Alignment = isAmount ? Qt::AlignRight : Qt::AlignLeft,
                                 .Links = QLatin1String(property) == u"XM",
                                 .SortType = isAmount ? stNumber : stText});
        }
        m_grid->BuildColumns();
        m_grid->SetAllowSort(true);
        m_grid->SetEmptyText(QStringLiteral("选择派出年度后，点击【添加】录入人员。"));
        m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
        m_grid->OnDblClick = [this](const TVSTCell &cell) { Run("vstDblClick", [&] { Edit(cell.Row); }); };
        m_grid->OnLinkClick = [this](const TVSTCell &cell, const QString &) {
            Run("vstClick", [&] { Edit(cell.Row); });
        };
    }

    QString CellText(const TVSTCell &cell) const
    {
        // The number comes from the position in the grid, not from the person: row 0 shows 1.
        if (cell.Column == 1)
            return QString::number(cell.Index.row() + 1);
        // Certificate type, position and country are stored as codes and shown by their names from
        // the dictionaries. A column without a property stays blank.
        const QString property = m_grid->Columns.GetItem(cell.Column)->PropName;
        const QString text = property.isEmpty() ? QString() : cell.Row->GetPropValueByName(property);
        if (property == u"ZZLX")
            return GetZZLXCodeDict()->GetNameByCode(text);
        if (property == u"ZW")
            return GetZIWUCodeDict()->GetNameByCode(text);
        if (property == u"PWJGHDQ")
            return GetGJDQCodeDict()->GetNameByCode(text);
        // The shortest form drops needless zeros without an exponent: 1200.50 shows as 1200.5 and
        // 1200.00 as 1200. An empty amount reads as 0 and shows as 0.
        return property == u"JNWSR" ? QString::number(text.toDouble(), 'f', QLocale::FloatingPointShortest) : text;
    }

    // What is stored, if anything; null after a failure, which the user has been told.
    bool ReadStored(Ref<IKRV_YHBA_PYCJBGBSBInfo> &stored)
    {
        // The return value tells whether reading worked, not whether there was a report. Without a
        // key it is true with a null report, so callers check both.
        stored = nullptr;
        if (m_key.isEmpty())
            return true;
        const Ref<IKRV_YHBA_PYCJQueryCondition> condition = m_manager.NewQueryCondition();
        condition->SetWYSBH(m_key);
        condition->SetFlag(1);
        const Ref<IItems> found = m_manager.NewSBInfos();
        if (m_manager.QueryReports(found.Get(), condition.Get(), ProgressWindow()) != 0) {
            ShowInfo(m_manager.GetErrorInfo()->GetMessage());
            return false;
        }
        stored = found->At<IKRV_YHBA_PYCJBGBSBInfo>(0);
        return true;
    }

    // Replaces both reports, so unsaved typing is gone afterwards; callers ask or save beforehand
    // where that matters. After a failed query both stay null, the grid is empty and HasReport can
    // try again.
    void Load()
    {
        m_stored = m_edited = nullptr;
        if (ReadStored(m_stored)) {
            // A page opened for a fixed year expects its report to exist, so finding none means it
            // is gone, and no new one is made in its place.
            const bool isGone = !m_stored && !m_canChooseYear;
            if (isGone)
                ShowInfo(QStringLiteral("该报告已被删除。"));
            // With a free choice and a known year, a new report is made. Its key is kept, so the
            // Load after saving finds it in storage.
            if (!m_stored && !isGone && !m_yearText.isEmpty()) {
                m_stored = m_manager.NewSBInfo(m_yearText);
                m_key = m_stored->WYSBH();
            }
        }
        if (m_stored) {
            m_yearText = m_stored->PCSSND();
            // The copy is a separate object filled from the stored report. Sharing one object
            // would make IsUnchanged compare it with itself and miss every change.
            m_edited = m_manager.NewSBInfo(m_yearText);
            m_edited->AssignFrom(m_stored.Get());
        }
        if (!m_yearText.isEmpty())
            m_year->SetDate(QDate(m_yearText.toInt(), 1, 1));
        ShowPersons();
    }

    // Called whenever the number of persons or the report changes, because the buttons depend on
    // both. A sent report can still be exported, while adding, deleting, saving and importing are
    // off.
    void ShowPersons()
    {
        m_edited ? m_grid->SetRows(m_edited->List()) : m_grid->SetRows(std::vector<IBusinessObject *>());
        const bool hasPersons = m_edited && m_edited->List()->GetCount() > 0;
        const bool isOpen = !m_edited || m_edited->ZT() != fisSent; // without a report they try to read it again
        m_save->setEnabled(hasPersons && isOpen);
        m_delete->setEnabled(hasPersons && isOpen);
        m_export->setEnabled(hasPersons);
        m_add->setEnabled(isOpen);
        // A report with GZBZ set can still be changed by hand, but not by an import.
        m_import->setEnabled(isOpen && !(m_edited && m_edited->GZBZ()));
    }

    static QString TooEarly() { return QStringLiteral("系统不支持%1年及之前年度的操作。").arg(FirstDispatchYear - 1); }

    bool ChooseYear(int year)
    {
        // The year already loaded is accepted without a question or a reload. HasReport counts on
        // this, as it passes the field's year before each command and would otherwise lose what
        // was typed.
        if (m_stored && m_stored->PCSSND().toInt() == year)
            return true;
        if (year < FirstDispatchYear) {
            ShowInfo(TooEarly());
            return false;
        }
        // The question comes before anything changes, so a user who stays keeps the report, its
        // key and its year.
        if (!CanLeave())
            return false;
        m_yearText = QString::number(year);
        // The old key would make ReadStored bring back the report of the previous year.
        m_key.clear();
        Load();
        return true;
    }

    // Whether there is a report to work on; the reason says what a missing year keeps from.
    bool HasReport(const char *reason)
    {
        // The year is taken from the text, so one that was typed without being confirmed counts
        // too. Text that isn't a number gives 0 and is refused. With a fixed year there is nothing
        // to check here.
        if (m_canChooseYear) {
            const QString text = m_year->text().trimmed(); // the field may still be in use
            if (text.isEmpty())
                return ShowInfo(QString::fromUtf8(reason)), false;
            if (text.toInt() == 0)
                return ShowInfo(QStringLiteral("派出年度格式异常。")), false;
            if (!ChooseYear(text.toInt()))
                return false;
        }
        // A null report here means that reading failed earlier, so the command itself serves as
        // the retry.
        if (!m_edited)
            Load(); // it failed before
        return m_edited != nullptr;
    }

    // True if nothing would be lost: there is no report, no change, the user discards, or saving
    // succeeds. A failed save or a cancelled question keeps the user on the page.
    bool CanLeave()
    {
        if (!m_stored || !m_edited || m_stored->IsUnchanged(m_edited.Get()))
            return true;
        const TLeaving leaving = AskBeforeLeaving(SaveQuestion);
        return leaving == lvDiscard || (leaving == lvSave && Save());
    }

    // Doesn't renew m_stored. CanLeave needs no renewal, as the report is being left, but
    // SaveAsked has to call Load; otherwise the saved changes would still count as unsaved.
    bool Save()
    {
        if (m_manager.SaveReport(m_edited.Get(), ProgressWindow()) != 0) {
            ShowInfo(m_manager.GetErrorInfo()->GetMessage());
            return false;
        }
        // m_stored still has the state from before saving, so a report that was accepted until now
        // brings the advice to declare it again.
        ShowInfo(m_stored->ZT() == fisAccepted ? QStringLiteral("保存成功，需及时重新申报。")
                                               : QStringLiteral("保存成功，请及时进行申报。"));
        return true;
    }

    void SaveAsked()
    {
        if (!HasReport("派出年度不能为空。"))
            return;
        if (m_stored->IsUnchanged(m_edited.Get()))
            return ShowInfo(QStringLiteral("未修改，无需保存。"));
        if (Save())
            Load();
    }

    // The new person is joined to m_edited only after the editor returns with somebody in it, and
    // is stored with the next save. ShowPersons has to run before the selection, because it gives
    // the grid its rows and enables the buttons that a first person makes usable.
    void Add()
    {
        if (!HasReport("添加前，请先选择【派出年度】。"))
            return;
        const Ref<IKRV_YHBA_PYCJDetailItem> person = m_manager.NewDetailItem(m_stored.Get());
        ShowPYCJDetailEditor(m_stored.Get(), person.Get());
        if (!person->Person())
            return;
        m_edited->List()->Add(person.Get());
        ShowPersons();
        m_grid->Select(person.Get());
    }

    // The editor writes into the row, which belongs to m_edited, so a repaint is enough. It takes
    // the state from m_stored and opens read-only for a sent report.
    void Edit(IBusinessObject *row)
    {
        ShowPYCJDetailEditor(m_stored.Get(), As<IKRV_YHBA_PYCJDetailItem>(row));
        m_grid->Refresh();
    }

    void DeleteChosen()
    {
        const Ref<IItems> chosen = MakeRef<TItems>();
        for (IBusinessObject *person : m_grid->GetSelectedList())
            chosen->Add(person);
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择需要删除的数据。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("确认要删除这%1条信息？").arg(chosen->GetCount())
                                        + NamesIn(*chosen)))
            return;
        // Unlike adding and editing, deleting goes through the manager at once and doesn't wait
        // for a save.
        if (m_manager.DeleteDetails(m_edited.Get(), chosen.Get(), ProgressWindow()) != 0)
            return ShowInfo(m_manager.GetErrorInfo()->GetMessage());
        ShowOutcome("提示", m_manager.GetErrorInfo());
        // The stored report is read again so that later comparisons see it without the deleted
        // persons. Calling Load here would also replace m_edited. If reading fails or finds
        // nothing, the earlier m_stored is kept.
        if (Ref<IKRV_YHBA_PYCJBGBSBInfo> stored; ReadStored(stored) && stored)
            m_stored = stored; // what was typed stays
        ShowPersons();
    }

    void Import()
    {
        // The year is settled first, then the user agrees to lose what is in the form, and only
        // then is a file asked for. Each refusal ends the import with the report unchanged.
        if (!HasReport("导入前，请先选择【派出年度】。")
            || !GlobalUIService()->Confirm(QStringLiteral("导入前会清空表单中已填写的数据，是否继续？")))
            return;
        QString fileName;
        if (!GlobalUIService()->OpenFileDialog(fileName, QStringLiteral("派员出境备案"),
                                               QStringLiteral("Excel文件（*.xls;*.xlsx）|*.xls;*.xlsx")))
            return;
        const bool isImported = m_manager.ImportExcel(fileName, m_edited.Get(), ProgressWindow()) == 0;
        ShowOutcome("导入结果", m_manager.GetErrorInfo());
        // Load reads the report again by its key, so the page shows what the manager has stored
        // and no longer the copy passed to the import. After a failure the page isn't reloaded.
        if (isImported)
            Load();
    }

    static void DownloadTemplate()
    {
        // One name serves both to find the workbook and to suggest the file name, with .xls added.
        const char *const name = "派员出境个人所得税事项报告表导入模板";
        SaveTemplate(HelpWorkbook(name), QString::fromUtf8(name) + QStringLiteral(".xls"),
                     QStringLiteral("模板文件不存在！"), "保存");
    }

    void Export()
    {
        if (!HasReport("派出年度不能为空。"))
            return;
        QString fileName = QStringLiteral("派员出境个人所得税报告表.xls");
        if (!AskExportFile(fileName, QStringLiteral("派员出境备案"), QStringLiteral("导出Excel文件（*.xls）|*.xls"),
                           QStringLiteral(".xls")))
            return;
        // The copy is exported, so changes that haven't been saved are in the workbook too.
        if (m_manager.ExportExcel(m_edited.Get(), fileName, ProgressWindow()) != 0)
            return ShowInfo(m_manager.GetErrorInfo()->GetMessage());
        ShowExported(fileName, QStringLiteral("导出成功。如需前往办税服务厅申报，请在导出文件中补充经办人信息。"));
    }

    void Leave()
    {
        if (!CanLeave())
            return;
        // Set before CallFunc, since opening the list may close this page and so ask CanClose.
        m_isLeft = true;
        QString parameters = QStringLiteral("CloseOldForm=1;");
        // The list opens on this year. If none was chosen the text is empty, and the list falls
        // back to its own default.
        GetBaseFuncs()->SetValue(parameters, QStringLiteral("SDYF"), m_yearText);
        CallFunc(QStringLiteral("M9300-10-06-00-00"), parameters, Id());
    }

    IKRV_YHBA_PYCJBGBManager &m_manager;
    QString m_key, m_yearText; // of the report; a new one gets a key when it has a year
    const bool m_canChooseYear;
    // Either both are null or both are set. HasReport checks just m_edited, and the commands then
    // use m_stored as well.
    Ref<IKRV_YHBA_PYCJBGBSBInfo> m_stored, m_edited;
    bool m_isLeft = false; // the user has been asked
    TVSTGridViewer *m_grid = nullptr;
    TKRVDateEdit *const m_year = new TKRVDateEdit;
    TPopControl *const m_import = new TPopControl(QStringLiteral("导入"));
    TKRVSpeedButton *m_add, *m_delete, *m_save, *m_export;
};

// A report opened from the list brings its key and year. The list's add button passes neither,
// which leaves the year free to choose.
const FilingView view("10-06-01-00", [](const QString &parameters) {
    return OpenView<Tfrm_PYCJDetailListView>("ShowPYCJDetails",
                                             GetBaseFuncs()->GetValue(parameters, QStringLiteral("WYSBH")),
                                             GetBaseFuncs()->GetValue(parameters, QStringLiteral("SDYF")));
});

} // namespace
