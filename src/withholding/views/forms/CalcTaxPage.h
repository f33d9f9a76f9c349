#pragma once

#include "controls/grid/GridLayout.h"
#include "income/views/StepPage.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/withholding/IYKYJCalcItem.h"

#include <QTimer>

#include <memory>

namespace Ui {
class CalcTaxPage;
}

struct TaxItemGroup;

// Computes the tax of the month whenever it opens, and shows how that of each person comes about. A declared month can
// only be looked at.
class TCalcTaxPage final : public TStepPage {
    Q_OBJECT

public:
    TCalcTaxPage(ViewId declaration, QWidget *parent);
    ~TCalcTaxPage() override;

    void Enter(bool byUser) override;
    bool UpdateCurrentModule() override;

private:
    void BuildGrid();
    void Open();
    void OfferLists();
    void ShowList();
    void LoadRows();
    void Filter();
    void SortRows();
    void ShowPage(bool first);
    void ShowTotals();
    void ShowListTotals();

    void CalculateMonth();
    void Recalculate(const QStringList &persons, const QString &params);
    void RecalculateByChoice(bool selected);
    enum TDownload { Failed, Done, DoneWithMessage };
    TDownload Download(bool asks); // the tax authority
    bool IsJanuary() const;
    bool Calculate(const QStringList &persons, const QString &sdxm, const QString &params, TDownload download);
    void Store();
    void OfferRecalculation();
    void Export();
    QStringList SelectedPersons() const;

    std::unique_ptr<Ui::CalcTaxPage> m_ui;
    ViewId m_declaration;
    TVSTGridViewer *m_grid;
    std::unique_ptr<TVSTLayout> m_layout; // of the list shown
    const TaxItemGroup *m_list = nullptr;
    QString m_loadedVersion; // of the data that m_loaded shows
    Ref<IYKYJCalcItems> m_loaded;
    Ref<IYKYJCalcItems> m_filtered;
    Ref<IYKYJCalcItems> m_page;
    Ref<IPageInfo> m_pages;
    QTimer m_open; // once the page is on the screen
    bool m_declared = false;
    bool m_amending = false; // while a later month is declared
    bool m_isOutdated = false; // the tax of some rows that are shown
    QString m_told; // of earlier months
    bool m_byUser = true;
    bool m_busy = false;
};
