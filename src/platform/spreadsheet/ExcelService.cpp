#include "ExcelService.h"

#include "ExcelSheets.h"

#include "frame/Guarded.h"
#include "frame/Module.h"
#include "workbook/PrintLayout.h"

#include <QFileInfo>
#include <QRegularExpression>

#include <algorithm>

TExcelService::TExcelService()
{
    Reset();
}

void TExcelService::Take(std::unique_ptr<Book::Workbook> book)
{
    m_book = std::move(book);
    m_sheets = MakeRef<TExcelSheets>(m_book);
}

void TExcelService::Reset()
{
    Take(Book::Workbook::New());
    m_opened = true;
    m_file.reset();
    m_isTakenOver = false;
}

IExcelSheets *TExcelService::Sheets()
{
    return m_sheets.Get();
}

IExcelSheet *TExcelService::ActiveSheet()
{
    return m_sheets->Sheet(m_book->active);
}

void TExcelService::Activate(int index)
{
    if (m_sheets->Sheet(index))
        m_book->active = index;
}

template <class Work>
bool TExcelService::Try(const char *operation, Work &&work)
{
    m_error.clear();
    try {
        work();
        return true;
    } catch (const Error &error) {
        m_error = error.Message();
    } catch (const std::bad_alloc &) {
        m_error = QStringLiteral("内存不足，无法处理该文件。");
    } catch (const std::exception &exception) {
        m_error = QString::fromUtf8(exception.what());
    }
    ReportFailure(QString::fromLatin1(operation), m_error, nullptr);
    return false;
}

TExcelService::File::File(const QString &fileName)
{
    const QFileInfo info(fileName);
    path = info.absoluteFilePath();
    modified = info.lastModified();
    size = info.size();
}

bool TExcelService::Open(const QString &fileName)
{
    const File file(fileName);
    if (std::exchange(m_isTakenOver, false) && m_file == file)
        return true;
    Reset();
    m_opened = Try("TExcelService.Open", [&] { Take(Book::Workbook::Open(fileName)); });
    if (m_opened)
        m_file = file;
    return m_opened;
}

void TExcelService::TakeOver(IExcelService &other)
{
    auto &owner = dynamic_cast<TExcelService &>(other);
    m_book = owner.m_book;
    m_sheets = owner.m_sheets;
    m_file = owner.m_file;
    m_opened = owner.m_opened;
    m_isTakenOver = m_file.has_value();
    owner.Reset();
}

// A list that was given no name is called as its file.
void TExcelService::NameSheets(const QString &fileName)
{
    static const QRegularExpression Unfit(QStringLiteral("[\\[\\]:*?/\\\\']"));
    const int number = m_book->FindSheet(Book::Workbook::NameOfNew);
    const QString name = QFileInfo(fileName).completeBaseName().remove(Unfit).left(31).trimmed();
    if (number >= 0 && !name.isEmpty())
        m_book->RenameSheet(number, name);
}

bool TExcelService::SaveAs(const QString &fileName)
{
    // Who fills a template without asking whether it opened must not get a file without the form.
    return m_opened && Try("TExcelService.SaveAs", [&] {
               NameSheets(fileName);
               Book::FitForPrint(*m_book);
               m_book->Save(fileName);
           });
}

static const ServiceRegistration<IExcelService, TExcelService> registration;
