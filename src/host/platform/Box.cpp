#include "Box.h"

#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"

#include <QHBoxLayout>
#include <QLabel>

static bool Show(const QString &text, const QString &yes, const QString &no, QWidget *owner)
{
    constexpr int width = 420;
    Tfrm_CustomedDlg box(QStringLiteral("frmHostBox"), owner);
    box.setWindowTitle(QStringLiteral("提示"));
    auto *label = new QLabel(text);
    label->setObjectName(QStringLiteral("lblText"));
    label->setTextFormat(Qt::PlainText);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse); // names of files
    label->setWordWrap(true);
    label->setMinimumWidth(width);
    auto *layout = new QHBoxLayout(box.Body());
    layout->setContentsMargins(Look::Margin, Look::Margin, Look::Margin, Look::Margin);
    layout->addWidget(label);
    box.SetBodySize({width + 2 * Look::Margin, label->heightForWidth(width) + 2 * Look::Margin});
    TKRVSpeedButton *first = box.AddButton("btnYes", yes);
    QObject::connect(first, &QAbstractButton::clicked, &box, &QDialog::accept);
    if (!no.isEmpty())
        QObject::connect(box.AddButton("btnNo", no, TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, &box,
                         &QDialog::reject);
    first->setFocus();
    return box.ShowModal() == mrOk;
}

void ShowBox(const QString &text, QWidget *owner)
{
    Show(text, QStringLiteral("确定"), {}, owner);
}

bool AskBox(const QString &text, const QString &yes, const QString &no, QWidget *owner)
{
    return Show(text, yes, no, owner);
}
