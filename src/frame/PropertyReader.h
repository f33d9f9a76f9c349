#pragma once

#include "BusinessObject.h"

#include <memory>
#include <optional>

// Steps from an interface to the business object behind it. Items of one list are mostly of one class, where
// the step is always the same.
class ObjectFinder {
public:
    TBusinessObject *operator()(IInterface *item);

private:
    const std::type_info *m_class = nullptr;
    std::optional<ptrdiff_t> m_step;
};

// Reads one property, given by name or by path, of object after object. It is looked up once for each class.
class PropertyReader {
public:
    explicit PropertyReader(const QString &name);

    struct Place {
        const TBusinessObject *object = nullptr;
        const PropertyInfo *property = nullptr; // null when there is none
    };
    Place Find(const TBusinessObject &object);

    PropertyValue Value(const TBusinessObject &object); // monostate when there is none or it has no value
    QString Text(const TBusinessObject &object);

private:
    QString m_name; // up to the first point
    std::unique_ptr<PropertyReader> m_rest; // what stands behind it
    ObjectFinder m_held;
    const PropertyTable *m_table = nullptr;
    const PropertyInfo *m_property = nullptr;
};
