#pragma once

#include "interfaces/frame/Money.h"

#include <QString>

// What the law allows in a year. Amounts a month, but that of a qualification for the year.
struct DeductionLaw {
    int from = 0; // the first year of these figures
    Money ZNJY, YYZH, SYLR, SYLRShared, XLJY, FXLJY, ZFDK;

    static const DeductionLaw &Of(int year); // raises when the file of the installation can't be read
    static const DeductionLaw &Of(QStringView year) { return Of(year.toInt()); }
};
