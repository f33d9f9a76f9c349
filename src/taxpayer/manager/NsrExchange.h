#pragma once

#include "NsrItems.h"
#include "frame/Ask.h"

#include <functional>

// What the register asks the tax authority. Failures raise with a text for the user.
namespace NsrExchange {

// The columns that the authority decides on, as it gives them for one person.
struct Outcome {
    QString nsrid;
    QJsonObject values;
};

// In portions; tells the receiver after each, so that what has arrived is kept if a later one fails.
using Receiver = std::function<void(const std::vector<Outcome> &)>;
void Submit(const TNsrItems &persons, const Receiver &receive, Progress &progress);
void AskStates(const TNsrItems &persons, const Receiver &receive, Progress &progress);

// All persons that the company has reported and still employs.
TNsrItems::Persons Download(const QString &smsCode, Progress &progress);

// By ZZLX and ZZHM, or by NSRSBH.
QJsonObject Find(const QJsonObject &wanted);

void Apply(const QJsonObject &values, TNsrItem &person);

} // namespace NsrExchange
