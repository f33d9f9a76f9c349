#include "Services.h"
#include "interfaces/Money.h"

#include <QDateTime>
#include <QXmlStreamReader>

#include <zip.h>

// What a declaration can be in. The client asks for it as a number: 1 while it holds, 3 when withdrawn.
static const QString Valid = QStringLiteral("valid");
static const QString Failed = QStringLiteral("failed");
static const QString Amended = QStringLiteral("amended");
static const QString Withdrawn = QStringLiteral("withdrawn");

namespace {

// The figures of a report that the authority checks and keeps.
struct Report {
    QString djxh;
    QString firstDay;
    QStringList persons; // archive numbers; group rows have none
    int rows = 0;
    Money rowsDue;
    Money totalDue;
};

QByteArray Unpack(const QByteArray &archive, const QString &name)
{
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t *source =
        zip_source_buffer_create(archive.constData(), static_cast<zip_uint64_t>(archive.size()), 0, &error);
    zip_t *zip = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
    if (!zip) {
        zip_source_free(source);
        throw Refusal(QStringLiteral("申报报文无法解压。"));
    }
    QByteArray content;
    zip_stat_t status;
    if (zip_file_t *file = zip_fopen(zip, name.toUtf8().constData(), 0)) {
        if (zip_stat(zip, name.toUtf8().constData(), 0, &status) == 0) {
            content.resize(static_cast<qsizetype>(status.size));
            content.resize(qMax<qsizetype>(0, zip_fread(file, content.data(), status.size)));
        }
        zip_fclose(file);
    }
    zip_discard(zip);
    if (content.isEmpty())
        throw Refusal(QStringLiteral("申报报文中缺少主表【%1】。").arg(name));
    return content;
}

Money Amount(const QString &text)
{
    return Money::FromDouble(text.toDouble());
}

Report ReadReport(const QByteArray &text)
{
    Report report;
    QXmlStreamReader xml(text);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement)
            continue;
        const QString name = xml.name().toString();
        if (name.endsWith(u"bgbMx")) {
            ++report.rows;
        } else if (name == u"kjywrdjxh") {
            report.djxh = xml.readElementText();
        } else if (name == u"skssqq") {
            report.firstDay = xml.readElementText();
        } else if (name == u"zrrdah") {
            report.persons << xml.readElementText();
        } else if (name == u"ybtse") {
            report.rowsDue += Amount(xml.readElementText());
        } else if (name == u"hjYbtse") {
            report.totalDue = Amount(xml.readElementText());
        }
    }
    if (xml.hasError())
        throw Refusal(QStringLiteral("申报报文格式有误：%1").arg(xml.errorString()));
    return report;
}

// What is wrong with a report that arrived well.
QString CheckReport(const Call &call, const Report &report)
{
    if (report.djxh != call.Text("djxh") || report.firstDay != call.Text("skssqq"))
        return QStringLiteral("申报报文与申报信息不一致。");
    if (report.rowsDue.Rounded() != report.totalDue.Rounded())
        return QStringLiteral("应补（退）税额合计【%1】与明细之和【%2】不一致。")
            .arg(report.totalDue.ToText(), report.rowsDue.ToText());
    for (const QString &person : report.persons) {
        const QString id = report.djxh + QLatin1Char('/') + person;
        if (!person.isEmpty() && call.store.Get(QStringLiteral("person"), id).isEmpty())
            return QStringLiteral("档案号为【%1】的人员未报送，请先报送人员信息。").arg(person);
    }
    return {};
}

QString ReportKey(const QJsonObject &declaration)
{
    return declaration["djxh"].toString() + u'/' + declaration["ywlxDm"].toString() + u'/'
        + declaration["skssqq"].toString() + u'/' + declaration["bmbh"].toString();
}

QJsonObject FindDeclaration(Store &store, const QString &sblsh)
{
    return store.Get(QStringLiteral("declaration"), sblsh);
}

void PutDeclaration(Store &store, const QJsonObject &declaration)
{
    store.Put(QStringLiteral("declaration"), declaration["sblsh"].toString(), declaration["djxh"].toString(),
              declaration);
}

// The declaration that holds for the report's company, kind, month and department.
QJsonObject CurrentDeclaration(Store &store, const QString &key)
{
    return FindDeclaration(store, store.Get(QStringLiteral("current"), key)["sblsh"].toString());
}

// What is left to pay after an amendment is what the new declaration says less what has been paid.
void ChargeTax(Store &store, const QJsonObject &declaration, Money due, const QString &formerSbxh)
{
    QJsonArray entries;
    for (const QJsonValue &entry : store.Get(QStringLiteral("payment"), formerSbxh)["spList"].toArray()) {
        if (entry["jsztDm"] != QStringLiteral("A2"))
            continue;
        entries << entry;
        due -= Amount(entry["sjje"].toString());
    }
    store.Remove(QStringLiteral("payment"), formerSbxh);
    if (due > Money())
        entries << QJsonObject{{"jsztDm", "A1"}, {"sjje", due.ToText()}};
    const QString sbxh = declaration["sbxh"].toString();
    store.Put(QStringLiteral("payment"), sbxh, declaration["djxh"].toString(),
              {{"djxh", declaration["djxh"]},
               {"sbxh", sbxh},
               {"ybtye", due.ToText()},
               {"spList", entries},
               {"ywlxDm", declaration["ywlxDm"]},
               {"skssqq", declaration["skssqq"]}});
}

} // namespace

void PayTax(Store &store, const QString &sbxh)
{
    QJsonObject payment = store.Get(QStringLiteral("payment"), sbxh);
    QJsonArray entries;
    for (const QJsonValue &value : payment["spList"].toArray()) {
        QJsonObject entry = value.toObject();
        if (entry["jsztDm"] != QStringLiteral("A2")) {
            entry["jsztDm"] = QStringLiteral("A2");
            entry["dzsphm"] = QStringLiteral("33101")
                + QString::number(store.NextNumber(QStringLiteral("receipt"))).rightJustified(13, u'0');
            entry["jkrq"] = QDate::currentDate().toString(Qt::ISODate);
        }
        entries << entry;
    }
    payment["spList"] = entries;
    payment["ybtye"] = QStringLiteral("0.00");
    store.Put(QStringLiteral("payment"), sbxh, payment["djxh"].toString(), payment);
}

// The same submission may come twice when its answer got lost; it counts once.
Answer ReceiveDeclaration(const Call &call)
{
    const QString yblsh = call.Text("yblsh");
    if (!call.store.Get(QStringLiteral("submission"), yblsh).isEmpty())
        return {};
    const QString number =
        QString::number(call.store.NextNumber(QStringLiteral("declaration"))).rightJustified(10, u'0');
    QJsonObject declaration = {{"sblsh", QStringLiteral("SB31") + number},
                               {"sbxh", QStringLiteral("1021310000") + number},
                               {"sbsj", QDateTime::currentDateTime().toString(u"yyyy-MM-dd hh:mm:ss")}};
    for (const char *member : {"djxh", "yblsh", "sblx", "ysblsh", "bmbh", "skssqq", "skssqz", "swjgDm", "ywlxDm"})
        declaration[QLatin1StringView(member)] = call.Text(member);

    const QJsonObject former = CurrentDeclaration(call.store, ReportKey(declaration));
    const bool isAmendment = call.Text("sblx") == u"1";
    if (!isAmendment && !former.isEmpty())
        throw Refusal(QStringLiteral("该所得月份已有申报成功的记录，请勿重复申报。"));
    if (isAmendment && former["sblsh"] != declaration["ysblsh"])
        throw Refusal(QStringLiteral("未查询到需要更正的申报记录。"));

    const QByteArray archive = QByteArray::fromBase64(call.Text("ywbw").toLatin1());
    const Report report = ReadReport(Unpack(archive, QStringLiteral("TaxMLBd_%1.xml").arg(call.Text("ywlxDm"))));
    const QString error = CheckReport(call, report);
    declaration["state"] = error.isEmpty() ? Valid : Failed;
    declaration["fkxx"] = error.isEmpty() ? QStringLiteral("申报成功。") : error;
    declaration["rows"] = report.rows;
    declaration["ybtse"] = report.totalDue.ToText();
    PutDeclaration(call.store, declaration);
    call.store.Put(QStringLiteral("submission"), yblsh, {}, {{"sblsh", declaration["sblsh"]}});
    call.store.Put(QStringLiteral("report"), declaration["sblsh"].toString(), {}, {{"ywbw", call.Text("ywbw")}});
    if (!error.isEmpty())
        return {};

    call.store.Put(QStringLiteral("current"), ReportKey(declaration), {}, {{"sblsh", declaration["sblsh"]}});
    ChargeTax(call.store, declaration, report.totalDue, former["sbxh"].toString());
    if (isAmendment) {
        QJsonObject amended = former;
        amended["state"] = Amended;
        PutDeclaration(call.store, amended);
    }
    return {};
}

Answer DeclarationFeedback(const Call &call)
{
    const QJsonObject submission = call.store.Get(QStringLiteral("submission"), call.Text("yblsh"));
    const QJsonObject declaration = FindDeclaration(call.store, submission["sblsh"].toString());
    if (declaration.isEmpty())
        return {QStringLiteral("10043"), QStringLiteral("未收到该笔申报，请重新报送。")};
    if (declaration["state"] == Failed)
        return {QStringLiteral("10043"), declaration["fkxx"].toString()};
    const QJsonObject payment = call.store.Get(QStringLiteral("payment"), declaration["sbxh"].toString());
    return QJsonObject{{"djxh", declaration["djxh"]},
                       {"sblsh", declaration["sblsh"]},
                       {"sbxh", declaration["sbxh"]},
                       {"sbjg", "1"},
                       {"ywlxDm", declaration["ywlxDm"]},
                       {"skssqq", declaration["skssqq"]},
                       {"skssqz", declaration["skssqz"]},
                       {"fkxx", declaration["fkxx"]},
                       {"sfxyjk", payment["spList"].toArray().isEmpty() ? "N" : "Y"}};
}

Answer DeclarationState(const Call &call)
{
    const QJsonObject declaration = FindDeclaration(call.store, call.Text("sblsh"));
    const QString state = declaration["state"].toString();
    const int number = state == Withdrawn ? 3 : state == Valid || state == Amended ? 1 : 0;
    return QJsonObject{{"djxh", call.Text("djxh")}, {"sblsh", call.Text("sblsh")}, {"sbjlzt", QString::number(number)}};
}

Answer VoidDeclaration(const Call &call)
{
    QJsonObject declaration = FindDeclaration(call.store, call.Text("sblsh"));
    const QString sbxh = declaration["sbxh"].toString();
    const QJsonArray entries = call.store.Get(QStringLiteral("payment"), sbxh)["spList"].toArray();
    const bool isPaid = std::any_of(entries.begin(), entries.end(),
                                    [](const QJsonValue &entry) { return entry["jsztDm"] == QStringLiteral("A2"); });
    QString error;
    if (declaration["state"] != Valid)
        error = QStringLiteral("该申报记录不是有效的申报记录，不能作废。");
    else if (isPaid)
        error = QStringLiteral("该申报记录已缴款，不能作废。");
    if (error.isEmpty()) {
        declaration["state"] = Withdrawn;
        PutDeclaration(call.store, declaration);
        call.store.Remove(QStringLiteral("payment"), sbxh);
        call.store.Remove(QStringLiteral("current"), ReportKey(declaration));
    }
    return QJsonObject{{"djxh", call.company},
                       {"sblsh", call.Text("sblsh")},
                       {"zfjg", error.isEmpty() ? "1" : "0"},
                       {"errorMessage", error}};
}

Answer PaymentState(const Call &call)
{
    const QJsonObject payment = call.store.Get(QStringLiteral("payment"), call.Text("sbxh"));
    if (payment.isEmpty())
        throw Refusal(QStringLiteral("未查询到该笔申报的缴款信息。"));
    return payment;
}

Answer OpenObligations(const Call &call)
{
    const QString firstDay = call.Text("skssqq");
    QJsonArray due;
    QJsonArray declared;
    QJsonArray unpaid;
    for (const QJsonValue &tax : call.store.Get(QStringLiteral("company"), call.company)["taxes"].toArray()) {
        const QJsonObject item = {{"zspmDm", tax["zspmDm"]}, {"zspmMc", tax["zspm"]}};
        due << item;
        const QString key = ReportKey({{"djxh", call.company}, {"ywlxDm", tax["ywlxDm"]}, {"skssqq", firstDay}});
        const QJsonObject declaration = CurrentDeclaration(call.store, key);
        if (declaration.isEmpty())
            continue;
        declared << item;
        QJsonObject payment = call.store.Get(QStringLiteral("payment"), declaration["sbxh"].toString());
        if (Amount(payment["ybtye"].toString()) > Money())
            unpaid << QJsonObject{{"zspmDm", tax["zspmDm"]}, {"ybtye", payment["ybtye"]}};
    }
    return QJsonObject{{"ysbxxlb", due}, {"yisbxxlb", declared}, {"yjsxxlb", unpaid}};
}
