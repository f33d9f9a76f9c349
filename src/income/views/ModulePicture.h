#pragma once

#include "interfaces/basefuncs/IShareDataInf.h"

#include <vector>

class Tfrm_CustomedViewer;

struct TModuleControl {
    const char *Code;
    QWidget *Control;
    QString Text;
    ShareControlType Type = sctButton;
};

// Tells the tools that follow the user what the page in front offers, with the steps of the declaration around it.
void DescribeModule(Tfrm_CustomedViewer &page, const QString &title, const std::vector<TModuleControl> &controls);
