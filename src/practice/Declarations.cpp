#include "Services.h"
#include "interfaces/frame/Money.h"

#include <QDateTime>
#include <QHash>
#include <QMap>
#include <QSet>
#include <QXmlStreamReader>

#include <zip.h>

// What a declaration can be in. The client asks for it as a number: 1 while it holds, 3 when withdrawn.
static const QString Valid = QStringLiteral("valid");
static const QString Failed = QStringLiteral("failed");
static const QString Amended = QStringLiteral("amended");
static const QString Withdrawn = QStringLiteral("withdrawn");

namespace {

// What a declaration's files say, as far as the authority checks and keeps it.
struct Report {
    struct Person {
        QString archive; // empty for a group
        QString name;
        QString document;
    };

    QString djxh;
    QSet<QString> firstDays;
    QList<Person> persons;
    int rows = 0;
    QHash<QString, Money> sums; // of the rows, by element
    QHash<QString, Money> totals; // as the report gives them, by the same elements
};

// The content of every file of an archive, by name.
QMap<QString, QByteArray> Unpack(const QByteArray &archive)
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
    QMap<QString, QByteArray> files;
    for (zip_int64_t index = 0; index < zip_get_num_entries(zip, 0); ++index) {
        zip_stat_t status;
        zip_file_t *file = zip_fopen_index(zip, static_cast<zip_uint64_t>(index), 0);
        if (!file || zip_stat_index(zip, static_cast<zip_uint64_t>(index), 0, &status) != 0)
            continue;
        QByteArray content(static_cast<qsizetype>(status.size), Qt::Uninitialized);
        content.resize(qMax<qsizetype>(0, zip_fread(file, content.data(), status.size)));
        zip_fclose(file);
        files.insert(QString::fromUtf8(status.name), content);
    }
    zip_discard(zip);
    return files;
}

Money Amount(const QString &text)
{
    return Money::FromDouble(text.toDouble());
}

void ReadFile(const QByteArray &text, Report &report)
{
    static const QHash<QString, QString Report::Person::*> personal = {{"zrrdah", &Report::Person::archive},
                                                                       {"nsrxm", &Report::Person::name},
                                                                       {"xm", &Report::Person::name},
                                                                       {"sfzjhm", &Report::Person::document}};
    QXmlStreamReader xml(text);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement)
            continue;
        const QString name = xml.name().toString();
        if (name.endsWith(u"Mx") || name.endsWith(u"mx")) {
            report.rows += name.endsWith(u"bgbMx");
            report.persons.append(Report::Person());
        } else if (name == u"kjywrdjxh") {
            report.djxh = xml.readElementText();
        } else if (name == u"skssqq") {
            report.firstDays.insert(xml.readElementText());
        } else if (const auto member = personal.value(name); member && !report.persons.isEmpty()) {
            report.persons.last().*member = xml.readElementText();
        } else if (name.startsWith(u"hj")) {
            report.totals[name.mid(2).toLower()] = Amount(xml.readElementText());
        } else if (name.endsWith(u"se") || name.endsWith(u"sre") || name.endsWith(u"ssde")) {
            report.sums[name] += Amount(xml.readElementText());
        }
    }
    if (xml.hasError())
        throw Refusal(QStringLiteral("申报报文格式有误：%1").arg(xml.errorString()));
}

Report ReadReport(const QMap<QString, QByteArray> &files, const QString &mainFile)
{
    if (files.value(mainFile).isEmpty())
        throw Refusal(QStringLiteral("申报报文中缺少主表【%1】。").arg(mainFile));
    Report report;
    ReadFile(files[mainFile], report);
    const auto sums = report.sums;
    for (auto file = files.begin(); file != files.end(); ++file) {
        if (file.key() != mainFile)
            ReadFile(*file, report);
    }
    report.sums = sums; // schedules have amounts of their own under the same names
    return report;
}

// What is wrong with a report that arrived well.
QString CheckReport(const Call &call, const Report &report)
{
    if (report.djxh != call.Text("djxh") || report.firstDays != QSet<QString>{call.Text("skssqq")})
        return QStringLiteral("申报报文与申报信息不一致。");
    for (auto sum = report.sums.begin(); sum != report.sums.end(); ++sum) {
        const Money total = report.totals.value(sum.key());
        if (report.totals.contains(sum.key()) && sum->Rounded() != total.Rounded())
            return QStringLiteral("合计【%1】的金额【%2】与明细之和【%3】不一致。")
                .arg(sum.key(), total.ToText(), sum->ToText());
    }
    for (const Report::Person &person : report.persons) {
        if (person.archive.isEmpty())
            continue;
        const QJsonObject known =
            call.store.Get(QStringLiteral("person"), report.djxh + QLatin1Char('/') + person.archive);
        if (known.isEmpty())
            return QStringLiteral("档案号为【%1】的人员未报送，请先报送人员信息。").arg(person.archive);
        const bool isOther = (!person.name.isEmpty() && person.name != known["XM"].toString())
            || (!person.document.isEmpty() && person.document != known["ZZHM"].toString());
        if (isOther)
            return QStringLiteral("档案号为【%1】的人员与报送的姓名或证件号码不一致。").arg(person.archive);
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
    const Report report = ReadReport(Unpack(archive), QStringLiteral("TaxMLBd_%1.xml").arg(call.Text("ywlxDm")));
    const QString error = CheckReport(call, report);
    declaration["state"] = error.isEmpty() ? Valid : Failed;
    declaration["fkxx"] = error.isEmpty() ? QStringLiteral("申报成功。") : error;
    declaration["rows"] = report.rows;
    declaration["ybtse"] = report.totals.value(QStringLiteral("ybtse")).ToText();
    PutDeclaration(call.store, declaration);
    call.store.Put(QStringLiteral("submission"), yblsh, {}, {{"sblsh", declaration["sblsh"]}});
    call.store.Put(QStringLiteral("report"), declaration["sblsh"].toString(), {}, {{"ywbw", call.Text("ywbw")}});
    if (!error.isEmpty())
        return {};

    call.store.Put(QStringLiteral("current"), ReportKey(declaration), {}, {{"sblsh", declaration["sblsh"]}});
    ChargeTax(call.store, declaration, report.totals.value(QStringLiteral("ybtse")), former["sbxh"].toString());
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
