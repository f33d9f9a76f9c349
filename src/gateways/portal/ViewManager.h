#pragma once

#include "frame/ErrorInfo.h"
#include "interfaces/host/PortalExports.h"

// Opens views by the code of their function and shows them in the host.
class TViewManager {
public:
    bool LoadViewer(int application, int frame, QString &parameters); // true, too, when there is nothing to show
    IErrorInfo *GetErrorInfo() const { return m_error.Get(); }

    static QString ParseParam(const QString &text, const QString &key, QChar separator = u';');

private:
    int CreateViewer(int application, const QString &code, QString &parameters);
    void FindViewCenter();
    void ShowView(int view, const QString &code);

    decltype(&DKDJViewCenter) m_viewCenter = nullptr; // stays until the process ends
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};
