/*
 * Plays the user on the pages of filings, on top of PagesTest. Do clicks a button and has a list
 * of steps answer the dialogs that follow, in order; Fill and PickPerson serve inside those steps
 * as well as on a page.
 */
#pragma once

#include "fixtures/PagesTest.h"
#include "frame/services/Filings.h"

#include <QComboBox>
#include <QLineEdit>

// How tests use the pages of filings.
class FilingPages : public PagesTest {
protected:
    FilingPages() { GlobalSystemBusinessInfo()->SetSDYF(QDate::currentDate().addMonths(-1).toString("yyyyMM")); }

    static QString Day(int days, int years = 0)
    {
        return QDate::currentDate().addDays(days).addYears(years).toString(Qt::ISODate);
    }
    static QString Name(int person) { return GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(person)->XM(); }
    // Types into fields as at the keyboard.
    using Texts = std::initializer_list<std::pair<const char *, QString>>;
    static void Fill(QWidget &window, Texts texts)
    {
        for (const auto &[name, text] : texts) {
            auto *const field = Find<QLineEdit>(window, name);
            ASSERT_TRUE(field) << name;
            field->setFocus();
            field->selectAll();
            QTest::keyClicks(field, text);
            // Leaves the field, so that what the page does on losing the focus happens before the
            // next field is typed into.
            QTest::keyClick(field, Qt::Key_Tab);
        }
    }
    static void PickPerson(QWidget &dialog, const char *field, const QString &name)
    {
        auto *const search = Find<QLineEdit>(dialog, field);
        search->setFocus();
        Type(dialog, name);
        QTest::keyClick(search, Qt::Key_Return);
    }
    using PagesTest::Do;
    void Do(QWidget &page, const char *button, std::initializer_list<ModalDriver::Step> steps)
    {
        // Must stand before the click: a modal dialog keeps control until something answers it.
        // Steps left over at the end fail the test.
        ModalDriver user(steps);
        Click(page, button);
        Settle();
        EXPECT_TRUE(user.Done()) << button;
    }
    QTreeView *List() { return Grid("pnlClientPanel"); }
};
