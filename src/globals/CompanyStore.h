/*
 * Declares the store behind ICompanyStore, whose methods answer with false or a null Ref when they
 * fail and keep the reason in one shared error info.
 */
#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ICompanyStore.h"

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
