/*
 * Answers a client's questions about registered companies, their offices, rules, taxes and
 * cross-region matters, from the call's store and from files under its data folder. Some handlers
 * start from CompanyOf, which turns an unknown DJXH into a Refusal; the others look records up
 * themselves and decide what an empty one means. A whole company record goes through Shown before
 * it leaves. Nothing here writes to the store.
 */
#include "Clock.h"
#include "Services.h"

#include <QDateTime>
#include <QDir>
#include <QFile>

// What a client may know of a company.
static QJsonObject Shown(QJsonObject company)
{
    // A member added to the company record reaches the client unless its name is put here too.
    for (const char *secret : {"sbmm", "initialPassword", "failures", "taxes", "crossRegion"})
        company.remove(QLatin1StringView(secret));
    return company;
}

QJsonObject CompanyOf(const Call &call)
{
    const QJsonObject company = call.store.Get(QStringLiteral("company"), call.Text("DJXH"));
    if (company.isEmpty())
        throw Refusal(QStringLiteral("未查询到该单位的登记信息。"));
    return company;
}

static QString ReadRule(const QString &path)
{
    QFile file(path);
    // The refusal gives the last part of the path, so the client sees the file's name without the
    // server's folder.
    if (!file.open(QIODevice::ReadOnly))
        throw Refusal(QStringLiteral("没有该规则文件：%1").arg(path.section(QLatin1Char('/'), -1)));
    return QString::fromUtf8(file.readAll());
}

Answer FindCompanies(const Call &call)
{
    QJsonArray companies;
    for (const QJsonObject &company : call.store.List(QStringLiteral("company"), call.Text("nsrsbh")))
        companies << Shown(company);
    if (companies.isEmpty())
        throw Refusal(QStringLiteral("未查询到该纳税人识别号的登记信息，请核实后重新输入。"));
    return QJsonObject{{"companies", companies}};
}

Answer TaxHandlingData(const Call &call)
{
    QJsonObject company = Shown(CompanyOf(call));
    for (const auto &[code, name] : {std::pair("ZGSWJG", "ZGSWJGMC"), {"ZGSWSKFJ_DM", "ZGSWSKFJ_MC"}})
        company[QLatin1StringView(name)] =
            call.store.Get(QStringLiteral("office"), company[QLatin1StringView(code)].toString())["name"];
    const QString now = Clock::Now().toString(u"yyyy-MM-dd hh:mm:ss");
    QJsonArray rules;
    const QFileInfoList files =
        QDir(call.dataFolder + QStringLiteral("/practice/rules")).entryInfoList({"*.json"}, QDir::Files);
    // The id is the name without its last suffix, so that RuleText gets back to the same file by
    // adding .json: a.b.json has the id a.b.
    for (const QFileInfo &file : files)
        rules << QJsonObject{{"LXID", file.completeBaseName()}, {"GZXX", ReadRule(file.filePath())}, {"GXSJ", now}};
    return QJsonObject{{"company", company}, {"rules", rules}, {"GXSJ", now}};
}

Answer RuleText(const Call &call)
{
    const QString name = call.Text("LXID");
    if (name.contains(QLatin1Char('/')))
        throw Refusal(QStringLiteral("没有该规则文件：%1").arg(name));
    const QString region = call.dataFolder + QStringLiteral("/practice/%1.txt").arg(name);
    const QString rule = call.dataFolder + QStringLiteral("/practice/rules/%1.json").arg(name);
    // A .txt directly under practice goes before a rule of the same name; if neither exists,
    // ReadRule refuses.
    return QJsonObject{{"LXID", name}, {"GZXX", ReadRule(QFile::exists(region) ? region : rule)}};
}

Answer CodeNames(const Call &call)
{
    QJsonArray names;
    for (const QJsonValue &value : call.body["codes"].toArray()) {
        const QString code = value.toVariant().toString();
        const QJsonObject office = call.store.Get(QStringLiteral("office"), code);
        // Unknown codes are left out, so the answer may be shorter than the list asked for and has
        // to be matched by code, not by position.
        if (!office.isEmpty())
            names << QJsonObject{{"code", code}, {"name", office["name"]}};
    }
    return names;
}

Answer CrossRegionCompanies(const Call &call)
{
    QJsonArray found;
    for (const QJsonValue &djxh : call.body["djxhList"].toArray()) {
        const QJsonObject company = call.store.Get(QStringLiteral("company"), djxh.toVariant().toString());
        for (const QJsonValue &matter : company["crossRegion"].toArray()) {
            if (matter["bh"] == call.body["wcjyhdssglzmbh"])
                found << QJsonObject{{"djxh", company["DJXH"]}};
        }
    }
    return found;
}

Answer TaxTypes(const Call &call)
{
    return CompanyOf(call)["taxes"];
}

Answer CrossRegionMatters(const Call &call)
{
    return CompanyOf(call)["crossRegion"].toArray();
}

Answer DownloadPermission(const Call &call)
{
    const QJsonObject company = call.store.Get(QStringLiteral("company"), call.company);
    // A record without a text under download counts as 00.
    return QJsonObject{{"state", company["download"].toString(QStringLiteral("00"))}};
}
