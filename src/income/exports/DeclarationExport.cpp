/*
 * Fills workbook templates with the lines of a declaration, either as one paper form or as a set
 * of workbooks packed into an archive. The public exports go through Run, which finds the record
 * and turns failures into a result code and the error info. The lines come from functions in the
 * ExportKind, so the code here knows only rows, columns and totals. WriteLines serves both ways:
 * it numbers the lines, writes the cells and adds up the amounts that the totals are then taken
 * from.
 */
#include "DeclarationExport.h"

#include "ExportBook.h"
#include "frame/ErrorInfo.h"
#include "frame/Painting.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "income/Refusal.h"
#include "income/declare/WorkFolder.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QFileInfo>
#include <QScopeGuard>

namespace {

// One bar over all steps of an export.
class ExportProgress {
public:
    // Without a view the steps do nothing, so callers needn't ask.
    ExportProgress(IProgressView *view, int steps) : m_view(view), m_steps(steps)
    {
        if (m_view)
            m_view->ShowProgress({}, m_steps, QStringLiteral("进度"));
    }
    ~ExportProgress()
    {
        // The bar also goes away when an export ends with an exception.
        if (m_view)
            m_view->Hide();
    }
    Q_DISABLE_COPY_MOVE(ExportProgress)

    void Next()
    {
        if (!m_view)
            return;
        // The bar shows the finished steps and the prompt the current one: the first call of three
        // sets position 0 and says 1/3.
        m_view->SetPosition(m_step++);
        m_view->SetPrompt(QStringLiteral("正在导出[%1/%2]，请稍候").arg(m_step).arg(m_steps));
    }

private:
    IProgressView *m_view;
    int m_steps;
    int m_step = 0;
};

// Writes the lines from the first row on and gives the sums of the columns.
std::vector<Money> WriteLines(ExportBook &book, const ExportLines &lines, size_t from, size_t to, int firstRow)
{
    // Indexed by column and as long as the longest line; it stays empty without lines.
    std::vector<Money> sums;
    for (size_t index = from; index < to; ++index) {
        PaintNowAndThen();
        const ExportLine &line = lines[index];
        const int row = firstRow + static_cast<int>(index - from);
        // Counts from the start of the range, so the numbers begin at 1 again in a further
        // workbook.
        book.Write(0, row, QString::number(index - from + 1));
        sums.resize(std::max(sums.size(), line.size()));
        for (size_t column = 1; column < line.size(); ++column) {
            book.Write(static_cast<int>(column), row, line[column]);
            // Only Money is added up. A double or FourDecimals is written but adds nothing to a
            // total.
            if (const Money *const amount = std::get_if<Money>(&line[column]))
                sums[column] += *amount;
        }
    }
    return sums;
}

// A column that no line reached has the sum zero, which also covers a form without lines.
Money SumOf(const std::vector<Money> &sums, int column)
{
    return static_cast<size_t>(column) < sums.size() ? sums[static_cast<size_t>(column)] : Money();
}

QString TextOfMonth(const QString &month)
{
    return GetBaseFuncs()->PeriodFirstDay(month).toString(QStringLiteral("yyyy年MM月dd日"))
        + GetBaseFuncs()->PeriodLastDay(month).toString(QStringLiteral("至yyyy年MM月dd日"));
}

// Writes the workbooks of the hall form into the folder; gives their names.
QStringList WriteHallBooks(const HallForm &form, const IKRV_DeclareInfo &record, const QString &folder,
                           ExportProgress &progress)
{
    const IncomeMonth month{record.KJYWRID(), record.SDYF()};
    std::vector<ExportLines> sheets;
    // One workbook is written even without lines. For a sheet with 100 rows, 99 lines need one
    // workbook, 100 need two and 250 need three; the sheet that needs the most decides for all.
    size_t books = 1;
    for (const ExportSheet &sheet : form.sheets) {
        progress.Next();
        sheets.push_back(sheet.lines(month));
        // A full workbook is followed by another one.
        books = std::max(books, sheets.back().size() / static_cast<size_t>(sheet.rows) + 1);
    }
    const std::vector<ExportText> head = form.head(record);
    const QFileInfo name(form.workbook);
    QStringList files;
    for (size_t number = 0; number < books; ++number) {
        progress.Next();
        // Opened anew from the template, so that nothing of the workbook before is left in it.
        ExportBook book(form.workbook);
        for (size_t index = 0; index < sheets.size(); ++index) {
            const ExportSheet &sheet = form.sheets[index];
            const ExportLines &lines = sheets[index];
            const auto rows = static_cast<size_t>(sheet.rows);
            book.Choose(sheet.name);
            const std::vector<Money> sums = WriteLines(book, lines, std::min(number * rows, lines.size()),
                                                       std::min((number + 1) * rows, lines.size()), sheet.firstRow);
            // Head and totals belong to the first sheet alone, but are repeated in each workbook.
            if (index > 0)
                continue;
            for (const ExportText &text : head)
                book.Write(text.column, text.row, text.text);
            // These are the sums of this workbook's own lines, not of the whole declaration.
            for (const int column : form.totals)
                book.Write(column, sheet.firstRow - 1, SumOf(sums, column));
        }
        // The first file keeps the template's name and the next ones get a number: a.xls, a1.xls,
        // a2.xls.
        files.append(folder + name.completeBaseName() + (number > 0 ? QString::number(number) : QString())
                     + QLatin1Char('.') + name.suffix());
        book.Save(files.last());
    }
    return files;
}

std::vector<ExportText> GeneralHead(const IKRV_DeclareInfo &record)
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    return {{0, 1, QStringLiteral("税款所属期：") + TextOfMonth(record.SDYF())},
            {0, 2, QStringLiteral("扣缴义务人名称：") + company->KJYWRMC()},
            {0, 3,
             QStringLiteral("扣缴义务人纳税人识别号（统一社会信用代码）：") + company->KJYWRBM()
                 + QString(318, QLatin1Char(' ')) + QStringLiteral("\r\n金额单位：人民币元（列至角分）")}};
}

std::vector<ExportText> SharesHead(const IKRV_DeclareInfo &record)
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    // The labels come as UTF-8 literals, hence the conversion.
    const auto day = [](const QDate &date, const char *before) {
        return QString::fromUtf8(before) + date.toString(QStringLiteral("yyyy年MM月dd日"));
    };
    const QString gap(51, u' ');
    return {{0, 1, QStringLiteral("扣缴义务人编码：") + company->KJYWRBM()},
            {0, 2,
             day(GetBaseFuncs()->PeriodFirstDay(record.SDYF()), "税款所属期:")
                 + day(GetBaseFuncs()->PeriodLastDay(record.SDYF()), "至") + gap
                 + day(QDate::currentDate(), "填表日期：") + gap + QStringLiteral("金额单位：元（列至角分）")},
            {4, 3, company->KJYWRMC()}};
}

} // namespace

// The order matters: rows are inserted before the lines are written, so that what the template has
// below its prepared rows moves down and isn't overwritten.
void WriteForm(const QString &workbook, const FormLayout &layout, const IKRV_DeclareInfo &record,
               const ExportLines &lines, const QString &fileName)
{
    PaintWindows(); // the lines may have taken a while
    const int count = static_cast<int>(lines.size());
    ExportBook book(workbook);
    book.Choose(layout.sheet);
    for (const ExportText &text : layout.head(record))
        book.Write(text.column, text.row, text.text);
    // Inserted after the first prepared row, inside the block. With 6 prepared rows from row 8 on,
    // 10 lines need 4 more at row 9.
    if (count > layout.preparedRows)
        book.InsertRows(layout.firstRow + 1, count - layout.preparedRows);
    const std::vector<Money> sums = WriteLines(book, lines, 0, lines.size(), layout.firstRow);
    // Unused prepared rows stay, so 3 lines in that form have their total in row 14, and 10 lines
    // in row 18.
    const int totalRow = layout.firstRow + std::max(count, layout.preparedRows);
    for (const int column : layout.totals)
        book.Write(column, totalRow, SumOf(sums, column));
    for (const int column : layout.dashes)
        book.Write(column, totalRow, QStringLiteral("-"));
    book.Save(fileName);
}

const FormLayout &GeneralForm()
{
    static const FormLayout form = [] {
        FormLayout layout{QStringLiteral("个人所得税扣缴申报表"), 8, 6, {}, {32, 35, 36, 41}, &GeneralHead};
        // Columns 7 to 40 get a total unless they have a dash. Column 41 has a dash and lies
        // beyond the loop, so changing the dashes changes the totals with them.
        for (int column = 7; column < 41; ++column) {
            if (std::ranges::find(layout.dashes, column) == layout.dashes.end())
                layout.totals.push_back(column);
        }
        return layout;
    }();
    return form;
}

const FormLayout &SharesForm()
{
    static const FormLayout form{
        QStringLiteral("限售股转让所得扣缴个人所得税报告表"), 9, 13, {12, 16, 18}, {}, &SharesHead};
    return form;
}

TExportManager::TExportManager(ExportKind kind) : m_kind(std::move(kind)), m_error(CreateErrorInfo()) { }

// Hands over the declaration of the current month.
template <class Body>
int TExportManager::Run(const char *operation, Body &&body)
{
    // Without a manager the record is null, which the other Run refuses.
    IKRV_DeclareManager *const declarations = m_kind.declarations();
    return Run(operation, declarations ? declarations->GetDeclareInfo() : nullptr, body);
}

// The record is checked inside the guard, so a missing one is reported in the same way as a
// failure of the body. A body that gets through gives 0.
template <class Body>
int TExportManager::Run(const char *operation, const Ref<IKRV_DeclareInfo> &record, Body &&body)
{
    return GuardedOrRefused(m_kind.manager + '.' + operation, m_error.Get(), -1, [&] {
        if (!record)
            throw Refusal(ecMessage, QStringLiteral("参数异常。"));
        body(*record);
        return 0;
    });
}

ResultCode TExportManager::ExportStandardExcel(const QString &fileName, IProgressView *view)
{
    return Run("ExportStandardExcel",
               [&](const IKRV_DeclareInfo &record) { WriteStandard(record, fileName, view); });
}

ResultCode TExportManager::ExportDeclaration(IKRV_DeclareInfo *record, const QString &fileName)
{
    return Run("ExportDeclaration", record,
               [&](const IKRV_DeclareInfo &held) { WriteStandard(held, fileName, nullptr); });
}

// Gathers the lines before the template is opened, so a refusal over the data leaves no file
// behind.
void TExportManager::WriteStandard(const IKRV_DeclareInfo &record, const QString &fileName, IProgressView *view) const
{
    ExportProgress progress(view, 3);
    const StandardForm &form = m_kind.standard;
    progress.Next();
    const ExportLines lines = form.lines({record.KJYWRID(), record.SDYF()});
    progress.Next();
    WriteForm(form.workbook, form.layout, record, lines, fileName);
    progress.Next();
}

// The target may be an existing folder, where the archive gets a name of its own, or else the path
// of the archive itself. The second parameter isn't used.
ResultCode TExportManager::ExportHallExcel(const QString &target, const QString &, IProgressView *view)
{
    return Run("ExportHallExcel", [&](const IKRV_DeclareInfo &record) {
        const HallForm &form = m_kind.hall;
        // One step for the lines of each sheet, one for a workbook and one for packing.
        ExportProgress progress(view, static_cast<int>(form.sheets.size()) + 2);
        // Has to live until the archive is packed, as the workbooks go with it at the end of the
        // scope.
        const WorkFolder folder(QStringLiteral("ExportExcel"));
        const QStringList files = WriteHallBooks(form, record, folder.Path(), progress);
        QString archive = target;
        // Gives names like company_title_202405.zip. The company's name passes through
        // FileNamePart first, as it becomes part of a path.
        if (QFileInfo(target).isDir())
            archive += QStringLiteral("/%1_%2_%3.zip")
                           .arg(FileNamePart(GetGlobalVars()->GetKjywrInfo()->KJYWRMC()), form.title, record.SDYF());
        progress.Next();
        bool isPacked = false;
        // The list goes over as one string, a path to a line. The result comes back through the
        // captured flag.
        PaintDuring([&] { isPacked = GetBaseFuncs()->ZipFileList(files.join(QStringLiteral("\r\n")), archive); });
        if (!isPacked)
            throw Refusal(ecMessage, QStringLiteral("压缩文件失败：%1").arg(archive));
    });
}
