#pragma once

#include "interfaces/frame/IItems.h"
#include "interfaces/transport/IHttpHead.h"

#include <QJsonDocument>

// A file that goes with a request or a reply.
struct INetFileItem : virtual IInterface {
    static constexpr char Guid[] = "{1A8B88F8-5A35-4437-ACDB-7C4015385CE5}";

    virtual QString FileName() const = 0;
    virtual QString FilePath() const = 0;
    virtual void SetFileName(const QString &value) = 0;
    virtual void SetFilePath(const QString &value) = 0;
};

struct INetFileItems : virtual IItems {
    static constexpr char Guid[] = "{4C36D39E-C911-4951-8429-2D85DA8E6DED}";

    virtual INetFileItem *GetItem(int index) const = 0;
    virtual int IndexOf(INetFileItem *item) const = 0; // that very object; -1 when absent
    virtual void Insert(int index, INetFileItem *item) = 0;
    virtual int Remove(INetFileItem *item) = 0; // where it stood; -1 when absent
    virtual Ref<INetFileItem> NewItem() = 0; // not yet in the list
};

// One exchange: what is asked and what comes back. Made by INetManager::NewNetInfo, used once.
struct INetInfo : virtual IInterface {
    static constexpr char Guid[] = "{17A3AAD9-9087-44B7-8CE5-B702BD0AAF0D}";

    virtual INetFileItems *Files() const = 0;
    virtual IHttpHead *Head() const = 0;
    virtual INetFileItems *ResponseFiles() const = 0;
    virtual IHttpHead *ResponseHead() const = 0;
    virtual void SetFiles(INetFileItems *value) = 0;
    virtual void SetHead(IHttpHead *value) = 0;
    virtual void SetResponseFiles(INetFileItems *value) = 0;
    virtual void SetResponseHead(IHttpHead *value) = 0;
    virtual QString ResponseText() const = 0;
    virtual void SetResponseText(const QString &value) = 0;
    virtual QString RequestText() const = 0;
    virtual void SetRequestText(const QString &value) = 0;
    // The texts as JSON, which is read and written only once; null when a text is none.
    virtual QJsonDocument ResponseJson() const = 0;
    virtual QJsonDocument RequestJson() const = 0;
    virtual void SetRequestJson(const QJsonDocument &value) = 0;
    virtual QString ErrorCode() const = 0;
    virtual void SetErrorCode(const QString &value) = 0;
    virtual QString ErrorMessage() const = 0;
    virtual void SetErrorMessage(const QString &value) = 0;
    virtual QString ErrorReason() const = 0;
    virtual void SetErrorReason(const QString &value) = 0;
    // name=value pairs, each ended by a semicolon. IgnoreToken=true: no question when the login has expired.
    // NETERROR is BUSINESS after an exchange that failed before anything was sent.
    virtual QString Params() const = 0;
    virtual void SetParams(const QString &value) = 0;
    virtual QString ExtraText() const = 0;
    virtual void SetExtraText(const QString &value) = 0;
};
