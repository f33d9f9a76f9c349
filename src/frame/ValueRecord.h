/*
 * Makes whole classes out of lists of values. VALUES is itself a macro with two parameters, one
 * applied to ordinary values and one to percentages. VALUE_RECORD expands it twice, as a chain of
 * Field calls for the table and as members, so a value added to the list appears in both. The
 * entries of a list must follow each other without commas or semicolons, which would break the
 * chain.
 */
#pragma once

#include "BusinessObject.h"
#include "Items.h"
#include "Quantities.h"
#include "Value.h"

// Classes from lists of their values, such as those of interfaces/business/Columns.h: members with getters and setters,
// and lines of the table of properties.

#define VALUE_MEMBER(Type, Name) TELQUIN_VALUE(Type, Name)
// The getter and setter deal in Money, while the member is a Percentage, so that its type still
// marks it for the table. Ends under protected, as TELQUIN_VALUE does: whatever follows in the
// class needs its own access specifier.
#define PERCENT_MEMBER(Name)                                                                                           \
public:                                                                                                                \
    Money Name() const override                                                                                        \
    {                                                                                                                  \
        return m_##Name.value;                                                                                         \
    }                                                                                                                  \
    void Set##Name(Money value) override                                                                               \
    {                                                                                                                  \
        m_##Name.value = value;                                                                                        \
    }                                                                                                                  \
                                                                                                                       \
protected:                                                                                                             \
    Percentage m_##Name;

// A value int Count becomes .template Field<&T::m_Count>("Count"), so the name in the list is also
// the name of the property. T must be the class that has the member.
#define VALUE_FIELD(Type, Name) .template Field<&T::m_##Name>(#Name)
// Takes no type, since PERCENT_MEMBER fixes it; Field learns it from the member pointer.
#define PERCENT_FIELD(Name) .template Field<&T::m_##Name>(#Name)

// A class that holds the values of such a list and nothing else.
#define VALUE_RECORD(Class, Interface, VALUES)                                                                         \
    class Class final : public TBusinessObject, public Interface {                                                     \
    public:                                                                                                            \
        const PropertyTable &Properties() const override { return Table(); }                                           \
        static const PropertyTable &Table()                                                                            \
        {                                                                                                              \
            using T = Class;                                                                                           \
            static const auto table = PropertyTable(BaseProperties()) VALUES(VALUE_FIELD, PERCENT_FIELD);              \
            return table;                                                                                              \
        }                                                                                                              \
        VALUES(VALUE_MEMBER, PERCENT_MEMBER)                                                                           \
    };

// A list that gives its rows by their type.
template <class List, class Item>
class TItemsOf : public TItems, public List {
public:
    // Overrides a getter of a base, so Item must be the type declared there or one derived from
    // it.
    Item *GetItem(int index) const override { return IItems::At<Item>(index); }
};
