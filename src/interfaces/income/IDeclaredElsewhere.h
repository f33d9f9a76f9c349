#pragma once

#include "interfaces/frame/Interface.h"
#include "interfaces/frame/ResultCode.h"

struct IKRV_DeclareInfo;
struct IProgressView;

constexpr int NeedsDetails = 1;

// Amending what another computer or an office has declared; every manager of declarations offers it.
struct IDeclaredElsewhere : virtual IInterface {
    // Asks whether the month's newest declaration was made elsewhere. Then StartAmend refuses to begin, and
    // AmendDeclared does it.
    virtual bool IsDeclaredElsewhere(IKRV_DeclareInfo *record, IProgressView *progress) = 0;
    // The declared rows take the place of those here, and the amendment begins. When their details don't carry
    // everything, nothing is changed: -1 with the reason. NeedsDetails as long as they have to be downloaded.
    virtual ResultCode AmendDeclared(IKRV_DeclareInfo *record, IProgressView *progress) = 0;
    // The same without an amendment: the month stays declared.
    virtual ResultCode TakeDeclaredRows(IKRV_DeclareInfo *record, IProgressView *progress) = 0;
    virtual bool HasDetails(const IKRV_DeclareInfo *record) = 0; // nothing has to be downloaded for these two
    // Whether the tax authority has ever told of a declaration that wasn't made here.
    virtual bool HasColleagues() = 0;
    virtual bool IsAnswered() = 0; // the last question what others have declared
};
