#include "ProgressView.h"

#include "ProgressBar.h"

using Row = TProgressForm::Row;

int TDefalutProgressView::GetBarCount() const
{
    return m_form->Count();
}

QString TDefalutProgressView::GetCaption() const
{
    return QStringLiteral("进度"); // of the window itself, whatever its title line says
}

int TDefalutProgressView::GetCurrentBar() const
{
    return m_form->CurrentIndex();
}

bool TDefalutProgressView::GetShowBorder() const
{
    return m_form->HasSystemFrame();
}

bool TDefalutProgressView::GetShowRemainTime() const
{
    return m_form->ShowRemainTime();
}

int TDefalutProgressView::GetMax() const
{
    return Of(GetCurrentBar(), [](const Row &row) { return row.bar->Max(); });
}

int TDefalutProgressView::GetMin() const
{
    return Of(GetCurrentBar(), [](const Row &row) { return row.bar->Min(); });
}

int TDefalutProgressView::GetPosition() const
{
    return Of(GetCurrentBar(), [](const Row &row) { return row.position; });
}

quint32 TDefalutProgressView::GetBarColor(int bar) const
{
    return Of(bar, [](const Row &row) { return row.bar->palette().color(QPalette::Highlight).rgb() & 0xffffff; });
}

bool TDefalutProgressView::GetShowPercentage(int bar) const
{
    return Of(bar, [](const Row &row) { return row.bar->Percentage; });
}

QString TDefalutProgressView::GetPosTextPrefix(int bar) const
{
    return Of(bar, [](const Row &row) { return row.bar->PosTextPrefix; });
}

QString TDefalutProgressView::GetPosTextSuffix(int bar) const
{
    return Of(bar, [](const Row &row) { return row.bar->PosTextSuffix; });
}

QString TDefalutProgressView::GetPrompt() const
{
    return Of(GetCurrentBar(), [](const Row &row) { return row.prompt; });
}

bool TDefalutProgressView::GetAnimateDots() const
{
    return m_form->AnimateDots();
}

void TDefalutProgressView::SetCaption(const QString &text)
{
    m_form->setWindowTitle(text);
}

void TDefalutProgressView::SetCurrentBar(int bar)
{
    m_form->SetCurrentBar(bar);
}

void TDefalutProgressView::SetShowRemainTime(bool value)
{
    m_form->SetShowRemainTime(value);
}

void TDefalutProgressView::SetMax(int value)
{
    if (Row *row = m_form->Current())
        row->bar->SetMax(value);
}

void TDefalutProgressView::SetMin(int value)
{
    if (Row *row = m_form->Current())
        row->bar->SetMin(value);
}

void TDefalutProgressView::SetPosition(int value)
{
    m_form->SetPosition(value);
}

void TDefalutProgressView::SetBarColor(int bar, quint32 color)
{
    if (Row *row = m_form->RowAt(bar)) {
        QPalette palette = row->bar->palette();
        palette.setColor(QPalette::Highlight, QColor(QRgb(color | 0xff000000)));
        row->bar->setPalette(palette);
    }
}

void TDefalutProgressView::SetShowPercentage(int bar, bool value)
{
    if (Row *row = m_form->RowAt(bar)) {
        row->bar->Percentage = value;
        row->bar->update();
    }
}

void TDefalutProgressView::SetPosTextPrefix(int bar, const QString &text)
{
    if (Row *row = m_form->RowAt(bar)) {
        row->bar->PosTextPrefix = text;
        row->bar->update();
    }
}

void TDefalutProgressView::SetPosTextSuffix(int bar, const QString &text)
{
    if (Row *row = m_form->RowAt(bar)) {
        row->bar->PosTextSuffix = text;
        row->bar->update();
    }
}

void TDefalutProgressView::SetPrompt(const QString &text)
{
    m_form->SetPrompt(text);
}

void TDefalutProgressView::SetShowBorder(bool value)
{
    m_form->SetSystemFrame(value);
}

void TDefalutProgressView::SetAnimateDots(bool value)
{
    m_form->SetAnimateDots(value);
}

void TDefalutProgressView::Show()
{
    m_form->ShowWindow();
    m_showing = true;
}

void TDefalutProgressView::ShowProgress(const QString &prompt, int maximum, const QString &caption)
{
    ResetBars();
    SetPrompt(prompt);
    SetMax(maximum);
    SetCaption(caption);
    Show();
}

void TDefalutProgressView::Hide()
{
    m_form->HideWindow();
    m_showing = false; // also while an outer Show keeps the window up
}

int TDefalutProgressView::AddBar()
{
    return m_form->AddBar();
}

void TDefalutProgressView::ResetBars()
{
    m_form->ResetBars();
}

void TDefalutProgressView::BeginSubRange(int fromPercent, int toPercent)
{
    m_form->BeginSubRange(fromPercent, toPercent);
}

void TDefalutProgressView::EndSubRange()
{
    m_form->EndSubRange();
}
