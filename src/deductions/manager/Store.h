#pragma once

#include "DeductionHeader.h"
#include "frame/services/GlobalVars.h"
#include "income/Statements.h"

// The only place with statements about deductions. Failures raise.
namespace DeductionStore {

Ref<TDeductionHeader> Load(DeductionGroup group, int kjywrid, const QString &year, const QString &nsrid);

// TDeductionState of a person's year; dsToReport when there is nothing yet.
int State(int kjywrid, const QString &year, const QString &nsrid);
void SetState(int kjywrid, const QString &year, const QString &nsrid, int state);

// Checks the header and puts its rows in the place of the stored ones. What the tax authority knows can't simply go:
// those rows stay, marked as deleted.
void Save(TDeductionHeader &header);
// The same in two steps, for who saves several headers that have to fit together.
void Write(TDeductionHeader &header);

// Grows with every change, so that whoever keeps figures knows when to read again.
quint64 Changes();

// All or nothing, also inside a transaction that goes on after a failure.
template <class Work>
void AsOne(Work &&work)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    if (database->InTransaction()) {
        Savepoint savepoint(database);
        work();
        savepoint.Keep();
    } else {
        Transaction transaction(database);
        work();
        Commit(transaction);
    }
}

} // namespace DeductionStore
