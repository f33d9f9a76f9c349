#include "TreatyReports.h"

#include "frame/TextFiles.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "income/Refusal.h"
#include "income/Steps.h"
#include "income/declare/WorkFolder.h"
#include "income/exports/ExportBook.h"
#include "interfaces/nonresident/IKRV_FJM_JMXXManager.h"
#include "interfaces/taxpayer/INsrItem.h"

static void Fill(ExportBook &book, const IKRV_FJM_SSXDItem &item)
{
    const auto text = [&](const char *property) { return item.GetPropValueByName(QLatin1String(property)); };
    const auto inLines = [](QStringList texts) {
        texts.removeAll(QString());
        return texts.join(QStringLiteral(";\r\n"));
    };
    const QString certificate = text("SFQDZM");
    const QString basis = text("ZCBH");
    const struct {
        int row;
        ExportCell left;
        ExportCell right;
    } lines[] = {
        {3, text("ZWMC"), item.GetNsr()->NSRSBH()},
        {4, text("JMG_MC"), text("JMG_NSRSBH")},
        {5, inLines({text("LXDZ_XXDZ"), text("YZBM")}), text("LXDH")},
        {6, inLines({text("JMG_LXDZ"), text("JMG_YZBM")}), text("JMG_LXDH")},
        {7, GetGJDQCodeDict()->GetNameByCode(item.XDGJDM()), text("DZYX")},
        {8, item.SSXDMCJTK(), GetJMXXCodeDict()->GetContentName(item.XDNR())},
        {9, {}, certificate.isEmpty() ? ExportCell() : GetSIFUCodeDict()->GetTextOfCode(certificate)},
        {10, item.SRE(), item.JMSE()},
        {11, {}, basis.isEmpty() ? text("SM") : inLines({basis, text("SM")})},
    };
    for (const auto &line : lines) {
        book.Write(1, line.row, line.left);
        book.Write(4, line.row, line.right);
    }
}

void WriteTreatyReports(const IKRV_FJM_SSXDItems &items, const QString &archive, IProgressView *progress)
{
    const WorkFolder folder(QStringLiteral("FJMSSXDExport"));
    Steps steps(progress, QStringLiteral("正在导出[%1/%2]，请稍候"), items.GetCount());
    QStringList files;
    for (int index = 0; index < items.GetCount(); ++index) {
        steps.MoveTo(index);
        const IKRV_FJM_SSXDItem &item = *items.GetItem(index);
        const INsrItem *const person = item.GetNsr();
        if (item.GetTXZT() != fsFilled || !person)
            continue;
        ExportBook book(QStringLiteral("Misc/Template/非居民纳税人享受协定待遇信息报告表.xls"));
        Fill(book, item);
        QString file = folder.Path()
            + FileNamePart(QStringLiteral("%1_%2_%3.xls")
                               .arg(person->XM(), GetZZLXCodeDict()->GetNameByCode(person->ZZLX()), person->ZZHM()));
        GetBaseFuncs()->MakeUniqueFileName(file);
        book.Save(file);
        files.append(file);
    }
    if (files.isEmpty())
        throw Refusal(ecMessage, QStringLiteral("没有可以导出的数据，请先填写完整税收协定附表。"));
    if (!GetBaseFuncs()->ZipFileList(files.join(QStringLiteral("\r\n")), archive))
        throw Refusal(ecMessage, QStringLiteral("导出失败，压缩导出文件失败。"));
}
