/*
 * Helpers that forms share: they show results and errors, take a dialog's content as text, set the
 * tab order, find refused dates and move through a tree. They keep no state between calls; what
 * lasts is in the widgets, such as the focus and the current row.
 */
#include "ViewHelpers.h"

#include "controls/fields/KRVDateEdit.h"
#include "frame/Error.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IResultListView.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "platform/system/Paths.h"

#include <QDateTimeEdit>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QPlainTextEdit>
#include <QTreeView>

#include <optional>

namespace {

// Nothing for what the user can't change.
std::optional<QString> ContentOf(const QWidget *widget)
{
    // Asked first, so a widget that is both a TField and one of the Qt editors below is read
    // through ContentText.
    if (const auto *field = dynamic_cast<const TField *>(widget))
        return field->ContentText();
    if (const auto *date = qobject_cast<const QDateTimeEdit *>(widget))
        return date->date().toString(QStringLiteral("yyyyMMdd"));
    if (const auto *memo = qobject_cast<const QPlainTextEdit *>(widget); memo && !memo->isReadOnly())
        return memo->toPlainText();
    if (const auto *label = qobject_cast<const QLabel *>(widget);
        label && label->text().startsWith(QLatin1String("lb"), Qt::CaseInsensitive))
        return label->text();
    return {};
}

bool Select(QTreeView *tree, const QModelIndex &index)
{
    if (!index.isValid())
        return false;
    tree->setCurrentIndex(index);
    tree->setFocus();
    return true;
}

// Tells whether another row follows in the same direction, not whether the move worked. With 5
// rows, a step from row 2 goes to 3 and returns true; from row 3 it goes to 4 and returns false.
// Without a current row the first one is selected, whatever the direction.
bool Step(QTreeView *tree, int rows)
{
    const QModelIndex current = tree->currentIndex();
    if (!current.isValid())
        return VSTHasFirstNode(tree);
    return Select(tree, current.siblingAtRow(current.row() + rows))
        && current.siblingAtRow(current.row() + 2 * rows).isValid();
}

} // namespace

bool IsReportFile(const IErrorInfo *error)
{
    // The slash keeps a folder whose name merely begins the same, such as temp2 beside temp, from
    // matching. Canonical paths resolve links and "..", and a file that doesn't exist has none.
    const QString folder = QFileInfo(Paths::Temporary()).canonicalFilePath() + QLatin1Char('/');
    return error->GetCode() == ecResultFile && QFileInfo(error->GetMessage()).canonicalFilePath().startsWith(folder);
}

void ShowErrorInfoResult(const QString &title, IErrorInfo *error, const QString &buttons)
{
    const QString message = error ? error->GetMessage() : QString();
    if (message.isEmpty())
        return;
    // The file is deleted below, so a message counts as a path only if IsReportFile agrees.
    if (!IsReportFile(error))
        return GlobalUIService()->ShowInfo(message);
    GlobalUIService()->GetResultListView()->ShowFile(message, buttons, title);
    QFile::remove(message);
}

TLeaving AskBeforeLeaving(const QString &question)
{
    const int answer =
        GlobalUIService()->ShowButtons(QStringLiteral("提示消息"), question, QStringLiteral("保存;不保存;取消"));
    // Any answer but the first two keeps the user where he is.
    return answer == 1 ? lvSave : answer == 2 ? lvDiscard : lvStay;
}

QString GetDialogContentText(const QWidget *dialog)
{
    // Keeps neighbours apart: without it, "ab" and "c" would give the same text as "a" and "bc".
    constexpr QChar separator(0x1f);
    QString content;
    for (const QWidget *widget : dialog->findChildren<QWidget *>()) {
        // Hidden by the form itself; a page that isn't in front counts.
        if (widget->isHidden() && widget->testAttribute(Qt::WA_WState_ExplicitShowHide))
            continue;
        if (const auto text = ContentOf(widget))
            content += *text + separator;
    }
    return content;
}

void ReachBehind(QWidget *before, const QWidget *part)
{
    // Collected first, because setTabOrder changes the very chain that the loop walks. The chain
    // is a ring, so the walk ends when it is back at part.
    QWidgetList controls;
    for (QWidget *widget = part->nextInFocusChain(); widget != part; widget = widget->nextInFocusChain()) {
        if (part->isAncestorOf(widget) && widget->focusPolicy() & Qt::TabFocus && !widget->focusProxy())
            controls.append(widget);
    }
    for (QWidget *const control : controls) {
        QWidget::setTabOrder(before, control);
        before = control;
    }
}

QString FindWrongDate(const QWidget *form)
{
    for (TKRVDateEdit *field : form->findChildren<TKRVDateEdit *>()) {
        // Visibility is judged relative to the form, so a form not yet shown can be checked too.
        // The search ends at the first refused text and leaves later fields unasked.
        const QString typed = field->isEnabled() && field->isVisibleTo(form) ? field->TakeRefused() : QString();
        if (!typed.isEmpty()) {
            field->setFocus();
            return typed;
        }
    }
    return {};
}

bool HasWrongDate(const QWidget *form)
{
    const QString typed = FindWrongDate(form);
    if (!typed.isEmpty())
        GlobalUIService()->ShowInfo(QStringLiteral("%1不是有效的时间。").arg(typed));
    return !typed.isEmpty();
}

// Returns 0 only for a list in which every entry is a hint, or an empty list. Empty text gives -1
// without a message.
int ShowJSONResultMessage(const QString &itemName, const QString &json)
{
    if (json.isEmpty())
        return -1;
    return Guarded("ShowJSONResultMessage", nullptr, -1, [&] {
        QJsonParseError failure;
        const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8(), &failure);
        // Valid JSON that is an object, not a list, has no parse error, so it needs a text of its
        // own.
        if (!document.isArray())
            throw Error(failure.error ? failure.errorString() : QStringLiteral("no list: %1").arg(json));
        QStringList errors;
        for (const QJsonValue &entry : document.array()) {
            // An entry without a type counts as an error too. A hint and one error give a single
            // line and the result -1.
            if (entry[QLatin1String("Type")].toString() != QLatin1String("Hint"))
                errors
                    << QStringLiteral("【%1】编辑错误:%2").arg(itemName, entry[QLatin1String("ErrorMsg")].toString());
        }
        if (errors.isEmpty())
            return 0;
        GlobalUIService()->ShowInfo(errors.join(QLatin1Char('\n')));
        return -1;
    });
}

// Selects the first row as well as reporting it; false for a tree without a model or rows.
bool VSTHasFirstNode(QTreeView *tree)
{
    return Select(tree, tree->model() ? tree->model()->index(0, 0) : QModelIndex());
}

bool VSTGotoNextNode(QTreeView *tree)
{
    return Step(tree, 1);
}

// Moving from row 1 to row 0 returns false, as nothing lies before row 0.
bool VSTGotoPrevNode(QTreeView *tree)
{
    return Step(tree, -1);
}
