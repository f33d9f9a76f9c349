#include "fixtures/Bench.h"
#include "fixtures/Company.h"
#include "fixtures/TestSystem.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/database/IDBMechanism.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IIncomeRow.h"
#include "interfaces/income/IIncomeRows.h"

#include <QApplication>

constexpr int Persons = 50000;
constexpr int Rows = 20000;

static void Require(bool condition, const QString &what)
{
    if (condition)
        return;
    std::fprintf(stderr, "%s\n", what.toUtf8().constData());
    std::exit(1);
}

static void FillRegister(int company)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    const Ref<IDBCommand> command = database->NewCommand();
    database->BeginTransaction();
    for (int person = 0; person < Persons; ++person) {
        command->Execute(
            QStringLiteral("INSERT INTO KRV_NSRJCXXZB(KJYWRID,NSRID,GH,XM,ZZLX,ZZHM,GJ,CSNY) "
                           "VALUES(?,'N'||?2,'GH'||?2,'人员'||?2,'201','3101011990'||?2,'156','1990-01-01')"),
            {company, person});
    }
    Require(database->Commit(), database->LastError());
}

// What a save is measured against: the same values through one prepared statement.
static double PlainInserts(IIncomeItemManager *manager, IIncomeRows *rows)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    QStringList fields;
    std::vector<int> properties;
    for (int index = 0; index < manager->GetColumnInfos()->GetCount(); ++index) {
        const IColumnInfo *const column = manager->GetColumnInfos()->Items(index);
        if (column->FieldName().isEmpty())
            continue;
        fields += column->FieldName();
        properties.push_back(rows->GetTaxItem(0)->IndexOfProperty(column->PropName()));
    }
    std::vector<std::vector<DBValue>> values;
    for (int row = 0; row < rows->GetCount(); ++row) {
        std::vector<DBValue> &line = values.emplace_back();
        for (const int property : properties) {
            const IIncomeRow *const item = rows->GetTaxItem(row);
            const QString text = item->GetPropValue(property);
            const TPropDataType type = item->GetPropDataType(property);
            if (type == pdtMoney)
                line.emplace_back(Money::FromDouble(text.toDouble()));
            else if (type == pdtInteger)
                line.emplace_back(text.toLongLong());
            else
                line.emplace_back(text);
        }
    }
    const double time = Bench::Milliseconds([&] {
        database->BeginTransaction();
        const Ref<IDBCommand> command = database->NewCommand();
        command->SetSQL(QStringLiteral("INSERT INTO KRV_FLSD_MXB(%1) VALUES(%2)")
                            .arg(fields.join(','), QStringList(fields.size(), "?").join(',')));
        for (const std::vector<DBValue> &line : values) {
            for (size_t index = 0; index < line.size(); ++index)
                command->Params()->At(static_cast<int>(index))->SetValue(line[index]);
            Require(command->Execute(), command->LastError());
        }
        Require(database->Commit(), database->LastError());
    });
    database->NewCommand()->Execute("DELETE FROM KRV_FLSD_MXB");
    return time;
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestSystem system;
    const Ref<IKjywrInfo> company = EnterCompany("913100001322098800");
    Require(company != nullptr, "no company");
    GlobalSystemBusinessInfo()->SetSDYF("202405");
    FillRegister(company->KJYWRID());
    Require(GetTaxNsrManager()->Init({}, nullptr) == 0, "no register");

    IIncomeItemManager *const manager = KRV_FLSD_TaxItemManagerLGH();
    const auto message = [&] { return manager->GetErrorInfo()->GetMessage(); };
    Require(manager->Init() == 0, message());
    const Ref<IIncomeRows> rows = manager->NewTaxItems();
    const double make = Bench::Milliseconds([&] {
        for (int index = 0; index < Rows; ++index) {
            Ref<IIncomeRow> row;
            manager->NewTaxItem(row);
            row->SetNSRID("N" + QString::number(index));
            row->SetSRE(Money::FromCount(1000000 + index * 100));
            rows->AddTaxItem(row.Get());
        }
    });
    Bench::Line("classified: make 20,000 rows", make, "ms");

    double compute = 1e300;
    for (int round = 0; round < 5; ++round) {
        compute = std::min(compute, Bench::Milliseconds([&] {
                               for (int index = 0; index < Rows; ++index) {
                                   QString property;
                                   IIncomeRow *const row = rows->GetTaxItem(index);
                                   Require(row->CalcTax({}) == 0 && row->Verify(property, {}) == 0, row->ErrorMsg());
                               }
                           }));
    }
    Bench::Line("classified: compute (limit 2000)", compute, "ms");

    const auto [save, plain] = [&] {
        Bench::Times best{1e300, 1e300};
        for (int round = 0; round < 5; ++round) {
            best.second = std::min(best.second, PlainInserts(manager, rows.Get()));
            best.first =
                std::min(best.first, Bench::Milliseconds([&] {
                             Require(manager->SaveObjects(rows.Get(), "SAVETYPE=INSERT;", nullptr) == 0, message());
                             Require(manager->GetCurrentRS() == Rows && manager->GetCurrentYNSE() > 0, "wrong total");
                         }));
            Require(round == 4 || manager->SaveObjects(nullptr, "SAVETYPE=DELFFYF;", nullptr) == 0, message());
        }
        return best;
    }();
    Bench::Line("classified: save (ratio limit 2)", save, "ms", save / plain);

    // As the list form opens: a month that can still change is also searched for rows without a person.
    double open = 1e300;
    for (int round = 0; round < 5; ++round) {
        open = std::min(
            open, Bench::Milliseconds([&] {
                Ref<IIncomeRows> list = manager->GetQueryItems();
                const Ref<IIncomeRows> unlinked = manager->NewTaxItems();
                Require(manager->LoadObjects(list, true, true, nullptr, nullptr, unlinked.Get()) == 0, message());
                Require(manager->GetPageItems()->GetCount() == 1000 && list->GetCount() == Rows, "wrong page");
            }));
    }
    Bench::Line("classified: open (limit 200)", open, "ms");
    return 0;
}
