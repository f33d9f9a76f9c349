#include "Views.h"
#include "controls/forms/Handlers.h"
#include "frame/Dates.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxPayment.h"
#include "income/declare/PaymentStates.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/EntryPoints.h"
#include "interfaces/globals/IUserConfig.h"

namespace {

struct Entry {
    int (*show)();
    PaymentView::Reminder reminder;
};

std::map<QString, Entry> &Views()
{
    static std::map<QString, Entry> views;
    return views;
}

// After a change of the way to pay, debts may take half an hour to appear.
void CheckPayTaxModeChangeTime()
{
    const QString text =
        GlobalUserConfig()->ReadValue(QStringLiteral("SysConfig"), QStringLiteral("payTaxModeChangeTime"), {});
    const QDateTime changed = StrToDateTimeDefEx(text, {});
    if (changed.isValid() && std::abs(changed.secsTo(QDateTime::currentDateTime())) / 60 <= 30)
        ShowInfo(QStringLiteral("您刚才切换了缴税方式，如果您存在查询不到的申报欠税信息，建议您30分钟后重试。"));
}

} // namespace

PaymentView::PaymentView(const char *code, int (*show)(), Reminder reminder)
{
    Views().insert_or_assign(QLatin1String(code), Entry{show, reminder});
}

int PaymentView::Show(const QString &code)
{
    const auto view = Views().find(code);
    if (view == Views().end())
        return 0;
    if (view->second.reminder == AfterChange)
        CheckPayTaxModeChangeTime();
    return view->second.show();
}

extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &)
{
    return Guarded("InternalViewCenter", nullptr, -1, [&] {
        if (code == u"07-02-00-00")
            ShowInfo(QStringLiteral("该功能已迁移到【查询统计】-【缴税记录查询】。"));
        return PaymentView::Show(code);
    });
}

QString DeclareTypeName(int type)
{
    return type == 0 ? QStringLiteral("正常申报")
        : type == 1  ? QStringLiteral("更正申报")
        : type == 3  ? QStringLiteral("补录申报")
                     : QString();
}

static bool IsDue(const IPayable &payable)
{
    return payable.JKZT() == psDue || payable.JKZT() == psFailed;
}

QSet<QString> TickedDebts(const TVSTGridViewer &grid)
{
    QSet<QString> numbers;
    for (IBusinessObject *row : grid.GetSelectedList())
        numbers.insert(As<IPayable>(row)->SBXH());
    return numbers;
}

void ShowDebts(TVSTGridViewer &grid, const IItems &debts, const QSet<QString> &ticked)
{
    grid.SetRows(&debts);
    IBusinessObject *first = nullptr;
    for (int index = 0; index < debts.GetCount(); ++index) {
        auto *const debt = debts.At<IPayable>(index);
        if (ticked.contains(debt->SBXH()))
            grid.SetChecked(debt, true);
        if (!first && IsDue(*debt))
            first = debt;
    }
    if (first && grid.GetSelectedList().empty())
        grid.Select(first);
}

bool CanBePaid(const IPayable &payable)
{
    if (IsDue(payable))
        return true;
    ShowInfo(
        payable.JKZT() == psPaid || payable.JKZT() == psNothingDue
            ? QStringLiteral("当前勾选的记录无需进行缴款。")
            : QStringLiteral("该笔税款已发起缴款，请勿重复缴款。如未支付，请在30分钟后点击【更新状态】，再重新缴款。"));
    return false;
}

bool ConfirmLateFee(const IItems &payables)
{
    return !GetTaxPayG3Manager()->HasLateFeeApplication(&payables) || GlobalUIService()->Confirm(LateFeeQuestion);
}

std::optional<QString> PayableText(const IPayable &payable, const QString &property)
{
    if (property == u"SDYF")
        return MonthCaption(payable.SDYF());
    if (property == u"BBLB")
        return GetDebtName(payable);
    if (property == u"SBLX")
        return DeclareTypeName(payable.SBLX());
    if (property == u"SBSE")
        return payable.SBSE().ToText();
    if (property == u"YBTSE")
        return payable.YBTSE().ToText();
    if (property == u"ZNJ")
        return payable.ZNJ().ToText();
    if (property == u"JKQX")
        return payable.JKQX().toString(Qt::ISODate);
    if (property == u"JKZT")
        return DescribePayment(payable.JKZT()).caption;
    return std::nullopt;
}
