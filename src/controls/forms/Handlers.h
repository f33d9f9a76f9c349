#pragma once

#include "controls/Export.h"
#include "frame/Guarded.h"
#include "interfaces/frame/Money.h"
#include "platform/system/ViewMessages.h"

#include <QWidget>

#include <functional>
#include <utility>

class QAbstractButton;
struct IErrorInfo;

// How pages run their handlers, open each other and say how an operation ended.

CONTROLS_API void RunHandler(const char *operation, const std::function<void()> &body);

// Runs a form's handler. An exception ends in the log, and the user hears that the work was not done.
template <class Body>
void Handle(const char *operation, Body &&body)
{
    RunHandler(operation, [&body] { body(); });
}

// The same for one that answers whether it has done its work.
template <class Body>
bool Succeeds(const char *operation, Body &&body)
{
    bool isDone = false;
    RunHandler(operation, [&] { isDone = body(); });
    return isDone;
}

// Makes a view for the host, which ends it by closing it.
template <class View, class... Arguments>
int OpenView(const char *operation, Arguments &&...arguments)
{
    return Guarded(operation, nullptr, -1, [&]() -> int {
        auto *const view = new View(std::forward<Arguments>(arguments)...);
        view->setAttribute(Qt::WA_DeleteOnClose);
        return view->Id();
    });
}

// Opens a function of the program; sender is told of changes.
CONTROLS_API void CallFunc(const QString &functionCode, QString parameters, ViewId sender);

// What an operation has to say: a text, or a report that is shown and deleted.
CONTROLS_API void ShowErrorInfo(IErrorInfo *error);
CONTROLS_API QString TakeReport(const IErrorInfo *answer); // the same as a text; a report is read and deleted

// Below a question about several rows: the first three names, since not all may be in sight.
CONTROLS_API QString FirstNames(const QStringList &names);

CONTROLS_API QString MonthCaption(const QString &month); // 2024年05月
CONTROLS_API QString FormatMoney(Money value); // 1,234.50
// Asks where to, and before a file is replaced. The name gets the extension when it lacks it.
CONTROLS_API bool AskExportFile(QString &fileName, const QString &title, const QString &filter,
                                const QString &extension);
// The same for a new workbook: a file of that name stays, and the new one gets a number.
CONTROLS_API bool AskNewWorkbook(const QString &title, QString &fileName);

// Enter in a field of the panel searches, and a condition that is refused gets the focus.
CONTROLS_API void SearchOnEnter(QWidget *panel, QAbstractButton *search);
// A list's search conditions: one button unfolds them, another empties them, and Enter in a field searches.
CONTROLS_API void ConnectSearch(QWidget *panel, QAbstractButton *unfold, QAbstractButton *search,
                                QAbstractButton *clear);
