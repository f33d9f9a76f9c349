/*
 * Gives access to an object's properties by index or by name, driven by the table its class
 * returns from Properties(). A dotted name is split at its first point: the head finds a held
 * object, and the rest is passed to that object's own method, so paths of any depth resolve step
 * by step. All writing of text ends in SetPropValueByInfo, while AssignFrom and Clear walk the
 * whole table and pass over entries that lack the function they need.
 */
#include "BusinessObject.h"

#include "Error.h"

#include <cxxabi.h>

namespace {

struct Path {
    // Points into the name given to Split, so that string must outlive the Path. The rest is a
    // copy, because it is handed on as a QString.
    QStringView head;
    QString rest;
};

std::optional<Path> Split(const QString &name)
{
    const qsizetype point = name.indexOf(QLatin1Char('.'));
    if (point < 0)
        return std::nullopt;
    // "A.B.C" gives head "A" and rest "B.C"; the object held under A then splits "B.C" in turn.
    return Path{QStringView(name).first(point), name.mid(point + 1)};
}

// The object that a path's head leads to; null when the head names none.
IBusinessObject *Held(const TBusinessObject &owner, const Path &path)
{
    const PropertyInfo *property = owner.Properties().Find(path.head);
    return property && property->object ? property->object(owner) : nullptr;
}

} // namespace

const PropertyTable &TBusinessObject::BaseProperties()
{
    // Built once and shared; derived classes copy it and add their own fields to the copy.
    static const PropertyTable empty;
    return empty;
}

QString TBusinessObject::ClassName() const
{
    int status = 0;
    // The demangled name is allocated with malloc, hence std::free as the deleter. If demangling
    // fails, the raw type name is used below.
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, &status), &std::free);
    // Keeps what follows the last "::", so "a::b::TItem" becomes "TItem".
    return QString::fromUtf8(status == 0 ? name.get() : typeid(*this).name()).section(QStringLiteral("::"), -1);
}

TPropDataType TBusinessObject::GetPropDataTypeByName(const QString &name) const
{
    if (const auto path = Split(name)) {
        const IBusinessObject *held = Held(*this, *path);
        return held ? held->GetPropDataTypeByName(path->rest) : pdtUnknown;
    }
    const PropertyInfo *property = Properties().Find(name);
    return property ? property->type : pdtUnknown;
}

QString TBusinessObject::GetPropValue(int index) const
{
    return Text(Properties().At(index));
}

QString TBusinessObject::GetPropValueByName(const QString &name) const
{
    if (const auto path = Split(name)) {
        const IBusinessObject *held = Held(*this, *path);
        return held ? held->GetPropValueByName(path->rest) : QString();
    }
    const PropertyInfo *property = Properties().Find(name);
    if (!property)
        return {};
    // A known property without a text form raises here, whereas GetPropValue gives an empty string
    // for the same one. An unknown name gives an empty string too.
    if (!property->text)
        throw ConvertError(QStringLiteral("Invalid property type: %1").arg(name));
    return property->text(*this);
}

void TBusinessObject::SetPropValue(int index, const QString &text)
{
    SetPropValueByInfo(Properties().At(index), text);
}

void TBusinessObject::SetPropValueByName(const QString &name, const QString &text)
{
    // An unknown name, or a path whose head leads to no object, is ignored without an error;
    // callers who need to know must ask HasProperty first.
    if (const auto path = Split(name)) {
        if (IBusinessObject *held = Held(*this, *path))
            held->SetPropValueByName(path->rest, text);
    } else if (const PropertyInfo *property = Properties().Find(name)) {
        SetPropValueByInfo(*property, text);
    }
}

void TBusinessObject::SetPropValueByInfo(const PropertyInfo &property, const QString &text)
{
    // Writing to a read-only property does nothing and raises nothing.
    if (!property.Writable())
        return;
    const auto qualified = [&] { return ClassName() + QLatin1Char('.') + property.name; };
    const auto wrongFormat = [&] {
        return QStringLiteral("给[%1]属性赋值异常，[%2]不是正确的%3数据格式。")
            .arg(qualified(), text, QString::fromUtf8(property.label));
    };
    // Range and format errors keep their type, so callers can still tell them apart, but get a
    // message with class, property and text. Anything else becomes a plain Error. The messages are
    // built only on failure.
    try {
        property.parse(*this, text);
    } catch (const RangeError &) {
        throw RangeError(QStringLiteral("给[%1]属性赋值异常，[%2]数据过大或者过小。").arg(qualified(), text));
    } catch (const ConvertError &) {
        throw ConvertError(wrongFormat());
    } catch (const std::exception &) {
        throw Error(wrongFormat());
    }
}

void TBusinessObject::AssignFrom(IBusinessObject *source)
{
    const auto *other = As<TBusinessObject>(source);
    if (!other)
        return;
    const PropertyTable &properties = Properties();
    for (int index = 0; index < properties.Count(); ++index) {
        const PropertyInfo &target = properties.At(index);
        if (!target.assign)
            continue;
        // Properties are matched by name, not by index, so the two classes may differ; one that
        // the source lacks keeps its present value. If an assign raises, the properties before it
        // stay assigned.
        if (const PropertyInfo *origin = other->Properties().Find(target.name); origin && origin->value)
            target.assign(*this, origin->value(*other));
    }
}

void TBusinessObject::Clear()
{
    // Covers only what is in the table; the tag text is kept, as it is in AssignFrom.
    const PropertyTable &properties = Properties();
    for (int index = 0; index < properties.Count(); ++index) {
        if (properties.At(index).clear)
            properties.At(index).clear(*this);
    }
}

bool TBusinessObject::HasProperty(const QString &name) const
{
    if (const auto path = Split(name)) {
        const IBusinessObject *held = Held(*this, *path);
        return held && held->HasProperty(path->rest);
    }
    return Properties().Find(name) != nullptr;
}
