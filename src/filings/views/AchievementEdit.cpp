/*
 * Shows a dialog for a filing about technology, with a form of fields on top and one or two lists
 * of rows below, all described by the constant tables and FormOf. The lists work directly on the
 * rows of the filing, while the form's values reach it only through Store. Remember keeps a copy
 * of the filing, and Save compares with it to find out whether there is anything to store. The
 * Save button, the export and closing all go through Save, and the outcome on closing is what
 * ShowDetailEditor answers with.
 */
#include "AchievementForms.h"
#include "FieldForm.h"
#include "FilingPage.h"
#include "FilledRows.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/Exported.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QLabel>
#include <QToolButton>

namespace {

constexpr FormField Awarder[] = {
    {.property = "KJYWRMC", .caption = "奖励单位名称", .isShown = true},
    {.property = "KJYWRBM", .caption = "纳税人识别号", .name = "edtNSRSBH", .isShown = true},
    {.property = "DZ", .caption = "地址", .isMust = true},
    {.property = "LXR", .caption = "联系人", .isMust = true},
    {.property = "LXDH", .caption = "电话", .isMust = true},
};

// The last value of each option is the code that goes into KJYWRLX. ShowOther tests for 99, and
// RewardCodes uses the same codes for cells, so the two lists have to agree.
constexpr FieldOption Payers[] = {{"rbGJKJJG", "国家设立的科研机构", "01"},
                                  {"rbGJGX", "国家设立的高校", "02"},
                                  {"rbMBKYJG", "民办非营利性科研机构", "03"},
                                  {"rbMBGX", "民办非营利性高校", "04"},
                                  {"rbQT", "其他", "99"}};
// KJYWRMC and KJYWRBM are only shown and get their values in ShowForm. QT isn't marked as a must
// because it is needed for type 99 alone; the check of the filing asks for it then.
constexpr FormField Payer[] = {
    {.property = "", .caption = "扣缴义务人基本情况", .type = FormField::Heading, .length = 4},
    {.property = "KJYWRMC", .caption = "扣缴义务人名称", .isShown = true},
    {.property = "KJYWRBM", .caption = "纳税人识别号", .name = "edtNSRSBH", .isShown = true},
    {.property = "KJYWRLX",
     .caption = "扣缴义务人类型",
     .type = FormField::Options,
     .isMust = true,
     .options = Payers,
     .width = 3},
    {.property = "QT", .caption = "其他类型说明", .length = 150},
    {.property = "", .caption = "科技成果基本情况", .type = FormField::Heading},
    {.property = "KJCGMC", .caption = "科技成果名称", .length = 200, .isMust = true},
    {.property = "KJCGLX", .caption = "科技成果类型", .type = FormField::List, .isMust = true, .name = "cbxKJCGLX"},
    {.property = "FZBM", .caption = "发证部门", .length = 100},
    {.property = "KJCGZSBH", .caption = "科技成果证书编号", .length = 50},
    {.property = "", .caption = "科技成果奖励及公示情况", .type = FormField::Heading},
    {.property = "ZHFS", .caption = "转化方式", .type = FormField::List, .isMust = true, .name = "cbxZHFS"},
    {.property = "JSHTDJJG", .caption = "技术合同登记机构", .length = 100},
    {.property = "JSHTBH", .caption = "技术合同编号", .length = 150},
    {.property = "JSHTXMMC", .caption = "技术合同项目名称", .length = 100, .isMust = true},
    {.property = "ZHSRE", .caption = "取得转化收入金额", .type = FormField::Amount, .isMust = true},
    {.property = "ZHSRSJ", .caption = "取得转化收入时间", .type = FormField::Date, .isMust = true},
    {.property = "GSJGWJH", .caption = "公示结果文件文号", .length = 50},
    {.property = "GSJGWJMC", .caption = "公示结果文件名称", .length = 100, .isMust = true},
};

using Column = FilledColumn;
constexpr Column Awarded[] = {
    {Column::Links, "", 90},
    {Column::Line, "序号", 50},
    {Column::Name, "姓名", 100, "XM"},
    {Column::Document, "身份证件类型", 110, "ZZLX"},
    {Column::Number, "身份证件号码", 180, "ZZHM"},
    {Column::Text, "职务", 90, "ZW"},
    {Column::Day, "获奖时间", 100, "HJSJ"},
    {Column::Amount, "获得股权激励形式及数量|股份数量（股）", 120, "GFSL", true},
    {Column::Percent, "获得股权激励形式及数量|出资比例（%）", 110, "CZBL", true},
    {Column::Text, "涉及单位名称", 140, "SJDWMC"},
    {Column::Amount, "获奖金额", 110, "HJJE", true},
};
// The widths add up to 90 + 560 + 620 = 1270, which stays below the 1280 that the body gets.
constexpr Column Technology[] = {
    {Column::Links, "", 90},
    {Column::Text, "科技成果名称", 560, "KJCGMC"},
    {Column::Text, "基本情况说明", 620, "JBQKSM"},
};
constexpr Column Rewarded[] = {
    {Column::Links, "", 90},
    {Column::Line, "序号", 50},
    {Column::Name, "姓名", 200, "XM"},
    {Column::Document, "身份证件类型", 150, "ZZLX"},
    {Column::Number, "身份证件号码", 200, "ZZHM"},
    {Column::Amount, "现金奖励金额", 200, "XJJLJE"},
    {Column::Day, "现金奖励取得时间", 200, "XJJLQDSJ"},
};

// One list of the filing. The rows member is the name passed to IFiling::List, and it is empty for
// the money filing, which has a single list. A list with totals also gets more height. newRow is a
// plain function pointer, so the lambdas in FormOf can't capture anything.
struct List {
    const char *rows, *title, *panel;
    std::span<const Column> columns;
    bool hasTotals;
    Ref<IFilingRow> (*newRow)();
};
struct Form {
    const char *className, *exported;
    std::span<const FormField> fields;
    std::vector<List> lists;
};

// The forms are static because the dialog keeps a reference to its form, and the spans in it point
// to constant tables. Any kind other than Shares gets the money form.
const Form &FormOf(AchievementKind kind)
{
    static const Form shares = {"Tfrm_KJCGZHEditor",
                                "科技成果转化暂不征收个人所得税备案表",
                                Awarder,
                                {{"HJRY", "奖励人员基本情况", "vstPerson", Awarded, true,
                                  [] { return Ref<IFilingRow>(GetYHBAKJCGBAManager()->NewHJRYItem()); }},
                                 {"JBQK", "科技成果基本情况", "vstKJCG", Technology, false,
                                  [] { return Ref<IFilingRow>(GetYHBAKJCGBAManager()->NewJBQKItem()); }}}};
    static const Form money = {"Tfrm_KJCGZHXJJLEditor",
                               "科技成果转化现金奖励备案表",
                               Payer,
                               {{"", "科技人员取得现金奖励基本情况", "vstPerson", Rewarded, true,
                                 [] { return Ref<IFilingRow>(GetYHBAKJCGZHXJJLBAManager()->NewItem()); }}}};
    return kind == AchievementKind::Shares ? shares : money;
}

// A filing about technology: its form, and below it its lists, saved in one go.
class AchievementEdit final : public TFilingEdit {
public:
    // Saved also covers a filing that had nothing to save. Incomplete stands for an untouched
    // blank filing and for closing a read-only one, Left for changes that were given up, and
    // Failed keeps the dialog open.
    enum Outcome { Saved = 0, Incomplete = 2, Left = 3, Failed = -1 };

    AchievementEdit(AchievementKind kind, IFiling *filing)
        : TFilingEdit(FormOf(kind).className, QLatin1String(FormOf(kind).className), QStringLiteral("备案信息填写")),
          m_description(FormOf(kind)), m_manager(AchievementManager(kind)), m_filing(filing),
          m_isReadOnly(IsDeclared(*filing)), m_form(new FieldForm(m_description.fields, 3))
    {
        SetBodySize({1280, 620});
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
        layout->setSpacing(Look::Gap);
        layout->addWidget(m_form);
        ShowForm(kind);
        for (const List &list : m_description.lists) {
            layout->addWidget(NewHeading(QString::fromUtf8(list.title)));
            // All lists of the dialog share one PersonChoice, which is a member and so outlives
            // this loop.
            auto *const rows = new FilledRows(list.panel, list.columns, m_persons, list.hasTotals);
            rows->NewRow = list.newRow;
            rows->OnlyLastAdds = true;
            rows->AsksToDelete = true;
            rows->setMinimumHeight(list.hasTotals ? 180 : 120);
            rows->Show(m_filing->List(QString::fromUtf8(list.rows)), !m_isReadOnly);
            layout->addWidget(rows, list.hasTotals ? 2 : 1);
            m_rows.push_back(rows);
        }
        // Taken after the lists were shown on the filing's own rows, so whatever happened to those
        // rows up to here belongs to the starting state and isn't taken for a change by the user.
        Remember();

        TKRVSpeedButton *const save = AddTool("btnSave", "保存", [this] {
            m_outcome = Save(true);
            if (m_outcome == Saved)
                ShowInfo(QStringLiteral("保存成功。"));
        });
        save->setEnabled(!m_isReadOnly);
        AddTool("btnExport", "导出", [this] { Export(); });
        AddTool("btn1", "填写说明", [kind] { ShowEditDescription(kind); })->hide();
    }

    Outcome Result() const { return m_outcome; }

    // Sets the outcome anew, whatever the Save button left in it, so Result tells how the dialog
    // was closed. Failed leaves it open; the other three close it.
    void reject() override
    {
        Run("btn_CloseClick", [&] {
            // Nothing can be saved in a read-only filing, so Save isn't called, and
            // ShowDetailEditor returns false for it.
            m_outcome = m_isReadOnly ? Incomplete : Save(false);
            if (m_outcome != Failed)
                done(mrCancel);
        });
    }

private:
    void ShowForm(AchievementKind kind)
    {
        if (kind == AchievementKind::Money) {
            IKRV_YHBA_KJCGZHXJJLBAManager &codes = *GetYHBAKJCGZHXJJLBAManager();
            QList<std::pair<QString, QString>> types, ways;
            // The entries pair the name that is shown with the code that is stored.
            for (const QString &name : codes.GetKJCGLXNames())
                types.emplace_back(name, codes.GetKJCGLXCode(name));
            for (const QString &name : codes.GetZHFSNames())
                ways.emplace_back(name, codes.GetZHFSCode(name));
            m_form->SetEntries(QStringLiteral("KJCGLX"), types);
            m_form->SetEntries(QStringLiteral("ZHFS"), ways);
            // The cast isn't checked at run time, so it depends on the form making a TKRVEdit for
            // QT; giving that field another type in Payer means changing this too.
            static_cast<TKRVEdit *>(m_form->Control(QStringLiteral("QT")))
                ->setPlaceholderText(QStringLiteral("勾选后请填写具体类型"));
            m_form->OnChange = [this](const QString &property) {
                if (property == u"KJYWRLX")
                    ShowOther();
            };
        }
        m_form->Show(m_filing.Get());
        // Set after Show, so that these two come from GlobalKjywrInfo and not from the filing.
        for (const char *property : {"KJYWRMC", "KJYWRBM"})
            m_form->SetValue(QLatin1String(property), GlobalKjywrInfo()->GetPropValueByName(QLatin1String(property)));
        // Sets the first state of QT, whether or not showing the filing has already set off
        // OnChange.
        if (kind == AchievementKind::Money)
            ShowOther();
        for (auto *edit : m_form->findChildren<QLineEdit *>()) { // long texts can be read whole
            edit->setToolTip(edit->text().trimmed());
            // The edit is also the context of the connection, so the connection ends with it and
            // the lambda never meets a deleted edit.
            connect(edit, &QLineEdit::textChanged, edit,
                    [edit](const QString &text) { edit->setToolTip(text.trimmed()); });
        }
        if (m_isReadOnly)
            m_form->SetReadOnly();
    }

    void ShowOther() { m_form->SetShown(QStringLiteral("QT"), m_form->Value(QStringLiteral("KJYWRLX")) == u"99"); }

    void Remember()
    {
        // A separate copy is needed, since the lists and Store change m_filing itself.
        m_former = m_manager.NewSBInfo();
        m_former->AssignFrom(m_filing.Get());
    }

    // True only if every list holds exactly one row and that row is blank. A list with no rows at
    // all doesn't count, so a filing emptied that way is treated as having content.
    bool HasOnlyBlankRows() const
    {
        return std::ranges::all_of(m_description.lists, [&](const List &list) {
            const IItems &rows = *m_filing->List(QString::fromUtf8(list.rows));
            return rows.GetCount() == 1 && rows.At<IFilingRow>(0)->IsBlankRow();
        });
    }

    // With isAsked the user has pressed a button: there is no question, and faults are told.
    // Without it the dialog is closing, and the user is asked first if something has changed. The
    // steps build on each other: cells, then the form, then the comparison, and only then the
    // checks and the store.
    Outcome Save(bool isAsked)
    {
        // Ends editing in the cells first, so that their text is in the rows before anything is
        // compared. The first list that can't finish stops the whole save.
        if (!std::ranges::all_of(m_rows, &FilledRows::EndEdit))
            return Failed;
        const QString wrong = FindWrongDate(m_form);
        // With a wrong date the form isn't stored, so the filing keeps its former field values;
        // the comparison below would then miss the typing, which is why it is skipped as well.
        if (wrong.isEmpty())
            m_form->Store(m_filing.Get());
        if (wrong.isEmpty() && m_filing->IsUnchanged(m_former.Get())) {
            // Unchanged and filled in: there is nothing to write, and this counts as saved.
            if (!HasOnlyBlankRows())
                return Saved;
            if (isAsked)
                ShowInfo(QStringLiteral("数据不完整，请补充。"));
            return Incomplete;
        }
        // On closing, giving up the changes ends in Left, while any answer other than saving or
        // discarding ends in Failed and returns to the dialog.
        if (const TLeaving leaving = isAsked ? lvSave : AskBeforeLeaving(SaveQuestion); leaving != lvSave)
            return leaving == lvDiscard ? Left : Failed;
        if (!wrong.isEmpty()) {
            ShowInfo(QStringLiteral("%1不是有效的时间。").arg(wrong));
            return Failed;
        }
        if (m_manager.VerifySBInfo(m_filing.Get()) != 0) {
            ShowInfo(m_manager.GetErrorInfo()->GetMessage());
            return Failed;
        }
        if (m_manager.SaveSBInfo(m_filing.Get(), {}) == 0) {
            // The stored state becomes the new base of comparison, so closing right after saving
            // asks nothing.
            Remember();
            return Saved;
        }
        const QString reason = m_manager.GetErrorInfo()->GetMessage();
        // When the store refuses while closing, the user may leave without saving. A fault found
        // by VerifySBInfo above offers no such way out and keeps the dialog open.
        if (!isAsked)
            return GlobalUIService()->Confirm(reason + QStringLiteral("是否强制退出？")) ? Left : Failed;
        ShowInfo(reason);
        return Failed;
    }

    void Export()
    {
        // An editable filing is saved first, so that the workbook matches the store, and any
        // outcome other than Saved ends the export. A read-only filing can't have changed and is
        // written directly.
        if (!m_isReadOnly && (m_outcome = Save(true)) != Saved)
            return;
        QString fileName = QStringLiteral("%1_%2_%3.xls")
                               .arg(GlobalKjywrInfo()->KJYWRMC(), GlobalSystemBusinessInfo()->SDYF(),
                                    QString::fromUtf8(m_description.exported));
        if (!AskNewWorkbook(QStringLiteral("保存"), fileName))
            return;
        if (m_manager.ExportSBInfo(m_filing.Get(), fileName) != 0)
            return ShowInfo(m_manager.GetErrorInfo()->GetMessage());
        ShowExported(fileName);
    }

    // Members are initialised in the order of these declarations, and m_form is built from the
    // fields in m_description, so the description has to stay ahead of it.
    const Form &m_description;
    IAchievementFilings &m_manager;
    const Ref<IFiling> m_filing;
    Ref<IFiling> m_former; // as it was shown, or stored last
    const bool m_isReadOnly;
    PersonChoice m_persons{false};
    FieldForm *const m_form;
    std::vector<FilledRows *> m_rows;
    Outcome m_outcome = Saved;
};

} // namespace

IAchievementFilings &AchievementManager(AchievementKind kind)
{
    if (kind == AchievementKind::Shares)
        return *GetYHBAKJCGBAManager();
    return *GetYHBAKJCGZHXJJLBAManager();
}

// True when the filing was left with nothing unsaved, even if nothing was changed. False without a
// filing, for a read-only one, after changes were given up, and for a filing that stayed blank.
bool ShowDetailEditor(AchievementKind kind, IFiling *filing)
{
    if (!filing)
        return false;
    AchievementEdit editor(kind, filing);
    editor.ShowModal();
    return editor.Result() == AchievementEdit::Saved;
}
