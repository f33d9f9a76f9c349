#pragma once

#include "IAchievementFilings.h"
#include "interfaces/frame/Money.h"

// Somebody who was awarded shares for a technology achievement.
struct IKRV_YHBA_KJCGBAHJRYItem : virtual IFilingRow {
    static constexpr char Guid[] = "{7348BA40-0E5A-4C72-928D-FB7C7805E7B5}";

    virtual QString CZBL() const = 0; // part of the capital, a fraction with six decimals
    virtual Money GFSL() const = 0; // shares
    virtual Money HJJE() const = 0; // amount
    virtual QDate HJSJ() const = 0; // day
    virtual QString SJDWMC() const = 0; // whose shares they are
    virtual QString ZW() const = 0; // position
    virtual void SetCZBL(const QString &value) = 0;
    virtual void SetGFSL(Money value) = 0;
    virtual void SetHJJE(Money value) = 0;
    virtual void SetHJSJ(const QDate &value) = 0;
    virtual void SetSJDWMC(const QString &value) = 0;
    virtual void SetZW(const QString &value) = 0;
};

struct IKRV_YHBA_KJCGBAJBQKItem : virtual IFilingRow {
    virtual QString JBQKSM() const = 0; // description
    virtual QString KJCGMC() const = 0; // name of the achievement
    virtual void SetJBQKSM(const QString &value) = 0;
    virtual void SetKJCGMC(const QString &value) = 0;
};

// The filing of a technology achievement that was turned into shares for those who made it. Its lists are "HJRY", the
// persons, and "JBQK", the achievements.
struct IKRV_YHBA_KJCGBASBInfo : virtual IFiling {
    static constexpr char Guid[] = "{76DFDACD-FDA8-48D5-A6E0-A81EAF4BA0E6}";

    virtual QString LXDH() const = 0;
    virtual QString DZ() const = 0;
    virtual QString LXR() const = 0;
    virtual void SetLXDH(const QString &value) = 0;
    virtual void SetDZ(const QString &value) = 0;
    virtual void SetLXR(const QString &value) = 0;
};

struct IKRV_YHBA_KJCGBAManager : virtual IAchievementFilings {
    static constexpr char Guid[] = "{CB2327EF-60A9-48EA-9DB1-479B3A6A4FF8}";

    virtual Ref<IKRV_YHBA_KJCGBAJBQKItem> NewJBQKItem() = 0;
    virtual Ref<IKRV_YHBA_KJCGBAHJRYItem> NewHJRYItem() = 0;
};
