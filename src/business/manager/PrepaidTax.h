#pragma once

#include "Investors.h"

#include <QJsonDocument>

#include <functional>

struct IProgressView;

// Requests that don't wait for each other. Whatever happens, nothing of them is left behind. A failure raises the
// message with its reason in place of %1.
class Exchanges {
public:
    Exchanges(const char *code, QString failure);
    ~Exchanges();
    Q_DISABLE_COPY_MOVE(Exchanges)

    void Post(const QJsonArray &body) { Post(QJsonDocument(body)); }
    void Post(const QJsonObject &body) { Post(QJsonDocument(body)); }
    void Fetch(const std::function<void(const QJsonArray &data)> &take); // all answers

private:
    void Post(const QJsonDocument &body);
    [[noreturn]] void Fail(const QString &reason) const;

    const char *m_code;
    const QString m_failure;
    const int m_batch;
    int m_open = 0;
};

// An archive number as the requests want it: a number with all of its digits, or else a text.
QJsonValue ArchiveValue(const QString &number);

struct TYJXXManager {
    struct Credit {
        Money sjyj; // paid
        Money sjyuj; // can be used
        Money yyjse; // credited
    };

    // Fills the items of a period; of persons whom the authority doesn't know they stay as they are.
    static void DownLoadYJXX(const QString &skssqq, const QString &skssqz, const std::vector<IYJXXItem *> &items,
                             const char *ywlxDm, IProgressView *progress);
    static Credit CalculateYYJSE(int sblx, const IYJXXItem &prepaid, Money ynse, Money jmse, Money fpbl);
};
