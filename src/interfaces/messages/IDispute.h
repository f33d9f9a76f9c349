#pragma once

#include "interfaces/frame/IBusinessObject.h"

// An appeal of a person against what the company declared, with the company's answer. Times are texts
// "yyyy-MM-dd hh:mm:ss", days "yyyy-MM-dd".
struct IDispute : virtual IBusinessObject {
    static constexpr char Guid[] = "{26867BC3-F6C0-4BD3-BA5A-21007493667F}";

    virtual int KJYWRID() const = 0;
    virtual qint64 XXID() const = 0; // of the message
    virtual QString zyssxh() const = 0; // the number of the appeal
    virtual QString sssxDm() const = 0; // 10 an income, 30 the employment
    virtual QString sslxMc() const = 0;
    virtual QString xqfkrq() const = 0; // until when the company may answer
    virtual QString ssrXm() const = 0;
    virtual QString ssrSfzjlxMc() const = 0;
    virtual QString ssrSfzjhm() const = 0;
    virtual QString ssrq() const = 0;
    virtual QString bcsm() const = 0; // what the person adds
    virtual QString ssztDm() const = 0; // 20 open, 60 closed, 80 withdrawn
    virtual QString fksm() const = 0; // the company's answer
    virtual QString fkrxm() const = 0; // who gives it
    virtual QString fkrlxdh() const = 0;
    virtual QString fkrq() const = 0;
    virtual QString
    ssmxlb() const = 0; // the incomes, a JSON array with ssmxxh, sbrq, sdxmMc, skssq, sre, czbz (Y, N or open)
    virtual bool ExistMX() const = 0; // there are such incomes
    virtual bool Sffk() const = 0; // it has been answered
    virtual QString Swjgdm() const = 0; // the tax office
    virtual void SetKJYWRID(int value) = 0;
    virtual void SetXXID(qint64 value) = 0;
    virtual void Setzyssxh(const QString &value) = 0;
    virtual void SetsssxDm(const QString &value) = 0;
    virtual void SetsslxMc(const QString &value) = 0;
    virtual void Setxqfkrq(const QString &value) = 0;
    virtual void SetssrXm(const QString &value) = 0;
    virtual void SetssrSfzjlxMc(const QString &value) = 0;
    virtual void SetssrSfzjhm(const QString &value) = 0;
    virtual void Setssrq(const QString &value) = 0;
    virtual void Setbcsm(const QString &value) = 0;
    virtual void SetssztDm(const QString &value) = 0;
    virtual void Setfksm(const QString &value) = 0;
    virtual void Setfkrxm(const QString &value) = 0;
    virtual void Setfkrlxdh(const QString &value) = 0;
    virtual void Setfkrq(const QString &value) = 0;
    virtual void Setssmxlb(const QString &value) = 0;
    virtual void SetExistMX(bool value) = 0;
    virtual void SetSffk(bool value) = 0;
    virtual void SetSwjgdm(const QString &value) = 0;
    virtual int DataOrigin() const = 0; // 0 from the database, 1 from the authority
    virtual void SetDataOrigin(int value) = 0;
    virtual QString lzrq() const = 0; // when the person left, or empty
    virtual void Setlzrq(const QString &value) = 0;
    virtual QString Zmcllb() const = 0; // proofs, a JSON array with fileName and fileBytes
    virtual void SetZmcllb(const QString &value) = 0;
    virtual QString FxmxXh() const = 0; // of the request for feedback
    virtual void SetFxmxXh(const QString &value) = 0;
    virtual QString PcXh() const = 0; // likewise
    virtual void SetPcXh(const QString &value) = 0;
    virtual QString CzclJg() const = 0; // Y works here, N has left
    virtual void SetCzclJg(const QString &value) = 0;
    virtual QString SsrZrrDah() const = 0; // the person's archive number
    virtual void SetSsrZrrDah(const QString &value) = 0;
};
