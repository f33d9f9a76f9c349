#pragma once

#include "interfaces/deductions/IKRV_ZXFJKC_SBMXB.h"

#include <span>

// The workbook in which an employee tells his deductions of a year: the template that ships, what the import reads and
// the export of single persons are one and the same. Columns and rows count from 0.
namespace SheetLayout {

constexpr int Columns = 20; // of a sheet; what lies beyond is not ours
constexpr int Rows = 21;
constexpr int FirstPage = 1; // behind the instructions
// Those that a workbook has to have, in this order, from the first page on.
constexpr const char *Names[] = {
    "首页", "子女教育支出", "3岁以下婴幼儿照护", "住房租金支出", "住房贷款利息支出", "赡养老人支出", "继续教育支出"};
constexpr char Illness[] = "大病医疗"; // may be missing

struct Cell {
    int column, row;
};

constexpr Cell Year = {3, 0}, Paper = {3, 1}, Number = {9, 1}, Name = {3, 2};
constexpr Cell Spouse = {3, 5}, SpouseName = {9, 5}, SpousePaper = {3, 6}, SpouseNumber = {9, 6},
               SpouseCountry = {3, 7}, SpouseRemark = {9, 7};

constexpr Cell HouseAddress = {2, 1}, Borrower = {1, 2}, HousePaperType = {3, 2}, HousePaperNumber = {5, 2},
               EachOwnHome = {7, 2};
constexpr int FirstLoan = 4; // row; the columns:
constexpr int LoanType = 1, LoanBank = 3, LoanContract = 4, LoanStart = 5, LoanMonths = 7;

constexpr Cell OnlyChild = {2, 1}, Sharing = {4, 1}, MonthlyAmount = {6, 1};
// In column 0, where the second list of a sheet begins two rows below.
constexpr char CoSupporters[] = "共同赡养人";
constexpr char Qualifications[] = "职业资格";

struct Column {
    int column;
    const char *property;
    bool isMonth = false; // of a date
};

// A list of one kind: where it begins, and the columns that tell whether a row is filled.
struct List {
    TDeductionKind kind;
    int firstRow;
    std::span<const Column> columns;
};

inline constexpr Column ChildColumns[] = {
    {1, "GX"},      {2, "ZNXM"},  {3, "ZNZZLX"},       {4, "ZNZZHM"},       {5, "ZNCSNY"},
    {6, "ZNGJDQ"},  {7, "SJYJD"}, {8, "SJYRQQ", true}, {9, "SJYRQZ", true}, {10, "JYZZRQ", true},
    {11, "JDGJDQ"}, {12, "JDXX"}, {13, "FPBL"},        {14, "BZ"},
};
inline constexpr Column InfantColumns[] = {
    {1, "GX"}, {2, "ZNXM"}, {3, "ZNZZLX"}, {4, "ZNZZHM"}, {5, "ZNCSNY"}, {6, "ZNGJDQ"}, {7, "FPBL"}, {8, "BZ"},
};
inline constexpr Column RentColumns[] = {
    {2, "GZCS"},   {3, "CZFLX"},    {4, "CZFMC"},       {5, "CZFZZLX"},      {6, "CZFTYSHXYDM"},
    {7, "FWXXDZ"}, {8, "ZFZLHTBH"}, {9, "ZLRQQ", true}, {10, "ZLRQZ", true},
};
inline constexpr Column ElderColumns[] = {
    {1, "XM"}, {2, "ZZLX"}, {3, "ZZHM"}, {4, "GJDQ"}, {5, "YNSRGX"}, {6, "CSRQ"}, {7, "BZ"},
};
inline constexpr Column CoSupporterColumns[] = {
    {1, "XM"},
    {2, "ZZLX"},
    {3, "ZZHM"},
    {4, "GJDQ"},
};
inline constexpr Column DegreeColumns[] = {
    {1, "RXSJ", true},
    {2, "BYSJ", true},
    {3, "JYJD"},
};
inline constexpr Column QualificationColumns[] = {
    {1, "JXJYLX"}, {2, "ZSQDSJ"}, {3, "ZSMC"}, {4, "ZSBH"}, {5, "FZJG"},
};
inline constexpr Column PatientColumns[] = {
    {1, "HZXM"}, {2, "GX"}, {3, "HZZZLX"}, {4, "HZZZHM"}, {5, "HZGJDQ"}, {6, "GRFDJE"}, {7, "YLZJE"},
};

inline constexpr List Children = {TDeductionKind::ZNJY, 2, ChildColumns},
                      Infants = {TDeductionKind::YYZH, 2, InfantColumns}, Rent = {TDeductionKind::ZFZJ, 3, RentColumns},
                      Elders = {TDeductionKind::SYLR, 4, ElderColumns},
                      Degrees = {TDeductionKind::XLJY, 3, DegreeColumns},
                      Patients = {TDeductionKind::DBYL, 2, PatientColumns};
// Two rows below their heading.
inline constexpr List CoSupporterList = {TDeductionKind::GTSYR, 2, CoSupporterColumns},
                      QualificationList = {TDeductionKind::FXLJY, 2, QualificationColumns};

} // namespace SheetLayout
