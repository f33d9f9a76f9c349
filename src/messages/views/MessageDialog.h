#pragma once

#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/GridViewer.h"
#include "frame/services/NoticeManager.h"

#include <QBoxLayout>
#include <QGridLayout>
#include <QLabel>

struct IProgressView;

// What the dialogs of the messages have in common: a title with the time at which the message was sent, and titled
// areas one below the other.
class TMessageDialog : public Tfrm_CustomedDlg {
public:
    void SetHead(const QString &caption, const QString &sendTime);
    int Show(int width); // as high as what it shows

protected:
    explicit TMessageDialog(const char *moduleCode);

    // An area that can be hidden, with room for more below its title.
    QWidget *AddArea(const char *name, const char *title);
    QVBoxLayout *LayoutOf(QWidget *area) const { return static_cast<QVBoxLayout *>(area->layout()); }
    void ShowArea(QWidget *area, bool visible); // while the dialog is open it grows or shrinks with it
    TVSTGridViewer *AddGrid(QWidget *area, const char *name, int height);
    QLabel *AddText(QWidget *area, const QString &text);

    QVBoxLayout *const m_layout;

private:
    int NeededHeight(int width) const; // of the body

    QLabel *m_sendTime;
};

// Fields with captions, from left to right and line by line.
class TFieldLines {
public:
    TFieldLines(QBoxLayout *place, int columns);

    // A wide one has a line of its own. The mouse shows a text that is too long for the field.
    TKRVEdit *Add(const QString &name, const char *caption, bool isWide = false);
    void AddFact(const char *name, const char *caption, const QString &value); // only to read

private:
    QGridLayout *const m_grid;
    const int m_columns;
    int m_next = 0;
};

// A column whose texts the grid's OnGetText gives.
TVSTColumn TextColumn(const char *caption, int width, const char *property = "",
                      Qt::Alignment alignment = Qt::AlignLeft);

void ShowInfo(const QString &message);
bool Confirm(const QString &question);
IProgressView *ProgressWindow();
// The reason of the last failure, behind the text that says what failed; or the other text when there is none.
void ShowFailure(const QString &what, const QString &without);
QString ContentOf(const QString &content); // a message's own text
