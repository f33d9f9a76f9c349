#pragma once

#include "StepPage.h"
#include "controls/grid/GridViewer.h"

class QLabel;

// A step that lists what is to be filled in: income items or schedules. The first column names them and the last one
// has the links; both open what they belong to, as Enter does.
class TStepList : public TStepPage {
public:
    void Enter(bool byUser) override;
    void Refresh() override; // the month's state; the steps add their rows
    bool UpdateCurrentModule() override;

protected:
    TStepList(const char *name, const QString &title, ViewId declaration, QWidget *parent);

    inline static const QString FillLink = QStringLiteral("填写");
    inline static const QString ClearLink = QStringLiteral("清除数据");

    ViewId Declaration() const { return m_declaration; }
    TVSTGridViewer *Grid() const { return m_grid; }
    void SetColumns(std::initializer_list<TVSTColumn> columns, int stateColumn);

    QString FillState(bool isFilled) const; // of an income item
    virtual QString Text(const TVSTCell &cell) const = 0;
    virtual QString Code(const IBusinessObject &) const { return {}; } // for the tools that follow the user
    virtual bool CanFill(IBusinessObject *) const { return true; }
    virtual void Fill(IBusinessObject *row) = 0;
    virtual void Clear(IBusinessObject *) { }

private:
    ViewId m_declaration;
    QLabel *m_month;
    QLabel *m_state; // of its declaration
    QLabel *m_amendmentDue;
    TVSTGridViewer *m_grid;
    int m_stateColumn = -1;
    bool m_isElsewhere = false; // what was declared
};

// The columns of such a list.
TVSTColumn NameColumn(const char *caption, int width);
TVSTColumn LinkColumn(int width);
