#pragma once

#include "frame/Log.h"
#include "frame/services/HostKit.h"
#include "platform/system/ViewMessages.h"

#include <QApplication>
#include <QKeyEvent>

// A fault in a handler costs that one step, not the program. F1 opens the manual from every window.
class Application final : public QApplication {
public:
    using QApplication::QApplication;

    bool notify(QObject *receiver, QEvent *event) override
    {
        const char *name = receiver->metaObject()->className(); // the receiver may go meanwhile
        try {
            if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->key() == Qt::Key_F1)
                return PostViewMessage(HostKit()->GetMainFrameHandle(), vmShowHelp);
            return QApplication::notify(receiver, event);
        } catch (const std::exception &exception) {
            LogMessage(QStringLiteral("[%1]%2").arg(QString::fromLatin1(name), QString::fromUtf8(exception.what())));
        } catch (...) {
            LogMessage(QStringLiteral("[%1]unknown exception").arg(QString::fromLatin1(name)));
        }
        return false;
    }
};
