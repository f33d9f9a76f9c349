#pragma once

#include "Field.h"

#include <QRadioButton>

class CONTROLS_API TKRVRadioButton : public QRadioButton, public TField {
    Q_OBJECT
    FIELD_PROPERTIES

public:
    explicit TKRVRadioButton(QWidget *parent = nullptr) : QRadioButton(parent), TField(this) { }

    QString ContentText() const override { return isChecked() ? QStringLiteral("是") : QStringLiteral("否"); }
};
