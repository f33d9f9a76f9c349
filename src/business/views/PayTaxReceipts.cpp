/*
 * Holds the steps that the payment pages for business income share: building and checking the
 * search fields, splitting owed tax into single debts, and asking what must be settled before a
 * payment. DealwithDelayPayConfirm is the centre: it checks the selection, sorts out what can be
 * deferred and tells the caller which list to pay. It relies on CheckSelectionConsistent having
 * run first, because it lets the first item stand for the rest. The reminder about unpaid orders
 * is remembered in the user's configuration.
 */
#include "PayTaxReceipts.h"

#include "controls/style/Look.h"
#include "frame/Dates.h"
#include "frame/ErrorInfo.h"
#include "frame/services/Business.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/globals/IUserConfig.h"
#include "payment/common/PayPage.h"

#include <QLabel>

void ShowReport(const QString &text)
{
    // Callers join a message and an outcome with a line break. Trimming removes that break when
    // both are empty, so the list then receives an empty text.
    GlobalUIService()->ShowResultList(text.trimmed(), QStringLiteral("保存;确定"), QStringLiteral("提示信息"));
}

void AddField(QBoxLayout *line, const char *caption, QWidget *field, const char *name)
{
    auto *const label = new QLabel(QString::fromUtf8(caption));
    // The buddy ties the caption to its field for keyboard access and assistive tools.
    label->setBuddy(field);
    field->setObjectName(QLatin1StringView(name));
    line->addWidget(label);
    line->addWidget(field);
}

void AddMonths(QBoxLayout *line, const char *caption, TKRVDateEdit &from, TKRVDateEdit &to)
{
    // Both fields pick a month and no day; FirstDayOf and LastDayOf supply the days for a query.
    for (TKRVDateEdit *month : {&from, &to}) {
        month->SetCalendarMode(cmMonths);
        month->SetDateFmt(QStringLiteral("yyyy.m"));
        month->setPlaceholderText(QStringLiteral("请选择日期"));
        month->setFixedWidth(120);
    }
    AddField(line, caption, &from, "dtFrom");
    AddField(line, "至", &to, "dtTo");
}

void ShowDefaultPeriod(TKRVDateEdit &from, TKRVDateEdit &to)
{
    QString first, last;
    GetHDXXManager()->GetDefaultPeriod(GlobalKjywrInfo()->KJYWRID(), first, last);
    // A text that can't be read as a date falls back to the empty default instead of stopping the
    // page.
    from.SetDate(StrToDateTimeDefEx(first, {}).date());
    to.SetDate(StrToDateTimeDefEx(last, {}).date());
    // A complaint about the former period no longer applies once the default one is set.
    for (TKRVDateEdit *month : {&from, &to})
        month->SetCustomedHintText({});
}

bool CheckSKSSQQZ(TKRVDateEdit &from, TKRVDateEdit &to)
{
    // Old marks go first, so a field corrected since the last check doesn't keep its error.
    for (TKRVDateEdit *month : {&from, &to})
        month->SetCustomedHintText({});
    // Marks the field, moves the focus there and returns false, so that the chain below can return
    // its result directly.
    const auto refuse = [](TKRVDateEdit &field, const char *reason) {
        field.SetCustomedHintType(htErr);
        field.SetCustomedHintText(QString::fromUtf8(reason));
        field.setFocus();
        return false;
    };
    const QDate first = from.Date(), last = to.Date();
    // The order matters: months are compared once the years are known to be equal. 2023-11 to
    // 2024-02 is refused for its years at the end field, 2024-05 to 2024-03 for its order at the
    // start field, and 2024-03 to 2024-03 passes.
    return from.text().isEmpty()       ? refuse(from, "请选择税款所属期起")
        : to.text().isEmpty()          ? refuse(to, "请选择税款所属期止")
        : first.year() != last.year()  ? refuse(to, "税款所属期起止必须为同一年度")
        : first.month() > last.month() ? refuse(from, "税款所属期起不能大于税款所属期止")
                                       : true;
}

QString FirstDayOf(const TKRVDateEdit &month)
{
    const QDate day = month.Date();
    // Any day of March 2024 gives 2024-03-01. An empty date gives an empty text, so the period
    // should be checked before.
    return QDate(day.year(), day.month(), 1).toString(Qt::ISODate);
}

QString LastDayOf(const TKRVDateEdit &month)
{
    const QDate day = month.Date();
    // The month's length comes from the calendar, leap years included: February 2024 gives
    // 2024-02-29.
    return QDate(day.year(), day.month(), day.daysInMonth()).toString(Qt::ISODate);
}

QHBoxLayout *AddConditions(QWidget *panel, QWidget *name, QWidget *number, TKRVDateEdit &from, TKRVDateEdit &to,
                           TKRVComboBox &kind)
{
    panel->setObjectName(QStringLiteral("pnlSearchPanel"));
    auto *const lines = new QVBoxLayout(panel); // a single one would be wider than a small window
    lines->setContentsMargins(0, 0, 0, 0);
    lines->setSpacing(Look::Gap);
    // The persons' row is closed with a stretch. The second row is returned open, so the caller
    // adds its buttons and then its own stretch.
    auto *const persons = new QHBoxLayout, *const line = new QHBoxLayout;
    for (QHBoxLayout *each : {persons, line}) {
        each->setSpacing(Look::Gap);
        lines->addLayout(each);
    }
    name->setFixedWidth(160);
    number->setFixedWidth(260);
    AddField(persons, "姓名：", name, "edtXM");
    AddField(persons, "证件号码：", number, "edtZZHM");
    persons->addStretch();
    AddMonths(line, "税款所属期：", from, to);
    // The code travels as item data, and the pages pass it to SetBBLB. 0 stands for no choice.
    kind.addItem(QStringLiteral("-请选择-"), 0);
    for (const int code : {brAdvance, brAnnual})
        kind.addItem(GetSCJYDecFeedManager()->GetBBLBName(code), code);
    AddField(line, "报表类型：", &kind, "cbxBBLX");
    return line;
}

void DealQSXXInTaxPatItems(ISCJYTaxPayItems &items)
{
    // The references keep the items alive while the caller's list is cleared and filled again at
    // the end.
    std::vector<Ref<ISCJYTaxPayItem>> result;
    for (int index = 0; index < items.GetCount(); ++index) {
        const Ref<ISCJYTaxPayItem> item = items.GetItem(index);
        QStringList debts;
        for (int row = 0; row < item->QSXXItems()->GetCount(); ++row) {
            // A row without FZSUUID is a debt of its own. A row with one belongs to the debt whose
            // ZSUUID it names.
            if (const ISCJYQSXXItem &debt = *item->QSXXItems()->GetItem(row); debt.FZSUUID().isEmpty())
                debts << debt.ZSUUID();
        }
        const size_t first = result.size();
        result.push_back(item);
        // The item itself serves the first debt, so copies start at the second. They are made
        // before any row is deleted, while the item still has them all.
        for (qsizetype copy = 1; copy < debts.size(); ++copy) {
            result.push_back(GetSCJYTaxPayManager()->NewTaxPayItem());
            result.back()->AssignFrom(item.Get());
        }
        // Given rows A, B and one whose FZSUUID is A, the debts are A and B: the first item keeps
        // A and its dependent row, the copy keeps B. An item without debts isn't touched.
        for (qsizetype number = 0; number < debts.size(); ++number) {
            ISCJYQSXXItems &rows = *result[first + static_cast<size_t>(number)]->QSXXItems();
            // Runs backwards because a deletion moves the later rows up.
            for (int row = rows.GetCount() - 1; row >= 0; --row) {
                const ISCJYQSXXItem &debt = *rows.GetItem(row);
                if (debt.ZSUUID() != debts[number] && debt.FZSUUID() != debts[number])
                    rows.Delete(row);
            }
        }
    }
    items.Clear();
    for (const Ref<ISCJYTaxPayItem> &item : result)
        items.Add(item.Get());
}

bool CheckSelectionConsistent(const ISCJYTaxPayItems &items)
{
    // An empty selection is refused without a message.
    if (items.GetCount() == 0)
        return false;
    const ISCJYTaxPayItem &first = *items.GetItem(0);
    bool hasOtherDeadline = false, hasOtherKind = false, hasOtherPeriod = false;
    // Comparing with the first item is enough: if all equal it, they equal one another.
    for (int index = 1; index < items.GetCount(); ++index) {
        const ISCJYTaxPayItem &item = *items.GetItem(index);
        // The differences are collected and not returned at once, so one message can name them
        // all.
        hasOtherDeadline |= item.QSXXItems()->JKQX() != first.QSXXItems()->JKQX();
        hasOtherKind |= item.BBLB() != first.BBLB();
        hasOtherPeriod |= item.SKSSQZ() != first.SKSSQZ();
    }
    QStringList differences;
    if (hasOtherDeadline)
        differences << QStringLiteral("缴税期限");
    if (hasOtherKind)
        differences << QStringLiteral("报表类型");
    if (hasOtherPeriod)
        differences << QStringLiteral("税款所属期");
    if (!differences.isEmpty())
        ShowInfo(QStringLiteral("当前所选择的记录%1不一致，请重新选择。").arg(differences.join(u'、')));
    return differences.isEmpty();
}

TDelayAnswer DealwithDelayPayConfirm(ISCJYTaxPayItems &selected, ISCJYTaxPayItems &payList, QString &message)
{
    ISCJYTaxPayManager &manager = *GetSCJYTaxPayManager();
    const auto said = [&] { return manager.GetErrorInfo()->GetMessage(); };
    constexpr int confirmed = 1;
    if (!CheckSelectionConsistent(selected))
        return daStop;
    // An answer other than the first button counts as giving up.
    if (manager.CheckBeforePay(&selected, ProgressWindow()) == ISCJYTaxPayManager::MustConfirm
        && GlobalUIService()->ShowResultList(said(), QStringLiteral("确定;取消"), QStringLiteral("提示信息"))
            != confirmed)
        return daStop;
    // A failure here stops before payList is touched.
    if (manager.CheckDeferral(&selected, ProgressWindow()) != 0) {
        ShowInfo(said());
        return daStop;
    }
    const Ref<ISCJYTaxPayItems> deferrable = manager.NewTaxPayItems();
    payList.Clear();
    for (int index = 0; index < selected.GetCount(); ++index) {
        // Items marked Y may be deferred; the others go to payList and are paid whatever is
        // decided about the first group.
        ISCJYTaxPayItem *const item = selected.GetItem(index);
        (item->SFYQJN() == u"Y" ? *deferrable : payList).Add(item);
    }
    if (deferrable->GetCount() == 0)
        return daPayList;

    // The consistency check has made SKSSQZ the same for all, so the first item can supply it.
    const ISCJYTaxPayItem &first = *deferrable->GetItem(0);
    Ref<IYQJNInfo> company;
    if (GetYJSBManager()->QueryYqjnxx(first.SKSSQQ(), first.SKSSQZ(), company) != 0) {
        GlobalUIService()->ShowError(GetYJSBManager()->GetErrorInfo()->GetMessage());
        return daStop;
    }
    const QString size = company->QYHXLXDM();
    if (size != u"000000000051" && size != u"000000000052")
        return daPayList;
    TDelayPayAnswer answer;
    // The period is cut from the date: 2024-03-31 becomes 2024-03 and then 202403.
    if (!ShowDelayPayConfirm(size, first.SKSSQZ().left(7).remove(u'-'), answer))
        return daStop;
    if (!answer.isDeclined) {
        if (manager.ApplyDeferral(deferrable.Get(), ProgressWindow()) != 0) {
            ShowReport(said());
            return daStop;
        }
        // The caller shows this text together with the outcome of paying what is left in payList.
        message += u'\n' + said();
        return daDeferred;
    }
    // Declining needs a reason on each deferrable item before they are sent. Afterwards the whole
    // selection is due, hence daSelection and not payList.
    for (int index = 0; index < deferrable->GetCount(); ++index) {
        deferrable->GetItem(index)->SetJSYYDM(answer.reasonCode);
        deferrable->GetItem(index)->SetBZ(answer.remark);
    }
    if (manager.PayDeferredNow(deferrable.Get(), ProgressWindow()) != 0) {
        ShowReport(said());
        return daStop;
    }
    return daSelection;
}

bool hasProposePaymentInfo(const ISCJYTaxPayItems &payList, const ISCJYTaxPayItems &all)
{
    for (int paid = 0; paid < payList.GetCount(); ++paid) {
        const ISCJYTaxPayItem &item = *payList.GetItem(paid);
        for (int index = 0; index < all.GetCount(); ++index) {
            const ISCJYTaxPayItem &other = *all.GetItem(index);
            // An empty text sorts before any date and would pass for an earlier deadline, so it is
            // excluded. Comparing as text gives the right order as long as dates are written year
            // first with fixed widths.
            const QString deadline = other.QSXXItems()->JKQX(); // none when it is paid
            if (other.SBXH() == item.SBXH() && !deadline.isEmpty() && deadline < item.QSXXItems()->JKQX())
                return true;
        }
    }
    return false;
}

bool PayTaxDDGLTips(int channel)
{
    const QString section = QStringLiteral("PayTaxDDGLTips"), yes = QStringLiteral("1");
    // The channel is part of the key, so silencing the reminder for one leaves it active for the
    // others. A new KJYF gives a new key and brings it back.
    const QString key = QStringLiteral("%1_%2").arg(channel).arg(GlobalSystemBusinessInfo()->KJYF());
    if (GlobalUserConfig()->ReadValue(section, key, {}) == yes)
        return true;
    bool isKnown = false;
    constexpr int ok = 1;
    if (GlobalUIService()->ConfirmOkCheck(
            QStringLiteral("点击确定按钮后，如果您未完成税款缴纳，可通过支付订单管理作废订单。"), isKnown,
            QStringLiteral("本月不再提示"))
        != ok)
        return false;
    // The tick is stored after a confirmation; giving up returns earlier and stores nothing.
    if (isKnown)
        GlobalUserConfig()->WriteValue(section, key, yes);
    return true;
}
