/*
 * Shows a dialog that finds a person of the December declaration and asks for the state of his
 * yearly settlement. It opens with its confirm button disabled; a timer then runs Open, which
 * checks month and declaration before OfferPersons fills both search fields and enables the
 * button. Choosing in either field goes through ChoosePerson, which keeps the person in m_person
 * for Query. If a check fails, the dialog stays open, but nothing can be asked.
 */
#include "Forms.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/Ask.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/Withholding.h"
#include "income/views/Declaration.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QGridLayout>
#include <QLabel>
#include <QTimer>

namespace {

// Asks whether a person has filed the settlement of the year: then the December declaration can't change his rows.
class Tfrm_Hsztcx final : public Tfrm_CustomedDlg {
public:
    Tfrm_Hsztcx();

private:
    void AddField(QGridLayout &grid, const char *caption, QWidget *field);
    void Open();
    void OfferPersons();
    void ChoosePerson(INsrItem *person);
    void Query();

    // Read once, so the title, the December check and the query all speak of the same year.
    const QString m_year = GlobalSystemBusinessInfo()->SDNF();
    TIntelligentSearch *m_name = new TIntelligentSearch;
    TIntelligentSearch *m_number = new TIntelligentSearch;
    TKRVEdit *m_document = new TKRVEdit;
    TKRVSpeedButton *m_ok;
    // The person last chosen in either search field, or null. Query goes by this and not by the
    // text in the fields.
    Ref<INsrItem> m_person;
    std::vector<Ref<INsrItem>> m_persons; // behind the entries
};

Tfrm_Hsztcx::Tfrm_Hsztcx() : Tfrm_CustomedDlg(QStringLiteral("frmHsztcx"))
{
    setWindowTitle(QStringLiteral("%1年 汇算状态查询").arg(m_year));
    auto *const grid = new QGridLayout(Body());
    grid->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
    grid->setVerticalSpacing(Look::Gap);
    auto *const tip =
        new QLabel(QStringLiteral("支持查询综合所得年度汇算申报状态，对于已申报的人员，您在预扣预缴申报表中\n"
                                  "不能修改、删除或新增他的信息。"));
    grid->addWidget(tip, 0, 0, 1, 2);
    m_name->setObjectName(QStringLiteral("edtXM"));
    m_number->setObjectName(QStringLiteral("edtZZHM"));
    m_document->setObjectName(QStringLiteral("edtZZLX"));
    m_document->setReadOnly(true);
    m_document->setFocusPolicy(Qt::NoFocus);
    AddField(*grid, "* 姓名：", m_name);
    AddField(*grid, "* 证件类型：", m_document);
    AddField(*grid, "* 证件号码：", m_number);
    // Both fields report to the same handler, so whichever is used, the other one and the document
    // type follow.
    for (TIntelligentSearch *search : {m_name, m_number}) {
        connect(search, &TIntelligentSearch::CompleteSelect, this,
                [this](IInterface *person) { ChoosePerson(As<INsrItem>(person)); });
    }
    SetBodySize({560, 210});
    m_ok = AddButton("btnOk", QStringLiteral("确定"));
    // Stays disabled until OfferPersons has succeeded, which keeps Query from running before the
    // checks.
    m_ok->setEnabled(false);
    connect(m_ok, &QAbstractButton::clicked, this, [this] { Handle("Tfrm_Hsztcx.btnOkClick", [this] { Query(); }); });
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
    // Delayed so that the modal loop is already running and the messages of Open appear over the
    // dialog. With this as the context, the timer doesn't fire once the dialog is gone.
    QTimer::singleShot(200, this, [this] { Handle("Tfrm_Hsztcx.tmr1Timer", [this] { Open(); }); });
}

void Tfrm_Hsztcx::AddField(QGridLayout &grid, const char *caption, QWidget *field)
{
    auto *const label = new QLabel(QString::fromUtf8(caption));
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    label->setBuddy(field);
    // The tip takes row 0, so rowCount() is 1 for the first field. Each call adds a row, and the
    // fields stand in the order of the calls, in rows 1 to 3.
    const int row = grid.rowCount();
    grid.addWidget(label, row, 0);
    grid.addWidget(field, row, 1);
}

void Tfrm_Hsztcx::Open()
{
    // The month is written as year and month without a separator, so for 2024 only "202412"
    // passes.
    if (GlobalSystemBusinessInfo()->SDYF() != m_year + QStringLiteral("12")) {
        return GlobalUIService()->ShowError(
            QStringLiteral("税款所属月份为12月属期时，才允许使用该功能，感谢您的理解和支持。"));
    }
    const Ref<const IKRV_DeclareInfo> record = Declarations()->GetDeclareInfo();
    // An amendment passes whatever its state; any other declaration has to be accepted first.
    if (record->SBLX() != dtAmendment && !record->IsAccepted()) {
        return GlobalUIService()->ShowError(
            QStringLiteral("%1年度的汇算状态仅在该年度12月属期申报表状态为申报成功时才可使用。").arg(m_year));
    }
    OfferPersons();
}

void Tfrm_Hsztcx::OfferPersons()
{
    const Progress progress(GlobalUIService()->GetProgressView(), QStringLiteral("正在查询申报人员信息..."));
    QStringList persons;
    if (Declarations()->LoadAllNsridListBySDYF(Declarations()->GetSDYF(), persons, nullptr) != 0)
        return GlobalUIService()->ShowInfo(Declarations()->GetErrorInfo()->GetMessage());
    if (persons.isEmpty())
        return GlobalUIService()->ShowError(QStringLiteral("申报表中无人员收入信息，无法使用该功能。"));
    for (const QString &id : persons) {
        // An id without a person is skipped and doesn't stop the others.
        INsrItem *const person = GetTaxNsrManager()->FindNsrByID(id);
        if (!person)
            continue;
        m_persons.emplace_back(person);
        // The addition in brackets tells people with the same name apart: name A with GH 007 is
        // offered as "A[007]", and without GH as "A". The number field shows the name in brackets
        // instead.
        const QString number = person->GH().isEmpty() ? QString() : QStringLiteral("[%1]").arg(person->GH());
        if (!person->XM().isEmpty())
            m_name->AddItem(person->XM() + number, person);
        m_number->AddItem(QStringLiteral("%1[%2]").arg(person->ZZHM(), person->XM()), person);
    }
    m_name->setPlaceholderText(QStringLiteral("请输入姓名"));
    m_number->setPlaceholderText(QStringLiteral("请输入证件号码"));
    // The only place that enables the button, reached after every check has passed.
    m_ok->setEnabled(true);
    m_name->setFocus();
}

void Tfrm_Hsztcx::ChoosePerson(INsrItem *person)
{
    // Null is allowed and clears the choice together with the three fields, so a person chosen
    // earlier can't be queried by mistake.
    m_person = person;
    const bool isKnown = person && !person->XM().isEmpty();
    m_name->setText(isKnown ? person->XM() : QString());
    m_number->setText(isKnown ? person->ZZHM() : QString());
    m_document->setText(isKnown ? GetZZLXCodeDict()->GetNameByCode(person->ZZLX()) : QString());
    if (isKnown)
        m_ok->setFocus();
}

void Tfrm_Hsztcx::Query()
{
    IUIService &ui = *GlobalUIService();
    if (!m_person)
        return ui.ShowInfo(QStringLiteral("请确定要查询的人员。"));
    // Without ZRRDZDAH the person hasn't been reported successfully yet, so the user is sent to do
    // that first.
    if (m_person->ZRRDZDAH().isEmpty())
        return ui.ShowInfo(QStringLiteral("该人员未成功报送，请先从【人员信息采集】中报送成功后再重试。"));
    IKRV_YKYJ_CategoryManager *const income = GetYKYJCategoryManager();
    if (!income)
        return;
    QString text;
    // The lambda limits the life of the progress display: it is closed before the answer is shown.
    // The text is filled for success and failure alike, and the result only decides how it is
    // shown.
    const auto ask = [&] {
        const Progress progress(ui.GetProgressView(), QStringLiteral("正在查询，请稍候..."));
        return income->DescribeSettlement(*m_person, m_year, text);
    };
    if (ask() == 0)
        ui.ShowInfo(text);
    else
        ui.ShowError(text);
}

} // namespace

void ShowHsztcx(QWidget *)
{
    // The dialog is a temporary that lives until ShowModal returns, so each call starts with fresh
    // checks and nobody chosen.
    Handle("ShowHsztcx", [] { Tfrm_Hsztcx().ShowModal(); });
}
