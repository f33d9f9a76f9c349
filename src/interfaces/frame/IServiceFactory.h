#pragma once

#include "Interface.h"

#include <functional>

struct IListService;

// A module's class as the root sees it: a function that makes a new object of it.
using ServiceClass = Ref<IInterface> (*)();

// The sink of all log lines. A tag is free text; every caller passes an empty one and level 0.
struct IDebugger : virtual IInterface {
    static constexpr char Guid[] = "{58D16229-D65F-4693-BEA3-29BD8E9ECAD9}";

    virtual bool Tracing() const = 0;
    virtual void Separator() = 0;
    virtual void Enter(const QString &name, const QString &tag) = 0;
    virtual void Leave(const QString &name, const QString &tag) = 0;
    virtual void Trace(const QString &message, const QString &tag, int level) = 0;
    virtual void Information(const QString &message, const QString &tag, int level) = 0;
    virtual void SqlError(const QString &text, const QString &tag, int level) = 0;
    virtual void Error(const QString &text, const QString &tag, int level) = 0;
};

// Named texts that all modules share, such as the parameters of the next request.
struct ISharedValues : virtual IInterface {
    virtual QString Value(const QString &name) const = 0; // empty when absent
    virtual void Add(const QString &name, const QString &value) = 0;
    virtual int IndexOf(const QString &name) const = 0; // -1 when absent
    virtual void Delete(int index) = 0;
};

struct INamedClassList : virtual IInterface {
    static constexpr char Guid[] = "{48F523B4-3FE6-4274-A7C1-BE4EC9CF6FF4}";

    virtual ServiceClass Get(int index) const = 0;
    virtual void Put(int index, ServiceClass value) = 0;
    virtual void Add(const QString &name, ServiceClass value) = 0;
    virtual int IndexOf(const QString &name) const = 0; // -1 when absent
    virtual void Delete(int index) = 0;
};

struct IListService : virtual IInterface {
    static constexpr char Guid[] = "{5674C3D3-36FB-4541-8F42-73A32ABB45AC}";

    virtual Ref<INamedClassList> NewNamedClassList(int capacity) = 0;
};

// The root service of the process: it knows every loaded module and keeps every shared instance.
struct IServiceFactory : virtual IInterface {
    static constexpr char Guid[] = "{B822F3A3-8EEF-4176-A790-35A9112982E5}";

    virtual ISharedValues *SharedValues() = 0;
    virtual IListService *ListService() = 0;
    virtual IDebugger *Debugger() = 0;
    virtual QString ApplicationCode() const = 0;
    virtual Ref<IInterface> FindInstance(const QString &guid) = 0;
    virtual Ref<IInterface> FindInstance(const QString &guid, const QString &name) = 0;
    virtual void RegisterInstance(const QString &guid, IInterface *instance) = 0;
    virtual void RegisterInstance(const QString &guid, const QString &name, IInterface *instance) = 0;
    // A module's cache variable; the root sets it to null when it lets the instance go.
    virtual void HoldAddress(IInterface **address) = 0;
    virtual bool HoldsAddress(IInterface **address) const = 0;
    virtual Ref<IInterface> CreateInstance(const QString &guid) = 0; // null when no module has the class
    virtual void *FindExport(const QString &name) = 0;
    // The one instance under this name; whoever asks first makes it, others wait. Null when no module has the class.
    virtual Ref<IInterface> SharedInstance(const QString &guid, const QString &name) = 0;
};
