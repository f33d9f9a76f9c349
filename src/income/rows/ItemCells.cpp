#include "ItemCells.h"

#include "ColumnTypes.h"
#include "IncomeGroup.h"
#include "IncomeRows.h"
#include "frame/MonthText.h"
#include "frame/PlainText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/sheets/CellTexts.h"
#include "frame/sheets/SheetPersons.h"
#include "income/Dictionaries.h"
#include "interfaces/frame/IColumnInfos.h"

#include <QRegularExpression>

namespace {

bool Is(const QString &text, const char *name)
{
    return text.compare(QLatin1String(name), Qt::CaseInsensitive) == 0;
}

QString YesOrNo(const QString &value)
{
    return CellTexts::Yes(value) ? QStringLiteral("是") : QStringLiteral("否");
}

} // namespace

QString CellText(IncomeGroup &group, IIncomeRow &row, const IColumnInfo &column)
{
    const QString name = column.PropName();
    if (group.AwaitsTax(row, name))
        return ToCalculate;
    if (row.HasProperty(name)) {
        const bool isDocument = Is(name, "ZZLX");
        if ((isDocument || Is(name, "ZZHM")) && Is(row.ZZLX(), "50")) {
            const QString sdxm = row.SDXM();
            if (sdxm.startsWith(QLatin1String("07")) || sdxm.startsWith(QLatin1String("10"))
                || (isDocument && sdxm == GetSDXMCodeDict()->GetCode9901()))
                return {};
        }
        return group.DoGetDisplayText(row.GetPropValueByName(name), column);
    }
    if (Is(name, "GXBZ"))
        return QStringLiteral("1");
    if (Is(name, "SFHJ"))
        return (row.SREHS() - row.YBTSE()).ToText();
    switch (column.ColumnType()) {
    case ctInteger:
        return QStringLiteral("0");
    case ctMoney:
    case ctFloat:
        return QStringLiteral("0.00");
    case ctPercent:
        return QStringLiteral("%");
    case ctYesNo:
        return YesOrNo({});
    default:
        return {};
    }
}

void SetCellText(IncomeGroup &group, IIncomeRow &row, const IColumnInfo &column, const QString &text)
{
    if (row.HasProperty(column.PropName()) && !group.ConvertColumnValue(row, column, text))
        row.SetPropValueByName(column.PropName(), text);
}

QString IncomeGroup::DoGetDisplayText(const QString &value, const IColumnInfo &column)
{
    const QString name = column.PropName();
    if (Is(name, "ZZHM"))
        return value == GetZZLXCodeDict()->GetHzsbNo() ? QString() : value;
    if (Is(name, "ZZLX"))
        return GetZZLXCodeDict()->GetNameByCode(value);
    if (const QString month = Is(name, "SDYF") || Is(name, "KJYF") ? MonthText(value) : QString(); !month.isEmpty())
        return month;
    if (Is(name, "SDXM"))
        return GetSDXMCodeDict()->GetNameByCode(value);
    if (Is(name, "CGYFS") || Is(name, "GDYFS"))
        return CGYFSToCaption(value.toInt());
    if (Is(name, "SL") || Is(name, "JJBL"))
        return value + QLatin1Char('%');
    if (Is(name, "GJ"))
        return GetGJDQCodeDict()->GetNameByCode(value);
    if (Is(name, "JZLX"))
        return GetYXLZJZECodeDict()->GetNameByCode(value);
    if (Is(name, "SFTGCCYZPZ") || column.ColumnType() == ctYesNo)
        return YesOrNo(value);
    return value;
}

bool IncomeGroup::ConvertColumnValue(IIncomeRow &row, const IColumnInfo &column, const QString &text)
{
    const QString name = column.PropName();
    const auto store = [&](const QString &value) {
        row.SetPropValueByName(name, value);
        return true;
    };
    const auto refuse = [&](const char *message) -> bool { throw Error(QString::fromUtf8(message).arg(text)); };
    const QString number = Narrow(text).remove(QLatin1Char('%'));

    if (Is(name, "ZZLX")) {
        const QString code = SheetPersons::CodeOf(text);
        return code.isEmpty() || code == GetZZLXCodeDict()->GetCode99() ? refuse("[%1]为不支持的证件类型。")
                                                                        : store(code);
    }
    if (Is(name, "SDYF")) {
        const QString month = text.size() == 8 ? text.left(4) + text.mid(5, 2) : text;
        const bool isMonth = month.size() == 6 && QDate::fromString(month, QStringLiteral("yyyyMM")).isValid();
        return isMonth ? store(month) : refuse("[%1]不是正确的月份数据格式。");
    }
    if (Is(name, "SDXM")) {
        const QString code = GetSDXMCodeDict()->GetCodeByAnyName(text);
        return code.isEmpty() ? refuse("[%1]为不支持的所得项目。") : store(code);
    }
    if (Is(name, "CGYFS") || Is(name, "GDYFS"))
        return store(QString::number(CGYFSFromCaption(text)));
    if (Is(name, "GJ")) {
        row.SetGJ(GetGJDQCodeDict()->GetCodeByAnyName(text));
        return true;
    }
    if (Is(name, "JZLX")) {
        const Ref<IYXLZJZECodeDict> kinds = GetYXLZJZECodeDict();
        QString code = kinds->GetCodeByName(text);
        if (code.isEmpty())
            code = kinds->GetCodeByName(text + QStringLiteral("扣除")); // 全额
        return store(code.isEmpty() ? QString::number(kinds->IndexOfLimitedDeduction()) : code);
    }
    if (Is(name, "SFTGCCYZPZ"))
        return store(CellTexts::Yes(text) ? QStringLiteral("1") : QStringLiteral("0"));
    if (Is(name, "SL") || column.ColumnType() == ctPercent)
        return store(number);
    if (column.ColumnType() == ctYesNo)
        return store(CellTexts::Yes(text) ? QStringLiteral("1") : QStringLiteral("0"));
    if (column.ColumnType() == ctDate && text.size() == 8)
        return store(text.left(4) + QLatin1Char('-') + text.mid(4, 2) + QLatin1Char('-') + text.mid(6));
    return false;
}

void IncomeGroup::SetImportedCell(IIncomeRow &row, const IColumnInfo &column, const QString &text)
{
    const int index = GetColumnInfos()->IndexOf(&column);
    if (column.ColumnType() == ctMoney || column.ColumnType() == ctFloat) {
        const std::optional<Money> amount = CellTexts::Cents(text);
        if (!amount)
            throw Error(QStringLiteral("数据格式不正确"));
        SetItemValue(&row, index, amount->ToText());
    } else if (column.PropName() == QLatin1String("JJBL")) {
        const QString share = text.isEmpty() ? QStringLiteral("100.00") : text;
        SetItemValue(&row, index, IsTaxedInPart(row.SDXM()) ? share : QStringLiteral("0.0"));
    } else if (column.ColumnType() == ctInteger) {
        static const QRegularExpression whole(QStringLiteral("^(-?[0-9]+)(\\.0*)?$"));
        const QRegularExpressionMatch match = whole.match(CellTexts::Number(text).value_or(QString()));
        if (!match.hasMatch())
            throw Error(QStringLiteral("项目[%1]应为整数。").arg(column.Caption()));
        SetItemValue(&row, index, match.captured(1));
    } else if (column.ColumnType() == ctNumber || column.ColumnType() == ctPercent) {
        const std::optional<QString> number = CellTexts::Number(Narrow(text).remove(u'%'));
        if (!number)
            throw Error(QStringLiteral("数据格式不正确"));
        SetItemValue(&row, index, *number);
    } else {
        SetItemValue(&row, index, text);
    }
}
