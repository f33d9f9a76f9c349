#pragma once

#include "ResultCode.h"

#include <QString>

#include <type_traits>
#include <utility>

// Root of everything that crosses a module's border: counted references, nothing else.
// Interfaces inherit virtually, so that a class can implement several of them on one base.
struct IInterface {
    virtual void AddRef() const noexcept = 0;
    virtual void Release() const noexcept = 0;

protected:
    virtual ~IInterface() = default;
};

// Owns one reference. What an object keeps is handed out as a plain pointer; what a caller
// is to own (new objects, look-ups in a shared registry) comes as a Ref.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) { }
    Ref(T *object) : m_object(object)
    {
        if (m_object)
            m_object->AddRef();
    }
    Ref(const Ref &other) : Ref(other.m_object) { }
    Ref(Ref &&other) noexcept : m_object(std::exchange(other.m_object, nullptr)) { }
    template <class U>
    requires std::is_convertible_v<U *, T *> Ref(const Ref<U> &other) : Ref(static_cast<T *>(other.Get())) { }
    ~Ref()
    {
        if (m_object)
            m_object->Release();
    }
    Ref &operator=(Ref other) noexcept
    {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T *Get() const { return m_object; }
    T *operator->() const { return m_object; }
    T &operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    template <class U>
    bool operator==(const Ref<U> &other) const
    {
        return m_object == other.Get();
    }
    bool operator==(const T *other) const { return m_object == other; }

private:
    T *m_object = nullptr;
};

template <class T, class... Arguments>
Ref<T> MakeRef(Arguments &&...arguments)
{
    return Ref<T>(new T(std::forward<Arguments>(arguments)...));
}

// The object seen as another of its interfaces or classes; null when it is none.
template <class T, class U>
T *As(U *object)
{
    return dynamic_cast<T *>(object);
}

template <class T, class U>
T *As(const Ref<U> &object)
{
    return dynamic_cast<T *>(object.Get());
}
