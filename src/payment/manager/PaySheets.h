#pragma once

#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

#include <QDate>
#include <QString>

#include <vector>

struct IHdTfSxfManager;
struct IPayAccount;

// The workbooks of payments. Failures raise an AskError.

void WritePayables(const QString &fileName, const IItems &payables);

struct VoucherSheet {
    struct Line {
        QString item;
        QString from, to;
        Money amount;
        bool isLateFee = false;
    };
    QString number;
    QString issued;
    QString office;
    QDate deadline;
    std::vector<Line> lines;
    QString taxpayer, taxpayerNumber; // the company when empty
};
void WriteVoucher(const QString &fileName, const VoucherSheet &voucher, const IPayAccount *account);
void WriteVouchers(const QString &fileName, const std::vector<VoucherSheet> &vouchers); // a sheet for each

void WritePayRecords(const QString &fileName, const IItems &records); // of business income

void WriteRefundStatement(const QString &fileName, const IHdTfSxfManager &refund); // with the check list
void WriteRefundApplication(const QString &fileName, const IHdTfSxfManager &refund, const IPayAccount *account);
