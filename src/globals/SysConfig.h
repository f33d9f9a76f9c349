#pragma once

#include "Settings.h"
#include "interfaces/globals/ISysConfig.h"

#include <QJsonObject>

template <>
struct EnumerationNames<TSSLMethod> {
    static constexpr const char *Names[] = {"smSSLv2", "smSSLv23", "smSSLv3", "smTLSv1"};
};

class TSysConfig final : public TSettings, public ISysConfig {
public:
    const PropertyTable &Properties() const override;
    ResultCode Init(const QString &parameters, int flag) override;

#define STORED_AS(Key, Text, ...)                                                                                      \
    Setting                                                                                                            \
    {                                                                                                                  \
        .key = Key, .text = Text __VA_OPT__(, ) __VA_ARGS__                                                            \
    }
#define STORED(Type, Name, ...)                                                                                        \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return Read<Type>(STORED_AS(__VA_ARGS__));                                                                     \
    }
#define WRITABLE(Type, Name, ...)                                                                                      \
    STORED(Type, Name, __VA_ARGS__)                                                                                    \
    void Set##Name(Argument<Type> value) override                                                                      \
    {                                                                                                                  \
        Write<Type>(STORED_AS(__VA_ARGS__), value);                                                                    \
    }
#define BY_NAME(Type, Name, ...)                                                                                       \
    STORED(Type, Name, __VA_ARGS__)                                                                                    \
    void Set##Name(Argument<Type> value)                                                                               \
    {                                                                                                                  \
        Write<Type>(STORED_AS(__VA_ARGS__), value);                                                                    \
    }
#define FIXED(Type, Name, Value)                                                                                       \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return Value;                                                                                                  \
    }
#define KEPT(Type, Name, Value, Key, ...)                                                                              \
    FIXED(Type, Name, Value)                                                                                           \
    void Set##Name(Argument<Type> value) override                                                                      \
    {                                                                                                                  \
        Write<Type>(STORED_AS(Key, "", __VA_ARGS__), value);                                                           \
    }
#define COMPUTED(Type, Name) Type Name() const override;
#include "SysConfigSettings.def"
#undef STORED_AS

    void SetCheckZFGJJSX(bool value) override;
    bool SDXMEnable() const override;
    int GetCommEncryptType() const override
    {
        return 1;
    }

private:
    bool ExcessMayBeDeducted() const;

    QJsonObject m_extras; // SysConfig.cfg
};
