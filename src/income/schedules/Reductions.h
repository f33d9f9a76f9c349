/*
 * Declares records whose items have to add up to the JMJE of their summary. Their plain values
 * have accessors and are also reached by name through the property table of their class. A person
 * is shared between records, while assigning a list of summaries makes new records.
 */
#pragma once

#include "ScheduleLists.h"
#include "frame/BusinessObject.h"
#include "frame/QueryCondition.h"
#include "frame/Value.h"
#include "interfaces/taxpayer/INsrItem.h"

// The records of the reduction schedule.

class INCOME_API TKRV_JMItem final : public TBusinessObject, public IKRV_JMItem {
public:
    const PropertyTable &Properties() const override { return Table(); }
    // Static, so that the table can be had without an item.
    static const PropertyTable &Table();

    void AssignFrom(IBusinessObject *source) override;
    INsrItem *GetNsr() const override { return m_person.Get(); }
    void SetNsr(INsrItem *person) override { m_person = person; }

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, SDXM)
    TELQUIN_VALUE(QString, JMSX)
    TELQUIN_VALUE(QString, JMXZ)
    TELQUIN_VALUE(Money, JMJE)
    TELQUIN_VALUE(int, SJLY, 0)
    TELQUIN_VALUE(int, JMFS, 0)
    TELQUIN_VALUE(QString, Tag)

private:
    // Null until it is set; whoever asks for the person has to expect that.
    Ref<INsrItem> m_person;
};

class INCOME_API TKRV_JMItems final : public TRecords<IKRV_JMItems, IKRV_JMItem> { };

class INCOME_API TKRV_JMSummary final : public TBusinessObject, public IKRV_JMSummary {
public:
    // Starts with an empty list, so a new summary can be counted and added up at once.
    TKRV_JMSummary() : m_items(MakeRef<TKRV_JMItems>()) { }
    const PropertyTable &Properties() const override;

    void AssignFrom(IBusinessObject *source) override;
    INsrItem *GetNsr() const override { return m_person.Get(); }
    void SetNsr(INsrItem *person) override { m_person = person; }
    IKRV_JMItems *GetJMItems() const override { return m_items.Get(); }
    // Keeps the given list itself, so later changes to it show in this summary too.
    void SetJMItems(IKRV_JMItems *items) override;
    Money GetTotalJMSEByJMItems() const override;
    int GetTXZT() const override;

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, NSRID)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, SDXM)
    TELQUIN_VALUE(Money, JMJE)
    TELQUIN_VALUE(int, JMFS, 0)

private:
    Ref<INsrItem> m_person;
    Ref<IKRV_JMItems> m_items;
};

class INCOME_API TKRV_JMSummarys final : public TRecords<IKRV_JMSummarys, IKRV_JMSummary> {
public:
    int GetTXZT() const override;
    int GetCountWithItems() const override;
    Money GetTotalJMSE() const override;
    IKRV_JMSummary *FindSummary(const QString &nsrid, const QString &sdxm, int jmfs) const override;
    // The former summaries are dropped, even when the source is null, which leaves the list empty.
    // Assigning the list to itself changes nothing.
    void Assign(const IKRV_JMSummarys *source) override { CopyRecords<TKRV_JMSummary>(*this, source); }

private:
    // Only a hint that FindSummary checks, so adding or clearing needn't reset it. A search can
    // change it although it is const, so two threads mustn't search one list at the same time.
    KeyIndex m_index;
};

class INCOME_API TKRV_JMQueryCondition final : public TQueryCondition, public IKRV_JMQueryCondition {
public:
    const PropertyTable &Properties() const override;

    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(QString, SDYF)
    TELQUIN_VALUE(QString, JMDM)
    TELQUIN_VALUE(int, JMFS, 0)
    TELQUIN_VALUE(int, TXZT, 0)
};
