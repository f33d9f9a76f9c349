/*
 * Tables that tie the words of the file format to the numbers of the model: the number of a word
 * is its place in its table. NumberOf searches a table for a word, and WordOf goes back from the
 * number. Reordering or inserting words therefore changes the meaning of numbers already held in a
 * Workbook.
 */
#pragma once

#include <string_view>

// The words that .xlsx files use for what the model numbers.
namespace Book::Words {

// XlsxWriter::Styles relies on "gray125" having number 17 here.
constexpr std::string_view Patterns[] = {"none",           "solid",           "mediumGray",    "darkGray",  "lightGray",
                                         "darkHorizontal", "darkVertical",    "darkDown",      "darkUp",    "darkGrid",
                                         "darkTrellis",    "lightHorizontal", "lightVertical", "lightDown", "lightUp",
                                         "lightGrid",      "lightTrellis",    "gray125",       "gray0625"};
constexpr std::string_view Lines[] = {
    "none",         "thin",    "medium",        "dashed",     "dotted",           "thick",       "double", "hair",
    "mediumDashed", "dashDot", "mediumDashDot", "dashDotDot", "mediumDashDotDot", "slantDashDot"};
constexpr std::string_view Horizontal[] = {"general", "left",    "center",           "right",
                                           "fill",    "justify", "centerContinuous", "distributed"};
constexpr std::string_view Vertical[] = {"top", "center", "bottom", "justify", "distributed"};
constexpr std::string_view Validations[] = {"none", "whole", "decimal", "list", "date", "time", "textLength", "custom"};
constexpr std::string_view Comparisons[] = {
    "between", "notBetween", "equal", "notEqual", "greaterThan", "lessThan", "greaterThanOrEqual", "lessThanOrEqual"};
constexpr std::string_view Severities[] = {"stop", "warning", "information"};
// XlsxWriter::Book indexes this table directly with the enum value, without the range check of
// WordOf.
constexpr std::string_view Visibilities[] = {"visible", "hidden", "veryHidden"};

template <size_t Count>
quint8 NumberOf(const std::string_view (&words)[Count], std::string_view word, quint8 otherwise = 0)
{
    for (size_t i = 0; i < Count; ++i) {
        if (words[i] == word)
            return static_cast<quint8>(i);
    }
    // An unknown word gives the first entry's number unless the caller names another.
    return otherwise;
}

template <size_t Count>
std::string_view WordOf(const std::string_view (&words)[Count], quint8 number)
{
    // A number past the end falls back to the first word: 19 in Patterns, which has 19 words,
    // gives "none".
    return words[number < Count ? number : 0];
}

} // namespace Book::Words
