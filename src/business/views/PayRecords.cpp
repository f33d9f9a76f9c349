/*
 * Lists the tax payments recorded for business income and lets the user narrow, export or certify
 * them. A search checks the dates, builds a condition from the fields and either asks the manager
 * or reuses the records in m_fetched. The matching records then go into m_shown, which feeds both
 * the grid and the export. m_last and m_shownPerson describe what these two lists hold, so they
 * have to change together with them. Certificates start from the ticked rows and are first issued,
 * then saved into a folder.
 */
#include "PayTaxReceipts.h"
#include "Views.h"
#include "controls/forms/Exported.h"
#include "controls/forms/PersonBoxes.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/FetchList.h"
#include "controls/grid/VstUtils.h"
#include "controls/style/Look.h"
#include "frame/ExchangeInfos.h"
#include "frame/services/Business.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/services/TaxPayment.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"
#include "payment/common/PayPage.h"

#include <QDir>
#include <QTreeView>

namespace {

// What investors have paid for their business income, and the certificates of it.
class TfrmJKJLCXView final : public TPaymentPage {
public:
    TfrmJKJLCXView() : TPaymentPage("TfrmJKJLCXView", QStringLiteral("frmJKJLCX")), m_manager(GetSCJYTaxPayManager())
    {
        // Later methods use these three services without a null check, so the page refuses to open
        // when one is absent.
        if (!m_manager || !GetHDXXManager() || !GetSCJYDecFeedManager())
            throw Error(QStringLiteral("创建生产经营网上缴款接口失败！"));
        // The lists exist before the first search, so Export can ask m_shown for its count at any
        // time.
        m_last = m_manager->NewCondition();
        m_fetched = m_manager->NewPayRecords();
        m_shown = m_manager->NewPayRecords();
        m_export = AddTool("btnExport", "导出", [this] { Export(); });
        m_certify = AddTool("btnWSZMKJ", "完税证明开具", [this] { IssueCertificates(); });
        m_tools->addStretch();
        AddSearch();
        AutoCreateVST();
    }

private:
    void AddSearch()
    {
        auto *const panel = new QWidget;
        QHBoxLayout *const line = AddConditions(panel, m_person.name, m_person.number, *m_from, *m_to, *m_kind);
        // The text of the date fields is checked before the period. A refused period leaves the
        // rows and the remembered condition as they were.
        TKRVSpeedButton *const query = AddButton(line, "btnQuery", "查询", false, [this] {
            if (!HasWrongDate(this) && CheckSKSSQQZ(*m_from, *m_to))
                LoadSCJYJKJLCXItems();
        });
        TKRVSpeedButton *const clear = AddButton(line, "btnClear", "重置", false, [this] { InitSearchCondition(); });
        line->addStretch();
        AddSearchPanel(panel, query, clear);
    }

    void AutoCreateVST()
    {
        m_grid = AddGrid(m_layout, "pnlVST");
        m_grid->SetShowFooter(false);
        m_grid->SetShowSelectAll(true);
        m_grid->SetAllowSort(true);
        const auto text = [](const char *caption, const char *property, int width) {
            TVSTColumn column = Column(caption, property, width);
            column.SortType = stText;
            return column;
        };
        // Unlike the text columns, amounts keep the sort type that Column gives them.
        const auto amount = [](const char *caption, const char *property, int width) {
            TVSTColumn column = Column(caption, property, width);
            column.Alignment = Qt::AlignRight;
            return column;
        };
        // The property names double as keys: OnGetText hands them to GetPropValueByName, and BBLB
        // and ZZHM are also compared by name below. A renamed property has to change in both
        // places.
        m_grid->SetColumns({{.Width = 30, .Fixed = true},
                            text("姓名", "XM", 90),
                            text("证件类型", "ZZLX", 100),
                            text("证件号码", "ZZHM", 180),
                            text("税款所属期起", "SKSSQQ", 85),
                            text("税款所属期止", "SKSSQZ", 85),
                            Column("报表类型", "BBLB", 106),
                            amount("应补/退税额", "ZSJE", 135),
                            amount("滞纳金", "ZNJ", 120),
                            text("电子税票号", "DZSPHM", 150),
                            amount("缴税金额", "ZFJE", 135),
                            text("缴税状态", "ZFZTMC", 120),
                            text("缴税方式", "JKFSMC", 150),
                            text("缴税日期", "JKRQ", 90)});
        m_grid->SetEmptyText(QStringLiteral("请选择税款所属期，然后点击【查询】。"));
        // BBLB holds a code, so its name is looked up; the other columns show the property as it
        // is.
        m_grid->OnGetText = [this](const TVSTCell &cell) {
            const auto &record = *As<ISCJYJKJLCXItem>(cell.Row);
            const QString property = m_grid->Columns.GetItem(cell.Column)->PropName;
            return property == u"BBLB" ? GetSCJYDecFeedManager()->GetBBLBName(record.BBLB())
                                       : record.GetPropValueByName(property);
        };
        // A record without an NSRID belongs to an investor who isn't registered here. The
        // explanation appears on the ZZHM column alone; other cells get an empty hint.
        m_grid->OnGetHint = [this](const TVSTCell &cell) {
            const auto &record = *As<ISCJYJKJLCXItem>(cell.Row);
            const bool isUnknown =
                record.NSRID().isEmpty() && m_grid->Columns.GetItem(cell.Column)->PropName == u"ZZHM";
            return isUnknown ? QStringLiteral("该投资者信息未在【人员信息采集】功能中采集，无法显示完整的证件号码。")
                             : QString();
        };
    }

    void Open() override { InitSearchCondition(); }

    void InitSearchCondition()
    {
        ShowDefaultPeriod(*m_from, *m_to);
        m_kind->setCurrentIndex(0);
        // The boxes are emptied before the loop because each reset runs it again and would add the
        // same persons once more.
        m_person.Clear();
        const INsrItems &persons = *GetTaxNsrManager()->GetAllNsrItems();
        for (int index = 0; index < persons.GetCount(); ++index) {
            // A person with an empty ZRRDZDAH isn't offered as a choice.
            if (INsrItem *const person = persons.GetNsrItem(index); !person->ZRRDZDAH().isEmpty())
                m_person.Add(person);
        }
    }

    Ref<ISCJYTaxPayCondition> Condition() const
    {
        // A new object is built from the fields, so m_last keeps describing the fetched records
        // until a new answer has arrived.
        Ref<ISCJYTaxPayCondition> condition = m_manager->NewCondition();
        // The chosen months are widened to whole days: 2024-02 to 2024-03 becomes 2024-02-01 to
        // 2024-03-31.
        condition->SetSKSSQQ(FirstDayOf(*m_from));
        condition->SetSKSSQZ(LastDayOf(*m_to));
        condition->SetJKJLCX(1);
        condition->SetBBLB(m_kind->currentData().toInt());
        // NSRID is set just when a person is chosen. The comparisons below read an empty one as
        // everybody.
        if (const INsrItem *const person = m_person.Person())
            condition->SetNSRID(person->NSRID());
        return condition;
    }

    // Asks only when what is here can't answer.
    void LoadSCJYJKJLCXItems()
    {
        const Ref<ISCJYTaxPayCondition> condition = Condition();
        // m_isFetched is tested first, since m_last is blank until the first answer and says
        // nothing about the records.
        const bool isSamePeriod = m_isFetched && condition->SKSSQQ() == m_last->SKSSQQ()
            && condition->SKSSQZ() == m_last->SKSSQZ() && condition->BBLB() == m_last->BBLB();
        // The same question for the same investor changes nothing, so the rows stay as they are.
        if (isSamePeriod && condition->NSRID() == m_shownPerson)
            return;
        // The records at hand may be those of one investor.
        const bool isKnown = isSamePeriod && (m_last->NSRID().isEmpty() || m_last->NSRID() == condition->NSRID());
        const QString nothing = QStringLiteral("没有符合查询条件的缴款记录！");
        // After a search for everybody, choosing investor A in the same period just filters the
        // records at hand. After a search for A alone, choosing B asks again. It also asks again
        // when the records at hand hold none of the chosen investor.
        if (!isKnown || !HasRecordsOf(condition->NSRID())) {
            if (!FetchList(*m_grid, QStringLiteral("缴款记录"), nothing, m_manager->GetErrorInfo(),
                           [&] { return m_manager->QueryPayRecords(m_fetched, condition.Get(), ProgressWindow()); }))
                return;
            // Reached after FetchList has returned true, so a failed request isn't remembered as
            // answered.
            m_isFetched = true;
            m_last->AssignFrom(condition.Get());
        }
        m_shownPerson = condition->NSRID();
        // m_fetched stays whole and m_shown is rebuilt from it, so another investor can be chosen
        // later without a new request.
        m_shown->Clear();
        for (int index = 0; index < m_fetched->GetCount(); ++index) {
            if (ISCJYJKJLCXItem *const record = m_fetched->GetItem(index); IsOf(*record, m_shownPerson))
                m_shown->Add(record);
        }
        const bool hasRecords = m_shown->GetCount() > 0;
        m_export->setEnabled(hasRecords);
        m_certify->setEnabled(hasRecords);
        m_grid->SetRows(m_shown.Get());
        if (!hasRecords)
            ShowInfo(nothing);
    }

    static bool IsOf(const ISCJYJKJLCXItem &record, const QString &nsrid)
    {
        // An empty id matches each record, which is how a search for everybody passes through the
        // same filter.
        return nsrid.isEmpty() || record.NSRID() == nsrid;
    }
    bool HasRecordsOf(const QString &nsrid) const
    {
        for (int index = 0; index < m_fetched->GetCount(); ++index) {
            if (IsOf(*m_fetched->GetItem(index), nsrid))
                return true;
        }
        return false;
    }

    void Export()
    {
        if (m_shown->GetCount() == 0)
            return ShowInfo(QStringLiteral("没有需要导出的数据。"));
        // Turns 2024-03-01 into 2024年03月01日. A text that isn't an ISO date gives an empty string.
        const auto day = [](const QString &text) {
            return QDate::fromString(text, Qt::ISODate).toString(QStringLiteral("yyyy年MM月dd日"));
        };
        // Period and kind come from m_last and not from the fields, which may have been changed
        // since the rows were loaded. Kind 0 means no choice and adds nothing to the name.
        const QString kind = m_last->BBLB() == 0 ? QString() : GetSCJYDecFeedManager()->GetBBLBName(m_last->BBLB());
        QString fileName = QStringLiteral("%1-%2%3的缴款记录").arg(day(m_last->SKSSQQ()), day(m_last->SKSSQZ()), kind);
        if (!AskExportFile(fileName, QStringLiteral("缴款记录导出"), QStringLiteral("导出Excel文件（*.xls）|*.xls"),
                           QStringLiteral(".xls")))
            return;
        const auto info = MakeRef<TExportInfo>();
        info->SetExportOption(1);
        info->SetFileName(fileName);
        // The export takes all rows shown, whether ticked or not.
        info->SetData(m_shown.Get());
        const int result = m_manager->ExportPayRecords(info.Get(), ProgressWindow());
        ShowExportResult(result, m_manager->GetErrorInfo(), fileName);
    }

    void IssueCertificates()
    {
        // One copy of the ticks serves both issuing and saving, so both steps work on the same
        // records even if the ticks change in between.
        const Ref<ISCJYJKJLCXItems> chosen = m_manager->NewPayRecords();
        for (IBusinessObject *record : m_grid->GetCheckedList())
            chosen->Add(record);
        if (chosen->GetCount() == 0)
            return ShowInfo(QStringLiteral("请先勾选需要开具完税证明的记录。"));
        if (!GlobalUIService()->Confirm(QStringLiteral("确认需要对选中的记录开具完税证明吗？")))
            return;
        const bool isIssued = m_manager->IssueTaxCertificates(chosen.Get(), ProgressWindow()) == 0;
        // The result list appears after success and failure alike, because the message is wanted
        // in both cases.
        GlobalUIService()->ShowResultList(Said(), QStringLiteral("保存;确定"), QStringLiteral("完税证明开具结果"));
        QString folder;
        // The folder is asked for after a successful issue. Giving up here leaves the certificates
        // issued but not saved.
        if (!isIssued || !GlobalUIService()->SelectFolder(folder, QStringLiteral("选择导出完税证明的文件夹")))
            return;
        if (!QDir(folder).exists())
            return ShowInfo(QStringLiteral("选择的文件夹目录不存在！"));
        // On 2024-05-07 the folder name ends in _20240507. A second save on that day goes into the
        // same folder, as mkpath accepts one that exists.
        const QString target = QDir(folder).filePath(QStringLiteral("经营所得个人所得税完税证明_")
                                                     + QDate::currentDate().toString(QStringLiteral("yyyyMMdd")));
        QDir().mkpath(target);
        const auto info = MakeRef<TExportInfo>();
        // The file name is a folder here, unlike in Export.
        info->SetFileName(target);
        info->SetData(chosen.Get());
        if (m_manager->SaveTaxCertificates(info.Get(), ProgressWindow()) == 0)
            ShowExported(target, QStringLiteral("完税证明已保存到指定目录，请自行获取。"));
        else
            ShowInfo(Said());
    }

    QString Said() const { return m_manager->GetErrorInfo()->GetMessage(); }

    // Borrowed from the service accessor; the page doesn't delete it.
    ISCJYTaxPayManager *const m_manager;
    TPersonBoxes m_person;
    // Created without a parent. The layouts in AddConditions hand the fields to the search panel,
    // which owns them from then on.
    TKRVDateEdit *const m_from = new TKRVDateEdit, *const m_to = new TKRVDateEdit;
    TKRVComboBox *const m_kind = new TKRVComboBox;
    TKRVSpeedButton *m_export, *m_certify;
    TVSTGridViewer *m_grid = nullptr;

    Ref<ISCJYTaxPayCondition> m_last; // what was asked
    bool m_isFetched = false;
    // The investor m_shown was filtered by. It can be narrower than m_last: after a search for
    // everybody and a choice of A, m_last has no NSRID while this holds A's.
    QString m_shownPerson;
    Ref<ISCJYJKJLCXItems> m_fetched, m_shown;
};

} // namespace

int ShowLSCX()
{
    return OpenView<TfrmJKJLCXView>("ShowLSCX");
}
