#pragma once

#include "interfaces/globals/IKjywrInfo.h"

#include <QWidget>

class QLineEdit;
class TKRVEdit;

// Other characters can't be typed; what is pasted is checked with the rest.
void AllowKeys(QLineEdit *edit, const QString &characters);

// Says what is wrong and leads to the field; false.
bool Refuse(QWidget *field, const QString &message);

// A company's tax number, entered twice: the second time by hand.
class TTaxNumber final : public QWidget {
    Q_OBJECT

public:
    explicit TTaxNumber(QWidget *parent = nullptr);

    // Checks the number and registers its company. Null after a message to the user.
    IKjywrInfo *Register();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool CheckInput();

    TKRVEdit *m_number;
    TKRVEdit *m_again;
};
