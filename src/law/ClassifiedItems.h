#pragma once

#include "law/TaxLaw.h"

#include <span>

// Every item of classified income, as residents and others have it. Computing, choices, checks and forms ask here, and
// so do the formulas that ship. The names stand in the dictionary of income items.
struct ClassifiedItem {
    enum Group { Interest, Lease, Transfer, Occasional };
    enum Use {
        Open,
        Closed, // forms show it, but nobody can choose it
        OfSheets, // of residents only, and not in their forms
        Former, // rows of early data have it
    };
    using Percent = TaxLaw::Dated<int>;

    const char *code;
    Group group;
    const Percent *rate = &TaxLaw::ClassifiedRate;
    std::array<const Percent *, 2> reduced{}; // rates that may be chosen instead
    const Percent *exemptPart = nullptr; // of the income, at least
    bool isExempt = false; // as a whole, unless the user says otherwise
    const TaxLaw::Dated<int> *exemptUpTo = nullptr; // an income that isn't larger, which the user is told
    Use use = Open;
    int from = 0; // the first month that has it
    bool isTaxedInPart = false; // 减按计税比例
    bool hasInvestments = false; // 投资抵扣 counts
    bool needsVoucher = true; // of a transfer: without one the reduced rates hold
};

inline constexpr ClassifiedItem ClassifiedItems[] = {
    {.code = "0701", .group = ClassifiedItem::Interest, .isTaxedInPart = true},
    {.code = "0702", .group = ClassifiedItem::Interest, .isTaxedInPart = true},
    {.code = "0703", .group = ClassifiedItem::Interest, .exemptUpTo = &TaxLaw::ExemptSecuritiesInterest},
    {.code = "0704", .group = ClassifiedItem::Interest, .isExempt = true},
    {.code = "0705", .group = ClassifiedItem::Interest, .isExempt = true},
    {.code = "0706", .group = ClassifiedItem::Interest, .isExempt = true},
    {.code = "0707", .group = ClassifiedItem::Interest, .use = ClassifiedItem::Former},
    {.code = "0708",
     .group = ClassifiedItem::Interest,
     .rate = &TaxLaw::CommercialPensionRate,
     .exemptPart = &TaxLaw::ExemptCommercialPension,
     .use = ClassifiedItem::Closed},
    {.code = "0709", .group = ClassifiedItem::Interest, .isTaxedInPart = true},
    {.code = "0799", .group = ClassifiedItem::Interest},
    {.code = "0801", .group = ClassifiedItem::Lease, .reduced = {&TaxLaw::HomeRentRate}},
    {.code = "0899", .group = ClassifiedItem::Lease},
    {.code = "0902", .group = ClassifiedItem::Transfer, .use = ClassifiedItem::OfSheets},
    {.code = "0904",
     .group = ClassifiedItem::Transfer,
     .reduced = {&TaxLaw::AuctionRate, &TaxLaw::RelicRate},
     .needsVoucher = false},
    {.code = "0905", .group = ClassifiedItem::Transfer, .hasInvestments = true},
    {.code = "0999", .group = ClassifiedItem::Transfer},
    {.code = "1001", .group = ClassifiedItem::Occasional, .isExempt = true},
    {.code = "1002", .group = ClassifiedItem::Occasional, .isExempt = true},
    {.code = "1003", .group = ClassifiedItem::Occasional, .isExempt = true},
    {.code = "1004", .group = ClassifiedItem::Occasional, .isExempt = true},
    {.code = "1005", .group = ClassifiedItem::Occasional, .exemptUpTo = &TaxLaw::ExemptLottery},
    {.code = "1006", .group = ClassifiedItem::Occasional, .exemptUpTo = &TaxLaw::ExemptInvoicePrize},
    {.code = "1008", .group = ClassifiedItem::Occasional, .from = 202001},
    {.code = "1099", .group = ClassifiedItem::Occasional},
};
