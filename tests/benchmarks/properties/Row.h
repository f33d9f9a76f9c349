/*
 * Holds two row types with equal values, so that reading by name can be compared without a
 * difference in the data. TRow lists its fields in a table of member pointers that its objects
 * share; ObjectRow declares them to Qt, and moc writes the access code. The names are taken from
 * TRow's table and then used for both, so a field that is added, renamed or retyped has to change
 * in four places: the table, the property list and the two sets of members.
 */
#pragma once

#include "frame/BusinessObject.h"

#include <QObject>

// The same sixty values twice; moc reads no macros, hence the lists.
class TRow final : public TBusinessObject {
public:
    // Overrides the base class's table, which is how a look-up by name that starts in the base can
    // reach the fields of this class. It hands out a reference and builds nothing after the first
    // call.
    const PropertyTable &Properties() const override
    {
        // Built once, at the first call, and shared by the ten thousand rows, because it holds
        // pointers to members and not values; which row is read is decided at the look-up. It
        // starts from the base class's entries and adds sixty. The member is a template argument,
        // so its type is known when the code is compiled, while the name is ordinary text that the
        // compiler does not check against the member.
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&TRow::m_Value0>("Value0")
                                      .Field<&TRow::m_Value1>("Value1")
                                      .Field<&TRow::m_Value2>("Value2")
                                      .Field<&TRow::m_Value3>("Value3")
                                      .Field<&TRow::m_Value4>("Value4")
                                      .Field<&TRow::m_Value5>("Value5")
                                      .Field<&TRow::m_Value6>("Value6")
                                      .Field<&TRow::m_Value7>("Value7")
                                      .Field<&TRow::m_Value8>("Value8")
                                      .Field<&TRow::m_Value9>("Value9")
                                      .Field<&TRow::m_Value10>("Value10")
                                      .Field<&TRow::m_Value11>("Value11")
                                      .Field<&TRow::m_Value12>("Value12")
                                      .Field<&TRow::m_Value13>("Value13")
                                      .Field<&TRow::m_Value14>("Value14")
                                      .Field<&TRow::m_Value15>("Value15")
                                      .Field<&TRow::m_Value16>("Value16")
                                      .Field<&TRow::m_Value17>("Value17")
                                      .Field<&TRow::m_Value18>("Value18")
                                      .Field<&TRow::m_Value19>("Value19")
                                      .Field<&TRow::m_Value20>("Value20")
                                      .Field<&TRow::m_Value21>("Value21")
                                      .Field<&TRow::m_Value22>("Value22")
                                      .Field<&TRow::m_Value23>("Value23")
                                      .Field<&TRow::m_Value24>("Value24")
                                      .Field<&TRow::m_Value25>("Value25")
                                      .Field<&TRow::m_Value26>("Value26")
                                      .Field<&TRow::m_Value27>("Value27")
                                      .Field<&TRow::m_Value28>("Value28")
                                      .Field<&TRow::m_Value29>("Value29")
                                      .Field<&TRow::m_Value30>("Value30")
                                      .Field<&TRow::m_Value31>("Value31")
                                      .Field<&TRow::m_Value32>("Value32")
                                      .Field<&TRow::m_Value33>("Value33")
                                      .Field<&TRow::m_Value34>("Value34")
                                      .Field<&TRow::m_Value35>("Value35")
                                      .Field<&TRow::m_Value36>("Value36")
                                      .Field<&TRow::m_Value37>("Value37")
                                      .Field<&TRow::m_Value38>("Value38")
                                      .Field<&TRow::m_Value39>("Value39")
                                      .Field<&TRow::m_Value40>("Value40")
                                      .Field<&TRow::m_Value41>("Value41")
                                      .Field<&TRow::m_Value42>("Value42")
                                      .Field<&TRow::m_Value43>("Value43")
                                      .Field<&TRow::m_Value44>("Value44")
                                      .Field<&TRow::m_Value45>("Value45")
                                      .Field<&TRow::m_Value46>("Value46")
                                      .Field<&TRow::m_Value47>("Value47")
                                      .Field<&TRow::m_Value48>("Value48")
                                      .Field<&TRow::m_Value49>("Value49")
                                      .Field<&TRow::m_Value50>("Value50")
                                      .Field<&TRow::m_Value51>("Value51")
                                      .Field<&TRow::m_Value52>("Value52")
                                      .Field<&TRow::m_Value53>("Value53")
                                      .Field<&TRow::m_Value54>("Value54")
                                      .Field<&TRow::m_Value55>("Value55")
                                      .Field<&TRow::m_Value56>("Value56")
                                      .Field<&TRow::m_Value57>("Value57")
                                      .Field<&TRow::m_Value58>("Value58")
                                      .Field<&TRow::m_Value59>("Value59");
        // The reference stays valid until the program ends, since the table is static.
        return table;
    }

    // Five types take turns, and the number modulo 5 tells which: 0 is int, 1 QString, 2 bool, 3
    // double and 4 QDate. Value23 is thus a double, as 23 = 4 * 5 + 3. Sixty fields give twelve of
    // each type.
    int m_Value0 = 1234;
    // The literal's characters lie in the program's constant data, so filling ten thousand rows
    // with twelve texts each needs no memory for copies of them.
    QString m_Value1 = QStringLiteral("自然人");
    bool m_Value2 = true;
    // Has an exact binary form, so its shortest text is 1234.5 and no long tail of digits distorts
    // the conversion.
    double m_Value3 = 1234.5;
    // A valid date, as an invalid one would turn into an empty text and cost less.
    QDate m_Value4 = QDate(2024, 1, 31);
    // From here the five repeat with the same values, so the groups differ in nothing but the
    // names by which they are found.
    int m_Value5 = 1234;
    QString m_Value6 = QStringLiteral("自然人");
    bool m_Value7 = true;
    double m_Value8 = 1234.5;
    QDate m_Value9 = QDate(2024, 1, 31);
    int m_Value10 = 1234;
    QString m_Value11 = QStringLiteral("自然人");
    bool m_Value12 = true;
    double m_Value13 = 1234.5;
    QDate m_Value14 = QDate(2024, 1, 31);
    int m_Value15 = 1234;
    QString m_Value16 = QStringLiteral("自然人");
    bool m_Value17 = true;
    double m_Value18 = 1234.5;
    QDate m_Value19 = QDate(2024, 1, 31);
    int m_Value20 = 1234;
    QString m_Value21 = QStringLiteral("自然人");
    bool m_Value22 = true;
    double m_Value23 = 1234.5;
    QDate m_Value24 = QDate(2024, 1, 31);
    int m_Value25 = 1234;
    QString m_Value26 = QStringLiteral("自然人");
    bool m_Value27 = true;
    double m_Value28 = 1234.5;
    QDate m_Value29 = QDate(2024, 1, 31);
    // The second half begins; entries this far down show what a look-up costs if it depends on the
    // place in the table.
    int m_Value30 = 1234;
    QString m_Value31 = QStringLiteral("自然人");
    bool m_Value32 = true;
    double m_Value33 = 1234.5;
    QDate m_Value34 = QDate(2024, 1, 31);
    int m_Value35 = 1234;
    QString m_Value36 = QStringLiteral("自然人");
    bool m_Value37 = true;
    double m_Value38 = 1234.5;
    QDate m_Value39 = QDate(2024, 1, 31);
    int m_Value40 = 1234;
    QString m_Value41 = QStringLiteral("自然人");
    bool m_Value42 = true;
    double m_Value43 = 1234.5;
    QDate m_Value44 = QDate(2024, 1, 31);
    int m_Value45 = 1234;
    QString m_Value46 = QStringLiteral("自然人");
    bool m_Value47 = true;
    double m_Value48 = 1234.5;
    QDate m_Value49 = QDate(2024, 1, 31);
    int m_Value50 = 1234;
    QString m_Value51 = QStringLiteral("自然人");
    bool m_Value52 = true;
    double m_Value53 = 1234.5;
    QDate m_Value54 = QDate(2024, 1, 31);
    // The last group, 55 to 59; Value59 closes the pattern with a date, as 59 = 11 * 5 + 4.
    int m_Value55 = 1234;
    QString m_Value56 = QStringLiteral("自然人");
    bool m_Value57 = true;
    double m_Value58 = 1234.5;
    QDate m_Value59 = QDate(2024, 1, 31);
};

// Declares the same names and types through Qt. MEMBER lets moc read and write the field directly,
// without a getter or setter, so the comparison holds no hand-written calls. QObject::property
// finds the name in the meta-object and returns a QVariant, which is then turned into text; an
// unknown name gives an invalid one and an empty text, without an error. A QObject cannot be
// copied, which is why the benchmark keeps each one behind a pointer.
class ObjectRow final : public QObject {
    Q_OBJECT
    Q_PROPERTY(int Value0 MEMBER m_Value0)
    Q_PROPERTY(QString Value1 MEMBER m_Value1)
    Q_PROPERTY(bool Value2 MEMBER m_Value2)
    Q_PROPERTY(double Value3 MEMBER m_Value3)
    Q_PROPERTY(QDate Value4 MEMBER m_Value4)
    Q_PROPERTY(int Value5 MEMBER m_Value5)
    Q_PROPERTY(QString Value6 MEMBER m_Value6)
    Q_PROPERTY(bool Value7 MEMBER m_Value7)
    Q_PROPERTY(double Value8 MEMBER m_Value8)
    Q_PROPERTY(QDate Value9 MEMBER m_Value9)
    Q_PROPERTY(int Value10 MEMBER m_Value10)
    Q_PROPERTY(QString Value11 MEMBER m_Value11)
    Q_PROPERTY(bool Value12 MEMBER m_Value12)
    Q_PROPERTY(double Value13 MEMBER m_Value13)
    Q_PROPERTY(QDate Value14 MEMBER m_Value14)
    Q_PROPERTY(int Value15 MEMBER m_Value15)
    Q_PROPERTY(QString Value16 MEMBER m_Value16)
    Q_PROPERTY(bool Value17 MEMBER m_Value17)
    Q_PROPERTY(double Value18 MEMBER m_Value18)
    Q_PROPERTY(QDate Value19 MEMBER m_Value19)
    Q_PROPERTY(int Value20 MEMBER m_Value20)
    Q_PROPERTY(QString Value21 MEMBER m_Value21)
    Q_PROPERTY(bool Value22 MEMBER m_Value22)
    Q_PROPERTY(double Value23 MEMBER m_Value23)
    Q_PROPERTY(QDate Value24 MEMBER m_Value24)
    Q_PROPERTY(int Value25 MEMBER m_Value25)
    Q_PROPERTY(QString Value26 MEMBER m_Value26)
    Q_PROPERTY(bool Value27 MEMBER m_Value27)
    Q_PROPERTY(double Value28 MEMBER m_Value28)
    Q_PROPERTY(QDate Value29 MEMBER m_Value29)
    Q_PROPERTY(int Value30 MEMBER m_Value30)
    Q_PROPERTY(QString Value31 MEMBER m_Value31)
    Q_PROPERTY(bool Value32 MEMBER m_Value32)
    Q_PROPERTY(double Value33 MEMBER m_Value33)
    Q_PROPERTY(QDate Value34 MEMBER m_Value34)
    Q_PROPERTY(int Value35 MEMBER m_Value35)
    Q_PROPERTY(QString Value36 MEMBER m_Value36)
    Q_PROPERTY(bool Value37 MEMBER m_Value37)
    Q_PROPERTY(double Value38 MEMBER m_Value38)
    Q_PROPERTY(QDate Value39 MEMBER m_Value39)
    Q_PROPERTY(int Value40 MEMBER m_Value40)
    Q_PROPERTY(QString Value41 MEMBER m_Value41)
    Q_PROPERTY(bool Value42 MEMBER m_Value42)
    Q_PROPERTY(double Value43 MEMBER m_Value43)
    Q_PROPERTY(QDate Value44 MEMBER m_Value44)
    Q_PROPERTY(int Value45 MEMBER m_Value45)
    Q_PROPERTY(QString Value46 MEMBER m_Value46)
    Q_PROPERTY(bool Value47 MEMBER m_Value47)
    Q_PROPERTY(double Value48 MEMBER m_Value48)
    Q_PROPERTY(QDate Value49 MEMBER m_Value49)
    Q_PROPERTY(int Value50 MEMBER m_Value50)
    Q_PROPERTY(QString Value51 MEMBER m_Value51)
    Q_PROPERTY(bool Value52 MEMBER m_Value52)
    Q_PROPERTY(double Value53 MEMBER m_Value53)
    Q_PROPERTY(QDate Value54 MEMBER m_Value54)
    Q_PROPERTY(int Value55 MEMBER m_Value55)
    Q_PROPERTY(QString Value56 MEMBER m_Value56)
    Q_PROPERTY(bool Value57 MEMBER m_Value57)
    Q_PROPERTY(double Value58 MEMBER m_Value58)
    Q_PROPERTY(QDate Value59 MEMBER m_Value59)

public:
    // Must stay equal to the value of the same number in TRow, or the two sides would convert
    // different data. By Qt's conversions a group of five gives 4 characters for 1234, 3 for the
    // name, 4 for true, 6 for 1234.5 and 10 for the date, 27 together. Twelve groups make 324 for
    // an object and 3,240,000 for ten thousand.
    int m_Value0 = 1234;
    QString m_Value1 = QStringLiteral("自然人");
    // Its QVariant becomes the word true, not the digit 1.
    bool m_Value2 = true;
    double m_Value3 = 1234.5;
    // Its QVariant becomes text in the ISO form, 2024-01-31.
    QDate m_Value4 = QDate(2024, 1, 31);
    // The second group; the property list above names the same types in the same turn, and moc's
    // code relies on each type fitting its member.
    int m_Value5 = 1234;
    QString m_Value6 = QStringLiteral("自然人");
    bool m_Value7 = true;
    double m_Value8 = 1234.5;
    QDate m_Value9 = QDate(2024, 1, 31);
    int m_Value10 = 1234;
    QString m_Value11 = QStringLiteral("自然人");
    bool m_Value12 = true;
    double m_Value13 = 1234.5;
    QDate m_Value14 = QDate(2024, 1, 31);
    int m_Value15 = 1234;
    QString m_Value16 = QStringLiteral("自然人");
    bool m_Value17 = true;
    double m_Value18 = 1234.5;
    QDate m_Value19 = QDate(2024, 1, 31);
    int m_Value20 = 1234;
    QString m_Value21 = QStringLiteral("自然人");
    bool m_Value22 = true;
    double m_Value23 = 1234.5;
    QDate m_Value24 = QDate(2024, 1, 31);
    int m_Value25 = 1234;
    QString m_Value26 = QStringLiteral("自然人");
    bool m_Value27 = true;
    double m_Value28 = 1234.5;
    QDate m_Value29 = QDate(2024, 1, 31);
    // Value30 opens the seventh group, as 30 = 6 * 5, and is an int on both sides.
    int m_Value30 = 1234;
    QString m_Value31 = QStringLiteral("自然人");
    bool m_Value32 = true;
    double m_Value33 = 1234.5;
    QDate m_Value34 = QDate(2024, 1, 31);
    int m_Value35 = 1234;
    QString m_Value36 = QStringLiteral("自然人");
    bool m_Value37 = true;
    double m_Value38 = 1234.5;
    QDate m_Value39 = QDate(2024, 1, 31);
    int m_Value40 = 1234;
    QString m_Value41 = QStringLiteral("自然人");
    bool m_Value42 = true;
    double m_Value43 = 1234.5;
    QDate m_Value44 = QDate(2024, 1, 31);
    int m_Value45 = 1234;
    QString m_Value46 = QStringLiteral("自然人");
    bool m_Value47 = true;
    double m_Value48 = 1234.5;
    QDate m_Value49 = QDate(2024, 1, 31);
    int m_Value50 = 1234;
    QString m_Value51 = QStringLiteral("自然人");
    bool m_Value52 = true;
    double m_Value53 = 1234.5;
    QDate m_Value54 = QDate(2024, 1, 31);
    // The last five complete the sixty; a member without its line in the property list would still
    // compile but could not be found by name.
    int m_Value55 = 1234;
    QString m_Value56 = QStringLiteral("自然人");
    bool m_Value57 = true;
    double m_Value58 = 1234.5;
    QDate m_Value59 = QDate(2024, 1, 31);
};
