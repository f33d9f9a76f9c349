#pragma once

#include "fixtures/ModalDriver.h"

#include <QAbstractButton>
#include <QTest>

// How the tests of this folder use a dialog.

template <class Widget>
Widget *Find(QWidget &window, const char *name)
{
    return window.findChild<Widget *>(QString::fromLatin1(name));
}

inline void Click(QWidget &window, const char *button)
{
    QTest::mouseClick(Find<QWidget>(window, button), Qt::LeftButton);
}

// As at the keyboard: to what has the focus.
inline void Type(QWidget &window, const QString &text)
{
    for (const QChar &character : text)
        QTest::sendKeyEvent(QTest::Click, window.focusWidget() ? window.focusWidget() : &window, Qt::Key_unknown,
                            QString(character), Qt::NoModifier);
}

inline void Press(QWidget &window, Qt::Key key)
{
    QTest::keyClick(window.focusWidget() ? window.focusWidget() : &window, key);
}
