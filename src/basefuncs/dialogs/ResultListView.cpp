#include "ResultListView.h"

int TDefalutResultListView::ShowText(const QString &text, const QString &buttons, const QString &caption)
{
    Reset();
    if (text.isEmpty())
        return 0;
    SetText(text);
    return Run(buttons, caption);
}

int TDefalutResultListView::ShowFile(const QString &fileName, const QString &buttons, const QString &caption)
{
    Reset();
    return m_form->LoadFile(fileName) ? Run(buttons, caption) : 0;
}

int TDefalutResultListView::ShowTextEx(const QString &text, const QString &buttons, const QString &caption,
                                       const QString &saveFileName)
{
    m_form->saveFileName = saveFileName;
    return ShowText(text, buttons, caption);
}

int TDefalutResultListView::ShowFileEx(const QString &fileName, const QString &buttons, const QString &caption,
                                       const QString &saveFileName)
{
    m_form->saveFileName = saveFileName;
    return ShowFile(fileName, buttons, caption);
}

int TDefalutResultListView::Run(const QString &buttons, const QString &caption)
{
    SetButtons(buttons);
    SetCaption(caption);
    return ShowModal();
}
