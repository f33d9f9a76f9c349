#include "OtherDepartments.h"

#include "Statements.h"

#include <QStringList>

QHash<QString, QString> PaidByOtherDepartments(const IncomeMonth &month)
{
    const auto paid = [](const char *table, const char *items) {
        return QStringLiteral("SELECT p.NSRID,d.KJYWRID,CASE WHEN IFNULL(d.BMMC,'') IN ('',d.BMBH) THEN '部门'||d.BMBH "
                              "ELSE d.BMMC END,r.SDYF FROM KJYWRXXB c JOIN "
                              "KJYWRXXB d ON d.DJXH=c.DJXH AND d.KJYWRID<>c.KJYWRID AND IFNULL(d.BMBH,'')<>'' JOIN "
                              "KRV_NSRJCXXZB p ON p.KJYWRID=c.KJYWRID JOIN KRV_NSRJCXXZB o ON o.KJYWRID=d.KJYWRID AND "
                              "o.ZZHM=p.ZZHM AND o.ZZLX=p.ZZLX JOIN %1 r ON r.KJYWRID=o.KJYWRID AND r.NSRID=o.NSRID "
                              "WHERE c.KJYWRID=?1 AND r.SDYF BETWEEN ?2 AND ?3 AND r.SRE>0 AND r.SDXM IN (%2) AND NOT "
                              "EXISTS(SELECT 1 FROM KRV_SBJLB WHERE KJYWRID=d.KJYWRID AND BBLB='SB0701' AND "
                              "SDYF=r.SDYF AND BMBH='')")
            .arg(QLatin1StringView(table), QLatin1StringView(items));
    };
    const Ref<IDBQuery> query =
        Select(paid("KRV_YKYJ_GZXJB", "'0101'") + QStringLiteral(" UNION ")
                   + paid("KRV_YKYJ_FGZXJB", "'0402','0403','0489'") + QStringLiteral(" ORDER BY 1,2,4"),
               {month.company, month.month.left(4) + QStringLiteral("01"), month.month});
    QHash<QString, QString> persons;
    qint64 last = 0; // department
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        QString &text = persons[row->Value(0)->AsText()];
        const qint64 department = row->Value(1)->AsInteger();
        if (!text.isEmpty())
            text += department == last ? QStringLiteral("、") : QStringLiteral("，");
        if (text.isEmpty() || department != last)
            text += row->Value(2)->AsText() + u'：';
        text += QStringLiteral("%1月").arg(row->Value(3)->AsText().mid(4).toInt());
        last = department;
    }
    return persons;
}
