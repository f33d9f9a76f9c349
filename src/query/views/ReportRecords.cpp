#include "ReportRecords.h"

#include "QueryPage.h"
#include "controls/forms/Handlers.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/QueryManager.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QJsonArray>
#include <QJsonDocument>

qint64 StartOfMonth(const QString &month)
{
    return GetBaseFuncs()->StartOfPeriod(month).toMSecsSinceEpoch();
}

qint64 EndOfMonth(const QString &month)
{
    return GetBaseFuncs()->EndOfPeriod(month).toMSecsSinceEpoch();
}

const PropertyTable &TDeclareReportInfo::Properties() const
{
    using T = TDeclareReportInfo;
    static const auto table = PropertyTable(BaseProperties())
                                  .ReadOnly<&T::Caption>("BBMC")
                                  .Field<&T::SBRC>("SBRC")
                                  .Field<&T::DQSRE>("DQSRE")
                                  .Field<&T::YBTSE>("YBTSE")
                                  .Field<&T::SBLX>("SBLX")
                                  .Field<&T::SBQD>("SBQD")
                                  .Field<&T::SBSJ>("SBSJ");
    return table;
}

QString TDeclareReportInfo::Caption() const
{
    return IsMonth() ? MonthCaption(Month) : ReportName;
}

int TReportDataProvider::LoadData(const QString &firstMonth, const QString &lastMonth)
{
    IKRV_QueryManager *const queries = GetQueryManager();
    if (!queries)
        throw Error(QStringLiteral("创建申报查询管理接口失败！"));
    const QJsonObject condition = {{"skssqq", StartOfMonth(firstMonth)}, {"skssqz", EndOfMonth(lastMonth)}};
    QByteArray reply;
    if (queries->QuerySBInfos(JsonText(condition), reply, GlobalUIService()->GetProgressView()) != 0) {
        ShowErrorInfo(queries->GetErrorInfo());
        return -1;
    }
    return DoBuildResult(reply);
}

static Money AmountIn(const QJsonValue &object, const char *member)
{
    return Money::FromDouble(object[QLatin1StringView(member)].toVariant().toDouble());
}

static Ref<TDeclareReportInfo> RecordOf(const QJsonValue &data, const QString &month)
{
    const auto text = [&](const char *member) {
        return GetBaseFuncs()->GetJsonStr(data.toObject(), QString::fromLatin1(member));
    };
    Ref<TDeclareReportInfo> record = MakeRef<TDeclareReportInfo>();
    record->Month = month;
    record->ReportCode = text("ywlxDm");
    record->BBLB = GetQueryManager()->GetBBLBByReportCode(record->ReportCode);
    record->SBLX = text("sblx");
    record->SBSJ = text("sbsj");
    record->SBRC = data["sbrc"].toVariant().toInt();
    record->DQSRE = AmountIn(data, "bqsrhjhj");
    record->YBTSE = AmountIn(data, "ybtsehj");
    record->SBQD = text("jyqdmc");
    record->SBLSH = text("sblsh");
    record->SBXH = text("sbxh");
    record->SFYZ = text("sfyz");
    record->ReportName = text("sbbmc");
    record->YWWYM = text("ywwym");
    record->BMBH = text("bmbh");
    return record;
}

int TReportDataProvider::DoBuildResult(const QByteArray &reply)
{
    const QJsonValue data = QJsonDocument::fromJson(reply)["data"];
    if (!data.isArray()) {
        GlobalUIService()->ShowInfo(QStringLiteral("下载报文异常。"));
        return -1;
    }
    m_months.clear();
    if (data.toArray().isEmpty())
        GlobalUIService()->ShowInfo(QStringLiteral("未查询到所选属期内的申报记录。"));
    for (const QJsonValue &entry : data.toArray()) {
        const QString first = entry["skssqq"].toString();
        const Ref<TDeclareReportInfo> &month = m_months.emplace_back(MakeRef<TDeclareReportInfo>());
        month->Month = first.left(4) + first.mid(5, 2);
        month->SBLX = month->SBSJ = month->SBQD = QStringLiteral("--");
        month->SBRC = entry["sbrc"].toVariant().toInt();
        month->DQSRE = AmountIn(entry, "bqsrhjhj");
        month->YBTSE = AmountIn(entry, "ybtsehj");
        for (const QJsonValue &record : entry["qySbjlList"].toArray())
            month->Records.push_back(RecordOf(record, month->Month));
    }
    return 0;
}

void TReportDataProvider::Sort(bool ascending)
{
    std::ranges::stable_sort(m_months, [&](const auto &left, const auto &right) {
        return ascending ? left->Month < right->Month : right->Month < left->Month;
    });
}
