#pragma once

#include "IFiling.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"

struct IProgressView;

struct IKRV_YHBA_PYCJBGBSBInfo;

// Somebody whom the company sent abroad.
struct IKRV_YHBA_PYCJDetailItem : virtual IFilingRow {
    static constexpr char Guid[] = "{AF2E6BA5-A215-4F16-8F14-268154B4A5A4}";

    virtual QString ZW() const = 0; // position
    virtual QString PWJGHDQ() const = 0; // country or region
    virtual QString JWGZDWMC() const = 0; // employer there, and its address
    virtual QString JWGZDWDZ() const = 0;
    virtual QDate PQQXQ() const = 0; // first and last day
    virtual QDate PQQXZ() const = 0;
    virtual Money JNWSR() const = 0; // income, here and there
    virtual QString JSQK() const = 0; // tax paid
    virtual QString BZ() const = 0;
    virtual void SetZW(const QString &value) = 0;
    virtual void SetPWJGHDQ(const QString &value) = 0;
    virtual void SetJWGZDWMC(const QString &value) = 0;
    virtual void SetJWGZDWDZ(const QString &value) = 0;
    virtual void SetPQQXQ(const QDate &value) = 0;
    virtual void SetPQQXZ(const QDate &value) = 0;
    virtual void SetJNWSR(Money value) = 0;
    virtual void SetJSQK(const QString &value) = 0;
    virtual void SetBZ(const QString &value) = 0;
    virtual ResultCode Verify(const IKRV_YHBA_PYCJBGBSBInfo *report, QString &message) const = 0;
};

// The report of a year.
struct IKRV_YHBA_PYCJBGBSBInfo : virtual IFiling {
    static constexpr char Guid[] = "{7F89E092-096C-445C-BD1C-E872A7F05592}";

    virtual QString PCSSND() const = 0; // the year
};

struct IKRV_YHBA_PYCJQueryCondition : virtual IBusinessObject {
    static constexpr char Guid[] = "{9BBEA081-3DB8-42D5-A15B-57B97C205D03}";

    virtual QString Year() const = 0;
    virtual QString WYSBH() const = 0;
    virtual int Flag() const = 0; // 1: one report by its key, whatever its year
    virtual void SetYear(const QString &value) = 0;
    virtual void SetWYSBH(const QString &value) = 0;
    virtual void SetFlag(int value) = 0;
};

// Results are 0 or -1 with the reason in the error info. Lists hold IKRV_YHBA_PYCJBGBSBInfo; a new one is empty.
struct IKRV_YHBA_PYCJBGBManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{9B07D1F3-F305-4604-BC8E-E14A60EDC650}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IItems> NewSBInfos() = 0;
    virtual Ref<IKRV_YHBA_PYCJBGBSBInfo> NewSBInfo(const QString &year) = 0;
    virtual Ref<IKRV_YHBA_PYCJDetailItem> NewDetailItem(const IKRV_YHBA_PYCJBGBSBInfo *report) = 0;
    virtual Ref<IKRV_YHBA_PYCJQueryCondition> NewQueryCondition() = 0;
    virtual QString GetSBZTName(int state) = 0;
    virtual ResultCode Declare(IItems *reports, IProgressView *progress) = 0;
    virtual ResultCode GetFeedback(IItems *reports, IProgressView *progress) = 0;
    virtual ResultCode QueryReports(IItems *reports, const IKRV_YHBA_PYCJQueryCondition *condition,
                                    IProgressView *progress) = 0;
    virtual ResultCode SaveReport(IKRV_YHBA_PYCJBGBSBInfo *report, IProgressView *progress) = 0;
    virtual ResultCode DeleteReports(IItems *reports, IProgressView *progress) = 0;
    virtual ResultCode DeleteDetails(IKRV_YHBA_PYCJBGBSBInfo *report, IItems *persons, IProgressView *progress) = 0;
    // Replaces the persons of the report by those of the file and stores it.
    virtual ResultCode ImportExcel(const QString &fileName, IKRV_YHBA_PYCJBGBSBInfo *report,
                                   IProgressView *progress) = 0;
    virtual ResultCode ExportExcel(const IKRV_YHBA_PYCJBGBSBInfo *report, const QString &fileName,
                                   IProgressView *progress) = 0;
};
