/*
 * Moves companies between the local database, the tax authority and the records in memory.
 * Handling data is fetched or unpacked first, and Store then checks it and writes company and
 * rules in one transaction. A removed company is either hidden, so that Revive can bring it back,
 * or deleted with its rows and report files. Failures are raised as Error, and the caller has to
 * catch them.
 */
#include "CompanyData.h"

#include "frame/Ask.h"
#include "frame/Transaction.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QDir>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QTemporaryDir>

namespace CompanyData {

namespace {

// The store reports failure by its result and keeps the reason to itself; here that becomes an
// exception carrying the reason.
void RequireStored(bool stored)
{
    if (!stored)
        throw Error(GetCompanyStore()->ErrorInfo()->GetMessage());
}

// The statement must have one placeholder, which takes the company's key.
void Execute(const QString &sql, int kjywrid)
{
    const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
    if (!command->Execute(sql, {kjywrid}))
        throw Error(command->LastError());
}

// Looks for the KJYWRID column in the schema instead of keeping a list, so a table added later is
// covered by DeleteAllRows without a change here.
QStringList TablesOfCompanies()
{
    IDBMechanism *database = GlobalDKDJMechanism();
    const Ref<IDBQuery> query = database->NewQuery();
    if (!query->Open(QStringLiteral("SELECT name FROM sqlite_master WHERE type='table'")))
        throw Error(query->LastError());
    QStringList tables;
    for (; !query->Eof(); query->Next()) {
        const QString table = query->Record()->Value(0)->AsText();
        if (database->HasField(table, QStringLiteral("KJYWRID")))
            tables.append(table);
    }
    return tables;
}

} // namespace

Ref<IKjywrInfos> Load()
{
    Ref<IKjywrInfos> companies = GetCompanyStore()->Load();
    RequireStored(static_cast<bool>(companies));
    return companies;
}

Ref<IKjywrInfo> Copy(IKjywrInfo *company)
{
    Ref<IKjywrInfo> copy = GetGlobalVars()->NewKjywrInfo();
    copy->AssignFrom(company);
    return copy;
}

void Fill(IKjywrInfo *company, const QJsonObject &values)
{
    // These belong to this computer or its user; an answer that contains them is ignored, in
    // whatever case the names are written.
    static const QStringList own = {"KJYWRID", "YXBZ", "CINDEX", "BZ", "BMBH", "BMMC", "FBMSBSFQY", "IsTemp"};
    // These identify the company, so a blank value doesn't overwrite them. For a property in
    // neither list a blank is taken over: there it clears what was known.
    static const QStringList lasting = {"KJYWRBM", "SWDJZH", "KJYWRMC", "DJXH"};
    for (auto value = values.begin(); value != values.end(); ++value) {
        // Goes through a variant so that numbers arrive as well: 1 becomes "1", where toString on
        // the JSON value would give an empty text.
        const QString text = value.value().toVariant().toString();
        if (company->HasProperty(value.key()) && !own.contains(value.key(), Qt::CaseInsensitive)
            && !(text.trimmed().isEmpty() && lasting.contains(value.key(), Qt::CaseInsensitive)))
            company->SetPropValueByName(value.key(), text);
    }
    if (company->SWDJZH().isEmpty())
        company->SetSWDJZH(company->KJYWRBM());
    if (company->FBMSBBABZ() != 1)
        company->SetFBMSBSFQY(false); // the filing has lapsed
}

// An answer that isn't an object becomes an empty one, which Store refuses.
QJsonObject FetchHandlingData(const QString &djxh)
{
    return Ask("NL002", {{"DJXH", djxh}}).toObject();
}

QJsonObject ReadHandlingData(const QString &zipFile)
{
    // Declared before the file and so destroyed after it: the file is closed by the time the
    // folder and its contents are removed.
    const QTemporaryDir folder;
    QString files;
    QFile file(folder.filePath(QStringLiteral("handling.json")));
    if (!GetBaseFuncs()->UnZipAndList(zipFile, folder.path(), files) || !file.open(QIODevice::ReadOnly))
        throw Error(QStringLiteral("选定的文件不是办税信息文件，或文件已损坏。"));
    return QJsonDocument::fromJson(file.readAll()).object();
}

void Store(IKjywrInfo *company, const QJsonObject &handlingData)
{
    const QJsonObject values = handlingData["company"].toObject();
    const QJsonArray rules = handlingData["rules"].toArray();
    // Checked before anything is written. Broken JSON from either source ends here too, since it
    // parses to an empty object.
    if (values["DJXH"].toString().isEmpty() || rules.isEmpty())
        throw Error(QStringLiteral("办税信息不完整，请稍后再试。"));
    // A company that has no DJXH yet takes the one that comes; one that has it can't be
    // overwritten with another company's data.
    if (!company->DJXH().isEmpty() && values["DJXH"].toString() != company->DJXH())
        throw Error(QStringLiteral("办税信息不属于单位【%1】。").arg(company->KJYWRMC()));

    // The work is done on a copy, so a failure on the way leaves the caller's record as it was.
    const Ref<IKjywrInfo> record = Copy(company);
    Fill(record.Get(), values);
    record->SetGXSJ(QDateTime::currentDateTime());
    IDBMechanism *database = GlobalDKDJMechanism();
    Transaction transaction(database);
    // The company goes first, because its rules are stored under the key of its record.
    RequireStored(GetCompanyStore()->Save(record.Get()));
    for (const QJsonValue &rule : rules)
        RequireStored(
            GetCompanyStore()->SaveRule(record->KJYWRID(), rule["LXID"].toString(), rule["GZXX"].toString().toUtf8()));
    if (!transaction.Commit())
        throw Error(database->LastError());
    company->AssignFrom(record.Get());
}

// Among hidden records, an empty department matches all. Department "3" matches "3" and those
// without a number: "3" comes first, then the highest KJYWRID. The record comes from a fresh Load,
// so the caller has to add it to its own list.
Ref<IKjywrInfo> Revive(const QString &djxh, const QString &department)
{
    const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    if (!query->Open(
            QStringLiteral("SELECT KJYWRID FROM KJYWRXXB WHERE DJXH=?1 AND YXBZ=0 AND (?2='' OR "
                           "IFNULL(BMBH,'') IN ('',?2)) ORDER BY IFNULL(BMBH,'')=?2 DESC,KJYWRID DESC LIMIT 1"),
            {djxh, department}))
        throw Error(query->LastError());
    if (query->Eof())
        return {};
    const int key = static_cast<int>(query->Record()->Value(0)->AsInteger());
    Execute(QStringLiteral("UPDATE KJYWRXXB SET YXBZ=1 WHERE KJYWRID=?"), key);
    return Load()->FindByKey(key);
}

void Hide(int kjywrid)
{
    Execute(QStringLiteral("UPDATE KJYWRXXB SET YXBZ=0 WHERE KJYWRID=?"), kjywrid);
}

void DeleteAllRows(int kjywrid)
{
    if (kjywrid <= 0)
        return; // -1 stands for what belongs to all companies
    IDBMechanism *database = GlobalDKDJMechanism();
    const QStringList tables = TablesOfCompanies();
    Transaction transaction(database);
    for (const QString &table : tables)
        Execute(QStringLiteral("DELETE FROM \"%1\" WHERE KJYWRID=?").arg(table), kjywrid);
    // These rows go by DJXH: they stay while some other record in KJYWRXXB carries the same one.
    Execute(QStringLiteral("DELETE FROM KRV_QYSBJLB WHERE DJXH NOT IN (SELECT DJXH FROM KJYWRXXB WHERE KJYWRID<>?)"),
            kjywrid); // unless another department is here
    if (!transaction.Commit())
        throw Error(database->LastError());
}

void DeleteReports(const QString &djxh, const QString &department)
{
    if (djxh.isEmpty()) // else those of others would go
        return;
    // Has to run after the company's own row is gone, otherwise it would find itself. For DJXH 123
    // and department 7 the pattern is *_123_* when no record is left, and *_123_7_* when another
    // one still has that DJXH. Hidden records count as well.
    const Ref<IDBQuery> others = GlobalDKDJMechanism()->NewQuery();
    if (!others->Open(QStringLiteral("SELECT 1 FROM KJYWRXXB WHERE DJXH=?"), {djxh}))
        throw Error(others->LastError());
    const QString names =
        others->Eof() ? QStringLiteral("*_%1_*").arg(djxh) : QStringLiteral("*_%1_%2_*").arg(djxh, department);
    QDir folder(GlobalDKDJSubAppInfo()->QueryDataPath());
    for (const QString &name : folder.entryList({names}, QDir::Files))
        folder.remove(name);
}

} // namespace CompanyData
