/*
 * Lets the user fill, import, export and send one report on share incentives in a modal dialog.
 * The constructor copies the caller's report into m_report; the form's fields reach that copy
 * through Collect(), while the list of persons works on the copy's own rows. Check() collects and
 * verifies before sending or exporting. Once the report is sent, or its accepted version taken
 * over, Leave() writes the copy back to the caller's object, and ShowGQJLQKBGBEditor() tells
 * whether that happened. Changes of a country or of the two choices run through Changed(), which
 * keeps the dependent fields in step.
 */
#include "FieldForm.h"
#include "FilingPage.h"
#include "FilledRows.h"
#include "IncentiveForms.h"
#include "controls/fields/KRVLabel.h"
#include "controls/fields/PopMenuControl.h"
#include "controls/forms/Exported.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"

namespace {

// The .def serves both macros, so the one not wanted here is defined empty and its lines vanish.
// The values change places on the way: the .def gives code, button, caption, while a FieldOption
// takes button, caption, code.
constexpr FieldOption Relations[] = {
#define INCENTIVE_RELATION(Code, Button, Caption) {Button, Caption, Code},
#define INCENTIVE_FORM(Code, Button, Caption)
#include "interfaces/filings/IncentiveChoices.def"
};
// The .def is read a second time with the macros' roles swapped. They get new bodies here without
// an #undef in between, so the .def itself has to undefine both.
constexpr FieldOption Forms[] = {
#define INCENTIVE_RELATION(Code, Button, Caption)
#define INCENTIVE_FORM(Code, Button, Caption) {Button, Caption, Code},
#include "interfaces/filings/IncentiveChoices.def"
};

// The code below looks fields up by these property names, so a renamed one has to change there
// too. ShowNotes() also relies on a note being named as its choice with BZ added: GQJLXS has
// GQJLXSBZ. Headings hold no value and so have an empty property.
constexpr FormField Fields[] = {
    {.property = "", .caption = "股权激励计划实施企业基本情况", .type = FormField::Heading},
    {.property = "SSQYMC", .caption = "实施企业名称", .length = 150, .isMust = true, .name = "edtEdtSSQYMC"},
    {.property = "SSQYNSRSBH", .caption = "纳税人识别号", .length = 32, .name = "edtEdtSSQYNSRSBH"},
    {.property = "SSQYGJ",
     .caption = "所在国家/地区",
     .type = FormField::Search,
     .isMust = true,
     .name = "cbbEdtSSQYGJ"},
    {.property = "SSQYDZ", .caption = "地址", .length = 128, .name = "edtEdtSSQYDZ"},
    {.property = "SSQYLXR", .caption = "联系人", .length = 150, .name = "edtEdtSSQYLXR"},
    {.property = "SSQYDH", .caption = "电话", .length = 32, .name = "edtEdtSSQYDH"},
    {.property = "", .caption = "股权激励计划标的企业基本情况", .type = FormField::Heading},
    {.property = "BDQYMC", .caption = "企业名称", .length = 150, .isMust = true, .name = "edtEdtBDQYMC"},
    {.property = "BDQYNSRSBH", .caption = "纳税人识别号", .length = 32, .name = "edtEdtBDQYNSRSBH"},
    {.property = "BDQYGJ",
     .caption = "所在国家/地区",
     .type = FormField::Search,
     .isMust = true,
     .name = "cbbEdtBDQYGJ"},
    {.property = "BDQYSHENG", .caption = "单位所在省（市）", .type = FormField::List, .name = "vlcEdtBDQYSHENG"},
    {.property = "BDQYDZ", .caption = "地址", .length = 128, .name = "edtEdtBDQYDZ"},
    {.property = "BDQYLXR", .caption = "联系人", .length = 150, .name = "edtEdtBDQYLXR"},
    {.property = "BDQYDH", .caption = "电话", .length = 32, .name = "edtEdtBDQYDH"},
    {.property = "", .caption = "股权激励形式", .type = FormField::Heading},
    {.property = "SSQYBDQYGX",
     .caption = "股权激励计划实施企业是标的企业的",
     .type = FormField::Options,
     .isMust = true,
     .options = Relations},
    {.property = "GQJLXS", .caption = "股权激励形式", .type = FormField::Options, .isMust = true, .options = Forms},
    {.property = "JDSSGQJLJHRQ",
     .caption = "决定实施股权激励计划日期",
     .type = FormField::Date,
     .isMust = true,
     .name = "dtpEdtJDSSGQJLJHRQ"},
    {.property = "SSQYBDQYGXBZ", .caption = "其他关系说明", .length = 1024, .name = "edtEdtSSQYBDQYGXBZ"},
    {.property = "GQJLXSBZ", .caption = "其他形式说明", .length = 1024, .name = "edtEdtGQJLXSBZ"},
};

using Column = FilledColumn;
// Line and Links have no property, as neither shows a value of the person. The widths add up to
// 1130, against a body 1200 wide.
constexpr Column Persons[] = {
    {Column::Line, "序号", 50},
    {Column::Name, "姓名", 120, "XM"},
    {Column::Document, "身份证件类型", 120, "ZZLX"},
    {Column::Number, "身份证件号码", 180, "ZZHM"},
    {Column::Position, "职务", 80, "ZW"},
    {Column::Amount, "授予股数", 100, "SYGS"},
    {Column::Price, "授予（行权）价格（元）", 180, "SYJG"},
    {Column::Day, "授予日", 100, "SYRQ"},
    {Column::Day, "可行权日", 100, "KXQRQ"},
    {Column::Links, "操作", 100},
};

// Fills and sends a report. It works on a copy: the given report changes only by being sent.
class Tfrm_GQJLQKBGBEditor final : public TFilingEdit {
public:
    // Members are made in the order of their declaration, whatever the order here: m_manager has
    // to be there for NewSBInfo(), and m_persons for m_rows. The source must not be null, as its
    // state is read at once.
    explicit Tfrm_GQJLQKBGBEditor(IKRV_YHBA_GQJLQKBGBSBInfo *source)
        : TFilingEdit("Tfrm_GQJLQKBGBEditor", QStringLiteral("frmGQJLQKBGBEditor"), QStringLiteral("报告信息填写")),
          m_manager(*GetYHBAGQJLQKBGBManager()), m_source(source), m_report(m_manager.NewSBInfo()),
          m_form(new FieldForm(Fields, 3)), m_rows(new FilledRows("VSTEdit", Persons, m_persons, false)),
          m_import(new TPopControl(QStringLiteral("导入"))),
          m_isOpen(source->ZT() != fisSent && source->ZT() != fisVoid)
    {
        SetBodySize({1200, 650});
        // The copy has to be filled before ShowReport() shows it; reject() later compares the two
        // to learn whether anything was changed.
        m_report->AssignFrom(source);
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
        layout->setSpacing(Look::Gap);
        layout->addWidget(m_form);
        auto *const line = new QHBoxLayout;
        line->addWidget(NewHeading(QStringLiteral("被激励对象基本情况")));
        line->addStretch();
        m_import->setObjectName(QStringLiteral("pc_Import"));
        m_import->SetButtonKind(TKRVSpeedButton::mbkClose);
        m_import->AddItem({QStringLiteral("导入数据"), QStringLiteral("M_ImportFile")});
        m_import->AddItem({QStringLiteral("模板下载"), QStringLiteral("M_ModuleDownload")});
        // Whatever is not M_ImportFile counts as the download, so a third entry in the menu would
        // need a case of its own here.
        connect(m_import, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
            entry.Code == u"M_ImportFile" ? Run("DoImport", [this] { Import(); })
                                          : Run("DoModuleDownload", [] { DownloadTemplate(); });
        });
        line->addWidget(m_import);
        layout->addLayout(line);
        m_rows->setMinimumHeight(150);
        // A new row is tied to the copy, not to the source. NewRow has to be set before
        // ShowReport(), because showing the list already adds a row to be filled.
        m_rows->NewRow = [this] {
            const Ref<IKRV_YHBA_BJLDXJBQKItem> row = m_manager.NewBJLDXJBQKItem();
            row->SetFiling(m_report.Get());
            return Ref<IFilingRow>(row);
        };
        // Verify() gives 0 when nothing is wrong, so a further row waits until the last one is
        // complete. The cast throws for a row of another type.
        m_rows->MayAdd = [](const IFilingRow &last) {
            QString message;
            const bool isGood = dynamic_cast<const IKRV_YHBA_BJLDXJBQKItem &>(last).Verify(message) == 0;
            if (!isGood)
                ShowInfo(message);
            return isGood;
        };
        layout->addWidget(m_rows, 1);
        ShowReport();
        // A report that is not open can still be exported, but not sent.
        AddTool("btnSave", "报送", [this] { Send(); })->setEnabled(m_isOpen);
        AddTool("btnExport", "导出", [this] { Export(); });
    }

    bool IsStored() const { return m_isStored; }

    void reject() override
    {
        Run("btn_CloseClick", [this] {
            // Collect() goes first, since the comparison needs the form's values in the copy. When
            // it fails, say over a wrong date, that counts as a change, so half-typed input is not
            // dropped without a question. A report that is not open skips both and closes at once.
            const bool isChanged = m_isOpen && (!Collect() || !m_report->IsUnchanged(m_source.Get()));
            constexpr int close = 2;
            if (!isChanged
                || GlobalUIService()->ShowButtons(QStringLiteral("提示消息"),
                                                  QStringLiteral("尚未报送，关闭后已填写的内容将丢失，是否关闭？"),
                                                  QStringLiteral("取消;;关闭"))
                    == close)
                done(mrCancel);
        });
    }

private:
    // The entries go in before the report is shown, so that its codes find their names. OnChange
    // is set only afterwards: otherwise filling in the country could run Changed() and overwrite
    // the company's stored name and number.
    void ShowReport()
    {
        const QString end = QStringLiteral("\r\n");
        const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
        QList<std::pair<QString, QString>> names;
        for (const QString &code : countries->GetCodeList().split(end, Qt::SkipEmptyParts))
            names.emplace_back(countries->GetShortNameByCode(code), code);
        const Ref<IJZDZCodeDict> places = GetJZDZCodeDict();
        // The first entry has an empty code, the same value that Changed() sets when there is to
        // be no province.
        QList<std::pair<QString, QString>> provinces = {{QStringLiteral("－请选择－"), QString()}};
        for (const QString &name : places->GetProvincesNameListWithoutGAT().split(end, Qt::SkipEmptyParts))
            provinces.emplace_back(name, places->GetProvinceCodeByName(name));
        m_form->SetEntries(QStringLiteral("SSQYGJ"), names);
        m_form->SetEntries(QStringLiteral("BDQYGJ"), names);
        m_form->SetEntries(QStringLiteral("BDQYSHENG"), provinces);
        m_form->Show(m_report.Get());
        m_form->OnChange = [this](const QString &property) { Changed(property); };
        m_rows->Show(m_report->List(), m_isOpen);
        ShowNotes();
        // An open report gets its fields opened and closed by country. For the others
        // UpdateFields() is left out, as it would open single fields again.
        if (m_isOpen)
            return UpdateFields();
        m_form->SetReadOnly();
        m_import->setEnabled(false);
    }

    // Asks the form and not the report, which gets a newly chosen country only with the next
    // Collect().
    bool IsInChina(const char *country) const
    {
        return m_form->Value(QLatin1String(country)) == GetGJDQCodeDict()->GetCode156();
    }

    // Here the withholding agent itself grants them, and only companies in China have numbers and provinces.
    void UpdateFields()
    {
        // With SSQYGJ in China and BDQYGJ elsewhere, the implementing company's name and number
        // are closed, the province is closed too, and of the three marks only that of SSQYNSRSBH
        // is set.
        const bool isOurs = IsInChina("SSQYGJ"), isHere = IsInChina("BDQYGJ");
        m_form->SetOpen(QStringLiteral("SSQYMC"), !isOurs);
        m_form->SetOpen(QStringLiteral("SSQYNSRSBH"), !isOurs);
        m_form->SetOpen(QStringLiteral("BDQYSHENG"), isHere);
        const std::pair<const char *, bool> marks[] = {
            {"SSQYNSRSBH", isOurs}, {"BDQYNSRSBH", isHere}, {"BDQYSHENG", isHere}};
        // The cast is unchecked: the labels of these three fields have to be TKRVLabel.
        for (const auto &[property, isMust] : marks)
            static_cast<TKRVLabel *>(m_form->Label(QLatin1String(property)))->SetMarked(isMust);
    }

    void ShowNotes()
    {
        // Code 9 is the choice that needs a note. With any other the note is emptied as well as
        // hidden, so that Collect() does not store a text the user no longer sees.
        for (const char *property : {"SSQYBDQYGX", "GQJLXS"}) {
            const QString note = QLatin1String(property) + QStringLiteral("BZ");
            const bool isOther = m_form->Value(QLatin1String(property)) == u"9";
            m_form->SetShown(note, isOther);
            if (!isOther)
                m_form->SetValue(note, {});
        }
    }

    void Changed(const QString &property)
    {
        if (property == u"SSQYGJ") {
            // Whether it was China before is read from the closed name field, so this has to come
            // before UpdateFields() changes it. From China to elsewhere empties name and number,
            // from elsewhere to China fills in the agent's own, and between two other countries
            // both stay as typed.
            const bool isOurs = IsInChina("SSQYGJ"), wasOurs = !m_form->Control(QStringLiteral("SSQYMC"))->isEnabled();
            if (isOurs || wasOurs) { // another company's name, typed before its country, stays
                m_form->SetValue(QStringLiteral("SSQYMC"), isOurs ? GlobalKjywrInfo()->KJYWRMC() : QString());
                m_form->SetValue(QStringLiteral("SSQYNSRSBH"), isOurs ? GlobalKjywrInfo()->KJYWRBM() : QString());
            }
        } else if (property == u"BDQYGJ" && !IsInChina("BDQYGJ")) {
            // Outside China the province field gets closed, and the user could no longer empty it
            // himself.
            m_form->SetValue(QStringLiteral("BDQYSHENG"), {});
        } else if (property == u"SSQYBDQYGX" || property == u"GQJLXS") {
            ShowNotes();
        }
        // Of the properties in Fields only the two countries end in GJ.
        if (property.endsWith(u"GJ"))
            UpdateFields();
    }

    // What stands in the form goes into the report; false when something there is no value.
    bool Collect()
    {
        // The cell still being edited is finished first. Both checks stand before Store(), so a
        // failure leaves the form's part of the copy as it was.
        if (!m_rows->EndEdit())
            return false;
        if (HasWrongDate(m_form))
            return false;
        m_form->Store(m_report.Get());
        return true;
    }

    bool Check()
    {
        // A report that is not open is verified as it stands, without taking anything from the
        // form.
        if (m_isOpen && !Collect())
            return false;
        QString message;
        if (m_report->Verify(message) == 0)
            return true;
        ShowInfo(message);
        return false;
    }

    void Send()
    {
        if (!Check())
            return;
        // After a failure the report is offered to OfferAccepted() as a list of one. If that
        // succeeds the dialog ends as after sending; if not, it stays open with all that was
        // typed.
        if (m_manager.Declare(m_report.Get()) == 0) {
            ShowInfo(QStringLiteral("报送请求成功，请及时获取反馈！"));
            return Leave();
        }
        ShowInfo(m_manager.GetErrorInfo()->GetMessage());
        const Ref<IItems> reports = m_manager.NewSBInfos();
        reports->Add(m_report.Get());
        if (OfferAccepted(*reports, m_manager, m_manager.GetErrorInfo()))
            Leave();
    }

    // The report is stored otherwise than before.
    void Leave()
    {
        // The one place where the caller's report changes. It ends with done() and not reject(),
        // which would ask about a report not sent.
        m_source->AssignFrom(m_report.Get());
        m_isStored = true;
        done(mrOk);
    }

    // Works on the copy, so a report can be exported before it is sent; neither the source nor
    // m_isStored changes.
    void Export()
    {
        if (!Check())
            return;
        QString fileName = GlobalKjywrInfo()->KJYWRMC() + QStringLiteral("_股权激励情况报告表.xls");
        if (!AskNewWorkbook(QStringLiteral("保存"), fileName))
            return;
        if (m_manager.ExportExcel(m_report.Get(), fileName) != 0)
            return ShowInfo(m_manager.GetErrorInfo()->GetMessage());
        ShowExported(fileName);
    }

    // The open cell is finished before the list is shown anew. The result is not looked at because
    // ShowOutcome() tells it from the error info, and the rows are shown again in either case.
    // They go into the copy, so closing without sending drops them.
    void Import()
    {
        QString fileName;
        if (!m_rows->EndEdit()
            || !GlobalUIService()->OpenFileDialog(fileName, QStringLiteral("打开"),
                                                  QStringLiteral("导入文件（*.xls;*.xlsx）|*.xls;*.xlsx")))
            return;
        (void)m_manager.ImportExcel(fileName, m_report.Get(), ProgressWindow());
        ShowOutcome("导入结果", m_manager.GetErrorInfo());
        m_rows->Show(m_report->List(), m_isOpen);
    }

    static void DownloadTemplate()
    {
        SaveTemplate(HelpWorkbook("股权激励情况报告表导入模板"), QStringLiteral("股权激励情况报告表导入模板.xls"),
                     QStringLiteral("模板文件不存在！"), "保存",
                     QStringLiteral("股权激励情况报告表导入模板下载成功！"));
    }

    IKRV_YHBA_GQJLQKBGBManager &m_manager;
    const Ref<IKRV_YHBA_GQJLQKBGBSBInfo> m_source, m_report;
    // Has to stand before m_rows, which is given a reference to it.
    PersonChoice m_persons{true};
    FieldForm *const m_form;
    FilledRows *const m_rows;
    TPopControl *const m_import;
    // Taken from the source once: a report sent or void is only shown, while one refused or
    // accepted can be filled again.
    const bool m_isOpen;
    // Set by Leave() alone, so closing by reject() leaves it false.
    bool m_isStored = false;
};

} // namespace

// Without a report there is nothing to edit, and the answer is the same as for a dialog closed
// without sending.
bool ShowGQJLQKBGBEditor(IKRV_YHBA_GQJLQKBGBSBInfo *report)
{
    if (!report)
        return false;
    Tfrm_GQJLQKBGBEditor editor(report);
    editor.ShowModal();
    return editor.IsStored();
}
