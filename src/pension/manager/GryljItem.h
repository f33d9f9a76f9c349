#pragma once

#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "frame/Value.h"
#include "interfaces/pension/IKRV_GryljItem.h"
#include "interfaces/taxpayer/INsrItem.h"

class TKRV_GryljItem final : public TBusinessObject, public IKRV_GryljItem {
public:
    TKRV_GryljItem(); // as the user begins one: of the current company and month, changed now
    enum Empty { ForLoading };
    explicit TKRV_GryljItem(Empty) { }

    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    QString SDNF() const override { return m_SDYF.size() == 6 ? m_SDYF.left(4) : QString(); }
    INsrItem *NsrItem() const override { return m_person.Get(); }
    void SetNsrItem(INsrItem *value) override { m_person = value; }
    IErrorInfo *GetErrorInfo() override;
    bool CanModify() const override;
    void Assign(IKRV_GryljItem *source) override;
    ResultCode Verify(const QString &params) override;

#define COLUMN TELQUIN_VALUE
#include "interfaces/pension/GryljColumns.def"
    TELQUIN_VALUE(QString, TAG)

private:
    QString Fault(const QString &column) const;

    Ref<INsrItem> m_person;
    Ref<IErrorInfo> m_error; // made when it is needed
};
