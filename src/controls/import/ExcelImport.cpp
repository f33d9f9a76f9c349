#include "ExcelImport.h"

#include "ShowExcelContent.h"
#include "controls/forms/Exported.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/SharedPicture.h"
#include "controls/forms/ViewHelpers.h"
#include "frame/CommonObjects.h"
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/Painting.h"
#include "frame/TextFiles.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IBaseFuncs.h"
#include "interfaces/basefuncs/IProgressView.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QSet>

namespace {

const QString Close = QStringLiteral("关闭");
const QString Extension = QStringLiteral(".xls");
const QString WorkbookFilter = QStringLiteral("导出Excel文件（*.xls）|*.xls");

auto Busy()
{
    const auto tell = [](ShareViewState state) {
        if (IShareDataInf *const picture = ActiveSharedPicture())
            picture->SetModuleRunState(state);
    };
    tell(svsBusy);
    return qScopeGuard([tell] { tell(svsReady); });
}

QString WithExtension(const QString &fileName)
{
    const QString name = fileName.trimmed();
    return name.endsWith(Extension, Qt::CaseInsensitive) ? name : name + Extension;
}

bool IsFree(const QString &fileName)
{
    if (!GlobalBaseFuncs()->IsFileLocked(fileName))
        return true;
    GlobalUIService()->ShowInfo(
        QStringLiteral("\"%1\"文件正在被使用，请先关闭该文件，再进行本操作。").arg(QFileInfo(fileName).fileName()));
    return false;
}

// The columns of the result page: one for each rule, so that the cells of a row are found by their place.
Ref<IColumnInfos> ResultColumns(const IColumnInfos &known, const TExcelColumnInfoRecs &rules)
{
    Ref<IColumnInfos> columns = CreateColumnInfos();
    for (const TExcelColumnInfoRec &rule : rules) {
        const Ref<IColumnInfo> column = CreateColumnInfo();
        column->SetCaption(rule.Caption);
        column->SetPropName(rule.PropName);
        column->SetWidth(120);
        for (int index = 0; index < known.GetCount(); ++index) {
            if (known.Items(index)->PropName() == rule.PropName)
                column->Assign(known.Items(index));
        }
        column->SetVisible(rule.ExcelIndex >= 0 || !rule.Value.isEmpty()); // else there is nothing to see in it
        columns->Add(column.Get());
    }
    return columns;
}

class Import {
public:
    explicit Import(TExcelImport import) : m(std::move(import)) { }

    bool Run(QWidget *view);

private:
    int Submit(IItems *good);
    static QString OutcomeOf(const IErrorInfo &answer, const QStringList &hints);
    void ExportErrors(IItems *faulty, const TExcelColumnInfoRecs &rules) const;
    int Read(const QString &fileName, IItems *good, IItems *faulty, const TExcelColumnInfoRecs &rules,
             QString &rowMap) const;
    Ref<IItems> WithoutRepeated(const IItems &rows) const;

    QString Outcome() const
    {
        QStringList texts = {m_outcome, m_remainder.Notes, m_remainder.Text};
        texts.removeAll({});
        return texts.join(QStringLiteral("\n\n"));
    }
    void RunRemainder()
    {
        if (const QString text = m_remainder.Run(); !text.isEmpty())
            m_remainder = {.Notes = m_remainder.Notes, .Text = text};
    }

    TExcelImport m;
    TImportedFile m_file;
    QString m_outcome; // of the last saving
    TImportRemainder m_remainder;
};

bool Import::Run(QWidget *view)
{
    QString fileName;
    if (!GlobalUIService()->OpenFileDialog(fileName, QStringLiteral("导入Excel文件"),
                                           QStringLiteral("导入文件（*.xls;*.xlsx）|*.xls;*.xlsx"))
        || !QFileInfo::exists(fileName))
        return false;
    const auto busy = Busy();
    TExcelColumnInfoRecs rules;
    QString errorText;
    TImportedFile file;
    if (!GetExcelRoleText(fileName, m.RuleKey, m.Columns.Get(), rules, file, errorText, m.TemplateFile,
                          m.IncomeItems)) {
        GlobalUIService()->ShowInfo(errorText);
        return false;
    }
    const Ref<IItems> good = m.NewItems();
    const Ref<IItems> faulty = m.NewItems();
    QString rowMap;
    if (Read(fileName, good.Get(), faulty.Get(), rules, rowMap) != 0)
        return false;
    const Ref<IColumnInfos> columns = ResultColumns(*m.Columns, rules);
    const auto import = std::make_shared<Import>(m); // lives as long as the page
    import->m_file = file;
    ShowImportExcelResult(
        view, fileName, TBaseVSTMgr::CreateBaseVSTMgr(good.Get(), columns.Get()),
        TBaseVSTMgr::CreateBaseVSTMgr(faulty.Get(), columns.Get()), rules, rowMap,
        {.Submit = [import](IItems *rows) { return import->Submit(rows); },
         .Check = [import](const QString &file, IItems *right, IItems *wrong, const TExcelColumnInfoRecs &roles,
                           QString &map) { return import->Read(file, right, wrong, roles, map); },
         .Export = [import, rules](IItems *rows, const IColumnInfos *) { import->ExportErrors(rows, rules); },
         .Outcome = [import] { return import->Outcome(); },
         .Action = [import] { return import->m_remainder.Action; },
         .RunAction = [import] { import->RunRemainder(); }});
    return true;
}

int Import::Read(const QString &fileName, IItems *good, IItems *faulty, const TExcelColumnInfoRecs &rules,
                 QString &rowMap) const
{
    const int result = m.Read(fileName, good, faulty, rules, rowMap, GlobalUIService()->GetProgressView());
    if (result != 0)
        ShowErrorInfoResult(QStringLiteral("导入结果"), m.Error(), Close);
    return result;
}

Ref<IItems> Import::WithoutRepeated(const IItems &rows) const
{
    QSet<QString> seen;
    std::vector<IInterface *> kept;
    for (int index = rows.GetCount() - 1; index >= 0; --index) {
        PaintNowAndThen();
        IInterface *const row = rows.Get(index);
        const QString key = m.KeyOf ? m.KeyOf(row) : QString::number(index);
        if (!seen.contains(key)) {
            seen.insert(key);
            kept.push_back(row);
        }
    }
    Ref<IItems> list = m.NewItems();
    std::for_each(kept.rbegin(), kept.rend(), [&](IInterface *row) {
        PaintNowAndThen();
        list->Add(row);
    });
    return list;
}

int Import::Submit(IItems *good)
{
    const auto busy = Busy();
    const QStringList hints = TBaseVSTMgr::FindingsOf(*good); // among them the lines that are left out
    const Ref<IItems> rows = WithoutRepeated(*good);
    const int result = m.Save(rows.Get(), GlobalUIService()->GetProgressView());
    // What the view does next may change the manager's answer.
    const Ref<IErrorInfo> answer = CreateErrorInfo();
    answer->Assign(m.Error());
    if (result == 0) {
        if (m_file.Remember)
            m_file.Remember();
        good->Clear();
        // Whatever it meets, the rows are stored.
        m_remainder = Guarded("ImportExcelFile.Remainder", nullptr, TImportRemainder(),
                              [&] { return m.Remainder ? m.Remainder(m_file) : TImportRemainder(); });
        if (m.Saved)
            m.Saved(rows->GetCount());
    }
    if (result == 0)
        m_outcome = OutcomeOf(*answer.Get(), hints); // the page shows it
    else
        ShowErrorInfoResult(QStringLiteral("保存结果"), answer.Get(), Close);
    return result;
}

QString Import::OutcomeOf(const IErrorInfo &answer, const QStringList &hints)
{
    static const QRegularExpression rulers(QStringLiteral("^=+\\s*$"), QRegularExpression::MultilineOption);
    const QString text = TakeReport(&answer).remove(u'\r').remove(rulers).trimmed();
    return hints.isEmpty() ? text : text + QStringLiteral("\n\n请留意：\n") + hints.join(u'\n');
}

void Import::ExportErrors(IItems *faulty, const TExcelColumnInfoRecs &rules) const
{
    QString fileName = m.ErrorFileName;
    if (faulty->GetCount() == 0 || !AskNewWorkbook(m.ErrorFileTitle, fileName))
        return;
    const auto busy = Busy();
    const int result = m.ExportErrors(fileName, faulty, rules, GlobalUIService()->GetProgressView());
    if (result == 0)
        RememberErrorSheet(fileName, m.RuleKey, rules);
    ShowExportResult(result, m.Error(), fileName);
}

} // namespace

bool ImportExcelFile(QWidget *view, TExcelImport import)
{
    return Guarded("ImportExcelFile", nullptr, false, [&] { return Import(std::move(import)).Run(view); });
}

void DownloadTemplate(const QString &templateFile, const QString &name, const QString &success,
                      const std::function<bool(const QString &file)> &prepare)
{
    Guarded("DownloadTemplate", nullptr, 0, [&] {
        IUIService *const ui = GlobalUIService();
        if (!QFileInfo::exists(templateFile)) {
            ui->ShowInfo(QStringLiteral("模板文件不存在！"));
            return 0;
        }
        QString target = WithExtension(name);
        if (!AskNewWorkbook(QStringLiteral("保存"), target))
            return 0;
        // Of an installation that can't be changed the copy can.
        if (!QFile::copy(templateFile, target)
            || !QFile::setPermissions(target, QFile::permissions(target) | QFile::WriteOwner)) {
            ui->ShowInfo(QStringLiteral("模板下载失败：文件保存到目标路径失败。"));
        } else if (prepare && !prepare(target)) {
            QFile::remove(target);
            ui->ShowInfo(QStringLiteral("模板文件下载失败。"));
        } else {
            ShowExported(target, success);
        }
        return 0;
    });
}

bool AskExportWorkbook(const QString &title, QString &fileName)
{
    QString name = fileName;
    if (!GlobalUIService()->SaveFileDialog(name, title, WorkbookFilter, Extension))
        return false;
    // The dialog has asked about the name as it was typed.
    const QString full = WithExtension(name);
    if (full != name.trimmed() && !GlobalBaseFuncs()->CanWriteExportFile(full))
        return false;
    if (!IsFree(full))
        return false;
    fileName = full;
    return true;
}
