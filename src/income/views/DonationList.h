#pragma once

#include "ScheduleList.h"

#include <QTimer>

class Tfra_JZQKEdit;

// The persons who deduct donations in the month, and the donations behind the deduction. The sender is told when
// something was changed.
class Tfrm_QtfbJZQKFB final : public Tfrm_QtfbBase {
    Q_OBJECT

public:
    explicit Tfrm_QtfbJZQKFB(ViewId sender);
    ~Tfrm_QtfbJZQKFB() override;

    bool CanClose() override;

protected:
    void showEvent(QShowEvent *event) override;
    QString DoGetCellText(const TVSTCell &cell) const override;
    void Search() override;

private:
    void Load();
    void Edit(IBusinessObject *row);
    void DoBackList(bool refresh);

    ViewId m_sender;
    QTimer m_tmrInit;
    Tfra_JZQKEdit *m_edit = nullptr;
    bool m_editable = false;
    bool m_changed = false;
};

// Shows whose donations no income row deducts, and offers to delete them. True when they were deleted.
bool ShowJZQKErrorInfo(const QString &month);
