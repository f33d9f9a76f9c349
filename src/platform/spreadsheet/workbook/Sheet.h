#pragma once

#include <QString>

#include <vector>

namespace Book {

enum class Kind : quint8 { Blank, Number, Text, Boolean, Error, Formula };

// What a cell holds, or what its formula gave.
struct Value {
    union {
        double number = 0; // of a Boolean 0 or 1, of an error its code
        quint32 index; // into the texts or the formulas of the workbook
    };
    Kind kind = Kind::Blank;
};

enum ErrorCode {
    errNull = 0,
    errDivision = 7,
    errValue = 15,
    errReference = 23,
    errName = 29,
    errNumber = 36,
    errMissing = 42
};

// What no cell can hold (infinity and the like) becomes an error.
Value NumberValue(double number, Kind kind = Kind::Number);

struct Cell {
    union {
        double number = 0;
        quint32 index;
    };
    quint16 column = 0;
    quint16 style = 0;
    Kind kind = Kind::Blank;

    Book::Value Value() const
    {
        Book::Value value;
        value.number = number;
        value.kind = kind;
        return value;
    }
    void Set(const Book::Value &value)
    {
        number = value.number;
        kind = value.kind;
    }
};

struct Row {
    int index = 0;
    quint16 height = 0; // in twentieths of a point, 0 = as the texts need
    quint16 style = 0;
    bool hidden = false;
    int group = 0; // how deep it lies in groups that can be folded up
    std::vector<Cell> cells; // by column, without gaps only where all are used
};

struct Columns {
    int first = 0;
    int last = 0;
    double width = 0; // in characters
    quint16 style = 0;
    bool hidden = false;
};

struct Area {
    int firstColumn = 0;
    int firstRow = 0;
    int lastColumn = 0;
    int lastRow = 0;

    bool operator==(const Area &) const = default;
    bool Meets(const Area &other) const
    {
        return firstColumn <= other.lastColumn && other.firstColumn <= lastColumn && firstRow <= other.lastRow
            && other.firstRow <= lastRow;
    }
};

// What may be typed into cells; type 3 offers a list.
struct Validation {
    std::vector<Area> areas;
    quint8 type = 0; // 0 any, 1 whole, 2 decimal, 3 list, 4 date, 5 time, 6 text length, 7 formula
    quint8 comparison = 0; // 0 between, 1 not between, 2 =, 3 <>, 4 >, 5 <, 6 >=, 7 <=
    quint8 severity = 0; // 0 refuses, 1 warns, 2 informs
    bool allowBlank = true;
    bool hideArrow = false;
    bool showPrompt = true;
    bool showError = true;
    QString formula1; // a list of choices is "a,b,c" with the quotes
    QString formula2;
    QString promptTitle;
    QString prompt;
    QString errorTitle;
    QString error;
};

struct PageSetup {
    int paper = 9; // A4
    bool landscape = false;
    int scale = 100;
    bool fit = false; // to the pages below instead of the scale
    int fitWidth = 1;
    int fitHeight = 1; // 0 = as many as needed
    double left = 0.7; // margins in inches
    double right = 0.7;
    double top = 0.75;
    double bottom = 0.75;
    double header = 0.3;
    double footer = 0.3;
    QString headerText;
    QString footerText;
    bool centreHorizontally = false;
    bool centreVertically = false;
    bool gridLines = false;
    bool headings = false;
    std::vector<int> rowBreaks; // a page begins with the row

    bool operator==(const PageSetup &) const = default;
};

enum class Visibility : quint8 { Visible, Hidden, VeryHidden };

class Sheet {
public:
    QString name;
    Visibility visibility = Visibility::Visible;
    std::vector<Row> rows; // by index, untouched ones left out
    std::vector<Columns> columns; // by first
    std::vector<Area> merges;
    std::vector<Validation> validations;
    PageSetup page;
    double defaultWidth = 8.43;
    quint16 defaultHeight = 0;
    int frozenColumns = 0;
    int frozenRows = 0;
    bool gridLines = true;

    const Row *FindRow(int row) const;
    Row &TakeRow(int row); // makes what is missing
    const Cell *Find(int column, int row) const;
    Cell &Take(int column, int row); // a new one has the format of its row or column
    static Cell &TakeCell(Row &row, int column); // without a format
    const Columns *FindColumn(int column) const;
    Columns &TakeColumn(int column); // of this column alone
    int RowCount() const; // up to the last cell that holds something
    int ColumnCount() const;
};

} // namespace Book
