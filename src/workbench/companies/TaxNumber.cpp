#include "TaxNumber.h"

#include "controls/fields/KRVEdit.h"
#include "controls/style/Look.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QFormLayout>
#include <QKeyEvent>
#include <QRegularExpression>

namespace {

class KeyFilter final : public QObject {
public:
    KeyFilter(QLineEdit *edit, const QString &characters) : QObject(edit), m_characters(characters)
    {
        edit->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        const QString typed = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->text() : QString();
        return !typed.isEmpty() && typed[0].isPrint() && !m_characters.contains(typed[0]);
    }

private:
    const QString m_characters;
};

} // namespace

void AllowKeys(QLineEdit *edit, const QString &characters)
{
    new KeyFilter(edit, characters);
}

bool Refuse(QWidget *field, const QString &message)
{
    GlobalUIService()->ShowInfo(message);
    field->setFocus();
    if (auto *edit = qobject_cast<QLineEdit *>(field))
        edit->selectAll();
    return false;
}

TTaxNumber::TTaxNumber(QWidget *parent) : QWidget(parent), m_number(new TKRVEdit), m_again(new TKRVEdit)
{
    constexpr int longest = 20;
    auto *layout = new QFormLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setHorizontalSpacing(12);
    layout->setVerticalSpacing(20);
    layout->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_number->setObjectName(QStringLiteral("edtNSRSBH"));
    m_again->setObjectName(QStringLiteral("edtQRNSRSBH"));
    layout->addRow(QStringLiteral("纳税人识别号："), m_number);
    layout->addRow(QStringLiteral("确认纳税人识别号："), m_again);
    for (TKRVEdit *edit : {m_number, m_again}) {
        connect(edit, &QLineEdit::textEdited, edit, [edit](const QString &text) {
            const int cursor = edit->cursorPosition();
            edit->setText(text.toUpper());
            edit->setCursorPosition(cursor);
        });
        edit->setMaxLength(longest);
        edit->setMinimumWidth(300);
    }
    m_number->setPlaceholderText(QStringLiteral("统一社会信用代码或纳税人识别号"));
    m_again->setPlaceholderText(QStringLiteral("请再次手工录入"));
    m_again->setContextMenuPolicy(Qt::PreventContextMenu);
    m_again->setAcceptDrops(false);
    m_again->SetTabOnEnter(false); // the default button instead
    m_again->installEventFilter(this);
    setFocusProxy(m_number);
}

// A pasted number would repeat the mistake that the second entry is to find.
bool TTaxNumber::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->matches(QKeySequence::Paste))
        return true;
    if (event->type() == QEvent::MouseButtonRelease && static_cast<QMouseEvent *>(event)->button() == Qt::MiddleButton)
        return true;
    return QWidget::eventFilter(watched, event);
}

bool TTaxNumber::CheckInput()
{
    static const QRegularExpression characters(QStringLiteral("^[0-9A-Za-z]+$"));
    const QString number = m_number->text().trimmed();
    if (number.isEmpty())
        return Refuse(m_number, QStringLiteral("请输入纳税人识别号。"));
    if (!characters.match(number).hasMatch())
        return Refuse(m_number, QStringLiteral("您输入的纳税人识别号格式不正确，只允许输入数字或字母。"));
    if (m_again->text().trimmed() != number)
        return Refuse(m_again, QStringLiteral("您两次输入的纳税人识别号不一致，请重新输入。"));
    return true;
}

IKjywrInfo *TTaxNumber::Register()
{
    if (!CheckInput())
        return nullptr;
    IDKDJCompanyManager *manager = GetDKDJCompanyManager();
    const Ref<ICompanyRegistration> registration = manager->NewRegistration();
    registration->SetTaxNumber(m_number->text().trimmed());
    registration->SetNetworkMode(true);
    registration->SetFlag(0);
    manager->ErrorInfo()->Clear();
    IKjywrInfo *company = manager->Register(registration.Get(), GlobalUIService()->GetProgressView());
    if (!company)
        Refuse(m_number, manager->ErrorInfo()->GetMessage()); // empty when the user gave up
    return company;
}
