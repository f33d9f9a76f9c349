#pragma once

#include "workbook/Workbook.h"

#include "frame/InterfacedObject.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <QDateTime>

#include <optional>

class TExcelSheets;

class TExcelService final : public TInterfacedObject, public IExcelService {
public:
    TExcelService();

    IExcelSheet *ActiveSheet() override;
    QString LastError() const override { return m_error; }
    IExcelSheets *Sheets() override;
    void Activate(int index) override;
    void Reset() override;
    bool Open(const QString &fileName) override;
    void TakeOver(IExcelService &other) override;
    bool SaveAs(const QString &fileName) override;

private:
    struct File { // as it was when it was read
        explicit File(const QString &fileName);
        bool operator==(const File &) const = default;

        QString path;
        QDateTime modified;
        qint64 size;
    };

    void Take(std::unique_ptr<Book::Workbook> book);
    void NameSheets(const QString &fileName);
    template <class Work>
    bool Try(const char *operation, Work &&work);

    std::shared_ptr<Book::Workbook> m_book;
    Ref<TExcelSheets> m_sheets;
    std::optional<File> m_file; // that is open
    bool m_isTakenOver = false; // and ready for the next Open
    QString m_error;
    bool m_opened = true; // false after an Open that failed, until the next Open or Reset
};
