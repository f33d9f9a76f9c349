#include "NsrReport.h"

#include "frame/Error.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QFile>

void NsrReport::Refuse(const INsrItem &person, const QString &reason)
{
    m_onlyReason = reason;
    m_lines.append(QStringLiteral("姓名[%1]证件号码[%2]：%3").arg(person.XM(), person.ZZHM(), reason));
}

int NsrReport::Finish(IErrorInfo &error, int succeeded) const
{
    const int result = succeeded == 0 && !m_lines.isEmpty() ? -1 : 0;
    if (m_lines.isEmpty()) {
        error.SetError(ecMessage,
                       succeeded == 1 ? m_action + QStringLiteral("成功。")
                                      : QStringLiteral("成功%1%2条人员信息。").arg(m_action).arg(succeeded));
        return result;
    }
    if (succeeded == 0 && m_lines.size() == 1) {
        error.SetError(ecMessage, m_onlyReason);
        return result;
    }
    const QString file = GetBaseFuncs()->NewTempFileName(QStringLiteral(".txt"));
    const QString text = QStringLiteral("成功%1%2条，失败%3条。\r\n").arg(m_action).arg(succeeded).arg(m_lines.size())
        + m_lines.join(QStringLiteral("\r\n"));
    QFile report(file);
    if (!report.open(QIODevice::WriteOnly) || report.write(text.toUtf8()) < 0 || !report.flush())
        throw Error(report.errorString());
    error.SetError(ecResultFile, file);
    return result;
}
