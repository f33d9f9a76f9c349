#include "ScheduleSheet.h"

#include "frame/Module.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/TaxNsrManager.h"
#include "income/IncomeMonth.h"
#include "income/Refusal.h"
#include "interfaces/basefuncs/IProgressView.h"

#include <QFileInfo>
#include <QScopeGuard>

namespace {

enum Column { Name, Document, Number };

QString Entry(const QString &prefix, const QString &message)
{
    return QStringLiteral("\r\n") + prefix + message + QStringLiteral("\r\n");
}

} // namespace

void RefuseText(const QString &caption, const QString &text)
{
    throw Refusal(ecMessage, QStringLiteral("【%1】项数据不合法，无法导入，请检查。[%2]").arg(caption, text));
}

ScheduleSheet::ScheduleSheet(const QString &fileName, const QStringList &headings, const QString &refusal)
{
    if (!QFileInfo::exists(fileName))
        throw Refusal(ecMessage, QStringLiteral("您选择的导入文件[%1]不存在！").arg(fileName));
    const Ref<IInterface> instance = GetServiceFactory()->CreateInstance(QString::fromLatin1(IExcelService::Guid));
    m_excel = As<IExcelService>(instance.Get());
    if (!m_excel)
        throw Error(QStringLiteral("The spreadsheet service is missing"));
    if (!m_excel->Open(fileName)) {
        const QString reason = m_excel->LastError();
        throw Refusal(ecMessage, reason.isEmpty() ? QStringLiteral("读取文件[%1]出错！").arg(fileName) : reason);
    }
    m_cells = m_excel->Sheets()->Sheet(0)->Cells();
    for (int column = 0; column < headings.size(); ++column) {
        if (!m_cells->Text(column, 0).contains(headings[column]))
            throw Refusal(ecMessage, refusal);
    }
}

void ScheduleSheet::ReadRows(IProgressView *progress, const std::function<void(int row)> &read)
{
    const auto hide = qScopeGuard([progress] {
        if (progress)
            progress->Hide();
    });
    if (progress)
        progress->ShowProgress(QStringLiteral("正在加载数据，请稍候..."), 100, QStringLiteral("进度"));
    const int count = m_cells->RowCount();
    for (int row = 1; row < count; ++row) {
        if (progress && row % 100 == 0)
            progress->SetPosition(row * 100 / count);
        if (m_cells->IsRowEmpty(row))
            continue;
        ++m_read;
        try {
            read(row);
        } catch (const Error &error) {
            m_readErrors += Entry(QStringLiteral("行:%1 ").arg(row + 1), error.Message());
        }
    }
}

QString ScheduleSheet::Filled(int row, int column, const QString &caption) const
{
    const QString text = Text(row, column);
    if (text.isEmpty())
        throw Refusal(ecMessage, QStringLiteral("【%1】项为空，无法导入，请检查。").arg(caption));
    return text;
}

INsrItem *ScheduleSheet::Person(int row) const
{
    const QString caption = QStringLiteral("证件类型");
    const QString document = Filled(row, Document, caption);
    const QString code = GetZZLXCodeDict()->GetCodeByName(document);
    if (code.isEmpty())
        RefuseText(caption, document);
    const QString number = Filled(row, Number, QStringLiteral("证件号码"));
    INsrItem *const person = GetTaxNsrManager()->FindNsrByCertificate(code, number);
    if (!person)
        throw Refusal(ecMessage, QStringLiteral("【%1：%2】在系统中不存在，无法导入").arg(Text(row, Name), number));
    constexpr int abnormal = 1;
    if (!IsPastMonth() && person->NSRZT() == abnormal)
        throw Refusal(ecMessage, QStringLiteral("【%1：%2】为【非正常】状态，无法导入").arg(Text(row, Name), number));
    return person;
}

void ScheduleSheet::Tell(const QString &prefix, const QString &message)
{
    m_checkErrors += Entry(prefix, message);
}

QString ScheduleSheet::Report(int good) const
{
    const QString end = QStringLiteral("\r\n");
    const QString line = QString(51, QLatin1Char('=')) + end;
    QString errors;
    for (const QString &text : {m_readErrors, m_checkErrors}) {
        if (!text.isEmpty())
            errors += end + text + end;
    }
    return end + line
        + QStringLiteral("共读取[%1]条信息，其中[%2]条信息正确，%3导入。")
              .arg(m_read)
              .arg(good)
              .arg(good > 0 ? QStringLiteral("可以") : QStringLiteral("不可以"))
        + end + line + end + (errors.isEmpty() ? QString() : QStringLiteral("错误信息如下：") + errors);
}
