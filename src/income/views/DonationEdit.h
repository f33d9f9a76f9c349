#pragma once

#include "interfaces/income/IKRV_JZXXManager.h"

#include <QWidget>

#include <functional>
#include <memory>

class TVSTEditLink;
class TVSTGridViewer;
struct TVSTCell;

namespace Ui {
class DonationEdit;
}

// The donations of one person. They are changed in a copy, which the list takes over when it was saved.
class Tfra_JZQKEdit final : public QWidget {
    Q_OBJECT

public:
    Tfra_JZQKEdit();
    ~Tfra_JZQKEdit() override;

    std::function<void(bool refresh)> OnBack;
    std::function<void()> OnSaved;

    void SetEditable(bool editable);
    void Load(IKRV_JZXXSummery *summary);
    bool CanLeave(); // asks for unsaved changes

private:
    enum TLeaving { Stay, Discarded, Saved };

    void CreateGrid();
    void ShowRows(IBusinessObject *selected = nullptr);
    QString GetCellText(const TVSTCell &cell) const;
    bool CanEdit(const TVSTCell &cell) const;
    std::unique_ptr<TVSTEditLink> NewEditor(const TVSTCell &cell) const;
    bool TakeText(const TVSTCell &cell, const QString &text);

    IKRV_JZXXItem *AddRow();
    void DeleteRow(IBusinessObject *row);
    bool Save();
    TLeaving Leave();

    const std::unique_ptr<Ui::DonationEdit> m_ui;
    TVSTGridViewer *m_grid = nullptr;
    Ref<IKRV_JZXXSummery> m_source; // of the list
    Ref<IKRV_JZXXSummery> m_summary;
    bool m_editable = false;
    bool m_modified = false;
};
