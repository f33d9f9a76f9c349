/*
 * Keeps the set of hidden functions and answers for the codes of some fixed ones. Codes are
 * brought to their full form before they are stored or compared, so that different spellings of
 * one function meet. Each change of the set redraws the menu, which asks back through IsHidden.
 */
#include "MenuManager.h"

#include "Functions.h"
#include "PlatformManager.h"

namespace {

// The part of a code that its functions begin with: M9300-07- of M9300-07-00-00-00
QString Stem(QString code)
{
    // M9300-07-00-00-00 loses three endings and gives M9300-07, so hiding that entry also hides
    // M9300-07-01-00-00.
    while (code.endsWith(QLatin1String("-00")))
        code.chop(3);
    return code;
}

} // namespace

bool TMenuManager::IsHidden(const QString &code) const
{
    const QString full = Functions::FullCode(code);
    return std::any_of(m_hidden.begin(), m_hidden.end(),
                       [&](const QString &hidden) { return full.startsWith(Stem(hidden)); });
}

void TMenuManager::HideFunction(const QString &code)
{
    m_hidden.insert(Functions::FullCode(code));
    Change();
}

void TMenuManager::ShowFunction(const QString &code)
{
    // Takes out just this entry: a function that is also covered by a hidden one above it stays
    // hidden.
    m_hidden.remove(Functions::FullCode(code));
    Change();
}

ResultCode TMenuManager::InitMenu(const QString &)
{
    // Replaces the whole set, so whatever was hidden or shown before is forgotten.
    m_hidden = AtStart();
    Change();
    return 0;
}

// Of the two ways to pay, the one that the home page chooses is shown; until then the usual one.
QSet<QString> TMenuManager::AtStart()
{
    return {Functions::FullCode(QStringLiteral("20-00-00-00"))};
}

void TMenuManager::Change()
{
    // Without a window the set still changes.
    if (HostFrame *frame = m_platform.Frame())
        frame->UpdateMenu();
}

QString TMenuManager::FunctionText(const QString &code)
{
    return Functions::FullCode(code);
}

QString TMenuManager::PersonFunction()
{
    return Functions::FullCode(QStringLiteral("02-01-00-00"));
}

QString TMenuManager::ReliefFunction()
{
    return Functions::FullCode(QStringLiteral("10-00-00-00"));
}

QString TMenuManager::ModePaymentFunction()
{
    return PaymentFunction();
}

QString TMenuManager::PaymentFunction()
{
    return Functions::FullCode(QStringLiteral("07-01-00-00"));
}

bool TMenuManager::HasFunction(const QString &code)
{
    return Functions::Find(code) != nullptr;
}

QString TMenuManager::ShareTransferArea()
{
    return Functions::FullCode(QStringLiteral("14-00-00-00"));
}

QString TMenuManager::ShareTransferFunction()
{
    return Functions::FullCode(QStringLiteral("14-01-00-00"));
}
