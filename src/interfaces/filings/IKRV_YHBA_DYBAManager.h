#pragma once

#include "IFiling.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"

struct IColumnInfos;
struct IExportInfo;
struct INsrItems;
struct IProgressView;

// A filing by which persons pay their tax later, or the yearly report about such shares (BALB DYBA01 to DYBA04). Its
// fields are properties, named like the controls that show them; a chosen form of incentive has the value "1".
struct IKRV_YHBA_DYBADeclareItem : virtual IFiling {
    static constexpr char Guid[] = "{34388E36-C039-4CEB-BFCA-269B223336CF}";

    virtual QString UNIQUEDECLAREID() const = 0; // WYSBH
    virtual int SBZT() const = 0; // 0 not declared, 2 declared
    virtual int SBFKBZ() const = 0; // 0 none, 3 success, 4 failure, 5 in process
    virtual void SetFKXX(const QString &value) = 0;
    // With "TAG_ADD" all that rows need has to be there. Else what is wrong, and with which property.
    virtual bool Verify(QString &message, QString &property, const QString &tag) const = 0;
    virtual QString ReportYear() const = 0; // that a yearly report is about
};

// One for each table, so that nobody mistakes one for another.
struct IKRV_YHBA_DYBAFSSGSDeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{3A50E31C-4704-44F4-A4A4-3DC4410940E6}";
};
struct IKRV_YHBA_DYBASSGSDeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{D6F2B458-D3AD-4E56-8A8B-08ADB4152BED}";
};
struct IKRV_YHBA_DYBAJSRGDeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{3E693F5F-339E-48B4-85D8-C1533F9F10AA}";
};
struct IKRV_YHBA_DYBANDBGBDeclareInfo : virtual IBusinessObject {
    static constexpr char Guid[] = "{CE83D66D-4644-4C81-A404-B5E66F500452}";
};

// What one person got in one form of incentive.
struct IKRV_YHBA_DYBAItem : virtual IFilingRow {
    static constexpr char Guid[] = "{74C5249D-AA0C-4DB4-81A3-E8011BACAC4D}";

    virtual QString SJLB() const = 0; // data type, DYBA0101 to DYBA0401
    virtual int ZH() const = 0; // rows of a person that belong together; 0 before the first save
    virtual bool Verify(QString &message) const = 0;
    virtual QString DisplayText(const QString &property) const = 0; // as lists show it
    virtual void Recompute() = 0; // totals of a yearly report
};

// Likewise one for each data type.
struct IKRV_YHBA_DYBAFSSGSGPQQItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{9ABE3EEE-C370-4E7A-8A73-193F3F6A65D7}";
};
struct IKRV_YHBA_DYBAFSSGSXZXGPItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{253F7EEA-1693-4660-848F-3DAB7BF9D276}";
};
struct IKRV_YHBA_DYBAFSSGSGQJLItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{493A697B-1DB3-4FE7-8FED-BB1BC5C04D89}";
};
struct IKRV_YHBA_DYBASSGSGPQQItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{33AAF709-6DDD-4E7E-BE9A-870869F5032B}";
};
struct IKRV_YHBA_DYBASSGSXZXGPItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{FEE1269F-356C-4632-9F1B-84B55DC3AF27}";
};
struct IKRV_YHBA_DYBASSGSGQJLItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{12C2365D-1B59-472A-AAF6-92C220C41594}";
};
struct IKRV_YHBA_DYBAJSRGItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{3E777A26-037E-4B83-A886-4AED20490EDA}";
};
struct IKRV_YHBA_DYBANDBGBItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{6843CF5F-8301-46A5-BEEC-7AD7C8FD02C4}";
};

struct IKRV_YHBA_DYBAItems : virtual IItems {
    static constexpr char Guid[] = "{545FF14A-6FB6-416B-89A7-355D4C687683}";

    virtual ResultCode SortBy(const QString &first, const QString &second, bool firstAscending,
                              bool secondAscending) = 0;
};

// Empty texts match everything, a filing number matches with a part of it.
struct IKRV_YHBA_DYBAQueryCondition : virtual IBusinessObject {
    virtual QString UNIQUEDECLAREID() const = 0;
    virtual QString SDYF() const = 0;
    virtual QString BALB() const = 0;
    virtual QString BABH() const = 0;
    virtual void SetUNIQUEDECLAREID(const QString &value) = 0;
    virtual void SetSDYF(const QString &value) = 0;
    virtual void SetBALB(const QString &value) = 0;
    virtual void SetBABH(const QString &value) = 0;
};

// Results here and below are 0 or -1 with the reason in the error info, one for all five managers. A progress view may
// be null.
struct IKRV_YHBA_DYBAKindManager : virtual IBusinessObject {
    // Null for a data type of another table.
    virtual Ref<IKRV_YHBA_DYBAItem> NewDetailItem(const IKRV_YHBA_DYBADeclareItem *filing, const QString &dataType) = 0;
    virtual Ref<IKRV_YHBA_DYBADeclareItem> NewDeclareItem() = 0;
    virtual ResultCode LoadDetailItems(IItems *rows, const IKRV_YHBA_DYBAQueryCondition *condition,
                                       IProgressView *progress) = 0;
    virtual ResultCode SaveDetailItems(IItems *rows, const QString &parameters, IProgressView *progress) = 0;
    // The filing itself too: both or neither.
    virtual ResultCode SaveWithDetailItems(IKRV_YHBA_DYBADeclareItem *filing, IItems *rows, const QString &parameters,
                                           IProgressView *progress) = 0;
    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IColumnInfos> GetColumnInfos(const QString &dataType) = 0;
    virtual ResultCode ExportDetails(const IKRV_YHBA_DYBADeclareItem *filing, const IExportInfo *info,
                                     IProgressView *progress) = 0;
    virtual Ref<INsrItems> GetNsrItems() = 0; // who may be entered
    virtual QString GetTemplateFile() = 0; // empty when there is no import
    // Stores nothing; the check report is in the error info.
    virtual ResultCode ImportFile(const QString &fileName, const IKRV_YHBA_DYBADeclareItem *filing, IItems *rows,
                                  IProgressView *progress) = 0;
    virtual ResultCode SaveImportItems(IItems *rows, const QString &parameters, IProgressView *progress) = 0;
};

// Keeps and sends deferred-tax filings. Sending and feedback leave a text for the user in the error info in any case.
struct IKRV_YHBA_DYBAManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{BC363424-9CC9-4FDB-B95A-58F703FC6601}";

    virtual ResultCode QueryDeclareItems(IItems *filings, const IKRV_YHBA_DYBAQueryCondition *condition,
                                         IProgressView *progress) = 0;
    virtual ResultCode SaveDeclareItems(IItems *filings, const QString &parameters, IProgressView *progress) = 0;
    virtual ResultCode SendDeclare(IItems *filings, IProgressView *progress) = 0;
    virtual ResultCode GetFeedback(IItems *filings, IProgressView *progress) = 0;
    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual IKRV_YHBA_DYBAKindManager *GetKindManager(const QString &table) = 0; // null for an unknown one
    virtual Ref<IKRV_YHBA_DYBAQueryCondition> NewQueryCondition() = 0;
    virtual Ref<IItems> NewDeclareItems() = 0;
    virtual Ref<IKRV_YHBA_DYBAItems> NewDetailItems() = 0;
    virtual Ref<IExportInfo> NewExportInfo() = 0;
};
