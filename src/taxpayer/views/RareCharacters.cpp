/*
 * Loads the fonts of the installed patch for the name's field and shows a web page for looking up
 * rare characters in a frame over the form. The constructor loads the fonts and shows the link if
 * the first font file exists; a click on it runs Open. Addresses and the frame's place come from
 * the spz section of SpzConfig.ini, read through Setting. The destructor gives the fonts back to
 * Qt.
 */
#include "RareCharacters.h"

#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/WebAddress.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QBoxLayout>
#include <QDir>
#include <QFontDatabase>
#include <QStandardPaths>
#include <QUrl>

namespace {

const QString Fonts[] = {QStringLiteral("FZZDX(SIP)_2.16.03_Varn专用.TTF"), QStringLiteral("FZZDXK_Varn专用.TTF")};
const QRect UsualPlace(107, 21, 511, 372);

// The patch installs them beside the system's own fonts.
QString FontPath(const QString &name)
{
    const QString own = QStandardPaths::writableLocation(QStandardPaths::FontsLocation);
    // The way up from the Fonts folder is resolved as text, so Fonts/../FZFont becomes FZFont
    // beside it.
    return QDir::cleanPath(own + QStringLiteral("/../FZFont/") + name);
}

QString Setting(const char *key, const QString &usual = {})
{
    return GetBaseFuncs()->IniReadString(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("SpzConfig.ini"),
                                         QStringLiteral("spz"), QLatin1String(key), usual);
}

QString ServerAddress()
{
    QString host, action;
    int port = 0, timeout = 0;
    GlobalPlatformManager()->SubAppServer(GlobalDKDJSubAppInfo()->Code(), host, action, port, timeout);
    return QStringLiteral("http://%1:%2").arg(host).arg(port);
}

} // namespace

RareCharacters::RareCharacters(QWidget *page, TKRVEdit *name, TKRVLabel *link)
    : QFrame(page), m_name(name), m_page(new QWidget)
{
    setObjectName(QStringLiteral("pnlSPZ"));
    setGeometry(UsualPlace);
    setFrameShape(QFrame::StyledPanel);
    setAutoFillBackground(true);
    hide();
    auto *const close = new TKRVSpeedButton(QStringLiteral("关闭"));
    close->setObjectName(QStringLiteral("btnClose"));
    close->SetButtonKind(TKRVSpeedButton::mbkClose);
    auto *const layout = new QVBoxLayout(this);
    layout->addWidget(m_page, 1);
    layout->addWidget(close, 0, Qt::AlignHCenter);
    connect(close, &QAbstractButton::clicked, this, [this] {
        hide();
        m_name->setFocus();
    });
    connect(link, &TKRVLabel::Clicked, this,
            [this] { Guarded("TfrmNsrEditView.labSPZClick", nullptr, 0, [this] { return Open(), 0; }); });
    // The first font stands for the whole patch: without it there is no link and so no way to
    // Open.
    link->setVisible(QFile::exists(FontPath(Fonts[0])));
    LoadFonts();
}

RareCharacters::~RareCharacters()
{
    for (const int font : m_fonts)
        QFontDatabase::removeApplicationFont(font);
}

// The label has no parent yet, so the caller has to put it into a layout or window. Its link leads
// nowhere by itself; activating it runs Download.
QLabel *RareCharacters::NewTipBar()
{
    auto *const tip = new QLabel(QStringLiteral(
        "温馨提示：如果姓名当中包含生僻字的，您可以安装生僻字补丁包，安装完成后即可支持生僻字的录入和显示。"
        "<a href='#'>马上下载</a>"));
    tip->setObjectName(QStringLiteral("pnlTip"));
    tip->setTextFormat(Qt::RichText);
    tip->setProperty("Tag", 1);
    if (Setting("down").isEmpty()) // an installation says where the patch is
        tip->hide();
    tip->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, 0);
    connect(tip, &QLabel::linkActivated, this, &RareCharacters::Download);
    return tip;
}

void RareCharacters::LoadFonts()
{
    if (std::exchange(m_loaded, true))
        return;
    for (const QString &name : Fonts) {
        // A missing file and one that Qt can't load both give -1 and are left out, so the
        // destructor removes just what was added.
        const int font = QFile::exists(FontPath(name)) ? QFontDatabase::addApplicationFont(FontPath(name)) : -1;
        if (font >= 0)
            m_fonts.append(font);
    }
    QFont font = m_name->font();
    // The added family goes first and the field's own ones follow, so that Qt can fall back on
    // them.
    font.setFamilies(QStringList(QStringLiteral("方正中等线_GBK_扩充")) + font.families());
    m_name->setFont(font);
}

void RareCharacters::Open()
{
    LoadFonts();
    QString address = Setting("url");
    if (!address.contains(QLatin1String("http")))
        address.prepend(ServerAddress());
    QRect place = geometry();
    const auto take = [](const char *key, auto &&set) {
        // A missing entry, text that is no number, 0 and negative values leave that part of the
        // frame's present place as it is.
        if (const int value = Setting(key).toInt(); value > 0)
            set(value);
    };
    take("t", [&](int top) { place.moveTop(top); });
    take("l", [&](int left) { place.moveLeft(left); });
    take("w", [&](int width) { place.setWidth(width); });
    take("h", [&](int height) { place.setHeight(height); });
    setGeometry(place);
    show();
    raise();
    LogMessage(QStringLiteral("生僻字URL:") + address);
    // With an address that doesn't pass the test the frame still opens, but no page is loaded into
    // it.
    if (IsWebAddress(QUrl(address)))
        GlobalPlatformManager()->ShowWebPage(m_page, address);
}

void RareCharacters::Download()
{
    const QString address = Setting("down");
    if (address.isEmpty())
        GlobalUIService()->ShowInfo(QStringLiteral("没有生僻字补丁包的下载地址，暂不能下载。"));
    else if (!IsWebAddress(QUrl(address)))
        GlobalUIService()->ShowInfo(QStringLiteral("生僻字补丁包下载失败，请联系服务开发商。"));
    else
        OpenWebPage(QUrl(address));
}
