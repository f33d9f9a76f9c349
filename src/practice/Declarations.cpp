/*
 * Takes in declarations as zipped XML, checks them, and answers later requests about their
 * feedback, state, withdrawal and payment. ReceiveDeclaration unpacks the archive, gathers its
 * files into a Report, runs the checks and stores the outcome, which the other handlers read back.
 * In the store, submission leads from yblsh to sblsh, declaration holds the record under sblsh,
 * current names the valid one for a ReportKey, and payment goes by sbxh. A declaration's state and
 * its current and payment entries have to change together, as they do on receipt, amendment and
 * withdrawal.
 */
#include "Appeals.h"
#include "Clock.h"
#include "Payments.h"
#include "Persons.h"
#include "ReportText.h"
#include "Reports.h"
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
// A failed declaration is stored so that DeclarationFeedback can give the reason, but it doesn't
// become the current one and gets no payment.
static const QString Failed = QStringLiteral("failed");
// Replaced by a later amendment. DeclarationState answers 0 for it, as for a failed one.
static const QString Amended = QStringLiteral("amended");
static const QString Withdrawn = QStringLiteral("withdrawn");

static const QString OpenOrder = QStringLiteral("该申报记录存在未完成的缴款订单，请作废订单或30分钟后再操作。");

namespace {

// What a declaration's files say, as far as the authority checks and keeps it.
struct Report {
    // One row rather than one human being: ReadFile appends an entry for each row, in schedules
    // too, so an archive number can occur several times.
    struct Person {
        QString archive; // empty for a group
        QString name;
        QString document;
        QString item; // of income
        QString remark;
        // Set by CheckReport and not while reading, since it depends on the stored person.
        bool isWageAfterLeaving = false;
    };

    QString djxh;
    // A set, so that files which disagree show: CheckReport wants exactly one entry, equal to the
    // day in the request.
    QSet<QString> firstDays;
    QList<Person> persons;
    int rows = 0;
    QHash<QString, Money> sums; // of the rows, by element
    QHash<QString, Money> totals; // as the report gives them, by the same elements
    QString remarks; // of all rows
};

// The content of every file of an archive, by name.
QMap<QString, QByteArray> Unpack(const QByteArray &archive)
{
    zip_error_t error;
    zip_error_init(&error);
    // The 0 tells libzip not to free the bytes. It reads them where they are, so the archive has
    // to stay alive until zip_discard.
    zip_source_t *source =
        zip_source_buffer_create(archive.constData(), static_cast<zip_uint64_t>(archive.size()), 0, &error);
    zip_t *zip = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
    if (!zip) {
        // An opened archive owns its source; after a failed opening the source is still ours to
        // free. A null source is accepted.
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
        // Cuts the content to what was really read. A failed read answers -1 and leaves the
        // content empty, which ReadReport treats like a missing file if it is the main one.
        content.resize(qMax<qsizetype>(0, zip_fread(file, content.data(), status.size)));
        zip_fclose(file);
        files.insert(QString::fromUtf8(status.name), content);
    }
    // Nothing was changed, so the archive is dropped without writing; this frees the source as
    // well.
    zip_discard(zip);
    return files;
}

// Text that is no number, empty text included, counts as 0, so a missing payment member reads as
// nothing due or paid.
Money Amount(const QString &text)
{
    return Money::FromDouble(text.toDouble());
}

// Adds one file to the report in a single pass. An element that ends in Mx or mx opens a row, and
// the personal elements after it go to the row opened last. The order of the branches matters,
// because some names would fit more than one.
void ReadFile(const QByteArray &text, Report &report)
{
    constexpr std::pair<QByteArrayView, QString Report::Person::*> personal[] = {{"zrrdah", &Report::Person::archive},
                                                                                 {"nsrxm", &Report::Person::name},
                                                                                 {"xm", &Report::Person::name},
                                                                                 {"sfzjhm", &Report::Person::document},
                                                                                 {"sdxmdm", &Report::Person::item}};
    // A row's name stands in its opening and its closing tag, hence the half. This is just an
    // estimate to save reallocations.
    report.persons.reserve(report.persons.size() + text.count("Mx>") / 2);
    // Keyed by views to spare a QString for each amount; the names are converted once, in the last
    // loop, and the views have to stay valid until then.
    QHash<QByteArrayView, Money> sums;
    for (ReportText xml(text); xml.Next();) {
        const QByteArrayView name = xml.Name();
        if (xml.ElementKind() == ReportText::End)
            continue;
        const auto member = std::ranges::find(personal, name, [](const auto &each) { return each.first; });
        if (name.endsWith("Mx") || name.endsWith("mx")) {
            // Rows of other tables open a person too, but don't count as rows of the report.
            report.rows += name.endsWith("bgbMx") || name.endsWith("LjMx");
            report.persons.append(Report::Person());
        } else if (name == "kjywrdjxh") {
            report.djxh = xml.Text();
        } else if (name == "skssqq") {
            report.firstDays.insert(xml.Text());
        } else if (member != std::end(personal) && !report.persons.isEmpty()) {
            report.persons.last().*(member->second) = xml.Text();
        } else if (name == "bz" || name == "gpmc") { // restricted shares have no remark, but the stock's name
            // The line break keeps two neighbouring remarks from forming a word that
            // ReceiveDeclaration looks for.
            const QString remark = xml.Text();
            report.remarks += remark + u'\n';
            if (!report.persons.isEmpty())
                report.persons.last().remark = remark;
        } else if (name.startsWith("hj")) {
            // Filed under the name that the rows use, so that CheckReport can compare them: hjKjse
            // becomes kjse. This has to come before the branch for rows, since hjkjse also ends in
            // se: rows of 100 and 50 with a total of 150 would otherwise add up to 300.
            report.totals[QString::fromLatin1(name.sliced(2)).toLower()] = xml.Amount();
        } else if (name == "ynssdehj" || name == "kjsehj") {
            // The same for names with hj at the end: ynssdehj becomes ynssde.
            report.totals[QString::fromLatin1(name.chopped(2))] = xml.Amount();
        } else if (name.endsWith("se") || name.endsWith("sre") || name.endsWith("ssde")) {
            sums[name] += xml.Amount();
        }
    }
    // Adds to what earlier files gave, which is why ReadReport has to put the main file's sums
    // back.
    for (auto sum = sums.cbegin(); sum != sums.cend(); ++sum)
        report.sums[QString::fromLatin1(sum.key())] += *sum;
}

Report ReadReport(const QMap<QString, QByteArray> &files, const QString &mainFile)
{
    if (files.value(mainFile).isEmpty())
        throw Refusal(QStringLiteral("申报报文中缺少主表【%1】。").arg(mainFile));
    Report report;
    // The main file has to come first, because its sums and rows are copied before the schedules
    // add theirs. Persons, first days and remarks go on gathering from the schedules.
    ReadFile(files[mainFile], report);
    const auto sums = report.sums;
    const int rows = report.rows;
    for (auto file = files.begin(); file != files.end(); ++file) {
        if (file.key() != mainFile)
            ReadFile(*file, report);
    }
    report.sums = sums; // schedules have amounts of their own under the same names,
    report.rows = rows; // and rows
    return report;
}

QJsonObject PersonOf(Store &store, const QString &djxh, const QString &archive)
{
    return store.Get(QStringLiteral("person"), djxh + QLatin1Char('/') + archive);
}

QString MainFile(const QString &kind)
{
    // A kind that isn't known stands in the file name itself: kind K gives TaxMLBd_K.xml.
    const ReportKind *const report = FindReportKind(kind);
    return QStringLiteral("TaxMLBd_%1.xml").arg(report ? QString::fromLatin1(report->layout->file) : kind);
}

// What is owed by the report's own totals.
Money TaxOf(const Report &report)
{
    // ybtse goes first wherever the report gives it, even as 0. With neither total, nothing is
    // owed.
    return report.totals.value(report.totals.contains("ybtse") ? QStringLiteral("ybtse") : QStringLiteral("kjse"));
}

// Works out the tax of restricted shares once more.
QString CheckShares(const QByteArray &text)
{
    const auto percent = [](Money amount, int share) {
        return Money::FromCount(amount.Count() * share / 100).Rounded();
    };
    QXmlStreamReader xml(text);
    ReportRow row;
    // The number goes up after a row has passed, so on an error it is the failing row's place
    // among the share rows, counted from 1.
    for (int number = 1; !xml.atEnd();) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"xsgzrsdkjgrsdsbgbMx")
            continue;
        ReadReportRow(xml, ReportMember::Shares, row);
        const Money income = row.Amount("zrsre");
        const Money proved = row.Amount("xsgyz") + row.Amount("hlsf");
        const Money deducted = row.Amount("xj");
        // Deductions above the income give 0 and not a negative amount.
        const Money taxable = std::max(Money(), income - deducted);
        // The deduction has to equal the proved costs, or 15 percent of the income if none are
        // proved. With an income of 1000 and nothing proved, 150 is deducted, 850 is taxable and
        // the tax is 170.
        const bool isDeducted = deducted == proved || (proved.IsZero() && deducted == percent(income, 15));
        if (!isDeducted || row.Amount("ynssde") != taxable || row.Amount("kjse") != percent(taxable, 20))
            return QStringLiteral("第%1行的应纳税所得额或扣缴税额计算有误。").arg(number);
        ++number;
    }
    return {};
}

// What is wrong with a report that arrived well.
QString CheckReport(const Call &call, Report &report)
{
    if (report.djxh != call.Text("djxh") || report.firstDays != QSet<QString>{call.Text("skssqq")})
        return QStringLiteral("申报报文与申报信息不一致。");
    // Sums for which the report gives no total are passed over. Both sides are rounded before
    // comparing, so smaller fractions in the rows do no harm.
    for (auto sum = report.sums.begin(); sum != report.sums.end(); ++sum) {
        const Money total = report.totals.value(sum.key());
        if (report.totals.contains(sum.key()) && sum->Rounded() != total.Rounded())
            return QStringLiteral("合计【%1】的金额【%2】与明细之和【%3】不一致。")
                .arg(sum.key(), total.ToText(), sum->ToText());
    }
    for (Report::Person &person : report.persons) {
        // A group row has no archive number and so no stored person to compare with.
        if (person.archive.isEmpty())
            continue;
        const QJsonObject known = PersonOf(call.store, report.djxh, person.archive);
        if (known.isEmpty())
            return QStringLiteral("档案号为【%1】的人员未报送，请先报送人员信息。").arg(person.archive);
        // A name or document that the row leaves out is not held against it; one that is given has
        // to match the stored person.
        const bool isOther = (!person.name.isEmpty() && person.name != known["XM"].toString())
            || (!person.document.isEmpty() && person.document != known["ZZHM"].toString());
        if (isOther)
            return QStringLiteral("档案号为【%1】的人员与报送的姓名或证件号码不一致。").arg(person.archive);
        // The reason why the report isn't const here: ReceiveDeclaration later picks rows by this
        // mark.
        person.isWageAfterLeaving = person.item == u"0101" && LeftBefore(known, call.Text("skssqq"));
    }
    return {};
}

// All that a report says of each person, by archive number; where a row stands doesn't matter.
QMap<QString, QStringList> RowsByPerson(const QByteArray &report)
{
    QMap<QString, QStringList> rows;
    QXmlStreamReader xml(report);
    QString row;
    QString archive;
    while (!xml.atEnd()) {
        const auto token = xml.readNext();
        const bool isRow = xml.name().endsWith(u"Mx");
        if (token == QXmlStreamReader::StartElement && isRow) {
            row.clear();
            archive.clear();
        } else if (token == QXmlStreamReader::EndElement && isRow) {
            rows[archive].append(row);
        } else if (token == QXmlStreamReader::StartElement && xml.name() == u"zrrdah") {
            // Reads past the closing tag, so the archive number becomes the key and stays out of
            // the row's text.
            archive = xml.readElementText();
        } else if (token == QXmlStreamReader::Characters) {
            // The line break keeps values apart: 1 and 23 would otherwise look the same as 12 and
            // 3.
            row += xml.text().toString() + u'\n';
        }
    }
    for (QStringList &texts : rows) {
        // Takes off the first line, so that a row which merely moved still compares equal: 7, 300,
        // 60 becomes 300, 60.
        for (QString &text : texts)
            text = text.section(u'\n', 1); // behind its number
        // Sorted, so that two rows of one person may change places without counting as a change.
        texts.sort();
    }
    return rows;
}

// Who has settled the year can't be changed in its last month.
QString FindSettledPerson(const Call &call, const QByteArray &before, const QByteArray &after)
{
    const auto former = RowsByPerson(before);
    const auto amended = RowsByPerson(after);
    // Archives from both reports are needed: someone added or deleted is missing on one side, and
    // the empty list there differs from the rows on the other.
    QStringList archives = former.keys() + amended.keys();
    archives.removeDuplicates();
    for (const QString &archive : archives) {
        const QJsonObject person = PersonOf(call.store, call.Text("djxh"), archive);
        if (HasSettledYear(person) && former.value(archive) != amended.value(archive))
            return QStringLiteral("【%1】已办理年度汇算申报，不能修改、删除或新增其申报信息。")
                .arg(person["XM"].toString());
    }
    return {};
}

QString Now()
{
    return Clock::Now().toString(u"yyyy-MM-dd hh:mm:ss");
}

// The key of the current entry. An amendment finds its predecessor by it and a withdrawal removes
// it, so these four members must not change once a declaration is stored.
QString ReportKey(const QJsonObject &declaration)
{
    return declaration["djxh"].toString() + u'/' + declaration["ywlxDm"].toString() + u'/'
        + declaration["skssqq"].toString() + u'/' + declaration["bmbh"].toString();
}

QJsonObject FindDeclaration(Store &store, const QString &sblsh)
{
    return store.Get(QStringLiteral("declaration"), sblsh);
}

// The one that the request names, unless it is another company's.
QJsonObject OwnDeclaration(const Call &call)
{
    const QJsonObject declaration = FindDeclaration(call.store, call.Text("sblsh"));
    // Callers get the same empty object for an unknown declaration and for another company's, so
    // the answer doesn't tell them apart.
    return declaration["djxh"] == call.company ? declaration : QJsonObject();
}

void PutDeclaration(Store &store, const QJsonObject &declaration)
{
    // Filed with djxh as well, by which OpenObligations lists a company's declarations.
    store.Put(QStringLiteral("declaration"), declaration["sblsh"].toString(), declaration["djxh"].toString(),
              declaration);
}

// The declaration that holds for the report's company, kind, month and department.
QJsonObject CurrentDeclaration(Store &store, const QString &key)
{
    // The current entry holds just the sblsh, so a change of the declaration needs no second copy
    // kept in step.
    return FindDeclaration(store, store.Get(QStringLiteral("current"), key)["sblsh"].toString());
}

// What is left to pay after an amendment is what the new declaration says less what has been paid.
void ChargeTax(Store &store, const QJsonObject &declaration, Money due, const QString &formerSbxh)
{
    // Paid entries (A2) move over from the former payment and lower what is due; its other entries
    // are dropped. With 100 paid and a new tax of 130, the 100 stays and an A1 entry of 30 is
    // added. With a new tax of 80, no A1 entry is added and ybtye becomes -20, which Overpaid
    // reads.
    QJsonArray entries;
    for (const QJsonValue &entry : store.Get(QStringLiteral("payment"), formerSbxh)["spList"].toArray()) {
        if (entry["jsztDm"] != QStringLiteral("A2"))
            continue;
        entries << entry;
        due -= Amount(entry["sjje"].toString());
    }
    // The entries must have been read before this, as the former record is their source.
    store.Remove(QStringLiteral("payment"), formerSbxh);
    // Without tax and without earlier payments the list stays empty, and DeclarationFeedback then
    // answers N for sfxyjk.
    if (due > Money())
        entries << QJsonObject{{"jsztDm", "A1"}, {"sjje", due.ToText()}};
    const QString sbxh = declaration["sbxh"].toString();
    store.Put(QStringLiteral("payment"), sbxh, declaration["djxh"].toString(),
              {{"djxh", declaration["djxh"]},
               {"sbxh", sbxh},
               {"sblx", declaration["sblx"]},
               {"ybtse", declaration["ybtse"]},
               {"ybtye", due.ToText()},
               {"spList", entries},
               {"ywlxDm", declaration["ywlxDm"]},
               {"skssqq", declaration["skssqq"]}});
}

} // namespace

// A report has one of these sums.
static Money IncomeOf(const Report &report)
{
    for (const char *name : {"bqsre", "sre", "zrsre"}) {
        if (const auto sum = report.sums.find(QLatin1String(name)); sum != report.sums.end())
            return *sum;
    }
    return {};
}

// The same submission may come twice when its answer got lost; it counts once.
Answer ReceiveDeclaration(const Call &call)
{
    const QString yblsh = call.Text("yblsh");
    // Failed declarations leave a submission too, so trying again after a failure takes a new
    // yblsh. A Refusal is thrown before anything is put under the yblsh, which can then be sent
    // again.
    if (!call.store.Get(QStringLiteral("submission"), yblsh).isEmpty())
        return {};
    // Ten digits with leading zeros: number 42 gives the sblsh SB310000000042 and the sbxh
    // 10213100000000000042.
    const QString number =
        QString::number(call.store.NextNumber(QStringLiteral("declaration"))).rightJustified(10, u'0');
    QJsonObject declaration = {{"sblsh", QStringLiteral("SB31") + number},
                               {"sbxh", QStringLiteral("1021310000") + number},
                               {"sbsj", Now()},
                               {"jyqdDm", "13"},
                               {"jyqdmc", "客户端"}};
    // These have to be in place before ReportKey and the comparison with ysblsh below, which read
    // them from the declaration.
    for (const char *member : {"djxh", "yblsh", "sblx", "ysblsh", "bmbh", "skssqq", "skssqz", "swjgDm", "ywlxDm"})
        declaration[QLatin1StringView(member)] = call.Text(member);

    if (QDate::fromString(call.Text("skssqq"), Qt::ISODate) > Clock::Today())
        throw Refusal(QStringLiteral("该税款所属月份尚未开始，不能申报。"));

    const QJsonObject former = CurrentDeclaration(call.store, ReportKey(declaration));
    const bool isAmendment = call.Text("sblx") == u"1";
    // Failed and withdrawn declarations are not current, so they don't stand in the way of a new
    // one.
    if (!isAmendment && !former.isEmpty())
        throw Refusal(QStringLiteral("该税款所属月份已有申报成功的记录，请勿重复申报。"));
    // Just the current declaration can be amended, not one that was amended before. If there is
    // none, its sblsh is undefined and differs as well.
    if (isAmendment && former["sblsh"] != declaration["ysblsh"])
        throw Refusal(QStringLiteral("未查询到需要更正的申报记录。"));
    // ChargeTax will remove the former payment record, so no order may still be open on it.
    if (isAmendment && !UnfinishedPayment(call.store, former["sbxh"].toString()).isEmpty())
        throw Refusal(OpenOrder);

    const QByteArray archive = QByteArray::fromBase64(call.Text("ywbw").toLatin1());
    const QMap<QString, QByteArray> files = Unpack(archive);
    const QString mainFile = MainFile(call.Text("ywlxDm"));
    Report report = ReadReport(files, mainFile);
    // From here on an error no longer refuses the call: it is stored with the declaration as
    // Failed, and the client learns of it by asking for feedback. The first error found is the one
    // kept, and later checks are skipped.
    QString error = CheckReport(call, report);
    if (error.isEmpty() && call.Text("ywlxDm") == u"A061005002")
        error = CheckShares(files[mainFile]);
    // What an office answers besides can be tried by a remark in any row.
    if (error.isEmpty() && report.remarks.contains(QStringLiteral("退回申报")))
        error = QStringLiteral("申报内容有误，已退回。");
    // Characters 5 and 6 of yyyy-MM-dd are the month.
    const bool isLastMonth = call.Text("skssqq").mid(5, 2) == u"12";
    if (error.isEmpty() && isAmendment && isLastMonth && call.Text("ywlxDm") == u"A061005019")
        error = FindSettledPerson(call, MainReport(call.store, former), files[mainFile]);
    // The first two requests for feedback are put off and the third gets the result.
    declaration["delays"] = report.remarks.contains(QStringLiteral("稍后反馈")) ? 2 : 0;
    declaration["state"] = error.isEmpty() ? Valid : Failed;
    declaration["fkxx"] = error.isEmpty() ? QStringLiteral("申报成功。") : error;
    declaration["rows"] = report.rows;
    declaration["sre"] = IncomeOf(report).ToText();
    declaration["ybtse"] = TaxOf(report).ToText();
    PutDeclaration(call.store, declaration);
    call.store.Put(QStringLiteral("submission"), yblsh, {}, {{"sblsh", declaration["sblsh"]}});
    call.store.Put(QStringLiteral("report"), declaration["sblsh"].toString(), {}, {{"ywbw", call.Text("ywbw")}});
    // A failed amendment ends here, so the former declaration stays current and its payment is
    // untouched.
    if (!error.isEmpty())
        return {};

    // Replaces the entry of the former declaration, if there was one, since both have the same
    // key.
    call.store.Put(QStringLiteral("current"), ReportKey(declaration), {}, {{"sblsh", declaration["sblsh"]}});
    ChargeTax(call.store, declaration, TaxOf(report), former["sbxh"].toString());
    if (isAmendment) {
        QJsonObject amended = former;
        amended["state"] = Amended;
        PutDeclaration(call.store, amended);
    }
    QList<DeclaredRow> rows;
    for (const Report::Person &person : std::as_const(report.persons)) {
        // Needs the mark set by CheckReport; the remaining rows are not passed on to ReactTo.
        if (person.isWageAfterLeaving || person.remark.contains(QStringLiteral("申诉")))
            rows << DeclaredRow{person.archive, person.remark, person.isWageAfterLeaving};
    }
    ReactTo(call.store, declaration, rows, TaxOf(report) > Money());
    return {};
}

Answer DeclarationFeedback(const Call &call)
{
    const QJsonObject submission = call.store.Get(QStringLiteral("submission"), call.Text("yblsh"));
    QJsonObject declaration = FindDeclaration(call.store, submission["sblsh"].toString());
    if (declaration.isEmpty())
        return {QStringLiteral("10043"), QStringLiteral("未收到该笔申报，请重新报送。")};
    // The count goes down in the store with each request, from 2 to 1 to 0, so asking is what
    // moves the declaration on.
    if (const int delays = declaration["delays"].toInt(); delays > 0) {
        declaration["delays"] = delays - 1;
        PutDeclaration(call.store, declaration);
        return {QStringLiteral("10042"), QStringLiteral("申报正在处理，请稍后获取反馈。")};
    }
    if (declaration["state"] == Failed)
        return {QStringLiteral("10043"), declaration["fkxx"].toString()};
    if (declaration["state"] == Withdrawn)
        return {QStringLiteral("10043"), QStringLiteral("该笔申报已作废，请重新申报。")};
    const QJsonObject payment = call.store.Get(QStringLiteral("payment"), declaration["sbxh"].toString());
    // An amended declaration gets this far too. ChargeTax has removed its payment, so sfxyjk is N
    // for it.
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
    const QJsonObject declaration = OwnDeclaration(call);
    const QString state = declaration["state"].toString();
    const int number = state == Withdrawn ? 3 : state == Valid ? 1 : 0;
    return QJsonObject{{"djxh", call.Text("djxh")}, {"sblsh", call.Text("sblsh")}, {"sbjlzt", QString::number(number)}};
}

// An amendment that lowers the tax leaves more paid than is due.
static QString Overpaid(Store &store, const QString &sbxh)
{
    // The balance falls below zero through ChargeTax alone: 100 paid against 80 due leaves -20,
    // and the message names 20.
    const Money due = Amount(store.Get(QStringLiteral("payment"), sbxh)["ybtye"].toString());
    return due < Money() ? QStringLiteral("已多缴税款%1元，请前往办税服务厅办理退税。").arg((Money() - due).ToText())
                         : QString();
}

Answer VoidDeclaration(const Call &call)
{
    QJsonObject declaration = OwnDeclaration(call);
    const QString sbxh = declaration["sbxh"].toString();
    const QJsonArray entries = call.store.Get(QStringLiteral("payment"), sbxh)["spList"].toArray();
    const bool isPaid = std::any_of(entries.begin(), entries.end(),
                                    [](const QJsonValue &entry) { return entry["jsztDm"] == QStringLiteral("A2"); });
    QString error;
    // This comes first because an unknown declaration, or another company's, is empty here: it has
    // no state and ends with this message.
    if (declaration["state"] != Valid)
        error = QStringLiteral("该申报记录不是有效的申报记录，不能作废。");
    else if (isPaid)
        error = QStringLiteral("该申报记录已缴款，不能作废。") + Overpaid(call.store, sbxh);
    else if (!UnfinishedPayment(call.store, sbxh).isEmpty())
        error = OpenOrder;
    if (error.isEmpty()) {
        declaration["state"] = Withdrawn;
        declaration["zfsj"] = Now();
        PutDeclaration(call.store, declaration);
        call.store.Remove(QStringLiteral("payment"), sbxh);
        // Without the current entry the same month can be declared again. The declaration itself
        // stays, so that DeclarationState can answer 3.
        call.store.Remove(QStringLiteral("current"), ReportKey(declaration));
    }
    return QJsonObject{{"djxh", call.company},
                       {"sblsh", call.Text("sblsh")},
                       {"zfjg", error.isEmpty() ? "1" : "0"},
                       {"errorMessage", error}};
}

Answer YearSettlements(const Call &call)
{
    QJsonArray answers;
    for (const QJsonValue &archive : call.body["zrrdahList"].toArray()) {
        const QJsonObject person = PersonOf(call.store, call.company, archive.toString());
        // An unknown person gets an entry as well: the answers carry no archive number, so they
        // have to match the request by position.
        if (person.isEmpty())
            answers << QJsonObject{{"code", "CXSB"}, {"message", "未查询到该人员的登记信息。"}};
        else
            answers << QJsonObject{{"code", HasSettledYear(person) ? "YSB" : "WSB"}, {"message", ""}};
    }
    return answers;
}

// The archive is stored as it arrived, in Base64, so it is unpacked anew on each call. The result
// is empty if the archive has no file of the expected name.
QByteArray MainReport(Store &store, const QJsonObject &declaration)
{
    const QString report = store.Get(QStringLiteral("report"), declaration["sblsh"].toString())["ywbw"].toString();
    return Unpack(QByteArray::fromBase64(report.toLatin1())).value(MainFile(declaration["ywlxDm"].toString()));
}

Answer PaymentState(const Call &call)
{
    const QJsonObject payment = call.store.Get(QStringLiteral("payment"), call.Text("sbxh"));
    // Another company's payment is refused in the same words as one that doesn't exist.
    if (payment.isEmpty() || payment["djxh"] != call.company)
        throw Refusal(QStringLiteral("未查询到该笔申报的缴款信息。"));
    return payment;
}

// To withhold is one duty, whatever kinds of income the month had.
Answer OpenObligations(const Call &call)
{
    QJsonArray due;
    for (const QJsonValue &tax : call.store.Get(QStringLiteral("company"), call.company)["taxes"].toArray())
        due << QJsonObject{{"zspmDm", tax["zspmDm"]}, {"zspmMc", tax["zspm"]}};
    // Neither a declaration nor its payment names a zspmDm, so unpaid tax is put under the first
    // of the company's taxes.
    const QJsonValue first = due.first()["zspmDm"];
    bool isDeclared = false;
    QJsonArray unpaid;
    for (const QJsonObject &declaration : call.store.List(QStringLiteral("declaration"), call.company)) {
        // Failed, amended and withdrawn declarations stay in the store and have to be passed over
        // here.
        if (declaration["state"] != Valid || declaration["skssqq"] != call.Text("skssqq"))
            continue;
        isDeclared = true;
        const QJsonObject payment = call.store.Get(QStringLiteral("payment"), declaration["sbxh"].toString());
        // A balance of 0, or one below zero after an amendment, is not unpaid.
        if (Amount(payment["ybtye"].toString()) > Money())
            unpaid << QJsonObject{{"zspmDm", first}, {"ybtye", payment["ybtye"]}};
    }
    // One valid declaration of the month, of whatever kind, marks the whole list as declared.
    return QJsonObject{{"ysbxxlb", due}, {"yisbxxlb", isDeclared ? due : QJsonArray()}, {"yjsxxlb", unpaid}};
}
