#include "Confirmed60000.h"

#include "income/Statements.h"
#include "interfaces/income/IIncomeRow.h"

static const QString Phrase = QStringLiteral("上年各月均有申报且全年收入不超过6万元");
static const QString Separator = QStringLiteral("；");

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
    QString remark = row.BZ();
    if (isConfirmed == remark.contains(Phrase))
        return;
    if (isConfirmed)
        remark += (remark.isEmpty() ? QString() : Separator) + Phrase;
    else
        remark.remove(Separator + Phrase).remove(Phrase + Separator).remove(Phrase);
    row.SetBZ(remark);
}

void MarkConfirmedRows(int company, const QString &year)
{
    const QString open = QStringLiteral(
        " WHERE KJYWRID=?1 AND SDYF BETWEEN ?2||'01' AND ?2||'12' AND SDXM IN ('0101','0402','0403','0489') "
        "AND SDYF NOT IN (SELECT SDYF FROM KRV_YKYJ_SBZB d WHERE KJYWRID=?1 AND SBBZ=2 AND "
        "IFNULL(ZFBZ,0)<>1 AND SBCS=(SELECT MAX(SBCS) FROM KRV_YKYJ_SBZB WHERE KJYWRID=?1 AND "
        "SDYF=d.SDYF)) AND NSRID %1 (SELECT NSRID FROM KRV_YKYJ_KC6WB WHERE KJYWRID=?1 AND BSND=?2 AND "
        "SFKC=1) AND INSTR(IFNULL(BZ,''),?3)%2");
    const QString add = QStringLiteral("BZ=CASE WHEN IFNULL(BZ,'')='' THEN ?3 ELSE BZ||?4||?3 END");
    const QString remove = QStringLiteral("BZ=REPLACE(REPLACE(REPLACE(BZ,?4||?3,''),?3||?4,''),?3,'')");
    for (const char *table : {"KRV_YKYJ_GZXJB", "KRV_YKYJ_FGZXJB"}) {
        const QString update = QStringLiteral("UPDATE %1 SET GXBZ=1,").arg(QString::fromLatin1(table));
        Execute(update + add + open.arg(QStringLiteral("IN"), QStringLiteral("=0")),
                {company, year, Phrase, Separator});
        Execute(update + remove + open.arg(QStringLiteral("NOT IN"), QStringLiteral(">0")),
                {company, year, Phrase, Separator});
    }
}
