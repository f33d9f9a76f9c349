#pragma once

#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"

#include <memory>

struct INsrItem;

namespace Ui {
class ScheduleList;
}

// The persons of whom a schedule of the month asks something, and beside the list the sheet where one of them is
// filled in.
class Tfrm_QtfbBase : public Tfrm_CustomedViewer {
public:
    ~Tfrm_QtfbBase() override;

protected:
    // The layout names the file of the columns.
    Tfrm_QtfbBase(const char *name, const QString &title, const QString &layout);

    // The property as a text; derived lists add what they show otherwise.
    virtual QString DoGetCellText(const TVSTCell &cell) const;
    virtual void Search() = 0;

    const QString &SDYF() const { return m_month; }
    QString GetColumnPropName(int column) const;
    int GetTXZTFilter() const;
    void SetTXZTFilter(int state);

    const std::unique_ptr<Ui::ScheduleList> m_ui;
    TVSTGridViewer *m_grid;

private:
    void InitView(const QString &layout);
    void ResetSearch();

    QString m_month;
};

// What schedules show of a person, who may have left the register. Empty for any other property.
QString GetPersonText(const INsrItem *person, const QString &property);

// Columns of a layout file, with clickable words in the column "CZ" and totals of the amounts. One column takes the
// width that is left.
void BuildScheduleColumns(TVSTGridViewer *grid, const QString &layout, const QString &widest);
