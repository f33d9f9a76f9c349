/*
 * The common ground of the settings pages: a register they enter themselves into, the panel for
 * one of several choices, and a base class that stacks texts, forms and buttons in one column.
 * Pages register through static SettingsEntry objects, and ListSettingsPages hands the collected
 * list out. A page calls the Add methods in the order its controls shall appear. Actions given to
 * AddButton run through Handle, under a name made of the class and the button.
 */
#include "SettingsPage.h"

#include "controls/fields/KRVRadioButton.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"

#include <QButtonGroup>
#include <QFormLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QScopeGuard>

#include <algorithm>

static std::vector<SettingsPageInfo> &Registered()
{
    // Created on first use, because entries in other files may be built before the statics of this
    // one.
    static std::vector<SettingsPageInfo> pages;
    return pages;
}

SettingsEntry::SettingsEntry(const SettingsPageInfo &page)
{
    Registered().push_back(page);
}

void ListSettingsPages(std::vector<SettingsPageInfo> &pages)
{
    // Replaces what the caller's list held with a copy. The order is that of registration, which
    // is not fixed between files.
    pages = Registered();
}

TChoicePanel::TChoicePanel(const char *name, const QString &title, const QString &explanation)
    : m_button(new TKRVRadioButton)
{
    m_button->setObjectName(QString::fromLatin1(name));
    m_button->setText(title);
    auto *text = new QLabel(explanation);
    text->setWordWrap(true);
    text->setForegroundRole(QPalette::PlaceholderText);
    text->setContentsMargins(24, 0, 0, 0); // below the title
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(16, 12, 16, 12);
    layout->addWidget(m_button);
    layout->addWidget(text);
    // The border colour depends on the choice, so a panel must also be repainted when it loses the
    // choice to another.
    connect(m_button, &QAbstractButton::toggled, this, qOverload<>(&QWidget::update));
}

bool TChoicePanel::IsChosen() const
{
    return m_button->isChecked();
}

void TChoicePanel::Choose()
{
    m_button->setChecked(true);
}

void TChoicePanel::mouseReleaseEvent(QMouseEvent *)
{
    // Acts like a real click on the button, with its signals, and leaves a chosen radio button
    // chosen.
    m_button->click();
    m_button->setFocus();
}

void TChoicePanel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor(IsChosen() ? Look::Accent : Look::Border));
    // Half a pixel inwards keeps the one pixel wide line whole: a 100 by 40 panel gets its border
    // from 0.5 to 99.5 and from 0.5 to 39.5.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), Look::Radius, Look::Radius);
}

TSettingsPage::TSettingsPage(const char *moduleCode)
    : Tfrm_CustomedViewer(QString::fromLatin1(moduleCode)), m_column(new QVBoxLayout(this))
{
    m_column->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Gap, 0);
    m_column->setSpacing(2 * Look::Gap);
}

QLabel *TSettingsPage::AddText(const QString &text, bool heading)
{
    auto *label = new QLabel(text);
    // Markup is shown as typed. A page that wants a link changes the format on the returned label.
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    if (heading)
        label->setFont(Look::Font(14, true));
    m_column->addWidget(label);
    return label;
}

void TSettingsPage::AddChoices(std::initializer_list<TChoicePanel *> choices)
{
    // Radio buttons exclude each other by themselves only under the same parent. Here each sits in
    // its own panel, so the group is what lets just one hold.
    auto *group = new QButtonGroup(this);
    for (TChoicePanel *choice : choices) {
        group->addButton(choice->Button());
        m_column->addWidget(choice);
    }
}

QFormLayout *TSettingsPage::AddForm()
{
    auto *form = new QFormLayout;
    form->setHorizontalSpacing(12);
    form->setVerticalSpacing(12);
    form->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_column->addLayout(form);
    return form;
}

QAbstractButton *TSettingsPage::AddButton(const char *name, const QString &caption, const std::function<void()> &action)
{
    auto *button = new TKRVSpeedButton(caption);
    button->setObjectName(QString::fromLatin1(name));
    // The new button has no parent yet and is not among those found. On the tax data page the
    // download button thus stays normal and the import button, added later, gets the other kind.
    const QList<TKRVSpeedButton *> others = findChildren<TKRVSpeedButton *>();
    if (std::ranges::any_of(others,
                            [](const auto *other) { return other->ButtonKind() == TKRVSpeedButton::mbkNormal; }))
        button->SetButtonKind(TKRVSpeedButton::mbkClose); // the first one is what the page is for
    m_column->addWidget(button, 0, Qt::AlignLeft);
    // Gives for example "Tfrm_TaxInfoMgr.btnDownClick". A page class without Q_OBJECT appears
    // under the name of its base class, TSettingsPage.
    const QByteArray operation = metaObject()->className() + QByteArray(".") + name + "Click";
    connect(button, &QAbstractButton::clicked, this, [this, button, action, operation] {
        const QPointer<QWidget> alive(button); // the page may close meanwhile
        button->setEnabled(false);
        // The guard also runs when the action leaves by an exception, so the button does not stay
        // disabled.
        const auto enable = qScopeGuard([alive] {
            if (alive)
                alive->setEnabled(true);
        });
        Handle(operation.constData(), action);
    });
    return button;
}

void TSettingsPage::End() const
{
    // Takes up the spare height, so the controls stay together at the top instead of spreading
    // over the page.
    m_column->addStretch();
}
