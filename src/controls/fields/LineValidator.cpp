#include "LineValidator.h"

TLineValidator::TLineValidator(QObject *parent, const QString &pattern)
    : QRegularExpressionValidator(QRegularExpression(pattern), parent)
{ }

QValidator::State TLineValidator::validate(QString &input, int &position) const
{
    static const QRegularExpression atEnds(QStringLiteral("^[\\r\\n\\t]+|[\\r\\n\\t]+$"));
    static const QRegularExpression between(QStringLiteral("[\\r\\n\\t]+"));
    if (input.contains(between)) {
        input.remove(atEnds).replace(between, QStringLiteral(" "));
        position = qMin(position, static_cast<int>(input.size()));
    }
    return QRegularExpressionValidator::validate(input, position);
}
