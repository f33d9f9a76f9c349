#pragma once

#include "interfaces/income/IKRV_DeclareInfo.h"

#include <QString>

// What a state of TDeclarePayment is called, and the code of its row of payments; empty for any other number.
struct PaymentState {
    QString caption; // 未缴款
    QString declared; // 待缴款, behind 申报成功
    QString code;
};

inline PaymentState DescribePayment(int state)
{
    switch (state) {
#define PAYMENT_STATE(name, number, caption, declared, code)                                                           \
    case name:                                                                                                         \
        return {QStringLiteral(caption), QStringLiteral(declared), QStringLiteral(code)};
#include "interfaces/income/PaymentStates.def"
#undef PAYMENT_STATE
    default:
        return {};
    }
}
