#pragma once

#include "BusinessObject.h"
#include "interfaces/frame/IColumnInfos.h"

#include <QHash>

class TColumnInfos final : public TBusinessObject, public IColumnInfos {
public:
    int GetCount() const override { return static_cast<int>(m_columns.size()); }
    IColumnInfo *Items(int index) const override { return m_columns[Checked(index)].Get(); }
    void Put(int index, IColumnInfo *column) override;
    bool Init(const QString &fileName) override;
    void Clear() override;
    void Delete(int index) override;
    void Exchange(int index1, int index2) override;
    IColumnInfo *First() const override { return Items(0); }
    int IndexOf(const IColumnInfo *column) const override;
    int IndexOfCaption(const QString &caption) override { return Indexes().byCaption.value(caption, -1); }
    int IndexOfPropName(const QString &propName) override { return Indexes().byPropName.value(propName, -1); }
    int IndexOfFieldName(const QString &fieldName) override { return Indexes().byFieldName.value(fieldName, -1); }
    QString CaptionOfPropName(const QString &propName) override;
    QString FieldNameOfPropName(const QString &propName) override;
    QString PropNameOfCaption(const QString &caption) override;
    QString FieldNameOfCaption(const QString &caption) override;
    QString PropNameOfFieldName(const QString &fieldName) override;
    QString CaptionOfFieldName(const QString &fieldName) override;
    int Add(IColumnInfo *column) override;
    void Insert(int index, IColumnInfo *column) override;
    IColumnInfo *Last() const override { return Items(GetCount() - 1); }
    int Remove(const IColumnInfo *column) override;
    void Assign(const IColumnInfos *source) override;

private:
    struct Index {
        QHash<QString, int> byCaption;
        QHash<QString, int> byPropName;
        QHash<QString, int> byFieldName;
    };

    size_t Checked(int index) const;
    const Index &Indexes();
    QString Value(int index, QString (IColumnInfo::*value)() const) const;
    void Load(const QByteArray &xml);

    std::vector<Ref<IColumnInfo>> m_columns;
    std::optional<Index> m_index; // dropped by every change
};
