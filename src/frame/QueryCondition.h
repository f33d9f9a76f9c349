#pragma once

#include "BusinessObject.h"
#include "Value.h"
#include "interfaces/frame/IQueryCondition.h"

class TQueryCondition : public TBusinessObject, public virtual IQueryCondition {
public:
    const PropertyTable &Properties() const override { return ConditionProperties(); }
    static const PropertyTable &ConditionProperties(); // for the conditions derived from this one

    void Reset() override;

    TELQUIN_VALUE(QString, GH)
    TELQUIN_VALUE(QString, XM)
    TELQUIN_VALUE(QString, ZZLX)
    TELQUIN_VALUE(QString, ZZHM)
    TELQUIN_VALUE(QString, GJ)
    TELQUIN_VALUE(QString, Tag)
    TELQUIN_VALUE(bool, PreciseQuery, false)
    TELQUIN_VALUE(int, NSRZT, -1)
    TELQUIN_VALUE(int, SFCJLSGL, -1)
    TELQUIN_VALUE(int, SFGDTZZ, -1)
    TELQUIN_VALUE(int, SFGY, -1)
    TELQUIN_VALUE(int, ExtraFlag, -1)
    TELQUIN_VALUE(int, SFWJR, -1)
    TELQUIN_VALUE(int, XB, -1)
    TELQUIN_VALUE(int, AGE_Q, 0)
    TELQUIN_VALUE(int, AGE_Z, 300)
    TELQUIN_VALUE(QString, GH_Q)
    TELQUIN_VALUE(QString, GH_Z)
    TELQUIN_VALUE(QString, LBBH)
    TELQUIN_VALUE(QString, GXSJ_Q)
    TELQUIN_VALUE(QString, GXSJ_Z)
    TELQUIN_VALUE(QString, RZZT, QStringLiteral("-1"))
    TELQUIN_VALUE(QString, SBZT, QStringLiteral("-1"))
    TELQUIN_VALUE(QString, NSRSBH)
    TELQUIN_VALUE(int, SBFS, -1)
};
