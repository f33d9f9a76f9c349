/*
 * Describes the properties of the verification records and checks the corrections that a user
 * enters. TQysdshcInfo::CheckQysdsZgqkItem runs Verify on one correction after another; Verify
 * takes the first text from FindError, which leaves comparing the two months to FindPeriodError.
 * An empty text means that nothing was found.
 */
#include "Verification.h"

#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"

#define FIELD(Name) .Field<&T::m_##Name>(#Name)

const PropertyTable &TYyssRyxxItem::Properties() const
{
    using T = TYyssRyxxItem;
    static const auto table = PropertyTable(BaseProperties()) FIELD(gj) FIELD(nsrsbh) FIELD(sdxm) FIELD(sfzjhm)
        FIELD(sfzjlx) FIELD(skssqq) FIELD(skssqz) FIELD(sre) FIELD(ssclrq) FIELD(xm) FIELD(zrrdah);
    return table;
}

const PropertyTable &TQysdsZgqkItem::Properties() const
{
    using T = TQysdsZgqkItem;
    static const auto table =
        PropertyTable(BaseProperties()) FIELD(JE) FIELD(QTQKSM) FIELD(SBRQ) FIELD(SKSSQQ) FIELD(SKSSQZ);
    return table;
}

const PropertyTable &TZmclItem::Properties() const
{
    using T = TZmclItem;
    static const auto table =
        PropertyTable(BaseProperties()) FIELD(IsNew) FIELD(archiveId) FIELD(fileBytes) FIELD(fileName);
    return table;
}

const PropertyTable &TQysdshcInfo::Properties() const
{
    using T = TQysdshcInfo;
    // The three lists aren't properties, so reading the record by its property names doesn't fill
    // them.
    static const auto table = PropertyTable(BaseProperties()) FIELD(bz) FIELD(nsrdah) FIELD(rwdh) FIELD(rwfs)
        FIELD(rwxh) FIELD(rwzt) FIELD(ssnd) FIELD(bjqx) FIELD(zgswry) FIELD(xsczmcl);
    return table;
}

QString TQysdsZgqkItem::FindPeriodError() const
{
    // A missing end is no error here, because FindError reports it under its own field.
    if (m_SKSSQQ.isEmpty() || m_SKSSQZ.isEmpty())
        return {};
    // Cutting 2024-03-15 to 2024-03 makes both forms comparable, and text order is then month
    // order. 2024-05 to 2024-03 is refused; 2023-12 to 2024-01 fails earlier, on the year.
    const QString first = m_SKSSQQ.left(7), last = m_SKSSQZ.left(7); // with a day behind it or without
    if (first.left(4) != last.left(4))
        return QStringLiteral("申报表所属期起止必须为同一年度。");
    return first > last ? QStringLiteral("申报表所属期起不可大于申报表所属期止。") : QString();
}

QString TQysdsZgqkItem::FindError(const QString &property) const
{
    constexpr int longest = 4000;
    // An empty name asks for every check, a given name only for those of that field.
    const auto isAsked = [&](const char *name) { return property.isEmpty() || property == QLatin1StringView(name); };
    if (isAsked("SKSSQQ") && m_SKSSQQ.isEmpty())
        return QStringLiteral("【申报表所属期起】不能为空。");
    if (isAsked("SKSSQZ") && m_SKSSQZ.isEmpty())
        return QStringLiteral("【申报表所属期止】不能为空。");
    // The period belongs to both fields, so asking for either one compares them.
    if (isAsked("SKSSQQ") || isAsked("SKSSQZ")) {
        if (const QString error = FindPeriodError(); !error.isEmpty())
            return error;
    }
    if (isAsked("SBRQ") && m_SBRQ.isEmpty())
        return QStringLiteral("【申报/更正申报日期】不能为空。");
    if (isAsked("JE") && m_JE < Money())
        return QStringLiteral("【调减成本/费用金额】不能小于0。");
    // Belongs to the explanation: asking for JE alone doesn't report it.
    if (isAsked("QTQKSM") && m_JE.IsZero() && m_QTQKSM.isEmpty())
        return QStringLiteral("【调减成本/费用金额】为0时，须在【其他情况说明】栏说明具体情形。");
    if (isAsked("QTQKSM") && m_QTQKSM.size() > longest)
        return QStringLiteral("【其他情况说明】长度不能超过4000个字符。");
    return {};
}

ResultCode TQysdsZgqkItem::Verify(const QString &params)
{
    return Guarded("TQysdsZgqkItem.Verify", nullptr, -1, [&] {
        const QString error = FindError(GetBaseFuncs()->GetValue(params, QStringLiteral("VERIFY_PROP")));
        if (error.isEmpty())
            return 0;
        // The text goes into the item's own error info, where CheckQysdsZgqkItem picks it up.
        m_error->SetError(ecMessage, error);
        return -1;
    });
}

ResultCode TQysdshcInfo::CheckQysdsZgqkItem()
{
    return Guarded("TQysdshcInfo.CheckQysdsZgqkItem", nullptr, -1, [&] {
        for (int index = 0; index < m_corrections->GetCount(); ++index) {
            IQysdsZgqkItem *const correction = m_corrections->GetItem(index);
            if (correction->Verify({}) == 0)
                continue;
            // Stops at the first bad row and counts from 1 for the user: index 1 is reported as
            // 第2行. The row's own message follows.
            m_error->SetError(
                ecMessage,
                QStringLiteral("第%1行：%2").arg(QString::number(index + 1), correction->GetErrorInfo()->GetMessage()));
            return -1;
        }
        return 0;
    });
}
