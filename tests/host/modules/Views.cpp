#include "controls/forms/CustomedViewer.h"
#include "frame/services/HostKit.h"
#include "interfaces/frame/EntryPoints.h"
#include "interfaces/workbench/SettingsPages.h"
#include "interfaces/workbench/WorkbenchEntries.h"

#include <QLabel>
#include <QVBoxLayout>

namespace {

// Says what it was opened with, and closes only when it is told to.
class View final : public Tfrm_CustomedViewer {
public:
    explicit View(const QString &text)
    {
        setAttribute(Qt::WA_DeleteOnClose);
        setObjectName(text);
        (new QVBoxLayout(this))->addWidget(new QLabel(text));
    }

protected:
    bool CanClose() override
    {
        setProperty("asked", property("asked").toInt() + 1);
        return !property("busy").toBool();
    }
    void showEvent(QShowEvent *event) override
    {
        Tfrm_CustomedViewer::showEvent(event);
        if (objectName().contains(u'-')) // as a page that loads a lot, but no settings
            QCoreApplication::processEvents();
    }
};

} // namespace

extern "C" TELQUIN_API int InternalViewCenter(int, const QString &code, QString &parameters)
{
    const bool isKnown = code.startsWith(QLatin1String("22-")) || code.startsWith(QLatin1String("19-"));
    return isKnown ? (new View(code + QLatin1Char(' ') + parameters))->Id() : -1;
}

void ListSettingsPages(std::vector<SettingsPageInfo> &pages)
{
    const ViewEntry open = [](int, const QString &, QString &) { return (new View(QStringLiteral("pay")))->Id(); };
    const ViewEntry next = [](int, const QString &, QString &) { return (new View(QStringLiteral("next")))->Id(); };
    pages = {{"M9302-03-04-00-00", "算税方式设置", 20, open, [] { return false; }},
             {"M9302-05-03-00-00", "自动备份", 30, next},
             {"M9302-03-03-00-00", "缴款模式设置", 10, open}};
}

// Shows a dialog that is closed again.
extern "C" TELQUIN_API int ShowToolsViewer(int, const QString &, QString &)
{
    return 0;
}

// A workbench that lets everybody in, and out again once the home page agrees.
static View *homePage = nullptr;

bool InitSubApp()
{
    return true;
}

void ExtraInit(QString &parameters)
{
    parameters = QStringLiteral("ExecuteRet=True;");
}

void LoginAgain(QString &parameters)
{
    parameters = QStringLiteral("ExecuteRet=True;");
}

bool ShowFrmView(int, const QString &)
{
    homePage = new View(QStringLiteral("home"));
    homePage->setAttribute(Qt::WA_DeleteOnClose, false);
    HostKit()->ModuleFormShowProc(homePage->Id(), {});
    return true;
}

bool FreeDLLProc()
{
    return !homePage->property("backup failed").toBool();
}
