/*
 * Keeps a register of persons on two levels: identities, one for each document and shared by the
 * companies, and each company's own record of a person. Identities of one human being are tied
 * together by a common owner, which is an archive number. RegisterPerson checks a report, finds or
 * creates the identity, unites it with a former one and saves the company's record; PersonStates
 * later completes what was left pending. The remaining calls look up, download or delete what this
 * has stored, following the archive and tax number indexes.
 */
#include "Persons.h"

#include "Services.h"

#include <QDate>

// States as the client's register keeps them.
enum SubmissionState { InProgress = 1, Accepted = 2, Rejected = 3 };
// Serves both the identity (RZZT) and the bank account (YHZH_YZZT).
enum VerificationState { Unverified = 0, Verifying = 1, Verified = 2, VerificationFailed = 3, ToBeChecked = 4 };

static const QString Identity = QStringLiteral("identity");
static const QString Archive = QStringLiteral("archive");
static const QString Person = QStringLiteral("person");

// Needs at least 17 digits and ignores what follows. The weighted sum modulo 11 picks the
// character: a one and sixteen zeros add up to 7, which gives '5'.
QChar IdentityCheckCharacter(QStringView digits)
{
    static constexpr int weights[] = {7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2};
    int sum = 0;
    for (qsizetype place = 0; place < 17; ++place)
        sum += digits[place].digitValue() * weights[place];
    return QLatin1Char("10X98765432"[sum % 11]);
}

static bool IsIdentityNumber(const QString &number)
{
    static const QRegularExpression form(QStringLiteral("^[1-9]\\d{16}[\\dX]$"));
    // The form is matched first, as it guarantees the 18 characters that the date and the check
    // character are read from. A date such as 19990230 fails although its digits fit.
    return form.match(number).hasMatch() && QDate::fromString(number.mid(6, 8), u"yyyyMMdd").isValid()
        && number[17] == IdentityCheckCharacter(number);
}

// The key of an identity. The kind is part of it, so equal numbers on different kinds of document
// don't collide.
static QString DocumentOf(const QJsonObject &person)
{
    return person["ZZLX"].toString() + QLatin1Char(':') + person["ZZHM"].toString();
}

// An identity has one archive, whichever companies report it; a human being can have several. An archive number still
// leads to its owner when its identity has been deleted.
static QJsonObject IdentityOfArchive(Store &store, const QString &number)
{
    return store.Get(Identity, store.Get(Archive, number)["identity"].toString());
}

// The identity must have its numbers and owner by now. The owner is stored in the archive entry as
// well, so a change of owner has to reach both.
static void PutIdentity(Store &store, const QJsonObject &identity)
{
    const QString owner = identity["owner"].toString();
    const QString document = DocumentOf(identity);
    store.Put(Identity, document, owner, identity);
    const QString number = identity["ZRRDZDAH"].toString();
    store.Put(Archive, number, owner, {{"identity", document}, {"owner", owner}, {"number", number}});
    store.Put(QStringLiteral("taxnumber"), identity["NSRSBH"].toString(), {}, {{"identity", document}});
}

// The number asked for comes first and the owner's next; WithOwnRecord relies on this order, as it
// stops at the first record that fits.
QStringList ArchivesOf(Store &store, const QString &archive)
{
    const QString owner = store.Get(Archive, archive)["owner"].toString();
    QStringList numbers{archive, owner};
    for (const QJsonObject &other : store.List(Archive, owner))
        numbers += other["number"].toString();
    numbers.removeDuplicates();
    numbers.removeAll(QString());
    return numbers;
}

// Number 42 gives the archive 310000000000000042. Kind 201 uses the document's own number for tax,
// the others the archive number with a C in front.
static QJsonObject NewNumbers(Store &store, const QJsonObject &person)
{
    const QString number = QString::number(store.NextNumber(Person)).rightJustified(12, u'0');
    return {{"ZRRDZDAH", QStringLiteral("310000") + number},
            {"ZRRDJXH", QStringLiteral("30213100") + number},
            {"NSRSBH", person["ZZLX"] == "201" ? person["ZZHM"] : "C310000" + number}};
}

QJsonObject RegisterIdentity(Store &store, const QJsonObject &person)
{
    // With an archive number the person is taken over whole, including a given owner or current
    // mark. Without one, new numbers are drawn and just the members listed below are copied.
    QJsonObject identity = person["ZRRDZDAH"].toString().isEmpty() ? NewNumbers(store, person) : person;
    for (const char *member : {"XM", "ZZLX", "ZZHM", "GJ", "XB", "CSNY", "WJR_CSGJ", "WJR_SCRJSJ", "WJR_YJLJSJ"})
        identity[QLatin1String(member)] = person[QLatin1String(member)];
    if (!identity.contains("current"))
        identity["current"] = true;
    // An identity that stands alone is its own owner.
    if (!identity.contains("owner"))
        identity["owner"] = identity["ZRRDZDAH"];
    PutIdentity(store, identity);
    return identity;
}

// Who has got another document stays the same human being, even one whom the office has taken for two until now.
static void Unite(Store &store, QJsonObject &identity, const QString &formerArchive, bool isNew)
{
    const QString other = identity["owner"].toString();
    const QString owner = formerArchive.isEmpty() ? other : store.Get(Archive, formerArchive)["owner"].toString();
    // Nothing to unite: no former archive was sent, it is unknown, or both belong together
    // already.
    if (owner.isEmpty() || owner == other)
        return;
    for (QJsonObject archive : store.List(Archive, other)) {
        archive["owner"] = owner;
        store.Put(Archive, archive["number"].toString(), owner, archive);
    }
    for (QJsonObject same : store.List(Identity, other)) {
        same["owner"] = owner;
        store.Put(Identity, DocumentOf(same), owner, same);
    }
    // The caller saves its own copy later, which would otherwise bring the old owner back.
    identity["owner"] = owner;
    // A new document becomes the current one and the earlier ones lose that mark. A document that
    // was known before leaves the marks as they are.
    if (!isNew)
        return;
    for (QJsonObject former : store.List(Identity, owner)) {
        former["current"] = DocumentOf(former) == DocumentOf(identity);
        store.Put(Identity, DocumentOf(former), owner, former);
    }
}

// A name that only companies have told may be misspelled: it can be changed until the person has been here.
static bool IsNameKnown(const QJsonObject &identity)
{
    // A missing mark counts as known. RegisterPerson sets it on the identities it creates.
    return !identity["isNameReported"].toBool();
}

static QString CheckIdentity(const QJsonObject &person, const QJsonObject &identity)
{
    static const QStringList ruled = {"201", "237", "238"};
    if (person["XM"].toString().trimmed().isEmpty() || person["ZZHM"].toString().isEmpty())
        return QStringLiteral("姓名和证件号码不能为空。");
    // The coding rule is applied to documents not registered yet; a registered one is found by its
    // number as it stands.
    if (identity.isEmpty() && ruled.contains(person["ZZLX"].toString()) && !IsIdentityNumber(person["ZZHM"].toString()))
        return QStringLiteral("身份证件号码不符合编码规则。");
    if (!identity.isEmpty() && identity["XM"] != person["XM"] && IsNameKnown(identity))
        return QStringLiteral("姓名与证件号码不一致，请核实。");
    return {};
}

// What a user writes into the remarks decides how the office takes it, so that every outcome can be tried.
static int Verification(const QJsonObject &person, const QJsonObject &identity)
{
    const QString remark = person["BZ"].toString();
    if (remark.contains(QStringLiteral("验证中")))
        return Verifying;
    if (remark.contains(QStringLiteral("验证不通过")))
        return VerificationFailed;
    if (remark.contains(QStringLiteral("待核实")))
        return ToBeChecked;
    static const QStringList checkedOnline = {"201", "227", "210", "213", "237", "238", "233"};
    // A new document of kind 201 ends as ToBeChecked, because its name has merely been reported;
    // with a known name it would be Verified. Kinds outside the list stay Unverified.
    return !checkedOnline.contains(person["ZZLX"].toString()) ? Unverified
        : IsNameKnown(identity)                               ? Verified
                                                              : ToBeChecked;
}

static QJsonObject Outcome(const QJsonObject &person)
{
    // The numbers have been assigned by now but are held back until PersonStates has accepted the
    // person.
    if (person["SBZT"] == InProgress)
        return {{"SBZT", InProgress}, {"FKXX", QString()}};
    QJsonObject outcome;
    for (const char *member : {"SBZT", "FKXX", "ZRRDZDAH", "ZRRDJXH", "NSRSBH", "RZZT", "YHZH_YZZT"})
        outcome[QLatin1String(member)] = person[QLatin1String(member)];
    return outcome;
}

QJsonObject RegisterPerson(Store &store, const QString &djxh, const QJsonObject &submitted)
{
    QJsonObject person = submitted;
    person.remove("NSRID"); // the client's own key
    // Looked up by document, since the archive number sent may still be that of an earlier
    // document.
    QJsonObject identity = store.Get(Identity, DocumentOf(person));
    const QString error = CheckIdentity(person, identity);
    if (!error.isEmpty())
        return {{"SBZT", Rejected}, {"FKXX", error}};

    const QJsonObject former = IdentityOfArchive(store, person["ZRRDZDAH"].toString());
    // Both questions need the state and name from before this report, so they are settled before
    // the identity is changed below.
    const bool isRenamed = identity.value("RZZT") == VerificationFailed && identity["XM"] != person["XM"];
    const bool isRenumbered = former["RZZT"] == VerificationFailed && DocumentOf(former) != DocumentOf(person);
    const bool isNew = identity.isEmpty();
    if (isNew) {
        QJsonObject fresh = person;
        // If it stayed, RegisterIdentity would reuse the old archive number instead of drawing a
        // new one.
        fresh.remove("ZRRDZDAH"); // of the document before
        identity = RegisterIdentity(store, fresh);
        identity["isNameReported"] = true;
    }
    // Remembered from before Unite, to tell below whether the owner has changed.
    const QString owner = identity["owner"].toString();
    Unite(store, identity, person["ZRRDZDAH"].toString(), isNew);
    if (isRenamed || isRenumbered)
        identity["corrected"] = true;
    identity["XM"] = person["XM"];
    QJsonObject checked = person;
    // After a correction the remark no longer counts; otherwise one that asked for a failure would
    // fail the corrected person again. The mark stays on the identity, and the company's record
    // keeps the remark.
    if (identity["corrected"].toBool())
        checked.remove("BZ");
    identity["RZZT"] = Verification(checked, identity);
    if (identity["owner"] == owner) // and what leads to him stands already
        store.Put(Identity, DocumentOf(identity), owner, identity);
    else
        PutIdentity(store, identity);

    const bool isSlow = person["BZ"].toString().contains(QStringLiteral("待反馈"));
    person["SBZT"] = isSlow ? InProgress : Accepted;
    person["FKXX"] = QString();
    for (const char *member : {"ZRRDZDAH", "ZRRDJXH", "NSRSBH", "RZZT"})
        person[QLatin1String(member)] = identity[QLatin1String(member)];
    // The account is judged when PersonStates is asked.
    person["YHZH_YZZT"] = person["YHZH"].toString().isEmpty() ? Unverified : Verifying;
    // The person has moved to another archive number. The old one joins the list, so "A1" and a
    // former A2 become "A1,A2", and the record under it goes, or the company would have him twice.
    if (!former.isEmpty() && former["ZRRDZDAH"] != identity["ZRRDZDAH"]) {
        QStringList merged = submitted["BDDAH"].toString().split(u',', Qt::SkipEmptyParts);
        merged << former["ZRRDZDAH"].toString();
        merged.removeDuplicates();
        person["BDDAH"] = merged.join(u','); // by which other computers of the company find him
        store.Remove(Person, djxh + QLatin1Char('/') + former["ZRRDZDAH"].toString());
    }
    store.Put(Person, djxh + QLatin1Char('/') + identity["ZRRDZDAH"].toString(), djxh, person);
    return Outcome(person);
}

Answer SubmitPersons(const Call &call)
{
    QJsonArray outcomes;
    for (const QJsonValue &person : call.body["persons"].toArray()) {
        QJsonObject outcome = RegisterPerson(call.store, call.company, person.toObject());
        // RegisterPerson drops the client's key, so it is put back here, for rejected persons too.
        outcome["NSRID"] = person["NSRID"];
        outcomes << outcome;
    }
    return outcomes;
}

// What takes its time is done by the time somebody asks.
Answer PersonStates(const Call &call)
{
    QJsonArray states;
    for (const QJsonValue &asked : call.body["persons"].toArray()) {
        const QJsonObject identity = call.store.Get(Identity, DocumentOf(asked.toObject()));
        // The document goes first: a client whose answer got lost may not know the archive number
        // yet.
        const QJsonValue archive = identity.isEmpty() ? asked["ZRRDZDAH"] : identity["ZRRDZDAH"];
        const QString id = call.company + QLatin1Char('/') + archive.toString();
        QJsonObject person = call.store.Get(Person, id);
        // Who asks for an answer that got lost says what it was about.
        const QJsonValue mark = asked["mark"];
        // Such a person is left out of the answer, which can therefore be shorter than the
        // question. Without a mark, the record is taken as it is.
        if (person.isEmpty() || (!mark.isUndefined() && mark != person["mark"]))
            continue;
        const QJsonObject before = person;
        person["SBZT"] = Accepted;
        if (person["RZZT"] == Verifying)
            person["RZZT"] = IsNameKnown(identity) ? Verified : ToBeChecked;
        if (person["YHZH_YZZT"] == Verifying) {
            const qsizetype digits = person["YHZH"].toString().size();
            // Judged by length alone: 11 characters fail, 12 to 19 pass.
            person["YHZH_YZZT"] = digits >= 12 && digits <= 19 ? Verified : VerificationFailed;
        }
        if (person != before)
            call.store.Put(Person, id, call.company, person);
        QJsonObject state = Outcome(person);
        state["NSRID"] = asked["NSRID"];
        state["LZRQ"] = person.value("LZRQ"); // as another computer may have told it
        states << state;
    }
    return states;
}

void RequirePhoneCode(const Call &call)
{
    const QJsonObject account = call.store.Get(QStringLiteral("account"), call.login["account"].toString());
    // An unknown account is refused separately, because its empty phone would match an empty code.
    if (account.isEmpty() || call.Text("code") != account["phone"].toString().right(6))
        throw Refusal(QStringLiteral("短信验证码错误，请重新输入。"));
}

// In pieces: each begins after the archive number that ended the one before. Only who still works for
// the company comes back.
Answer DownloadPersons(const Call &call)
{
    RequirePhoneCode(call);
    // At least 1, because a count of 0 would equal the size of an empty page and page.last() would
    // have nothing to return.
    const int count = qMax(1, call.body["count"].toInt(1000));
    const QString after = call.company + QLatin1Char('/') + call.Text("after");
    const QList<QJsonObject> page = call.store.List(Person, call.company, after, count);
    QJsonArray persons;
    for (const QJsonObject &person : page) {
        if (person["LZRQ"].toString().isEmpty() && person["RZSGLX"] != QStringLiteral("29"))
            persons << person;
    }
    // Taken from the page before filtering, so a piece with few or no persons can still have a
    // successor. With 2000 records in pieces of 1000, a third, empty piece ends the download.
    const QJsonValue last = page.size() == count ? page.last()["ZRRDZDAH"] : QJsonValue(QString());
    return QJsonObject{
        {"total", call.store.Count(Person, call.company)}, {"persons", persons}, {"after", last}}; // empty at the end
}

// What the company has reported of him itself, if need be under the document that he has got since.
static QJsonObject WithOwnRecord(const Call &call, QJsonObject identity)
{
    const QString archive = identity["ZRRDZDAH"].toString();
    for (const QString &number : ArchivesOf(call.store, archive)) {
        const QJsonObject person = call.store.Get(Person, call.company + QLatin1Char('/') + number);
        // A record under another archive number counts only if its BDDAH names this one, that is,
        // if the company's own record moved on from it.
        if (person.isEmpty() || (number != archive && !person["BDDAH"].toString().split(u',').contains(archive)))
            continue;
        const QJsonValue name = number == archive ? identity["XM"] : person["XM"]; // it may have been corrected since
        for (auto value = person.begin(); value != person.end(); ++value)
            identity[value.key()] = *value;
        // The loop has just overwritten the name with the one in the company's record.
        identity["XM"] = name;
        break;
    }
    return identity;
}

Answer FindPerson(const Call &call)
{
    const QString taxNumber = call.Text("NSRSBH");
    if (taxNumber.isEmpty())
        return WithOwnRecord(call, call.store.Get(Identity, DocumentOf(call.body.toObject())));
    const QString document = call.store.Get(QStringLiteral("taxnumber"), taxNumber)["identity"].toString();
    const QJsonObject identity = call.store.Get(Identity, document);
    // By tax number, name and GJ must agree too, or the answer is empty. The company's own record
    // isn't mixed in here.
    return identity["XM"] == call.body["XM"] && identity["GJ"] == call.body["GJ"] ? identity : QJsonObject();
}

static QList<QJsonObject> IdentitiesOf(const Call &call)
{
    // Goes through the archive entry, which outlives a deleted identity, so DeleteIdentity can be
    // repeated.
    const QString owner = call.store.Get(Archive, call.Text("ZRRDZDAH"))["owner"].toString();
    if (owner.isEmpty())
        throw Refusal(QStringLiteral("未查询到该人员的信息。"));
    return call.store.List(Identity, owner);
}

Answer PersonIdentities(const Call &call)
{
    QJsonArray records;
    for (QJsonObject identity : IdentitiesOf(call)) {
        // Set on the copy for the answer; the stored identity isn't touched.
        identity["SBZT"] = Accepted;
        records << identity;
    }
    return QJsonObject{{"records", records}};
}

// Asked again, it has been done already.
Answer DeleteIdentity(const Call &call)
{
    const QString archive = call.Text("ZRRDZDAH");
    const QList<QJsonObject> identities = IdentitiesOf(call);
    // The archive number of the current identity, which the client gets back in place of the
    // deleted one.
    QJsonValue right;
    for (const QJsonObject &identity : identities) {
        if (identity["current"].toBool())
            right = identity["ZRRDZDAH"];
    }
    const QJsonObject wrong = IdentityOfArchive(call.store, archive);
    // Empty when the identity is gone already; then just the company's record is removed and the
    // answer is the same.
    if (!wrong.isEmpty()) {
        if (identities.size() == 1)
            throw Refusal(QStringLiteral("该人员只有一个身份信息，不能删除。"));
        if (wrong["current"].toBool())
            throw Refusal(QStringLiteral("该身份信息为人员的正确身份信息，不能删除。"));
        // The archive entry stays, as a repeated call finds the owner through it.
        call.store.Remove(Identity, DocumentOf(wrong));
    }
    call.store.Remove(Person, call.company + QLatin1Char('/') + archive);
    return QJsonObject{{"ZRRDZDAH", right}};
}
