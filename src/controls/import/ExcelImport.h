#pragma once

#include "ImportExcelRole.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

class QWidget;
struct IProgressView;

// What an import leaves to decide, told below its outcome.
struct TImportRemainder {
    QString Notes; // what else there is to know
    QString Text;
    QString Action; // caption of a button; empty when there is nothing to be done
    std::function<QString()> Run; // gives the text that takes the place of the other; nothing when the user steps back
};

// The buttons "导入", "模板下载" and "导出" of a list. The view says what is particular to its rows, its manager reads,
// checks and saves them:
//
//   ImportExcelFile(this, {
//       .RuleKey = m_manager->GetSDXM(),
//       .Caption = m_manager->GetItemCaption(),
//       .Columns = m_manager->GetColumnInfos(),
//       .TemplateFile = TemplateFile(),
//       .NewItems = [this] { return m_manager->NewTaxItems(); },
//       ...
struct TExcelImport {
    QString RuleKey; // names the kind of import; the columns chosen by the user are remembered under it
    QString ErrorFileName; // proposed for the rows with errors, without extension
    QString ErrorFileTitle = QStringLiteral("导出Excel文件");
    Ref<IColumnInfos> Columns; // the manager's; those with IsImport take part
    QString TemplateFile;
    QStringList IncomeItems; // names of those that a file without such a column can be about

    std::function<Ref<IItems>()> NewItems;
    // The manager's operations: 0 on success, else Error says why. rowMap is the manager's own and handed back
    // when the rows with errors are read again.
    std::function<int(const QString &fileName, IItems *good, IItems *faulty, const TExcelColumnInfoRecs &rules,
                      QString &rowMap, IProgressView *progress)>
        Read;
    std::function<int(IItems *rows, IProgressView *progress)> Save;
    std::function<int(const QString &fileName, IItems *faulty, const TExcelColumnInfoRecs &rules,
                      IProgressView *progress)>
        ExportErrors;
    std::function<IErrorInfo *()> Error;
    std::function<QString(IInterface *row)> KeyOf; // of rows with the same key the last one in the file is saved
    // Asked whenever rows were stored, with what else the file has.
    std::function<TImportRemainder(const TImportedFile &file)> Remainder;
    std::function<void(int count)> Saved; // so many rows are stored: the view shows them
};

// Asks for the file and its columns, reads it and shows the result page over the view. False when nothing came
// of it, which the user knows.
CONTROLS_API bool ImportExcelFile(QWidget *view, TExcelImport import);

// Gives the user a copy of a template; an existing file of that name stays, the copy gets a number. prepare may
// fill the copy in and gives false when it can't.
CONTROLS_API void DownloadTemplate(const QString &templateFile, const QString &name, const QString &success,
                                   const std::function<bool(const QString &file)> &prepare = {});

// Asks where to export to. The name gets ".xls" when it lacks it; a file that is in use or may not be replaced
// is refused.
CONTROLS_API bool AskExportWorkbook(const QString &title, QString &fileName);
