/*
 * Describes four groups of classified income as constant tables and turns each into a manager
 * service. The shared base class holds no knowledge of a single group: it answers for names,
 * codes, columns and new rows from the TaxItemGroup that its constructor received. The small final
 * classes merely tie a group to the interface under which callers find it. The static
 * registrations at the end pair each interface with its class, so a new group needs a table, a
 * manager class and a registration.
 */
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
    ClassifiedItem::Group items;
    // A plain function pointer, which lets the whole table be constexpr while each group still
    // makes its own row class.
    Ref<IIncomeRow> (*makeRow)();
};

namespace {

// Combines the general collection with the interface of this income; the behaviour comes from
// TIncomeRows.
class TKRV_FLSD_TaxItems final : public TIncomeRows, public IKRV_FLSD_TaxItems { };

class TKRV_FLSD_TaxQueryCondition final : public TIncomeQueryCondition, public IKRV_FLSD_TaxQueryCondition { };

template <class Row>
Ref<IIncomeRow> Make()
{
    // Returned as the interface, so that the instances for different row classes share one
    // signature and fit into makeRow.
    return Ref<IIncomeRow>(new Row);
}

// Here name and caption differ: the caption has the separators "、" and the name hasn't. They
// aren't interchangeable, since one goes into messages and the other onto the import template.
constexpr TaxItemGroup Interest{
    "0701",
    "利息股息红利所得",
    "利息、股息、红利所得",
    "KRV_FLSD_LXGXHLSD",
    ClassifiedItem::Interest,
    &Make<TKRV_FLSD_TaxItemLGH>,
};
constexpr TaxItemGroup Lease{
    "0899", "财产租赁所得", "财产租赁所得", "KRV_FLSD_CCZLSD", ClassifiedItem::Lease, &Make<TKRV_FLSD_TaxItemCCZL>,
};
constexpr TaxItemGroup Occasional{
    "1001", "偶然所得", "偶然所得", "KRV_FLSD_ORSD", ClassifiedItem::Occasional, &Make<TKRV_FLSD_TaxItemORSD>,
};
constexpr TaxItemGroup Transfer{
    "0904", "财产转让所得", "财产转让所得", "KRV_FLSD_CCZRSD", ClassifiedItem::Transfer, &Make<TKRV_FLSD_TaxItemCCZRSD>,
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

// Gets its base through TInterestManager, which takes the common manager and the interface as
// template arguments; the other three inherit from both directly.
class TKRV_FLSD_TaxItemManagerLGH final
    : public TInterestManager<TKRV_FLSD_TaxItemManager, IKRV_FLSD_TaxItemManagerLGH> {
public:
    TKRV_FLSD_TaxItemManagerLGH() : TInterestManager(Interest) { }
};

} // namespace

// The code is taken from the parameter and not from m_group, because the base class is constructed
// before the member is set.
TKRV_FLSD_TaxItemManager::TKRV_FLSD_TaxItemManager(const TaxItemGroup &group)
    : TIncomeItemManager("TKRV_FLSD_TaxItemManager", QString::fromLatin1(group.sdxm)), m_group(group)
{ }

QString TKRV_FLSD_TaxItemManager::GetItemName() const
{
    // The names hold Chinese text and need UTF-8; the codes and column names are plain ASCII, for
    // which Latin-1 is enough.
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
    // Former codes are listed too, although IsOwnSDXM turns them down. The list is therefore wider
    // than the set of codes that the group calls its own.
    return ClassifiedCodes(
        m_group.items,
        {ClassifiedItem::Open, ClassifiedItem::Closed, ClassifiedItem::OfSheets, ClassifiedItem::Former});
}

bool TKRV_FLSD_TaxItemManager::IsOwnSDXM(const QString &code) const
{
    const ClassifiedItem *const item = FindClassifiedItem(code);
    // An unknown code finds no item and gives false, as does a code of another group. The test for
    // null has to come first.
    return item && item->group == m_group.items && item->use != ClassifiedItem::Former;
}

IKRV_DeclareManager *TKRV_FLSD_TaxItemManager::Declarations() const
{
    return DeclareManager();
}

void TKRV_FLSD_TaxItemManager::DoCheckSave(IIncomeRows *, const QString &)
{
    // Neither the rows nor the text is looked at: whether saving may go on depends on the state
    // that the category manager gives.
    RequireUndeclared(CategoryManager());
}

// Constructing these objects during static initialisation does the registering; nothing else
// refers to them by name.
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerLGH, TKRV_FLSD_TaxItemManagerLGH> lgh;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerCCZL, TKRV_FLSD_TaxItemManagerCCZL> cczl;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerORSD, TKRV_FLSD_TaxItemManagerORSD> orsd;
static const ServiceRegistration<IKRV_FLSD_TaxItemManagerCCZRSD, TKRV_FLSD_TaxItemManagerCCZRSD> cczrsd;
