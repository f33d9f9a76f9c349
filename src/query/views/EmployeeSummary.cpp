#include "EmployeeSummary.h"

#include "QueryPage.h"
#include "QueryRows.h"
#include "ReportRecords.h"
#include "frame/CommonObjects.h"
#include "frame/Dates.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/QueryManager.h"
#include "income/Dictionaries.h"
#include "income/Refusal.h"
#include "income/declare/ReportParts.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

namespace {

struct KindOfRows {
    const char *columns; // the file
    const char *list; // the member of the answer
    Ref<TBusinessObject> (*make)();
};

template <class Row>
Ref<TBusinessObject> Make()
{
    return MakeRef<Row>();
}

constexpr KindOfRows Kinds[] = {{"KRV_GRSBQuery_HZ.dat", "hzList", &Make<TGRSBHZInfo>},
                                {"KRV_GRSBQuery_YKYJ.dat", "zhsdList", &Make<TGRSBYKYJInfo>},
                                {"KRV_GRSBQuery_FLSD.dat", "flsdList", &Make<TGRSBFLSDInfo>},
                                {"KRV_GRSBQuery_XSGZR.dat", "xsgzrList", &Make<TGRSBXSGZRInfo>},
                                {"KRV_GRSBQuery_FJM.dat", "fjmsdList", &Make<TGRSBFJMInfo>}};
static_assert(std::size(Kinds) == TGRSBDataProvider::KindCount);

// Ratios are shown in percent, with no more decimals than they have.
QString InPercent(const QString &ratio)
{
    return QString::number(Money::FromDouble(ratio.toDouble() * 100).ToDouble(), 'g', 15);
}

QString ValueOf(const QString &member, const QString &text)
{
    if (member == u"sdxmDm")
        return ItemName(text);
    if (member == u"sl1")
        return InPercent(text);
    if (member == u"jjbl")
        return text.isEmpty() ? QStringLiteral("100") : InPercent(text);
    if (member == u"xdsl")
        return text.isEmpty() ? QString() : InPercent(text);
    return text;
}

} // namespace

bool IsCumulativeItem(const QString &itemName)
{
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    const QString code = items->GetCodeByName(itemName);
    return code == items->GetCode0101() || code == items->GetCode0402() || code == items->GetCode0403()
        || code == items->GetCode0489();
}

QString MonthOfPeriod(const QString &period)
{
    const QDateTime first = StrToDateTimeDefEx(period, {});
    return HasDate(first.date()) ? first.toString(QStringLiteral("yyyy年MM月")) : period;
}

TGRSBDataProvider::TGRSBDataProvider()
{
    for (Ref<IItems> &rows : m_rows)
        rows = MakeRef<TItems>();
    for (Ref<IColumnInfos> &columns : m_columns)
        columns = CreateColumnInfos();
}

int TGRSBDataProvider::Init()
{
    return GuardedOrRefused("TGRSBDataProvider.Init", m_error.Get(), -1, [&] {
        for (int kind = 0; kind < KindCount; ++kind) {
            const QString file = GlobalDKDJSubAppInfo()->ColumnInfoPath() + QLatin1StringView(Kinds[kind].columns);
            if (!QFile::exists(file))
                throw Refusal(ecMessage,
                              QStringLiteral("列信息配置不存在，请检查系统环境是否完整。路径：%1").arg(file));
            if (!m_columns[kind]->Init(file))
                throw Refusal(ecMessage, QStringLiteral("列信息配置初始化出错。路径：%1").arg(file));
        }
        return 0;
    });
}

int TGRSBDataProvider::LoadData(const Query &query, IProgressView *progress)
{
    return GuardedOrRefused("TGRSBDataProvider.LoadData", m_error.Get(), -1, [&] {
        IKRV_QueryManager *const queries = GetQueryManager();
        if (!queries)
            throw Refusal(ecMessage, QStringLiteral("创建申报查询管理接口失败！"));
        QList<QJsonObject> answers;
        for (const QString &archive : QStringList{query.zrrdah} + query.formerArchives) {
            // With the numbers written out: they are too long for some readers of JSON.
            const QString condition = QStringLiteral("{\"skssqq\":%1,\"skssqz\":%2,\"zrrdah\":\"%3\"}")
                                          .arg(StartOfMonth(query.firstMonth))
                                          .arg(EndOfMonth(query.lastMonth))
                                          .arg(archive);
            QByteArray reply;
            if (queries->QueryGRSBInfos(condition, reply, progress) != 0)
                throw Refusal(queries->GetErrorInfo());
            // Where the authority knows that two numbers are one human being, each brings the same.
            const QJsonObject answer = QJsonDocument::fromJson(reply)["data"].toObject();
            if (!answers.contains(answer))
                answers << answer;
        }
        std::array<Ref<IItems>, KindCount> lists;
        for (int kind = 0; kind < KindCount; ++kind) {
            lists[kind] = MakeRef<TItems>();
            for (const QJsonObject &answer : answers)
                AddRows(*lists[kind], answer, kind);
        }
        m_rows = lists;
        m_query = query;
        return 0;
    });
}

void TGRSBDataProvider::AddRows(IItems &rows, const QJsonObject &answer, int kind) const
{
    IColumnInfos &columns = *m_columns[kind];
    for (const QJsonValue &entry : answer[QLatin1StringView(Kinds[kind].list)].toArray()) {
        const auto text = [&](const QString &member) { return GetBaseFuncs()->GetJsonStr(entry.toObject(), member); };
        const auto amount = [&](const char *member) {
            return Money::FromDouble(text(QString::fromLatin1(member)).toDouble());
        };
        const Ref<TBusinessObject> row = Kinds[kind].make();
        for (int index = 0; index < columns.GetCount(); ++index) {
            const QString member = columns.Items(index)->PropName();
            row->SetPropValueByName(columns.Items(index)->FieldName(), ValueOf(member, text(member)));
        }
        if (const Money exempt = amount("ljmssr"); kind == Comprehensive && !exempt.IsZero()) {
            const Money income =
                ShownIncomeOfYear(text(QStringLiteral("sdxmDm")), amount("ljsre"), amount("ljfy"), exempt);
            row->SetPropValueByName(QStringLiteral("LJSRE"), income.ToText());
        }
        if (kind == Shares)
            row->SetPropValueByName(QStringLiteral("SDXMDM"), GetSDXMCodeDict()->GetName0903());
        rows.Add(row.Get());
    }
}

bool TGRSBDataProvider::IsEmpty() const
{
    return std::ranges::all_of(m_rows, [](const Ref<IItems> &rows) { return rows->GetCount() == 0; });
}
