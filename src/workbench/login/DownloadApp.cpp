#include "DownloadApp.h"

#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "platform/qrcode/QRCode.h"

#include <QBoxLayout>
#include <QLabel>

void ShowDownloadAppView(QWidget *owner)
{
    Guarded("ShowDownloadAppView", nullptr, false, [&] {
        const QPixmap code =
            QPixmap::fromImage(QRCode(GetCodeDictService()->GetPelliskoDownLoadUrlCodeDict()->GetAppUrl(), 4));
        if (code.isNull()) {
            GlobalUIService()->ShowInfo(QStringLiteral("加载APP二维码失败，请联系主管税务机关。"));
            return false;
        }
        Tfrm_CustomedDlg dialog(QStringLiteral("frmDownloadApp"), owner);
        dialog.setWindowTitle(QStringLiteral("下载APP"));
        auto *title = new QLabel(QStringLiteral("请扫描二维码下载Pellisko"));
        title->setFont(Look::Font(16));
        auto *picture = new QLabel;
        picture->setObjectName(QStringLiteral("imgAPP"));
        picture->setPixmap(code);
        auto *layout = new QVBoxLayout(dialog.Body());
        layout->setSpacing(2 * Look::Gap);
        layout->addStretch();
        layout->addWidget(title, 0, Qt::AlignHCenter);
        layout->addWidget(picture, 0, Qt::AlignHCenter);
        layout->addStretch();
        dialog.SetBodySize({360, 280});
        dialog.ShowModal();
        return true;
    });
}
