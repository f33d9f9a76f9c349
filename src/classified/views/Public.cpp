/*
 * Gathers what several windows of classified income need: starting another function of the
 * platform, the state of the declared month, messages and reports, export file names, the search
 * panel and the colours of states. The helpers keep no state of their own. Questions about the
 * month go through Declarations() to Categories(), which throws when there is no manager, so
 * callers get either an answer or an exception and needn't test for null.
 */
#include "Public.h"

#include "Schedules.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/MenuManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/host/IPlatformManager.h"

#include <QFileInfo>
#include <QLocale>

// The parameters are a copy because they are used both ways: the sender is written into them
// before the run, and after a failed run the message for the user is read from the same text under
// ExecuteMsg.
void CallFunc(const QString &functionCode, QString parameters, ViewId sender)
{
    Handle("TFrmFLSDMgr.CallFunc", [&] {
        GetBaseFuncs()->SetValue(parameters, QStringLiteral("Handle"), QString::number(sender));
        if (!GlobalPlatformManager()->RunFunction(GetMenuManager()->FunctionText(functionCode), parameters))
            GlobalUIService()->ShowInfo(GetBaseFuncs()->GetValue(parameters, QStringLiteral("ExecuteMsg")));
    });
}

// Builds "name=value;" pairs, to which CallFunc adds the Handle. Only the donation schedule gets
// the month, the kind and CanModify, which is 0 once the month is declared; other reports get
// PrevFuncCode alone.
void FillReport(const QString &functionCode, ViewId sender)
{
    QString parameters = QStringLiteral("PrevFuncCode=M9300-05-01-00-00;");
    if (functionCode == DonationFunction) {
        parameters += QStringLiteral("SDYF=%1;MKLX=%2;CanModify=%3;")
                          .arg(Declarations()->GetSDYF())
                          .arg(dkClassified)
                          .arg(IsMonthOpen() ? 1 : 0);
    }
    CallFunc(functionCode, parameters, sender);
}

void ShowNotProvided(const QString &function)
{
    GlobalUIService()->ShowInfo(QStringLiteral("【%1】功能尚未提供。").arg(function));
}

void ShowErrorInfo(IErrorInfo *error)
{
    ShowErrorInfoResult(QStringLiteral("提示信息"), error, QStringLiteral("关闭"));
}

// The message of an answer is either the text itself or the path of a report file. Such a file is
// deleted once it has been read, so call this once per answer and keep the result.
QString TakeReport(const IErrorInfo *answer)
{
    const QString message = answer->GetMessage();
    if (!IsReportFile(answer))
        return message;
    const QString report = ReadTextFile(message);
    QFile::remove(message);
    return report;
}

// Turns a missing manager into an exception, which lets Declarations() and others chain calls on
// the result.
IKRV_CategoryManager *Categories()
{
    IKRV_CategoryManager *const manager = CategoryManager();
    if (!manager)
        throw Error(QStringLiteral("创建填写报表模式管理接口失败！"));
    return manager;
}

IKRV_DeclareManager *Declarations()
{
    return Categories()->GetDeclareManager();
}

bool IsMonthOpen()
{
    return !Declarations()->IsDeclared();
}

// Asks for the state anew at each call, so call it directly before a change and not just when a
// window opens.
bool CheckMonthOpen()
{
    if (IsMonthOpen())
        return true;
    GlobalUIService()->ShowInfo(
        QStringLiteral("您本月[%1]数据已经申报，不能修改明细数据！").arg(MonthCaption(Declarations()->GetSDYF())));
    return false;
}

QString MonthCaption(const QString &month)
{
    return GetBaseFuncs()->FormatPeriod(month, QStringLiteral("yyyy年MM月"));
}

// The English locale is fixed so that the text doesn't depend on the system: 1234567.5 becomes
// "1,234,567.50".
QString FormatMoney(Money value)
{
    return QLocale(QLocale::English).toString(value.Rounded().ToDouble(), 'f', 2);
}

// Replaces control characters and those that Windows forbids in file names, one for one: "a/b:c"
// becomes "a_b_c". Separators are replaced too, so pass a single name and not a path.
QString FileNamePart(QString text)
{
    for (QChar &character : text) {
        if (character < QLatin1Char(' ') || QStringLiteral("\\/:*?\"<>|").contains(character))
            character = QLatin1Char('_');
    }
    return text;
}

// fileName is the proposal on entry and is changed only when the result is true. The extension is
// appended as given, so it needs its dot: with ".xls", "report" becomes "report.xls" while
// "report.XLS" stays.
bool AskExportFile(QString &fileName, const QString &title, const QString &filter, const QString &extension)
{
    QString name = fileName;
    if (!GlobalUIService()->SaveFileDialog(name, title, filter, extension))
        return false;
    name = name.trimmed();
    if (!name.endsWith(extension, Qt::CaseInsensitive)) {
        name += extension;
        // The dialog has asked about the name without it.
        if (QFileInfo::exists(name)
            && !GlobalUIService()->Confirm(
                QStringLiteral("%1文件已存在。\n要替换它吗？").arg(QFileInfo(name).fileName())))
            return false;
    }
    // Comes last because only now is the name final; a check before the extension was added could
    // test another file.
    if (GetBaseFuncs()->IsFileLocked(name)) {
        GlobalUIService()->ShowInfo(QStringLiteral("\"%1\"文件正在被使用，请先关闭该文件，再进行本操作。").arg(name));
        return false;
    }
    fileName = name;
    return true;
}

// Expects a checkable unfold button and at least one edit in the panel, since unfolding puts the
// focus in the first. The edits are collected now, so ones added later are neither cleared nor
// tied to Enter; the combo boxes are looked up at each clearing.
void ConnectSearch(QWidget *panel, QAbstractButton *unfold, QAbstractButton *search, QAbstractButton *clear)
{
    panel->hide();
    const QList<TKRVEdit *> edits = panel->findChildren<TKRVEdit *>();
    for (TKRVEdit *edit : edits) {
        // Otherwise Enter would serve to move on to the next field instead of starting the search.
        edit->SetTabOnEnter(false);
        QObject::connect(edit, &QLineEdit::returnPressed, search, &QAbstractButton::click);
    }
    QObject::connect(unfold, &QAbstractButton::toggled, panel, [=](bool shown) {
        panel->setVisible(shown);
        unfold->setText(shown ? QStringLiteral("收折查询条件") : QStringLiteral("展开查询条件"));
        if (shown)
            edits.first()->setFocus();
    });
    // Clearing only resets the fields and doesn't search again.
    QObject::connect(clear, &QAbstractButton::clicked, panel, [=] {
        for (TKRVEdit *edit : edits)
            edit->clear();
        for (TKRVComboBox *list : panel->findChildren<TKRVComboBox *>())
            list->setCurrentIndex(0);
    });
}

TVSTColumn PlainColumn(const char *caption, int width, Qt::Alignment alignment)
{
    return {.Caption = QString::fromUtf8(caption), .Width = width, .Alignment = alignment, .SortType = stNone};
}

QColor GetDeclareKindColor(const QString &caption)
{
    return caption == QStringLiteral("更正申报") ? QColor(0x00bbf2)
        : caption == QStringLiteral("正常申报")  ? QColor(0x31c37c)
                                                 : QColor(Look::Text);
}

// Success is matched by its beginning, so captions that go on after these words turn green as
// well; the others must match in full. An unknown caption gets the ordinary text colour.
QColor GetDeclareStateColor(const QString &caption)
{
    static const QStringList underWay = {QStringLiteral("申报处理中"), QStringLiteral("作废处理中"),
                                         QStringLiteral("更正处理中")};
    return caption == QStringLiteral("待申报")           ? QColor(0x999da6)
        : caption.startsWith(QStringLiteral("申报成功")) ? QColor(0x31c37c)
        : caption == QStringLiteral("申报失败")          ? QColor(0xfc5541)
        : underWay.contains(caption)                     ? QColor(0x00bbf2)
                                                         : QColor(Look::Text);
}

QColor GetFillStateColor(const QString &caption)
{
    return caption == QStringLiteral("待完善") ? QColor(0xfc5541)
        : caption == QStringLiteral("已填写")  ? QColor(0x31c37c)
                                               : QColor(Look::Text);
}
