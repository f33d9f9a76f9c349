/*
 * Collects refusals and turns them into one result: a message if nobody was refused, the bare
 * reason if a single person was refused and nobody got through, otherwise a text file.
 */
#include "NsrReport.h"

#include "frame/Error.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

void NsrReport::Refuse(const INsrItem &person, const QString &reason)
{
    // Overwritten by each refusal; Finish uses it just when there is a single line.
    m_onlyReason = reason;
    m_lines.append(QStringLiteral("姓名[%1]证件号码[%2]：%3").arg(person.XM(), person.ZZHM(), reason));
}

int NsrReport::Finish(IErrorInfo &error, int succeeded, const QString &summary) const
{
    // A partial success gives 0, and so does an empty list.
    const int result = succeeded == 0 && !m_lines.isEmpty() ? -1 : 0;
    if (m_lines.isEmpty()) {
        const QString usual = succeeded == 1 ? m_action + QStringLiteral("成功。")
                                             : QStringLiteral("成功%1%2条人员信息。").arg(m_action).arg(succeeded);
        error.SetError(ecMessage, (summary.isEmpty() ? usual : summary) + m_note);
        return result;
    }
    // The summary and the note are dropped here.
    if (succeeded == 0 && m_lines.size() == 1) {
        error.SetError(ecMessage, m_onlyReason);
        return result;
    }
    const QString usual = QStringLiteral("成功%1%2条，失败%3条。").arg(m_action).arg(succeeded).arg(m_lines.size());
    const QString file = GetBaseFuncs()->NewTempFileName(QStringLiteral(".~tmp"));
    QString failure;
    if (!WriteTextFile(
            file, (QStringList((summary.isEmpty() ? usual : summary) + m_note) + m_lines).join(QStringLiteral("\n")),
            &failure))
        throw Error(failure);
    // With this code the text is the name of the file, not a message.
    error.SetError(ecResultFile, file);
    return result;
}
