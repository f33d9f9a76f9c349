#include "Confirmed60000.h"

#include "income/Statements.h"
#include "interfaces/income/IIncomeRow.h"

QSet<QString> ConfirmedPersons(int company, const QString &month)
{
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT NSRID FROM KRV_YKYJ_KC6WB WHERE KJYWRID=? AND BSND=? AND SFKC=1"),
               {company, month.left(4)});
    QSet<QString> persons;
    for (IDBValue *const nsrid = query->Record()->Value(0); !query->Eof(); query->Next())
        persons.insert(nsrid->AsText());
    return persons;
}

void MarkConfirmed(IIncomeRow &row, bool isConfirmed)
{
    static const QString phrase = QStringLiteral("上年各月均有申报且全年收入不超过6万元");
    static const QString separator = QStringLiteral("；");
    QString remark = row.BZ();
    if (isConfirmed == remark.contains(phrase))
        return;
    if (isConfirmed)
        remark += (remark.isEmpty() ? QString() : separator) + phrase;
    else
        remark.remove(separator + phrase).remove(phrase + separator).remove(phrase);
    row.SetBZ(remark);
}
