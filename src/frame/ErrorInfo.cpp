#include "ErrorInfo.h"

#include "Log.h"

void TErrorInfo::Assign(const IErrorInfo *source)
{
    m_code = source->GetCode();
    m_message = source->GetMessage();
}

void TErrorInfo::Clear()
{
    m_code = ecMessage;
    m_message.clear();
}

void TErrorInfo::SetError(int code, const QString &message)
{
    m_code = code;
    m_message = message;
    if (!message.isEmpty())
        DebugLog(QStringLiteral("UpdateError:") + message);
}

QString TErrorInfo::GetErrorText() const
{
    if (m_code < 1000000 && !m_message.isEmpty())
        return m_message;
    return QStringLiteral("系统处理失败，请联系主管税务机关。错误代码[%1]").arg(m_code);
}
