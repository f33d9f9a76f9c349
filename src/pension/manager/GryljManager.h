/*
 * Declares the manager that offers the whole work on records to the rest of the program: loading,
 * saving, checking, and sending to and asking the tax authority. It owns the list of records, the
 * current page, the pager, the query condition and one error object that the operations share. The
 * getters hand out plain pointers to these, which last as long as the manager does.
 */
#pragma once

#include "GryljItems.h"
#include "GryljStore.h"
#include "frame/CommonObjects.h"
#include "income/Refusal.h"
#include "interfaces/pension/IKRV_GryljManager.h"
#include "interfaces/taxpayer/INsrItems.h"

class Progress;

class TKRV_GryljManager final : public TBusinessObject, public IKRV_GryljManager {
public:
    TKRV_GryljManager();

    Ref<IKRV_GryljItem> NewItem() override { return MakeRef<TKRV_GryljItem>(); }
    // LoadObjects counts on this type, as it casts the list back to it.
    Ref<IKRV_GryljItems> NewItems() override { return MakeRef<TKRV_GryljItems>(); }
    Ref<IKRV_GryljQueryCondition> NewQueryCondition() override;

    ResultCode Init(const QString &params) override;
    ResultCode LoadObjects(Ref<IKRV_GryljItems> &items, IKRV_GryljQueryCondition *condition,
                           IProgressView *progress) override;
    ResultCode SaveObject(IKRV_GryljItem *item, const QString &params) override;
    ResultCode SaveObjects(IKRV_GryljItems *items, const QString &params, IProgressView *progress,
                           IKRV_GryljItems *failed) override;
    ResultCode ImportObjects(IImportInfo *info, IProgressView *progress) override;
    ResultCode ExportObjects(IExportInfo *info, IProgressView *progress) override;
    ResultCode VerifyObject(IKRV_GryljItem *item, const QString &params) override;
    ResultCode VerifyObjects(IKRV_GryljItems *items, const QString &params, IProgressView *progress) override;

    ResultCode Declare(IKRV_GryljItems *items, IProgressView *progress) override;
    ResultCode VerifyBeforeDeclare(QString &report, IProgressView *progress) override;
    ResultCode Update(IKRV_GryljItems *items, IProgressView *progress) override;
    ResultCode Cancel(IKRV_GryljItems *items, IProgressView *progress) override;
    ResultCode Download(INsrItems *persons, const QString &params, IProgressView *progress) override;
    ResultCode VerifyBeforeDownload(const QString &params, IProgressView *progress) override;
    ResultCode TakeNews(IProgressView *progress) override;

    IKRV_GryljItems *GetPageItems() override;
    INsrItems *GetChangedItems() override;
    bool GetInitialized() override { return m_initialized; }
    ResultCode InitKcItems(const QString &params, Ref<IKRV_GryljKcItems> &items) override;
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    IPageInfo *GetPager() override { return m_pager.Get(); }
    IKRV_GryljQueryCondition *GetQueryCondition() override { return m_condition.Get(); }
    IKRV_GryljItems *GetAllItems() override { return m_all.Get(); }
    Money GetKCJEByNsrID(const QString &nsrid, IProgressView *progress) override;
    Money GetKCJE(INsrItem *person, IProgressView *progress) override;
    void Reset() override;

private:
    // What a user has to be told reaches him as it is; what went wrong inside goes to the log.
    template <class Body>
    int Run(const char *operation, Body &&body)
    {
        // Operations may be nested: Declare, for one, comes to SaveObjects through Store, and the
        // inner Run wipes the message of the outer. An operation therefore has to set its own
        // message after its last inner call.
        m_error->Clear();
        return GuardedOrRefused(QByteArray("TKRV_GryljManager.") + operation, m_error.Get(), -1, body);
    }
    void FilterPersons();
    void HearAnswers(Progress &progress);
    // GryljRequests.cpp
    void Store(const Ref<IKRV_GryljItems> &items, const char *kind, IKRV_GryljItems *unsaved);
    // Gathers the outcome over all portions of one enquiry. A record may stand in two lists, for
    // instance in refused for its state and in unsaved because that state could not be stored.
    struct Verification {
        // Just a number, since the report names no verified persons.
        int verified = 0;
        const Ref<TKRV_GryljItems> awaiting = MakeRef<TKRV_GryljItems>();
        const Ref<TKRV_GryljItems> refused = MakeRef<TKRV_GryljItems>();
        const Ref<TKRV_GryljItems> invalid = MakeRef<TKRV_GryljItems>(); // and deleted
        const Ref<TKRV_GryljItems> unsaved = MakeRef<TKRV_GryljItems>();
        // These were asked about but not mentioned in an answer, and their states stay as they
        // were.
        const Ref<TKRV_GryljItems> unanswered = MakeRef<TKRV_GryljItems>();
    };
    // And stores them. Without a report nothing is deleted: what is invalid has failed then.
    Verification AskForStates(IKRV_GryljItems &items, Progress &progress, bool isReported);

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
    const Ref<IPageInfo> m_pager = CreatePageInfo();
    // The call is virtual and runs during construction. That works because the class is final, so
    // its own override is the one called, and that override uses no member.
    const Ref<IKRV_GryljQueryCondition> m_condition = NewQueryCondition();
    // Init gives this list and m_page to the pager. The references are const, so the lists are
    // emptied and refilled but not replaced, and the pager keeps looking at the right ones.
    const Ref<TKRV_GryljItems> m_all = MakeRef<TKRV_GryljItems>();
    const Ref<TKRV_GryljItems> m_page = MakeRef<TKRV_GryljItems>();
    const Ref<INsrItems> m_persons; // who may have records
    // True only after Init has run to its end; Reset does nothing until then.
    bool m_initialized = false;
};
