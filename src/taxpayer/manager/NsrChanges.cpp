#include "NsrExchange.h"
#include "NsrReport.h"
#include "NsrRules.h"
#include "NsrStore.h"
#include "TaxNsrManager.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "frame/Transaction.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"

// What changes the register: the database first, in one transaction, then the persons in memory.

namespace {

// What several persons can be given at once; keys and documents belong to one alone.
const QStringList SharedColumns = {"GH", "NSRZT", "RZSGRQ", "LZRQ", "XL", "KHYH"};

const QString Awaiting = QStringLiteral("该人员的报送状态为待反馈，请先获取反馈。");

Ref<TNsrItem> CopyOf(TNsrItem &person)
{
    Ref<TNsrItem> copy = MakeRef<TNsrItem>();
    copy->AssignFrom(&person);
    return copy;
}

const TNsrItems &Own(const INsrItems *list)
{
    return dynamic_cast<const TNsrItems &>(*list);
}

// RD0001, RD0002, ...: the digits at the end count up and keep their zeros.
class WorkNumbers {
public:
    explicit WorkNumbers(const QString &first) : m_front(first)
    {
        while (!m_front.isEmpty() && m_front.back().isDigit() && m_digits < 18) {
            m_front.chop(1);
            ++m_digits;
        }
        m_number = first.right(m_digits).toLongLong();
    }
    QString Next()
    {
        return m_digits == 0 ? m_front : m_front + QString::number(m_number++).rightJustified(m_digits, u'0');
    }

private:
    QString m_front;
    int m_digits = 0;
    qint64 m_number = 0;
};

} // namespace

// New values of persons; null in place of the known person stands for a new one.
class TTaxNsrManager::Changes {
public:
    explicit Changes(TTaxNsrManager &manager) : m_manager(manager) { }

    TNsrItem &Of(TNsrItem *known) { return Add(known, CopyOf(*known)); }
    TNsrItem &Add(TNsrItem *known, Ref<TNsrItem> values)
    {
        return *m_changes.emplace_back(known, std::move(values)).second;
    }
    int Count() const { return static_cast<int>(m_changes.size()); }

    void Write()
    {
        IDBMechanism *const database = GlobalDKDJMechanism();
        Transaction transaction(database);
        NsrStore::Writer writer(database);
        for (const auto &[known, values] : m_changes) {
            values->SetGXSJ(QDate::currentDate());
            writer.Save(*values);
        }
        if (!transaction.Commit())
            throw Error(database->LastError());
        for (const auto &[known, values] : m_changes) {
            if (known)
                known->AssignFrom(values.Get());
            else
                m_manager.m_all->AddNsrItem(values.Get());
        }
        m_manager.m_partsMade = false;
        m_changes.clear();
    }

private:
    TTaxNsrManager &m_manager;
    std::vector<std::pair<TNsrItem *, Ref<TNsrItem>>> m_changes;
};

int TTaxNsrManager::SaveNsrItems(INsrItems *list, const QString &parameters, IProgressView *view)
{
    m_error->Clear();
    const Progress progress(view, QStringLiteral("正在处理人员信息，请稍候..."));
    return Run("SaveNsrItems", [&] {
        Follow();
        const QString type = GetParamValue(parameters, QStringLiteral("SAVETYPE")).toUpper();
        if (type == QLatin1String("DELETE"))
            return Delete(Own(list));
        const bool isNew = type == QLatin1String("INSERT");
        if (!isNew && type != QLatin1String("UPDATE"))
            throw Error(QStringLiteral("There is no kind of save named [%1]").arg(type));
        if (m_company == 0)
            throw Error(QStringLiteral("No company is open"));

        Changes changes(*this);
        NsrReport report(QStringLiteral("保存"));
        const Ref<TNsrItems> accepted = MakeRef<TNsrItems>();
        std::vector<std::pair<Ref<TNsrItem>, Ref<TNsrItem>>> saved;
        for (const Ref<TNsrItem> &person : Own(list).All()) {
            const Ref<TNsrItem> values = CopyOf(*person);
            TNsrItem *known = nullptr;
            const QString fault = Prepare(*values, isNew, *accepted, known);
            if (!fault.isEmpty()) {
                report.Refuse(*person, fault);
                continue;
            }
            accepted->AddNsrItem(values.Get());
            changes.Add(known, values);
            saved.emplace_back(person, values);
        }
        changes.Write();
        for (const auto &[person, values] : saved) { // the caller's objects know their keys from now on
            person->SetKJYWRID(values->KJYWRID());
            person->SetNSRID(values->NSRID());
        }
        return report.Finish(*m_error, static_cast<int>(saved.size()));
    });
}

// Makes a copy of the caller's person fit for the table and finds the known person that it changes.
QString TTaxNsrManager::Prepare(TNsrItem &person, bool isNew, const TNsrItems &accepted, TNsrItem *&known)
{
    person.SetXM(person.XM().trimmed());
    person.SetZZHM(person.ZZHM().trimmed().toUpper());
    const int byDocument = m_all->IndexOfCertificate(person.ZZLX(), person.ZZHM());
    known = m_all->At(isNew ? byDocument : m_all->IndexOfNSRID(person.NSRID()));
    const bool isTaken = byDocument >= 0 && m_all->At(byDocument) != known;
    if (isTaken || accepted.IndexOfCertificate(person.ZZLX(), person.ZZHM()) >= 0)
        return QStringLiteral("保存失败，人员 [证件类型:%1] [证件号码:%2]已存在。")
            .arg(GetZZLXCodeDict()->GetNameByCode(person.ZZLX()), person.ZZHM());
    if (!isNew && !known)
        return QStringLiteral("该人员已被删除，请刷新后重试。");
    if (isNew && known && known->SBZT() == nssAwaitingFeedback)
        return Awaiting;

    QString question;
    if (person.VerifyByParams(question, {}) != 0)
        return person.ErrorInfo()->GetMessage();
    person.SetKJYWRID(m_company);
    if (!known) {
        person.SetNSRID(GetBaseFuncs()->NewGUIDStr());
    } else if (isNew) { // a file knows nothing of what the tax authority has given the person
        person.SetNSRID(known->NSRID());
        person.SetZRRDZDAH(known->ZRRDZDAH());
        person.SetZRRDJXH(known->ZRRDJXH());
        person.SetNSRSBH(known->NSRSBH());
        person.SetRZZT(known->RZZT());
        person.SetBDDAH(known->BDDAH());
    }
    return {};
}

int TTaxNsrManager::Delete(const TNsrItems &list)
{
    NsrReport report(QStringLiteral("删除"));
    std::vector<TNsrItem *> persons;
    for (const Ref<TNsrItem> &person : list.All()) {
        TNsrItem *const known = m_all->At(m_all->IndexOfNSRID(person->NSRID()));
        if (!known)
            report.Refuse(*person, QStringLiteral("该人员已被删除。"));
        else if (known->SBZT() == nssAwaitingFeedback)
            report.Refuse(*person, Awaiting);
        else
            persons.push_back(known);
    }

    IDBMechanism *const database = GlobalDKDJMechanism();
    Transaction transaction(database);
    NsrStore::Writer writer(database);
    for (const TNsrItem *person : persons)
        writer.Delete(*person);
    if (!transaction.Commit())
        throw Error(database->LastError());

    const QSet<const TNsrItem *> gone(persons.begin(), persons.end());
    TNsrItems::Persons left;
    std::copy_if(m_all->All().begin(), m_all->All().end(), std::back_inserter(left),
                 [&](const Ref<TNsrItem> &person) { return !gone.contains(person.Get()); });
    m_all->Replace(std::move(left));
    m_partsMade = false;
    return report.Finish(*m_error, static_cast<int>(gone.size()));
}

int TTaxNsrManager::BatchModifyNsrItems(INsrItems *list, const QString &property, const QString &value,
                                        IProgressView *view)
{
    m_error->Clear();
    const Progress progress(view, QStringLiteral("正在处理"));
    return Run("BatchModifyNsrItems", [&] {
        Follow();
        if (!SharedColumns.contains(property))
            throw Error(QStringLiteral("%1 can't be changed for several persons").arg(property));
        const PropertyInfo *const column = TNsrItem::Table().Find(property);
        const bool isWorkNumber = column->name == QLatin1String("GH");
        WorkNumbers numbers(value);
        Changes changes(*this);
        for (const Ref<TNsrItem> &person : Own(list).All()) {
            TNsrItem *const known = m_all->At(m_all->IndexOfNSRID(person->NSRID()));
            if (!known)
                continue;
            TNsrItem &values = changes.Of(known);
            values.SetPropValueByInfo(*column, isWorkNumber ? numbers.Next() : value);
            if (column->name == QLatin1String("NSRZT"))
                values.SetLZRQ(person->LZRQ());
            if (!isWorkNumber)
                values.SetSBZT(nssToSubmit); // work numbers are the company's own affair
        }
        changes.Write();
        return 0;
    });
}

// What the tax authority said about persons, in the register and in the caller's list.
void TTaxNsrManager::TakeOutcomes(const TNsrItems &list, const std::vector<NsrExchange::Outcome> &outcomes)
{
    Changes changes(*this);
    for (const NsrExchange::Outcome &outcome : outcomes) {
        if (TNsrItem *const known = m_all->At(m_all->IndexOfNSRID(outcome.nsrid)))
            NsrExchange::Apply(outcome.values, changes.Of(known));
    }
    changes.Write();
    for (const NsrExchange::Outcome &outcome : outcomes) {
        if (TNsrItem *const person = list.At(list.IndexOfNSRID(outcome.nsrid)))
            NsrExchange::Apply(outcome.values, *person);
    }
}

int TTaxNsrManager::SubmitNsrItems(INsrItems *list, const QString &parameters, IProgressView *view)
{
    m_error->Clear();
    Progress progress(view, QStringLiteral("正在报送人员信息，请稍候..."));
    return Run("SubmitNsrItems", [&] {
        Follow();
        const bool isSingle = GetParamValue(parameters, QStringLiteral("IsSingleNsr")) == QLatin1String("1");
        const Ref<TNsrItems> persons = MakeRef<TNsrItems>();
        for (const Ref<TNsrItem> &person : Own(list).All()) {
            if (isSingle || person->SBZT() == nssToSubmit)
                persons->AddNsrItem(person.Get());
        }
        NsrReport report(QStringLiteral("报送"));
        int succeeded = 0;
        NsrExchange::Submit(
            *persons,
            [&](const std::vector<NsrExchange::Outcome> &outcomes) {
                TakeOutcomes(*persons, outcomes);
                for (const NsrExchange::Outcome &outcome : outcomes) {
                    const TNsrItem *const person = persons->At(persons->IndexOfNSRID(outcome.nsrid));
                    if (person && person->SBZT() == nssFailed)
                        report.Refuse(*person, person->FKXX());
                    else
                        ++succeeded;
                }
            },
            progress);
        return report.Finish(*m_error, succeeded);
    });
}

int TTaxNsrManager::UpdateVerifyStates(INsrItems *list, int kinds, IProgressView *view)
{
    m_error->Clear();
    Progress progress(view, QStringLiteral("正在更新人员状态，请稍候..."));
    return Run("UpdateVerifyStates", [&] {
        Follow();
        int updated = 0;
        NsrExchange::AskStates(
            Own(list),
            [&](std::vector<NsrExchange::Outcome> outcomes) {
                for (NsrExchange::Outcome &outcome : outcomes) {
                    if (!(kinds & 1))
                        outcome.values.remove(QStringLiteral("RZZT"));
                    if (!(kinds & 2))
                        outcome.values.remove(QStringLiteral("YHZH_YZZT"));
                    // An edit that still has to be submitted is not undone by an older feedback.
                    const INsrItem *const known = m_all->FindByNSRID(outcome.nsrid);
                    if (known && known->SBZT() == nssToSubmit)
                        outcome.values.remove(QStringLiteral("SBZT"));
                }
                TakeOutcomes(Own(list), outcomes);
                updated += static_cast<int>(outcomes.size());
            },
            progress);
        return NsrReport(QStringLiteral("更新")).Finish(*m_error, updated);
    });
}

int TTaxNsrManager::DownloadNsrItems(const QString &smsCode, IProgressView *view)
{
    m_error->Clear();
    Progress progress(view, QStringLiteral("正在下载人员信息，请稍候..."));
    return Run("DownloadNsrItems", [&] {
        Follow();
        if (m_company == 0)
            throw Error(QStringLiteral("No company is open"));
        Changes changes(*this);
        for (const Ref<TNsrItem> &person : NsrExchange::Download(smsCode, progress)) {
            TNsrItem *known = m_all->At(m_all->IndexOfCertificate(person->ZZLX(), person->ZZHM()));
            if (known && known->SBZT() == nssToSubmit) // changed here since it was reported
                continue;
            person->SetKJYWRID(m_company);
            person->SetNSRID(known ? known->NSRID() : GetBaseFuncs()->NewGUIDStr());
            person->SetGH(known ? known->GH() : QString());
            person->SetSJLY(QStringLiteral("下载"));
            changes.Add(known, person);
        }
        const int downloaded = changes.Count();
        changes.Write();
        return NsrReport(QStringLiteral("下载")).Finish(*m_error, downloaded);
    });
}

int TTaxNsrManager::QueryNsrFromTaxBureau(int kind, INsrItems *list, IProgressView *view)
{
    m_error->Clear();
    const Progress progress(view, QStringLiteral("正在查询人员信息，请稍候..."));
    return Run("QueryNsrFromTaxBureau", [&] {
        for (const Ref<TNsrItem> &person : Own(list).All()) {
            const QJsonObject wanted = kind == 1 ? QJsonObject{{"ZZLX", person->ZZLX()}, {"ZZHM", person->ZZHM()}}
                                                 : QJsonObject{{"NSRSBH", person->NSRSBH()}};
            const QJsonObject found = NsrExchange::Find(wanted);
            // A number alone proves nothing: the name has to be the same.
            const bool isKnown = !found.isEmpty() && found["XM"].toString() == person->XM();
            if (isKnown) {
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

int TTaxNsrManager::QueryNsrUpdateInfo(INsrItem *person, Ref<INsrItems> &candidates, IProgressView *view)
{
    m_error->Clear();
    candidates = NewNsrItems();
    const Progress progress(view, QStringLiteral("正在查询人员信息，请稍候..."));
    return Run("QueryNsrUpdateInfo", [&] {
        const Ref<TNsrItem> candidate = CopyOf(dynamic_cast<TNsrItem &>(*person));
        NsrExchange::Apply(NsrExchange::Find({{"ZZLX", person->ZZLX()}, {"ZZHM", person->ZZHM()}}), *candidate);
        candidates->AddNsrItem(candidate.Get());
        return 0;
    });
}
