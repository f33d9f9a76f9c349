/*
 * Serves the views that work with deferral filings: one manager for the heads of all tables, and
 * under it one manager for each table that handles the rows. Heads are queried, saved and sent by
 * TDeferredManager, which hands out the others through GetKindManager. Rows are loaded, saved,
 * imported and exported by TDeferredKind, and each save of rows passes through SaveDetailItems,
 * where duplicates are checked, totals computed and groups assigned. All managers write to one
 * shared error info, so a message can be read from whichever one the view holds.
 */
#include "Deferral.h"
#include "FilingColumns.h"
#include "FilingManager.h"
#include "FilingSheet.h"
#include "frame/ExchangeInfos.h"
#include "frame/Module.h"
#include "frame/services/TaxNsrManager.h"
#include "income/ResultFile.h"
#include "interfaces/filings/DeferredForms.h"

#include <QSet>

namespace {

class TDeferralRows final : public TItems, public IKRV_YHBA_DYBAItems {
public:
    // Sorts in place by a first property and, where that is equal, by a second, each with its own
    // direction.
    ResultCode SortBy(const QString &first, const QString &second, bool firstAscending, bool secondAscending) override
    {
        // The references in this copy keep the rows alive while Put overwrites their places in the
        // list one after another.
        std::vector<Ref<IBusinessObject>> rows;
        for (int index = 0; index < GetCount(); ++index)
            rows.emplace_back(At<IBusinessObject>(index));
        const auto compare = [](const auto &a, const auto &b, const QString &property, bool isAscending) {
            // Values are compared as text, so 10 comes before 9. Dates written as year, month and
            // day keep their order.
            const int order = QString::compare(a->GetPropValueByName(property), b->GetPropValueByName(property));
            return isAscending ? order : -order;
        };
        // Rows that are equal in both properties stay in the order they had.
        std::ranges::stable_sort(rows, [&](const Ref<IBusinessObject> &a, const Ref<IBusinessObject> &b) {
            const int order = compare(a, b, first, firstAscending);
            return (order != 0 ? order : compare(a, b, second, secondAscending)) < 0;
        });
        for (int index = 0; index < GetCount(); ++index)
            Put(index, rows[static_cast<size_t>(index)].Get());
        return 0;
    }
};

class TDeferralCondition final : public TBusinessObject, public IKRV_YHBA_DYBAQueryCondition {
public:
    FilingStore::Filter Filter() const
    {
        // Properties that were not set go into the filter as empty texts.
        return {.key = m_UNIQUEDECLAREID, .month = m_SDYF, .table = m_BALB, .number = m_BABH};
    }

    TELQUIN_VALUE(QString, UNIQUEDECLAREID)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, BALB)
    TELQUIN_VALUE(QString, BABH)
};

// A group has what one person got together, at most one row of each data type. Of new rows that are saved together the
// n-th of a data type goes into the n-th group; the first is that of the stored rows among them.
void SetGroups(const std::vector<TFilingRow *> &rows, const std::vector<TFilingRow *> &stored)
{
    // Kept for each person: the highest group number in use, the groups that this save may fill,
    // and how many rows of each data type already have a place in them.
    struct Places {
        int last = 0;
        std::vector<int> groups;
        QHash<QString, size_t> taken; // by data type
    };
    QHash<QString, Places> persons;
    // The highest number is taken from all stored rows, also those not being saved, so that a new
    // group does not get a number already in use.
    for (const TFilingRow *row : stored) {
        int &last = persons[row->PersonID()].last;
        last = std::max(last, row->group);
    }
    // A number other than 0 marks a stored row, and it keeps its group. The first one of a person
    // opens the list, and each one counts as a taken place of its data type, so a new row of that
    // type goes one group further.
    for (const TFilingRow *row : rows) {
        if (row->number == 0)
            continue;
        Places &places = persons[row->PersonID()];
        if (places.groups.empty())
            places.groups.push_back(row->group);
        ++places.taken[row->code];
    }
    for (TFilingRow *row : rows) {
        if (row->number != 0)
            continue;
        Places &places = persons[row->PersonID()];
        // Say a stored DYBA0101 row in group 2 is saved with two new rows, and 2 is the highest
        // group. A new DYBA0101 finds one place taken and goes to group 3, while a new DYBA0102
        // finds none and joins group 2.
        const size_t place = places.taken[row->code]++;
        // Without a stored row among those saved the list is empty, and even the first new row
        // gets a fresh group.
        while (places.groups.size() <= place)
            places.groups.push_back(++places.last);
        row->group = places.groups[place];
    }
}

QString PersonOf(const TFilingRow &row)
{
    return row.PersonID();
}

// Works for the one table given to the constructor, and takes the error info from there instead of
// having its own.
class TDeferredKind final : public TFilingManager<IKRV_YHBA_DYBAKindManager> {
public:
    TDeferredKind(const char *table, const Ref<IErrorInfo> &error)
        : TFilingManager("TDeferredKind", Deferrals, error), m_table(QString::fromLatin1(table))
    { }

    Ref<IKRV_YHBA_DYBADeclareItem> NewDeclareItem() override
    {
        return As<IKRV_YHBA_DYBADeclareItem>(Deferrals.newFiling(m_table));
    }
    Ref<IKRV_YHBA_DYBAItem> NewDetailItem(const IKRV_YHBA_DYBADeclareItem *filing, const QString &dataType) override
    {
        // Returns null without a filing or for a data type of another table, so callers have to
        // test the result.
        if (!filing || !IsOwn(dataType))
            return nullptr;
        const Ref<TFilingRow> row = Deferrals.newRow(dataType);
        // The row is tied to its filing before anyone else sees it.
        row->SetFiling(filing);
        return As<IKRV_YHBA_DYBAItem>(row);
    }
    Ref<IColumnInfos> GetColumnInfos(const QString &dataType) override
    {
        return CopyFilingColumns("KRV_YHBA_" + dataType.toLatin1());
    }

    ResultCode LoadDetailItems(IItems *rows, const IKRV_YHBA_DYBAQueryCondition *condition,
                               IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在读取数据，请稍候..."));
        rows->Clear();
        return Do("LoadDetailItems", [&] {
            // A filing that is not in the store is no error: the list stays empty and the result
            // is 0.
            if (const Ref<TFiling> filing =
                    FilingStore::Find(Deferrals, condition->UNIQUEDECLAREID(), FilingStore::Heads))
                Fill(rows, FilingStore::LoadRows(*filing));
            return 0;
        });
    }

    ResultCode SaveDetailItems(IItems *items, const QString &parameters, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在保存数据，请稍候..."));
        return Do("SaveDetailItems", [&] {
            // The order matters: check for duplicates, compute totals, assign groups, then store.
            // A refusal for duplicates therefore comes before any row is changed.
            const std::vector<TFilingRow *> rows = Members<TFilingRow>(items);
            if (OnlyRemoves(parameters))
                return FilingStore::RemoveRows(Deferrals, rows), 0;
            if (!rows.empty()) {
                // The filing is looked up by the key of the first row only, so all rows of one
                // call have to belong to the same filing.
                const Ref<TFiling> filing = FilingStore::Find(Deferrals, rows.front()->key);
                const std::vector<TFilingRow *> stored = filing ? filing->Rows() : std::vector<TFilingRow *>();
                // The rows are compared with those in the store, which catches a person who was
                // entered earlier.
                if (HasEverybodyOnce())
                    UniqueRows<decltype(&PersonOf)>::Check(rows, stored, PersonOf);
                // Totals are computed again here, so that what is stored fits the forms even if
                // the caller changed a value without calling Recompute.
                for (TFilingRow *row : rows)
                    dynamic_cast<TDeferralRow &>(*row).Recompute();
                std::vector<int> groups; // as they were, should the store refuse
                for (const TFilingRow *row : rows)
                    groups.push_back(row->group);
                SetGroups(rows, stored);
                try {
                    FilingStore::SaveRows(Deferrals, rows);
                } catch (...) {
                    // Without this a refused new row would keep a group that was never stored. The
                    // exception goes on to Do afterwards.
                    for (size_t index = 0; index < rows.size(); ++index)
                        rows[index]->group = groups[index];
                    throw;
                }
            }
            // Also set when the list was empty, with a count of 0. Removing returns earlier and
            // sets no such message.
            m_error->SetError(ecMessage, QStringLiteral("成功保存%1条记录。").arg(rows.size()));
            return 0;
        });
    }

    ResultCode SaveWithDetailItems(IKRV_YHBA_DYBADeclareItem *filing, IItems *rows, const QString &parameters,
                                   IProgressView *view) override
    {
        return Do("SaveWithDetailItems", [&] {
            auto &head = dynamic_cast<TFiling &>(*filing);
            // Saving may change the record of the head, so a copy is kept to put the object back
            // when the head or its rows fail.
            const TFiling::Record before = head.record;
            try {
                AsOne([&] {
                    // The head goes first, because SaveDetailItems looks the filing up in the
                    // store.
                    FilingStore::Save({&head});
                    // SaveDetailItems reports a failure by its result and does not throw. Without
                    // turning it into an exception again, the block would end as if both parts had
                    // been saved.
                    if (SaveDetailItems(rows, parameters, view) != 0)
                        throw Refusal(m_error.Get());
                });
            } catch (...) {
                head.record = before;
                throw;
            }
            return 0;
        });
    }

    ResultCode ExportDetails(const IKRV_YHBA_DYBADeclareItem *filing, const IExportInfo *info,
                             IProgressView *view) override
    {
        return Do("ExportDetails", [&] {
            // The sheet is made from the filing found by its key, not from the object that was
            // passed, so only the key of that object counts.
            return FilingSheet::Write(*Required(Given(filing).UNIQUEDECLAREID()), Given(info).FileName(), view), 0;
        });
    }

    // Whoever has deferred shares reports on them, even after he has left.
    Ref<INsrItems> GetNsrItems() override
    {
        // The persons go into a new list because more are added below, and the list of the person
        // manager must not grow with them.
        const Ref<INsrItems> persons = GetTaxNsrManager()->NewNsrItems();
        persons->Assign(GetTaxNsrManager()->GetNormalNsrItems());
        if (m_table == u"DYBA04") {
            (void)Do("GetNsrItems", [&] {
                // Only accepted filings of these two tables count. Whoever is in the list already
                // is not added again, so a person with several rows appears once. If reading
                // fails, the result of Do is ignored and the persons found up to then are
                // returned.
                for (const char *table : {"DYBA01", "DYBA03"}) {
                    const FilingStore::Filter filter{.key = {}, .month = {}, .table = QString::fromLatin1(table)};
                    for (const Ref<TFiling> &filing : FilingStore::Load(Deferrals, filter, FilingStore::Whole)) {
                        if (filing->record.state != fisAccepted)
                            continue;
                        for (const TFilingRow *row : filing->Rows()) {
                            if (row->Person() && !persons->FindByNSRID(row->PersonID()))
                                persons->AddNsrItem(row->Person());
                        }
                    }
                }
                return 0;
            });
        }
        return persons;
    }

    QString GetTemplateFile() override
    {
        const QByteArray title = Deferrals.Table(m_table).title;
        // DYBA04 has no template and gives an empty name. The name for the other tables is built
        // from the title in Tables, so a changed title also needs a renamed template.
        return m_table == u"DYBA04" ? QString() : FilingTemplate(title + "导入模板");
    }

    ResultCode ImportFile(const QString &fileName, const IKRV_YHBA_DYBADeclareItem *filing, IItems *rows,
                          IProgressView *view) override
    {
        rows->Clear();
        return Do("ImportFile", [&] {
            const Ref<TFiling> head = Required(Given(filing).UNIQUEDECLAREID());
            const auto &deferral = dynamic_cast<const TDeferral &>(*head);
            // Both start from the rows that the filing already has, so an imported row is compared
            // with these as well as with the rows read before it.
            UniqueRows known(head->Rows(), PersonOf);
            NewRows newRows(head->Rows());
            FilingSheet sheet(fileName, Deferrals, m_table);
            const auto read = sheet.ReadRows(
                *head,
                [&](TFilingRow &row) {
                    const auto forms = DeferredForms(m_table);
                    // Only forms without fields of their own are matched by data type. If no form
                    // matches, the row needs no ticked box.
                    const auto form = std::ranges::find_if(forms, [&](const DeferredForm &each) {
                        return !each.fields && row.code == QLatin1String(each.rows);
                    });
                    if (form != forms.end() && !deferral.Has(form->box))
                        throw Refusal(ecMessage, QStringLiteral("备案表未选择该激励方式"));
                    if (QString message; !dynamic_cast<const TDeferralRow &>(row).Verify(message))
                        throw Refusal(ecMessage, message);
                    if (HasEverybodyOnce())
                        known.Add(row);
                    // Comes last, so that a row refused by one of the checks above is not counted
                    // among the new ones.
                    newRows.Add(row);
                },
                view);
            // The rows are only put into the list here. They reach the store when the caller
            // passes them to SaveImportItems.
            Fill(rows, read);
            GiveResultFile(sheet.Report(rows->GetCount()), m_error.Get());
            return 0;
        });
    }

    ResultCode SaveImportItems(IItems *rows, const QString &parameters, IProgressView *view) override
    {
        return SaveDetailItems(rows, parameters, view);
    }

private:
    bool IsOwn(const QString &dataType) const
    {
        // Compares with the rows declared for the table, so DYBA0101 belongs to DYBA01 and to no
        // other.
        return std::ranges::any_of(Deferrals.Table(m_table).rows,
                                   [&](const FilingRows &rows) { return dataType == QLatin1String(rows.code); });
    }

    // In the last two tables everybody stands once.
    bool HasEverybodyOnce() const { return m_table == u"DYBA03" || m_table == u"DYBA04"; }

    // Fixed at construction; it decides which data types, checks and template apply.
    const QString m_table;
};

class TDeferredManager final : public TFilingManager<IKRV_YHBA_DYBAManager> {
public:
    TDeferredManager() : TFilingManager("TDeferredManager", Deferrals) { }

    ResultCode QueryDeclareItems(IItems *filings, const IKRV_YHBA_DYBAQueryCondition *condition,
                                 IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在读取数据，请稍候..."));
        return Do("QueryDeclareItems", [&] {
            // The filter comes from TDeferralCondition and not from the interface, so the
            // condition has to be one made by NewQueryCondition.
            Fill(filings, FilingStore::Load(Deferrals, dynamic_cast<const TDeferralCondition &>(*condition).Filter()));
            return 0;
        });
    }

    ResultCode SaveDeclareItems(IItems *filings, const QString &parameters, IProgressView *view) override
    {
        return SaveHeads("SaveDeclareItems", filings, parameters, view);
    }
    ResultCode SendDeclare(IItems *filings, IProgressView *view) override { return Send("SendDeclare", filings, view); }
    ResultCode GetFeedback(IItems *filings, IProgressView *view) override { return Ask("GetFeedback", filings, view); }

    IKRV_YHBA_DYBAKindManager *GetKindManager(const QString &table) override
    {
        // One index serves both arrays, so m_kinds has to stay in the order of the tables in
        // Deferrals. The manager keeps ownership: the pointer is good only as long as this object
        // lives, and it is null for an unknown table.
        for (size_t index = 0; index < std::size(m_kinds); ++index) {
            if (table == QLatin1String(Deferrals.tables[index].code))
                return m_kinds[index].Get();
        }
        return nullptr;
    }

    Ref<IKRV_YHBA_DYBAQueryCondition> NewQueryCondition() override { return MakeRef<TDeferralCondition>(); }
    Ref<IItems> NewDeclareItems() override { return MakeRef<TItems>(); }
    // Rows get a list class of their own because their interface adds SortBy, while heads do with
    // a plain list.
    Ref<IKRV_YHBA_DYBAItems> NewDetailItems() override { return MakeRef<TDeferralRows>(); }
    Ref<IExportInfo> NewExportInfo() override { return MakeRef<TExportInfo>(); }

private:
    // Views ask now this manager, now one of a table: all have one error info.
    const Ref<IKRV_YHBA_DYBAKindManager> m_kinds[4] = {
        MakeRef<TDeferredKind>("DYBA01", m_error), MakeRef<TDeferredKind>("DYBA02", m_error),
        MakeRef<TDeferredKind>("DYBA03", m_error), MakeRef<TDeferredKind>("DYBA04", m_error)};
};

const ServiceRegistration<IKRV_YHBA_DYBAManager, TDeferredManager> manager;

} // namespace
