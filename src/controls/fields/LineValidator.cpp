#include "LineValidator.h"

#include "frame/PlainText.h"

TLineValidator::TLineValidator(QObject *parent, const QString &pattern)
    : QRegularExpressionValidator(QRegularExpression(pattern), parent)
{ }

QValidator::State TLineValidator::validate(QString &input, int &position) const
{
    static const QRegularExpression atEnds(QStringLiteral("^[\\r\\n\\t]+|[\\r\\n\\t]+$"));
    static const QRegularExpression between(QStringLiteral("[\\r\\n\\t]+"));
    if (const QString bare = WithoutMarks(input); bare != input || input.contains(between)) {
        input = bare;
        input.remove(atEnds).replace(between, QStringLiteral(" "));
        position = qMin(position, static_cast<int>(input.size()));
    }
    return QRegularExpressionValidator::validate(input, position);
}
