#pragma once

#include "GridViewer.h"

#include <QDate>
#include <QPointer>

class TIntelligentSearch;
class TKRVComboBox;

// One edit of one cell. This one shows the cell's text to select and copy; it changes nothing. Forms derive
// links that save what was typed:
//
//   bool TRowEditLink::EndEdit()
//   {
//       return GetEditorText() == CellText() || m_manager->Save(Cell().Row, GetEditorText());
//   }
class CONTROLS_API TVSTEditLink {
public:
    TVSTEditLink() = default;
    virtual ~TVSTEditLink();
    Q_DISABLE_COPY_MOVE(TVSTEditLink)

    const TVSTCell &Cell() const { return m_cell; }
    TVSTGridViewer *Grid() const { return m_grid; }
    const TVSTColumn &Column() const;
    QWidget *Editor() const { return m_editor; }
    QString CellText() const { return m_grid->CellText(m_cell); }

    // Makes the control; null refuses the edit.
    virtual QWidget *PrepareEdit(QWidget *parent);
    virtual void BeginEdit(); // it is in its place
    virtual bool EndEdit(); // false keeps the editor open
    virtual void AfterEdit() { } // the text was taken over and the editor is gone
    virtual QString GetEditorText() const;

protected:
    // The one-line field of a cell: its alignment, its text.
    class TKRVEdit *NewEdit(QWidget *parent) const;

private:
    friend class TVSTEditing;
    TVSTGridViewer *m_grid = nullptr;
    TVSTCell m_cell;
    Ref<IBusinessObject> m_row; // lives on when the grid gets new rows meanwhile
    QPointer<QWidget> m_editor;
};

enum TVSTEditorType {
    etText = 0,
    etAmount = 1, // two decimals
    etRate = 2, // six decimals
    etPlainDate = 3,
    etList = 4,
    etCustom = 5, // PrepareEdit of a derived link
    etWideText = 6,
    etSearch = 7,
    etDate = 8,
    etMonthStart = 9, // shows a month, gives its first day
    etMonthEnd = 10, // its last day
};

// An editor by type. What was entered goes to OnNewText of the grid, or else into the property.
//
//   grid->OnCreateEditor = [](const TVSTCell &cell) { return std::make_unique<TPropertyEditLink>(etAmount); };
class CONTROLS_API TPropertyEditLink : public TVSTEditLink {
public:
    using Handler = std::function<void(TPropertyEditLink &link)>;

    explicit TPropertyEditLink(TVSTEditorType type) : m_type(type) { }

    Handler OnEditorCreated;
    std::function<void(TKRVComboBox &list, const TVSTCell &cell)> OnComboPopup; // fills the list
    std::function<void(TIntelligentSearch &box, const TVSTCell &cell)> OnSearchPopup;
    std::function<bool(const QDate &date)> OnSelectDate; // may refuse a day
    Handler OnEndEdit; // the text has been taken over
    Handler OnAfterEdit; // and the editor is gone

    virtual bool IsReadOnly() const { return false; } // true refuses the edit
    QWidget *PrepareEdit(QWidget *parent) override;
    void BeginEdit() override;
    bool EndEdit() override;
    void AfterEdit() override;
    QString GetEditorText() const override;

private:
    TVSTEditorType m_type;
};

// Of a month written "yyyy-MM".
CONTROLS_API QDateTime MonthStartDate(const QString &month);
CONTROLS_API QDateTime MonthEndDate(const QString &month);
