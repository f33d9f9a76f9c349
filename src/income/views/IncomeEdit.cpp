#include "IncomeEdit.h"

#include "Declaration.h"
#include "RowChange.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Dictionaries.h"
#include "income/rows/IncomeRows.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/income/IIncomeRows.h"

#include <QGridLayout>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr int FormWidth = 1020;

const QString PleaseChoose = QStringLiteral("－请选择－");

// A text to read and to copy rather than a field.
void ShowPlain(TKRVEdit &edit, bool plain)
{
    edit.setReadOnly(plain);
    edit.SetSideLines(plain ? TKRVEdit::TSideLines() : TKRVEdit::SL_ALL);
    edit.setTextMargins(plain ? QMargins(Look::Gap, 0, Look::Gap, 0) : QMargins()); // in line with the fields
    edit.setFocusPolicy(plain ? Qt::ClickFocus : Qt::StrongFocus);
}

void SelectText(QWidget *edit)
{
    edit->setFocus();
    static_cast<QLineEdit *>(edit)->selectAll();
}

bool SameNumber(const QString &left, const QString &right)
{
    return Money::FromDouble(left.toDouble()) == Money::FromDouble(right.toDouble());
}

} // namespace

void TIncomeEdit::LoadPersonLookup()
{
    if (m_search.empty())
        return;
    const INsrItems *persons = m_manager->GetNsrInfos();
    const int count = persons ? persons->GetCount() : 0;
    size_t hash = 1;
    for (int index = 0; index < count; ++index) {
        const INsrItem *person = persons->GetNsrItem(index);
        hash = qHashMulti(hash, quintptr(person), person->GH(), person->XM(), person->ZZHM());
    }
    if (hash == m_personsHash)
        return;
    m_personsHash = hash;
    for (const auto &[property, search] : m_search) {
        search->ClearItems();
        search->ExplainNothing(m_manager->GetPersonRule());
    }
    m_hasNumbers = true;
    m_persons = GetTaxNsrManager()->NewNsrItems();
    if (persons)
        m_persons->Assign(persons);
    const auto entry = [](const QString &text, const QString &note) {
        return note.isEmpty() ? text : text + QLatin1Char('[') + note + QLatin1Char(']');
    };
    for (int index = 0; index < count; ++index) {
        INsrItem *const person = m_persons->GetNsrItem(index);
        const QString number = person->GH();
        const QString name = person->XM();
        m_hasNumbers = m_hasNumbers && !number.isEmpty();
        if (!number.isEmpty())
            m_search[QStringLiteral("GH")]->AddItem(entry(number, name), person);
        if (!name.isEmpty())
            m_search[QStringLiteral("XM")]->AddItem(entry(name, number.isEmpty() ? person->ZZHM().right(4) : number),
                                                    person); // or namesakes look alike
        m_search[QStringLiteral("ZZHM")]->AddItem(entry(person->ZZHM(), name), person);
    }
}

// Where the next row begins: who has no work number is found by his name only, and there everybody is.
void TIncomeEdit::FocusStart()
{
    if (m_search.empty())
        return FocusFirstField();
    m_search[m_hasNumbers ? QStringLiteral("GH") : QStringLiteral("XM")]->setFocus();
}

void TIncomeEdit::FocusFirstField()
{
    for (const Binding &binding : m_bindings) {
        if (binding.field.kind == TRowField::Computed || !binding.control->isEnabled())
            continue;
        if (qobject_cast<QLineEdit *>(binding.control))
            SelectText(binding.control);
        else
            binding.control->setFocus();
        return;
    }
}

void TIncomeEdit::ChoosePerson(INsrItem *person)
{
    Handle("TIncomeEdit.edtGHCompleteSelect", [&] {
        m_person = person;
        FillItemChoice();
        StartRow();
        if (!person)
            return;
        m_items->setCurrentIndex(std::max(m_items->findData(ItemOf(*person)), 0));
        ChosenItem().isEmpty() ? m_items->setFocus() : FocusFirstField();
    });
}

bool TIncomeEdit::IsSummary() const
{
    return m_row && m_row->NSRID() == GetZZLXCodeDict()->GetHzsbSpecialNo();
}

void TIncomeEdit::SwitchFilingKind(bool summary)
{
    Handle("TIncomeEdit.SwitchFilingKind", [&] {
        m_person = nullptr;
        if (summary)
            m_person = GetTaxNsrManager()->FindVirtualNsr(GetZZLXCodeDict()->GetHzsbSpecialNo());
        StartRow();
    });
}

void TIncomeEdit::ShowPerson()
{
    m_from->SetDate(m_row->QSRQ());
    m_to->SetDate(m_row->ZZRQ());
    if (m_search.empty())
        return;
    const bool summary = IsSummary();
    m_search[QStringLiteral("GH")]->setText(summary ? QString() : m_row->GH());
    m_search[QStringLiteral("XM")]->setText(summary ? QStringLiteral("汇总申报") : m_row->XM());
    m_search[QStringLiteral("ZZHM")]->setText(summary ? QString() : m_row->ZZHM());
    for (const auto &[property, search] : m_search) {
        search->setEnabled(m_mode == fmNew && !summary);
        search->setCursorPosition(0);
        search->setToolTip(search->text()); // names can be long
    }
    m_document->setText(summary ? QString() : GetZZLXCodeDict()->GetNameByCode(m_row->ZZLX()));
    m_document->setCursorPosition(0);
}

Ref<IIncomeRow> TIncomeEdit::NewRow(const QString &sdxm)
{
    Ref<IIncomeRow> row;
    if (m_manager->NewTaxItem(row) == 0 && !sdxm.isEmpty() && row->SDXM() != sdxm) {
        row->SetSDXM(sdxm); // which the manager takes over with its rate
        (void)m_manager->NewTaxItem(row);
    }
    if (!row)
        throw Error(QStringLiteral("创建TaxItemManager.NewTaxItem所得项目[%1]对象失败！").arg(sdxm));
    if (m_person) {
        row->SetNSRID(m_person->NSRID());
        row->SetNsr(m_person.Get());
    }
    return row;
}

void TIncomeEdit::StartRow()
{
    ClearFindings();
    m_exists = false;
    m_row = NewRow({});
    {
        const QScopedValueRollback filling(m_filling, true);
        m_items->setCurrentIndex(0);
        ShowRow();
    }
    ChooseFirstItem();
}

// Without a person it can be the first one.
void TIncomeEdit::ChooseFirstItem()
{
    if (m_mode == fmNew && m_search.empty())
        m_items->setCurrentIndex(1);
}

// Each item has its own idea of what the income is.
void TIncomeEdit::ExplainIncome()
{
    if (auto *const caption = Body()->findChild<QLabel *>(QStringLiteral("lblSRE")))
        m_help.Explain(caption, FollowHelpText(QStringLiteral("lbl14"), ChosenItem() + QStringLiteral("FL")));
}

QString TIncomeEdit::ChosenItem() const
{
    return m_items->currentData().toString();
}

void TIncomeEdit::FillItemChoice()
{
    const QScopedValueRollback filling(m_filling, true);
    m_items->clear();
    m_items->addItem(PleaseChoose);
    for (const QString &code : m_mode == fmNew ? Items() : QStringList{m_row->SDXM()})
        m_items->addItem(ItemName(code), code);
    m_items->setCurrentIndex(m_mode == fmNew ? 0 : 1);
}

void TIncomeEdit::ChooseItem()
{
    if (m_filling)
        return;
    Handle("TIncomeEdit.ReadDataFromKRVComboBox", [&] {
        ClearFindings();
        m_exists = false;
        ExplainIncome();
        const QString item = ChosenItem();
        m_row = NewRow(item);
        if (item.isEmpty())
            return ShowRow();
        if (m_person && m_manager->LoadExistData(m_row.Get(), m_exists) != 0)
            return GlobalUIService()->ShowError(m_manager->GetErrorInfo()->GetMessage());
        if (m_exists) {
            m_replaced->setText(QStringLiteral("该人员本月已填写过此所得项目，原收入%1元，保存后将修改原有数据。")
                                    .arg(FormatMoney(m_row->SRE())));
        } else if (m_manager->UpdateTaxItemBasicData(m_row.Get(), nullptr, 0) != 0) {
            return GlobalUIService()->ShowError(m_manager->GetErrorInfo()->GetMessage());
        } else {
            StartItem(*m_row);
        }
        RowLoaded();
        ComputeAndShow();
    });
}

bool TIncomeEdit::ReadControl(const Binding &binding)
{
    QString text;
    if (const auto *box = qobject_cast<TKRVComboBox *>(binding.control)) {
        const QVariant code = box->currentData();
        text = code.isValid() ? code.toString() : box->currentText();
        if (text.isEmpty() && m_row->GetPropDataTypeByName(binding.Property()) == pdtInteger)
            text = QStringLiteral("0"); // the choice was taken back
    } else if (const auto *edit = static_cast<TKRVEdit *>(binding.control); binding.field.kind == TRowField::Text) {
        text = edit->text().trimmed();
    } else {
        text = edit->NumberText();
    }
    const QString before = m_row->GetPropValueByName(binding.Property());
    const bool isNumber = binding.field.kind != TRowField::Text && !text.isEmpty() && !before.isEmpty();
    if (text == before || (isNumber && SameNumber(text, before)))
        return false;
    m_row->SetPropValueByName(binding.Property(), text);
    return true;
}

void TIncomeEdit::Change(const Binding &binding)
{
    if (m_filling || !m_row)
        return;
    Handle("TIncomeEdit.DoDataChangeEvent", [&] {
        if (!ReadControl(binding))
            return;
        FollowUserChange(*m_row, binding.Property());
        auto &field = dynamic_cast<TField &>(*binding.control);
        if (const QString objection = Objection(binding.Property());
            !objection.isEmpty() || !m_findings.contains(field.CustomedHintText()))
            field.SetCustomedHintText(objection);
        ComputeAndShow(binding.control);
        RecheckFindings();
    });
}

// A finding goes as soon as it no longer holds, whichever value was put right.
void TIncomeEdit::RecheckFindings()
{
    if (m_findings.isEmpty())
        return;
    QStringList left;
    if (Verify() != 0) {
        for (const QJsonValue &finding : QJsonDocument::fromJson(m_row->ErrorMsg().toUtf8()).array())
            left << finding[QLatin1String("ErrorMsg")].toString();
    }
    const auto isRight = [&](const QString &finding) { return !left.contains(finding); };
    for (const Binding &binding : m_bindings) {
        auto &field = dynamic_cast<TField &>(*binding.control);
        if (m_findings.contains(field.CustomedHintText()) && isRight(field.CustomedHintText()))
            field.SetCustomedHintText({});
    }
    if (m_findings.removeIf(isRight) > 0)
        ShowTips(m_findings.join(u'\n'), Look::ErrorText);
}

void TIncomeEdit::ComputeAndShow(const QWidget *changed)
{
    if (m_row->CalcTax(m_row->Tag()) == 0)
        ShowRow(changed);
    else
        GlobalUIService()->ShowInfo(m_row->GetErrorInfo()->GetMessage());
}

void TIncomeEdit::ShowRow(const QWidget *except)
{
    const QScopedValueRollback filling(m_filling, true);
    ShowPerson();
    for (const Binding &binding : m_bindings) {
        if (binding.control != except)
            ShowValue(binding);
    }
    UpdateStates();
}

QString TIncomeEdit::Choices(const QString &property)
{
    if (property == QLatin1String("JZLX"))
        return GetYXLZJZECodeDict()->GetNameList();
    QString rates;
    int usual = 0;
    m_row->GetSLList(rates, usual);
    return rates;
}

QString TIncomeEdit::ChoiceCodes(const QString &property)
{
    return property == QLatin1String("JZLX") ? GetYXLZJZECodeDict()->GetCodeList() : QString();
}

QString TIncomeEdit::ShownValue(const QString &property) const
{
    const bool isOpen = m_manager->GetItemValueByPropName(m_row.Get(), property) == ToCalculate;
    return isOpen ? ToCalculate : m_row->GetPropValueByName(property);
}

QString TIncomeEdit::Subject() const
{
    return m_mode == fmView ? ItemName(m_row->SDXM()) : m_manager->GetItemName();
}

QString TIncomeEdit::HelpModule() const
{
    return m_manager->GetSDXM() + QStringLiteral("FL");
}

void TIncomeEdit::ShowValue(const Binding &binding)
{
    const QString value = ShownValue(binding.Property());
    if (auto *box = qobject_cast<TKRVComboBox *>(binding.control)) {
        box->SetItems(Choices(binding.Property()));
        const QString codes = ChoiceCodes(binding.Property());
        if (!codes.isEmpty())
            box->SetRelateItems(codes);
        int chosen = box->findData(value);
        for (int index = 0; codes.isEmpty() && chosen < 0 && index < box->count(); ++index) {
            if (SameNumber(box->itemText(index), value))
                chosen = index;
        }
        if (codes.isEmpty() && chosen < 0 && !value.isEmpty()) { // or the next change would read the first one
            chosen = box->count();
            box->addItem(value);
        }
        return box->setCurrentIndex(std::max(chosen, 0));
    }
    auto *edit = static_cast<TKRVEdit *>(binding.control);
    if (binding.field.kind == TRowField::Text || value == ToCalculate)
        edit->setText(value);
    else
        edit->SetNumberText(value);
    edit->setCursorPosition(0);
}

bool TIncomeEdit::IsEditable(const QString &, const QString &) const
{
    return true;
}

void TIncomeEdit::UpdateStates()
{
    const QString item = ChosenItem();
    const bool editable = m_mode != fmView && !item.isEmpty();
    if (m_document)
        ShowPlain(*m_document, true);
    for (const Binding &binding : m_bindings) {
        const auto *box = qobject_cast<TKRVComboBox *>(binding.control);
        const bool plain = !box && (m_mode == fmView || binding.field.kind == TRowField::Computed);
        if (!box)
            ShowPlain(static_cast<TKRVEdit &>(*binding.control), plain);
        binding.control->setEnabled(
            plain || (editable && (!box || box->count() > 1) && IsEditable(binding.Property(), item)));
    }
    m_items->setEnabled(m_mode == fmNew && (!m_person || ItemOf(*m_person).isEmpty()));
    if (m_replaced)
        m_replaced->setVisible(m_exists);
    if (const auto [detail, summary] = m_filingKind; summary) {
        const bool isActive = GetHZSBKTXXCodeDict()->IsItemOpened(m_activation);
        detail->setEnabled(m_mode == fmNew);
        summary->setEnabled(m_mode == fmNew && isActive);
        m_summaryHint->setVisible(m_mode == fmNew && !isActive);
        (IsSummary() ? summary : detail)->setChecked(true);
    }
    m_save->setEnabled(!IsClosed(item));
    if (m_mode == fmNew && IsClosed(item))
        ShowTips(QStringLiteral("该所得项目已不能申报，请选择其他所得项目。"), Look::ErrorText);
    AfterShowData(item, editable);
}

void TIncomeEdit::Prepare(IIncomeItemManager *manager, IIncomeRow *listRow)
{
    m_manager = manager;
    m_listRow = listRow;
    m_person = nullptr;
    m_exists = false;
}

bool TIncomeEdit::Execute(TMode mode)
{
    m_saved = false;
    m_row = nullptr;
    if (const QString reason = m_listRow ? WhyNot(*m_listRow, 0) : QString(); !reason.isEmpty()) {
        GlobalUIService()->ShowInfo(reason);
        return false;
    }
    Handle("TIncomeEdit.Execute", [&] {
        m_mode = mode;
        ClearFindings();
        // Here a person's second row of an item changes the first.
        const auto restore =
            qScopeGuard([this, before = m_manager->GetDuplicateCheck()] { m_manager->SetDuplicateCheck(before); });
        m_manager->SetDuplicateCheck(true);
        if (mode == fmNew)
            LoadPersonLookup();
        m_row = NewRow({});
        if (m_listRow) {
            m_row->AssignFrom(m_listRow.Get());
            m_row->SetNsr(m_listRow->GetNsr());
        }
        RowLoaded();
        FillItemChoice();
        ShowRow();
        ChooseFirstItem();
        m_help.BindForm(HelpModule(), Body());
        ExplainIncome();
        m_save->setVisible(mode != fmView);
        for (QWidget *button : {m_previous, m_next}) {
            button->setVisible(mode != fmNew && OnNavigate);
            button->setEnabled(true);
        }
        setWindowTitle(Subject()
                       + (mode == fmNew        ? QStringLiteral(" 新增")
                              : mode == fmEdit ? QStringLiteral(" 编辑")
                                               : QStringLiteral(" 浏览")));
        if (mode == fmNew)
            FocusStart();
        else if (mode == fmEdit)
            SelectText(GetDataControl(QStringLiteral("SRE")));
        if (!testAttribute(Qt::WA_Resized)) {
            m_grid->setRowStretch(m_grid->rowCount(), 1); // what is left stays below
            const int width = std::max(m_grid->minimumSize().width(), FormWidth);
            SetBodySize({width + 2 * Look::Gap, m_grid->sizeHint().height() + Look::ControlHeight});
        }
        m_snapshot = GetDialogContentText(this);
        ShowModal();
    });
    if (!m_row)
        GlobalUIService()->ShowInfo(QStringLiteral("基础数据有问题，请联系主管税务机关！"));
    return m_saved;
}

void TIncomeEdit::reject()
{
    if (SaveChanges())
        Tfrm_CustomedDlg::reject();
}

bool TIncomeEdit::SaveChanges()
{
    if (m_mode == fmView || !m_save->isEnabled() || GetDialogContentText(this) == m_snapshot)
        return true;
    const TLeaving leaving = AskBeforeLeaving();
    return leaving == lvDiscard || (leaving == lvSave && DoSave());
}

void TIncomeEdit::GoToNeighbour(bool forward)
{
    Handle("TIncomeEdit.GotoNeighbour", [&] {
        if (!SaveChanges())
            return;
        bool isLast = false;
        IIncomeRow *const row = OnNavigate(forward, isLast);
        QWidget *const there = forward ? m_next : m_previous;
        QWidget *const back = forward ? m_previous : m_next;
        back->setEnabled(true);
        there->setEnabled(row && !isLast);
        const QString reason = row ? WhyNot(*row, forward ? 1 : -1) : QString();
        GlobalUIService()->ShowInfo(reason);
        if (!row || !reason.isEmpty()) {
            there->setEnabled(false);
            back->setFocus();
            return;
        }
        ClearFindings();
        m_listRow = row;
        m_row = NewRow({});
        m_row->AssignFrom(row);
        m_row->SetNsr(row->GetNsr());
        RowLoaded();
        FillItemChoice();
        ShowRow();
        m_snapshot = GetDialogContentText(this);
        (there->isEnabled() ? there : back)->setFocus();
    });
}

QWidget *TIncomeEdit::GetDataControl(const QString &property) const
{
    for (const Binding &binding : m_bindings) {
        if (property.compare(binding.Property(), Qt::CaseInsensitive) == 0)
            return binding.control;
    }
    if (property == QLatin1String("SDXM"))
        return m_items;
    const auto search = m_search.find(property);
    return search == m_search.end() ? nullptr : search->second;
}

void TIncomeEdit::ShowTips(const QString &text, QRgb colour)
{
    QPalette palette = m_tips->palette();
    palette.setColor(QPalette::WindowText, QColor(colour));
    m_tips->setPalette(palette);
    m_tips->setText(text);
}

void TIncomeEdit::ClearFindings()
{
    m_tips->clear();
    m_findings.clear();
    for (QWidget *control : Body()->findChildren<QWidget *>()) {
        if (auto *field = dynamic_cast<TField *>(control))
            field->SetCustomedHintText({});
    }
}

bool TIncomeEdit::CheckBeforeSave()
{
    ClearFindings();
    if (m_document && !IsSummary() && m_document->text().trimmed().isEmpty()) {
        GlobalUIService()->ShowInfo(QStringLiteral("纳税人信息不全，系统不能进行保存，请检查！"));
        FocusStart();
        return false;
    }
    if (ChosenItem().isEmpty()) {
        GlobalUIService()->ShowInfo(QStringLiteral("请选择一个所得项目！"));
        m_items->setFocus();
        return false;
    }
    if (!CheckEntered())
        return false;
    return Verify() == 0 || ShowFindings();
}

int TIncomeEdit::Verify()
{
    QString caption;
    const bool update = m_mode == fmEdit || m_exists;
    return m_manager->VerifyObject(m_row.Get(), caption,
                                   update ? QStringLiteral("SAVETYPE=UPDATE;") : QStringLiteral("SAVETYPE=INSERT;"));
}

bool TIncomeEdit::ShowFindings()
{
    const QJsonArray findings = QJsonDocument::fromJson(m_row->ErrorMsg().toUtf8()).array();
    if (findings.isEmpty()) {
        LogMessage(QStringLiteral("[TIncomeEdit.DoSetVerifyInfos]后台无有效的组织错误信息"));
        GlobalUIService()->ShowInfo(QStringLiteral("错误信息不明确，请确认！"));
        return false;
    }
    if (!ConfirmHints(*m_row))
        return false;
    QStringList errors;
    QStringList fieldless;
    QWidget *first = nullptr;
    for (const QJsonValue &finding : findings) {
        const QString message = finding[QLatin1String("ErrorMsg")].toString();
        if (finding[QLatin1String("Type")].toString() == QLatin1String("Hint")) {
            if (finding[QLatin1String("HintConfirm")].toString() != QLatin1String("1"))
                GlobalUIService()->ShowInfo(message);
            continue;
        }
        if (!errors.contains(message)) // two fields may share one
            errors << message;
        QWidget *const control = GetDataControl(finding[QLatin1String("PropName")].toString());
        if (auto *field = dynamic_cast<TField *>(control))
            field->SetCustomedHintText(message);
        else if (!fieldless.contains(message))
            fieldless << message;
        if (!first && control && control->isEnabled())
            first = control;
    }
    // Below the fields too, which may be out of sight.
    m_findings = errors;
    ShowTips(errors.join(QLatin1Char('\n')), Look::ErrorText);
    GlobalUIService()->ShowInfo(fieldless.join(QLatin1Char('\n')));
    if (first)
        first->setFocus();
    return errors.isEmpty();
}

bool TIncomeEdit::DoSave()
{
    return Succeeds("TIncomeEdit.DoSave", [&] {
        bool overwrites = m_exists;
        if (!CheckBeforeSave() || (m_mode == fmNew && !ConfirmNew(overwrites)) || !ConfirmSave(*m_manager, *m_row))
            return false;
        // The stored row may stand on a page of the list that nobody has read.
        if (IIncomeRows *const loaded = m_manager->GetQueryItems(); m_exists)
            loaded->GetTaxItem(loaded->GetCount() - 1);
        const bool update = m_mode == fmEdit || overwrites;
        if (!SaveRow(*m_manager, *m_row, update ? QStringLiteral("UPDATE") : QStringLiteral("INSERT"))) {
            ShowErrorInfoResult(m_mode == fmNew ? QStringLiteral("新增报表") : QStringLiteral("修改报表"),
                                m_manager->GetErrorInfo(), QStringLiteral("关闭"));
            return false;
        }
        // The manager turns an insert of a stored row into an update.
        Stored(m_row->GetRowParam(QStringLiteral("SAVETYPE")) == QLatin1String("INSERT"));
        return true;
    });
}

void TIncomeEdit::Stored(bool added)
{
    m_saved = true;
    findChild<QAbstractButton *>(QStringLiteral("btnCancel"))->setText(QStringLiteral("关闭")); // nothing is undone
    IIncomeRows *const loaded = m_manager->GetQueryItems();
    if (const int position = loaded->IndexOfWYID(m_row->WYID()); position >= 0) {
        m_listRow = loaded->GetTaxItem(position);
        m_listRow->AssignFrom(m_row.Get());
    } else if (added) {
        loaded->AddTaxItem(m_row.Get());
    } else if (m_mode == fmEdit) {
        m_listRow->AssignFrom(m_row.Get());
    }
    if (m_mode == fmNew) {
        m_person = nullptr;
        StartRow();
    } else {
        RowLoaded();
        ShowRow(); // the manager may have changed it
    }
    m_snapshot = GetDialogContentText(this);
    if (OnSaved)
        OnSaved(added);
    GlobalUIService()->ShowInfo(added ? QStringLiteral("新增成功！") : QStringLiteral("修改成功！"));
    if (m_mode == fmNew)
        FocusStart();
}
