#pragma once

#include "MainWindow.h"
#include "MenuManager.h"
#include "PlatformManager.h"

// The program without its main function: root service, host services, main window and modules.
class Host {
public:
    Host();
    ~Host();
    Q_DISABLE_COPY_MOVE(Host)

    // Gives what went wrong, one text a module; the others run.
    QStringList LoadModules();

    // Opens the database and enters the last company. Gives what went wrong, or nothing.
    QString Start();
    // Tells why the start failed and offers what helps: to try again, or to go back to a copy of a database that is
    // damaged or gone; then the program wants a restart. True when the user begins without the old data: start again.
    bool Refuse(const QString &reason);

    // Hands over to the workbench, when there is one: repairs, login, home page. False when the user did
    // not come in.
    bool Enter();

    MainWindow &Window() { return *m_window; }
    bool WantsRestart() const { return m_platform->WantsRestart(); }

private:
    static void MakeOwedCopy();
    void AddCommands();

    Ref<TPlatformManager> m_platform;
    Ref<TMenuManager> m_menu;
    std::unique_ptr<MainWindow> m_window;
    bool m_beginsAnew = false; // although there are copies
    bool m_entered = false; // the user came in, so the database was good
};
