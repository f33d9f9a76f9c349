/*
 * Holds what a view and its controls show and turns it into JSON. AddControl finds or makes an
 * entry by name and Assign fills it; the position on screen follows 100 ms later, when the entry's
 * timer calls TakeRect. ToJson takes the entries as they stand, so a rectangle may be the old one
 * until that timer has run, which needs an event loop.
 */
#include "ShareView.h"

#include "ShareLog.h"

#include "platform/system/ViewMessages.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

// The enum values index these three arrays, so their order has to match the enums; the texts go
// out to readers just as they are spelled here.
constexpr const char *ViewTypes[] = {"MainForm", "Module", "tip", "confirm", "custom", "winform", "inputform"};
constexpr const char *ViewStates[] = {"starting", "active", "stoping", "stoped", "busy", "ready"};
constexpr const char *ControlTypes[] = {"button", "label", "edit", "combobox", "memo", "radio", "checkbox", "value"};

template <size_t Count>
QString NameOf(const char *const (&names)[Count], int value)
{
    // A value outside the array gives an empty text.
    return value >= 0 && value < static_cast<int>(Count) ? QString::fromLatin1(names[value]) : QString();
}

QJsonObject ToObject(const QRect &rect)
{
    return {{QStringLiteral("x"), rect.x()},
            {QStringLiteral("y"), rect.y()},
            {QStringLiteral("w"), rect.width()},
            {QStringLiteral("h"), rect.height()}};
}

QJsonObject ToObject(const IControlDefInf &control)
{
    const ShareControlType type = control.GetControlType();
    if (type == sctValue) {
        return {{QStringLiteral("type"), NameOf(ControlTypes, type)},
                {QStringLiteral("name"), control.GetName()},
                {QStringLiteral("value"), control.GetText()}};
    }
    // For a real control "cmd" holds the entry's name and "name" its text; a value entry has its
    // own name under "name".
    return {
        {QStringLiteral("type"), NameOf(ControlTypes, type)}, {QStringLiteral("handle"), control.GetHandle()},
        {QStringLiteral("cmd"), control.GetName()},           {QStringLiteral("name"), control.GetText()},
        {QStringLiteral("enable"), control.GetEnabled()},     {QStringLiteral("rect"), ToObject(control.GetRect())}};
}

} // namespace

TControlDef::TControlDef(const QString &name) : m_name(name)
{
    m_delay.setSingleShot(true);
    m_delay.setInterval(100);
    QObject::connect(&m_delay, &QTimer::timeout, &m_delay, [this] { TakeRect(); });
}

void TControlDef::DelayedSetRect(QWidget *control, int x, int y, int width, int height)
{
    m_control = control;
    m_offset = QRect(x, y, width, height);
    // A further call within 100 ms restarts the timer, and the last control and offset count.
    m_delay.start();
}

void TControlDef::TakeRect()
{
    if (!m_control)
        return;
    const QPoint corner = m_control->mapToGlobal(QPoint(0, 0));
    WriteShareLog(QStringLiteral("%1[%2]:%3,%4  ")
                      .arg(QLatin1String(m_control->metaObject()->className()), m_control->objectName())
                      .arg(corner.x())
                      .arg(corner.y()));
    // A width or height of 0 stands for the control's own. With the corner at 200,100, an offset
    // of 10,5,0,20 and a control of 80 by 30, the result is 210,105 with 80 by 20.
    m_rect = QRect(corner + m_offset.topLeft(),
                   QSize(m_offset.width() ? m_offset.width() : m_control->width(),
                         m_offset.height() ? m_offset.height() : m_control->height()));
    m_control = nullptr;
}

void TControlDef::Assign(QWidget *control, ShareControlType type, const QString &text, int x, int y, int width,
                         int height)
{
    // Labels aren't registered and keep the handle they had.
    if (type != sctLabel)
        m_handle = RegisterView(control);
    // Read once here; a control disabled later needs another Assign.
    m_enabled = control->isEnabled();
    m_type = type;
    m_text = text;
    DelayedSetRect(control, x, y, width, height);
}

void TControlDef::SetValueText(const QString &text)
{
    m_enabled = true;
    m_type = sctValue;
    m_text = text;
}

QString TModuleView::StateName() const
{
    return NameOf(ViewStates, m_state);
}

QString TModuleView::ToJson()
{
    WriteShareLog(QStringLiteral("TModuleView.ToJson in"));
    // For an invisible view readers get the bare word None, which isn't JSON.
    if (!m_visible) {
        WriteShareLog(QStringLiteral("View[%1] 当前不可见，忽略").arg(m_name));
        return QStringLiteral("None");
    }
    WriteShareLog(QStringLiteral("View[%1] ToJson begin").arg(m_name));
    QJsonArray commands;
    for (const Ref<TControlDef> &control : m_controls)
        commands += ToObject(*control);
    QJsonObject view{{QStringLiteral("handle"), m_handle},
                     {QStringLiteral("name"), m_name},
                     {QStringLiteral("rect"), ToObject(m_rect)},
                     {QStringLiteral("title"), m_title},
                     {QStringLiteral("commands"), commands}};
    if (m_type > svtModule) {
        view.insert(QStringLiteral("type"), NameOf(ViewTypes, m_type));
        view.insert(QStringLiteral("return"), m_return);
        view.insert(QStringLiteral("content"), m_content);
    }
    const QString json = QString::fromUtf8(QJsonDocument(view).toJson(QJsonDocument::Compact));
    WriteShareLog(QStringLiteral("ToJson End size=%1").arg(json.size()));
    WriteShareLog(QStringLiteral("TModuleView.ToJson out"));
    return json;
}

// Never returns null: an unknown name gets a new entry, which then appears among the commands too.
// The entries are held by m_controls, and the pointer stays good when the vector grows.
IControlDefInf *TModuleView::GetControl(const QString &name)
{
    for (const Ref<TControlDef> &control : m_controls) {
        if (control->GetName() == name)
            return control.Get();
    }
    m_controls.push_back(MakeRef<TControlDef>(name));
    return m_controls.back().Get();
}

IControlDefInf *TModuleView::AddControl(const QString &name, QWidget *control, ShareControlType type,
                                        const QString &text, int x, int y, int width, int height)
{
    // Adding the same name again updates its entry instead of making a second.
    IControlDefInf *entry = GetControl(name);
    entry->Assign(control, type, text, x, y, width, height);
    return entry;
}
