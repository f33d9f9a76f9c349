/*
 * Lists a company's technology achievement filings in a grid and runs the work done on them, from
 * adding and importing to declaring and fetching feedback. One class serves two kinds of filing: a
 * constant Kind record supplies the texts and columns, and the manager selected by that kind
 * loads, saves and sends. Actions on existing filings start from the chosen rows and stop with a
 * message when there are none. Adding, importing and deleting end in ReadFilings, which fills the
 * grid anew, while declaring and fetching only refresh it.
 */
#include "AchievementForms.h"
#include "FilingPage.h"
#include "Views.h"
#include "controls/fields/PopMenuControl.h"
#include "frame/Items.h"
#include "frame/PropertyText.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QTimer>

namespace {

// The records are written with designated initialisers, which C++ wants in the order of
// declaration, so a field moved here must move in ForShares and ForMoney too. The Chinese texts
// have to be read with QString::fromUtf8.
struct Kind {
    AchievementKind kind;
    const char *className, *caption, *title;
    const char *workbook, *proposal; // of the import template
    const char *folder; // question for it
    bool asksWhenOpened; // what became of filings that are open
    std::vector<ListColumn> columns;
};

PropertyValue Receipt(const IFiling &filing)
{
    return filing.SBJLH();
}
PropertyValue Number(const IFiling &filing)
{
    return filing.BABH();
}
PropertyValue Persons(const IFiling &filing)
{
    return filing.BARS();
}
PropertyValue Time(const IFiling &filing)
{
    return TimeText(filing.BASJ());
}
// Keeps the first ten characters: 2024-05-01 10:20:30 would become 2024-05-01. A shorter text is
// returned whole.
PropertyValue Day(const IFiling &filing)
{
    return TimeText(filing.BASJ()).left(10); // the column is narrow
}
PropertyValue State(const IFiling &filing)
{
    return GetYHBAKJCGBAManager()->GetSBZTMC(filing.ZT());
}
PropertyValue Name(const IFiling &filing)
{
    return filing.GetPropValueByName(QStringLiteral("KJCGMC"));
}
PropertyValue Total(const IFiling &filing)
{
    // A cast to a reference, so a filing without this interface raises std::bad_cast. That is why
    // this function stands only among the columns of ForMoney.
    return dynamic_cast<const IKRV_YHBA_KJCGZHXJJLBASBInfo &>(filing).XJJLZE();
}

const Kind &ForShares()
{
    static const Kind kind = {.kind = AchievementKind::Shares,
                              .className = "Tfrm_KJCGZHBADeclare",
                              .caption = "科技成果转化备案表",
                              .title = "科技成果转化暂不征收备案",
                              .workbook = "科技成果转化暂不征收备案导入模板",
                              .proposal = "科技成果转化暂不征收备案导入模板",
                              .folder = "选择申报表导入文件夹",
                              .asksWhenOpened = false,
                              .columns = {{"申报记录号", 200, Receipt},
                                          {"备案人数", 100, Persons, Qt::AlignRight},
                                          {"备案时间", 180, Time},
                                          {"申报状态", 120, State},
                                          {"备案编号", 160, Number}}};
    return kind;
}

const Kind &ForMoney()
{
    static const Kind kind = {.kind = AchievementKind::Money,
                              .className = "Tfrm_KJCGZHXJJLBADeclare",
                              .caption = "科技成果转化现金奖励备案",
                              .title = "科技成果转化现金奖励备案",
                              .workbook = "科技成果转化现金奖励备案表模板",
                              .proposal = "科技成果转化现金奖励备案表",
                              .folder = "选择导入目录",
                              .asksWhenOpened = true,
                              .columns = {{"申报记录号", 130, Receipt},
                                          {"科技成果名称", 180, Name},
                                          {"备案人数", 100, Persons, Qt::AlignRight},
                                          {"现金奖励总额", 120, Total, Qt::AlignRight},
                                          {"备案时间", 110, Day},
                                          {"申报状态", 100, State},
                                          {"备案编号", 140, Number}}};
    return kind;
}

// The filings about technology of a company, of all months.
class AchievementList final : public TFilingList {
public:
    explicit AchievementList(const Kind &kind)
        : TFilingList(kind.className, QLatin1String(kind.className), QString::fromUtf8(kind.title)), m_kind(kind),
          m_manager(AchievementManager(kind.kind)), m_import(new TPopControl(QStringLiteral("导入")))
    {
        setWindowTitle(QString::fromUtf8(kind.caption));
        AddTool(m_tools, "btnAdd", "添加", [this] { Add(); });
        m_import->setObjectName(QStringLiteral("btnImport"));
        m_import->SetButtonKind(TKRVSpeedButton::mbkClose);
        m_import->AddItem({QStringLiteral("导入文件"), QStringLiteral("N_ImportFile")});
        m_import->AddItem({QStringLiteral("模板下载"), QStringLiteral("N_ModuleDownload")});
        // There are two entries, so whatever isn't the import counts as the download. A third one
        // needs its own test here.
        connect(m_import, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
            entry.Code == u"N_ImportFile" ? Run("DoImportExcel", [this] { Import(); })
                                          : Run("DoModuleDownload", [this] { DownloadTemplate(); });
        });
        m_tools->addWidget(m_import);
        // Buttons made by this helper are also kept in m_others and are disabled while the grid is
        // empty. Add and import are made without it, as they must work before there is any filing.
        const auto addTool = [this](const char *name, const char *caption, auto handler) {
            m_others.push_back(AddTool(m_tools, name, caption, std::move(handler)));
        };
        addTool("btnModify", "修改", [this] { ModifyChosen(); });
        addTool("btnDel", "删除", [this] { DeleteChosen(); });
        addTool("btnFSSB", "发送申报", [this] { Send(); });
        addTool("btnHQFK", "获取反馈", [this] { AskForChosen(); });
        m_tools->addStretch();

        m_grid = AddGrid(m_layout, "pnlClientPanel");
        SetColumns(kind.columns);
        m_grid->SetAutoSizeColumn(2, 130);
        m_grid->SetEmptyText(QStringLiteral("还没有备案，点击【添加】开始。"));
        m_grid->OnDblClick = [this](const TVSTCell &cell) {
            Run("OpenFocusedFiling", [&] { Edit(As<IFiling>(cell.Row)); });
        };
    }

private:
    void Load() override
    {
        ReadFilings();
        // For Shares the left side is already true and the flag isn't touched. For Money the first
        // call finds false, sets it to true and goes on; later calls find true and return, so a
        // reload doesn't fetch again.
        if (!m_kind.asksWhenOpened || std::exchange(m_hasAsked, true))
            return;
        if (const Ref<IItems> open = Waiting(); open->GetCount() > 0)
            Fetch(open, true);
    }

    void ReadFilings(const QString &chosen = {})
    {
        ShowMonth(GlobalSystemBusinessInfo()->SDYF());
        const Ref<IItems> filings = m_manager.NewSBInfos();
        if (m_manager.LoadSBInfos(filings.Get(), ProgressWindow()) != 0)
            ShowInfo(m_manager.GetErrorInfo()->GetErrorText());
        ShowRows(filings.Get());
        Choose(chosen);
    }

    void UpdateButtons() override
    {
        for (TKRVSpeedButton *button : m_others)
            button->setEnabled(m_grid->RowCount() > 0);
    }

    void Add()
    {
        // The editor's answer isn't needed, because the list is read again in either case. The key
        // is taken from the filing after the editor has closed, so that a filing just stored can
        // be chosen in the new list.
        const Ref<IFiling> filing = m_manager.NewSBInfo();
        (void)ShowDetailEditor(m_kind.kind, filing.Get());
        ReadFilings(filing->WYSBH()); // it may have been saved before it was changed once more
    }

    void Edit(IFiling *filing)
    {
        const QString key = filing->WYSBH();
        // The editor works on the listed object itself. After true that object is what was stored,
        // so repainting is enough; after false it has to be replaced by reading the list again.
        if (!ShowDetailEditor(m_kind.kind, filing))
            ReadFilings(key); // what was changed and not saved
        m_grid->Refresh();
    }

    void ModifyChosen()
    {
        const Ref<IItems> chosen = Chosen();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择需修改数据。"));
        // Several rows may be chosen, but the first alone is opened. A declared filing brings up
        // the message and then the editor all the same.
        auto *const filing = chosen->At<IFiling>(0);
        if (IsDeclared(*filing))
            ShowInfo(QStringLiteral("当前记录已申报，只支持查看数据，无法修改，请注意。"));
        Edit(filing);
    }

    void DeleteChosen()
    {
        const Ref<IItems> chosen = Chosen();
        const int count = chosen->GetCount();
        if (count == 0)
            return ShowInfo(QStringLiteral("请选择需删除数据。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("确认要删除这【%1】条记录？").arg(count)))
            return;
        QStringList failures;
        // Each filing is tried by itself, so one failure doesn't stop the others. The run goes
        // from last to first, and the failures are listed in that order. Declared filings don't
        // reach the manager.
        for (int index = count - 1; index >= 0; --index) {
            auto *const filing = chosen->At<IFiling>(index);
            const QString failure = QStringLiteral("申报记录号【%1】删除失败，").arg(filing->SBJLH());
            if (IsDeclared(*filing))
                failures << failure + QStringLiteral("已申报记录不可删除。");
            else if (m_manager.SaveSBInfo(filing, QStringLiteral("SAVETYPE=DELETE;")) != 0)
                failures << failure + QStringLiteral("原因：") + m_manager.GetErrorInfo()->GetMessage();
        }
        // Example: of 5 chosen filings 1 is declared and 1 is refused by the manager. Then failed
        // is 2, and the heading reports 5 to delete, 3 done and 2 failed.
        const auto failed = static_cast<int>(failures.size());
        if (failed == 0) {
            ShowInfo(QStringLiteral("删除成功。"));
        } else {
            const QString line(51, u'=');
            // Each prepend goes in front of what is there, so the parts are added backwards. The
            // result reads line, heading, line, failures.
            failures.prepend(line);
            failures.prepend(QStringLiteral("共需删除【%1】条记录，成功【%2】条，失败【%3】条：")
                                 .arg(count)
                                 .arg(count - failed)
                                 .arg(failed));
            failures.prepend(line);
            GlobalUIService()->ShowResultList(failures.join(QStringLiteral("\r\n")), QStringLiteral("关闭"),
                                              QStringLiteral("删除结果"));
        }
        if (failed < count)
            ReadFilings();
    }

    void Send()
    {
        // Comes before everything else, even the check for an empty choice. Further down, the
        // return value of Declare is dropped because the outcome is shown from the error info, and
        // the grid is refreshed before each message so that it is current behind it.
        if (!ConfirmUnverifiedPersons())
            return;
        const Ref<IItems> chosen = Chosen();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择需申报数据。"));
        (void)m_manager.Declare(chosen.Get(), ProgressWindow());
        m_grid->Refresh();
        ShowOutcome("申报结果", m_manager.GetErrorInfo());
        if (OfferAccepted(*chosen, m_manager, m_manager.GetErrorInfo()))
            m_grid->Refresh();
        if (const Ref<IItems> received = Received(*chosen); received->GetCount() > 0)
            Fetch(received, true);
    }

    // With waits the request is held back first, as after declaring or at opening. The button for
    // feedback passes false and asks at once.
    void Fetch(const Ref<IItems> &filings, bool waits)
    {
        if (waits)
            WaitForAnswer();
        (void)m_manager.Feedback(filings.Get(), ProgressWindow());
        m_grid->Refresh();
        ShowOutcome("反馈结果", m_manager.GetErrorInfo());
    }

    void AskForChosen()
    {
        const Ref<IItems> chosen = Chosen();
        chosen->GetCount() > 0 ? Fetch(chosen, false) : ShowInfo(QStringLiteral("请选择待反馈数据。"));
    }

    void Import()
    {
        QString folder;
        if (!GlobalUIService()->SelectFolder(folder, QString::fromUtf8(m_kind.folder)))
            return;
        const Ref<IItems> filings = m_manager.NewSBInfos();
        // The report below appears after success and failure alike; the list is read again after
        // success only.
        const bool isImported = m_manager.ImportSBInfos(folder, filings.Get(), ProgressWindow()) == 0;
        GlobalUIService()->ShowResultList(m_manager.GetErrorInfo()->GetMessage(), QStringLiteral("保存;关闭"),
                                          QStringLiteral("结果"));
        if (isImported)
            ReadFilings();
    }

    void DownloadTemplate()
    {
        SaveTemplate(
            GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Help/zy/%1.xls").arg(QString::fromUtf8(m_kind.workbook)),
            QString::fromUtf8(m_kind.proposal) + QStringLiteral(".xls"), QStringLiteral("模板文件不存在！"), "保存");
    }

    const Kind &m_kind;
    IAchievementFilings &m_manager;
    TPopControl *const m_import;
    std::vector<TKRVSpeedButton *> m_others; // which need a filing
    bool m_hasAsked = false;
};

// The record is requested inside the lambda, so this definition doesn't build it. That happens at
// the first call of ForShares or ForMoney, and the record then lasts until the program ends, as
// the list keeps a reference to it.
const FilingView shares("10-03-00-00",
                        [](const QString &) { return OpenView<AchievementList>("ShowKJCGZHBADetail", ForShares()); });
const FilingView money("10-04-00-00",
                       [](const QString &) { return OpenView<AchievementList>("ShowKJCGZHXJJLBADetail", ForMoney()); });

} // namespace
