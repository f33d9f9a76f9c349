#pragma once

#include "controls/forms/CustomedDlg.h"

class TTaxNumber;

// Adds a company to those of the installation.
class Tfrm_NewCompany_STD final : public Tfrm_CustomedDlg {
    Q_OBJECT

public:
    explicit Tfrm_NewCompany_STD(QWidget *parent);

private:
    void Save();

    TTaxNumber *m_number;
    TKRVSpeedButton *m_save;
};
