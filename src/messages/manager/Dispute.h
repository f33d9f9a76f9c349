/*
 * Declares the data object for one dispute, a set of plain values that can also be reached by name
 * through a property table.
 */
#pragma once

#include "frame/BusinessObject.h"
#include "frame/Value.h"
#include "interfaces/messages/IDispute.h"

class TDispute final : public TBusinessObject, public IDispute {
public:
    /* Hands out the static table, which can also be had without an object. */
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    /* A new value needs a FIELD entry in Table() as well, or it can't be found by name. Numbers
       and flags get an explicit starting value. */
    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(qint64, XXID, 0)
    TELQUIN_VALUE(QString, zyssxh)
    TELQUIN_VALUE(QString, sssxDm)
    TELQUIN_VALUE(QString, sslxMc)
    TELQUIN_VALUE(QString, xqfkrq)
    TELQUIN_VALUE(QString, ssrXm)
    TELQUIN_VALUE(QString, ssrSfzjlxMc)
    TELQUIN_VALUE(QString, ssrSfzjhm)
    TELQUIN_VALUE(QString, ssrq)
    TELQUIN_VALUE(QString, lzrq)
    TELQUIN_VALUE(QString, bcsm)
    TELQUIN_VALUE(QString, ssztDm)
    TELQUIN_VALUE(QString, fksm)
    TELQUIN_VALUE(QString, fkrxm)
    TELQUIN_VALUE(QString, fkrlxdh)
    TELQUIN_VALUE(QString, ssmxlb)
    TELQUIN_VALUE(QString, fkrq)
    TELQUIN_VALUE(bool, ExistMX, false)
    TELQUIN_VALUE(bool, Sffk, false)
    TELQUIN_VALUE(QString, Swjgdm)
    TELQUIN_VALUE(int, DataOrigin, 0)
    TELQUIN_VALUE(QString, Zmcllb)
    TELQUIN_VALUE(QString, FxmxXh)
    TELQUIN_VALUE(QString, PcXh)
    TELQUIN_VALUE(QString, CzclJg)
    TELQUIN_VALUE(QString, SsrZrrDah)
};
