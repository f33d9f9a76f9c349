/*
 * Asks the user in a modal dialog which of three formats an export of persons shall have. The
 * dialog makes a radio button and a description for each entry of Formats and keeps the choice in
 * m_format, which ExportNsrItems passes on after OK.
 */
#include "RyExport.h"

#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"
#include "frame/Guarded.h"

#include <QBoxLayout>
#include <QLabel>

namespace {

// Names are read as Latin-1, captions and descriptions as UTF-8, so a name has to stay plain
// ASCII. A new format needs just a further entry here.
struct {
    TPersonExport format;
    const char *name;
    const char *caption;
    const char *description;
} constexpr Formats[] = {
    {peList, "rbList", "客户端普通列表", "普通Excel列表格式，可在客户端中导入。"},
    {peTaxHall, "rbBSDT", "办税大厅采集表", "办税服务厅Excel导入格式，可在办税服务厅窗口进行导入报送。"},
    {peCentralDeclaration, "rbJZSB", "集中申报自动计算名单表",
     "用于扣缴单位通过Morvane网页端为纳税人进行集中申报的报表自动计算。"},
};

class TfrmRyExport final : public Tfrm_CustomedDlg {
public:
    TfrmRyExport() : Tfrm_CustomedDlg(QStringLiteral("frmRyExport"))
    {
        setWindowTitle(QStringLiteral("人员导出"));
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setSpacing(Look::Gap);
        layout->addWidget(new QLabel(QStringLiteral("请选择导出的模板格式")));
        for (const auto &format : Formats) {
            auto *const button = new TKRVRadioButton;
            button->setObjectName(QLatin1String(format.name));
            button->setText(QString::fromUtf8(format.caption));
            button->SetTabOnEnter(false); // goes on with the chosen one
            // Set before the signal is connected, so this doesn't run the handler; m_format
            // already holds peList and its button starts chosen.
            button->setChecked(format.format == m_format);
            // The reference outlives the loop because Formats is static. The signal also comes
            // from the button that loses the choice, which mustn't write its format.
            connect(button, &QAbstractButton::toggled, this, [this, &format](bool chosen) {
                if (chosen)
                    m_format = format.format;
            });
            auto *const description = new QLabel(QString::fromUtf8(format.description));
            description->setIndent(Look::Margin);
            description->setForegroundRole(QPalette::PlaceholderText);
            DragBy(description);
            layout->addWidget(button);
            layout->addWidget(description);
        }
        connect(AddButton("btnOK", QStringLiteral("确定")), &QAbstractButton::clicked, this, &QDialog::accept);
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
    }

    TPersonExport Format() const { return m_format; }

private:
    TPersonExport m_format = peList;
};

} // namespace

int ExportNsrItems(TPersonExport &format)
{
    return Guarded("ExportNsrItems", nullptr, -1, [&] {
        TfrmRyExport dialog;
        if (dialog.ShowModal() != mrOk)
            return -1;
        // Written after OK alone, so a caller's value survives a cancel.
        format = dialog.Format();
        return 0;
    });
}
