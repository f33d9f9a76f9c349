#pragma once

#include "IBusinessObject.h"

// What a list of persons or income rows is filtered by. Empty texts and -1 leave a field out.
struct IQueryCondition : virtual IBusinessObject {
    static constexpr char Guid[] = "{A60B6756-25DD-4012-8658-1EE92A04E926}";

    virtual QString GH() const = 0;
    virtual QString XM() const = 0;
    virtual QString ZZLX() const = 0;
    virtual QString ZZHM() const = 0;
    virtual QString GJ() const = 0;
    virtual QString Tag() const = 0;
    virtual bool PreciseQuery() const = 0;
    virtual int NSRZT() const = 0;
    virtual int SFCJLSGL() const = 0;
    virtual int SFGDTZZ() const = 0;
    virtual int SFGY() const = 0;
    virtual int ExtraFlag() const = 0;
    virtual int SFWJR() const = 0;
    virtual int XB() const = 0;
    virtual int AGE_Q() const = 0;
    virtual int AGE_Z() const = 0;
    virtual QString GH_Q() const = 0;
    virtual QString GH_Z() const = 0;

    virtual void SetGH(const QString &value) = 0;
    virtual void SetXM(const QString &value) = 0;
    virtual void SetZZLX(const QString &value) = 0;
    virtual void SetZZHM(const QString &value) = 0;
    virtual void SetGJ(const QString &value) = 0;
    virtual void SetTag(const QString &value) = 0;
    virtual void SetPreciseQuery(bool value) = 0;
    virtual void SetNSRZT(int value) = 0;
    virtual void SetSFCJLSGL(int value) = 0;
    virtual void SetSFGDTZZ(int value) = 0;
    virtual void SetSFGY(int value) = 0;
    virtual void SetExtraFlag(int value) = 0;
    virtual void SetSFWJR(int value) = 0;
    virtual void SetXB(int value) = 0;
    virtual void SetAGE_Q(int value) = 0;
    virtual void SetAGE_Z(int value) = 0;
    virtual void SetGH_Q(const QString &value) = 0;
    virtual void SetGH_Z(const QString &value) = 0;

    // Back to no filter at all; LBBH, the category, stays.
    virtual void Reset() = 0;
    virtual QString LBBH() const = 0;
    virtual void SetLBBH(const QString &value) = 0;
    virtual QString GXSJ_Q() const = 0;
    virtual void SetGXSJ_Q(const QString &value) = 0;
    virtual QString GXSJ_Z() const = 0;
    virtual void SetGXSJ_Z(const QString &value) = 0;
    virtual QString RZZT() const = 0;
    virtual QString SBZT() const = 0;
    virtual QString NSRSBH() const = 0;
    virtual int SBFS() const = 0;
    virtual void SetNSRSBH(const QString &value) = 0;
    virtual void SetRZZT(const QString &value) = 0;
    virtual void SetSBZT(const QString &value) = 0;
    virtual void SetSBFS(int value) = 0;
};
