#include "DeclarePage.h"

#include "ModifySBMM.h"
#include "controls/fields/IntelligentSearch.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfos.h"
#include "interfaces/globals/IUserConfig.h"

#include <QBoxLayout>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

constexpr int PasswordMustChange = 3; // what the company manager answers then

} // namespace

TDeclarePage::TDeclarePage()
    : m_companies(new TIntelligentSearch), m_code(nullptr), m_password(nullptr), m_captcha(new TCaptchaRow("edtYZM"))
{
    m_companies->setPlaceholderText(QStringLiteral("请选择一家单位"));
    Add(m_companies, "krvSBMMKJYWR");
    m_code = AddEdit("edtSBMMKJYWRBM", QStringLiteral("纳税人识别号"), 20);
    m_code->setEnabled(false);
    m_password = AddPassword("edtSBMM", QStringLiteral("请输入申报密码"), 20);
    Add(m_captcha);
    m_captcha->Follow(m_password);
    AddLogin("btnSBMM", QStringLiteral("登 录"), [this] { Login(); });
    QPushButton *forgotten = NewLink("lblForgotten", QStringLiteral("忘记申报密码？"));
    connect(forgotten, &QAbstractButton::clicked, this, &ShowSBMMModSelector);
    Column()->addWidget(forgotten, 0, Qt::AlignLeft);
    Column()->addStretch();
    connect(m_companies, &TIntelligentSearch::CompleteSelect, this, [this](IInterface *data) {
        Choose(As<IKjywrInfo>(data));
        m_password->setFocus();
    });
}

void TDeclarePage::Enter(IKjywrInfo *company)
{
    GetDKDJCompanyManager()->SetLoginKind(lkDeclarePassword);
    m_password->clear();
    m_password->SetOpen(false);
    Choose(nullptr);
    ListCompanies(company);
    (m_company ? static_cast<QWidget *>(m_password) : m_companies)->setFocus();
}

void TDeclarePage::ListCompanies(IKjywrInfo *company)
{
    IKjywrInfos *companies = GetDKDJCompanyManager()->Companies();
    m_companies->ClearItems();
    m_companies->clear();
    if (company)
        m_companies->AddItem(company->KJYWRMC(), company);
    for (int index = 0; !company && index < companies->Count(); ++index)
        m_companies->AddItem(companies->Item(index)->KJYWRMC(), companies->Item(index));
    if (company || companies->Count() == 1)
        m_companies->Pick(1);
}

void TDeclarePage::Choose(IKjywrInfo *company)
{
    m_company = company;
    m_companies->setCursorPosition(0); // a long name shows its beginning
    m_companies->setToolTip(company ? company->KJYWRMC() : QString());
    m_code->setText(company ? company->KJYWRBM() : QString());
    if (company)
        m_captcha->Restore(QStringLiteral("showDynamicPic"), QString::number(company->KJYWRID()));
    else
        m_captcha->hide();
}

void TDeclarePage::Login()
{
    if (!m_company)
        return Refuse(m_companies, QStringLiteral("请选择待登录单位。"));
    const QString password = m_password->text().trimmed();
    if (password.isEmpty())
        return Refuse(m_password, QStringLiteral("请输入申报密码。"));
    if (!CaptchaGiven(*m_captcha))
        return;

    const bool captcha = m_captcha->IsRequired();
    IIdentityManager *identity = GetIdentityManager();
    GlobalUserConfig()->WriteValue(m_company->KJYWRBM(), QStringLiteral("cryptType"), QStringLiteral("0006"));
    const QJsonObject credentials{
        {QStringLiteral("sbmm"), password},
        {QStringLiteral("capText"), captcha ? m_captcha->Edit()->text().trimmed() : QString()},
        {QStringLiteral("captchaId"), captcha ? identity->CaptchaId() : QString()}};
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    TLoginKind kind = manager->LoginKind();
    const int result = manager->LoginByDeclarePassword(
        m_company.Get(), kind, QString::fromUtf8(QJsonDocument(credentials).toJson(QJsonDocument::Compact)),
        GlobalUIService()->GetProgressView());
    const QString message = manager->ErrorInfo()->GetMessage();
    const bool refused = result != 0 && result != PasswordMustChange;
    m_captcha->Require(refused);
    if (result == 0) {
        emit LoggedIn();
        return;
    }
    if (refused)
        GlobalUIService()->ShowInfo(message);
    else if (GlobalUIService()->ShowButtons(QStringLiteral("提示"), message, QStringLiteral(";确定;")) == 2)
        ModifyDeclareCode(m_company.Get(), window());
    m_password->setFocus();
    m_password->selectAll();
}
