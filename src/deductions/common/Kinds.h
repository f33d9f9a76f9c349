#pragma once

#include "Codes.h"
#include "interfaces/deductions/IKRV_ZXFJKC_SBZB.h"

#include <span>

// What tells the kinds of deductions apart. Statements, checks, exchange, forms and workbooks follow from it.

struct DeductionColumn {
    enum Need { Optional, Required };

    const char *name;
    const char *caption;
    Need need = Required;
    CodeList list = CodeList::None; // that its codes come from
    const char *unknown = "不正确，请检查"; // behind the caption, when a code isn't
    const char *part = nullptr; // of its sheet in an employee's workbook, where others have the caption too
};

// The columns that tell who somebody is; null where a kind has none of them.
struct PersonColumns {
    const char *name = nullptr, *type = nullptr, *number = nullptr, *country = nullptr, *birth = nullptr;
    bool hasRemark = false; // which has to name an unusual document
};

struct DeductionKindInfo {
    const char *name; // in requests
    const char *caption; // in messages
    const char *table;
    std::span<const DeductionColumn> columns;
    std::span<const char *const> key; // two rows of a person with the same values are the same thing told twice
    PersonColumns person;
};

const DeductionKindInfo &InfoOf(TDeductionKind kind);
// Of those that all kinds have, such as BZ, nothing is known.
const DeductionColumn &ColumnOf(TDeductionKind kind, const char *name);

struct DeductionGroupInfo {
    const char *caption;
    const char *table;
    TDeductionKind kind, otherKind; // the same for groups with one list
    bool HasTwoKinds() const { return kind != otherKind; }
};

const DeductionGroupInfo &InfoOf(DeductionGroup group);
