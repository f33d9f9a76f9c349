#pragma once

#include "interfaces/frame/Interface.h"

// A manager that holds rows of the current company and income month. When either changes, the shared instances of these
// are told in this order, after the code dictionaries have followed; so they are when the register has given one
// person's rows to another.
struct IMonthRows : virtual IInterface {
    static constexpr const char *Managers[] = {
        "{0213008D-F057-41CD-BA14-909B23986A15}", // special additional deductions
        "{0688C2F6-B7AE-4D0F-9565-F680E8C8BF2E}", // comprehensive income
        "{C08742A4-FBF6-4C21-909F-2BF5A2AAF5A4}", // classified income
        "{9C4607D7-F45C-45F6-932D-9F5899968B93}", // income of non-residents
        "{62BD2C8F-565D-4FBC-9F02-334B44E8A0BC}", // restricted shares
    };

    virtual ResultCode ReSet() = 0; // forgets the rows; a failure is in the manager's log and error info
};
