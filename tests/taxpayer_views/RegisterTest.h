#pragma once

#include "controls/grid/GridViewer.h"
#include "fixtures/Driving.h"
#include "fixtures/Pictures.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/MenuManager.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/host/IPlatformManager.h"

#include <QFileDialog>
#include <QLabel>
#include <QTreeView>

// The register in the main window of a company that is logged in at the practice tax authority.
class RegisterTest : public testing::Test {
protected:
    explicit RegisterTest(int reported = 50) : m_authority(reported)
    {
        m_authority.Connect(m_system);
        const PracticeLogin login(lkAccount);
        Window().resize(1280, 800);
        Window().show();
        Window().activateWindow(); // as the desktop does
    }

    MainWindow &Window() { return m_system.Program().Window(); }
    static ITaxNsrManager &Persons() { return *GetTaxNsrManager(); }
    static INsrItem &Person(int index) { return *Persons().GetAllNsrItems()->GetNsrItem(index); }

    // Who is in order, but for these values.
    using Values = std::initializer_list<std::pair<const char *, QString>>;
    static Ref<INsrItem> NewPerson(Values values = {})
    {
        Ref<INsrItem> person = Persons().NewNsrItem();
        for (const Values &some : {Values{{"XM", "林一"},
                                          {"ZZLX", "201"},
                                          {"ZZHM", "110105199003077016"},
                                          {"GJ", "156"},
                                          {"RZSGLX", "10"},
                                          {"LXDH", "13900000001"},
                                          {"RZSGRQ", "2020-01-01"}},
                                   values}) {
            for (const auto &[column, value] : some)
                person->SetPropValueByName(column, value);
        }
        person->DeriveFromProp("ZZHM");
        return person;
    }
    static Ref<INsrItems> List(std::initializer_list<INsrItem *> persons)
    {
        Ref<INsrItems> list = Persons().NewNsrItems();
        for (INsrItem *person : persons)
            list->AddNsrItem(person);
        return list;
    }
    // Stored in the register and shown in the list.
    INsrItem &Enter(Values values = {})
    {
        const Ref<INsrItem> person = NewPerson(values);
        EXPECT_EQ(Persons().SaveNsrItems(List({person.Get()}).Get(), "SAVETYPE=INSERT;", nullptr), 0)
            << Persons().GetErrorInfo()->GetMessage().toStdString();
        Reload();
        return *Persons().FindNsrByID(person->NSRID());
    }
    void Reload() { Find<QAbstractButton>(View(), "btn1")->click(); }
    void Submit(INsrItem &person) { EXPECT_EQ(Persons().SubmitNsrItems(List({&person}).Get(), {}, nullptr), 0); }

    // As the user plays it, until the list stands and all that it asks has been answered.
    void Open(ModalDriver &user)
    {
        QString parameters;
        ASSERT_TRUE(GlobalPlatformManager()->RunFunction(GetMenuManager()->PersonFunction(), parameters))
            << parameters.toStdString();
        EXPECT_TRUE(QTest::qWaitFor([&] { return user.Done() && Text("lblPageRecCount").startsWith("共"); }));
    }
    // The newest list, as the one before goes a little later.
    QWidget &View() { return *Window().findChildren<QWidget *>("NsrMgrView").last(); }
    QString Text(const char *label) { return Find<QLabel>(View(), label)->text(); }
    TVSTGridViewer &Grid() { return *View().findChild<TVSTGridViewer *>(); }
    QString Line(int row)
    {
        QStringList cells;
        const QAbstractItemModel *const model = Grid().Main()->model();
        for (int column = 0; column < model->columnCount(); ++column)
            cells << model->index(row, column).data().toString();
        return cells.join('|');
    }

    TestSystem m_system;
    PracticeAuthority m_authority;
};

// With persons whom the company has reported earlier.
class FilledRegisterTest : public RegisterTest {
protected:
    FilledRegisterTest()
    {
        EXPECT_EQ(Persons().DownloadNsrItems("138000", nullptr), 0);
        ModalDriver nothing{};
        Open(nothing);
    }

    void Select(std::initializer_list<INsrItem *> persons)
    {
        Grid().SelectAll(false);
        for (INsrItem *person : persons)
            Grid().SetChecked(person, true);
    }
    // An entry of a drop-down button, and what it asks.
    void Choose(const char *button, const QString &entry, std::initializer_list<ModalDriver::Step> steps)
    {
        ModalDriver user(steps);
        const QList<QAction *> entries = Find<QPushButton>(View(), button)->menu()->actions();
        const auto chosen = std::ranges::find(entries, entry, &QAction::text);
        ASSERT_NE(chosen, entries.end()) << entry.toStdString();
        (*chosen)->trigger();
        EXPECT_TRUE(QTest::qWaitFor([&] { return user.Done(); })) << entry.toStdString();
    }
    void Do(const char *button, std::initializer_list<ModalDriver::Step> steps)
    {
        ModalDriver user(steps);
        Click(View(), button);
        EXPECT_TRUE(user.Done()) << button;
    }
    // A file dialog that gets this file.
    static ModalDriver::Step Picks(const QString &file)
    {
        return [file](QWidget &dialog) {
            dynamic_cast<QFileDialog &>(dialog).selectFile(file);
            QMetaObject::invokeMethod(&dialog, "accept");
        };
    }
};
