#pragma once

#include "ColumnSetItems.h"

#include <QHash>

class TColumnSetManager final : public TInterfacedObject, public IColumnSetManager {
public:
    Ref<IColumnSetItem> NewItem() override { return MakeRef<TColumnSetItem>(); }
    Ref<IColumnSetItems> NewItems() override { return MakeRef<TColumnSetItems>(); }
    Ref<IColumnSetItems> Load(const QString &key, IColumnInfos *columns) override;
    ResultCode Save(const QString &key, IColumnSetItems *items) override;
    void Apply(const QString &key, IColumnInfos *columns) override;
    Ref<IColumnSetItems> Defaults(IColumnInfos *columns) override;
    IColumnSetItems *Current(const QString &key) override;
    TSortDirection StoredSort(const QString &key, QString &propName) override;

private:
    // A definition and what the user made of it.
    struct Column {
        Ref<IColumnInfo> info;
        Ref<TColumnSetItem> item;
        bool stored = false;
    };

    static std::vector<Ref<TColumnSetItem>> Read(const QString &key);
    static std::vector<Column> Arrange(const QString &key, IColumnInfos *columns);
    static Ref<IColumnSetItems> ListOf(const std::vector<Column> &columns);

    QHash<QString, Ref<IColumnSetItems>> m_current;
};
