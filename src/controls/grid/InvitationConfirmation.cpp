#include "InvitationConfirmation.h"

#include "VstUtils.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NoticeManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"

#include <QBoxLayout>
#include <QLabel>

namespace {

class TfrmInvitationConfirmation final : public Tfrm_CustomedDlg {
public:
    TfrmInvitationConfirmation(const QString &businessCode, IDeclareConfirmationItems *persons,
                               const QDateTime &declared);

private:
    void BuildList(QWidget *panel);
    void ShowGridData();
    void Send();

    QString m_businessCode;
    IDeclareConfirmationItems *m_persons;
    QDateTime m_declared;
    TVSTGridViewer *m_grid = nullptr;
};

TfrmInvitationConfirmation::TfrmInvitationConfirmation(const QString &businessCode, IDeclareConfirmationItems *persons,
                                                       const QDateTime &declared)
    : m_businessCode(businessCode), m_persons(persons), m_declared(declared)
{
    setWindowTitle(QStringLiteral("提示"));
    auto *note = new QLabel(
        QStringLiteral("以下%1位纳税人需要同意您发起的确认邀请后才能申报，您可以发起确认邀请，并通知纳税人在"
                       "Pellisko或Morvane网页端确认同意后再申报；无需申报的，请删除纳税人的申报信息后再申报。")
            .arg(persons->GetCount()));
    note->setObjectName(QStringLiteral("lblWXTS"));
    note->setWordWrap(true);
    auto *panel = new QWidget;
    panel->setObjectName(QStringLiteral("pnlVST"));
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 16, Look::Margin, 16);
    layout->setSpacing(12);
    layout->addWidget(note);
    layout->addWidget(panel, 1);
    BuildList(panel);
    ShowGridData();
    SetBodySize({800, 380});
    connect(AddButton("btnSend", QStringLiteral("发起确认邀请")), &QAbstractButton::clicked, this,
            &TfrmInvitationConfirmation::Send);
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
}

void TfrmInvitationConfirmation::BuildList(QWidget *panel)
{
    m_grid = new TVSTGridViewer(panel);
    TVstUtils::InitVst(m_grid, true, false);
    m_grid->SetColumns({
        {.Width = 30, .Fixed = true},
        {.Caption = QStringLiteral("姓名"), .PropName = QStringLiteral("XM"), .Width = 100},
        {.Caption = QStringLiteral("证件类型"), .PropName = QStringLiteral("ZZLX"), .Width = 160},
        {.Caption = QStringLiteral("证件号码"), .PropName = QStringLiteral("ZZHM"), .Width = 200},
        {.Caption = QStringLiteral("国籍(地区)"), .PropName = QStringLiteral("GJDQ"), .Width = 100},
        {.Caption = QStringLiteral("状态"), .PropName = QStringLiteral("QRZT"), .Width = 160},
    });
    m_grid->SetAutoSizeColumn(3, 180);
    m_grid->OnGetText = [this, documents = GetZZLXCodeDict(), countries = GetGJDQCodeDict()](const TVSTCell &cell) {
        const QString value = m_grid->PropertyText(cell);
        switch (cell.Column) {
        case 2:
            return documents->GetNameByCode(value);
        case 4:
            return countries->GetShortNameByCode(value);
        case 5:
            return GetConfirmationState(*As<IDeclareConfirmationItem>(cell.Row));
        default:
            return value;
        }
    };
}

void TfrmInvitationConfirmation::ShowGridData()
{
    (void)m_persons->SortBy(QStringLiteral("QRZT"), QStringLiteral("XM"), true, true);
    m_grid->SetRows(m_persons);
}

void TfrmInvitationConfirmation::Send()
{
    Guarded("TfrmInvitationConfirmation.btnSendClick", nullptr, false, [&] {
        const std::vector<IBusinessObject *> chosen = m_grid->GetCheckedList();
        if (chosen.empty()) {
            GlobalUIService()->ShowInfo(QStringLiteral("请选择需要发起确认邀请的纳税人。"));
            return false;
        }
        INoticeManager *notices = GetNoticeManager();
        const Ref<IDeclareConfirmationItems> invited = notices ? notices->NewDeclareConfirmationItems() : nullptr;
        if (!invited) {
            GlobalUIService()->ShowInfo(QStringLiteral("消息中心暂不可用，无法发起确认邀请。"));
            return false;
        }
        const QString pending = GetYQQRZTCodeDict()->GetPendingCode();
        for (IBusinessObject *row : chosen) {
            if (auto *person = As<IDeclareConfirmationItem>(row);
                person && person->QRZT() != pending && !person->SXRQ().isValid())
                invited->AddItem(person);
        }
        if (invited->GetCount() == 0) {
            GlobalUIService()->ShowInfo(QStringLiteral("所选纳税人均已收到邀请或已同意，无需再次发起。"));
            return false;
        }
        (void)notices->SendConfirmationInvitationEx(m_businessCode, GlobalSystemBusinessInfo()->SDYF(), invited.Get(),
                                                    m_declared, GlobalUIService()->GetProgressView());
        ShowErrorInfoResult(QStringLiteral("提示"), notices->GetErrorInfo(), QStringLiteral("关闭"));
        ShowGridData();
        return true;
    });
}

} // namespace

QString GetConfirmationState(const IDeclareConfirmationItem &person)
{
    return person.SXRQ().isValid() ? QStringLiteral("已同意，%1起生效").arg(person.SXRQ().toString(Qt::ISODate))
                                   : GetYQQRZTCodeDict()->GetNameByCode(person.QRZT());
}

void ShowInvitationConfirmation(const QString &businessCode, IDeclareConfirmationItems *persons,
                                const QDateTime &declared)
{
    Guarded("ShowInvitationConfirmation", nullptr, 0,
            [&] { return TfrmInvitationConfirmation(businessCode, persons, declared).ShowModal(); });
}
