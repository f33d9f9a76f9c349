#pragma once

#include "Columns.h"

struct IErrorInfo;
struct IProgressView;

enum TBusinessReport { brAdvance = 1, brAnnual = 2 }; // BBLB
enum TBusinessState { bsOpen = 1, bsSent = 2, bsDeclared = 4 }; // SBZT

// What became of one investor's declaration of a period. SBLX 1 marks a correction, SBCS counts them; SBXH is the
// declaration's number at the authority.
struct ISCJYDeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{BED076B4-6D9C-4D66-B58C-B373C0FB5B84}";

    SCJY_SBZB_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

struct ISCJYDeclareInfos : virtual IItems {
    static constexpr char Guid[] = "{90161BF2-2D39-4C50-BCD1-C6E81483C4A0}";

    virtual ISCJYDeclareInfo *GetItem(int index) const = 0;
    virtual ISCJYDeclareInfo *FindByNSRID(const QString &nsrid) const = 0; // null when absent
};

// Which records are meant; an empty member, or 0, leaves it out.
struct ISCJYDeclareCondition : virtual IBusinessObject {
    VALUE_ACCESS(int, BBLB)
    VALUE_ACCESS(QString, NSRID)
    VALUE_ACCESS(QString, SKSSQQ)
    VALUE_ACCESS(QString, SKSSQZ)
};

// The records of the current company. Results are 0, or -1 with the reason in the error info. Everything runs inside
// the caller's transaction.
struct ISCJYDecFeedManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{886C5BEB-008C-43D5-B5D3-0E7A17B5A6F6}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<ISCJYDeclareCondition> NewCondition() = 0;
    virtual Ref<ISCJYDeclareInfo> NewDeclareInfo() = 0;
    virtual Ref<ISCJYDeclareInfos> NewDeclareInfos() = 0;
    virtual ResultCode QueryDeclareInfos(Ref<ISCJYDeclareInfos> &items, ISCJYDeclareCondition *condition) = 0;
    virtual ResultCode SaveDeclareInfos(ISCJYDeclareInfos *items) = 0; // each whole, in place of the one with its key
    virtual ResultCode DeleteDeclareInfos(ISCJYDeclareInfos *items) = 0; // what is gone already doesn't matter
    // True when the investor has declared a later period of that year, which credits this one's tax: ask the user.
    virtual bool CanStartCorrection(ISCJYDeclareInfo *record, IProgressView *progress) = 0;
    virtual QString GetBBLBName(int code) = 0;
    virtual QString GetSBLXName(int code) = 0;
    virtual QString GetSBZTName(int code) = 0;
    // Of each company the advance declaration for the last period that has ended, if there is one. It is as far as that
    // of the slowest investor.
    virtual ResultCode QueryCompanyStates(Ref<ISCJYDeclareInfos> &items, IProgressView *progress) = 0;
};
