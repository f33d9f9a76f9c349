/*
 * Lets the program create, load, save, remove, import, export and send two kinds of filings
 * through one class template. The template gets a FilingKind and makes filings and rows through
 * it, while TFilingManager does the sending, checking and storing of whole filings. The two final
 * classes add the row types, and one of them the code names, that their interfaces ask for. Both
 * are registered as services at the end.
 */
#include "Achievement.h"
#include "FilingManager.h"
#include "Folder.h"
#include "Reward.h"
#include "frame/Module.h"

namespace {

// The two kinds of filings about technology differ in what they are, not in what is done with them.
template <class Interface>
class TAchievementFilings : public TFilingManager<Interface> {
public:
    // The base class depends on the template argument, so its members are found only through
    // this->, as in the calls below.
    Ref<IItems> NewSBInfos() override { return MakeRef<TItems>(); }
    Ref<IFiling> NewSBInfo() override { return m_kind.newFiling({}); }
    QString GetSBZTMC(int state) override { return StateCaption(state); }
    ResultCode Declare(IItems *filings, IProgressView *view) override { return this->Send("Declare", filings, view); }
    ResultCode Feedback(IItems *filings, IProgressView *view) override { return this->Ask("Feedback", filings, view); }
    ResultCode VerifySBInfo(const IFiling *filing) override { return this->Verify("VerifySBInfo", filing); }

    ResultCode LoadSBInfos(IItems *filings, IProgressView *view) override
    {
        // The list is emptied before the store is read, so old filings do not stay in it when Load
        // throws. The filter has no key, month or table, which leaves the kind as the only choice.
        const Progress progress(view, QStringLiteral("正在读取数据，请稍候..."));
        filings->Clear();
        return this->Do("LoadSBInfos", [&] {
            Fill(filings, FilingStore::Load(m_kind, {.key = {}, .month = {}, .table = {}}, FilingStore::Whole));
            return 0;
        });
    }

    ResultCode SaveSBInfo(IFiling *filing, const QString &parameters) override
    {
        if (!OnlyRemoves(parameters))
            return this->SaveWhole("SaveSBInfo", filing, nullptr);
        // The comma drops the result of Remove and makes the lambda return 0. The cast to a
        // reference throws for an object that is no TFiling, and it stands inside Do for that
        // reason.
        return this->Do("SaveSBInfo", [&] { return FilingStore::Remove({&dynamic_cast<TFiling &>(*filing)}), 0; });
    }

    ResultCode ExportSBInfo(const IFiling *filing, const QString &fileName) override
    {
        return this->Export("ExportSBInfo", filing, fileName, nullptr);
    }

    ResultCode ImportSBInfos(const QString &folder, IItems *filings, IProgressView *view) override
    {
        return this->Do("ImportSBInfos", [&] {
            const FolderImport import = ImportFolder(m_kind, folder, view);
            // Imported filings are added to what the list already has; it is not cleared here.
            for (const Ref<TFiling> &filing : import.stored)
                filings->Add(filing.Get());
            // The report is set whether or not something was stored. Only an import that stored
            // nothing returns -1, so one stored filing among several is enough for 0.
            this->m_error->SetError(ecMessage, import.report);
            return import.stored.empty() ? -1 : 0;
        });
    }

protected:
    TAchievementFilings(const char *className, const FilingKind &kind)
        : TFilingManager<Interface>(className, kind), m_kind(kind)
    { }

    template <class Row>
    Ref<Row> NewRow(const QString &rows = {}) const
    {
        return As<Row>(m_kind.newRow(rows));
    }

private:
    // Only a reference is kept, so the kind has to outlive the manager; Achievements and Rewards
    // are global constants.
    const FilingKind &m_kind;
};

class TAchievementManager final : public TAchievementFilings<IKRV_YHBA_KJCGBAManager> {
public:
    TAchievementManager() : TAchievementFilings("TAchievementManager", Achievements) { }

    Ref<IKRV_YHBA_KJCGBAJBQKItem> NewJBQKItem() override
    {
        return NewRow<IKRV_YHBA_KJCGBAJBQKItem>(QStringLiteral("JBQK"));
    }
    Ref<IKRV_YHBA_KJCGBAHJRYItem> NewHJRYItem() override
    {
        return NewRow<IKRV_YHBA_KJCGBAHJRYItem>(QStringLiteral("HJRY"));
    }
};

class TRewardManager final : public TAchievementFilings<IKRV_YHBA_KJCGZHXJJLBAManager> {
public:
    TRewardManager() : TAchievementFilings("TRewardManager", Rewards) { }

    Ref<IKRV_YHBA_KJCGZHXJJLBAItem> NewItem() override { return NewRow<IKRV_YHBA_KJCGZHXJJLBAItem>(); }
    QStringList GetKJCGLXNames() override { return RewardCodes::Names("KJCGLX"); }
    QStringList GetZHFSNames() override { return RewardCodes::Names("ZHFS"); }
    QString GetZHFSName(const QString &code) override { return RewardCodes::NameOf("ZHFS", code); }
    QString GetZHFSCode(const QString &name) override { return RewardCodes::CodeOf("ZHFS", name); }
    QString GetKJCGLXName(const QString &code) override { return RewardCodes::NameOf("KJCGLX", code); }
    QString GetKJCGLXCode(const QString &name) override { return RewardCodes::CodeOf("KJCGLX", name); }
    QString GetKJYWRLXName(const QString &code) override { return RewardCodes::NameOf("KJYWRLX", code); }
};

const ServiceRegistration<IKRV_YHBA_KJCGBAManager, TAchievementManager> achievements;
const ServiceRegistration<IKRV_YHBA_KJCGZHXJJLBAManager, TRewardManager> rewards;

} // namespace
