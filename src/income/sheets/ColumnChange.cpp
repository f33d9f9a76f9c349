#include "ColumnChange.h"

#include "frame/TextFiles.h"
#include "frame/sheets/CellTexts.h"
#include "income/ResultFile.h"
#include "income/Steps.h"
#include "income/rows/ColumnTypes.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/income/IIncomeRows.h"

#include <QFile>

#include <cmath>

namespace {

constexpr int ecNoSuchColumn = 2002041;

const QString Line = QString(51, u'=');
const QString End = QStringLiteral("\r\n");
const QString Operations = QStringLiteral("＋－×÷");

// To the nearest whole, halves to even.
long double ToEven(long double value)
{
    return std::nearbyintl(value);
}

// Computes with one value on every row. Texts that are no numbers count as 0, as a divisor as 1.
class Operand {
public:
    Operand(const IColumnInfo &column, const QString &operation, const QString &text)
        : m_isWhole(column.ColumnType() == ctInteger),
          m_operation(operation.size() == 1 ? Operations.indexOf(operation) : -1),
          m_value(Number(text, m_operation == Divide ? 1 : 0))
    {
        const bool isNumber = m_isWhole || column.ColumnType() == ctMoney || column.ColumnType() == ctFloat;
        m_fits = isNumber && m_operation >= 0;
    }

    bool Fits() const { return m_fits; }
    bool DividesByZero() const { return m_fits && m_operation == Divide && m_value == 0; }

    QString Apply(const QString &text) const
    {
        const long double result = Compute(Number(text, 0));
        const long double limit = m_isWhole ? 2147483647.0L : 9.2e18L;
        if (std::fabs(result) > limit)
            throw Error(QStringLiteral("计算结果超过了最大范围。"));
        if (m_isWhole)
            return QString::number(static_cast<qint64>(result));
        const qint64 count = static_cast<qint64>(ToEven(result));
        QString amount = QString::number(qAbs(count) / Money::Scale) + u'.'
            + QString::number(qAbs(count) % Money::Scale).rightJustified(4, u'0');
        return count < 0 ? u'-' + amount : amount;
    }

private:
    enum { Add, Subtract, Times, Divide };

    // Amounts are counted in ten-thousandths, which a long double holds exactly.
    long double Number(const QString &text, int fallback) const
    {
        if (m_isWhole) {
            bool read = false;
            const int number = text.trimmed().toInt(&read);
            return read ? number : fallback;
        }
        const std::optional<Money> amount = text.trimmed().isEmpty() ? std::nullopt : CellTexts::Amount(text);
        return static_cast<long double>(amount.value_or(Money(fallback)).Count());
    }

    long double Compute(long double number) const
    {
        const long double scale = m_isWhole ? 1 : Money::Scale;
        switch (m_operation) {
        case Add:
            return number + m_value;
        case Subtract:
            return number - m_value;
        case Times:
            return number * m_value / scale;
        default:
            return number * scale / m_value;
        }
    }

    bool m_isWhole;
    bool m_fits = false;
    qsizetype m_operation;
    long double m_value;
};

} // namespace

ColumnChange::ColumnChange(IncomeGroup &group, const QString &caption)
    : m_group(group), m_column(group.GetColumnInfos()->IndexOfCaption(caption))
{
    if (m_column < 0)
        throw Refusal(ecNoSuchColumn, QStringLiteral("列[%1]不存在，请检查。").arg(caption));
}

int ColumnChange::Apply(IIncomeRows &items, const QString &operation, const QString &value, IProgressView *progress)
{
    const IColumnInfo &info = *m_group.GetColumnInfos()->Items(m_column);
    const bool sets = operation == QLatin1String("=");
    const Operand operand(info, operation, value);
    if (!sets && operand.DividesByZero())
        throw Refusal(ecMessage, QStringLiteral("不能除以0，数据未修改。")); // before any row is changed

    const Ref<IIncomeRows> changed = m_group.NewTaxItems();
    QString report =
        Line + End + m_group.GetItemName() + QStringLiteral(" 修改[%1]信息").arg(info.Caption()) + End + Line + End;
    {
        Steps steps(progress, QStringLiteral("正在修改整列[%1/%2]，请稍候"), items.GetCount());
        for (int index = 0; index < items.GetCount(); ++index) {
            steps.MoveTo(index);
            IIncomeRow &row = *items.GetTaxItem(index);
            QString message;
            if (!sets && !operand.Fits())
                message = QStringLiteral("不支持的操作[%1]。").arg(operation);
            else if (ChangeCell(
                         row, [&](const QString &text) { return sets ? value : operand.Apply(text); }, message))
                changed->AddTaxItem(&row);
            if (!message.isEmpty())
                report += End + QStringLiteral("纳税人[%1]：").arg(row.XM()) + message;
        }
    }

    const int result = m_group.SaveObjects(changed.Get(), QStringLiteral("SAVETYPE=UPDATE;"), progress);
    int stored = 0;
    for (int index = 0; result == 0 && index < changed->GetCount(); ++index)
        stored += changed->GetTaxItem(index)->GetRowParam(QStringLiteral("SAVERESULT")) == QLatin1String("1");
    report += End + Line + End
        + QStringLiteral("共处理[%1]条信息，其中成功编辑[%2]条。").arg(items.GetCount()).arg(stored) + End + Line + End;
    QString saved = m_group.GetErrorInfo()->GetMessage();
    if (m_group.GetErrorInfo()->GetCode() == ecResultFile) {
        const QString file = saved;
        saved = ReadTextFile(file);
        QFile::remove(file);
    }
    GiveResultFile(report + End + saved, m_group.GetErrorInfo());
    return result == 0 ? 0 : -1;
}

// Changes a cell and computes the row anew. A row that doesn't take the change is as it was, and message says why;
// one that takes it may have a hint there.
bool ColumnChange::ChangeCell(IIncomeRow &row, const std::function<QString(const QString &text)> &change,
                              QString &message)
{
    static const QString userChange = QStringLiteral("COL_USERCHANGE");
    static const QString readOnly = QStringLiteral("COL_READONLY");
    static const QString reduction = QStringLiteral("BQQTKC.JCFY");
    const QString property = m_group.GetColumnInfos()->Items(m_column)->PropName();
    const PropertyInfo *const info = dynamic_cast<TBusinessObject &>(row).Properties().Find(property);
    if (!info || !info->Writable()) {
        message = QStringLiteral("列[%1]不能修改。").arg(m_group.GetColumnInfos()->Items(m_column)->Caption());
        return false;
    }
    const Ref<IIncomeRow> before = m_group.MakeRow(); // with all its decimals
    before->AssignFrom(&row);
    bool taken = false;
    try {
        m_group.DoBeforeModifyColumn(row, property);
        m_group.SetItemValue(&row, m_column, change(m_group.GetItemValue(&row, m_column)));
        m_group.DoAfterModifyColumn(row, property);
        row.SetRowParam(userChange, property);
        if (property != reduction)
            row.SetRowParam(readOnly, reduction);
        if (row.CalcTax(row.Tag()) != 0) { // as in the form: a new income brings its own exempt part
            message = row.GetErrorInfo()->GetMessage();
        } else {
            // Donations are measured by more than their row.
            QString wrong;
            const bool isDonation = property == QLatin1String("ZYKCDJZE");
            const int result = isDonation ? m_group.VerifyObject(&row, wrong, {}) : row.Verify(wrong, {});
            taken = result != -1;
            if (result != 0)
                message = QString(row.GetFirstVerifyMsg()).remove(End).trimmed();
        }
    } catch (const Error &error) {
        message = error.Message();
    }
    if (!taken) {
        row.AssignFrom(before.Get());
        row.SetErrorMsg({});
    }
    row.GetErrorInfo()->Clear();
    row.DeleteRowParam(userChange);
    return taken;
}
