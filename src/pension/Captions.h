#pragma once

#include <QString>

// What codes of pension records are called; any other code has no name.

inline QString GetBsztMc(int code)
{
    static const QString names[] = {QStringLiteral("待报送"), QStringLiteral("报送成功"), QStringLiteral("报送失败"),
                                    QStringLiteral("待反馈")};
    return code >= 0 && code < 4 ? names[code] : QString();
}

inline QString GetYzztMc(int code)
{
    static const QString names[] = {QStringLiteral("待验证"), QStringLiteral("验证成功"), QStringLiteral("验证失败")};
    return code >= 0 && code < 3 ? names[code] : QString();
}

inline QString GetCjlyMc(const QString &code)
{
    return code == u"01" ? QStringLiteral("纳税人") : code == u"02" ? QStringLiteral("扣缴义务人") : QString();
}

inline QString GetPzlbMc(const QString &code)
{
    return code == u"01" ? QStringLiteral("月度") : code == u"02" ? QStringLiteral("年度") : QString();
}
