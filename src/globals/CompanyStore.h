#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/ICompanyStore.h"
#include "interfaces/IDBMechanism.h"
#include "interfaces/IErrorInfo.h"

class TCompanyStore final : public TInterfacedObject, public ICompanyStore {
public:
    TCompanyStore();

    IErrorInfo *ErrorInfo() override { return m_error.Get(); }
    Ref<IKjywrInfos> Load() override;
    bool Save(IKjywrInfo *company) override;
    bool Enter(IKjywrInfo *company) override;
    bool EnterLast() override;
    bool SaveRule(int kjywrid, const QString &type, const QByteArray &json) override;

private:
    Ref<IErrorInfo> m_error;
};
