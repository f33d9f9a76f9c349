/*
 * Turns a parameter text into a page of the host. LoadViewer reads the function code, CreateViewer
 * has the ViewHub module make the view and gives its id, and ShowView wraps that view in a page
 * and hands it to the host. The module's function is looked up at first need and kept in
 * m_viewCenter. A PortalError from any of these steps ends in LoadViewer, which stores its message
 * for GetErrorInfo.
 */
#include "ViewManager.h"

#include "OwnSubApp.h"
#include "WarpedView.h"
#include "frame/Guarded.h"
#include "frame/services/HostKit.h"
#include "platform/root/ModuleLoader.h"

static constexpr int ecPortal = 1;
// Stands in place of a view id and counts as success, but no page is made.
static constexpr int NothingToShow = -1;

// A failure whose reason the host can ask for.
class PortalError final : public Error {
    using Error::Error;
};

// A key at the start of a pair comes before one that is only a part of another text.
QString TViewManager::ParseParam(const QString &text, const QString &key, QChar separator)
{
    if (key.isEmpty())
        return {};
    const QString pair = key + u'=';
    // In "a=1;funcode=7" the search for ";funcode=" gives 3, the place of the separator; one
    // further is the key itself.
    qsizetype found = text.startsWith(pair) ? 0 : text.indexOf(separator + pair);
    if (found > 0)
        ++found;
    // Last resort: the key anywhere, so "xfuncode=5" still gives 5 for "funcode".
    if (found < 0)
        found = text.indexOf(key);
    if (found < 0)
        return {};
    const qsizetype start = found + pair.size();
    // The last value needs no separator after it and runs to the end of the text.
    const qsizetype end = text.indexOf(separator, start);
    return text.mid(start, end < 0 ? -1 : end - start);
}

bool TViewManager::LoadViewer(int application, int frame, QString &parameters)
{
    Q_UNUSED(frame) // there is one main window
    return Guarded("TViewManager.LoadViewer", m_error.Get(), false, [&] {
        QString code;
        // The search minds the letter case, so each spelling is tried; the first with a value
        // wins.
        for (const char *key : {"funcode", "funccode", "FunCode", "FuncCode"}) {
            if (code = ParseParam(parameters, QString::fromLatin1(key)); !code.isEmpty())
                break;
        }
        if (code.isEmpty())
            return false;
        // A full code such as "M9300-123" becomes "123"; ShowView puts the front part on again.
        if (code.mid(2, 4) == u"300-")
            code.remove(0, 6);
        try {
            const int view = CreateViewer(application, code, parameters);
            if (view != NothingToShow)
                ShowView(view, code);
            return true;
        } catch (const PortalError &reason) {
            LogMessage(QStringLiteral("[TViewManager.LoadViewer]") + reason.Message());
            m_error->SetError(ecPortal, reason.Message());
            return false;
        }
    });
}

int TViewManager::CreateViewer(int application, const QString &code, QString &parameters)
{
    const LogScope scope(QStringLiteral("TViewManager.CreateViewer"));
    FindViewCenter();
    const int view = m_viewCenter(this, application, code, parameters);
    // An id alone isn't enough, the view must exist. The reason is read from the parameters after
    // the call, and is empty when they hold no DKDJERR.
    if (view != NothingToShow && !FindView(view))
        throw PortalError(ParseParam(parameters, QStringLiteral("DKDJERR")));
    return view;
}

void TViewManager::FindViewCenter()
{
    const QString library = QStringLiteral("ViewHub");
    // After a failure the pointer is still null, so the next call tries again.
    if (m_viewCenter)
        return;
    if (!ModuleLoader::Loaded().contains(library)) {
        // By its full path, so that no other folder is searched.
        const QString file = Paths::Modules() + QStringLiteral("/Common/") + library;
        if (const QString reason = ModuleLoader::Load(file); !reason.isEmpty()) {
            const QString message = QStringLiteral("系统异常，加载ViewHub.dll失败。");
            LogMessage(QStringLiteral("TViewManager.LoadViewer 加载%1失败：%2，提示：%3。").arg(file, reason, message));
            throw PortalError(message);
        }
    }
    const QString name = QStringLiteral("DKDJViewCenter");
    // The cast takes the signature from the declaration of DKDJViewCenter; the lookup itself
    // checks only the name.
    m_viewCenter = reinterpret_cast<decltype(m_viewCenter)>(ModuleLoader::FindExport(library, name));
    if (!m_viewCenter) {
        const QString message = QStringLiteral("系统异常，创建窗口失败。");
        LogMessage(QStringLiteral("TViewManager.LoadViewer 获取导出函数%1失败，提示：%2。").arg(name, message));
        throw PortalError(message);
    }
}

// The host tells pages apart by their full code, and one without a code would take the home page's place.
void TViewManager::ShowView(int view, const QString &code)
{
    const LogScope scope(QStringLiteral("TViewManager.ShowView"));
    // No owner is needed here: the page deletes itself when it closes.
    auto *const wrapper = new Tfrm_DKDJWarpedCustom(view);
    // With M9 as the own code, "123" becomes "funccode=M9300-123;" and "300-12" becomes
    // "funccode=M9300-12;".
    const QString area = code.startsWith(u"300-") ? QString() : QStringLiteral("300-");
    HostKit()->ModuleFormShowProc(wrapper->Id(), QStringLiteral("funccode=") + GetOwnSubAppCode() + area + code + u';');
}
