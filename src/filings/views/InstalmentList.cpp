/*
 * Lists instalment filings and starts what can be done with them: adding, opening, deleting,
 * sending and fetching feedback. Load asks the manager for the filings, picks those to show and
 * hands them to the grid, which calls back for cell texts and button states. Sending and feedback
 * check the whole choice before they call the manager, and reload afterwards because the states
 * may have changed. Opening leads to the detail page, which is read-only for a declared filing.
 */
#include "FilingPage.h"
#include "InstalmentPages.h"
#include "Views.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Filings.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QLabel>

namespace {

// The instalment filings of the income month, and older ones that wait to be sent or for an answer.
class Tfrm_FQBADeclare final : public TFilingList {
public:
    Tfrm_FQBADeclare()
        : TFilingList("Tfrm_FQBADeclare", QStringLiteral("frmFQBADeclare"), QStringLiteral("分期备案情况申报表")),
          m_manager(GetYHBAFQBADeclareInfoMgr()), m_count(new QLabel)
    {
        // The rest of the class uses m_manager without a check, so a null ends the construction
        // here.
        if (!m_manager)
            throw Error(QStringLiteral("创建分期备案申报信息管理接口失败！"));
        setWindowTitle(QStringLiteral("分期备案申报"));
        AddTool(m_tools, "btn_Add", "添加", [this] { Open(NewInstalmentPage(nullptr, false)); });
        m_modify = AddTool(m_tools, "btn_Modify", "修改", [this] { OpenChosen(false, "请选择需要修改的数据项。"); });
        m_delete = AddTool(m_tools, "btn_Del", "删除", [this] {
            Delete(
                [this](IItems *filings) {
                    return m_manager->SaveDeclareInfos(filings, QStringLiteral("SAVETYPE=DELETE;"), ProgressWindow());
                },
                m_manager->GetErrorInfo());
        });
        m_view = AddTool(m_tools, "btnView", "查看", [this] { OpenChosen(true, "请选择需要查看的数据项。"); });
        m_send = AddTool(m_tools, "btnFSSB", "发送申报", [this] { Send(); });
        m_feedback = AddTool(m_tools, "btnHQFK", "获取反馈", [this] { FetchFeedback(); });
        m_tools->addStretch();

        m_grid = AddGrid(m_layout, "pnlClientPanel");
        m_grid->SetColumns({{.Width = 30, .Fixed = true},
                            PlainColumn("序号", 50, Qt::AlignCenter),
                            PlainColumn("分期备案类别", 360),
                            PlainColumn("备案编号", 140),
                            PlainColumn("备案时间", 170),
                            PlainColumn("备案人数", 90, Qt::AlignRight),
                            PlainColumn("申报状态", 110)});
        m_grid->SetAutoSizeColumn(2, 300);
        m_grid->SetEmptyText(QStringLiteral("本月没有分期备案，点击【添加】开始。"));
        m_grid->OnGetText = [this](const TVSTCell &cell) { return CellText(cell); };
        m_grid->OnChange = [this](IBusinessObject *) { UpdateButtons(); };
        // Asks for editing, but OpenFiling turns that into viewing when the filing is declared.
        m_grid->OnDblClick = [this](const TVSTCell &cell) {
            Run("vstDataDblClick", [&] { OpenFiling(*As<IFiling>(cell.Row), false); });
        };
        m_count->setObjectName(QStringLiteral("lblPageRecCount"));
        m_layout->addWidget(m_count);
    }

private:
    QString CellText(const TVSTCell &cell) const
    {
        const auto &filing = *As<IKRV_YHBA_FQBADeclareInfo>(cell.Row);
        switch (cell.Column) {
        case 1:
            return QString::number(cell.Index.row() + 1);
        case 2:
            return filing.KindName();
        case 3:
            return filing.BABH();
        case 4:
            return TimeText(filing.BASJ());
        case 5:
            return QString::number(filing.BARS());
        case 6:
            return StateText(filing);
        default:
            return {};
        }
    }

    // Joins two states into one number: SBZT 2 and CLZT 3 make 23, a success, while SBZT 0 and
    // CLZT 4 make 4, a failure. Pairs stay distinct as long as CLZT has one digit. A pair without
    // a case gives an empty text.
    static QString StateText(const IKRV_YHBA_FQBADeclareInfo &filing)
    {
        // Comes before the pairs, so a void filing shows as void whatever its other two states
        // are.
        if (filing.ZT() == fisVoid) // by the tax office
            return QStringLiteral("作废");
        switch (filing.SBZT() * 10 + filing.CLZT()) {
        case 0:
            return QStringLiteral("未申报");
        case 4:
            return QStringLiteral("申报失败");
        case 23:
            return QStringLiteral("申报成功");
        case 25:
            return QStringLiteral("申报处理中");
        default:
            return {};
        }
    }

    void Load() override
    {
        Ref<IItems> all;
        const Ref<IItems> shown = m_manager->NewDeclareInfos();
        const QString month = GlobalSystemBusinessInfo()->SDYF();
        // No month is passed, because the loop below does the filtering: in May, a filing of March
        // is listed while it isn't settled, and one of May in either case. An error is shown at
        // the end, after the grid has been filled.
        const bool isLoaded = m_manager->QueryDeclareInfos(all, {}, ProgressWindow()) == 0;
        for (int index = 0; index < all->GetCount(); ++index) {
            if (const auto &filing = *all->At<IFiling>(index); filing.SDYF() == month || !IsSettled(filing))
                shown->Add(all->Get(index));
        }
        ShowMonth(month);
        ShowRows(shown.Get());
        m_count->setText(QStringLiteral("共%1条记录").arg(shown->GetCount()));
        if (!isLoaded)
            ShowInfo(m_manager->GetErrorInfo()->GetErrorText());
    }

    void UpdateButtons() override
    {
        const bool hasRows = m_grid->RowCount() > 0;
        for (TKRVSpeedButton *button : {m_delete, m_view, m_send, m_feedback})
            button->setEnabled(hasRows);
        // Modify stays enabled while nothing is chosen, so that OpenChosen can ask for a choice.
        // Otherwise the first chosen filing decides, which is also the one OpenChosen opens.
        const std::vector<IBusinessObject *> chosen = m_grid->GetSelectedList();
        m_modify->setEnabled(hasRows && (chosen.empty() || !IsDeclared(*As<IFiling>(chosen.front()))));
    }

    void OpenFiling(const IFiling &filing, bool isReadOnly)
    {
        Open(NewInstalmentPage(&filing, isReadOnly || IsDeclared(filing)));
    }

    void OpenChosen(bool isReadOnly, const char *nothing)
    {
        const std::vector<IBusinessObject *> chosen = m_grid->GetSelectedList();
        if (chosen.empty())
            return ShowInfo(QString::fromUtf8(nothing));
        OpenFiling(*As<IFiling>(chosen.front()), isReadOnly);
    }

    // Whoever has left can't pay in instalments; empty when the filing can be sent.
    QString FindFault(const IKRV_YHBA_FQBADeclareInfo &filing) const
    {
        Ref<IItems> rows;
        IKRV_YHBA_FQBAManager &manager = *GetYHBAFQBAManager();
        // A failed query counts as a fault too: its error text is returned, and the filing isn't
        // sent with its persons unchecked.
        if (manager.QueryItems(rows, &filing, ProgressWindow()) != 0)
            return manager.GetErrorInfo()->GetErrorText();
        QStringList left;
        for (int index = 0; index < rows->GetCount(); ++index) {
            const INsrItem *const person = rows->At<IFilingRow>(index)->Person();
            // NSRZT 0 is the normal state. A row without a person has no state to check and is
            // passed over.
            if (!person || person->NSRZT() == 0)
                continue;
            left << QStringLiteral("姓名[%1]证件类型[%2]证件号码[%3]，人员状态为[非正常]，请修改。")
                        .arg(person->XM(), GetZZLXCodeDict()->GetNameByCode(person->ZZLX()), person->ZZHM());
        }
        if (!left.isEmpty())
            return left.join(u'\n');
        // Comes last, so persons with a fault are reported ahead of an earlier declaration.
        return IsDeclared(filing)
            ? QStringLiteral("备案时间：%1 为已申报数据，不可再次申报。").arg(TimeText(filing.BASJ()))
            : QString();
    }

    // Also clears the choice, so the user has to select again before the next try.
    void Refuse(const QString &reason)
    {
        ShowInfo(reason);
        m_grid->SelectAll(false);
    }

    void Send()
    {
        if (!ConfirmUnverifiedPersons())
            return;
        const Ref<IItems> chosen = Chosen();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请选择申报的数据。"));
        // All are checked before the manager is called: with three chosen and a fault in the
        // second, none is sent.
        for (int index = 0; index < chosen->GetCount(); ++index) {
            if (const QString fault = FindFault(*chosen->At<IKRV_YHBA_FQBADeclareInfo>(index)); !fault.isEmpty())
                return Refuse(fault);
        }
        (void)m_manager->SendDeclare(chosen.Get(), ProgressWindow());
        // The outcome is taken from the manager's error info, not from the return value. Load
        // comes last, so the grid shows the states after sending.
        ShowOutcome("发送申报", m_manager->GetErrorInfo());
        (void)OfferAccepted(*chosen, *m_manager, m_manager->GetErrorInfo());
        Load();
    }

    void FetchFeedback()
    {
        const Ref<IItems> chosen = Chosen();
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请勾选要获取反馈的备案。"));
        // One filing that is still new stops the request for all the chosen ones.
        for (int index = 0; index < chosen->GetCount(); ++index) {
            if (chosen->At<IFiling>(index)->ZT() == fisNew)
                return Refuse(QStringLiteral("报表状态为[未申报]的报表不允许获取反馈"));
        }
        (void)m_manager->GetFeedback(chosen.Get(), ProgressWindow());
        ShowOutcome("反馈结果", m_manager->GetErrorInfo());
        Load();
    }

    IKRV_YHBA_FQBADeclareInfoMgr *const m_manager;
    // Set in the constructor before the grid gets its OnChange, because UpdateButtons uses all
    // five without a check.
    TKRVSpeedButton *m_modify, *m_delete, *m_view, *m_send, *m_feedback;
    QLabel *const m_count;
};

// The class can't be named outside this file, so this object, made at program start, connects it
// with its view number.
const FilingView view("10-01-00-00", [](const QString &) { return OpenView<Tfrm_FQBADeclare>("ShowFQBADetail"); });

} // namespace
