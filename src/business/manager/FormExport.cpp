/*
 * Fills an Excel template with the declaration of one investor and saves it under the given name.
 * ExportForm writes the main sheet from the positions and values in FormSheets, then Schedules
 * adds the sheets behind it, and saving comes last, so a refusal on the way writes no file. Cells
 * are addressed by column and row, both from 0, and have to agree with the template. Where a
 * schedule is a list, its rows are first fitted to the number of entries.
 */
#include "FormExport.h"

#include "BusinessTaxManager.h"
#include "frame/Dates.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Dictionaries.h"
#include "income/exports/ExportBook.h"

namespace {

const QString BusinessIncome = QStringLiteral("0201");
const QString Unit = QStringLiteral("金额单位：人民币元（列至角分）");

// Gives a day as in 2024年01月31日; an invalid date comes out as an empty text.
QString FormDate(const QString &day)
{
    return StrToDateEx(day).toString(QStringLiteral("yyyy年MM月dd日"));
}

// The schedules behind the main sheet, each only when the investor has something there.
class Schedules {
public:
    // Keeps references to what it is given, which therefore has to outlive it. ExportForm uses it
    // as a temporary within one statement.
    Schedules(ExportBook &book, const IBusinessCompany &company, const TBusinessInvestor &row, const FormSheets &form)
        : m_book(book), m_company(company), m_row(row), m_form(form), m_name(NameOf(row)),
          m_person(*GetTaxNsrManager()->FindNsrByID(row.NSRID()))
    { }

    // The numbers are the positions of the sheets in the template. Treaty and donations go by
    // their amounts: donations that were entered but not deducted leave their sheet as the
    // template has it.
    void Fill()
    {
        if (m_row.GetSYYLBXItems()->GetCount() > 0)
            FillPensions(Open(1));
        if (m_row.GetSYJKBXItems()->GetCount() > 0)
            FillPolicies(Open(2));
        if (m_row.GetJMSXItems()->GetCount() > 0)
            FillReductions(Open(3));
        if (m_row.GetSSXDItem()->JMSE() > 0)
            FillTreaty(Open(4));
        if (m_row.ZYKCDGRJZZC() > 0)
            FillDonations(Open(5));
    }

private:
    // Also makes the sheet the current one, on which Fit works; each schedule has to be opened
    // before it is filled.
    IExcelCells &Open(int sheet)
    {
        m_sheet = m_book.Sheets().Sheet(sheet);
        if (!m_sheet)
            throw Refusal(ecMessage, QStringLiteral("Excel模板文件读取出错。"));
        return *m_sheet->Cells();
    }
    // Makes place for so many rows between the first and the last one that the template has; the rest of those goes.
    // Added rows get the joined columns that the prepared ones have.
    void Fit(int first, int last, int count, std::initializer_list<std::pair<int, int>> joined = {})
    {
        // The first row behind the entries. With rows 10 to 29 prepared, 25 entries give 35, so 5
        // rows are inserted at 29; 3 entries give 13, so rows 13 to 29 are deleted; 20 give 30 and
        // nothing changes.
        const int next = first + count;
        const bool isDone = next > last + 1 ? m_sheet->InsertRows(last, next - last - 1)
            : next <= last                  ? m_sheet->DeleteRows(next, last)
                                            : true;
        if (!isDone)
            throw Refusal(ecMessage, QStringLiteral("数据过多，超出了Excel文件的最大行数，无法导出。"));
        // Runs over the inserted rows alone: 29 to 33 in the case of 25 entries, as the old last
        // row has moved to 34. After deleting, or with an exact fit, it does nothing.
        for (int row = last; row < next - 1; ++row) {
            for (const auto &[from, to] : joined)
                m_sheet->MergeCells(from, row, to, row);
        }
    }
    void WritePeriod(IExcelCells &cells) const
    {
        cells.WriteText(0, 1, FormPeriod(m_company.SKSSQQ(), m_company.SKSSQZ()) + QString(20, u' ') + Unit);
    }
    // Leaves out column 3, which is joined to column 2 on both sheets that use this.
    void WritePerson(IExcelCells &cells, int row, int index) const
    {
        cells.WriteText(0, row, QString::number(index + 1));
        cells.WriteText(1, row, m_name);
        cells.WriteText(2, row, GetZZLXCodeDict()->GetNameByCode(m_person.ZZLX()));
        cells.WriteText(4, row, m_person.ZZHM());
    }
    // The amounts go side by side from column 10 on, so their order in the list is that of the
    // columns.
    static void WriteAmounts(IExcelCells &cells, int row, std::initializer_list<Money> amounts)
    {
        int column = 10;
        for (const Money amount : amounts)
            cells.WriteNumber(column++, row, amount.ToDouble());
    }

    void FillPensions(IExcelCells &cells)
    {
        const auto mark = [](bool isChosen) { return QChar(isChosen ? u'■' : u'□'); }; // no number for arg
        const int type = m_company.QYLX();
        WritePeriod(cells);
        // The template has a line of boxes for each group of taxpayers. Type 0 is marked on row 3,
        // the others on row 4, where 2 and 3 have boxes of their own and the rest counts as other.
        // The line that isn't written stays as prepared.
        if (type == 0)
            cells.WriteText(3, 3, QStringLiteral("□ 扣缴义务人                ■ 个体工商户和承包承租经营者"));
        else
            cells.WriteText(3, 4,
                            QStringLiteral("%1 个人独资企业投资者        %2 合伙企业自然人合伙人       %3 其他")
                                .arg(mark(type == 2))
                                .arg(mark(type == 3))
                                .arg(mark(type != 2 && type != 3)));
        cells.WriteText(3, 5, GlobalKjywrInfo()->KJYWRMC());
        cells.WriteText(10, 5, GlobalKjywrInfo()->KJYWRBM());
        const ISYYLBXItems &accounts = *m_row.GetSYYLBXItems();
        // Columns 5 to 7 are joined, which is why the text after the account number goes to column
        // 8.
        Fit(10, 29, accounts.GetCount(), {{2, 3}, {5, 7}});
        for (int index = 0; index < accounts.GetCount(); ++index) {
            const ISYYLBXItem &account = *accounts.GetItem(index);
            const int row = 10 + index;
            WritePerson(cells, row, index);
            cells.WriteText(5, row, account.SYYLZHBH());
            cells.WriteText(8, row, account.SBKCYF_Q() + u'-' + account.SBKCYF_Z());
            cells.WriteText(9, row, account.BSJYM());
            WriteAmounts(cells, row, {account.NDBF(), account.YDBF(), account.BQKCJE()});
        }
    }
    void FillPolicies(IExcelCells &cells)
    {
        WritePeriod(cells);
        cells.WriteText(1, 3, GlobalKjywrInfo()->KJYWRMC());
        // The column of this number differs between the forms, unlike the rest of the sheet.
        cells.WriteText(m_form.policyCode, 3, GlobalKjywrInfo()->KJYWRBM());
        const ISYJKBXItems &policies = *m_row.GetSYJKBXItems();
        Fit(7, 26, policies.GetCount(), {{2, 3}, {4, 5}, {6, 7}, {8, 9}});
        for (int index = 0; index < policies.GetCount(); ++index) {
            const ISYJKBXItem &policy = *policies.GetItem(index);
            const int row = 7 + index;
            WritePerson(cells, row, index);
            cells.WriteText(6, row, policy.SYSBM());
            cells.WriteText(8, row, FormDate(policy.BDSXRQ()));
            WriteAmounts(cells, row, {policy.NDBF(), policy.YDBF(), policy.JZBQKCJE()});
        }
    }
    void FillReductions(IExcelCells &cells)
    {
        const Ref<IJMXXYHCodeDict> names = GetJMXXYHCodeDict();
        const IJMSXItems &reductions = *m_row.GetJMSXItems();
        const auto &columns = m_form.reductions;
        // The joined columns follow from the form's positions: the number takes everything before
        // the item, while item and reduction take two columns each.
        Fit(3, 22, reductions.GetCount(),
            {{0, columns.item - 1}, {columns.item, columns.item + 1}, {columns.reduction, columns.reduction + 1}});
        for (int index = 0; index < reductions.GetCount(); ++index) {
            const IJMSXItem &reduction = *reductions.GetItem(index);
            const int row = 3 + index;
            cells.WriteText(0, row, QString::number(index + 1));
            cells.WriteText(columns.item, row, ItemName(BusinessIncome));
            cells.WriteText(columns.reduction, row, Known(names->GetItemNameByCode(reduction.JMSXDM()), *names));
            cells.WriteText(columns.nature, row,
                            names->GetNatureNameByCode(0, GetSDXMCodeDict()->GetCode0200(), reduction.JMSXDM(),
                                                       reduction.JMXZDM()));
            cells.WriteNumber(columns.amount, row, reduction.JMSE().ToDouble());
            cells.WriteText(columns.amount + 1, row, {});
        }
        // The total stands right behind the entries, and Fit has moved it along: from row 23 in
        // the template to row 8 when there are 5 reductions.
        cells.WriteNumber(columns.amount, 3 + reductions.GetCount(), reductions.GetTotal().ToDouble());
    }
    void FillTreaty(IExcelCells &cells) const
    {
        const ISSXDItem &treaty = *m_row.GetSSXDItem();
        const INsrItem *const attached = treaty.GetNsr(); // an empty one until the row is stored
        const INsrItem &person = attached && !attached->NSRID().isEmpty() ? *attached : m_person;
        const QString lineEnd = QStringLiteral(";\r\n");
        // Each entry is a cell's column and row with its text. This sheet has fixed places and
        // needs no Fit. Where one text stands in for another, or two are put together, an empty
        // first part is left out for the name and the last remark.
        const struct {
            int column, row;
            QString text;
        } texts[] = {
            {1, 3, person.WJR_XM().isEmpty() ? person.XM() : person.WJR_XM()},
            {4, 3, person.NSRSBH()},
            {1, 4, treaty.JMG_MC()},
            {4, 4, treaty.JMG_NSRSBH()},
            {1, 5, person.JCJZD_XXDZ() + lineEnd + treaty.YZBM()},
            {4, 5, person.LXDH()},
            {1, 6, treaty.JMG_LXDZ() + lineEnd + treaty.JMG_YZBM()},
            {4, 6, treaty.JMG_LXDH()},
            {1, 7, GetGJDQCodeDict()->GetNameByCode(person.GJ())},
            {4, 7, treaty.DZYX()},
            {1, 8, treaty.SSXDMCJTK()},
            {4, 8, GetJMXXCodeDict()->GetContentName(treaty.XDNR())},
            {4, 11, treaty.ZCBH().isEmpty() ? treaty.SM() : treaty.ZCBH() + lineEnd + treaty.SM()},
        };
        for (const auto &[column, row, text] : texts)
            cells.WriteText(column, row, text);
        // Without an answer the template's own text stays in the cell.
        if (!treaty.SFQDZM().isEmpty())
            cells.WriteText(4, 9, GetSIFUCodeDict()->GetTextOfCode(treaty.SFQDZM()));
        cells.WriteNumber(1, 10, treaty.SRE().ToDouble());
        cells.WriteNumber(4, 10, treaty.JMSE().ToDouble());
    }
    void FillDonations(IExcelCells &cells)
    {
        IDonationSchedule &schedule = *m_row.GetScheduleItem();
        // The schedule's own person comes first, and the investor's record stands in when it has
        // none.
        const INsrItem &person = schedule.GetNsr() ? *schedule.GetNsr() : m_person;
        cells.WriteText(2, 1, m_row.SKSSQZ().left(4) + u'年');
        cells.WriteText(2, 2, person.XM());
        cells.WriteText(2, 3, person.NSRSBH());
        cells.WriteText(2, 4, GlobalKjywrInfo()->KJYWRMC());
        cells.WriteText(3, 5, GlobalKjywrInfo()->KJYWRBM());
        const IDonationItems &donations = *schedule.GetItems();
        constexpr int prepared = 5; // which stay, filled or not
        // With up to 5 donations the prepared rows 9 to 13 stay as they are; 7 donations insert 2
        // rows.
        Fit(9, 13, std::max(prepared, donations.GetCount()));
        for (int index = 0; index < donations.GetCount(); ++index) {
            const IDonationItem &donation = *donations.GetItem(index);
            const auto day = [](const QDate &date) { return date.toString(Qt::ISODate); };
            // The order is that of the columns, 0 to 12, so a text put in between moves all that
            // follow. Amounts are written as text here, without trailing zeros.
            const QString texts[] = {QString::number(index + 1),
                                     person.XM(),
                                     person.NSRSBH(),
                                     donation.SZDWMC(),
                                     donation.SZDWNSRSBH(),
                                     donation.JZPZH(),
                                     day(donation.JZRQ()),
                                     ShortText(donation.JZJE()),
                                     GetKCBLCodeDict()->GetNameByCode(QString::number(donation.KCBL())),
                                     ItemName(BusinessIncome),
                                     QStringLiteral("%1至%2").arg(day(donation.SKSSQQ()), day(donation.SKSSQZ())),
                                     ShortText(donation.KCJE()),
                                     donation.BZ()};
            int column = 0;
            for (const QString &text : texts)
                cells.WriteText(column++, 9 + index, text);
        }
    }

    ExportBook &m_book;
    const IBusinessCompany &m_company;
    const TBusinessInvestor &m_row;
    const FormSheets &m_form;
    const QString m_name;
    const INsrItem &m_person;
    // Null until Open has chosen a sheet, and replaced by each further call.
    IExcelSheet *m_sheet = nullptr;
};

} // namespace

QString FormPeriod(const QString &from, const QString &to)
{
    return QStringLiteral("税款所属期：%1-%2").arg(FormDate(from), FormDate(to));
}

// The unit shares the cell with the number, so spaces set them apart.
QString FormTaxpayer(const QString &number)
{
    return QStringLiteral("纳税人识别号：%1").arg(number) + QString(21, u' ') + Unit;
}

void ExportForm(const QString &fileName, const IBusinessCompany &company, const TBusinessInvestor &row,
                const FormSheets &form)
{
    ExportBook book(QStringLiteral("Misc/Template/") + form.file);
    IExcelCells &main = *book.Sheets().Sheet(0)->Cells();
    for (const auto &[column, line, text] : form.heads)
        main.WriteText(column, line, text);
    // The amounts go down one column without gaps: from row 5, three of them fill rows 5, 6 and 7.
    // A line without a value still needs an entry, or the later ones move up.
    int line = form.firstAmount;
    for (const double amount : form.amounts)
        main.WriteNumber(form.amountColumn, line++, amount);
    Schedules(book, company, row, form).Fill();
    book.Save(fileName);
}
