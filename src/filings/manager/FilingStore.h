#pragma once

#include "Filing.h"

// The one place with statements about filings. All of it is of the current company and raises a Refusal when it fails;
// each call does all or nothing, and its objects stay as they were after a failure. Whether something is new, and
// whether it may be changed, is asked of what is stored.
namespace FilingStore {

struct Filter { // empty: all
    QString key, month, table;
    QString number = {}; // a part of the filing number
    QDate from = {}, to = {}; // days when it was saved first, both included; they hide only what is accepted or void
};
enum Part { Heads, Whole };
std::vector<Ref<TFiling>> Load(const FilingKind &kind, const Filter &filter, Part part = Heads); // in order of making
Ref<TFiling> Find(const FilingKind &kind, const QString &key, Part part = Whole); // null when it is gone
std::vector<Ref<TFilingRow>> LoadRows(const TFiling &filing);

void Save(const std::vector<TFiling *> &filings); // the heads alone
void SaveWhole(TFiling &filing); // what is missing from its lists goes
void SaveRows(const FilingKind &kind, const std::vector<TFilingRow *> &rows); // adds or changes these
void Remove(const std::vector<TFiling *> &filings);
void RemoveRows(const FilingKind &kind, const std::vector<TFilingRow *> &rows);

// For sending, which alone goes past the rules above. Call them inside AsOne.
void SetRecord(const TFiling &filing); // what the authority has to do with
void Put(TFiling &filing); // as it is, in place of what was stored with its key
void Forget(const QString &key);

} // namespace FilingStore
