#include "SheetImport.h"

#include "frame/services/CodeDictService.h"
#include "frame/sheets/CellTexts.h"
#include "income/Dictionaries.h"
#include "income/Steps.h"
#include "income/rows/ColumnTypes.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace {

enum {
    ecMustImport = 2002021,
};

const QString ExcelRow = QStringLiteral("EXCEL_ROW");
const QString UserChange = QStringLiteral("COL_USERCHANGE");
const QString WrongFormat = QStringLiteral("数据格式不正确");
const QString UnknownItem = QStringLiteral("不支持的所得项目[%1]！");

TExcelColumnInfoRecs Checked(IColumnInfos &columns, const TExcelColumnInfoRecs &rules)
{
    for (int index = 0; index < columns.GetCount(); ++index) {
        const IColumnInfo *const column = columns.Items(index);
        const auto is = [&](const TExcelColumnInfoRec &rule) { return rule.PropName == column->PropName(); };
        if (column->IsMust() && column->IsImport() && std::none_of(rules.begin(), rules.end(), is))
            throw Refusal(ecMessage, QStringLiteral("您选择的文件非系统模板，请下载系统导入模板进行信息填写。"));
    }
    return rules;
}

} // namespace

void TIncomeItemManager::SetImportedCell(IIncomeRow &row, const IColumnInfo &column, const QString &text)
{
    const int index = m_columns->IndexOf(&column);
    if (column.ColumnType() == ctMoney || column.ColumnType() == ctFloat) {
        const std::optional<Money> amount = CellTexts::Amount(text);
        if (!amount)
            throw Error(WrongFormat);
        SetItemValue(&row, index, amount->ToText());
    } else if (column.PropName() == QLatin1String("JJBL")) {
        const QString share = text.isEmpty() ? QStringLiteral("100.00") : text;
        SetItemValue(&row, index, IsTaxedInPart(row.SDXM()) ? share : QStringLiteral("0.0"));
    } else {
        SetItemValue(&row, index, text);
    }
}

TIncomeItemManager::SheetImport::SheetImport(TIncomeItemManager &manager, const QString &fileName,
                                             const TExcelColumnInfoRecs &rules)
try : m(manager), m_sheet(fileName, Checked(*manager.m_columns, rules)), m_type(m_sheet.RuleOf({"证件类型"})),
    m_number(m_sheet.RuleOf({"证件号码"})), m_item(m_sheet.RuleOf({"所得项目", "年金类型"})),
    m_name(m_sheet.RuleOf({"姓名"})) {
    const auto demand = [&](int rule, const char *caption) {
        if (!m_sheet.HasColumn(rule)) {
            throw Refusal(ecMustImport, QStringLiteral("[%1]为必导入列，请重新选择。").arg(QString::fromUtf8(caption)));
        }
    };
    demand(m_type, "证件类型");
    demand(m_number, "证件号码");
    m_changed = QStringLiteral("|");
    for (const TExcelColumnInfoRec &rule : rules) {
        const int index = m.m_columns->IndexOfCaption(QString(rule.Caption).remove(u'*').trimmed());
        m_columns.push_back(index < 0 ? nullptr : m.m_columns->Items(index));
        if (index >= 0)
            m_changed += m_columns.back()->PropName() + u'|';
    }
} catch (const Refusal &) {
    throw;
} catch (const Error &error) {
    throw Refusal(ecMessage, error.Message()); // the file can't be read
}

void TIncomeItemManager::SheetImport::Keep(IIncomeRows &rows)
{
    for (int index = 0; index < rows.GetCount(); ++index) {
        Good.emplace_back(rows.GetTaxItem(index));
        m_seen.insert(KeyOf(*Good.back()), Good.back().Get());
    }
    rows.Clear();
}

void TIncomeItemManager::SheetImport::Forget()
{
    m_seen.clear();
    Good.clear();
}

void TIncomeItemManager::SheetImport::Read(const std::vector<int> &lines, IProgressView *progress)
{
    m.DoBeginImport();
    Steps steps(progress, QStringLiteral("正在导入数据[%1/%2]，请稍候..."), static_cast<int>(lines.size()));
    int step = 0;
    for (const int line : lines) {
        steps.MoveTo(step++);
        const Ref<IIncomeRow> row = NewRow(line);
        const bool good =
            row->ErrorMsg().isEmpty() && Fill(*row, line) && LinkPerson(*row, line) && Compute(*row, line);
        if (good) {
            NoteOtherName(*row, line);
            Good.push_back(row);
        } else {
            Faulty.push_back(row);
        }
        if (good || !m.DoAllowRepeatedLines())
            NoteRepeated(*row, line);
    }
    // Those that a later line has turned out to repeat.
    const auto repeated = std::stable_partition(Good.begin(), Good.end(), [](const Ref<IIncomeRow> &row) {
        return !row->HasRowParam(QStringLiteral("REPEATED"));
    });
    Faulty.insert(Faulty.end(), repeated, Good.end());
    Good.erase(repeated, Good.end());
}

// The income item that a line is for; wrong gets the text that is none.
QString TIncomeItemManager::SheetImport::ItemOf(int line, QString &wrong) const
{
    if (m_item < 0)
        return m.m_SDXM;
    wrong = m_sheet.Text(m_item, line);
    return wrong.isEmpty() ? QString() : GetSDXMCodeDict()->GetCodeByAnyName(wrong);
}

bool TIncomeItemManager::SheetImport::Takes(const QString &code) const
{
    try {
        return m.DoGetNewSDXM(code) == code;
    } catch (const Refusal &) {
        return false;
    }
}

Ref<IIncomeRow> TIncomeItemManager::SheetImport::NewRow(int line)
{
    QString text;
    const QString code = ItemOf(line, text);
    QString message;
    if (code.isEmpty() && !ItemsEndImport)
        message = QStringLiteral("所得项目不能为空。");
    else if (code.isEmpty() && text.isEmpty())
        message = QStringLiteral("[%1]为空，不能导入！").arg(m_sheet.Rules()[static_cast<size_t>(m_item)].Caption);
    else if (code.isEmpty())
        message = UnknownItem.arg(text);
    else if (!Takes(code))
        message = UnknownItem.arg(GetSDXMCodeDict()->GetNameByCode(code));
    if (!message.isEmpty() && ItemsEndImport)
        throw Refusal(ecMessage, message);

    const QString own = message.isEmpty() ? code : m.m_SDXM;
    Ref<IIncomeRow> &sample = m_samples[own];
    if (!sample) {
        sample = m.MakeRow();
        sample->SetSDXM(own);
    }
    Ref<IIncomeRow> row = sample;
    if (m.NewTaxItem(row) != 0)
        throw Refusal(m.m_error.Get());
    row->SetRowParam(QStringLiteral("EDITSTATE"), QStringLiteral("3"));
    row->SetRowParam(QStringLiteral("SAVETYPE"), QStringLiteral("INSERT"));
    row->SetRowParam(ExcelRow, QString::number(line + 1));
    row->SetExcelContent(m_sheet.Content(line, SheetJson::Incomes));
    if (!message.isEmpty())
        Refuse(*row, line, QStringLiteral("SDXM"), message, LineLabel(line));
    else if (code == GetSDXMCodeDict()->GetCode0708())
        Refuse(*row, line, QStringLiteral("SDXM"), UnknownItem.arg(GetSDXMCodeDict()->GetNameByCode(code)));
    return row;
}

// Every cell that doesn't fit is told at once.
bool TIncomeItemManager::SheetImport::Fill(IIncomeRow &row, int line)
{
    QString written = QStringLiteral("|");
    m_entered.clear();
    for (size_t index = 0; index < m_columns.size(); ++index) {
        const IColumnInfo *const column = m_columns[index];
        const int rule = static_cast<int>(index);
        if (!column || !m_sheet.HasColumn(rule))
            continue;
        try {
            m.SetImportedCell(row, *column, m_sheet.Text(rule, line));
            written += column->PropName() + u'|';
            if (!m_sheet.Text(rule, line).isEmpty())
                m_entered += column->PropName();
        } catch (const Error &error) {
            const TExcelColumnInfoRec &source = m_sheet.Rules()[index];
            Refuse(row, line, source.PropName, error.Message(),
                   QStringLiteral("行:%1 列:%2 列名:[%3]")
                       .arg(line + 1)
                       .arg(source.ExcelIndex + 1)
                       .arg(QString(source.ExcelCaption).remove(u'*')));
        }
    }
    row.SetRowParam(UserChange, written);
    return row.ErrorMsg().isEmpty();
}

bool TIncomeItemManager::SheetImport::LinkPerson(IIncomeRow &row, int line)
{
    const QString number = m_sheet.Text(m_number, line);
    if (number.isEmpty()) {
        Refuse(row, line, QStringLiteral("ZZHM"), QStringLiteral("[证件号码]不能为空，请检查。"), LineLabel(line));
        return false;
    }
    const QString type = GetZZLXCodeDict()->GetCodeByAnyName(m_sheet.Text(m_type, line));
    if (m.DoUpdateNsrInfo(type + u'_' + number, row, false, line + 1) == 0)
        return true;
    Tell(LineLabel(line), row.GetErrorInfo()->GetMessage());
    return false;
}

// The number decides whose income it is, and one that was mistyped may be somebody else's.
void TIncomeItemManager::SheetImport::NoteOtherName(IIncomeRow &row, int line)
{
    const QString name = m_sheet.Text(m_name, line);
    if (name.isEmpty() || name == row.XM())
        return;
    const QString message =
        QStringLiteral("证件号码属于【%1】，与填写的姓名【%2】不一致，请确认。").arg(row.XM(), name);
    row.AddVerifyInfo({}, message, row.GetRowParam(ExcelRow), true);
    Tell(PersonLabel(row, line), message);
}

bool TIncomeItemManager::SheetImport::Compute(IIncomeRow &row, int line)
{
    QString params = QStringLiteral("%1=%2;").arg(UserChange, m_changed);
    m.DoCompleteImported(row, m_entered);
    if (m.UpdateTaxItemBasicData(&row, nullptr, 0) != 0) {
        Refuse(row, line, QStringLiteral("XM"), m.m_error->GetMessage());
        return false;
    }
    if (row.CalcTax(params) != 0) {
        Refuse(row, line, QStringLiteral("XM"), row.GetErrorInfo()->GetMessage());
        return false;
    }
    params += QStringLiteral("EDITSTATE=3;%1=%2;").arg(ExcelRow).arg(line + 1);
    QString caption;
    const int result = m.VerifyObject(&row, caption, params);
    if (result != 0)
        Tell(PersonLabel(row, line), m.m_error->GetMessage());
    if (result == -1) {
        // Hints would only stand in the way of what has to be corrected.
        QJsonArray findings = QJsonDocument::fromJson(row.ErrorMsg().toUtf8()).array();
        for (qsizetype index = findings.size() - 1; index >= 0; --index) {
            if (findings[index][QLatin1String("Type")].toString() == QLatin1String("Hint"))
                findings.removeAt(index);
        }
        row.SetErrorMsg(QString::fromUtf8(QJsonDocument(findings).toJson(QJsonDocument::Compact)));
        return findings.isEmpty();
    }
    return true;
}

QString TIncomeItemManager::SheetImport::KeyOf(const IIncomeRow &row) const
{
    return (!m.DoAllowRepeatedLines() ? row.NSRID() : row.NSRID() + u'_' + row.SDXM()).toUpper();
}

// A person may have to have one line. Else the later line of a person and item replaces the earlier
// one when they are saved, and the user is told so.
void TIncomeItemManager::SheetImport::NoteRepeated(IIncomeRow &row, int line)
{
    if (!row.GetNsr() || m.DoGetKeyColumns(row).contains(QStringLiteral("WYID")))
        return; // a person may have several of these rows
    IIncomeRow *const earlier = std::exchange(m_seen[KeyOf(row)], &row);
    if (!earlier)
        return;
    if (m.DoAllowRepeatedLines()) {
        earlier->AddVerifyInfo({}, QStringLiteral("第%1行是同一人员的同一所得项目，保存时以该行为准。").arg(line + 1),
                               earlier->GetRowParam(ExcelRow), true);
        return;
    }
    for (IIncomeRow *const each : {earlier, &row}) {
        each->AddVerifyInfo({}, QStringLiteral("模板中该人员存在多条数据，请检查后重新导入。"),
                            each->GetRowParam(ExcelRow), false);
        each->SetRowParam(QStringLiteral("REPEATED"), QStringLiteral("1"));
    }
}

void TIncomeItemManager::SheetImport::Refuse(IIncomeRow &row, int line, const QString &propName, const QString &message,
                                             const QString &label)
{
    row.SetErrorMsg(AddFinding(row.ErrorMsg(), SheetJson::Incomes, propName, message, line));
    Tell(label.isEmpty() ? PersonLabel(row, line) : label, message);
}

void TIncomeItemManager::SheetImport::Tell(const QString &label, const QString &message)
{
    Report += QStringLiteral("\r\n%1\r\n%2\r\n\r\n").arg(label, message);
}

QString TIncomeItemManager::SheetImport::LineLabel(int line) const
{
    return QStringLiteral("行:%1,证件类型:%2,证件号码:%3 ")
        .arg(QString::number(line + 1), m_sheet.Text(m_type, line), m_sheet.Text(m_number, line));
}

QString TIncomeItemManager::SheetImport::PersonLabel(const IIncomeRow &row, int line)
{
    return QStringLiteral("行:%1 姓名：%2  证件类型：%3  证件号码：%4")
        .arg(QString::number(line + 1), row.XM(), GetZZLXCodeDict()->GetNameByCode(row.ZZLX()), row.ZZHM());
}
