/*
 * Remembers the input method in use when a field loses the focus and activates it again when that
 * field gets the focus back. Both halves happen in one reaction to the application's change of
 * focus. Methods are held in memory by a key made of form and field, and are read from and written
 * to a settings file as needed.
 */
#include "IMEAutoSet.h"

#include "CustomedDlg.h"
#include "CustomedViewer.h"
#include "platform/system/Paths.h"

#include <QApplication>
#include <QSettings>

namespace {

template <class Form>
QString NameOf(const Form &form)
{
    // The class name stands in for a form without a module code.
    return form.ModuleCode().isEmpty() ? QString::fromLatin1(form.metaObject()->className()) : form.ModuleCode();
}

QString FormOf(const QWidget *field)
{
    for (const QWidget *widget = field; widget; widget = widget->parentWidget()) {
        if (const auto *view = qobject_cast<const Tfrm_CustomedViewer *>(widget))
            return NameOf(*view);
        if (const auto *dialog = qobject_cast<const Tfrm_CustomedDlg *>(widget))
            return NameOf(*dialog);
    }
    return {};
}

// Empty for what takes no text or belongs to no form.
QString KeyOf(const QWidget *field)
{
    if (!field || !field->testAttribute(Qt::WA_InputMethodEnabled))
        return {};
    const QString form = FormOf(field);
    // The part before the slash becomes a group of the ini file: a form "F" with a field "edtName"
    // of class TKRVEdit gives "F/edtName_TKRVEdit". Renaming any of them loses the stored method.
    return form.isEmpty() ? form
                          : QStringLiteral("%1/%2_%3")
                                .arg(form, field->objectName(), QString::fromLatin1(field->metaObject()->className()));
}

QSettings Settings()
{
    return QSettings(Paths::User() + QStringLiteral("/InputIME.cfg"), QSettings::IniFormat);
}

} // namespace

TIMEAutoSet::TIMEAutoSet(Desktop desktop, QObject *parent) : QObject(parent), m_desktop(std::move(desktop))
{
    connect(qApp, &QApplication::focusChanged, this,
            [this](const QWidget *, const QWidget *field) { FocusChanged(field); });
}

void TIMEAutoSet::Start()
{
    // Made on the first call, which needs the QApplication to exist; later calls do nothing.
    static const auto *keeper = new TIMEAutoSet(Desktop(), qApp);
    Q_UNUSED(keeper)
}

void TIMEAutoSet::FocusChanged(const QWidget *field)
{
    // The old field must be dealt with before m_key changes, and before another method is
    // activated, or the new field's method would be stored for it.
    if (!m_key.isEmpty()) {
        const QString method = m_desktop.Current();
        // Writes the file only when the method has changed and is known.
        if (std::exchange(m_methods[m_key], method) != method && !method.isEmpty())
            Settings().setValue(m_key, method);
    }
    m_key = KeyOf(field);
    if (m_key.isEmpty())
        return;
    auto known = m_methods.find(m_key);
    if (known == m_methods.end())
        known = m_methods.insert(m_key, Settings().value(m_key).toString());
    if (!known->isEmpty())
        m_desktop.Activate(*known);
}
