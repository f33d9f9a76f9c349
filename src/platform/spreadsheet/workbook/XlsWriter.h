/*
 * Holds the workbook by reference and builds the whole output in one byte buffer, m_out, which the
 * templates here only append to. Put stores values little-endian without padding, and Record puts
 * an identifier and a 16-bit length in front of them. The fonts, formats, palette and text numbers
 * gathered in the members are shared by the private steps.
 */
#pragma once

#include "Workbook.h"

#include "XlsFormula.h"

#include <QtEndian>

namespace Book {

class XlsWriter {
public:
    // The writer keeps only a reference, so the workbook must outlive it.
    explicit XlsWriter(const Workbook &book) : m_book(book) { }
    QByteArray Write(); // raises Error when the workbook is too large for the format

private:
    struct Text {
        int length = 0;
        bool wide = false;
        QByteArray bytes;
    };
    static Text TextOf(const QString &text, int longest);

    template <class... T>
    void Put(T... values)
    {
        // The buffer grows once, by the summed type sizes: a quint16 and a quint8 add 3 bytes. An
        // argument's type decides its width, so a plain int takes 4.
        qsizetype at = m_out.size();
        m_out.resize(at + qsizetype((sizeof(T) + ...)));
        char *out = m_out.data() + at;
        ((qToLittleEndian(values, out), out += sizeof(T)), ...);
    }
    // A record whose length is known from its values.
    template <class... T>
    void Record(quint16 id, T... values)
    {
        // At least one value is needed, since a fold over + has no empty form.
        Put(id, static_cast<quint16>((sizeof(T) + ...)), values...);
    }
    void Begin(quint16 id);
    void End();
    void PutText(const Text &text); // flags and characters

    void MakeColors();
    quint16 ColorNumber(Color color, int automatic) const;
    quint16 FontNumber(const Font &font);
    quint16 FormatNumber(const QString &format);
    quint16 StyleNumber(quint16 style) const;

    void CheckLimits() const;
    void WriteGlobals();
    void WriteStyles();
    void WriteStyle(const Style &style, bool named);
    void WriteNames();
    void WriteTexts();

    void WriteSheet(int number);
    void WritePage(const Sheet &sheet);
    void WriteColumns(const Sheet &sheet);
    void WriteRows(const Sheet &sheet);
    void WriteCell(int row, const Cell &cell);
    void WriteFormula(int row, const Cell &cell);
    void WriteView(const Sheet &sheet, int number);
    void WriteMerges(const Sheet &sheet);
    void WriteValidations(const Sheet &sheet);
    void PutAreas(const std::vector<Area> &areas);

    const Workbook &m_book;
    QByteArray m_out;
    qsizetype m_record = 0;
    XlsNames m_names;
    std::vector<Color> m_palette;
    bool m_ownPalette = false;
    std::vector<Font> m_fonts;
    QStringList m_formats;
    std::vector<quint32> m_textNumbers; // of each text in the file's list
};

} // namespace Book
