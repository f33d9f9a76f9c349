#include "PaySheets.h"

#include "PayStore.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/ExcelService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

namespace {

// A workbook made from a template, which the shared service drops at the end.
class Form {
public:
    explicit Form(const QString &name)
    {
        const QString file = GlobalDKDJSubAppInfo()->MiscPath() + QStringLiteral("Template/%1.xls").arg(name);
        if (!GetExcelService()->Open(file))
            throw AskError({}, GetExcelService()->LastError());
    }
    ~Form() { GetExcelService()->Reset(); }
    Q_DISABLE_COPY_MOVE(Form)

    IExcelCells &Cells() { return *GetExcelService()->Sheets()->Sheet(0)->Cells(); }
    void Save(const QString &fileName)
    {
        if (!GetExcelService()->SaveAs(fileName))
            throw AskError({}, GetExcelService()->LastError());
    }
};

void WriteMoney(IExcelCells &cells, int column, int row, Money amount)
{
    cells.WriteNumberWithDecimals(column, row, amount.ToDouble(), 2);
}

} // namespace

void WritePayables(const QString &fileName, const IItems &payables)
{
    Form form(QStringLiteral("缴款信息"));
    IExcelCells &cells = form.Cells();
    Money tax, fee;
    int row = 1;
    for (; row <= payables.GetCount(); ++row) {
        const IPayable &payable = *payables.At<IPayable>(row - 1);
        cells.WriteInteger(0, row, row);
        cells.WriteText(1, row, PayStore::ReportName(payable.BBLB()));
        cells.WriteText(2, row,
                        payable.SBLX() == dtAmendment ? QStringLiteral("更正申报") : QStringLiteral("正常申报"));
        WriteMoney(cells, 3, row, payable.YBTSE());
        WriteMoney(cells, 4, row, payable.ZNJ());
        cells.WriteText(5, row, payable.JKQX().toString(Qt::ISODate));
        cells.WriteText(6, row, PayStore::StateCaption(payable.JKZT()));
        tax += payable.YBTSE();
        fee += payable.ZNJ();
    }
    cells.WriteText(0, row, QStringLiteral("合计"));
    WriteMoney(cells, 3, row, tax);
    WriteMoney(cells, 4, row, fee);
    form.Save(fileName);
}

void WriteVoucher(const QString &fileName, const VoucherSheet &voucher, const IPayAccount *account)
{
    Form form(QStringLiteral("银行端查询缴税凭证"));
    IExcelCells &cells = form.Cells();
    const IKjywrInfo &company = *GlobalKjywrInfo();
    const QString head[] = {voucher.number,
                            voucher.office,
                            company.KJYWRBM(),
                            company.KJYWRMC(),
                            account ? account->FKRMC() : QString(),
                            account ? account->FKRZH() : QString(),
                            account ? account->KHYHMC() : QString()};
    int row = 1;
    for (const QString &text : head)
        cells.WriteText(1, row++, text);
    cells.WriteText(4, 1, voucher.issued);
    Money total;
    ++row; // below the heading of the lines
    for (const VoucherSheet::Line &line : voucher.lines) {
        cells.WriteText(0, row, QStringLiteral("个人所得税"));
        cells.WriteText(1, row, line.isLateFee ? line.item + QStringLiteral("（滞纳金）") : line.item);
        cells.WriteText(2, row, line.from);
        cells.WriteText(3, row, line.to);
        WriteMoney(cells, 4, row++, line.amount);
        total += line.amount;
    }
    cells.WriteText(0, row, QStringLiteral("合计（大写）"));
    cells.WriteText(1, row++, GetBaseFuncs()->AmountToChinese(total.ToDouble()));
    cells.WriteText(0, row, QStringLiteral("合计（小写）"));
    WriteMoney(cells, 4, row++, total);
    cells.WriteText(0, row, QStringLiteral("限缴日期"));
    cells.WriteText(1, row++, voucher.deadline.toString(Qt::ISODate));
    cells.WriteText(0, row, QStringLiteral("请在限缴日期前到银行缴税，逾期请作废后重新开具。"));
    form.Save(fileName);
}
