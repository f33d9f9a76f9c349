#pragma once

#include "controls/forms/CustomedViewer.h"
#include "interfaces/deductions/IKRV_ZXFJKC_ZrrXXManager.h"

class QBoxLayout;
class QCheckBox;
class QLabel;
class TKRVCheckBox;
class TKRVEdit;
class TKRVSpeedButton;
class TPageLine;
class TPopControl;
class TVSTGridViewer;
struct TVSTCell;

// The persons whose special additional deductions of the year are on record, with what can be done with them.
class TfrmZXFJKCMgrView final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    TfrmZXFJKCMgrView();

protected:
    void showEvent(QShowEvent *event) override;

private:
    using Handler = void (TfrmZXFJKCMgrView::*)();
    void Run(const char *operation, Handler handler);
    template <class Button>
    Button *AddButton(QBoxLayout &line, const char *name, const char *caption, Handler handler = nullptr);
    void OnChoice(TPopControl *menu, std::initializer_list<std::tuple<const char *, const char *, Handler>> entries);
    void BuildMenu(QBoxLayout &layout);
    void BuildSearch(QBoxLayout &layout);
    void BuildGrid();

    void FirstLoad();
    void Reload();
    void LoadData();
    void ShowGridData(bool firstPage);
    void DoNDQR();
    void ClearSearch();
    void ShowReason(const TVSTCell &cell);
    Ref<IItems> Selected() const; // a new list
    Ref<IItems> SelectedOrAll() const;

    void Add();
    void Edit(const TVSTCell &cell);
    void Delete();
    void Report();
    void FetchFeedback();
    void DownloadAll();
    void DownloadOne();
    void CarryOver();
    void ExportSelected();
    void ExportAll();
    void Export(const IItems *persons);
    void Import();
    void DownloadTemplateFile();

    const QString m_year;
    IKRV_ZXFJKC_ZrrXXManager *m_manager;
    TVSTGridViewer *m_grid = nullptr;
    TPageLine *m_pages = nullptr;
    TKRVSpeedButton *m_add = nullptr;
    TKRVEdit *m_number = nullptr, *m_name = nullptr, *m_document = nullptr;
    TKRVCheckBox *m_allStates = nullptr;
    QList<std::pair<int, TKRVCheckBox *>> m_states;
    bool m_loaded = false;
    bool m_asked = false; // about last year's deductions
};
