/*
 * Two settings pages for repairing the installation and the database, and the dialog with the
 * update notes. The pages hold little more than text and a button: one starts an outside tool, the
 * other hands over to OfferDatabaseRepair. The addresses of the installer and of the notes come
 * from the installation settings when they are needed, and an empty one leads to a message instead
 * of a page.
 */
#include "DatabaseVersion.h"
#include "SettingsPage.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/WebAddress.h"
#include "controls/style/Look.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/PlatformManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "platform/system/InstallationSettings.h"

#include <QFileInfo>
#include <QLabel>
#include <QLayout>
#include <QProcess>
#include <QRandomGenerator>
#include <QUrl>

namespace {

// Starts the outside repair tool, which ends this program and starts it again.
class TfrmLOMVEXFixMgr final : public TSettingsPage {
public:
    TfrmLOMVEXFixMgr() : TSettingsPage("frmLOMVEXFixMgr")
    {
        QLabel *text = AddText({});
        // AddText sets plain text, so the format has to change before the text with its link is
        // set.
        text->setTextFormat(Qt::RichText);
        text->setText(QStringLiteral("系统使用过程中，如出现<b>异常、模板文件找不到</b>等情况，且无法自行解决时，推荐您"
                                     "<a href='#'>【下载安装包】</a>获取最新安装包进行修复安装。"));
        text->setTextInteractionFlags(Qt::LinksAccessibleByMouse | Qt::LinksAccessibleByKeyboard);
        // The "#" in the link is only a trigger. The real address is read at each click, so a
        // changed setting needs no new page.
        connect(text, &QLabel::linkActivated, this, [] {
            const QString address = InstallationSetting(QStringLiteral("Workbench/InstallPage"), {});
            if (address.isEmpty())
                GlobalUIService()->ShowInfo(QStringLiteral("当前安装包下载地址为空，请联系主管税务机关。"));
            else
                OpenWebPage(QUrl(address));
        });
        AddText(QStringLiteral("您也可以点击下方【自动修复】按钮进行修复。自动修复不会影响您的数据。"));
        AddText(QStringLiteral("修复过程中，系统将会自动退出。修复完成后，将会自动重启。"));
        AddButton("btnModify", QStringLiteral("自动修复"), [] {
            if (!GlobalUIService()->Confirm(QStringLiteral("是否确认对系统进行修复？")))
                return;
            // Path() has to end with a separator, as the file name is simply appended to it.
            const QFileInfo tool(GlobalDKDJSubAppInfo()->Path() + QStringLiteral("LOMVEXFixTool.exe"));
            // Started detached, so the tool lives on when this program ends. The parameters are
            // one single argument, and the tool's own folder is its working directory. A false
            // result means it could not be started, which is reported as not installed.
            if (!QProcess::startDetached(tool.filePath(), {QStringLiteral("DownloadName=QLB;CzlxDm=02")}, tool.path()))
                GlobalUIService()->ShowInfo(QStringLiteral("修复工具未安装，请下载安装包进行修复安装。"));
        });
        End();
    }
};

class Tfrm_DBRepaire final : public TSettingsPage {
public:
    Tfrm_DBRepaire() : TSettingsPage("frmDBRepaire")
    {
        AddText(QStringLiteral(
            "系统使用过程中，如果出现“执行数据库操作失败”的情况，您可以点击【确定】按钮尝试修复。修复完成，"
            "系统将自动为您重启。如果修复后问题仍存在，请联系主管税务机关。"));
        // The page itself repairs nothing and asks nothing; all of that is left to
        // OfferDatabaseRepair.
        AddButton("btnOk", QStringLiteral("确定"), [] { OfferDatabaseRepair(QStringLiteral("系统设置-数据库升级")); });
        End();
    }
};

} // namespace

extern "C" TELQUIN_API int ShowLOMVEXFixMgrView(int, const QString &, QString &)
{
    return OpenView<TfrmLOMVEXFixMgr>("ShowLOMVEXFixMgrView");
}
// The entry has to be a static object: its constructor registers the page while the program
// starts.
static const SettingsEntry showLOMVEXFixMgrView({"M9302-05-01-00-00", "系统修复", 130, &ShowLOMVEXFixMgrView});

extern "C" TELQUIN_API int ShowDBRepaire(int, const QString &, QString &)
{
    return OpenView<Tfrm_DBRepaire>("ShowDBRepaire");
}
static const SettingsEntry showDBRepaire({"M9302-05-02-00-00", "数据库修复", 140, &ShowDBRepaire});

// A number at the end of the address keeps an old page out of the way.
void ShowUpdateInfo(int)
{
    Handle("ShowUpdateInfo", [] {
        const QString address = InstallationSetting(QStringLiteral("Workbench/UpdateNotes"), {});
        if (address.isEmpty())
            return GlobalUIService()->ShowInfo(QStringLiteral("当前版本没有升级说明。"));
        // The dialog lives on the stack. ShowModal returns only after it is closed, so the web
        // page inside its body has a parent for as long as it is shown.
        Tfrm_CustomedDlg notes(QStringLiteral("frmUpdateInfo"));
        notes.setWindowTitle(QStringLiteral("升级说明"));
        notes.SetBodySize({760, 520});
        // Adds a number from 0 to 9999 directly to the address, with no separator. The setting
        // therefore has to end where digits may follow: "?r=" becomes "?r=4711".
        GetPlatformManager()->ShowWebPage(notes.Body(),
                                          address + QString::number(QRandomGenerator::global()->bounded(10000)));
        notes.ShowModal();
    });
}
