#pragma once

#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"

#include <QBoxLayout>

#include <functional>

struct IItems;
struct IProgressView;

void ShowInfo(const QString &message);
IProgressView *ProgressWindow();
// The selected rows of a grid as a list.
Ref<IItems> SelectedRows(const TVSTGridViewer &grid);
// Asks how the payment in the browser ended: 1 completed, 2 not completed, 0 no answer.
int ShowPayResultDialog(const QString &title, const QString &message);

// What the payment pages have in common: buttons above a list that is loaded once the page is seen.
class TPaymentPage : public Tfrm_CustomedViewer {
protected:
    // The class name stands in the log. A page of one month says which, and what it is.
    TPaymentPage(const char *className, const QString &moduleCode, const QString &month = {},
                 const QString &title = {});

    // A button of the head; the first one is what the page is for.
    TKRVSpeedButton *AddTool(const char *name, const char *caption, std::function<void()> handler);
    TKRVSpeedButton *AddButton(QBoxLayout *place, const char *name, const char *caption, bool isMain,
                               std::function<void()> handler);
    void Run(const char *handler, const std::function<void()> &body);
    // Search conditions below the buttons, which one more button of the head folds away.
    void AddSearchPanel(QWidget *panel, QAbstractButton *query, QAbstractButton *clear);
    TVSTGridViewer *AddGrid(QBoxLayout *place, const char *panel); // with check boxes and sums, in the usual look
    static TVSTColumn Column(const char *caption, const char *property, int width);
    static TVSTColumn AmountColumn(const char *caption, const char *property, int width); // with its sum

    // What an empty list means: that nothing is due, or that nobody could be asked. Then a button tries again.
    void ShowFetched(TVSTGridViewer &grid, bool isFetched, std::function<void()> load);

    virtual void Open() = 0;
    void showEvent(QShowEvent *event) override;

    QVBoxLayout *const m_layout;
    QHBoxLayout *const m_tools;

private:
    const char *const m_className;
    bool m_isOpened = false;
    TKRVSpeedButton *m_again = nullptr; // made when it is needed first
};
