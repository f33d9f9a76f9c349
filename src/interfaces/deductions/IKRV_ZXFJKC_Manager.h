#pragma once

#include "IKRV_ZXFJKC_SBZB.h"

// Makes and loads the headers of one group of deductions.
struct IKRV_ZXFJKC_Manager : virtual IBusinessObject {
    static constexpr char Guid[] = "{19180EF5-FAD3-4307-ADE2-D5F48ED5B8AC}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IKRV_ZXFJKC_SBZB> NewHeader() = 0;
    virtual Ref<IKRV_ZXFJKC_SBMXB> NewDetail() = 0;
    // The person's stored header with its rows, those marked deleted too; null when there is none. 0 or -1.
    virtual ResultCode LoadHeader(const QString &year, INsrItem *person, Ref<IKRV_ZXFJKC_SBZB> &header) = 0;
};

struct IKRV_ZXFJKC_ZNJYManager : virtual IKRV_ZXFJKC_Manager {
    static constexpr char Guid[] = "{3DD7E16E-C286-4042-ACC7-2B0DD6837A58}";
};

struct IKRV_ZXFJKC_YYZHManager : virtual IKRV_ZXFJKC_Manager {
    static constexpr char Guid[] = "{53D704CB-CCB5-4E5F-A7F5-7337211937C6}";
};

struct IKRV_ZXFJKC_ZFZJZCManager : virtual IKRV_ZXFJKC_Manager {
    static constexpr char Guid[] = "{95064B33-6F77-48B8-8036-34FBFDFEAB3A}";
};

struct IKRV_ZXFJKC_ZFDKZCManager : virtual IKRV_ZXFJKC_Manager {
    static constexpr char Guid[] = "{38E612DA-D11A-4976-9B68-16BA6F0A4BBF}";

    // Whether somebody may stand in a loan record as the taxpayer's spouse. 0 or -1.
    virtual ResultCode CheckLoanSpouse(const QString &year, INsrItem *person, const QString &zzlx,
                                       const QString &zzhm) = 0;
};

struct IKRV_ZXFJKC_SYLRManager : virtual IKRV_ZXFJKC_Manager {
    static constexpr char Guid[] = "{552B0700-A3C3-4851-BD22-EBD594742B98}";

    virtual Ref<IKRV_ZXFJKC_SBMXB> NewCoSupporter() = 0;
    virtual Money GetMonthlyLimit(const QString &year) = 0; // of an only child
};

struct IKRV_ZXFJKC_JXJYManager : virtual IKRV_ZXFJKC_Manager {
    static constexpr char Guid[] = "{115967F1-9EC4-402D-A6C2-CBF759D81511}";

    virtual Ref<IKRV_ZXFJKC_SBMXB> NewJXJYDetail(int kind) = 0; // 0 studies for a degree, 1 qualification
    // Whether 会计从业资格, a qualification that was given up, still counts.
    virtual bool IsCertificateAccepted(const QString &year) = 0;
};

struct IKRV_ZXFJKC_DBYLManager : virtual IKRV_ZXFJKC_Manager {
    static constexpr char Guid[] = "{CF16BB0F-AF83-484A-86FD-B0ACDDA3EE57}";
};
