#include "Exports.h"

#include "PersonItem.h"
#include "deductions/common/SheetLayout.h"
#include "frame/Module.h"
#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/spreadsheet/IExcelService.h"

#include <QDir>
#include <QTemporaryDir>

namespace {

enum Kind { Workbooks = 1, List = 2, ForTaxHall = 3 };

Ref<IExcelService> NewExcelService()
{
    const Ref<IInterface> service = GetServiceFactory()->CreateInstance(QString::fromLatin1(IExcelService::Guid));
    if (!service)
        throw Error(QStringLiteral("创建Excel管理组件接口失败！"));
    return As<IExcelService>(service);
}

void Save(IExcelService &excel, const QString &fileName)
{
    if (!excel.SaveAs(fileName))
        throw Refusal(ecMessage, excel.LastError());
}

QString YesNo(bool yes)
{
    return yes ? QStringLiteral("是") : QStringLiteral("否");
}

// The template, filled with what one person has.
class PersonBook {
public:
    explicit PersonBook(const PersonYear &person, const QString &year) : m_person(person), m_year(year)
    {
        const QString file = GlobalDKDJSubAppInfo()->HelpPath() + QStringLiteral("zy/专项附加扣除信息导入模版.xls");
        if (!m_excel->Open(file))
            throw Refusal(ecMessage, m_excel->LastError());
    }

    void Fill(const INsrItem &nsr)
    {
        using namespace SheetLayout;
        Open(SheetLayout::Names[0]);
        Put(Year, m_year);
        Put(Paper, Codes::NameOf(CodeList::Paper, nsr.ZZLX()));
        Put(Number, nsr.ZZHM());
        Put(Name, nsr.XM());
        Put(Spouse, m_person.family ? QStringLiteral("有配偶") : QStringLiteral("无配偶"));
        if (const TFamily *const family = m_person.family.Get()) {
            Put(SpouseName, family->XM());
            Put(SpousePaper, Codes::NameOf(CodeList::Paper, family->ZZLX()));
            Put(SpouseNumber, family->ZZHM());
            Put(SpouseCountry, Codes::NameOf(CodeList::Country, family->GJDQ()));
            Put(SpouseRemark, family->BZ());
        }
        FillList(DeductionGroup::ZNJY, Names[1], Children);
        FillList(DeductionGroup::YYZH, Names[2], Infants);
        FillList(DeductionGroup::ZFZJ, Names[3], Rent);
        FillLoan();
        FillElders();
        FillList(DeductionGroup::JXJY, Names[6], Degrees, Qualifications, QualificationList);
        FillList(DeductionGroup::DBYL, Illness, Patients);
    }
    void SaveAs(const QString &fileName) { Save(*m_excel, fileName); }

private:
    void Open(const char *sheet)
    {
        m_sheet = m_excel->Sheets()->Find(QString::fromUtf8(sheet));
        if (!m_sheet)
            throw Refusal(ecMessage, QStringLiteral("导入模版缺少页签【%1】。").arg(QString::fromUtf8(sheet)));
        m_cells = m_sheet->Cells();
    }
    void Put(SheetLayout::Cell cell, const QString &text) { m_cells->WriteText(cell.column, cell.row, text); }
    const TDeductionHeader *Header(DeductionGroup group) const
    {
        return m_person.headers[static_cast<size_t>(group)].Get();
    }

    static QString TextOf(const TDeductionRow &row, const SheetLayout::Column &column)
    {
        const PropertyInfo &property = *TDeductionRow::Table().Find(QString::fromLatin1(column.property));
        if (property.type == pdtDate) {
            const QDate date = std::get<QDate>(property.value(row));
            return date == PropertyText::ClearedDate
                ? QString()
                : date.toString(column.isMonth ? QStringLiteral("yyyy-MM") : QStringLiteral("yyyy-MM-dd"));
        }
        const QString text = property.text(row);
        if (QLatin1String(column.property) == QLatin1String("FPBL"))
            return QString::number(row.FPBL().Count() / Money::Scale) + u'%';
        return column.list == CodeList::None ? text : Codes::NameOf(column.list, text);
    }

    // Rows of one kind from a line on; the list may grow beyond the lines that the template has up to the limit.
    void FillRows(const std::vector<const TDeductionRow *> &rows, std::span<const SheetLayout::Column> columns,
                  int first, int limit)
    {
        if (const int missing = first + static_cast<int>(rows.size()) - limit; missing > 0)
            m_sheet->InsertRows(limit, missing);
        int line = first;
        for (const TDeductionRow *row : rows) {
            for (const SheetLayout::Column &column : columns)
                Put({column.column, line}, TextOf(*row, column));
            ++line;
        }
    }

    static std::vector<const TDeductionRow *> RowsOf(const TDeductionHeader &header, TDeductionKind kind)
    {
        std::vector<const TDeductionRow *> rows;
        for (const TDeductionRow *row : header.RowsThatStay()) {
            if (row->Kind() == kind)
                rows.push_back(row);
        }
        return rows;
    }

    int FindHeading(const char *heading, int from) const
    {
        int row = from;
        while (row < m_cells->RowCount() && !m_cells->Text(0, row).contains(QString::fromUtf8(heading)))
            ++row;
        return row;
    }

    void FillList(DeductionGroup group, const char *sheet, const SheetLayout::List &list, const char *heading = nullptr,
                  const SheetLayout::List &others = {})
    {
        const TDeductionHeader *const header = Header(group);
        if (!header)
            return;
        Open(sheet);
        const DeductionGroupInfo &info = InfoOf(group);
        const int limit = heading ? FindHeading(heading, list.firstRow) : SheetLayout::Rows;
        FillRows(RowsOf(*header, info.kind), list.columns, list.firstRow, limit);
        if (heading)
            FillRows(RowsOf(*header, info.otherKind), others.columns,
                     FindHeading(heading, list.firstRow) + others.firstRow, SheetLayout::Rows);
    }

    void FillElders()
    {
        const TDeductionHeader *const header = Header(DeductionGroup::SYLR);
        if (!header)
            return;
        FillList(DeductionGroup::SYLR, SheetLayout::Names[5], SheetLayout::Elders, SheetLayout::CoSupporters,
                 SheetLayout::CoSupporterList);
        Put(SheetLayout::OnlyChild, YesNo(header->IsOnlyChild()));
        if (!header->IsOnlyChild())
            Put(SheetLayout::Sharing, Codes::NameOf(CodeList::Sharing, header->FTFS()));
        Put(SheetLayout::MonthlyAmount, header->YKCJE().ToText());
    }

    void FillLoan()
    {
        using namespace SheetLayout;
        const TDeductionHeader *const header = Header(DeductionGroup::ZFDK);
        const std::vector<TDeductionRow *> rows = header ? header->RowsThatStay() : std::vector<TDeductionRow *>();
        if (rows.empty())
            return;
        const TDeductionRow &house = *rows.front();
        Open(Names[4]);
        Put(HouseAddress, house.FWZLDZ_XXDZ());
        Put(Borrower, YesNo(house.SFJKR() == 1));
        Put(HousePaperType, Codes::NameOf(CodeList::HousePaper, house.FWZSLX()));
        Put(HousePaperNumber, house.FWZSBH());
        Put(EachOwnHome, YesNo(house.SFHQST() == 1));
        int line = FirstLoan;
        const auto put = [&](const char *type, const QString &bank, const QString &contract, const QDate &start,
                             int months) {
            if (start == PropertyText::ClearedDate)
                return;
            Put({LoanType, line}, QString::fromUtf8(type));
            Put({LoanBank, line}, bank);
            Put({LoanContract, line}, contract);
            Put({LoanStart, line}, start.toString(Qt::ISODate));
            Put({LoanMonths, line}, QString::number(months));
            ++line;
        };
        put("公积金贷款", house.GJJ_JRJGMC(), house.GJJ_DKHTBH(), house.GJJ_SCHKRQ(), house.GJJ_DKQX());
        put("商业贷款", house.SYD_JRJGMC(), house.SYD_DKHTBH(), house.SYD_SCHKRQ(), house.SYD_DKQX());
    }

    const PersonYear &m_person;
    const QString m_year;
    const Ref<IExcelService> m_excel = NewExcelService();
    IExcelSheet *m_sheet = nullptr;
    IExcelCells *m_cells = nullptr;
};

// The tax hall takes only what the employer answers for.
void DropKindsOfTaxpayer(PersonYear &person)
{
    for (Ref<TDeductionHeader> &header : person.headers) {
        const std::vector<TDeductionRow *> rows = header ? header->Rows() : std::vector<TDeductionRow *>();
        if (std::ranges::any_of(rows, [](const TDeductionRow *row) { return row->IsOfTaxpayer(); }))
            header = nullptr;
    }
}

QString DateText(const QDate &date)
{
    return date == PropertyText::ClearedDate ? QString() : date.toString(Qt::ISODate);
}

// One sheet for each kind, one line for each row, the person in front.
class ListBook {
public:
    explicit ListBook() : m_excel(NewExcelService())
    {
        for (int kind = 0; kind < Count; ++kind) {
            const DeductionKindInfo &info = InfoOf(TDeductionKind(kind));
            const QString name = QString::fromUtf8(info.caption);
            IExcelSheet *sheet = m_excel->ActiveSheet();
            if (kind > 0)
                sheet = m_excel->Sheets()->Copy(0, name);
            if (!sheet)
                throw Refusal(ecMessage, m_excel->LastError());
            sheet->SetName(name);
        }
        for (int kind = 0; kind < Count; ++kind) {
            int column = 0;
            IExcelCells &cells = *Sheet(kind).Cells();
            for (const char *heading : {"工号", "姓名", "证件类型", "证件号码"})
                cells.WriteText(column++, 0, QString::fromUtf8(heading));
            for (const DeductionColumn &info : InfoOf(TDeductionKind(kind)).columns)
                cells.WriteText(column++, 0, QString::fromUtf8(info.caption));
            for (const char *heading : {"扣除有效期起", "扣除有效期止", "采集来源", "备注", "状态"})
                cells.WriteText(column++, 0, QString::fromUtf8(heading));
            m_lines[static_cast<size_t>(kind)] = 1;
        }
    }

    void Add(const PersonYear &person, const INsrItem &nsr)
    {
        for (const Ref<TDeductionHeader> &header : person.headers) {
            if (!header)
                continue;
            for (const TDeductionRow *row : header->RowsThatStay())
                Add(*row, nsr);
        }
    }

    void SaveAs(const QString &fileName)
    {
        for (int kind = 0; kind < Count; ++kind) {
            for (int column = 0; column < Sheet(kind).ColumnCount(); ++column)
                Sheet(kind).FitColumnWidth(column);
        }
        Save(*m_excel, fileName);
    }

private:
    static constexpr int Count = static_cast<int>(TDeductionKind::DBYL) + 1;
    IExcelSheet &Sheet(int kind) { return *m_excel->Sheets()->Sheet(kind); }

    void Add(const TDeductionRow &row, const INsrItem &nsr)
    {
        const int kind = static_cast<int>(row.Kind());
        IExcelCells &cells = *Sheet(kind).Cells();
        const int line = m_lines[static_cast<size_t>(kind)]++;
        int column = 0;
        const auto put = [&](const QString &text) { cells.WriteText(column++, line, text); };
        for (const QString &text : {nsr.GH(), nsr.XM(), Codes::NameOf(CodeList::Paper, nsr.ZZLX()), nsr.ZZHM()})
            put(text);
        for (const DeductionColumn &info : InfoOf(row.Kind()).columns) {
            const PropertyInfo &property = *TDeductionRow::Table().Find(QString::fromLatin1(info.name));
            if (property.type == pdtDate)
                put(DateText(std::get<QDate>(property.value(row))));
            else if (property.type == pdtMoney)
                cells.WriteNumberWithDecimals(column++, line, std::get<Money>(property.value(row)).ToDouble(), 2);
            else if (QLatin1String(info.name).startsWith(QLatin1String("FWZLDZ_S"))
                     || QLatin1String(info.name) == QLatin1String("FWZLDZ_QX")
                     || QLatin1String(info.name) == QLatin1String("FWZLDZ_JD"))
                put(AddressPart(row, info.name));
            else if (QLatin1String(info.name) == QLatin1String("SFJKR")
                     || QLatin1String(info.name) == QLatin1String("SFHQST"))
                put(YesNo(property.text(row) == QLatin1String("1")));
            else
                put(info.list == CodeList::None ? property.text(row) : Codes::NameOf(info.list, property.text(row)));
        }
        put(DateText(row.KCYXQQ()));
        put(DateText(row.KCYXQZ()));
        put(row.IsOfTaxpayer() ? QStringLiteral("纳税人") : QStringLiteral("扣缴义务人"));
        put(row.BZ());
        put(row.StateText());
    }

    static QString AddressPart(const TDeductionRow &row, const char *column)
    {
        const Ref<IJZDZCodeDict> addresses = GetJZDZCodeDict();
        const QString province = row.FWZLDZ_SHENG(), city = row.FWZLDZ_SHI(), county = row.FWZLDZ_QX();
        const QLatin1String name(column);
        if (name.endsWith(QLatin1String("SHENG")))
            return addresses->GetProvinceNameByCode(province);
        if (name.endsWith(QLatin1String("SHI")))
            return addresses->GetCityNameByCode(province, city);
        if (name.endsWith(QLatin1String("QX")))
            return addresses->GetCountyNameByCode(province, city, county);
        return addresses->GetStreetNameByCode(province, city, county, row.FWZLDZ_JD());
    }

    const Ref<IExcelService> m_excel;
    std::array<int, Count> m_lines{};
};

} // namespace

int ExportDeductions(int kjywrid, const IExportInfo &info, Progress &progress, IErrorInfo *error)
{
    const IItems *const persons = info.Data();
    const int kind = info.ExportKind();
    if (persons->GetCount() == 0)
        throw Refusal(ecMessage, QStringLiteral("请选择需要导出的数据。"));
    const QString year = persons->At<TPersonItem>(0)->BSND();
    const QTemporaryDir packed;
    const QString folder = kind == ForTaxHall ? packed.path() + u'/' : info.FileName() + u'/';
    if (kind == Workbooks && !QDir().mkpath(folder))
        throw Refusal(ecMessage, QStringLiteral("无法创建目录【%1】。").arg(folder));
    std::unique_ptr<ListBook> list;
    if (kind == List)
        list = std::make_unique<ListBook>();
    QStringList files;
    int count = 0;
    constexpr int portion = 200;
    for (int first = 0; first < persons->GetCount(); first += portion) {
        QHash<QString, const INsrItem *> known;
        QStringList nsrids;
        for (int index = first; index < std::min(first + portion, persons->GetCount()); ++index) {
            const INsrItem *const nsr = persons->At<TPersonItem>(index)->GetNsr();
            known.insert(nsr->NSRID(), nsr);
            nsrids.append(nsr->NSRID());
        }
        for (PersonYear &person : DeductionStore::LoadYears(kjywrid, year, nsrids)) {
            const INsrItem &nsr = *known[person.nsrid];
            progress.MoveTo(count++ * 100 / persons->GetCount());
            if (list) {
                list->Add(person, nsr);
                continue;
            }
            if (kind == ForTaxHall)
                DropKindsOfTaxpayer(person);
            if (std::ranges::none_of(person.headers, [](const auto &header) { return bool(header); }))
                continue;
            PersonBook book(person, year);
            book.Fill(nsr);
            const QString file = folder + FileNamePart(nsr.XM() + u'_' + nsr.ZZHM()) + QStringLiteral(".xls");
            book.SaveAs(file);
            files.append(file);
        }
    }
    if (list) {
        list->SaveAs(info.FileName());
    } else if (files.isEmpty()) {
        throw Refusal(ecMessage, QStringLiteral("所选人员没有可导出的专项附加扣除信息。"));
    } else if (kind == ForTaxHall && QFile::exists(info.FileName()) && !QFile::remove(info.FileName())) {
        throw Refusal(ecMessage, QStringLiteral("无法写入文件【%1】。").arg(info.FileName()));
    } else if (kind == ForTaxHall
               && !GetBaseFuncs()->ZipFileList(files.join(QStringLiteral("\r\n")), info.FileName())) {
        throw Refusal(ecMessage, QStringLiteral("无法写入文件【%1】。").arg(info.FileName()));
    }
    error->SetError(ecMessage,
                    QStringLiteral("成功导出%1人的专项附加扣除信息。").arg(list ? count : int(files.size())));
    return 0;
}
