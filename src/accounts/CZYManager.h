/*
 * Holds the operator's data in one JSON object; the accessors read and write its members directly,
 * while the longer operations live in the source file. Nothing set here is lasting until Save has
 * run, except that SetPassword saves by itself. Operations that can fail leave their text in the
 * one error info that ErrorInfo hands out.
 */
#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/accounts/ICZYManager.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QJsonObject>

// Keeps the operator in a file that only the user can read.
class TCZYManager final : public TInterfacedObject, public ICZYManager {
public:
    TCZYManager();

    // clang-format off
    QString Name() override { return Text("XM"); }
    QString Mobile() override { return Text("SJ"); }
    QString Telephone() override { return Text("GDDH"); }
    QString Address() override { return Text("LXDZ"); }
    // The encrypted form that VerifyLogin put there, not the password itself; empty when none is
    // remembered.
    QString RememberedPassword() override { return Text("remembered"); }
    // Both are needed: the switch alone, without a stored hash, would demand a password that
    // nothing could match.
    bool HasPassword() override { return m_record["usePassword"].toBool() && !Text("password").isEmpty(); }
    void SetName(const QString &value) override { m_record["XM"] = value; }
    void SetMobile(const QString &value) override { m_record["SJ"] = value; }
    void SetTelephone(const QString &value) override { m_record["GDDH"] = value; }
    void SetAddress(const QString &value) override { m_record["LXDZ"] = value; }
    // Leaves the hash in place, so switching off and on again brings the same password back.
    void SetUsePassword(bool value) override { m_record["usePassword"] = value; }
    bool RememberPassword() override { return m_record["remember"].toBool(); }
    void SetRememberPassword(bool value) override { m_record["remember"] = value; }
    void PrepareSave(int) override { } // there is one kind of operator
    IErrorInfo *ErrorInfo() override { return m_error.Get(); }
    // 0 as long as no answer has been recorded.
    int QuestionAnswered() override { return m_record["answered"].toInt(); }
    void SetQuestionAnswered(int value) override { m_record["answered"] = value; }
    // clang-format on
    ResultCode SetPassword(const QString &password) override;
    ResultCode CheckPasswordRule(const QString &password) override;
    ResultCode Save() override;
    ResultCode Verify(QString &field) override;
    ResultCode VerifyPassword(const QString &password) override;
    ResultCode VerifyLogin(const QString &password) override;
    int TriesLeft() override;
    int LockSeconds() override;
    int PersonsToName() override;
    ResultCode VerifyPersons(const QList<NamedPerson> &persons) override;

private:
    // A member that is missing or isn't a text reads as an empty string, so callers needn't look
    // for it first.
    QString Text(const char *member) const { return m_record[QLatin1StringView(member)].toString(); }
    int Refuse(const QString &message);

    // Written to the file as a whole. The member names are therefore the file's format: renaming
    // one loses what users have saved under it.
    QJsonObject m_record;
    Ref<IErrorInfo> m_error;
};
