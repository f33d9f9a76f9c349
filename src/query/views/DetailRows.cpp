#include "DetailRows.h"

#include "QueryPage.h"
#include "QueryRows.h"
#include "frame/CommonObjects.h"
#include "frame/Painting.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/QueryManager.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

TDataProvider::TDataProvider(const QString &kind) : m_kind(kind), m_columns(CreateColumnInfos()) { }

bool TDataProvider::InitColumns()
{
    const QString file = GlobalDKDJSubAppInfo()->ColumnInfoPath()
        + (IsOfShares() ? QStringLiteral("KRV_Query_XSGZRKJB.dat") : QStringLiteral("KRV_Query_ZHSDYKYJB.dat"));
    const bool isThere = QFile::exists(file);
    if (isThere && m_columns->Init(file))
        return true;
    ShowInfo(isThere ? QStringLiteral("列信息配置初始化出错。")
                     : QStringLiteral("列信息配置不存在，请检查系统环境是否完整。"));
    return false;
}

int TDataProvider::LoadData(const QString &sblsh, const QString &month, const Filter &filter)
{
    IKRV_QueryManager *const queries = GetQueryManager();
    const QJsonObject condition = {{"sblsh", sblsh},
                                   {"sdyf", month},
                                   {"yzpzzlDm", queries->GetYZPZZLDMByBBLB(m_kind)},
                                   {"ywlxDm", queries->GetReportCodeByBBLB(m_kind)},
                                   {"sdxmdm", filter.sdxmdm},
                                   {"nsrxm", filter.nsrxm},
                                   {"sfzjlxdm", filter.sfzjlxdm},
                                   {"sfzjhm", filter.sfzjhm},
                                   {"bblb", m_kind}};
    IErrorInfo *const error = queries->GetErrorInfo();
    error->Clear(); // some reasons are shown at once and leave what another query has said
    QByteArray reply;
    if (queries->QuerySBMx(JsonText(condition), reply, ProgressWindow()) != 0) {
        ShowErrorInfo(error);
        return -1;
    }
    return DoBuildResult(reply);
}

namespace {

// Sets the properties of row after row. All of them have nearly the same members in the same order, so that a property
// is looked up once.
class MemberReader {
public:
    void Read(TBusinessObject &row, const QJsonObject &data)
    {
        size_t place = 0;
        for (auto member = data.begin(); member != data.end(); ++member, ++place) {
            const QString name = member.key();
            if (place >= m_members.size())
                m_members.resize(place + 1);
            auto &[known, property] = m_members[place];
            if (known != name) {
                known = name;
                property = row.Properties().Find(name);
            }
            if (property)
                property->parse(row, member->toString());
        }
    }

private:
    std::vector<std::pair<QString, const PropertyInfo *>> m_members;
};

template <class Row>
void ReadRows(IItems &rows, const QJsonArray &data)
{
    MemberReader reader;
    for (const QJsonValue &entry : data) {
        PaintNowAndThen();
        const Ref<Row> row = MakeRef<Row>();
        reader.Read(*row, entry.toObject());
        rows.Add(row.Get());
    }
}

} // namespace

int TDataProvider::DoBuildResult(const QByteArray &reply)
{
    return Guarded("TDataProvider.DoBuildResult", nullptr, -1, [&] {
        QJsonValue data;
        PaintDuring([&] { data = QJsonDocument::fromJson(reply)["data"]; });
        if (!data.isArray())
            throw Error(QStringLiteral("The reply has no data"));
        m_rows->Clear();
        if (IsOfShares())
            ReadRows<TXSGZRKJInfo>(*m_rows, data.toArray());
        else
            ReadRows<TZHSDYKYJInfo>(*m_rows, data.toArray());
        return 0;
    });
}
