#pragma once

#include "TaxNsrManager.h"

#include <QJsonObject>

// New values of persons: first into the database, in one transaction, then into the persons in memory.
class TTaxNsrManager::Changes {
public:
    explicit Changes(TTaxNsrManager &manager) : m_manager(manager) { }

    TNsrItem &Of(TNsrItem *known); // a copy of its values, to be changed
    TNsrItem &Add(TNsrItem *known, Ref<TNsrItem> values); // null in place of the known person stands for a new one
    void Remove(TNsrItem *known) { m_removed.push_back(known); }
    void Agree(TNsrItem &known, const QJsonObject &record) { m_agreed.emplace_back(&known, record); }
    int Count() const { return static_cast<int>(m_changes.size()); }

    void Write();
    void WriteSome(Progress &progress); // when there are many, for who has no need to store all of them at once
    // The two halves of Write, for who has something to do before all of it is final.
    void Store();
    void Take();

private:
    TTaxNsrManager &m_manager;
    std::vector<std::pair<TNsrItem *, Ref<TNsrItem>>> m_changes;
    std::vector<const TNsrItem *> m_removed;
    std::vector<std::pair<TNsrItem *, QJsonObject>> m_agreed; // with the tax authority, since the last report
};

Ref<TNsrItem> CopyOf(TNsrItem &person);
const TNsrItems &OwnList(const INsrItems *list);
// The tax authority has none under a person's new archive number: it has to be told all of them again.
void RecollectDeductions(TNsrItem &person);
// An archive number that a person had before; the merged ones stand with commas between them.
void AddMergedArchive(TNsrItem &person, const QString &archives);
