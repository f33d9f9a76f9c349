#pragma once

#include "frame/Guarded.h"
#include "interfaces/IKRV_DeclareManager.h"
#include "interfaces/IKRV_FLSD_CategoryManager.h"
#include "platform/system/ViewMessages.h"

#include <QColor>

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

// Opens a function of the program; sender is told of changes.
void CallFunc(const QString &functionCode, QString parameters, ViewId sender);
// Opens the page where a report is filled in.
void FillReport(const IKRV_FLSD_ReportItem &report, ViewId sender);

IKRV_DeclareManager *Declarations();
QString MonthCaption(const QString &month); // 2024年05月
QString FileNamePart(QString text); // what may stand in a file name
// Asks where to, and before a file is replaced. The name gets the extension when it lacks it.
bool AskExportFile(QString &fileName, const QString &title, const QString &filter, const QString &extension);

QColor GetDeclareKindColor(const QString &caption);
QColor GetDeclareStateColor(const QString &caption);
QColor GetFillStateColor(const QString &caption);
