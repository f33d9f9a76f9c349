#include "WebPage.h"

#include "frame/Gbk.h"

#include <QFile>
#include <QTextBrowser>
#include <QUrl>
#include <QVBoxLayout>

void ShowWebPage(QWidget *panel, const QString &address)
{
    auto *browser = panel->findChild<QTextBrowser *>(QString(), Qt::FindDirectChildrenOnly);
    if (!browser) {
        browser = new QTextBrowser(panel);
        browser->setOpenExternalLinks(true);
        browser->setFrameShape(QFrame::NoFrame);
        QLayout *layout = panel->layout() ? panel->layout() : new QVBoxLayout(panel);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(browser);
    }
    QFile file(address);
    if (file.open(QIODevice::ReadOnly)) {
        browser->document()->setBaseUrl(QUrl::fromLocalFile(address));
        browser->setHtml(FromGbk(file.readAll()));
    } else {
        browser->setHtml(QStringLiteral("<p><a href=\"%1\">在浏览器中打开</a></p>").arg(address.toHtmlEscaped()));
    }
    browser->show();
}
