#pragma once

#include "interfaces/globals/IKjywrInfo.h"

#include <QWidget>

class TKRVEdit;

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
