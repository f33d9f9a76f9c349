#pragma once

#include "NsrItems.h"
#include "frame/AskBeside.h"

#include <functional>
#include <optional>

// What the register asks the tax authority. Failures raise with a text for the user.
namespace NsrExchange {

// Persons in one request, which waits a second before it asks for its answer: of many, few and large ones.
inline size_t PortionOf(size_t persons)
{
    constexpr size_t least = 500, portions = 8;
    return std::max(least, (persons + portions - 1) / portions);
}

// The columns that the authority decides on, as it gives them for one person.
struct Outcome {
    QString nsrid;
    QJsonObject values;
};
using Outcomes = std::vector<Outcome>;

// Of one portion. Who is missing among the states isn't known there; who has no values is, but the answer made no
// sense, so that he has to be asked for again.
Outcomes Submit(const TNsrItems::Persons &persons);
Outcomes States(const TNsrItems::Persons &persons);

// What is asked about persons.
struct Request {
    QJsonArray persons;
    QHash<QString, QString> archives; // by NSRID
};

// A portion on its way to the authority, while its owner does something else.
class Sending {
public:
    enum Purpose { ToSubmit, ToAskForStates };
    Sending(Purpose purpose, TNsrItems::Persons portion, Progress &progress);

    void Start();
    Outcomes Finish();

    const TNsrItems::Persons persons;

private:
    const char *const m_code;
    const Request m_request;
    Outcomes m_outcomes;
    std::optional<AskBeside> m_exchange; // last, since it uses the others
};

// All that the tax authority is told of a person; what is empty is missing.
QJsonObject Told(const TNsrItem &person);
// The authority's records of those persons that another computer of the company has reported since, by NSRID. Agreed is
// what both sides last knew of them, and missing for who is new here.
QHash<QString, QJsonObject> ChangedElsewhere(const TNsrItems::Persons &persons,
                                             const QHash<QString, QJsonObject> &agreed);

// All persons that the company has reported and still employs.
std::vector<QJsonObject> Download(const QString &smsCode, Progress &progress);

QJsonObject Find(const QJsonObject &wanted); // by ZZLX and ZZHM, or by NSRSBH, XM and GJ; empty when unknown
// All identities under which the authority knows the person; the right one has "current".
std::vector<QJsonObject> Identities(const QString &archive);
void DeleteIdentity(const QString &archive);

// A new archive number leaves the old one among the merged ones.
void Apply(const QJsonObject &values, TNsrItem &person);

} // namespace NsrExchange
