#include "InputDialogs.h"

#include "BaseForm.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/SharedPicture.h"
#include "controls/style/Look.h"
#include "frame/DelimitedList.h"

#include <QBoxLayout>
#include <QLabel>

namespace {

// A field with 确定 and 取消 below it.
class TfrmFieldDialog : public TfrmBase {
public:
    TfrmFieldDialog(const QString &title, const QString &info, QWidget *field)
        : TfrmBase(QStringLiteral("frmInputDialog")), m_field(field)
    {
        setWindowTitle(title);
        auto *layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 20, Look::Margin, 20);
        layout->setSpacing(Look::Gap);
        if (!info.isEmpty()) {
            auto *label = new QLabel(info);
            label->setObjectName(QStringLiteral("lblInfo"));
            label->setTextFormat(Qt::PlainText);
            label->setWordWrap(true);
            layout->addWidget(label);
        }
        field->setFixedWidth(364);
        layout->addWidget(field);
        m_ok = AddButton("btnOk", QStringLiteral("确定"));
        m_cancel = AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose);
        connect(m_ok, &QAbstractButton::clicked, this, &QDialog::accept);
        connect(m_cancel, &QAbstractButton::clicked, this, &QDialog::reject);
        field->setFocus();
    }

    // What the shared picture shows of the dialog.
    QString content;
    QString fieldName;
    QString fieldCaption;
    ShareControlType fieldType = sctEdit;

protected:
    bool UpdatePopupView() override
    {
        if (TfrmBase::UpdatePopupView())
            return true;
        IShareDataInf *picture = SharedPicture();
        IModuleViewDataInf *popup = picture->GetCurrentPopup();
        popup->SetContent(content);
        popup->AddControl(fieldName, m_field, fieldType, fieldCaption, 0, 0, 0, 0);
        popup->AddControl(QStringLiteral("enter"), m_ok, sctButton, m_ok->text(), 0, 0, 0, 0);
        popup->AddControl(QStringLiteral("cancel"), m_cancel, sctButton, m_cancel->text(), 0, 0, 0, 0);
        picture->OpenedPopup(static_cast<int>(winId()), ModuleCode(), windowTitle(), svtConfirm);
        return false;
    }

private:
    QWidget *m_field;
    TKRVSpeedButton *m_ok;
    TKRVSpeedButton *m_cancel;
};

} // namespace

bool ShowInputDialog(const QString &title, QString &value, const QString &initialText, bool password)
{
    auto *edit = new TKRVEdit;
    edit->setObjectName(QStringLiteral("edtText"));
    edit->SetTabOnEnter(false); // Enter confirms
    edit->setEchoMode(password ? QLineEdit::Password : QLineEdit::Normal);
    edit->setText(initialText);
    TfrmFieldDialog dialog(title, {}, edit);
    dialog.content = password ? QString() : initialText;
    dialog.fieldName = QStringLiteral("edttext");
    dialog.fieldCaption = QStringLiteral("输入框");
    if (dialog.ShowModal() != mrOk)
        return false;
    value = edit->text();
    return true;
}

int ShowSelectDialog(const QString &title, const QString &info, const QString &items, QString &selected)
{
    auto *combo = new TKRVComboBox;
    combo->setObjectName(QStringLiteral("cbxItems"));
    combo->SetTabOnEnter(false);
    combo->addItems(DelimitedList(items, u','));
    TfrmFieldDialog dialog(title, info, combo);
    dialog.content = info;
    dialog.fieldName = QStringLiteral("cbxitems");
    for (int i = 0; i < combo->count(); ++i)
        dialog.fieldCaption += combo->itemText(i) + QStringLiteral("||");
    dialog.fieldType = sctComboBox;
    if (dialog.ShowModal() != mrOk)
        return -1;
    selected = combo->currentText().trimmed();
    return 0;
}
