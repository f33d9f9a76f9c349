#pragma once

// An interface of a window that lives as long as its module, whoever refers to it.
template <class I>
struct WindowInterface : I {
    void AddRef() const noexcept override { }
    void Release() const noexcept override { }
};
