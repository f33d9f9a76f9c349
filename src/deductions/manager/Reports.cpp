#include "Reports.h"

#include "Rules.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/TaxNsrManager.h"
#include "income/ResultFile.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

#include <QEventLoop>
#include <QTimer>

namespace {

constexpr int Portion = 200; // persons in one request
constexpr int LongestWait = 30; // seconds
constexpr const char *Told[] = {"MXID", "JLID", "CJLY", "CZBZ", "KCYXQQ", "KCYXQZ", "YZZT", "GXSJ", "BZ"};

QJsonObject Values(const TBusinessObject &object, const PropertyTable &table, const std::vector<const char *> &names)
{
    QJsonObject values;
    for (const char *name : names) {
        const PropertyInfo &property = *table.Find(QString::fromLatin1(name));
        const QString text = property.text(object);
        const bool isDate = property.type == pdtDate;
        if (!text.isEmpty() && (!isDate || std::get<QDate>(property.value(object)) != PropertyText::ClearedDate))
            values[property.name] = text;
    }
    return values;
}

std::vector<const char *> ColumnsOf(TDeductionKind kind)
{
    std::vector<const char *> names(std::begin(Told), std::end(Told));
    for (const DeductionColumn &column : InfoOf(kind).columns)
        names.push_back(column.name);
    return names;
}

// Only the columns that the kind has: whatever else comes is none of ours.
void Take(const QJsonObject &values, TBusinessObject &object, const std::vector<const char *> &names)
{
    for (const char *name : names) {
        const QJsonValue value = values[QLatin1String(name)];
        if (!value.isUndefined() && !value.isNull())
            object.SetPropValueByName(QLatin1String(name), value.toVariant().toString());
    }
}

const std::vector<const char *> Sharing = {"NSRSF", "FTFS", "YKCJE"};
const std::vector<const char *> Spouse = {"XM", "ZZLX", "ZZHM", "GJDQ", "BZ", "CJLY", "RZZT"};

QJsonObject Record(const PersonYear &person, const QString &archive)
{
    QJsonObject record{{"ZRRDZDAH", archive}};
    for (const Ref<TDeductionHeader> &header : person.headers) {
        if (!header)
            continue;
        for (const TDeductionRow *row : header->Rows()) {
            if (row->IsOfTaxpayer())
                continue;
            const QString kind = QString::fromLatin1(InfoOf(row->Kind()).name);
            QJsonArray rows = record[kind].toArray();
            rows.append(Values(*row, TDeductionRow::Table(), ColumnsOf(row->Kind())));
            record[kind] = rows;
        }
        if (header->Group() == DeductionGroup::SYLR)
            record["SYLRZB"] = Values(*header, TDeductionHeader::Table(), Sharing);
    }
    if (person.family)
        record["JTCY"] = Values(*person.family, TFamily::Table(), Spouse);
    return record;
}

QString ArchiveOf(const QString &nsrid)
{
    const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(nsrid);
    return person ? person->ZRRDZDAH() : QString();
}

QHash<QString, QJsonObject> AskForPersons(const char *code, const QString &year, const QStringList &archives,
                                          const QString &parameters = {})
{
    QHash<QString, QJsonObject> answers;
    if (archives.isEmpty())
        return answers;
    const QJsonValue reply = Ask(code, {{"BSND", year}, {"persons", QJsonArray::fromStringList(archives)}}, parameters);
    const QJsonArray persons = reply["persons"].toArray();
    for (const QJsonValue &person : persons)
        answers.insert(person["ZRRDZDAH"].toString(), person.toObject());
    return answers;
}

template <class Work>
void InPortions(const QStringList &nsrids, Progress *progress, Work &&work)
{
    for (qsizetype first = 0; first < nsrids.size(); first += Portion) {
        if (progress)
            progress->MoveTo(static_cast<int>(first * 100 / nsrids.size()));
        work(nsrids.mid(first, Portion));
    }
}

// The windows stay alive, but nobody can do anything in them.
void WaitASecond()
{
    QEventLoop loop;
    QTimer::singleShot(1000, &loop, &QEventLoop::quit);
    loop.exec(QEventLoop::ExcludeUserInputEvents);
}

void TakeAnswer(PersonYear &person, const QJsonObject &answer)
{
    const QString frozenFrom = answer["DJYF"].toString();
    const int state = frozenFrom.isEmpty() ? answer["SBBZ"].toInt(dsAwaitingFeedback) : int(dsFrozen);
    if (state != dsAwaitingFeedback) {
        QHash<QString, QJsonObject> told;
        const QJsonArray rows = answer["rows"].toArray();
        for (const QJsonValue &row : rows)
            told.insert(row["MXID"].toString(), row.toObject());
        for (const Ref<TDeductionHeader> &header : person.headers) {
            if (!header)
                continue;
            header->SetAnswer(answer["FKXX"].toString(), frozenFrom);
            for (IItems *list : {header->GetDetails(), header->GetOtherDetails()}) {
                for (int index = list->GetCount() - 1; index >= 0; --index) {
                    auto &row = *list->At<TDeductionRow>(index);
                    const auto known = told.constFind(row.MXID());
                    if (known == told.constEnd())
                        continue;
                    Take(*known, row, {"YZZT", "FKXX"});
                    if (!row.FKXX().isEmpty())
                        continue;
                    if (row.CZBZ() == dmDeleted) {
                        list->Delete(index);
                        continue;
                    }
                    row.SetJLID((*known)["JLID"].toString());
                    row.SetCZBZ(dmNone);
                }
            }
        }
        if (person.family && answer.contains("RZZT"))
            person.family->SetYZZT(answer["RZZT"].toInt());
    }
    person.SetState(state);
}

} // namespace

void DeductionOutcome::Add(const QString &nsrid, const QString &reason)
{
    const INsrItem *const person = GetTaxNsrManager()->FindNsrByID(nsrid);
    m_lines.append(person ? QStringLiteral("%1[%2]：%3").arg(person->XM(), person->ZZHM(), reason) : reason);
}

void DeductionOutcome::Tell(IErrorInfo *error, const QString &summary) const
{
    if (m_lines.isEmpty())
        error->SetError(ecMessage, summary);
    else
        GiveResultFile((QStringList(summary) + m_lines).join(QStringLiteral("\r\n")), error);
}

// Who is still waited for is only so now; everything else is settled for good.
void DeductionReports::Result::Add(const Result &other)
{
    accepted += other.accepted;
    refused += other.refused;
    lost += other.lost;
    frozen += other.frozen;
    waiting = other.waiting;
    outcome.Add(other.outcome);
}

QString DeductionReports::Result::Summary(const QString &action) const
{
    QStringList parts;
    const std::pair<int, const char *> counts[] = {{accepted, "报送成功%1人"},
                                                   {refused, "报送失败%1人"},
                                                   {waiting, "待反馈%1人"},
                                                   {frozen, "已冻结%1人"},
                                                   {lost, "未送达%1人"}};
    for (const auto &[count, text] : counts) {
        if (count > 0)
            parts.append(QString::fromUtf8(text).arg(count));
    }
    const QString summary = parts.isEmpty() ? QString() : parts.join(QStringLiteral("，")) + QStringLiteral("。");
    return failure.isEmpty() ? summary : summary + QStringLiteral("%1未完成：%2").arg(action, failure);
}

DeductionReports::Result DeductionReports::Report(const QStringList &nsrids, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在报送专项附加扣除信息，请稍候..."));
    QStringList sent;
    QString failure;
    try {
        InPortions(nsrids, &progress, [&](const QStringList &portion) {
            QJsonArray records;
            QMap<int, QStringList> former;
            for (const PersonYear &person : DeductionStore::LoadYears(m_kjywrid, m_year, portion)) {
                records.append(Record(person, ArchiveOf(person.nsrid)));
                former[person.State()].append(person.nsrid);
            }
            AsOne([&] { DeductionStore::SetState(m_kjywrid, m_year, portion, dsAwaitingFeedback); });
            try {
                Ask("NZ001", {{"BSND", m_year}, {"persons", records}});
            } catch (const AskError &error) {
                if (error.mayHaveArrived)
                    sent += portion;
                else
                    AsOne([&] {
                        for (auto state = former.cbegin(); state != former.cend(); ++state)
                            DeductionStore::SetState(m_kjywrid, m_year, *state, state.key());
                    });
                throw;
            }
            sent += portion;
        });
    } catch (const AskError &error) {
        failure = error.Message();
    }

    Result result;
    QStringList waiting = sent;
    for (int second = 0; !waiting.isEmpty(); ++second) {
        Result answers;
        try {
            answers = Feedback(waiting, &progress);
        } catch (const AskError &error) {
            failure = failure.isEmpty() ? error.Message() : failure;
            result.waiting = static_cast<int>(waiting.size());
            break;
        }
        result.Add(answers);
        if (answers.waiting == 0 || second == LongestWait)
            break;
        const QHash<QString, int> open = DeductionStore::States(m_kjywrid, m_year, dsAwaitingFeedback);
        waiting.removeIf([&](const QString &nsrid) { return !open.contains(nsrid); });
        WaitASecond();
    }
    result.failure = failure;
    return result;
}

DeductionReports::Result DeductionReports::Feedback(const QStringList &nsrids, Progress *progress,
                                                    const QString &parameters)
{
    Result result;
    InPortions(nsrids, progress, [&](const QStringList &portion) {
        QStringList archives;
        for (const QString &nsrid : portion)
            archives.append(ArchiveOf(nsrid));
        const QHash<QString, QJsonObject> answers = AskForPersons("NZ002", m_year, archives, parameters);
        std::vector<PersonYear> changed;
        for (PersonYear &person : DeductionStore::LoadYears(m_kjywrid, m_year, portion)) {
            if (person.State() != dsAwaitingFeedback)
                continue;
            const auto answer = answers.constFind(ArchiveOf(person.nsrid));
            if (answer == answers.constEnd()) // the report never arrived
                person.SetState(dsToReport);
            else
                TakeAnswer(person, *answer);
            switch (person.State()) {
            case dsToReport:
                ++result.lost;
                result.outcome.Add(person.nsrid, QStringLiteral("税务机关未收到报送的信息，请重新报送。"));
                break;
            case dsReported:
                ++result.accepted;
                break;
            case dsFailed:
                ++result.refused;
                for (const QString &line : DeductionRules::Refusals(person))
                    result.outcome.Add(person.nsrid, line);
                break;
            case dsFrozen:
                ++result.frozen;
                result.outcome.Add(person.nsrid, QStringLiteral("已由其他扣缴义务人报送，专项附加扣除信息已冻结。"));
                break;
            default:
                ++result.waiting;
                continue;
            }
            changed.push_back(std::move(person));
        }
        AsOne([&] { DeductionStore::ReplaceYears(m_kjywrid, m_year, changed); });
    });
    return result;
}

// What is there already gives way to what the authority says, but for what it doesn't know yet.
PersonYear DeductionReports::Merge(const PersonYear &own, PersonYear told, bool isChosen, bool &hasUnsent) const
{
    if (isChosen)
        return told;
    for (size_t group = 0; group < told.headers.size(); ++group) {
        const Ref<TDeductionHeader> &before = own.headers[group];
        Ref<TDeductionHeader> &header = told.headers[group];
        if (!before)
            continue;
        std::vector<TDeductionRow *> unsent = before->Rows();
        std::erase_if(unsent, [](const TDeductionRow *row) {
            return row->IsOfTaxpayer() || (!row->JLID().isEmpty() && row->CZBZ() == dmNone);
        });
        if (unsent.empty())
            continue;
        hasUnsent = true;
        if (!header) {
            header = MakeRef<TDeductionHeader>(DeductionGroup(group));
            header->AssignFrom(before.Get());
            header->GetDetails()->Clear();
            header->GetOtherDetails()->Clear();
        } else if (!header->IsCollectedByTaxpayer()) {
            header->SetNSRSF(before->NSRSF());
            header->SetFTFS(before->FTFS());
            header->SetYKCJE(before->YKCJE());
        }
        for (TDeductionRow *row : unsent) {
            for (IItems *list : {header->GetDetails(), header->GetOtherDetails()}) {
                for (int index = list->GetCount() - 1; index >= 0; --index) {
                    if (list->At<TDeductionRow>(index)->MXID() == row->MXID())
                        list->Delete(index);
                }
            }
            header->Add(*row);
        }
    }
    if (own.family && !own.family->IsOfTaxpayer())
        told.family = own.family;
    return told;
}

DeductionReports::Download DeductionReports::Fetch(const QStringList &nsrids, bool areChosen, IProgressView *view)
{
    Progress progress(view, QStringLiteral("正在下载专项附加扣除信息，请稍候..."));
    Download result;
    const auto read = [&](const QString &nsrid, const QJsonObject &record) {
        PersonYear person{nsrid, {}, {}};
        const QString now = DeductionStore::Now(), frozenFrom = record["DJYF"].toString();
        for (int group = 0; group < DeductionGroups; ++group) {
            const DeductionGroupInfo &info = InfoOf(DeductionGroup(group));
            const Ref<TDeductionHeader> header = MakeRef<TDeductionHeader>(DeductionGroup(group));
            header->SetPerson(m_kjywrid, m_year, nsrid);
            std::vector kinds = {info.kind};
            if (info.HasTwoKinds())
                kinds.push_back(info.otherKind);
            bool isOfTaxpayer = false;
            for (const TDeductionKind kind : kinds) {
                const QJsonArray rows = record[QLatin1String(InfoOf(kind).name)].toArray();
                for (const QJsonValue &value : rows) {
                    const Ref<TDeductionRow> row = header->NewRow(kind);
                    Take(value.toObject(), *row, ColumnsOf(kind));
                    row->SetCZBZ(dmNone);
                    if (row->MXID().isEmpty())
                        row->SetMXID(GetBaseFuncs()->NewGUIDStr());
                    isOfTaxpayer = isOfTaxpayer || row->IsOfTaxpayer();
                    header->Add(*row);
                }
            }
            if (header->Rows().empty())
                continue;
            if (header->Group() == DeductionGroup::SYLR)
                Take(record["SYLRZB"].toObject(), *header, Sharing);
            header->SetCollector(isOfTaxpayer);
            header->SetAnswer({}, frozenFrom);
            header->SetStored(frozenFrom.isEmpty() ? dsReported : dsFrozen, now);
            person.headers[static_cast<size_t>(group)] = header;
        }
        if (const QJsonObject spouse = record["JTCY"].toObject(); !spouse.isEmpty()) {
            person.family = MakeRef<TFamily>();
            person.family->SetPerson(m_kjywrid, m_year, nsrid);
            person.family->SetHasSpouse(true);
            Take(spouse, *person.family, Spouse);
        }
        return person;
    };

    const QHash<QString, int> waiting = DeductionStore::States(m_kjywrid, m_year, dsAwaitingFeedback);
    QStringList asked;
    for (const QString &nsrid : nsrids) {
        if (waiting.contains(nsrid)) {
            ++result.failed;
            result.outcome.Add(nsrid, QStringLiteral("报送的信息待反馈，未下载。"));
        } else {
            asked.append(nsrid);
        }
    }
    InPortions(asked, &progress, [&](const QStringList &portion) {
        try {
            QStringList archives;
            for (const QString &nsrid : portion)
                archives.append(ArchiveOf(nsrid));
            const QHash<QString, QJsonObject> answers = AskForPersons("NZ003", m_year, archives);
            QHash<QString, PersonYear> own;
            for (PersonYear &person : DeductionStore::LoadYears(m_kjywrid, m_year, portion))
                own.insert(person.nsrid, std::move(person));
            std::vector<PersonYear> persons;
            QStringList unsent;
            for (const QString &nsrid : portion) {
                bool hasUnsent = false;
                PersonYear told = read(nsrid, answers.value(ArchiveOf(nsrid)));
                PersonYear merged = Merge(own.value(nsrid, PersonYear{nsrid, {}, {}}), told, areChosen, hasUnsent);
                if (hasUnsent) {
                    merged.SetState(dsToReport);
                    unsent.append(nsrid);
                }
                result.persons += !told.IsEmpty();
                persons.push_back(std::move(merged));
            }
            AsOne([&] { DeductionStore::ReplaceYears(m_kjywrid, m_year, persons); });
            for (const QString &nsrid : std::as_const(unsent))
                result.outcome.Add(nsrid, QStringLiteral("有尚未报送的信息，已保留，请报送。"));
            result.kept += static_cast<int>(unsent.size());
        } catch (const std::exception &error) { // of one portion: the others stand
            result.failed += static_cast<int>(portion.size());
            for (const QString &nsrid : portion)
                result.outcome.Add(nsrid, QString::fromUtf8(error.what()));
        }
    });
    return result;
}

int DeductionReports::DownloadFor(int kjywrid, const INsrItems *persons, IProgressView *view, IErrorInfo *error)
{
    const bool areChosen = persons != nullptr;
    const INsrItems *const asked = areChosen ? persons : GetTaxNsrManager()->GetAllNsrItems();
    QStringList nsrids;
    for (int index = 0; index < asked->GetCount(); ++index) {
        const INsrItem &person = *asked->GetNsrItem(index);
        if (!person.ZRRDZDAH().isEmpty())
            nsrids.append(person.NSRID());
    }
    const QString year = GlobalSystemBusinessInfo()->SDNF();
    DeductionReports reports(kjywrid, year);
    if (const QStringList waiting = DeductionStore::States(kjywrid, year, dsAwaitingFeedback).keys();
        !waiting.isEmpty())
        reports.Feedback(waiting);
    const Download result = reports.Fetch(nsrids, areChosen, view);
    QString summary = QStringLiteral("下载成功，共更新%1人的专项附加扣除信息。").arg(result.persons);
    if (result.failed > 0)
        summary = QStringLiteral("下载完成，共更新%1人的专项附加扣除信息，%2人未更新。")
                      .arg(result.persons)
                      .arg(result.failed);
    result.outcome.Tell(error, summary);
    const bool isDone = result.failed < nsrids.size() || nsrids.isEmpty();
    if (isDone && !areChosen)
        AsOne([&] { DeductionStore::NoteDownload(kjywrid, year); });
    return isDone ? 0 : -1;
}
