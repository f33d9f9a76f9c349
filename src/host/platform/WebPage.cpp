#include "WebPage.h"

#include "Box.h"
#include "controls/forms/WebAddress.h"
#include "frame/Gbk.h"
#include "frame/Log.h"
#include "interfaces/host/DkdjExports.h"
#include "platform/root/ModuleLoader.h"
#include "platform/system/Paths.h"

#include <QFileInfo>
#include <QImage>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPointer>
#include <QTextBrowser>
#include <QTimer>
#include <QUrl>
#include <QVBoxLayout>

namespace {

// Shows pages without running scripts. A page that ships with the program may call its services by links such as
// dkdj:PublicIntf.InfoDialog?<parameters in Base64>.
class Browser final : public QTextBrowser {
public:
    explicit Browser(QWidget *parent) : QTextBrowser(parent)
    {
        setOpenLinks(false);
        setFrameShape(QFrame::NoFrame);
        connect(this, &QTextBrowser::anchorClicked, this, &Browser::Follow);
        connect(this, &QTextBrowser::sourceChanged, this, [this](const QUrl &url) { m_file = url.toLocalFile(); });
    }

    void ShowFile(const QString &file, const QString &html)
    {
        m_file = file;
        document()->setBaseUrl(QUrl::fromLocalFile(file));
        setHtml(html);
    }
    void ShowLink(const QString &address)
    {
        m_file.clear();
        setHtml(QStringLiteral("<p><a href=\"%1\">在浏览器中打开</a></p>").arg(address.toHtmlEscaped()));
    }

protected:
    // A foreign page brings along only what stands inside it. Without any answer the document would read files itself.
    QVariant loadResource(int type, const QUrl &name) override
    {
        if (IsOurs())
            return QTextBrowser::loadResource(type, name);
        if (name.scheme() == QLatin1String("data"))
            return {};
        QImage nothing(1, 1, QImage::Format_ARGB32);
        nothing.fill(Qt::transparent);
        return type == QTextDocument::ImageResource ? QVariant(nothing) : QVariant(QByteArray(""));
    }

private:
    void Follow(const QUrl &url)
    {
        if (url.isRelative() && url.path().isEmpty())
            scrollToAnchor(url.fragment());
        else if (!IsOurs())
            FollowForeign(url);
        else if (url.scheme() == QLatin1String("dkdj"))
            Call(url);
        else if (url.isRelative())
            setSource(QUrl::fromLocalFile(m_file).resolved(url));
        else if (url.isLocalFile() || url.scheme() == QLatin1String("qrc"))
            setSource(url);
        else
            OpenWebPage(url);
    }

    void FollowForeign(const QUrl &url)
    {
        if (IsWebAddress(url))
            OpenWebPage(url);
        else
            LogMessage(QStringLiteral("[WebPage]页面不能打开该链接：%1").arg(url.scheme()));
    }

    // Whether the page ships with the program. Asked at each click, since the same browser shows the next page too.
    bool IsOurs() const
    {
        const QString folder = QFileInfo(Paths::Data()).canonicalFilePath();
        const QString file = QFileInfo(m_file).canonicalFilePath();
        return !m_file.isEmpty() && !folder.isEmpty() && file.startsWith(folder + u'/');
    }

    void Call(const QUrl &url)
    {
        const auto service = reinterpret_cast<decltype(&DoDkdjService)>(
            ModuleLoader::FindExport(QStringLiteral("WebRequestMgr"), QStringLiteral("DoDkdjService")));
        if (!service)
            return ShowBox(QStringLiteral("页面服务模块未安装。"), window());
        const QJsonObject data{{"funcode", url.path()}, {"params", url.query(QUrl::FullyDecoded)}};
        const QByteArray request = ToGbk(QString::fromUtf8(QJsonDocument(QJsonObject{{"data", data}}).toJson()));
        const QPointer<QWidget> owner = window(); // the service may close it
        QByteArray reply;
        service(
            reinterpret_cast<qintptr>(&reply), request.constData(),
            [](qintptr context, int, const char *, const char *result) {
                *reinterpret_cast<QByteArray *>(context) = result;
            },
            0);
        const QJsonObject answer = QJsonDocument::fromJson(reply).object();
        if (!answer["success"].toBool())
            ShowBox(answer["message"].toString(), owner);
    }

    QString m_file; // of the page that is shown; empty for one that is no file
};

} // namespace

void ShowWebPage(QWidget *panel, const QString &address)
{
    const QString path = address.section(u'#', 0, 0), place = address.section(u'#', 1);
    auto *browser = dynamic_cast<Browser *>(panel->findChild<QTextBrowser *>(QString(), Qt::FindDirectChildrenOnly));
    if (!browser) {
        browser = new Browser(panel);
        QLayout *layout = panel->layout() ? panel->layout() : new QVBoxLayout(panel);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(browser);
    }
    QFile file(path);
    if (file.open(QIODevice::ReadOnly))
        browser->ShowFile(path, FromGbk(file.readAll()));
    else
        browser->ShowLink(address);
    browser->show();
    QTimer::singleShot(0, browser, [browser, place] { browser->scrollToAnchor(place); }); // once it has its size
}
