#include "IdentityPage.h"

#include "SelectNsrInfo.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/PersonNames.h"
#include "frame/PropertyText.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QFormLayout>
#include <QLabel>

namespace {

const QString NeverSubmitted = QStringLiteral("该人员尚未报送成功过，无法使用该功能。");

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

QString DocumentOf(const INsrItem &person)
{
    return GetZZLXCodeDict()->GetPersonNameByCode(person.ZZLX());
}

} // namespace

IdentityPage::IdentityPage(const QString &explanation, const QString &action) : m_action(new TKRVSpeedButton(action))
{
    auto *const note = new QLabel(explanation);
    note->setWordWrap(true);
    auto *const layout = new QFormLayout(this);
    layout->setContentsMargins(4 * Look::Margin, 2 * Look::Margin, 4 * Look::Margin, Look::Margin);
    layout->setVerticalSpacing(2 * Look::Gap);
    layout->addRow(note);
    m_name = AddSearch("edtEdtXM", QStringLiteral("姓名"));
    m_document = new TKRVEdit;
    m_document->setObjectName(QStringLiteral("edtEdtZZLX"));
    m_document->setEnabled(false);
    layout->addRow(QStringLiteral("证件类型："), m_document);
    m_number = AddSearch("edtEdtZZHM", QStringLiteral("证件号码"));

    m_action->setObjectName(QStringLiteral("btnUpdate"));
    auto *const cancel = new TKRVSpeedButton(QStringLiteral("取消"));
    cancel->setObjectName(QStringLiteral("btnCancel2"));
    cancel->SetButtonKind(TKRVSpeedButton::mbkClose);
    auto *const buttons = new QHBoxLayout;
    buttons->setSpacing(2 * Look::Gap);
    buttons->addStretch();
    buttons->addWidget(m_action);
    buttons->addWidget(cancel);
    buttons->addStretch();
    layout->addRow(buttons);
    connect(m_action, &QAbstractButton::clicked, this,
            [this] { Handle("TfrmAddSFZYCRYView.btnUpdateClick", [this] { Run(); }); });
    connect(cancel, &QAbstractButton::clicked, this, [this] { OnCancel(); });
}

TIntelligentSearch *IdentityPage::AddSearch(const char *name, const QString &caption)
{
    auto *const search = new TIntelligentSearch;
    search->setObjectName(QLatin1String(name));
    search->setPlaceholderText(QStringLiteral("请输入") + caption);
    static_cast<QFormLayout *>(layout())->addRow(caption + QStringLiteral("："), search);
    connect(search, &TIntelligentSearch::CompleteSelect, this,
            [this](IInterface *person) { Choose(As<INsrItem>(person)); });
    return search;
}

void IdentityPage::Start()
{
    Guarded("TfrmAddSFZYCRYView.InitNsrInfo", nullptr, 0, [this] {
        m_name->ClearItems();
        m_number->ClearItems();
        m_persons = GetTaxNsrManager()->NewNsrItems();
        m_persons->Assign(GetTaxNsrManager()->GetNormalNsrItems());
        const PersonNames names(*m_persons);
        for (int index = 0; index < m_persons->GetCount(); ++index) {
            INsrItem *const person = m_persons->GetNsrItem(index);
            m_name->AddItem(names.Of(*person), person);
            m_number->AddItem(QStringLiteral("%1[%2]").arg(person->ZZHM(), person->XM()), person);
        }
        Choose(nullptr);
        m_name->setFocus();
        return 0;
    });
}

void IdentityPage::Choose(INsrItem *person)
{
    m_person = nullptr;
    if (person) {
        m_person = GetTaxNsrManager()->NewNsrItem();
        m_person->AssignFrom(person);
    }
    m_name->setText(person ? person->XM() : QString());
    m_number->setText(person ? person->ZZHM() : QString());
    m_document->setText(person ? DocumentOf(*person) : QString());
    Chosen();
}

UpdateIdentityPage::UpdateIdentityPage()
    : IdentityPage(QStringLiteral("人员当前身份信息不正确或有多个身份信息，可以通过该功能，更新人员信息和并档信息"),
                   QStringLiteral("查询"))
{ }

void UpdateIdentityPage::Run()
{
    if (!Person())
        return ShowInfo(QStringLiteral("请先确定要更新的人员信息。"));
    if (Person()->SBZT() == nssAwaitingFeedback)
        return ShowInfo(QStringLiteral("该人员的报送状态为待反馈，不允许更新，请稍后再次点击【报送】取回结果。"));
    if (Person()->ZRRDZDAH().isEmpty())
        return ShowInfo(QStringLiteral("该人员尚未报送成功过，可直接修改人员信息，无需更新。"));
    ITaxNsrManager *const manager = GetTaxNsrManager();
    Ref<INsrItems> identities;
    const int answer = manager->QueryNsrUpdateInfo(Person(), identities, GlobalUIService()->GetProgressView());
    const QString message = manager->GetErrorInfo()->GetMessage();
    if (answer != -1)
        OnChanged();
    if (answer == -1 || answer == 1)
        return ShowInfo(message);
    if (answer == ITaxNsrManager::HasToAsk && !GlobalUIService()->Confirm(message))
        return;
    const Ref<INsrItem> chosen = SelectNsrInfo(identities.Get());
    if (chosen && CanTake(*chosen))
        Take(*chosen);
}

bool UpdateIdentityPage::CanTake(const INsrItem &identity) const
{
    const auto refuse = [](const QString &message) {
        ShowInfo(QStringLiteral("更新失败，") + message);
        return false;
    };
    const INsrItems *const all = GetTaxNsrManager()->GetAllNsrItems();
    const INsrItem *const owner = all->FindByArchiveNo(identity.ZRRDZDAH());
    if (owner && owner->NSRID() != Person()->NSRID())
        return refuse(QStringLiteral("该人员存在其他身份信息（[证件类型：%1][证件号码：%2]），请对该条记录进行操作。")
                          .arg(DocumentOf(*owner), owner->ZZHM()));
    const INsrItem *const holder = all->FindByCertificate(identity.ZZLX(), identity.ZZHM());
    if (holder && holder->NSRID() != Person()->NSRID())
        return refuse(
            QStringLiteral("人员[证件类型：%1][证件号码：%2]已存在。").arg(DocumentOf(identity), identity.ZZHM()));
    if (identity.SFWJR() == Person()->SFWJR())
        return true;
    const QString kinds[] = {QStringLiteral("境内人员"), QStringLiteral("境外人员")};
    return refuse(
        QStringLiteral("系统中采集的是%1的【%2】，不支持更新为%3的【%4】。")
            .arg(kinds[Person()->SFWJR()], DocumentOf(*Person()), kinds[identity.SFWJR()], DocumentOf(identity)));
}

void UpdateIdentityPage::Take(INsrItem &identity)
{
    ITaxNsrManager *const manager = GetTaxNsrManager();
    const Ref<INsrItem> changed = manager->NewNsrItem(); // the chosen person stays for another try
    changed->AssignFrom(Person());
    INsrItem &person = *changed;
    QStringList merged = person.BDDAH().split(u',', Qt::SkipEmptyParts);
    if (person.ZRRDZDAH() != identity.ZRRDZDAH() && !merged.contains(person.ZRRDZDAH()))
        merged.append(person.ZRRDZDAH());
    person.SetBDDAH(merged.join(u','));
    for (const char *column : {"ZZLX", "ZZHM", "XM", "GJ", "NSRSBH", "ZRRDZDAH", "RZZT"})
        person.SetPropValueByName(QLatin1String(column), identity.GetPropValueByName(QLatin1String(column)));
    person.SetSBZT(nssToSubmit); // the company hasn't reported this identity yet
    person.SetFKXX({});
    person.SetSFBMD(true); // the tax authority vouches for the document, whatever its number looks like
    if (identity.CSNY() != PropertyText::ClearedDate)
        person.SetCSNY(identity.CSNY());
    if (person.WJR_QTZZLX() == identity.ZZLX() && person.WJR_QTZZHM() == identity.ZZHM()) {
        person.SetWJR_QTZZLX({});
        person.SetWJR_QTZZHM({});
    }
    const Ref<INsrItems> list = manager->NewNsrItems();
    list->AddNsrItem(&person);
    if (manager->SaveNsrItems(list.Get(), QStringLiteral("SAVETYPE=UPDATE;"), nullptr) != 0)
        return ShowInfo(manager->GetErrorInfo()->GetMessage());
    ShowInfo(QStringLiteral("更新成功。请及时【报送】人员信息。"));
    Start();
}

DeleteIdentityPage::DeleteIdentityPage()
    : IdentityPage(
        QStringLiteral("重复采集了身份证件信息的人员，通过该功能可删除重复的错误身份信息，删除后，本地申报信息"
                       "将自动归集到正确的身份信息下。"),
        QStringLiteral("确定"))
{ }

void DeleteIdentityPage::Chosen()
{
    const bool isKnown = Person() && !Person()->ZRRDZDAH().isEmpty();
    Button()->setEnabled(isKnown);
    if (Person() && !isKnown)
        ShowInfo(NeverSubmitted);
}

void DeleteIdentityPage::Run()
{
    if (!Person())
        return ShowInfo(QStringLiteral("请先确定要删除的人员信息。"));
    ITaxNsrManager *const manager = GetTaxNsrManager();
    if (manager->DeleteRepeatNsr(Person(), GlobalUIService()->GetProgressView()) == -1)
        return ShowInfo(manager->GetErrorInfo()->GetMessage());
    OnChanged();
    Start();
    ShowInfo(QStringLiteral("删除成功。"));
}
