#pragma once

#include "classified/views/Forms.h"
#include "controls/fields/IntelligentSearch.h"
#include "controls/fields/KRVEdit.h"
#include "controls/grid/GridViewer.h"
#include "fixtures/EditFormFixture.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"

#include <QComboBox>
#include <QLabel>
#include <QPointer>
#include <QTreeView>

// The user in front of one of the four lists.
class ListTest : public EditFormFixture {
protected:
    using Show = int (*)(ViewId sender);

    ~ListTest() override { delete m_list; }

    QWidget &Open(Show show, ViewId sender = 0)
    {
        delete m_list;
        m_list = qobject_cast<QWidget *>(FindView(show(sender)));
        m_list->resize(1180, 620);
        m_list->show();
        // The rows come once the view stands, in one go with the columns.
        EXPECT_TRUE(QTest::qWaitFor([this] { return Grid().Columns.Count() > 0; }));
        return *m_list;
    }
    TVSTGridViewer &Grid() { return *m_list->findChild<TVSTGridViewer *>(); }
    QString Cell(int row, const char *property)
    {
        return PropertyText::FromValue(Grid().ValueObject()->GetValue(Grid().Row(row), QString::fromLatin1(property)));
    }
    bool EditCell(int row, const char *property)
    {
        const int column = Grid().Columns.IndexOfPropName(QString::fromLatin1(property));
        const QModelIndex index = Grid().Main()->model()->index(row, column);
        return Grid().EditCell({.Row = Grid().Row(row), .Column = column, .Index = index});
    }
    QString Label(const char *name) { return m_list->findChild<QLabel *>(QString::fromLatin1(name))->text(); }

    static void Choose(QWidget &form, const QString &person, const QString &item)
    {
        ASSERT_TRUE(Find<TIntelligentSearch>(form, "edtXM")->Pick(person));
        auto *items = form.findChildren<QComboBox *>(QRegularExpression(QStringLiteral("cb[bx]EdtSDXM"))).first();
        ASSERT_GE(items->findText(item), 0) << qPrintable(item);
        items->setCurrentText(item);
    }

    QPointer<QWidget> m_list;
};
