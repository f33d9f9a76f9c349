#pragma once

#include "Investors.h"

// A declaration as the official form with its schedules. Rows and columns count from 0.
struct FormSheets {
    QString file; // the template
    struct Head {
        int column, row;
        QString text;
    };
    std::vector<Head> heads; // of the main sheet
    int amountColumn, firstAmount; // there, from top to bottom:
    std::vector<double> amounts;
    int policyCode; // column of the company's code above the health insurances
    struct {
        int item, reduction, nature, amount;
    } reductions; // columns of that sheet
};

// Raises when the form can't be written.
void ExportForm(const QString &fileName, const IBusinessCompany &company, const TBusinessInvestor &row,
                const FormSheets &sheets);

// Texts that both main sheets begin with.
QString FormPeriod(const QString &from, const QString &to); // 税款所属期：2026年01月01日-2026年06月30日
QString FormTaxpayer(const QString &number);
