#pragma once

#include "frame/BusinessObject.h"
#include "interfaces/dictionaries/ICodeDict.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QJsonObject>

#include <optional>

// What every code dictionary has, and the places that dictionaries are read from.
class TCodeDict : public TBusinessObject, public virtual ICodeDict {
public:
    QString GetTitle() const override { return m_title; }
    QString GetTypeID() const override { return m_typeID; }
    IErrorInfo *GetErrorInfo() const override { return m_error.Get(); }
    ResultCode UpdateDict(int flag) override;
    void ClearDict() override;

    // The rule text (JSON in UTF-8) that the tax authority sent for a type and company. A company that has no
    // rule texts at all gets the newest of any company. Empty when there is none.
    static QByteArray GetConfigJOSN(const QString &typeID, int company);
    static QByteArray GetConfigJOSNBySelf(const QString &typeID, int company); // never another company's
    // The same as an object, but from the file "<name>.dat" of the configuration folder when there is one.
    static QJsonObject GetConfigJSonEx(const QString &name, int company);
    static QString ConfigFile(const QString &name); // path of "<name>.dat"
    static int CurrentCompany();

protected:
    TCodeDict(const char *title, const char *typeID);

    // Fills the dictionary, which has been cleared: 0, or -1 with the reason in the error info.
    virtual int DoUpdateDict(int flag) = 0;
    // The enciphered file "<name>.dat" in plain; when it can't be read, a message says so and the text is empty.
    QByteArray GetEncryptedConfig(const QString &name) const;
    // The rule text of the current company as an object; nothing when it is missing or no JSON.
    static std::optional<QJsonObject> RuleText(const QString &typeID);
    // Keeps a message for the user and logs the detail: -1.
    int Fail(int code, const QString &message, const QString &detail = {}) const;

private:
    const QString m_title;
    const QString m_typeID;
    const Ref<IErrorInfo> m_error;
};
