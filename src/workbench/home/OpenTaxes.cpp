#include "OpenTaxes.h"

#include "frame/Ask.h"
#include "frame/MonthText.h"
#include "frame/OwedTax.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "income/ReportKinds.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QDate>
#include <QJsonArray>
#include <QSet>

#include <algorithm>

// Rows were entered, but the tax authority hasn't got them. An amendment replaces what it has.
static bool IsUndeclared(const IKRV_DeclareInfo &record)
{
    const bool waits = record.SBBZ() == dsSent && record.SBFKBZ() != fsFailed && record.ZFBZ() != vsVoided;
    return record.SBRC() > 0 && record.SBLX() == dtNormal && !record.IsAccepted() && !waits;
}

static QString NumberThere(IKRV_DeclareManager &declarations, const QString &month) // whichever computer declared it
{
    const std::vector<TDeclaredMonth> months = declarations.DeclaredMonths(month.left(4));
    const auto declared = std::ranges::find(months, month, &TDeclaredMonth::SDYF);
    return declared == months.end() ? QString() : declared->SBLSH;
}

bool IsTaxDue(const QString &month)
{
    constexpr int reminderDay = 12; // of the month in which the tax is due
    const QString current = GlobalSystemBusinessInfo()->KJYF();
    return month < current || (month == current && QDate::currentDate().day() >= reminderDay);
}

TOpenTaxes KnownOpenTaxes(const QString &month)
{
    TOpenTaxes open;
    const QString current = GlobalSystemBusinessInfo()->KJYF();
    const bool isDue = IsTaxDue(month);
    for (const ReportKind &kind : ReportKinds()) {
        IKRV_DeclareManager *const declarations = kind.Declarations();
        Ref<IKRV_DeclareInfos> records;
        if (!declarations || declarations->LoadData({}, records) != 0)
            continue;
        const QString number = NumberThere(*declarations, month);
        open.Sent += number;
        for (int index = 0; index < records->GetCount(); ++index) {
            const auto &record = *records->At<IKRV_DeclareInfo>(index);
            open.Paying = open.Paying
                || (record.IsAccepted() && (record.KKFKBZ() == psInProgress || record.KKFKBZ() == psUnknown));
            if (record.SDYF() == month) {
                if (record.SBBZ() == dsSent) {
                    open.Sent += QStringLiteral("%1/%2/%3/%4,")
                                     .arg(kind.kind)
                                     .arg(record.SBFKBZ())
                                     .arg(record.ZFBZ())
                                     .arg(record.KKFKBZ());
                }
                open.Undeclared = open.Undeclared || (isDue && IsUndeclared(record) && number.isEmpty());
                open.Unpaid = open.Unpaid || (isDue && IsTaxOwed(record));
            } else if (record.SDYF() < current && IsTaxOwed(record) && !open.Overdue.contains(record.SDYF())) {
                open.Overdue += record.SDYF();
            }
        }
    }
    open.Overdue.sort();
    return open;
}

void AskWhoDeclared(const QString &month)
{
    for (const ReportKind &kind : ReportKinds()) {
        IKRV_DeclareManager *const declarations = kind.Declarations();
        const Ref<IKRV_DeclareInfo> record = declarations ? declarations->LoadData(month) : nullptr;
        if (record && IsUndeclared(*record))
            (void)declarations->AskDeclared(record.Get(), GlobalUIService()->GetProgressView());
    }
}

std::optional<QJsonObject> AskObligations(const QDate &first, const QDate &last)
{
    const QJsonValue told = Ask(
        "NQ004", {{"skssqq", first.toString(Qt::ISODate)}, {"skssqz", last.toString(Qt::ISODate)}, {"cxlxDm", "0"}});
    return told.isObject() ? std::optional(told.toObject()) : std::nullopt;
}

TOpenTaxes ReportedOpenTaxes(const QJsonObject &obligations)
{
    QSet<QString> declared;
    for (const QJsonValue &item : obligations["yisbxxlb"].toArray())
        declared << item["zspmDm"].toVariant().toString();
    const QJsonArray due = obligations["ysbxxlb"].toArray();
    const QJsonArray payable = obligations["yjsxxlb"].toArray();
    TOpenTaxes open;
    open.Undeclared = std::ranges::any_of(
        due, [&](const QJsonValue &item) { return !declared.contains(item["zspmDm"].toVariant().toString()); });
    open.Unpaid =
        std::ranges::any_of(payable, [](const QJsonValue &item) { return item["ybtye"].toVariant().toDouble() > 0; });
    return open;
}

QString TOpenTaxes::ToKeep() const
{
    return QStringLiteral("%1 %2 %3").arg(int(Undeclared)).arg(int(Unpaid)).arg(Sent);
}

void TOpenTaxes::AddKept(const QString &kept)
{
    const QStringList parts = kept.split(u' ');
    if (parts.size() < 2 || parts.value(2) != Sent)
        return;
    Undeclared = Undeclared || parts[0] == u"1";
    Unpaid = Unpaid || parts[1] == u"1";
}

QString TOpenTaxes::Text() const
{
    QStringList texts;
    if (Undeclared || Unpaid)
        texts += QStringLiteral("当前税款所属月份存在%1的情况，请及时确认和处理。")
                     .arg(Undeclared && Unpaid ? QStringLiteral("未申报和未缴税")
                              : Unpaid         ? QStringLiteral("未缴税")
                                               : QStringLiteral("未申报"));
    if (!Overdue.isEmpty()) {
        QStringList months;
        for (const QString &month : Overdue)
            months += MonthText(month);
        texts += QStringLiteral("%1的税款已逾期未缴，请尽快缴纳。").arg(months.join(u'、'));
    }
    return texts.isEmpty() ? QString() : QStringLiteral("     ") + texts.join(QString());
}
