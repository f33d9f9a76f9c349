#include "IncomeFilter.h"

#include "frame/FormatSQL.h"
#include "frame/PropertyText.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "income/IncomeMonth.h"
#include "interfaces/income/IIncomeRow.h"
#include "interfaces/taxpayer/INsrItem.h"

namespace {

bool Same(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

bool IsSet(const QDate &date)
{
    return date.isValid() && date != PropertyText::ClearedDate;
}

QString Compared(const QString &column, const QString &text, bool precise)
{
    if (precise)
        return column + QLatin1Char('=') + QuoteSQL(text);
    return column + QStringLiteral(" LIKE '%") + GetBaseFuncs()->EscapeLike(text) + QStringLiteral("%' ESCAPE '\\'");
}

bool InList(const QString &text, const QString &pattern, bool precise)
{
    if (pattern.isEmpty())
        return true;
    return precise ? Same(text, pattern) : text.contains(pattern, Qt::CaseInsensitive);
}

// Whoever has no date of birth fits as long as no age is asked for.
bool HasAge(const INsrItem *person, int from, int to)
{
    if (!person || !IsSet(person->CSNY()))
        return from <= 0 && to >= 300;
    const int age = static_cast<int>(qAbs(person->CSNY().daysTo(QDate::currentDate())) / 365.25);
    return age >= from && age <= to;
}

} // namespace

IncomeFilter::IncomeFilter(const IIncomeQueryCondition &condition)
{
    const auto add = [this](const QString &test) { sql += QStringLiteral(" AND (") + test + QLatin1Char(')'); };
    const auto addOfPerson = [&](const QString &test) {
        add(test);
        needsPersons = true;
    };
    const Ref<IZZLXCodeDict> documents = GetZZLXCodeDict();
    // A group's rows have no person in the register, so its name and number also find it by its key.
    const auto orGroup = [](const QString &nsrid) { return QStringLiteral(" OR t.NSRID=") + QuoteSQL(nsrid); };
    const QString company = orGroup(documents->GetCompanySpecialNo());
    const QString cooperative = orGroup(documents->GetNcxysSpecialNo());
    const bool precise = condition.PreciseQuery();

    if (const QString gh = condition.GH().trimmed(); !gh.isEmpty())
        addOfPerson(Compared(QStringLiteral("n.GH"), gh, precise));
    if (const QString xm = condition.XM().trimmed(); !xm.isEmpty()) {
        const INsrItem *const summary = FindItemPerson(documents->GetHzsbSpecialNo());
        addOfPerson(Compared(QStringLiteral("n.XM"), xm, precise)
                    + (documents->GetSsgsgdzName().contains(xm)     ? company
                           : documents->GetNcxysName().contains(xm) ? cooperative
                           : summary && summary->XM().contains(xm)  ? orGroup(summary->NSRID())
                                                                    : QString()));
    }
    if (const QString zzlx = condition.ZZLX(); !zzlx.isEmpty()) {
        addOfPerson(QStringLiteral("n.ZZLX=") + QuoteSQL(zzlx)
                    + (Same(zzlx, documents->GetCode50()) ? cooperative + company : QString()));
    }
    if (const QString zzhm = condition.ZZHM().trimmed(); !zzhm.isEmpty()) {
        addOfPerson(Compared(QStringLiteral("n.ZZHM"), zzhm, precise)
                    + (Same(zzhm, documents->GetNcxysNo())         ? cooperative
                           : Same(zzhm, documents->GetCompanyNo()) ? company
                                                                   : QString()));
    }
    if (const int special = condition.SFCJLSGL(); special != -1) {
        addOfPerson(special == 1 ? QStringLiteral("n.SFCJ=1 OR n.SFGL=1 OR n.SFLS=1")
                                 : QStringLiteral("n.SFCJ=0 AND n.SFGL=0 AND n.SFLS=0"));
    }
    if (const int foreign = condition.SFWJR(); foreign != -1) {
        const QString comma = QStringLiteral(",");
        const QString quote = QStringLiteral("'");
        addOfPerson(foreign == 1 ? QStringLiteral("n.ZZLX IN (%1)").arg(documents->GetNon201CodesQuoted(comma, quote))
                                 : QStringLiteral("n.ZZLX IN (%1) OR t.NSRID LIKE '%2\\_%' ESCAPE '\\'")
                                       .arg(documents->GetCode201Quoted(comma, quote), documents->GetCode50()));
    }
    if (const QString gj = condition.GJ(); !gj.isEmpty())
        addOfPerson(QStringLiteral("n.GJ=") + QuoteSQL(gj));

    const auto addText = [&](const char *test, const QString &value) {
        if (!value.isEmpty())
            add(QString::fromLatin1(test) + QuoteSQL(value));
    };
    addText("t.NSRID=", condition.NSRID());
    addText("t.SDYF>=", condition.SDYF_Q());
    addText("t.SDYF<=", condition.SDYF_Z());
    addText("t.QSRQ>=", IsSet(condition.QSRQ()) ? condition.QSRQ().toString(Qt::ISODate) : QString());
    addText("t.ZZRQ<=", IsSet(condition.ZZRQ()) ? condition.ZZRQ().toString(Qt::ISODate) : QString());
}

bool Matches(const IIncomeRow &row, const IIncomeQueryCondition &condition)
{
    const INsrItem *const person = row.GetNsr();
    const bool precise = condition.PreciseQuery();
    // A condition of -1 asks nothing; a row without a person fits no other.
    const auto ofPerson = [&](int wanted, auto value) { return wanted == -1 || (person && value(*person) == wanted); };
    const auto within = [](Money value, Money from, Money to) {
        return (from == Money(-1) || value >= from) && (to == Money(-1) || value <= to);
    };
    const auto unset = [](const QString &wanted, const QString &value) { return wanted.isEmpty() || wanted == value; };

    return InList(row.GH(), condition.GH(), precise) && InList(row.XM(), condition.XM(), precise)
        && InList(row.ZZHM(), condition.ZZHM(), precise) && unset(condition.ZZLX(), row.ZZLX())
        && unset(condition.GJ(), row.GJ())
        && ofPerson(condition.NSRZT(), [](const INsrItem &nsr) { return nsr.NSRZT(); })
        && ofPerson(condition.SFCJLSGL(),
                    [](const INsrItem &nsr) { return int(nsr.SFCJ() || nsr.SFLS() || nsr.SFGL()); })
        && (condition.SFWJR() == -1 || int(person && person->SFWJR()) == condition.SFWJR())
        && ofPerson(condition.SFGY(), [](const INsrItem &nsr) { return nsr.RZSGLX(); })
        && ofPerson(condition.XB(), [](const INsrItem &nsr) { return nsr.XB(); })
        && HasAge(person, condition.AGE_Q(), condition.AGE_Z()) && unset(condition.SDXM(), row.SDXM())
        && (!IsSet(condition.QSRQ()) || condition.QSRQ() == row.QSRQ())
        && (!IsSet(condition.ZZRQ()) || condition.ZZRQ() == row.ZZRQ())
        && (condition.SDYF_Q().isEmpty() || condition.SDYF_Q() <= row.SDYF())
        && (condition.SDYF_Z().isEmpty() || row.SDYF() <= condition.SDYF_Z()) && unset(condition.NSRID(), row.NSRID())
        && within(row.SRE(), condition.SRE_Q(), condition.SRE_Z())
        && within(row.YBTSE(), condition.SE_Q(), condition.SE_Z());
}
