#pragma once

#include "interfaces/frame/Interface.h"

// A field of an import with the captions it is known by, the last one that the user chose among them.
struct IMatchDictItem : virtual IInterface {
    static constexpr char Guid[] = "{54A9568C-03F2-47DE-A9AB-0E4F0471C272}";

    virtual QString GetBaseCaption() const = 0;
    virtual QString GetExCaptions() const = 0; // one a line, each ended by CR LF
    virtual QString GetFieldName() const = 0;
    virtual QString GetMatchedCaption() const = 0;
    virtual void SetBaseCaption(const QString &caption) = 0;
    virtual void SetFieldName(const QString &name) = 0;
    virtual void SetMatchedCaption(const QString &caption) = 0;
    virtual int IndexOfExCaption(const QString &caption) const = 0;
    virtual int AddExCaption(const QString &caption) = 0;
    virtual int GetMatchKind() const = 0; // how the last match found it: 1 user, 2 base, 3 further, 4 part; 0 never
    virtual void SetMatchKind(int kind) = 0;
};
