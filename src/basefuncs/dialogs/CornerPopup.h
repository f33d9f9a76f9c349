#pragma once

#include "platform/system/ViewMessages.h"

#include <QFrame>
#include <QTimer>

#include <vector>

class QLabel;
class QPushButton;
class QVariantAnimation;

// To the view that queued a notice, with the notice's own number: the user wants to see it.
constexpr int vmViewNotice = 9034;

// Notices in the corner of the main window, one at a time and the latest first. They never take the focus from
// what the user is typing.
class TfrmCornerPopup final : public QFrame {
    Q_OBJECT

public:
    // In the main window; null while there is none.
    static TfrmCornerPopup *Current();

    // Without a view the notice opens in a window of its own. It goes by itself after so many seconds, if any.
    void AddItem(ViewId view, int parameter, const QString &title, const QString &content, int seconds, int width = 0,
                 int height = 0);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override; // of the main window
    void mousePressEvent(QMouseEvent *event) override;

private:
    struct Notice {
        ViewId view;
        int parameter;
        QString title;
        QString content;
        int seconds;
    };

    explicit TfrmCornerPopup(QWidget *window);

    void ShowItem(size_t index);
    void CloseCurrent(bool ignored);
    void CloseAll();
    void CountDown();
    void Place();

    std::vector<Notice> m_notices;
    size_t m_shown = 0;
    int m_seconds = 0;
    QSize m_size;
    QTimer m_second;
    QVariantAnimation *m_slide;
    QLabel *m_title;
    QLabel *m_content;
    QPushButton *m_ignore;
};

// "消息提醒": a notice in a window of its own.
void ShowPopupMessage(const QString &title, const QString &content);
