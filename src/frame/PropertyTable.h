#pragma once

#include "PropertyText.h"

#include <vector>

class TBusinessObject;

// One published property. The functions belong to the object's own class.
struct PropertyInfo {
    QString name;
    TPropDataType type = pdtUnknown;
    const char *label = "";
    QString (*text)(const TBusinessObject &) = nullptr;
    PropertyValue (*value)(const TBusinessObject &) = nullptr;
    void (*parse)(TBusinessObject &, const QString &) = nullptr; // null when read-only
    void (*assign)(TBusinessObject &, const PropertyValue &) = nullptr;
    void (*clear)(TBusinessObject &) = nullptr;
    IBusinessObject *(*object)(const TBusinessObject &) = nullptr; // for objects that the property holds

    bool Writable() const { return parse != nullptr; }
};

// Splits what a property is made of, a data member or a getter, into class and value type.
template <class T>
struct PropertyMember;
template <class C, class T>
struct PropertyMember<T C::*> {
    using Class = C;
    using Type = T;
};
template <class C, class T>
struct PropertyMember<T (C::*)() const> {
    using Class = C;
    using Type = std::remove_cvref_t<T>;
};

// The owner is a template argument of its own wherever a member is one: without it gcc gives classes of
// the same name in unnamed namespaces one common function.
template <auto Member>
using PropertyOwner = typename PropertyMember<decltype(Member)>::Class;

// The published properties of a class, the ancestors' first. A class builds its table once:
//
//   static const auto table = PropertyTable(TBusinessObject::BaseProperties())
//                                 .Field<&TRelief::m_jmsxdm>("JMSXDM")
//                                 .Property<&TRelief::Amount, &TRelief::SetAmount>("JMSE")
//                                 .ReadOnly<&TRelief::Caption>("MC")
//                                 .Object<&TRelief::m_person>("NSR");
class PropertyTable {
public:
    template <auto Member, class Owner = PropertyOwner<Member>>
    PropertyTable &Field(const char *name)
    {
        using M = PropertyMember<decltype(Member)>;
        using Kind = PropertyKind<typename M::Type>;
        PropertyInfo info = Read<Member>(name);
        info.parse = [](TBusinessObject &object, const QString &text) {
            static_cast<Owner &>(object).*Member = Kind::Parse(text);
        };
        info.assign = [](TBusinessObject &object, const PropertyValue &value) {
            static_cast<Owner &>(object).*Member = ConvertProperty<typename M::Type>(value);
        };
        info.clear = [](TBusinessObject &object) {
            auto &field = static_cast<Owner &>(object).*Member;
            field = Kind::Cleared(field);
        };
        return Add(std::move(info));
    }

    template <auto Getter, auto Setter, class Owner = PropertyOwner<Getter>>
    PropertyTable &Property(const char *name)
    {
        using M = PropertyMember<decltype(Getter)>;
        using Kind = PropertyKind<typename M::Type>;
        PropertyInfo info = Read<Getter>(name);
        info.parse = [](TBusinessObject &object, const QString &text) {
            (static_cast<Owner &>(object).*Setter)(Kind::Parse(text));
        };
        info.assign = [](TBusinessObject &object, const PropertyValue &value) {
            (static_cast<Owner &>(object).*Setter)(ConvertProperty<typename M::Type>(value));
        };
        info.clear = [](TBusinessObject &object) {
            auto &self = static_cast<Owner &>(object);
            (self.*Setter)(Kind::Cleared(std::invoke(Getter, self)));
        };
        return Add(std::move(info));
    }

    template <auto Getter, class Owner = PropertyOwner<Getter>>
    PropertyTable &ReadOnly(const char *name)
    {
        return Add(Read<Getter>(name));
    }

    // A Ref, pointer or getter of one that leads to another business object.
    template <auto Member, class Owner = PropertyOwner<Member>>
    PropertyTable &Object(const char *name)
    {
        PropertyInfo info;
        info.name = QString::fromUtf8(name);
        info.type = pdtInterface;
        info.object = [](const TBusinessObject &object) -> IBusinessObject * {
            const auto &held = std::invoke(Member, static_cast<const Owner &>(object));
            return held ? As<IBusinessObject>(&*held) : nullptr;
        };
        return Add(std::move(info));
    }

    int Count() const { return static_cast<int>(m_properties.size()); }
    // An index outside the table gives a property without a name, value or type.
    const PropertyInfo &At(int index) const
    {
        static const PropertyInfo none;
        return index >= 0 && index < Count() ? m_properties[static_cast<size_t>(index)] : none;
    }
    // In any letter case; -1 when absent. The first of two equal names counts.
    int IndexOf(QStringView name) const;
    const PropertyInfo *Find(QStringView name) const
    {
        const int index = IndexOf(name);
        return index < 0 ? nullptr : &At(index);
    }

private:
    template <auto Getter, class Owner = PropertyOwner<Getter>>
    static PropertyInfo Read(const char *name)
    {
        using M = PropertyMember<decltype(Getter)>;
        using Kind = PropertyKind<typename M::Type>;
        PropertyInfo info;
        info.name = QString::fromUtf8(name);
        info.type = Kind::Type;
        info.label = Kind::Label;
        info.text = [](const TBusinessObject &object) {
            return Kind::Text(std::invoke(Getter, static_cast<const Owner &>(object)));
        };
        info.value = [](const TBusinessObject &object) {
            return Kind::Value(std::invoke(Getter, static_cast<const Owner &>(object)));
        };
        return info;
    }

    PropertyTable &Add(PropertyInfo info);
    static size_t Hash(QStringView name);

    std::vector<PropertyInfo> m_properties;
    std::vector<short> m_slots; // open addressing, at most half full
};
