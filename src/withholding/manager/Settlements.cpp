#include "Settlements.h"

#include "Public.h"
#include "frame/Ask.h"
#include "frame/services/DKDJCompanyManager.h"
#include "frame/services/TaxNsrManager.h"
#include "income/IncomeMonth.h"
#include "interfaces/income/IKRV_DeclareManager.h"

namespace {

// Its answers come in the order of the question.
QJsonArray AskSettlements(const QString &year, const QJsonArray &archives)
{
    const QJsonArray answers = ListOf(Ask("ND008",
                                          {{"skssqq", year + QStringLiteral("-01-01")},
                                           {"skssqz", year + QStringLiteral("-12-31")},
                                           {"zrrdahList", archives}}));
    if (answers.size() != archives.size())
        throw AskError({}, UnreadableAnswer);
    return answers;
}

} // namespace

QString DescribeSettlement(const INsrItem &person, const QString &year)
{
    const QJsonValue answer = AskSettlements(year, {person.ZRRDZDAH()}).first();
    const QString code = answer["code"].toString(), message = answer["message"].toString();
    const bool isSettled = code == u"YSB";
    if (!isSettled && code != u"WSB")
        return message.isEmpty() ? QStringLiteral("查询失败，请稍后再试。") : message;
    return QStringLiteral("该人员%1年综合所得年度汇算【%2】。")
        .arg(year, isSettled ? QStringLiteral("已申报") : QStringLiteral("未申报"));
}

QSet<QString> PersonsWithSettledYear(const QStringList &nsrids)
{
    constexpr qsizetype portion = 1000;
    const QString month = IncomeMonth::Current().month, year = month.left(4);
    IKRV_DeclareManager *const declarations = YKYJDeclareManager();
    const Ref<const IKRV_DeclareInfo> record =
        month.endsWith(u"12") && declarations ? declarations->GetDeclareInfo() : nullptr;
    QSet<QString> settled;
    if (!record || record->SBLX() != dtAmendment || GetDKDJCompanyManager()->LoginKind() == lkOffline)
        return settled;
    QStringList persons;
    QJsonArray archives;
    const auto ask = [&] {
        if (persons.isEmpty())
            return;
        const QJsonArray answers = AskSettlements(year, archives);
        for (qsizetype index = 0; index < persons.size(); ++index) {
            if (answers[index]["code"].toString() == u"YSB")
                settled.insert(persons[index]);
        }
        persons.clear();
        archives = {};
    };
    for (const QString &nsrid : QSet<QString>(nsrids.begin(), nsrids.end())) {
        const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(nsrid);
        if (!person || person->ZRRDZDAH().isEmpty())
            continue;
        persons += nsrid;
        archives += person->ZRRDZDAH();
        if (persons.size() == portion)
            ask();
    }
    ask();
    return settled;
}
