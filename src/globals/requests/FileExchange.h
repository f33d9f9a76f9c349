#pragma once

#include <QString>

struct IErrorInfo;
struct INetInfo;

// Requests and replies that consist of named header fields and one data file, packed and enciphered.
// Results are 0 or -1, with the reason in the error info.
class FileExchange {
public:
    enum class Kind { Plain, Submission, Feedback };

    explicit FileExchange(INetInfo &info, IErrorInfo &error);

    int BuildRequest(Kind kind);
    int ReadReply();
    int ReadOutcome(); // may also be the server's own failure code

private:
    int Refuse(int code, const QString &message);
    int PackFiles(const QString &target);
    int AddDataFile(bool encipher);
    int UnpackReply(QString body, const QString &folder);

    INetInfo &m_info;
    IErrorInfo &m_error;
    QString m_folder;
};
