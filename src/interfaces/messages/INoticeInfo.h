#pragma once

#include "interfaces/frame/IBusinessObject.h"

#include <QDateTime>

// A message of the tax authority. Times are texts "yyyy-MM-dd hh:mm:ss".
struct INoticeInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{1C54536A-CFB9-4B08-A6FC-663CA6C1B471}";

    virtual int KJYWRID() const = 0;
    virtual qint64 ID() const = 0;
    virtual QString BT() const = 0;
    virtual QString LX() const = 0; // as XXLX
    virtual QString NR() const = 0;
    virtual QString YXQQ() const = 0;
    virtual QString YXQZ() const = 0;
    virtual QString FBGXSJ() const = 0;
    virtual int DJS() const = 0;
    virtual int SFTC() const = 0;
    virtual QString CREATETIME() const = 0;
    virtual int ISREAD() const = 0;
    virtual QString READTIME() const = 0;
    virtual QString QUERYSERVERTIME() const = 0;
    virtual QString YWKZZD() const = 0; // a JSON text that depends on the type
    virtual QString XXLX() const = 0; // TZGG, FXTS, ZYSS, ZYSSFX, XSXZ, QYSDSHC or QYSDSXSXZ
    virtual void SetKJYWRID(int value) = 0;
    virtual void SetID(qint64 value) = 0;
    virtual void SetBT(const QString &value) = 0;
    virtual void SetLX(const QString &value) = 0;
    virtual void SetNR(const QString &value) = 0;
    virtual void SetYXQQ(const QString &value) = 0;
    virtual void SetYXQZ(const QString &value) = 0;
    virtual void SetFBGXSJ(const QString &value) = 0;
    virtual void SetDJS(int value) = 0;
    virtual void SetSFTC(int value) = 0;
    virtual void SetCREATETIME(const QString &value) = 0;
    virtual void SetISREAD(int value) = 0;
    virtual void SetREADTIME(const QString &value) = 0;
    virtual void SetQUERYSERVERTIME(const QString &value) = 0;
    virtual void SetYWKZZD(const QString &value) = 0;
    virtual void SetXXLX(const QString &value) = 0;
    virtual QString FUBT() const = 0;
    virtual void SetFUBT(const QString &value) = 0;
};

struct INoticeInfos : virtual IInterface {
    static constexpr char Guid[] = "{C6CE98AD-016E-4A98-AEFA-AFFF5012FD67}";

    virtual INoticeInfo *Get(int index) const = 0; // null outside the list
    virtual void Put(int index, INoticeInfo *info) = 0;
    virtual void Clear() = 0;
    virtual int Count() const = 0;
    virtual int Add(INoticeInfo *info) = 0;
    virtual int Remove(INoticeInfo *info) = 0; // where it stood; -1 when absent
    virtual INoticeInfo *GetLatest() const = 0; // null for an empty list
    virtual int IndexOfID(qint64 id) const = 0; // -1 when absent
};

// Which messages to load: an empty text, or false, leaves a condition out.
struct INoticeQuery : virtual IBusinessObject {
    static constexpr char Guid[] = "{8A9AA981-E55B-4315-9549-6F587196F4D1}";

    virtual QString SFTC() const = 0;
    virtual QString ISREAD() const = 0;
    virtual bool CheckYXQ() const = 0;
    virtual QString YXQQSort() const = 0;
    virtual QString XXLX() const = 0;
    virtual QString XXBT() const = 0; // a part of the title
    virtual QDateTime FSSJ() const = 0;
    virtual bool CheckFSSJ() const = 0; // of the month of FSSJ only
    virtual void SetISREAD(const QString &value) = 0;
    virtual void SetSFTC(const QString &value) = 0;
    virtual void SetCheckYXQ(bool value) = 0;
    virtual void SetYXQQSort(const QString &value) = 0;
    virtual void SetXXLX(const QString &value) = 0;
    virtual void SetXXBT(const QString &value) = 0;
    virtual void SetFSSJ(const QDateTime &value) = 0;
    virtual void SetCheckFSSJ(bool value) = 0;
    virtual QString XXLXList() const = 0; // separated by ";", in place of XXLX
    virtual void SetXXLXList(const QString &value) = 0;
};
