/*
 * Lists the persons whose consent is still needed before declaring and sends invitations to those
 * that are ticked. The rows are built from the caller's list after sorting it, and each row
 * carries its person's index there, by which sending finds the person again. The box in the header
 * and the boxes of the rows follow each other, with the list's signals blocked while many rows
 * change. After sending, the list is built anew and the dialog stays open.
 */
#include "InvitationConfirmation.h"

#include "CustomedDlg.h"
#include "ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/Error.h"
#include "frame/Guarded.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/NoticeManager.h"
#include "interfaces/IDeclareConfirmationItems.h"
#include "interfaces/ISystemBusinessInfo.h"
#include "interfaces/IUIService.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QHeaderView>
#include <QLabel>
#include <QTreeWidget>

namespace {

constexpr int PersonRole = Qt::UserRole;

class TfrmInvitationConfirmation final : public Tfrm_CustomedDlg {
public:
    TfrmInvitationConfirmation(const QString &businessCode, IDeclareConfirmationItems *persons,
                               const QDateTime &declared);

private:
    void BuildList();
    void ShowGridData();
    void TickAll(Qt::CheckState state);
    void ShowTicked();
    void Send();

    QString m_businessCode;
    // Belongs to the caller and must outlive the dialog. It is sorted in place here.
    IDeclareConfirmationItems *m_persons;
    QDateTime m_declared;
    QTreeWidget *m_list = new QTreeWidget;
    QCheckBox *m_all = nullptr;
};

TfrmInvitationConfirmation::TfrmInvitationConfirmation(const QString &businessCode, IDeclareConfirmationItems *persons,
                                                       const QDateTime &declared)
    : m_businessCode(businessCode), m_persons(persons), m_declared(declared)
{
    setWindowTitle(QStringLiteral("提示"));
    auto *note =
        new QLabel(QStringLiteral("以下%1位纳税人需要同意您发起的确认邀请后才能申报，您可以发起确认邀请，并通知纳税人在"
                                  "Pellisko或MorvaneWEB确认同意后再申报；无需申报的，请删除纳税人的申报信息后再申报。")
                       .arg(persons->GetCount()));
    note->setObjectName(QStringLiteral("lblWXTS"));
    note->setWordWrap(true);
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 16, Look::Margin, 16);
    layout->setSpacing(12);
    layout->addWidget(note);
    layout->addWidget(m_list);
    // Has to come before ShowGridData, which sets the header's box that is made here.
    BuildList();
    ShowGridData();
    SetBodySize({740, 380});
    connect(AddButton("btnSend", QStringLiteral("发起确认邀请")), &QAbstractButton::clicked, this,
            &TfrmInvitationConfirmation::Send);
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
}

void TfrmInvitationConfirmation::BuildList()
{
    static constexpr std::pair<const char *, int> columns[] = {
        {"", 40}, {"姓名", 100}, {"证件类型", 150}, {"证件号码", 190}, {"国籍(地区)", 100}, {"状态", 85}};
    m_list->setObjectName(QStringLiteral("pnlVST"));
    m_list->setRootIsDecorated(false);
    m_list->setUniformRowHeights(true);
    m_list->setColumnCount(static_cast<int>(std::size(columns)));
    for (int column = 0; column < m_list->columnCount(); ++column) {
        m_list->headerItem()->setText(column, QString::fromUtf8(columns[column].first));
        m_list->setColumnWidth(column, columns[column].second);
    }
    m_all = new QCheckBox(m_list->header());
    m_all->setObjectName(QStringLiteral("chkAll"));
    // The box lies on the header at a fixed spot, so the first column must not be resized under
    // it.
    m_all->move(8, 8);
    m_list->header()->setSectionResizeMode(0, QHeaderView::Fixed);
    // Uses clicked, which setCheckState doesn't emit, so ShowTicked can set the box without
    // ticking rows. Once the box has been partly checked it goes through three states, and a click
    // on the empty box makes it partly checked again; that counts as checked here.
    connect(m_all, &QCheckBox::clicked, this,
            [this] { TickAll(m_all->checkState() == Qt::Unchecked ? Qt::Unchecked : Qt::Checked); });
    connect(m_list, &QTreeWidget::itemChanged, this, &TfrmInvitationConfirmation::ShowTicked);
}

void TfrmInvitationConfirmation::ShowGridData()
{
    Guarded("TfrmInvitationConfirmation.ShowGridData", nullptr, false, [&] {
        const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
        const Ref<IGJDQCodeDict> countries = GetGJDQCodeDict();
        const Ref<IYQQRZTCodeDict> states = GetYQQRZTCodeDict();
        // Sort first: the indexes stored below hold only for this order.
        m_persons->SortBy(QStringLiteral("QRZT"), QStringLiteral("XM"), true, true);
        // Filling the rows would otherwise report each change and count the ticks again every
        // time. The block ends with this body, before ShowTicked is called.
        const QSignalBlocker quiet(m_list);
        m_list->clear();
        for (int i = 0; i < m_persons->GetCount(); ++i) {
            const IDeclareConfirmationItem *person = m_persons->GetItem(i);
            if (!person)
                continue;
            auto *row = new QTreeWidgetItem(m_list,
                                            {{},
                                             person->XM(),
                                             documents->GetNameByCode(person->ZZLX()),
                                             person->ZZHM(),
                                             countries->GetShortNameByCode(person->GJDQ()),
                                             states->GetNameByCode(person->QRZT())});
            row->setCheckState(0, Qt::Unchecked);
            // The index and not the row's position, since the two differ as soon as a missing
            // person has been skipped.
            row->setData(0, PersonRole, i);
        }
        return true;
    });
    // Also runs after a failure above, so the header's box agrees with whatever rows are there.
    // New rows are unticked, which clears the box.
    ShowTicked();
}

void TfrmInvitationConfirmation::TickAll(Qt::CheckState state)
{
    // With the signals blocked ShowTicked doesn't run for each row, so the header's box is set
    // here once, which also turns a partly checked state into a full one.
    const QSignalBlocker quiet(m_list);
    for (int i = 0; i < m_list->topLevelItemCount(); ++i)
        m_list->topLevelItem(i)->setCheckState(0, state);
    m_all->setCheckState(state);
    m_list->viewport()->update();
}

void TfrmInvitationConfirmation::ShowTicked()
{
    int ticked = 0;
    for (int i = 0; i < m_list->topLevelItemCount(); ++i)
        ticked += m_list->topLevelItem(i)->checkState(0) == Qt::Checked;
    // None ticked is tested first: in an empty list 0 equals the number of rows, and the box would
    // show as checked. One ticked row of three gives the partly checked state.
    m_all->setCheckState(!ticked                                     ? Qt::Unchecked
                             : ticked == m_list->topLevelItemCount() ? Qt::Checked
                                                                     : Qt::PartiallyChecked);
}

void TfrmInvitationConfirmation::Send()
{
    Guarded("TfrmInvitationConfirmation.btnSendClick", nullptr, false, [&] {
        // The header's box stands for the count of ticks, since ShowTicked and TickAll keep it in
        // step with the rows.
        if (m_all->checkState() == Qt::Unchecked) {
            GlobalUIService()->ShowInfo(QStringLiteral("请选择需要发起确认邀请的纳税人。"));
            return false;
        }
        INoticeManager *notices = GetNoticeManager();
        if (!notices)
            throw Error(QStringLiteral("创建消息中心管理接口失败！"));
        const Ref<IDeclareConfirmationItems> invited = notices->NewDeclareConfirmationItems();
        const QString pending = GetYQQRZTCodeDict()->GetPendingCode();
        for (int i = 0; i < m_list->topLevelItemCount(); ++i) {
            const QTreeWidgetItem *row = m_list->topLevelItem(i);
            IDeclareConfirmationItem *person = m_persons->GetItem(row->data(0, PersonRole).toInt());
            // Persons whose invitation is already pending are left out even when ticked, so they
            // aren't invited twice.
            if (row->checkState(0) == Qt::Checked && person->QRZT() != pending)
                invited->AddItem(person);
        }
        notices->SendConfirmationInvitationEx(m_businessCode, GlobalSystemBusinessInfo()->SDYF(), invited.Get(),
                                              m_declared, GlobalUIService()->GetProgressView());
        // Shown after each sending that returns, whether or not it went well.
        ShowErrorInfoResult(QStringLiteral("提示"), notices->GetErrorInfo(), QStringLiteral("关闭"));
        // Sorts and fills again with the states the persons have now. All ticks are cleared, so a
        // second click doesn't send to the same persons by itself.
        ShowGridData();
        return true;
    });
}

} // namespace

void ShowInvitationConfirmation(const QString &businessCode, IDeclareConfirmationItems *persons,
                                const QDateTime &declared)
{
    // The dialog lives on the stack for the length of the modal call, so the caller's list is used
    // no longer than this function runs.
    Guarded("ShowInvitationConfirmation", nullptr, 0,
            [&] { return TfrmInvitationConfirmation(businessCode, persons, declared).ShowModal(); });
}
