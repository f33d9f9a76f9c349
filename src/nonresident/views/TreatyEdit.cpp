/*
 * Shows the form for one treaty benefit, checks the entries and saves them. It works on a copy:
 * the constructor copies the record and lays out the grid, Fill moves the copy's values into the
 * fields, and Save reads them back, checks the copy, stores it and only then assigns it to the
 * caller's record. Cancelling or a failed save therefore leaves that record as it was. Choosing a
 * country refills the treaties, and choosing an article decides whether the basis question has to
 * be answered.
 */
#include "TreatyEdit.h"

#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/LineValidator.h"
#include "controls/fields/VertListControl.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/Places.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/Gbk.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NonResidents.h"
#include "income/views/Declaration.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QGridLayout>
#include <QLabel>

namespace {

constexpr int Columns = 4; // two captions, each with its field
const QString PleaseChoose = QStringLiteral("－请选择－");
// Both the last choice of the basis list and the value that makes an explanation mandatory, so the
// two uses must stay the same text.
const QString OtherBasis = QStringLiteral("其他");
// Runs from the widest level to the narrowest. Fill, Read and the list built in TakeFromPerson all
// rely on this order.
const char *const Levels[] = {"LXDZ_SHENG", "LXDZ_SHI", "LXDZ_QX", "LXDZ_JD"};

// A text of the record.
struct TTextField {
    const char *property;
    const char *caption;
    // Counted in characters, unlike the GBK sizes in FindFault. The default is the limit that a Qt
    // line edit has anyway.
    int length = 32767;
    bool isRequired = false;
    const char *pattern = nullptr; // of what can be typed
};

constexpr TTextField NameInChina{"ZWMC", "中文名称", 60};
constexpr TTextField InChina[] = {
    {"LXDH", "在中国的联系电话", 30, false, "[0-9\\-]*"},
    {"YZBM", "在中国的邮政编码", 6, false, "[0-9A-Za-z ]*"},
};
// Kept apart from InChina because the place picker comes between them on the form.
constexpr TTextField Detail{"LXDZ_XXDZ", "在中国的联系地址（详细地址）", 100};
constexpr TTextField AtHome[] = {
    {"JMG_MC", "在居民国（地区）名称", 60, true},
    {"JMG_NSRSBH", "在居民国（地区）的纳税人识别号", 40, true},
    {"JMG_LXDH", "在居民国（地区）的联系电话", 30},
    {"JMG_YZBM", "在居民国（地区）的邮政编码", 100},
    {"DZYX", "电子邮箱", 100},
    {"JMG_LXDZ", "在居民国（地区）的联系地址"},
};
constexpr TTextField Explanation{"SM", "请说明"};

const QString Certificate = QStringLiteral(
    "非居民纳税人是否取得缔约对方税务主管当局开具的证明非居民纳税人取得所得的当年或上一年度税收居民身份的"
    "税收居民身份证明");
const QString Basis = QStringLiteral("适用股息、利息、特许权使用费条款时，非居民纳税人为“受益所有人”的政策依据");

// Built from Basis at start-up, so it has to be defined below it. The message about a missing
// answer uses the shorter Basis alone.
const QString BasisQuestion = Basis + QStringLiteral("是2018年第9号公告的");

const QString Star = QStringLiteral("*");

class TfrmFJMSSXDMXEdit final : public Tfrm_CustomedDlg {
public:
    explicit TfrmFJMSSXDMXEdit(IKRV_FJM_SSXDItem &record);

private:
    void AddSection(const char *caption);
    void AddCell(const QString &caption, QWidget *control, bool isRequired = false, int span = 1);
    void AddText(const TTextField &field, int span = 1);
    QLabel *AddLongQuestion(const QString &caption, QWidget *control);
    template <class Control>
    Control *New(const char *name);

    void Fill();
    void TakeFromPerson(const INsrItem &person);
    void FillTreaties(const QString &country);
    void ChooseArticle();
    QString Country() const;

    void Read();
    // A null field means that nothing is wrong. Save tests the field and not the message, so each
    // check has to name a widget.
    struct TFault {
        QString message;
        QWidget *field = nullptr;
    };
    TFault FindFault() const;
    void Save();

    // Relies on the object name that AddText gives; a property without such a field yields null.
    TKRVEdit *Text(const char *property) const
    {
        return Body()->findChild<TKRVEdit *>(QStringLiteral("edtEdt") + QString::fromLatin1(property));
    }
    // Reads the copy, not the fields, so it knows nothing of fresh entries until Read has run.
    QString Value(const char *property) const { return m_copy->GetPropValueByName(QString::fromLatin1(property)); }
    void SetValue(const char *property, const QString &value)
    {
        m_copy->SetPropValueByName(QString::fromLatin1(property), value);
    }

    IKRV_FJM_SSXDItem &m_record;
    const Ref<IKRV_FJM_SSXDItem> m_copy = KRV_FJM_JMXXManager()->NewSSXDItem();
    QGridLayout *const m_grid = new QGridLayout(Body());
    // The keys point to string literals in the tables above, which last as long as the program.
    std::vector<std::pair<const char *, TKRVEdit *>> m_texts; // by property
    TVertListControl *m_place;
    TIntelligentSearch *m_country;
    TKRVComboBox *m_treaty;
    TKRVComboBox *m_article;
    TKRVComboBox *m_certificate;
    TKRVComboBox *m_basis;
    QLabel *m_basisCaption;
};

TfrmFJMSSXDMXEdit::TfrmFJMSSXDMXEdit(IKRV_FJM_SSXDItem &record)
    : Tfrm_CustomedDlg(QStringLiteral("frmFJMSSXDMXEdit")), m_record(record)
{
    setWindowTitle(QStringLiteral("税收协定附表填写"));
    m_copy->AssignFrom(&record);
    // A proposal is sought only for a record that has not been filled in; anything entered earlier
    // stands. If there is one, it replaces the plain copy made just above.
    const Ref<IKRV_FJM_SSXDItem> proposal =
        record.GetTXZT() == fsUnfilled ? KRV_FJM_JMXXManager()->ProposeSSXDItem(record) : nullptr;
    if (proposal)
        m_copy->AssignFrom(proposal.Get());
    m_grid->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
    m_grid->setHorizontalSpacing(Look::Gap);
    m_grid->setVerticalSpacing(Look::Gap / 2); // or a small screen has no room for all
    m_grid->setColumnStretch(1, 1);
    m_grid->setColumnStretch(3, 1);

    const INsrItem *const person = record.GetNsr();
    AddSection("非居民身份信息");
    const std::pair<const char *, QString> identity[] = {
        {"姓名", person ? person->XM() : QString()},
        {"证件类型", person ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX()) : QString()},
        {"证件号码", person ? person->ZZHM() : QString()},
    };
    for (const auto &[caption, text] : identity)
        AddCell(QString::fromUtf8(caption), new QLabel(text), true);
    AddText(NameInChina);

    AddSection("在中国的信息");
    for (const TTextField &field : InChina)
        AddText(field);
    AddCell(QStringLiteral("在中国的联系地址"), m_place = New<TVertListControl>("vlcEdtLXDZ_SHENG"));
    m_place->setPlaceholderText(PleaseChoose);
    AddText(Detail);

    AddSection("在居民国（地区）的信息");
    AddCell(QStringLiteral("居民国（地区）"), m_country = New<TIntelligentSearch>("edtEdtJMG_DQ"), true);
    m_country->setPlaceholderText(PleaseChoose);
    // The last entry is recognised by its address, so the loop must go by reference. It gets the
    // full width, and an entry added after it would take that over.
    for (const TTextField &field : AtHome)
        AddText(field, &field == std::end(AtHome) - 1 ? 2 : 1);

    AddSection("享受税收协定信息");
    AddCell(QStringLiteral("享受协定名称"), m_treaty = New<TKRVComboBox>("cbbEdtSSXDDM"), true);
    AddCell(QStringLiteral("适用协定条款名称"), m_article = New<TKRVComboBox>("cbbEdtXDNR"), true);
    // Shown but not entered: these edits are not in m_texts, so Read never writes them back.
    for (const auto &[caption, amount] :
         {std::pair("享受协定待遇所得金额", record.SRE()), std::pair("享受协定待遇减免税额", record.JMSE())}) {
        auto *const edit = new TKRVEdit;
        edit->setText(amount.ToText());
        edit->setAlignment(Qt::AlignRight);
        edit->setEnabled(false);
        AddCell(QString::fromUtf8(caption), edit, true);
    }
    AddLongQuestion(Certificate, m_certificate = New<TKRVComboBox>("cbbEdtSFQDZM"));
    m_basisCaption = AddLongQuestion(BasisQuestion, m_basis = New<TKRVComboBox>("cbbEdtZCBH"));
    AddText(Explanation, 2);
    // At least 980 wide and as high as the layout asks: a hint of 900 by 600 becomes 980 by 600.
    SetBodySize(m_grid->sizeHint().expandedTo({980, 0}));

    TKRVSpeedButton *const save = AddButton("btnSave", QStringLiteral("确定"));
    connect(save, &QAbstractButton::clicked, this,
            [this] { Handle("TfrmFJMSSXDMXEdit.btnSaveClick", [this] { Save(); }); });
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    Fill();
    // The last resort, when there is neither an earlier entry nor a proposal. It comes after Fill
    // because it writes straight into the fields, which Fill would overwrite.
    if (record.GetTXZT() == fsUnfilled && !proposal && person)
        TakeFromPerson(*person);
    // Connected after Fill, which does the work of both handlers itself once the values are in
    // place.
    connect(m_country, &TIntelligentSearch::CompleteSelect, this, [this] { FillTreaties(Country()); });
    connect(m_article, &QComboBox::currentIndexChanged, this, [this] { ChooseArticle(); });
    // Comes last because ChooseArticle, called by Fill, may enable the basis field again. Only
    // entry fields are disabled, so captions stay readable and the form can still be closed.
    if (!IsMonthOpen()) {
        for (QWidget *control : Body()->findChildren<QWidget *>()) {
            if (dynamic_cast<TField *>(control))
                control->setEnabled(false);
        }
        save->setEnabled(false);
    }
}

template <class Control>
Control *TfrmFJMSSXDMXEdit::New(const char *name)
{
    // Has no parent yet; the body becomes its parent when the control is added to the grid.
    auto *const control = new Control;
    control->setObjectName(QString::fromLatin1(name));
    return control;
}

void TfrmFJMSSXDMXEdit::AddSection(const char *caption)
{
    auto *const heading = new QLabel(QString::fromUtf8(caption));
    heading->setFont(Look::Font(14, true));
    m_grid->addWidget(heading, m_grid->rowCount(), 0, 1, Columns);
    // Adding the heading has raised the row count, so this reserves the row below it. With 5 rows
    // before, the heading takes row 5 and the fields start in row 6, which AddCell finds as the
    // last row.
    m_grid->setRowMinimumHeight(m_grid->rowCount(), Look::ControlHeight); // where the fields start
}

// A required field has a red star before its caption.
void TfrmFJMSSXDMXEdit::AddCell(const QString &caption, QWidget *control, bool isRequired, int span)
{
    // Fills the last row from left to right. A field goes to column 0 if that is free, otherwise
    // to column 2, and to a new row if the right half is taken or the field needs the full width.
    // Five single fields after a heading thus take rows of two, two and one.
    int row = m_grid->rowCount() - 1;
    int column = m_grid->itemAtPosition(row, 0) ? 2 : 0;
    if (column == 2 && (span > 1 || m_grid->itemAtPosition(row, 2) || m_grid->itemAtPosition(row, 3))) {
        ++row;
        column = 0;
    }
    auto *const label = new QLabel((isRequired ? Star : QString()) + caption + QStringLiteral("："));
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    label->setBuddy(control);
    m_grid->addWidget(label, row, column);
    // A span of 1 takes one column, and a span of 2 takes the three that remain beside the
    // caption. Larger spans do not fit the grid.
    m_grid->addWidget(control, row, column + 1, 1, 2 * span - 1);
}

void TfrmFJMSSXDMXEdit::AddText(const TTextField &field, int span)
{
    auto *const edit = New<TKRVEdit>(field.property);
    // New has set the bare property as the name; the prefix is what Text searches for.
    edit->setObjectName(QStringLiteral("edtEdt") + edit->objectName());
    edit->setMaxLength(field.length);
    if (field.pattern)
        edit->setValidator(new TLineValidator(edit, QString::fromLatin1(field.pattern)));
    AddCell(QString::fromUtf8(field.caption), edit, field.isRequired, span);
    // Being listed here is what makes Fill and Read handle the field.
    m_texts.emplace_back(field.property, edit);
}

QLabel *TfrmFJMSSXDMXEdit::AddLongQuestion(const QString &caption, QWidget *control)
{
    // Starts a row of its own, with the question across three columns and the answer in the
    // fourth. The label is returned because ChooseArticle changes the caption of one question
    // later.
    const int row = m_grid->rowCount();
    auto *const label = new QLabel(Star + caption);
    label->setWordWrap(true);
    label->setMinimumHeight(2 * label->fontMetrics().lineSpacing());
    label->setBuddy(control);
    m_grid->addWidget(label, row, 0, 1, Columns - 1);
    m_grid->addWidget(control, row, Columns - 1);
    return label;
}

void TfrmFJMSSXDMXEdit::Fill()
{
    for (const auto &[property, edit] : m_texts)
        edit->setText(Value(property));
    QStringList place;
    for (const char *level : Levels)
        place += Value(level);
    ShowPlace(*m_place, place);

    const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
    for (const QString &name : countries->GetShortNameList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts)) {
        // The one name that GetShortName156 gives is not offered as a country of residence.
        if (name != countries->GetShortName156())
            m_country->AddItem(name);
    }
    // Without a country of its own the record starts with that of its treaty.
    const QString home = Value("JMG_DQ").isEmpty() ? m_copy->XDGJDM() : Value("JMG_DQ");
    m_country->Pick(countries->GetShortNameByCode(home));
    FillTreaties(home);
    // Has to follow FillTreaties, which empties and rebuilds the list. A code that is not found
    // gives -1, which becomes 0, the prompt.
    m_treaty->setCurrentIndex(std::max(m_treaty->findData(Value("SSXDDM")), 0));

    const Ref<IJMXXCodeDict> treaties = GetJMXXCodeDict();
    m_article->SetItems(PleaseChoose + QStringLiteral("\r\n") + treaties->GetContentNames());
    // The leading line break gives the prompt an empty code and keeps codes and captions in step.
    // For the certificate below, the prompt, 是 and 否 pair with nothing, 1 and 0.
    m_article->SetRelateItems(QStringLiteral("\r\n") + treaties->GetContentCodes());
    m_article->setCurrentIndex(std::max(m_article->findData(Value("XDNR")), 0));
    m_certificate->SetItems(PleaseChoose + QStringLiteral("\r\n是\r\n否"));
    m_certificate->SetRelateItems(QStringLiteral("\r\n1\r\n0"));
    m_certificate->setCurrentIndex(std::max(m_certificate->findData(Value("SFQDZM")), 0));
    m_basis->SetItems(PleaseChoose + QStringLiteral("\r\n第二条\r\n第三条第（一）项\r\n第三条第（二）项\r\n第四条\r\n")
                      + OtherBasis);
    // Stored as the chosen text rather than a code, hence the search by text here and the matching
    // line in Read.
    m_basis->setCurrentIndex(std::max(m_basis->findText(Value("ZCBH")), 0));
    ChooseArticle();
}

// What the register knows is proposed.
void TfrmFJMSSXDMXEdit::TakeFromPerson(const INsrItem &person)
{
    const std::pair<const char *, QString> known[] = {
        {"ZWMC", person.WJR_XM()}, {"LXDH", person.LXDH()}, {"LXDZ_XXDZ", person.LXDZ_XXDZ()}};
    // Goes into the fields only; the copy receives these texts when Read runs on saving.
    for (const auto &[property, text] : known)
        Text(property)->setText(text);
    ShowPlace(*m_place, {person.LXDZ_SHENG(), person.LXDZ_SHI(), person.LXDZ_QX(), person.LXDZ_JD()});
}

QString TfrmFJMSSXDMXEdit::Country() const
{
    return GetGJDQCodeDict()->GetCodeByAnyName(m_country->text().trimmed());
}

// The code of a treaty begins with that of its country.
void TfrmFJMSSXDMXEdit::FillTreaties(const QString &country)
{
    const Ref<IJMXXCodeDict> treaties = GetJMXXCodeDict();
    // Drops the chosen treaty as well, so after a change of country it has to be picked again.
    m_treaty->clear();
    m_treaty->addItem(PleaseChoose, QString());
    for (const QString &code : treaties->GetTreatyCodes().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts)) {
        // For country 123, a treaty code 12301 is offered and 12401 is not. Without a country only
        // the prompt remains. Each code needs at least three characters for the cut.
        if (!country.isEmpty() && code.first(3) == country)
            m_treaty->addItem(treaties->GetTreatyName(code), code);
    }
}

// Who owns the benefit matters for dividends, interest and royalties.
void TfrmFJMSSXDMXEdit::ChooseArticle()
{
    const Ref<IJMXXCodeDict> treaties = GetJMXXCodeDict();
    const QString article = m_article->currentData().toString();
    const bool asksOwner =
        QStringList{treaties->GetDividendCode(), treaties->GetInterestCode(), treaties->GetRoyaltyCode()}.contains(
            article);
    // Back to the prompt, so that Read stores an empty basis and not one left over from an earlier
    // article.
    if (!asksOwner)
        m_basis->setCurrentIndex(0);
    // The enabled state also serves as the flag by which FindFault decides whether an answer is
    // required.
    m_basis->setEnabled(asksOwner);
    m_basisCaption->setText((asksOwner ? Star : QString()) + BasisQuestion);
}

void TfrmFJMSSXDMXEdit::Read()
{
    for (const auto &[property, edit] : m_texts)
        SetValue(property, edit->text().trimmed());
    // Indexed by level below, so it must hold at least as many codes as Levels has entries.
    const QStringList place = PlaceCodes(*m_place);
    for (size_t level = 0; level < std::size(Levels); ++level)
        SetValue(Levels[level], place[static_cast<qsizetype>(level)]);
    SetValue("JMG_DQ", Country());
    SetValue("SSXDDM", m_treaty->currentData().toString());
    SetValue("XDNR", m_article->currentData().toString());
    SetValue("SFQDZM", m_certificate->currentData().toString());
    // The prompt at index 0 is stored as empty, or its text would pass for an answer.
    SetValue("ZCBH", m_basis->currentIndex() > 0 ? m_basis->currentText() : QString());
}

TfrmFJMSSXDMXEdit::TFault TfrmFJMSSXDMXEdit::FindFault() const
{
    const auto isEmpty = [this](const char *property) { return Value(property).isEmpty(); };
    // The address in China is all or nothing. A detail needs the first three levels, though not
    // the fourth, and a first level needs a detail; with neither, both checks pass.
    const bool hasDetail = !isEmpty("LXDZ_XXDZ");
    // All conditions are evaluated, but only the first fault in this order is reported. Sizes are
    // GBK bytes, two for a Chinese character: 41 of them make 82 and exceed 80, although the field
    // takes 100 characters.
    const struct {
        bool isFault;
        QWidget *field;
        QString message;
    } checks[] = {
        {!isEmpty("YZBM") && ToGbk(Value("YZBM")).size() != 6, Text("YZBM"),
         QStringLiteral("[在中国的邮政编码]必须为6位。")},
        {ToGbk(Value("LXDZ_XXDZ")).size() > 80, Text("LXDZ_XXDZ"),
         QStringLiteral("[在中国的联系地址（详细地址）]超过80个字符的长度。")},
        {hasDetail && (isEmpty("LXDZ_SHENG") || isEmpty("LXDZ_SHI") || isEmpty("LXDZ_QX")), m_place,
         QStringLiteral("[在中国的联系地址]未填写，请修改。")},
        {!hasDetail && !isEmpty("LXDZ_SHENG"), Text("LXDZ_XXDZ"),
         QStringLiteral("[在中国的联系地址（详细地址）]未填写，请修改。")},
        {isEmpty("JMG_DQ"), m_country, QStringLiteral("[居民国（地区）]不能为空。")},
        {isEmpty("JMG_MC"), Text("JMG_MC"), QStringLiteral("[在居民国（地区）名称]不能为空。")},
        {isEmpty("JMG_NSRSBH"), Text("JMG_NSRSBH"), QStringLiteral("[在居民国（地区）的纳税人识别号]不能为空。")},
        {!GetBaseFuncs()->IsEmail(Value("DZYX")), Text("DZYX"), QStringLiteral("[电子邮箱]格式不正确。")},
        {m_copy->SSXDMCJTK().isEmpty(), m_treaty, QStringLiteral("请选择[享受协定名称]")},
        {isEmpty("XDNR"), m_article, QStringLiteral("请选择[适用协定条款名称]")},
        {isEmpty("SFQDZM"), m_certificate, QStringLiteral("请选择[%1]。").arg(Certificate)},
        {m_basis->isEnabled() && isEmpty("ZCBH"), m_basis, QStringLiteral("请选择[%1]").arg(Basis)},
        {Value("ZCBH") == OtherBasis && isEmpty("SM"), Text("SM"), QStringLiteral("请填写说明。")},
    };
    const auto *const fault = std::ranges::find_if(checks, [](const auto &check) { return check.isFault; });
    return fault == std::end(checks) ? TFault() : TFault{fault->message, fault->field};
}

void TfrmFJMSSXDMXEdit::Save()
{
    // Must come first, because FindFault looks mostly at the copy.
    Read();
    if (const auto [message, field] = FindFault(); field) {
        GlobalUIService()->ShowInfo(message);
        return field->setFocus();
    }
    // Asked again here, since the constructor looked only when the form was opened.
    if (!CheckMonthOpen())
        return;
    IKRV_FJM_JMXXManager *const manager = KRV_FJM_JMXXManager();
    // Anything but 0 is a failure. The form then stays open with its entries, and a plain message
    // stands in when the manager gives none.
    if (manager->SaveSSXDObject(m_copy.Get(), {}) != 0) {
        if (manager->GetErrorInfo()->GetMessage().isEmpty())
            return GlobalUIService()->ShowInfo(QStringLiteral("保存失败"));
        return ShowErrorInfoResult(QStringLiteral("保存结果"), manager->GetErrorInfo(), QStringLiteral("关闭"));
    }
    m_record.AssignFrom(m_copy.Get());
    GlobalUIService()->ShowInfo(QStringLiteral("保存成功"));
    accept();
}

} // namespace

bool ShowSSXDMXEdit(IKRV_FJM_SSXDItem &record)
{
    // The temporary form lives until the comparison is done, so it spans the whole dialog.
    return TfrmFJMSSXDMXEdit(record).ShowModal() == QDialog::Accepted;
}
