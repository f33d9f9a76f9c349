#pragma once

#include "WindowInterface.h"
#include "controls/forms/CustomedDlg.h"
#include "interfaces/workbench/ICompanyViews.h"

class TframeTaxorCollect;

// Asks who works here, when nobody has been named yet.
class Tfrm_CZYDataCollect final : public Tfrm_CustomedDlg, public WindowInterface<IOperatorCollectView> {
    Q_OBJECT

public:
    Tfrm_CZYDataCollect();

    bool Collect() override;

private:
    TframeTaxorCollect *m_person;
};

// The picture that greets a new user for a moment.
class TfrmDkdjWelcome final : public QDialog, public WindowInterface<IWelcomeView> {
    Q_OBJECT

public:
    TfrmDkdjWelcome();

    int ShowModal() override;

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
};
