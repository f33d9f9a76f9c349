#include "Declaration.h"

#include "Schedules.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

void FillReport(const QString &functionCode, ViewId sender)
{
    QString parameters = QStringLiteral("PrevFuncCode=M9300-%1;").arg(ThisDeclaration().FuncCode);
    if (functionCode == DonationFunction) {
        parameters += QStringLiteral("SDYF=%1;MKLX=%2;CanModify=%3;")
                          .arg(Declarations()->GetSDYF())
                          .arg(ThisDeclaration().DonationKind)
                          .arg(IsMonthOpen() ? 1 : 0);
    }
    CallFunc(functionCode, parameters, sender);
}

IKRV_CategoryManager *Categories()
{
    IKRV_CategoryManager *const manager = ThisDeclaration().Categories();
    if (!manager)
        throw Error(QStringLiteral("创建填写报表模式管理接口失败！"));
    return manager;
}

IKRV_DeclareManager *Declarations()
{
    return Categories()->GetDeclareManager();
}

template <class Manager>
static Manager *Have(Manager *(*manager)())
{
    return manager ? manager() : nullptr;
}

IKRV_JMXXManager *ReductionManager()
{
    return Have(ThisDeclaration().Reductions);
}

IKRV_JZXXManager *DonationManager()
{
    return Have(ThisDeclaration().Donations);
}

IGQZRFB_Manager *ShareTransferManager()
{
    return Have(ThisDeclaration().ShareTransfers);
}

bool IsMonthOpen()
{
    return !Declarations()->IsDeclared();
}

bool CheckMonthOpen()
{
    if (IsMonthOpen())
        return true;
    GlobalUIService()->ShowInfo(
        QStringLiteral("您本月[%1]数据已经申报，不能修改明细数据！").arg(MonthCaption(Declarations()->GetSDYF())));
    return false;
}
