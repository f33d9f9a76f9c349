#pragma once

#include "IAchievementFilings.h"
#include "interfaces/frame/Money.h"

#include <QStringList>

// Somebody who got money for a technology achievement. The person always exists, blank as long as nobody is chosen.
struct IKRV_YHBA_KJCGZHXJJLBAItem : virtual IFilingRow {
    static constexpr char Guid[] = "{6202639A-0D3A-412E-8C4B-035B8C50AF29}";

    virtual QString XJJLQDSJ() const = 0; // day, as typed
    virtual Money XJJLJE() const = 0;
    virtual void SetXJJLQDSJ(const QString &value) = 0;
    virtual void SetXJJLJE(Money value) = 0;
};

// The filing of money that those got who made a technology achievement.
struct IKRV_YHBA_KJCGZHXJJLBASBInfo : virtual IFiling {
    static constexpr char Guid[] = "{74524203-FDF2-4FC2-92AB-64AA91797D3D}";

    virtual QString FZBM() const = 0;
    virtual QString GSJGWJMC() const = 0;
    virtual QString GSJGWJH() const = 0;
    virtual QString JSHTBH() const = 0;
    virtual QString JSHTDJJG() const = 0;
    virtual QString JSHTXMMC() const = 0;
    virtual QString KJCGLX() const = 0;
    virtual QString KJCGMC() const = 0;
    virtual QString KJCGZSBH() const = 0;
    virtual QString KJYWRLX() const = 0;
    virtual Money ZHSRE() const = 0; // income from the achievement, and its day as typed
    virtual QString ZHSRSJ() const = 0;
    virtual Money XJJLZE() const = 0; // sum of the rows
    virtual QString ZHFS() const = 0;
    virtual QString QT() const = 0;
    virtual void SetQT(const QString &value) = 0;
    virtual void SetFZBM(const QString &value) = 0;
    virtual void SetGSJGWJMC(const QString &value) = 0;
    virtual void SetGSJGWJH(const QString &value) = 0;
    virtual void SetJSHTBH(const QString &value) = 0;
    virtual void SetJSHTDJJG(const QString &value) = 0;
    virtual void SetJSHTXMMC(const QString &value) = 0;
    virtual void SetKJCGLX(const QString &value) = 0;
    virtual void SetKJCGMC(const QString &value) = 0;
    virtual void SetKJCGZSBH(const QString &value) = 0;
    virtual void SetKJYWRLX(const QString &value) = 0;
    virtual void SetZHSRE(Money value) = 0;
    virtual void SetZHSRSJ(const QString &value) = 0;
    virtual void SetZHFS(const QString &value) = 0;
};

// A code and its caption convert back to each other, an empty one to an empty one.
struct IKRV_YHBA_KJCGZHXJJLBAManager : virtual IAchievementFilings {
    static constexpr char Guid[] = "{7F3DF358-E2C7-4BFC-8CB3-B552444524A4}";

    virtual QStringList GetKJCGLXNames() = 0;
    virtual QStringList GetZHFSNames() = 0;
    virtual Ref<IKRV_YHBA_KJCGZHXJJLBAItem> NewItem() = 0;
    virtual QString GetZHFSName(const QString &code) = 0;
    virtual QString GetZHFSCode(const QString &name) = 0;
    virtual QString GetKJCGLXName(const QString &code) = 0;
    virtual QString GetKJCGLXCode(const QString &name) = 0;
    virtual QString GetKJYWRLXName(const QString &code) = 0; // "01" to "04", "99"
};
