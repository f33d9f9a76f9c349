#include "TaxItemManager.h"

#include "Public.h"
#include "TaxItem.h"
#include "frame/Module.h"
#include "frame/services/ClassifiedIncome.h"
#include "income/IncomeMonth.h"
#include "income/rows/IncomeQueryCondition.h"
#include "income/rows/InterestManager.h"
#include "interfaces/classified/IKRV_FLSD_TaxItems.h"
#include "interfaces/classified/IKRV_FLSD_TaxQueryCondition.h"

// A group of classified income. Its name stands in messages and reports, its caption on its import template.
struct TaxItemGroup {
    const char *sdxm; // of new rows
    const char *name;
    const char *caption;
    const char *columns;
    const char *codes;
    const char *closedCode; // still listed, but not for new rows
    Ref<IIncomeRow> (*makeRow)();
};

namespace {

class TKRV_FLSD_TaxItems final : public TIncomeRows, public IKRV_FLSD_TaxItems { };

class TKRV_FLSD_TaxQueryCondition final : public TIncomeQueryCondition, public IKRV_FLSD_TaxQueryCondition { };

template <class Row>
Ref<IIncomeRow> Make()
{
    return Ref<IIncomeRow>(new Row);
}

constexpr TaxItemGroup Interest{
    "0701",
    "利息股息红利所得",
    "利息、股息、红利所得",
    "KRV_FLSD_LXGXHLSD",
    "0701,0702,0703,0704,0705,0706,0707,0708,0799,0709",
    "0707",
    &Make<TKRV_FLSD_TaxItemLGH>,
};
constexpr TaxItemGroup Lease{
    "0899", "财产租赁所得", "财产租赁所得", "KRV_FLSD_CCZLSD", "0801,0899", "", &Make<TKRV_FLSD_TaxItemCCZL>,
};
constexpr TaxItemGroup Occasional{
    "1001",
    "偶然所得",
    "偶然所得",
    "KRV_FLSD_ORSD",
    "1001,1002,1003,1004,1005,1006,1008,1099",
    "",
    &Make<TKRV_FLSD_TaxItemORSD>,
};
constexpr TaxItemGroup Transfer{
    "0904",
    "财产转让所得",
    "财产转让所得",
    "KRV_FLSD_CCZRSD",
    "0902,0904,0905,0999",
    "",
    &Make<TKRV_FLSD_TaxItemCCZRSD>,
};

class TKRV_FLSD_TaxItemManagerCCZL final : public TKRV_FLSD_TaxItemManager, public IKRV_FLSD_TaxItemManagerCCZL {
public:
    TKRV_FLSD_TaxItemManagerCCZL() : TKRV_FLSD_TaxItemManager(Lease) { }
};

class TKRV_FLSD_TaxItemManagerORSD final : public TKRV_FLSD_TaxItemManager, public IKRV_FLSD_TaxItemManagerORSD {
public:
    TKRV_FLSD_TaxItemManagerORSD() : TKRV_FLSD_TaxItemManager(Occasional) { }
};

class TKRV_FLSD_TaxItemManagerCCZRSD final : public TKRV_FLSD_TaxItemManager, public IKRV_FLSD_TaxItemManagerCCZRSD {
public:
    TKRV_FLSD_TaxItemManagerCCZRSD() : TKRV_FLSD_TaxItemManager(Transfer) { }
};

class TKRV_FLSD_TaxItemManagerLGH final
    : public TInterestManager<TKRV_FLSD_TaxItemManager, IKRV_FLSD_TaxItemManagerLGH> {
public:
    TKRV_FLSD_TaxItemManagerLGH() : TInterestManager(Interest) { }
};

} // namespace

TKRV_FLSD_TaxItemManager::TKRV_FLSD_TaxItemManager(const TaxItemGroup &group)
    : TIncomeItemManager("TKRV_FLSD_TaxItemManager", QString::fromLatin1(group.sdxm)), m_group(group)
{ }

QString TKRV_FLSD_TaxItemManager::GetItemName() const
{
    return QString::fromUtf8(m_group.name);
}

QString TKRV_FLSD_TaxItemManager::GetItemCaption() const
{
    return QString::fromUtf8(m_group.caption);
}

Ref<IIncomeRow> TKRV_FLSD_TaxItemManager::MakeRow() const
{
    return m_group.makeRow();
}

Ref<IIncomeRows> TKRV_FLSD_TaxItemManager::MakeRows() const
{
    return Ref<IIncomeRows>(new TKRV_FLSD_TaxItems);
}

Ref<IIncomeQueryCondition> TKRV_FLSD_TaxItemManager::MakeCondition() const
{
    return Ref<IIncomeQueryCondition>(new TKRV_FLSD_TaxQueryCondition);
}

QString TKRV_FLSD_TaxItemManager::DoGetColumnConfigName() const
{
    return QString::fromLatin1(m_group.columns);
}

QStringList TKRV_FLSD_TaxItemManager::DoGetSDXMList() const
{
    return QString::fromLatin1(m_group.codes).split(QLatin1Char(','));
}

bool TKRV_FLSD_TaxItemManager::IsOwnSDXM(const QString &code) const
{
    return code != QLatin1String(m_group.closedCode) && DoGetSDXMList().contains(code);
}

IKRV_DeclareManager *TKRV_FLSD_TaxItemManager::Declarations() const
{
    return DeclareManager();
}

void TKRV_FLSD_TaxItemManager::DoCheckSave(IIncomeRows *, const QString &)
{
    RequireUndeclared(CategoryManager());
}

static const ServiceRegistration<IKRV_FLSD_TaxItemManagerLGH, TKRV_FLSD_TaxItemManagerLGH> lgh;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerCCZL, TKRV_FLSD_TaxItemManagerCCZL> cczl;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerORSD, TKRV_FLSD_TaxItemManagerORSD> orsd;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerCCZRSD, TKRV_FLSD_TaxItemManagerCCZRSD> cczrsd;
