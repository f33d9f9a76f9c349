#pragma once

#include "IKRV_YHBA_FQBADeclareInfoMgr.h"

struct IColumnInfos;
struct IImportInfo;

// A person in an instalment filing. Besides the fields of its kind it has the yearly plan as the properties JXJNSJ_1 to
// JXJNSJ_5 (day, "yyyy-MM-dd") and JXJNSE_1 to JXJNSE_5 (amount).
struct IKRV_YHBA_FQBAItem : virtual IFilingRow {
    static constexpr char Guid[] = "{5ED8EE4C-BEF5-4F24-B6CD-F026F2B505C5}";

    virtual Money YNSSDE() const = 0; // options: taxable income; else the tax to be paid
    virtual int Kind() const = 0; // TInstalmentKind
    virtual void SetYNSSDE(Money value) = 0;
    // Whether it can be stored; else what is wrong, and with which property.
    virtual bool Verify(QString &message, QString &property) const = 0;
};

struct IKRV_YHBA_FQBAGPQQItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{22FBF543-3560-4398-98A3-3B0B8E94100D}";

    virtual QString YJZQZL() const = 0; // kind, name and code of the security
    virtual QString YJZQMC() const = 0;
    virtual QString YJZQDM() const = 0;
    virtual QDate XQRGSJ() const = 0; // day, price and number of what was bought
    virtual Money XQRGJG() const = 0;
    virtual qint64 XQRGSL() const = 0;
    virtual Money SCJG() const = 0; // market price
    virtual int FQYS() const = 0; // months, 1 to 6
    virtual void SetYJZQZL(const QString &value) = 0;
    virtual void SetYJZQMC(const QString &value) = 0;
    virtual void SetYJZQDM(const QString &value) = 0;
    virtual void SetXQRGSJ(const QDate &value) = 0;
    virtual void SetXQRGJG(Money value) = 0;
    virtual void SetXQRGSL(qint64 value) = 0;
    virtual void SetSCJG(Money value) = 0;
    virtual void SetFQYS(int value) = 0;
};

// What awards and capital increases have in common.
struct IKRV_YHBA_FQBAZZGBItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{2EA136F5-7C87-4D24-BA7E-4AB2FDF6CE98}";

    virtual qint64 CGFS() const = 0; // shares held
    virtual Money CGBL() const = 0; // and their part of all, in percent
    virtual Money JSJG() const = 0; // amount that is taxed
    virtual void SetCGFS(qint64 value) = 0;
    virtual void SetCGBL(Money value) = 0;
    virtual void SetJSJG(Money value) = 0;
};

struct IKRV_YHBA_FQBAGQJLItem : virtual IKRV_YHBA_FQBAZZGBItem {
    static constexpr char Guid[] = "{4BD44AC0-D425-475C-BA44-307799B58599}";

    virtual QDate GQJLSJ() const = 0; // day of the award
    virtual void SetGQJLSJ(const QDate &value) = 0;
};

// Keeps the persons of instalment filings. Results are 0 or -1 with the reason in the error info, which has a message
// after a success too. Lists hold IKRV_YHBA_FQBAItem.
struct IKRV_YHBA_FQBAManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{59B8BDD8-1791-48E1-8E1B-6EA253D0F0EB}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IKRV_YHBA_FQBAItem> NewItem(int kind) = 0;
    virtual Ref<IColumnInfos> GetColumnInfos(int kind) = 0; // of the list of persons
    virtual Ref<IItems> NewItems() = 0;
    virtual ResultCode QueryItems(Ref<IItems> &rows, const IFiling *filing, IProgressView *progress) = 0;
    virtual ResultCode SaveItems(int kind, IItems *rows, const QString &parameters, IProgressView *progress) = 0;
    // The filing that was asked for last, as it is stored.
    virtual ResultCode ExportExcel(int kind, const QString &fileName, IProgressView *progress) = 0;
    virtual QString GetTemplateFile(int kind) = 0;
    // The kind is the option, "WYSBH=...;SDYF=...;" the tag. Stores nothing; the check report is in the error info.
    virtual ResultCode ImportExcel(const IImportInfo *info, Ref<IItems> &rows, IProgressView *progress) = 0;
};
