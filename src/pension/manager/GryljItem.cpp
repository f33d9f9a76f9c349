#include "GryljItem.h"

#include "frame/Guarded.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "law/TaxLaw.h"

TKRV_GryljItem::TKRV_GryljItem()
{
    const IKjywrInfo *const company = GlobalKjywrInfo();
    m_KJYWRID = company ? company->KJYWRID() : 0;
    m_SDYF = GlobalSystemBusinessInfo()->SDYF();
    m_GXSJ = QDateTime::currentDateTime();
    m_WYID = GetBaseFuncs()->NewGUIDStr();
}

const PropertyTable &TKRV_GryljItem::Table()
{
    static const PropertyTable table = [] {
        PropertyTable columns(BaseProperties());
#define COLUMN(Type, Name, ...) columns.Field<&TKRV_GryljItem::m_##Name>(#Name);
#include "interfaces/pension/GryljColumns.def"
        return columns.Field<&TKRV_GryljItem::m_TAG>("TAG");
    }();
    return table;
}

IErrorInfo *TKRV_GryljItem::GetErrorInfo()
{
    if (!m_error)
        m_error = CreateErrorInfo();
    return m_error.Get();
}

bool TKRV_GryljItem::CanModify() const
{
    return m_BSZT != gssOpen && (m_BSZT != gssSubmitted || (m_YZZT != gvsAwaiting && m_YZZT != gvsVerified));
}

void TKRV_GryljItem::Assign(IKRV_GryljItem *source)
{
    AssignFrom(source);
    m_person = source->NsrItem();
}

QString TKRV_GryljItem::Fault(const QString &column) const
{
    const auto asks = [&](const char *name) { return column.isEmpty() || column == QLatin1String(name); };
    if (asks("NSRID") && m_NSRID.isEmpty())
        return QStringLiteral("【纳税人】不能为空！");
    if (asks("SDYF")) {
        if (m_SDYF.isEmpty())
            return QStringLiteral("【缴费月度】不能为空！");
        if (m_SDYF.size() == 6 && !TaxLaw::PensionOfYear.HoldsIn(m_SDYF))
            return QStringLiteral("仅针对【2022年1月1日】及之后扣除的个人养老金可享受扣除，请确认。");
        if (SDNF() != GlobalSystemBusinessInfo()->SDNF())
            return QStringLiteral("【缴费月度】必须是当前扣除年度内！");
    }
    if (asks("PZBM")) {
        if (m_PZBM.isEmpty())
            return QStringLiteral("【凭证编码】不能为空！");
        if (m_PZBM.size() > 50)
            return QStringLiteral("【凭证编码】长度不能超过50！");
    }
    if (asks("JFJE") && m_JFJE <= Money())
        return QStringLiteral("【缴费金额】必须大于0！");
    return {};
}

ResultCode TKRV_GryljItem::Verify(const QString &params)
{
    GetErrorInfo()->Clear();
    return Guarded("TKRV_GryljItem.Verify", GetErrorInfo(), -1, [&] {
        const QString fault = Fault(GetBaseFuncs()->GetValue(params, QStringLiteral("VERIFY_PROP")));
        if (fault.isEmpty())
            return 0;
        GetErrorInfo()->SetError(ecMessage, fault);
        return -1;
    });
}
