#pragma once

#include "frame/InterfacedObject.h"
#include "frame/PropertyTable.h"
#include "income/Export.h"
#include "interfaces/income/IIncomeRows.h"

#include <QHash>

#include <vector>

// What stands in place of amounts that have still to be calculated.
inline const QString ToCalculate = QStringLiteral("待计算");

// The list of income rows. It may stand for rows of an open query, which it makes as far as somebody reads.
class INCOME_API TIncomeRows : public TInterfacedObject, public virtual IIncomeRows {
public:
    // What is still to be read: Next gives the rows one after the other and raises on failure.
    struct Source : virtual IInterface {
        virtual int Remaining() const = 0;
        virtual Ref<IIncomeRow> Next() = 0;
        virtual std::optional<Money> Sum(const QString &property) = 0; // of all its rows, where it can tell
        // The values of a property in what is still to be read, where it can tell.
        virtual std::optional<std::vector<PropertyValue>> Values(const PropertyInfo &property) = 0;
        // From now on Next gives these rows and those that are still to be read, in that order: places among them all.
        virtual void Arrange(std::vector<Ref<IIncomeRow>> made, const std::vector<size_t> &order) = 0;
    };
    void Open(Source *source, int pageSize, Money totalSRE, Money totalYBTSE);

    // Of all rows, made or not; nothing for what is no number.
    std::optional<Money> Sum(const QString &property) const;

    IInterface *Get(int index) const override { return GetTaxItem(index); }
    int GetCount() const override;
    ChangeHandler GetOnChange() const override { return m_onChange; }
    void SetOnChange(ChangeHandler handler) override { m_onChange = std::move(handler); }
    void Put(int index, IInterface *item) override;
    void Clear() override;
    void Delete(int index) override;
    void Exchange(int index1, int index2) override;
    int Add(IInterface *item) override;

    IIncomeRow *GetTaxItem(int index) const override;
    Money TotalSRE() override;
    Money TotalYBTSE() override;
    QString ListText() const override { return m_listText; }
    void PutTaxItem(int index, IIncomeRow *row) override;
    void SetIsUnique(bool value) override;
    void SetListText(const QString &value) override { m_listText = value; }
    int IndexOf(const IIncomeRow *row) const override;
    int IndexOfWYID(const QString &id) override;
    int IndexOfNSRID(const QString &nsrid) override;
    int FindSDXM(const QString &sdxm, int skip) const override;
    int FindNsrSDXM(const QString &nsrid, const QString &sdxm, int skip) const override;
    int AddTaxItem(IIncomeRow *row) override;
    void InsertTaxItem(int index, IIncomeRow *row) override;
    int Remove(const IIncomeRow *row) override;
    ResultCode SortBy(const QString &propName, bool ascending) override;

private:
    struct Entry {
        QString key;
        Ref<IIncomeRow> row;
    };
    struct Index {
        QHash<QString, int> ids;
        QHash<QString, int> persons;
        Money totalSRE;
        Money totalYBTSE;
    };

    void Fetch(int count) const; // makes rows until there are that many
    size_t Checked(int index) const;
    void Place(int index, IIncomeRow *row);
    const Index &Indexes();
    void Note(int position) const; // an appended row in the index
    void Count(const IIncomeRow &row, int sign); // in the totals of the source
    void Changed(const Ref<IIncomeRow> &row, ItemChange change) const;
    template <class Matches>
    int Find(int skip, Matches matches) const;

    mutable std::vector<Entry> m_entries;
    mutable Ref<Source> m_source;
    int m_pageSize = 0;
    mutable std::optional<Index> m_index; // of the rows made so far, dropped by changes other than appending
    std::optional<std::pair<Money, Money>> m_sourceTotals; // of all rows of the source, made or not
    bool m_isUnique = true;
    QString m_listText;
    ChangeHandler m_onChange;
};
