#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"

struct IKRV_DeclareManager;
struct IKRV_ExportMgr;

// An entry of the list of reports: an income item, an attached schedule or a link to another function.
struct IKRV_ReportItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{AE1F3F9E-C291-46BF-88EA-146DBD8A820D}";

    virtual QString GetName() const = 0;
    virtual QString GetCode() const = 0; // the GUID of the manager behind it
    virtual bool GetEnable() const = 0;
    virtual IBusinessObject *GetTaxItemManager() = 0; // raises when there is none
    virtual QString GetNbFuncCode() const = 0;
    virtual void SetName(const QString &value) = 0;
    virtual void SetCode(const QString &value) = 0;
    virtual void SetEnable(bool value) = 0;
    virtual void SetNbFuncCode(const QString &value) = 0;
    virtual void SetTaxItemManager(IBusinessObject *manager) = 0;
    virtual void BeginLoad() = 0;
    virtual void EndLoad() = 0;
};

struct IKRV_ReportItems : virtual IItems {
    static constexpr char Guid[] = "{AC9C81EF-CE21-4363-8D2D-D1B57EF0E17C}";

    virtual IKRV_ReportItem *GetItem(int index) const = 0;
    virtual int IndexOf(const IKRV_ReportItem *item) const = 0;
    virtual int IndexOfCode(const QString &code) const = 0;
    virtual int IndexOfName(const QString &name) const = 0;
    virtual int NewItem(IKRV_ReportItem *&item) = 0; // appended; its position
    virtual int AddItem(IKRV_ReportItem *item) = 0;
    virtual void InsertItem(int index, IKRV_ReportItem *item) = 0;
    virtual int RemoveItem(const IKRV_ReportItem *item) = 0;
    virtual void AssignItems(const IKRV_ReportItems *source, bool clear) = 0;
};

struct IKRV_CategoryItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{97123FC0-2BFB-490A-9ABA-960AA04D279E}";

    virtual QString GetName() const = 0;
    virtual QString GetCode() const = 0;
    virtual bool GetEnable() const = 0; // at least one of its reports is offered
    virtual IKRV_ReportItems *GetReportItems() = 0;
    virtual Ref<IKRV_ReportItems> NewReportItems() = 0;
    virtual void SetName(const QString &value) = 0;
    virtual void SetCode(const QString &value) = 0;
};

struct IKRV_CategoryItems : virtual IItems {
    static constexpr char Guid[] = "{51F7A14B-1F54-4D32-8F3A-A46E4043DA11}";

    virtual IKRV_CategoryItem *GetItem(int index) const = 0;
    virtual int IndexOf(const IKRV_CategoryItem *item) const = 0;
    virtual int IndexOfName(const QString &name) const = 0;
    virtual int IndexOfCode(const QString &code) const = 0; // in any letter case
    virtual int NewItem(IKRV_CategoryItem *&item) = 0;
    virtual int AddItem(IKRV_CategoryItem *item) = 0;
    virtual void InsertItem(int index, IKRV_CategoryItem *item) = 0;
    virtual int RemoveItem(const IKRV_CategoryItem *item) = 0;
    virtual void AssignItems(const IKRV_CategoryItems *source, bool clear) = 0;
};

// The way into one kind of income: its reports and schedules, and the managers of declaration and export.
struct IKRV_CategoryManager : virtual IBusinessObject {
    virtual IKRV_CategoryItems *GetReportCategories() = 0;
    virtual IKRV_CategoryItems *GetAnnexCategories() = 0;
    virtual IKRV_DeclareManager *GetDeclareManager() = 0;
    virtual ResultCode ReSet() = 0; // forgets the month; 0 or -1
    virtual IKRV_ExportMgr *GetExportMgr() = 0;
};
