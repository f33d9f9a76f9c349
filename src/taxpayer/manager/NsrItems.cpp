/*
 * Keeps an ordered list of shared persons and finds them through hashes that are built on demand.
 * Operations that move or replace persons drop the hashes through Reordered; appending doesn't,
 * because a look-up hashes just the persons added since the last one. Adding, deleting and
 * replacing are told to the change handler after the list has its new contents.
 */
#include "NsrItems.h"

#include "frame/Error.h"
#include "frame/SortImpl.h"

namespace {

// Persons enter through here or through Replace, and both mark them as listed; otherwise a changed
// key would go unnoticed by the hashes.
TNsrItem *Person(IInterface *item)
{
    auto *const person = As<TNsrItem>(item);
    if (!person)
        throw Error(QStringLiteral("A list of persons takes persons only"));
    person->Listed();
    return person;
}

} // namespace

int TNsrItems::Index::Find(const TNsrItems &list, const QString &key) const
{
    // Empty keys aren't hashed either, so persons without a number don't match one another.
    if (key.isEmpty())
        return -1;
    // Starts over after Drop or when a key column has changed in a listed person.
    if (m_count < 0 || m_changes != Changes()) {
        m_positions.clear();
        m_positions.reserve(list.GetCount());
        m_count = 0;
        m_changes = Changes();
    }
    // Goes on where the last look-up stopped: with 1000 persons hashed and one appended, just
    // position 1000 is added. When two persons share a key, insert replaces the entry and the
    // later position is found.
    for (; m_count < list.GetCount(); ++m_count) {
        for (const QString &own : m_keys(*list.At(m_count))) {
            if (!own.isEmpty())
                m_positions.insert(own, m_count);
        }
    }
    return m_positions.value(key, -1);
}

void TNsrItems::Reordered()
{
    m_ids.Drop();
    m_certificates.Drop();
    m_otherCertificates.Drop();
    m_archives.Drop();
    m_formerArchives.Drop();
}

void TNsrItems::Tell(IInterface *item, ItemChange change) const
{
    if (m_onChange)
        m_onChange(item, change);
}

void TNsrItems::Put(int index, IInterface *item)
{
    // At also gives null for a negative index. Person throws before the assignment, so a refused
    // item leaves the list as it was.
    if (!At(index))
        throw Error(QStringLiteral("List index out of bounds (%1)").arg(index));
    m_items[static_cast<size_t>(index)] = Person(item);
    Reordered();
}

void TNsrItems::Delete(int index)
{
    // Holds the person until the handler has been told; the list may have had the last reference.
    const Ref<TNsrItem> item = At(index);
    if (!item)
        throw Error(QStringLiteral("List index out of bounds (%1)").arg(index));
    m_items.erase(m_items.begin() + index);
    Reordered();
    Tell(item.Get(), ItemChange::Deleted);
}

void TNsrItems::Exchange(int index1, int index2)
{
    if (!At(index1) || !At(index2))
        throw Error(QStringLiteral("List index out of bounds (%1)").arg(At(index1) ? index2 : index1));
    std::swap(m_items[static_cast<size_t>(index1)], m_items[static_cast<size_t>(index2)]);
    Reordered();
}

int TNsrItems::IndexOfCertificate(const QString &zzlx, const QString &zzhm) const
{
    return m_certificates.Find(*this, CertificateKey(zzlx, zzhm));
}

INsrItem *TNsrItems::FindByCertificate(const QString &zzlx, const QString &zzhm) const
{
    return At(IndexOfCertificate(zzlx, zzhm));
}

INsrItem *TNsrItems::FindByArchiveNo(const QString &zrrdzdah) const
{
    // A current archive number goes before a former one, even if the former one belongs to a
    // person further up.
    const int index = m_archives.Find(*this, zrrdzdah);
    return At(index >= 0 ? index : m_formerArchives.Find(*this, zrrdzdah));
}

INsrItem *TNsrItems::FindByOtherCertificate(const QString &zzlx, const QString &zzhm) const
{
    return At(m_otherCertificates.Find(*this, CertificateKey(zzlx, zzhm)));
}

int TNsrItems::AddNsrItem(INsrItem *item)
{
    // Positions of the others stay valid, so the hashes are kept.
    m_items.emplace_back(Person(item));
    Tell(item, ItemChange::Added);
    return GetCount() - 1;
}

void TNsrItems::Assign(const INsrItems *source)
{
    // Shares the persons with the source instead of copying them. A list of another class makes
    // the cast throw std::bad_cast.
    Replace(dynamic_cast<const TNsrItems &>(*source).m_items);
}

void TNsrItems::Replace(Persons items)
{
    for (const Ref<TNsrItem> &item : items)
        item->Listed();
    // After the swap items holds the former persons, which are reported as deleted before the new
    // ones are reported as added.
    m_items.swap(items);
    Reordered();
    if (!m_onChange)
        return;
    for (const Ref<TNsrItem> &item : items)
        Tell(item.Get(), ItemChange::Deleted);
    for (const Ref<TNsrItem> &item : m_items)
        Tell(item.Get(), ItemChange::Added);
}

int TNsrItems::RemoveNsrItem(INsrItem *item)
{
    const auto *const person = As<TNsrItem>(item);
    // The very object is preferred; a copy held by the caller is matched by its NSRID.
    const auto same = std::find_if(m_items.begin(), m_items.end(), [&](const auto &other) { return other == person; });
    const int index =
        same != m_items.end() ? static_cast<int>(same - m_items.begin()) : (item ? IndexOfNSRID(item->NSRID()) : -1);
    if (index >= 0)
        Delete(index);
    return index;
}

void TNsrItems::SortByProp(const QString &property, bool ascending)
{
    MakeRef<TSortImpl>(this)->Sort(property, ascending);
}

ResultCode TNsrItems::MergeSaved(const INsrItems *rows)
{
    // All or nothing: one unknown row gives 0 before anything is assigned. The second loop relies
    // on this when it uses the found person unchecked.
    for (int row = 0; row < rows->GetCount(); ++row) {
        if (IndexOfNSRID(rows->GetNsrItem(row)->NSRID()) < 0)
            return 0;
    }
    for (int row = 0; row < rows->GetCount(); ++row) {
        INsrItem *const saved = rows->GetNsrItem(row);
        FindByNSRID(saved->NSRID())->AssignFrom(saved);
    }
    return rows->GetCount();
}
