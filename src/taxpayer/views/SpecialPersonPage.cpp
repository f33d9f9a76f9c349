/*
 * Adds persons whom the ordinary entry can't take: by a card number outside the usual rules, or by
 * a taxpayer number. Start opens the page at ByCard, where Save reads the fields, queries the tax
 * authority and stores at once. ByNumber queries first and goes on to Found, where the record's
 * remaining details are completed and then saved. m_step decides which rows show, which rules
 * apply and what the buttons do; m_person is the record that passes from ReadFirst through the
 * query to Store.
 */
#include "SpecialPersonPage.h"

#include "Public.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVCheckListEdit.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/Dates.h"
#include "frame/Gbk.h"
#include "frame/Guarded.h"
#include "frame/PropertyText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QFormLayout>
#include <QLabel>
#include <QScopeGuard>

namespace {

// Measured in GBK, where a Chinese character takes two bytes: 15 of them just fit, 16 make 32 and
// are too long.
constexpr int LongestNumber = 30; // in bytes
const QDate NoDate = PropertyText::ClearedDate;

// A day before the calendar of sheets begins is a slip.
bool IsOdd(const QDate &date)
{
    // An empty date isn't odd. Where a date is required, a separate rule reports that it is
    // missing.
    return date != NoDate && !HasDate(date);
}

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

} // namespace

// Builds the rows for the three steps together but enters none of them; Start does that and has to
// run before the page is used.
SpecialPersonPage::SpecialPersonPage() : m_form(new QFormLayout(this))
{
    m_form->setContentsMargins(4 * Look::Margin, Look::Margin, 4 * Look::Margin, Look::Margin);
    m_form->setVerticalSpacing(Look::Gap);
    m_form->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_form->addRow(new QLabel(QStringLiteral("本功能对符合下面条件的人员进行处理：")));
    const auto addKind = [this](const char *name, const QString &caption, Step step) {
        auto *const button = new TKRVRadioButton;
        button->setObjectName(QLatin1String(name));
        button->setText(caption);
        m_form->addRow(button);
        // clicked, unlike toggled, isn't sent when Start checks the button from code, so Start
        // does its own clearing and its own change of step.
        connect(button, &QAbstractButton::clicked, this, [this, step] {
            Guarded("TfrmAddSFZYCRYView.rbSFZClick", nullptr, 0, [&] {
                // From Found a click on the number's button compares false with false, so nothing
                // is cleared and the typed values can be corrected. A change between card and
                // number empties the fields.
                if ((step == ByCard) != (m_step == ByCard)) // a click on the chosen one keeps what was typed
                    Clear();
                return GoTo(step), 0;
            });
        });
        return button;
    };
    m_byCard = addKind("rbSFZ", QStringLiteral("居民身份证号码不符合一般赋码规则"), ByCard);
    m_byNumber = addKind("rbNSRSBH", QStringLiteral("除居民身份证以外已从税务机关取得纳税人识别号的人员"), ByNumber);

    m_taxNumber = Add<TKRVEdit>("edtEdtNSRSBH", QStringLiteral("纳税人识别号"), {ByNumber, Found});
    m_name = Add<TKRVEdit>("edtXM", QStringLiteral("姓名"), {ByCard, ByNumber, Found});
    m_document = Add<TKRVEdit>("edtZZLX", QStringLiteral("证件类型"), {ByCard});
    m_cardNumber = Add<TKRVEdit>("edtSFZ", QStringLiteral("证件号码"), {ByCard});
    m_nationality = Add<TIntelligentSearch>("cbbEdtGJ", QStringLiteral("国籍(地区)"), {ByNumber, Found});
    m_employment = Add<TKRVComboBox>("cbbEdtSFGY", QStringLiteral("任职受雇从业类型"), {ByCard, ByNumber, Found});
    m_phone = Add<TKRVEdit>("edtLXDH", QStringLiteral("手机号码"), {ByCard, ByNumber, Found});
    m_hired = Add<TKRVDateEdit>("dtpEdtRZSGRQ", QStringLiteral("任职受雇从业日期"), {ByCard, ByNumber, Found});
    m_reasons = Add<TKRVCheckListEdit>("edtEdtSSSY", QStringLiteral("涉税事由"), {ByNumber});
    m_birthPlace = Add<TIntelligentSearch>("cbbEdtCSD", QStringLiteral("出生国家(地区)"), {Found});
    m_born = Add<TKRVDateEdit>("dtpEdtCSNY", QStringLiteral("出生日期"), {Found});
    m_entered = Add<TKRVDateEdit>("dtpEdtSCRJSJ", QStringLiteral("首次入境时间"), {Found});
    m_leaving = Add<TKRVDateEdit>("dtpEdtYJLJSJ", QStringLiteral("预计离境时间"), {Found});
    m_sex = Add<TKRVComboBox>("cbbEdtXB", QStringLiteral("性别"), {Found});
    m_phone->setMaxLength(11);
    m_document->setEnabled(false);
    FillLists();
    AddButtons();
    // Connected after FillLists, so that filling the list doesn't run UpdateMarks.
    connect(m_employment, &QComboBox::currentIndexChanged, this, &SpecialPersonPage::UpdateMarks);
    connect(m_nationality, &TIntelligentSearch::CompleteSelect, this, &SpecialPersonPage::UpdateMarks);
}

template <class Control>
Control *SpecialPersonPage::Add(const char *name, const QString &caption, std::initializer_list<Step> steps)
{
    auto *const control = new Control;
    control->setObjectName(QLatin1String(name));
    auto *const label = new QLabel;
    label->setBuddy(control);
    m_form->addRow(label, control);
    m_rows.append({label, control, caption, steps});
    return control;
}

void SpecialPersonPage::AddButtons()
{
    auto *const line = new QHBoxLayout;
    line->setSpacing(2 * Look::Gap);
    line->addStretch();
    const auto add = [&](const char *name, const QString &caption) {
        auto *const button = new TKRVSpeedButton(caption);
        button->setObjectName(QLatin1String(name));
        line->addWidget(button);
        return button;
    };
    m_change = add("btnStep", QStringLiteral("下一步"));
    m_save = add("btnSave", QStringLiteral("保存"));
    auto *const cancel = add("btnCancel1", QStringLiteral("取消"));
    cancel->SetButtonKind(TKRVSpeedButton::mbkClose);
    line->addStretch();
    m_form->addRow(line);
    setTabOrder(m_save, m_change); // Enter in the last field leads on, not back
    // A second click while the tax authority is asked does nothing.
    const auto run = [this](TKRVSpeedButton *button, const char *operation, void (SpecialPersonPage::*handler)()) {
        connect(button, &QAbstractButton::clicked, this, [=, this] {
            button->setEnabled(false);
            // The guard enables the button again on each way out of the handler, an exception
            // included.
            const auto enable = qScopeGuard([=] { button->setEnabled(true); });
            Handle(operation, [&] { (this->*handler)(); });
        });
    };
    run(m_change, "TfrmAddSFZYCRYView.btnStepClick", &SpecialPersonPage::ChangeStep);
    run(m_save, "TfrmAddSFZYCRYView.btnSaveClick", &SpecialPersonPage::Save);
    connect(cancel, &QAbstractButton::clicked, this, [this] { OnCancel(); });
}

void SpecialPersonPage::FillLists()
{
    const QString newLine = QStringLiteral("\r\n");
    const Ref<IRZSGCYLXCodeDict> employments = GetRZSGCYLXCodeDict();
    m_employment->SetItems(GetBaseFuncs()->AddPleaseSelect(employments->GetNameList()));
    // The prompt has no code, so the codes begin with an empty line to stay in step. The list of
    // sexes below has no prompt added and takes its codes unchanged.
    m_employment->SetRelateItems(newLine + employments->GetCodeList());
    m_sex->SetItems(GetNSRXBCodeDict()->GetNameList());
    m_sex->SetRelateItems(GetNSRXBCodeDict()->GetCodeList());
    m_reasons->SetItems(GetSSSYCodeDict()->GetNameList().split(newLine, Qt::SkipEmptyParts));
    m_reasons->setPlaceholderText(QStringLiteral("－请选择－"));
    const QStringList countries = GetGJDQCodeDict()->GetShortNameList().split(newLine, Qt::SkipEmptyParts);
    for (TIntelligentSearch *search : {m_nationality, m_birthPlace}) {
        search->setPlaceholderText(QStringLiteral("－请选择－"));
        for (const QString &country : countries)
            search->AddItem(country);
    }
}

void SpecialPersonPage::Start()
{
    m_byCard->setChecked(true);
    Clear();
    GoTo(ByCard);
}

// Empties the fields without changing the step. What is neither the reasons, a date nor a line
// edit is taken for a combo box, so a new sort of control needs a branch of its own.
void SpecialPersonPage::Clear()
{
    for (const Row &row : std::as_const(m_rows)) {
        if (row.control == m_reasons)
            m_reasons->SetChecked({});
        else if (auto *const date = qobject_cast<TKRVDateEdit *>(row.control))
            date->SetDate({});
        else if (auto *const edit = qobject_cast<QLineEdit *>(row.control))
            edit->clear();
        else
            static_cast<TKRVComboBox *>(row.control)->setCurrentIndex(0);
    }
    // The loop has emptied this fixed text as well, so it is written again afterwards.
    m_document->setText(GetZZLXCodeDict()->GetDefaultName());
}

// Shows a step: first the rows, then the buttons, then the marks, and last the focus. ByCard has
// no button to change the step, ByNumber has none to save, and Found has both.
void SpecialPersonPage::GoTo(Step step)
{
    m_step = step;
    for (const Row &row : std::as_const(m_rows)) {
        // In Found a row can be edited if Found is its one step: the sex can, while the name,
        // which shows in three steps, is locked. The document type is locked throughout.
        m_form->setRowVisible(row.control, row.steps.contains(step));
        // What the record was found by stays as it is.
        row.control->setEnabled(row.control != m_document && (step != Found || row.steps == QList<Step>{Found}));
    }
    m_change->setVisible(step != ByCard);
    m_change->setText(step == Found ? QStringLiteral("上一步") : QStringLiteral("下一步"));
    m_change->SetButtonKind(step == Found ? TKRVSpeedButton::mbkClose : TKRVSpeedButton::mbkNormal);
    m_save->setVisible(step != ByNumber);
    // Has to follow the loop, which would otherwise enable the fields for foreigners again, and
    // precede the search for the focus, which skips disabled fields.
    UpdateMarks();
    for (const Row &row : std::as_const(m_rows)) {
        if (row.steps.contains(step) && row.control->isEnabled())
            return row.control->setFocus();
    }
}

bool SpecialPersonPage::IsEmployee() const
{
    return m_employment->currentData() == GetRZSGCYLXCodeDict()->GetEmployeeCode();
}

bool SpecialPersonPage::IsChinese() const
{
    // The text has to match exactly, so an empty or half typed nationality counts as foreign for
    // the marks.
    return m_nationality->text() == GetGJDQCodeDict()->GetShortName156();
}

// Marks the captions of what has to be filled in, depending on the step, the employment and the
// nationality. Runs on each change of these. FaultOf holds the matching rules for the record, so a
// change to one usually needs a change to the other.
void SpecialPersonPage::UpdateMarks()
{
    const bool isForeign = m_step != ByCard && !IsChinese();
    if (m_step == Found) {
        // These three concern foreigners alone. For a Chinese person they are locked and emptied,
        // so that ReadFound doesn't take over a value nobody can edit.
        for (QWidget *control : std::initializer_list<QWidget *>{m_birthPlace, m_entered, m_leaving}) {
            control->setEnabled(isForeign);
            if (!isForeign)
                static_cast<QLineEdit *>(control)->clear();
        }
    }
    const QList<QWidget *> optional = {m_document, m_phone, m_hired, m_reasons, m_birthPlace, m_entered, m_leaving};
    const auto isMust = [&](QWidget *control) {
        if (control == m_phone || control == m_hired)
            return IsEmployee();
        if (control == m_reasons || control == m_birthPlace)
            return isForeign;
        // The other optional fields have been answered above, so here the list matters for the
        // document type alone; a field that is named nowhere is required.
        return control == m_entered || control == m_leaving ? isForeign && IsEmployee() : !optional.contains(control);
    };
    for (const Row &row : std::as_const(m_rows))
        row.label->setText(CaptionText(row.caption, isMust(row.control)));
}

// Starts a new record from the first page of either way, so nothing of an earlier query remains in
// it. A card brings the document type, the number and the Chinese nationality; the other way
// brings the taxpayer number and the reasons.
void SpecialPersonPage::ReadFirst()
{
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    const bool isCard = m_step == ByCard;
    m_person = GetTaxNsrManager()->NewNsrItem();
    INsrItem &person = *m_person;
    person.SetXM(m_name->text().trimmed());
    if (isCard) {
        person.SetZZLX(GetZZLXCodeDict()->GetCode201());
        person.SetZZHM(m_cardNumber->text().trimmed());
    } else {
        person.SetNSRSBH(m_taxNumber->text().trimmed());
        person.SetWJR_SSSY(GetSSSYCodeDict()->CodeListByNameList(m_reasons->text()));
    }
    person.SetGJ(isCard ? countries->GetCode156() : countries->GetCodeByAnyName(m_nationality->text().trimmed()));
    const QString employment = m_employment->currentData().toString();
    // Without a choice the record says employee, so the record can't show that the choice is
    // missing. FaultOf asks the combo box itself for that reason.
    person.SetRZSGLX(employment.isEmpty() ? GetRZSGCYLXCodeDict()->GetEmployeeCode().toInt() : employment.toInt());
    person.SetLXDH(m_phone->text().trimmed());
    person.SetRZSGRQ(m_hired->Date());
    // Follows the setters because it derives from the number, which has to be in the record by
    // then.
    person.DeriveFromProp(QStringLiteral("ZZHM"));
    person.SetSFBMD(true);
}

// Adds to the record that the query filled instead of making a new one, so what was read by
// ReadFirst stays in it.
void SpecialPersonPage::ReadFound()
{
    INsrItem &person = *m_person;
    person.SetXB(m_sex->currentData().toInt());
    person.SetCSNY(m_born->Date());
    person.SetWJR_CSGJ(GetGJDQCodeDict()->GetCodeByAnyName(m_birthPlace->text().trimmed()));
    person.SetWJR_SCRJSJ(m_entered->Date());
    person.SetWJR_YJLJSJ(m_leaving->Date());
}

void SpecialPersonPage::ShowFound()
{
    const INsrItem &person = *m_person;
    // A code that the list lacks gives -1, which becomes the first entry.
    m_sex->setCurrentIndex(std::max(0, m_sex->findData(QString::number(person.XB()))));
    m_born->SetDate(person.CSNY());
    m_entered->SetDate(person.WJR_SCRJSJ());
    m_leaving->SetDate(person.WJR_YJLJSJ());
    m_birthPlace->setText(GetGJDQCodeDict()->GetShortNameByCode(person.WJR_CSGJ()));
}

// The first thing that is missing or wrong in what the page shows now.
QString SpecialPersonPage::FaultOf(const INsrItem &person) const
{
    ITaxNsrManager *const manager = GetTaxNsrManager();
    IBaseFuncs *const funcs = GetBaseFuncs();
    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    const bool isForeign = person.GJ() != countries->GetCode156();
    const bool isEmployee = person.RZSGLX() == GetRZSGCYLXCodeDict()->GetEmployeeCode().toInt();
    const bool isForeignEmployee = isForeign && isEmployee;
    QString reason;
    // The table is built anew for each check. isAsked is worked out at once and says whether a
    // rule applies to this step and person; isWrong runs later, when its turn comes. The order
    // matters, since the user sees one message at a time: a missing number is reported before its
    // length is looked at.
    const struct {
        bool isAsked;
        std::function<bool()> isWrong;
        QString message;
    } rules[] = {
        {m_step != ByCard, [&] { return person.NSRSBH().isEmpty(); }, QStringLiteral("请正确填写人员的纳税人识别号。")},
        {true, [&] { return person.XM().isEmpty(); }, QStringLiteral("人员[姓名]未填写。")},
        {m_step == ByCard, [&] { return person.ZZHM().isEmpty(); }, QStringLiteral("人员[证件号码]未填写。")},
        {m_step == ByCard, [&] { return ToGbk(person.ZZHM()).size() > LongestNumber; },
         QStringLiteral("人员[证件号码]长度不能超过%1位。").arg(LongestNumber)},
        {m_step == ByCard, [&] { return manager->HasSpecialChar(person.ZZHM()); },
         QStringLiteral("人员[证件号码]不能包含特殊字符%1。").arg(manager->GetSpecialChars())},
        {m_step == ByCard,
         [&] { return funcs->CheckIDCard(person.ZZHM(), reason) == 0 && manager->CheckNsrName(person.XM()) == 0; },
         QStringLiteral("该人员可直接通过【添加】功能进行维护，无需通过本功能进行处理。")},
        {true, [&] { return m_employment->currentData().toString().isEmpty(); },
         QStringLiteral("人员【任职受雇从业类型】未选择。")},
        {true, [&] { return person.LXDH().isEmpty() ? isEmployee : !funcs->IsMobileNo(person.LXDH()); },
         QStringLiteral("请填写以1开头的11位手机号码。")},
        {true, [&] { return IsOdd(person.RZSGRQ()); }, QStringLiteral("人员[任职受雇从业日期]不正确。")},
        {isEmployee, [&] { return person.RZSGRQ() == NoDate; }, QStringLiteral("人员[任职受雇从业日期]未填写。")},
        {m_step != ByCard, [&] { return countries->GetShortNameByCode(person.GJ()).isEmpty(); },
         QStringLiteral("人员[国籍(地区)]未正确填写。")},
        {m_step == ByNumber, [&] { return isForeign && person.WJR_SSSY().isEmpty(); },
         QStringLiteral("人员[涉税事由]未选择。")},
        {m_step == Found, [&] { return person.XB() == -1; }, QStringLiteral("人员[性别]未填写。")},
        {m_step == Found, [&] { return person.CSNY() >= QDate::currentDate(); },
         QStringLiteral("人员[出生日期]不能大于等于今天。")},
        {m_step == Found, [&] { return IsOdd(person.CSNY()); }, QStringLiteral("人员[出生日期]不正确。")},
        {m_step == Found, [&] { return person.CSNY() == NoDate; }, QStringLiteral("人员[出生日期]未填写。")},
        {m_step == Found, [&] { return IsOdd(person.WJR_SCRJSJ()); }, QStringLiteral("人员[首次入境时间]不正确。")},
        {m_step == Found, [&] { return IsOdd(person.WJR_YJLJSJ()); }, QStringLiteral("人员[预计离境时间]不正确。")},
        {m_step == Found, [&] { return isForeign && person.WJR_CSGJ().isEmpty(); },
         QStringLiteral("人员[出生国家(地区)]未正确选择，请修改！")},
        {m_step == Found, [&] { return isForeignEmployee && person.WJR_SCRJSJ() == NoDate; },
         QStringLiteral("境外雇员的[首次入境时间]不能为空。")},
        {m_step == Found, [&] { return isForeignEmployee && person.WJR_YJLJSJ() == NoDate; },
         QStringLiteral("境外雇员的[预计离境时间]不能为空。")},
        {m_step == Found, [&] { return isForeignEmployee && person.WJR_SCRJSJ() > person.WJR_YJLJSJ(); },
         QStringLiteral("人员[预计离境时间]必须大于[首次入境时间]。")},
    };
    // The first rule that applies and fails ends the search, so later ones, with their calls to
    // the services, aren't run.
    const auto found = std::ranges::find_if(rules, [](const auto &rule) { return rule.isAsked && rule.isWrong(); });
    return found == std::end(rules) ? QString() : found->message;
}

bool SpecialPersonPage::Check() const
{
    // Looks at the date fields themselves, before the rules look at the dates in the record.
    if (HasWrongDate(this))
        return false;
    const QString fault = FaultOf(*m_person);
    ShowInfo(fault);
    return fault.isEmpty();
}

// True when the tax authority knows the person.
bool SpecialPersonPage::Query()
{
    if (!Check())
        return false;
    ITaxNsrManager *const manager = GetTaxNsrManager();
    const Ref<INsrItems> list = manager->NewNsrItems();
    // The list holds the very record of this page, so the answer can be read from m_person
    // afterwards.
    list->AddNsrItem(m_person.Get());
    const int kind = m_step == ByCard ? 1 : 2;
    if (manager->QueryNsrFromTaxBureau(kind, list.Get(), GlobalUIService()->GetProgressView()) == -1) {
        ShowInfo(manager->GetErrorInfo()->GetMessage());
        return false;
    }
    // A query that went through isn't yet a hit; the record's own value tells whether the person
    // was found.
    if (m_person->GetValue(QStringLiteral("sfbmd")) == QLatin1String("Y"))
        return true;
    ShowInfo(
        m_step == ByCard
            ? QStringLiteral("该人员未在税务局采集过人员信息，请通知其本人先前往办税服务厅进行信息采集，办理完毕后再通"
                             "过该功能进行添加。")
            : QStringLiteral("未查询到该人员的采集信息，请核对纳税人识别号、姓名和国籍是否填写正确。"));
    return false;
}

void SpecialPersonPage::ChangeStep()
{
    // The button is hidden in ByCard, so the other branch means Found. Going back keeps the fields
    // as they are, and the next step forward makes a new record.
    if (m_step == ByNumber) {
        ReadFirst();
        if (!Query())
            return;
        // The values go in before the step changes, because GoTo then empties the fields for
        // foreigners if the person is Chinese. The other way round they would be filled again
        // while locked.
        ShowFound();
        GoTo(Found);
    } else if (GlobalUIService()->ConfirmYesNo(QStringLiteral("是否放弃当前操作？")) == 1) {
        GoTo(ByNumber);
    }
}

void SpecialPersonPage::Save()
{
    // By card there is no second page: the query and the saving happen in one click, and the query
    // is repeated with each attempt.
    if (m_step == ByCard) {
        ReadFirst();
        if (Query())
            Store();
        return;
    }
    ReadFound();
    if (!Check())
        return;
    const QString number = m_person->NSRSBH();
    // Has to wait until after Check, which demands the number in this step.
    m_person->SetNSRSBH({}); // the submission brings it
    if (!Store())
        m_person->SetNSRSBH(number);
}

// Inserts the record as a list of one. After a failure the page stays as it is for another try;
// after success it starts over, empty and at ByCard.
bool SpecialPersonPage::Store()
{
    ITaxNsrManager *const manager = GetTaxNsrManager();
    const Ref<INsrItems> list = manager->NewNsrItems();
    list->AddNsrItem(m_person.Get());
    if (manager->SaveNsrItems(list.Get(), QStringLiteral("SAVETYPE=INSERT;"), nullptr) == -1) {
        ShowErrorInfoResult({}, manager->GetErrorInfo(), QStringLiteral("关闭"));
        return false;
    }
    // The owner hears of the new person before the message appears and before Start empties the
    // page.
    OnChanged();
    ShowInfo(QStringLiteral("保存成功，请及时【报送】人员信息。"));
    Start();
    return true;
}
