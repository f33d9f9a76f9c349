/*
 * Gives tests a styled window with labelled fields and saves pictures of it. Fields are added
 * first, then Show opens the window with no field focused, and Save paints it with the other
 * visible windows onto one Scene.
 */
#pragma once

#include "controls/style/Look.h"
#include "fixtures/Pictures.h"

#include <QApplication>
#include <QFormLayout>
#include <QTest>

// A small window with fields in it, as a form has them.
class Form : public QWidget {
public:
    Form()
    {
        Look::Apply();
        m_rows = new QFormLayout(this);
        m_rows->setContentsMargins(24, 24, 24, 24);
        m_rows->setVerticalSpacing(12);
        move(100, 60);
    }

    template <class Field>
    Field *Add(const QString &label)
    {
        auto *field = new Field(this);
        m_rows->addRow(label, field);
        return field;
    }

    void Show()
    {
        show();
        activateWindow();
        QApplication::processEvents();
        // Activating the window may focus a field, whose balloon would open before the test asks
        // for it.
        if (QWidget *first = focusWidget())
            first->clearFocus();
    }

    // With the balloons and lists that are open above it.
    void Save(const QString &name)
    {
        QApplication::processEvents();
        // The form comes first, so what opens above it is painted over it.
        QList<QWidget *> windows{this};
        QRect area = geometry();
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (window != this && window->isVisible()) {
                windows += window;
                area |= window->geometry();
            }
        }
        Scene scene(windows, area);
        SavePicture(scene, name, true);
    }

private:
    class Scene : public QWidget {
    public:
        Scene(const QList<QWidget *> &windows, const QRect &area) : m_windows(windows), m_area(area)
        {
            resize(area.size());
        }

    protected:
        void paintEvent(QPaintEvent *) override
        {
            QPainter painter(this);
            // From screen to picture: with the area starting at (100, 60), a balloon at (124, 120)
            // is painted at (24, 60).
            for (QWidget *window : m_windows)
                window->render(&painter, window->geometry().topLeft() - m_area.topLeft());
        }

    private:
        QList<QWidget *> m_windows;
        QRect m_area;
    };

    QFormLayout *m_rows;
};
