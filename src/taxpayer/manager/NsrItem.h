/*
 * Holds one person as a set of members generated from NsrColumns.def, with a getter and a setter
 * per column. The setters run through Store, which ignores equal values, normalises empty dates
 * and counts changes per column once the person is in a list. Those counters are shared by all
 * persons, and TNsrItems compares them to learn that its hashes are stale. Free named texts live
 * beside the columns in m_values and take no part in this.
 */
#pragma once

#include "NsrRules.h"
#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QMap>

class TNsrItem final : public TBusinessObject, public INsrItem {
public:
    // Numbered from 0 in the order of the column list, so ColumnCount, coming last, is the size of
    // s_changes and the bound for loops over columns.
    enum Column {
#define MAIN(Type, Name, ...) Column##Name,
#define FOREIGN MAIN
#include "interfaces/taxpayer/NsrColumns.def"
        ColumnCount
    };

    const PropertyTable &Properties() const override
    {
        return Table();
    }
    static const PropertyTable &Table();
    void AssignFrom(IBusinessObject *source) override;

    // What the tax authority is told of a person; the rest is the company's own affair.
    static constexpr bool IsTold(Column column)
    {
        // A new column counts as told unless it is added here. That decides both IsToldLike and
        // what NsrMerge compares.
        switch (column) {
        case ColumnKJYWRID:
        case ColumnNSRID:
        case ColumnGH:
        case ColumnSBZT:
        case ColumnFKXX:
        case ColumnRZZT:
        case ColumnYHZH_YZZT:
        case ColumnSFBMD:
        case ColumnSJLY:
        case ColumnGXSJ:
        case ColumnSBFS:
            return false;
        default:
            return true;
        }
    }
    bool IsToldLike(const TNsrItem &other) const; // the tax authority would see no difference
    bool IsLike(const TNsrItem &other) const;
    void FillFrom(const TNsrItem &other); // where this one has the values of a new person

#define MAIN(Type, Name, ...)                                                                                          \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return m_##Name;                                                                                               \
    }                                                                                                                  \
    void Set##Name(Argument<Type> value) override                                                                      \
    {                                                                                                                  \
        Store(m_##Name, value, Column##Name);                                                                          \
    }
#define FOREIGN MAIN
#include "interfaces/taxpayer/NsrColumns.def"

    IErrorInfo *ErrorInfo() override;
    bool SFWJR() const override;
    bool IsVirtual() const override;
    QString ErrorText() const override
    {
        // Kept among the named values, so comparing persons or assigning from another one ignores
        // it.
        return GetValue(QStringLiteral("ErrorText"));
    }
    void SetErrorText(const QString &value) override
    {
        SetValue(QStringLiteral("ErrorText"), value);
    }
    QString CellText() const override
    {
        return GetValue(QStringLiteral("CellText"));
    }
    void SetCellText(const QString &value) override
    {
        SetValue(QStringLiteral("CellText"), value);
    }
    QString GetValue(const QString &name) const override
    {
        // An unknown name gives an empty text and adds no entry.
        return m_values.value(name);
    }
    void SetValue(const QString &name, const QString &value) override
    {
        m_values[name] = value;
    }
    ResultCode VerifyByParams(QString &question, const QString &parameters) override;
    void DeriveFromProp(const QString &column) override;
    int CheckZZLXGJ(const QString &zzlx, const QString &gj) const override;

    // Lists hash their persons by some columns. These tell how often a column has changed in persons that are in
    // a list, so that a list knows when to hash anew.
    static quint64 Changes(Column column)
    {
        // Counts over all listed persons, so a change in one list makes other lists hash anew too.
        // That costs time but gives no wrong result.
        return s_changes[column];
    }
    void Listed()
    {
        // Isn't taken back when a person leaves a list; his later changes then cause at most a
        // needless rehash.
        m_listed = true;
    }

private:
    template <class T>
    void Store(T &member, const T &value, Column column)
    {
        // An invalid date is stored as ClearedDate, by a second call that also does the counting.
        // If the member is cleared already, nothing happens.
        if constexpr (std::is_same_v<T, QDate>) {
            if (!value.isValid() && member != PropertyText::ClearedDate)
                return Store(member, PropertyText::ClearedDate, column);
            if (!value.isValid())
                return;
        }
        // Without this, assigning a like person would raise the counters and make the lists hash
        // again for nothing.
        if (member == value)
            return;
        member = value;
        // Adds 1 for a listed person and 0 otherwise, so filling persons before they enter a list
        // leaves the hashes valid.
        s_changes[column] += m_listed;
    }

    static inline quint64 s_changes[ColumnCount] = {};

// The default from the column list stands in braces; without one the member is value-initialised,
// a number to 0 for example.
#define MAIN(Type, Name, ...) Type m_##Name{__VA_ARGS__};
#define FOREIGN MAIN
#include "interfaces/taxpayer/NsrColumns.def"
    bool m_listed = false;
    Ref<IErrorInfo> m_error; // made when it is needed: most persons are never verified
    QMap<QString, QString> m_values;
};
