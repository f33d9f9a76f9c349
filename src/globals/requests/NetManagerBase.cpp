#include "NetManagerBase.h"

#include "NetInfo.h"
#include "Waiting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QScopedValueRollback>

TNetManagerBase::TNetManagerBase(const char *className, const char *pollPath)
    : m_className(QString::fromLatin1(className)), m_error(CreateErrorInfo()), m_actions(QString::fromLatin1(pollPath))
{ }

IErrorInfo *TNetManagerBase::GetErrorInfo()
{
    if (IsMainThread())
        return m_error.Get();
    static thread_local QHash<const TNetManagerBase *, Ref<IErrorInfo>> errors;
    Ref<IErrorInfo> &error = errors[this];
    if (!error)
        error = CreateErrorInfo();
    return error.Get();
}

QString TNetManagerBase::Name(const char *operation) const
{
    return m_className + QLatin1Char('.') + QString::fromLatin1(operation);
}

int TNetManagerBase::Refuse(const QString &message, int code)
{
    GetErrorInfo()->SetError(code, message);
    return -1;
}

int TNetManagerBase::RefuseOffline()
{
    return Refuse(
        QStringLiteral("当前为离线登录模式，请先在系统右上角点击【登录状态】切换到在线登录模式后再来执行此操作。"));
}

Ref<INetInfo> TNetManagerBase::NewNetInfo(const QString &code)
{
    const LogScope scope(Name("NewNetInfo"));
    Ref<INetInfo> exchange(new TNetInfo);
    try {
        InitNetInfo(*exchange, code);
    } catch (const std::exception &exception) {
        ReportFailure(Name("InitNetInfo"), QString::fromUtf8(exception.what()), nullptr);
    }
    return exchange;
}

void TNetManagerBase::InitNetInfo(INetInfo &exchange, const QString &code)
{
    IHttpHead &head = *exchange.Head();
    head.SetACTION_CODE(code);
    head.SetSJJMFS(QStringLiteral("0004"));
    head.SetCREATE_DATE(GetBaseFuncs()->TodayYYYYMMDD());
    const ISubAppInfo *application = GlobalDKDJSubAppInfo();
    head.SetCPBM(application->ProductCode());
    head.SetVERSION(application->Version());
    const IKjywrInfo *company = GetGlobalVars()->GetKjywrInfo();
    head.SetSENDER(company->KJYWRBM());
    head.SetXJHZBZ(company->XJHZBZ().isEmpty() ? QStringLiteral("N") : company->XJHZBZ());
    head.SetZZDJXH(company->DJXH());
    head.SetDZBSZHH(company->DZBSZH());
    head.SetSWJGDM(company->ZGSWJG());
    head.SetDJXHHZBZ(QString::number(company->DJXHGHBZ()));
    const QMutexLocker lock(&m_mutex);
    m_actions.Fill(head, code);
}

AnswerPromise TNetManagerBase::Promise(const QString &code)
{
    const QMutexLocker lock(&m_mutex);
    return m_actions.Promise(code);
}

void TNetManagerBase::AskBriefly(const std::function<void()> &questions, int seconds)
{
    if (WaitLimit) // they are part of others
        return questions();
    const QScopedValueRollback waits(WaitLimit, std::make_shared<TWaitLimit>(seconds));
    questions();
}

ResultCode TNetManagerBase::AsynHttpPost(int, INetInfo *)
{
    return Refuse(Name("AsynHttpPost") + QStringLiteral(" 暂不支持"));
}

ResultCode TNetManagerBase::FetchData(int, Ref<INetInfo> &, int &pending)
{
    pending = 0;
    return Refuse(Name("FetchData") + QStringLiteral(" 暂不支持"));
}
