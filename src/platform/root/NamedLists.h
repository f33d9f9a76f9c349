#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/frame/IServiceFactory.h"

#include <QHash>
#include <QMutex>

// Values in order, each also found by its name; adding a name again replaces its value.
template <class Value, Qt::CaseSensitivity Case>
class NamedList {
public:
    int IndexOf(const QString &name) const { return m_indexes.value(Key(name), -1); }
    Value Get(int index) const { return Has(index) ? m_entries[static_cast<size_t>(index)].second : Value(); }
    void Put(int index, const Value &value)
    {
        if (Has(index))
            m_entries[static_cast<size_t>(index)].second = value;
    }
    void Add(const QString &name, const Value &value)
    {
        const int index = IndexOf(name);
        if (index >= 0)
            return Put(index, value);
        m_indexes.insert(Key(name), static_cast<int>(m_entries.size()));
        m_entries.emplace_back(Key(name), value);
    }
    void Delete(int index)
    {
        if (!Has(index))
            return;
        m_entries.erase(m_entries.begin() + index);
        m_indexes.clear();
        for (size_t position = 0; position < m_entries.size(); ++position)
            m_indexes.insert(m_entries[position].first, static_cast<int>(position));
    }

private:
    static QString Key(const QString &name) { return Case == Qt::CaseSensitive ? name : name.toUpper(); }
    bool Has(int index) const { return index >= 0 && static_cast<size_t>(index) < m_entries.size(); }

    std::vector<std::pair<QString, Value>> m_entries;
    QHash<QString, int> m_indexes;
};

// Requests on other threads put their parameters here while the main thread reads others.
class TSharedValues final : public TInterfacedObject, public ISharedValues {
public:
    QString Value(const QString &name) const override
    {
        const QMutexLocker lock(&m_mutex);
        return m_list.Get(m_list.IndexOf(name));
    }
    void Add(const QString &name, const QString &value) override
    {
        const QMutexLocker lock(&m_mutex);
        m_list.Add(name, value);
    }
    int IndexOf(const QString &name) const override
    {
        const QMutexLocker lock(&m_mutex);
        return m_list.IndexOf(name);
    }
    void Delete(int index) override
    {
        const QMutexLocker lock(&m_mutex);
        m_list.Delete(index);
    }

private:
    mutable QMutex m_mutex;
    NamedList<QString, Qt::CaseSensitive> m_list;
};

class TNamedClassList final : public TInterfacedObject, public INamedClassList {
public:
    ServiceClass Get(int index) const override { return m_list.Get(index); }
    void Put(int index, ServiceClass value) override { m_list.Put(index, value); }
    void Add(const QString &name, ServiceClass value) override { m_list.Add(name, value); }
    int IndexOf(const QString &name) const override { return m_list.IndexOf(name); }
    void Delete(int index) override { m_list.Delete(index); }

private:
    NamedList<ServiceClass, Qt::CaseInsensitive> m_list;
};

class TListService final : public TInterfacedObject, public IListService {
public:
    Ref<INamedClassList> NewNamedClassList(int) override { return Ref<INamedClassList>(new TNamedClassList); }
};
