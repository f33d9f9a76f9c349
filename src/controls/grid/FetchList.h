#pragma once

#include "GridViewer.h"
#include "interfaces/frame/ResultCode.h"

struct IErrorInfo;

// Asks for what only the tax authority can tell, for a list. Who can't be asked leaves the list as it was: the user
// hears that it couldn't be had, and why, and may try again at once; an empty list doesn't claim that there is nothing.
//
//   if (FetchList(*m_grid, QStringLiteral("订单"), QStringLiteral("没有订单。"), m_manager->GetErrorInfo(),
//                 [&] { return m_manager->Load(found); }))
//       m_grid->SetRows(found);
//
// "Nothing" is what an empty list says once it has been fetched.
CONTROLS_API bool FetchList(TVSTGridViewer &grid, const QString &subject, const QString &nothing,
                            const IErrorInfo *error, const std::function<ResultCode()> &fetch);
// The question alone, for what has no list yet.
CONTROLS_API bool WantsToFetchAgain(const QString &subject, const IErrorInfo *error);
