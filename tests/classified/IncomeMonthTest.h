/*
 * Sets up a company with three persons and the income month 202405, and offers the steps tests are
 * built from. Row creates and computes an income row, Save and Load pass rows through an item
 * manager, and Run and Read go to the database directly to prepare or check what the managers see.
 * All of them work on global services, so whatever company was entered last is the one that
 * counts.
 */
#pragma once

#include "fixtures/TestSystem.h"
#include "frame/Gbk.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/CompanyStore.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/IBaseFuncs.h"
#include "interfaces/IDBMechanism.h"
#include "interfaces/IErrorInfo.h"
#include "interfaces/IIncomeQueryCondition.h"
#include "interfaces/IKRV_FLSD_TaxItem.h"
#include "interfaces/IKRV_FLSD_TaxItems.h"
#include "interfaces/IKjywrInfo.h"
#include "interfaces/ISystemBusinessInfo.h"

#include <gmock/gmock.h>

#include <QMap>

// googletest finds this by the argument's type and uses it in failure messages, which would
// otherwise not show the string as readable text.
inline void PrintTo(const QString &text, std::ostream *out)
{
    *out << text.toStdString();
}

// A company in May 2024 with a few persons in its register.
class IncomeMonthTest : public testing::Test {
protected:
    using Values = QMap<QString, QString>; // texts by property

    IncomeMonthTest()
    {
        Enter(QStringLiteral("A"));
        GlobalSystemBusinessInfo()->SetSDYF(QStringLiteral("202405"));
        GlobalSystemBusinessInfo()->SetKJYF(QStringLiteral("202406"));
    }

    // Can be called again to switch to another company with the same three persons. The company
    // has to be saved before it is entered, and entered before persons are added, because
    // AddPerson takes its id from Company().
    static Ref<IKjywrInfo> Enter(const QString &code)
    {
        const Ref<IKjywrInfo> company = GetGlobalVars()->NewKjywrInfo();
        company->SetKJYWRBM(code);
        company->SetKJYWRMC(code);
        company->SetYXBZ(true);
        EXPECT_TRUE(GetCompanyStore()->Save(company.Get()) && GetCompanyStore()->Enter(company.Get()));
        // The values are chosen to be awkward. Used as an SQL pattern, "A_1" would match "AB1"
        // too, and the second name has markup characters, quotes and a character that takes two
        // QChars.
        AddPerson("N1", "A_1", "王芳");
        AddPerson("N2", "AB1", "Li <Lei> & 'Söhne'/𬭸");
        AddPerson("N3", "A10", "赵敏");
        return company;
    }
    static void AddPerson(const char *nsrid, const char *gh, const char *name)
    {
        // The ZZHM is '31' followed by the nsrid, so N1 has 31N1, which the tests look for in
        // messages. That is why nsrid is bound twice.
        Run("INSERT INTO KRV_NSRJCXXZB(KJYWRID,NSRID,GH,XM,ZZLX,ZZHM,GJ,CSNY) VALUES(?,?,?,?,'201','31'||?,'156',"
            "'1990-01-01')",
            {Company(), QString(nsrid), QString(gh), QString(name), QString(nsrid)});
    }

    // What the declaration consists of, in place of what ships; before the first use of its managers.
    void ConfigureReports(const char *xml)
    {
        const QTemporaryDir folder;
        const QString plain = folder.filePath("plain");
        const QString enciphered = folder.filePath("enciphered");
        QFile file(plain);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(xml) > 0);
        // Writes out what is still buffered, before the file is read again by its name.
        file.close();
        ASSERT_TRUE(GetGlobalVars()->GetBaseFuncs()->CommonEncryptFile(plain, enciphered,
                                                                       GetGlobalVars()->GetFileCryptKey(), false));
        QFile result(enciphered);
        ASSERT_TRUE(result.open(QIODevice::ReadOnly));
        // The content is handed over as bytes, so the temporary folder may vanish at the end of
        // the method.
        m_system.ReplaceData("Configs/KRV_FLSD_CategoryConfig.dat", result.readAll());
    }

    // Asked anew on each call, so it follows a later Enter.
    static int Company() { return GetGlobalVars()->GetKjywrInfo()->KJYWRID(); }
    // The values are bound to the question marks in order. A failing statement ends only this
    // helper, not the test.
    static void Run(const char *sql, std::initializer_list<DBValue> values = {})
    {
        const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
        ASSERT_TRUE(command->Execute(sql, values)) << command->LastError().toStdString();
    }
    // Gives the first column of the first row as text, so a count is compared with "0". No row
    // gives an empty string.
    static QString Read(const char *sql)
    {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open(sql)) << query->LastError().toStdString();
        return query->Eof() ? QString() : query->Record()->Value(0)->AsText();
    }

    // A new row of the item, computed.
    static Ref<IIncomeRow> Row(IIncomeItemManager *manager, const char *nsrid, const QString &sdxm,
                               const Values &values)
    {
        Ref<IIncomeRow> row;
        EXPECT_EQ(manager->NewTaxItem(row), 0) << Message(manager);
        row->SetSDXM(sdxm);
        // The second call gets the row with its SDXM set and has to answer with a row of that
        // income item, which is the one filled below.
        EXPECT_EQ(manager->NewTaxItem(row), 0) << Message(manager);
        EXPECT_EQ(row->SDXM(), sdxm);
        row->SetNSRID(QString(nsrid));
        // QMap iterates by key, so properties are set in alphabetical order and not as the test
        // lists them. CalcTax comes after the last of them.
        for (auto value = values.begin(); value != values.end(); ++value) {
            EXPECT_TRUE(row->HasProperty(value.key())) << value.key().toStdString();
            row->SetPropValueByName(value.key(), value.value());
        }
        EXPECT_EQ(row->CalcTax({}), 0) << row->GetErrorInfo()->GetMessage().toStdString();
        return row;
    }
    // Returns the result unchecked, so that a test can expect a failure.
    static int Save(IIncomeItemManager *manager, std::initializer_list<Ref<IIncomeRow>> rows,
                    const char *params = "SAVETYPE=INSERT;")
    {
        const Ref<IIncomeRows> list = manager->NewTaxItems();
        for (const Ref<IIncomeRow> &row : rows)
            list->AddTaxItem(row.Get());
        return manager->SaveObjects(list.Get(), params, nullptr);
    }
    static Ref<IIncomeRows> Load(IIncomeItemManager *manager, IIncomeQueryCondition *condition = nullptr)
    {
        Ref<IIncomeRows> rows;
        EXPECT_EQ(manager->LoadObjects(rows, true, true, condition, nullptr, nullptr), 0) << Message(manager);
        return rows;
    }
    static std::string Message(IIncomeItemManager *manager)
    {
        return manager->GetErrorInfo()->GetMessage().toStdString();
    }

    // As a member it is constructed before the constructor's body runs, which already needs the
    // database and the services.
    TestSystem m_system;
};
