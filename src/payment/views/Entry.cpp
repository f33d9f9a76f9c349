#include "Views.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/GridViewer.h"
#include "frame/Dates.h"
#include "frame/Items.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/LogManager.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/EntryPoints.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/IUserConfig.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

// After a change of the way to pay, debts may take half an hour to appear.
static void CheckPayTaxModeChangeTime()
{
    const QString text =
        GlobalUserConfig()->ReadValue(QStringLiteral("SysConfig"), QStringLiteral("payTaxModeChangeTime"), {});
    const QDateTime changed = StrToDateTimeDefEx(text, {});
    if (changed.isValid() && std::abs(changed.secsTo(QDateTime::currentDateTime())) / 60 <= 30)
        GlobalUIService()->ShowInfo(
            QStringLiteral("您刚才切换了缴税方式，如果您存在查询不到的申报欠税信息，建议您30分钟后重试。"));
}

extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &)
{
    const struct {
        const char *code;
        bool reminds;
        int (*show)();
    } views[] = {{"07-01-00-00", true, &PayTaxG3SKJN},
                 {"07-03-00-00", true, &PayTaxYHDJKPZ},
                 {"07-04-00-00", false, &ShowHdTfSxf},
                 {"07-05-00-00", true, &ShowYLJKView},
                 {"20-00-00-00", false, &ShowPayTaxThirdView}};
    return Guarded("InternalViewCenter", nullptr, -1, [&] {
        if (code == u"07-02-00-00")
            GlobalUIService()->ShowInfo(QStringLiteral("该功能已迁移到【查询统计】-【缴税记录查询】。"));
        for (const auto &view : views) {
            if (code != QLatin1String(view.code))
                continue;
            if (view.reminds)
                CheckPayTaxModeChangeTime();
            return view.show();
        }
        return 0;
    });
}

void startHotTrack(const QString &kzzd, const QString &kzzd1)
{
    Handle("startHotTrack", [&] {
        const IKjywrInfo &company = *GlobalKjywrInfo();
        IIdentityManager *const identity = GetIdentityManager();
        const bool isAccount = IsAccountLogin(GetDKDJCompanyManager()->LoginKind());
        const bool isOwn = isAccount && identity->Companies()->IndexOf(company.DJXH()) >= 0;
        const QJsonObject event{{"eventid", "TELQUINP132010000007"},
                                {"time", QString::number(QDateTime::currentMSecsSinceEpoch())},
                                {"stampid", GetBaseFuncs()->NewGUIDStr()},
                                {"eventtype", "click"},
                                {"nsrdah", company.DJXH()},
                                {"fbmbh", company.BMBH().isEmpty() ? QStringLiteral("100000") : company.BMBH()},
                                {"zrrdah", "000001"},
                                {"dlfs",
                                 !isAccount  ? "3"
                                     : isOwn ? "1"
                                             : "2"},
                                {"kzzd", kzzd},
                                {"kzzd1", kzzd1}};
        if (ILogManager *const log = GetLogManager())
            log->SendEvents(QString::fromUtf8(QJsonDocument(QJsonArray{event}).toJson(QJsonDocument::Compact)));
    });
}

QString GetReportKindName(const QString &reportKind)
{
    static const QHash<QString, QString> names = {{"SB0701", QStringLiteral("综合所得预扣预缴表")},
                                                  {"SB0702", QStringLiteral("分类所得代扣代缴表")},
                                                  {"SB0703", QStringLiteral("非居民代扣代缴表")},
                                                  {"SB0636", QStringLiteral("限售股转让所得扣缴表")}};
    return names.value(reportKind);
}

QString DeclareTypeName(int type)
{
    return type == 0 ? QStringLiteral("正常申报")
        : type == 1  ? QStringLiteral("更正申报")
        : type == 3  ? QStringLiteral("补录申报")
                     : QString();
}

bool ConfirmLateFee(const IItems &payables)
{
    return !GetTaxPayG3Manager()->HasLateFeeApplication(&payables)
        || GlobalUIService()->Confirm(QStringLiteral(
            "您所选择的税款存在已提交未终审的“不予加收滞纳金申请”，若继续则会加收相应的滞纳金，请确定是否继"
            "续缴款。"));
}

std::optional<QString> PayableText(const IPayable &payable, const QString &property)
{
    if (property == u"SDYF")
        return MonthCaption(payable.SDYF());
    if (property == u"BBLB")
        return GetReportKindName(payable.BBLB());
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
    return std::nullopt;
}

Ref<IItems> SelectedRows(const TVSTGridViewer &grid)
{
    Ref<IItems> rows = MakeRef<TItems>();
    for (IBusinessObject *row : grid.GetSelectedList())
        rows->Add(row);
    return rows;
}
