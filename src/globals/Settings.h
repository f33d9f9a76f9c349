#pragma once

#include "BaseGlobalVar.h"

#include <optional>

// Where a setting is stored and what its text means.
struct Setting {
    enum Place { SystemFile, PlatformIni, UserIni };

    const char *key;
    const char *text = ""; // while the key is absent
    const char *on = "1"; // the text that stands for true, in any letter case
    std::optional<int> otherwise = std::nullopt; // for a text that is no number; without it reading raises
    bool cached = false; // keeps the value of its first reading
    const char *inFixedEdition = nullptr; // holds there, whatever is stored
    const char *section = "SysConfig";
    Place place = SystemFile;
};

// One edition of the host has some settings fixed and the network always on.
bool IsFixedEdition();

// Base of the objects whose properties are settings: nothing is held here, every call reads or writes.
class TSettings : public TBaseGlobalVar {
public:
    void Clear() override { } // would write over every setting

protected:
    template <class T>
    T Read(const Setting &setting) const
    {
        const QString text = ReadText(setting);
        if constexpr (std::is_same_v<T, bool>)
            return text.compare(QLatin1String(setting.on), Qt::CaseInsensitive) == 0;
        else if constexpr (std::is_same_v<T, int>)
            return ToInteger(setting, text);
        else
            return PropertyKind<T>::Parse(text);
    }

    template <class T>
    void Write(const Setting &setting, const T &value)
    {
        if constexpr (std::is_same_v<T, Money>)
            WriteText(setting, PropertyText::FromValue(value.ToDouble()));
        else
            WriteText(setting, PropertyKind<T>::Text(value));
    }

    QString ReadText(const Setting &setting) const;
    void WriteText(const Setting &setting, const QString &text);

private:
    static int ToInteger(const Setting &setting, const QString &text);

    mutable QHash<QString, QString> m_cached; // by key
};
