#pragma once

#include "NsrItems.h"
#include "frame/Ask.h"

#include <functional>

// What the register asks the tax authority. Failures raise with a text for the user.
namespace NsrExchange {

constexpr int Portion = 500; // persons in one request

// The columns that the authority decides on, as it gives them for one person.
struct Outcome {
    QString nsrid;
    QJsonObject values;
};
using Outcomes = std::vector<Outcome>;

// Of one portion. Who is missing among the states isn't known there.
Outcomes Submit(const TNsrItems::Persons &persons);
Outcomes States(const TNsrItems::Persons &persons);

// All persons that the company has reported and still employs.
std::vector<QJsonObject> Download(const QString &smsCode, Progress &progress);

QJsonObject Find(const QJsonObject &wanted); // by ZZLX and ZZHM, or by NSRSBH, XM and GJ; empty when unknown
// All identities under which the authority knows the person; the right one has "current".
std::vector<QJsonObject> Identities(const QString &archive);
void DeleteIdentity(const QString &archive);

// A new archive number leaves the old one among the merged ones.
void Apply(const QJsonObject &values, TNsrItem &person);

} // namespace NsrExchange
