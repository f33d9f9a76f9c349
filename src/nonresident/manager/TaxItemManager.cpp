/*
 * Holds the rules that the managers of non-residents' income share, each manager being steered by
 * one NonResidentItems record. The record picks the table, the income codes, the row class and
 * whether a person must be an employee; the methods are hooks of the base class
 * TIncomeItemManager. Text from cells goes through SetImportedCell and ConvertColumnValue, and
 * DoGetDisplayText turns stored values back into text.
 */
#include "TaxItemManager.h"

#include "TaxItem.h"
#include "frame/services/CodeDictService.h"
#include "income/rows/ColumnTypes.h"
#include "income/rows/IncomeQueryCondition.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItems.h"
#include "interfaces/nonresident/IKRV_FJM_TaxQueryCondition.h"

namespace {

enum {
    // DoFilterKind of the labour manager has a constant of its own with this number, so the two
    // have to change together.
    ecKindOfEmployment = 2002027,
    ecResident = 2002033,
};

class TKRV_FJM_TaxItems final : public TIncomeRows, public IKRV_FJM_TaxItems { };
class TKRV_FJM_TaxQueryCondition final : public TIncomeQueryCondition, public IKRV_FJM_TaxQueryCondition { };

const QString NoCosts = QStringLiteral("不减除");

bool Is(const IColumnInfo &column, const char *name)
{
    return column.PropName().compare(QLatin1String(name), Qt::CaseInsensitive) == 0;
}

} // namespace

// The first code of the list goes to the base class, so "0401,0402" gives "0401". It is read from
// the parameter because the base is built before m_items. The record is kept by reference and has
// to outlive the manager.
TKRV_FJM_TaxItemManager::TKRV_FJM_TaxItemManager(const NonResidentItems &items)
    : TIncomeItemManager("TKRV_FJM_TaxItemManager", QString::fromLatin1(items.codes).section(u',', 0, 0)),
      m_items(items)
{
    SetDuplicateCheck(true);
}

QString TKRV_FJM_TaxItemManager::GetTableName() const
{
    // All groups of work share one table and all classified ones the other, so a query on either
    // has to name the income code as well.
    return m_items.isWork ? QStringLiteral("KRV_FJM_LDSDB") : QStringLiteral("KRV_FJM_FLDSDB");
}

bool TKRV_FJM_TaxItemManager::IsOwnSDXM(const QString &code) const
{
    if (m_items.isWork)
        return DoGetSDXMList().contains(code, Qt::CaseInsensitive);
    // Narrower than DoGetSDXMList: a Former code is in that list but not accepted here. An unknown
    // code gives null and so false.
    const ClassifiedItem *const item = FindClassifiedItem(code);
    return item && item->group == m_items.classified
        && (item->use == ClassifiedItem::Open || item->use == ClassifiedItem::Closed);
}

QStringList TKRV_FJM_TaxItemManager::DoGetSDXMList() const
{
    return m_items.isWork
        ? QString::fromLatin1(m_items.codes).split(u',')
        : ClassifiedCodes(m_items.classified, {ClassifiedItem::Open, ClassifiedItem::Closed, ClassifiedItem::Former});
}

Ref<IIncomeRow> TKRV_FJM_TaxItemManager::MakeRow() const
{
    return m_items.makeRow();
}

Ref<IIncomeRows> TKRV_FJM_TaxItemManager::MakeRows() const
{
    return MakeRef<TKRV_FJM_TaxItems>();
}

Ref<IIncomeQueryCondition> TKRV_FJM_TaxItemManager::MakeCondition() const
{
    return MakeRef<TKRV_FJM_TaxQueryCondition>();
}

IKRV_DeclareManager *TKRV_FJM_TaxItemManager::Declarations() const
{
    IKRV_CategoryManager *const categories = KRV_FJM_CategoryManager();
    return categories ? categories->GetDeclareManager() : nullptr;
}

// The rate the row came with is read before the base class fills the row and put back after it, so
// for work nothing the base writes to SL lasts. Classified rows keep what the base leaves.
void TKRV_FJM_TaxItemManager::DoNewTaxItem(IIncomeRow &row)
{
    const Money rate = row.SL(); // of income from work each kind has its own
    TIncomeItemManager::DoNewTaxItem(row);
    if (m_items.isWork)
        row.SetSL(rate);
}

// Rows of which a person may have several are known by their own key alone.
QStringList TKRV_FJM_TaxItemManager::DoGetKeyColumns(const IIncomeRow &row) const
{
    return IsOnlyRow(row) ? TIncomeItemManager::DoGetKeyColumns(row) : QStringList{QStringLiteral("WYID")};
}

int TKRV_FJM_TaxItemManager::DoFilterLoadedList(const IIncomeRow &wanted, const IIncomeRows &stored)
{
    // Has to split the rows the same way as DoGetKeyColumns. Otherwise the match is by WYID alone,
    // and -1 says that no stored row has it.
    if (IsOnlyRow(wanted))
        return TIncomeItemManager::DoFilterLoadedList(wanted, stored);
    for (int index = 0; index < stored.GetCount(); ++index) {
        if (stored.GetTaxItem(index)->WYID().compare(wanted.WYID(), Qt::CaseInsensitive) == 0)
            return index;
    }
    return -1;
}

QString TKRV_FJM_TaxItemManager::DoGetDisplayText(const QString &value, const IColumnInfo &column)
{
    if (Is(column, "XDSL"))
        return value.toDouble() == TreatyRate::None ? TreatyRate::NoneCaption : value + u'%';
    if (Is(column, "SYGS"))
        return GetSYGSCodeDict()->GetNameByCode(value);
    return TIncomeItemManager::DoGetDisplayText(value, column);
}

bool TKRV_FJM_TaxItemManager::ConvertColumnValue(IIncomeRow &row, const IColumnInfo &column, const QString &text)
{
    const auto store = [&](const QString &value) {
        row.SetPropValueByName(column.PropName(), value);
        return true;
    };
    if (Is(column, "XDSL"))
        return store(text.compare(TreatyRate::NoneCaption, Qt::CaseInsensitive) == 0 ? QStringLiteral("-1")
                                                                                     : QString(text).remove(u'%'));
    if (Is(column, "SYGS")) {
        const Ref<ISYGSCodeDict> formulas = GetSYGSCodeDict();
        // The text is tried as a name first. If that finds no code but the text is itself a known
        // code, it is stored as it stands; text that is neither stores an empty code.
        const QString code = formulas->GetCodeByName(text);
        return store(code.isEmpty() && !formulas->GetNameByCode(text).isEmpty() ? text : code);
    }
    if (Is(column, "JCFY") && text == NoCosts)
        return store(QStringLiteral("0.00"));
    return TIncomeItemManager::ConvertColumnValue(row, column, text);
}

// Exported lists have a word where there is no rate and no deduction.
void TKRV_FJM_TaxItemManager::SetImportedCell(IIncomeRow &row, const IColumnInfo &column, const QString &text)
{
    // Just these two words skip the base class's import. The result can be dropped, as both
    // branches of ConvertColumnValue that take them return true.
    const bool isWord =
        (Is(column, "XDSL") && text == TreatyRate::NoneCaption) || (Is(column, "JCFY") && text == NoCosts);
    if (isWord)
        (void)ConvertColumnValue(row, column, text);
    else
        TIncomeItemManager::SetImportedCell(row, column, text);
}

// An income that is entered for all replaces what days and payments came to. Donations have a limit of their own in
// each row.
void TKRV_FJM_TaxItemManager::DoBeforeModifyColumn(IIncomeRow &row, const QString &property)
{
    if (auto *const byDays = As<IKRV_FJM_TaxItemByDays>(&row); byDays && property == QLatin1String("SRE"))
        byDays->SetSYGS({});
    // A change is let through for code 0109 or for a row of mixed deduction; for the rest the
    // exception comes before the value is changed.
    if (property == QLatin1String("ZYKCDJZE") && row.SDXM() != GetSDXMCodeDict()->GetCode0109()
        && row.JZLX() != GetYXLZJZECodeDict()->IndexOfMixedDeduction()) {
        throw Error(QStringLiteral("姓名：%1 证件类型：%2 证件号码：%3 不能修改准予扣除的捐赠额")
                        .arg(row.XM(), GetZZLXCodeDict()->GetNameByCode(row.ZZLX()), row.ZZHM()));
    }
}

QString TKRV_FJM_TaxItemManager::GetPersonRule() const
{
    const Ref<IRZSGCYLXCodeDict> kinds = GetRZSGCYLXCodeDict();
    return m_items.ofEmployees
        ? QStringLiteral("任职受雇从业类型为【%1】【%2】的境外人员才能填写该所得")
              .arg(kinds->GetNameByCode(kinds->GetEmployeeCode()), kinds->GetNameByCode(kinds->GetInternCode()))
        : QStringLiteral("境外人员才能填写该所得");
}

std::optional<TIncomeItemManager::PersonRefusal> TKRV_FJM_TaxItemManager::DoFilterNsr(const INsrItem &person,
                                                                                      const IIncomeRow *row)
{
    if (!person.IsVirtual() && !person.SFWJR())
        return PersonRefusal{ecResident, QStringLiteral("证件类型是身份证的人员不支持非居民所得的填写"), "XM"};
    // Only rows read from a sheet, which carry EXCEL_ROW, are refused for the way of declaring;
    // without a row this test is skipped. Virtual persons pass both tests and go on to the base
    // class.
    if (row && row->HasRowParam(QStringLiteral("EXCEL_ROW")) && !person.IsVirtual()
        && QString::number(person.SBFS()) == GetSBFSCodeDict()->GetSummaryDeclareCode())
        return PersonRefusal{ecMessage, QStringLiteral("申报方式为\"汇总申报\"的人员不允许填写非居民所得"), "XM"};
    return TIncomeItemManager::DoFilterNsr(person, row);
}

std::optional<TIncomeItemManager::PersonRefusal> TKRV_FJM_TaxItemManager::DoFilterKind(int employment,
                                                                                       const IIncomeRow *) const
{
    const Ref<IRZSGCYLXCodeDict> kinds = GetRZSGCYLXCodeDict();
    const QString kind = QString::number(employment);
    if (!m_items.ofEmployees || kind == kinds->GetEmployeeCode() || kind == kinds->GetInternCode())
        return std::nullopt;
    return PersonRefusal{ecKindOfEmployment, QStringLiteral("纳税人需为[雇员]。"), "XM"};
}
