#pragma once

#include "Error.h"
#include "Log.h"
#include "Module.h"

#include <atomic>

// Reaches the one shared instance of a service, wherever its class lives:
//
//   inline IReliefManager *ReliefManager()
//   {
//       static Accessor<IReliefManager> accessor("ReliefManager", "创建减免管理接口失败！");
//       return accessor.Get();
//   }
//
// The root keeps the instance and empties the cache when it lets go. A service with an instance name
// ("Default") is the named kind. Get raises when the service can't be made; Find logs that behind the
// label and gives null. Not for destructors of services: what they ask for may have gone before them.
template <class I>
class Accessor {
public:
    Accessor(const char *label, const char *failure, const char *instance = nullptr)
        : m_label(label), m_failure(failure), m_instance(QString::fromUtf8(instance))
    { }

    I *Get()
    {
        if (!std::atomic_ref(m_held).load(std::memory_order_acquire))
            Locate();
        return m_service.load(std::memory_order_relaxed);
    }

    I *Find()
    {
        try {
            return Get();
        } catch (const std::exception &exception) {
            LogMessage(QStringLiteral("[%1]%2").arg(QString::fromUtf8(m_label), QString::fromUtf8(exception.what())));
            return nullptr;
        }
    }

private:
    void Locate()
    {
        IServiceFactory *root = GetServiceFactory();
        if (!root)
            throw Error(QString::fromUtf8(m_failure));
        const Ref<IInterface> instance = root->SharedInstance(QString::fromLatin1(I::Guid), m_instance);
        I *service = instance ? As<I>(instance) : nullptr;
        if (!service)
            throw Error(QString::fromUtf8(m_failure));
        m_service.store(service, std::memory_order_relaxed);
        if (!root->HoldsAddress(&m_held))
            root->HoldAddress(&m_held);
        std::atomic_ref(m_held).store(instance.Get(), std::memory_order_release);
    }

    const char *m_label;
    const char *m_failure;
    QString m_instance;
    IInterface *m_held = nullptr; // the root sets this to null
    std::atomic<I *> m_service = nullptr;
};
