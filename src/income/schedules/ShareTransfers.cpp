/*
 * Holds a share transfer with its contract rows and checks them. The property tables tie names to
 * members, and loading, storing and comparing go by these. Each Verify makes a Faults from its
 * parameters, runs the conditions through it and reports the text; the record's Verify also calls
 * that of each row and looks for duplicates. The checks on transferor and transferee are shared,
 * so a contract row and the separate items obey the same rules.
 */
#include "ShareTransfers.h"

#include "frame/SortImpl.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "income/IncomeMonth.h"

#include <QSet>

namespace {

// What a check finds: every fault with CHECK=ALL;, else the first.
class Faults {
public:
    // The parameters are a text such as "CHECK=ALL;". Without that entry a check ends with the
    // first fault.
    explicit Faults(const QString &params)
        : m_all(GetBaseFuncs()->GetValue(params, QStringLiteral("CHECK")) == QLatin1String("ALL"))
    { }

    // Once a single fault is enough, later ones are dropped, so the order of the calls decides
    // which one the user sees. The texts are joined as they are and therefore have to end with a
    // full stop.
    void Require(bool holds, const char *message)
    {
        if (!holds && !IsDone())
            text += QString::fromUtf8(message);
    }
    bool IsAll() const { return m_all; }
    bool IsDone() const { return !m_all && !text.isEmpty(); }
    bool Report(QString &message) const
    {
        message = text;
        return text.isEmpty();
    }

    QString text;

private:
    bool m_all;
};

constexpr int Organisation = 2;
enum Relation { NearRelative = 1, NoRelative = 2 };

// Conditions on the selling side of a contract. Price, cost and taxes may be zero, but the
// transferred amount may not.
void CheckTransferor(Faults &faults, const IGQZR_TRANSFEROR_Item &row)
{
    faults.Require(!row.ZRHTBH().isEmpty(), "转让合同编号不能为空。");
    faults.Require(row.GQZRFE() > 0, "股权转让份额不能为空。");
    // Above 0 and up to 100: 0 is refused, 0.5 and 100 pass.
    faults.Require(row.ZRGQZQYZGFBZ() > 0 && row.ZRGQZQYZGFBZ() <= 100, "转让股权占企业总股份比重需介于0和100%。");
    faults.Require(row.GQZRHTXYJG() >= 0, "股权转让合同（协议）价格需大于等于0。");
    faults.Require(row.GQYZ() >= 0, "股权原值需大于等于0。");
    faults.Require(row.XGHLSF() >= 0, "相关合理税费需大于等于0。");
    // The number is asked for only when the flag is set.
    faults.Require(!row.SFFQDYNS() || !row.BABH().isEmpty(), "备案编号不能为空。");
}

void CheckTransferee(Faults &faults, const QString &code, const QString &name)
{
    faults.Require(!code.isEmpty(), "纳税人识别号/社会信用代码不能为空。");
    faults.Require(!name.isEmpty(), "纳税人姓名/企业名称不能为空。");
}

} // namespace

// Compares property by property, by index, so both objects need the same property table. Null is
// never the same. Contract rows are no properties and have to be compared by the caller.
bool HasSameTexts(const TBusinessObject &record, const IBusinessObject *other)
{
    if (!other)
        return false;
    if (other == &record)
        return true;
    for (int index = 0; index < record.GetPropCount(); ++index) {
        if (record.GetPropValue(index) != other->GetPropValue(index))
            return false;
    }
    return true;
}

const PropertyTable &TGQZR_MXItem::Table()
{
    using T = TGQZR_MXItem;
    // Built once, at the first call, and shared by all rows. The names are also the columns that
    // the manager reads and writes, so a name changed here has to change there too.
    static const auto table = KeyProperties()
                                  .Field<&T::m_CRF_ZRHTBH>("CRF_ZRHTBH")
                                  .Field<&T::m_CRF_GQZRFE>("CRF_GQZRFE")
                                  .Property<&T::Part, &T::SetPart>("CRF_ZRGQZQYZGFBZ")
                                  .Field<&T::m_CRF_GQZRHTXYJG>("CRF_GQZRHTXYJG")
                                  .Field<&T::m_CRF_GQYZ>("CRF_GQYZ")
                                  .Field<&T::m_CRF_XGHLSF>("CRF_XGHLSF")
                                  .Field<&T::m_CRF_SFFQDYNS>("CRF_SFFQDYNS")
                                  .Field<&T::m_CRF_BABH>("CRF_BABH")
                                  .Field<&T::m_CRF_BZ>("CRF_BZ")
                                  .Field<&T::m_SRF_SRFLX>("SRF_SRFLX")
                                  .Field<&T::m_SRF_KJYWRBM>("SRF_KJYWRBM")
                                  .Field<&T::m_SRF_KJYWRMC>("SRF_KJYWRMC")
                                  .Property<&T::SRF_YGQCRFGX, &T::SetSRF_YGQCRFGX>("SRF_YGQCRFGX")
                                  .Field<&T::m_SRF_BZ>("SRF_BZ")
                                  .Field<&T::m_SRF_SZSF>("SRF_SZSF");
    return table;
}

// An organisation can't be a near relative: type 2 with relation 1 reads as 2. The member keeps
// its value, so with type 1 the relation reads as 1 again. The property table uses this getter
// too, so it is the corrected value that is stored.
int TGQZR_MXItem::SRF_YGQCRFGX() const
{
    const bool isWrong = m_SRF_SRFLX == Organisation && m_SRF_YGQCRFGX == NearRelative;
    return isWrong ? NoRelative : m_SRF_YGQCRFGX;
}

// The selling side is copied into a transferor item, because CheckTransferor takes one. A field
// newly checked there has to be copied here as well, or it would be checked with its default.
bool TGQZR_MXItem::Verify(const QString &params, QString &message) const
{
    TGQZR_TRANSFEROR_Item transferor;
    transferor.SetZRHTBH(m_CRF_ZRHTBH);
    transferor.SetGQZRFE(m_CRF_GQZRFE);
    transferor.SetZRGQZQYZGFBZ(m_CRF_ZRGQZQYZGFBZ);
    transferor.SetGQZRHTXYJG(m_CRF_GQZRHTXYJG);
    transferor.SetGQYZ(m_CRF_GQYZ);
    transferor.SetXGHLSF(m_CRF_XGHLSF);
    transferor.SetSFFQDYNS(m_CRF_SFFQDYNS);
    transferor.SetBABH(m_CRF_BABH);

    Faults faults(params);
    CheckTransferor(faults, transferor);
    CheckTransferee(faults, m_SRF_KJYWRBM, m_SRF_KJYWRMC);
    // For a natural person the province may stay empty.
    faults.Require(m_SRF_SRFLX != Organisation || !m_SRF_SZSF.isEmpty(),
                   "[受让方类型]为[组织]时，[受让方所在省份]不能为空。");
    return faults.Report(message);
}

const PropertyTable &TGQZR_TRANSFEROR_Item::Properties() const
{
    using T = TGQZR_TRANSFEROR_Item;
    static const auto table = KeyProperties()
                                  .Field<&T::m_ZRHTBH>("ZRHTBH")
                                  .Field<&T::m_GQZRFE>("GQZRFE")
                                  .Property<&T::Part, &T::SetPart>("ZRGQZQYZGFBZ")
                                  .Field<&T::m_GQZRHTXYJG>("GQZRHTXYJG")
                                  .Field<&T::m_GQYZ>("GQYZ")
                                  .Field<&T::m_XGHLSF>("XGHLSF")
                                  .Field<&T::m_SFFQDYNS>("SFFQDYNS")
                                  .Field<&T::m_BABH>("BABH")
                                  .Field<&T::m_BZ>("BZ");
    return table;
}

bool TGQZR_TRANSFEROR_Item::Verify(const QString &params, QString &message) const
{
    Faults faults(params);
    CheckTransferor(faults, *this);
    return faults.Report(message);
}

const PropertyTable &TGQZR_TRANSFEREE_Item::Properties() const
{
    using T = TGQZR_TRANSFEREE_Item;
    static const auto table = KeyProperties()
                                  .Field<&T::m_ZRHTBH>("ZRHTBH")
                                  .Field<&T::m_SRFLX>("SRFLX")
                                  .Field<&T::m_KJYWRBM>("KJYWRBM")
                                  .Field<&T::m_KJYWRMC>("KJYWRMC")
                                  .Field<&T::m_YGQCRFGX>("YGQCRFGX")
                                  .Field<&T::m_BZ>("BZ");
    return table;
}

bool TGQZR_TRANSFEREE_Item::Verify(const QString &params, QString &message) const
{
    Faults faults(params);
    // The contract number is asked for here, since CheckTransferee knows only code and name. In a
    // contract row CheckTransferor does that.
    faults.Require(!m_ZRHTBH.isEmpty(), "转让合同编号不能为空。");
    CheckTransferee(faults, m_KJYWRBM, m_KJYWRMC);
    return faults.Report(message);
}

// A new record belongs to the current company and starts with empty lists, not null ones, so they
// can be used at once.
TGQZR_Item::TGQZR_Item()
    : m_KJYWRID(IncomeMonth::Current().company), m_rows(MakeRef<TGQZR_MXItems>()),
      m_transferors(MakeRef<TGQZR_TRANSFEROR_Items>()), m_transferees(MakeRef<TGQZR_TRANSFEREE_Items>())
{ }

const PropertyTable &TGQZR_Item::Table()
{
    using T = TGQZR_Item;
    static const auto table = PropertyTable(BaseProperties())
                                  .Field<&T::m_GQZRWYID>("GQZRWYID")
                                  .Field<&T::m_KJYWRID>("KJYWRID")
                                  .Field<&T::m_SDYF>("SDYF")
                                  .Property<&T::NSRID, &T::SetNSRID>("NSRID")
                                  .ReadOnly<&T::GH>("GH")
                                  .ReadOnly<&T::XM>("XM")
                                  .ReadOnly<&T::ZZLX>("ZZLX")
                                  .ReadOnly<&T::ZZHM>("ZZHM")
                                  .ReadOnly<&T::NSRSBH>("NSRSBH")
                                  .Field<&T::m_GQZRGRSDSSBLX>("GQZRGRSDSSBLX")
                                  .Field<&T::m_BTZQYKJYWRBM>("BTZQYKJYWRBM")
                                  .Field<&T::m_BTZQYMC>("BTZQYMC")
                                  .Field<&T::m_BTZQYDJXH>("BTZQYDJXH")
                                  .Field<&T::m_BTZQYZCZB>("BTZQYZCZB")
                                  .Field<&T::m_GQZRSJ>("GQZRSJ")
                                  .Field<&T::m_ZRSQYZMJZCJE>("ZRSQYZMJZCJE")
                                  .Field<&T::m_SSZB>("SSZB")
                                  .Field<&T::m_ZBGJ>("ZBGJ")
                                  .Field<&T::m_YYGJ>("YYGJ")
                                  .Field<&T::m_WFPLR>("WFPLR")
                                  .Field<&T::m_QTZCJE>("QTZCJE")
                                  .Field<&T::m_YYGDZCDQYZRSJZCGYJZ>("YYGDZCDQYZRSJZCGYJZ")
                                  .Field<&T::m_Tag>("Tag");
    return table;
}

// Keeps the person from the register and not the id. An unknown id, or no register, leaves no
// person; callers test GetNsrItem for that.
void TGQZR_Item::SetNSRID(const QString &value)
{
    ITaxNsrManager *const reg = GetTaxNsrManager();
    m_person = reg ? reg->FindNsrByID(value) : nullptr;
}

// Shares the given list without copying it. Null becomes an empty list, so the other methods use
// m_rows without asking.
void TGQZR_Item::SetMXItems(IGQZR_MXItems *items)
{
    m_rows = items ? Ref<IGQZR_MXItems>(items) : MakeRef<TGQZR_MXItems>();
}

void TGQZR_Item::AssignFrom(IBusinessObject *source)
{
    TBusinessObject::AssignFrom(source);
    // The rows are no property, so the base class does not bring them along. A source of another
    // kind leaves the present rows as they are.
    if (const auto *other = As<IGQZR_Item>(source))
        m_rows->Assign(other->GetMXItems());
}

Ref<IGQZR_Item> TGQZR_Item::Clone() const
{
    const auto copy = MakeRef<TGQZR_Item>();
    // AssignFrom takes a source that is not const, hence the cast.
    copy->AssignFrom(const_cast<TGQZR_Item *>(this));
    return copy;
}

bool TGQZR_Item::IsSameAs(const IGQZR_Item *other) const
{
    // HasSameTexts has to come first: it is false for null, and other is used after it.
    return HasSameTexts(*this, other) && m_rows->IsSameAs(other->GetMXItems());
}

// Checks the head first, then the rows. With CHECK=ALL everything is reported, each row fault on a
// line with its number; otherwise the text has only the first fault.
bool TGQZR_Item::Verify(const QString &params, QString &message) const
{
    Faults faults(params);
    faults.Require(!m_BTZQYKJYWRBM.isEmpty(), "被投资企业统一社会信用代码不能为空。");
    faults.Require(m_BTZQYZCZB >= 0, "被投资企业注册资本（投资额）不能为空。");
    // A cleared date is valid as a date, so it has to be excluded by itself.
    faults.Require(m_GQZRSJ.isValid() && m_GQZRSJ != PropertyText::ClearedDate, "股权转让时间不能为空。");
    faults.Require(m_rows->GetCount() > 0, "明细信息未填写。");

    QStringList lines;
    QSet<QString> known;
    // Not entered when the head has a fault and one is enough.
    for (int index = 0; index < m_rows->GetCount() && !faults.IsDone(); ++index) {
        const IGQZR_MXItem &row = *m_rows->GetItem(index);
        // The number is filled in now and the second place is kept for the fault, so one pattern
        // serves both messages. Rows are counted from 1 for the user.
        const QString line = QStringLiteral("【行%1】%2").arg(index + 1);
        if (QString fault; !row.Verify(params, fault))
            lines.append(line.arg(fault));
        // Two rows are duplicates when contract and transferee agree, even if the amounts differ.
        // The relation comes through its getter, so an organisation with relation 1 equals one
        // with 2.
        const QString key = QStringList{row.CRF_ZRHTBH(), QString::number(row.SRF_SRFLX()), row.SRF_KJYWRBM(),
                                        row.SRF_KJYWRMC(), QString::number(row.SRF_YGQCRFGX())}
                                .join(QLatin1Char('_'));
        // With CHECK=ALL a row can get two lines, its own fault and the duplicate. Otherwise a
        // fault just found in this row keeps the duplicate out.
        if (known.contains(key) && (faults.IsAll() || lines.isEmpty()))
            lines.append(line.arg(QStringLiteral("填写的明细数据重复，请修改。")));
        known.insert(key);
        if (!lines.isEmpty() && !faults.IsAll())
            break;
    }
    if (!lines.isEmpty()) {
        // Separates the rows from the faults of the head, and is left out when there are none.
        if (!faults.text.isEmpty())
            faults.text += QStringLiteral("\r\n");
        faults.text += lines.join(QStringLiteral("\r\n"));
    }
    return faults.Report(message);
}

// A record counts as filled as soon as it has one contract row; whether the row is correct is left
// to Verify.
int TGQZR_Items::GetFillState() const
{
    return CommonFillState(GetCount(), [this](int index) {
        return GetItem(index)->GetMXItems()->GetCount() == 0 ? fsUnfilled : fsFilled;
    });
}

int TGQZR_Items::IndexOfGQZRWYID(const QString &id) const
{
    return m_index.Find(id, GetCount(), [this](int index) { return GetItem(index)->GQZRWYID(); });
}

// Counts persons, not transfers: somebody with two transfers counts once. Ids that differ only in
// upper and lower case are the same person.
int TGQZR_Items::GetPersonCount()
{
    QSet<QString> persons;
    for (int index = 0; index < GetCount(); ++index)
        persons.insert(GetItem(index)->NSRID().toUpper());
    return static_cast<int>(persons.size());
}

void TGQZR_Items::Sort(const QString &property, bool ascending)
{
    // Gives the text to sort by. The document type is compared by its name, not its code. A column
    // that is not in the list gives an empty text for each record, so it sets no order.
    const auto shown = [](IInterface *item, const QString &name, int &dataType) {
        const auto *const record = As<IGQZR_Item>(item);
        dataType = pdtText;
        if (name == QLatin1String("ZZLX"))
            return GetZZLXCodeDict()->GetNameByCode(record->ZZLX());
        static const QStringList columns{"GH", "XM", "ZZHM", "BTZQYMC"};
        return columns.contains(name) ? record->GetPropValueByName(name) : QString();
    };
    const auto sorter = MakeRef<TSortImpl>(this);
    // A handler that was set from outside takes precedence over the one above.
    sorter->SetOnCompare(m_onCompare ? m_onCompare : CompareHandler(shown));
    sorter->Sort(property, ascending);
}
