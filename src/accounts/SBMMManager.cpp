/*
 * Holds the token under a mutex, checks new passwords against a pattern and sends password changes
 * as request NL004. ChangePassword doesn't call CheckRule, so a caller that wants the rule applied
 * has to do that first.
 */
#include "SBMMManager.h"

#include "Attempt.h"
#include "frame/Ask.h"
#include "frame/ErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"

#include <QRegularExpression>

QString TSBMMManager::Token()
{
    const QMutexLocker lock(&m_mutex);
    return m_token;
}

void TSBMMManager::SetToken(const QString &value)
{
    const QMutexLocker lock(&m_mutex);
    m_token = value;
}

ResultCode TSBMMManager::CheckRule(const QString &password, QString &message)
{
    // Each lookahead asks for one kind of character, so "Abcdefg1" passes and "abcdefg1" doesn't.
    static const QRegularExpression rule(QStringLiteral("^(?=.*[0-9])(?=.*[a-z])(?=.*[A-Z])[0-9a-zA-Z]{8,20}$"));
    message.clear();
    if (rule.match(password).hasMatch())
        return 0;
    message = QStringLiteral("新申报密码应为8至20位，数字与字母的组合，且字母必须包含有大、小写。");
    return -1;
}

ResultCode TSBMMManager::ChangePassword(const IKjywrInfo &company, const QString &oldPassword,
                                        const QString &newPassword, QString &message, IProgressView *progress)
{
    const Ref<IErrorInfo> error = CreateErrorInfo();
    const int result = Attempt("TSBMMManager.ChangePassword", error.Get(), -1, [&] {
        const Progress shown(progress, QStringLiteral("正在修改申报密码，请稍候..."));
        try {
            Ask("NL004", {{"DJXH", company.DJXH()}, {"ysbmm", oldPassword}, {"xsbmm", newPassword}});
        } catch (const AskError &failure) {
            // A request that can't have arrived fails with its own message; otherwise the user is
            // told to try the new password first.
            if (!failure.mayHaveArrived)
                throw;
            throw Error(failure.Message() + QStringLiteral("\r\n申报密码可能已经修改，请先使用新密码登录。"));
        }
        return 0;
    });
    message = error->GetMessage();
    return result;
}
