#pragma once

#include <QStringList>

struct IProgressView;

// Workbooks in which employees tell their deductions, taken in while a reader of its own process opens them.
struct TBookImport {
    struct Outcome {
        QString file;
        int kind; // BookReader::Outcome
        QString text; // what the user has to know
    };

    QList<Outcome> outcomes; // one for each workbook, in the order in which they were settled
    QStringList unreadable; // those that the reader could not open in time, or at all
    QString failure; // why it has ended early

    // Reads and stores. A patient run waits longer for a workbook.
    void Run(const QStringList &files, bool isPatient, IProgressView *progress);
    QString Summary() const;
};

// The whole road: import, summary, and another try for what could not be read.
void ImportDeductionBooks(const QStringList &files);
