/*
 * Edits one person's details within a deferral filing, in a modal dialog built from tables of
 * fields. The filing's BALB selects an EditLayout, and each of its panels becomes a form, enabled
 * when the filing has chosen it. LoadRows ties the forms to data rows, StoreForms writes the input
 * back, and Save picks the rows to keep, verifies them and passes them on in one call. Forms with
 * the same data type share one row, which is why change checks and saving go by data type.
 */
#include "DeferralForms.h"
#include "FilingPage.h"
#include "PersonPanel.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/FollowHelp.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/filings/DeferredForms.h"

#include <QScrollArea>

namespace {

using enum FormField::Type;

// These helpers fix the type of a field. A name is passed where the property already stands in an
// earlier group of the layout: SYR occurs three times for DYBA01, first without a name, then as
// edtSYR2 and edtSYR3.
constexpr FormField Day(const char *property, const char *caption, const char *name = nullptr)
{
    return {.property = property, .caption = caption, .type = Date, .name = name};
}
constexpr FormField Price(const char *property, const char *caption, const char *name = nullptr)
{
    return {.property = property, .caption = caption, .type = Amount, .name = name};
}
constexpr FormField Count(const char *property, const char *caption, const char *name = nullptr)
{
    return {.property = property, .caption = caption, .type = Whole, .name = name};
}
constexpr FormField Part(const char *property, const char *caption = "持股比例(0%-100%)", const char *name = nullptr)
{
    return {.property = property, .caption = caption, .type = Rate, .name = name};
}
// Changes its own copy and returns it, so that calls can be nested inside the constexpr tables:
// Marked(Count("GS", "股数")) is a whole number that must be filled in.
constexpr FormField Marked(FormField field)
{
    field.isMust = true;
    return field;
}

// Used for the four totals that Recompute writes back into the form. SE stands in the same group
// without it and isn't written back.
constexpr FormField Shown(FormField field)
{
    field.isShown = true;
    return field;
}

constexpr FormField UnlistedOptions[] = {{.caption = "股票（权）期权", .type = Heading},
                                         Day("SYR", "授予日"),
                                         Day("XQR", "行权日"),
                                         Day("KCSR", "可出售日"),
                                         Price("QDCB", "取得成本"),
                                         Count("GS", "股数"),
                                         Part("CGBL")};
constexpr FormField UnlistedRestricted[] = {
    {.caption = "限制性股票", .type = Heading},   Day("SYR", "授予日", "edtSYR2"),       Day("JJR", "解禁日"),
    Day("KCSR", "可出售日", "edtKCSR2"),          Price("QDCB", "取得成本", "edtQDCB2"), Count("GS", "股数", "edtGS2"),
    Part("CGBL", "持股比例(0%-100%)", "edtCGBL2")};
constexpr FormField UnlistedAward[] = {{.caption = "股权奖励", .type = Heading},
                                       Day("SYR", "授予日", "edtSYR3"),
                                       Day("KCSR", "可出售日", "edtKCSR3"),
                                       Count("GS", "股数", "edtGS3"),
                                       Part("CGBL", "持股比例(0%-100%)", "edtCGBL3")};
constexpr FormField ListedOptions[] = {{.caption = "股票期权", .type = Heading},
                                       Day("XQR", "行权日"),
                                       Price("XQRSJ", "行权日市价"),
                                       Price("XQJ", "行权价"),
                                       Count("XQGS", "行权股数")};
constexpr FormField ListedRestricted[] = {{.caption = "限制性股票", .type = Heading},
                                          Day("GPDJR", "股票登记日"),
                                          Price("GPDJRSJ", "股票登记日市价"),
                                          Day("JJR", "解禁日"),
                                          Price("JJRSJ", "解禁日市价"),
                                          Price("SJCZZE", "实际出资总额"),
                                          Count("BPCJJS", "本批次解禁数"),
                                          Count("ZGPS", "总股票数")};
constexpr FormField ListedAward[] = {{.caption = "股权奖励", .type = Heading},
                                     Day("SYR", "授予日"),
                                     Price("SYRSJ", "授予日市价"),
                                     Count("JLGPS", "奖励股票数")};
constexpr FormField Technology[] = {{.caption = "其他信息", .type = Heading},
                                    {.property = "LXDZ", .caption = "联系地址", .length = 200},
                                    {.property = "LXDH", .caption = "联系电话", .length = 20},
                                    Marked(Count("GS", "股数")),
                                    Marked(Part("CGBL"))};
// Each group of the report has its own prefix in the property names. Recompute relies on this when
// it stores all groups into a single row, as no group overwrites another.
constexpr FormField ReportOptions[] = {{.caption = "股票（权）期权", .type = Heading},
                                       Count("GPQQ_ZRGS", "转让股数"),
                                       Part("GPQQ_ZRCGBL", "转让持股比例(0%-100%)"),
                                       Count("GPQQ_SYGS", "剩余股数"),
                                       Part("GPQQ_SYCGBL", "剩余持股比例(0%-100%)")};
constexpr FormField ReportRestricted[] = {{.caption = "限制性股票", .type = Heading},
                                          Count("XZXGP_ZRGS", "转让股数"),
                                          Part("XZXGP_ZRCGBL", "转让持股比例(0%-100%)"),
                                          Count("XZXGP_SYGS", "剩余股数"),
                                          Part("XZXGP_SYCGBL", "剩余持股比例(0%-100%)")};
constexpr FormField ReportAward[] = {{.caption = "股权奖励", .type = Heading},
                                     Count("GQJL_ZRGS", "转让股数"),
                                     Part("GQJL_ZRCGBL", "转让持股比例(0%-100%)"),
                                     Count("GQJL_SYGS", "剩余股数"),
                                     Part("GQJL_SYCGBL", "剩余持股比例(0%-100%)")};
constexpr FormField ReportTechnology[] = {{.caption = "技术成果投资入股", .type = Heading},
                                          Count("JSRG_ZRGS", "转让股数"),
                                          Part("JSRG_ZRCGBL", "转让持股比例(0%-100%)"),
                                          Count("JSRG_SYGS", "剩余股数"),
                                          Part("JSRG_SYCGBL", "剩余持股比例(0%-100%)")};
constexpr FormField ReportTotal[] = {{.caption = "总体情况", .type = Heading},
                                     Shown(Count("ZTQK_ZRGS", "总体转让股数")),
                                     Shown(Part("ZTQK_ZRCGBL", "总体转让持股比例(0%-100%)")),
                                     Shown(Count("ZTQK_SYGS", "总体剩余股数")),
                                     Shown(Part("ZTQK_SYCGBL", "总体剩余持股比例(0%-100%)")),
                                     Price("SE", "扣缴个人所得税")};

// A part of an editor: the fields of one data type, open when the filing has chosen its form of incentive.
struct EditPanel {
    const char *box; // null when it is always open
    std::span<const FormField> fields;
    const char *rows = nullptr; // data type; that of the box where there is one
};
struct EditLayout {
    const char *table;
    const char *title;
    const char *heading;
    std::vector<EditPanel> panels;
};

// Returns a reference into a table that isn't altered and lives until the program ends. The dialog
// needs that, because it keeps the reference and pointers to single panels. An unknown type raises
// an Error, so a new type of filing needs an entry here before it can be edited.
const EditLayout &LayoutOf(QStringView table)
{
    static const EditLayout layouts[] = {
        {"DYBA01",
         "非上市公司递延纳税备案表",
         "股权激励信息",
         {{"GQJLFSGPQQ", UnlistedOptions}, {"GQJLFSXZXGP", UnlistedRestricted}, {"GQJLFSGQJL", UnlistedAward}}},
        {"DYBA02",
         "上市公司延期纳税备案表",
         "股权激励信息",
         {{"GQJLFSGPQQ", ListedOptions}, {"GQJLFSXZXGP", ListedRestricted}, {"GQJLFSGQJL", ListedAward}}},
        {"DYBA03", "技术成果投资入股递延纳税备案表", "", {{nullptr, Technology, "DYBA0301"}}},
        {"DYBA04",
         "递延纳税情况年度报告表",
         "递延纳税明细情况",
         {{"GQJLFSGPQQ", ReportOptions},
          {"GQJLFSXZXGP", ReportRestricted},
          {"GQJLFSGQJL", ReportAward},
          {"GQJLFSJSRG", ReportTechnology},
          {nullptr, ReportTotal, "DYBA0401"}}},
    };
    for (const EditLayout &layout : layouts) {
        if (table == QLatin1String(layout.table))
            return layout;
    }
    throw Error(QStringLiteral("备案类别[%1]没有编辑界面。").arg(table));
}

constexpr FormField Employment[] = {{.property = "RZSGYS", .caption = "任职受雇月数", .type = Amount, .isMust = true}};

// The box comes first: the entry of DeferredForms with the same box gives the data type. A panel
// without a box uses its own rows. Where there is a box, rows is null, so a box missing from
// DeferredForms would yield an empty type.
QString RowsOf(const IKRV_YHBA_DYBADeclareItem &head, const EditPanel &panel)
{
    for (const DeferredForm &form : DeferredForms(head.BALB())) {
        if (panel.box && QLatin1String(panel.box) == QLatin1String(form.box))
            return QLatin1String(form.rows);
    }
    return QLatin1String(panel.rows);
}

// The filing holds its choice in a property named like the box. Only the value 1 counts as chosen;
// an empty value doesn't.
bool IsChosen(const IKRV_YHBA_DYBADeclareItem &head, const EditPanel &panel)
{
    return !panel.box || head.GetPropValueByName(QLatin1String(panel.box)) == u'1';
}

// One row for each chosen form of incentive, all of the same person and group.
class Tfrm_DYBADetailEdit final : public Tfrm_CustomedDlg {
public:
    Tfrm_DYBADetailEdit(DeferralMode mode, IKRV_YHBA_DYBADeclareItem *head, IKRV_YHBA_DYBAItem *row)
        : Tfrm_CustomedDlg(QStringLiteral("frmDYBADetailEdit")), m_mode(mode), m_head(head),
          m_manager(*GetYHBADYBAManager()), m_kind(*m_manager.GetKindManager(head->BALB())), m_group(row->ZH()),
          m_layout(LayoutOf(head->BALB())), m_person(new PersonPanel("edtEdt"))
    {
        setObjectName(QStringLiteral("Tfrm_DYBADetailEdit"));
        const QString table = head->BALB();
        // Indexed by the mode, so the order of these words must follow the values of DeferralMode.
        constexpr const char *modes[] = {"新增", "修改", "查看"};
        setWindowTitle(QString::fromUtf8(m_layout.title) + QString::fromUtf8(modes[int(mode)]));
        auto *const body = new QVBoxLayout(Body());
        body->setContentsMargins(0, 0, 0, 0);
        auto *const scroller = new QScrollArea; // for small screens
        scroller->setWidgetResizable(true);
        scroller->setFrameShape(QFrame::NoFrame);
        scroller->setFocusPolicy(Qt::NoFocus);
        scroller->setWidget(new QWidget);
        body->addWidget(scroller);
        auto *const layout = new QVBoxLayout(scroller->widget());
        layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
        layout->setSpacing(Look::Gap);
        layout->addWidget(m_person);
        // Looks at the first character: DYBA03 has an empty heading and gets none. The pointer
        // itself must not be null.
        if (*m_layout.heading)
            layout->addWidget(NewHeading(QString::fromUtf8(m_layout.heading)));
        if (table == u"DYBA02")
            layout->addWidget(m_employment = new FieldForm(Employment, 2));
        // A panel that isn't chosen gets a form too, but a disabled one. The rows remain null here
        // until LoadRows sets them.
        for (const EditPanel &panel : m_layout.panels) {
            auto *const form = new FieldForm(panel.fields, 2);
            form->setObjectName(QLatin1String(panel.box ? panel.box : panel.rows));
            form->setEnabled(IsChosen(*head, panel));
            form->OnChange = [this](const QString &) { Recompute(); };
            layout->addWidget(form);
            m_forms.push_back({&panel, RowsOf(*head, panel), form, nullptr});
        }
        layout->addStretch();
        // Has to come after the last form, since the height follows the content: 450 stays 450,
        // while 900 is cut to 600 and scrolls.
        SetBodySize({820, std::min(600, scroller->widget()->sizeHint().height())});
        (new TFollowHintMgr(this))->BindForm(table, this);

        m_save = AddButton("btnSave", QStringLiteral("保存"));
        connect(m_save, &QAbstractButton::clicked, this,
                [this] { Handle("Tfrm_DYBADetailEdit.btnSaveClick", [this] { Save(); }); });
        connect(AddButton("btnCancel", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &Tfrm_DYBADetailEdit::reject);

        m_person->SetMonth(head->SDYF());
        m_person->Fill(*m_kind.GetNsrItems(), mode == DeferralMode::Add);
        m_person->Show(row->Person());
        // Connected after the first person has been shown, with one explicit LoadRows after it, so
        // the rows are loaded once at opening whatever Show reports. The person must be in the
        // panel by then, because LoadRows filters by it.
        m_person->OnPick = [this](INsrItem *) { LoadRows(); };
        LoadRows();
        if (mode == DeferralMode::View) {
            m_save->setEnabled(false);
            for (const Panel &panel : m_forms)
                panel.form->SetReadOnly();
            if (m_employment)
                m_employment->SetReadOnly();
        }
        mode == DeferralMode::Add ? m_person->TakeFocus() : scroller->setFocus();
    }

    // The close button leads here, and so does the Escape key in a Qt dialog, so that both get the
    // question in Leave. Leave ends with done(), as reject() would come back to this method.
    void reject() override
    {
        Handle("Tfrm_DYBADetailEdit.btnCancelClick", [this] { Leave(); });
    }

private:
    struct Panel {
        const EditPanel *layout;
        QString rows; // data type
        FieldForm *form;
        Ref<IKRV_YHBA_DYBAItem> row; // null as long as its form isn't chosen
    };

    // The stored rows of the person and group; a chosen form without one gets a new row.
    void LoadRows()
    {
        QHash<QString, Ref<IKRV_YHBA_DYBAItem>> rows;
        m_stored.clear();
        // Adding reads nothing, so m_stored stays empty and RowsToSave keeps only rows with input.
        if (m_mode != DeferralMode::Add && m_person->Person()) {
            const Ref<IKRV_YHBA_DYBAQueryCondition> condition = m_manager.NewQueryCondition();
            condition->SetUNIQUEDECLAREID(m_head->UNIQUEDECLAREID());
            const Ref<IItems> all = m_manager.NewDetailItems();
            if (m_kind.LoadDetailItems(all.Get(), condition.Get(), nullptr) != 0)
                throw Error(m_manager.GetErrorInfo()->GetErrorText());
            for (int index = 0; index < all->GetCount(); ++index) {
                const Ref<IKRV_YHBA_DYBAItem> row = all->At<IKRV_YHBA_DYBAItem>(index);
                // The condition names just the declaration, so rows of other persons and groups
                // can come along and are dropped here.
                if (row->ZH() != m_group || !row->Person() || row->Person()->NSRID() != m_person->Person()->NSRID())
                    continue;
                rows.insert(row->SJLB(), row);
                m_stored.insert(row->SJLB());
            }
        }
        // A new row enters the hash as soon as one chosen form needs it, so a later form with the
        // same data type shares it instead of getting a second one. A stored row is shown even if
        // its form is no longer chosen and therefore disabled.
        for (Panel &panel : m_forms) {
            if (!rows.contains(panel.rows) && IsChosen(*m_head, *panel.layout))
                rows.insert(panel.rows, m_kind.NewDetailItem(m_head.Get(), panel.rows));
            panel.row = rows.value(panel.rows);
            if (panel.row)
                panel.form->Show(panel.row.Get());
        }
        // Finds the row to take the months from: the last stored one, otherwise the first there
        // is. If the three forms have no row, a new row and a stored row, known goes from null to
        // the second and then to the third.
        if (m_employment) {
            Ref<IKRV_YHBA_DYBAItem> known = m_forms.front().row;
            for (const Panel &panel : m_forms) {
                if (panel.row && (!known || m_stored.contains(panel.row->SJLB())))
                    known = panel.row;
            }
            if (known)
                m_employment->Show(known.Get());
        }
        // A new entry of this type starts with the person's own address and phone. This must
        // follow the loop above, where Show fills the form from the still empty row.
        if (INsrItem *const person = m_person->Person();
            person && m_head->BALB() == u"DYBA03" && m_mode == DeferralMode::Add) {
            m_forms.front().form->SetValue(QStringLiteral("LXDZ"), AddressOf(*person));
            m_forms.front().form->SetValue(QStringLiteral("LXDH"), person->LXDH());
        }
    }

    // Joins the display texts of up to four codes, skipping empty ones, and puts the detailed
    // address last. With only LXDZ_SHENG and LXDZ_SHI set, the result is those two texts followed
    // by LXDZ_XXDZ.
    static QString AddressOf(const INsrItem &person)
    {
        QString address;
        for (const char *property : {"LXDZ_SHENG", "LXDZ_SHI", "LXDZ_QX", "LXDZ_JD"}) {
            if (const QString code = person.GetPropValueByName(QLatin1String(property)); !code.isEmpty())
                address +=
                    GetTaxNsrManager()->GetPropDisplayText(const_cast<INsrItem *>(&person), QLatin1String(property));
        }
        return address + person.LXDZ_XXDZ();
    }

    // The totals of a report follow what stands above them.
    void Recompute()
    {
        if (m_head->BALB() != u"DYBA04")
            return;
        IKRV_YHBA_DYBAItem *const row = m_forms.back().row.Get(); // of all forms; one that isn't chosen may have none
        // All forms are stored into the row of the totals, not each into its own, so that the row
        // has every figure at hand when it computes. The panel of totals must therefore stay last
        // in its layout; having no box, it gets a row from LoadRows in any case.
        for (const Panel &panel : m_forms)
            panel.form->Store(row);
        row->Recompute();
        for (const char *total : {"ZTQK_ZRGS", "ZTQK_ZRCGBL", "ZTQK_SYGS", "ZTQK_SYCGBL"})
            m_forms.back().form->SetValue(QLatin1String(total), row->GetPropValueByName(QLatin1String(total)));
    }

    void StoreForms()
    {
        for (const Panel &panel : m_forms) {
            if (panel.row)
                panel.form->Store(panel.row.Get());
        }
    }

    bool IsModified(const QString &dataType) const
    {
        // One changed form is enough for a row that several share. Disabled forms don't count, so
        // what they show can't make a new row worth saving.
        return std::ranges::any_of(m_forms, [&](const Panel &panel) {
            return panel.row && panel.row->SJLB() == dataType && panel.form->isEnabled()
                && panel.form->IsModified(panel.row.Get());
        });
    }

    bool IsModified()
    {
        StoreForms();
        return std::ranges::any_of(m_forms,
                                   [this](const Panel &panel) { return panel.row && IsModified(panel.row->SJLB()); })
            || IsEmploymentModified();
    }

    // Months entered alone make Leave ask, but they don't make a row worth saving, since
    // RowsToSave looks at the panels' forms only.
    bool IsEmploymentModified() const { return m_employment && m_employment->HasNewValue(QStringLiteral("RZSGYS")); }

    // What is stored already, and those new rows in which the user has entered something.
    Ref<IItems> RowsToSave() const
    {
        Ref<IItems> rows = m_manager.NewDetailItems();
        QSet<QString> taken;
        for (const Panel &panel : m_forms) {
            // The set taken keeps a shared row from being added twice. A stored row passes even
            // when its fields were emptied, or the old values would remain stored. With one type
            // stored and another new but untouched, the result is one row.
            if (!panel.row || taken.contains(panel.rows) || (!m_stored.contains(panel.rows) && !IsModified(panel.rows)))
                continue;
            taken.insert(panel.rows);
            rows->Add(panel.row.Get());
        }
        return rows;
    }

    void Save()
    {
        INsrItem *const person = m_person->Person();
        if (!person)
            return ShowInfo(QStringLiteral("纳税人信息不全，系统不能进行保存，请检查！"));
        // Dates are checked in all forms before StoreForms, so a wrong one ends the attempt with
        // the rows as they were.
        for (const Panel &panel : m_forms) {
            if (!FindWrongDate(panel.form).isEmpty())
                return ShowInfo(QStringLiteral("您输入的日期不合法，请重新输入"));
        }
        StoreForms();
        const Ref<IItems> rows = RowsToSave();
        if (rows->GetCount() == 0)
            return ShowInfo(m_head->BALB() == u"DYBA04"
                                ? QStringLiteral("请填写递延纳税情况。")
                                : QStringLiteral("未填写任何激励方式数据，不允许保存，请检查。"));
        // Person and months are set before Verify, so that it judges the row as it will be saved.
        // The first row to fail ends the attempt with the dialog still open, and nothing has been
        // sent, because the saving call comes after the loop.
        for (int index = 0; index < rows->GetCount(); ++index) {
            auto &row = *rows->At<IKRV_YHBA_DYBAItem>(index);
            row.SetPerson(person);
            if (m_employment)
                m_employment->Store(&row);
            if (QString message; !row.Verify(message))
                return ShowInfo(message);
        }
        const QString parameters =
            m_mode == DeferralMode::Add ? QStringLiteral("SAVETYPE=INSERT;") : QStringLiteral("SAVETYPE=UPDATE;");
        if (m_kind.SaveDetailItems(rows.Get(), parameters, GlobalUIService()->GetProgressView()) != 0)
            return ShowInfo(m_kind.GetErrorInfo()->GetErrorText());
        ShowInfo(QStringLiteral("保存成功"));
        done(mrOk);
    }

    void Leave()
    {
        // The mode is tested first, so that viewing never runs IsModified, which writes the forms
        // into their rows. An answer that is neither save nor discard leaves the dialog open.
        const bool isModified = m_mode != DeferralMode::View && IsModified();
        const TLeaving leaving = isModified ? AskBeforeLeaving(QStringLiteral("您是否保存当前修改？")) : lvDiscard;
        if (leaving == lvSave)
            Save(); // closes when it succeeds
        else if (leaving == lvDiscard)
            done(mrCancel);
    }

    const DeferralMode m_mode;
    const Ref<IKRV_YHBA_DYBADeclareItem> m_head;
    // Must stay declared before m_kind, which is obtained through it: members are initialised in
    // the order of their declaration.
    IKRV_YHBA_DYBAManager &m_manager;
    IKRV_YHBA_DYBAKindManager &m_kind;
    const int m_group;
    const EditLayout &m_layout;
    PersonPanel *const m_person;
    FieldForm *m_employment = nullptr; // of listed companies: the same for all rows
    std::vector<Panel> m_forms;
    QSet<QString> m_stored; // data types
    TKRVSpeedButton *m_save;
};

} // namespace

// Opens nothing when no box is chosen, as there would be no form of incentive to fill in; the
// totals of DYBA04 have no box and don't count. DYBA03 has no boxes at all and is let through.
// False thus means that the dialog wasn't opened or was closed without saving.
bool ShowDYBADetailEdit(DeferralMode mode, IKRV_YHBA_DYBADeclareItem *head, IKRV_YHBA_DYBAItem *row)
{
    const EditLayout &layout = LayoutOf(head->BALB());
    if (std::ranges::none_of(layout.panels, [&](const EditPanel &panel) { return panel.box && IsChosen(*head, panel); })
        && head->BALB() != u"DYBA03")
        return false;
    return Tfrm_DYBADetailEdit(mode, head, row).ShowModal() == mrOk;
}
