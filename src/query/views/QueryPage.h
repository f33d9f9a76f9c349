#pragma once

#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"

#include <QBoxLayout>

#include <functional>

class QJsonObject;
struct IProgressView;

// What the pages of queries have in common: conditions and buttons above a list.
class TQueryPage : public Tfrm_CustomedViewer {
protected:
    TQueryPage(const char *className, const QString &moduleCode);

    // Parts of a line, from left to right.
    void AddLabel(QBoxLayout *line, const char *text);
    TKRVDateEdit *AddMonth(QBoxLayout *line, const char *name);
    TKRVSpeedButton *AddButton(QBoxLayout *line, const char *name, const char *caption, std::function<void()> handler,
                               bool isMain = false);
    QWidget *AddPanel(QBoxLayout *place, const char *name); // takes the room that is left

    // Nobody can press a button again while it works.
    void WhileDisabled(QAbstractButton *button, const char *operation, const std::function<void()> &work);
    void Run(const char *operation, const std::function<void()> &work);

    QVBoxLayout *const m_layout;

private:
    const char *const m_className;
};

void ShowInfo(const QString &message);
IProgressView *ProgressWindow();
QString MonthOf(const QDate &date); // yyyyMM
QString JsonText(const QJsonObject &object);

inline const QString LastOfForms = QStringLiteral("BZ"); // columns behind it stand in lists only

// The year of the month that is withheld now, of the present law, and as far as it has come.
struct TQueriedYear {
    TQueriedYear();

    QDate first, last;
};

// Asks for the file of a workbook, like AskExportFile.
bool AskWorkbook(QString &fileName, const QString &title);
