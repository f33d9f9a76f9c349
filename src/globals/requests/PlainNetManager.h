#pragma once

#include "NetManagerBase.h"

// Posts a JSON request to a service of its own and waits for the one answer: no login, no polls.
class TPlainNetManager : public TNetManagerBase {
public:
    ResultCode HttpPost(INetInfo *exchange) override;

protected:
    // The members in which the service's replies tell what became of a request.
    struct ReplyMembers {
        const char *outcome;
        const char *code;
        const char *message;
        const char *reason;
        const char *unreadable; // the text for a reply that is none
    };

    TPlainNetManager(const char *className, const ReplyMembers &members)
        : TNetManagerBase(className, "/dkdj/service/synfk"), m_members(members)
    { }

    virtual IHttpClient *Transport() = 0;
    // Sends the body to the address; false when nothing came back.
    virtual bool Send(INetInfo &exchange, const QString &address, const QByteArray &body, QByteArray &reply) = 0;

    // Everything up to the answer; -1 has set the error.
    int Exchange(INetInfo &exchange, QByteArray &reply);

private:
    int ReadReply(INetInfo &exchange, const QByteArray &reply);

    const ReplyMembers m_members;
};
