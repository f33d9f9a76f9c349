#include "SettingsWindow.h"

#include "Functions.h"
#include "Page.h"
#include "controls/style/Look.h"
#include "frame/Error.h"
#include "frame/Module.h"

#include <QHBoxLayout>
#include <QListWidget>
#include <QStackedWidget>

namespace {

struct SettingsPage {
    const char *code;
    const char *title;
    const char *entry;
};

constexpr SettingsPage Pages[] = {
    {"M9302-02-01-00-00", "单位信息", "ShowCompanyInfo"},
    {"M9302-02-02-00-00", "办税信息", "ShowTaxInfoMgr"},
    {"M9302-02-03-00-00", "办税人员信息", "ShowTaxorInfo"},
    {"M9302-03-01-00-00", "申报安全设置", "ShowDeclareSecuritySet"},
    {"M9302-03-02-00-00", "申报模式设置", "ShowDeclareModeSet"},
    {"M9302-03-03-00-00", "缴款模式设置", "ShowPayTaxModeSet"},
    {"M9302-03-04-00-00", "算税方式设置", "ShowTaxBaseSetting"},
    {"M9302-03-05-00-00", "更正申报备份", "ShowAmendBackupSetting"},
    {"M9302-04-01-00-00", "专项附加扣除下载", "ShowDownLoadZXFJKC"},
    {"M9302-04-02-00-00", "登录密码", "ShowLogPwdMgr"},
    {"M9302-05-03-00-00", "自动备份", "ShowAutoBackup"},
    {"M9302-05-04-00-00", "备份恢复", "ShowBackupRestore"},
    {"M9302-05-01-00-00", "系统修复", "ShowLOMVEXFixMgrView"},
    {"M9302-05-02-00-00", "数据库修复", "ShowDBRepaire"},
};

constexpr int EntryRole = Qt::UserRole;
const QString Module = QStringLiteral("WorkbenchView");

} // namespace

SettingsWindow::SettingsWindow(const QString &parameters, QWidget *parent)
    : Tfrm_CustomedDlg(QStringLiteral("frmSystemSetting"), parent), m_titles(new QListWidget),
      m_pages(new QStackedWidget)
{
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
    for (const SettingsPage &page : Pages) {
        const QString entry = QString::fromLatin1(page.entry);
        if (hidden.contains(QLatin1String(page.code)) || (!only.isEmpty() && only != QLatin1String(page.code))
            || !Functions::FindEntry(Module, entry))
            continue;
        auto *item = new QListWidgetItem(QString::fromUtf8(page.title), m_titles);
        item->setData(EntryRole, entry);
    }
    if (m_titles->count() == 0)
        throw Error(QStringLiteral("当前没有可以设置的项目。"));
    connect(m_titles, &QListWidget::currentRowChanged, this, &SettingsWindow::Show);
    m_titles->setVisible(only.isEmpty());
    m_titles->setCurrentRow(0);
}

void SettingsWindow::Show(int row)
{
    if (auto *old = static_cast<Page *>(m_pages->currentWidget()))
        old->Close();
    const QListWidgetItem *item = m_titles->item(row);
    QString parameters;
    const ViewId view = Functions::FindEntry(Module, item->data(EntryRole).toString())(0, {}, parameters);
    auto *page = new Page(view, {});
    m_pages->setCurrentIndex(m_pages->addWidget(page));
}
