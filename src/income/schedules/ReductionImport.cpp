/*
 * Turns a filled-in workbook into reduction summaries that have passed the check used for saving,
 * and reports the lines that have not. ImportJMFromFile first loads the month, then Read makes one
 * item from a line, and Group joins the items into summaries and holds them against the loaded
 * lists. A Refusal carries the text for the user from wherever a rule is broken. Nothing is stored
 * here: the caller receives the list and the report.
 */
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/sheets/CellTexts.h"
#include "income/Dictionaries.h"
#include "income/ResultFile.h"
#include "income/schedules/ReductionManager.h"
#include "income/schedules/ScheduleSheet.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/globals/ISysConfig.h"

#include <QRegularExpression>

// Column numbers these headings by position, so a heading added or moved here must be added or
// moved there too.
static const QStringList Headings{
    QStringLiteral("姓名"),     QStringLiteral("证件类型"),
    QStringLiteral("证件号码"), QStringLiteral("所得项目"),
    QStringLiteral("减免方式"), QStringLiteral("减免事项"),
    QStringLiteral("减免性质"), QStringLiteral("*减免税额（免税收入）"),
};

// Reads reductions from a workbook in the form of the template, and checks them as they would be saved.
class TReductionManager::SheetImport {
public:
    SheetImport(const TReductionManager &manager, const QString &fileName)
        : m(manager),
          m_sheet(fileName, Headings, QStringLiteral("您选择的文件非系统模板，请下载系统导入模板进行减免事项填写。"))
    {
        m_sheet.Expect(Amount, SheetCell::Amount);
    }

    void Read(IProgressView *progress);
    void Group(TKRV_JMSummarys &summarys);
    QString Report() const { return m_sheet.Report(m_good); }

private:
    // Item stays at 3 and Amount at 7 only because the three columns before Item are listed,
    // though none of those three is read by name here.
    enum Column { Name, Document, Number, Item, Way, Reduction, Nature, Amount };

    QString Filled(int row, Column column, const char *caption) const
    {
        return m_sheet.Filled(row, column, QString::fromUtf8(caption));
    }
    Ref<TKRV_JMItem> ReadRow(int row) const;
    static QString RowsOf(const IKRV_JMSummary &summary);

    const TReductionManager &m;
    ScheduleSheet m_sheet;
    std::vector<Ref<TKRV_JMItem>> m_items; // with the number of the line in Tag
    // Counts items, not summaries, and stays 0 until Group has run, so Report is meaningful only
    // after it.
    int m_good = 0;
};

namespace {

// A number cell has lost those before a code: 5129999 is 0005129999.
QString WithZeros(const QString &code)
{
    static const QRegularExpression digits(QStringLiteral("^[0-9]+$"));
    constexpr int length = 10;
    // Text with anything but digits passes unchanged, so a name or a code with letters can go
    // through here too. A code longer than ten digits is not cut.
    return code.contains(digits) ? code.rightJustified(length, u'0') : code;
}

[[noreturn]] void Refuse(const QString &message)
{
    throw Refusal(ecMessage, message);
}

[[noreturn]] void RefuseText(const char *caption, const QString &text)
{
    ::RefuseText(QString::fromUtf8(caption), text);
}

} // namespace

void TReductionManager::SheetImport::Read(IProgressView *progress)
{
    const auto isOpen = [this](int row) { // exported before anybody has filled it in
        return std::ranges::all_of(std::array{Reduction, Nature, Amount},
                                   [&](Column column) { return m_sheet.Text(row, column).isEmpty(); });
    };
    // An exception from ReadRow leaves before push_back, so a refused line adds no item and Group
    // never sees it.
    m_sheet.ReadRows(
        progress, [this](int row) { m_items.push_back(ReadRow(row)); }, isOpen);
}

// The order of the steps matters: the income item and the way are settled first because the
// reduction is verified against both, and the nature against all three.
Ref<TKRV_JMItem> TReductionManager::SheetImport::ReadRow(int row) const
{
    INsrItem *const person = m_sheet.Person(row);
    const QString item = Filled(row, Item, "所得项目");
    const QString sdxm = m.CodeOfItem(item);
    if (sdxm.isEmpty())
        RefuseText("所得项目", item);
    // CodeOfItem returns codes in their stored form, so the code for author's pay has to be put
    // into that form before the two can be compared.
    if (sdxm == StoredItemCode(GetSDXMCodeDict()->GetCode0500()))
        Refuse(QStringLiteral("稿酬所得对应的减免事项由系统自动生成，无需导入。"));

    const QString way = Filled(row, Way, "减免方式");
    // Becomes the JMFS of the item below: true is stored as 1, false as 0.
    const bool exempt = way == GetJMFSCaption(true);
    if (!exempt && way != GetJMFSCaption(false))
        RefuseText("减免方式", way);
    if (exempt && !GlobalSysConfig()->MSEnabled())
        Refuse(QStringLiteral("无法导入，当前税款所属期无需填写免税附表。"));

    // Both by name or code.
    const Ref<IJMXXYHCodeDict> reductions = GetJMXXYHCodeDict();
    const QString reduction = Filled(row, Reduction, "减免事项");
    QString jmsx = reductions->GetItemCodeByName(reduction);
    // The text is tried as a name first. It counts as a code only if the dictionary has a known
    // name for it, and then it is taken over as written.
    if (jmsx.isEmpty() && !Known(reductions->GetItemNameByCode(reduction), *reductions).isEmpty())
        jmsx = reduction;
    if (jmsx.isEmpty() || reductions->VerifyJMSXDM(exempt, sdxm, jmsx) != 0)
        RefuseText("减免事项", reduction);
    // Padded before both lookups, so the refusal below quotes the padded code and not the cell as
    // typed.
    const QString nature = WithZeros(Filled(row, Nature, "减免性质"));
    QString jmxz = reductions->GetNatureCodeByName(exempt, sdxm, jmsx, nature);
    if (jmxz.isEmpty() && !reductions->GetNatureNameByCode(exempt, sdxm, jmsx, nature).isEmpty())
        jmxz = nature;
    if (jmxz.isEmpty() || reductions->VerifyJMXZDM(exempt, sdxm, jmsx, jmxz) != 0)
        RefuseText("减免性质", nature);

    const std::optional<Money> amount = CellTexts::Cents(Filled(row, Amount, "减免税额/免税收入"));
    if (!amount)
        Refuse(QStringLiteral("【减免税额/免税收入】填写为非数值，不允许导入。"));
    // Zero is let through; whether the amounts add up is settled later, for the whole summary, in
    // Check.
    if (*amount < Money())
        Refuse(QStringLiteral("【减免税额/免税收入】不能小于零。"));

    const auto result = MakeRef<TKRV_JMItem>();
    result->SetKJYWRID(m.m_month.company);
    result->SetSDYF(m.m_month.month);
    result->SetNsr(person);
    result->SetNSRID(person->NSRID());
    result->SetSDXM(sdxm);
    result->SetJMFS(exempt);
    result->SetJMSX(jmsx);
    result->SetJMXZ(jmxz);
    result->SetJMJE(*amount);
    // The number a user sees in messages: row 4 gives "5".
    result->SetTag(QString::number(row + 1));
    return result;
}

QString TReductionManager::SheetImport::RowsOf(const IKRV_JMSummary &summary)
{
    QStringList rows;
    for (int index = 0; index < summary.GetJMItems()->GetCount(); ++index)
        rows += dynamic_cast<const TKRV_JMItem &>(*summary.GetJMItems()->GetItem(index)).Tag();
    return rows.join(QLatin1Char(','));
}

// One summary for each person, income item and way. Those that can be saved go into the list.
void TReductionManager::SheetImport::Group(TKRV_JMSummarys &summarys)
{
    const auto groups = MakeRef<TKRV_JMSummarys>();
    QHash<QString, QString> rowOfKey;
    for (const Ref<TKRV_JMItem> &item : m_items) {
        // The amount is not part of the key, so two lines that differ only in their amounts still
        // clash.
        const QString key =
            QStringList{item->NSRID(), item->SDXM(), QString::number(item->JMFS()), item->JMSX(), item->JMXZ()}.join(
                QLatin1Char(','));
        // Only the later line is dropped. The earlier one stays in its group, whose total then
        // lacks the dropped amount when Check compares it with the income rows.
        if (const auto first = rowOfKey.constFind(key); first != rowOfKey.cend()) {
            m_sheet.Tell(QStringLiteral("行:%1 ").arg(item->Tag()),
                         QStringLiteral("在行%1和行%2中填写了相同的减免事项，请合并后导入。").arg(*first, item->Tag()));
            continue;
        }
        rowOfKey.insert(key, item->Tag());
        Ref<IKRV_JMSummary> summary = groups->FindSummary(item->NSRID(), item->SDXM(), item->JMFS());
        if (!summary) {
            summary = MakeRef<TKRV_JMSummary>();
            summary->SetKJYWRID(item->KJYWRID());
            summary->SetSDYF(item->SDYF());
            summary->SetNSRID(item->NSRID());
            summary->SetNsr(item->GetNsr());
            summary->SetSDXM(item->SDXM());
            summary->SetJMFS(item->JMFS());
            groups->Add(summary.Get());
        }
        // A running sum: lines of 100 and 50 leave 150 in the summary.
        summary->SetJMJE(summary->JMJE() + item->JMJE());
        summary->GetJMItems()->Add(item.Get());
    }

    constexpr int mostItems = 5;
    // Indexed by JMFS, which ReadRow sets to 0 or 1 only. Both are fetched once, before the loop.
    const Ref<IColumnInfos> layouts[] = {RequiredColumns(m.LayoutOf(0)), RequiredColumns(m.LayoutOf(1))};
    for (int index = groups->GetCount() - 1; index >= 0; --index) {
        IKRV_JMSummary &summary = *groups->GetItem(index);
        const int count = summary.GetJMItems()->GetCount();
        try {
            // Five items pass and six are refused, before any other rule is looked at.
            if (count > mostItems)
                Refuse(QStringLiteral("共填写了【%1】条减免事项[行:%2]，系统最多支持添加5条，请修改")
                           .arg(count)
                           .arg(RowsOf(summary)));
            m.Check(summary, *layouts[summary.JMFS()]);
            summarys.Add(&summary);
            // Reached only when neither Check nor Add has thrown, so refused groups add nothing to
            // the count.
            m_good += count;
        } catch (const Refusal &refusal) {
            // Check words the limit message for a single summary. Here the part from "上限[" on is
            // cut out without its last character, so "上限[500.00]元" gives "上限[500.00]", and it is
            // put into a text that names the lines instead of the person, whom Tell already names.
            QString message = refusal.Message();
            if (const qsizetype limit = message.indexOf(QStringLiteral("上限[")); limit >= 0)
                message = QStringLiteral("的[残疾、孤老人员和烈属所得减征个人所得税]减免税额合计不能超过减免额度%1元，"
                                         "请修改。[行:%2]")
                              .arg(message.mid(limit, message.size() - limit - 1), RowsOf(summary));
            const INsrItem &person = *summary.GetNsr();
            m_sheet.Tell(QStringLiteral("【%1:%2】").arg(person.XM(), person.ZZHM()), message);
        }
    }
}

ResultCode TReductionManager::ImportJMFromFile(const QString &fileName, Ref<IKRV_JMSummarys> &summarys,
                                               IProgressView *progress)
{
    return Run("ImportJMFromFile", -1, [&] {
        m_error->Clear();
        // Must come before Group, because Check looks for the required amounts in the lists of the
        // loaded month.
        LoadIfNeeded();
        if (!summarys)
            summarys = MakeRef<TKRV_JMSummarys>();
        // Emptied before the workbook is opened, so a failed import does not leave earlier
        // summaries in the caller's list.
        summarys->Clear();
        SheetImport sheet(*this, fileName);
        sheet.Read(progress);
        sheet.Group(dynamic_cast<TKRV_JMSummarys &>(*summarys));
        GiveResultFile(sheet.Report(), m_error.Get());
        return 0;
    });
}
