#pragma once

#include "controls/forms/CustomedDlg.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/globals/IColumnSetManager.h"

class QCheckBox;
class TVSTGridViewer;

// "显示列设置": which columns a list shows, in what order, and which are totalled.
class CONTROLS_API Tfrm_ColumnSet final : public Tfrm_CustomedDlg {
    Q_OBJECT

public:
    // True when the user saved; the columns are then as he wants them. 重置 goes back to the defaults.
    static bool Execute(IColumnInfos *columns, const QString &key, IColumnInfos *defaults, bool showTotals);

    void reject() override;

private:
    Tfrm_ColumnSet(IColumnInfos *columns, const QString &key, IColumnInfos *defaults, bool showTotals);

    void BuildList(bool showTotals);
    void ShowItems(int current = 0);
    void Toggle(int row, int column);
    void ToggleAll(bool shown);
    void Move(int step);
    void Reset();
    void Save(); // and closes, unless it failed
    void Changed();

    IColumnInfos *m_columns;
    IColumnInfos *m_defaults;
    QString m_key;
    Ref<IColumnSetItems> m_items;
    TVSTGridViewer *m_grid;
    QCheckBox *m_showAll;
    bool m_modified = false;
};
