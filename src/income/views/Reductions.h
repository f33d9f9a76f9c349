#pragma once

#include "SchedulePage.h"

// What the reduction schedule of a declaration is called, and what its editor asks for. In the texts %1 is what the
// kind of record is called: 减免税额 or 免税收入.
struct TReductionTexts {
    TSchedule::TTexts Page;
    QString Layouts; // what the layouts JMSXEdit and MSSREdit of the editor begin with
    QString EditTitle;
    QString ViewTitle;
    QString Question; // before changes are lost
    QString DeleteQuestion; // of the row %1; empty: it goes at once
    bool WantsWholeRows = false; // before the next one is begun
};
