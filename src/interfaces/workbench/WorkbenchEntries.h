#pragma once

#include "interfaces/frame/Export.h"

#include <QString>

// What the host calls of the workbench module. No exception leaves them. Texts of parameters are pairs such as
// "name=value;"; what an entry finds out is written into them.
extern "C" {

// In this order, from start to end.
TELQUIN_API bool InitSubApp(); // after all modules are loaded; false ends the program
TELQUIN_API void ExtraInit(QString &parameters); // logs the user in: ExecuteRet=True or ExecuteRet=False
TELQUIN_API void LoginAgain(QString &parameters); // once the login has expired; answers as ExtraInit
TELQUIN_API bool ShowFrmView(int mainWindow, const QString &parameters); // the home page, through HostKit
TELQUIN_API bool FreeDLLProc(); // the user wants to leave; false keeps the program open
TELQUIN_API bool CloseCustomDBConn();

// Behind menu entries. The first three say with ChannelCanVisible=1 or 0 whether an entry is to be shown.
TELQUIN_API void ShowSCJY_CL(QString &parameters); // what only companies with business income need
TELQUIN_API void CanSwitchVersionVisible(QString &parameters);
TELQUIN_API void IsShowMutiCompany(QString &parameters);
TELQUIN_API void ShowMutilCompanyViewer(int mainWindow); // the company list, to enter another company
TELQUIN_API void SwitchVersion(int mainWindow); // to the program of previous years
TELQUIN_API void SwitchLoginMethod(int mainWindow); // from an offline login to an online one
TELQUIN_API void ShowSystemSetting(int mainWindow);
TELQUIN_API void OperationClick(int mainWindow); // the user manual

TELQUIN_API void ShowUpdateInfo(int mainWindow); // what is new in this version

// Asks for the declaration password of the company KJYWRBM: returncode=1 or 0, and returnmsg.
TELQUIN_API void CheckAuth(QString &parameters);
}
