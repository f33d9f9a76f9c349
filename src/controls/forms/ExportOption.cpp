#include "ExportOption.h"

#include "CustomedDlg.h"
#include "FileDialogs.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/style/Look.h"
#include "frame/CommonObjects.h"
#include "frame/Error.h"
#include "frame/Guarded.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IBaseFuncs.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QLabel>

namespace {

class Tfrm_ExportFBInfo final : public Tfrm_CustomedDlg {
public:
    Tfrm_ExportFBInfo(const QString &title, const QString &filter, IExportInfo *exportInfo);

private:
    TKRVRadioButton *AddChoice(const char *name, const QString &caption, const QString &note);
    void Confirm();

    QString m_title;
    QString m_filter;
    IExportInfo *m_exportInfo;
    TKRVRadioButton *m_list;
};

Tfrm_ExportFBInfo::Tfrm_ExportFBInfo(const QString &title, const QString &filter, IExportInfo *exportInfo)
    : m_title(title), m_filter(filter), m_exportInfo(exportInfo)
{
    setWindowTitle(QStringLiteral("导出"));
    auto *layout = new QVBoxLayout(Body());
    layout->setContentsMargins(Look::Margin, 20, Look::Margin, 24);
    layout->setSpacing(4);
    layout->addWidget(new QLabel(QStringLiteral("请选择导出内容")));
    m_list = AddChoice("RBtnListExport", QStringLiteral("列表导出"),
                       QStringLiteral("根据导入模板格式导出，可在客户端导入。"));
    m_list->setChecked(true);
    AddChoice("RBtnStandExport", QStringLiteral("标准表样导出"), QStringLiteral("根据Varn标准电子表样格式导出。"));
    Body()->setMinimumWidth(400);
    connect(AddButton("btnOk", QStringLiteral("确认")), &QAbstractButton::clicked, this, &Tfrm_ExportFBInfo::Confirm);
    connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
            &QDialog::reject);
}

TKRVRadioButton *Tfrm_ExportFBInfo::AddChoice(const char *name, const QString &caption, const QString &note)
{
    auto *choice = new TKRVRadioButton;
    choice->setObjectName(QString::fromLatin1(name));
    choice->setText(caption);
    choice->SetTabOnEnter(false); // goes on with the chosen one
    auto *text = new QLabel(note);
    text->setFont(Look::Font(13));
    text->setIndent(26); // below the caption
    QPalette muted = text->palette();
    muted.setColor(QPalette::WindowText, QColor(Look::TextMuted));
    text->setPalette(muted);
    auto *layout = static_cast<QVBoxLayout *>(Body()->layout());
    layout->addSpacing(12);
    layout->addWidget(choice, 0, Qt::AlignLeft);
    layout->addWidget(text);
    return choice;
}

// Every refusal leaves the dialog open.
void Tfrm_ExportFBInfo::Confirm()
{
    Guarded("Tfrm_ExportFBInfo.btnOkClick", nullptr, false, [&] {
        QString file = m_exportInfo->FileName();
        if (!ShowSaveFileDialog(file, m_title, m_filter, QStringLiteral(".xls"), false))
            return false;
        if (!file.endsWith(QLatin1String(".xls"), Qt::CaseInsensitive))
            file += QStringLiteral(".xls");
        if (!GlobalBaseFuncs()->CanWriteExportFile(file)) // asks before it is overwritten
            return false;
        if (GlobalBaseFuncs()->IsFileLocked(file)) {
            GlobalUIService()->ShowInfo(
                QStringLiteral("“%1”文件正在被使用，请先关闭该文件，再进行本操作。").arg(QFileInfo(file).fileName()));
            return false;
        }
        m_exportInfo->SetFileName(file);
        m_exportInfo->SetExportKind(m_list->isChecked() ? 0 : 1);
        accept();
        return true;
    });
}

} // namespace

int ShowExportFBOption(const QString &title, Ref<IExportInfo> &exportInfo, const QString &filter)
{
    return Guarded("ShowExportFBOption", nullptr, -1, [&] {
        const Ref<IExportInfo> info = exportInfo ? exportInfo : CreateExportInfo();
        if (!info)
            throw Error(QStringLiteral("创建导出参数失败！"));
        if (Tfrm_ExportFBInfo(title, filter, info.Get()).ShowModal() != mrOk)
            return -1;
        exportInfo = info;
        return 0;
    });
}
