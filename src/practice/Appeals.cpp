#include "Appeals.h"

#include "Clock.h"
#include "Payments.h"
#include "Persons.h"
#include "Reports.h"
#include "Services.h"
#include "frame/Base64.h"

#include <QJsonDocument>
#include <QMap>
#include <QSet>

static const QString Appeal = QStringLiteral("appeal"), Task = QStringLiteral("task"), Proof = QStringLiteral("proof"),
                     Objection = QStringLiteral("objection");
static const QString Notice = QStringLiteral("notice"), PaymentDue = QStringLiteral("缴款期限提醒");
static const QString Income = QStringLiteral("10"), Employment = QStringLiteral("30"); // what an appeal is about
static const QString Open = QStringLiteral("20"), Closed = QStringLiteral("60"), Withdrawn = QStringLiteral("80");
static const QString InWork = QStringLiteral("15"), Finished = QStringLiteral("32"); // a task

static QString Text(const QJsonObject &object, const char *member)
{
    return object[QLatin1StringView(member)].toString();
}

static QString Now()
{
    return Clock::Now().toString(u"yyyy-MM-dd hh:mm:ss");
}

// At the end of a day.
static QString DaysOn(int days)
{
    return Clock::Today().addDays(days).toString(Qt::ISODate) + QStringLiteral(" 23:59:59");
}

static QString NewNumber(Store &store, const QString &kind)
{
    return QStringLiteral("31%1").arg(store.NextNumber(kind), 10, 10, QLatin1Char('0'));
}

static void PutAppeal(Store &store, const QJsonObject &appeal)
{
    store.Put(Appeal, Text(appeal, "zyssxh"), Text(appeal, "djxh"), appeal);
}

static void PutTask(Store &store, const QJsonObject &task)
{
    store.Put(Task, Text(task, "rwxh"), Text(task, "djxh"), task);
}

static void NotifyOfTask(Store &store, const QJsonObject &task, const char *type, const QString &title,
                         const QString &text)
{
    Notify(store, Text(task, "djxh"), type, title, text, {{"rwxh", task["rwxh"]}, {"nsrdah", task["djxh"]}});
}

// The office in charge of a company.
static QJsonObject OfficeOf(Store &store, const QString &company)
{
    const QString code = Text(store.Get(QStringLiteral("company"), company), "ZGSWSKFJ_DM");
    return {{"code", code}, {"name", store.Get(QStringLiteral("office"), code)["name"]}};
}

static QJsonObject NewTask(Store &store, const QString &company, const char *kind)
{
    const QString number = NewNumber(store, Task);
    return {{"rwxh", number},
            {"djxh", company},
            {"nsrdah", company},
            {"kind", kind},
            {"rwdh", QStringLiteral("RW") + number},
            {"rwzt", InWork},
            {"rwbjqx", DaysOn(30)},
            {"bjqx", DaysOn(30)},
            {"zgswry", OfficeOf(store, company)["name"]}};
}

// Whether a person has to agree to the company's declarations, and from when an agreement counts.
static void Object(Store &store, const QJsonObject &appeal, const QString &since)
{
    store.Put(Objection, Text(appeal, "djxh") + u'/' + Text(appeal, "zrrdah"), Text(appeal, "djxh"),
              {{"zrrdah", appeal["zrrdah"]}, {"sssj", appeal["sssj"]}, {"sshfrq", since}});
}

static void DropObjection(Store &store, const QString &company, const QString &archive)
{
    store.Remove(Objection, company + u'/' + archive);
}

static QJsonObject OpenAppealOf(Store &store, const QString &company, const QString &archive)
{
    for (const QJsonObject &appeal : store.List(Appeal, company)) {
        if (appeal["zrrdah"] == archive && appeal["ssztDm"] == Open)
            return appeal;
    }
    return {};
}

static Money IncomeOf(const ReportRow &row)
{
    for (const char *element : {"bqsre", "sre", "zrsre"}) {
        if (const Money income = row.Amount(element); !income.IsZero())
            return income;
    }
    return {};
}

// Every row of the person, in the form of an appeal's lines and of a verification's.
static void ReadRows(Store &store, const QJsonObject &declaration, QJsonObject &appeal)
{
    const QString archive = Text(appeal, "zrrdah");
    const QJsonObject person = store.Get(QStringLiteral("person"), Text(appeal, "djxh") + u'/' + archive);
    QJsonArray lines, incomes;
    for (const ReportRow &row : RowsOfPerson(store, declaration, {archive})) {
        lines << QJsonObject{{"ssmxxh", Text(appeal, "zyssxh") + QString::number(lines.size() + 1)},
                             {"sbrq", Text(declaration, "sbsj").left(10)},
                             {"sdxmMc", row.Text("sdxmmc")},
                             {"skssq", Text(declaration, "skssqq").left(7)},
                             {"sre", IncomeOf(row).ToText()},
                             {"czbz", QString()}};
        incomes << QJsonObject{{"gj", row.Text("gjhdqmc")},
                               {"nsrsbh", person["NSRSBH"]},
                               {"sdxm", row.Text("sdxmmc")},
                               {"sfzjhm", row.Text("sfzjhm")},
                               {"sfzjlx", row.Text("sfzjlxmc")},
                               {"skssqq", declaration["skssqq"]},
                               {"skssqz", declaration["skssqz"]},
                               {"sre", IncomeOf(row).ToText()},
                               {"ssclrq", Text(appeal, "ssrq")},
                               {"xm", row.Text("nsrxm")},
                               {"zrrdah", archive}};
        appeal["ssrSfzjlxMc"] = row.Text("sfzjlxmc");
    }
    appeal["lines"] = Text(appeal, "sssxDm") == Income ? lines : QJsonArray();
    appeal["incomes"] = incomes;
    appeal["sblsh"] = declaration["sblsh"];
}

// A person has one open appeal; to appeal again renews what it is about, until the company has answered.
static void Lodge(Store &store, const QJsonObject &declaration, const QString &archive, const QString &matter)
{
    const QString company = Text(declaration, "djxh");
    const bool isIncome = matter == Income;
    QJsonObject appeal = OpenAppealOf(store, company, archive);
    const bool isNew = appeal.isEmpty();
    if (!isNew && appeal.contains("fksj"))
        return;
    if (isNew) {
        const QJsonObject person = store.Get(QStringLiteral("person"), company + u'/' + archive);
        appeal = {{"zyssxh", NewNumber(store, Appeal)},
                  {"djxh", company},
                  {"zrrdah", archive},
                  {"ssztDm", Open},
                  {"ssrXm", person["XM"]},
                  {"ssrSfzjhm", person["ZZHM"]},
                  {"lzrq", QString()}};
    }
    appeal["sssj"] = Now();
    appeal["ssrq"] = Text(appeal, "sssj").left(10);
    appeal["xqfkrq"] = DaysOn(15);
    appeal["sssxDm"] = matter;
    appeal["sssxMc"] = isIncome ? QStringLiteral("收入") : QStringLiteral("任职受雇");
    appeal["sslxMc"] = isIncome ? QStringLiteral("未取得该笔收入") : QStringLiteral("未在该单位任职受雇");
    appeal["sslxDm"] = isIncome ? QStringLiteral("1001") : QStringLiteral("3001");
    appeal["bcsm"] = isIncome ? QStringLiteral("请核实单位申报的收入。") : QStringLiteral("本人不在该单位工作。");
    ReadRows(store, declaration, appeal);
    PutAppeal(store, appeal);
    const QJsonObject former = store.Get(Objection, company + u'/' + archive);
    Object(store, appeal, Text(former, "sshfrq"));
    if (isNew)
        Notify(store, company, "ZYSS", QStringLiteral("%1对您单位提起了异议申诉").arg(Text(appeal, "ssrXm")),
               QStringLiteral("请在限期反馈日期前核实并反馈。"),
               {{"zyssxh", appeal["zyssxh"]}, {"kjdswjgDm", OfficeOf(store, company)["code"]}});
}

// Ends the appeal's line in an inquiry; the inquiry ends with the last of them.
static void EndLine(Store &store, const QJsonObject &appeal, const char *state)
{
    for (QJsonObject task : store.List(Task, Text(appeal, "djxh"))) {
        QJsonArray lines = task["lines"].toArray();
        bool isOpen = false;
        for (qsizetype index = 0; index < lines.size(); ++index) {
            QJsonObject line = lines[index].toObject();
            if (line["zyssxh"] == appeal["zyssxh"] && line["fxsfxc"] == QStringLiteral("1"))
                line["fxsfxc"] = QLatin1StringView(state);
            isOpen |= line["fxsfxc"] == QStringLiteral("1");
            lines[index] = line;
        }
        if (lines.isEmpty() || lines == task["lines"].toArray())
            continue;
        task["lines"] = lines;
        task["rwzt"] = isOpen ? InWork : Finished;
        PutTask(store, task);
    }
}

static void Withdraw(Store &store, const QString &company, const QString &archive)
{
    DropObjection(store, company, archive);
    QJsonObject appeal = OpenAppealOf(store, company, archive);
    if (appeal.isEmpty())
        return;
    appeal["ssztDm"] = Withdrawn;
    PutAppeal(store, appeal);
    EndLine(store, appeal, "2");
}

// The person was right: he decides from now on, and the company's own tax is looked into.
static void Admit(Store &store, QJsonObject &appeal)
{
    appeal["ssztDm"] = Closed;
    Object(store, appeal, Now());
    QJsonObject task = NewTask(store, Text(appeal, "djxh"), "QYSDSHC");
    task["ydxxList"] = appeal["incomes"];
    task["ssnd"] = Text(appeal["incomes"][0].toObject(), "skssqq").left(4);
    task["rwfs"] = QStringLiteral("自查整改");
    PutTask(store, task);
    NotifyOfTask(store, task, "QYSDSHC", QStringLiteral("请核查%1年度企业所得税税前扣除").arg(Text(task, "ssnd")),
                 QStringLiteral("以下人员的异议申诉属实。请核查相关支出是否已在企业所得税税前扣除，并说明整改情况。"));
}

static void AskForFeedback(Store &store, QJsonObject &appeal)
{
    appeal["fxmxxh"] = NewNumber(store, QStringLiteral("feedback"));
    appeal["pcxh"] = QStringLiteral("PC") + Clock::Today().toString(u"yyyyMMdd");
    appeal["xqfkrq"] = DaysOn(15);
    Notify(store, Text(appeal, "djxh"), "ZYSSFX", QStringLiteral("请就%1的异议申诉补充反馈").arg(Text(appeal, "ssrXm")),
           QStringLiteral("税务机关正在核实该申诉，请补充反馈。"),
           {{"fxmxxh", appeal["fxmxxh"]}, {"pcxh", appeal["pcxh"]}});
}

// Appeals that wait for proof stand together in one inquiry.
static void AskForProof(Store &store, const QJsonObject &appeal)
{
    const QString company = Text(appeal, "djxh");
    QJsonObject task;
    for (const QJsonObject &other : store.List(Task, company)) {
        if (other["kind"] == QStringLiteral("XSXZ") && other["rwzt"] == InWork)
            task = other;
    }
    if (task.isEmpty()) {
        task = NewTask(store, company, "XSXZ");
        task["fxzt"] = QStringLiteral("异议申诉核实");
    }
    QJsonObject line{{"fxsfxc", "1"},
                     {"xsczmcl", QStringLiteral(R"(["劳动合同","工资发放凭证"])")},
                     {"ysczmcl", "null"},
                     {"bz", "null"}};
    for (const char *member : {"fxmxxh", "pcxh", "zyssxh", "zrrdah", "ssrXm", "ssrSfzjlxMc", "ssrSfzjhm", "sssxDm",
                               "sssxMc", "sslxDm", "sslxMc", "ssrq"})
        line[QLatin1StringView(member)] = appeal[QLatin1StringView(member)];
    QJsonArray lines = task["lines"].toArray();
    lines << line;
    task["lines"] = lines;
    PutTask(store, task);
    NotifyOfTask(store, task, "XSXZ", QStringLiteral("请提供异议申诉的证明材料"),
                 QStringLiteral("请逐条上传证明材料，以便税务机关核实。"));
}

// One for all that is due. It comes up anew with the first declaration of a month that leaves something to pay.
static void RemindOfPayment(Store &store, const QJsonObject &declaration)
{
    const QString company = Text(declaration, "djxh"), month = Text(declaration, "skssqq");
    const QString id = company + u'/' + month, reminder = QStringLiteral("reminder");
    if (!store.Get(reminder, id).isEmpty())
        return;
    store.Put(reminder, id, company, {{"skssqq", month}});
    for (const QJsonObject &notice : store.List(Notice, company)) {
        if (notice["ywkzzd"]["subTitle"] == PaymentDue)
            store.Remove(Notice, NoticeKey(notice["xxid"].toInteger()));
    }
    Notify(store, company, "TZGG", {}, {}, {{"subTitle", PaymentDue}, {"isTop", "1"}});
}

bool Update(Store &store, const QString &company, QJsonObject &notice)
{
    if (notice.value("ywkzzd")["subTitle"] != PaymentDue)
        return true;
    const QStringList months = MonthsToPay(store, company);
    if (months.isEmpty())
        return false;
    QString text;
    for (const QString &month : months) {
        text +=
            QStringLiteral("<p>您单位%1的个人所得税扣缴申报有应缴税款，请在%2前（含当日）缴款，逾期将加收滞纳金。</p>")
                .arg(month.left(7), PaymentDeadline(month).toString(Qt::ISODate));
    }
    const QString name = months.first().left(7);
    notice["xxbt"] = (months.size() == 1 ? name : QStringLiteral("%1等%2个月").arg(name).arg(months.size()))
        + QStringLiteral("个人所得税缴款提醒");
    notice["xxnr"] = Base64EncodeString(text.toUtf8());
    return true;
}

bool LeftBefore(const QJsonObject &person, const QString &month)
{
    const QString day = Text(person, "LZRQ").left(10);
    return day > u"1900" && day < month;
}

void ReactTo(Store &store, const QJsonObject &declaration, const QList<DeclaredRow> &rows, bool owesTax)
{
    const QString company = Text(declaration, "djxh");
    bool isDoubtful = false;
    QMap<QString, QString> remarks; // of a person's rows
    for (const DeclaredRow &row : rows) {
        isDoubtful |= row.isWageAfterLeaving;
        if (!row.archive.isEmpty())
            remarks[row.archive] += row.remark + u'\n';
    }
    for (auto remark = remarks.cbegin(); remark != remarks.cend(); ++remark) {
        if (remark->contains(QStringLiteral("撤销申诉")))
            Withdraw(store, company, remark.key());
        else if (remark->contains(QStringLiteral("任职申诉")))
            Lodge(store, declaration, remark.key(), Employment);
        else if (remark->contains(QStringLiteral("申诉")))
            Lodge(store, declaration, remark.key(), Income);
    }
    if (isDoubtful)
        Notify(store, company, "FXTS", QStringLiteral("存在员工离职后仍被扣缴申报的疑点信息"),
               QStringLiteral("请核实已离职人员的工资薪金申报信息。"),
               {{"_expireTime", DaysOn(90)}, {"YDLXXL", "10300200"}});
    if (owesTax)
        RemindOfPayment(store, declaration);
}

// Requests

static Refusal Unknown(const char *what)
{
    return Refusal(QStringLiteral("未查询到该%1。").arg(QString::fromUtf8(what)));
}

static QString JsonText(const QJsonArray &array)
{
    return QString::fromUtf8(QJsonDocument(array).toJson(QJsonDocument::Compact));
}

static QJsonObject Members(const QJsonObject &document, std::initializer_list<const char *> names)
{
    QJsonObject members;
    for (const char *name : names)
        members[QLatin1StringView(name)] = document[QLatin1StringView(name)];
    return members;
}

static QJsonObject DetailsOf(const QJsonObject &appeal)
{
    return Members(appeal,
                   {"zyssxh", "sssxDm", "sslxMc", "xqfkrq", "ssrXm", "ssrSfzjlxMc", "ssrSfzjhm", "ssrq", "lzrq", "bcsm",
                    "ssztDm"});
}

Answer AppealDetails(const Call &call)
{
    const QJsonObject appeal = call.store.Get(Appeal, call.Text("zyssxh"));
    if (appeal.isEmpty() || appeal["djxh"] != call.company)
        throw Unknown("异议申诉");
    QJsonObject details = DetailsOf(appeal);
    for (const char *member : {"fksm", "fkrxm", "fkrlxdh"})
        details[QLatin1StringView(member)] = Text(appeal, member);
    const QJsonArray lines = appeal["lines"].toArray();
    details["ssmxlb"] = lines.isEmpty() ? QString() : JsonText(lines);
    return details;
}

// Takes what the company says to the lines; true when it denies all of them.
static bool JudgeLines(QJsonObject &appeal, const QJsonArray &answers)
{
    QMap<QString, bool> exists;
    for (const QJsonValue &answer : answers)
        exists[answer["ssmxxh"].toString()] = answer["czbz"].toBool();
    QJsonArray lines = appeal["lines"].toArray();
    bool isDenied = !answers.isEmpty();
    for (qsizetype index = 0; index < lines.size(); ++index) {
        QJsonObject line = lines[index].toObject();
        const bool isThere = exists.value(Text(line, "ssmxxh"), true); // what nobody denies
        line["czbz"] = isThere ? "Y" : "N";
        lines[index] = line;
        isDenied &= isThere;
    }
    appeal["lines"] = lines;
    // An employment has no lines but the appeal itself.
    return isDenied && (!lines.isEmpty() || exists.value(Text(appeal, "zyssxh")));
}

Answer AnswerAppeal(const Call &call)
{
    const auto refuse = [](const QString &message, const char *code) {
        return Refusal(message, QStringLiteral("SC_BUSINESS_VALID_ERROR_") + QLatin1StringView(code));
    };
    QJsonObject appeal = call.store.Get(Appeal, call.Text("ssxh"));
    if (appeal.isEmpty() || appeal["djxh"] != call.company)
        throw refuse(QStringLiteral("未查询到该异议申诉。"), "ZYSS_QUERY_IS_NULL");
    if (appeal["ssztDm"] != Open && !appeal.contains("fksj"))
        throw refuse(QStringLiteral("该异议申诉已处理。"), "ZYSS_SSZT_1095");
    if (appeal.contains("fksj"))
        throw refuse(QStringLiteral("该异议申诉已反馈。"), "CFFK_DTDJ1108");
    for (const char *member : {"fksm", "fkrxm", "fkrlxdh"})
        appeal[QLatin1StringView(member)] = call.Text(member);
    appeal["fksj"] = Now();
    if (JudgeLines(appeal, call.body["ssmxlb"].toArray()))
        AskForFeedback(call.store, appeal);
    else
        Admit(call.store, appeal);
    PutAppeal(call.store, appeal);
    return QJsonObject{{"fksj", appeal["fksj"]}};
}

static QJsonObject AppealOfFeedback(const Call &call)
{
    for (const QJsonObject &appeal : call.store.List(Appeal, call.company)) {
        if (!call.Text("fxmxxh").isEmpty() && appeal["fxmxxh"] == call.Text("fxmxxh")
            && appeal["pcxh"] == call.Text("pcxh"))
            return appeal;
    }
    throw Unknown("异议申诉");
}

// What was said to the appeal itself isn't the feedback that is asked for now.
Answer FeedbackRequest(const Call &call)
{
    const QJsonObject appeal = AppealOfFeedback(call);
    QJsonObject details = DetailsOf(appeal);
    const QJsonObject feedback = appeal["feedback"].toObject();
    for (const char *member : {"fksm", "fkrxm", "fkrlxdh", "fksj", "czcljg"})
        details[QLatin1StringView(member)] = Text(feedback, member);
    details["zmclList"] = feedback["zmclList"].toArray();
    details["ssmxList"] = appeal["lines"];
    details["zrrdah"] = appeal["zrrdah"];
    return details;
}

Answer GiveFeedback(const Call &call)
{
    QJsonObject appeal = AppealOfFeedback(call);
    if (!appeal.contains("feedback")) {
        if (appeal["ssztDm"] != Open)
            throw Refusal(QStringLiteral("该异议申诉已处理或已撤销，无需再反馈。"));
        QJsonObject feedback = Members(call.body.toObject(), {"fksm", "fkrxm", "fkrlxdh", "czcljg", "zmclList"});
        feedback["fksj"] = Now();
        appeal["feedback"] = feedback;
        const bool isDenied = Text(appeal, "sssxDm") == Income
            ? JudgeLines(appeal, call.body["yyssmxFkDTOList"].toArray())
            : call.Text("czcljg") == u"Y";
        if (isDenied)
            AskForProof(call.store, appeal);
        else
            Admit(call.store, appeal);
        PutAppeal(call.store, appeal);
    }
    return QJsonObject{{"fksj", appeal["feedback"].toObject()["fksj"]}};
}

static QJsonObject OwnTask(const Call &call)
{
    const QJsonObject task = call.store.Get(Task, call.Text("rwxh"));
    if (task.isEmpty() || task["djxh"] != call.company)
        throw Unknown("任务");
    return task;
}

Answer Inquiry(const Call &call)
{
    const QJsonObject task = OwnTask(call);
    QJsonObject details = Members(task, {"nsrdah", "rwxh", "rwdh", "fxzt", "rwbjqx", "zgswry", "rwzt"});
    details["xsxzmxList"] = task["lines"];
    return details;
}

// Their archive numbers.
static QJsonArray Keep(const Call &call, const QJsonArray &files)
{
    QJsonArray archives;
    for (const QJsonValue &file : files) {
        QJsonObject proof = Members(file.toObject(), {"fileName", "fileBytes"});
        const QString number = NewNumber(call.store, Proof);
        proof["archiveId"] = number;
        call.store.Put(Proof, number, call.company, proof);
        archives << number;
    }
    return archives;
}

Answer AnswerInquiry(const Call &call)
{
    QJsonObject task = OwnTask(call);
    QJsonArray lines = task["lines"].toArray();
    for (qsizetype index = 0; index < lines.size(); ++index) {
        QJsonObject line = lines[index].toObject();
        if (line["fxmxxh"] != call.Text("fxxxxh"))
            continue;
        if (line["fxsfxc"] != QStringLiteral("1"))
            return {}; // it has come before
        line["ysczmcl"] = JsonText(Keep(call, call.body["zmclList"].toArray()));
        line["bz"] = call.Text("bz");
        lines[index] = line;
        task["lines"] = lines;
        PutTask(call.store, task);
        QJsonObject appeal = call.store.Get(Appeal, Text(line, "zyssxh"));
        EndLine(call.store, appeal, "0");
        appeal["ssztDm"] = Closed;
        PutAppeal(call.store, appeal);
        DropObjection(call.store, call.company, Text(appeal, "zrrdah"));
        return {};
    }
    throw Unknown("询证明细");
}

static QJsonArray ProofsOf(const Call &call, const QJsonArray &archives)
{
    QJsonArray files;
    const QList<QJsonObject> proofs = call.store.List(Proof, call.company);
    for (const QJsonObject &proof : proofs) {
        if (archives.contains(proof["archiveId"]))
            files << proof;
    }
    return files;
}

Answer Proofs(const Call &call)
{
    return ProofsOf(call, call.body["archiveIds"].toArray());
}

Answer Verification(const Call &call)
{
    const QJsonObject task = OwnTask(call);
    QJsonObject details = Members(
        task,
        {"nsrdah", "rwxh", "rwdh", "rwzt", "ssnd", "bz", "bjqx", "rwfs", "xsczmcl", "zgswry", "cgqkList", "ydxxList"});
    details["ysczmcl"] = ProofsOf(call, task["proofs"].toArray());
    return details;
}

// What was corrected has to be proved, too.
Answer AnswerVerification(const Call &call)
{
    QJsonObject task = OwnTask(call);
    if (task["rwzt"] == Finished)
        return {};
    task["rwzt"] = Finished;
    task["cgqkList"] = call.body["cgqkList"];
    PutTask(call.store, task);
    QJsonObject inquiry = NewTask(call.store, call.company, "QYSDSXSXZ");
    for (const char *member : {"ydxxList", "cgqkList", "ssnd"})
        inquiry[QLatin1StringView(member)] = task[QLatin1StringView(member)];
    inquiry["rwfs"] = QStringLiteral("线上询证");
    inquiry["xsczmcl"] = QStringLiteral(R"(["企业所得税申报表","记账凭证"])");
    PutTask(call.store, inquiry);
    NotifyOfTask(call.store, inquiry, "QYSDSXSXZ", QStringLiteral("请提供企业所得税整改的证明材料"),
                 QStringLiteral("请上传企业所得税整改的证明材料，以便税务机关核实。"));
    return {};
}

Answer ProveVerification(const Call &call)
{
    QJsonObject task = OwnTask(call);
    if (task["rwzt"] == Finished)
        return {};
    task["rwzt"] = Finished;
    task["bz"] = call.Text("bz");
    task["proofs"] = Keep(call, call.body["zmclList"].toArray());
    PutTask(call.store, task);
    return {};
}

static QString NameOf(Store &store, const char *kind, const QJsonValue &code)
{
    const QString text = code.toVariant().toString();
    const QString name = Text(store.Get(QString::fromLatin1(kind), text), "name");
    return name.isEmpty() ? text : name;
}

// Persons of the company whose identity isn't right, and those that it had reported before.
static QJsonArray UnverifiedPersons(const Call &call)
{
    constexpr int failed = 3;
    QJsonArray rows;
    QSet<QString> known;
    const auto add = [&](const QJsonObject &person) {
        rows << QJsonObject{{"nsrxm", person["XM"]},
                            {"zjlxDm", person["ZZLX"]},
                            {"zjlxmc", NameOf(call.store, "document", person["ZZLX"])},
                            {"zjhm", person["ZZHM"]},
                            {"gjhdqszDm", person["GJ"]},
                            {"gjhdqmc", NameOf(call.store, "country", person["GJ"])},
                            {"zrrdah", person["ZRRDZDAH"]}};
    };
    for (const QJsonObject &person : call.store.List(QStringLiteral("person"), call.company)) {
        known << person["ZZHM"].toString();
        if (person["RZZT"] == failed)
            add(person);
    }
    for (const QJsonObject &person : call.store.List(QStringLiteral("unverified"), call.company)) {
        if (!known.contains(person["ZZHM"].toString())) // else it was reported again
            add(person);
    }
    return rows;
}

// Wages from after somebody had left, as far as they are still declared.
static QJsonArray WagesAfterLeaving(const Call &call)
{
    QMap<QString, QJsonObject> persons;
    for (const QJsonObject &person : call.store.List(QStringLiteral("person"), call.company)) {
        if (LeftBefore(person, QStringLiteral("9999")))
            persons[Text(person, "ZRRDZDAH")] = person;
    }
    QJsonArray rows;
    for (const QJsonObject &declaration : call.store.List(QStringLiteral("declaration"), call.company)) {
        const QString month = Text(declaration, "skssqq");
        const ReportKind *const kind = FindReportKind(Text(declaration, "ywlxDm"));
        if (!Holds(declaration) || !kind || kind->kind != "SB0701")
            continue;
        QStringList left;
        for (auto person = persons.cbegin(); person != persons.cend(); ++person) {
            if (LeftBefore(*person, month))
                left << person.key();
        }
        if (left.isEmpty())
            continue;
        for (const ReportRow &row : RowsOfPerson(call.store, declaration, left)) {
            if (row.Text("sdxmdm") != u"0101")
                continue;
            rows << QJsonObject{{"nsrxm", row.Text("nsrxm")},
                                {"zjlxDm", row.Text("sfzjlxdm")},
                                {"zjlxmc", row.Text("sfzjlxmc")},
                                {"zjhm", row.Text("sfzjhm")},
                                {"gjhdqszDm", row.Text("gjhdqszdm")},
                                {"gjhdqmc", row.Text("gjhdqmc")},
                                {"skssqq", month},
                                {"skssqz", declaration["skssqz"]},
                                {"sdxmmc", row.Text("sdxmmc")},
                                {"bqsr", row.Amount("bqsre").ToText()},
                                {"ybtse", row.Amount("ybtse").ToText()},
                                {"sbrq", Text(declaration, "sbsj").left(10)},
                                {"sbpzzl", kind->name},
                                {"zrrdah", row.Text("zrrdah")},
                                {"yzpzzlDm", QString(kind->form)}};
        }
    }
    return rows;
}

Answer Risks(const Call &call)
{
    if (call.Text("ydlxDm") == u"10300100")
        return UnverifiedPersons(call);
    if (call.Text("ydlxDm") == u"10300200")
        return WagesAfterLeaving(call);
    throw Unknown("疑点类型");
}
