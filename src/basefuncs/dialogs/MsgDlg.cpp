#include "MsgDlg.h"

#include "controls/fields/KRVCheckBox.h"
#include "controls/forms/SharedPicture.h"
#include "controls/forms/WebAddress.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/DelimitedList.h"
#include "frame/LostConnection.h"
#include "frame/services/PlatformManager.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QScreen>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextLayout>
#include <QToolButton>
#include <QUrl>

#include <cmath>

namespace {

constexpr int TextWidth = 408;
constexpr int MinimumWidth = 300;
constexpr int DetailWidth = 440;
constexpr int DetailHeight = 150;

struct Kind {
    const char *title;
    const char *picture;
    const char *captions[3]; // left, centre, right
    const char *commands[3]; // their names in the shared picture
};

const Kind &KindOf(MsgKind kind)
{
    static const Kind info = {"提示信息", "info", {"确定"}, {"enter"}};
    static const Kind yesNo = {"确认信息", "question", {"是", nullptr, "否"}, {"yes", nullptr, "no"}};
    static const Kind yesNoCancel = {"确认信息", "question", {"是", "否", "取消"}, {"yes", "no", "cancel"}};
    static const Kind confirm = {"确认信息", "question", {"确定", nullptr, "取消"}, {"enter", nullptr, "cancel"}};
    static const Kind error = {"错误信息", "error", {"确定"}, {"enter"}};
    static const Kind warning = {"警告信息", "warning", {"确定"}, {"enter"}};
    static const Kind ok = {"确认信息", "question", {"确定"}, {"enter"}};
    static const Kind open = {"提示信息", "question", {"打开", "打开文件夹", "关闭"}, {"open", "openfolder", "close"}};
    static const Kind plain = {"", "info", {}, {"button1", "button2", "button3"}};
    static const Kind infoAgree = {"提示信息", "question", {"确定"}, {"enter"}};
    static const Kind *const kinds[] = {&info,  &error, &warning, &confirm, &yesNoCancel, &yesNo,     &yesNoCancel,
                                        &yesNo, &ok,    &open,    &plain,   &confirm,     &infoAgree, &yesNo};
    return *kinds[kind];
}

bool HasAgreement(MsgKind kind)
{
    return kind == mkConfirmAgree || kind == mkInfoAgree;
}

bool TakePrefix(QString &text, const char *prefix)
{
    const QLatin1String start(prefix);
    if (!text.startsWith(start))
        return false;
    text.remove(0, start.size());
    return true;
}

// Check boxes don't wrap their caption.
QString InLines(const QString &text, const QFont &font, int width)
{
    QTextLayout layout(text, font);
    layout.setTextOption(QTextOption(Qt::AlignLeft)); // wraps at words and, in Chinese, at every character
    QStringList lines;
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(width);
        lines << text.mid(line.textStart(), line.textLength());
    }
    layout.endLayout();
    return lines.join(u'\n');
}

// The text with its listed words, and all web addresses in it, as links to the targets by number.
QString WithLinks(const QString &message, QStringList &targets)
{
    struct Link {
        qsizetype start, length;
        QString target;
    };
    const qsizetype mark = message.indexOf(QLatin1String("hplSufix="));
    const QString text = message.left(mark);
    std::vector<Link> links;
    if (mark >= 0) {
        for (const QString &entry : DelimitedList(message.mid(mark + 9), u';')) {
            const QString name = entry.section(u'=', 0, 0);
            const qsizetype at = name.isEmpty() ? -1 : text.indexOf(name, 0, Qt::CaseInsensitive);
            if (at >= 0 && IsWebAddress(QUrl::fromUserInput(entry.section(u'=', 1))))
                links.push_back({at, name.size(), entry.section(u'=', 1)});
        }
    }
    static const QRegularExpression address(QStringLiteral("(?:https?://|www\\.)[\\w\\-.~:/?#@!$&'*+,;=%]*[\\w/=&#%]"));
    for (auto found = address.globalMatch(text); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        links.push_back({match.capturedStart(), match.capturedLength(), match.captured()});
    }
    std::stable_sort(links.begin(), links.end(), [](const Link &a, const Link &b) { return a.start < b.start; });

    QString html;
    qsizetype done = 0;
    for (const Link &link : links) {
        if (link.start < done)
            continue; // inside the one before
        html += text.mid(done, link.start - done).toHtmlEscaped()
            + QStringLiteral("<a href=\"%1\">%2</a>")
                  .arg(QString::number(targets.size()), text.mid(link.start, link.length).toHtmlEscaped());
        targets << link.target;
        done = link.start + link.length;
    }
    html += text.mid(done).toHtmlEscaped();
    return QStringLiteral("<div style=\"white-space: pre-wrap\">%1</div>").arg(html);
}

} // namespace

Tfrm_MsgDlg::Tfrm_MsgDlg(MsgKind kind, const QString &message, const QString &detail) : m_kind(kind)
{
    const Kind &look = KindOf(kind);
    setWindowTitle(QString::fromUtf8(look.title));
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 20, Look::Margin, 20);
    layout->setSpacing(12);
    BuildMessage(QString::fromLatin1(look.picture), message);
    SetButtons({QString::fromUtf8(look.captions[0]), QString::fromUtf8(look.captions[1]),
                QString::fromUtf8(look.captions[2])});
    Body()->setMinimumWidth(MinimumWidth);
    if (!detail.trimmed().isEmpty())
        BuildDetail(detail);
    if (kind <= mkWarning)
        OfferNetworkSettings(message + detail);
    CloseButton()->setVisible(kind != mkInfoAgree);
    this->layout()->setSizeConstraint(QLayout::SetFixedSize); // grows and shrinks with the detail
}

// As wide as the text needs; a text that would not fit on the screen scrolls.
void Tfrm_MsgDlg::BuildMessage(const QString &picture, const QString &message)
{
    auto *icon = new QLabel;
    icon->setPixmap(Look::Icon(picture).pixmap(QSize(24, 24), devicePixelRatioF()));
    QTextBrowser *text = m_text = new QTextBrowser;
    text->setObjectName(QStringLiteral("lblMsg"));
    text->setFrameShape(QFrame::NoFrame);
    text->setFocusPolicy(Qt::NoFocus);
    text->setOpenLinks(false);
    text->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    text->setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    text->document()->setDocumentMargin(0);
    QStringList targets;
    if (QString content = message; TakePrefix(content, "url="))
        text->setHtml(WithLinks(content, targets));
    else
        text->setPlainText(message);
    connect(text, &QTextBrowser::anchorClicked, this, [targets](const QUrl &number) {
        const QUrl target = QUrl::fromUserInput(targets.value(number.toString().toInt()));
        if (IsWebAddress(target))
            OpenWebPage(target);
    });

    QTextDocument *document = text->document();
    document->setTextWidth(TextWidth);
    const int width = qMin(TextWidth, qCeil(document->idealWidth()) + 2);
    document->setTextWidth(width);
    const int height = qCeil(document->size().height());
    const qreal line = document->firstBlock().layout()->lineAt(0).height();
    const int most = qCeil(std::floor(screen()->availableGeometry().height() / 2 / line) * line); // no line is cut
    const int bar = height > most ? text->verticalScrollBar()->sizeHint().width() : 0;
    text->setVerticalScrollBarPolicy(bar ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
    text->setFixedSize(width + bar, qMin(height, most));
    m_content = text->toPlainText();

    auto *row = new QHBoxLayout;
    row->setSpacing(12);
    row->addWidget(icon, 0, height > 24 ? Qt::AlignTop : Qt::AlignVCenter);
    row->addWidget(text, 0, Qt::AlignVCenter);
    row->addStretch();
    static_cast<QVBoxLayout *>(Body()->layout())->addLayout(row);
}

void Tfrm_MsgDlg::SetButtons(const std::array<QString, 3> &captions)
{
    static const char *const names[] = {"btnLeft", "btnCenter", "btnRight"};
    for (size_t i = 0; i < captions.size(); ++i) {
        if (captions[i].isEmpty())
            continue;
        const bool filled = i == 0 || (i == 1 && (m_kind == mkOpenChoice || !m_buttons[0]));
        m_buttons[i] =
            AddButton(names[i], captions[i], filled ? TKRVSpeedButton::mbkNormal : TKRVSpeedButton::mbkClose);
        connect(m_buttons[i], &QAbstractButton::clicked, this, [this, i] {
            m_buttonResult = i == 2 && !m_buttons[1] ? 2 : static_cast<int>(i) + 1;
            accept();
        });
    }
    // Enter goes on; a program that opens is asked for.
    if (m_kind == mkOpenChoice) {
        m_buttons[0]->setDefault(false);
        m_buttons[2]->setDefault(true);
        m_buttons[2]->setFocus();
    }
}

void Tfrm_MsgDlg::OfferNetworkSettings(const QString &reason)
{
    if (!IsLostConnection(reason))
        return;
    connect(AddButton("btnNetwork", QStringLiteral("网络设置"), TKRVSpeedButton::mbkCancel), &QAbstractButton::clicked,
            this, [this] {
                GetPlatformManager()->ShowNetworkSettings();
                if (m_buttons[0])
                    m_buttons[0]->setFocus(); // Enter goes on
            });
}

void Tfrm_MsgDlg::BuildDetail(const QString &detail)
{
    m_detail = new QPlainTextEdit(detail);
    m_detail->setObjectName(QStringLiteral("moInfo"));
    m_detail->setReadOnly(true);
    m_detail->setFixedHeight(DetailHeight);
    m_detail->hide();
    Body()->setMinimumWidth(DetailWidth);
    Body()->layout()->addWidget(m_detail);
    m_detailButton = AddButton("btnDetail", {}, TKRVSpeedButton::mbkCancel);
    m_detailButton->setText(QStringLiteral("显示详细信息"));
    connect(m_detailButton, &QAbstractButton::clicked, this, &Tfrm_MsgDlg::ToggleDetail);
}

void Tfrm_MsgDlg::ToggleDetail()
{
    m_detail->setVisible(m_detail->isHidden());
    m_detailButton->setText(m_detail->isHidden() ? QStringLiteral("显示详细信息") : QStringLiteral("隐藏详细信息"));
}

void Tfrm_MsgDlg::SetCheckBox(const QString &caption, bool checked, const QString &confirmText)
{
    m_confirmText = confirmText;
    m_check = new TKRVCheckBox;
    m_check->SetTabOnEnter(false); // Enter answers
    m_check->setObjectName(QStringLiteral("chk"));
    m_check->setText(InLines(caption, m_check->font(), TextWidth - 26)); // behind the box
    m_check->setChecked(checked);
    auto *row = new QHBoxLayout;
    row->addSpacing(24 + 12); // below the text, not below the picture
    row->addWidget(m_check);
    static_cast<QVBoxLayout *>(Body()->layout())->insertLayout(1, row);
    m_check->setHidden(caption.trimmed().isEmpty()); // now that it is no window any more
    connect(m_check, &QAbstractButton::clicked, this, &Tfrm_MsgDlg::CheckBoxClicked);
    if (HasAgreement(m_kind)) {
        m_buttons[0]->setEnabled(checked);
        m_check->setFocus(); // the step before any answer
    }
}

bool Tfrm_MsgDlg::IsChecked() const
{
    return m_check && m_check->isChecked();
}

void Tfrm_MsgDlg::CheckBoxClicked(bool checked)
{
    if (m_kind == mkYesNoCheckConfirm && checked)
        m_check->setChecked(ShowMsgDlg(mkConfirm, m_confirmText) == 1);
    if (HasAgreement(m_kind))
        m_buttons[0]->setEnabled(checked);
}

// The focus is on the buttons; a long text scrolls all the same.
void Tfrm_MsgDlg::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_PageDown)
        m_text->verticalScrollBar()->triggerAction(QAbstractSlider::SliderPageStepAdd);
    else if (event->key() == Qt::Key_PageUp)
        m_text->verticalScrollBar()->triggerAction(QAbstractSlider::SliderPageStepSub);
    else
        TfrmBase::keyPressEvent(event);
}

bool Tfrm_MsgDlg::UpdatePopupView()
{
    IShareDataInf *picture = m_kind == mkInfoAgree ? nullptr : ActiveSharedPicture();
    if (!picture)
        return true;
    IModuleViewDataInf *popup = picture->GetCurrentPopup();
    const QRect frame = FrameRect();
    popup->ClearControls();
    popup->SetRect(frame.x(), frame.y(), frame.width(), frame.height());
    popup->SetContent(m_detail ? m_content + m_detail->toPlainText() : m_content);
    const Kind &look = KindOf(m_kind);
    for (size_t i = 0; i < m_buttons.size(); ++i) {
        if (m_buttons[i])
            popup->AddControl(QString::fromLatin1(look.commands[i]), m_buttons[i], sctButton, m_buttons[i]->text(), 0,
                              0, 0, 0);
    }
    if (m_check && !m_check->isHidden())
        popup->AddControl(QStringLiteral("chkbox"), m_check, sctCheckBox, m_check->text().remove(u'\n'), 0, 0, 0, 0);
    const bool asks = m_kind == mkPlain || m_buttons[2];
    picture->OpenedPopup(static_cast<int>(winId()),
                         asks ? QStringLiteral("frmConfirm") : QStringLiteral("frmOptSucceedForm"), windowTitle(),
                         asks ? svtConfirm : svtTip);
    return false;
}

int Tfrm_MsgDlg::Run()
{
    ShowModal();
    return m_buttonResult ? m_buttonResult : m_buttons[1] || m_kind == mkPlain ? 3 : 2;
}

int ShowMsgDlg(MsgKind kind, const QString &message, const QString &detail)
{
    if (kind <= mkWarning && message.trimmed().isEmpty())
        return 1;
    QString text = message, more = detail;
    if (const qsizetype mark = message.indexOf(QLatin1String("#3")); mark >= 0) {
        text = message.left(mark);
        more = message.mid(mark + 2);
    }
    // Some callers say what their detail is made of; all of it reads as plain text.
    static_cast<void>(TakePrefix(more, "html=") || TakePrefix(more, "htmlfile=") || TakePrefix(more, "json="));
    return Tfrm_MsgDlg(kind, text, more).Run();
}

int ShowMsgDlgEx(const QString &title, MsgKind kind, const QString &message, bool &checked, const QString &checkCaption,
                 const QString &confirmText)
{
    Tfrm_MsgDlg box(kind, message);
    if (!title.isEmpty())
        box.setWindowTitle(title);
    box.SetCheckBox(checkCaption, checked, confirmText);
    const int result = box.Run();
    checked = box.IsChecked();
    return result;
}

int ShowMsgDlgButtons(const QString &title, const QString &message, const QString &buttons)
{
    Tfrm_MsgDlg box(mkPlain, message);
    box.setWindowTitle(title);
    if (const QStringList captions = DelimitedList(buttons, u';'); captions.size() == 3)
        box.SetButtons({captions[0], captions[1], captions[2]});
    box.OfferNetworkSettings(message);
    return box.Run();
}

int ShowMsgDlgButton(const QString &title, const QString &message, const QString &caption)
{
    Tfrm_MsgDlg box(mkPlain, message);
    box.setWindowTitle(title);
    box.SetButtons({caption, {}, {}});
    return box.Run();
}
