/*
 * Hands http and https addresses to the desktop and falls back to a small window from which the
 * address can be copied. OpenWebPage asks IsWebAddress first; an address that is refused, or that
 * the desktop fails to open, goes on to ShowAddress, so the user gets to see it either way.
 */
#include "WebAddress.h"

#include "CustomedDlg.h"
#include "controls/fields/KRVEdit.h"
#include "controls/style/Look.h"
#include "frame/Log.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QLabel>

bool IsWebAddress(const QUrl &address)
{
    return address.isValid() && !address.host().isEmpty()
        && (address.scheme() == u"http" || address.scheme() == u"https");
}

void OpenWebPage(const QUrl &address)
{
    if (!IsWebAddress(address)) {
        LogMessage(QStringLiteral("[OpenWebPage]") + address.toString());
        return ShowAddress(QStringLiteral("以下地址不是网页，系统没有打开："), address.toString());
    }
    if (!QDesktopServices::openUrl(address))
        ShowAddress(QStringLiteral("浏览器未能打开，请将以下地址复制到浏览器地址栏："), address.toString());
}

void ShowAddress(const QString &text, const QString &address)
{
    Tfrm_CustomedDlg dialog(QStringLiteral("frmWebAddress"));
    dialog.setWindowTitle(QStringLiteral("提示"));
    auto *const label = new QLabel(text);
    label->setWordWrap(true);
    auto *const field = new TKRVEdit;
    field->setObjectName(QStringLiteral("edtAddress"));
    field->setReadOnly(true);
    field->setText(address);
    // A long address then shows its beginning, with the host, instead of its end.
    field->setCursorPosition(0);
    auto *const layout = new QVBoxLayout(dialog.Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
    layout->setSpacing(Look::Gap);
    layout->addWidget(label);
    layout->addWidget(field);
    dialog.SetBodySize({520, 130});
    // Capturing by reference works because ShowModal returns before address and dialog go out of
    // scope.
    QObject::connect(dialog.AddButton("btnCopy", QStringLiteral("复制")), &QAbstractButton::clicked, &dialog, [&] {
        QGuiApplication::clipboard()->setText(address);
        dialog.accept();
    });
    QObject::connect(dialog.AddButton("btnClose", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose),
                     &QAbstractButton::clicked, &dialog, &QDialog::reject);
    dialog.ShowModal();
}
