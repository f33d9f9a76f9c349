#pragma once

#include "interfaces/frame/Interface.h"

// Small services of the host for windows and for the time before any other service runs.
// Colours and fonts need none: the program's style reaches every window by itself.
struct IHostKit : virtual IInterface {
    static constexpr char Guid[] = "{0F4B8E35-1C57-4B0A-9F0E-6D7B6F2C9A41}";

    virtual int GetMainFrameHandle() = 0; // the view id of the main window, 0 when there is none
    virtual QString GetCurFuncCode() = 0; // of the view on the screen
    virtual QString AppVerTypeCode() = 0; // "10" is the edition for a single company
    // Makes the view of a function and gives its id, or -1 when there is nothing to show. After a failure it gives 0,
    // and the reason is under DKDJERR in the parameters.
    virtual int OpenView(const QString &code, QString &parameters) = 0;
    // Shows a module's view in the main window.
    virtual void ModuleFormShowProc(int view, const QString &parameters) = 0;
    virtual void CloseALLOtherForm() = 0; // all but the home page
    virtual void InfoMsgBox(const QString &text) = 0;
    virtual void SplashStatus(const QString &text) = 0;
    virtual void StopSplashStatus() = 0;
    virtual void CloseSplash() = 0;
    virtual void DoPopupBalloon(const QString &text, int x, int y, int milliseconds) = 0; // at a point of the screen
    virtual void DoCloseBalloon() = 0;
    // "Enable=1;HintWhenBak=0;BackupPath=folder;AutoDelete=1;SaveLastCnt=10": a copy of the database whenever
    // the program ends. False when the folder can't be written to.
    virtual bool SetAutoDBSaveRestoreEx(const QString &settings) = 0;
    virtual void SwitchCompanyContext(const QString &company, const QString &options) = 0;
};
