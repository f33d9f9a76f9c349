#pragma once

#include "frame/BusinessObject.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IBaseGlobalVar.h"

// How a setter takes its value.
template <class T>
using Argument = std::conditional_t<std::is_trivially_copyable_v<T>, T, const T &>;

// Base of the shared objects. A descendant's setter says what it sets, and the value lands when the
// batch ends:
//
//   void SetSDYF(const QString &value) override { Change("SDYF", m_sdyf, value); }
class TBaseGlobalVar : public TBusinessObject, public virtual IBaseGlobalVar {
public:
    IErrorInfo *GetErrorInfo() const override { return m_error.Get(); }
    void RegisterChangeNotify(const QString &name, ChangeNotify callback) override;
    void UnregisterChangeNotify(const QString &name) override;
    void BeginUpdate() override;
    void EndUpdate() override;
    void CancelUpdate() override;
    void AssignFrom(IBusinessObject *source) override;
    void Clear() override;

protected:
    TBaseGlobalVar();

    // True for an object that nobody watches: its setters store at once.
    virtual bool StoresDirectly() const { return false; }

    template <class T>
    void Change(const char *property, T &field, const std::type_identity_t<T> &value)
    {
        if (StoresDirectly())
            field = value;
        else
            Record({QString::fromUtf8(property), PropertyKind<T>::Text(value), PropertyKind<T>::Text(field)},
                   [&field, value] { field = value; });
    }

    // What the body sets becomes one batch, or a part of the batch that is open.
    void InOneBatch(const std::function<void()> &body);

private:
    struct Subscriber {
        QString name;
        ChangeNotify callback;
    };
    struct PendingChange {
        PropertyChange change;
        std::function<void()> store;
    };

    QList<Subscriber>::iterator FindSubscriber(const QString &name);
    void Record(const PropertyChange &change, std::function<void()> store);
    void DoChangeNotify();

    Ref<IErrorInfo> m_error;
    QList<Subscriber> m_subscribers;
    QList<PendingChange> m_pending;
    bool m_updating = false;
};
