#pragma once

#include "VstUtils.h"
#include "interfaces/globals/IColumnSetManager.h"

// The columns of a list as its users arrange them: which ones, in what order, how wide, with which totals, and
// how the rows are sorted. All of it is stored under the key, mostly the caption of the list.
//
//   m_layout = std::make_unique<TVSTLayout>(m_grid, manager->GetItemCaption());
//   m_layout->OnSort = [this] { ShowRows(); };            sort by StoredSort, then grid->SetRows
//   m_layout->Load(manager->GetColumnInfos());            makes columns and footers
//   connect(btnColumns, &QPushButton::clicked, [this] { m_layout->Choose(); });
class CONTROLS_API TVSTLayout {
public:
    TVSTLayout(TVSTGridViewer *grid, const QString &key);
    ~TVSTLayout();
    Q_DISABLE_COPY_MOVE(TVSTLayout)

    TVstUtils::ColumnCallback OnColumn; // last touches on a column
    // The user chose another order; without it the grid sorts what it shows. To be set before Load.
    std::function<void()> OnSort;

    void Load(const IColumnInfos *definitions);
    bool Choose(); // asks the user; true when the columns changed
    TSortDirection StoredSort(QString &propName) const;
    IColumnInfos *Columns() const { return m_columns.Get(); } // in the user's order

private:
    void Build();
    void Sorted(const TVSTColumn &column, bool ascending);

    TVSTGridViewer *m_grid;
    QString m_key;
    Ref<IColumnInfos> m_definitions;
    Ref<IColumnInfos> m_columns;
    QMetaObject::Connection m_resized;
};
