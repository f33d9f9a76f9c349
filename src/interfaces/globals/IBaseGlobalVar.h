#pragma once

#include "interfaces/frame/IBusinessObject.h"

#include <functional>

struct IErrorInfo;

struct PropertyChange {
    QString name;
    QString newText;
    QString oldText;
};

// A shared object whose properties change in batches. Subscribers hear of a batch before its values
// land in the object. A property set outside a batch is a batch of its own.
struct IBaseGlobalVar : virtual IBusinessObject {
    static constexpr char Guid[] = "{C37BA75E-5542-4640-9DF1-A5D237A07273}";
    using ChangeNotify = std::function<void(const QList<PropertyChange> &changes)>;

    virtual IErrorInfo *GetErrorInfo() const = 0;
    virtual ResultCode Init(const QString &parameters, int flag) = 0; // 0 on success
    virtual void RegisterChangeNotify(const QString &name, ChangeNotify callback) = 0;
    virtual void UnregisterChangeNotify(const QString &name) = 0;
    virtual void BeginUpdate() = 0;
    virtual void EndUpdate() = 0;
    virtual void CancelUpdate() = 0;
};
