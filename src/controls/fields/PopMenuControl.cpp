#include "PopMenuControl.h"

#include "frame/Guarded.h"

#include <QMenu>
#include <QStyleOptionButton>

TPopControl::TPopControl(const QString &text, QWidget *parent) : TKRVSpeedButton(text, parent), m_menu(new QMenu(this))
{
    connect(m_menu, &QMenu::aboutToShow, this, [this] {
        m_menu->setMinimumWidth(width());
        const QList<QAction *> entries = m_menu->actions();
        for (int i = 0; i < entries.size(); ++i)
            entries[i]->setVisible(i < ShowMaxCount);
    });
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
    if (option->text.isEmpty())
        option->text = DefaultText;
}
