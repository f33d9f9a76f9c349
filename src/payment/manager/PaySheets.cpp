/*
 * Fills Excel templates with payment data and saves the result under the name the caller gives.
 * Each writer builds a Form, which opens a template in the shared Excel service, then makes room
 * for the lines, writes from top to bottom and saves last. The service holds the open workbook, so
 * two Forms must not live at the same time, and what was written is dropped with the Form unless
 * Save came first. Row and column numbers follow the layout of the templates, so a template and
 * its writer must change together.
 */
#include "PaySheets.h"

#include "PayStore.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/Business.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/ExcelService.h"
#include "frame/services/GlobalVars.h"
#include "income/declare/PaymentStates.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/payment/IHdTfSxfManager.h"
#include "interfaces/payment/ISCJYTaxPay.h"
#include "payment/ReportNames.h"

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
    // Runs as well when a writer throws halfway, so that a half-filled workbook doesn't stay open
    // for the next Form.
    ~Form() { GetExcelService()->Reset(); }
    // The destructor of a copy would reset the shared workbook while the other Form still writes
    // to it.
    Q_DISABLE_COPY_MOVE(Form)

    IExcelCells &Cells(int sheet = 0) { return *GetExcelService()->Sheets()->Sheet(sheet)->Cells(); }
    // The template has one line, and what follows below it.
    void MakeLines(int row, int count, int sheet = 0)
    {
        // The template's own line takes the first entry, so only count - 1 rows are added: 5
        // entries at row 1 need four more from row 2 on. With 0 or 1 entries nothing is inserted.
        if (count > 1 && !GetExcelService()->Sheets()->Sheet(sheet)->InsertRows(row + 1, count - 1))
            throw AskError({}, GetExcelService()->LastError());
    }
    // The first sheet once more, behind the others.
    void CopySheet(const QString &name)
    {
        if (!GetExcelService()->Sheets()->Copy(0, name))
            throw AskError({}, GetExcelService()->LastError());
    }
    void NameSheet(const QString &name) { GetExcelService()->Sheets()->Sheet(0)->SetName(name); }
    void Save(const QString &fileName)
    {
        if (!GetExcelService()->SaveAs(fileName))
            throw AskError({}, GetExcelService()->LastError());
    }
};

// The amount becomes a double just for the cell; sums are added up as Money before they get here.
void WriteMoney(IExcelCells &cells, int column, int row, Money amount)
{
    cells.WriteNumberWithDecimals(column, row, amount.ToDouble(), 2);
}

// Numbered rows with these properties, and the sum of the one amount among them.
void WriteRows(Form &form, int sheet, int row, const IItems &items, std::initializer_list<const char *> properties)
{
    // Must come before the writing, as rows inserted later would land between the first entry and
    // the second.
    form.MakeLines(row, items.GetCount(), sheet);
    IExcelCells &cells = form.Cells(sheet);
    Money sum;
    // 0 means that no amount was met, since column 0 holds the running number.
    int sumColumn = 0;
    for (int index = 0; index < items.GetCount(); ++index, ++row) {
        const auto &item = *items.At<IBusinessObject>(index);
        cells.WriteInteger(0, row, index + 1);
        int column = 0;
        for (const char *property : properties) {
            const QString name = QLatin1String(property), text = item.GetPropValueByName(name);
            ++column;
            switch (item.GetPropDataTypeByName(name)) {
            case pdtMoney:
                // All money properties add to the same sum, which ends up below the last of them,
                // so a list may hold only one.
                sum += Money::FromDouble(text.toDouble());
                sumColumn = column;
                WriteMoney(cells, column, row, Money::FromDouble(text.toDouble()));
                break;
            case pdtInteger:
                cells.WriteInteger(column, row, text.toInt());
                break;
            // Anything but "1" is written as no, an empty value too.
            case pdtEnumeration:
                cells.WriteText(column, row, text == u"1" ? QStringLiteral("是") : QStringLiteral("否"));
                break;
            default:
                cells.WriteText(column, row, text);
            }
        }
    }
    // The loop has left row just below the last entry.
    if (sumColumn > 0)
        WriteMoney(cells, sumColumn, row, sum);
}

} // namespace

void WritePayables(const QString &fileName, const IItems &payables)
{
    Form form(QStringLiteral("缴款信息"));
    form.MakeLines(1, payables.GetCount());
    IExcelCells &cells = form.Cells();
    Money tax, fee;
    int row = 1;
    // The row is also the running number and, less 1, the index. It outlives the loop: after 3
    // payables in rows 1 to 3 it is 4, where the sums go.
    for (; row <= payables.GetCount(); ++row) {
        const IPayable &payable = *payables.At<IPayable>(row - 1);
        cells.WriteInteger(0, row, row);
        cells.WriteText(1, row, GetDebtName(payable));
        cells.WriteText(2, row,
                        payable.SBLX() == dtAmendment ? QStringLiteral("更正申报") : QStringLiteral("正常申报"));
        WriteMoney(cells, 3, row, payable.YBTSE());
        WriteMoney(cells, 4, row, payable.ZNJ());
        cells.WriteText(5, row, payable.JKQX().toString(Qt::ISODate));
        cells.WriteText(6, row, DescribePayment(payable.JKZT()).caption);
        tax += payable.YBTSE();
        fee += payable.ZNJ();
    }
    WriteMoney(cells, 3, row, tax);
    WriteMoney(cells, 4, row, fee);
    form.Save(fileName);
}

static const QString VoucherForm = QStringLiteral("银行端查询缴税凭证");

// Each step leaves row where the next one starts, so the steps can't be swapped. With two lines,
// these fill rows 9 and 10, the amount in words goes to 11, the total to 12 and the deadline to
// 13. The account may be null, which leaves the payer's three cells empty.
static void FillVoucher(Form &form, int sheet, const VoucherSheet &voucher, const IPayAccount *account)
{
    IExcelCells &cells = form.Cells(sheet);
    const IKjywrInfo &company = *GlobalKjywrInfo();
    // The place in this list gives the row, 1 to 7. Number and name both hang on whether taxpayer
    // is empty, so they belong to the same person; a taxpayerNumber alone has no effect.
    const QString head[] = {voucher.number,
                            voucher.office,
                            voucher.taxpayer.isEmpty() ? company.KJYWRBM() : voucher.taxpayerNumber,
                            voucher.taxpayer.isEmpty() ? company.KJYWRMC() : voucher.taxpayer,
                            account ? account->FKRMC() : QString(),
                            account ? account->FKRZH() : QString(),
                            account ? account->KHYHMC() : QString()};
    int row = 1;
    for (const QString &text : head)
        cells.WriteText(1, row++, text);
    cells.WriteText(4, 1, voucher.issued);
    Money total;
    ++row; // below the heading of the lines
    form.MakeLines(row, static_cast<int>(voucher.lines.size()), sheet);
    for (const VoucherSheet::Line &line : voucher.lines) {
        cells.WriteText(0, row, QStringLiteral("个人所得税"));
        // A late fee is a line of its own, told apart by this suffix, and counts in the total like
        // the tax.
        cells.WriteText(1, row, line.isLateFee ? line.item + QStringLiteral("（滞纳金）") : line.item);
        cells.WriteText(2, row, line.from);
        cells.WriteText(3, row, line.to);
        WriteMoney(cells, 4, row++, line.amount);
        total += line.amount;
    }
    cells.WriteText(1, row++, GetBaseFuncs()->AmountToChinese(total.ToDouble()));
    WriteMoney(cells, 4, row++, total);
    cells.WriteText(1, row, voucher.deadline.toString(Qt::ISODate));
}

void WriteVoucher(const QString &fileName, const VoucherSheet &voucher, const IPayAccount *account)
{
    Form form(VoucherForm);
    FillVoucher(form, 0, voucher, account);
    form.Save(fileName);
}

void WriteVouchers(const QString &fileName, const std::vector<VoucherSheet> &vouchers)
{
    Form form(VoucherForm);
    // Copied while the first sheet is still blank, otherwise the copies would carry the first
    // voucher. Three vouchers need two copies, and sheets 0, 1 and 2 then follow the order of the
    // vector.
    for (size_t index = 1; index < vouchers.size(); ++index)
        form.CopySheet(vouchers[index].number);
    // An empty vector has no front; the template is then saved as it is.
    if (!vouchers.empty())
        form.NameSheet(vouchers.front().number);
    for (int sheet = 0; const VoucherSheet &voucher : vouchers)
        FillVoucher(form, sheet++, voucher, nullptr);
    form.Save(fileName);
}

void WritePayRecords(const QString &fileName, const IItems &records)
{
    Form form(QStringLiteral("经营所得缴款记录"));
    int row = 1;
    form.MakeLines(row, records.GetCount());
    IExcelCells &cells = form.Cells();
    Money tax, fee, paid;
    for (int index = 0; index < records.GetCount(); ++index, ++row) {
        const ISCJYJKJLCXItem &record = *records.At<ISCJYJKJLCXItem>(index);
        cells.WriteInteger(0, row, index + 1);
        // The place gives the column, counted from 1, and the type held gives the format: Money as
        // a number with two decimals, the rest as text.
        const std::variant<QString, Money> values[] = {
            record.XM(),     record.ZZLX(),   record.ZZHM(),
            record.SKSSQQ(), record.SKSSQZ(), GetSCJYDecFeedManager()->GetBBLBName(record.BBLB()),
            record.ZSJE(),   record.ZNJ(),    record.DZSPHM(),
            record.ZFJE(),   record.ZFZTMC(), record.JKFSMC(),
            record.JKRQ()};
        int column = 0;
        for (const auto &value : values) {
            ++column;
            if (const auto *const amount = std::get_if<Money>(&value))
                WriteMoney(cells, column, row, *amount);
            else
                cells.WriteText(column, row, std::get<QString>(value));
        }
        tax += record.ZSJE();
        fee += record.ZNJ();
        paid += record.ZFJE();
    }
    // 7, 8 and 10 are the places of ZSJE, ZNJ and ZFJE among the values above, so they must move
    // along when a value is added before them.
    for (const auto &[column, sum] : {std::pair{7, tax}, {8, fee}, {10, paid}})
        WriteMoney(cells, column, row, sum);
    form.Save(fileName);
}

void WriteRefundStatement(const QString &fileName, const IHdTfSxfManager &refund)
{
    Form form(QStringLiteral("结报单和单户核对清册"));
    constexpr int firstRow = 5;
    const TRefund &facts = refund.Refund();
    const QString head[] = {
        facts.numbers.join(u'、'),
        QStringLiteral("%1 至 %2").arg(facts.from.toString(Qt::ISODate), facts.to.toString(Qt::ISODate)),
        GlobalKjywrInfo()->KJYWRMC()};
    // Both sheets carry the same head, in rows 1 to 3.
    for (int sheet = 0; sheet < 2; ++sheet) {
        for (int row = 0; const QString &text : head)
            form.Cells(sheet).WriteText(2, ++row, text);
    }
    // The order of the names is the order of the columns, the first in column 1 after the running
    // number, so "se" lands in column 9.
    WriteRows(form, 0, firstRow, *refund.Statement(),
              {"pzzlmc", "pzzgmc", "pzhm", "qcjcsl", "bqlqsl", "bqtysl", "zsxmmc", "zspmmc", "se", "bqzfsl", "bqsssl",
               "bqtysjsl", "qmjcssl"});
    WriteRows(form, 1, firstRow, *refund.CheckList(),
              {"zsxmmc", "zspmmc", "dzsphm", "sjtje", "rtkrq", "skssswjgmc", "zgswskfjmc", "tf"});
    form.Save(fileName);
}

void WriteRefundApplication(const QString &fileName, const IHdTfSxfManager &refund, const IPayAccount *account)
{
    Form form(QStringLiteral("代扣代缴手续费申请表"));
    IExcelCells &cells = form.Cells();
    cells.WriteText(1, 1, GlobalKjywrInfo()->KJYWRMC());
    cells.WriteText(1, 2, GlobalKjywrInfo()->KJYWRBM());
    int row = 4;
    form.MakeLines(row, refund.CheckList()->GetCount());
    for (int index = 0; index < refund.CheckList()->GetCount(); ++index, ++row) {
        const auto &ticket = *refund.CheckList()->At<IBusinessObject>(index);
        int column = 0;
        // No running number here, unlike in WriteRows: the texts take columns 0 to 2, which leaves
        // column at 3 for the amount.
        for (const char *property : {"zspmmc", "zsNd", "dzsphm"})
            cells.WriteText(column++, row, ticket.GetPropValueByName(QLatin1String(property)));
        WriteMoney(cells, column, row,
                   Money::FromDouble(ticket.GetPropValueByName(QStringLiteral("sjtje")).toDouble()));
    }
    // Both amounts come from the refund and aren't added up from the rows. With two tickets in
    // rows 4 and 5, paid goes to row 6, the fee to 7 and the five texts below to rows 8 to 12.
    WriteMoney(cells, 3, row++, refund.Refund().paid);
    WriteMoney(cells, 3, row++, refund.Refund().fee.value_or(Money()));
    // Before the application is made, the current date stands in for its day; ten characters are
    // the length of an ISO date.
    for (const QString &text : {account ? account->KHYHMC() : QString(), account ? account->FKRZH() : QString(),
                                account ? account->KHYHWD() : QString(), account ? account->FKRMC() : QString(),
                                refund.Refund().HasApplied() ? refund.Refund().applied.toString(Qt::ISODate)
                                                             : GetDKDJCompanyManager()->CurrentDateTime().left(10)})
        cells.WriteText(1, row++, text);
    form.Save(fileName);
}
