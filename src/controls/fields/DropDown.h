#pragma once

#include <QFrame>

// The click beside an open list closes it. It also does what it was meant for, in the same form: not every desktop sees
// to that by itself, so the list has WA_NoMouseReplay set.
void PressBelow(const QMouseEvent &press, QWidget *form);

// A window that drops from a field. It closes with Esc and by a click elsewhere; a click on the field itself
// only closes it.
class DropDown : public QFrame {
    Q_OBJECT

public:
    explicit DropDown(QWidget *field);

    // Below the field, or above it when the screen ends before; never beside the screen.
    void Open();

signals:
    void Closed(bool cancelled); // cancelled by Esc
    void FieldPressed(const QPoint &position); // within the field, while the window closes

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    QWidget *m_field;
    bool m_cancelled = false;
};
