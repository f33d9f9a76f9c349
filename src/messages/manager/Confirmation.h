#pragma once

#include "frame/BusinessObject.h"
#include "frame/Items.h"
#include "frame/Value.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"

#include <QHash>

class TDeclareConfirmationItem final : public TBusinessObject, public IDeclareConfirmationItem {
public:
    const PropertyTable &Properties() const override;

    QString XM() const override { return m_XM; }
    void SetXM(const QString &value) override;
    QString XM_PY() const override { return m_XM_PY; }

    TELQUIN_VALUE(QString, ZRRDAH)
    TELQUIN_VALUE(QString, GH)
    TELQUIN_VALUE(QString, ZZLX)
    TELQUIN_VALUE(QString, ZZHM)
    TELQUIN_VALUE(QString, GJDQ)
    TELQUIN_VALUE(QString, SSSJ)
    TELQUIN_VALUE(QString, SSHFSJ)
    TELQUIN_VALUE(QString, QRSJ)
    TELQUIN_VALUE(QString, QRZT)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QDate, SXRQ)

private:
    QString m_XM;
    QString m_XM_PY;
};

// Persons are found by their archive number, in any letter case; of several equal ones the last counts.
class TDeclareConfirmationItems final : public TItems, public IDeclareConfirmationItems {
public:
    void Put(int index, IInterface *item) override;
    void Clear() override;
    void Delete(int index) override;
    void Exchange(int index1, int index2) override;
    int Add(IInterface *item) override;

    IDeclareConfirmationItem *GetItem(int index) const override { return At<IDeclareConfirmationItem>(index); }
    void SetItem(int index, IDeclareConfirmationItem *item) override { Put(index, item); }
    int AddItem(IDeclareConfirmationItem *item) override { return Add(item); }
    int IndexOfZRRDAH(const QString &zrrdah) const override;
    ResultCode SortBy(const QString &first, const QString &second, bool firstAscending, bool secondAscending) override;
    IDeclareConfirmationItem *GetItemByZRRDAH(const QString &zrrdah) const override;

private:
    mutable QHash<QString, int> m_places; // made anew at the first search after a change
};
