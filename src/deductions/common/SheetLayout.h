#pragma once

#include "Codes.h"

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
    CodeList list = CodeList::None;
    bool isMonth = false; // of a date
};

// A list of one kind: where it begins, and the columns that tell whether a row is filled.
struct List {
    int firstRow;
    std::span<const Column> columns;
};

inline constexpr Column ChildColumns[] = {
    {1, "GX", CodeList::Child},
    {2, "ZNXM"},
    {3, "ZNZZLX", CodeList::PersonPaper},
    {4, "ZNZZHM"},
    {5, "ZNCSNY"},
    {6, "ZNGJDQ", CodeList::Country},
    {7, "SJYJD", CodeList::Stage},
    {8, "SJYRQQ", CodeList::None, true},
    {9, "SJYRQZ", CodeList::None, true},
    {10, "JYZZRQ", CodeList::None, true},
    {11, "JDGJDQ", CodeList::Country},
    {12, "JDXX"},
    {13, "FPBL"},
    {14, "BZ"},
};
inline constexpr Column InfantColumns[] = {
    {1, "GX", CodeList::Child},
    {2, "ZNXM"},
    {3, "ZNZZLX", CodeList::PersonPaper},
    {4, "ZNZZHM"},
    {5, "ZNCSNY"},
    {6, "ZNGJDQ", CodeList::Country},
    {7, "FPBL"},
    {8, "BZ"},
};
inline constexpr Column RentColumns[] = {
    {2, "GZCS", CodeList::City},
    {3, "CZFLX", CodeList::Lessor},
    {4, "CZFMC"},
    {5, "CZFZZLX", CodeList::Paper},
    {6, "CZFTYSHXYDM"},
    {7, "FWXXDZ"},
    {8, "ZFZLHTBH"},
    {9, "ZLRQQ", CodeList::None, true},
    {10, "ZLRQZ", CodeList::None, true},
};
inline constexpr Column ElderColumns[] = {
    {1, "XM"},
    {2, "ZZLX", CodeList::PersonPaper},
    {3, "ZZHM"},
    {4, "GJDQ", CodeList::Country},
    {5, "YNSRGX", CodeList::Elder},
    {6, "CSRQ"},
    {7, "BZ"},
};
inline constexpr Column CoSupporterColumns[] = {
    {1, "XM"},
    {2, "ZZLX", CodeList::PersonPaper},
    {3, "ZZHM"},
    {4, "GJDQ", CodeList::Country},
};
inline constexpr Column DegreeColumns[] = {
    {1, "RXSJ", CodeList::None, true},
    {2, "BYSJ", CodeList::None, true},
    {3, "JYJD", CodeList::Degree},
};
inline constexpr Column QualificationColumns[] = {
    {1, "JXJYLX", CodeList::Qualification}, {2, "ZSQDSJ"}, {3, "ZSMC", CodeList::Certificate}, {4, "ZSBH"}, {5, "FZJG"},
};
inline constexpr Column PatientColumns[] = {
    {1, "HZXM"},   {2, "GX", CodeList::Relation},    {3, "HZZZLX", CodeList::PersonPaper},
    {4, "HZZZHM"}, {5, "HZGJDQ", CodeList::Country}, {6, "GRFDJE"},
    {7, "YLZJE"},
};

inline constexpr List Children = {2, ChildColumns}, Infants = {2, InfantColumns}, Rent = {3, RentColumns},
                      Elders = {4, ElderColumns}, Degrees = {3, DegreeColumns}, Patients = {2, PatientColumns};
// Two rows below their heading.
inline constexpr List CoSupporterList = {2, CoSupporterColumns}, QualificationList = {2, QualificationColumns};

} // namespace SheetLayout
