#include "ReportRecords.h"

#include "QueryPage.h"
#include "controls/forms/Handlers.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/QueryManager.h"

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

ResultCode TReportDataProvider::LoadData(const QString &firstMonth, const QString &lastMonth)
{
    const QJsonObject condition = {{"skssqq", StartOfMonth(firstMonth)}, {"skssqz", EndOfMonth(lastMonth)}};
    QByteArray reply;
    const ResultCode result = GetQueryManager()->QuerySBInfos(JsonText(condition), reply, ProgressWindow());
    if (result == 0)
        Read(QJsonDocument::fromJson(reply)["data"].toArray());
    return result;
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

void TReportDataProvider::Read(const QJsonArray &months)
{
    m_months.clear();
    for (const QJsonValue &entry : months) {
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
}

void TReportDataProvider::Sort(bool ascending)
{
    std::ranges::stable_sort(m_months, [&](const auto &left, const auto &right) {
        return ascending ? left->Month < right->Month : right->Month < left->Month;
    });
}
