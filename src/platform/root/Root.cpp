#include "interfaces/frame/Root.h"

#include "Debugger.h"
#include "ModuleLoader.h"
#include "NamedLists.h"

#include <QRecursiveMutex>

namespace {

class TServiceFactory final : public TInterfacedObject, public IServiceFactory {
public:
    explicit TServiceFactory(const QString &applicationCode) : m_applicationCode(applicationCode) { }

    ISharedValues *SharedValues() override { return m_sharedValues.Get(); }
    IListService *ListService() override { return m_listService.Get(); }
    IDebugger *Debugger() override { return m_debugger.Get(); }
    QString ApplicationCode() const override { return m_applicationCode; }

    Ref<IInterface> FindInstance(const QString &guid) override { return FindInstance(guid, {}); }
    Ref<IInterface> FindInstance(const QString &guid, const QString &name) override
    {
        const QMutexLocker lock(&m_mutex);
        const auto found = Find(guid, name);
        return found == m_instances.end() ? Ref<IInterface>() : found->instance;
    }
    void RegisterInstance(const QString &guid, IInterface *instance) override { RegisterInstance(guid, {}, instance); }
    void RegisterInstance(const QString &guid, const QString &name, IInterface *instance) override;

    void HoldAddress(IInterface **address) override
    {
        const QMutexLocker lock(&m_mutex);
        m_addresses.insert(address);
    }
    bool HoldsAddress(IInterface **address) const override
    {
        const QMutexLocker lock(&m_mutex);
        return m_addresses.contains(address);
    }

    Ref<IInterface> CreateInstance(const QString &guid) override { return ModuleLoader::Create(guid); }
    void *FindExport(const QString &name) override { return ModuleLoader::FindExport(name); }
    Ref<IInterface> SharedInstance(const QString &guid, const QString &name) override;

    void LetGo();

private:
    struct Entry {
        QString guid;
        QString name;
        Ref<IInterface> instance;
    };

    std::vector<Entry>::iterator Find(const QString &guid, const QString &name)
    {
        return std::find_if(m_instances.begin(), m_instances.end(), [&](const Entry &entry) {
            return entry.name == name && entry.guid.compare(guid, Qt::CaseInsensitive) == 0;
        });
    }
    void Forget(const Ref<IInterface> &instance);

    const QString m_applicationCode;
    const Ref<IDebugger> m_debugger = new TDebugger;
    const Ref<ISharedValues> m_sharedValues = new TSharedValues;
    const Ref<IListService> m_listService = new TListService;
    mutable QRecursiveMutex m_mutex;
    QRecursiveMutex m_making; // a service may ask for others while it is made
    std::vector<Entry> m_instances; // in order of registration
    QSet<IInterface **> m_addresses;
};

void TServiceFactory::RegisterInstance(const QString &guid, const QString &name, IInterface *instance)
{
    Ref<IInterface> previous; // goes after the lock
    const QMutexLocker lock(&m_mutex);
    const auto found = Find(guid, name);
    if (found == m_instances.end()) {
        m_instances.push_back({guid, name, instance});
    } else if (found->instance != instance) {
        previous = std::exchange(found->instance, instance);
        Forget(previous);
    }
}

Ref<IInterface> TServiceFactory::SharedInstance(const QString &guid, const QString &name)
{
    const QMutexLocker lock(&m_making);
    Ref<IInterface> instance = FindInstance(guid, name);
    if (!instance && (instance = CreateInstance(guid)))
        RegisterInstance(guid, name, instance.Get());
    return instance;
}

// Empties every module's cache of an instance that goes.
void TServiceFactory::Forget(const Ref<IInterface> &instance)
{
    for (IInterface **address : std::as_const(m_addresses)) {
        if (instance == *address)
            *address = nullptr;
    }
}

// What was made last goes first, since it may use what was there before. The named services are the
// ones that everything stands on, so they go after all others.
void TServiceFactory::LetGo()
{
    for (const bool named : {false, true}) {
        for (;;) {
            const auto last = std::find_if(m_instances.rbegin(), m_instances.rend(),
                                           [named](const Entry &entry) { return named || entry.name.isEmpty(); });
            if (last == m_instances.rend())
                break;
            const Ref<IInterface> instance = last->instance;
            m_instances.erase(std::next(last).base());
            Forget(instance);
        }
    }
}

Ref<TServiceFactory> root;

} // namespace

void InitServiceFactory(const QString &applicationCode)
{
    if (!root)
        root = MakeRef<TServiceFactory>(applicationCode);
}

IServiceFactory *RootServiceFactory()
{
    return root.Get();
}

void CloseServiceFactory()
{
    if (root)
        root->LetGo();
    root = nullptr;
}
