#include "QueryRows.h"

const PropertyTable &TZHSDYKYJInfo::Properties() const
{
    using T = TZHSDYKYJInfo;
    static const auto table = PropertyTable(BaseProperties())
#define COLUMN(property, ...) .Field<&T::COLUMN_MEMBER(property)>(#property)
#include "query/columns/Details.def"
        ;
    return table;
}

const PropertyTable &TXSGZRKJInfo::Properties() const
{
    using T = TXSGZRKJInfo;
    static const auto table = PropertyTable(BaseProperties())
#define COLUMN(property, ...) .Field<&T::COLUMN_MEMBER(property)>(#property)
#include "query/columns/ShareDetails.def"
        ;
    return table;
}

const PropertyTable &TGRSBHZInfo::Properties() const
{
    using T = TGRSBHZInfo;
    static const auto table = PropertyTable(BaseProperties())
#define COLUMN(property, ...) .Field<&T::COLUMN_MEMBER(property)>(#property)
#include "query/columns/Summary.def"
        ;
    return table;
}

const PropertyTable &TGRSBYKYJInfo::Properties() const
{
    using T = TGRSBYKYJInfo;
    static const auto table = PropertyTable(BaseProperties())
#define COLUMN(property, ...) .Field<&T::COLUMN_MEMBER(property)>(#property)
#include "query/columns/Comprehensive.def"
        ;
    return table;
}

const PropertyTable &TGRSBFLSDInfo::Properties() const
{
    using T = TGRSBFLSDInfo;
    static const auto table = PropertyTable(BaseProperties())
#define COLUMN(property, ...) .Field<&T::COLUMN_MEMBER(property)>(#property)
#include "query/columns/Classified.def"
        ;
    return table;
}

const PropertyTable &TGRSBXSGZRInfo::Properties() const
{
    using T = TGRSBXSGZRInfo;
    static const auto table = PropertyTable(BaseProperties())
#define COLUMN(property, ...) .Field<&T::COLUMN_MEMBER(property)>(#property)
#include "query/columns/Shares.def"
        ;
    return table;
}

const PropertyTable &TGRSBFJMInfo::Properties() const
{
    using T = TGRSBFJMInfo;
    static const auto table = PropertyTable(BaseProperties())
#define COLUMN(property, ...) .Field<&T::COLUMN_MEMBER(property)>(#property)
#include "query/columns/NonResident.def"
        ;
    return table;
}
