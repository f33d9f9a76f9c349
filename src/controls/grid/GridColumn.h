#pragma once

#include "controls/Export.h"
#include "frame/PropertyText.h"

#include <QColor>
#include <QCursor>
#include <QFont>

#include <deque>
#include <optional>

enum TVSTSortType { stNumber, stText, stCustom, stNone }; // stCustom asks OnCompare
enum TVSTDisplayType { dtText, dtAmount, dtNumber, dtBoolean }; // dtBoolean shows 是 and 否
enum TVSTSummaryType { smNone, smSum, smMinimum, smMaximum, smCount, smAverage };

// What the footer shows below a column. The format is a pattern for numbers: "0" digit, "#" digit if needed,
// "," grouping, ";" between the patterns of positive, negative and zero; all else stands as it is. So smCount
// with "合计" shows 合计, and with "记录数：0" the count behind the words.
struct CONTROLS_API TVSTFooterColumn {
    TVSTSummaryType SummaryType = smNone; // shows "--"
    QString DisplayFormat;
    Qt::Alignment Alignment = Qt::AlignLeft;

    QString FormatValue(const PropertyValue &value) const;
};

struct TVSTColumn {
    QString Caption; // "group|caption" stands below a group that it shares with its neighbours
    QString PropName; // without one the cells are empty, unless OnGetText fills them
    int Width = 120;
    Qt::Alignment Alignment = Qt::AlignLeft;
    bool Fixed = false; // stays at the left; only an unbroken run from the first column on
    bool Visible = true;
    bool Editable = false; // in a grid that is editable
    bool Links = false; // its words, with two spaces between them, can be clicked; "--" can't
    TVSTSortType SortType = stNumber;
    TVSTDisplayType DisplayType = dtText;
    TVSTFooterColumn Footer;
    QString Tag;
    bool SettingFlag = false; // not offered for batch changes
    QColor Color; // of the cells, when set
    std::optional<QFont> Font;
    Qt::CursorShape Cursor = Qt::ArrowCursor;
    Ref<IInterface> Data; // the owner's
};

// Of a list that its page fills itself.
inline TVSTColumn PlainColumn(const char *caption, int width, Qt::Alignment alignment = Qt::AlignLeft)
{
    return {.Caption = QString::fromUtf8(caption), .Width = width, .Alignment = alignment, .SortType = stNone};
}

// A reference to a column holds until the columns are cleared.
class CONTROLS_API TVSTColumns {
public:
    TVSTColumn &Add(TVSTColumn column = {}) { return m_columns.emplace_back(std::move(column)); }
    void Clear() { m_columns.clear(); }
    int Count() const { return static_cast<int>(m_columns.size()); }
    TVSTColumn *GetItem(int index); // null outside the list
    const TVSTColumn *GetItem(int index) const;
    int IndexOfCaption(const QString &caption) const; // -1 when absent
    int IndexOfPropName(const QString &propName) const; // in any letter case

    auto begin() { return m_columns.begin(); }
    auto end() { return m_columns.end(); }
    auto begin() const { return m_columns.begin(); }
    auto end() const { return m_columns.end(); }

private:
    std::deque<TVSTColumn> m_columns;
};
