#pragma once

#include "classified/IncomeMonthTest.h"
#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/IPlatformManager.h"

#include <QLabel>
#include <QPlainTextEdit>
#include <QTreeView>

// The pages in the main window of a company that is logged in at a practice tax authority.
class PagesTest : public IncomeMonthTest {
protected:
    PagesTest()
    {
        m_authority.Connect(m_system);
        const PracticeLogin login(lkAccount);
        EXPECT_EQ(GetTaxNsrManager()->DownloadNsrItems("138000", nullptr), 0)
            << GetTaxNsrManager()->GetErrorInfo()->GetMessage().toStdString();
        GlobalSystemBusinessInfo()->SetSDYF("202405");
        GlobalSystemBusinessInfo()->SetKJYF("202406");
        Window().resize(1200, 760);
        Window().show();
    }

    MainWindow &Window() { return m_system.Program().Window(); }
    static IKRV_DeclareManager *Declarations() { return CategoryManager()->GetDeclareManager(); }
    static QString Person(int index) { return GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(index)->NSRID(); }

    // Until what was started has been done, the timers of the pages included, however slow the machine is.
    static void Settle()
    {
        for (int round = 0; round < 6; ++round)
            QTest::qWait(12);
    }
    void Open(const char *function = "300-05-01-00-00")
    {
        QString parameters;
        ASSERT_TRUE(GlobalPlatformManager()->RunFunction(function, parameters)) << parameters.toStdString();
        Settle();
    }
    // To the last step, once it has checked the month.
    void GoToSending()
    {
        Click(Window(), "btnSBBBS");
        Settle();
    }
    void Earn(IIncomeItemManager *manager, int person, const QString &item, const Values &values)
    {
        const Ref<IIncomeRow> row = Row(manager, Person(person).toUtf8(), item, values);
        EXPECT_EQ(Save(manager, {row}), 0) << Message(manager);
    }
    void EarnByLuck(int person, const char *amount)
    {
        Earn(KRV_FLSD_TaxItemManagerORSD(), person, GetSDXMCodeDict()->GetCode1001(), {{"SRE", amount}});
    }

    QTreeView *Grid(const char *panel) { return Find<QWidget>(Window(), panel)->findChild<QTreeView *>(); }
    QTreeView *Reports() { return Grid("pnlFLSDMain"); }
    QTreeView *Schedules() { return Grid("pnlFLSDFB"); }
    QTreeView *Summary() { return Grid("pnlGrid"); }
    // A line as it shows, with "|" between the cells.
    static QString Line(const QTreeView *grid, int row, const QModelIndex &parent = {})
    {
        QStringList cells;
        for (int column = 0; column < grid->model()->columnCount(); ++column)
            cells << grid->model()->index(row, column, parent).data().toString();
        return cells.join('|');
    }
    // From the left or, with a negative number, the right edge of the cell.
    static void ClickCell(QTreeView *grid, int row, int column, int x = 16)
    {
        const QRect cell = grid->visualRect(grid->model()->index(row, column));
        QTest::mouseClick(grid->viewport(), Qt::LeftButton, {},
                          QPoint(x < 0 ? cell.right() + x : cell.left() + x, cell.center().y()));
    }

    QString Text(const char *label) { return Find<QLabel>(Window(), label)->text(); }
    QString Memo() { return Find<QPlainTextEdit>(Window(), "mmoJyjg")->toPlainText(); }
    // The buttons that the sending page offers.
    QStringList Buttons()
    {
        QStringList shown;
        for (const char *name : {"btnFeedback", "btnDelete", "btnUpdate", "btnCancel", "btnSent"}) {
            if (auto *button = Find<QAbstractButton>(Window(), name); button->isVisible())
                shown << (button->isEnabled() ? button->text() : "(" + button->text() + ")");
        }
        return shown;
    }

    PracticeAuthority m_authority;
};
