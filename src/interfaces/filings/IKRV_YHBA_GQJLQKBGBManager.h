#pragma once

#include "IFiling.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IItems.h"

struct IProgressView;

// Somebody who was granted shares or options.
struct IKRV_YHBA_BJLDXJBQKItem : virtual IFilingRow {
    static constexpr char Guid[] = "{0BBEB29E-0D03-473C-B31E-97B835A790DB}";

    virtual QString ZW() const = 0; // code of the position
    virtual Money SYGS() const = 0; // shares
    virtual QString SYJG() const = 0; // price, six decimals
    virtual QDate SYRQ() const = 0; // granted on
    virtual QDate KXQRQ() const = 0; // can be exercised from
    virtual void SetZW(const QString &value) = 0;
    virtual void SetSYGS(Money value) = 0;
    virtual void SetSYJG(const QString &value) = 0;
    virtual void SetSYRQ(const QDate &value) = 0;
    virtual void SetKXQRQ(const QDate &value) = 0;
    virtual ResultCode Verify(QString &message) const = 0;
};

// A report of an incentive with shares: who grants them (SSQY), and whose shares they are (BDQY).
struct IKRV_YHBA_GQJLQKBGBSBInfo : virtual IFiling {
    static constexpr char Guid[] = "{0AA82443-25C5-4CEF-A32D-5340D04BE0F7}";

    virtual QString SSQYMC() const = 0;
    virtual QString SSQYNSRSBH() const = 0;
    virtual QString SSQYGJ() const = 0;
    virtual QString SSQYDZ() const = 0;
    virtual QString SSQYLXR() const = 0;
    virtual QString SSQYDH() const = 0;
    virtual QString BDQYMC() const = 0;
    virtual QString BDQYNSRSBH() const = 0;
    virtual QString BDQYGJ() const = 0;
    virtual QString BDQYDZ() const = 0;
    virtual QString BDQYLXR() const = 0;
    virtual QString BDQYDH() const = 0;
    virtual QString BDQYSHENG() const = 0;
    virtual int SSQYBDQYGX() const = 0; // relation of the two, 1 to 4 or 9 with a note
    virtual QString SSQYBDQYGXBZ() const = 0;
    virtual int GQJLXS() const = 0; // form of the incentive, likewise
    virtual QString GQJLXSBZ() const = 0;
    virtual QDate JDSSGQJLJHRQ() const = 0; // day of the decision
    virtual void SetSSQYMC(const QString &value) = 0;
    virtual void SetSSQYNSRSBH(const QString &value) = 0;
    virtual void SetSSQYGJ(const QString &value) = 0;
    virtual void SetSSQYDZ(const QString &value) = 0;
    virtual void SetSSQYLXR(const QString &value) = 0;
    virtual void SetSSQYDH(const QString &value) = 0;
    virtual void SetBDQYMC(const QString &value) = 0;
    virtual void SetBDQYNSRSBH(const QString &value) = 0;
    virtual void SetBDQYGJ(const QString &value) = 0;
    virtual void SetBDQYDZ(const QString &value) = 0;
    virtual void SetBDQYLXR(const QString &value) = 0;
    virtual void SetBDQYDH(const QString &value) = 0;
    virtual void SetBDQYSHENG(const QString &value) = 0;
    virtual void SetSSQYBDQYGX(int value) = 0;
    virtual void SetSSQYBDQYGXBZ(const QString &value) = 0;
    virtual void SetGQJLXS(int value) = 0;
    virtual void SetGQJLXSBZ(const QString &value) = 0;
    virtual void SetJDSSGQJLJHRQ(const QDate &value) = 0;
    virtual ResultCode Verify(QString &message) const = 0;
};

// Days are "yyyy-MM-dd"; what is empty, or -1, matches everything.
struct IKRV_YHBA_BJLDXJBQKQueryCondition : virtual IBusinessObject {
    static constexpr char Guid[] = "{5D25C54A-0F53-4018-94F0-2757EF8FDAB6}";

    virtual QString BGSJ_Q() const = 0; // reported from and to
    virtual QString BGSJ_Z() const = 0;
    virtual QString QYMC() const = 0; // part of a company's name
    virtual int SBZT() const = 0;
    virtual void SetBGSJ_Q(const QString &value) = 0;
    virtual void SetBGSJ_Z(const QString &value) = 0;
    virtual void SetQYMC(const QString &value) = 0;
    virtual void SetSBZT(int value) = 0;
};

// Results are 0 or -1 with the reason in the error info, which often has a text after a success too. Lists hold
// IKRV_YHBA_GQJLQKBGBSBInfo; a new one is empty.
struct IKRV_YHBA_GQJLQKBGBManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{6A96D4B9-8DD5-42B8-AD4F-3280375E3EBA}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual Ref<IItems> NewSBInfos() = 0;
    virtual Ref<IKRV_YHBA_GQJLQKBGBSBInfo> NewSBInfo() = 0;
    virtual Ref<IKRV_YHBA_BJLDXJBQKItem> NewBJLDXJBQKItem() = 0;
    virtual Ref<IKRV_YHBA_BJLDXJBQKQueryCondition> NewQueryCondition() = 0;
    virtual QString GetSBZTName(int state) = 0;
    virtual int GetSBZTCode(const QString &name) = 0; // -1 for any other text: all states
    virtual ResultCode Declare(IKRV_YHBA_GQJLQKBGBSBInfo *report) = 0; // stores it too
    virtual ResultCode VoidReports(IItems *reports, IProgressView *progress) = 0;
    virtual ResultCode GetFeedback(IItems *reports, IProgressView *progress) = 0;
    virtual ResultCode QueryReports(IItems *reports, const IKRV_YHBA_BJLDXJBQKQueryCondition *condition,
                                    IProgressView *progress) = 0;
    virtual ResultCode DeleteReports(IItems *reports, IProgressView *progress) = 0;
    virtual ResultCode ImportExcel(const QString &fileName, IKRV_YHBA_GQJLQKBGBSBInfo *report,
                                   IProgressView *progress) = 0; // adds to its rows, stores nothing
    virtual ResultCode ExportExcel(const IKRV_YHBA_GQJLQKBGBSBInfo *report, const QString &fileName) = 0;
};
