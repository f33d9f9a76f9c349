#pragma once

#include "interfaces/payment/ITaxPayThirdManager.h"

#include <QUrl>

// A page of our own that posts an order to the payment platform. Only the user can read it, and it goes with this
// object.
class PayForm {
public:
    explicit PayForm(const TPayPage &page); // raises when it can't be written
    ~PayForm();
    Q_DISABLE_COPY_MOVE(PayForm)

    QUrl Url() const { return QUrl::fromLocalFile(m_file); }

    static QString Content(const TPayPage &page);
    static void RemoveOld(); // one that a crash has left; called when the module starts

private:
    QString m_file;
};
