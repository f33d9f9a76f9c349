/*
 * Exports the functions by which views of the portal are opened. They differ only in name: each
 * passes its arguments on to OpenPortalView, where one shared manager reads the code from the
 * parameters and shows the view. A failure ends in the debug log and isn't reported to the caller.
 */
#include "ViewManager.h"
#include "frame/Log.h"

static void OpenPortalView(int application, int frame, QString &parameters)
{
    // Built at the first call and shared by all exports, so the view function that it has looked
    // up is reused by later calls.
    static TViewManager manager;
    if (!manager.LoadViewer(application, frame, parameters))
        DebugLog(manager.GetErrorInfo()->GetMessage()); // the user sees nothing
}

// The name doesn't matter: the code in the parameters says which view is meant.
#define PORTAL_ENTRY(name)                                                                                             \
    extern "C" TELQUIN_API void name(int application, int frame, QString &parameters)                                  \
    {                                                                                                                  \
        OpenPortalView(application, frame, parameters);                                                                \
    }
// Each line expands to a complete function with C linkage, so the exported name carries no C++
// signature.
PORTAL_ENTRY(ShowFLSDMgr)
PORTAL_ENTRY(ShowFLSDList)
PORTAL_ENTRY(ShowFLSDJMSX)
PORTAL_ENTRY(ShowFLSDGQZR)
PORTAL_ENTRY(ShowFillYKYJReport)
PORTAL_ENTRY(PayTaxG3SKJN)
PORTAL_ENTRY(PayTaxG3LSCX)
PORTAL_ENTRY(PayTaxYHDJKPZ)
PORTAL_ENTRY(ShowNSRInfoMgr)
PORTAL_ENTRY(ShowFJMMgr)
PORTAL_ENTRY(ShowFJMList)
PORTAL_ENTRY(ShowFQBADetail)
PORTAL_ENTRY(ShowDYNSBADetail)
PORTAL_ENTRY(ShowKJCGZHBADetail)
PORTAL_ENTRY(ShowKJCGZHXJJLBADetail)
PORTAL_ENTRY(ShowGQJLQKBGBDetail)
PORTAL_ENTRY(ShowPYCJBGBDetail)
PORTAL_ENTRY(ShowPYCJBGBDetailList)
PORTAL_ENTRY(ShowQueryReport)
PORTAL_ENTRY(ShowQueryGRSBReport)
PORTAL_ENTRY(ShowJsjlcx)
PORTAL_ENTRY(ShowMessageCenter)
PORTAL_ENTRY(ShowSCJYDataCollectView)
PORTAL_ENTRY(ShowScjyDeclareFeedbackView)
PORTAL_ENTRY(ShowBusinessPayView)
PORTAL_ENTRY(ShowZXFJKCMgrView)
PORTAL_ENTRY(ShowWtnbDataCollectView)
PORTAL_ENTRY(ShowWtnbPayTaxView)
PORTAL_ENTRY(ShowHdTfSxf)
PORTAL_ENTRY(ShowScheduleView)
PORTAL_ENTRY(ShowYLJKView)
PORTAL_ENTRY(ShowPayTaxThirdView)
PORTAL_ENTRY(ShowXSGMgr)
PORTAL_ENTRY(ShowGRYLJMgr)
#undef PORTAL_ENTRY

extern "C" TELQUIN_API int ShowSBMMView(int application, int frame, QString &parameters)
{
    // The result is 0 even when no view could be opened.
    OpenPortalView(application, frame, parameters);
    return 0;
}
