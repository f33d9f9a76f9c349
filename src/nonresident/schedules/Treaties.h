#pragma once

#include "frame/BusinessObject.h"
#include "income/schedules/ScheduleLists.h"
#include "interfaces/nonresident/IKRV_FJM_JMXXManager.h"
#include "interfaces/taxpayer/INsrItem.h"

// The texts of a treaty record that are stored as they are.
// clang-format off
#define TREATY_TEXTS(TEXT) \
    TEXT(NSRID) TEXT(SDYF) TEXT(SDXM) TEXT(FLDBID) TEXT(SSXDDM) TEXT(SSXDTK) TEXT(SSXDJMSXDM) TEXT(SSXDJMXZDM) \
    TEXT(LXDZ_SHENG) TEXT(LXDZ_SHI) TEXT(LXDZ_QX) TEXT(LXDZ_JD) TEXT(LXDZ_XXDZ) TEXT(YZBM) TEXT(LXDH) TEXT(ZWMC) \
    TEXT(JMG_DQ) TEXT(JMG_MC) TEXT(JMG_NSRSBH) TEXT(JMG_LXDH) TEXT(JMG_YZBM) TEXT(JMG_LXDZ) TEXT(DZYX) TEXT(SFQDZM) \
    TEXT(ZCBH) TEXT(SM)
// clang-format on

class TKRV_FJM_SSXDItem final : public TBusinessObject, public IKRV_FJM_SSXDItem {
public:
    const PropertyTable &Properties() const override { return Table(); }
    static const PropertyTable &Table();

    void AssignFrom(IBusinessObject *source) override;
    INsrItem *GetNsr() const override { return m_person.Get(); }
    void SetNsr(INsrItem *person) override { m_person = person; }
    QString NSRID() const override { return m_NSRID; }
    QString SDXM() const override { return m_SDXM; }
    QString XDNR() const override { return m_XDNR; }
    QString SSXDDM() const override { return m_SSXDDM; }
    QString SSXDMCJTK() const override;
    QString XDGJDM() const override { return m_person ? m_person->GJ() : QString(); }
    Money SRE() const override { return m_SRE; }
    Money JMSE() const override { return m_JMSE; }
    int GetTXZT() const override;

    QString Key() const; // of its income row

private:
    Ref<INsrItem> m_person;
    int m_KJYWRID = 0;
    QString m_XDNR;
    Money m_SRE;
    Money m_JMSE;
#define TEXT(Name) QString m_##Name;
    TREATY_TEXTS(TEXT)
#undef TEXT
};

class TKRV_FJM_SSXDItems final : public TRecords<IKRV_FJM_SSXDItems, IKRV_FJM_SSXDItem> {
public:
    int GetTXZT() const override;
    TKRV_FJM_SSXDItem *Find(const TKRV_FJM_SSXDItem &item) const; // of the same income row

private:
    KeyIndex m_index;
};
