#pragma once

#include "Field.h"

#include <QLineEdit>

// The one-line input field. In a numeric style it takes numbers only, shows them with a fixed count of decimals
// (and with "%" or "￥") and gives the bare number to edit while it has the focus.
class CONTROLS_API TKRVEdit : public QLineEdit, public TField {
    Q_OBJECT
    FIELD_PROPERTIES
    Q_PROPERTY(TInputStyle InputStyle READ InputStyle WRITE SetInputStyle)
    Q_PROPERTY(int DecimalLength READ DecimalLength WRITE SetDecimalLength)
    Q_PROPERTY(double Value READ Value WRITE SetValue STORED false)
    Q_PROPERTY(TSideLines SideLines READ SideLines WRITE SetSideLines)

public:
    enum TInputStyle { ISText, ISPercent, ISNumber, IsCurrency, IsFloat };
    Q_ENUM(TInputStyle)
    enum TSideLine { SL_LEFT = 1, SL_RIGHT = 2, SL_TOP = 4, SL_BUTTOM = 8, SL_ALL = 15 };
    Q_DECLARE_FLAGS(TSideLines, TSideLine)
    Q_FLAG(TSideLines)

    explicit TKRVEdit(QWidget *parent = nullptr);

    TInputStyle InputStyle() const { return m_style; }
    void SetInputStyle(TInputStyle style);
    int DecimalLength() const { return m_decimals; }
    void SetDecimalLength(int decimals);
    double Value() const; // 0 for what is no number
    void SetValue(double value);
    QString NumberText() const; // the same to the last digit, which a large floating value loses
    void SetNumberText(const QString &number);
    TSideLines SideLines() const { return m_sides; }
    void SetSideLines(TSideLines sides);

    QString ContentText() const override { return text(); }

protected:
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QString Decorated(const QString &number) const;
    void TypePoint();
    bool IsBehindRefusedPoint(const QString &typed);
    void MakeRoom(const QString &digit);

    TInputStyle m_style = ISText;
    TSideLines m_sides = SL_ALL;
    int m_decimals = 0;
    int m_refusedPoint = -1; // where a point was typed last, in a field that takes none
    bool m_selectOnRelease = false; // no click came yet since the field was entered
};
Q_DECLARE_OPERATORS_FOR_FLAGS(TKRVEdit::TSideLines)

// Every edit holds any character.
using TKRVUnicodeEdit = TKRVEdit;
