#pragma once

#include "frame/Log.h"

#include <QApplication>

// A fault in a handler costs that one step, not the program.
class Application final : public QApplication {
public:
    using QApplication::QApplication;

    bool notify(QObject *receiver, QEvent *event) override
    {
        const char *name = receiver->metaObject()->className(); // the receiver may go meanwhile
        try {
            return QApplication::notify(receiver, event);
        } catch (const std::exception &exception) {
            LogMessage(QStringLiteral("[%1]%2").arg(QString::fromLatin1(name), QString::fromUtf8(exception.what())));
        } catch (...) {
            LogMessage(QStringLiteral("[%1]unknown exception").arg(QString::fromLatin1(name)));
        }
        return false;
    }
};
