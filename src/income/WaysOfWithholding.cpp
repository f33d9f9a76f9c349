#include "WaysOfWithholding.h"

#include "IncomeMonth.h"
#include "Statements.h"
#include "interfaces/taxpayer/INsrItem.h"

#include <QMap>

QStringList WithheldBothWays()
{
    const IncomeMonth current = IncomeMonth::Current();
    // The few foreigners come first.
    const Ref<IDBQuery> query = Select(
        QStringLiteral("WITH f AS (SELECT NSRID,SDYF,SDXM FROM KRV_FJM_LDSDB WHERE KJYWRID=?1 AND SDYF BETWEEN ?2 AND "
                       "?3 AND SDXM='0102' AND SRE>0) SELECT * FROM f UNION ALL SELECT r.NSRID,r.SDYF,r.SDXM FROM "
                       "(SELECT DISTINCT NSRID FROM f) p CROSS JOIN KRV_YKYJ_GZXJB r ON r.KJYWRID=?1 AND "
                       "r.NSRID=p.NSRID AND r.SDYF BETWEEN ?2 AND ?3 AND r.SDXM='0101' AND r.SRE>0 ORDER BY 2"),
        {current.company, current.month.left(4) + QStringLiteral("01"), current.month.left(4) + QStringLiteral("12")});
    struct Months {
        QStringList resident, foreign;
        bool hasThis = false;
    };
    QMap<QString, Months> persons;
    for (IDBRecord *const row = query->Record(); !query->Eof(); query->Next()) {
        Months &months = persons[row->Value(0)->AsText()];
        const QString month = row->Value(1)->AsText();
        (row->Value(2)->AsText() == u"0101" ? months.resident : months.foreign) +=
            QString::number(QStringView(month).mid(4).toInt());
        months.hasThis = months.hasThis || month == current.month;
    }
    QStringList names;
    for (auto months = persons.cbegin(); months != persons.cend(); ++months) {
        const INsrItem *const person = FindItemPerson(months.key());
        if (!person || !months->hasThis || months->resident.isEmpty())
            continue;
        const QString between = QStringLiteral("、");
        names += QStringLiteral("%1（综合所得%2月，非居民所得%3月）")
                     .arg(person->XM(), months->resident.join(between), months->foreign.join(between));
    }
    return names;
}
