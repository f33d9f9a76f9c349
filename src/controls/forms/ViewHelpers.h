#pragma once

#include "controls/Export.h"

#include <QString>

class QTreeView;
class QWidget;
struct IErrorInfo;

// What the view forms share.

// Shows how an operation ended: a text, or a report file, which is deleted afterwards. The buttons are
// captions separated by ";". An empty message shows nothing.
CONTROLS_API void ShowErrorInfoResult(const QString &title, IErrorInfo *error, const QString &buttons);

// Whether an operation's message is the path of a report. Answers of the tax authority have codes of their own,
// so only a file that this program has made for the moment counts.
CONTROLS_API bool IsReportFile(const IErrorInfo *error);

// What becomes of unsaved changes when their form is left. Whoever gives up the question stays.
enum TLeaving { lvStay, lvSave, lvDiscard };
CONTROLS_API TLeaving AskBeforeLeaving(const QString &question = QStringLiteral("您的数据尚未保存，是否保存？"));

// All that the user can change in the dialog. Taken when it opens and again when it closes, the two differ
// exactly when something was changed.
CONTROLS_API QString GetDialogContentText(const QWidget *dialog);

// Tab goes through a part that came later where it is read: right behind the control before it.
CONTROLS_API void ReachBehind(QWidget *before, const QWidget *part);

// What was typed into a date field of the form but is no date, and would count as empty. The field gets the focus.
CONTROLS_API QString FindWrongDate(const QWidget *form);
// The same, and says so. An emptied field is empty, and nothing wrong.
CONTROLS_API bool HasWrongDate(const QWidget *form);

// Shows the errors of a list such as [{"ErrorMsg": "...", "Type": "..."}]; entries of the type "Hint" are
// none. 0 without errors, else -1, also for a text that is no such list.
CONTROLS_API int ShowJSONResultMessage(const QString &itemName, const QString &json);

// Move selection and focus among rows of one level. Next and previous say whether there is one more.
CONTROLS_API bool VSTHasFirstNode(QTreeView *tree);
CONTROLS_API bool VSTGotoNextNode(QTreeView *tree);
CONTROLS_API bool VSTGotoPrevNode(QTreeView *tree);
