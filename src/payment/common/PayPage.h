#pragma once

#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"
#include "interfaces/frame/ResultCode.h"

#include <QBoxLayout>

#include <functional>

struct IErrorInfo;
struct IItems;
struct IProgressView;

void ShowInfo(const QString &message);
IProgressView *ProgressWindow();
// The selected rows of a grid as a list.
Ref<IItems> SelectedRows(const TVSTGridViewer &grid);
// Asks how the payment on this page ended; true when it is completed. The address can be copied: where no browser
// opens, the system doesn't always say so.
bool AskWhetherPaid(const QString &page);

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

    // Fetches what is due, as FetchList does it. While that fails, a button loads the page again.
    bool FetchDue(TVSTGridViewer &grid, const IErrorInfo *error, const std::function<ResultCode()> &fetch,
                  std::function<void()> load);

    virtual void Open() = 0;
    void showEvent(QShowEvent *event) override;

    QVBoxLayout *const m_layout;
    QHBoxLayout *const m_tools;

private:
    const char *const m_className;
    const QString m_nothing; // said in place of an empty list
    bool m_isOpened = false;
    TKRVSpeedButton *m_again = nullptr; // made when it is needed first
};
