#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

#include <QDateTime>

// What can be done with a declaration now.
enum TDeclareAction {
    daDeclare = 1,
    daFeedback = 2,
    daCancel = 4,
    daPay = 8,
    daStartAmend = 16,
    daRevokeAmend = 32,
    daNull = 64, // never set
};
Q_DECLARE_FLAGS(TDeclareActions, TDeclareAction)
Q_DECLARE_OPERATORS_FOR_FLAGS(TDeclareActions)

// What the numbers of a declaration mean: its kind (SBLX), sending (SBBZ), answer (SBFKBZ), voiding (ZFBZ) and
// payment (KKFKBZ).
enum TDeclareType { dtNormal = 0, dtAmendment = 1 };
enum TDeclareSending { dsNew = 0, dsOpen = 1, dsSent = 2 }; // open: totalled or tried, but not with the tax authority
enum TDeclareFeedback { fsNone = 0, fsAccepted = 3, fsFailed = 4, fsInProgress = 5 };
enum TDeclareVoiding { vsNone = -2, vsStarted = -1, vsRefused = 0, vsVoided = 1, vsInProgress = 2 };
enum TDeclarePayment {
#define PAYMENT_STATE(name, number, ...) name = number,
#include "PaymentStates.def"
#undef PAYMENT_STATE
};

// How the rows that a month has here stand to those that the tax authority has of it.
enum TRowsHere {
    rhDeclared, // the same, or nothing is declared
    rhElsewhere, // another computer or an office has declared others
    rhChanged, // changed since they were declared: only an amendment tells of it
};

// One declaration of a company's month. Every kind of income has its own records of this form.
struct IKRV_DeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{826FF7ED-F212-4BA9-8674-138896FFA500}";

    virtual QString WYSBH() const = 0;
    virtual QString GetBBLB() const = 0; // the report kind, SB0702 for classified income
    virtual int KJYWRID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString KJYF() const = 0;
    virtual int SBRS() const = 0;
    virtual int SBRC() const = 0;
    virtual int SBCS() const = 0;
    virtual int SBBZ() const = 0;
    virtual int ZFBZ() const = 0;
    virtual QDateTime SBSJ() const = 0;
    virtual QDateTime FKSJ() const = 0;
    virtual int SBLX() const = 0;
    virtual Money SRE() const = 0;
    virtual Money YNSE() const = 0;
    virtual Money YINGKJSE() const = 0;
    virtual Money YKJSE() const = 0;
    virtual Money YBTSE() const = 0;
    virtual int SBFKBZ() const = 0;
    virtual QString SBFKXX() const = 0;
    virtual int KKFKBZ() const = 0;
    virtual QString KKFKXX() const = 0;
    virtual QString ZFPCH() const = 0;
    virtual QString YZPZXH() const = 0;
    virtual TDeclareActions GetDeclareActions() const = 0;
    virtual QString GetStateCaption() const = 0;
    virtual QString YHDZSPHM() const = 0;
    virtual QString MD5BM() const = 0;

    virtual void SetWYSBH(const QString &value) = 0;
    virtual void SetKJYWRID(int value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetKJYF(const QString &value) = 0;
    virtual void SetSBRS(int value) = 0;
    virtual void SetSBRC(int value) = 0;
    virtual void SetSBCS(int value) = 0;
    virtual void SetSBBZ(int value) = 0;
    virtual void SetZFBZ(int value) = 0;
    virtual void SetSBSJ(const QDateTime &value) = 0;
    virtual void SetFKSJ(const QDateTime &value) = 0;
    virtual void SetSBLX(int value) = 0;
    virtual void SetSRE(Money value) = 0;
    virtual void SetYNSE(Money value) = 0;
    virtual void SetYINGKJSE(Money value) = 0;
    virtual void SetYKJSE(Money value) = 0;
    virtual void SetYBTSE(Money value) = 0;
    virtual void SetSBFKBZ(int value) = 0;
    virtual void SetSBFKXX(const QString &value) = 0;
    virtual void SetKKFKBZ(int value) = 0;
    virtual void SetKKFKXX(const QString &value) = 0;
    virtual void SetZFPCH(const QString &value) = 0;
    virtual void SetYZPZXH(const QString &value) = 0;
    virtual void SetYHDZSPHM(const QString &value) = 0;
    virtual void SetMD5BM(const QString &value) = 0;

    virtual QString SBLSH() const = 0;
    virtual void SetSBLSH(const QString &value) = 0;
    virtual QString YBLSH() const = 0;
    virtual QString SBXH() const = 0;
    virtual QString YSBLSH() const = 0;
    virtual int SYBZ() const = 0;
    virtual void SetYBLSH(const QString &value) = 0;
    virtual void SetSBXH(const QString &value) = 0;
    virtual void SetYSBLSH(const QString &value) = 0;
    virtual void SetSYBZ(int value) = 0;
    virtual int QDSY() const = 0;
    virtual void SetQDSY(int value) = 0;

    bool IsAmending() const { return SBLX() == dtAmendment && SBBZ() != dsSent; } // it isn't with the tax authority yet
    bool IsAccepted() const { return SBBZ() == dsSent && SBFKBZ() == fsAccepted && ZFBZ() != vsVoided; }
    virtual TRowsHere RowsHere() const = 0; // as the tax authority last said
    virtual void SetRowsHere(TRowsHere value) = 0; // what its numbers don't tell
};

struct IKRV_DeclareInfos : virtual IItems {
    static constexpr char Guid[] = "{213F6F10-AD07-499B-AAA4-2C4EE24EA657}";
};
