#pragma once

#include "workbook/Workbook.h"

#include "frame/InterfacedObject.h"
#include "interfaces/spreadsheet/IExcelService.h"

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
    bool SaveAs(const QString &fileName) override;

private:
    void Take(std::unique_ptr<Book::Workbook> book);
    void NameSheets(const QString &fileName);
    template <class Work>
    bool Try(const char *operation, Work &&work);

    std::shared_ptr<Book::Workbook> m_book;
    Ref<TExcelSheets> m_sheets;
    QString m_error;
    bool m_opened = true; // false after an Open that failed, until the next Open or Reset
};
