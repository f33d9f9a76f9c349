#include "PopMenuControl.h"

#include "DropDown.h"
#include "frame/Guarded.h"

#include <QApplication>
#include <QMenu>
#include <QMouseEvent>
#include <QPointer>
#include <QStyleOptionButton>

namespace {

class ButtonMenu final : public QMenu {
public:
    explicit ButtonMenu(QWidget *button) : QMenu(button), m_button(button) { setAttribute(Qt::WA_NoMouseReplay); }

protected:
    // What was clicked while the program worked comes when the menu has closed, or below a question.
    bool event(QEvent *event) override
    {
        const bool isInput = event->isInputEvent();
        if (isInput && isVisible() && IsBlocked())
            close();
        return (isInput && !isVisible()) || QMenu::event(event);
    }

    // Below a button at the edge it stays inside the window.
    void showEvent(QShowEvent *event) override
    {
        QMenu::showEvent(event);
        const QWidget &window = *m_button->window();
        const int edge = window.mapToGlobal(window.rect().bottomRight()).x();
        move(std::max(std::min(x(), edge - width()), window.mapToGlobal(QPoint()).x()), y());
    }

    // A click on the button itself only closes the menu.
    void mousePressEvent(QMouseEvent *event) override
    {
        const auto isOn = [event](const QWidget &widget) {
            return widget.rect().contains(widget.mapFromGlobal(event->globalPosition().toPoint()));
        };
        const bool isBeside = !isOn(*this) && !isOn(*m_button);
        const QPointer<QWidget> form = m_button->window();
        QMenu::mousePressEvent(event);
        if (isBeside && form)
            PressBelow(*event, form);
    }

private:
    // By a window that isn't one of those the button belongs to.
    bool IsBlocked() const
    {
        const QWidget *const modal = QApplication::activeModalWidget(), *holder = m_button;
        while (holder && holder != modal)
            holder = holder->parentWidget();
        return modal && !holder;
    }

    QWidget *m_button;
};

} // namespace

TPopControl::TPopControl(const QString &text, QWidget *parent)
    : TKRVSpeedButton(text, parent), m_menu(new ButtonMenu(this))
{
    connect(m_menu, &QMenu::aboutToShow, this, [this] {
        m_menu->setMinimumWidth(width());
        const QList<QAction *> entries = m_menu->actions();
        for (int i = 0; i < entries.size(); ++i)
            entries[i]->setVisible(i < ShowMaxCount);
    });
    connect(m_menu, &QMenu::aboutToHide, this, [this] { update(); });
    connect(this, &QPushButton::clicked, this, [this] {
        if (m_customClick)
            Guarded("TPopControl.OnCustomClick", nullptr, false, [this] { return m_customClick(), true; });
    });
}

void TPopControl::AddItem(const TPopRec &item)
{
    if (!item.Visible)
        return;
    QAction *action = m_menu->addAction(QString(item.Caption).replace(u'&', QStringLiteral("&&")));
    action->setEnabled(item.Enabled);
    connect(action, &QAction::triggered, this, [this, item] { emit PopSelect(item); });
    OfferMenu();
}

void TPopControl::ClearItems()
{
    for (QAction *action : m_menu->actions()) {
        m_menu->removeAction(action);
        action->deleteLater(); // it may be the one that was chosen just now
    }
    OfferMenu();
}

void TPopControl::OfferMenu()
{
    setMenu(m_customClick || m_menu->isEmpty() ? nullptr : m_menu);
}

void TPopControl::SetOnCustomClick(std::function<void()> handler)
{
    m_customClick = std::move(handler);
    OfferMenu();
}

void TPopControl::initStyleOption(QStyleOptionButton *option) const
{
    TKRVSpeedButton::initStyleOption(option);
    option->features |= QStyleOptionButton::HasMenu; // the arrow stays when there is no menu to drop
    if (menu() && !m_menu->isVisible()) // Qt knows only once the menu beside it has closed, too
        option->state &= ~QStyle::State_Sunken;
    if (option->text.isEmpty())
        option->text = DefaultText;
}
