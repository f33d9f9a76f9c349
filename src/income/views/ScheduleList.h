#pragma once

#include "controls/forms/CustomedViewer.h"
#include "controls/grid/GridViewer.h"

#include <memory>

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

    const std::unique_ptr<Ui::ScheduleList> m_ui;
    TVSTGridViewer *m_grid;

private:
    void InitView(const QString &layout);

    QString m_month;
};
