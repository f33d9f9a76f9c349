#pragma once

#include <QString>

class TDeductionHeader;
class TDeductionRow;

// What the law and the tax authority ask of the rows that the employer has collected.
namespace DeductionRules {

// Empty for a row that is in order. With a column only that one is looked at: rows are filled cell by cell.
QString Fault(const TDeductionRow &row, const QString &column = {});

// These raise a Refusal that names kind, row and reason.
void CheckState(int state);
void Check(const TDeductionHeader &header); // each row, and the rows with each other
// Against what is stored: the person's other deductions and those of other persons of the company.
void CheckOthers(const TDeductionHeader &header);

} // namespace DeductionRules
