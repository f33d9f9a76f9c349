/*
 * Shows one person of a dispatch report in a modal dialog and writes the outcome back to the
 * caller's row. The constructor fills the person panel and the lists, then StartCopy makes the
 * working copy that panel and form show. Both buttons and reject() go through Leave, where
 * MayClose stores the form into the copy, compares it with the row, asks if necessary and runs the
 * checks. The row changes in the last step alone, so giving up leaves it as it was.
 */
#include "DispatchForms.h"
#include "FieldForm.h"
#include "FilingPage.h"
#include "PersonPanel.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/FollowHelp.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"

namespace {

// FillLists finds its two fields by the properties ZW and PWJGHDQ, so renaming one here means
// renaming it there.
constexpr FormField Fields[] = {
    {.property = "", .caption = "派遣信息", .type = FormField::Heading},
    {.property = "ZW", .caption = "职务", .type = FormField::List, .name = "cbbZW"},
    {.property = "PWJGHDQ",
     .caption = "派往国家（地区）",
     .type = FormField::Search,
     .isMust = true,
     .name = "edtPWGJHDQ"},
    {.property = "JWGZDWMC", .caption = "境外工作单位名称", .length = 200, .isMust = true},
    {.property = "JWGZDWDZ", .caption = "境外工作单位地址", .length = 200},
    {.property = "PQQXQ", .caption = "派遣期限起", .type = FormField::Date, .isMust = true, .name = "dtPQQXQ"},
    {.property = "PQQXZ", .caption = "派遣期限止", .type = FormField::Date, .isMust = true, .name = "dtPQQXZ"},
    {.property = "JNWSR", .caption = "境内外收入", .type = FormField::Amount, .isMust = true},
    {.property = "JSQK", .caption = "境外缴税情况", .length = 300},
    {.property = "BZ", .caption = "备注", .length = 4000},
};

// One person of a report. It works on a copy, which the row takes over once it passes the checks.
class Tfrm_PYCJDetailEditor final : public Tfrm_CustomedDlg {
public:
    Tfrm_PYCJDetailEditor(const IKRV_YHBA_PYCJBGBSBInfo *report, IKRV_YHBA_PYCJDetailItem *row)
        : Tfrm_CustomedDlg(QStringLiteral("frmPYCJDetailEditor")), m_report(report), m_row(row),
          m_isReadOnly(report && report->ZT() == fisSent), m_person(new PersonPanel("edt", false)),
          m_form(new FieldForm(Fields, 2))
    {
        setObjectName(QStringLiteral("Tfrm_PYCJDetailEditor"));
        setWindowTitle(QStringLiteral("派员出境明细"));
        SetBodySize({780, 0});
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
        layout->setSpacing(Look::Gap);
        layout->addWidget(m_person);
        layout->addWidget(m_form);
        layout->addStretch();
        (new TFollowHintMgr(this))->BindForm(QStringLiteral("PYCJBGB"), m_form);

        m_person->MarkWanted();
        // A row without a person is a new one. An existing row gets an empty list, since
        // Reported(false) adds nobody, and StartCopy then shows the row's own person.
        const bool isNew = !row->Person();
        m_person->Fill(*Reported(isNew), isNew && !m_isReadOnly);
        FillLists();
        // The copy starts from the row, new or not. It has to exist before OnPick is set, because
        // the handler reads m_copy->Person().
        StartCopy(nullptr);
        m_person->OnPick = [this](INsrItem *person) {
            if (person != m_copy->Person()) // what was typed was about somebody else
                StartCopy(person);
        };
        const auto addTool = [this](const char *name, const char *caption, bool isSaving) {
            TKRVSpeedButton *const button = AddButton(
                name, QString::fromUtf8(caption), isSaving ? TKRVSpeedButton::mbkNormal : TKRVSpeedButton::mbkClose);
            connect(button, &QAbstractButton::clicked, this, [this, isSaving] { Leave(isSaving); });
            return button;
        };
        TKRVSpeedButton *const save = addTool("btnSave", "保存", true);
        addTool("btnCancel", "关闭", false);
        save->setEnabled(!m_isReadOnly);
        if (m_isReadOnly)
            m_form->SetReadOnly();
        isNew ? m_person->TakeFocus() : m_form->FocusOnFirst();
    }

    // Qt calls reject() on Escape and when a dialog is closed by its title bar, so these ways out
    // ask the same question as the close button.
    void reject() override { Leave(false); }

private:
    // Whoever isn't known to the tax authority can't be reported.
    static Ref<INsrItems> Reported(bool isWanted)
    {
        Ref<INsrItems> persons = GetTaxNsrManager()->NewNsrItems();
        const INsrItems &all = *GetTaxNsrManager()->GetAllNsrItems();
        // The flag is part of the loop condition, so an unwanted list comes back empty and not
        // null; the constructor dereferences it.
        for (int index = 0; isWanted && index < all.GetCount(); ++index) {
            if (INsrItem *const person = all.GetNsrItem(index); !person->ZRRDZDAH().isEmpty())
                persons->AddNsrItem(person);
        }
        return persons;
    }

    void FillLists()
    {
        const Ref<IZIWUCodeDict> positions = GetZIWUCodeDict();
        m_form->SetEntries(QStringLiteral("ZW"),
                           {{QStringLiteral("－请选择－"), QString()},
                            {positions->GetName1(), positions->GetCode1()},
                            {positions->GetName3(), positions->GetCode3()}});
        const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
        QList<std::pair<QString, QString>> names;
        // The codes come as one string with a code per line. Empty pieces are skipped, so a
        // trailing line break adds no blank entry. The code from GetCode156 is left out and so
        // can't be picked from the list.
        for (const QString &code : countries->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts)) {
            if (code != countries->GetCode156())
                names.emplace_back(countries->GetShortNameByCode(code), code);
        }
        m_form->SetEntries(QStringLiteral("PWJGHDQ"), names);
        // The cast isn't checked at run time: it holds as long as the control of PWJGHDQ, a Search
        // field, is a QLineEdit.
        static_cast<QLineEdit *>(m_form->Control(QStringLiteral("PWJGHDQ")))
            ->setPlaceholderText(QStringLiteral("请输入派往国家（地区）"));
    }

    // Each call makes a new item. If the row has nobody yet, a picked person goes into that fresh
    // item, so nothing typed for the one before carries over. In the other cases the row's values
    // are taken.
    void StartCopy(INsrItem *person)
    {
        m_copy = GetYHBAPYCJBGBManager()->NewDetailItem(m_report);
        if (m_row->Person() || !person)
            m_copy->AssignFrom(m_row.Get());
        else
            m_copy->SetPerson(person);
        m_person->Show(m_copy->Person());
        m_form->Show(m_copy.Get());
    }

    // A read-only report skips MayClose, so nothing is stored or asked. Otherwise the dialog stays
    // open until MayClose agrees.
    void Leave(bool isSaving)
    {
        Handle("Tfrm_PYCJDetailEditor.FormCloseQuery", [&] {
            if (m_isReadOnly || MayClose(isSaving))
                done(isSaving ? mrOk : mrCancel);
        });
    }

    bool MayClose(bool isSaving)
    {
        // With an invalid date the form isn't stored and the copy keeps its older values. The
        // comparison below therefore counts only when no date is wrong; otherwise it could find no
        // change and drop the typing without a question.
        const QString wrong = FindWrongDate(m_form);
        if (wrong.isEmpty())
            m_form->Store(m_copy.Get());
        if (wrong.isEmpty() && m_row->Equals(m_copy.Get()))
            return true;
        // Saving goes straight to the checks, while closing asks first. Discarding closes without
        // touching the row, and an answer that is neither save nor discard keeps the dialog open.
        if (const TLeaving leaving = isSaving ? lvSave : AskBeforeLeaving(SaveQuestion); leaving != lvSave)
            return leaving == lvDiscard;
        // A wrong date already gives a message, so Verify isn't called on a copy that lacks what
        // was typed. Otherwise Verify supplies the message, and 0 means that the person passes.
        QString message = wrong.isEmpty() ? QString() : QStringLiteral("%1不是有效的时间。").arg(wrong);
        if (!message.isEmpty() || m_copy->Verify(m_report, message) != 0) {
            ShowInfo(message);
            return false;
        }
        m_row->AssignFrom(m_copy.Get());
        return true;
    }

    // A plain pointer: the caller keeps the report alive while the dialog runs. The constructor
    // treats null as a report that isn't sent.
    const IKRV_YHBA_PYCJBGBSBInfo *const m_report;
    const Ref<IKRV_YHBA_PYCJDetailItem> m_row;
    Ref<IKRV_YHBA_PYCJDetailItem> m_copy;
    const bool m_isReadOnly;
    PersonPanel *const m_person;
    FieldForm *const m_form;
};

} // namespace

void ShowPYCJDetailEditor(const IKRV_YHBA_PYCJBGBSBInfo *report, IKRV_YHBA_PYCJDetailItem *row)
{
    // The dialog lives until ShowModal returns. Its result isn't needed, as the caller sees from
    // the row's Person() whether somebody was entered.
    Tfrm_PYCJDetailEditor(report, row).ShowModal();
}
