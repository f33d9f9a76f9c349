#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QDateTime>

struct IProgressView;

// Where a filing stands with the tax authority.
enum TFilingState {
    fisNew = 0, // never sent, or changed after it was accepted
    fisSent = 1, // the outcome is open
    fisAccepted = 2,
    fisRefused = 3, // until it is sent again
    fisVoid = 4,
};

// What all filings of preferential treatment have, whatever their kind. A date that isn't known is 0100-01-01.
struct IFiling : virtual IBusinessObject {
    virtual QString WYSBH() const = 0; // key, there from the start
    virtual QString BALB() const = 0; // table within the kind
    virtual QString SDYF() const = 0; // the income month when it was made, "yyyyMM"
    virtual int ZT() const = 0; // TFilingState
    virtual bool GZBZ() const = 0; // corrects what the authority has accepted
    virtual QString SBJLH() const = 0; // the authority's record number
    virtual QString BABH() const = 0; // filing number, once it was accepted
    virtual QString FKXX() const = 0; // what the authority said last
    virtual int BARS() const = 0; // different persons in the stored rows
    virtual QDateTime BASJ() const = 0; // first saved
    virtual QDateTime SBSJ() const = 0; // last sent

    // Where the rows of a kind stand, where a filing has them at hand; empty names its only kind.
    virtual IItems *List(const QString &rows = {}) const = 0;
    // Whether its fields and rows say the same, blank rows too. AssignFrom takes the rows as well.
    virtual bool IsUnchanged(const IFiling *other) const = 0;
    // Whether the last exchange has found that the authority has accepted a version that this computer doesn't know: a
    // colleague's, or one that was made before a copy was restored. Nothing is sent over it.
    virtual bool IsOutdated() const = 0;
};

struct IFilingRow : virtual IBusinessObject {
    virtual INsrItem *Person() const = 0; // null for none
    virtual void SetPerson(INsrItem *person) = 0;
    virtual void SetFiling(const IFiling *filing) = 0; // that a new row belongs to
    virtual bool IsBlankRow() const = 0; // as a grid offers it to be filled: nobody checks or stores it
    virtual bool Equals(const IFilingRow *other) const = 0; // the same person and values
};

// What every manager of filings can do besides.
struct IFilingVersions : virtual IInterface {
    static constexpr char Guid[] = "{6D0C2C5B-0C8E-4C7B-9D0D-5B2B0B7E6A41}";

    // Puts what the authority has accepted in the place of the stored filings, which go with it. The error info has a
    // line for each.
    virtual ResultCode TakeAccepted(IItems *filings, IProgressView *progress) = 0;
};
