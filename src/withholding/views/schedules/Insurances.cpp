/*
 * Runs the two schedules of insurance deductions, health and pension, with one set of classes. A
 * TInsurancePage holds whatever differs between them: manager, texts, layout and whether a limit
 * is watched. TInsurances feeds the list page with the month's summaries and handles import and
 * export, and it makes a TInsuranceForm for the details of one person. The form works on a copy of
 * the summary and writes it back only after the manager has checked and saved it. Both classes
 * keep a reference to the page description, which therefore has to be static.
 */
#include "Insurances.h"

#include "controls/forms/ViewHelpers.h"
#include "controls/grid/EditLink.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/views/Declaration.h"
#include "income/views/SchedulePage.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/frame/IErrorInfo.h"

#include <QRegularExpression>

namespace {

// What tells the two pages apart.
struct TInsurancePage {
    // A function and not a pointer to the manager, so the manager is fetched when a page or form
    // is made and not when the static description is built.
    IInsuranceManager *(*Manager)();
    TSchedule::TTexts Texts;
    QString Amount; // what the deducted amount is called
    QString Layout;
    QString Widest; // column
    QString EditTitle;
    QString TotalCaption;
    bool HasWarningLimit; // of a month's premiums
};

class TInsuranceForm final : public TScheduleForm {
public:
    explicit TInsuranceForm(const TInsurancePage &page) : m_page(page), m_manager(page.Manager()) { }

    TTexts Texts() const override
    {
        return {m_page.EditTitle, m_page.EditTitle, m_page.TotalCaption, QStringLiteral("您的数据尚未保存，是否保存？"),
                QStringLiteral("取消")};
    }
    QString Layout() const override { return m_page.Layout; }
    QString WidestColumn() const override { return m_page.Widest; }
    bool IsOpen() const override { return IsMonthOpen(); }
    bool SavesOnStep() const override { return true; }

    void Load(IBusinessObject *record) override
    {
        // Editing happens on a copy. The record of the list stays as it was until Save succeeds,
        // so leaving the form needs no undoing.
        m_summary = m_manager->NewSummary();
        m_summary->AssignFrom(record);
    }
    const INsrItem *Person() const override { return m_summary->GetNsr(); }
    // The amount that the details have to add up to, as opposed to GetTotal(), which is what they
    // add up to now.
    Money Required() const override { return m_summary->Amount(); }
    IItems &Items() override { return *m_summary->GetItems(); }
    Ref<IBusinessObject> NewItem() override
    {
        const Ref<IInsuranceItem> item = m_manager->NewItem();
        item->SetKJYWRID(m_summary->KJYWRID());
        item->SetNSRID(m_summary->NSRID());
        item->SetSDYF(m_summary->SDYF());
        // Turns "202403" into "2024-03", the form in which the items hold their months. A new item
        // starts and ends in the month of the summary.
        const QString month = m_summary->SDYF().first(4) + u'-' + m_summary->SDYF().last(2);
        item->SetSBKCYF_Q(month);
        item->SetSBKCYF_Z(month);
        // With an amount of 300 and details of 200 the new item proposes 100. With details of 350
        // the difference is negative, and max makes it 0.
        item->SetBQKCJE(std::max(Money(), m_summary->Amount() - m_summary->GetTotal())); // what is still open
        return item;
    }

    std::unique_ptr<TVSTEditLink> NewEditor(const IBusinessObject &item, const QString &property) const override
    {
        // Only the start month has an editor of its own here; Take makes the end follow it.
        if (property == QLatin1String("SBKCYF_Q"))
            return std::make_unique<TPropertyEditLink>(etMonthStart);
        return TScheduleForm::NewEditor(item, property);
    }
    bool Take(IBusinessObject &item, const QString &property, const QString &value) const override
    {
        if (property != QLatin1String("SBKCYF_Q"))
            return TScheduleForm::Take(item, property, value);
        // Cuts a date down to its month: "2024-03-01" becomes "2024-03". The min is needed because
        // first() mustn't be asked for more characters than there are. A value that starts with
        // "0100" is stored as empty.
        const QString month =
            value.startsWith(QLatin1String("0100")) ? QString() : value.first(std::min<qsizetype>(value.size(), 7));
        // The end is set to the same month as the start, so an edited item covers exactly one
        // month, or none if the value was emptied.
        As<IInsuranceItem>(&item)->SetSBKCYF_Z(month);
        return TScheduleForm::Take(item, property, month);
    }
    TOutcome Save(IBusinessObject *record) override;

private:
    const TInsurancePage &m_page;
    IInsuranceManager *const m_manager;
    Ref<IInsuranceSummary> m_summary;
};

TScheduleForm::TOutcome TInsuranceForm::Save(IBusinessObject *record)
{
    QString field;
    // The same object is read after the check and again after saving, so it has to be used before
    // the next call to the manager changes it.
    IErrorInfo *const error = m_manager->GetErrorInfo();
    // Below 0 the check forbids saving, above 0 it only has something to say, and 0 is silent.
    // Both kinds of message are shown, but after a positive result saving goes on.
    const int result = m_manager->CheckSummary(m_summary.Get(), field);
    if (result != 0) {
        static const QRegularExpression rowNumber(QStringLiteral("^第(\\d+)行"));
        // The faulty row is known only from the message: "第3行" gives 3 and so index 2. A message
        // without a row number gives an empty capture, which toInt() turns into 0, and so -1.
        // Changing the wording in the manager would lose the row.
        const int row = rowNumber.match(error->GetMessage()).captured(1).toInt() - 1;
        ShowErrorInfoResult(m_page.EditTitle, error, QStringLiteral("关闭"));
        if (result < 0)
            return {false, row, field};
    }
    if (m_manager->SaveObject(m_summary.Get(), nullptr) != 0) {
        ShowErrorInfoResult(m_page.EditTitle, error, QStringLiteral("关闭"));
        return {};
    }
    // Comes after saving, so the list never shows values that the manager refused.
    record->AssignFrom(m_summary.Get());
    return {.Done = true};
}

class TInsurances final : public TSchedule {
public:
    explicit TInsurances(const TInsurancePage &page) : m_page(page), m_manager(page.Manager()) { }

    TTexts Texts() const override { return m_page.Texts; }
    QString Month() const override { return Declarations()->GetSDYF(); }
    bool IsOpen() const override
    {
        // Clears the declare info before asking about the month. The form's IsOpen and Load ask
        // without clearing it.
        Declarations()->ClearDeclareInfo();
        return IsMonthOpen();
    }
    bool Load() override;
    // There is a single kind of record, which is why Records and NewForm ignore the number they
    // are given.
    std::vector<QString> Kinds() const override { return {m_page.Amount}; }
    IItems *Records(int) const override { return m_manager->GetSummarys(); }
    TScheduleRow Describe(const IBusinessObject &record) const override
    {
        const IInsuranceSummary &summary = *As<const IInsuranceSummary>(&record);
        // The row shows the summary's own amount, while AmountInTotal uses the sum of the details.
        // The two differ while the details are incomplete.
        return {summary.GetNsr(), summary.NSRID(), {}, summary.Amount(), summary.GetTXZT()};
    }
    Money AmountInTotal(const IBusinessObject &record) const override
    {
        return As<const IInsuranceSummary>(&record)->GetTotal();
    }
    QString HintBeforeEdit(const TScheduleRow &row) const override
    {
        const Money limit = GetZHCSCodeDict()->GetSYJKBXKCSX();
        // Reaching the limit exactly gives no hint: with a limit of 200, an amount of 200 is
        // silent and 200.01 is reported. The hint doesn't keep the form from opening.
        if (!m_page.HasWarningLimit || row.Amount <= limit)
            return {};
        return QStringLiteral("您当前所得月份填写的商业健康保险费为【%1】，已超上限【%2】，请注意。")
            .arg(row.Amount.ToText(), limit.ToText());
    }
    std::unique_ptr<TScheduleForm> NewForm(int) override { return std::make_unique<TInsuranceForm>(m_page); }

    IErrorInfo *Error() const override { return m_manager->GetErrorInfo(); }
    int Import(const QString &fileName, Ref<IItems> &records, IProgressView *progress) override
    {
        const Ref<IInsuranceSummarys> summarys = m_manager->NewSummarys();
        // Both names stand for one object. The caller has it even if the import fails, and Save
        // casts it back to the same type.
        records = summarys;
        return m_manager->ImportFromFile(fileName, summarys.Get(), progress);
    }
    ResultCode Save(IItems *records, IProgressView *progress) override
    {
        return m_manager->SaveObjects(As<IInsuranceSummarys>(records), QStringLiteral("SAVETYPE=INSERT;"), progress);
    }
    int WriteTemplate(const QString &fileName, IProgressView *progress) override
    {
        return m_manager->ExportTemplate(fileName, progress);
    }
    int Export(IExportInfo *info, IProgressView *progress) override
    {
        return m_manager->ExportObjects(m_manager->GetSummarys(), info, progress);
    }

private:
    const TInsurancePage &m_page;
    IInsuranceManager *const m_manager;
};

bool TInsurances::Load()
{
    if (m_manager->LoadObjects(Month(), true) != 0) {
        GlobalUIService()->ShowInfo(m_manager->GetErrorInfo()->GetMessage());
        return false;
    }
    // Invalid rows are deleted only while the month is open. In a closed month they are left alone
    // and loading still counts as successful.
    if (m_manager->GetInvalidSummarys()->GetCount() == 0 || !IsMonthOpen())
        return true;
    if (m_manager->DeleteInvalidData() != 0) {
        // The log gets the manager's reason, while the user sees only a general message.
        LogMessage(QStringLiteral("TInsurances.Load: ") + m_manager->GetErrorInfo()->GetMessage());
        GlobalUIService()->ShowInfo(QStringLiteral("历史数据清除异常。"));
        return false;
    }
    GlobalUIService()->ShowInfo(QStringLiteral("您本月存在无效数据，已经自动清除。"));
    return true;
}

// What both pages have in common.
TSchedule::TTexts Described(TSchedule::TTexts texts)
{
    // Title has to be set by the caller, because the export and template names are built from it:
    // title X gives the template name "X导入模板". Fields that aren't touched here keep what the page
    // passed in.
    texts.Partly = QStringLiteral("待完善");
    texts.ExportTitle = QStringLiteral("保存");
    texts.ExportName = texts.Title;
    texts.TemplateName = texts.Title + QStringLiteral("导入模板");
    texts.TemplateDone = QStringLiteral("模板下载成功！");
    texts.TemplateAlways = true;
    texts.HasSearch = false;
    texts.MarksOpenRows = true;
    texts.PersonsHint = QStringLiteral("总人数是指在职的境内人员和境外人员的合计人数，不包括离职（非正常）人员");
    return texts;
}

const TInsurancePage &Health()
{
    // Built at the first call and kept until the program ends, so the pages and forms can hold
    // references to it.
    static const TInsurancePage page{
        .Manager = []() -> IInsuranceManager * { return KRV_YKYJ_SYJKBXManager(); },
        .Texts = Described({
            .Title = QStringLiteral("商业健康保险税前扣除情况明细表"),
            .NothingToExport = QStringLiteral("您%1无商业健康保险记录。"),
            .Selection = QStringLiteral("商业健康保险"),
            .TotalCaption = QStringLiteral("总商业健康保险费"),
        }),
        .Amount = QStringLiteral("商业健康保险费"),
        .Layout = QStringLiteral("YKYJ_QTFB_SYJKBX_Edit"),
        .Widest = QStringLiteral("SYSBM"),
        .EditTitle = QStringLiteral("商业健康保险明细"),
        .TotalCaption = QStringLiteral("商业健康保险总额："),
        .HasWarningLimit = true,
    };
    return page;
}

const TInsurancePage &Pension()
{
    static const TInsurancePage page{
        .Manager = []() -> IInsuranceManager * { return KRV_YKYJ_SYYLBXManager(); },
        .Texts = Described({
            .Title = QStringLiteral("税延型商业养老保险税前扣除明细表"),
            .NothingToExport = QStringLiteral("您%1无税延养老保险记录。"),
            .Selection = QStringLiteral("税延养老保险"),
            .TotalCaption = QStringLiteral("总税延养老保险费"),
        }),
        .Amount = QStringLiteral("税延养老保险费"),
        .Layout = QStringLiteral("YKYJ_QTFB_SYYLBX_Edit"),
        .Widest = QStringLiteral("SYYLZHBH"),
        .EditTitle = QStringLiteral("税延养老保险明细"),
        .TotalCaption = QStringLiteral("税延养老保险总额："),
        .HasWarningLimit = false,
    };
    return page;
}

} // namespace

int ShowHealthInsurances(ViewId sender)
{
    return OpenView<TSchedulePage>("ShowSYJKBXFuBInfoExt", std::make_unique<TInsurances>(Health()), sender);
}

int ShowPensionInsurances(ViewId sender)
{
    return OpenView<TSchedulePage>("ShowSYYLBXFuBInfoExt", std::make_unique<TInsurances>(Pension()), sender);
}
