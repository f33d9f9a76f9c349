/*
 * Offers two services for instalment filings: one deals with whole filings, the other with the
 * rows of a single filing. Both hand out empty objects for the caller to fill and run their real
 * work inside Do, which turns it into a ResultCode. Rows come from the store or from a workbook;
 * an import only puts them into the caller's list, and SaveItems is what stores them. The row
 * service remembers the filing queried last, so QueryItems has to run before ExportExcel.
 */
#include "FilingColumns.h"
#include "FilingManager.h"
#include "FilingSheet.h"
#include "Instalment.h"
#include "frame/Module.h"
#include "income/ResultFile.h"
#include "interfaces/frame/IImportInfo.h"

#include <QSet>

namespace {

class TInstalmentHeads final : public TFilingManager<IKRV_YHBA_FQBADeclareInfoMgr> {
public:
    TInstalmentHeads() : TFilingManager("TInstalmentHeads", Instalments) { }

    Ref<IKRV_YHBA_FQBADeclareInfo> NewDeclareInfo(int kind) override
    {
        return MakeRef<TInstalment>(QString::number(kind));
    }
    Ref<IItems> NewDeclareInfos() override { return MakeRef<TItems>(); }

    ResultCode QueryDeclareInfos(Ref<IItems> &filings, const QString &month, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在读取数据，请稍候..."));
        filings = MakeRef<TItems>();
        return Do("QueryDeclareInfos", [&] {
            // Key and table stay empty, so the month is the only criterion given to the store.
            Fill(filings.Get(), FilingStore::Load(Instalments, {.key = {}, .month = month, .table = {}}));
            return 0;
        });
    }
    ResultCode SaveDeclareInfos(IItems *filings, const QString &parameters, IProgressView *view) override
    {
        return SaveHeads("SaveDeclareInfos", filings, parameters, view);
    }
    ResultCode SendDeclare(IItems *filings, IProgressView *view) override { return Send("SendDeclare", filings, view); }
    ResultCode GetFeedback(IItems *filings, IProgressView *view) override { return Ask("GetFeedback", filings, view); }
};

// The key by which UniqueRows compares rows. The cast is to a reference, so a row of another class
// throws std::bad_cast instead of yielding a wrong key.
QString KeyOf(const TFilingRow &row)
{
    return dynamic_cast<const TInstalmentRow &>(row).Key();
}

class TInstalmentRows final : public TFilingManager<IKRV_YHBA_FQBAManager> {
public:
    TInstalmentRows() : TFilingManager("TInstalmentRows", Instalments) { }

    Ref<IKRV_YHBA_FQBAItem> NewItem(int kind) override { return MakeRef<TInstalmentRow>(QString::number(kind)); }
    Ref<IColumnInfos> GetColumnInfos(int kind) override
    {
        // front() needs the table of this kind to have at least one list of rows; the columns of
        // the first list are the ones copied.
        return CopyFilingColumns(Instalments.Table(QString::number(kind)).rows.front().columns);
    }
    Ref<IItems> NewItems() override { return MakeRef<TItems>(); }

    ResultCode QueryItems(Ref<IItems> &rows, const IFiling *filing, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在读取数据，请稍候..."));
        rows = MakeRef<TItems>();
        return Do("QueryItems", [&] {
            // Remembered before the rows are loaded, so ExportExcel goes by this filing even when
            // loading fails.
            m_asked = Given(filing).WYSBH();
            Fill(rows.Get(), FilingStore::LoadRows(dynamic_cast<const TFiling &>(*filing)));
            return 0;
        });
    }

    ResultCode SaveItems(int, IItems *items, const QString &parameters, IProgressView *view) override
    {
        const Progress progress(view, QStringLiteral("正在保存数据，请稍候..."));
        return Do("SaveItems", [&] {
            const std::vector<TFilingRow *> rows = Members<TFilingRow>(items);
            if (OnlyRemoves(parameters))
                return FilingStore::RemoveRows(Instalments, rows), 0;
            // The first row's key decides the filing, so all rows of one call are compared with
            // the stored rows of that single filing.
            const Ref<TFiling> filing =
                rows.empty() ? nullptr : FilingStore::Find(Instalments, rows.front()->key); // else the store refuses
            if (filing)
                UniqueRows<decltype(&KeyOf)>::Check(rows, filing->Rows(), KeyOf);
            FilingStore::SaveRows(Instalments, rows);
            m_error->SetError(ecMessage, QStringLiteral("成功保存%1条记录。").arg(rows.size()));
            return 0;
        });
    }

    ResultCode ExportExcel(int, const QString &fileName, IProgressView *view) override
    {
        return Do("ExportExcel", [&] { return FilingSheet::Write(*Required(m_asked), fileName, view), 0; });
    }

    QString GetTemplateFile(int kind) override
    {
        return FilingTemplate(Instalments.Table(QString::number(kind)).title);
    }

    ResultCode ImportExcel(const IImportInfo *info, Ref<IItems> &rows, IProgressView *view) override
    {
        rows = MakeRef<TItems>();
        return Do("ImportExcel", [&] {
            const Ref<TFiling> filing = Required(GetParamValue(Given(info).Tag(), QStringLiteral("WYSBH")));
            // Both start with the stored rows and grow with each row that passes, so a row is held
            // against the filing and also against the rows read before it from the same workbook.
            UniqueRows known(filing->Rows(), KeyOf);
            NewRows newRows(filing->Rows());
            FilingSheet sheet(info->FileName(), Instalments, filing->record.table);
            const auto check = [&](TFilingRow &row) {
                // Verify comes first: a row refused here is added to neither known nor newRows and
                // can't get in the way of a later one.
                if (QString message, property; !dynamic_cast<TInstalmentRow &>(row).Verify(message, property))
                    throw Refusal(ecMessage, message);
                known.Add(row);
                newRows.Add(row);
            };
            Fill(rows.Get(), sheet.ReadRows(*filing, check, view));
            GiveResultFile(sheet.Report(rows->GetCount()), m_error.Get());
            return 0;
        });
    }

private:
    QString m_asked; // the filing whose rows were asked for last
};

const ServiceRegistration<IKRV_YHBA_FQBADeclareInfoMgr, TInstalmentHeads> heads;
const ServiceRegistration<IKRV_YHBA_FQBAManager, TInstalmentRows> rows;

} // namespace
