#include "ResultListView.h"

int TDefalutResultListView::ShowText(const QString &text, const QString &buttons, const QString &caption)
{
    return ShowTextEx(text, buttons, caption, {});
}

int TDefalutResultListView::ShowFile(const QString &fileName, const QString &buttons, const QString &caption)
{
    return ShowFileEx(fileName, buttons, caption, {});
}

int TDefalutResultListView::ShowTextEx(const QString &text, const QString &buttons, const QString &caption,
                                       const QString &saveFileName)
{
    Reset();
    if (text.isEmpty())
        return 0;
    SetText(text);
    return Run(buttons, caption, saveFileName);
}

int TDefalutResultListView::ShowFileEx(const QString &fileName, const QString &buttons, const QString &caption,
                                       const QString &saveFileName)
{
    Reset();
    return m_form->LoadFile(fileName) ? Run(buttons, caption, saveFileName) : 0;
}

int TDefalutResultListView::Run(const QString &buttons, const QString &caption, const QString &saveFileName)
{
    m_form->saveFileName = saveFileName;
    SetButtons(buttons);
    SetCaption(caption);
    return ShowModal();
}
