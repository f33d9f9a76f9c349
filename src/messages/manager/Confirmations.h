#pragma once

#include <QDateTime>
#include <QJsonObject>

struct IDeclareConfirmationItems;
struct IErrorInfo;
struct IProgressView;

// Persons who objected to a declaration of the company have to agree before it may declare for them again. Every
// operation raises when the tax authority doesn't answer.
namespace Confirmations {

// All who objected, with their answers of a month ("yyyyMM") or, without one, of any time.
void Load(IDeclareConfirmationItems &persons, const QString &month);

// Those of a declaration who have to agree: who objected or, while the company is on the tax authority's list of
// high risks, everybody.
void LoadForDeclaration(IDeclareConfirmationItems &persons, const QString &month, const QStringList &declared,
                        const QDateTime &time);

// Asks the persons to agree. With details about the declaration these go along; without, only who is asked. The
// outcome, good or bad, goes to the error info.
void Invite(IDeclareConfirmationItems &persons, const std::optional<QJsonObject> &details, IErrorInfo &outcome,
            IProgressView *progress);

} // namespace Confirmations
