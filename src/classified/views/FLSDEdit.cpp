/*
 * Builds a dialog from the field lists of a TIncomeForm and keeps it in step with one working row,
 * m_row. The constructor only makes the controls; Execute supplies the manager and the row, which
 * the handlers need. Input goes from the control into the row, through CalcTax and back through
 * ShowRow to the other controls. While code writes to the controls m_filling is set, so that their
 * signals are not taken for input. DoSave has the manager verify and store the row, then Stored
 * brings the loaded list up to date.
 */
#include "FLSDEdit.h"

#include "Public.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/IIncomeRows.h"
#include "interfaces/IUIService.h"

#include <QGridLayout>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QScopedValueRollback>

namespace {

constexpr int Columns = 3; // of a caption and a field each
constexpr int FieldWidth = 170;

const QString PleaseChoose = QStringLiteral("－请选择－");

bool SameNumber(const QString &left, const QString &right)
{
    return Money::FromDouble(left.toDouble()) == Money::FromDouble(right.toDouble());
}

} // namespace

TfrmFLSDEdit::TfrmFLSDEdit(const TIncomeForm &form) : Tfrm_CustomedDlg(QString::fromLatin1(form.editor)), m_form(form)
{
    setObjectName(QString::fromLatin1(form.editor));
    auto *layout = new QGridLayout(Body());
    layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
    layout->setHorizontalSpacing(Look::Gap);
    layout->setVerticalSpacing(Look::Gap);
    for (int column = 0; column < Columns; ++column)
        layout->setColumnStretch(2 * column + 1, 1);

    BuildPersonFields(layout);
    AddGroup(layout, QStringLiteral("收入及免税"));
    m_items = new TKRVComboBox;
    m_items->setObjectName(QStringLiteral("cbbEdtSDXM"));
    AddCell(layout, QStringLiteral("所得项目"), m_items);
    connect(m_items, &QComboBox::currentIndexChanged, this, &TfrmFLSDEdit::ChooseItem);
    AddFields(layout, form.income);
    AddGroup(layout, QStringLiteral("扣除及减除"));
    // Forms whose deductions begin with CCYZ get the voucher buttons; on the others m_voucher
    // stays null, which UpdateStates tests. front() needs at least one deduction.
    if (form.deductions.front().property == QLatin1String("CCYZ"))
        BuildVoucherChoice(layout);
    AddFields(layout, form.deductions);
    AddGroup(layout, QStringLiteral("税款计算"));
    AddFields(layout, form.tax);

    m_tips = new QLabel;
    m_tips->setObjectName(QStringLiteral("lblTips"));
    m_tips->setWordWrap(true);
    m_tips->setStyleSheet(QStringLiteral("color:%1").arg(QColor(Look::ErrorText).name()));
    layout->addWidget(m_tips, layout->rowCount(), 0, 1, -1);
    // rowCount() is now one past the tips, so an empty last row takes the spare height and the
    // fields stay together at the top.
    layout->setRowStretch(layout->rowCount(), 1);
    SetBodySize({960, layout->sizeHint().height() + Look::ControlHeight});

    m_save = AddButton("btnSave", QStringLiteral("保存"));
    connect(m_save, &QAbstractButton::clicked, this, &TfrmFLSDEdit::DoSave);
    connect(AddButton("btnCancel", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QWidget::close);
}

// Each of the three columns is a pair of grid columns, caption then field. With two places taken,
// column is 2: a span of 1 still fits and uses grid columns 4 and 5, but a span of 3 gives 2 + 3 >
// 3 and moves to a new row. A field of span 3 covers 2 * 3 - 1 = 5 grid columns, so the search for
// a free place finds that row full.
QWidget *TfrmFLSDEdit::AddCell(QGridLayout *layout, const QString &caption, QWidget *control, int span)
{
    // The next free place of the last row, or a new row.
    int row = layout->rowCount() - 1;
    int column = 0;
    while (column < Columns && layout->itemAtPosition(row, 2 * column))
        ++column;
    if (column + span > Columns) {
        ++row;
        column = 0;
    }
    auto *label = new QLabel(caption + QStringLiteral("："));
    label->setObjectName(QStringLiteral("lbl_") + control->objectName().mid(6));
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    label->setBuddy(control);
    control->setMinimumWidth(FieldWidth);
    layout->addWidget(label, row, 2 * column);
    layout->addWidget(control, row, 2 * column + 1, 1, 2 * span - 1);
    return control;
}

void TfrmFLSDEdit::AddGroup(QGridLayout *layout, const QString &caption)
{
    auto *heading = new QLabel(caption);
    heading->setFont(Look::Font(14, true));
    heading->setProperty("Tag", 1); // has no help of its own
    heading->setMinimumHeight(Look::ControlHeight);
    heading->setAlignment(Qt::AlignLeft | Qt::AlignBottom);
    layout->addWidget(heading, layout->rowCount(), 0, 1, -1);
    // Giving the row after the heading a height makes the grid count it as its last row, so
    // AddCell finds it empty and puts the first field there.
    layout->setRowMinimumHeight(layout->rowCount(), Look::ControlHeight); // where the fields start
}

// Makes one control per field and binds the two, which is how ShowRow, UpdateStates and ControlOf
// reach them later. The kind decides the control: a box for a choice, a wide edit for text, and a
// right-aligned number edit with two decimals for the rest.
void TfrmFLSDEdit::AddFields(QGridLayout *layout, const std::vector<TIncomeField> &fields)
{
    for (const TIncomeField &field : fields) {
        QWidget *control = nullptr;
        if (field.kind == TIncomeField::Choice) {
            control = new TKRVComboBox;
        } else {
            auto *edit = new TKRVEdit;
            if (field.kind == TIncomeField::Text) {
                edit->setMaxLength(256);
            } else {
                edit->SetInputStyle(TKRVEdit::ISNumber);
                edit->SetDecimalLength(2);
                edit->setAlignment(Qt::AlignRight);
                edit->setMaxLength(field.property == QLatin1String("SRE") ? 16 : 15);
                edit->setReadOnly(field.kind == TIncomeField::Computed);
            }
            if (edit->isReadOnly()) {
                edit->setFocusPolicy(Qt::ClickFocus);
                edit->setEnabled(false);
            }
            control = edit;
        }
        control->setObjectName(QString::fromLatin1(field.control));
        // unit must point to a string, if only an empty one; an empty unit adds no brackets to the
        // caption.
        const QString unit = *field.unit ? QStringLiteral("(%1)").arg(QString::fromUtf8(field.unit)) : QString();
        AddCell(layout, QString::fromUtf8(field.caption) + unit, control,
                field.kind == TIncomeField::Text ? Columns : 1);
        // The binding points into the field list passed in, so the form description must outlive
        // the dialog and its lists must not change. The handlers below capture the binding by
        // value, because this local one ends with the loop step.
        const Binding binding{&field, control};
        m_bindings.push_back(binding);
        if (auto *box = qobject_cast<TKRVComboBox *>(control))
            connect(box, &QComboBox::currentIndexChanged, this, [this, binding] { Change(binding); });
        else if (field.kind != TIncomeField::Computed)
            connect(static_cast<QLineEdit *>(control), &QLineEdit::textChanged, this,
                    [this, binding] { Change(binding); });
    }
}

void TfrmFLSDEdit::BuildPersonFields(QGridLayout *layout)
{
    AddGroup(layout, QStringLiteral("人员信息"));
    // Without a summary code the form has no choice of filing kind, and m_detail, m_summary and
    // m_summaryHint stay null.
    if (*m_form.summaryCode) {
        const bool interest = m_form.summaryCode == QLatin1String("0700");
        m_detail = new TKRVRadioButton;
        m_detail->setObjectName(interest ? QStringLiteral("rbDetail") : QStringLiteral("rBtnMX"));
        m_detail->setText(QStringLiteral("明细申报"));
        m_summary = new TKRVRadioButton;
        m_summary->setObjectName(interest ? QStringLiteral("rbSummary") : QStringLiteral("rBtnHZSB"));
        m_summary->setText(QStringLiteral("汇总申报"));
        m_summaryHint = new QLabel(QStringLiteral("(如需汇总申报，请先前往办税服务厅进行开通)"));
        m_summaryHint->setObjectName(QStringLiteral("lbl_sumHint"));
        m_summaryHint->setProperty("Tag", 1);
        auto *choice = new QWidget;
        choice->setObjectName(interest ? QStringLiteral("pnlXnnsr") : QStringLiteral("pnlHZSB"));
        auto *line = new QHBoxLayout(choice);
        line->setContentsMargins(0, 0, 0, 0);
        line->setSpacing(2 * Look::Gap);
        for (QWidget *widget : std::initializer_list<QWidget *>{m_detail, m_summary, m_summaryHint})
            line->addWidget(widget);
        line->addStretch();
        AddCell(layout, QStringLiteral("申报方式"), choice, Columns);
        // One button is enough to listen to, as it reports being switched on and off. UpdateStates
        // also sets it to match the row, and m_filling keeps that from starting a new row.
        connect(m_summary, &QAbstractButton::toggled, this, [this](bool summary) {
            if (!m_filling)
                SwitchFilingKind(summary);
        });
    }
    const struct {
        const char *property;
        const char *control;
        const char *caption;
        const char *prompt;
    } boxes[] = {
        {"GH", "edtGH", "工号", "请输入工号"},
        {"XM", "edtXM", "姓名", "请输入姓名"},
        {"ZZHM", "edtZZHM", "证件号码", "请输入证件号码"},
    };
    for (const auto &box : boxes) {
        auto *search = new TIntelligentSearch;
        search->setObjectName(QString::fromLatin1(box.control));
        search->SetExtraTag(QString::fromLatin1(box.property));
        search->setPlaceholderText(QString::fromUtf8(box.prompt));
        AddCell(layout, QString::fromUtf8(box.caption), search);
        // The property is the key, so ControlOf can find these boxes for a finding although they
        // have no binding.
        m_search[QString::fromLatin1(box.property)] = search;
        connect(search, &TIntelligentSearch::CompleteSelect, this,
                [this](IInterface *person) { ChoosePerson(As<INsrItem>(person)); });
    }
    m_document = new TKRVEdit;
    m_document->setObjectName(QStringLiteral("edtEdtZZLX"));
    m_document->setReadOnly(true);
    m_document->setEnabled(false);
    AddCell(layout, QStringLiteral("证件类型"), m_document);
    const auto date = [&](const char *name, const char *caption) {
        auto *edit = new TKRVDateEdit;
        edit->setObjectName(QString::fromLatin1(name));
        edit->setEnabled(false);
        AddCell(layout, QString::fromUtf8(caption), edit);
        return edit;
    };
    m_from = date("dtpEdtQSRQ", "所得期间起");
    m_to = date("dtpEdtZZRQ", "所得期间止");
}

void TfrmFLSDEdit::BuildVoucherChoice(QGridLayout *layout)
{
    m_voucher = new TKRVRadioButton;
    m_voucher->setObjectName(QStringLiteral("rbYES"));
    m_voucher->setText(QStringLiteral("是"));
    m_noVoucher = new TKRVRadioButton;
    m_noVoucher->setObjectName(QStringLiteral("rbNO"));
    m_noVoucher->setText(QStringLiteral("否"));
    auto *choice = new QWidget;
    choice->setObjectName(QStringLiteral("pnlEdtSFTGCCYZPZ"));
    auto *line = new QHBoxLayout(choice);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(2 * Look::Gap);
    line->addWidget(m_voucher);
    line->addWidget(m_noVoucher);
    line->addStretch();
    AddCell(layout, QStringLiteral("是否提供财产原值凭证"), choice, Columns);
    // ShowRow sets these buttons from the row as well; only a click by the user may go on to
    // ChooseVoucher.
    connect(m_voucher, &QAbstractButton::toggled, this, [this](bool provided) {
        if (!m_filling)
            ChooseVoucher(provided);
    });
}

// --- The person

void TfrmFLSDEdit::LoadPersonLookup()
{
    const INsrItems *persons = m_manager->GetNsrInfos();
    const int count = persons ? persons->GetCount() : 0;
    // Each person is hashed with the result so far as the seed, so order counts as well as
    // content. The start value 1 differs from the initial m_personsHash of 0, which lets even an
    // empty list be set up at the first call.
    size_t hash = 1;
    for (int index = 0; index < count; ++index) {
        const INsrItem *person = persons->GetNsrItem(index);
        hash = qHashMulti(hash, quintptr(person), person->GH(), person->XM(), person->ZZHM());
    }
    if (hash == m_personsHash)
        return;
    m_personsHash = hash;
    // The old entries go first, since they refer to persons in the list that m_persons is about to
    // let go.
    for (const auto &[property, search] : m_search)
        search->ClearItems();
    m_persons = GetTaxNsrManager()->NewNsrItems();
    if (persons)
        m_persons->Assign(persons);
    // All three boxes lead to the same person object, whichever is used. Number 1001 with the name
    // N gives "1001[N]" under GH and "N[1001]" under XM. Someone without a number is left out of
    // GH and appears under XM by name alone.
    for (int index = 0; index < count; ++index) {
        INsrItem *const person = m_persons->GetNsrItem(index);
        const QString number = person->GH();
        const QString name = person->XM();
        if (!number.isEmpty())
            m_search[QStringLiteral("GH")]->AddItem(number + QLatin1Char('[') + name + QLatin1Char(']'), person);
        if (!name.isEmpty()) {
            m_search[QStringLiteral("XM")]->AddItem(
                number.isEmpty() ? name : name + QLatin1Char('[') + number + QLatin1Char(']'), person);
        }
        m_search[QStringLiteral("ZZHM")]->AddItem(person->ZZHM() + QLatin1Char('[') + name + QLatin1Char(']'), person);
    }
}

// Choosing a person discards the current row: StartRow makes a new one and sets the item back to
// the prompt, so amounts typed for one person can't pass to the next. m_person must be set first,
// because NewRow copies it into the row.
void TfrmFLSDEdit::ChoosePerson(INsrItem *person)
{
    Handle("TfrmFLSDEditBase.edtGHCompleteSelect", [&] {
        ClearFindings();
        m_person = person;
        StartRow();
        m_items->setFocus();
    });
}

// Goes by the row, not by the buttons, so it also holds for a row opened from the list. The
// buttons are then set from this answer in UpdateStates.
bool TfrmFLSDEdit::IsSummary() const
{
    return m_row && m_row->NSRID() == GetZZLXCodeDict()->GetHzsbSpecialNo();
}

// A summary is filed under a virtual person with a special number. If none is found, m_person
// stays null, the new row is no summary, and ShowRow puts the choice back on detail.
void TfrmFLSDEdit::SwitchFilingKind(bool summary)
{
    Handle("TfrmFLSDEditBase.SwitchFilingKind", [&] {
        ClearFindings();
        m_person = nullptr;
        if (summary)
            m_person = GetTaxNsrManager()->FindVirtualNsr(GetZZLXCodeDict()->GetHzsbSpecialNo());
        StartRow();
    });
}

void TfrmFLSDEdit::ShowPerson()
{
    const bool summary = IsSummary();
    const QString document = summary ? QString() : GetZZLXCodeDict()->GetNameByCode(m_row->ZZLX());
    m_search[QStringLiteral("GH")]->setText(summary ? QString() : m_row->GH());
    m_search[QStringLiteral("XM")]->setText(summary ? QStringLiteral("汇总申报") : m_row->XM());
    m_search[QStringLiteral("ZZHM")]->setText(summary ? QString() : m_row->ZZHM());
    m_document->setText(document);
    m_from->SetDate(m_row->QSRQ());
    m_to->SetDate(m_row->ZZRQ());
    // The person can only be picked for a new row, and a summary has none to pick.
    for (const auto &[property, search] : m_search)
        search->setEnabled(m_mode == fmNew && !summary);
}

// --- The row

Ref<IIncomeRow> TfrmFLSDEdit::NewRow(const QString &item)
{
    Ref<IIncomeRow> row;
    // The first call gives a row with the manager's own item. If another item is wanted, that row
    // goes back in with the new code for a second call; an empty item keeps the first result.
    if (m_manager->NewTaxItem(row) == 0 && !item.isEmpty() && row->SDXM() != item) {
        row->SetSDXM(item); // which the manager takes over with its rate
        m_manager->NewTaxItem(row);
    }
    if (!row)
        throw Error(QStringLiteral("创建TaxItemManager.NewTaxItem所得项目[%1]对象失败！").arg(item));
    // Without a chosen person the row stays unassigned; CheckBeforeSave stops it later because the
    // document type is empty.
    if (m_person) {
        row->SetNSRID(m_person->NSRID());
        row->SetNsr(m_person.Get());
    }
    return row;
}

void TfrmFLSDEdit::StartRow()
{
    m_exists = false;
    m_row = NewRow({});
    // Guards setCurrentIndex, which would otherwise run ChooseItem and make a second row. ShowRow
    // sets the flag again, and its rollback restores true, so the nesting does no harm.
    const QScopedValueRollback filling(m_filling, true);
    m_items->setCurrentIndex(0);
    ShowRow();
}

void TfrmFLSDEdit::FillItemChoice()
{
    const QScopedValueRollback filling(m_filling, true);
    m_items->clear();
    m_items->addItem(PleaseChoose);
    QStringList codes = m_form.items();
    // An existing row keeps its item, so its code is the single entry after the prompt and gets
    // index 1. This reads m_row, which must therefore hold the opened row before the call.
    if (m_mode != fmNew)
        codes = {m_row->SDXM()};
    for (const QString &code : codes)
        m_items->addItem(GetSDXMCodeDict()->GetNameByCode(code), code);
    m_items->setCurrentIndex(m_mode == fmNew ? 0 : 1);
}

void TfrmFLSDEdit::ChooseItem()
{
    if (m_filling)
        return;
    Handle("TfrmFLSDEditBase.ReadDataFromKRVComboBox", [&] {
        ClearFindings();
        m_exists = false;
        // The prompt carries no data, so choosing it gives an empty code. The form then shows an
        // unspecified row without computing it.
        const QString item = m_items->currentData().toString();
        m_row = NewRow(item);
        if (item.isEmpty())
            return ShowRow();
        // Looks for a stored row only when there is a person to look for and the manager asks for
        // the check. NewRow has already put person and item into the row. On failure the message
        // is all that happens, and the controls are not refreshed.
        if (m_person && m_manager->GetDuplicateCheck() && m_manager->LoadExistData(m_row.Get(), m_exists) != 0)
            return GlobalUIService()->ShowError(m_manager->GetErrorInfo()->GetMessage());
        // A stored row comes with its own amounts and voucher choice, which the defaults below
        // would overwrite.
        if (!m_exists) {
            m_manager->UpdateTaxItemBasicData(m_row.Get(), nullptr, 0);
            if (IKRV_FLSD_TaxItemCCZRSD *transfer = Transfer()) {
                // Only what was sold at an auction may lack the voucher.
                transfer->SetSFTGCCYZPZ(item != GetSDXMCodeDict()->GetCode0904());
                transfer->AdjustByVoucher();
            }
        }
        ComputeAndShow(nullptr);
    });
}

// Expects the row to be a transfer row, as Transfer() is used without a test. The buttons that
// lead here exist only on forms with CCYZ as the first deduction. The adjustment follows the new
// choice and comes before the tax is computed.
void TfrmFLSDEdit::ChooseVoucher(bool provided)
{
    Handle("TfrmFLSDEditBase.ChooseVoucher", [&] {
        Transfer()->SetSFTGCCYZPZ(provided);
        Transfer()->AdjustByVoucher();
        ComputeAndShow(nullptr);
    });
}

// Moves one control's content into the row and tells whether it changed. Numbers are written with
// two decimals, so 5 becomes "5.00". Apart from text fields they are compared by amount, so a mere
// change of format, such as "5" to "5.0", counts as no change and starts no computation.
bool TfrmFLSDEdit::ReadField(const Binding &binding)
{
    const QString property = QString::fromLatin1(binding.field->property);
    QString text;
    if (const auto *box = qobject_cast<TKRVComboBox *>(binding.control))
        text = box->currentText();
    else if (const auto *edit = static_cast<TKRVEdit *>(binding.control); edit->InputStyle() == TKRVEdit::ISText)
        text = edit->text().trimmed();
    else
        text = QString::number(edit->Value(), 'f', 2);
    const QString before = m_row->GetPropValueByName(property);
    if (text == before || (binding.field->kind != TIncomeField::Text && SameNumber(text, before)))
        return false;
    m_row->SetPropValueByName(property, text);
    return true;
}

void TfrmFLSDEdit::Change(const Binding &binding)
{
    if (m_filling || !m_row)
        return;
    Handle("TfrmFLSDEditBase.DoDataChangeEvent", [&] {
        if (!ReadField(binding))
            return;
        const QString property = QString::fromLatin1(binding.field->property);
        // For exempt items the whole of SRE is also MSSD, so an entry of 800 sets both to 800.
        // This must happen before the computation below.
        if (property == QLatin1String("SRE") && m_form.exempt().contains(m_row->SDXM()))
            m_row->SetMSSD(m_row->SRE());
        // Records in the row which property the user changed last, before CalcTax runs on it.
        m_row->SetRowParam(QStringLiteral("COL_USERCHANGE"), property);
        // The hint came from an earlier check of the old value.
        if (auto *field = dynamic_cast<TField *>(binding.control))
            field->SetCustomedHintText({});
        // The control being edited is left out of the refresh; rewriting it would put the cursor
        // back to the start after each keystroke.
        ComputeAndShow(binding.control);
    });
}

// If the computation fails, the message is shown and the controls keep what they had, although the
// row already holds the new input.
void TfrmFLSDEdit::ComputeAndShow(const QWidget *changed)
{
    if (m_row->CalcTax(m_row->Tag()) == 0)
        ShowRow(changed);
    else
        GlobalUIService()->ShowInfo(m_row->GetErrorInfo()->GetMessage());
}

// Writes the row into the controls, except the one being edited. UpdateStates comes last because
// it needs the refilled boxes: it enables a box only if it has more than one entry.
void TfrmFLSDEdit::ShowRow(const QWidget *except)
{
    const QScopedValueRollback filling(m_filling, true);
    ShowPerson();
    for (const Binding &binding : m_bindings) {
        if (binding.control == except)
            continue;
        if (auto *box = qobject_cast<TKRVComboBox *>(binding.control)) {
            ShowChoice(*binding.field, *box);
            continue;
        }
        auto *edit = static_cast<TKRVEdit *>(binding.control);
        const QString text = m_row->GetPropValueByName(QString::fromLatin1(binding.field->property));
        if (edit->InputStyle() == TKRVEdit::ISText)
            edit->setText(text);
        else
            edit->SetValue(text.toDouble());
        edit->setCursorPosition(0);
    }
    UpdateStates();
}

void TfrmFLSDEdit::ShowChoice(const TIncomeField &field, TKRVComboBox &box)
{
    QString list;
    int choice = 0;
    // The list for JJBL comes from the interface of one kind of row, so only forms with such rows
    // may have this field. The other choices use the list of rates that each row offers.
    if (field.property == QLatin1String("JJBL"))
        As<IKRV_FLSD_TaxItemLGH>(m_row.Get())->GetJJBLList(list, choice);
    else
        m_row->GetSLList(list, choice);
    QStringList entries = list.split(QStringLiteral("\r\n"), Qt::SkipEmptyParts);
    // With the voucher there is one rate, without it there are the others.
    if (const IKRV_FLSD_TaxItemCCZRSD *transfer = Transfer(); transfer && entries.size() > 1)
        entries = transfer->SFTGCCYZPZ() == 1 ? entries.mid(entries.size() - 1) : entries.mid(0, entries.size() - 1);
    const QString value = m_row->GetPropValueByName(QString::fromLatin1(field.property));
    box.clear();
    box.addItems(entries);
    const auto chosen =
        std::find_if(entries.cbegin(), entries.cend(), [&](const QString &entry) { return SameNumber(entry, value); });
    // A value that matches no entry shows the first one. Only the display changes here: m_filling
    // is set, so the row keeps its value.
    box.setCurrentIndex(chosen == entries.cend() ? 0 : static_cast<int>(chosen - entries.cbegin()));
}

// Derives what can be used from the mode, the item and the row. Runs inside ShowRow, whose
// m_filling keeps the setChecked calls below from being taken for clicks.
void TfrmFLSDEdit::UpdateStates()
{
    const auto items = GetSDXMCodeDict();
    const QString item = m_items->currentData().toString();
    const bool editable = m_mode != fmView && !item.isEmpty();
    const IKRV_FLSD_TaxItemCCZRSD *transfer = Transfer();
    // Rows that are no transfer count as having a voucher, so nothing is locked for want of one.
    const bool voucher = !transfer || transfer->SFTGCCYZPZ() == 1;
    const QStringList shared = {items->GetCode0701(), items->GetCode0702(), items->GetCode0709()};

    for (const Binding &binding : m_bindings) {
        const QLatin1String property(binding.field->property);
        bool enabled = editable && binding.field->kind != TIncomeField::Computed;
        // With one entry or none there is nothing to choose.
        if (binding.field->kind == TIncomeField::Choice)
            enabled &= static_cast<TKRVComboBox *>(binding.control)->count() > 1;
        // Some fields depend on more than the mode: JJBL on the three shared items, TZDK on a
        // single item, and the deductions CCYZ, YXKCSF and QT on the voucher. Each test can only
        // take away the right to edit, never give it in view mode.
        if (property == QLatin1String("JJBL"))
            enabled &= shared.contains(item);
        else if (property == QLatin1String("TZDK"))
            enabled &= item == items->GetCode0905();
        else if (transfer && QStringList{"CCYZ", "YXKCSF", "QT"}.contains(property))
            enabled &= voucher;
        binding.control->setEnabled(enabled);
    }
    m_items->setEnabled(m_mode == fmNew);
    if (m_summary) {
        // Summary filing has to be opened for this form's code; until then the button is locked
        // and the hint tells a user entering a new row why.
        const bool open = GetHZSBKTXXCodeDict()->IsItemOpened(QString::fromLatin1(m_form.summaryCode));
        m_detail->setEnabled(m_mode == fmNew);
        m_summary->setEnabled(m_mode == fmNew && open);
        m_summaryHint->setVisible(m_mode == fmNew && !open);
        (IsSummary() ? m_summary : m_detail)->setChecked(true);
    }
    if (m_voucher) {
        (voucher ? m_voucher : m_noVoucher)->setChecked(true);
        m_voucher->setEnabled(editable);
        m_noVoucher->setEnabled(editable);
        // "No" can be seen only for the one item that may lack the voucher.
        m_noVoucher->setVisible(item == items->GetCode0904());
    }
    m_save->setEnabled(item != items->GetCode0708()); // may no longer be declared
}

// --- Running and saving

bool TfrmFLSDEdit::Execute(TMode mode, IIncomeRow *listRow)
{
    // The dialog can be used again, so the state of the last run is reset. The order matters: the
    // manager is needed for the lookup and the row, the row for the item choice, and the chosen
    // item for the states set in ShowRow.
    m_saved = false;
    Handle("TfrmFLSDEditBase.Execute", [&] {
        m_manager = m_form.manager();
        if (!m_manager)
            throw Error(QStringLiteral("no manager"));
        m_mode = mode;
        m_listRow = listRow;
        m_person = nullptr;
        m_exists = false;
        ClearFindings();
        if (mode == fmNew)
            LoadPersonLookup();
        m_row = NewRow({});
        if (listRow) {
            // The values go into a row of the dialog's own, so the list stays as it was if the
            // user gives up; Stored copies them back after saving.
            m_row->AssignFrom(listRow);
            m_row->SetNsr(listRow->GetNsr());
        }
        FillItemChoice();
        ShowRow();
        m_help.BindForm(m_manager->GetSDXM() + QStringLiteral("FL"), Body());
        m_save->setVisible(mode != fmView);
        setWindowTitle(mode == fmNew ? m_manager->GetItemName() + QStringLiteral(" 新增")
                           : mode == fmEdit
                           ? m_manager->GetItemName() + QStringLiteral(" 编辑")
                           : GetSDXMCodeDict()->GetNameByCode(m_row->SDXM()) + QStringLiteral(" 浏览"));
        if (mode == fmNew)
            m_search[QStringLiteral("GH")]->setFocus();
        else if (mode == fmEdit)
            ControlOf(QStringLiteral("SRE"))->setFocus();
        // Taken once everything is shown and before the user can type, as reject compares against
        // it.
        m_snapshot = GetDialogContentText(this);
        ShowModal();
    });
    return m_saved;
}

void TfrmFLSDEdit::reject()
{
    // Asks only where saving is possible: not in view mode, nor for an item with the save button
    // locked.
    const bool changed = m_mode != fmView && m_save->isEnabled() && GetDialogContentText(this) != m_snapshot;
    if (changed) {
        const int answer =
            GlobalUIService()->ShowButtons(QStringLiteral("提示消息"), QStringLiteral("您的数据尚未保存,是否保存?"),
                                           QStringLiteral("保存;不保存;取消"));
        // The answers count from 1 in the order of the buttons. 1 saves and closes, but a failed
        // save keeps the dialog open; 2 closes without saving; 3 goes back to the form.
        if (answer == 3 || (answer == 1 && !DoSave()))
            return;
    }
    Tfrm_CustomedDlg::reject();
}

// Finds the control for a property name, also for those outside the bindings: the item and the
// person boxes. Gives null for a name the form doesn't show.
QWidget *TfrmFLSDEdit::ControlOf(const QString &property) const
{
    for (const Binding &binding : m_bindings) {
        if (property == QLatin1String(binding.field->property))
            return binding.control;
    }
    if (property == QLatin1String("SDXM"))
        return m_items;
    const auto search = m_search.find(property);
    return search == m_search.end() ? nullptr : search->second;
}

void TfrmFLSDEdit::ClearFindings()
{
    m_tips->clear();
    for (QWidget *control : Body()->findChildren<QWidget *>()) {
        if (auto *field = dynamic_cast<TField *>(control))
            field->SetCustomedHintText({});
    }
}

bool TfrmFLSDEdit::CheckBeforeSave()
{
    ClearFindings();
    // The document type is filled from the row's person, so an empty one means that no complete
    // person was chosen. A summary has none by nature and is let through.
    if (!IsSummary() && m_document->text().trimmed().isEmpty()) {
        GlobalUIService()->ShowInfo(QStringLiteral("纳税人信息不全，系统不能进行保存，请检查！"));
        m_search[QStringLiteral("GH")]->setFocus();
        return false;
    }
    if (m_items->currentData().toString().isEmpty()) {
        GlobalUIService()->ShowInfo(QStringLiteral("请选择一个所得项目！"));
        m_items->setFocus();
        return false;
    }
    QString caption;
    // A new entry counts as an update when ChooseItem found a stored row. DoSave decides in the
    // same way, so check and save agree.
    const bool update = m_mode == fmEdit || m_exists;
    const int result = m_manager->VerifyObject(
        m_row.Get(), caption, update ? QStringLiteral("SAVETYPE=UPDATE;") : QStringLiteral("SAVETYPE=INSERT;"));
    // A nonzero result need not stop the save: ShowFindings gives true when there were only hints.
    return result == 0 || ShowFindings();
}

bool TfrmFLSDEdit::ShowFindings()
{
    // Text that is no JSON array gives an empty one. The reason for the refusal is then unknown,
    // so the save is stopped with a general message.
    const QJsonArray findings = QJsonDocument::fromJson(m_row->ErrorMsg().toUtf8()).array();
    if (findings.isEmpty()) {
        LogMessage(QStringLiteral("[TfrmFLSDEditBase.DoSetVerifyInfos]后台无有效的组织错误信息"));
        GlobalUIService()->ShowInfo(QStringLiteral("错误信息不明确，请确认！"));
        return false;
    }
    QStringList errors;
    QWidget *first = nullptr;
    for (const QJsonValue &finding : findings) {
        const QString message = finding[QLatin1String("ErrorMsg")].toString();
        // Hints are shown at once and don't count as errors. One hint and one error make errors
        // hold one entry, and the save stops; the hint alone would let it go on.
        if (finding[QLatin1String("Type")].toString() == QLatin1String("Hint")) {
            GlobalUIService()->ShowInfo(message);
            continue;
        }
        errors << message;
        QWidget *const control = ControlOf(finding[QLatin1String("PropName")].toString());
        if (auto *field = dynamic_cast<TField *>(control))
            field->SetCustomedHintText(message);
        // A disabled control can't take the focus, so the first usable one is remembered.
        if (!first && control && control->isEnabled())
            first = control;
    }
    // Below the fields too: not every finding has a field of its own.
    m_tips->setText(errors.join(QLatin1Char('\n')));
    if (first)
        first->setFocus();
    return errors.isEmpty();
}

bool TfrmFLSDEdit::DoSave()
{
    return Guarded("TfrmFLSDEditBase.DoSave", nullptr, false, [&] {
        if (!CheckBeforeSave())
            return false;
        const QString type = m_mode == fmEdit || m_exists ? QStringLiteral("UPDATE") : QStringLiteral("INSERT");
        // The manager may change this parameter while saving, and it is read again afterwards to
        // learn what was really done.
        m_row->SetRowParam(QStringLiteral("SAVETYPE"), type);
        const Ref<IIncomeRows> rows = m_manager->NewTaxItems();
        rows->AddTaxItem(m_row.Get());
        if (m_manager->SaveObjects(rows.Get(), QStringLiteral("SAVETYPE=%1;").arg(type), nullptr) != 0) {
            ShowErrorInfoResult(m_mode == fmNew ? QStringLiteral("新增报表") : QStringLiteral("修改报表"),
                                m_manager->GetErrorInfo(), QStringLiteral("关闭"));
            return false;
        }
        // The manager turns an insert of a stored row into an update.
        Stored(m_row->GetRowParam(QStringLiteral("SAVETYPE")) == QLatin1String("INSERT"));
        return true;
    });
}

// Runs after a successful save and brings the loaded list, the form and the snapshot into line
// with what was stored.
void TfrmFLSDEdit::Stored(bool added)
{
    m_saved = true;
    IIncomeRows *const loaded = m_manager->GetQueryItems();
    const int position = loaded->IndexOfWYID(m_row->WYID());
    // A row already in the list is updated in place, so other holders of that object see the new
    // values. Otherwise the saved row itself joins the list.
    if (position >= 0) {
        m_listRow = loaded->GetTaxItem(position);
        m_listRow->AssignFrom(m_row.Get());
    } else {
        loaded->AddTaxItem(m_row.Get());
    }
    // A new row and no person make the form ready for the next entry. This also parts the dialog
    // from the row that may just have joined the list, so further typing can't alter it.
    if (m_mode == fmNew) {
        m_person = nullptr;
        StartRow();
    }
    // Must follow StartRow: taken earlier, it would hold the saved entry, and closing the emptied
    // form would ask about unsaved changes.
    m_snapshot = GetDialogContentText(this);
    if (OnSaved)
        OnSaved(added);
    GlobalUIService()->ShowInfo(added ? QStringLiteral("新增成功！") : QStringLiteral("修改成功！"));
    if (m_mode == fmNew)
        m_search[QStringLiteral("GH")]->setFocus();
}
