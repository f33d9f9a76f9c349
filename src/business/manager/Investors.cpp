#include "Investors.h"

#include "frame/services/Business.h"
#include "frame/services/ScheduleManager.h"
#include "frame/services/TaxNsrManager.h"

#include <QDate>

TBusinessInvestor::TBusinessInvestor()
    : m_JMSXItems(MakeRef<TJMSXItems>()), m_SYJKBXItems(MakeRef<TSYJKBXItems>()),
      m_SYYLBXItems(MakeRef<TSYYLBXItems>()), m_YJXXItem(MakeRef<TYJXXItem>()),
      m_HDXXTZZItem(GetHDXXManager()->NewHDXXTZZItem()), m_SSXDItem(MakeRef<TSSXDItem>()),
      m_ScheduleItem(GetScheduleManager()->NewSchedule())
{
    m_UPDATESTATUS = rsNew;
    m_YJXXItem->SetUPDATESTATUS(rsDeleted); // until an answer fills it
}

void TBusinessInvestor::AssignFrom(IBusinessObject *source)
{
    const auto *const other = As<IBusinessInvestor>(source);
    if (!other || other == this)
        return;
    TBusinessObject::AssignFrom(source);
    m_JMSXItems->Assign(other->GetJMSXItems());
    m_SYJKBXItems->Assign(other->GetSYJKBXItems());
    m_SYYLBXItems->Assign(other->GetSYYLBXItems());
    m_YJXXItem->AssignFrom(other->GetYJXXItem());
    m_HDXXTZZItem->AssignFrom(other->GetHDXXTZZItem());
    m_SSXDItem->AssignFrom(other->GetSSXDItem());
    m_ScheduleItem->AssignFrom(other->GetScheduleItem());
    if (!other->GetDeclareInfo()) {
        m_DeclareInfo = nullptr;
        return;
    }
    m_DeclareInfo = GetSCJYDecFeedManager()->NewDeclareInfo();
    m_DeclareInfo->AssignFrom(other->GetDeclareInfo());
}

void TBusinessInvestor::GiveKey(int bblb)
{
    const auto give = [&](IAttachedRow *row) {
        row->SetNSRID(m_NSRID);
        row->SetBBLB(bblb);
        row->SetSKSSQQ(m_SKSSQQ);
        row->SetSKSSQZ(m_SKSSQZ);
    };
    const IItems *const lists[] = {m_JMSXItems.Get(), m_SYJKBXItems.Get(), m_SYYLBXItems.Get()};
    for (const IItems *list : lists) {
        for (int index = 0; index < list->GetCount(); ++index)
            give(list->At<IAttachedRow>(index));
    }
    const auto *const treaty = As<TSSXDItem>(m_SSXDItem);
    if (!treaty || !treaty->IsUntouched()) {
        give(m_SSXDItem.Get());
        m_SSXDItem->SetNsr(GetTaxNsrManager()->FindNsrByID(m_NSRID));
    }
    m_ScheduleItem->SetNSRID(m_NSRID);
    m_ScheduleItem->SetPeriod(QDate::fromString(m_SKSSQQ, Qt::ISODate), QDate::fromString(m_SKSSQZ, Qt::ISODate));
}

QString NameOf(const IBusinessInvestor &investor)
{
    const QString name = investor.GetHDXXTZZItem() ? investor.GetHDXXTZZItem()->XM() : QString();
    const INsrItem *const person = name.isEmpty() ? GetTaxNsrManager()->FindNsrByID(investor.NSRID()) : nullptr;
    return person ? person->XM() : name;
}

const PropertyTable &TYJSBTZZItem::Table()
{
    using T = TYJSBTZZItem;
    static const auto table = PropertyTable(BaseProperties()) YJSB_TZZ_VALUES(VALUE_FIELD, SHARED_FIELD);
    return table;
}

const PropertyTable &TNDSBTZZItem::Table()
{
    using T = TNDSBTZZItem;
    static const auto table = PropertyTable(BaseProperties()) NDSB_TZZ_VALUES(VALUE_FIELD, SHARED_FIELD);
    return table;
}

void TNDSBTZZItem::AssignFrom(IBusinessObject *source)
{
    TBusinessInvestor::AssignFrom(source);
    if (const auto *const other = As<INDSBTZZItem>(source))
        m_talentCodes = other->GetBMDYWLXList();
}

void TNDSBTZZItem::SumDeductions()
{
    m_ZXKCHJ = m_ZXKC_JBYLAOBXF + m_ZXKC_JBYLBXF + m_ZXKC_SYBXF + m_ZXKC_ZFGJJ;
    m_ZXFJKCHJ = m_ZXFJKC_ZNJY + m_ZXFJKC_JXJY + m_ZXFJKC_DBYL + m_ZXFJKC_ZFDKLX + m_ZXFJKC_ZFZJ + m_ZXFJKC_SYLR
        + m_ZXFJKC_YYEZH;
    m_YFQDDQTKCHJ = m_YFQDDQTKC_SYJKBX + m_YFQDDQTKC_SYYLBX + m_YFQDDQTKC_QT;
    m_YXKCDGRFYJQTKC = m_TZZJCFY + m_ZXKCHJ + m_ZXFJKCHJ + m_YFQDDQTKCHJ;
}

void TNDSBTZZItems::Assign(const INDSBTZZItems *source)
{
    if (source == this)
        return;
    Clear();
    for (int index = 0; source && index < source->GetCount(); ++index) {
        const auto copy = MakeRef<TNDSBTZZItem>();
        copy->AssignFrom(source->GetItem(index));
        Add(copy.Get());
    }
}

bool HasSameTexts(const IBusinessObject &one, const IBusinessObject *other)
{
    if (!other || other->GetPropCount() != one.GetPropCount())
        return false;
    for (int index = 0; index < one.GetPropCount(); ++index) {
        if (one.GetPropValue(index).compare(other->GetPropValue(index), Qt::CaseInsensitive) != 0)
            return false;
    }
    return true;
}

const PropertyTable &TYJSBQYItem::Table()
{
    using T = TYJSBQYItem;
    static const auto table = PropertyTable(BaseProperties()) YJSB_QY_VALUES(VALUE_FIELD, PERCENT_FIELD);
    return table;
}

#define ITEM_FIELD(Name, caption) .template Field<&T::m_##Name>(#Name)

const PropertyTable &TNDSBQYItem::Table()
{
    using T = TNDSBQYItem;
    static const auto table = PropertyTable(BaseProperties()) NDSB_QY_VALUES(VALUE_FIELD, PERCENT_FIELD, ITEM_FIELD);
    return table;
}

#define ADD_COST(Name) +m_##Name
#define ADD_ITEM(Name, caption) +m_##Name

void TNDSBQYItem::SumCBFYZE()
{
    m_CBFYZE = Money() NDSB_COSTS(ADD_COST);
}

void TNDSBQYItem::SumNSTZZJE()
{
    m_NSTZZJE_CGGDBZDXMJEHJ = Money() NDSB_ABOVE_STANDARD(ADD_ITEM);
    m_NSTZZJE_BYXKCDXMJEHJ = Money() NDSB_NOT_DEDUCTIBLE(ADD_ITEM);
    m_NSTZZJE = m_NSTZZJE_CGGDBZDXMJEHJ + m_NSTZZJE_BYXKCDXMJEHJ;
}

QString TNDSBQYItem::FindNegative() const
{
#define NEGATIVE(Name, caption)                                                                                        \
    if (m_##Name < 0)                                                                                                  \
        return QStringLiteral(caption);
    NDSB_ABOVE_STANDARD(NEGATIVE)
    NDSB_NOT_DEDUCTIBLE(NEGATIVE)
#undef NEGATIVE
    return {};
}

ResultCode TNDSBQYItem::Verify(QString &message)
{
    const QString negative = FindNegative();
    message = negative.isEmpty() ? QString() : QStringLiteral("[%1]不能小于0。").arg(negative);
    return negative.isEmpty() ? 0 : -1;
}
