#include "PopMenuControl.h"

#include "frame/Guarded.h"

#include <QMenu>
#include <QStyleOptionButton>

TPopControl::TPopControl(const QString &text, QWidget *parent) : TKRVSpeedButton(text, parent), m_menu(new QMenu(this))
{
    setMenu(m_menu);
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
}

void TPopControl::ClearItems()
{
    m_menu->clear();
}

void TPopControl::SetOnCustomClick(std::function<void()> handler)
{
    m_customClick = std::move(handler);
    setMenu(m_customClick ? nullptr : m_menu);
}

void TPopControl::initStyleOption(QStyleOptionButton *option) const
{
    TKRVSpeedButton::initStyleOption(option);
    option->features |= QStyleOptionButton::HasMenu; // the arrow stays when a handler replaces the menu
    if (option->text.isEmpty())
        option->text = DefaultText;
}
