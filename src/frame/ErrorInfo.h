#pragma once

#include "BusinessObject.h"
#include "interfaces/frame/IErrorInfo.h"

class TErrorInfo final : public TBusinessObject, public IErrorInfo {
public:
    int GetCode() const override { return m_code; }
    QString GetMessage() const override { return m_message; }
    void SetCode(int code) override { m_code = code; }
    void SetMessage(const QString &message) override { m_message = message; }
    void Assign(const IErrorInfo *source) override;
    void Clear() override;
    void SetError(int code, const QString &message) override;
    QString GetErrorText() const override;

private:
    int m_code = ecNone;
    QString m_message;
};

inline Ref<IErrorInfo> CreateErrorInfo()
{
    return Ref<IErrorInfo>(new TErrorInfo);
}
