#pragma once

#include "interfaces/income/IKRV_JMXXManager.h"

// What a treaty takes off the tax of one income row (SRE and JMSE are the row's and aren't stored), and what the tax
// authority has to know about it. All texts are reached by their property: KJYWRID, NSRID, SDYF, SDXM, FLDBID (the WYID
// of the row), XDNR, SSXDDM, SSXDTK, SSXDJMSXDM, SSXDJMXZDM; LXDZ_SHENG, LXDZ_SHI, LXDZ_QX, LXDZ_JD,
// LXDZ_XXDZ, YZBM, LXDH and ZWMC in China; JMG_DQ (empty: the person's nationality), JMG_MC, JMG_NSRSBH, JMG_LXDH,
// JMG_YZBM, JMG_LXDZ and DZYX in the country of residence; SFQDZM, ZCBH, SM.
struct IKRV_FJM_SSXDItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{50FEAEDB-2957-4B26-A3FF-F08974B2FEAF}";

    virtual INsrItem *GetNsr() const = 0; // null when the person left the register
    virtual void SetNsr(INsrItem *person) = 0;
    virtual QString NSRID() const = 0;
    virtual QString SDXM() const = 0;
    virtual QString XDNR() const = 0; // the article
    virtual QString SSXDDM() const = 0; // the treaty
    virtual QString SSXDMCJTK() const = 0; // its name
    virtual QString XDGJDM() const = 0; // the person's country
    virtual Money SRE() const = 0;
    virtual Money JMSE() const = 0;
    virtual int GetTXZT() const = 0; // fsUnfilled or fsFilled
};

struct IKRV_FJM_SSXDItems : virtual IItems {
    static constexpr char Guid[] = "{BA743104-1BF6-49F6-AACD-BAAE917748F3}";

    virtual IKRV_FJM_SSXDItem *GetItem(int index) const = 0;
    virtual int GetTXZT() const = 0;
};

// The schedules of non-residents' income: reductions, and what treaties take off.
struct IKRV_FJM_JMXXManager : virtual IAuthorsJMXXManager {
    static constexpr char Guid[] = "{AB13F46D-58A5-46F5-877C-AC30164CC0C3}";

    virtual IKRV_FJM_SSXDItems *GetSSXDItems() = 0;
    virtual IKRV_FJM_SSXDItems *GetZeroSSXDItems() = 0; // stored, but their income row claims no treaty
    virtual Ref<IKRV_FJM_SSXDItem> NewSSXDItem() = 0;
    virtual Ref<IKRV_FJM_SSXDItems> NewSSXDItems() = 0;
    // What was said last of the person, for a record that isn't filled in; null when it is the first one.
    virtual Ref<IKRV_FJM_SSXDItem> ProposeSSXDItem(const IKRV_FJM_SSXDItem &item) = 0;
    virtual ResultCode LoadSSXDObjects(IKRV_JMQueryCondition *condition, Ref<IKRV_FJM_SSXDItems> &items,
                                       IProgressView *progress) = 0;
    virtual ResultCode SaveSSXDObject(IKRV_FJM_SSXDItem *item, const QString &params) = 0; // SAVETYPE=DELETE; removes
    virtual ResultCode SaveSSXDObjects(IKRV_FJM_SSXDItems *items, const QString &params, IProgressView *progress) = 0;
    virtual ResultCode ClearZeroList() = 0; // removes what no income row asks for any more
    // A report for each record that is filled in, as an archive of workbooks.
    virtual ResultCode ExportSSXDReports(IKRV_FJM_SSXDItems *items, const QString &fileName,
                                         IProgressView *progress) = 0;
};
