#pragma once

#include "interfaces/frame/Interface.h"

#include <QList>

struct IErrorInfo;

struct NamedPerson {
    QString name;
    QString documentType; // its code
    QString number;

    bool operator==(const NamedPerson &) const = default;
};

// The operator who works with the program on this computer, and the local password of offline logins.
struct ICZYManager : virtual IInterface {
    static constexpr char Guid[] = "{847FD422-DE46-450E-AED2-368BF7E2837E}";

    virtual QString Name() = 0;
    virtual QString Mobile() = 0;
    virtual QString Telephone() = 0;
    virtual QString Address() = 0;
    virtual QString RememberedPassword() = 0; // as IPlatformManager decodes it
    virtual bool HasPassword() = 0;
    virtual void SetName(const QString &value) = 0;
    virtual void SetMobile(const QString &value) = 0;
    virtual void SetTelephone(const QString &value) = 0;
    virtual void SetAddress(const QString &value) = 0;
    virtual void SetUsePassword(bool value) = 0;
    virtual bool RememberPassword() = 0;
    virtual void SetRememberPassword(bool value) = 0;
    virtual void PrepareSave(int kind) = 0; // always 1
    virtual IErrorInfo *ErrorInfo() = 0;
    virtual ResultCode SetPassword(const QString &password) = 0; // stored at once, empty clears it; -1 on failure
    virtual ResultCode CheckPasswordRule(const QString &password) = 0; // 0 when it may be used
    virtual ResultCode Save() = 0; // 0, or -1 on failure
    virtual ResultCode Verify(QString &field) = 0; // 0, or the field at fault is "XM" or "SJ"
    virtual ResultCode VerifyPassword(const QString &password) = 0; // -1 when wrong
    virtual int QuestionAnswered() = 0; // whether the operator has decided about a password
    virtual void SetQuestionAnswered(int value) = 0;
    // An offline login: as VerifyPassword, but -1 also while locked. Five wrong tries lock for five minutes, across
    // restarts and whatever the clock says. Remembers the password when that is wished; Save stores it.
    virtual ResultCode VerifyLogin(const QString &password) = 0;
    virtual int TriesLeft() = 0; // 5 to 1, or 0 while locked
    virtual int LockSeconds() = 0; // how long the lock still holds, 0 without one
    // Who has forgotten the password names persons of the register before setting another: up to three, none while
    // the register is empty. -1 when it can't be read.
    virtual int PersonsToName() = 0;
    virtual ResultCode VerifyPersons(const QList<NamedPerson> &persons) = 0; // 0 when all are there, or -1
};
