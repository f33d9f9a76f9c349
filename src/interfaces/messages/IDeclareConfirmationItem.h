#pragma once

#include "interfaces/frame/IBusinessObject.h"

#include <QDate>

// A person who has to agree before the employer may declare for them, with the state of the invitation
// (a code of the dictionary "邀请确认状态").
struct IDeclareConfirmationItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{60F5AF57-B9BA-44A3-8D02-784A178676EE}";

    virtual QString ZRRDAH() const = 0;
    virtual QString GH() const = 0;
    virtual QString XM() const = 0;
    virtual QString ZZLX() const = 0;
    virtual QString ZZHM() const = 0;
    virtual QString GJDQ() const = 0;
    virtual QString QRSJ() const = 0;
    virtual QString SSSJ() const = 0;
    virtual QString QRZT() const = 0;
    virtual QString NSRID() const = 0;
    virtual QString XM_PY() const = 0; // follows the name
    virtual void SetZRRDAH(const QString &value) = 0;
    virtual void SetGH(const QString &value) = 0;
    virtual void SetXM(const QString &value) = 0;
    virtual void SetZZLX(const QString &value) = 0;
    virtual void SetZZHM(const QString &value) = 0;
    virtual void SetGJDQ(const QString &value) = 0;
    virtual void SetQRSJ(const QString &value) = 0;
    virtual void SetSSSJ(const QString &value) = 0;
    virtual void SetQRZT(const QString &value) = 0;
    virtual void SetNSRID(const QString &value) = 0;
    virtual QString SSHFSJ() const = 0;
    virtual void SetSSHFSJ(const QString &value) = 0;
    virtual QDate SXRQ() const = 0; // from when an agreement counts that was given already; else invalid
    virtual void SetSXRQ(const QDate &value) = 0;
};
