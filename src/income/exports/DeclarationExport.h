#pragma once

#include "frame/BusinessObject.h"
#include "income/IncomeMonth.h"
#include "interfaces/income/IKRV_DeclareInfo.h"
#include "interfaces/income/IKRV_ExportMgr.h"

#include <functional>
#include <variant>

struct IKRV_DeclareManager;

// The workbooks of a declaration. What tells one kind of income from another is which templates are filled, and with
// which lines: see src/classified/manager/declare/DeclareExport.cpp.

struct FourDecimals {
    Money value;
};

// A line of a sheet, by column. The first one is the number of the line and comes by itself.
using ExportCell = std::variant<std::monostate, QString, Money, double, FourDecimals, QDate>;
using ExportLine = std::vector<ExportCell>;
using ExportLines = std::vector<ExportLine>;

struct ExportText {
    int column;
    int row;
    QString text;
};

struct ExportSheet {
    QString name;
    int firstRow;
    int rows; // that one workbook takes; the others go into the next
    std::function<ExportLines(const IncomeMonth &)> lines;
};

// What a tax hall takes in: as many copies of a template as the longest sheet needs.
struct HallForm {
    QString title; // names the archive in a folder, between company and month
    QString workbook; // the template, in Help/zy
    std::function<std::vector<ExportText>(const IKRV_DeclareInfo &)> head; // of the first sheet
    std::vector<int> totals; // its columns with amounts, whose sums stand in the row above its lines
    std::vector<ExportSheet> sheets; // the first is the declaration itself
};

// How a paper form is filled: its head, its lines and a line with totals below them.
struct FormLayout {
    QString sheet; // the first one when empty
    int firstRow;
    int preparedRows; // which the template has; for more, rows are inserted
    std::vector<int> totals; // the columns with a sum
    std::vector<int> dashes; // and those that can't have one
    std::vector<ExportText> (*head)(const IKRV_DeclareInfo &);
};
// The general declaration form, which has the same 42 columns for nearly every kind of income.
INCOME_API const FormLayout &GeneralForm();
INCOME_API const FormLayout &SharesForm(); // that of restricted shares
// Fills one; raises what the user has to know.
INCOME_API void WriteForm(const QString &workbook, const FormLayout &layout, const IKRV_DeclareInfo &record,
                          const ExportLines &lines, const QString &fileName);

struct StandardForm {
    QString workbook;
    std::function<ExportLines(const IncomeMonth &)> lines;
    const FormLayout &layout = GeneralForm();
};

struct ExportKind {
    QByteArray manager; // class name, for the log
    std::function<IKRV_DeclareManager *()> declarations;
    HallForm hall;
    StandardForm standard;
};

class INCOME_API TExportManager : public TBusinessObject, public IKRV_ExportMgr {
public:
    explicit TExportManager(ExportKind kind);

    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    ResultCode ExportStandardExcel(const QString &fileName, IProgressView *progress) override;
    ResultCode ExportDeclaration(IKRV_DeclareInfo *record, const QString &fileName) override;
    ResultCode ExportHallExcel(const QString &target, const QString &params, IProgressView *progress) override;

private:
    template <class Body>
    int Run(const char *operation, Body &&body);
    template <class Body>
    int Run(const char *operation, const Ref<IKRV_DeclareInfo> &record, Body &&body);
    void WriteStandard(const IKRV_DeclareInfo &record, const QString &fileName, IProgressView *view) const;

    const ExportKind m_kind;
    Ref<IErrorInfo> m_error;
};
