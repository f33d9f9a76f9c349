#include "SettingsWindow.h"

#include "Page.h"
#include "controls/style/Look.h"
#include "frame/Error.h"
#include "frame/Module.h"
#include "interfaces/workbench/SettingsPages.h"
#include "platform/root/ModuleLoader.h"

#include <QHBoxLayout>
#include <QListWidget>
#include <QStackedWidget>

#include <algorithm>

namespace {

constexpr int EntryRole = Qt::UserRole;

std::vector<SettingsPageInfo> ListedPages()
{
    std::vector<SettingsPageInfo> pages;
    if (const auto list = reinterpret_cast<decltype(&ListSettingsPages)>(
            ModuleLoader::FindExport(QStringLiteral("WorkbenchView"), QStringLiteral("ListSettingsPages"))))
        list(pages);
    std::ranges::sort(pages, {}, &SettingsPageInfo::place);
    return pages;
}

} // namespace

SettingsWindow::SettingsWindow(const QString &parameters, QWidget *parent)
    : Tfrm_CustomedDlg(QStringLiteral("frmSystemSetting"), parent), m_titles(new QListWidget),
      m_pages(new QStackedWidget)
{
    setProperty("ManualChapter", QStringLiteral("settings"));
    const QString title = GetParamValue(parameters, QStringLiteral("FunTitle"));
    setWindowTitle(title.isEmpty() ? QStringLiteral("系统设置") : title);
    SetBodySize({900, 560});
    m_titles->setFixedWidth(160);
    auto *layout = new QHBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, Look::Margin);
    layout->addWidget(m_titles);
    layout->addWidget(m_pages, 1);

    const QStringList hidden =
        GetParamValue(parameters, QStringLiteral("NoVisibleMenus")).split(QLatin1Char('|'), Qt::SkipEmptyParts);
    const QString only = GetParamValue(parameters, QStringLiteral("OnlyMenu"));
    for (const SettingsPageInfo &page : ListedPages()) {
        if (hidden.contains(QLatin1String(page.code)) || (!only.isEmpty() && only != QLatin1String(page.code))
            || (page.isShown && !page.isShown()))
            continue;
        auto *item = new QListWidgetItem(QString::fromUtf8(page.title), m_titles);
        item->setData(EntryRole, QVariant::fromValue(reinterpret_cast<quintptr>(page.open)));
    }
    if (m_titles->count() == 0)
        throw Error(QStringLiteral("当前没有可以设置的项目。"));
    connect(m_titles, &QListWidget::currentRowChanged, this, &SettingsWindow::Show);
    m_titles->setVisible(only.isEmpty());
    m_titles->setCurrentRow(0);
}

void SettingsWindow::done(int result)
{
    auto *const page = static_cast<Page *>(m_pages->currentWidget());
    if (!page || page->IsAtWork() || page->Close())
        Tfrm_CustomedDlg::done(result);
}

void SettingsWindow::Show(int row)
{
    if (row == m_shown)
        return;
    if (auto *const old = static_cast<Page *>(m_pages->currentWidget()); old && !old->Close()) {
        // What was entered there can't be saved. A click marks its line after this.
        QMetaObject::invokeMethod(
            m_titles, [this] { m_titles->setCurrentRow(m_shown); }, Qt::QueuedConnection);
        return;
    }
    m_shown = row;
    const QListWidgetItem *item = m_titles->item(row);
    QString parameters;
    const ViewId view = reinterpret_cast<ViewEntry>(item->data(EntryRole).value<quintptr>())(0, {}, parameters);
    auto *page = new Page(view, {});
    m_pages->setCurrentIndex(m_pages->addWidget(page));
}
