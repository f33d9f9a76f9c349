#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"

struct IErrorInfo;
struct INsrItem;
struct IProgressView;

// Whether 60,000 are deducted at once from a person's wages of the year.
struct IKRV_YKYJ_Jcfy6wItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{8DB3B25D-7868-47AC-80FB-12A7F66A4E6B}";

    virtual QString GetKey() const = 0; // NSRID
    virtual INsrItem *GetNsr() const = 0; // null when the person left the register
    virtual int GetSFKC() const = 0; // 1 yes, 0 no
    virtual void SetNSRID(const QString &value) = 0;
    virtual void SetSFKC(int value) = 0;
    virtual Ref<IKRV_YKYJ_Jcfy6wItem> Clone() const = 0;
    virtual bool SameAs(const IKRV_YKYJ_Jcfy6wItem *other) const = 0;
};

struct IKRV_YKYJ_Jcfy6wItems : virtual IItems {
    static constexpr char Guid[] = "{ADAB4636-D62F-4988-B2DE-10155DEEE5D4}";

    virtual IKRV_YKYJ_Jcfy6wItem *GetItem(int index) const = 0;
    virtual IKRV_YKYJ_Jcfy6wItem *FindByKey(const QString &nsrid) const = 0;
    virtual void Sort(const QString &propName, bool ascending) = 0; // an empty name changes nothing
};

// The yearly list of persons from whose wages 60,000 are deducted at once. Integer results are 0, or -1 with the
// reason in the error info. Lists that come in are filled anew.
struct IYKYJ_KC6WManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{F557F2B1-8929-4103-BB5D-7E266D4EBECB}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IKRV_YKYJ_Jcfy6wItem> NewJcfyItem() = 0;
    virtual Ref<IKRV_YKYJ_Jcfy6wItems> NewJcfyItems() = 0;
    // Why a person can't be on the list by what the register says; empty when he can.
    virtual QString WhyNot(const INsrItem &person) = 0;
    virtual ResultCode LoadConfirmList(Ref<IKRV_YKYJ_Jcfy6wItems> &items,
                                       IProgressView *progress) = 0; // what is stored
    // Who qualifies by the rows of last year. Nothing is stored.
    virtual ResultCode StatLocalList(Ref<IKRV_YKYJ_Jcfy6wItems> &items, IProgressView *progress) = 0;
    // The tax authority's list, which replaces what is stored.
    virtual ResultCode FetchRemoteList(Ref<IKRV_YKYJ_Jcfy6wItems> &items, IProgressView *progress) = 0;
    // Sends the items and stores those that were accepted; refused ones come back.
    virtual ResultCode SaveConfirmList(IKRV_YKYJ_Jcfy6wItems *items, Ref<IKRV_YKYJ_Jcfy6wItems> &refused,
                                       IProgressView *progress) = 0;
    virtual ResultCode DownloadTemplate(const QString &fileName, IProgressView *progress) = 0;
    // Reads a workbook and confirms its persons; these come back, also beside a failure.
    virtual ResultCode ImportList(Ref<IKRV_YKYJ_Jcfy6wItems> &items, const QString &fileName,
                                  IProgressView *progress) = 0;
    virtual ResultCode ExportList(IKRV_YKYJ_Jcfy6wItems *items, const QString &fileName, IProgressView *progress) = 0;
    // 0: take the local statistics, 3: the tax authority's list, -1: failure.
    virtual ResultCode QueryArchiveFlag() = 0;
    virtual int CheckLastYearData(bool &complete, IProgressView *progress) = 0; // rows in all of its months
    virtual ResultCode LoadCompliantList(Ref<IKRV_YKYJ_Jcfy6wItems> &items,
                                         IProgressView *progress) = 0; // not confirmed yet
    // Confirmed persons who don't qualify; they are taken out of what is stored.
    virtual ResultCode LoadNonCompliantList(Ref<IKRV_YKYJ_Jcfy6wItems> &items, IProgressView *progress) = 0;
};
