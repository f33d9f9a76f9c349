#pragma once

#include "interfaces/frame/Interface.h"

#include <QStringList>

// Offered by the manager of equity incentives, which are taxed with what the year has brought before.
struct IEarlierMonths : virtual IInterface {
    // Asks again what the year's earlier months have brought, wherever they were declared; gives the names of those
    // whose rows of the month stand on something else.
    virtual QStringList FindOutdatedSums() = 0;
    // After an earlier month was amended here, rows of the open one that had its sums get those of now. Says whose.
    virtual QString FollowAmendments() = 0;
};
