#include "NsrChanges.h"

#include "NsrStore.h"
#include "frame/Ask.h"
#include "frame/Painting.h"
#include "frame/Transaction.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"

Ref<TNsrItem> CopyOf(TNsrItem &person)
{
    Ref<TNsrItem> copy = MakeRef<TNsrItem>();
    copy->AssignFrom(&person);
    return copy;
}

const TNsrItems &OwnList(const INsrItems *list)
{
    return dynamic_cast<const TNsrItems &>(*list);
}

void AddMergedArchive(TNsrItem &person, const QString &archives)
{
    QStringList merged = person.BDDAH().split(u',', Qt::SkipEmptyParts) + archives.split(u',', Qt::SkipEmptyParts);
    merged.removeDuplicates();
    merged.removeAll(person.ZRRDZDAH());
    person.SetBDDAH(merged.join(u','));
}

TNsrItem &TTaxNsrManager::Changes::Of(TNsrItem *known)
{
    return Add(known, CopyOf(*known));
}

TNsrItem &TTaxNsrManager::Changes::Add(TNsrItem *known, Ref<TNsrItem> values)
{
    return *m_changes.emplace_back(known, std::move(values)).second;
}

void TTaxNsrManager::Changes::Write()
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    Transaction transaction(database);
    Store();
    if (!transaction.Commit())
        throw Error(database->LastError());
    PaintNowAndThen();
    Take();
}

void RecollectDeductions(TNsrItem &person)
{
    IKRV_ZXFJKC_CategoryManager *const deductions = GetZXFJKCCategoryManager();
    if (deductions && deductions->RecollectAfterIdentityChange(&person, {}, nullptr) != 0)
        throw Error(deductions->GetErrorInfo()->GetMessage());
}

void TTaxNsrManager::Changes::WriteSome(Progress &progress)
{
    constexpr size_t many = 1000;
    if (m_changes.size() < many)
        return;
    Write();
    progress.Breathe();
}

void TTaxNsrManager::Changes::Store()
{
    NsrStore::Writer writer(GlobalDKDJMechanism());
    for (const auto &[known, values] : m_changes) {
        PaintNowAndThen();
        values->SetGXSJ(QDate::currentDate());
        writer.Save(*values, known);
        if (known && !known->ZRRDZDAH().isEmpty() && known->ZRRDZDAH() != values->ZRRDZDAH())
            RecollectDeductions(*values);
    }
    for (const auto &[known, record] : m_agreed)
        writer.Agree(*known, record);
    writer.Delete(m_removed);
}

void TTaxNsrManager::Changes::Take()
{
    for (const auto &[known, values] : m_changes) {
        if (known)
            known->AssignFrom(values.Get());
        else
            m_manager.m_all->AddNsrItem(values.Get());
    }
    if (!m_removed.empty()) {
        const QSet<const TNsrItem *> gone(m_removed.begin(), m_removed.end());
        TNsrItems::Persons left;
        std::ranges::copy_if(m_manager.m_all->All(), std::back_inserter(left),
                             [&](const Ref<TNsrItem> &person) { return !gone.contains(person.Get()); });
        m_manager.m_all->Replace(std::move(left));
    }
    m_manager.m_partsMade = false;
    m_changes.clear();
    m_removed.clear();
    m_agreed.clear();
}
