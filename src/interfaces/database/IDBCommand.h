#pragma once

#include "IDBQuery.h"

// Runs statements that give no rows. For many rows set the text once, then set the parameters and execute
// again and again: the statement stays prepared.
struct IDBCommand : virtual IInterface {
    static constexpr char Guid[] = "{C0305802-2D12-4155-85E5-98FF2D4EC2B1}";

    virtual QString LastError() const = 0; // of the last execution; empty after a success
    virtual void SetSQL(const QString &sql) = 0;
    virtual void Reset() = 0; // forgets the values of the parameters and the last error
    // One statement or several separated by ";": all run, or the first failure ends it with false. An empty text
    // is a failure. Outside a transaction the statements of one text succeed or fail together.
    virtual bool Execute() = 0;
    virtual bool Execute(const QString &sql) = 0;
    virtual IDBParams *Params() = 0; // of the text last set
    virtual bool Prepare() = 0; // finds a faulty text before the first execution; Execute prepares by itself
    virtual void Unprepare() = 0;
    virtual qint64 ChangedRows() const = 0; // by the last execution, all its statements together
    // Execute("UPDATE ... SET BZ=? WHERE WYID=?", {text, id}); the same text again is not prepared anew.
    virtual bool Execute(const QString &sql, std::initializer_list<DBValue> values) = 0;
};
