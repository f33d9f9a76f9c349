#pragma once

#include "frame/MonthText.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/payment/IPayable.h"

#include <QString>

// Asked when somebody has applied not to add a late fee.
inline const QString LateFeeQuestion = QStringLiteral(
    "您所选择的税款存在已提交未终审的“不予加收滞纳金申请”，若继续则会加收相应的滞纳金，请确定是否继续缴款。");

// What pages and sheets of payments call a declaration; empty for any other code.
inline QString GetReportKindName(const QString &reportKind)
{
    const std::pair<QLatin1StringView, QString> names[] = {
        {QLatin1StringView("SB0701"), QStringLiteral("综合所得预扣预缴表")},
        {QLatin1StringView("SB0702"), QStringLiteral("分类所得代扣代缴表")},
        {QLatin1StringView("SB0703"), QStringLiteral("非居民代扣代缴表")},
        {QLatin1StringView("SB0636"), QStringLiteral("限售股转让所得扣缴表")}};
    for (const auto &[kind, name] : names) {
        if (kind == reportKind)
            return name;
    }
    return {};
}

// The name of a debt's declaration, with the department that it belongs to.
inline QString GetDebtName(const IPayable &payable)
{
    const QString name = GetReportKindName(payable.BBLB());
    return payable.BMMC().isEmpty() ? name : QStringLiteral("%1（%2）").arg(name, payable.BMMC());
}

// Begins a line of a report about several debts.
inline QString GetDebtTitle(const IPayable &payable)
{
    return QStringLiteral("%1[%2] ").arg(MonthText(payable.SDYF()), GetDebtName(payable));
}
