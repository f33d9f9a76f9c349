#pragma once

#include "fixtures/TestSystem.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <gtest/gtest.h>

// The started system, with companies and rule texts as a test wants them.
class DictFixture : public testing::Test {
protected:
    static QStringList Lines(const QString &list) { return list.split(QStringLiteral("\r\n"), Qt::SkipEmptyParts); }

    void EnterCompany(int id, const char *taxOffice = "13101150000")
    {
        const Ref<IKjywrInfo> company = GetGlobalVars()->NewKjywrInfo();
        company->SetKJYWRID(id);
        company->SetKJYWRBM("123");
        company->SetZGSWJG(taxOffice);
        GetGlobalVars()->SetKjywrInfo(company.Get());
    }

    void SetRule(int company, const char *type, const char *text, const char *time = "2021-01-01 00:00:00")
    {
        const auto command = GlobalDKDJMechanism()->NewCommand();
        ASSERT_TRUE(command->Execute("INSERT INTO PZB_NEW(KJYWRID,LXID,GZXX,GXSJ) VALUES(?,?,?,?)",
                                     {qint64(company), QString(type), QString(text), QString(time)}))
            << command->LastError().toStdString();
    }

    TestSystem m_system;
};
