#pragma once

#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVSpeedButton.h"

#include <QWidget>

#include <functional>

class QLabel;
class QThread;
class QToolButton;
class QVBoxLayout;
struct IErrorInfo;
struct IKjywrInfo;

// A link below the fields: a flat button, so that the keyboard reaches it too.
QPushButton *NewLink(const char *name, const QString &caption, const QString &hint = {});

// An edit for passwords, with an eye that shows what was typed.
class TPasswordEdit final : public TKRVEdit {
    Q_OBJECT

public:
    explicit TPasswordEdit(QWidget *parent = nullptr);

    void SetOpen(bool open);

signals:
    void Toggled(bool open);

private:
    QAction *m_eye;
};

// The code from a picture that the tax authority asks for after a failed login. The picture comes on a thread of
// its own: whoever waits for it in vain can still log in offline.
class TCaptchaRow final : public QWidget {
    Q_OBJECT

public:
    explicit TCaptchaRow(const char *editName);
    ~TCaptchaRow() override;

    bool IsRequired() const { return !isHidden(); }
    // Each user, on some pages each company, has a setting that tells whether the next login needs the code.
    void Restore(const QString &section, const QString &key);
    void Require(bool required); // from now on
    void Retry(); // when the picture is missing
    void Follow(TKRVEdit *edit) { m_before = edit; } // Enter leads from there to here while the code is needed
    TKRVEdit *Edit() const { return m_edit; }
    bool IsLoaded() const { return m_loaded; }

protected:
    void hideEvent(QHideEvent *event) override;

private:
    void Show(bool required);
    void Renew(); // each picture counts for one try
    void StopFetching();
    void Load();

    TKRVEdit *m_edit;
    TKRVEdit *m_before = nullptr;
    QToolButton *m_picture;
    QLabel *m_fault; // there is no picture
    QThread *m_fetching = nullptr; // the latest; others may still be ending
    bool m_loaded = false;
    QString m_section;
    QString m_key;
};

// One way to log in. Fields stand below each other, the login button follows them.
class TLoginPage : public QWidget {
    Q_OBJECT

public:
    // Called whenever the page comes up. The company is the one that the caller wants to enter, or null.
    virtual void Enter(IKjywrInfo *company) = 0;
    QPushButton *LoginButton() const { return m_login; } // null where nothing is typed

signals:
    void LoggedIn();

protected:
    TLoginPage();

    virtual void AllowLogin() { m_login->setEnabled(true); }

    QVBoxLayout *Column() const { return m_column; }
    void Add(QWidget *widget, const char *name = nullptr);
    TKRVEdit *AddEdit(const char *name, const QString &placeholder, int maxLength);
    TPasswordEdit *AddPassword(const char *name, const QString &placeholder, int maxLength);
    // Runs the action with the button disabled, so that nobody logs in twice.
    void AddLogin(const char *name, const QString &caption, const std::function<void()> &action);

    // Marks the field, says why and leads back to it.
    static void Refuse(QWidget *field, const QString &message);
    bool CaptchaGiven(const TCaptchaRow &row) const;

private:
    QVBoxLayout *m_column;
    TKRVSpeedButton *m_login = nullptr;
};
