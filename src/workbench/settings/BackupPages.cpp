/*
 * Provides two settings views, one for the options of automatic backups and one to make, inspect
 * and restore copies. The second keeps the list from GetBackups in m_copies and shows one row for
 * each, and the selected row's position leads back to the file. Both ways to restore, from the
 * list or from a chosen file, meet in Restore, which looks into the copy and asks before it
 * replaces data. The functions and static entries at the end tie the views to the settings.
 */
#include "BackupPages.h"

#include "SettingsPage.h"
#include "controls/fields/KRVSpeedButton.h"
#include "controls/forms/Handlers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/services/Backups.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "interfaces/basefuncs/IUIService.h"
#include "workbench/companies/RegisterSteps.h"

#include <QDir>
#include <QFileInfo>
#include <QHeaderView>
#include <QLabel>
#include <QLocale>
#include <QScopeGuard>
#include <QScrollArea>
#include <QTreeWidget>

Tfrm_AutoBackup::Tfrm_AutoBackup() : Tfrm_CustomedViewer(QStringLiteral("frmAutoBackup")), m_options(new TframeDBBackup)
{
    auto *save = new TKRVSpeedButton(QStringLiteral("保存"));
    save->setObjectName(QStringLiteral("btnSave"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Look::Margin, Look::Margin, Look::Margin, Look::Margin);
    layout->setSpacing(Look::Margin);
    layout->addWidget(m_options);
    layout->addWidget(save, 0, Qt::AlignHCenter);
    layout->addStretch();
    // Success is reported here just when SaveInfo returns true; otherwise this handler adds no
    // message.
    connect(save, &QAbstractButton::clicked, this, [this] {
        if (m_options->SaveInfo())
            GlobalUIService()->ShowInfo(QStringLiteral("保存成功。"));
    });
}

Tfrm_BackupRestore::Tfrm_BackupRestore()
    : Tfrm_CustomedViewer(QStringLiteral("frmBackupRestore")), m_list(new QTreeWidget), m_folder(new QLabel),
      m_content(new QLabel)
{
    m_list->setObjectName(QStringLiteral("lstCopies"));
    m_list->setHeaderLabels(
        {QStringLiteral("备份时间"), QStringLiteral("来源"), QStringLiteral("大小"), QStringLiteral("文件")});
    m_list->setRootIsDecorated(false);
    m_list->setAllColumnsShowFocus(true);
    m_list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    TVstUtils::InitTreeStyle(m_list);
    for (QLabel *label : {m_folder, m_content}) {
        // Paths and backup contents are shown literally. With automatic detection, a name that
        // looks like markup would be rendered as such.
        label->setTextFormat(Qt::PlainText);
        label->setTextInteractionFlags(Qt::TextSelectableByMouse);
        label->setWordWrap(true);
    }
    m_content->setObjectName(QStringLiteral("lblContent"));

    m_make = AddButton("btnBackup", QStringLiteral("立即备份"), &Tfrm_BackupRestore::Make);
    m_look = AddButton("btnLook", QStringLiteral("查看内容"), &Tfrm_BackupRestore::Look);
    m_restore = AddButton("btnRestore", QStringLiteral("恢复"), &Tfrm_BackupRestore::RestoreChosen);
    auto *other = AddButton("btnOther", QStringLiteral("选择其他文件"), &Tfrm_BackupRestore::RestoreOther);
    for (TKRVSpeedButton *button : {m_look, m_restore, other})
        button->SetButtonKind(TKRVSpeedButton::mbkClose);
    auto *buttons = new QHBoxLayout;
    buttons->setSpacing(Look::Gap);
    for (TKRVSpeedButton *button : {m_make, m_look, m_restore, other})
        buttons->addWidget(button);
    buttons->addStretch();

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, 0, 0);
    layout->setSpacing(2 * Look::Gap);
    layout->addWidget(m_folder);
    layout->addWidget(m_list, 1);
    auto *content = new QScrollArea; // thirty companies would push the buttons out of the window
    content->setObjectName(QStringLiteral("scrContent"));
    content->setWidgetResizable(true);
    content->setFrameShape(QFrame::NoFrame);
    content->setWidget(m_content);
    content->setSizeAdjustPolicy(QAbstractScrollArea::AdjustToContents); // the copies have the rest
    content->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
    // The area grows with its text up to ten lines and scrolls beyond that; the minimum keeps one
    // line readable in a low window.
    content->setMaximumHeight(10 * fontMetrics().lineSpacing());
    content->setMinimumHeight(fontMetrics().lineSpacing());
    m_content->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    layout->addWidget(content);
    layout->addLayout(buttons);

    // The text below the list belongs to the row selected before, so it is cleared on each change.
    // Without a current row Chosen is empty and both buttons go off.
    connect(m_list, &QTreeWidget::currentItemChanged, this, [this] {
        Describe({});
        for (TKRVSpeedButton *button : {m_look, m_restore})
            button->setEnabled(!Chosen().isEmpty());
    });
    connect(m_list, &QTreeWidget::itemActivated, this, &Tfrm_BackupRestore::Look);
    // Comes last because it needs the finished page: Describe looks up the scroll area by its
    // name, and selecting the first row triggers the connection above.
    ShowCopies();
}

// Wraps the handler so that each click runs through Handle under the button's name. The lambda
// stores the pointer and not a copy of the name, so callers have to pass a string that outlives
// the button, such as a literal.
TKRVSpeedButton *Tfrm_BackupRestore::AddButton(const char *name, const QString &caption,
                                               void (Tfrm_BackupRestore::*handler)())
{
    auto *button = new TKRVSpeedButton(caption);
    button->setObjectName(QString::fromLatin1(name));
    connect(button, &QAbstractButton::clicked, this,
            [this, name, handler] { Handle(name, [&] { (this->*handler)(); }); });
    return button;
}

// Without a text the copies have its room.
void Tfrm_BackupRestore::Describe(const QString &content)
{
    m_content->setText(content);
    findChild<QWidget *>(QStringLiteral("scrContent"))->setHidden(content.isEmpty());
}

// Reads folder and copies anew and rebuilds the list. Rows are added in the order of m_copies and
// must stay in it, because Chosen uses a row's position as the index. The row for a copy takes its
// origin text by the numeric value of its kind, so that array has to follow the order of the
// enumeration.
void Tfrm_BackupRestore::ShowCopies()
{
    const QString folder = QDir::toNativeSeparators(GetBackups()->Folder());
    m_folder->setText(QDir(folder).exists()
                          ? QStringLiteral("备份目录：") + folder
                          : QStringLiteral("备份目录%1不存在，请在【自动备份】中重新选择。").arg(folder));
    m_copies = GetBackups()->Copies();
    m_list->clear();
    const QString origins[] = {QStringLiteral("自动备份"), QStringLiteral("手动备份"), QStringLiteral("恢复前保留")};
    for (const BackupCopy &copy : std::as_const(m_copies))
        new QTreeWidgetItem(m_list,
                            {copy.made.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")),
                             origins[static_cast<int>(copy.kind)], QLocale::c().formattedDataSize(copy.size),
                             QFileInfo(copy.file).fileName()});
    // With no copies topLevelItem returns null, which leaves the list without a current row.
    m_list->setCurrentItem(m_list->topLevelItem(0));
    for (TKRVSpeedButton *button : {m_look, m_restore})
        button->setEnabled(!m_copies.isEmpty());
    // Has to follow the selection, whose signal clears this text. The hint to make a first backup
    // would otherwise vanish at once.
    Describe(m_copies.isEmpty() ? QStringLiteral("还没有备份。点击【立即备份】生成第一份。") : QString());
    m_list->setFocus();
}

QString Tfrm_BackupRestore::Chosen() const
{
    // Without a current row the index is -1. QList::value then returns a default entry instead of
    // failing, and its file name is empty.
    return m_copies.value(m_list->indexOfTopLevelItem(m_list->currentItem())).file;
}

// An empty fault means success. The splash is closed before the message opens, so it can't cover
// it, and the list is reread in either case, so a new copy is already visible behind the message.
void Tfrm_BackupRestore::Make()
{
    HostKit()->SplashStatus(QStringLiteral("正在备份数据，请稍候..."));
    const QString fault = GetBackups()->Make();
    HostKit()->CloseSplash();
    ShowCopies();
    GlobalUIService()->ShowInfo(fault.isEmpty() ? QStringLiteral("备份成功。") : fault);
}

// Shows the fault or the companies in the copy in the same place under the list. A readable copy
// without companies gets a text of its own, since an empty one would hide the area.
void Tfrm_BackupRestore::Look()
{
    QStringList content;
    const QString fault = GetBackups()->Look(Chosen(), content);
    if (!fault.isEmpty())
        Describe(fault);
    else
        Describe(content.isEmpty() ? QStringLiteral("备份中没有单位。") : content.join(QLatin1Char('\n')));
}

void Tfrm_BackupRestore::RestoreChosen()
{
    Restore(Chosen());
}

void Tfrm_BackupRestore::RestoreOther()
{
    QString file;
    // A cancelled file dialog ends here without a message.
    if (GlobalUIService()->OpenFileDialog(file, QStringLiteral("选择备份文件"), QStringLiteral("备份文件|*.db;*.dat")))
        Restore(file);
}

// Looks into the file first, so one that can't be read is reported before any question is asked.
// The question then gathers what would be lost: declarations and persons newer than the copy,
// followed by the companies in it. Nothing is replaced until the user confirms; a refusal returns
// without a message.
void Tfrm_BackupRestore::Restore(const QString &file)
{
    QStringList content;
    QString fault = GetBackups()->Look(file, content);
    if (fault.isEmpty()) {
        QString question =
            QStringLiteral("确定用该备份替换当前的全部数据吗？当前数据会保留为一份新的备份，系统将自动重启。\n\n");
        if (const QStringList since = GetBackups()->DeclaredSince(file); !since.isEmpty()) {
            constexpr qsizetype most = 10;
            question +=
                QStringLiteral(
                    "以下税款所属月份在该备份之后申报、更正或作废，恢复后需要从税务局获取申报记录才能更正或作废：\n")
                + since.first(std::min(most, since.size())).join(QLatin1Char('\n'))
                + (since.size() > most ? QStringLiteral("\n等%1项").arg(since.size()) : QString())
                + QStringLiteral("\n\n");
        }
        if (const QStringList since = GetBackups()->RegisteredSince(file); !since.isEmpty()) {
            question += QStringLiteral("以下人员在该备份之后采集，恢复后需要重新采集：\n")
                + since.join(QLatin1Char('\n')) + QStringLiteral("\n\n");
        }
        question += QStringLiteral("备份中的单位：\n") + content.join(QLatin1Char('\n'));
        if (!GlobalUIService()->Confirm(question))
            return;
        fault = GetBackups()->Restore(file);
    }
    GlobalUIService()->ShowInfo(fault); // nothing when the program starts anew
}

extern "C" TELQUIN_API int ShowAutoBackup(int, const QString &, QString &)
{
    return OpenView<Tfrm_AutoBackup>("ShowAutoBackup");
}
static const SettingsEntry showAutoBackup({"M9302-05-03-00-00", "自动备份", 110, &ShowAutoBackup});

extern "C" TELQUIN_API int ShowBackupRestore(int, const QString &, QString &)
{
    return OpenView<Tfrm_BackupRestore>("ShowBackupRestore");
}
static const SettingsEntry showBackupRestore({"M9302-05-04-00-00", "备份恢复", 120, &ShowBackupRestore});
