/*
 * Shows the tax that investors owe on business income and pays it by agreement, UnionPay, bank
 * voucher or QR code. One page class serves all four, steered by a constant Channel record.
 * Loading queries the items, adds their arrears, splits them by debt and hands the finished list
 * to the grid. Paying first renews items that had an order, then checks the ticks, settles
 * deferral, carries out the payment and loads again. Loading can replace the rows, so pointers to
 * them mustn't be used across it.
 */
#include "PayTaxReceipts.h"
#include "Views.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/forms/WebAddress.h"
#include "controls/grid/EditLink.h"
#include "controls/grid/FetchList.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/ServerEntry.h"
#include "frame/services/AuthorityDate.h"
#include "frame/services/Business.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "payment/common/HotTrack.h"
#include "payment/common/PayPage.h"

#include <QDesktopServices>
#include <QLabel>
#include <QScrollBar>
#include <QTreeView>
#include <QUrl>

namespace {

// The numbers leave the page: Pay writes them to the items with SetJKFS, and the monthly reminder
// builds its key from them. Renumbering would change both.
enum Road { ByAgreement = 1, ByUnionPay = 2, ByVoucher = 3, ByCode = 4 };

// What one of the four pages has of its own.
struct Channel {
    const char *className;
    const char *moduleCode;
    Road road;
    const char *button;
    const char *caption;
    const char *nothing; // chosen
    // When false, Pay refuses more than one item; the UnionPay branch of PayBy relies on this and
    // reads just the first.
    bool takesSeveral;
    const char *track; // how the service calls this road
    // Rich text shown below the grid; null leaves the label out.
    const char *notice;
};

// A macro, because the pieces have to be string literals that the language joins into one
// constant.
#define MARKED(text) "<span style='color:#b45309'>" text "</span>"

constexpr Channel Agreement = {.className = "TfrmSFXYJSView",
                               .moduleCode = "frmSFXYJS",
                               .road = ByAgreement,
                               .button = "btnTaxPay",
                               .caption = "立即缴税",
                               .nothing = "请选择列表中需要缴款的记录。",
                               .takesSeveral = true,
                               .track = "1",
                               .notice = nullptr};
// Road and track are numbered differently: the voucher is road 3 but track 2, and UnionPay is road
// 2 but track 3. Neither can be derived from the other.
constexpr Channel Voucher = {
    .className = "TfrmYHDCXJSView",
    .moduleCode = "frmYHDCXJS",
    .road = ByVoucher,
    .button = "btnDYJSPZ",
    .caption = "打印",
    .nothing = "请选择列表中需要打印缴税凭证的记录。",
    .takesSeveral = true,
    .track = "2",
    .notice = MARKED("温馨提示：") "<br>1、打印银行端查询缴税凭证后，请及时前往银行缴款，" MARKED(
        "逾期将需要作废重打并可能产生滞纳金；") "<br>2、重新打印后，" MARKED("请以最新打印的凭证为准") "完成税款缴纳"
                                                                                                       "。"};
constexpr Channel UnionPay = {
    .className = "TfrmYLJSView",
    .moduleCode = "frmYLJS",
    .road = ByUnionPay,
    .button = "btnTaxPay",
    .caption = "立即缴税",
    .nothing = "请选择列表中需要缴款的记录。",
    .takesSeveral = false,
    .track = "3",
    .notice = MARKED("温馨提示：") "<br>1、银联缴税方式对浏览器及版本有一定的要求，具体可查询银联网站。" MARKED(
        "请将支持银联缴款的浏览器设置为默认浏览器") "，如果跳转到银联缴款浏览器界面失败造成缴税操作未完成"
                                                    "，" MARKED("可通过支付订单管理作废订单后再次获取欠税信息并缴"
                                                                "款。") "<br>2、跳转到银联缴款浏览器界面后，"
                                                                        "<b>请尽量保证缴款成功</"
                                                                        "b>"
                                                                        "，如果缴税操作未完成，可通过支付订单管理"
                                                                        "作废订单后再次获取欠税信息并缴款。"};
// Codes are made for one item at a time, as the preview expects a list with a single one.
constexpr Channel Code = {.className = "TfrmSMJSView",
                          .moduleCode = "frmSMJS",
                          .road = ByCode,
                          .button = "btnSCEWM",
                          .caption = "生成二维码",
                          .nothing = "请选择列表中需要生成二维码的记录。",
                          .takesSeveral = false,
                          .track = "4",
                          .notice = nullptr};

// Also serves as the key when an account is picked: AfterEndEdit compares the chosen text with
// this one, so the list, the cell and the comparison have to share it.
QString AccountText(const ISCJYSFXYItem &agreement)
{
    return agreement.KHYH() + u'-' + agreement.JKZH();
}

// The tax on business income that investors owe, to be paid in one of four ways.
class TfrmJSView final : public TPaymentPage {
public:
    explicit TfrmJSView(const Channel &channel)
        : TPaymentPage(channel.className, QLatin1StringView(channel.moduleCode)), m_channel(channel),
          m_manager(GetSCJYTaxPayManager())
    {
        // Loading, cell texts and the deferral step use these services without asking again, so
        // the page doesn't open unless all four are there.
        if (!m_manager || !GetHDXXManager() || !GetSCJYDecFeedManager() || !GetYJSBManager())
            throw Error(QStringLiteral("创建生产经营网上缴款接口失败！"));
        AddTool(channel.button, channel.caption, [this] { Pay(); });
        if (channel.road == ByAgreement)
            AddTool("btnGXSFXY", "更新三方协议", [this] { UpdateAgreements(); });
        AddTool("btnOrde", "支付订单管理", [this] {
            ShowPayTaxOrderView();
            Load(); // an order may have been paid or have run out meanwhile
        });
        m_account->setObjectName(QStringLiteral("lblAccount"));
        m_tools->addWidget(m_account);
        m_tools->addStretch();
        AddSearch();
        AutoCreateVST();
        if (channel.notice) {
            auto *const notice = new QLabel(QString::fromUtf8(channel.notice));
            notice->setObjectName(QStringLiteral("lblNotice"));
            // The notices contain tags from MARKED, which plain text would show literally.
            notice->setTextFormat(Qt::RichText);
            notice->setWordWrap(true);
            m_layout->addWidget(notice);
        }
    }

private:
    void AddSearch()
    {
        for (TKRVEdit *edit : {m_name, m_number})
            edit->setMaxLength(40);
        auto *const panel = new QWidget;
        QHBoxLayout *const line = AddConditions(panel, m_name, m_number, *m_from, *m_to, *m_kind);
        TKRVSpeedButton *const query = AddButton(line, "btnQuery", "查询", false, [this] { Load(); });
        TKRVSpeedButton *const clear =
            AddButton(line, "btnClear", "重置", false, [this] { ShowDefaultPeriod(*m_from, *m_to); });
        line->addStretch();
        AddSearchPanel(panel, query, clear);
        // Set while the page is built, so the first Load from Open finds a period to check.
        ShowDefaultPeriod(*m_from, *m_to);
    }

    void AutoCreateVST()
    {
        m_grid = AddGrid(m_layout, "pnlVST");
        m_grid->SetShowFooter(false);
        m_grid->SetShowSelectAll(true);
        // The order here fixes the column numbers used below. An empty column is added in front,
        // so the first entry is column 1.
        const std::tuple<const char *, const char *, int> columns[] = {{"姓名", "XM", 66},
                                                                       {"证件类型", "ZZLX", 93},
                                                                       {"证件号码", "ZZHM", 178},
                                                                       {"税款所属期起", "SKSSQQ", 100},
                                                                       {"税款所属期止", "SKSSQZ", 100},
                                                                       {"报表类型", "BBLB", 106},
                                                                       {"申报类型", "SBLX", 78},
                                                                       {"缴款状态", "JKZT", 78},
                                                                       {"缴税期限", "JKQX", 98},
                                                                       {"欠税金额", "YBTYE", 86},
                                                                       {"滞纳金", "ZNJ", 64}};
        m_grid->Columns.Add({.Width = 30, .Fixed = true});
        for (const auto &[caption, property, width] : columns)
            m_grid->Columns.Add(Column(caption, property, width));
        m_grid->Columns.GetItem(1)->Fixed = true; // whose account it is
        // With the empty column counted as 0, these are YBTYE and ZNJ. A column inserted before
        // them moves both numbers.
        for (const int amount : {10, 11})
            m_grid->Columns.GetItem(amount)->Alignment = Qt::AlignRight;
        if (m_channel.road == ByAgreement) {
            TVSTColumn account = Column("个人三方协议账户", "SFXYDJUUID", 275);
            account.Editable = true;
            m_grid->Columns.Add(account);
            m_grid->SetEditable(true);
            // To choose an account leaves the ticks alone.
            m_grid->OnChecked = [](IBusinessObject *, bool) {};
            // A click anywhere on the row toggles its tick, except in the account column, where it
            // is meant for the editor.
            m_grid->OnClick = [this](const TVSTCell &cell) {
                if (!m_grid->Columns.GetItem(cell.Column)->Editable)
                    m_grid->SetChecked(cell.Row, !m_grid->IsChecked(cell.Row));
            };
            m_grid->OnCreateEditor = [this](const TVSTCell &) { return CreateEditor(); };
            m_grid->OnNewText = [this](const TVSTCell &cell, const QString &text) { return AfterEndEdit(cell, text); };
            m_grid->OnChange = [this](IBusinessObject *row) { ShowAccount(row); };
        }
        // Comes after the optional account column, so that this one is built too.
        m_grid->BuildColumns();
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            return CellText(*As<ISCJYTaxPayItem>(cell.Row), m_grid->Columns.GetItem(cell.Column)->PropName);
        };
    }

    // Turns codes into names and takes deadline and amounts from the item's debts; the remaining
    // properties are read by name. The editor and the account label use it too, so they show what
    // the cell shows.
    QString CellText(const ISCJYTaxPayItem &item, const QString &property) const
    {
        if (property == u"BBLB")
            return GetSCJYDecFeedManager()->GetBBLBName(item.BBLB());
        if (property == u"SBLX")
            return GetSCJYDecFeedManager()->GetSBLXName(item.SBLX());
        if (property == u"JKZT")
            return m_manager->GetPayStateName(item.JKZT());
        if (property == u"JKQX")
            return item.QSXXItems()->JKQX();
        if (property == u"YBTYE")
            return item.QSXXItems()->YBTYE().ToText();
        if (property == u"ZNJ")
            return item.QSXXItems()->ZNJ().ToText();
        if (property == u"SFXYDJUUID") {
            // The item stores the key of its agreement. When the key isn't among the item's
            // agreements, the cell stays empty.
            const ISCJYSFXYItem *const chosen = item.SFXYItems()->FindByKey(item.SFXYDJUUID());
            return chosen ? AccountText(*chosen) : QString();
        }
        if (property == u"ZZLX" || property == u"ZZHM") { // empty for who isn't in the register
            const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(item.NSRID());
            return !person            ? QString()
                : property == u"ZZHM" ? person->ZZHM()
                                      : GetZZLXCodeDict()->GetNameByCode(person->ZZLX());
        }
        return item.GetPropValueByName(property);
    }

    std::unique_ptr<TVSTEditLink> CreateEditor()
    {
        auto link = std::make_unique<TPropertyEditLink>(etList);
        // The list is filled when it opens and from the row's own agreements, so it reflects the
        // latest download.
        link->OnComboPopup = [this](TKRVComboBox &list, const TVSTCell &cell) {
            const ISCJYTaxPayItem &item = *As<ISCJYTaxPayItem>(cell.Row);
            for (int index = 0; index < item.SFXYItems()->GetCount(); ++index)
                list.addItem(AccountText(*item.SFXYItems()->GetItem(index)));
            list.setCurrentIndex(list.findText(CellText(item, QStringLiteral("SFXYDJUUID")))); // maybe none
            connect(&list, &QComboBox::textHighlighted, m_account, &QLabel::setText); // a long one is cut in its cell
            // Queued, so the label is set after the list is gone and the edit has finished. It
            // then returns from the highlighted account to the one of the focused row. With
            // m_account as context, the call is dropped if the label no longer exists.
            connect(
                &list, &QObject::destroyed, m_account, [this] { ShowAccount(m_grid->GetFocusedData()); },
                Qt::QueuedConnection);
        };
        return link;
    }

    void ShowAccount(IBusinessObject *row) // that pays
    {
        const auto *const item = As<ISCJYTaxPayItem>(row);
        // Without a focused row the label is emptied, so no account of an earlier row remains.
        m_account->setText(item ? CellText(*item, QStringLiteral("SFXYDJUUID")) : QString());
    }

    bool AfterEndEdit(const TVSTCell &cell, const QString &text)
    {
        ISCJYTaxPayItem &item = *As<ISCJYTaxPayItem>(cell.Row);
        const ISCJYSFXYItems &agreements = *item.SFXYItems();
        // The state is part of the loop's condition, so tax already paid keeps its account. A text
        // that matches no agreement changes nothing either.
        for (int index = 0; item.JKZT() != bpPaid && index < agreements.GetCount(); ++index) {
            if (AccountText(*agreements.GetItem(index)) == text)
                item.SetSFXYDJUUID(agreements.GetItem(index)->SFXYDJUUID());
        }
        ShowAccount(&item);
        return true;
    }

    void Open() override { Load(); }

    void Load()
    {
        // Both checks come before the request, because the query turns the two months into days.
        if (HasWrongDate(this) || !CheckSKSSQQZ(*m_from, *m_to))
            return;
        if (!LoadTaxPayItems())
            return;
        // The list is completed before the grid gets it: arrears split and remove items, and
        // agreements are then fetched for those that remain.
        DownloadQSXX();
        if (m_channel.road == ByAgreement)
            DownloadSFXY();
        m_grid->SetRows(m_items.Get());
    }

    void ShowNothing()
    {
        // A new list replaces the old one, so the page holds no items from before the payment.
        m_items = m_manager->NewTaxPayItems();
        m_grid->SetRows(m_items.Get());
    }

    bool LoadTaxPayItems()
    {
        const Ref<ISCJYTaxPayCondition> condition = m_manager->NewCondition();
        condition->SetBBLB(m_kind->currentData().toInt());
        condition->SetXM(m_name->text());
        condition->SetZZHM(m_number->text());
        condition->SetSKSSQQ(FirstDayOf(*m_from));
        condition->SetSKSSQZ(LastDayOf(*m_to));
        // The agreement page alone restricts the payment state; the others leave it open.
        if (m_channel.road == ByAgreement)
            condition->SetJKZT(QStringLiteral("0,1"));
        return FetchList(*m_grid, QStringLiteral("缴款信息"), QStringLiteral("没有需要缴纳的税款。"),
                         m_manager->GetErrorInfo(),
                         [&] { return m_manager->QueryTaxPayItems(m_items, condition.Get(), ProgressWindow()); });
    }

    void DownloadQSXX()
    {
        if (m_items->GetCount() == 0)
            return;
        // A failure is reported, but the items are still split and filtered by what they hold.
        if (m_manager->LoadArrears(m_items, ProgressWindow()) != 0)
            ShowReport(Said());
        // Splitting comes before the filter, so that the filter meets one item for each debt.
        DealQSXXInTaxPatItems(*m_items);
        // Runs backwards because Delete moves later items up. Items whose QSZT isn't 0 leave the
        // list.
        for (int index = m_items->GetCount() - 1; index >= 0; --index) {
            if (m_items->GetItem(index)->QSZT() != 0)
                m_items->Delete(index);
        }
    }

    // Once for each company; afterwards only when the user asks.
    void DownloadSFXY()
    {
        const QString section = QStringLiteral("SCJY");
        const QString key = QStringLiteral("DownloadXY%1").arg(GlobalKjywrInfo()->KJYWRID());
        // A missing entry reads as 0, meaning not yet downloaded. An empty list returns without
        // setting the mark, so the download waits for a load that has items.
        if (m_items->GetCount() == 0 || GlobalUserConfig()->ReadValue(section, key, QStringLiteral("0")) != u"0")
            return;
        // A failure leaves the mark unset, and the next load tries again.
        if (m_manager->DownloadAgreements(m_items, ProgressWindow()) != 0)
            return ShowReport(Said());
        GlobalUserConfig()->WriteValue(section, key, QStringLiteral("1"));
    }

    void UpdateAgreements()
    {
        Ref<ISCJYTaxPayItems> chosen = m_manager->NewTaxPayItems();
        for (IBusinessObject *item : m_grid->GetCheckedList())
            chosen->Add(item);
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择列表中需要更新三方协议的记录！"));
        if (m_manager->DownloadAgreements(chosen, ProgressWindow()) != 0)
            ShowReport(Said());
        else
            ShowInfo(QStringLiteral("三方协议更新成功！"));
        // The account texts are read from the items when cells are drawn, so redrawing is enough
        // and the list needn't be loaded again.
        m_grid->Refresh();
    }

    // A chosen tax that had an order: somebody may have paid it since, or it has run out. What is still owed stays
    // chosen; false when that is nothing.
    bool UpdateOrders()
    {
        // These pointers belong to the present list and are used only up to the Load below.
        const std::vector<IBusinessObject *> rows = m_grid->GetCheckedList();
        const auto hasOrder = [](IBusinessObject *row) {
            const ISCJYQSXXItems &debts = *As<ISCJYTaxPayItem>(row)->QSXXItems();
            for (int index = 0; index < debts.GetCount(); ++index) {
                if (!debts.GetItem(index)->DDLSH().isEmpty())
                    return true;
            }
            return false;
        };
        // Without an order nothing needs renewing. This also lets an empty choice through, which
        // Pay reports itself.
        if (std::ranges::none_of(rows, hasOrder))
            return true;
        // Two debts of one declaration share the SBXH, so the first debt's ZSUUID tells them
        // apart. The SBXH serves when an item has no debts.
        const auto key = [](const ISCJYTaxPayItem &item) {
            return item.QSXXItems()->GetCount() > 0 ? item.QSXXItems()->GetItem(0)->ZSUUID() : item.SBXH();
        };
        // Keys and accounts are kept as text, because the items themselves may be gone after Load.
        QHash<QString, QString> accounts; // of what is chosen
        for (IBusinessObject *row : rows) {
            const ISCJYTaxPayItem &item = *As<ISCJYTaxPayItem>(row);
            accounts.insert(key(item), item.SFXYDJUUID());
        }
        Load();
        for (int index = 0; index < m_items->GetCount(); ++index) {
            ISCJYTaxPayItem &item = *m_items->GetItem(index);
            const auto account = accounts.constFind(key(item));
            if (account == accounts.constEnd())
                continue;
            m_grid->SetChecked(&item, true);
            // The account chosen before is restored if the renewed item still offers it; otherwise
            // the item keeps the one it was loaded with.
            if (item.SFXYItems()->FindByKey(*account))
                item.SetSFXYDJUUID(*account);
        }
        // With two debts ticked and one paid meanwhile, the other is ticked again and the payment
        // goes on with it.
        if (!m_grid->GetCheckedList().empty())
            return true;
        ShowInfo(QStringLiteral("所选税款已缴款或正在扣款，列表已更新。"));
        return false;
    }

    void Pay()
    {
        if (!UpdateOrders())
            return;
        QString message;
        const Ref<ISCJYTaxPayItems> selected = m_manager->NewTaxPayItems(), payList = m_manager->NewTaxPayItems();
        for (IBusinessObject *row : m_grid->GetCheckedList()) {
            ISCJYTaxPayItem *const item = As<ISCJYTaxPayItem>(row);
            // The road's number goes onto the item, which carries it into the manager's calls that
            // follow.
            item->SetJKFS(m_channel.road);
            // An item that fails is left out and its reason collected; the others go on. The
            // reasons appear later together with the outcome.
            if (m_manager->CheckTaxPayItem(item) == 0)
                selected->Add(item);
            else
                message += u'\n' + Said();
        }
        // With nothing ticked this asks for a choice; if all ticked items failed, it lists their
        // reasons instead.
        const QString nothing = message.isEmpty() ? QString::fromUtf8(m_channel.nothing) : message;
        if (selected->GetCount() == 0) {
            ShowReport(nothing);
            if (m_channel.road == ByAgreement) { // the accounts may be out of sight
                // The account column is the last one, so scrolling to the right end brings it into
                // view.
                QScrollBar &columns = *m_grid->Main()->horizontalScrollBar();
                columns.setValue(columns.maximum());
            }
            return;
        }
        // Counts the items that passed the check: two ticked with one refused still go through.
        if (!m_channel.takesSeveral && selected->GetCount() > 1)
            return ShowInfo(QStringLiteral("当前缴款方式不支持批量缴款，请选择一笔待缴款记录。"));
        const TDelayAnswer answer = DealwithDelayPayConfirm(*selected, *payList, message);
        if (answer == daStop)
            return;
        // Everything was deferred, so nothing is left to pay. The result is shown and the list
        // loaded anew.
        if (answer == daDeferred && payList->GetCount() == 0) {
            ShowReport(message);
            ShowNothing();
            return Load();
        }
        if (answer == daPayList && payList->GetCount() == 0)
            return ShowReport(nothing);
        // Asked for payList alone; after daSelection the user has already given a reason for not
        // deferring.
        if (answer == daPayList && !ConfirmEarlyPayment(*payList))
            return;
        // The reminder is about cancelling an unpaid order and isn't given for payment by
        // agreement. Giving up here ends the payment.
        if (m_channel.road != ByAgreement && !PayTaxDDGLTips(m_channel.road))
            return;
        // daSelection pays everything that passed the check, the other answers what is left in
        // payList. The returns above make sure that payList isn't empty here.
        PayBy(answer == daSelection ? *selected : *payList, message);
        ShowNothing(); // should nobody answer now, what was paid doesn't stand there as owed
        Load();
    }

    // Whether a debt may wait for another month or longer, by the authority's clock.
    static bool IsDeferred(const ISCJYTaxPayItem &item)
    {
        const QString month = AuthorityDate().toString(QStringLiteral("yyyy-MM"));
        for (int row = 0; row < item.QSXXItems()->GetCount(); ++row) {
            // Compares year and month as text: with the clock at 2024-05, a limit of 2024-08-15
            // counts as deferred, while 2024-05-31 and an empty limit don't.
            if (item.QSXXItems()->GetItem(row)->YQJNQX().left(7) > month)
                return true;
        }
        return false;
    }

    // False when deferred tax is to wait after all.
    bool ConfirmEarlyPayment(const ISCJYTaxPayItems &items) const
    {
        std::vector<ISCJYTaxPayItem *> deferred;
        for (int index = 0; index < items.GetCount(); ++index) {
            if (IsDeferred(*items.GetItem(index)))
                deferred.push_back(items.GetItem(index));
        }
        if (deferred.empty())
            return true;
        QString reason;
        // Earlier tax is looked for among all loaded items, not just those about to be paid. A
        // cancelled dialog and an empty reason both stop the whole payment, including items that
        // weren't deferred.
        if (!ShowAdvancePayConfirm(hasProposePaymentInfo(items, *m_items), reason) || reason.isEmpty())
            return false;
        // The reason is written to the deferred items alone.
        for (ISCJYTaxPayItem *item : deferred)
            item->SetTQJNYY(reason);
        return true;
    }

    void PayBy(ISCJYTaxPayItems &items, QString message)
    {
        // A function of its own because the moment differs: agreement and voucher are counted
        // before the manager's call, UnionPay and QR code after it has succeeded.
        const auto track = [this] {
            startHotTrack(QStringLiteral("jysd"), QLatin1StringView(m_channel.track),
                          QStringLiteral("TELQUINP132005000001"));
        };
        // Puts the refusals and deferral results gathered by Pay before the outcome, so the user
        // reads them in one list.
        const auto report = [&](const QString &outcome) { ShowReport(message + u'\n' + outcome); };
        switch (m_channel.road) {
        case ByAgreement:
            track();
            (void)m_manager->PayByAgreement(&items, ProgressWindow());
            return report(Said()); // of each
        case ByVoucher: {
            track();
            QString file;
            const bool isPrinted = m_manager->PrintBankVoucher(&items, file, ProgressWindow()) == 0;
            const QString fault = isPrinted ? QString() : Said();
            // A file can exist even when the call reports a fault, so the two are handled apart.
            // Once the file opens, just the fault is reported, which is empty after success.
            if (!file.isEmpty() && !QDesktopServices::openUrl(QUrl::fromLocalFile(file)))
                return report(QStringLiteral("缴税凭证已开具，请打开文件后打印：%1\n%2").arg(file, fault));
            return report(fault);
        }
        case ByUnionPay: {
            QString content;
            // Pay lets a single item through for this channel and never passes an empty list.
            ISCJYTaxPayItem &item = *items.GetItem(0);
            if (m_manager->GetUnionPayContent(&item, content, ProgressWindow()) != 0)
                return ShowInfo((message + u'\n' + Said()).trimmed());
            track();
            return OpenYLUrl(item, content);
        }
        case ByCode:
            const bool isMade = m_manager->CreateQRCodes(&items, ProgressWindow()) == 0;
            // The message is shown after success and failure; the preview follows when the codes
            // were made.
            report(Said());
            if (isMade) {
                track();
                ShowQRCodePreView(items);
            }
        }
    }

    void OpenYLUrl(ISCJYTaxPayItem &item, const QString &content)
    {
        const std::optional<ServerEntry> entry = ReadServerEntry();
        if (!entry)
            return ShowInfo(QStringLiteral("未找到银联缴款的服务器配置，请联系主管税务机关。"));
        const QString scheme = entry->server.contains(QLatin1String("://")) ? QString() : QStringLiteral("http://");
        // The content is percent-encoded so that characters such as & or + don't break the query:
        // a+b&c becomes a%2Bb%26c. It is inserted last, because a later arg call could take %2 or
        // %26 in it for a place marker.
        const QUrl page(QStringLiteral("%1%2:%3/dkdj/api/scjy/yljkPage?content=%4")
                            .arg(scheme, entry->server)
                            .arg(entry->port)
                            .arg(QString::fromLatin1(QUrl::toPercentEncoding(content))));
        // When no browser can be started, the user gets the address to copy, and the payment state
        // isn't changed.
        if (!IsWebAddress(page) || !QDesktopServices::openUrl(page))
            return ShowAddress(QStringLiteral("浏览器未能打开，请将以下地址复制到浏览器地址栏后缴款："),
                               page.toString());
        // The page can't see what happens in the browser, so the user is asked. Without a yes, no
        // state is sent.
        if (!AskWhetherPaid(page.toString(QUrl::FullyEncoded)))
            return;
        constexpr int paidByUser = 5;
        // The user's answer is sent first; the state is asked for again afterwards, so the report
        // rests on the item's refreshed state.
        item.SetZFZT(paidByUser);
        if (m_manager->UpdatePayState(&item, ProgressWindow()) != 0)
            return GlobalUIService()->ShowInfo(QStringLiteral("缴款状态更新失败。"), Said());
        const INsrItem *const investor = GetTaxNsrManager()->FindNsrByID(item.NSRID());
        // The report names the investor's document, which comes from the register. Without an
        // entry there, the method ends with the state sent but no report.
        if (!investor)
            return;
        (void)m_manager->RefreshPayState(&item, ProgressWindow()); // else the state is the one of a moment ago
        const QString name = QStringLiteral("%1[%2:%3]缴款状态为")
                                 .arg(item.XM(), GetZZLXCodeDict()->GetNameByCode(investor->ZZLX()), investor->ZZHM());
        // States other than due and paid count as unclear, and the user is told to ask again
        // later.
        const QString state = item.JKZT() == bpDue ? QStringLiteral("【待缴款】，请先缴款后再获取反馈。")
            : item.JKZT() == bpPaid
            ? QStringLiteral("【缴款成功】。")
            : QStringLiteral("【缴款状态不明】，需等待系统后台处理，可隔天再重新获取反馈或与主管税"
                             "务机关确认缴款结果，尽可能避免产生滞纳金。");
        ShowReport(name + state);
    }

    QString Said() const { return m_manager->GetErrorInfo()->GetMessage(); }

    // A reference, not a copy: the channels are constants at namespace scope and outlive each
    // page. A temporary passed here would dangle.
    const Channel &m_channel;
    ISCJYTaxPayManager *const m_manager;
    // These fields have no parent at first; the layouts hand them to the search panel, which then
    // owns them.
    TKRVEdit *const m_name = new TKRVEdit, *const m_number = new TKRVEdit;
    TKRVComboBox *const m_kind = new TKRVComboBox;
    TKRVDateEdit *const m_from = new TKRVDateEdit, *const m_to = new TKRVDateEdit;
    QLabel *const m_account = new QLabel;
    TVSTGridViewer *m_grid = nullptr;
    // The grid shows this same list, so an account picked in a cell is at once what Pay sends.
    Ref<ISCJYTaxPayItems> m_items;
};

} // namespace

// The four entry points differ in the name they give to OpenView and in the channel, which is
// passed on to the constructor.
int ShowSKJN()
{
    return OpenView<TfrmJSView>("ShowSKJN", Agreement);
}
int ShowYHDJK()
{
    return OpenView<TfrmJSView>("ShowYHDJK", Voucher);
}
int ShowYLJK()
{
    return OpenView<TfrmJSView>("ShowYLJK", UnionPay);
}
int ShowSMJK()
{
    return OpenView<TfrmJSView>("ShowSMJK", Code);
}
