#include "Replies.h"
#include "TaxXSGManager.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/SaveFile.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/RestrictedShares.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/sheets/CellTexts.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_ExportMgr.h"
#include "interfaces/taxpayer/INsrItems.h"

#include <QDir>
#include <QFileInfo>

IProgressView *SharedProgress()
{
    return GlobalUIService()->GetProgressView();
}

QString GetErrorInfoText(const IErrorInfo *error)
{
    if (!error)
        return {};
    // Answers of the authority have codes of their own, so only a file that the program has made is read.
    return IsReportFile(error) ? ReadTextFile(error->GetMessage()) : error->GetMessage();
}

QJsonObject ManagerErrorReply()
{
    return BuildErrorReply(GetErrorInfoText(GetFLSDXSGMgr()->GetErrorInfo()));
}

namespace {

// A text of a page that a property doesn't take ends the request with a reason that the user can read.
class WrongValue final : public Error {
    using Error::Error;
};

QJsonObject TotalInfo()
{
    IKRV_FLSD_XSGMgr &manager = *GetFLSDXSGMgr();
    return {{"sbzrs", manager.SBRS()},
            {"srze", manager.SRE().ToDouble()},
            {"ynse", manager.YNSE().ToDouble()},
            {"ykjse", manager.YKJSE().ToDouble()},
            {"ybtse", 0}};
}

QJsonArray ItemsToJson(const IKRV_FLSD_XSGItems &items, bool withErrors)
{
    QJsonArray list;
    for (int index = 0; index < items.GetCount(); ++index) {
        IIncomeRow &row = *items.GetTaxItem(index);
        QJsonObject object;
        for (int property = 0; property < row.GetPropCount(); ++property)
            object[row.GetPropName(property)] = row.GetPropValue(property);
        if (withErrors)
            object["ERRORMSG"] = GetErrorInfoText(row.GetErrorInfo());
        list.append(object);
    }
    return list;
}

// Numbers are read as those of sheets; a text that is none, and half a share, are refused.
QString NumberFor(TPropDataType type, const QString &text)
{
    const bool isWhole = type == pdtInteger || type == pdtInt64;
    if (text.isEmpty() || (!isWhole && type != pdtFloat && type != pdtMoney))
        return text;
    const std::optional<QString> number = CellTexts::Number(text);
    if (!number || (isWhole && number->toDouble() != std::floor(number->toDouble())))
        throw Error(text);
    return isWhole ? QString::number(number->toDouble(), 'f', 0) : *number;
}

Ref<IKRV_FLSD_XSGItem> JsonToItem(const QJsonObject &object)
{
    Ref<IKRV_FLSD_XSGItem> row = GetFLSDXSGMgr()->NewItem();
    for (int property = 0; property < row->GetPropCount(); ++property) {
        const QString name = row->GetPropName(property);
        const auto member = object.find(name);
        if (member == object.end() || member->isNull())
            continue;
        try {
            row->SetPropValue(property, NumberFor(row->GetPropDataType(property), TextOf(*member)));
        } catch (const Error &) {
            throw WrongValue(
                QStringLiteral("【%1】的项目[%2]数据格式不正确：%3").arg(row->XM(), name, TextOf(*member)));
        }
    }
    return row;
}

QStringList TextsOf(const QJsonValue &list)
{
    QStringList texts;
    for (const QJsonValue &text : list.toArray())
        texts.append(TextOf(text));
    return texts;
}

// The reply of an operation of the row manager.
template <class Data>
int ReplyTo(int result, QJsonObject &reply, Data &&data)
{
    reply = result == 0 ? BuildSuccessReply(data()) : ManagerErrorReply();
    return 0;
}

QString GetTemplateFileName()
{
    return GlobalDKDJSubAppInfo()->HelpPath() + QStringLiteral("zy/%1.xls").arg(GetFLSDXSGMgr()->TemplateName());
}

const QString NoTemplate = QStringLiteral("模板文件不存在。");

// The template stays whole when it is the target itself.
bool CopyFile(const QString &from, const QString &to)
{
    QFile source(from);
    SaveFile target(to);
    if (!source.open(QIODevice::ReadOnly) || !target.open(QIODevice::WriteOnly))
        return false;
    const QByteArray content = source.readAll();
    return !content.isEmpty() && target.write(content) == content.size() && target.commit();
}

int ReplyToExport(int result, QJsonObject &reply)
{
    const QString reason = GetFLSDXSGMgr()->ExportMgr()->GetErrorInfo()->GetMessage();
    reply = result == 0 ? BuildTextReply("result", QStringLiteral("导出成功。")) : BuildErrorReply(reason);
    return 0;
}

} // namespace

int TTaxXSGManager::LoadStaticInfo(const QJsonObject &, QJsonObject &reply)
{
    IKRV_FLSD_XSGMgr &manager = *GetFLSDXSGMgr();
    const IKjywrInfo &company = *GlobalKjywrInfo();
    const ISysConfig &settings = *GlobalSysConfig();
    reply = BuildSuccessReply(QJsonObject{{"sdxm", manager.SDXM()},
                                          {"sdyf", manager.SDYF()},
                                          {"kjyf", manager.KJYF()},
                                          {"pageSize", manager.GetPageInfo()->PageSize()},
                                          {"KJYWRID", company.KJYWRID()},
                                          {"KJYWRMC", company.KJYWRMC()},
                                          {"SL", "20"},
                                          {"IfAutoGetFeedback", settings.IfAutoGetFeedback()},
                                          {"AutoGetFeedbackWaittingTime", settings.AutoGetFeedbackWaittingTime()}});
    return 0;
}

int TTaxXSGManager::LoadObjects(const QJsonObject &data, QJsonObject &reply)
{
    IKRV_FLSD_XSGMgr &manager = *GetFLSDXSGMgr();
    const Ref<IKRV_FLSD_XSGQueryCondition> condition = manager.NewQueryCondition();
    condition->SetXM(TextOf(data, "params.xm"));
    condition->SetZZLX(TextOf(data, "params.zzlx"));
    condition->SetZZHM(TextOf(data, "params.zzhm"));
    condition->SetZQZH(TextOf(data, "params.zqzh"));

    const bool isPaged = MemberOf(data, "pages.actived").toVariant().toBool();
    const int index = isPaged ? TextOf(data, "pages.pageIndex").toInt() : 0;
    const int size = isPaged ? TextOf(data, "pages.pageRecords").toInt() : std::numeric_limits<int>::max();
    IPageInfo &pages = *manager.GetPageInfo();
    pages.SetRange(isPaged ? index : 1, size);
    pages.SetPageSize(size);
    pages.SetPageIndex(index);

    const Ref<IKRV_FLSD_XSGItems> rows = manager.NewItems();
    const Ref<IKRV_FLSD_XSGItems> errors = manager.NewItems();
    if (manager.LoadObjects(condition.Get(), rows.Get(), errors.Get(), SharedProgress()) != 0) {
        reply = ManagerErrorReply();
        return -1;
    }
    QJsonObject answer{{"lists", ItemsToJson(*rows, false)},
                       {"totalInfo", TotalInfo()},
                       {"pages", QJsonObject{{"recordCount", std::max(pages.TotalCount(), rows->GetCount())}}},
                       {"errorLists", ItemsToJson(*errors, true)}};
    WriteStatusInfo(answer);
    reply = BuildSuccessReply(answer);
    return 0;
}

int TTaxXSGManager::SaveObjects(const QJsonObject &data, QJsonObject &reply)
{
    const Ref<IKRV_FLSD_XSGItems> rows = GetFLSDXSGMgr()->NewItems();
    try {
        for (const QJsonValue &row : MemberOf(data, "params.lists").toArray())
            rows->AddTaxItem(JsonToItem(row.toObject()).Get());
    } catch (const WrongValue &reason) {
        reply = BuildErrorReply(QStringLiteral("第%1行").arg(rows->GetCount() + 1) + reason.Message());
        return 0;
    }
    DebugLog(QStringLiteral("lXSGItems:%1").arg(rows->GetCount()));
    QString params;
    GetBaseFuncs()->SetValue(params, QStringLiteral("SAVETYPE"), TextOf(data, "params.saveType").toUpper());
    return ReplyTo(GetFLSDXSGMgr()->SaveObjects(rows.Get(), params, SharedProgress()), reply, [] {
        return QJsonObject{{"totalInfo", TotalInfo()}};
    });
}

int TTaxXSGManager::DeleteObjects(const QJsonObject &data, QJsonObject &reply)
{
    const QStringList ids = TextsOf(MemberOf(data, "params.lists"));
    return ReplyTo(GetFLSDXSGMgr()->DeleteObjects(ids, SharedProgress()), reply, [] {
        return QJsonObject{{"totalInfo", TotalInfo()}};
    });
}

int TTaxXSGManager::VerifyObject(const QJsonObject &data, QJsonObject &reply)
{
    try {
        const Ref<IKRV_FLSD_XSGItem> row = JsonToItem(data["params"].toObject());
        QString caption;
        return ReplyTo(GetFLSDXSGMgr()->VerifyObject(row.Get(), caption, 0, SharedProgress()), reply,
                       [] { return QJsonValue(QJsonValue::Undefined); });
    } catch (const WrongValue &reason) {
        reply = BuildErrorReply(reason.Message());
        return 0;
    }
}

int TTaxXSGManager::QueryNsrInfos(const QJsonObject &, QJsonObject &reply)
{
    ITaxNsrManager *const reg = GetTaxNsrManager();
    if (!reg)
        throw Error(QStringLiteral("创建纳税人管理接口失败！"));
    const ISystemBusinessInfo &periods = *GlobalSystemBusinessInfo();
    const INsrItems &persons = periods.SDYF() < periods.KJYF() ? *reg->GetAllNsrItems() : *reg->GetNormalNsrItems();
    QJsonArray list;
    for (int index = 0; index < persons.GetCount(); ++index) {
        const INsrItem &person = *persons.GetNsrItem(index);
        list.append(QJsonObject{{"GH", person.GH()},
                                {"XM", person.XM()},
                                {"ZZLX", person.ZZLX()},
                                {"ZZHM", person.ZZHM()},
                                {"NSRID", person.NSRID()}});
    }
    reply = BuildSuccessReply(list, "lists");
    return 0;
}

int TTaxXSGManager::ImportObjects(const QJsonObject &data, QJsonObject &reply)
{
    QString file = TextOf(data, "params.fileName");
    if (file.isEmpty()
        && !GlobalUIService()->OpenFileDialog(file, QStringLiteral("打开"), QStringLiteral("所有文件(*.*)|*.*"))) {
        reply = BuildErrorReply({}); // what the manager said last is about something else
        return 0;
    }
    IKRV_FLSD_XSGMgr &manager = *GetFLSDXSGMgr();
    const Ref<IKRV_FLSD_XSGFailures> failures = manager.NewFailures();
    int good = 0;
    int failed = 0;
    return ReplyTo(manager.ImportObjects(file, good, failed, failures.Get(), 0, SharedProgress()), reply, [&] {
        QJsonArray list;
        for (int index = 0; index < failures->GetCount(); ++index) {
            const IKRV_FLSD_XSGFailure &failure = *failures->GetItem(index);
            list.append(QJsonObject{{"rowNo", failure.RowNumber()}, {"msg", failure.Message()}});
        }
        return QJsonObject{{"failLists", list}, {"info", QJsonObject{{"successCount", good}, {"failCount", failed}}}};
    });
}

int TTaxXSGManager::ExportObjects(const QJsonObject &data, QJsonObject &reply)
{
    const QString option = TextOf(data, "params.option");
    const bool isList = option.compare(QLatin1String("lists"), Qt::CaseInsensitive) == 0;
    const QStringList ids = isList ? TextsOf(MemberOf(data, "params.lists")) : QStringList();
    IKRV_FLSD_XSGMgr &manager = *GetFLSDXSGMgr();
    return ReplyTo(manager.ExportObjects(TextOf(data, "params.fileName"), option, ids, 0, SharedProgress()), reply,
                   [&] {
                       return QJsonObject{{"result", GetErrorInfoText(manager.GetErrorInfo())}};
                   });
}

int TTaxXSGManager::ExportStandardExcel(const QJsonObject &data, QJsonObject &reply)
{
    const QString file = TextOf(data, "params.fileName");
    return ReplyToExport(GetFLSDXSGMgr()->ExportMgr()->ExportStandardExcel(file, SharedProgress()), reply);
}

int TTaxXSGManager::ExportHallExcel(const QJsonObject &data, QJsonObject &reply)
{
    const QString file = TextOf(data, "params.fileName");
    return ReplyToExport(GetFLSDXSGMgr()->ExportMgr()->ExportHallExcel(file, {}, SharedProgress()), reply);
}

int TTaxXSGManager::ModuleMC(const QJsonObject &, QJsonObject &reply)
{
    const QFileInfo file(GetTemplateFileName());
    reply = file.exists() ? BuildTextReply("fileName", file.fileName()) : BuildErrorReply(NoTemplate);
    return 0;
}

int TTaxXSGManager::DownloadModule(const QJsonObject &data, QJsonObject &reply)
{
    const QString target = TextOf(data, "params.fileName");
    const QString source = GetTemplateFileName();
    if (!QFileInfo::exists(source)) {
        reply = BuildErrorReply(NoTemplate);
    } else if (target.isEmpty()) {
        reply = BuildErrorReply(QStringLiteral("params.fileName参数不能为空。"));
    } else {
        QDir().mkpath(QFileInfo(target).path());
        reply = CopyFile(source, target) ? BuildTextReply("fileName", target) : BuildErrorReply(NoTemplate);
    }
    return 0;
}
