#pragma once

#include "controls/grid/GridViewer.h"
#include "fixtures/PagesTest.h"

#include <QComboBox>

// The user in front of a schedule that was opened from the second step.
class SchedulesTest : public PagesTest {
protected:
    enum TSchedule { Reductions, Donations, Transfers };

    void OpenSchedule(TSchedule schedule)
    {
        Open();
        Click(Window(), "btnTXFB");
        OpenFromSchedules(schedule);
    }
    void OpenFromSchedules(TSchedule schedule)
    {
        ClickCell(Schedules(), schedule, 3);
        Settle();
    }
    QString Label(const char *name) { return PagesTest::Text(name); }
    TVSTGridViewer &GridOf(const char *panel) { return *Find<QWidget>(Window(), panel)->findChild<TVSTGridViewer *>(); }

    // As typed into a cell that a click has opened.
    void Enter(TVSTGridViewer &grid, int row, const char *property, const QString &text)
    {
        QWidget *const editor = OpenCell(grid, row, property);
        ASSERT_TRUE(editor) << property;
        if (auto *const list = qobject_cast<QComboBox *>(editor)) {
            ASSERT_GE(list->findText(text), 0) << qPrintable(text);
            list->setCurrentText(text);
        } else {
            for (const QChar &character : text)
                QTest::sendKeyEvent(QTest::Click, editor, Qt::Key_unknown, QString(character), Qt::NoModifier);
        }
        EXPECT_TRUE(grid.EndEdit());
    }
    // The editor, or null when the cell can't be changed.
    QWidget *OpenCell(TVSTGridViewer &grid, int row, const char *property)
    {
        const int column = grid.Columns.IndexOfPropName(property);
        grid.Main()->scrollTo(grid.Main()->model()->index(row, column));
        ClickCell(grid.Main(), row, column);
        const auto inside = grid.Main()->viewport()->findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly);
        const auto shown =
            std::find_if(inside.begin(), inside.end(), [](QWidget *editor) { return editor->isVisible(); });
        return shown == inside.end() ? nullptr : *shown;
    }
    static QString Text(const TVSTGridViewer &grid, int row, const char *property)
    {
        return grid.Main()->model()->index(row, grid.Columns.IndexOfPropName(property)).data().toString();
    }
    // On a word of the column with the operations.
    void ClickWord(TVSTGridViewer &grid, int row, int word = 0)
    {
        const int column = grid.Columns.IndexOfPropName("CZ");
        grid.Main()->scrollTo(grid.Main()->model()->index(row, column));
        const int width = grid.Main()->columnWidth(column);
        const bool two = Text(grid, row, "CZ").contains("  ");
        const bool centred = grid.Columns.GetItem(column)->Alignment & Qt::AlignHCenter;
        ClickCell(grid.Main(), row, column, !centred ? 16 : !two ? width / 2 : word == 0 ? width / 4 : width * 3 / 4);
        Settle();
    }

    void GoBack(std::initializer_list<ModalDriver::Step> steps)
    {
        for (auto *button : Window().findChildren<QAbstractButton *>("btnBack")) {
            if (button->isVisible()) {
                ModalDriver user(steps);
                button->click();
                Settle();
                EXPECT_TRUE(user.Done());
                return;
            }
        }
        ADD_FAILURE() << "no way back";
    }
};
