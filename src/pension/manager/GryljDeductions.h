#pragma once

#include "frame/BusinessObject.h"
#include "frame/Items.h"
#include "frame/Value.h"
#include "interfaces/pension/IKRV_GryljKcItems.h"

#include <QHash>

struct INsrItem;

class TKRV_GryljKcItem final : public TBusinessObject, public IKRV_GryljKcItem {
public:
    const PropertyTable &Properties() const override
    {
        using T = TKRV_GryljKcItem;
        static const auto table = PropertyTable(BaseProperties())
                                      .Field<&T::m_KJYWRID>("KJYWRID")
                                      .Field<&T::m_NSRID>("NSRID")
                                      .Field<&T::m_SDYF>("SDYF")
                                      .Field<&T::m_KCJE>("KCJE");
        return table;
    }

    TELQUIN_VALUE(int, KJYWRID)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(Money, KCJE)
};

class TKRV_GryljKcItems final : public TItems, public IKRV_GryljKcItems {
public:
    void Put(int index, IInterface *item) override;
    void Clear() override;
    void Delete(int index) override;
    void Exchange(int index1, int index2) override;
    int Add(IInterface *item) override;

    IKRV_GryljKcItem *GetItem(int index) const override { return At<IKRV_GryljKcItem>(index); }
    int AddItem(IKRV_GryljKcItem *item) override { return Add(item); }
    int IndexOf(const QString &nsrid) const override;

private:
    mutable QHash<QString, int> m_persons; // made at the first look-up
};

// What verified payments take off a person's income. Failures raise.
namespace GryljDeductions {

// Of all persons of the company, from January to the month of income.
void Load(TKRV_GryljKcItems &sums);
Money Of(const INsrItem &person);

} // namespace GryljDeductions
