#include "DeclaredRows.h"

#include "QueryFile.h"
#include "frame/Painting.h"
#include "frame/ReportRow.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Dictionaries.h"
#include "income/IncomeMonth.h"
#include "income/Statements.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IIncomeQueryCondition.h"
#include "interfaces/income/IIncomeRows.h"
#include "interfaces/income/IKRV_CategoryManager.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "interfaces/withholding/IKRV_YKYJ_CategoryManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"

#include <QFile>
#include <QScopeGuard>
#include <QXmlStreamReader>

#include <map>

namespace {

// An element of a report's rows and the column that it comes from. Others are computed and added to it.
struct EnteredAmount {
    const char *element;
    const char *column;
    const char *added = "";
    // A percentage, which the report has as a ratio: what a row without one has, and what that means.
    const char *unset = nullptr;
    const char *usual = nullptr;
};
using EnteredAmounts = std::span<const EnteredAmount>;

constexpr EnteredAmount Comprehensive[] = {
    {"bqsre", "SRE"},
    {"bqmssr", "MSSD"},
    {"jbylbxf", "JBYLAOBXF"},
    {"jbyilbxf", "JBYLBXF"},
    {"sybxf", "SYBXF"},
    {"zfgjj", "ZFGJJ"},
    {"nj", "NJ"},
    {"syjkbx", "SYJKBX"},
    {"syylbx", "SYYLBX"},
    {"qtje", "QT", "ZYCB"},
    {"yxkcdsf", "YXKCDSF"},
    {"ljznjyzc", "ZNJYZC"},
    {"ljsylrzc", "SYLRZC"},
    {"ljzfdklxzc", "ZFDKLXZC"},
    {"ljzfzjzc", "ZFZJZC"},
    {"ljjxjyzc", "JXJYZC"},
    {"ljyyezhzc", "YYZHZC"},
    {"ljgrylj", "GRYLJ"},
    {"bqzykcdjze", "ZYKCDJZE"},
    {"bqjmse", "JMSE"},
};
constexpr EnteredAmount Classified[] = {
    {"sre", "SRE"},          {"mssr", "MSSD"}, {"ccyz", "CCYZ"},
    {"yxkcdsf", "YXKCSF"},   {"tzdk", "TZDK"}, {"qtje", "QT"},
    {"zykcdjze", "ZYKCJZE"}, {"jmse", "JMSE"}, {"jjbl", "JJBL", "", "0", "100"},
};
constexpr EnteredAmount NonResident[] = {
    {"sre", "SRE", "LJXQSR"},
    {"mssr", "MSSD"},
    {"ccyz", "CCYZ"},
    {"yxkcdsf", "YXKCSF"},
    {"qtje", "QT", "ZYCB"},
    {"zykcdjze", "ZYKCDJZE"},
    {"jmse", "JMSE", "XDJM"},
    {"jjbl", "JJBL", "", "0", "100"},
    {"xdsl", "XDSL", "", "-1", "-1"},
};
constexpr size_t Income = 0; // of the amounts

EnteredAmounts AmountsOf(int part)
{
    return part == ReportMember::Comprehensive ? EnteredAmounts(Comprehensive)
        : part == ReportMember::Classified     ? EnteredAmounts(Classified)
                                               : EnteredAmounts(NonResident);
}

// The income comes first, so that rows are in the same order on both sides.
bool IsBefore(const DeclaredRows::Row &a, const DeclaredRows::Row &b)
{
    return std::tie(a.amounts, a.tax) < std::tie(b.amounts, b.tax);
}

Money AmountIn(const ReportRow &row, const EnteredAmount &amount)
{
    if (!amount.usual)
        return row.Amount(amount.element).Rounded();
    const QString &ratio = row.Text(amount.element);
    return Money::FromDouble(ratio.isEmpty() ? QByteArray(amount.usual).toDouble() : ratio.toDouble() * 100);
}

// The same from the columns that a table has.
template <class Has>
QString ExpressionOf(const EnteredAmount &amount, Has has)
{
    if (!has(amount.column))
        return QLatin1String(amount.usual ? amount.usual : "0");
    const QString column = QLatin1String(amount.column);
    if (amount.usual) {
        return QStringLiteral("IFNULL(NULLIF(%1,%2),%3)")
            .arg(column, QLatin1String(amount.unset), QLatin1String(amount.usual));
    }
    return *amount.added && has(amount.added)
        ? column + QStringLiteral("+IFNULL(%1,0)").arg(QLatin1String(amount.added))
        : column;
}

bool HasSameEntries(const DeclaredRows::Rows &a, const DeclaredRows::Rows &b)
{
    return std::ranges::equal(a, b, {}, &DeclaredRows::Row::amounts, &DeclaredRows::Row::amounts);
}

Money Sum(const DeclaredRows::Rows &rows, bool isTax)
{
    Money sum;
    for (const DeclaredRows::Row &row : rows)
        sum += isTax ? row.tax : row.amounts[Income];
    return sum;
}

QString Figures(const DeclaredRows::Rows &rows)
{
    return rows.empty() ? QStringLiteral("无")
                        : QStringLiteral("收入%1、税额%2").arg(Sum(rows, false).ToText(), Sum(rows, true).ToText());
}

std::vector<IIncomeItemManager *> ManagersOf(IKRV_CategoryManager &categories)
{
    std::vector<IIncomeItemManager *> managers;
    if (auto *const withheld = As<IKRV_YKYJ_CategoryManager>(&categories)) { // its reports have none
        for (IKRV_YKYJ_TaxItemManager *const manager : withheld->GetTaxItemManagers())
            managers.push_back(manager);
        return managers;
    }
    const IKRV_CategoryItems &items = *categories.GetReportCategories();
    for (int group = 0; group < items.GetCount(); ++group) {
        const IKRV_ReportItems &reports = *items.GetItem(group)->GetReportItems();
        for (int index = 0; index < reports.GetCount(); ++index) {
            IKRV_ReportItem &report = *reports.GetItem(index);
            if (auto *const manager = report.GetEnable() ? As<IIncomeItemManager>(report.GetTaxItemManager()) : nullptr)
                managers.push_back(manager);
        }
    }
    return managers;
}

} // namespace

struct DeclaredRows::Change {
    QHash<Key, std::vector<Ref<IIncomeRow>>> stored;
    Ref<IIncomeRows> added, altered, removed;
};

DeclaredRows::DeclaredRows(IKRV_CategoryManager &categories, const QString &reportKind, const QString &queryFile)
{
    const auto layout = std::ranges::find_if(
        ReportLayouts, [&](const ReportLayout &each) { return reportKind == QLatin1StringView(each.kind); });
    if (layout == std::end(ReportLayouts))
        throw Refusal(ecMessage, QStringLiteral("报表类别错误。"));
    m_part = layout->rows;
    m_managers = ManagersOf(categories);
    for (const QString &item : GetSDXMCodeDict()->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts)) {
        if (ManagerOf(item) && !m_items.contains(ReportedItem(item)))
            m_items[ReportedItem(item)] = item;
    }

    ReadThere(queryFile);
    ReadHere(&Group::here);
    ReadHere(&Group::before);
    Compare();
}

IIncomeItemManager *DeclaredRows::ManagerOf(const QString &sdxm) const
{
    const auto manager =
        std::ranges::find_if(m_managers, [&](const IIncomeItemManager *each) { return each->IsOwnSDXM(sdxm); });
    return manager == m_managers.end() ? nullptr : *manager;
}

QString DeclaredRows::ReportedItem(const QString &sdxm) const
{
    if (m_part == ReportMember::Comprehensive)
        return sdxm;
    return sdxm == u"0400" ? QStringLiteral("0401") : GetSDXMCodeDict()->GetNewCodeByCode(sdxm);
}

QString DeclaredRows::StoredItem(const QString &sdxm) const
{
    return m_items.value(ReportedItem(sdxm), sdxm);
}

void DeclaredRows::ReadThere(const QString &queryFile)
{
    const QString plain = GlobalDKDJSubAppInfo()->TempPath() + GetBaseFuncs()->NewGUIDStr();
    const auto remove = qScopeGuard([&] { QFile::remove(plain); });
    QFile file(plain);
    const auto refuse = [] { throw Refusal(ecMessage, QStringLiteral("税务局的申报明细无法读取，请重新获取。")); };
    if (!DecryptQueryFile(queryFile, plain) || !file.open(QIODevice::ReadOnly))
        refuse();
    const auto layout = std::ranges::find(ReportLayouts, m_part, &ReportLayout::rows);
    QXmlStreamReader xml(&file);
    ReportRow row;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != QLatin1StringView(layout->row))
            continue;
        PaintNowAndThen();
        ReadReportRow(xml, layout->rows, row);
        AddThere(row);
    }
    if (xml.hasError())
        refuse();
}

void DeclaredRows::AddThere(const ReportRow &row)
{
    const QString archive = row.Text("zrrdah"), item = row.Text("sdxmdm");
    if (archive.isEmpty())
        return; // of persons who are declared together
    const INsrItem *const person = GetTaxNsrManager()->FindNsrOfAnswer(
        GetZZLXCodeDict()->GetCodeByNewCode(row.Text("sfzjlxdm")), row.Text("sfzjhm"), archive);
    // Who isn't registered here can't have a row, but is named.
    Group &group = m_groups[{person ? person->NSRID() : u'-' + archive, m_items.value(item, item)}];
    group.person = QStringLiteral("%1【%2】").arg(row.Text("nsrxm"), row.Text("sfzjhm"));
    Row there{{}, row.Amount("ybtse").Rounded(), row.Text("bz")};
    for (const EnteredAmount &amount : AmountsOf(m_part))
        there.amounts.push_back(AmountIn(row, amount));
    group.there.push_back(std::move(there));
}

void DeclaredRows::ReadHere(Rows Group::*rows)
{
    for (Group &group : m_groups)
        (group.*rows).clear();
    QStringList tables;
    for (const IIncomeItemManager *manager : m_managers) {
        const QString table = rows == &Group::before ? manager->GetBGTableName() : manager->GetTableName();
        if (tables.contains(table))
            continue;
        tables += table;
        ReadTable(table, rows);
    }
    for (Group &group : m_groups)
        std::ranges::sort(group.*rows, IsBefore);
}

void DeclaredRows::ReadTable(const QString &table, Rows Group::*rows)
{
    const Ref<IDBQuery> shape = Select(QStringLiteral("SELECT * FROM %1 WHERE 0").arg(table), {});
    const auto has = [&](const char *column) { return shape->Fields()->IndexOf(QLatin1String(column)) >= 0; };
    QString columns = QStringLiteral("NSRID,SDXM,YBTSE,BZ");
    const EnteredAmounts amounts = AmountsOf(m_part);
    for (const EnteredAmount &amount : amounts)
        columns += u',' + ExpressionOf(amount, has);
    const IncomeMonth month = IncomeMonth::Current();
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT %1 FROM %2 WHERE KJYWRID=? AND SDYF=?").arg(columns, table),
               {month.company, month.month});
    for (IDBRecord *const record = query->Record(); !query->Eof(); query->Next()) {
        PaintNowAndThen();
        const QString nsrid = record->Value(0)->AsText();
        const INsrItem *const person = FindItemPerson(nsrid);
        if (person && person->IsVirtual())
            continue;
        Row row{{}, record->Value(2)->AsMoney().Rounded(), record->Value(3)->AsText()};
        for (size_t index = 0; index < amounts.size(); ++index)
            row.amounts.push_back(record->Value(4 + static_cast<int>(index))->AsMoney().Rounded());
        Group &group = m_groups[{nsrid, StoredItem(record->Value(1)->AsText())}];
        if (person)
            group.person = QStringLiteral("%1【%2】").arg(person->XM(), person->ZZHM());
        (group.*rows).push_back(std::move(row));
    }
}

void DeclaredRows::Compare()
{
    for (auto group = m_groups.begin(); group != m_groups.end(); ++group) {
        std::ranges::sort(group->there, IsBefore);
        // When the amendment began with what was declared, or has come to it, nothing of that is undone.
        const auto isAsDeclared = [&](const Rows &rows) {
            return HasSameEntries(rows, group->there) && Sum(rows, true) == Sum(group->there, true);
        };
        if (isAsDeclared(group->before) || isAsDeclared(group->here))
            continue;
        const auto &[nsrid, sdxm] = group.key();
        m_differences.push_back({nsrid.startsWith(u'-') ? QString() : nsrid, sdxm, group->person, group->there,
                                 group->here, !HasSameEntries(group->here, group->before)});
    }
    std::ranges::sort(m_differences, {},
                      [](const Difference &difference) { return std::pair(difference.person, difference.sdxm); });
}

QString DeclaredRows::Describe() const
{
    QStringList lines;
    for (const Difference &difference : m_differences) {
        lines +=
            QStringLiteral("%1%2：税务局%3；本机%4%5")
                .arg(difference.person, ItemName(difference.sdxm), Figures(difference.there), Figures(difference.here),
                     difference.isTouched ? QStringLiteral("（本次更正已修改，保持不变）") : QString());
    }
    return lines.join(QStringLiteral("\r\n"));
}

QStringList DeclaredRows::Take()
{
    const auto isOpen = [](const Difference &difference) {
        return !difference.isTouched && !HasSameEntries(difference.there, difference.here);
    };
    std::map<IIncomeItemManager *, Change> changes;
    for (const Difference &difference : m_differences) {
        PaintNowAndThen();
        IIncomeItemManager *const manager = ManagerOf(difference.sdxm);
        if (!isOpen(difference) || difference.nsrid.isEmpty() || !manager)
            continue;
        Change &change = changes[manager];
        if (!change.added) {
            for (Ref<IIncomeRows> *rows : {&change.added, &change.altered, &change.removed})
                *rows = manager->NewTaxItems();
            Ref<IIncomeRows> stored;
            const Ref<IIncomeRows> unfit = manager->NewTaxItems(); // of persons who couldn't have the income any more
            if (manager->LoadObjects(stored, true, true, manager->NewQueryCondition().Get(), nullptr, unfit.Get()) != 0)
                throw Refusal(manager->GetErrorInfo());
            for (const Ref<IIncomeRows> &rows : {stored, unfit}) {
                for (int index = 0; index < rows->GetCount(); ++index) {
                    IIncomeRow *const row = rows->GetTaxItem(index);
                    change.stored[{row->NSRID(), StoredItem(row->SDXM())}].push_back(row);
                }
            }
        }
        ChangeRows(difference, change);
    }
    for (const auto &[manager, change] : changes) {
        for (const auto &[rows, type] : {std::pair(change.removed, "DELETE"), std::pair(change.altered, "UPDATE"),
                                         std::pair(change.added, "INSERT")}) {
            if (rows->GetCount() > 0) // what isn't taken shows below
                (void)manager->SaveObjects(rows.Get(),
                                           QStringLiteral("SAVETYPE=%1;DECLARED=1;").arg(QLatin1String(type)), nullptr);
        }
    }

    ReadHere(&Group::here);
    std::vector<Key> taken;
    QStringList open;
    for (const Difference &difference : m_differences) {
        if (!isOpen(difference))
            continue;
        if (HasSameEntries(difference.there, m_groups[{difference.nsrid, difference.sdxm}].here))
            taken.emplace_back(difference.nsrid, difference.sdxm);
        else
            open += QStringLiteral("%1%2：%3")
                        .arg(difference.person, ItemName(difference.sdxm),
                             difference.nsrid.isEmpty()
                                 ? QStringLiteral("本机没有该人员，请先在【人员信息采集】中下载人员信息。")
                                 : QStringLiteral("税务局%1，请手工修改。").arg(Figures(difference.there)));
    }
    KeepAsDeclared(taken);
    return open;
}

// Both sides are in the same order. Rows that are there only are added, rows that are here only removed.
void DeclaredRows::ChangeRows(const Difference &difference, Change &change) const
{
    std::vector<Ref<IIncomeRow>> rows = change.stored.value({difference.nsrid, difference.sdxm});
    std::ranges::sort(rows, {}, [](const Ref<IIncomeRow> &row) { return row->SRE(); });
    IIncomeItemManager &manager = *ManagerOf(difference.sdxm);
    for (size_t index = 0; index < std::max(rows.size(), difference.there.size()); ++index) {
        if (index >= difference.there.size()) {
            change.removed->AddTaxItem(rows[index].Get());
            continue;
        }
        const bool isNew = index >= rows.size();
        Ref<IIncomeRow> row = isNew ? nullptr : rows[index];
        if (isNew) {
            if (manager.NewTaxItem(row) != 0)
                return;
            row->SetSDXM(difference.sdxm);
            if (manager.NewTaxItem(row) != 0) // of this item
                return;
            row->SetNSRID(difference.nsrid);
        }
        SetAmounts(*row, difference.there[index]);
        (isNew ? change.added : change.altered)->AddTaxItem(row.Get());
    }
}

void DeclaredRows::SetAmounts(IIncomeRow &row, const Row &declared) const
{
    const auto set = [&](const EnteredAmount &amount, Money value) {
        if (const QString name = QLatin1String(amount.column); row.HasProperty(name))
            row.SetPropValueByName(name, value.ToText());
    };
    const EnteredAmounts amounts = AmountsOf(m_part);
    for (size_t index = 0; index < amounts.size(); ++index)
        set(amounts[index], declared.amounts[index]);
    row.SetBZ(declared.remark);
    (void)row.CalcTax({});
    // What the report adds to an amount was computed from the others.
    for (size_t index = 0; index < amounts.size(); ++index) {
        const QString added = QLatin1String(amounts[index].added);
        if (added.isEmpty() || !row.HasProperty(added))
            continue;
        const Money computed = Money::FromDouble(row.GetPropValueByName(added).remove(u',').toDouble());
        if (!computed.IsZero())
            set(amounts[index], declared.amounts[index] - computed);
    }
    (void)row.CalcTax({});
}

// To the amendment these rows are those that it began with.
void DeclaredRows::KeepAsDeclared(const std::vector<Key> &taken) const
{
    const IncomeMonth month = IncomeMonth::Current();
    QStringList tables;
    for (const IIncomeItemManager *manager : m_managers) {
        const QString table = manager->GetTableName(), backup = manager->GetBGTableName();
        if (tables.contains(table))
            continue;
        tables += table;
        const Ref<IDBQuery> shape = Select(QStringLiteral("SELECT * FROM %1 WHERE 0").arg(table), {});
        QStringList columns;
        for (int index = 0; index < shape->FieldCount(); ++index)
            columns += shape->Fields()->At(index)->Name();
        const QString ofMonth = QStringLiteral("SELECT SDXM FROM %1 WHERE KJYWRID=?1 AND SDYF=?2");
        const Ref<IDBQuery> items =
            Select(ofMonth.arg(table) + QStringLiteral(" UNION ") + ofMonth.arg(backup), {month.company, month.month});
        QMultiHash<QString, QString> codes; // of a person's other items the user may have changed some
        for (; !items->Eof(); items->Next())
            codes.insert(StoredItem(items->Record()->Value(0)->AsText()), items->Record()->Value(0)->AsText());
        const QString rows = QStringLiteral("KJYWRID=? AND SDYF=? AND NSRID=? AND SDXM=?");
        AsOne([&] {
            for (const auto &[nsrid, sdxm] : taken) {
                PaintNowAndThen();
                for (const QString &code : codes.values(sdxm)) {
                    Execute(QStringLiteral("DELETE FROM %1 WHERE %2").arg(backup, rows),
                            {month.company, month.month, nsrid, code});
                    Execute(QStringLiteral("INSERT INTO %1(%2) SELECT %2 FROM %3 WHERE %4")
                                .arg(backup, columns.join(u','), table, rows),
                            {month.company, month.month, nsrid, code});
                }
            }
        });
    }
}
