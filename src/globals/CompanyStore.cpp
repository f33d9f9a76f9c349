/*
 * Loads, saves and enters companies kept in the table KJYWRXXB, and replaces rule rows in PZB_NEW.
 * Each public method does its work under Guarded with the store's one error info, so a step that
 * fails throws and the method answers with its fallback value. Save and SaveRule write inside a
 * Transaction that counts only from Commit on. EnterLast joins Load and Enter: it reads the list,
 * picks the company remembered in the user's settings and makes it the shared one.
 */
#include "CompanyStore.h"

#include "Followers.h"
#include "KjywrInfo.h"
#include "KjywrInfos.h"
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/RowReader.h"
#include "frame/RowWriter.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IUserConfig.h"

namespace {

const QString Section = QStringLiteral("SysConfig");
// Enter writes it and EnterLast reads it; it names the company to come back to.
const QString LastCompany = QStringLiteral("LastKJYWRID");

const QString LastKey = QStringLiteral("LastGivenKJYWRID");

// None is given twice, also when its company has gone or an older copy of the database was restored: settings and all
// that was read for a company are kept by its key, and would be taken for the new one's.
int NewKey(IDBQuery &query)
{
    // MAX without GROUP BY gives one row even for an empty table, so the record is read without
    // asking Eof.
    if (!query.Open(QStringLiteral("SELECT MAX(KJYWRID) FROM KJYWRXXB")))
        throw Error(query.LastError());
    const int stored = static_cast<int>(query.Record()->Value(0)->AsInteger());
    // The higher of the two marks wins: with 7 in the table and 9 in the settings the key is 10. A
    // setting that is absent or no number counts as 0, so 7 in the table then gives 8.
    const int key = std::max(stored, GlobalUserConfig()->ReadValue(Section, LastKey, {}).toInt()) + 1;
    // Noted before the company's row is written, so a Save that fails later may leave a gap in the
    // numbers.
    GlobalUserConfig()->WriteValue(Section, LastKey, QString::number(key));
    return key;
}

// The columns that are properties, too; the rest of the record lives in memory only, and how a record tells of changes
// is its own affair.
QStringList StoredColumns(const PropertyTable &properties, const IDBFields *fields)
{
    // Listed by hand because Save fills this column from SWDJZH.
    QStringList stored = {QStringLiteral("NSRSBH")};
    for (int index = 0; index < properties.Count(); ++index) {
        const QString &name = properties.At(index).name;
        // A property without a column of its name has a negative index and is skipped; IsTemp
        // stays out even if the table should have such a column.
        if (name != QLatin1String("IsTemp") && fields->IndexOf(name) >= 0)
            stored.append(name);
    }
    return stored;
}

// The source tells why, once it has failed.
template <class Source>
void Require(bool succeeded, Source *source)
{
    // The success was computed before the call, so the source passed must be the very object whose
    // step may have failed.
    if (!succeeded)
        throw Error(source->LastError());
}

} // namespace

TCompanyStore::TCompanyStore() : m_error(MakeRef<TErrorInfo>()) { }

// Gives the rows with YXBZ=1 in the order of CINDEX, then of the key. A failure gives a null Ref
// and a table without such rows an empty list; EnterLast tests for both.
Ref<IKjywrInfos> TCompanyStore::Load()
{
    return Guarded("TCompanyStore.Load", m_error.Get(), Ref<IKjywrInfos>(), [&]() -> Ref<IKjywrInfos> {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        Require(query->Open(QStringLiteral("SELECT * FROM KJYWRXXB WHERE YXBZ=1 ORDER BY CINDEX, KJYWRID")),
                query.Get());
        // The temporary company dies with this statement, but its property table is a static one
        // shared by all of its type, so the reader can go on using it.
        const RowReader reader(query.Get(), MakeRef<TKjywrInfo>(false)->Properties());
        const Ref<TKjywrInfos> companies = MakeRef<TKjywrInfos>();
        for (; !query->Eof(); query->Next()) {
            const Ref<TKjywrInfo> company = MakeRef<TKjywrInfo>(false);
            company->BeginUpdate();
            reader.Read(*company);
            // Values set through Change land here and not before, so the company is complete only
            // now and joins the list afterwards.
            company->EndUpdate();
            companies->AddItem(company.Get());
        }
        return companies;
    });
}

// A key of 0 marks a new company, which gets its number from NewKey; any other key is kept.
bool TCompanyStore::Save(IKjywrInfo *company)
{
    return Guarded("TCompanyStore.Save", m_error.Get(), false, [&] {
        IDBMechanism *database = GlobalDKDJMechanism();
        const Ref<IDBQuery> query = database->NewQuery();
        Transaction transaction(database);
        const int key = company->KJYWRID() == 0 ? NewKey(*query) : company->KJYWRID();
        // One query serves twice: its fields tell which columns exist, and its Eof tells whether
        // to insert or update. A company with a key whose row has gone is thus inserted again
        // under that key.
        Require(query->Open(QStringLiteral("SELECT * FROM KJYWRXXB WHERE KJYWRID=?"), {key}), query.Get());

        // The writer needs the property table, so the company must also be a TBusinessObject; the
        // cast throws for any other.
        const auto &record = dynamic_cast<const TBusinessObject &>(*company);
        RowWriter writer(database, QStringLiteral("KJYWRXXB"), StoredColumns(record.Properties(), query->Fields()),
                         record.Properties(), {"KJYWRID"});
        // Set by hand since a new company still holds 0 at this point.
        writer.SetValue(QStringLiteral("KJYWRID"), key);
        writer.SetValue(QStringLiteral("NSRSBH"), company->SWDJZH());
        Require(query->Eof() ? writer.Insert(record) : writer.Update(record), &writer);
        Require(transaction.Commit(), database);
        // Only after the commit: a company whose save failed keeps 0 and is taken as new at the
        // next try.
        company->SetKJYWRID(key);
        return true;
    });
}

bool TCompanyStore::Enter(IKjywrInfo *company)
{
    return Guarded("TCompanyStore.Enter", m_error.Get(), false, [&] {
        // The shared company changes first, since the followers load for the one that holds now.
        // If they fail, the result is false, but the company and the remembered key stay changed.
        GetGlobalVars()->SetKjywrInfo(company);
        GlobalUserConfig()->WriteValue(Section, LastCompany, QString::number(company->KJYWRID()));
        return UpdateFollowers(m_error.Get());
    });
}

bool TCompanyStore::EnterLast()
{
    const Ref<IKjywrInfos> companies = Load();
    // A failed Load has left its reason in the error info; an empty list is false without one.
    if (!companies || companies->Count() == 0)
        return false;
    return Guarded("TCompanyStore.EnterLast", m_error.Get(), false, [&] {
        // A missing setting is looked up as 0. If the list lacks the key, say because its row no
        // longer has YXBZ=1, the first company is entered.
        IKjywrInfo *last = companies->FindByKey(GlobalUserConfig()->ReadValue(Section, LastCompany, {}).toInt());
        return Enter(last ? last : companies->First());
    });
}

bool TCompanyStore::SaveRule(int kjywrid, const QString &type, const QByteArray &json)
{
    return Guarded("TCompanyStore.SaveRule", m_error.Get(), false, [&] {
        IDBMechanism *database = GlobalDKDJMechanism();
        const Ref<IDBCommand> command = database->NewCommand();
        Transaction transaction(database);
        // The old row of this company and type goes and the new one comes in the same transaction.
        // The insert is skipped if the delete fails, so the command's last error belongs to the
        // statement that failed.
        Require(command->Execute(QStringLiteral("DELETE FROM PZB_NEW WHERE KJYWRID=? AND LXID=?"), {kjywrid, type})
                    && command->Execute(QStringLiteral("INSERT INTO PZB_NEW (KJYWRID,LXID,GZXX,GXSJ) VALUES (?,?,?,?)"),
                                        {kjywrid, type, QString::fromUtf8(json), QDateTime::currentDateTime()}),
                command.Get());
        Require(transaction.Commit(), database);
        return true;
    });
}

static const ServiceRegistration<ICompanyStore, TCompanyStore> registration;
