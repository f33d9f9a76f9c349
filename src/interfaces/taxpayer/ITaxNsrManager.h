#pragma once

#include "INsrItems.h"
#include "INsrQueryCondition.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/spreadsheet/ExcelColumnInfoRec.h"

#include <QStringList>

struct IColumnInfos;
struct IExportInfo;
struct IPageInfo;
struct IProgressView;

// The person register of the current company. Its persons are held in memory, change with the company by
// themselves and are the same objects in all of its lists; the lists are the manager's own, so copy one with
// INsrItems::Assign before you change it.
//
// Results are 0 or -1 unless said otherwise, with the message in GetErrorInfo; code ecResultFile names a report.
// A progress view may be null everywhere.
struct ITaxNsrManager : virtual IInterface {
    static constexpr char Guid[] = "{523BB025-5142-4072-9513-CB89218CAE6A}";
    static constexpr int HasToAsk = 4; // an answer: the message is a question for the user

    virtual IErrorInfo *GetErrorInfo() = 0;

    virtual INsrItem *FindNsrByCertificate(const QString &zzlx, const QString &zzhm) = 0; // null when absent
    virtual INsrItem *FindNsrByID(const QString &nsrid) = 0; // likewise
    // Whom a row of the tax authority is about. Who has got another document since is known by his archive numbers.
    virtual INsrItem *FindNsrOfAnswer(const QString &zzlx, const QString &zzhm, const QString &archive) = 0;
    // The persons that stand for a group in declarations: the shareholders of a listed company, a rural credit
    // cooperative and the summary declaration. They are in no list; null for any other key.
    virtual INsrItem *FindVirtualNsr(const QString &nsrid) = 0;

    virtual INsrItems *GetAllNsrItems() = 0; // never null, as all lists; empty when the register can't be read
    virtual INsrItems *GetNormalNsrItems() = 0;
    virtual INsrItems *GetDomesticNsrItems() = 0; // normal persons with a resident identity card
    virtual INsrItems *GetForeignNsrItems() = 0; // normal persons without
    virtual INsrItems *GetQueryNsrItems() = 0; // result of the last QueryNsrItems
    virtual INsrItems *GetPageNsrItems() = 0; // the page of it that GetPageInfo stands on

    // Of normal persons.
    virtual int GetVerifyFailedCount() = 0;
    virtual int GetUnsubmittedCount() = 0;
    virtual int GetHiredThisMonthCount() = 0;
    virtual int GetReportedNormalCount() = 0;
    virtual int GetLeftThisMonthCount() = 0; // of all persons

    // New objects, stored nowhere.
    virtual Ref<INsrItems> NewNsrItems() = 0;
    virtual Ref<INsrItem> NewNsrItem() = 0;
    virtual Ref<INsrQueryCondition> NewNsrQueryCondition() = 0;
    virtual Ref<IExportInfo> NewExportInfo() = 0;

    virtual INsrQueryCondition *GetQueryCondition() = 0; // kept for the person list
    virtual IColumnInfos *GetColumnInfos() = 0; // likewise
    virtual IPageInfo *GetPageInfo() = 0;

    virtual ResultCode Init(const QString &parameters, IProgressView *progress) = 0; // loads the register if need be
    virtual void ReSet() = 0; // forgets what is loaded; the next call reads it again

    // Fills a list of the caller's. Document type 50 with NSRZT 0 gives a listed company's group.
    virtual ResultCode FindNsrItems(INsrItems *list, IQueryCondition *condition, IProgressView *progress) = 0;
    // Fills GetQueryNsrItems, the paging and the caller's second list, which may be null.
    virtual ResultCode QueryNsrItems(INsrItems *second, INsrQueryCondition *condition, IProgressView *progress) = 0;

    // SAVETYPE=INSERT; UPDATE; or DELETE; for all persons of the list in one transaction. An inserted person whose
    // document is known already updates that person. Whoever isn't acceptable is left out and named in the report;
    // -1 when nobody was saved.
    virtual ResultCode SaveNsrItems(INsrItems *list, const QString &parameters, IProgressView *progress) = 0;
    // One value for all. GH counts up from the value with its zeros kept; with NSRZT the days of hiring and leaving
    // that the persons carry are stored too.
    virtual ResultCode BatchModifyNsrItems(INsrItems *list, const QString &property, const QString &value,
                                           IProgressView *progress) = 0;
    // Removes a person whom the tax authority knows twice: what the company has entered for this identity goes to the
    // right one, which has to be in the register.
    virtual ResultCode DeleteRepeatNsr(INsrItem *wrong, IProgressView *progress) = 0;
    // Before a save: 0 passes, 1 passes with a message, HasToAsk, else refuses.
    virtual ResultCode CheckBeforeSave(INsrItem *person, const QString &parameters) = 0;
    // True when the question that VerifyByParams gave needs no answer; else the text is what to ask.
    virtual bool CheckSaveConfirm(INsrItem *person, QString &question) = 0;

    // Exchange with the tax authority. Parameters: IsSingleNsr=1; for a person whose identity was corrected. HasToAsk
    // when somebody else has changed and reported the same: whose values count is said by Differences=Own; or
    // Differences=Theirs; in the call that follows.
    virtual ResultCode SubmitNsrItems(INsrItems *list, const QString &parameters, IProgressView *progress) = 0;
    virtual ResultCode UpdateVerifyStates(INsrItems *list, int kinds,
                                          IProgressView *progress) = 0; // 1 identity, 2 bank card
    virtual ResultCode DownloadNsrItems(const QString &smsCode, IProgressView *progress) = 0;
    virtual ResultCode QueryNsrFromTaxBureau(int kind, INsrItems *list,
                                             IProgressView *progress) = 0; // 1 card, 2 tax number, 3 reported ones
    // The identity records that the tax authority has of a person. HasToAsk, -1 and 1 refuse.
    virtual ResultCode QueryNsrUpdateInfo(INsrItem *person, Ref<INsrItems> &candidates, IProgressView *progress) = 0;

    // Sheets of users. Reading one changes nothing: good and faulty persons come back in two lists, each with its
    // cells and findings; good ones are whole persons for SAVETYPE=INSERT;. The row map is the manager's own: empty at
    // first, handed back it makes the next call read the lines of the faulty ones only.
    virtual QString GetImportKey() = 0; // the user's choice of columns is remembered under it
    virtual ResultCode ImportExcel(const QString &fileName, INsrItems *good, INsrItems *faulty,
                                   const TExcelColumnInfoRecs &roles, QString &rowMap, IProgressView *progress) = 0;
    virtual ResultCode ExportErrorItems(const QString &fileName, INsrItems *faulty, const TExcelColumnInfoRecs &roles,
                                        IProgressView *progress) = 0;
    // The persons in Data. The first writes the columns of the shipped layout, as a workbook (ExportOption 1) or text
    // (0); the other two those of GetColumnInfos that have IsExport.
    virtual ResultCode ExportNsrList(IExportInfo *info, IProgressView *progress) = 0;
    virtual ResultCode ExportHallSheet(IExportInfo *info, IProgressView *progress) = 0;
    virtual ResultCode ExportCentralDeclareList(IExportInfo *info, IProgressView *progress) = 0;

    // Before a declaration is sent or exported; the lists hold NSRIDs.
    virtual ResultCode CheckBeforeExport() = 0; // 0 when the register is in order
    virtual bool HasUnverifiedPersons() = 0; // among normal persons
    virtual bool HasUnsubmittedPersons(const QStringList &nsrids, IProgressView *progress) = 0;
    virtual QStringList GetVerifyFailedNsrids(const QStringList &nsrids, IProgressView *progress) = 0;
    // How many share a mobile number with another one of the list, and a text that lists them, empty for none.
    virtual int GetSameMobileCount(const QStringList &nsrids, QString &text) = 0;

    virtual ResultCode CheckContactName(const QString &name, QString &message) = 0;
    virtual ResultCode CheckNsrName(const QString &name) = 0; // 0 for an ordinary name
    virtual bool HasSpecialChar(const QString &text) = 0; // characters that document numbers may not have
    virtual QString GetSpecialChars() = 0;

    // What a person's property looks like in a list: codes as names, no date as an empty text.
    virtual QString GetPropDisplayText(INsrItem *person, const QString &property) = 0;
    virtual QString GetRZZTDict() = 0; // names of the verification states, one a line
    virtual QString GetSBZTDict() = 0; // of the submission states
    virtual int GetRZZTCode(const QString &name) = 0; // -1 when absent
    virtual int GetSBZTCode(const QString &name) = 0;
    virtual QString GetBankCardStateText(int state) = 0;
};
