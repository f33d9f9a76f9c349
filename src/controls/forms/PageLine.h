#pragma once

#include "controls/Export.h"

#include <QWidget>

#include <functional>

class QLabel;
class TKRVEdit;
class TKRVSpeedButton;
struct IPageInfo;

// The line below a long list: how many rows there are, the page shown, and how many rows a page has. The list
// shows the page when it is asked to, and calls Show whenever its rows have changed.
class CONTROLS_API TPageLine final : public QWidget {
    Q_OBJECT

public:
    explicit TPageLine(QWidget *parent = nullptr);

    std::function<bool()> OnLeave; // false keeps the page: what is typed in a cell was refused
    std::function<void()> OnShowPage;

    int UsualSize = 0; // taken for no number, and for one that is too large; without it the size stays
    bool TakesLargest = false; // for a number that is too large

    void Show(IPageInfo *pages);

private:
    void Turn(bool (IPageInfo::*turn)());
    void ChangePageSize();

    IPageInfo *m_pages = nullptr; // the manager's
    QLabel *m_count;
    QLabel *m_place;
    TKRVSpeedButton *m_prior;
    TKRVSpeedButton *m_next;
    TKRVEdit *m_size;
};

// How many rows the user wants on a page of any list.
CONTROLS_API int GetPageSize();
