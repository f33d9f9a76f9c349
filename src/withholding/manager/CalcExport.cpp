#include "CalcItems.h"
#include "Public.h"
#include "frame/CommonObjects.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/sheets/CellTexts.h"
#include "frame/sheets/CompanySheet.h"
#include "frame/sheets/NewWorkbook.h"
#include "income/Dictionaries.h"
#include "income/Refusal.h"
#include "income/Steps.h"
#include "income/rows/ColumnTypes.h"
#include "interfaces/globals/ISubAppInfo.h"

namespace {

QString CellText(const IYKYJCalcItem &item, const QString &property)
{
    if (property == QLatin1String("ZZLX"))
        return GetZZLXCodeDict()->GetNameByCode(item.ZZLX());
    if (property == QLatin1String("SDXM")) {
        const QString code = item.SDZM().isEmpty() ? item.SDXM() : item.SDZM();
        return ItemName(code == QLatin1String("0100") ? QStringLiteral("0101") : code);
    }
    return item.GetPropValueByName(property);
}

} // namespace

void ExportCalculation(const IYKYJCalcItems &items, const QString &layout, const QString &fileName,
                       IProgressView *progress)
{
    if (items.GetCount() == 0)
        throw Refusal(ecMessage, QStringLiteral("没有可处理的数据！"));
    const Ref<IColumnInfos> columns = CreateColumnInfos();
    if (!columns->Init(GlobalDKDJSubAppInfo()->ColumnInfoPath() + layout + QStringLiteral(".dat")))
        throw Refusal(ecMessage, QStringLiteral("列信息配置初始化出错。"));
    for (int index = columns->GetCount() - 1; index >= 0; --index) {
        if (!columns->Items(index)->Visible())
            columns->Delete(index);
    }

    NewWorkbook book(QStringLiteral("税款计算"));
    NameAfterCompany(book.Sheet());
    IExcelCells &cells = *book.Sheet().Cells();
    for (int column = 0; column < columns->GetCount(); ++column)
        cells.WriteText(column, 0, columns->Items(column)->Caption());
    Steps steps(progress, QStringLiteral("正在导出[%1/%2]，请稍候"), items.GetCount());
    for (int index = 0; index < items.GetCount(); ++index) {
        steps.MoveTo(index);
        for (int column = 0; column < columns->GetCount(); ++column) {
            const IColumnInfo &info = *columns->Items(column);
            const QString text = CellText(*items.GetItem(index), info.PropName());
            if (text != ToCalculate && (info.ColumnType() == ctMoney || info.ColumnType() == ctFloat))
                cells.WriteNumberWithDecimals(column, index + 1, CellTexts::Amount(text).value_or(Money()).ToDouble(),
                                              2);
            else
                cells.WriteText(column, index + 1, text);
        }
    }
    book.SaveAs(fileName);
}
