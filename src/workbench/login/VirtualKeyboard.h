#pragma once

#include <QPointer>
#include <QWidget>

class QLineEdit;

// Types passwords with the mouse. It never takes the focus from the field, and its keys change their places from one
// use to the next: symbols come first, then letters, then digits.
class TvirKeyboardForm final : public QWidget {
    Q_OBJECT

public:
    // Below the field; the same field again hides it.
    static void Toggle(QLineEdit *edit);

    explicit TvirKeyboardForm(QLineEdit *edit);

    const QStringList &Keys() const { return m_keys; }
    static QRect Cell(int key); // in the window

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    void Shuffle();
    void Place();
    int KeyAt(const QPoint &point) const; // -1 for none
    QString Label(int key) const;
    void Press(int key);
    void Send(int key, const QString &text);

    const QPointer<QLineEdit> m_edit;
    QStringList m_keys;
    int m_hot = -1;
    bool m_upper = false;
    QPoint m_drag;
};
