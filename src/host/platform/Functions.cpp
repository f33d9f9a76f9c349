#include "Functions.h"

#include "frame/Error.h"
#include "frame/Module.h"
#include "platform/root/ModuleLoader.h"

#include <QRegularExpression>

namespace Functions {

namespace {

constexpr FunctionArea Table[] = {
    {"02-", "人员信息采集", "02-01-00-00", "TaxpayerView", "ShowNSRInfoMgr", false, "users", "信息采集"},
    {"08-", "专项附加扣除信息采集", "08-00-00-00", "DeductionView", "InternalViewCenter", false, "edit", ""},
    {"22-", "个人养老金扣除信息采集", "22-00-00-00", "PensionView", "InternalViewCenter", false, "umbrella", ""},
    {"06-", "综合所得申报", "06-01-00-00", "WithholdView", "InternalViewCenter", false, "calculator", "申报"},
    {"05-", "分类所得申报", "05-01-00-00", "CategoryIncomeView", "InternalViewCenter", false, "file", ""},
    {"19-", "", "19-01-00-00", "CategoryIncomeView", "InternalViewCenter", false, "",
     ""}, // donations of all declarations
    {"09-", "非居民所得申报", "09-01-00-00", "NonResidentView", "InternalViewCenter", false, "globe", ""},
    {"07-01-", "税款缴纳", "07-01-00-00", "ReceiptView", "InternalViewCenter", false, "money", "缴款与备案"},
    {"07-03-", "银行端缴款凭证", "07-03-00-00", "ReceiptView", "InternalViewCenter", false, "print", ""},
    {"07-05-", "银联缴款", "07-05-00-00", "ReceiptView", "InternalViewCenter", false, "link", ""},
    {"07-04-", "退付手续费核对", "07-04-00-00", "ReceiptView", "InternalViewCenter", false, "undo", ""},
    {"07-", "", "07-01-00-00", "ReceiptView", "InternalViewCenter", false, "", ""},
    {"20-", "税款缴纳", "20-00-00-00", "ReceiptView", "InternalViewCenter", false, "money", "缴款与备案"},
    {"10-01-", "分期备案", "10-01-00-00", "ReliefFilingView", "InternalViewCenter", false, "badge", ""},
    {"10-02-", "递延备案", "10-02-00-00", "ReliefFilingView", "InternalViewCenter", false, "clock", ""},
    {"10-03-", "科技成果转化备案", "10-03-00-00", "ReliefFilingView", "InternalViewCenter", false, "badge", ""},
    {"10-04-", "科技成果现金奖励备案", "10-04-00-00", "ReliefFilingView", "InternalViewCenter", false, "money", ""},
    {"10-05-", "股权激励报告", "10-05-00-00", "ReliefFilingView", "InternalViewCenter", false, "chart", ""},
    {"10-06-", "派员出境报告", "10-06-00-00", "ReliefFilingView", "InternalViewCenter", false, "globe", ""},
    {"15-01-", "三方协议缴税", "15-01-00-00", "BusinessPayView", "ShowBusinessPayView", false, "money", "经营所得缴税",
     "ShowSCJY_CL"},
    {"15-02-", "银行端查询缴税", "15-02-00-00", "BusinessPayView", "ShowBusinessPayView", false, "print", "",
     "ShowSCJY_CL"},
    {"15-04-", "银联缴税", "15-04-00-00", "BusinessPayView", "ShowBusinessPayView", false, "link", "", "ShowSCJY_CL"},
    {"15-05-", "扫码缴税", "15-05-00-00", "BusinessPayView", "ShowBusinessPayView", false, "qrcode", "", "ShowSCJY_CL"},
    {"15-03-", "缴款记录查询", "15-03-00-00", "BusinessPayView", "ShowBusinessPayView", false, "chart", "",
     "ShowSCJY_CL"},
    {"11-01-", "单位申报记录查询", "11-01-00-00", "ReportQueryView", "InternalViewCenter", false, "chart", "查询统计"},
    {"11-02-", "员工申报情况汇总", "11-02-00-00", "ReportQueryView", "InternalViewCenter", false, "users", ""},
    {"11-04-", "缴税记录查询", "11-04-00-00", "ReportQueryView", "InternalViewCenter", false, "money", ""},
    {"11-", "", "11-01-00-00", "ReportQueryView", "InternalViewCenter", true, "", ""}, // 11-03 only says where it went
    {"12-", "消息中心", "12-01-02-00", "ToolboxView", "ShowToolsViewer", true, "", ""}, // in the bar above
};

// 06-01-00-00 of "M9300-06-01-00-00" and "300-06-01-00-00"
QString Own(const QString &code)
{
    static const QRegularExpression areas(QStringLiteral("^(?:[A-Z0-9]{2})?300-"));
    return QString(code).remove(areas);
}

} // namespace

std::span<const FunctionArea> Areas()
{
    return Table;
}

const FunctionArea *Find(const QString &code)
{
    const QString own = Own(code);
    for (const FunctionArea &area : Table) {
        if (own.startsWith(QLatin1String(area.prefix)))
            return &area;
    }
    return nullptr;
}

bool IsOffered(const FunctionArea &area)
{
    if (!*area.condition)
        return true;
    QString parameters;
    if (const auto ask = reinterpret_cast<void (*)(QString &)>(
            ModuleLoader::FindExport(QStringLiteral("WorkbenchView"), QString::fromLatin1(area.condition))))
        ask(parameters);
    return GetParamValue(parameters, QStringLiteral("ChannelCanVisible")) == u"1";
}

QString FullCode(const QString &code)
{
    return QStringLiteral("M9300-") + Own(code);
}

ViewEntry FindEntry(const QString &module, const QString &name)
{
    return reinterpret_cast<ViewEntry>(ModuleLoader::FindExport(module, name));
}

ViewId Open(const QString &code, QString &parameters, ViewId frame)
{
    const FunctionArea *area = Find(code);
    if (!area)
        throw Error(QStringLiteral("系统没有编号为[%1]的功能。").arg(code));
    const QString module = QString::fromLatin1(area->module);
    const ViewEntry entry = FindEntry(module, QString::fromLatin1(area->entry));
    if (!entry)
        throw Error(QStringLiteral("【%1】尚未提供。").arg(QString::fromUtf8(area->title)));
    const ViewId view = entry(frame, Own(code), parameters);
    if (view >= 0) // 0: the entry has told the user itself why there is none
        return view;
    if (!area->dialogs)
        throw Error(QStringLiteral("【%1】未能打开，请重新启动程序后再试。").arg(QString::fromUtf8(area->title)));
    return 0;
}

} // namespace Functions
