/*
 * Carries out the work on records that needs no exchange with the tax authority: setting up
 * paging, loading, saving, checking and summing deductions. The public operations mostly run
 * inside Run, which empties m_error first, so a message belongs to the latest operation. Init has
 * to succeed before Reset does anything, as it hands m_all and m_page to the pager. Saving goes
 * through TrySave, which reports a refused record as false and so lets the callers go on with the
 * others.
 */
#include "GryljManager.h"

#include "GryljDeductions.h"
#include "GryljQueryCondition.h"
#include "frame/Ask.h"
#include "frame/Module.h"
#include "frame/MonthText.h"
#include "frame/Painting.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "income/Employment.h"
#include "income/ResultFile.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

static const QString LineEnd = QStringLiteral("\r\n");

// The list of persons starts empty and is filled by Init or, if it is empty then, by
// GetChangedItems.
TKRV_GryljManager::TKRV_GryljManager() : m_persons(GetTaxNsrManager()->NewNsrItems()) { }

Ref<IKRV_GryljQueryCondition> TKRV_GryljManager::NewQueryCondition()
{
    return MakeRef<TKRV_GryljQueryCondition>();
}

// Whose employment in the year allows a deduction, once the tax authority knows them.
void TKRV_GryljManager::FilterPersons()
{
    // The codes are compared as numbers, since RZSGLX is one: a code "07" would become 7, while an
    // empty code is taken as 10.
    const Ref<IRZSGCYLXCodeDict> kinds = GetRZSGCYLXCodeDict();
    QList<int> allowed;
    for (const QString &code : {kinds->GetEmployeeCode(), kinds->GetInsuranceAgentCode(),
                                kinds->GetSecuritiesBrokerCode(), kinds->GetInternCode()})
        allowed.append(code.isEmpty() ? 10 : code.toInt());
    // Emptied first, so that a second call doesn't list the same persons twice.
    m_persons->Clear();
    const Employment employment = Employment::InYear(GlobalSystemBusinessInfo()->SDNF());
    const auto deducts = [&](int kind) { return allowed.contains(kind); };
    const INsrItems *const all = GetTaxNsrManager()->GetAllNsrItems();
    for (int index = 0; index < all->GetCount(); ++index) {
        PaintNowAndThen();
        INsrItem *const person = all->GetNsrItem(index);
        // Three things are needed: an archive number, employment within the year, and an allowed
        // kind. A person whose present kind is not allowed still passes if one of the former kinds
        // is.
        if (!person->ZRRDZDAH().isEmpty() && employment.Of(*person).any()
            && (deducts(person->RZSGLX()) || std::ranges::any_of(employment.FormerKinds(*person), deducts)))
            m_persons->AddNsrItem(person);
    }
}

ResultCode TKRV_GryljManager::Init(const QString &)
{
    // Set back before anything can fail, so that a failed second Init doesn't leave the manager
    // marked as ready by the first.
    m_initialized = false;
    return Run("Init", [&] {
        const QString section = QStringLiteral("SysConfig"), key = QStringLiteral("PageSize");
        const auto number = [](const QString &text) {
            return static_cast<int>(
                PropertyText::ToInteger(text, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
        };
        // The user's own page size goes before the general one, and 0 stands for none: with 1000
        // in general and 0 for the user the pager gets 1000, with 50 for the user it gets 50.
        ISubAppInfo *const settings = GlobalDKDJSubAppInfo();
        const int usual = number(settings->ReadSysConfig(section, key, QStringLiteral("1000")));
        const int own = number(settings->ReadUserIni(section, key, QStringLiteral("0")));
        if (m_pager->Init(m_all.Get(), m_page.Get(), own != 0 ? own : usual) != 0)
            throw Refusal(m_pager->ErrorInfo());
        FilterPersons();
        m_initialized = true;
        return 0;
    });
}

void TKRV_GryljManager::Reset()
{
    // The pager has no lists until Init has succeeded, so there is nothing to set back before.
    if (!m_initialized)
        return;
    // The lists are emptied before the pager returns to page 1. Emptying m_persons also makes the
    // next GetChangedItems work them out anew.
    m_condition->Reset();
    m_all->Clear();
    m_page->Clear();
    m_persons->Clear();
    m_pager->SetPageIndex(1);
}

IKRV_GryljItems *TKRV_GryljManager::GetPageItems()
{
    // The page is filled again at each call, into the one list that Init gave to the pager. The
    // caller gets a plain pointer to it; the manager keeps the ownership.
    m_pager->FillPage();
    return m_page.Get();
}

INsrItems *TKRV_GryljManager::GetChangedItems()
{
    // An empty list counts as not yet worked out, so the filter runs again at each call as long as
    // nobody qualifies. The result of Run is not passed on: after a failure the list is returned
    // as it is and the message is in m_error.
    if (m_persons->GetCount() == 0)
        Run("GetChangedItems", [&] { return FilterPersons(), 0; });
    return m_persons.Get();
}

ResultCode TKRV_GryljManager::LoadObjects(Ref<IKRV_GryljItems> &items, IKRV_GryljQueryCondition *condition,
                                          IProgressView *)
{
    return Run("LoadObjects", [&] {
        if (!condition)
            throw Refusal(ecMessage, QStringLiteral("查询参数不正确。"));
        // A list that the caller brings is used again; a new one is made only for null.
        if (!items)
            items = NewItems();
        // Open belongs to the class and not to the interface, so the list must be one that
        // NewItems made; a reference cast throws for another implementation.
        dynamic_cast<TKRV_GryljItems &>(*items).Open(GryljStore::Load(*condition));
        return 0;
    });
}

static std::optional<GryljStore::Kind> KindIn(const QString &params)
{
    // The semicolon is part of what is looked for: "SAVETYPE=UPDATE;" gives Update,
    // "SAVETYPE=UPDATE" without it gives nothing. If several are present, the first one tested
    // here wins.
    if (params.contains(u"SAVETYPE=INSERT;"))
        return GryljStore::Insert;
    if (params.contains(u"SAVETYPE=UPDATE;"))
        return GryljStore::Update;
    if (params.contains(u"SAVETYPE=DELETE;"))
        return GryljStore::Delete;
    return std::nullopt;
}

// Whether all of the records could be written; nothing of them stays otherwise.
static bool TrySave(GryljStore::Writer &writer, const std::vector<IKRV_GryljItem *> &items, GryljStore::Kind kind)
{
    // The refusal has to leave AsOne before it is caught, otherwise AsOne would take the portion
    // for a success. Exceptions of other types pass through to the caller.
    try {
        AsOne([&] {
            for (const IKRV_GryljItem *item : items) {
                PaintNowAndThen();
                writer.Save(*item, kind);
            }
        });
        return true;
    } catch (const Refusal &) { // which is in the log
        return false;
    }
}

ResultCode TKRV_GryljManager::SaveObject(IKRV_GryljItem *item, const QString &params)
{
    return Run("SaveObject", [&] {
        if (!item)
            throw Refusal(ecMessage, QStringLiteral("没有待保存的数据。"));
        const std::optional<GryljStore::Kind> kind = KindIn(params);
        if (!kind)
            return -1;
        GryljStore::Writer writer;
        if (!TrySave(writer, {item}, *kind))
            throw Refusal(ecMessage,
                          *kind == GryljStore::Delete ? QStringLiteral("删除失败！") : QStringLiteral("保存失败！"));
        return 0;
    });
}

ResultCode TKRV_GryljManager::SaveObjects(IKRV_GryljItems *items, const QString &params, IProgressView *view,
                                          IKRV_GryljItems *failed)
{
    Progress progress(view, QStringLiteral("正在保存数据，请稍候..."));
    return Run("SaveObjects", [&] {
        const int count = items ? items->GetCount() : 0;
        if (count == 0)
            throw Refusal(ecMessage, QStringLiteral("没有待保存的数据。"));
        const std::optional<GryljStore::Kind> kind = KindIn(params);
        // The caller's list is emptied before the records are read, so it must not be the same
        // list as items.
        const Ref<IKRV_GryljItems> unsaved = failed ? Ref(failed) : NewItems();
        unsaved->Clear();
        GryljStore::Writer writer;
        // With 1200 records the portions are 0 to 499, 500 to 999 and 1000 to 1199, and the
        // progress is moved to 0, 41 and 83.
        constexpr int portion = 500; // records that are undone together
        // A refused record doesn't end this outer unit, because TrySave turns the refusal into
        // false; another exception does, and passes on to Run.
        AsOne([&] {
            for (int first = 0; first < count; first += portion) {
                progress.MoveTo(first * 100 / count);
                std::vector<IKRV_GryljItem *> some;
                for (int index = first; index < std::min(first + portion, count); ++index)
                    some.push_back(items->GetItem(index));
                // If one record of 500 is refused, the whole portion is undone and its records are
                // saved again one at a time, so that 499 stay and one lands in unsaved. Without a
                // known kind nothing is tried and the whole portion lands there.
                if (kind && TrySave(writer, some, *kind))
                    continue;
                for (IKRV_GryljItem *item : some) { // to find the one that can't be
                    if (!kind || !TrySave(writer, {item}, *kind))
                        unsaved->AddItem(item);
                }
            }
        });
        // Losing some records still returns 0. A caller learns of them from the failed list or
        // from the message, not from the result.
        if (const int lost = unsaved->GetCount(); lost > 0)
            m_error->SetError(ecMessage, QStringLiteral("共保存%1条记录，保存失败%2条。").arg(count).arg(lost));
        return 0;
    });
}

ResultCode TKRV_GryljManager::VerifyObject(IKRV_GryljItem *item, const QString &params)
{
    return Run("VerifyObject", [&] {
        if (!item)
            throw Refusal(ecMessage, QStringLiteral("校验对象不存在，请检查。"));
        // The state is taken from the stored record and not from the one passed in, which may have
        // been edited. A new record has no stored one and passes.
        if (const Ref<TKRV_GryljItem> stored = GryljStore::Find(*item); stored && !stored->CanModify())
            throw Refusal(ecMessage, QStringLiteral("该记录已经报送成功，请先更新状态。"));
        if (GryljStore::IsVoucherTaken(*item))
            throw Refusal(ecMessage, QStringLiteral("当前凭证编码已存在，不可重复采集。"));
        if (item->Verify(params) != 0)
            throw Refusal(item->GetErrorInfo());
        return 0;
    });
}

ResultCode TKRV_GryljManager::VerifyObjects(IKRV_GryljItems *items, const QString &params, IProgressView *view)
{
    const Progress progress(view, QStringLiteral("正在校验数据，请稍候..."));
    return Run("VerifyObjects", [&] {
        if (!items || items->GetCount() == 0)
            throw Refusal(ecMessage, QStringLiteral("检查数据不存在，请确认！"));
        QString faults;
        // Faults are gathered over the whole list instead of stopping at the first. The result is
        // 0 even with faults, so the caller has to look at the message.
        for (int index = 0; index < items->GetCount(); ++index) {
            IKRV_GryljItem &item = *items->GetItem(index);
            if (item.Verify(params) != 0)
                faults +=
                    QStringLiteral("[%1]错误信息：%2").arg(item.PZBM(), item.GetErrorInfo()->GetMessage()) + LineEnd;
        }
        if (!faults.isEmpty())
            m_error->SetError(ecMessage, faults);
        return 0;
    });
}

ResultCode TKRV_GryljManager::InitKcItems(const QString &, Ref<IKRV_GryljKcItems> &items)
{
    return Run("InitKcItems", [&] {
        // Filled apart and handed over at the end, so that the caller's list stays as it was if
        // loading throws.
        const Ref<TKRV_GryljKcItems> sums = MakeRef<TKRV_GryljKcItems>();
        GryljDeductions::Load(*sums);
        items = sums;
        return 0;
    });
}

Money TKRV_GryljManager::GetKCJEByNsrID(const QString &nsrid, IProgressView *progress)
{
    // An unknown number needs no test here, since GetKCJE refuses a null person.
    return GetKCJE(GetTaxNsrManager()->FindNsrByID(nsrid), progress);
}

Money TKRV_GryljManager::GetKCJE(INsrItem *person, IProgressView *view)
{
    const Progress progress(view, QStringLiteral("正在查询养老金信息..."));
    // After a failure the caller gets this initial value, so the error information has to be asked
    // to tell it from a real result.
    Money sum;
    Run("GetKCJE", [&] {
        if (!person)
            throw Refusal(ecMessage, QStringLiteral("纳税人不存在，请确认。"));
        sum = GryljDeductions::Of(*person);
        return 0;
    });
    return sum;
}

ResultCode TKRV_GryljManager::VerifyBeforeDeclare(QString &report, IProgressView *view)
{
    const Progress progress(view, QStringLiteral("正在校验个人养老金信息..."));
    return Run("VerifyBeforeDeclare", [&] {
        const ISystemBusinessInfo &periods = *GlobalSystemBusinessInfo();
        // The order by month matters for the headings below, which need the records of a month to
        // stand together.
        const Ref<IDBQuery> query = Select(
            QStringLiteral("SELECT SDYF,NSRID FROM KRV_GRYLJB WHERE KJYWRID=? AND SDNF=? AND SDYF<=? AND YZZT<>? "
                           "ORDER BY SDYF DESC"),
            {GlobalKjywrInfo()->KJYWRID(), periods.SDNF(), periods.SDYF(), gvsVerified});
        QSet<QString> persons;
        QString text, heading;
        for (; !query->Eof(); query->Next()) {
            const QString month = query->Record()->Value(0)->AsText();
            const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(query->Record()->Value(1)->AsText());
            // Skipped before the heading is written, so a month in which no person is found gets
            // none.
            if (!person)
                continue;
            // Counts a person once, however many records there are: three unverified months of one
            // person give three lines but a count of 1.
            persons.insert(person->NSRID());
            // The exchange compares with the month of the line before and remembers the new one,
            // so 202403, 202403, 202401 give two headings.
            if (month != std::exchange(heading, month))
                text += QStringLiteral("==============缴费月份为%1==============").arg(MonthText(month)) + LineEnd;
            text += QStringLiteral("%1[%2]").arg(person->XM(), person->ZZHM()) + LineEnd;
        }
        if (persons.isEmpty())
            return 0;
        GiveResultFile(QStringLiteral("%1位纳税人【个人养老金扣除信息】验证状态不为验证成功，无法享受税前扣除，请您尽快"
                                      "联系纳税人确认缴费凭证信息。")
                               .arg(persons.size())
                           + LineEnd + text,
                       m_error.Get());
        // A result of 1 goes with a filled report; with 0 the report is left untouched.
        report = m_error->GetMessage();
        return 1;
    });
}

static const ServiceRegistration<IKRV_GryljManager, TKRV_GryljManager> registration;
