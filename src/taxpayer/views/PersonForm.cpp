/*
 * Carries the values of one person between an INsrItem and the controls of the form, and keeps the
 * controls consistent with each other. Each control is bound to a column and a kind, and the kind
 * decides how SetValue and ValueOf translate between stored codes and shown names. Show loads a
 * person and ends with UpdateStates, which works out what is enabled, emptied and marked; a user's
 * choice takes the same way through the handlers in ConnectRules and then emits Changed. Read
 * writes the controls back. While m_showing is set, these handlers do nothing, so that loading
 * doesn't count as a choice.
 */
#include "PersonForm.h"

#include "Public.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVCheckBox.h"
#include "controls/fields/KRVCheckListEdit.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/fields/VertListControl.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/PropertyReader.h"
#include "frame/PropertyText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/ISysConfig.h"
#include "law/TaxLaw.h"

#include <QLabel>
#include <QScopedValueRollback>

namespace {

// The nationality that a document can't be without; empty when there are several.
QString NationalityOf(const QString &document)
{
    // "201" gives the code 156 and "220" the code 158, while "208" is in neither list and gives an
    // empty text. UpdateStates takes the empty result to mean that the user may choose the
    // nationality.
    static const QStringList chinese = {"201", "203", "30", "40", "227"};
    static const QStringList taiwanese = {"220", "213", "238"};
    return chinese.contains(document)  ? GetGJDQCodeDict()->GetCode156()
        : taiwanese.contains(document) ? GetGJDQCodeDict()->GetCode158()
                                       : QString();
}

// Their holders have a name in Chinese too.
bool HasChineseName(const QString &document)
{
    static const QStringList documents = {"208", "233", "239", "240", "241"};
    return documents.contains(document);
}

// findData returns -1 for a code that isn't in the list; the maximum turns this into the first
// entry instead of no selection.
void Choose(TKRVComboBox &box, const QString &code)
{
    box.setCurrentIndex(std::max(0, box.findData(code)));
}

// Date fields are line edits too and are cleared as such. Controls of other classes, such as
// ticks, keep their value.
void Empty(QWidget &control)
{
    if (auto *const edit = qobject_cast<QLineEdit *>(&control))
        edit->clear();
    else if (auto *const box = qobject_cast<TKRVComboBox *>(&control))
        box->setCurrentIndex(0);
}

// The old entries go first, as the list is filled again for every document. Empty parts are
// skipped, so a line break at the end adds no blank country.
void FillCountries(TIntelligentSearch &search, const QString &names)
{
    search.ClearItems();
    for (const QString &name : names.split(QStringLiteral("\r\n"), Qt::SkipEmptyParts))
        search.AddItem(name);
}

} // namespace

// The pointer leads into m_bindings and must not be kept across the adding of another binding,
// which may move the elements.
const PersonForm::Binding *PersonForm::Find(const QString &column) const
{
    const auto found = std::ranges::find(m_bindings, column, &Binding::column);
    return found == m_bindings.end() ? nullptr : &*found;
}

// Null both when the form lacks the column and when its control is of another class. Callers that
// use the result directly rely on the column being in each form.
template <class Widget>
Widget *PersonForm::At(const char *column) const
{
    return qobject_cast<Widget *>(Control(QLatin1String(column)));
}

QWidget *PersonForm::Control(const QString &column) const
{
    const Binding *const binding = Find(column);
    return binding ? binding->control : nullptr;
}

QString PersonForm::ColumnOf(const QWidget *control) const
{
    const auto found = std::ranges::find(m_bindings, control, &Binding::control);
    return found == m_bindings.end() ? QString() : found->column;
}

// A column that the form lacks gives the same empty text as a list without a choice, so the rules
// can ask for columns of either form.
QString PersonForm::Code(const char *column) const
{
    const Binding *const binding = Find(QLatin1String(column));
    return binding ? ValueOf(*binding) : QString();
}

std::vector<QWidget *> PersonForm::Fields() const
{
    // isEnabled also takes the parents into account: while the whole form is disabled, no field is
    // returned.
    std::vector<QWidget *> fields;
    for (const Binding &binding : m_bindings) {
        if (binding.control->isEnabled())
            fields.push_back(binding.control);
    }
    return fields;
}

int PersonForm::Status() const
{
    return m_abnormal->isChecked();
}

// The static casts rely on the kind matching the class of the control; a new kind needs its case
// here and in SetValue. Read sends addresses to ReadAddress instead, since they fill four
// properties.
QString PersonForm::ValueOf(const Binding &binding) const
{
    QWidget *const control = binding.control;
    // A lambda, so that the cast to a line edit happens only in the cases that have one.
    const auto text = [control] { return static_cast<QLineEdit *>(control)->text().trimmed(); };
    switch (binding.field.kind) {
    case Choice:
        return static_cast<TKRVComboBox *>(control)->currentData().toString();
    case Country:
        return GetGJDQCodeDict()->GetCodeByAnyName(text());
    case Bank:
        return GetBanksCodeDict()->GetCodeByName(text());
    case Date:
        return PropertyText::FromDate(static_cast<TKRVDateEdit *>(control)->Date());
    case Tick:
        return static_cast<TKRVCheckBox *>(control)->isChecked() ? QStringLiteral("1") : QStringLiteral("0");
    case Province:
        return GetJZDZCodeDict()->GetProvinceCodeByName(static_cast<TVertListControl *>(control)->LevelText(1));
    case Number:
        // For numbers the limit means decimals: with a limit of 2, 12.5 becomes "12.50".
        return QString::number(static_cast<TKRVEdit *>(control)->Value(), 'f', binding.field.limit);
    case Reasons:
        return GetSSSYCodeDict()->CodeListByNameList(text());
    case Address:
    case Text:
        break;
    }
    return text();
}

// The binding has one column, that of the province, and the part before its first underscore names
// the group: "AB_SHENG" leads to AB_SHENG, AB_SHI, AB_QX and AB_JD. A level left empty is stored
// as an empty code, which replaces an earlier one.
void PersonForm::ReadAddress(const Binding &binding, INsrItem &person) const
{
    const auto *const picker = static_cast<TVertListControl *>(binding.control);
    const Ref<IJZDZCodeDict> regions = GetJZDZCodeDict();
    const QString names[] = {picker->LevelText(1), picker->LevelText(2), picker->LevelText(3), picker->LevelText(4)};
    const QString place = binding.column.section(u'_', 0, 0);
    const auto store = [&](const char *level, const QString &code) {
        person.SetPropValueByName(place + QLatin1String(level), code);
    };
    store("_SHENG", names[0].isEmpty() ? QString() : regions->GetProvinceCodeByName(names[0]));
    store("_SHI", names[1].isEmpty() ? QString() : regions->GetCityCodeByName(names[0], names[1]));
    store("_QX", names[2].isEmpty() ? QString() : regions->GetCountyCodeByName(names[0], names[1], names[2]));
    store("_JD", names[3].isEmpty() ? QString() : regions->GetStreetCodeByName(names[0], names[1], names[2], names[3]));
}

// Disabled fields are read as well. This is how a number that no longer applies leaves the person:
// UpdateStates has emptied its control, and the empty text is stored here.
void PersonForm::Read(INsrItem &person) const
{
    person.SetNSRZT(Status());
    for (const Binding &binding : m_bindings) {
        if (binding.field.kind == Address)
            ReadAddress(binding, person);
        else if (binding.column == QLatin1String("RZSGLX")) // the usual one, as long as none is chosen
            person.SetRZSGLX(ValueOf(binding).isEmpty() ? GetRZSGCYLXCodeDict()->GetEmployeeCode().toInt()
                                                        : ValueOf(binding).toInt());
        else if (binding.column != QLatin1String("NSRSBH")) // only the tax authority gives it
            person.SetPropValueByName(binding.column, ValueOf(binding));
    }
}

// The reverse of ValueOf. A code that isn't in a choice list shows the first entry.
void PersonForm::SetValue(const Binding &binding, const INsrItem &person)
{
    const QString value = person.GetPropValueByName(binding.column);
    QWidget *const control = binding.control;
    switch (binding.field.kind) {
    case Choice:
        return Choose(*static_cast<TKRVComboBox *>(control), value);
    case Country:
        return static_cast<QLineEdit *>(control)->setText(GetGJDQCodeDict()->GetShortNameByCode(value));
    case Bank:
        return static_cast<QLineEdit *>(control)->setText(GetBanksCodeDict()->GetNameByCode(value));
    case Date:
        return static_cast<TKRVDateEdit *>(control)->SetDate(PropertyText::ToDate(value));
    case Tick:
        return static_cast<TKRVCheckBox *>(control)->setChecked(value == QLatin1String("1"));
    case Number: { // the text would have two decimals
        // Needs a person that is also a TBusinessObject, and a column that holds Money; the cast
        // to a reference throws for any other object.
        const PropertyValue amount =
            PropertyReader(binding.column).Value(dynamic_cast<const TBusinessObject &>(person));
        return static_cast<TKRVEdit *>(control)->SetValue(std::get<Money>(amount).ToDouble());
    }
    case Reasons:
        return static_cast<TKRVCheckListEdit *>(control)->SetCheckedText(GetSSSYCodeDict()->NameListByCodeList(value));
    case Province:
        return static_cast<TVertListControl *>(control)->SetLevelText(1,
                                                                      GetJZDZCodeDict()->GetProvinceNameByCode(value));
    case Address: {
        const Ref<IJZDZCodeDict> regions = GetJZDZCodeDict();
        // Here value is the province's code, and the lower levels come from the sibling
        // properties. Every name is looked up with the codes of all levels above it.
        const QString place = binding.column.section(u'_', 0, 0);
        const auto code = [&](const char *level) { return person.GetPropValueByName(place + QLatin1String(level)); };
        const QString city = code("_SHI"), county = code("_QX"), street = code("_JD");
        auto *const picker = static_cast<TVertListControl *>(control);
        picker->SetLevelText(1, regions->GetProvinceNameByCode(value));
        picker->SetLevelText(2, regions->GetCityNameByCode(value, city));
        picker->SetLevelText(3, regions->GetCountyNameByCode(value, city, county));
        picker->SetLevelText(4, regions->GetStreetNameByCode(value, city, county, street));
        return;
    }
    case Text:
        break;
    }
    auto *const edit = static_cast<QLineEdit *>(control);
    edit->setText(value);
    // setText leaves the cursor at the end; moving it to the front shows a long text from its
    // beginning.
    edit->setCursorPosition(0);
}

bool PersonForm::Show(INsrItem &person, bool isNew)
{
    // Without this, the first control to change would run UpdateStates on a half loaded form,
    // which could empty fields whose conditions haven't been loaded yet. The former value returns
    // on leaving, so nested use works.
    const QScopedValueRollback showing(m_showing, true);
    m_verifyState = person.RZZT();
    m_closed = person.SBZT() == nssAwaitingFeedback;
    m_askNationality = false;
    (person.NSRZT() == 0 ? m_normal : m_abnormal)->setChecked(true);

    // The document comes before everything else because the lists of nationalities and of other
    // documents are filled according to it.
    auto *const documents = At<TKRVComboBox>("ZZLX");
    const QString document = person.ZZLX();
    if (!isNew && documents->findData(document) < 0) // one of earlier times
        documents->addItem(GetZZLXCodeDict()->GetPersonNameByCode(document), document);
    // An empty document leaves the box at the choice it has, which is why the code below asks
    // Code("ZZLX") rather than the person.
    if (!document.isEmpty())
        Choose(*documents, document);
    // Both lists have to be filled before the loop: FillOtherDocuments resets its box to the first
    // entry, and the loop then chooses the stored one.
    FillNationalities();
    FillOtherDocuments();
    for (const Binding &binding : m_bindings) {
        if (binding.control != documents)
            SetValue(binding, person);
    }
    // Only a suggestion in the control; the person gets it with Read.
    if (m_foreign && person.WJR_CSGJ().isEmpty() && document == GetZZLXCodeDict()->GetCode227())
        At<QLineEdit>("WJR_CSGJ")->setText(GetGJDQCodeDict()->GetShortName156());
    const QString nationality = NationalityOf(Code("ZZLX"));
    if (isNew && !nationality.isEmpty())
        At<QLineEdit>("GJ")->setText(GetGJDQCodeDict()->GetShortNameByCode(nationality));
    // After the loop, which would otherwise put the old nationality back, and before UpdateStates,
    // which opens the field if m_askNationality was set.
    const bool corrected = !isNew && CorrectNationality(person);
    UpdateStates();
    return corrected;
}

// Changes the person only if the document allows a single nationality. Otherwise the person keeps
// the old one until Read, and the user has to choose. Both cases return true.
bool PersonForm::CorrectNationality(INsrItem &person)
{
    if (person.CheckZZLXGJ(person.ZZLX(), person.GJ()) == 0)
        return false;
    const QString right = NationalityOf(person.ZZLX());
    m_askNationality = right.isEmpty();
    At<QLineEdit>("GJ")->setText(GetGJDQCodeDict()->GetShortNameByCode(right));
    if (!right.isEmpty())
        person.SetGJ(right);
    return true;
}

// Both columns must be bound in every form, as the result of Find is used unchecked.
void PersonForm::ShowDerived(const INsrItem &person)
{
    for (const char *column : {"XB", "CSNY"})
        SetValue(*Find(QLatin1String(column)), person);
}

// Any state other than verified and failed shows the clock, with its text from the tax manager.
// Without an account the icon is hidden, whatever the state.
void PersonForm::ShowBankCardState(const QString &account, int state)
{
    constexpr int size = 18;
    const auto [icon, colour] = state == nvsVerified ? std::pair("success", QColor())
        : state == nvsFailed                         ? std::pair("warning", QColor())
                                                     : std::pair("clock", QColor(Look::TextMuted));
    m_bankCard->setPixmap(Look::Icon(QLatin1String(icon), colour).pixmap(size));
    m_bankCard->setToolTip(state == nvsFailed
                               ? QStringLiteral("可能不是纳税人本人正确的卡号，或其他原因。此状态不影响扣缴申报业务。")
                               : GetTaxNsrManager()->GetBankCardStateText(state));
    // The icon has no text of its own, so a screen reader gets the tooltip.
    m_bankCard->setAccessibleName(m_bankCard->toolTip());
    m_bankCard->setVisible(!account.isEmpty());
}

void PersonForm::FillNationalities()
{
    FillCountries(*At<TIntelligentSearch>("GJ"), GetGJDQCodeDict()->GetRegionNameList(Code("ZZLX")));
}

void PersonForm::FillOtherDocuments()
{
    // Not every form has this box, hence the test.
    auto *const box = At<TKRVComboBox>("WJR_QTZZLX");
    if (!box)
        return;
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    const QString names = documents->GetRelatedNames(documents->GetNameByCode(Code("ZZLX")));
    box->SetItems(GetBaseFuncs()->AddPleaseSelect(names));
    // Starts at 1 because entry 0 is the request to select, which gets no code.
    for (int index = 1; index < box->count(); ++index)
        box->setItemData(index, documents->GetCodeByName(box->itemText(index)));
    box->setCurrentIndex(0);
}

// The user has chosen another kind of document.
void PersonForm::ChooseDocument()
{
    // The new nationality has to be in place before UpdateStates, which derives from it whether
    // the fields for foreigners are marked. The number of the other document is cleared because it
    // belonged to the previous choice.
    const QScopedValueRollback showing(m_showing, true);
    const QString nationality = NationalityOf(Code("ZZLX"));
    At<QLineEdit>("GJ")->setText(GetGJDQCodeDict()->GetShortNameByCode(nationality));
    FillNationalities();
    FillOtherDocuments();
    if (auto *const number = At<QLineEdit>("WJR_QTZZHM"))
        number->clear();
    UpdateStates();
}

void PersonForm::SetCaption(const char *column, const QString &caption, bool marked)
{
    // Columns that this form lacks are passed over, so UpdateStates can use one table for both
    // kinds of form.
    if (const Binding *const binding = Find(QLatin1String(column)))
        binding->label->setText(CaptionText(caption, marked));
}

// What can be changed and what has to be filled in, after any choice.
void PersonForm::UpdateStates()
{
    const Ref<IRZSGCYLXCodeDict> employments = GetRZSGCYLXCodeDict();
    const QString document = Code("ZZLX"), employment = Code("RZSGLX");
    const bool isEmployee = employment == employments->GetEmployeeCode();
    const bool isOther = employment == employments->GetOtherEmploymentCode();
    const bool isForeigner = m_foreign && Code("GJ") != GetGJDQCodeDict()->GetCode156();
    const bool isDisabled = At<TKRVCheckBox>("SFCJ")->isChecked();
    const bool isOfMartyr = At<TKRVCheckBox>("SFLS")->isChecked();
    const bool hasSituation = isEmployee || employment == employments->GetInsuranceAgentCode()
        || employment == employments->GetSecuritiesBrokerCode();

    // What the tax authority has verified stays as it is.
    const bool isOpen = m_verifyState == nvsNone, hasFailed = m_verifyState == nvsFailed;
    // A column that isn't listed is open. After a failed verification the number and the name can
    // be corrected but not the kind of document; with nvsNameMayChange only the name can. The
    // nationality opens even for a verified person if CorrectNationality left it undecided.
    const QHash<QString, bool> open = {
        {"ZZLX", isOpen},
        {"ZZHM", isOpen || hasFailed},
        {"XM", isOpen || hasFailed || m_verifyState == nvsNameMayChange},
        {"GJ", m_askNationality || (isOpen && m_foreign && NationalityOf(document).isEmpty())},
        {"CSNY", document != GetZZLXCodeDict()->GetCode201()},
        {"NSRSBH", false},
    };
    // Whether a field has a meaning at all, apart from whether it may be changed. A listed field
    // that fails its condition is disabled and also emptied, whereas one that is merely locked
    // keeps its value.
    const QHash<QString, bool> applies = {
        {"CJZH", isDisabled},
        {"LSZH", isOfMartyr},
        {"RZNDJYQK", hasSituation && At<TKRVDateEdit>("RZSGRQ")->Date() >= TaxLaw::FirstJobs.Day()},
        {"WJR_XM", HasChineseName(document)},
    };
    // Unticking SFCJ, for example, disables CJZH and deletes its number. Emptying can raise
    // signals of the controls; callers set m_showing so that these don't start another round.
    for (const Binding &binding : m_bindings) {
        const bool isMeant = applies.value(binding.column, true);
        binding.control->setEnabled(!m_closed && isMeant && open.value(binding.column, true));
        if (!isMeant)
            Empty(*binding.control);
    }
    for (QWidget *status : {m_normal, m_abnormal})
        status->setEnabled(!m_closed);

    // The marks only change captions; nothing is checked here. With status 1, an employee has both
    // RZSGRQ and LZRQ marked, while for the other kind of employment neither is.
    const ISysConfig *const settings = GlobalSysConfig();
    const struct {
        const char *column;
        bool marked;
    } marks[] = {
        {"ZZLX", true},
        {"ZZHM", true},
        {"XM", true},
        {"GJ", true},
        {"XB", true},
        {"CSNY", true},
        {"RZSGLX", true},
        {"LXDH", isEmployee && (settings->CheckLXDH() || settings->OnlyCheckGYLXDH())},
        {"RZSGRQ", !isOther},
        {"LZRQ", !isOther && Status() != 0},
        {"CJZH", isDisabled},
        {"LSZH", isOfMartyr},
        {"WJR_CSGJ", isForeigner},
        {"WJR_SSSY", isForeigner},
        {"WJR_SCRJSJ", isForeigner && isEmployee},
        {"WJR_YJLJSJ", isForeigner && isEmployee},
    };
    for (const auto &[column, marked] : marks)
        SetCaption(column, Caption(column), marked);
    // Set apart from the table because the caption itself changes with the document. Without a
    // Chinese name the field is also disabled and empty, as the condition above says.
    if (QWidget *const name = Control(QStringLiteral("WJR_XM"))) {
        const bool isChinese = HasChineseName(document);
        SetCaption("WJR_XM", isChinese ? Caption("WJR_XM") : QStringLiteral("英文名"), false);
        name->setToolTip(isChinese ? QStringLiteral("填写外籍人员的中文姓名。") : QString());
    }
}

// Needs the bound fields and the status buttons to exist already, since it connects to the
// controls themselves.
void PersonForm::ConnectRules()
{
    const auto update = [this] {
        if (m_showing)
            return;
        // The guard lasts until Changed has been delivered to directly connected receivers, so
        // what they alter in the controls doesn't lead back here.
        const QScopedValueRollback showing(m_showing, true);
        UpdateStates();
        emit Changed();
    };
    connect(At<TKRVComboBox>("ZZLX"), &QComboBox::currentIndexChanged, this, [this] {
        if (m_showing)
            return;
        // ChooseDocument sets its own guard, so none is needed here; it is released before Changed
        // goes out.
        ChooseDocument();
        emit Changed();
    });
    connect(At<TKRVComboBox>("RZSGLX"), &QComboBox::currentIndexChanged, this, update);
    // Waits for the end of editing, because a half typed date could fall before TaxLaw::FirstJobs
    // and empty RZNDJYQK.
    connect(At<TKRVDateEdit>("RZSGRQ"), &QLineEdit::editingFinished, this, update);
    connect(At<TIntelligentSearch>("GJ"), &TIntelligentSearch::CompleteSelect, this, update);
    for (const char *tick : {"SFCJ", "SFLS"})
        connect(At<TKRVCheckBox>(tick), &QAbstractButton::toggled, this, update);
    // Status looks at this button alone, so its toggling covers the change in both directions.
    connect(m_abnormal, &QAbstractButton::toggled, this, update);
}
