#pragma once

#include "controls/Export.h"

#include <QRegularExpressionValidator>

// For fields of one line. A cell that is copied from a sheet brings the end of its line along, which nobody sees but
// everybody who searches or compares. A pattern says what the field takes; without one it takes everything.
class CONTROLS_API TLineValidator : public QRegularExpressionValidator {
public:
    explicit TLineValidator(QObject *parent, const QString &pattern = {});

    State validate(QString &input, int &position) const override;
};
