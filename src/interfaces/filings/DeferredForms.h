#pragma once

#include <QString>

#include <span>

// A form in which somebody can have got shares whose tax is deferred.
struct DeferredForm {
    const char *box; // property of the filing that chooses it
    const char *rows; // their data type
    const char *fields = nullptr; // where all forms share a row, as in a yearly report: how its properties begin
};

// Those of a table, in the order of its tabs. Technology that is given for shares has none.
inline std::span<const DeferredForm> DeferredForms(QStringView table)
{
    static constexpr DeferredForm unlisted[] = {
        {"GQJLFSGPQQ", "DYBA0101"}, {"GQJLFSXZXGP", "DYBA0103"}, {"GQJLFSGQJL", "DYBA0102"}};
    static constexpr DeferredForm listed[] = {
        {"GQJLFSGPQQ", "DYBA0201"}, {"GQJLFSXZXGP", "DYBA0203"}, {"GQJLFSGQJL", "DYBA0202"}};
    static constexpr DeferredForm report[] = {{"GQJLFSGPQQ", "DYBA0401", "GPQQ"},
                                              {"GQJLFSXZXGP", "DYBA0401", "XZXGP"},
                                              {"GQJLFSGQJL", "DYBA0401", "GQJL"},
                                              {"GQJLFSJSRG", "DYBA0401", "JSRG"}};
    if (table == u"DYBA01")
        return unlisted;
    if (table == u"DYBA02")
        return listed;
    return table == u"DYBA04" ? std::span<const DeferredForm>(report) : std::span<const DeferredForm>();
}
