/*
 * Gives the managers of filings their common operations as thin wrappers. The work goes through
 * Do, which hands it to Run together with the manager's error info and a name for the log. Lists
 * that come in are turned into plain vectors by Members, and the real work is passed on to
 * FilingStore, FilingReports or FilingSheet. A FilingReports is made anew for each call, because
 * it gathers its lines for one answer. UniqueRows stands apart from the managers: it keeps the
 * keys seen so far and raises a Refusal for a row whose key is already among them.
 */
#pragma once

#include "FilingReports.h"
#include "FilingSheet.h"
#include "RowChecks.h"
#include "frame/Ask.h"
#include "frame/ErrorInfo.h"
#include "income/Answers.h"
#include "income/schedules/ScheduleManager.h"

// What the managers of filings share: results, error info, lists. Everything else is done below them.

template <class T>
std::vector<T *> Members(const IItems *list)
{
    // A null list gives an empty vector, and entries for which At gives null are left out, so the
    // result may be shorter than the list. The pointers own nothing.
    std::vector<T *> members;
    for (int index = 0; list && index < list->GetCount(); ++index) {
        if (T *const member = list->At<T>(index))
            members.push_back(member);
    }
    return members;
}

template <class Interface>
class TFilingManager : public TBusinessObject, public Interface, public IFilingVersions {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    ResultCode TakeAccepted(IItems *filings, IProgressView *view) override
    {
        return Do("TakeAccepted",
                  [&] { return FilingReports(m_kind, m_error.Get(), view).TakeAccepted(Members<TFiling>(filings)); });
    }

protected:
    // The class name stands in the log. Managers that views ask in turn share an error info.
    TFilingManager(const char *className, const FilingKind &kind, const Ref<IErrorInfo> &error = CreateErrorInfo())
        : m_className(className), m_kind(kind), m_error(error)
    { }

    template <class Body>
    int Do(const char *operation, Body &&body)
    {
        // The body has to give a result code, 0 for success. That is why lambdas around calls
        // without a result end in 0.
        return Run((QByteArray(m_className) + '.' + operation).constData(), m_error.Get(), body);
    }

    ResultCode SaveHeads(const char *operation, const IItems *filings, const QString &parameters, IProgressView *view)
    {
        const Progress progress(view, QStringLiteral("正在保存数据，请稍候..."));
        return Do(operation, [&] {
            // Both calls get the whole list at once, unlike Delete, which goes filing by filing.
            // Check isn't called on this way.
            OnlyRemoves(parameters) ? FilingStore::Remove(Members<TFiling>(filings))
                                    : FilingStore::Save(Members<TFiling>(filings));
            return 0;
        });
    }
    ResultCode Send(const char *operation, const IItems *filings, IProgressView *view)
    {
        return Do(operation,
                  [&] { return FilingReports(m_kind, m_error.Get(), view).Send(Members<TFiling>(filings)); });
    }
    ResultCode Ask(const char *operation, const IItems *filings, IProgressView *view)
    {
        return Do(operation,
                  [&] { return FilingReports(m_kind, m_error.Get(), view).Feedback(Members<TFiling>(filings)); });
    }

    // Of filings that are saved whole.
    ResultCode Verify(const char *operation, const IFiling *filing)
    {
        // The cast is made inside the body, so the std::bad_cast for a filing of another class is
        // raised within Run, just as the Refusal of Check is.
        return Do(operation, [&] { return Check(dynamic_cast<const TFiling &>(*filing)), 0; });
    }
    ResultCode SaveWhole(const char *operation, IFiling *given, IProgressView *view)
    {
        const Progress progress(view, QStringLiteral("正在保存数据，请稍候..."));
        return Do(operation, [&] {
            auto &filing = dynamic_cast<TFiling &>(*given);
            // This comes before the store is touched: a fault raises here, and what is stored
            // stays as it was.
            Check(filing);
            return FilingStore::SaveWhole(filing), 0;
        });
    }
    ResultCode Export(const char *operation, const IFiling *filing, const QString &fileName, IProgressView *view)
    {
        return Do(operation,
                  [&] { return FilingSheet::Write(dynamic_cast<const TFiling &>(*filing), fileName, view), 0; });
    }
    // Those that may go, each by itself; the error info names the others.
    ResultCode Delete(const char *operation, const IItems *filings, IProgressView *view)
    {
        const Progress progress(view, QStringLiteral("正在删除数据，请稍候..."));
        return Do(operation, [&] {
            QStringList lines;
            const std::vector<TFiling *> all = Members<TFiling>(filings);
            for (TFiling *filing : all) {
                // Each filing has a Remove of its own, so a refused one doesn't hold back the
                // rest. Only a Refusal becomes a line; any other exception ends the loop.
                try {
                    FilingStore::Remove({filing});
                } catch (const Refusal &refusal) {
                    lines << filing->Caption() + QStringLiteral("：")
                            + refusal.Message().remove(QStringLiteral("该备案")); // it is named already
                }
            }
            // Counted before the summary goes in front, which would add one. With 5 filings and 2
            // refusals the message opens with 3 deleted and 2 failed, and the result is -1. The
            // error info is set after full success too.
            const qsizetype failed = lines.size();
            lines.prepend(QStringLiteral("删除成功%1条，失败%2条。").arg(all.size() - failed).arg(failed));
            m_error->SetError(ecMessage, lines.join(QStringLiteral("\r\n")));
            return failed == 0 ? 0 : -1;
        });
    }
    void Check(const TFiling &filing) const
    {
        if (const QString fault = m_kind.fault(filing); !fault.isEmpty())
            throw Refusal(ecMessage, fault);
    }

    // Never gives null, so callers can use the result at once.
    Ref<TFiling> Required(const QString &key) const
    {
        Ref<TFiling> filing = FilingStore::Find(m_kind, key);
        if (!filing)
            throw Refusal(ecMessage, QStringLiteral("该备案已被删除。"));
        return filing;
    }

private:
    // The name and the kind are kept as pointer and reference, not copied: both must live as long
    // as the manager.
    const char *const m_className;
    const FilingKind &m_kind;

protected:
    const Ref<IErrorInfo> m_error;
};

// Rows of which no two may have the same key; an empty key is nobody's.
template <class KeyOf>
class UniqueRows {
public:
    UniqueRows(const std::vector<TFilingRow *> &known, KeyOf keyOf,
               const QString &refusal = QStringLiteral("该人员已在本备案表中。"))
        : m_keyOf(keyOf), m_refusal(refusal)
    {
        // Known rows go in unchecked. Two stored rows with the same key therefore don't raise
        // here; only Add refuses.
        for (const TFilingRow *row : known)
            m_keys.insert(m_keyOf(*row));
    }
    // Of rows that are saved, with those that stay as they are stored.
    static void Check(const std::vector<TFilingRow *> &rows, std::vector<TFilingRow *> stored, KeyOf keyOf)
    {
        // The stored form of a row that is being saved must not count against it. If rows 3 and 4
        // have the keys A and B and are saved with the keys exchanged, both stored forms are
        // dropped first and both rows pass. A stored row 5 with key A would still make it raise.
        QSet<qint64> changed;
        for (const TFilingRow *row : rows)
            changed.insert(row->number);
        std::erase_if(stored, [&](const TFilingRow *row) { return changed.contains(row->number); });
        UniqueRows unique(stored, keyOf);
        for (const TFilingRow *row : rows)
            unique.Add(*row);
    }
    void Add(const TFilingRow &row)
    {
        // A refused row leaves the set as it was, so a caller can go on with the next one. An
        // empty key gets into the set too, but is never looked up.
        const QString key = m_keyOf(row);
        if (!key.isEmpty() && m_keys.contains(key))
            throw Refusal(ecMessage, m_refusal);
        m_keys.insert(key);
    }

private:
    KeyOf m_keyOf;
    const QString m_refusal;
    QSet<QString> m_keys;
};

// For sheets: a line that is there twice, or was imported before, isn't a second award.
class NewRows : public UniqueRows<QString (*)(const TFilingRow &)> {
public:
    explicit NewRows(const std::vector<TFilingRow *> &known)
        : UniqueRows(known, ContentOf, QStringLiteral("与已有的数据重复。"))
    { }
};
