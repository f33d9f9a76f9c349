#pragma once

#include "Refusal.h"
#include "frame/Ask.h"
#include "frame/BusinessObject.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/globals/IKjywrInfo.h"

// What managers share that mostly ask the authority, and the objects that only show what an answer said.

#define GETTER(Type, Name, expression)                                                                                 \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return expression;                                                                                             \
    }

class TAnswered : public TBusinessObject {
protected:
    explicit TAnswered(const QJsonValue &data) : m_data(data.toObject()) { }
    QString Text(const char *member) const { return m_data[QLatin1String(member)].toVariant().toString(); }

    const QJsonObject m_data;
};

inline QJsonObject CompanyRequest()
{
    return {{"djxh", GlobalKjywrInfo()->DJXH()}};
}

template <class Range>
void Fill(IItems *list, const Range &items)
{
    list->Clear();
    for (const auto &item : items)
        list->Add(item.Get());
}

template <class Item>
void FillFrom(IItems *list, const QJsonValue &answer)
{
    const QJsonArray answered = ListIn(answer, "list");
    list->Clear();
    for (const QJsonValue &data : answered)
        list->Add(MakeRef<Item>(data).Get());
}

// Runs an operation that answers 0, or -1 with the reason in the error info. A user is told what the authority said,
// whatever the operation was.
template <class Body>
int Run(const char *operation, IErrorInfo *error, Body &&body)
{
    error->Clear();
    return GuardedOrRefused(operation, error, -1, [&] {
        try {
            return body();
        } catch (const AskError &failure) {
            throw Refusal(ecMessage, failure.Message());
        }
    });
}
