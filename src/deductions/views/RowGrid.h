#pragma once

#include "KindForm.h"
#include "controls/grid/EditLink.h"
#include "deductions/common/Kinds.h"
#include "interfaces/deductions/IKRV_ZXFJKC_Manager.h"

#include <span>

class QLabel;
class TKRVSpeedButton;

// What a column of deduction rows shows and when its cells can be changed.
struct TRowColumn {
    enum Show {
        Text,
        Code, // the name of a code
        Ratio, // a percentage of 50 or 100
        Amount,
        Day,
        MonthStart, // a month that stands for its first day
        MonthEnd,
        Address, // four codes
        Line, // the row's number; this and the following are never edited
        Source,
        Identity,
        State,
        Changed,
    };
    enum Condition {
        Never,
        Always,
        NotVerified, // as long as the tax authority hasn't confirmed who it is
        NotFromCard, // an identity card tells it
        WithChoice, // NotVerified, and the document leaves a choice of countries
        Unnamed, // a document of another kind
        OfPerson, // the lessor is no organisation
    };

    const char *caption;
    int width;
    const char *property;
    Show show = Text;
    Condition condition = Never;
    CodeList list = CodeList::None; // when it isn't the usual one of the column
    bool canBeEmptied = true;
};

// Columns that most kinds have.
namespace RowColumns {

using enum TRowColumn::Show;
using enum TRowColumn::Condition;

inline constexpr TRowColumn Number = {"序号", 40, "", Line};
inline constexpr TRowColumn IdentityState = {"身份验证状态", 100, "YZZT", Identity};
inline constexpr TRowColumn CountsFrom = {"扣除有效期起", 110, "KCYXQQ", MonthStart};
inline constexpr TRowColumn CountsTo = {"扣除有效期止", 110, "KCYXQZ", MonthEnd};
inline constexpr TRowColumn Collector = {"采集来源", 160, "CJLY", Source};
inline constexpr TRowColumn LastChange = {"更新日期", 100, "GXSJ", Changed};
inline constexpr TRowColumn Remark = {"备注", 100, "BZ", Text, Unnamed};
inline constexpr TRowColumn ReportState = {"状态", 100, "", State};

constexpr TRowColumn Of(TRowColumn column, int width)
{
    column.width = width;
    return column;
}

} // namespace RowColumns

struct TRowKind {
    TDeductionKind kind;
    std::span<const TRowColumn> columns;
    Ref<IKRV_ZXFJKC_SBMXB> (*newRow)() = nullptr;
    // What a change brings along, before and after the new value has been found good.
    void (*changed)(IKRV_ZXFJKC_SBMXB &row, const QString &property) = nullptr;
    void (*accepted)(IKRV_ZXFJKC_SBMXB &row, const IKRV_ZXFJKC_SBMXB &before, const QString &property) = nullptr;
    bool isMarked = true; // changes of what was reported are reported too

    const PersonColumns &Person() const { return InfoOf(kind).person; }
    CodeList ListOf(const TRowColumn &column) const
    {
        return column.list == CodeList::None ? ColumnOf(kind, column.property).list : column.list;
    }
};

// A list of rows under a title, with the buttons that add and delete. A cell's value is tried on a copy of its row: the
// row takes it over only when it is in order.
class TRowGrid final : public QWidget {
public:
    TRowGrid(const TRowKind &kind, const QString &title, const char *add, const char *remove);

    std::function<void()> OnChanged;
    std::function<void(const IKRV_ZXFJKC_SBMXB &row, const QString &property)> OnAccepted; // has something to say

    void Show(IKRV_ZXFJKC_SBZB *header, IItems *rows, EditMode mode);
    void Refresh();
    bool EndEdit();
    void TakeFocus();
    bool OpenMissing(); // the first cell that has to be filled; false when there is none

private:
    bool Open(IKRV_ZXFJKC_SBMXB &row, const std::function<bool(const TRowColumn &column)> &isWanted);
    const TRowColumn &ColumnOf(const TVSTCell &cell) const;
    static IKRV_ZXFJKC_SBMXB &RowOf(const TVSTCell &cell) { return *As<IKRV_ZXFJKC_SBMXB>(cell.Row); }
    QString CellText(const TVSTCell &cell) const;
    bool IsOpen(const IKRV_ZXFJKC_SBMXB &row, const TRowColumn &column) const;
    std::unique_ptr<TVSTEditLink> NewEditor(const TVSTCell &cell) const;
    bool TakeValue(const TVSTCell &cell, const QString &value);
    void TakeDocument(IKRV_ZXFJKC_SBMXB &row, const QString &property) const;
    void Refuse(const TVSTCell &cell, const QString &reason);
    void Add();
    void Delete();

    const TRowKind &m_kind;
    TVSTGridViewer *m_grid;
    TKRVSpeedButton *m_add;
    TKRVSpeedButton *m_delete;
    IKRV_ZXFJKC_SBZB *m_header = nullptr;
    IItems *m_rows = nullptr;
    EditMode m_mode = EditMode::Browse;
};

// The usual tab: one or two lists of a header.
class TGridForm : public TKindForm {
public:
    struct List {
        const TRowKind *kind;
        const char *title;
        const char *add = "btnAdd", *remove = "btnDelete";
    };
    TGridForm(DeductionGroup group, IKRV_ZXFJKC_Manager *manager, std::initializer_list<List> lists);

    bool Leave() override;
    void WriteBack(IKRV_ZXFJKC_ZRRXXItem &item) override;
    void TakeFocus() override { m_grids.front()->TakeFocus(); }
    bool OpenMissing() override { return std::ranges::any_of(m_grids, &TRowGrid::OpenMissing); }

protected:
    void Load(IKRV_ZXFJKC_ZRRXXItem &item) override;
    void Refresh() override;
    IKRV_ZXFJKC_SBZB &Header() const { return *m_header; }
    const std::vector<TRowGrid *> &Grids() const { return m_grids; }

private:
    const DeductionGroup m_group;
    IKRV_ZXFJKC_Manager *const m_manager;
    Ref<IKRV_ZXFJKC_SBZB> m_header;
    std::vector<TRowGrid *> m_grids;
};
