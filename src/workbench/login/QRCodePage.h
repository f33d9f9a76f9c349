#pragma once

#include "LoginPage.h"
#include "QRCodeQueryThread.h"

#include <QTimer>

// A person logs in by scanning a code with the tax authority's app.
class TQRCodePage final : public TLoginPage {
    Q_OBJECT

public:
    TQRCodePage();

    // Coming back finds the same code as long as it holds.
    void Enter(IKjywrInfo *company) override;

signals:
    void AccountWanted();

protected:
    void hideEvent(QHideEvent *event) override;

private:
    void Start();
    void ShowCode(const QByteArray &picture);
    void AllowRefresh(bool allowed);
    void End(int outcome);

    std::unique_ptr<TQRCodeQueryThread> m_thread; // null when there is no valid code
    QToolButton *m_picture;
    QTimer m_retry; // until there is a network
    bool m_toldFailure = false; // since the last code
};
