#pragma once

#include "INsrItem.h"
#include "interfaces/frame/IItems.h"

// A list of persons. Look-ups go through hashes that follow every change of the list and of its persons' keys; of
// several equal ones the last counts.
struct INsrItems : virtual IItems {
    static constexpr char Guid[] = "{6098BC96-829C-43A9-8BEA-EE8616A5F162}";

    virtual INsrItem *GetNsrItem(int index) const = 0; // null outside the list
    virtual int IndexOfNSRID(const QString &nsrid) const = 0; // -1 when absent
    virtual int IndexOfCertificate(const QString &zzlx, const QString &zzhm) const = 0; // in any letter case
    virtual int AddNsrItem(INsrItem *item) = 0; // its index
    virtual void Assign(const INsrItems *source) = 0; // the same persons in the same order
    virtual INsrItem *FindByNSRID(const QString &nsrid) const = 0; // null when absent, as in the next two
    virtual INsrItem *FindByCertificate(const QString &zzlx, const QString &zzhm) const = 0;
    virtual INsrItem *FindByArchiveNo(const QString &zrrdzdah) const = 0; // by a former number too
    virtual int RemoveNsrItem(INsrItem *item) = 0; // where it stood, found by its NSRID; -1 when absent
    virtual void SortByProp(const QString &property, bool ascending) = 0;
    // Puts saved persons in the place of their older records; 0 when one of them is new to the list, which then
    // stays as it was.
    virtual ResultCode MergeSaved(const INsrItems *rows) = 0;
};
