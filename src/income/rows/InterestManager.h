#pragma once

#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/Statements.h"
#include "interfaces/income/IKRV_DeclareManager.h"
#include "interfaces/taxpayer/INsrItem.h"

// The manager of interest, dividends and bonuses. Two of its items may no longer be declared: interest on savings and
// the commercial pension. Manager is the income group's own, Interface that of its interest.
template <class Manager, class Interface>
class TInterestManager : public Manager, public Interface {
public:
    using Manager::Manager;

    // 5 when the month has rows of the pension.
    ResultCode CheckExistSSDYXSYYLJ() override
    {
        constexpr int exists = 5;
        return this->Run("CheckExistSSDYXSYYLJ", -1, [&] {
            this->GetErrorInfo()->Clear();
            const QString pension = GetSDXMCodeDict()->GetCode0708();
            const IncomeMonth month = IncomeMonth::Current();
            if (Select(QStringLiteral("SELECT 1 %1 LIMIT 1").arg(OfMonth()), {month.company, pension, month.month})
                    ->Eof())
                return 0;
            Refuse(pension);
            return exists;
        });
    }

    bool ExistInvalidData() override
    {
        return this->Run("ExistInvalidData", false, [&] {
            this->GetErrorInfo()->Clear();
            return !Select(QStringLiteral("SELECT 1 %1 LIMIT 1").arg(OfCompany()),
                           {IncomeMonth::Current().company, Savings()}, ecMessage)
                        ->Eof();
        });
    }

    bool GetInvalidDataInfo(QString &message, const QString &month) override
    {
        return this->Run("GetInvalidDataInfo", false, [&] {
            this->GetErrorInfo()->Clear();
            IKRV_DeclareManager *const declarations = this->Declarations();
            if (declarations && declarations->IsDeclared())
                return false;
            const Ref<IDBQuery> query = Select(QStringLiteral("SELECT DISTINCT NSRID ") + OfMonth(),
                                               {IncomeMonth::Current().company, Savings(), month}, ecMessage);
            if (query->RecordCount() == 0)
                return false;
            message = QStringLiteral("根据储蓄存款利息所得有关个人所得税政策的通知（财税〔2008〕132号），"
                                     "Morvane不支持填报\"储蓄存款利息所得\"。系统将为您清除以下人员的数据。\r\n")
                + Line();
            IDBValue *const nsrid = query->Record()->Value(0);
            for (; !query->Eof(); query->Next()) {
                if (const INsrItem *person = FindItemPerson(nsrid->AsText())) {
                    message += QStringLiteral("\r\n%1[%2：%3]")
                                   .arg(person->XM(), GetZZLXCodeDict()->GetNameByCode(person->ZZLX()), person->ZZHM());
                }
            }
            Refuse(Savings());
            return true;
        });
    }

    ResultCode DeleteInvalidData(const QString &month) override
    {
        return this->Run("DeleteInvalidData", -1, [&] {
            this->GetErrorInfo()->Clear();
            Transaction transaction(GlobalDKDJMechanism());
            const Ref<IDBCommand> command = GlobalDKDJMechanism()->NewCommand();
            Execute(command.Get(), QStringLiteral("DELETE ") + OfMonth(),
                    {IncomeMonth::Current().company, Savings(), month});
            const qint64 count = command->ChangedRows();
            if (count > 0)
                this->Summarize();
            Commit(transaction);
            this->GetErrorInfo()->SetError(
                0, QStringLiteral("%1\r\n共处理[%2]条信息，删除成功[%2]条。\r\n%1").arg(Line()).arg(count));
            return 0;
        });
    }

    bool CanDeclare() override
    {
        // A check that could not run keeps the month back too.
        if (CheckExistSSDYXSYYLJ() != 0)
            return false;
        QString message;
        return !GetInvalidDataInfo(message, IncomeMonth::Current().month)
            && this->GetErrorInfo()->GetMessage().isEmpty();
    }

private:
    static QString Savings() { return GetSDXMCodeDict()->GetCode0707(); }
    static QString Line() { return QString(51, QLatin1Char('=')); }
    QString OfCompany() const { return QStringLiteral("FROM %1 WHERE KJYWRID=? AND SDXM=?").arg(this->GetTableName()); }
    QString OfMonth() const { return OfCompany() + QStringLiteral(" AND SDYF=?"); }
    void Refuse(const QString &sdxm)
    {
        this->Fail(
            ecMessage,
            QStringLiteral("申报数据中存在所得项目【%1】，不能申报。").arg(GetSDXMCodeDict()->GetNameByCode(sdxm)));
    }
};
