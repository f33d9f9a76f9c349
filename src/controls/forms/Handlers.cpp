/*
 * Supplies what pages share around their operations: running a handler so that a failure is
 * reported, opening functions, wording messages, asking for export files and wiring search panels.
 * Failures pass through RunHandler, which tells the user the reason when it is readable to him.
 * The file questions work on a copy of the name and hand it back only on success. Search panels
 * get event filters and connections that live as long as their fields and panel.
 */
#include "Handlers.h"

#include "FileDialogs.h"
#include "ViewHelpers.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/grid/NumberPattern.h"
#include "frame/MonthText.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/MenuManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/host/IPlatformManager.h"

#include <QAbstractButton>
#include <QFileInfo>
#include <QKeyEvent>
#include <QPointer>
#include <QRegularExpression>

void RunHandler(const char *operation, const std::function<void()> &body)
{
    QString reason;
    const bool done = Guarded(operation, nullptr, false, [&] {
        try {
            // A body that returns early counts as done; only an exception makes the operation
            // fail.
            body();
        } catch (const Error &error) { // says itself what is wrong
            reason = error.Message();
            // Thrown on so that Guarded still handles it; here only the message is kept for the
            // user.
            throw;
        }
        return true;
    });
    static const QRegularExpression chinese(QStringLiteral("\\p{Han}"));
    // A message without any Chinese character is taken for a technical one, and the user gets the
    // general sentence instead. The same goes for exceptions of other types, which leave the
    // reason empty.
    if (!done)
        GlobalUIService()->ShowInfo(reason.contains(chinese)
                                        ? QStringLiteral("操作没有完成：") + reason
                                        : QStringLiteral("操作没有完成，请重试。原因已记入日志。"));
}

void CallFunc(const QString &functionCode, QString parameters, ViewId sender)
{
    Handle("CallFunc", [&] {
        // The sender travels inside the parameters as a decimal number. They are this function's
        // own copy, and a refusal is read back from the same text under "ExecuteMsg".
        GetBaseFuncs()->SetValue(parameters, QStringLiteral("Handle"), QString::number(sender));
        if (!GlobalPlatformManager()->RunFunction(GetMenuManager()->FunctionText(functionCode), parameters))
            GlobalUIService()->ShowInfo(GetBaseFuncs()->GetValue(parameters, QStringLiteral("ExecuteMsg")));
    });
}

void ShowErrorInfo(IErrorInfo *error)
{
    ShowErrorInfoResult(QStringLiteral("提示信息"), error, QStringLiteral("关闭"));
}

QString TakeReport(const IErrorInfo *answer)
{
    const QString message = answer->GetMessage();
    // For a report the message is the path of its file. It must be read before it is removed, and
    // so a report can be taken only once.
    if (!IsReportFile(answer))
        return message;
    const QString report = ReadTextFile(message);
    QFile::remove(message);
    return report;
}

QString FirstNames(const QStringList &names)
{
    constexpr int shown = 3;
    // Four names give a line break, three names joined by "、" and " 等"; three names or fewer stand
    // without the " 等". An empty list leaves just the line break. The minimum is needed because
    // first() must not be asked for more than there is.
    const QString first = u'\n' + names.first(qMin<qsizetype>(shown, names.size())).join(u'、');
    return names.size() > shown ? first + QStringLiteral(" 等") : first;
}

QString MonthCaption(const QString &month)
{
    return MonthText(month);
}

QString FormatMoney(Money value)
{
    return GroupThousands(value.ToText());
}

bool AskExportFile(QString &fileName, const QString &title, const QString &filter, const QString &extension)
{
    QString name = fileName;
    if (!GlobalUIService()->SaveFileDialog(name, title, filter, extension))
        return false;
    name = name.trimmed();
    if (!name.endsWith(extension, Qt::CaseInsensitive)) {
        // With ".xls", the answer "list" becomes "list.xls", a file the dialog never asked about,
        // so replacing it needs a question here.
        name += extension;
        // The dialog has asked about the name without it.
        if (QFileInfo::exists(name)
            && !GlobalUIService()->Confirm(
                QStringLiteral("%1文件已存在。\n要替换它吗？").arg(QFileInfo(name).fileName())))
            return false;
    }
    // Checked last, when the name is final. The caller's name is still unchanged if this fails.
    if (GetBaseFuncs()->IsFileLocked(name)) {
        GlobalUIService()->ShowInfo(QStringLiteral("\"%1\"文件正在被使用，请先关闭该文件，再进行本操作。").arg(name));
        return false;
    }
    fileName = name;
    return true;
}

bool AskNewWorkbook(const QString &title, QString &fileName)
{
    const QString extension = QStringLiteral(".xls");
    QString name = fileName;
    // No question about overwriting: an existing file is kept, and the new name is made unique
    // below, after the extension is added.
    if (!ShowSaveFileDialog(name, title, QStringLiteral("导出Excel文件（*.xls）|*.xls"), extension, false))
        return false;
    name = name.trimmed();
    if (!name.endsWith(extension, Qt::CaseInsensitive))
        name += extension;
    if (!GetBaseFuncs()->MakeUniqueFileName(name)) {
        GlobalUIService()->ShowInfo(QStringLiteral("重命名已存在文件出错。"));
        return false;
    }
    fileName = name;
    return true;
}

namespace {

// Keeps Enter from the default button of a dialog.
class SearchKey final : public QObject {
public:
    // The field owns the filter, so it needs no other owner. The button may go earlier, hence the
    // QPointer.
    SearchKey(QWidget *field, QAbstractButton *search) : QObject(field), m_search(search)
    {
        field->installEventFilter(this);
    }

    bool eventFilter(QObject *field, QEvent *event) override
    {
        const auto *const press = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event) : nullptr;
        if (!press || !m_search || (press->key() != Qt::Key_Return && press->key() != Qt::Key_Enter))
            return false;
        // A held Enter searches once; the repeats are swallowed so that they don't reach the
        // default button either.
        if (press->isAutoRepeat())
            return true;
        if (qobject_cast<TKRVDateEdit *>(field))
            m_search->setFocus(); // the field reads what was typed when it is left
        m_search->click();
        return true;
    }

private:
    const QPointer<QAbstractButton> m_search;
};

} // namespace

void SearchOnEnter(QWidget *panel, QAbstractButton *search)
{
    for (QLineEdit *edit : panel->findChildren<QLineEdit *>()) {
        // Other line edits, such as the inner one of an editable combo box, keep their own
        // handling of Enter. Fields added to the panel after this call are not covered.
        if (qobject_cast<TKRVEdit *>(edit) || qobject_cast<TKRVDateEdit *>(edit))
            new SearchKey(edit, search);
    }
    // Where a condition is refused the user reads why, and mends it.
    const auto showFault = [panel] {
        for (QWidget *field : panel->findChildren<QWidget *>()) {
            // A hidden field with an error is passed over, since it couldn't take the focus.
            if (const auto *const condition = dynamic_cast<TField *>(field);
                condition && condition->HasError() && field->isVisible())
                return field->setFocus();
        }
    };
    // Queued, so that the click's direct handlers run first, even those connected later than this
    // one, and the errors they set can be found.
    QObject::connect(search, &QAbstractButton::clicked, panel, showFault, Qt::QueuedConnection);
}

void ConnectSearch(QWidget *panel, QAbstractButton *unfold, QAbstractButton *search, QAbstractButton *clear)
{
    // The panel starts folded, so the unfolding button has to start unchecked; its caption changes
    // only when it is toggled.
    panel->hide();
    SearchOnEnter(panel, search);
    const QList<TKRVEdit *> edits = panel->findChildren<TKRVEdit *>();
    QObject::connect(unfold, &QAbstractButton::toggled, panel, [=](bool shown) {
        panel->setVisible(shown);
        unfold->setText(shown ? QStringLiteral("收折查询条件") : QStringLiteral("展开查询条件"));
        if (shown)
            (edits.isEmpty() ? panel->findChild<QLineEdit *>() : edits.first())->setFocus();
    });
    QObject::connect(clear, &QAbstractButton::clicked, panel, [=] {
        for (TKRVEdit *edit : edits)
            edit->clear();
        // The first entry of a list has to be the one that sets no condition.
        for (TKRVComboBox *list : panel->findChildren<TKRVComboBox *>())
            list->setCurrentIndex(0);
    });
}
