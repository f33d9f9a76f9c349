#include "PayTaxReceipts.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/Base64.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/frame/IErrorInfo.h"
#include "payment/common/PayPage.h"

#include <QLabel>
#include <QPainter>

namespace {

constexpr QSize VoucherSize(256, 320);

// A way to pay: its first character on a plain ground.
QPixmap Icon(const QString &caption, QRgb ground, qreal ratio)
{
    constexpr int side = 32;
    QPixmap icon(QSize(side, side) * ratio);
    icon.setDevicePixelRatio(ratio);
    icon.fill(Qt::transparent);
    QPainter painter(&icon);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(QColor(ground));
    painter.setPen(Qt::NoPen);
    painter.drawRoundedRect(0, 0, side, side, 2 * Look::Radius, 2 * Look::Radius);
    painter.setPen(Qt::white);
    painter.setFont(Look::Font(16, true));
    painter.drawText(QRect(0, 0, side, side), Qt::AlignCenter, caption.left(1));
    return icon;
}

class TfrmQRCodePreView final : public Tfrm_CustomedDlg {
public:
    explicit TfrmQRCodePreView(const ISCJYTaxPayItem &item) : Tfrm_CustomedDlg(QStringLiteral("frmQRCodePreView"))
    {
        SetTitleBarVisible(false);
        SetBodySize({304, 393}); // the buttons are below it
        auto *const rows = new QVBoxLayout(Body());
        rows->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Gap);
        m_voucher->setObjectName(QStringLiteral("imgVoucher"));
        m_voucher->setFixedSize(VoucherSize);
        rows->addWidget(m_voucher);
        auto *const roads = new QHBoxLayout;
        const std::pair<QString, QRgb> icons[] = {{QStringLiteral("支付宝支付"), Look::Accent},
                                                  {QStringLiteral("云闪付"), Look::ErrorText},
                                                  {QStringLiteral("微信支付"), Look::Success}};
        for (const auto &[caption, ground] : icons) {
            auto *const road = new QVBoxLayout;
            auto *const icon = new QLabel, *const text = new QLabel(caption);
            icon->setPixmap(Icon(caption, ground, devicePixelRatioF()));
            text->setFont(Look::Font(12));
            road->addWidget(icon, 0, Qt::AlignHCenter);
            road->addWidget(text, 0, Qt::AlignHCenter);
            roads->addLayout(road);
        }
        rows->addLayout(roads);
        connect(AddButton("btnZFWC", QStringLiteral("支付完成")), &QAbstractButton::clicked, this,
                [this] { done(mrOk); });
        connect(AddButton("btnWZF", QStringLiteral("支付未完成"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        m_voucher->setPixmap(QPixmap::fromImage(BulidQRCode(item)));
    }

private:
    static QImage BulidQRCode(const ISCJYTaxPayItem &item)
    {
        QImage voucher(VoucherSize, QImage::Format_RGB32);
        voucher.fill(Qt::white);
        QPainter painter(&voucher);
        const INsrItem *const investor = GetTaxNsrManager()->FindNsrByID(item.NSRID());
        const QImage code = QImage::fromData(Base64DecodeString(item.EWM()));
        if (investor && !code.isNull())
            painter.drawImage(0, 32, code);
        painter.setPen(QColor(Look::Line));
        painter.drawRect(voucher.rect().adjusted(0, 0, -1, -1));
        if (!investor || code.isNull())
            return voucher;
        painter.setPen(QColor(Look::Text));
        painter.setFont(Look::Font(14));
        const auto write = [&](int top, const QString &text) {
            painter.drawText(QRect(8, top, VoucherSize.width() - 16, 22), Qt::AlignCenter, text);
        };
        write(10, item.SKSSQQ() + QStringLiteral("至") + item.SKSSQZ());
        write(288, QStringLiteral("%1(%2)").arg(item.XM(), investor->ZZHM()));
        return voucher;
    }

    QLabel *const m_voucher = new QLabel;
};

} // namespace

void ShowQRCodePreView(ISCJYTaxPayItems &items)
{
    if (items.GetCount() != 1)
        return;
    TfrmQRCodePreView dialog(*items.GetItem(0));
    if (dialog.ShowModal() == mrOk && GetSCJYTaxPayManager()->RefreshPayState(items.GetItem(0), ProgressWindow()) != 0)
        ShowInfo(GetSCJYTaxPayManager()->GetErrorInfo()->GetMessage());
}
