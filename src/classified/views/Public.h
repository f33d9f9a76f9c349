#pragma once

#include "controls/grid/GridColumn.h"
#include "frame/Guarded.h"
#include "interfaces/income/IKRV_CategoryManager.h"
#include "interfaces/income/IKRV_DeclareManager.h"
#include "platform/system/ViewMessages.h"

class QAbstractButton;

// What the windows of classified income share.

// Messages to the page with the three steps.
enum DeclarePageMessage {
    dmDataChanged = 0x2B10, // with number 1 it reads the declaration and the schedules anew
    dmGoToStep = 0x2B11, // number 3: sending
};

// Runs a form's handler: an exception ends in the log.
template <class Body>
void Handle(const char *operation, Body &&body)
{
    Guarded(operation, nullptr, 0, [&] {
        body();
        return 0;
    });
}

// Makes a view for the host, which it ends by closing it.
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
void CallFunc(const QString &functionCode, QString parameters, ViewId sender);
// Opens the view where a report is filled in.
void FillReport(const QString &functionCode, ViewId sender);
// The answer of a button whose function the program leaves out.
void ShowNotProvided(const QString &function);

// What an operation has to say: a text, or a report that is shown and deleted.
void ShowErrorInfo(IErrorInfo *error);
QString TakeReport(const IErrorInfo *answer); // the same as a text; a report is read and deleted

IKRV_CategoryManager *Categories();
IKRV_DeclareManager *Declarations();
bool IsMonthOpen(); // not with the tax authority: its rows and schedules can be changed
bool CheckMonthOpen(); // the same, and the user is told when it is closed: another window may have sent it
QString MonthCaption(const QString &month); // 2024年05月
QString FormatMoney(Money value); // 1,234.50
QString FileNamePart(QString text); // what may stand in a file name
// Asks where to, and before a file is replaced. The name gets the extension when it lacks it.
bool AskExportFile(QString &fileName, const QString &title, const QString &filter, const QString &extension);

// A list's search conditions: one button unfolds them, another empties them, and Enter in a field searches.
void ConnectSearch(QWidget *panel, QAbstractButton *unfold, QAbstractButton *search, QAbstractButton *clear);

// Of a list that the page fills itself.
TVSTColumn PlainColumn(const char *caption, int width, Qt::Alignment alignment = Qt::AlignLeft);

QColor GetDeclareKindColor(const QString &caption);
QColor GetDeclareStateColor(const QString &caption);
QColor GetFillStateColor(const QString &caption);
