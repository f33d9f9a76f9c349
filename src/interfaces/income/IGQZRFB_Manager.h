#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

#include <QDate>

struct IErrorInfo;
struct INsrItem;
struct IProgressView;

// Share transfers of persons: CRF_ is who gives the shares away, SRF_ who takes them. Verify with CHECK=ALL;
// reports every fault, else the first.

// A contract between one transferor and one transferee.
struct IGQZR_MXItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{63CB652E-43A3-479F-AC23-F4703EEA4FEA}";

    virtual int KJYWRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString GQZRWYID() const = 0;
    virtual QString CRF_ZRHTBH() const = 0;
    virtual Money CRF_GQZRFE() const = 0;
    virtual Money CRF_ZRGQZQYZGFBZ() const = 0;
    virtual Money CRF_GQZRHTXYJG() const = 0;
    virtual Money CRF_GQYZ() const = 0;
    virtual Money CRF_XGHLSF() const = 0;
    virtual bool CRF_SFFQDYNS() const = 0;
    virtual QString CRF_BABH() const = 0;
    virtual QString CRF_BZ() const = 0;
    virtual QString SRF_KJYWRBM() const = 0;
    virtual QString SRF_KJYWRMC() const = 0;
    virtual QString SRF_BZ() const = 0;
    virtual int SRF_SRFLX() const = 0;
    virtual int SRF_YGQCRFGX() const = 0;

    virtual void SetKJYWRID(int value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetGQZRWYID(const QString &value) = 0;
    virtual void SetCRF_ZRHTBH(const QString &value) = 0;
    virtual void SetCRF_GQZRFE(Money value) = 0;
    virtual void SetCRF_ZRGQZQYZGFBZ(Money value) = 0;
    virtual void SetCRF_GQZRHTXYJG(Money value) = 0;
    virtual void SetCRF_GQYZ(Money value) = 0;
    virtual void SetCRF_XGHLSF(Money value) = 0;
    virtual void SetCRF_SFFQDYNS(bool value) = 0;
    virtual void SetCRF_BABH(const QString &value) = 0;
    virtual void SetCRF_BZ(const QString &value) = 0;
    virtual void SetSRF_KJYWRBM(const QString &value) = 0;
    virtual void SetSRF_KJYWRMC(const QString &value) = 0;
    virtual void SetSRF_BZ(const QString &value) = 0;
    virtual void SetSRF_SRFLX(int value) = 0;
    virtual void SetSRF_YGQCRFGX(int value) = 0;

    virtual bool Verify(const QString &params, QString &message) const = 0;
    virtual bool IsSameAs(const IGQZR_MXItem *other) const = 0;
    virtual QString SRF_SZSF() const = 0;
    virtual void SetSRF_SZSF(const QString &value) = 0;
};

struct IGQZR_MXItems : virtual IItems {
    static constexpr char Guid[] = "{0224C96D-E73F-436C-8BF8-5679FE09D604}";

    virtual IGQZR_MXItem *GetItem(int index) const = 0;
    virtual int IndexOf(const IGQZR_MXItem *item) const = 0;
    virtual Ref<IGQZR_MXItems> FilterByGQZRWYID(const QString &id) const = 0;
    virtual bool IsSameAs(const IGQZR_MXItems *other) const = 0;
    virtual void Assign(const IGQZR_MXItems *source) = 0;
};

// The transferor alone.
struct IGQZR_TRANSFEROR_Item : virtual IBusinessObject {
    static constexpr char Guid[] = "{20931106-49D5-49B3-9A07-4CD08FFACDA9}";

    virtual int KJYWRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString GQZRWYID() const = 0;
    virtual QString ZRHTBH() const = 0;
    virtual Money GQZRFE() const = 0;
    virtual Money ZRGQZQYZGFBZ() const = 0;
    virtual Money GQZRHTXYJG() const = 0;
    virtual Money GQYZ() const = 0;
    virtual Money XGHLSF() const = 0;
    virtual bool SFFQDYNS() const = 0;
    virtual QString BABH() const = 0;
    virtual QString BZ() const = 0;

    virtual bool Verify(const QString &params, QString &message) const = 0;
    virtual bool IsSameAs(const IGQZR_TRANSFEROR_Item *other) const = 0;

    virtual void SetKJYWRID(int value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetGQZRWYID(const QString &value) = 0;
    virtual void SetZRHTBH(const QString &value) = 0;
    virtual void SetGQZRFE(Money value) = 0;
    virtual void SetZRGQZQYZGFBZ(Money value) = 0;
    virtual void SetGQZRHTXYJG(Money value) = 0;
    virtual void SetGQYZ(Money value) = 0;
    virtual void SetXGHLSF(Money value) = 0;
    virtual void SetSFFQDYNS(bool value) = 0;
    virtual void SetBABH(const QString &value) = 0;
    virtual void SetBZ(const QString &value) = 0;
};

struct IGQZR_TRANSFEROR_Items : virtual IItems {
    static constexpr char Guid[] = "{6A874C1B-EB1D-4E06-92CE-EABF7722D953}";

    virtual IGQZR_TRANSFEROR_Item *GetItem(int index) const = 0;
    virtual Ref<IGQZR_TRANSFEROR_Items> FilterByGQZRWYID(const QString &id) const = 0;
    virtual bool IsSameAs(const IGQZR_TRANSFEROR_Items *other) const = 0;
    virtual void Assign(const IGQZR_TRANSFEROR_Items *source) = 0;
};

// The transferee alone.
struct IGQZR_TRANSFEREE_Item : virtual IBusinessObject {
    static constexpr char Guid[] = "{76D3BE7B-86E0-489C-9DF0-9A155F4FB80F}";

    virtual int KJYWRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString GQZRWYID() const = 0;
    virtual QString ZRHTBH() const = 0;
    virtual int SRFLX() const = 0;
    virtual QString KJYWRBM() const = 0;
    virtual QString KJYWRMC() const = 0;
    virtual int YGQCRFGX() const = 0;
    virtual QString BZ() const = 0;

    virtual bool Verify(const QString &params, QString &message) const = 0;
    virtual bool IsSameAs(const IGQZR_TRANSFEREE_Item *other) const = 0;

    virtual void SetKJYWRID(int value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetGQZRWYID(const QString &value) = 0;
    virtual void SetZRHTBH(const QString &value) = 0;
    virtual void SetSRFLX(int value) = 0;
    virtual void SetKJYWRBM(const QString &value) = 0;
    virtual void SetKJYWRMC(const QString &value) = 0;
    virtual void SetYGQCRFGX(int value) = 0;
    virtual void SetBZ(const QString &value) = 0;
};

struct IGQZR_TRANSFEREE_Items : virtual IItems {
    static constexpr char Guid[] = "{0E32C463-0CE8-4DFF-9CBA-BA8FDB792D2C}";

    virtual IGQZR_TRANSFEREE_Item *GetItem(int index) const = 0;
    virtual Ref<IGQZR_TRANSFEREE_Items> FilterByGQZRWYID(const QString &id) const = 0;
    virtual bool IsSameAs(const IGQZR_TRANSFEREE_Items *other) const = 0;
    virtual void Assign(const IGQZR_TRANSFEREE_Items *source) = 0;
};

// The transfer behind one income row (GQZRWYID is its WYID), with the company whose shares changed hands.
struct IGQZR_Item : virtual IBusinessObject {
    static constexpr char Guid[] = "{86188653-D6AD-4AA5-802D-4A6E3087C478}";

    virtual int KJYWRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString GQZRWYID() const = 0;
    virtual INsrItem *GetNsrItem() const = 0;
    virtual QString GH() const = 0;
    virtual QString XM() const = 0;
    virtual QString ZZLX() const = 0;
    virtual QString ZZHM() const = 0;
    virtual QString NSRSBH() const = 0;
    virtual int GQZRGRSDSSBLX() const = 0;
    virtual QString BTZQYKJYWRBM() const = 0;
    virtual QString BTZQYMC() const = 0;
    virtual QString BTZQYDJXH() const = 0;
    virtual Money BTZQYZCZB() const = 0;
    virtual QDate GQZRSJ() const = 0;
    virtual Money ZRSQYZMJZCJE() const = 0;
    virtual Money SSZB() const = 0;
    virtual Money ZBGJ() const = 0;
    virtual Money YYGJ() const = 0;
    virtual Money WFPLR() const = 0;
    virtual Money QTZCJE() const = 0;
    virtual Money YYGDZCDQYZRSJZCGYJZ() const = 0;
    virtual int Tag() const = 0;
    virtual IGQZR_TRANSFEROR_Items *GetTransferorItems() const = 0;
    virtual IGQZR_TRANSFEREE_Items *GetTransfereeItems() const = 0;
    virtual bool Verify(const QString &params, QString &message) const = 0;
    virtual Ref<IGQZR_Item> Clone() const = 0;
    virtual bool IsSameAs(const IGQZR_Item *other) const = 0;

    virtual void SetKJYWRID(int value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetGQZRWYID(const QString &value) = 0;
    virtual void SetNsrItem(INsrItem *person) = 0;
    virtual void SetGQZRGRSDSSBLX(int value) = 0;
    virtual void SetBTZQYKJYWRBM(const QString &value) = 0;
    virtual void SetBTZQYMC(const QString &value) = 0;
    virtual void SetBTZQYDJXH(const QString &value) = 0;
    virtual void SetBTZQYZCZB(Money value) = 0;
    virtual void SetGQZRSJ(const QDate &value) = 0;
    virtual void SetZRSQYZMJZCJE(Money value) = 0;
    virtual void SetSSZB(Money value) = 0;
    virtual void SetZBGJ(Money value) = 0;
    virtual void SetYYGJ(Money value) = 0;
    virtual void SetWFPLR(Money value) = 0;
    virtual void SetQTZCJE(Money value) = 0;
    virtual void SetYYGDZCDQYZRSJZCGYJZ(Money value) = 0;
    virtual void SetTag(int value) = 0;
    virtual void SetTransferorItems(IGQZR_TRANSFEROR_Items *items) = 0;
    virtual void SetTransfereeItems(IGQZR_TRANSFEREE_Items *items) = 0;
    virtual IGQZR_MXItems *GetMXItems() const = 0;
    virtual void SetMXItems(IGQZR_MXItems *items) = 0;
};

struct IGQZR_Items : virtual IItems {
    static constexpr char Guid[] = "{E08D1842-AE1C-4DA6-B749-909479EB0583}";

    virtual IGQZR_Item *GetItem(int index) const = 0;
    virtual int GetFillState() const = 0; // TFillState
    virtual IGQZR_Item *FindByGQZRWYID(const QString &id) const = 0;
    virtual int IndexOfGQZRWYID(const QString &id) const = 0;
    virtual int GetPersonCount() = 0;
};

// The month's schedule of share transfers.
struct IGQZRFB_Manager : virtual IBusinessObject {
    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual IGQZR_Items *GetGQZRItems() = 0;
    virtual IGQZR_Items *GetInvalidItems() = 0; // stored, but their income row no longer counts
    virtual bool GetCanDeclare() = 0;
    virtual bool Init(int month, IProgressView *progress) = 0; // reads again; yyyyMM, or 0 for the income month
    virtual Ref<IGQZR_Item> NewGQZRItem() = 0;
    virtual Ref<IGQZR_Items> NewGQZRItems() = 0;
    virtual Ref<IGQZR_TRANSFEROR_Item> NewTransferorItem() = 0;
    virtual Ref<IGQZR_TRANSFEREE_Item> NewTransfereeItem() = 0;
    virtual ResultCode SaveObject(IGQZR_Item *record, bool remove) = 0;
    virtual ResultCode SaveObjects(IGQZR_Items *records, bool remove, IProgressView *progress) = 0; // 1: some failed
    virtual ResultCode ExportObjects(IGQZR_Items *records, const QString &folder, int reserved,
                                     IProgressView *progress) = 0;
    virtual void Clear() = 0;
    virtual Ref<IGQZR_MXItem> NewMXItem() = 0;
    virtual bool CheckZfbjeYzx() = 0; // the sums agree with the income rows
};
