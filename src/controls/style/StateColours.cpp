#include "StateColours.h"

#include "Look.h"

#include <QStringList>

namespace {

constexpr QRgb Good = 0xff1f7a43;
constexpr QRgb UnderWay = 0xff0b7285;

} // namespace

QColor GetDeclareKindColor(const QString &caption)
{
    return caption == QStringLiteral("更正申报") ? QColor(UnderWay)
        : caption == QStringLiteral("正常申报")  ? QColor(Good)
                                                 : QColor(Look::Text);
}

QColor GetDeclareStateColor(const QString &caption)
{
    static const QStringList underWay = {QStringLiteral("申报处理中"), QStringLiteral("作废处理中"),
                                         QStringLiteral("更正处理中")};
    static const QStringList owed = {QStringLiteral("申报成功,待缴款"), QStringLiteral("申报成功,缴款失败"),
                                     QStringLiteral("申报成功,缴款状态不明")};
    return caption == QStringLiteral("待申报")           ? QColor(Look::TextMuted)
        : owed.contains(caption)                         ? QColor(Look::WarningText)
        : caption.startsWith(QStringLiteral("申报成功")) ? QColor(Good)
        : caption == QStringLiteral("申报失败")          ? QColor(Look::ErrorText)
        : underWay.contains(caption)                     ? QColor(UnderWay)
                                                         : QColor(Look::Text);
}

QColor GetFillStateColor(const QString &caption)
{
    return caption == QStringLiteral("待完善") ? QColor(Look::ErrorText)
        : caption == QStringLiteral("已填写")  ? QColor(Good)
                                               : QColor(Look::Text);
}

QColor GetReadyColor(bool ready)
{
    return QColor(ready ? Good : Look::ErrorText);
}
