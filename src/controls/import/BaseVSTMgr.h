#pragma once

#include "controls/Export.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IPageInfo.h"

#include <QHash>

#include <memory>

class TVSTGridViewer;
struct TVSTCell;

// Shows imported rows with their cells as they stood in the sheet, page by page. Cells that are wrong are marked, and
// what is wrong, or worth a look, stands at the beginning of the row.
class CONTROLS_API TBaseVSTMgr {
public:
    // The columns are those of the import, in its order. Null for a list whose rows don't come from a sheet.
    static std::unique_ptr<TBaseVSTMgr> CreateBaseVSTMgr(IItems *items, const IColumnInfos *columns);
    ~TBaseVSTMgr();
    // What was found in the rows, one a line: "第3行 王芳：...". Hints too, which keep no row from being saved.
    static QStringList FindingsOf(const IItems &items);

    void AttachGrid(TVSTGridViewer *grid);
    void LoadPage();
    IPageInfo *GetPageInfo() const { return m_pages.Get(); }
    IColumnInfos *GetColumnInfos() const { return m_columns.Get(); }
    IItems *GetItems() const { return m_items.Get(); }
    int GetCount() const { return m_items->GetCount(); }

private:
    struct Kind;
    struct Finding;
    struct Line;

    TBaseVSTMgr(const Kind &kind, IItems *items, const IColumnInfos *columns);
    static const Kind *KindOf(const IItems *items);
    const Line &Read(IInterface *row);
    QString Shown(int column, const QHash<int, QString> &cells) const;
    const Finding *FindingAt(const TVSTCell &cell);

    const Kind &m_kind;
    Ref<IItems> m_items;
    Ref<IColumnInfos> m_columns;
    Ref<IPageInfo> m_pages;
    TVSTGridViewer *m_grid = nullptr;
    std::unique_ptr<Line> m_line; // of the row read last: a grid paints row by row
};
