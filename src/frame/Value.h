#pragma once

#include "interfaces/frame/Money.h"

// Small values are passed as they are.
template <class T>
using ValueArgument = std::conditional_t<std::is_scalar_v<T> || std::is_same_v<T, Money>, T, const T &>;

// Implements the getter Name() and the setter SetName(value) of an interface on a member m_Name;
// the rest is the value it starts with:
//
//   TELQUIN_VALUE(int, AGE_Z, 300)
#define TELQUIN_VALUE(Type, Name, ...)                                                                                 \
public:                                                                                                                \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return m_##Name;                                                                                               \
    }                                                                                                                  \
    void Set##Name(ValueArgument<Type> value) override                                                                 \
    {                                                                                                                  \
        m_##Name = value;                                                                                              \
    }                                                                                                                  \
                                                                                                                       \
protected:                                                                                                             \
    Type m_##Name{__VA_ARGS__};
