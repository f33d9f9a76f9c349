/*
 * Shows a plain message as a web page in a modal dialog. The content is decoded, completed to a
 * full HTML page, encoded for GBK and written to a temporary file, which the platform manager
 * shows in the dialog's panel. A countdown can keep the dialog open: until it has run out, the
 * buttons are disabled and reject does nothing.
 */
#include "Dialogs.h"
#include "MessageDialog.h"
#include "controls/style/Look.h"
#include "frame/Gbk.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QTimer>

namespace {

// A notice as the tax authority has written it. Some can be closed only after a while.
class TfrmMessageInfo final : public TMessageDialog {
public:
    TfrmMessageInfo(const QString &subtitle, int countdown)
        : TMessageDialog("frmMessageInfo"), m_panel(new QWidget), m_countdown(new QLabel), m_left(countdown)
    {
        constexpr int height = 380;
        auto *const heading = new QLabel(subtitle);
        heading->setObjectName(QStringLiteral("pnlFuBT"));
        heading->setFont(Look::Font(14, true));
        heading->setWordWrap(true);
        m_layout->addWidget(heading);
        heading->setVisible(!subtitle.isEmpty()); // now that it is no window any more
        m_panel->setObjectName(QStringLiteral("pnlWEB"));
        m_panel->setMinimumHeight(height);
        m_layout->addWidget(m_panel, 1);
        m_countdown->setObjectName(QStringLiteral("lblDJS"));
        m_layout->addWidget(m_countdown);
        // The call is virtual, so the button too ends in the reject below and is held back by the
        // countdown.
        connect(m_close, &QAbstractButton::clicked, this, &QDialog::reject);
        m_close->setDefault(true);
        auto *const timer = new QTimer(this);
        connect(timer, &QTimer::timeout, this, [this] {
            --m_left;
            ShowTimeLeft();
        });
        timer->start(1000);
        // Sets the first state at once, as the timer fires only after a second. Without a
        // countdown the label is hidden and the buttons work from the start.
        ShowTimeLeft();
    }

    QWidget *Panel() const { return m_panel; }
    void reject() override
    {
        // Escape and closing the window come through here as well, so disabling the buttons alone
        // would not hold the dialog open.
        if (m_left <= 0)
            TMessageDialog::reject();
    }

private:
    void ShowTimeLeft()
    {
        // The timer keeps running, so m_left goes below zero; that is why the tests compare with
        // zero instead of asking for equality. A countdown of 3 shows 3, 2 and 1 and frees the
        // buttons on the third tick.
        m_countdown->setVisible(m_left > 0);
        m_countdown->setText(QStringLiteral("倒计时 %1 秒").arg(m_left));
        CloseButton()->setEnabled(m_left <= 0);
        m_close->setEnabled(m_left <= 0);
    }

    QWidget *m_panel;
    QLabel *m_countdown;
    // Made by its initializer, so it exists when the constructor's body connects it.
    TKRVSpeedButton *const m_close = AddButton("btnClose", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose);
    int m_left;
};

// The page is read as GBK; what that lacks is written by its number.
QByteArray PageBytes(const QString &html)
{
    constexpr int longest = 2; // bytes of a character that GBK has
    QByteArray bytes;
    // Goes by whole code points, since a character outside the basic plane takes two QChars and
    // must not be split. If U+1F600 needs more than two bytes, it is written as &#128512;.
    for (const char32_t character : html.toStdU32String()) {
        const QByteArray encoded = ToGbk(QString::fromUcs4(&character, 1));
        bytes += encoded.size() <= longest ? encoded : "&#" + QByteArray::number(uint(character)) + ';';
    }
    return bytes;
}

QString PageOf(const QString &content)
{
    QString html = ContentOf(content);
    // Has to be asked before the wrapping below, which adds this very charset to the page.
    if (!html.contains(QStringLiteral("charset=GB2312")))
        html.remove(u'？');
    if (!html.contains(QStringLiteral("style")))
        html.replace(QStringLiteral("<p>"), QStringLiteral("<p style=\"font-family: Microsoft Yahei\">"));
    // A fragment gets a frame that names the charset in which PageBytes writes. A %1 within the
    // text stays as it is, because arg is called only once.
    if (!html.contains(QStringLiteral("<html>")))
        html = QStringLiteral("<html><head><meta http-equiv=\"Content-Type\" content=\"text/html; charset=GB2312\" />"
                              "</head><body>%1</body></html>")
                   .arg(html);
    return html;
}

} // namespace

void ShowMessageInfo(const QString &title, const QString &content, const QString &sendTime, const QString &subtitle,
                     int countdown)
{
    constexpr int width = 720;
    Handle("ShowMessageInfo", [&] {
        const QString page = GetBaseFuncs()->NewTempFileName(QStringLiteral(".html"));
        // Runs when the lambda is left, also by an exception. Show returns only after the dialog
        // is closed, so the page exists as long as it is on view.
        const auto remove = qScopeGuard([&] { QFile::remove(page); });
        SaveFile file(page);
        // The file must be committed before the panel is told to load it.
        if (!file.open(QIODevice::WriteOnly) || file.write(PageBytes(PageOf(content))) < 0 || !file.commit())
            throw Error(WriteFault(file));
        TfrmMessageInfo dialog(subtitle, countdown);
        dialog.SetHead(title, GlobalKjywrInfo()->KJYWRMC() + QStringLiteral("　") + sendTime);
        GlobalPlatformManager()->ShowWebPage(dialog.Panel(), page);
        dialog.Show(width);
    });
}
