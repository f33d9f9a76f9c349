#include "UIService.h"

#include "GuideLayer.h"
#include "InputDialogs.h"
#include "MsgDlg.h"
#include "ProgressView.h"
#include "ResultListView.h"
#include "SplashView.h"
#include "controls/forms/FileDialogs.h"
#include "frame/Guarded.h"
#include "frame/Module.h"

namespace {

const ServiceRegistration<IUIService, TDefalutUIService> registration;

// What a box answers that could not be shown: as if the user had closed it.
constexpr int ClosedOfTwo = 2;
constexpr int ClosedOfThree = 3;

int Ask(const char *operation, MsgKind kind, const QString &message, const QString &detail, int closed = ClosedOfTwo)
{
    return Guarded(operation, nullptr, closed, [&] { return ShowMsgDlg(kind, message, detail); });
}

int AskWithCheck(const char *operation, MsgKind kind, const QString &message, bool &checked,
                 const QString &checkCaption, int closed = ClosedOfTwo, const QString &title = {},
                 const QString &confirmText = {})
{
    return Guarded(operation, nullptr, closed,
                   [&] { return ShowMsgDlgEx(title, kind, message, checked, checkCaption, confirmText); });
}

// Callers write a line break as "\n" in two characters.
QString WithLineBreaks(QString message)
{
    return message.replace(QLatin1String("\\n"), QLatin1String("\n"));
}

template <class I, class View>
I *Shared(Ref<I> &view)
{
    if (!view)
        view = Ref<I>(new View);
    return view.Get();
}

} // namespace

void TDefalutUIService::ShowInfo(const QString &message, const QString &detail)
{
    Ask("TDefalutUIService.ShowInfo", mkInfo, WithLineBreaks(message), detail);
}

void TDefalutUIService::ShowWarning(const QString &message, const QString &detail)
{
    Ask("TDefalutUIService.ShowWarning", mkWarning, message, detail);
}

void TDefalutUIService::ShowError(const QString &message, const QString &detail)
{
    Ask("TDefalutUIService.ShowError", mkError, message, detail);
}

bool TDefalutUIService::Confirm(const QString &message, const QString &detail)
{
    return Ask("TDefalutUIService.Confirm", mkConfirm, message, detail) == 1;
}

int TDefalutUIService::ConfirmYesNoCancel(const QString &message, const QString &detail)
{
    return Ask("TDefalutUIService.ConfirmYesNoCancel", mkYesNoCancel, message, detail, ClosedOfThree);
}

int TDefalutUIService::ConfirmYesNo(const QString &message, const QString &detail)
{
    return Ask("TDefalutUIService.ConfirmYesNo", mkYesNo, message, detail);
}

int TDefalutUIService::ConfirmYesNoCancelCheck(const QString &message, bool &checked, const QString &checkCaption)
{
    return AskWithCheck("TDefalutUIService.ConfirmYesNoCancelCheck", mkYesNoCancelCheck, message, checked, checkCaption,
                        ClosedOfThree);
}

int TDefalutUIService::ConfirmYesNoCheck(const QString &message, bool &checked, const QString &checkCaption)
{
    return AskWithCheck("TDefalutUIService.ConfirmYesNoCheck", mkYesNoCheck, message, checked, checkCaption);
}

int TDefalutUIService::ConfirmOkCheck(const QString &message, bool &checked, const QString &checkCaption)
{
    return AskWithCheck("TDefalutUIService.ConfirmOkCheck", mkOkCheck, message, checked, checkCaption);
}

bool TDefalutUIService::SelectFolder(QString &folder, const QString &title, const QString &initialFolder)
{
    return Guarded("TDefalutUIService.SelectFolder", nullptr, false, [&] {
        QString choice = initialFolder.isEmpty() ? folder : initialFolder;
        if (!ShowFolderDialog(choice, title))
            return false;
        folder = choice;
        return true;
    });
}

bool TDefalutUIService::OpenFileDialog(QString &fileName, const QString &title, const QString &filter,
                                       const QString &defaultExtension)
{
    return Guarded("TDefalutUIService.OpenFileDialog", nullptr, false,
                   [&] { return ShowOpenFileDialog(fileName, title, filter, defaultExtension); });
}

bool TDefalutUIService::SaveFileDialog(QString &fileName, const QString &title, const QString &filter,
                                       const QString &defaultExtension)
{
    return Guarded("TDefalutUIService.SaveFileDialog", nullptr, false,
                   [&] { return ShowSaveFileDialog(fileName, title, filter, defaultExtension); });
}

int TDefalutUIService::ShowResultList(const QString &text, const QString &buttons, const QString &caption)
{
    return Guarded("TDefalutUIService.ShowResultList", nullptr, -1,
                   [&] { return MakeRef<TDefalutResultListView>()->ShowText(text, buttons, caption); });
}

int TDefalutUIService::ShowResultListFromFile(const QString &fileName, const QString &buttons, const QString &caption)
{
    return Guarded("TDefalutUIService.ShowResultListFromFile", nullptr, -1,
                   [&] { return MakeRef<TDefalutResultListView>()->ShowFile(fileName, buttons, caption); });
}

IResultListView *TDefalutUIService::GetResultListView()
{
    return Shared<IResultListView, TDefalutResultListView>(m_resultListView);
}

IProgressView *TDefalutUIService::GetProgressView()
{
    return Shared<IProgressView, TDefalutProgressView>(m_progressView);
}

ISplashView *TDefalutUIService::GetSplashView()
{
    return Shared<ISplashView, TDefalutSplashView>(m_splashView);
}

int TDefalutUIService::SelectDialog(const QString &title, const QString &info, const QString &items, QString &selected)
{
    return Guarded("TDefalutUIService.SelectDialog", nullptr, -1,
                   [&] { return ShowSelectDialog(title, info, items, selected); });
}

int TDefalutUIService::ShowInfoCheck(const QString &title, const QString &message, bool &checked,
                                     const QString &checkCaption)
{
    return AskWithCheck("TDefalutUIService.ShowInfoCheck", mkOkCheck, message, checked, checkCaption, ClosedOfTwo,
                        title);
}

bool TDefalutUIService::InputDialog(const QString &title, QString &value, const QString &initialText, bool password)
{
    return Guarded("TDefalutUIService.InputDialog", nullptr, false,
                   [&] { return ShowInputDialog(title, value, initialText, password); });
}

int TDefalutUIService::ShowOpenChoice(const QString &message, const QString &detail)
{
    return Ask("TDefalutUIService.ShowOpenChoice", mkOpenChoice, message, detail, ClosedOfThree);
}

int TDefalutUIService::ShowButtons(const QString &title, const QString &message, const QString &buttons)
{
    return Guarded("TDefalutUIService.ShowButtons", nullptr, ClosedOfThree,
                   [&] { return ShowMsgDlgButtons(title, WithLineBreaks(message), buttons); });
}

int TDefalutUIService::ShowButton(const QString &title, const QString &message, const QString &caption)
{
    return Guarded("TDefalutUIService.ShowButton", nullptr, ClosedOfThree,
                   [&] { return ShowMsgDlgButton(title, WithLineBreaks(message), caption); });
}

bool TDefalutUIService::ConfirmAgree(const QString &message, const QString &checkCaption)
{
    bool checked = false;
    return AskWithCheck("TDefalutUIService.ConfirmAgree", mkConfirmAgree, message, checked, checkCaption) == 1;
}

bool TDefalutUIService::InfoAgree(const QString &message, const QString &checkCaption)
{
    bool checked = false;
    return AskWithCheck("TDefalutUIService.InfoAgree", mkInfoAgree, message, checked, checkCaption) == 1;
}

int TDefalutUIService::ConfirmYesNoCheckConfirm(const QString &message, bool &checked, const QString &checkCaption,
                                                const QString &confirmText)
{
    return AskWithCheck("TDefalutUIService.ConfirmYesNoCheckConfirm", mkYesNoCheckConfirm, message, checked,
                        checkCaption, ClosedOfTwo, {}, confirmText);
}

bool TDefalutUIService::ShowGuideLayer(int, const QString &configFile, const QString &moduleName, const QRect &bounds,
                                       QString &resultText, GuideCallback callback)
{
    if (configFile.trimmed().isEmpty() || moduleName.isEmpty()) {
        ShowWarning(QStringLiteral("传入参数值为空"), {});
        return false;
    }
    try {
        return TAlphaLayerForm(configFile, moduleName, bounds, std::move(callback)).Run(resultText);
    } catch (const std::exception &exception) {
        ShowWarning(QString::fromUtf8(exception.what()), {});
        return false;
    }
}
