/*
 * Reads pension contribution records from a workbook into the store and writes a list of records
 * out as a workbook. The import first settles which column holds what, then checks the rows
 * against the register of persons, the stored records and each other. What collides with the store
 * is looked up in sets that are loaded once, before the first row. A faulty row is only reported
 * and the rest goes on, while a missing column or an unreadable file ends the import before
 * anything is stored. The export goes the other way in a single pass and leaves out records whose
 * person can't be found.
 */
#include "GryljExchange.h"
#include "GryljManager.h"
#include "GryljQueryCondition.h"
#include "frame/Error.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/sheets/CellTexts.h"
#include "frame/sheets/NewWorkbook.h"
#include "frame/sheets/SheetPersons.h"
#include "frame/sheets/SheetTable.h"
#include "income/ResultFile.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/frame/IImportInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "pension/Captions.h"

#include <QFileInfo>

// Records from the users' workbooks, and the list as a workbook.

namespace {

// Said both of a code that occurs twice in the sheet and of one that the store holds for a month
// the sheet doesn't replace.
const QString TakenVoucher = QStringLiteral("当前凭证编码已存在，不可重复采集");

using Key = std::pair<QString, QString>;

// What the company has stored, as far as a new row can collide with it.
struct Stored {
    QSet<Key> sent; // person and month
    QHash<Key, QString> vouchers; // person and code: the month

    Stored()
    {
        // Takes the records of all years, because a voucher code collides whatever its year. Only
        // the computed fourth column looks at the current year, so the year is the first value and
        // the company the second.
        const Ref<IDBQuery> query = Select(
            QStringLiteral(
                "SELECT NSRID,SDYF,PZBM,SDNF=? AND (BSZT=3 OR (BSZT=1 AND YZZT<>2)) FROM KRV_GRYLJB WHERE KJYWRID=?"),
            {GlobalSystemBusinessInfo()->SDNF(), GlobalKjywrInfo()->KJYWRID()});
        for (; !query->Eof(); query->Next()) {
            PaintNowAndThen();
            IDBRecord &row = *query->Record();
            const QString person = row.Value(0)->AsText(), month = row.Value(1)->AsText();
            if (row.Value(3)->AsInteger() != 0)
                sent.insert({person, month});
            vouchers.insert({person, row.Value(2)->AsText()}, month);
        }
    }
};

// A row of the sheet that can't be taken, with the reason.
class RowFault : public Error {
    using Error::Error;
};

// Takes the records from one sheet. The constructor finds the columns and throws when the sheet
// can't be used; Items, Rows and Faults have something to tell only after Read. Cells and persons
// are held by reference, so both must last until Read is done.
class GryljImport {
public:
    // kind: of all vouchers, where the sheet doesn't tell it
    GryljImport(const SheetTable &table, IExcelSheet &sheet, const INsrItems &persons, const QString &kind)
        : m_kind(kind), m_cells(*sheet.Cells()), m_firstRow(table ? table.LastHeading() + 1 : 1), m_persons(persons)
    {
        // Without a table the defaults stay: every column is read at its template position and the
        // rows begin at 1, below a heading in row 0.
        if (!table)
            return;
        // By their heads, as in an exported list; one that has none stands where the template has it.
        static const std::pair<Column, QStringList> heads[] = {
            {Name, {QStringLiteral("姓名")}},
            {Document, {QStringLiteral("证件类型")}},
            {Number, {QStringLiteral("证件号码")}},
            {Voucher,
             {QStringLiteral("凭证编码"), QStringLiteral("缴费凭证编码"), QStringLiteral("凭证编号"),
              QStringLiteral("凭证号")}},
            {Kind, {QStringLiteral("凭证类型"), QStringLiteral("凭证类别")}},
            {Month, {QStringLiteral("缴费月度"), QStringLiteral("缴费月份"), QStringLiteral("缴费年月")}},
            {Amount, {QStringLiteral("缴费金额"), QStringLiteral("金额")}}};
        const QStringList captions = table.Captions();
        QStringList missing;
        for (const auto &[column, names] : heads) {
            int found = -1;
            for (const QString &name : names)
                found = found < 0 ? table.IndexOf(name, column) : found;
            // The template position only counts when it exists and has no caption of its own. If
            // no heading names the amount, it is read from column 7 when that has an empty
            // caption; in a sheet of seven columns, 0 to 6, its place becomes -1.
            const bool isElse = !captions.value(column).isEmpty() || column >= m_cells.ColumnCount();
            m_places[column] = found >= 0 ? found : isElse ? -1 : int(column);
            if (m_places[column] < 0 && column != Document) // which the number mostly tells
                missing += names.front();
        }
        // A kind given by the caller makes up for its column, but only when nothing else is
        // missing. Without one the refusal has a code of its own, so that the caller can tell it
        // from the others.
        if (const QStringList kinds{QStringLiteral("凭证类型")}; missing == kinds) {
            if (m_kind.isEmpty())
                throw Refusal(IKRV_GryljManager::ecNoKinds, QStringLiteral("您选择的文件缺少【凭证类型】列。"));
            missing.clear();
        }
        if (!missing.isEmpty()) {
            throw Refusal(ecMessage,
                          QStringLiteral("您选择的文件缺少【%1】列，请补充或修改列名后重新导入。")
                              .arg(missing.join(QStringLiteral("】、【"))));
        }
        // Place 0 belongs to no column, so the check starts at the second element.
        if (const QString reason = table.WhyNoTable({m_places.begin() + 1, m_places.end()}); !reason.isEmpty())
            throw Refusal(ecMessage, reason);
        // A place taken from the template may lie beyond the table's columns; the unit then stays
        // 1.
        if (const int amount = m_places[Amount]; amount >= 0 && amount < std::ssize(table.Columns()))
            m_unit = table.Columns()[static_cast<size_t>(amount)].Unit;
    }

    int Rows() const { return m_rows; } // with somebody's record
    const Ref<IKRV_GryljItems> &Items() const { return m_items; }
    const GryljReport &Faults() const { return m_faults; }

    // Needs two passes. The first checks the rows in order and gathers in m_months the months that
    // the sheet brings. Only then can the second judge the vouchers, since the row that frees a
    // code may stand further down.
    void Read(Progress &progress)
    {
        std::vector<std::pair<int, Ref<IKRV_GryljItem>>> read;
        for (int row = m_firstRow; row < m_cells.RowCount(); ++row) {
            // Reading takes the first half of the scale: row 400 of 1000 gives 20.
            if (row % 200 == 0)
                progress.MoveTo(row * 50 / m_cells.RowCount());
            PaintNowAndThen();
            // A row without name, document, number and voucher counts neither as handled nor as
            // failed, even if it has an amount. The same goes for a footer.
            const bool isNobody = Cell(Document, row).isEmpty() && Cell(Number, row).isEmpty();
            if ((isNobody && Cell(Name, row).isEmpty() && Cell(Voucher, row).isEmpty())
                || SheetTable::IsFooter(m_cells, row, m_places[Number]))
                continue;
            // Counted before the row is read, so that a faulty one is part of the total from which
            // the failures are worked out.
            ++m_rows;
            // Only a fault of the row itself is caught. Any other error leaves Read and ends the
            // import.
            try {
                read.emplace_back(row, ReadRow(row));
            } catch (const RowFault &fault) {
                Complain(row, fault.Message());
            }
        }
        // A voucher may only come back for another month when that month's record is replaced too.
        for (const auto &[row, item] : read) {
            PaintNowAndThen();
            // Say code A is stored for March and the sheet brings it for April. The row is taken
            // if another row has the same person's March record, otherwise it is complained about.
            // Bringing A for March again is no collision, as March is then in m_months itself.
            const QString month = m_stored.vouchers.value({item->NSRID(), item->PZBM()});
            if (!month.isEmpty() && !m_months.contains({item->NSRID(), month}))
                Complain(row, TakenVoucher);
            else
                m_items->AddItem(item.Get());
        }
    }

private:
    // The values are the template's columns counted from 0, and also the indexes into m_places.
    // Columns is only the size of that array.
    enum Column { Name = 1, Document, Number, Voucher, Kind, Month, Amount, Columns };

    // A column that the sheet lacks reads as empty, except for the kind, which then is the
    // caller's for every row.
    QString Cell(Column column, int row) const
    {
        if (m_places[column] < 0)
            return column == Kind ? m_kind : QString();
        return CellTexts::Said(m_cells.Text(m_places[column], row).trimmed());
    }
    void Complain(int row, const QString &reason)
    {
        m_faults.Add(QStringLiteral("第%1行：%2").arg(row + 1).arg(reason)); // as the sheet counts
    }

    // The first check that fails throws, so a row gets one complaint at most from here. The order
    // matters: the person must be known before the name is compared, and the item must be filled
    // before it is verified.
    Ref<IKRV_GryljItem> ReadRow(int row)
    {
        const QString number = Cell(Number, row);
        if (number.isEmpty())
            throw RowFault(QStringLiteral("【证件号码】未填写"));
        // The number is asked for its type only when the document cell is empty; a text in that
        // cell has to be a known type.
        const QString type = Cell(Document, row).isEmpty() ? SheetPersons::CodeOfNumber(number)
                                                           : SheetPersons::CodeOf(Cell(Document, row));
        if (type.isEmpty())
            throw RowFault(QStringLiteral("【证件类型】不存在"));
        INsrItem *const person = m_persons.FindByCertificate(type, number);
        // A spreadsheet keeps only some 15 digits of a number, so a long code entered as a number
        // may have lost its end. A certificate number that has found its person is evidently whole
        // and isn't checked. This comes before the missing person is reported, because lost digits
        // are the more helpful reason.
        for (const auto &[column, caption] : {std::pair(Number, "【证件号码】"), std::pair(Voucher, "【凭证编码】")}) {
            const bool isKnown = column == Number && person;
            if (!isKnown && CellTexts::HasLostDigits(Cell(column, row), m_cells.IsNumber(m_places[column], row)))
                throw RowFault(LostDigitsText(QString::fromUtf8(caption)));
        }
        if (!person)
            throw RowFault(QStringLiteral("【人员信息采集】中没有该人员，或其类型不能扣除个人养老金"));
        if (!SheetPersons::IsNamed(*person, Cell(Name, row)))
            throw RowFault(OtherNameText(*person, Cell(Name, row)));
        const Ref<IKRV_GryljItem> item = MakeRef<TKRV_GryljItem>();
        item->SetNSRID(person->NSRID());
        item->SetNsrItem(person);
        item->SetPZBM(Cell(Voucher, row));
        if (Cell(Kind, row) != GetPzlbMc(QStringLiteral("01")))
            throw RowFault(QStringLiteral("【凭证类别】必须是月度"));
        item->SetSDYF(PaidMonth(row));
        // Built from the item, so person, voucher and month must have been set by now.
        const Key month(item->NSRID(), item->SDYF()), voucher(item->NSRID(), item->PZBM());
        if (m_stored.sent.contains(month))
            throw RowFault(QStringLiteral("该记录已经报送成功，请先更新状态。"));
        item->SetJFJE(PaidAmount(row));
        if (item->Verify({}) != 0)
            throw RowFault(item->GetErrorInfo()->GetMessage());
        // Of two rows with the same voucher or month the upper one wins and the lower one is
        // reported.
        if (m_vouchers.contains(voucher))
            throw RowFault(TakenVoucher);
        if (m_months.contains(month))
            throw RowFault(QStringLiteral("当前缴费时间已经存在采集数据，不可重复采集。"));
        // Entered only when all checks are passed, so that a rejected row doesn't block a correct
        // one below it.
        m_vouchers.insert(voucher);
        m_months.insert(month);
        return item;
    }

    QString PaidMonth(int row) const
    {
        const int place = m_places[Month];
        if (const std::optional<QString> month = place < 0 ? std::nullopt : CellTexts::Month(m_cells, place, row))
            return *month;
        // The month couldn't be read. What the cell shows decides between telling the user that it
        // is ambiguous and that it is wrong.
        const QString shown = place < 0 ? QString() : m_cells.DateText(place, row);
        throw RowFault(
            QStringLiteral("【缴费月度】")
            + (CellTexts::IsUnclearMonth(shown) ? CellTexts::UnclearMonthText(shown) : QStringLiteral("不正确")));
    }

    Money PaidAmount(int row) const
    {
        const int place = m_places[Amount];
        // An empty cell is a fault and not an amount of zero. The text is brought to yuan by the
        // sheet's unit before it becomes money.
        const std::optional<Money> amount = place < 0 || Cell(Amount, row).isEmpty()
            ? std::nullopt
            : CellTexts::Cents(CellTexts::InYuan(m_cells.AmountText(place, row), m_unit));
        if (!amount)
            throw RowFault(QStringLiteral("【缴费金额】不正确"));
        return *amount;
    }

    const QString m_kind;
    IExcelCells &m_cells;
    const int m_firstRow;
    int m_unit = 1; // of the amounts, in yuan
    // Starts with each column at its template position; -1 marks one that the sheet doesn't have.
    std::array<int, Columns> m_places{0, Name, Document, Number, Voucher, Kind, Month, Amount};
    int m_rows = 0;
    const INsrItems &m_persons;
    // Loaded while the object is being constructed, so even before the headings are checked, and
    // not refreshed afterwards.
    const Stored m_stored;
    QSet<Key> m_vouchers, m_months; // of this sheet
    const Ref<IKRV_GryljItems> m_items = MakeRef<TKRV_GryljItems>();
    GryljReport m_faults;
};

} // namespace

// Returns 0 when at least one record was saved, otherwise -1. In both cases the counts and
// complaints are handed over as the result text.
ResultCode TKRV_GryljManager::ImportObjects(IImportInfo *info, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在读取文件..."));
    return Run("ImportObjects", [&] {
        if (!info || !QFileInfo(info->FileName()).isFile())
            throw Refusal(ecMessage, QStringLiteral("导入文件不存在，请检查！"));
        IExcelService *const service = GetExcelService();
        service->Reset();
        bool isRead = false;
        PaintDuring([&] { isRead = service->Open(info->FileName()); });
        if (!isRead) {
            LogMessage(QStringLiteral("[TKRV_GryljManager.ImportObjects]:") + service->LastError());
            throw Refusal(ecMessage, QStringLiteral("导入文件读取失败，请检查！"));
        }
        const SheetTable table = SheetTable::Find(*service, {});
        GryljImport import(table, table ? table.Sheet() : *service->ActiveSheet(), *GetChangedItems(), info->Tag());
        import.Read(progress);
        // The workbook can go before the saving starts: only Read uses the cells, while items,
        // counts and faults belong to the importer.
        PaintDuring([&] { service->Reset(); });

        const Ref<IKRV_GryljItems> items = import.Items(), unsaved = NewItems();
        Store(items, "SAVETYPE=UPDATE;", unsaved.Get());
        PaintNowAndThen(); // the commit takes its time, and so does leaving so many records
        // Each counted row ended as an item or a complaint. Of 10 rows with 2 complaints and 1
        // record left in unsaved, 8 are items, 7 are imported and 3 have failed.
        const int imported = items->GetCount() - unsaved->GetCount();
        GryljReport report;
        report.Add(QStringLiteral("共处理%1条信息，其中导入成功%2条，导入失败%3条。失败清单如下：")
                       .arg(import.Rows())
                       .arg(imported)
                       .arg(import.Rows() - imported));
        report.Rule();
        for (int index = 0; index < unsaved->GetCount(); ++index)
            report.Add(QStringLiteral("【凭证编码%1】保存失败").arg(unsaved->GetItem(index)->PZBM()));
        GiveResultFile(report.Text() + import.Faults().Text(), m_error.Get());
        return imported > 0 ? 0 : -1;
    });
}

// An empty or absent list still gives a workbook with its headings and counts as success.
ResultCode TKRV_GryljManager::ExportObjects(IExportInfo *info, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在导出信息..."));
    return Run("ExportObjects", [&] {
        if (!info || info->FileName().isEmpty())
            throw Refusal(ecMessage, QStringLiteral("导出信息不完整，请检查！"));
        NewWorkbook workbook(QStringLiteral("个人养老金扣除信息"));
        IExcelCells &cells = *workbook.Sheet().Cells();
        // The place of 缴费金额 among the headings, counted from 0. Headings, texts and this number
        // have to be changed together.
        constexpr int AmountColumn = 10;
        int column = 0;
        for (const char *heading : {"序号", "工号", "姓名", "证件类型", "证件号码", "凭证编码", "报送状态", "验证状态",
                                    "凭证类别", "缴费月度", "缴费金额", "采集来源", "更新时间"})
            cells.WriteText(column++, 0, QString::fromUtf8(heading));
        const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
        const int count = info->Data() ? info->Data()->GetCount() : 0;
        int written = 0;
        for (int index = 0; index < count; ++index) {
            if (index % 200 == 0)
                progress.MoveTo(index * 90 / count);
            auto &item = *info->Data()->At<IKRV_GryljItem>(index);
            // The person is looked up only where the item has none yet, and stays with the item
            // afterwards.
            if (!item.NsrItem())
                item.SetNsrItem(GetTaxNsrManager()->FindNsrByID(item.NSRID()));
            const INsrItem *const person = item.NsrItem();
            if (!person)
                continue;
            // The count is both the serial number and the sheet row, with the headings in row 0.
            // It grows only for records that are written, so one left out makes no gap.
            const QString texts[] = {QString::number(++written),
                                     person->GH(),
                                     person->XM(),
                                     documents->GetNameByCode(person->ZZLX()),
                                     person->ZZHM(),
                                     item.PZBM(),
                                     GetBsztMc(item.BSZT()),
                                     GetYzztMc(item.YZZT()),
                                     GetPzlbMc(item.PZLB()),
                                     GetBaseFuncs()->FormatPeriod(item.SDYF(), QStringLiteral("YYYY-MM")),
                                     item.JFJE().ToText(),
                                     GetCjlyMc(item.CJLY()),
                                     item.GXSJ().toString(QStringLiteral("yyyy-MM-dd"))};
            column = 0;
            for (const QString &text : texts) {
                // Written as a number, so that the spreadsheet can calculate with it; its entry in
                // texts only keeps the place.
                if (column == AmountColumn)
                    cells.WriteNumberWithDecimals(column++, written, item.JFJE().ToDouble(), 2);
                else
                    cells.WriteText(column++, written, text);
            }
        }
        try {
            workbook.SaveAs(info->FileName());
        } catch (const AskError &error) {
            LogMessage(QStringLiteral("[TKRV_GryljManager.ExportObjects]:") + error.Message());
            throw Refusal(ecMessage, QStringLiteral("写入导出文件出错，请检查！"));
        }
        // The error object carries the message of success too, while the result is 0.
        m_error->SetError(ecMessage,
                          written == count ? QStringLiteral("成功导出%1条信息。").arg(count)
                                           : QStringLiteral("导出%1条记录，成功%2条。").arg(count).arg(written));
        return 0;
    });
}
