#pragma once

#include "GridViewer.h"
#include "frame/PropertyReader.h"

#include <QAbstractItemModel>
#include <QHash>

// Reads one column of a grid through its value object.
class TVSTColumnReader {
public:
    TVSTColumnReader(IPropValueObject *values, const QString &property);

    PropertyValue Value(TBusinessObject &row);
    QString Text(TBusinessObject &row);
    double Number(TBusinessObject &row); // raises when the value is none
    PropertyValue Comparable(TBusinessObject &row); // a number or a date wherever the text is one

private:
    enum Kind { Plain, Texts, Other };

    Ref<IPropValueObject> m_values;
    QString m_property;
    Kind m_kind;
    PropertyReader m_reader;
};

// The rows of a grid in the order shown.
class TVSTModel final : public QAbstractItemModel {
    Q_OBJECT

public:
    struct Node {
        Ref<TBusinessObject> object;
        Node *parent = nullptr;
        int row = 0;
        bool loaded = false; // its children are known
        bool checked = false; // where the marks are the form's own
        std::vector<Node *> children;
    };

    explicit TVSTModel(TVSTGridViewer &grid) : m_grid(grid) { }

    void SetValueObject(const Ref<IPropValueObject> &values);
    IPropValueObject *ValueObject() const { return m_values.Get(); }
    void SetRowHeight(int height) { m_rowHeight = height; }
    void ResetColumns();
    template <class At>
    void SetRows(int count, At &&at)
    {
        beginResetModel();
        Clear();
        m_root.children.reserve(static_cast<size_t>(count));
        for (int index = 0; index < count; ++index)
            Append(m_root, at(index));
        endResetModel();
    }
    // Sorts the top-level rows; false when the column has nothing to sort by.
    bool Sort(int column, bool ascending);

    int Count() const { return static_cast<int>(m_root.children.size()); }
    Node *At(int index) const;
    static Node *NodeOf(const QModelIndex &index) { return static_cast<Node *>(index.internalPointer()); }
    QModelIndex IndexOf(const IBusinessObject *row) const; // of a top-level row
    TVSTCell Cell(const QModelIndex &index) const;
    QString Text(const TVSTCell &cell) const; // without OnGetText
    TVSTColumnReader Reader(int column) const;

    QModelIndex index(int row, int column, const QModelIndex &parent = {}) const override;
    QModelIndex parent(const QModelIndex &index) const override;
    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    bool hasChildren(const QModelIndex &parent = {}) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    void Clear();
    void Append(Node &parent, IInterface *row);
    Node &Loaded(const QModelIndex &parent) const;

    TVSTGridViewer &m_grid;
    Ref<IPropValueObject> m_values;
    mutable std::vector<TVSTColumnReader> m_readers;
    int m_columns = 0; // as many as the header shows, whatever the form does to its list meanwhile
    int m_rowHeight = 20;
    ObjectFinder m_object;
    std::deque<Node> m_nodes;
    Node m_root;
    mutable QHash<const IBusinessObject *, const Node *> m_byRow; // made when a row is looked up
};
