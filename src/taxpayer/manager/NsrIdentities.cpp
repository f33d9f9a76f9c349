#include "NsrChanges.h"
#include "NsrExchange.h"
#include "NsrStore.h"
#include "frame/Transaction.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/MonthRows.h"

// Persons whom only the tax authority can identify, and those whom it knows under several identities.

namespace {

Ref<TNsrItem> PersonOf(const QJsonObject &record)
{
    Ref<TNsrItem> person = MakeRef<TNsrItem>();
    NsrExchange::Apply(record, *person);
    return person;
}

bool IsSameIdentity(const INsrItem &person, const INsrItem &other)
{
    return person.ZZLX() == other.ZZLX() && person.ZZHM() == other.ZZHM() && person.XM() == other.XM()
        && person.ZRRDZDAH() == other.ZRRDZDAH();
}

} // namespace

ResultCode TTaxNsrManager::QueryNsrFromTaxBureau(int kind, INsrItems *list, IProgressView *view)
{
    m_error->Clear();
    const Progress progress(view, QStringLiteral("正在查询人员信息，请稍候..."));
    enum { ByTaxNumber = 2, Reported = 3 };
    return Run("QueryNsrFromTaxBureau", [&] {
        Follow();
        for (const Ref<TNsrItem> &person : OwnList(list).All()) {
            const QJsonObject wanted = kind == ByTaxNumber
                ? QJsonObject{{"NSRSBH", person->NSRSBH()}, {"XM", person->XM()}, {"GJ", person->GJ()}}
                : QJsonObject{{"ZZLX", person->ZZLX()}, {"ZZHM", PlainNumber(person->ZZHM())}};
            const QJsonObject found = NsrExchange::Find(wanted);
            // A number alone proves nothing: the name has to be the same. Only who was reported from here has a state.
            const bool isKnown = !found.isEmpty() && found["XM"].toString() == person->XM()
                && (kind != Reported || found.contains("SBZT"));
            if (isKnown && kind == Reported) {
                NsrExchange::Apply(found, *person);
                const Ref<TNsrItem> there = MakeRef<TNsrItem>();
                NsrExchange::Apply(found, *there);
                m_fetched.insert({m_company, person->ZRRDZDAH()}, NsrExchange::Told(*there));
            } else if (isKnown) {
                for (const char *column : {"XB", "CSNY", "WJR_CSGJ", "WJR_SCRJSJ", "WJR_YJLJSJ", "ZZLX", "ZZHM"}) {
                    if (found.contains(QLatin1StringView(column)))
                        person->SetPropValueByName(QLatin1StringView(column),
                                                   found[QLatin1StringView(column)].toVariant().toString());
                }
            }
            person->SetValue(QStringLiteral("sfbmd"), isKnown ? QStringLiteral("Y") : QStringLiteral("N"));
        }
        return 0;
    });
}

ResultCode TTaxNsrManager::QueryNsrUpdateInfo(INsrItem *person, Ref<INsrItems> &candidates, IProgressView *view)
{
    m_error->Clear();
    candidates = NewNsrItems();
    const Progress progress(view, QStringLiteral("正在查询人员信息，请稍候..."));
    return Run("QueryNsrUpdateInfo", [&] {
        QSet<QString> archives;
        for (const QJsonObject &record : NsrExchange::Identities(person->ZRRDZDAH())) {
            const Ref<TNsrItem> identity = PersonOf(record);
            candidates->AddNsrItem(identity.Get());
            archives.insert(identity->ZRRDZDAH());
        }
        const int count = candidates->GetCount();
        if (count == 0 || (count == 1 && IsSameIdentity(*candidates->GetNsrItem(0), *person))) {
            m_error->SetError(ecMessage, QStringLiteral("该人员在税务局无其他身份信息，无需更新。"));
            return 1;
        }
        if (archives.size() < 2)
            return 0;
        m_error->SetError(ecMessage, QStringLiteral("该人员在税务局存在多个身份信息，更新后将并档，是否继续？"));
        return HasToAsk;
    });
}

// Income, deductions and everything else that the company has entered for one person go to another. What both earned in
// the months before is told of each identity, and added up when it is fetched again.
void TTaxNsrManager::MoveRows(const TNsrItem &from, const TNsrItem &to)
{
    IDBMechanism *const database = GlobalDKDJMechanism();
    const Ref<IDBCommand> command = database->NewCommand();
    for (const char *forget :
         {"DELETE FROM KRV_YKYJ_WQLJB WHERE KJYWRID=?", "UPDATE KRV_YKYJ_JSB SET XZSJ='' WHERE KJYWRID=?"}) {
        if (!command->Execute(QLatin1StringView(forget), {m_company}))
            throw Error(command->LastError());
    }
    for (const QString &table : NsrStore::TablesOfPersons(database)) {
        if (command->Execute(QStringLiteral("UPDATE \"%1\" SET NSRID=? WHERE KJYWRID=? AND NSRID=?").arg(table),
                             {to.NSRID(), m_company, from.NSRID()}))
            continue;
        const QString reason = command->LastError();
        if (reason.contains(QLatin1String("UNIQUE"), Qt::CaseInsensitive))
            throw AskError({}, QStringLiteral("两个身份在同一期间都有数据，请先删除其中一份。"));
        throw Error(reason);
    }
}

ResultCode TTaxNsrManager::DeleteRepeatNsr(INsrItem *wrong, IProgressView *view)
{
    m_error->Clear();
    const Progress progress(view, QStringLiteral("正在删除重复人员，请稍候..."));
    return Run("DeleteRepeatNsr", [&] {
        Follow();
        TNsrItem *const gone = m_all->At(m_all->IndexOfNSRID(wrong->NSRID()));
        if (!gone)
            throw AskError({}, QStringLiteral("该人员已被删除，请刷新后重试。"));
        const std::vector<QJsonObject> identities = NsrExchange::Identities(gone->ZRRDZDAH());
        const auto current =
            std::ranges::find_if(identities, [](const QJsonObject &identity) { return identity["current"].toBool(); });
        if (current == identities.end() || (*current)["ZRRDZDAH"].toString() == gone->ZRRDZDAH())
            throw AskError({}, QStringLiteral("该人员的身份信息正确，不能作为重复人员删除。"));
        TNsrItem *const right = As<TNsrItem>(m_all->FindByArchiveNo((*current)["ZRRDZDAH"].toString()));
        if (!right)
            throw AskError({}, QStringLiteral("请先采集并报送该人员正确的身份信息。"));

        IDBMechanism *const database = GlobalDKDJMechanism();
        Transaction transaction(database);
        Changes changes(*this);
        MoveRows(*gone, *right);
        TNsrItem &values = changes.Of(right);
        AddMergedArchive(values, gone->BDDAH());
        AddMergedArchive(values, gone->ZRRDZDAH());
        changes.Remove(gone);
        changes.Store();
        RecollectDeductions(values);
        NsrExchange::DeleteIdentity(gone->ZRRDZDAH());
        if (!transaction.Commit())
            throw Error(database->LastError());
        changes.Take();
        ForgetMonthRows();
        return 0;
    });
}
