#pragma once

#include <QString>

// What goes wrong with the next requests of a business code, as a test orders it. Polls have the code SYNFK.
struct Failure {
    enum Kind {
        LostReply, // the request is served, its answer gets lost
        HalfReply,
        NoReply, // the client waits in vain
        SlowReply,
        OtherReply, // the given text
        Refused, // with the given code and message, unserved
    };

    Kind kind = LostReply;
    int times = 1; // -1 for all
    int milliseconds = 0;
    QString text;
    QString errorCode;
    QString errorMessage;
    int after = 0; // so many requests go well first
};
