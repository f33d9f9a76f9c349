#include <QAbstractButton>
#include <QApplication>
#include <QElapsedTimer>
#include <QGenericPlugin>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QTabBar>
#include <QTimer>

#include <cstdio>

namespace {

constexpr int Patience = 10000; // milliseconds for one step

// Plays the user by the lines of TELQUIN_WALK, each as soon as the screen allows it:
//
//   edtAccount=13800138000   types into a field
//   btnStatic                presses a button or tab, by its name or its caption
//   ?密码错误                waits for a text
//   !                        closes the window
//   .                        ends the program at once
//
// When a step can't be taken it says so, with what is on the screen, and ends the program with 3.
class Walker final : public QObject {
public:
    Walker() : m_steps(qEnvironmentVariable("TELQUIN_WALK").split(QLatin1Char('\n'), Qt::SkipEmptyParts))
    {
        m_since.start();
        Next();
    }

private:
    void Next() { QTimer::singleShot(2, this, &Walker::Walk); }

    void Walk()
    {
        QWidget *window = Window();
        Next(); // first, since a step may open a window and wait for its end
        if (window && !m_steps.isEmpty() && Take(*window, m_steps.first()))
            return;
        if (m_since.elapsed() > Patience) {
            std::fprintf(stderr, "Stuck at \"%s\" before: %s\n", qPrintable(m_steps.value(0)),
                         window ? qPrintable(Texts(*window).join(QStringLiteral(" | "))) : "no window");
            std::_Exit(3);
        }
    }

    static QWidget *Window()
    {
        if (QWidget *modal = QApplication::activeModalWidget())
            return modal->isVisible() ? modal : nullptr;
        const QWidgetList windows = QApplication::topLevelWidgets();
        for (QWidget *window : windows) {
            if (window->isVisible() && window->inherits("QMainWindow"))
                return window;
        }
        return nullptr;
    }

    static QStringList Texts(const QWidget &window)
    {
        QStringList texts{window.windowTitle()};
        const auto widgets = window.findChildren<QWidget *>();
        for (const QWidget *widget : widgets) {
            for (const char *property : {"text", "plainText"}) {
                const QString text = widget->property(property).toString();
                if (widget->isVisible() && !text.isEmpty())
                    texts.append(text);
            }
        }
        return texts;
    }

    bool Take(QWidget &window, const QString step) // a copy, since Done drops it from the list
    {
        if (step.startsWith(QLatin1Char('?')))
            return Texts(window).join(QLatin1Char('\n')).contains(step.mid(1)) && Done();
        if (step == QLatin1String("."))
            std::_Exit(0);
        if (step == QLatin1String("!")) {
            Done();
            return window.close();
        }
        const QString name = step.section(QLatin1Char('='), 0, 0);
        const auto tabs = window.findChildren<QTabBar *>();
        for (QTabBar *bar : tabs) {
            for (int index = 0; index < bar->count(); ++index) {
                if (bar->isVisible() && bar->tabText(index) == name) {
                    Done();
                    bar->setCurrentIndex(index);
                    return true;
                }
            }
        }
        const auto widgets = window.findChildren<QWidget *>();
        for (QWidget *widget : widgets) {
            auto *button = qobject_cast<QAbstractButton *>(widget);
            const bool named = widget->objectName() == name || (button && button->text() == name);
            if (!named || !widget->isVisible() || !widget->isEnabled())
                continue;
            Done();
            if (auto *edit = qobject_cast<QLineEdit *>(widget))
                Type(*edit, step.section(QLatin1Char('='), 1));
            else if (button)
                button->click();
            return true;
        }
        return false;
    }

    static void Type(QLineEdit &edit, const QString &text)
    {
        edit.setFocus();
        edit.selectAll();
        for (const QChar &character : text) {
            QKeyEvent press(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, QString(character));
            QApplication::sendEvent(&edit, &press);
        }
    }

    bool Done()
    {
        m_steps.removeFirst();
        m_since.restart();
        return true;
    }

    QStringList m_steps;
    QElapsedTimer m_since;
};

} // namespace

class WalkerPlugin final : public QGenericPlugin {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QGenericPluginFactoryInterface_iid FILE "Walker.json")

public:
    QObject *create(const QString &, const QString &) override { return new Walker; }
};

#include "Walker.moc"
