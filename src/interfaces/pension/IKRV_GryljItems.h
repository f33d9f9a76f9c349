#pragma once

#include "IKRV_GryljItem.h"
#include "interfaces/frame/IItems.h"

// A list of pension records; it also offers ISortIntf, which knows the columns of the person too.
struct IKRV_GryljItems : virtual IItems {
    static constexpr char Guid[] = "{03AA4F85-AFD1-4197-A49A-F8A3387F6869}";

    virtual IKRV_GryljItem *GetItem(int index) const = 0; // null outside the list
    virtual int AddItem(IKRV_GryljItem *item) = 0; // its index
    virtual ResultCode AddItems(const IKRV_GryljItems *items) = 0; // 0, or -1
    virtual void Insert(int index, IKRV_GryljItem *item) = 0;
    virtual int Remove(const IKRV_GryljItem *item) = 0; // where it stood, -1 when absent
    virtual int IndexOf(const IKRV_GryljItem *item) const = 0; // -1 when absent, as in the next two
    virtual int IndexOfSdyfNsr(const QString &sdyf, const QString &nsrid) const = 0;
    virtual int IndexOfPZBM(const QString &nsrid, const QString &pzbm) const = 0; // through a hash
    // Null when absent.
    virtual IKRV_GryljItem *FindBySdyfNsr(const QString &sdyf, const QString &nsrid) const = 0;
    virtual IKRV_GryljItem *FindBySdyfZrrdah(const QString &sdyf, const QString &zrrdah) const = 0;
    virtual IKRV_GryljItem *FindByCJLSH(const QString &cjlsh) const = 0;
};
