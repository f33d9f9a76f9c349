#pragma once

#include "IKjywrInfo.h"
#include "interfaces/frame/IItems.h"

// Company records in order. Codes are compared in any letter case; of several matches the first counts.
struct IKjywrInfos : virtual IItems {
    static constexpr char Guid[] = "{05856CE9-1A45-47B5-8A97-F050A576687E}";

    virtual int Count() const = 0;
    virtual int TempCount() const = 0; // how many are temporary
    virtual IKjywrInfo *FindByCode(const QString &kjywrbm) const = 0;
    virtual IKjywrInfo *FindByKey(int kjywrid) const = 0;
    virtual IKjywrInfo *Item(int index) const = 0;
    virtual void ReplaceByCode(const QString &kjywrbm, IKjywrInfo *company) = 0;
    virtual void ReplaceByKey(int kjywrid, IKjywrInfo *company) = 0;
    virtual void PutItem(int index, IKjywrInfo *company) = 0;
    virtual IKjywrInfo *First() const = 0;
    virtual int IndexOf(const IKjywrInfo *company) const = 0;
    virtual void Insert(int index, IKjywrInfo *company) = 0;
    virtual IKjywrInfo *Last() const = 0;
    virtual int Remove(IKjywrInfo *company) = 0; // the former index, -1 when absent
    virtual void ClearItems() = 0;
    virtual void DeleteItem(int index) = 0;
    virtual int AddItem(IKjywrInfo *company) = 0;
    virtual int IndexOfKey(int kjywrid) const = 0;
    virtual int IndexOfCode(const QString &kjywrbm) const = 0;
};
