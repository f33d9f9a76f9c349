#pragma once

#include <QWidget>

#include <functional>
#include <vector>

class QHBoxLayout;
class QLabel;
class QPushButton;

// Above the pages: whose work this is, whether the tax authority can be reached, and what belongs to no page.
class TopBar final : public QWidget {
    Q_OBJECT

public:
    enum Login { Unknown, Offline, Online, Unreachable }; // online, but the last request got no answer

    TopBar();

    QPushButton *AddCommand(const QString &title, const QString &icon, const std::function<void()> &action,
                            const std::function<bool()> &condition);
    void Update(const QString &company, Login login); // also which commands are shown

signals:
    void LoginWanted(); // by a click on the state of an offline login
    void SettingsWanted(); // by one on that of a lost connection

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void ShowCompany();

    struct Command {
        QPushButton *button;
        std::function<bool()> condition;
    };

    std::vector<Command> m_commands;
    QHBoxLayout *m_layout;
    QString m_name;
    QLabel *m_company;
    QPushButton *m_login;
    Login m_state = Unknown;
};
