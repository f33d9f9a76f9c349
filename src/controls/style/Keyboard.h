#pragma once

#include <QObject>

// What users without a mouse miss otherwise, in every window: one that a key has opened shows where the focus is, and
// Enter presses the buttons that Qt leaves to the space bar.
class Keyboard final : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool m_wasKey = false; // what the user did last
};
