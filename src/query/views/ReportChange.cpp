#include "QueryReport.h"

#include "controls/forms/Amendment.h"
#include "controls/forms/Handlers.h"
#include "frame/Ask.h"
#include "frame/Module.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "frame/services/IdentityManager.h"
#include "frame/services/MenuManager.h"
#include "income/ReportKinds.h"
#include "income/declare/DeclareTime.h"
#include "income/declare/DeclaredMonths.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QScopeGuard>

// To amend or void a declaration is the work of its manager. The record says which month it is, so the program stays in
// its own until there is something to do in the other.

namespace {

// Tells the managers of restricted shares not to ask whether an amendment is meant.
class WithoutQuestion {
public:
    WithoutQuestion() { Values()->Add(Name, QStringLiteral("1")); }
    ~WithoutQuestion() { Values()->Delete(Values()->IndexOf(Name)); }
    Q_DISABLE_COPY_MOVE(WithoutQuestion)

private:
    static ISharedValues *Values() { return GetServiceFactory()->SharedValues(); }
    static inline const QString Name = QStringLiteral("XSG_AMEND_SKIPTIP");
};

IKRV_DeclareManager *ManagerOf(const TDeclareReportInfo &record)
{
    const ReportKind *const kind = FindReportKind(record.ReportCode);
    IKRV_DeclareManager *const manager = kind ? kind->Declarations() : nullptr;
    if (!manager)
        ShowInfo(QStringLiteral("%1不是有效的业务类型代码，请联系主管税务机关。").arg(record.ReportCode));
    return manager;
}

QString FunctionOf(const TDeclareReportInfo &record)
{
    const QString functions[] = {QStringLiteral("M9300-06-01-00-00"), QStringLiteral("M9300-05-01-00-00"),
                                 QStringLiteral("M9300-09-01-00-00")};
    const QStringList kinds = {QStringLiteral("SB0701"), QStringLiteral("SB0702"), QStringLiteral("SB0703")};
    const qsizetype kind = kinds.indexOf(record.BBLB);
    return kind < 0 ? QStringLiteral("M9300-21-01-00-00") : functions[kind];
}

// 2019年9月
QString ShortCaption(const QString &month)
{
    return QStringLiteral("%1年%2月").arg(month.left(4)).arg(month.mid(4).toInt());
}

bool IsOwnDepartment(const TDeclareReportInfo &record)
{
    const IKjywrInfo &company = *GlobalKjywrInfo();
    if (company.FBMSBBABZ() != 1 || company.BMBH().isEmpty() || !record.YWWYM.contains(u'_'))
        return true;
    if (record.BMBH.isEmpty())
        return DeclaringCompany(record.BBLB, {.SDYF = record.Month, .SBLSH = record.SBLSH}) == company.KJYWRID();
    return record.YWWYM.contains(u'_' + company.BMBH() + u'_');
}

// What stands for a declaration that was sent from elsewhere while it is voided; null with the reason. Its count is 0,
// so that the month's own record stays.
Ref<IKRV_DeclareInfo> BorrowedRecord(IKRV_DeclareManager &manager, const TDeclareReportInfo &record, QString &reason)
{
    if (!IsAccountLogin(GetDKDJCompanyManager()->LoginKind())) {
        reason = QStringLiteral("本地Telquin不存在申报成功的记录，请使用【实名登录】方式重新登录后再使用该功能。");
        return nullptr;
    }
    if (GetIdentityManager()->Companies()->IndexOf(GlobalKjywrInfo()->DJXH()) < 0) {
        reason = QStringLiteral("实名登录的办税人员和当前单位不存在办税授权关系，不能使用该功能。");
        return nullptr;
    }
    Ref<IKRV_DeclareInfo> borrowed = manager.NewDeclareInfo();
    borrowed->SetKJYWRID(GlobalKjywrInfo()->KJYWRID());
    borrowed->SetSDYF(record.Month);
    borrowed->SetKJYF(GlobalSystemBusinessInfo()->DQYF());
    borrowed->SetSBCS(0);
    borrowed->SetSBBZ(dsSent);
    borrowed->SetSBFKBZ(fsAccepted);
    borrowed->SetSBXH(record.SBXH);
    borrowed->SetSBLSH(record.SBLSH);
    return borrowed;
}

} // namespace

void TFrm_QueryReport::Amend()
{
    const Ref<TDeclareReportInfo> record = Selected();
    if (!record)
        return ShowInfo(QStringLiteral("请选择需要更正的申报表记录。"));
    if (!FirstDeclaredMonth.HoldsIn(record->Month))
        return ShowInfo(QStringLiteral("当前渠道不支持更正该属期的申报表，如需更正，请前往办税服务厅处理。"));
    IKRV_DeclareManager *const manager = ManagerOf(*record);
    if (!manager)
        return;
    if (!GetMenuManager()->HasFunction(FunctionOf(*record)))
        return ShowInfo(QStringLiteral("本系统没有%1的填写界面，不能启动更正。")
                            .arg(record->BBLB == u"SB0636" ? QStringLiteral("限售股转让所得") : record->ReportName));
    if (!IsOwnDepartment(*record))
        return ShowInfo(QStringLiteral("不允许更正其他部门的申报记录。"));
    const Ref<IKRV_DeclareInfo> local = manager->LoadData(record->Month);
    if (!local)
        return ShowErrorInfo(manager->GetErrorInfo());
    if (local->IsAmending())
        return ShowInfo(QStringLiteral("%1属期已启动更正。").arg(ShortCaption(record->Month)));
    const auto ask = [&](const QString &notice) {
        const QString question = record->BBLB == u"SB0701"
            ? QStringLiteral(
                "如果后续属期已申报，则本次更正后，需要进行逐月更正，否则将影响后续的算税和报送业务。是否确认"
                "更正%1属期的申报表？")
            : QStringLiteral("是否确认更正%1属期的申报表（后续属期如未错报、漏报，则无需逐月更正）？");
        // What is open elsewhere belongs to the month that is left then.
        return GlobalUIService()->Confirm(question.arg(ShortCaption(record->Month)) + notice)
            && SendViewMessage(HostKit()->GetMainFrameHandle(), vmLeaveViews, Id()) != ViewRefuses;
    };
    {
        const WithoutQuestion quiet;
        if (!BeginAmendment(*manager, local.Get(), record->ReportCode, ask))
            return;
    }
    const QString news = manager->GetErrorInfo()->GetMessage(); // of an amendment that has begun
    ShowInfo(QStringLiteral("启动更正成功，系统将跳转到该属期的报表填写界面。")
             + (news.isEmpty() ? news : u'\n' + news));
    if (!GlobalSystemBusinessInfo()->SwitchSDYF(record->Month, ProgressWindow()))
        return ShowErrorInfo(GlobalSystemBusinessInfo()->GetErrorInfo());
    Progress progress(ProgressWindow(), QStringLiteral("正在跳转页面，请稍候..."));
    progress.MoveTo(20);
    QString parameters = QStringLiteral("CloseOldForm=1;");
    GetBaseFuncs()->SetValue(parameters, QStringLiteral("funccode"), FunctionOf(*record));
    CallFunc(FunctionOf(*record), parameters, Id());
}

void TFrm_QueryReport::Void()
{
    const Ref<TDeclareReportInfo> record = Selected();
    if (!record)
        return ShowInfo(QStringLiteral("请选择需要作废的申报表记录。"));
    if (!FirstDeclaredMonth.HoldsIn(record->Month))
        return ShowInfo(QStringLiteral("当前渠道不支持作废该属期的申报表，如需作废，请前往办税服务厅处理。"));
    IKRV_DeclareManager *const manager = ManagerOf(*record);
    if (!manager)
        return;
    if (!IsOwnDepartment(*record))
        return ShowInfo(QStringLiteral("不允许作废其他部门的申报记录。"));
    Ref<IKRV_DeclareInfo> local = manager->LoadData(record->Month);
    if (local && local->IsAmending())
        return ShowInfo(QStringLiteral("该属期已启动更正，如需作废，请先撤销更正。"));
    if (!local || local->SBBZ() != dsSent || local->SBXH() != record->SBXH) {
        QString reason;
        local = BorrowedRecord(*manager, *record, reason);
        if (!local)
            return ShowInfo(reason);
    }
    if (!GlobalUIService()->Confirm(
            QStringLiteral("您确定要进行作废申报吗？作废后，如未在法定申报期限内重新申报，将产生逾期申报的风险。")))
        return;
    local->SetSBLSH(record->SBLSH);
    const int result = manager->InvalidDeclare(local.Get(), ProgressWindow());
    if (local->ZFBZ() == vsInProgress)
        return ShowInfo(QStringLiteral("作废申请已发送，但未收到答复，请稍后重新查询。"));
    if (result != 0)
        return ShowInfo(QStringLiteral("作废失败，%1").arg(manager->GetErrorInfo()->GetMessage()));
    if (local->ZFBZ() == vsRefused)
        return ShowInfo(QStringLiteral("作废失败，%1").arg(local->SBFKXX()));
    ShowInfo(QStringLiteral("作废成功。"));
    DoQuery();
}
