#pragma once

#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/Items.h"
#include "frame/services/ExcelService.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

// A company whose persons are all reported. The month is the one of today: filings are about days until today.
class FilingsTest : public testing::Test {
protected:
    FilingsTest()
    {
        m_authority.Connect(m_system);
        m_login.emplace(lkAccount);
        EXPECT_EQ(GetTaxNsrManager()->DownloadNsrItems("138000", nullptr), 0);
    }

    static INsrItem *Person(int index) { return GetTaxNsrManager()->GetAllNsrItems()->GetNsrItem(index); }
    // Properties by name, as the windows set them.
    using Values = std::initializer_list<std::pair<const char *, QString>>;
    static void Set(IBusinessObject *object, Values values)
    {
        for (const auto &[name, value] : values)
            object->SetPropValueByName(QString::fromUtf8(name), value);
    }
    template <class... Items>
    static Ref<IItems> List(Items *...items)
    {
        const Ref<IItems> list = MakeRef<TItems>();
        (list->Add(items), ...);
        return list;
    }
    // A column of a stored filing, past all managers.
    static QString Stored(const char *column, const IFiling &filing)
    {
        const Ref<IDBQuery> query = GlobalDKDJMechanism()->NewQuery();
        EXPECT_TRUE(query->Open(QString("SELECT %1 FROM KRV_YHBA_SBB WHERE WYSBH=?").arg(column), {filing.WYSBH()}));
        return query->Eof() ? QString() : query->Record()->Value(0)->AsText();
    }
    // Fills the first sheet of a template as a clerk does: a value behind each caption, or below it in a list.
    static void FillTemplate(const QString &name, const QString &file, Values head, Values row)
    {
        ASSERT_TRUE(GetExcelService()->Open(GlobalDKDJSubAppInfo()->Path() + "Help/zy/" + name + ".xls"));
        IExcelCells &cells = *GetExcelService()->Sheets()->Sheet(0)->Cells();
        for (const bool isRow : {false, true}) {
            for (const auto &[caption, value] : isRow ? row : head) {
                bool isFound = false;
                for (int line = cells.RowCount() - 1; line >= 0 && !isFound; --line) { // the list is below the head
                    for (int column = 0; column < cells.ColumnCount() && !isFound; ++column) {
                        if (cells.Text(column, line).remove('*') != QString::fromUtf8(caption))
                            continue;
                        cells.WriteText(column + !isRow, line + isRow, value);
                        isFound = true;
                    }
                }
                EXPECT_TRUE(isFound) << caption;
            }
        }
        ASSERT_TRUE(GetExcelService()->SaveAs(file));
    }
    static QString Day(int days, int years = 0)
    {
        return QDate::currentDate().addDays(days).addYears(years).toString(Qt::ISODate);
    }

    TestSystem m_system;
    PracticeAuthority m_authority;
    std::optional<PracticeLogin> m_login;
    const QTemporaryDir m_folder;
};
