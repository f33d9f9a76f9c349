#pragma once

#include "interfaces/frame/Interface.h"

struct ICustomerReqHeader;

// The head of a request or of a reply.
struct IHttpHead : virtual IInterface {
    static constexpr char Guid[] = "{22EF3F54-EA63-43F8-8D7E-41DDE022FA0A}";

    virtual QString ACTION_CODE() const = 0; // the business code
    virtual QString CPBM() const = 0;
    virtual QString CREATE_DATE() const = 0;
    virtual QString DATA() const = 0;
    virtual QString HAS_BODY() const = 0;
    virtual QString IS_COMPRESS() const = 0;
    virtual QString IS_CRYPT() const = 0;
    virtual QString NEWSBMM() const = 0;
    virtual QString RESERVE() const = 0;
    virtual QString RESUME() const = 0;
    virtual QString RESUME_BEGIN() const = 0;
    virtual QString SBMM() const = 0;
    virtual QString SENDER() const = 0;
    virtual QString SJJMFS() const = 0;
    virtual QString WYSBH() const = 0;
    virtual QString XJHZBZ() const = 0;
    virtual QString ZIPFILENAME() const = 0;
    virtual QString ZYXX() const = 0;
    virtual QString ZZDJXH() const = 0;
    virtual QString SBPCH() const = 0;
    virtual QString SWJGDM() const = 0;
    virtual void SetACTION_CODE(const QString &value) = 0;
    virtual void SetCPBM(const QString &value) = 0;
    virtual void SetCREATE_DATE(const QString &value) = 0;
    virtual void SetDATA(const QString &value) = 0;
    virtual void SetHAS_BODY(const QString &value) = 0;
    virtual void SetIS_COMPRESS(const QString &value) = 0;
    virtual void SetIS_CRYPT(const QString &value) = 0;
    virtual void SetNEWSBMM(const QString &value) = 0;
    virtual void SetRESERVE(const QString &value) = 0;
    virtual void SetRESUME(const QString &value) = 0;
    virtual void SetRESUME_BEGIN(const QString &value) = 0;
    virtual void SetSBMM(const QString &value) = 0;
    virtual void SetSENDER(const QString &value) = 0;
    virtual void SetSJJMFS(const QString &value) = 0;
    virtual void SetWYSBH(const QString &value) = 0;
    virtual void SetXJHZBZ(const QString &value) = 0;
    virtual void SetZIPFILENAME(const QString &value) = 0;
    virtual void SetZYXX(const QString &value) = 0;
    virtual void SetZZDJXH(const QString &value) = 0;
    virtual void SetSBPCH(const QString &value) = 0;
    virtual void SetSWJGDM(const QString &value) = 0;
    virtual QString VERSION() const = 0;
    virtual void SetVERSION(const QString &value) = 0;
    virtual QString DZBSZHH() const = 0;
    virtual void SetDZBSZHH(const QString &value) = 0;
    virtual QString CAXLH() const = 0;
    virtual void SetCAXLH(const QString &value) = 0;
    virtual QString ZFPCH() const = 0;
    virtual void SetZFPCH(const QString &value) = 0;
    virtual QString TAG() const = 0;
    virtual void SetTAG(const QString &value) = 0;
    virtual QString DJXHHZBZ() const = 0;
    virtual void SetDJXHHZBZ(const QString &value) = 0;
    virtual QString YBLSH() const = 0; // serial number of a submit-and-poll exchange
    virtual void SetYBLSH(const QString &value) = 0;
    virtual QString YBFK() const = 0; // "1" marks a submit-and-poll exchange
    virtual void SetYBFK(const QString &value) = 0;
    virtual int YBFKSJ() const = 0; // seconds between two polls
    virtual void SetYBFKSJ(int value) = 0;
    virtual int YBQQCS() const = 0; // number of requests, the submission included
    virtual void SetYBQQCS(int value) = 0;
    virtual QString JSONUrl() const = 0;
    virtual void SetJSONUrl(const QString &value) = 0;
    virtual QString JSONUrlFK() const = 0;
    virtual void SetJSONUrlFK(const QString &value) = 0;
    virtual QString SFPZ() const = 0;
    virtual void SetSFPZ(const QString &value) = 0;
    virtual ICustomerReqHeader *GethttpHeader() const = 0; // null until EnabledCustomerHttpHeader
    virtual bool EnabledCustomerHttpHeader() = 0;
    virtual QString GetRZXXDYNR() const = 0;
    virtual void SetRZXXDYNR(const QString &value) = 0;
};
