#pragma once

#include "controls/Export.h"
#include "platform/system/InputMethod.h"

#include <QHash>
#include <QObject>

#include <functional>

class QWidget;

// Keeps for every field of every form the input method that its text was typed with, and switches back to
// it when the field gets the focus again: names in Chinese, numbers as they are.
class CONTROLS_API TIMEAutoSet final : public QObject {
public:
    struct Desktop {
        std::function<QString()> Current = CurrentInputMethod;
        std::function<void(const QString &name)> Activate = ActivateInputMethod;
    };

    explicit TIMEAutoSet(Desktop desktop, QObject *parent = nullptr);
    // One for the whole program; every base form calls it.
    static void Start();

private:
    void FocusChanged(const QWidget *field);

    Desktop m_desktop;
    QString m_key; // of the field that has the focus
    QHash<QString, QString> m_methods; // by key; what is written to the file lives on
};
