/*
 * Lets pages open message boxes and file dialogs of the desktop. Run picks the operation from its
 * table; the two file dialogs share ChooseFile and the three plain boxes share ShowBox. What the
 * user chose comes back in the reply's data, while the result is 0 in each case.
 */
#include "DkdjService.h"
#include "Replies.h"
#include "controls/forms/FileDialogs.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

namespace {

// Message boxes and file dialogs for pages.
class TPublicIntf final : public TDkdjBusinessBase {
    QString ClassName() const override { return QStringLiteral("TPublicIntf"); }
    bool Run(const QString &operation, const QJsonObject &data, QJsonObject &reply, int &result) override;

    // The dialog gets the default name in file and leaves the chosen path there.
    template <class Dialog>
    static int ChooseFile(const QJsonObject &data, QJsonObject &reply, Dialog &&dialog)
    {
        QString file = TextOf(data, "params.defaultFilename");
        const QString filter = TextOf(data, "params.filter");
        const bool isChosen = dialog(file, filter.isEmpty() ? QStringLiteral("所有文件(*.*)|*.*") : filter);
        // Cancelling is a success too; a page recognises it by the missing "filename".
        reply = isChosen ? BuildTextReply("filename", file) : BuildSuccessReply();
        return 0;
    }
    int OpenDialog(const QJsonObject &data, QJsonObject &reply)
    {
        return ChooseFile(data, reply, [](QString &file, const QString &filter) {
            return GlobalUIService()->OpenFileDialog(file, QStringLiteral("打开"), filter);
        });
    }
    int SaveAsDialog(const QJsonObject &data, QJsonObject &reply)
    {
        return ChooseFile(data, reply, [&](QString &file, const QString &filter) {
            return ExecuteSaveDialog(file, QStringLiteral("保存"), filter, TextOf(data, "params.defaultExt"));
        });
    }
    static bool ExecuteSaveDialog(QString &file, const QString &title, const QString &filter, const QString &extension)
    {
        constexpr bool asksItself = false;
        if (!ShowSaveFileDialog(file, title, filter, extension, asksItself))
            return false;
        // As file is a reference, the trimmed path is both the one checked and the one the page
        // gets. A refusal by the check looks to the page like a cancelled dialog.
        file = file.trimmed();
        return GetBaseFuncs()->CanWriteExportFile(file);
    }

    // The method to call is a template argument, so each box becomes a function with the signature
    // that the table needs.
    template <auto Show>
    int ShowBox(const QJsonObject &data, QJsonObject &reply)
    {
        (GlobalUIService()->*Show)(TextOf(data, "params.message"), TextOf(data, "params.detail"));
        reply = BuildSuccessReply();
        return 0;
    }
    int ConfirmDialogA(const QJsonObject &data, QJsonObject &reply)
    {
        const bool isYes = GlobalUIService()->Confirm(TextOf(data, "params.message"), TextOf(data, "params.detail"));
        // No is a success as well: the answer stands in data.result as true or false.
        reply = BuildFlagReply("result", isYes);
        return 0;
    }
};

bool TPublicIntf::Run(const QString &operation, const QJsonObject &data, QJsonObject &reply, int &result)
{
    using T = TPublicIntf;
    // An exception in a Logged operation ends in RunLogged, one in the others goes straight to
    // DoRoute.
    static constexpr Operation<T> operations[] = {
        {"OpenDialog", &T::OpenDialog, Logged},
        {"SaveAsDialog", &T::SaveAsDialog, Logged},
        {"InfoDialog", &T::ShowBox<&IUIService::ShowInfo>},
        {"WarnDialog", &T::ShowBox<&IUIService::ShowWarning>},
        {"ErrorDialog", &T::ShowBox<&IUIService::ShowError>},
        {"ConfirmDialogA", &T::ConfirmDialogA},
    };
    return RunFrom<T>(operations, *this, operation, data, reply, result);
}

// Registers the class when the library is loaded. Pages use this name, as in
// "PublicIntf.OpenDialog"; ClassName serves the log and error texts.
const DkdjRegistration<TPublicIntf> registration("PublicIntf");

} // namespace
