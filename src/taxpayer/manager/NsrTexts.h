#pragma once

#include <QStringList>

class TNsrItem;
struct ICodeDict;

// How a person's values are shown.
namespace NsrTexts {

// Positions are the codes.
inline const QStringList SubmitStates = {QStringLiteral("待报送"), QStringLiteral("待反馈"), QStringLiteral("报送成功"),
                                         QStringLiteral("报送失败")};
inline const QStringList VerifyStates = {QStringLiteral("未验证"), QStringLiteral("验证中"), QStringLiteral("验证通过"),
                                         QStringLiteral("验证不通过"), QStringLiteral("待核实")};

QString Display(const TNsrItem &person, const QString &property);
QString FailureOf(const ICodeDict &dictionary); // why it could not be read; empty for a sound one

} // namespace NsrTexts
