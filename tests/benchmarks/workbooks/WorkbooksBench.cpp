// 50,000 rows of 30 columns read and written in both formats, against an office program that converts
// the same file; and the memory that such a workbook takes, against the size of its texts.

#include "fixtures/Bench.h"
#include "platform/spreadsheet/workbook/Workbook.h"

#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

using namespace Book;

// Finds the line that starts with key and turns its kB into MB: 512000 kB gives 500. The result is
// 0 if the file cannot be opened or has no such line.
static double MegabytesInUse(const char *key)
{
    QFile status(QStringLiteral("/proc/self/status"));
    if (!status.open(QIODevice::ReadOnly))
        return 0;
    for (const QByteArray &line : status.readAll().split('\n')) {
        if (line.startsWith(key))
            return line.mid(qsizetype(strlen(key))).simplified().split(' ').value(0).toDouble() / 1024;
    }
    return 0;
}

// As a register of persons with their monthly income looks: names, numbers of identity cards, amounts.
static std::unique_ptr<Workbook> Sample()
{
    auto book = Workbook::New();
    for (int row = 0; row < 50'000; ++row) {
        // Columns 1 and 2 differ in every row, which makes 100,000 separate texts, while columns
        // 0, 3, 4 and 5 repeat just two. The others hold amounts below 10,000 with two decimals:
        // row 1, column 6 gives 643 / 100 = 6.43.
        for (int column = 0; column < 30; ++column) {
            if (column == 1)
                book->SetValue(0, column, row, book->TextValue(QStringLiteral("纳税人%1").arg(row)));
            else if (column == 2)
                book->SetValue(0, column, row, book->TextValue(QString::number(110101199003070000 + row)));
            else if (column < 6)
                book->SetValue(
                    0, column, row,
                    book->TextValue(column % 2 ? QStringLiteral("居民身份证") : QStringLiteral("正常工资薪金所得")));
            else
                book->SetValue(0, column, row, NumberValue((row * 37 + column * 101) % 1'000'000 / 100.0));
        }
    }
    return book;
}

// The size of the first sheet as plain text: the displayed text in UTF-8 plus one byte per cell
// for a separator, so 12.5 counts as 5 bytes.
static double TextMegabytes(const Workbook &book)
{
    qsizetype bytes = 0;
    for (const Row &row : book.sheets[0]->rows) {
        for (const Cell &cell : row.cells)
            bytes += book.Display(cell).toUtf8().size() + 1;
    }
    return static_cast<double>(bytes) / 1048576;
}

int main()
{
    const QTemporaryDir folder;
    const QString office = QStandardPaths::findExecutable(QStringLiteral("soffice"));
    // The sample is freed when the lambda returns, so the rounds below hold one workbook at a
    // time.
    const double text = [&] {
        const auto book = Sample();
        book->Save(folder.filePath("book.xls"));
        book->Save(folder.filePath("book.xlsx"));
        return TextMegabytes(*book);
    }();
    for (const char *from : {"xls", "xlsx"}) {
        // Each format is written from the other, so two turns cover reading and writing of both.
        const QString other = QString::fromLatin1(from) == QLatin1String("xls") ? "xlsx" : "xls";
        const QString source = folder.filePath("book." + QString::fromLatin1(from));
        double read = 1e9;
        double write = 1e9;
        for (int round = 0; round < 3; ++round) {
            // Declared inside the round, so that one copy is gone before the next is read.
            std::unique_ptr<Workbook> book;
            read = std::min(read, Bench::Milliseconds([&] { book = Workbook::Open(source); }));
            write = std::min(write, Bench::Milliseconds([&] { book->Save(folder.filePath("copy." + other)); }));
        }
        Bench::Line(qPrintable(QStringLiteral("workbooks: read .%1").arg(from)), read, "ms");
        Bench::Line(qPrintable(QStringLiteral("workbooks: write .%1").arg(other)), write, "ms");
        // Without the office program the comparison is left out and the other figures still
        // appear.
        if (office.isEmpty())
            continue;
        // Includes the start of the program. A profile in the temporary folder keeps it apart from
        // the user's own settings, and -1 waits without a time limit.
        const double theirs = Bench::Milliseconds([&] {
            QProcess program;
            program.start(office,
                          {"-env:UserInstallation=file://" + folder.filePath("profile"), "--headless", "--convert-to",
                           other, "--outdir", folder.filePath("out"), source});
            program.waitForFinished(-1);
        });
        // Reading plus writing equals one conversion: 6000 ms against 1500 + 500 ms gives 3.
        Bench::Line(qPrintable(QStringLiteral("workbooks: .%1 to .%2 by office").arg(from, other)), theirs, "ms",
                    theirs / (read + write));
    }
    // The peak of this process since its start, including the building of the sample. The office
    // program is a process of its own and does not count.
    const double peak = MegabytesInUse("VmHWM:");
    Bench::Line("workbooks: memory at most", peak, "MB", peak / text);
    return 0;
}
