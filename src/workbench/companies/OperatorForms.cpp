/*
 * Provides two windows around the start of work: a form that collects the operator's details when
 * none are known, and a welcome picture that closes by itself. The form borrows the operator page
 * of the registration wizard, which loads, checks and stores the fields, so the dialog adds only
 * the frame and the button. The picture is painted from a file or, failing that, drawn by hand.
 */
#include "OperatorForms.h"

#include "RegisterSteps.h"
#include "controls/style/Icons.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"
#include "frame/services/CZYManager.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/HostKit.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/host/IPlatformManager.h"
#include "workbench/login/Banner.h"

#include <QLabel>
#include <QPainter>
#include <QScreen>
#include <QTimer>

Tfrm_CZYDataCollect::Tfrm_CZYDataCollect()
    : Tfrm_CustomedDlg(QStringLiteral("frmCZYDataCollect")), m_person(new TframeTaxorCollect)
{
    setWindowTitle(QStringLiteral("办税人员基本信息"));
    auto *note =
        new QLabel(QStringLiteral("为厘清征纳双方责任，降低纳税人及办税人员在办税过程中涉及的税务风险，保障纳税人合法"
                                  "权益，请您如实填写以下基本信息："));
    note->setWordWrap(true);
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, Look::Gap);
    layout->setSpacing(2 * Look::Gap);
    layout->addWidget(note);
    layout->addWidget(m_person);
    SetBodySize({620, 330});
    // The page's own SaveInfo decides: while it refuses, the dialog stays open.
    connect(AddButton("btnSave1", QStringLiteral("保存")), &QAbstractButton::clicked, this, [this] {
        if (m_person->SaveInfo())
            accept();
    });
}

bool Tfrm_CZYDataCollect::Collect()
{
    // True means that the form was shown, even if it was closed without saving. False means that a
    // name was known already, and it is also the fallback given to Guarded.
    return Guarded("Tfrm_CZYDataCollect.Collect", nullptr, false, [this] {
        if (!GetCZYManager()->Name().isEmpty())
            return false;
        HostKit()->CloseSplash();
        m_person->InitFrame();
        Tfrm_CustomedDlg::ShowModal();
        return true;
    });
}

// Welcome

TfrmDkdjWelcome::TfrmDkdjWelcome() : QDialog(nullptr, Qt::Dialog | Qt::FramelessWindowHint)
{
    Look::Apply();
    resize(799, 492);
}

int TfrmDkdjWelcome::ShowModal()
{
    constexpr int moment = 2300; // milliseconds
    // Subtracting the window's own middle turns a centre into a top left corner: at 799 by 492 the
    // window moves 399 left of and 245 above the screen's centre.
    move(screen()->availableGeometry().center() - rect().center());
    // With the dialog as context the timer lapses if the dialog is destroyed first.
    QTimer::singleShot(moment, this, &QDialog::accept);
    return exec();
}

void TfrmDkdjWelcome::mousePressEvent(QMouseEvent *)
{
    accept(); // who has seen it needn't wait
}

void TfrmDkdjWelcome::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    if (GlobalPlatformManager()->AppCode() == u"M7") { // an edition with a picture of its own
        const QString folder = GlobalDKDJSubAppInfo()->Path().replace(QLatin1String("LOMVEX"), QLatin1String("TOVRA"));
        // A missing or unreadable file gives a null pixmap, and painting goes on with the drawn
        // banner below. The folder must end in a separator, as the rest is simply appended.
        if (const QPixmap picture(folder + QStringLiteral("Images/login/login_welcome.png")); !picture.isNull())
            return painter.drawPixmap(rect(), picture);
    }
    DrawBanner(painter, rect());
    Look::Icon(QStringLiteral("telquin")).paint(&painter, {60, 130, 72, 72});
    painter.setPen(Qt::white);
    painter.setFont(Look::Font(36, true));
    painter.drawText(QRect(60, 220, 680, 60), Qt::AlignLeft | Qt::AlignVCenter, QStringLiteral("欢迎使用 Telquin"));
    painter.setFont(Look::Font(18));
    painter.drawText(QRect(60, 280, 680, 40), Qt::AlignLeft | Qt::AlignVCenter, QStringLiteral("个人所得税扣缴申报"));
}
