/*
 * Names the record ids and colour numbers of the .xls format, shared by the code that walks
 * records and the code that writes them. An id is the first 16-bit field in the head of a record.
 * Colours are referred to by number, and the palette gives the meaning of 8 to 63.
 */
#pragma once

#include <QtGlobal>

#include <array>

namespace Book {

// The 16-bit base matters: an id passed on as it stands has just the width that the head of a
// record needs.
enum XlsRecord : quint16 {
    xrFormula = 0x0006,
    xrEnd = 0x000A,
    xrCalcMode = 0x000D,
    xrHeader = 0x0014,
    xrFooter = 0x0015,
    xrExternSheet = 0x0017,
    xrName = 0x0018,
    xrRowBreaks = 0x001B,
    xrFrom1904 = 0x0022,
    xrLeftMargin = 0x0026, // right, top and bottom follow
    xrRightMargin = 0x0027,
    xrTopMargin = 0x0028,
    xrBottomMargin = 0x0029,
    xrPrintHeadings = 0x002A,
    xrPrintGridLines = 0x002B,
    xrFilePassword = 0x002F,
    xrFont = 0x0031,
    xrContinue = 0x003C,
    xrWindow1 = 0x003D,
    xrPane = 0x0041,
    xrCodePage = 0x0042,
    xrDefaultWidth = 0x0055,
    xrColumns = 0x007D,
    xrSheetOptions = 0x0081,
    xrCentreHorizontally = 0x0083,
    xrCentreVertically = 0x0084,
    xrSheet = 0x0085,
    xrCountry = 0x008C,
    xrPalette = 0x0092,
    xrPageSetup = 0x00A1,
    xrNumbers = 0x00BD,
    xrBlanks = 0x00BE,
    xrRichText = 0x00D6,
    // XlsWriter puts whole cell styles under this id; the strings of number formats go under
    // xrNumberFormat.
    xrFormat = 0x00E0,
    xrMerges = 0x00E5,
    xrTexts = 0x00FC,
    xrTextOf = 0x00FD,
    xrValidations = 0x01B2,
    xrValidation = 0x01BE,
    xrSupBook = 0x01AE,
    xrDimensions = 0x0200,
    xrBlank = 0x0201,
    xrNumber = 0x0203,
    xrText = 0x0204,
    xrBoolean = 0x0205,
    xrFormulaText = 0x0207,
    xrRow = 0x0208,
    xrArrayFormula = 0x0221,
    xrDefaultHeight = 0x0225,
    xrWindow2 = 0x023E,
    xrShortNumber = 0x027E,
    xrStyleName = 0x0293,
    xrNumberFormat = 0x041E,
    xrSharedFormula = 0x04BC,
    xrBegin = 0x0809,
};

// Place 0 of the palette has this number, so place 55, the last, has 63.
constexpr int FirstPaletteColor = 8;
// Lies just behind the palette; XlsWriter uses the number after it, 65, for the background of a
// fill.
constexpr int AutomaticColor = 64;
// Fonts without a colour of their own take this one instead of 64.
constexpr int AutomaticTextColor = 0x7FFF;

// Both file formats mean these by numbers 8 to 63.
constexpr std::array<quint32, 56> StandardPalette = {
    0xFF000000, 0xFFFFFFFF, 0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFF00, 0xFFFF00FF, 0xFF00FFFF,
    0xFF800000, 0xFF008000, 0xFF000080, 0xFF808000, 0xFF800080, 0xFF008080, 0xFFC0C0C0, 0xFF808080,
    0xFF9999FF, 0xFF993366, 0xFFFFFFCC, 0xFFCCFFFF, 0xFF660066, 0xFFFF8080, 0xFF0066CC, 0xFFCCCCFF,
    0xFF000080, 0xFFFF00FF, 0xFFFFFF00, 0xFF00FFFF, 0xFF800080, 0xFF800000, 0xFF008080, 0xFF0000FF,
    0xFF00CCFF, 0xFFCCFFFF, 0xFFCCFFCC, 0xFFFFFF99, 0xFF99CCFF, 0xFFFF99CC, 0xFFCC99FF, 0xFFFFCC99,
    0xFF3366FF, 0xFF33CCCC, 0xFF99CC00, 0xFFFFCC00, 0xFFFF9900, 0xFFFF6600, 0xFF666699, 0xFF969696,
    0xFF003366, 0xFF339966, 0xFF003300, 0xFF333300, 0xFF993300, 0xFF993366, 0xFF333399, 0xFF333333,
};

} // namespace Book
