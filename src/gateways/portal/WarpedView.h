#pragma once

#include "controls/forms/CustomedViewer.h"

// A page of the host around the view of another module.
class Tfrm_DKDJWarpedCustom final : public Tfrm_CustomedViewer {
    Q_OBJECT

public:
    explicit Tfrm_DKDJWarpedCustom(ViewId view);
    ~Tfrm_DKDJWarpedCustom() override;

    bool CanClose() override;

protected:
    bool event(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    QWidget *Inner() const; // null when it has gone, or has moved to another page
    void Embed(ViewId view);
    void Release();

    ViewId m_view = 0;
};
