/*
 * Answers questions about companies from two sources: the local declaration tables and the tax
 * authority. Local answers go through Read and ReadDeclaration into declaration records, which
 * FollowAuthority completes from the journal KRV_SBJLB before their state is shown. Remote answers
 * come through Ask and are wrapped as items or passed on as text. The public operations run inside
 * Attempt, so failures land in the manager's error info; the helpers simply raise.
 */
#include "DKDJCompanyManager.h"
#include "frame/Ask.h"
#include "frame/ErrorInfo.h"
#include "frame/Gbk.h"
#include "frame/Items.h"
#include "frame/MonthText.h"
#include "frame/OwedTax.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/accounts/ICompanyTaxItems.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/INetManager.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QJsonArray>
#include <QJsonDocument>

// What the company manager only looks up: nothing here changes a company.

namespace {

// Wraps one object of the answer and looks a value up when it is asked for. What the authority
// left out reads as an empty text.
class TSFZRDItem final : public TInterfacedObject, public ISFZRDItem {
public:
    explicit TSFZRDItem(const QJsonObject &values) : m_values(values) { }

    QString TaxPeriod() const override { return m_values["nsqx"].toString(); }
    QString ValidFrom() const override { return m_values["yxqq"].toString(); }
    QString ValidTo() const override { return m_values["yxqz"].toString(); }
    QString LeviedSubItem() const override { return m_values["zspm"].toString(); }
    QString LeviedItem() const override { return m_values["zsxm"].toString(); }

private:
    const QJsonObject m_values;
};

// Works like the item above, for another kind of answer with its own member names.
class TKQYSSSXItem final : public TInterfacedObject, public IKQYSSSXItem {
public:
    explicit TKQYSSSXItem(const QJsonObject &values) : m_values(values) { }

    QString Contact() const override { return m_values["lxr"].toString(); }
    QString ReportTime() const override { return m_values["bysj"].toString(); }
    QString Counterparty() const override { return m_values["xdf"].toString(); }
    QString PlaceOfBusiness() const override { return m_values["jyd"].toString(); }
    QString ReportNumber() const override { return m_values["bh"].toString(); }
    QString ValidFrom() const override { return m_values["yxqq"].toString(); }
    QString ValidTo() const override { return m_values["yxqz"].toString(); }

private:
    const QJsonObject m_values;
};

// Joins the list that TItems provides to the interface that DeclareInfos has to return; nothing is
// left to write in between.
class TDeclareInfos final : public TItems, public IKRV_DeclareInfos { };

// T has to be constructible from a JSON object. One item is made for each element, in the order of
// the answer, and the list is returned when all are in it.
template <class T>
Ref<IItems> AskForItems(const char *code, IKjywrInfo *company)
{
    const QJsonArray values = ListOf(Ask(code, {{"DJXH", company->DJXH()}}));
    const Ref<TItems> items = MakeRef<TItems>();
    for (const QJsonValue &value : values)
        items->Add(MakeRef<T>(value.toObject()).Get());
    return items;
}

// One entry for each REPORT_KIND line in the included list, with table and kind turned into text.
// A kind added there takes part in the loops below by itself. The order matters: DeclareInfos
// takes the first entry for comprehensive income.
constexpr struct {
    const char *name;
    const char *table;
    const char *report;
} Declarations[] = {
#define REPORT_KIND(kind, form, report, name, income, table) {income, #table, #kind},
#include "interfaces/income/ReportKinds.def"
#undef REPORT_KIND
};

// Fills a record by column name and passes over columns it has no property for. So the same code
// serves "SELECT *" from different tables and rows that hold nothing but KJYWRID and SDYF; what
// isn't filled keeps the value a new record has.
Ref<IKRV_DeclareInfo> ReadDeclaration(IKRV_DeclareManager &declarations, IDBQuery &query)
{
    Ref<IKRV_DeclareInfo> record = declarations.NewDeclareInfo();
    for (int index = 0; index < query.Fields()->Count(); ++index) {
        const QString name = query.Fields()->At(index)->Name();
        const QString text = query.Record()->Value(index)->AsText();
        if (record->HasProperty(name) && !text.isEmpty()) // what wasn't sent has no times
            record->SetPropValueByName(name, text);
    }
    return record;
}

// Hands back an open query standing on its first row; Eof right away means that nothing was found.
// Failure raises, so callers needn't check.
Ref<IDBQuery> Read(const QString &sql, std::initializer_list<DBValue> values = {})
{
    Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
    if (!query->Open(sql, values))
        throw Error(query->LastError());
    return query;
}

// Where nobody here has sent the month, another computer may have.
void FollowAuthority(IKRV_DeclareInfo &record, const char *report)
{
    // What was sent from here knows its own state better. An amendment is left out because the
    // journal's entry for the month would make it look sent already.
    if (record.SBBZ() == dsSent || record.SBLX() == dtAmendment)
        return;
    const Ref<IDBQuery> there =
        Read(QStringLiteral("SELECT YBTSE,YBTYE FROM KRV_SBJLB WHERE KJYWRID=? AND SDYF=? AND BBLB=?"),
             {record.KJYWRID(), record.SDYF(), QLatin1String(report)});
    if (there->Eof())
        return;
    // With no tax there is nothing due; tax 100 and owed 0 means paid; tax 100 and owed 40 stays
    // unknown. This touches the record in memory alone and isn't written back.
    const Money tax = there->Record()->Value(0)->AsMoney(), owed = there->Record()->Value(1)->AsMoney();
    record.SetSBBZ(dsSent);
    record.SetSBFKBZ(fsAccepted);
    record.SetKKFKBZ(tax <= Money() ? psNothingDue : owed <= Money() ? psPaid : psUnknown);
}

// A record's caption doesn't depend on its kind.
IKRV_DeclareManager &Declarer()
{
    // Either step can come back null; raising here spares the callers a check for each record.
    IKRV_CategoryManager *income = CategoryManager();
    IKRV_DeclareManager *declarations = income ? income->GetDeclareManager() : nullptr;
    if (!declarations)
        throw Error(QStringLiteral("创建申报管理接口失败！"));
    return *declarations;
}

// Earlier ones whose tax has yet to be paid, as the user reads them. An amendment that was only begun changes nothing.
QStringList OwedMonths(const IKjywrInfo *company)
{
    const ISystemBusinessInfo &months = *GlobalSystemBusinessInfo();
    QStringList owed;
    for (const auto &[name, table, report] : Declarations) {
        // Takes the accepted row with the highest SBCS: if 1 is accepted and 2 isn't, row 1
        // decides. The month being worked on (?3) is left out, and so is everything from KJYF (?2)
        // onwards.
        const Ref<IDBQuery> query =
            Read(QStringLiteral("SELECT * FROM %1 a WHERE KJYWRID=?1 AND SDYF<?2 AND SDYF<>?3 AND SBCS=(SELECT "
                                "MAX(SBCS) FROM %1 b WHERE b.KJYWRID=a.KJYWRID AND b.SDYF=a.SDYF AND b.SBFKBZ=?4)")
                     .arg(QLatin1String(table)),
                 {company->KJYWRID(), months.KJYF(), months.SDYF(), fsAccepted});
        for (; !query->Eof(); query->Next()) {
            const Ref<IKRV_DeclareInfo> record = ReadDeclaration(Declarer(), *query);
            // A month can be owed in several kinds of declaration but is named once.
            if (IsTaxOwed(*record) && !owed.contains(record->SDYF()))
                owed += record->SDYF();
        }
    }
    // Sorted by the raw months, before they are replaced by the captions, whose order would be
    // that of their wording.
    owed.sort();
    for (QString &month : owed)
        month = MonthText(month);
    return owed;
}

} // namespace

// Gives one line for each kind of declaration, and a last one for overdue months if there are any.
// On failure the result is an empty text.
QString TDKDJCompanyManager::DescribeMonth(IKjywrInfo *company)
{
    return Attempt("TDKDJCompanyManager.DescribeMonth", m_error.Get(), QString(), [&] {
        QStringList lines;
        for (const auto &[name, table, report] : Declarations) {
            const std::initializer_list<DBValue> month = {company->KJYWRID(), GlobalSystemBusinessInfo()->SDYF()};
            // The highest SBCS is the latest state of the month; earlier rows don't matter here.
            Ref<IDBQuery> query =
                Read(QStringLiteral("SELECT * FROM %1 WHERE KJYWRID=? AND SDYF=? ORDER BY SBCS DESC LIMIT 1")
                         .arg(QLatin1String(table)),
                     month);
            // A row made of the two keys stands in, so that the journal can still be asked about a
            // month that was sent from another computer.
            if (query->Eof()) // nobody here has opened it yet
                query = Read(QStringLiteral("SELECT ? KJYWRID,? SDYF"), month);
            const Ref<IKRV_DeclareInfo> record = ReadDeclaration(Declarer(), *query);
            FollowAuthority(*record, report);
            // Worked out after FollowAuthority, which may have marked the month as sent: then its
            // state is shown although no persons are recorded here.
            const bool isEmpty = record->SBRC() <= 0 && record->SBRS() <= 0 && record->SBBZ() != dsSent;
            lines += QString::fromUtf8(name) + QStringLiteral("：")
                + (isEmpty ? QStringLiteral("没有需申报的人员") : record->GetStateCaption());
        }
        if (const QStringList months = OwedMonths(company); !months.isEmpty())
            lines += QStringLiteral("%1的税款已逾期未缴").arg(months.join(u'、'));
        return lines.join(u'\n');
    });
}

QString TDKDJCompanyManager::DescribeData(IKjywrInfo *company)
{
    return Attempt("TDKDJCompanyManager.DescribeData", m_error.Get(), QString(), [&] {
        // UNION drops duplicates, so a month counts once: two kinds sent for one month and one
        // kind for the next make 2 months, not 3. The numbered ?1 lets a single bound value serve
        // all parts.
        QStringList sent;
        for (const auto &[name, table, report] : Declarations)
            sent += QStringLiteral("SELECT SDYF FROM %1 WHERE KJYWRID=?1 AND SBBZ=%2")
                        .arg(QLatin1String(table))
                        .arg(dsSent);
        const Ref<IDBQuery> query = Read(
            QStringLiteral("SELECT (SELECT COUNT(*) FROM KRV_NSRJCXXZB WHERE KJYWRID=?1),(SELECT COUNT(*) FROM (%1))")
                .arg(sent.join(QStringLiteral(" UNION "))),
            {company->KJYWRID()});
        return QStringLiteral("人员%1名，已申报%2个月")
            .arg(query->Record()->Value(0)->AsInteger())
            .arg(query->Record()->Value(1)->AsInteger());
    });
}

// Looks across all companies and stops at the first kind that has a sent row. A failed query
// answers false and leaves its text in the error info.
bool TDKDJCompanyManager::HasDeclared()
{
    return Attempt("TDKDJCompanyManager.HasDeclared", m_error.Get(), false, [] {
        return std::ranges::any_of(Declarations, [](const auto &kind) {
            return !Read(QStringLiteral("SELECT 1 FROM %1 WHERE SBBZ=%2 LIMIT 1")
                             .arg(QLatin1String(kind.table))
                             .arg(dsSent))
                        ->Eof();
        });
    });
}

// Something that holds, or may yet. What was declared before there was a number doesn't stand under it.
bool TDKDJCompanyManager::HasDeclaredAsDepartment(const IKjywrInfo *company)
{
    // For each month the row with the highest SBCS decides. It counts when it is an amendment,
    // sent or not, or when it was sent and not voided; a voided last row therefore hides a sent
    // one before it. Months that the journal has with an empty BMBH are passed over. There is no
    // Attempt here: a failed query raises into the caller's.
    return std::ranges::any_of(Declarations, [&](const auto &kind) {
        return !Read(QStringLiteral("SELECT 1 FROM %1 d WHERE KJYWRID=?1 AND SBCS=(SELECT MAX(SBCS) FROM %1 WHERE "
                                    "KJYWRID=?1 AND SDYF=d.SDYF) AND (SBLX=%2 OR SBBZ=%3 AND IFNULL(ZFBZ,0)<>%4) AND "
                                    "NOT EXISTS(SELECT 1 FROM KRV_SBJLB WHERE KJYWRID=?1 AND BBLB='%5' AND "
                                    "SDYF=d.SDYF AND BMBH='') LIMIT 1")
                         .arg(QLatin1String(kind.table))
                         .arg(dtAmendment)
                         .arg(dsSent)
                         .arg(vsVoided)
                         .arg(QLatin1String(kind.report)),
                     {company->KJYWRID()})
                    ->Eof();
    });
}

ResultCode TDKDJCompanyManager::QueryTaxTypes(IKjywrInfo *company, Ref<IItems> &items, IProgressView *progress)
{
    return Attempt("TDKDJCompanyManager.QueryTaxTypes", m_error.Get(), -1, [&] {
        const Progress shown(progress, QStringLiteral("正在查询税费种认定信息，请稍候..."));
        // Assigned after the answer has been read completely; on failure the caller's list stays
        // what it was.
        items = AskForItems<TSFZRDItem>("NC004", company);
        return 0;
    });
}

// Same course as QueryTaxTypes, with another request and item type.
ResultCode TDKDJCompanyManager::QueryCrossRegionMatters(IKjywrInfo *company, Ref<IItems> &items,
                                                        IProgressView *progress)
{
    return Attempt("TDKDJCompanyManager.QueryCrossRegionMatters", m_error.Get(), -1, [&] {
        const Progress shown(progress, QStringLiteral("正在查询跨区域涉税事项，请稍候..."));
        items = AskForItems<TKQYSSSXItem>("NC005", company);
        return 0;
    });
}

ResultCode TDKDJCompanyManager::QueryCrossRegion(const QString &request, QString &reply, IProgressView *progress)
{
    return Attempt("TDKDJCompanyManager.QueryCrossRegion", m_error.Get(), -1, [&] {
        const Progress shown(progress, QStringLiteral("正在查询跨区域涉税事项，请稍候..."));
        // The request is JSON text from the caller; text that doesn't parse is sent as an empty
        // object.
        const QJsonValue data = Ask("NC003", QJsonDocument::fromJson(request.toUtf8()).object());
        // A JSON document needs an object or array at its root, and the answer may be any value:
        // hence the wrapping under "data".
        reply = QString::fromUtf8(QJsonDocument(QJsonObject{{"data", data}}).toJson(QJsonDocument::Compact));
        return 0;
    });
}

ResultCode TDKDJCompanyManager::QueryDownloadPermission(QString &state, IProgressView *progress)
{
    return Attempt("TDKDJCompanyManager.QueryDownloadPermission", m_error.Get(), -1, [&] {
        const Progress shown(progress, QStringLiteral("正在查询下载权限，请稍候..."));
        // An answer without a state gives an empty text and still 0, so the caller has to look at
        // the text as well.
        state = Ask("NC007", {}).toObject()["state"].toString();
        return 0;
    });
}

// The dictionary of regions prefers this file to the one that ships.
ResultCode TDKDJCompanyManager::UpdateRegionRules()
{
    return Attempt("TDKDJCompanyManager.UpdateRegionRules", m_error.Get(), -1, [&] {
        const QByteArray lines = ToGbk(Ask("NC006", {{"LXID", "CantonCode4"}}).toObject()["GZXX"].toString());
        SaveFile file(GlobalDKDJSubAppInfo()->UserDataPath() + QStringLiteral("CantonCode4.dat"));
        // The emptiness test comes first, so an answer without rules doesn't touch the file that
        // is there.
        if (lines.isEmpty() || !file.open(QIODevice::WriteOnly) || file.write(lines) != lines.size() || !file.commit())
            throw Error(QStringLiteral("文件保存失败。"));
        // Runs when the new file is in place; the dictionary's own result becomes the result of
        // the whole.
        return GetXZQHDMCodeDict()->UpdateDict(0);
    });
}

// The authority's clock counts, when it can be asked.
QString TDKDJCompanyManager::CurrentDateTime()
{
    static const QString format = QStringLiteral("yyyy-MM-dd hh:mm:ss");
    // The authority is asked when the clock can't be relied on, the login isn't offline and
    // patience isn't used up. Otherwise the clock answers at once, without the network.
    if (!m_clock.IsRight() && m_kind != lkOffline && !m_patience.IsOver()) {
        m_patience.Ask([&] {
            // Attempt sits inside the callback, so that a failed request comes out as false and
            // not as an exception passing through the waiting code.
            return Attempt("TDKDJCompanyManager.CurrentDateTime", m_error.Get(), false, [&] {
                QDateTime there;
                const auto ask = [&] {
                    there = QDateTime::fromString(Ask("NL012", {}).toObject()["time"].toString(), format);
                };
                GlobalNetManagerCloud()->AskBriefly(ask, 5);
                // A time that doesn't fit the format is invalid and mustn't replace what the clock
                // already has.
                if (there.isValid())
                    m_clock.Set(there);
                return there.isValid();
            });
        });
        // The caller gets a time in any case, counted on from the last answer or taken from this
        // computer, so a failed request isn't reported.
        m_error->Clear();
    }
    return m_clock.Now().toString(format);
}

// Every company's latest declaration of comprehensive income for the current month.
IKRV_DeclareInfos *TDKDJCompanyManager::DeclareInfos()
{
    Attempt("TDKDJCompanyManager.DeclareInfos", m_error.Get(), false, [&] {
        m_declareInfos = MakeRef<TDeclareInfos>();
        const QString month = GlobalSystemBusinessInfo()->SDYF();
        // The query below reads KRV_YKYJ_SBZB by name, so the first entry of Declarations has to
        // be the kind that belongs to that table.
        const char *const report = Declarations[0].report;
        QSet<int> companies;
        // The first record of a company wins. Both loops rely on this: the one over the table to
        // keep the latest row, the one over the journal to add just the companies that have no row
        // here.
        const auto add = [&](const Ref<IKRV_DeclareInfo> &record) {
            if (companies.contains(record->KJYWRID()))
                return;
            companies.insert(record->KJYWRID());
            FollowAuthority(*record, report);
            m_declareInfos->Add(record.Get());
        };
        // SBCS descending puts the latest declaration of each company first, which is the one that
        // add keeps.
        const Ref<IDBQuery> query =
            Read(QStringLiteral("SELECT * FROM KRV_YKYJ_SBZB WHERE SDYF=? ORDER BY KJYWRID, SBCS DESC"), {month});
        for (; !query->Eof(); query->Next())
            add(ReadDeclaration(Declarer(), *query));
        const Ref<IDBQuery> there = Read(QStringLiteral("SELECT KJYWRID,SDYF FROM KRV_SBJLB WHERE SDYF=? AND BBLB=?"),
                                         {month, QLatin1String(report)});
        for (; !there->Eof(); there->Next())
            add(ReadDeclaration(Declarer(), *there));
        return true;
    });
    // The member keeps the list alive, so the pointer holds until the next call replaces it. After
    // a failure it contains what was collected up to then.
    return m_declareInfos.Get();
}
