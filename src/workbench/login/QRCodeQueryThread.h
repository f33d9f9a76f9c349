#pragma once

#include "interfaces/accounts/IIdentityManager.h"

#include <QThread>

#include <atomic>

// Fetches a code that the tax authority's app can scan, and asks once a second what has become of it.
class TQRCodeQueryThread final : public QThread {
    Q_OBJECT

public:
    enum Outcome { NoCode, Expired, LoggedIn, Refused, Ended, Cancelled };

    explicit TQRCodeQueryThread(const Ref<IIdentityParam> &param);
    ~TQRCodeQueryThread() override;

    IIdentityParam *Login() const { return m_param.Get(); }
    void SetPaused(bool paused) { m_paused = paused; }

signals:
    void CodeFetched(const QByteArray &picture);
    void Over(int outcome);

protected:
    void run() override { m_work(); }

private:
    void FetchAndPoll();
    Outcome Poll();
    void Rest(int milliseconds) const; // ends early with the thread

    const Ref<IIdentityParam> m_param;
    const std::function<void()> m_work;
    std::atomic_bool m_paused = false;
};
