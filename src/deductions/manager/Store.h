#pragma once

#include "PersonYear.h"
#include "frame/services/GlobalVars.h"
#include "income/Statements.h"

#include <QJsonObject>

#include <span>

// The only place with statements about deductions. Failures raise.
namespace DeductionStore {

QString TableOf(DeductionGroup group);
QString TableOf(TDeductionKind kind);
QString Now(); // as rows tell when they were changed

Ref<TDeductionHeader> Load(DeductionGroup group, int kjywrid, const QString &year, const QString &nsrid);
// Of many persons with one statement for each table; who has nothing is missing.
std::vector<PersonYear> LoadYears(int kjywrid, const QString &year, const QStringList &nsrids);
// Puts these in the place of all that the persons have in the year, as they are: nothing is checked or marked.
void ReplaceYears(int kjywrid, const QString &year, std::span<const PersonYear> persons);
// Of these, who have an entry that is there already: in the name of another, since the same human being was typed
// twice.
QStringList Repeated(int kjywrid, std::span<const PersonYear> persons);
// Stores the states of loaded persons; with what the tax authority has said about them when none of their rows has
// gone.
void SetStates(int kjywrid, std::span<const PersonYear> persons);
void TakeAnswers(int kjywrid, std::span<const PersonYear> persons);

// What the tax authority was last told of those persons whose deductions have been changed since, by NSRID. Changes
// keep it by themselves, but for what ReplaceYears puts in the place of reported records. An empty record stays of whom
// everything has been taken back.
QHash<QString, QJsonObject> Agreed(int kjywrid, const QString &year, const QStringList &nsrids);
void Agree(int kjywrid, const QString &year, const QString &nsrid, const QJsonObject &record);

QStringList WhoHadSome(int kjywrid, const QString &year); // deductions, and may have none left

Ref<TFamily> LoadFamily(int kjywrid, const QString &year, const QString &nsrid); // null when there is none
// Whether it has changed: then the headers that are stored follow, and wait to be reported.
bool SaveFamily(TFamily &family);

// TDeductionState of a person's year; dsToReport when there is nothing yet.
int State(int kjywrid, const QString &year, const QString &nsrid);
void SetState(int kjywrid, const QString &year, const QStringList &nsrids, int state);
// Of all persons who have records, or of those in one state.
QHash<QString, int> States(int kjywrid, const QString &year, int state = -1);

// Checks the header and puts its rows in the place of the stored ones. What the tax authority knows can't simply go:
// those rows stay, marked as deleted.
void Save(TDeductionHeader &header);
// The same in two steps, for who saves several headers that have to fit together.
void Write(TDeductionHeader &header);
void CheckIsCurrent(const TDeductionHeader &header); // refuses when it has been changed since it was loaded

// Takes away what the employer has collected. What the tax authority knows stays, marked as deleted.
enum Removal { NothingRemoved, Removed, RemovedByReport };
Removal RemoveAgentsRows(PersonYear &person);

// What follows from dates and law, anew for what the employer has collected. States stay.
void Recompute(int kjywrid, const QString &year);
// Of this year and the later ones: the tax authority has to be told everything again.
void Recollect(int kjywrid, const QString &year, const QString &nsrid);

// Before the first download of a year the user agrees how to treat what it brings.
bool HasAgreed(int kjywrid, const QString &year);
void NoteAgreement(int kjywrid, const QString &year);

// Grows with every change, so that whoever keeps figures knows when to read again.
quint64 Changes();
void NoteChange(); // one that was made elsewhere

using ::AsOne;

} // namespace DeductionStore
