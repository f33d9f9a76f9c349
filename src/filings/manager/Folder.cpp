/*
 * Turns the workbooks of a folder into filings of one kind and stores each by itself, so that a
 * bad file doesn't hold up the others. ImportFolder first collects the content of what is stored
 * already; then a file goes through ReadFiling, is compared with that content and saved. It ends
 * as stored, passed over or faulty, and the last two are told apart by the type of what was
 * thrown. The report gives the counts and a line for each reason.
 */
#include "Folder.h"

#include "FilingSheet.h"
#include "FilingStore.h"
#include "RowChecks.h"
#include "frame/Ask.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QDir>
#include <QSet>

namespace {

// What isn't to be imported, and isn't wrong either.
struct Passed final : Refusal {
    explicit Passed(const QString &reason) : Refusal(ecMessage, reason) { }
};

// Raises what is wrong with the file, a line for each fault.
Ref<TFiling> ReadFiling(const FilingKind &kind, const QString &fileName)
{
    const FilingTable &table = kind.tables.front();
    // Optional, since the sheet is opened inside the try but read after it.
    std::optional<FilingSheet> sheet;
    try {
        sheet.emplace(fileName, kind, QString());
    } catch (const FilingSheet::OtherForm &) {
        throw Passed(QStringLiteral("不是%1，已跳过。").arg(QString::fromUtf8(table.title)));
    }
    // A file without this code is let through; only one with another company's code is passed
    // over.
    const QString company = sheet->Head(QStringLiteral("KJYWRBM")).value_or(QString());
    if (!company.isEmpty() && company != GlobalKjywrInfo()->KJYWRBM())
        throw Passed(QStringLiteral("是其他单位的备案表，已跳过。"));
    const Ref<TFiling> filing = kind.newFiling({});
    sheet->TakeHead(*filing);
    for (const Ref<TFilingRow> &row : sheet->ReadRows(
             *filing, [](TFilingRow &) {}, nullptr, true))
        filing->List(row->code)->Add(row.Get());
    // The faults gathered while reading come first; kind.fault is asked only of a filing that was
    // read without any.
    if (const QStringList faults = sheet->FaultLines(); !faults.isEmpty())
        throw Refusal(ecMessage, faults.join(u'\n'));
    if (const QString fault = kind.fault(*filing); !fault.isEmpty())
        throw Refusal(ecMessage, fault);
    return filing;
}

} // namespace

FolderImport ImportFolder(const FilingKind &kind, const QString &folder, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在加载数据，请稍候..."));
    QStringList files = QDir(folder).entryList({QStringLiteral("*.xls"), QStringLiteral("*.xlsx")}, QDir::Files,
                                               QDir::Name | QDir::IgnoreCase);
    // Excel leaves such owner files beside a workbook that is open.
    files.removeIf([](const QString &name) { return name.startsWith(QStringLiteral("~$")); });
    FolderImport result;
    if (files.isEmpty()) {
        result.report = QStringLiteral("所选文件夹中没有可导入的文件。");
        return result;
    }
    QSet<QString> known;
    for (const Ref<TFiling> &filing :
         FilingStore::Load(kind, {.key = {}, .month = {}, .table = {}}, FilingStore::Whole))
        known.insert(ContentOf(*filing));
    int faulty = 0, passed = 0;
    QStringList lines;
    for (const QString &name : std::as_const(files)) {
        progress.MoveTo(static_cast<int>((faulty + passed + result.stored.size()) * 100 / files.size()));
        const QString file = QStringLiteral("【%1】").arg(name);
        try {
            const Ref<TFiling> filing = ReadFiling(kind, QDir(folder).filePath(name));
            const QString content = ContentOf(*filing);
            if (known.contains(content))
                throw Passed(QStringLiteral("与已有备案相同，已跳过。"));
            FilingStore::SaveWhole(*filing);
            // Only after the save: if that fails, a second file with the same content still gets
            // its try.
            known.insert(content);
            result.stored.push_back(filing);
        } catch (const Passed &reason) {
            // This handler has to stand before the one for Error, or a skipped file would count as
            // faulty.
            ++passed;
            lines << file + reason.Message();
        } catch (const Error &error) {
            ++faulty;
            for (const QString &fault : error.Message().split(u'\n'))
                lines << file + fault;
        }
    }
    lines.prepend(QStringLiteral("共读取%1个文件：导入%2个，有误%3个，跳过%4个。")
                      .arg(files.size())
                      .arg(result.stored.size())
                      .arg(faulty)
                      .arg(passed));
    result.report = lines.join(QStringLiteral("\r\n"));
    return result;
}
