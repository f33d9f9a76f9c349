/*
 * Makes a Qt check box usable as a form field whose content reads 是 when ticked, otherwise 否.
 */
#pragma once

#include "Field.h"

#include <QCheckBox>

class CONTROLS_API TKRVCheckBox : public QCheckBox, public TField {
    Q_OBJECT
    FIELD_PROPERTIES

public:
    explicit TKRVCheckBox(QWidget *parent = nullptr) : QCheckBox(parent), TField(this) { }

    QString ContentText() const override { return isChecked() ? QStringLiteral("是") : QStringLiteral("否"); }
};
