#pragma once

#include <QString>

#include <vector>

struct IIncomeItemManager;

// How the rows of a month can come in.
enum TImportChoice { icNone, icLastMonth, icFile, icZeroRows };

struct TImportWay {
    TImportChoice Choice;
    const char *Name; // of the button
    QString Text;
    QString Action; // what then happens
    QString Missing = {}; // why it can't be chosen now
};

// By taking last month's rows, where there are any here or somebody else has declared some.
TImportWay WayToCopy(IIncomeItemManager &manager, const char *name, const QString &text);

// icNone when the user does without. A file is proposed.
TImportChoice AskImport(const QString &title, const std::vector<TImportWay> &ways);
