/*
 * Writes the share transfers that the manager holds to workbooks, one for each record, made from a
 * template. ExportObjects loads the month if nothing is held yet, opens the template anew for each
 * record, lets Fill write the head and the contract lines, and saves under a name made from the
 * person and the month. Refusals leave through Run, which gives -1.
 */
#include "ShareTransferManager.h"

#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "income/Steps.h"
#include "income/exports/ExportBook.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"

#include <QDir>

namespace {

// The contract lines start at row 10 of the template, which has five of them ready; Fill inserts
// what is needed beyond that.
constexpr int FirstRow = 10;
constexpr int Prepared = 5;

// Kind 0 ticks the second box and kind 1 the third. The first box is fixed text and stays empty,
// as do all three for another kind.
QString DeclarerText(int kind)
{
    const QString box = QStringLiteral("□");
    const QString ticked = QStringLiteral("■");
    return QStringLiteral("□纳税人申报 %1扣缴义务人申报 %2被投资企业申报")
        .arg(kind == 0 ? ticked : box, kind == 1 ? ticked : box);
}

// The position in this list is the column in the sheet, counted from 0, so a value put in between
// moves all that follow. Name and number of the transferor are repeated on each line.
ExportLine LineOf(const IGQZR_Item &record, const IGQZR_MXItem &item)
{
    return {record.XM(),
            record.NSRSBH(),
            item.CRF_ZRHTBH(),
            item.CRF_GQZRFE(),
            FourDecimals{item.CRF_ZRGQZQYZGFBZ()},
            item.CRF_GQZRHTXYJG(),
            item.CRF_GQYZ(),
            item.CRF_XGHLSF(),
            item.CRF_SFFQDYNS() ? QStringLiteral("是") : QStringLiteral("否"),
            item.CRF_BABH(),
            item.SRF_SRFLX() == 1 ? QStringLiteral("自然人") : QStringLiteral("组织"),
            item.SRF_KJYWRMC(),
            item.SRF_KJYWRBM(),
            item.SRF_YGQCRFGX() == 1 ? QStringLiteral("直系亲属") : QStringLiteral("非直系亲属"),
            item.CRF_BZ() + u' ' + item.SRF_BZ()};
}

void Fill(ExportBook &book, const IGQZR_Item &record)
{
    const IKjywrInfo *const company = GetGlobalVars()->GetKjywrInfo();
    const QString day = QStringLiteral("yyyy年MM月dd日");
    book.Write(0, 1,
               QStringLiteral("所属期：%1至%2")
                   .arg(GetBaseFuncs()->PeriodFirstDay(record.SDYF()).toString(day),
                        GetBaseFuncs()->PeriodLastDay(record.SDYF()).toString(day)));
    book.Write(3, 2, DeclarerText(record.GQZRGRSDSSBLX()));
    book.Write(3, 3, company->KJYWRBM());
    book.Write(10, 3, company->KJYWRMC());
    // Pairs of column and value for row 7. The columns missing here, such as 2 and 4, are not
    // written and stay as the template has them.
    const std::pair<int, ExportCell> cells[] = {
        {0, record.BTZQYMC()},
        {1, record.BTZQYKJYWRBM()},
        {3, record.BTZQYZCZB()},
        {5, record.GQZRSJ().toString(Qt::ISODate)},
        {7, record.ZRSQYZMJZCJE()},
        {9, record.SSZB()},
        {10, record.ZBGJ()},
        {11, record.YYGJ()},
        {12, record.WFPLR()},
        {13, record.QTZCJE()},
        {14, record.YYGDZCDQYZRSJZCGYJZ()},
    };
    for (const auto &[column, cell] : cells)
        book.Write(column, 7, cell);

    const IGQZR_MXItems &items = *record.GetMXItems();
    // With 8 contracts 3 rows are inserted at row 15, before any line is written, so that what
    // stands below the list moves down and is not overwritten.
    if (items.GetCount() > Prepared)
        book.InsertRows(FirstRow + Prepared, items.GetCount() - Prepared);
    for (int index = 0; index < items.GetCount(); ++index) {
        const ExportLine line = LineOf(record, *items.GetItem(index));
        for (size_t column = 0; column < line.size(); ++column)
            book.Write(static_cast<int>(column), FirstRow + index, line[column]);
    }
}

} // namespace

ResultCode TShareTransferManager::ExportObjects(IGQZR_Items *, const QString &folder, int, IProgressView *progress)
{
    return Run("ExportObjects", -1, [&] {
        m_error->Clear();
        if (folder.isEmpty())
            throw Refusal(ecMessage, QStringLiteral("未指定保存的文件名。"));
        // Init reports its own failure, so there is nothing to add here.
        if (m_records->GetCount() == 0 && !Init(0, nullptr))
            return -1;
        const QString form = QStringLiteral("Misc/Template/非居民_个人股东股权转让信息表.xls");
        const QString missing = QStringLiteral("模板文件【%1】不存在，请联系主管税务机关。")
                                    .arg(QDir::toNativeSeparators(GlobalDKDJSubAppInfo()->Path() + form));
        if (!QDir().mkpath(folder))
            throw Refusal(ecMessage, QStringLiteral("无法创建文件夹[%1]。").arg(folder));
        const int count = m_records->GetCount();
        int written = 0;
        Steps steps(progress, QStringLiteral("正在导出[%1/%2]，请稍候"), count);
        for (int index = 0; index < count; ++index) {
            steps.MoveTo(index);
            const IGQZR_Item &record = *m_records->GetItem(index);
            if (!record.GetNsrItem()) // left the register
                continue;
            // A fresh book each time, since Fill may insert rows.
            ExportBook book(form, missing);
            Fill(book, record);
            QString file = folder + u'/'
                + FileNamePart(QStringLiteral("%1_%2_%3_%4_个人股东股权转让信息表.xls")
                                   .arg(record.XM(), GetZZLXCodeDict()->GetNameByCode(record.ZZLX()), record.ZZHM(),
                                        record.SDYF()));
            // A person with two transfers in a month would get the same name twice; the name is
            // changed in place.
            GetBaseFuncs()->MakeUniqueFileName(file);
            book.Save(file);
            ++written;
        }
        // A month without records succeeds and writes nothing. Only when there were records and
        // each was skipped is it refused.
        if (count > 0 && written == 0)
            throw Refusal(ecMessage, QStringLiteral("当前无有效的导出数据。"));
        return 0;
    });
}
