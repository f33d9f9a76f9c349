#include "ErrorTaxItemList.h"

#include "Declaration.h"
#include "RowChange.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Exported.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/TextFiles.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/Dictionaries.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/income/IIncomeRows.h"

#include <QLabel>

namespace {

class TTaxItemBaseErrorValueObject final : public TInterfacedObject, public IPropValueObject {
public:
    PropertyValue GetValue(IBusinessObject *row, const QString &property) override
    {
        auto *const item = As<IIncomeRow>(row);
        if (property == QLatin1String("ERRORMSG"))
            return item->GetErrorInfo()->GetMessage();
        if (property == QLatin1String("SDXM"))
            return ItemName(item->SDXM());
        if (property == QLatin1String("ZZLX"))
            return GetZZLXCodeDict()->GetNameByCode(item->ZZLX());
        return row->GetPropValueByName(property);
    }
    void SetValue(IBusinessObject *, const QString &, const PropertyValue &) override { }
};

class Tfrm_ErrorTaxItemList final : public Tfrm_CustomedDlg {
public:
    Tfrm_ErrorTaxItemList(const QString &itemName, IIncomeItemManager *manager, IIncomeRows *rows)
        : Tfrm_CustomedDlg(QStringLiteral("frmErrorTaxItemList")), m_manager(manager), m_rows(rows)
    {
        setWindowTitle(itemName + QStringLiteral("_纳税基础信息校验结果"));
        auto *layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setSpacing(2 * Look::Gap);
        auto *hint = new QLabel(QStringLiteral(
            "以下收入与人员信息不符，请修改人员信息或该收入后重新进入。只有确实没有发放的收入，才点击【清除】删除："));
        hint->setWordWrap(true);
        layout->addWidget(hint);
        BuildGrid(layout);
        m_reason->setObjectName(QStringLiteral("lblReason"));
        m_reason->setWordWrap(true);
        layout->addWidget(m_reason);
        SetBodySize({1240, 460});

        connect(AddButton("btnBtnSave", QStringLiteral("保存")), &QAbstractButton::clicked, this,
                [this] { Handle("Tfrm_ErrorTaxItemList.btnBtnSaveClick", [this] { SaveText(); }); });
        connect(AddButton("btnClear", QStringLiteral("清除"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, [this] { Handle("Tfrm_ErrorTaxItemList.btnClearClick", [this] { DeleteRows(); }); });
        connect(AddButton("btn1", QStringLiteral("关闭"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked, this,
                &QWidget::close);
    }

private:
    void BuildGrid(QVBoxLayout *layout)
    {
        auto *panel = new QWidget;
        layout->addWidget(panel, 1);
        m_grid = new TVSTGridViewer(panel);
        TVstUtils::InitVst(m_grid, false, true);
        m_grid->SetValueObject(MakeRef<TTaxItemBaseErrorValueObject>());
        m_grid->SetColumns({
            {.Width = 50, .Alignment = Qt::AlignCenter, .SortType = stNone},
            {.Caption = QStringLiteral("工号"), .PropName = QStringLiteral("GH"), .Width = 70},
            {.Caption = QStringLiteral("姓名"),
             .PropName = QStringLiteral("XM"),
             .Width = 88,
             .Footer = {smCount, QStringLiteral("记录数：0")}},
            {.Caption = QStringLiteral("证件类型"), .PropName = QStringLiteral("ZZLX"), .Width = 100},
            {.Caption = QStringLiteral("证件号码"), .PropName = QStringLiteral("ZZHM"), .Width = 180},
            {.Caption = QStringLiteral("所得项目"), .PropName = QStringLiteral("SDXM"), .Width = 180},
            {.Caption = QStringLiteral("收入"),
             .PropName = QStringLiteral("SRE"),
             .Width = 100,
             .Alignment = Qt::AlignRight},
            {.Caption = QStringLiteral("应补（退）税额"),
             .PropName = QStringLiteral("YBTSE"),
             .Width = 115,
             .Alignment = Qt::AlignRight},
            {.Caption = QStringLiteral("错误信息"), .PropName = QStringLiteral("ERRORMSG"), .Width = 500},
        });
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            return cell.Column == 0 ? QString::number(cell.Index.row() + 1) : m_grid->PropertyText(cell);
        };
        m_grid->SetAutoSizeColumnByProp(QStringLiteral("ERRORMSG"));
        m_grid->OnChange = [this](IBusinessObject *row) { // most reasons are too long for the column
            m_reason->setText(row ? As<IIncomeRow>(row)->GetErrorInfo()->GetMessage() : QString());
        };
        m_grid->SetRows(m_rows);
        m_grid->First();
    }

    void DeleteRows()
    {
        IUIService *const ui = GlobalUIService();
        std::vector<const IIncomeRow *> rows;
        for (int index = 0; index < m_rows->GetCount(); ++index)
            rows.push_back(m_rows->GetTaxItem(index));
        if (!ui->Confirm(QStringLiteral("确定清除以下收入吗？清除后不再申报：") + DescribeIncomes(rows)))
            return;
        const int result = m_manager->SaveObjects(m_rows, QStringLiteral("SAVETYPE=DELETE;"), ui->GetProgressView());
        ShowErrorInfoResult(QStringLiteral("删除结果"), m_manager->GetErrorInfo(), QStringLiteral("关闭"));
        if (result == 0)
            accept();
    }

    void SaveText()
    {
        QString fileName = FileNamePart(windowTitle());
        if (!AskExportFile(fileName, QStringLiteral("纳税基础信息校验结果"), QStringLiteral("文本文件（*.txt）|*.txt"),
                           QStringLiteral(".txt")))
            return;
        QStringList lines;
        for (int row = -1; row < m_rows->GetCount(); ++row) {
            QStringList cells;
            for (const TVSTColumn &column : m_grid->Columns) {
                if (column.PropName.isEmpty())
                    continue;
                cells << (row < 0 ? column.Caption
                                  : std::get<QString>(
                                      m_grid->ValueObject()->GetValue(m_rows->GetTaxItem(row), column.PropName)));
            }
            lines << cells.join(QLatin1Char('\t'));
        }
        QString error;
        if (WriteTextFile(fileName, lines.join(QLatin1Char('\n')), &error))
            ShowExported(fileName, QStringLiteral("保存完成！"));
        else
            GlobalUIService()->ShowError(QStringLiteral("文件无法保存。"), error);
    }

    IIncomeItemManager *m_manager;
    IIncomeRows *m_rows;
    TVSTGridViewer *m_grid = nullptr;
    QLabel *const m_reason = new QLabel; // of the focused row, whole
};

} // namespace

int ShowErrorTaxItemList(const QString &itemName, IIncomeItemManager *manager, IIncomeRows *rows)
{
    if (!rows || rows->GetCount() == 0)
        return 0;
    return Tfrm_ErrorTaxItemList(itemName, manager, rows).ShowModal();
}
