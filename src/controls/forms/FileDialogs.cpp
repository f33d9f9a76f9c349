#include "FileDialogs.h"

#include "FrontWindow.h"
#include "SharedPicture.h"
#include "controls/style/Look.h"
#include "platform/system/Paths.h"

#include <QDir>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QIdentityProxyModel>
#include <QRegularExpression>
#include <QSettings>
#include <QStandardPaths>
#include <QTreeView>

namespace {

// Where the desktop has no dialog of its own: room for name, size, type and date.
constexpr QSize DialogSize(820, 520);
constexpr int ColumnWidths[] = {290, 90, 100, 170};

// "Excel文件(*.xls)|*.xls;*.xlsx" as Qt writes it: "Excel文件 (*.xls *.xlsx)".
QStringList NameFilters(const QString &filter)
{
    static const QRegularExpression patterns(QStringLiteral("\\s*[(（][^()（）]*\\*[^()（）]*[)）]\\s*$"));
    QStringList filters;
    const QStringList parts = filter.split(u'|');
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        QString name = parts[i];
        name.remove(patterns);
        QStringList masks = parts[i + 1].split(u';');
        masks.replaceInStrings(QRegularExpression(QStringLiteral("^\\*\\.\\*$")), QStringLiteral("*")); // all files
        filters << QStringLiteral("%1 (%2)").arg(name, masks.join(u' '));
    }
    return filters;
}

// ".xls" of "Excel文件 (*.xls)"; empty where there are several.
QString ExtensionOf(const QString &nameFilter)
{
    static const QRegularExpression mask(QStringLiteral("\\(\\*(\\.\\w+)\\)$"));
    return mask.match(nameFilter).captured(1);
}

// Kind and date of files, which Qt writes as the system does and not as the program.
class FileTexts final : public QIdentityProxyModel {
public:
    using QIdentityProxyModel::QIdentityProxyModel;

    QVariant data(const QModelIndex &index, int role) const override
    {
        enum { Type = 2, Changed = 3 };
        const auto *const files = qobject_cast<const QFileSystemModel *>(sourceModel());
        if (files && role == Qt::DisplayRole && index.column() == Changed)
            return files->lastModified(mapToSource(index)).toString(QStringLiteral("yyyy-MM-dd HH:mm"));
        if (files && role == Qt::DisplayRole && index.column() == Type && files->isDir(mapToSource(index)))
            return QStringLiteral("文件夹");
        return QIdentityProxyModel::data(index, role);
    }
};

QWidget *Owner()
{
    Look::Apply();
    return FrontWindow();
}

bool Run(QFileDialog &dialog, const QString &module, const QString &title, QString &choice)
{
    const PopupRecord record;
    if (IShareDataInf *picture = ActiveSharedPicture())
        picture->OpenedPopup(0, module, title, svtWinForm);
    if (!title.isEmpty())
        dialog.setWindowTitle(title);
    dialog.setProxyModel(new FileTexts(&dialog));
    dialog.resize(DialogSize);
    if (auto *list = dialog.findChild<QTreeView *>()) {
        for (int column = 0; column < 4; ++column)
            list->header()->resizeSection(column, ColumnWidths[column]);
    }
    const bool isChosen = dialog.exec() == QDialog::Accepted && !dialog.selectedFiles().isEmpty();
    if (QWidget *const below = dialog.parentWidget())
        below->activateWindow(); // which not every desktop does
    if (!isChosen)
        return false;
    choice = QDir::toNativeSeparators(dialog.selectedFiles().constFirst());
    return true;
}

// A dialog begins where the last one ended.
class StartFolder {
public:
    QString Get() const
    {
        for (const QString &folder :
             {m_settings.value(Key).toString(), QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)}) {
            if (!folder.isEmpty() && QDir(folder).exists())
                return folder;
        }
        return QDir::homePath(); // a new account may have no folder for documents
    }
    void Set(const QString &folder) { m_settings.setValue(Key, folder); }

private:
    static inline const QString Key = QStringLiteral("Folder");
    QSettings m_settings{Paths::User() + QStringLiteral("/dialogs.ini"), QSettings::IniFormat};
};

bool RunForFile(QFileDialog &dialog, const QString &module, const QString &title, const QString &filter,
                const QString &defaultExtension, QString &fileName)
{
    if (!fileName.contains(u'/'))
        dialog.setDirectory(StartFolder().Get());
    dialog.setNameFilters(NameFilters(filter));
    QString extension = defaultExtension.trimmed();
    extension.remove(QRegularExpression(QStringLiteral("^[*.]+")));
    dialog.setDefaultSuffix(extension);
    if (!fileName.isEmpty())
        dialog.selectFile(fileName);
    if (!Run(dialog, module, title, fileName))
        return false;
    StartFolder().Set(QFileInfo(fileName).absolutePath()); // not the dialog's own: the path may have been typed
    return true;
}

} // namespace

bool ShowOpenFileDialog(QString &fileName, const QString &title, const QString &filter, const QString &defaultExtension)
{
    QFileDialog dialog(Owner());
    dialog.setFileMode(QFileDialog::ExistingFile);
    return RunForFile(dialog, QStringLiteral("frmOpenFile"), title, filter, defaultExtension, fileName);
}

bool ShowSaveFileDialog(QString &fileName, const QString &title, const QString &filter, const QString &defaultExtension,
                        bool confirmOverwrite)
{
    QFileDialog dialog(Owner());
    dialog.setOption(QFileDialog::DontConfirmOverwrite, !confirmOverwrite);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    // Of several kinds of file the chosen one counts, whatever the name says.
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog,
                     [&](const QString &kind) { dialog.setDefaultSuffix(ExtensionOf(kind)); });
    if (!RunForFile(dialog, QStringLiteral("frmSaveFile"), title, filter, defaultExtension, fileName))
        return false;
    const QString extension = ExtensionOf(dialog.selectedNameFilter());
    if (dialog.nameFilters().size() > 1 && !fileName.endsWith(extension, Qt::CaseInsensitive))
        fileName += extension;
    return true;
}

bool ShowFolderDialog(QString &folder, const QString &title)
{
    QFileDialog dialog(Owner());
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOption(QFileDialog::ShowDirsOnly);
    dialog.setDirectory(QDir(folder).exists() && !folder.isEmpty() ? folder : StartFolder().Get());
    if (!Run(dialog, QStringLiteral("frmSelectFile"), title, folder))
        return false;
    StartFolder().Set(folder);
    return true;
}
