#pragma once

#include <array>
#include <span>

// How the reports of all declarations are made up; see ReportMembers.def.

struct ReportMember {
    enum Part { Head, SharesHead, Comprehensive, Classified, NonResident, Shares };
    enum Form {
        Text,
        Name,
        Integer,
        Amount, // two decimals; left out of answers when it is 0
        Rate, // a ratio, with as many decimals as it needs
        Price, // six decimals
        Date,
        Number, // of the row
        Company, // a property of the company
        Record, // a property of the declaration
        Constant,
        Persons, // how many there are; 0 when the report is written from an answer
    };

    Part part;
    const char *element;
    const char *source;
    Form form;
};

inline constexpr ReportMember AllReportMembers[] = {
#define MEMBER(part, element, source, form) {ReportMember::part, element, source, ReportMember::form},
#include "ReportMembers.def"
#undef MEMBER
};

// The lines of one part, which stand together.
constexpr std::span<const ReportMember> ReportMembers(ReportMember::Part part)
{
    size_t first = 0;
    while (AllReportMembers[first].part != part)
        ++first;
    size_t end = first;
    while (end < std::size(AllReportMembers) && AllReportMembers[end].part == part)
        ++end;
    return {AllReportMembers + first, end - first};
}

struct ReportLayout {
    const char *kind; // SB0701
    const char *file; // behind "TaxMLBd_"
    const char *type; // of the root element
    const char *list;
    const char *row;
    ReportMember::Part head;
    ReportMember::Part rows;
};

inline constexpr ReportLayout ReportLayouts[] = {
    {"SB0701", "A061005019", "zhsdykyjbgbYwbw", "zhsdykyjbgbLjMxLb", "zhsdykyjbgbLjMx", ReportMember::Head,
     ReportMember::Comprehensive},
    {"SB0702", "A061005018", "zhsdykyjbgbYwbw", "flsddkdjbgbMxLb", "flsddkdjbgbMx", ReportMember::Head,
     ReportMember::Classified},
    {"SB0703", "A061005020", "zhsdykyjbgbYwbw", "fjmdkdjbgbMxLb", "fjmdkdjbgbMx", ReportMember::Head,
     ReportMember::NonResident},
    {"SB0636", "BDA0610137", "xsgzrsdkjgrsdsbgbYwbw", "xsgzrsdkjgrsdsbgb", "xsgzrsdkjgrsdsbgbMx",
     ReportMember::SharesHead, ReportMember::Shares},
};
