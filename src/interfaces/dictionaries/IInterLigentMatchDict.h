#pragma once

#include "IMatchDictItem.h"

// Finds the field that a column of a spreadsheet belongs to, and remembers what the user chose.
struct IInterLigentMatchDict : virtual IInterface {
    static constexpr char Guid[] = "{A9433761-7066-42B9-940B-B616EB986E2C}";

    virtual bool LoadFromFile(const QString &path) = 0; // false when the file does not exist
    virtual ResultCode SetMatchSection(const QString &section) = 0; // reads the user's choices kept under that name
    virtual IMatchDictItem *GetItem(int index) const = 0;
    virtual IMatchDictItem *Match(const QString &caption) = 0; // null when no field has such a caption
    virtual int GetCount() const = 0;
    virtual void Clear() = 0;
    virtual void Save() = 0;
    virtual void SetMatch(const QString &caption, const QString &fieldName, const QString &newCaption) = 0;
    virtual IMatchDictItem *FindByFieldName(const QString &fieldName) const = 0;
    virtual QString GetAllCaptions() const = 0; // one a line
    virtual void UpdateDict() = 0; // writes names and base captions back into the file
};
