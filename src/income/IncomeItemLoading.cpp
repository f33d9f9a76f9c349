#include "IncomeFilter.h"
#include "IncomeItemManager.h"
#include "Statements.h"
#include "Steps.h"
#include "frame/FormatSQL.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"

namespace {

enum {
    ecQuery = 2002007,
    ecExistingRow = 2002035,
};

constexpr int MixedDonations = 2;

Ref<IDBQuery> Rows(const QString &sql)
{
    return Select(sql, {}, ecQuery, QStringLiteral("查询数据库信息失败！"));
}

} // namespace

// Makes the rows of an open query one after the other.
class TIncomeItemManager::Reader final : public TInterfacedObject, public TIncomeRows::Source {
public:
    Reader(TIncomeItemManager &manager, Ref<IDBQuery> query, bool linkPersons)
        : m_manager(manager), m_query(std::move(query)), m_linkPersons(linkPersons), m_sample(manager.MakeRow()),
          m_columns(m_query.Get(), dynamic_cast<TBusinessObject &>(*m_sample).Properties(), RowReader::Leaves),
          m_nsrid(m_query->Record()->Value(QStringLiteral("NSRID"))),
          m_sdxm(m_query->Record()->Value(QStringLiteral("SDXM"))), m_remaining(m_query->RecordCount())
    {
        const QString donationKind = QStringLiteral("JZLX");
        if (m_query->Fields()->IndexOf(donationKind) >= 0)
            m_jzlx = m_query->Record()->Value(donationKind);
    }

    int Remaining() const override { return m_remaining; }

    Ref<IIncomeRow> Next() override
    {
        Ref<IIncomeRow> row = m_manager.MakeRow();
        row->SetSDXM(m_sdxm->AsText());
        m_columns.Read(dynamic_cast<TBusinessObject &>(*row));
        if (m_jzlx && m_jzlx->AsText().isEmpty())
            row->SetJZLX(MixedDonations);
        row->SetTag(QStringLiteral("STATE=1;EDITSTATE=0;"));
        row->SetOnLoadNsr(&FindItemPerson);
        m_linked = !m_linkPersons || m_manager.DoUpdateNsrInfo(m_nsrid->AsText(), *row, true, -1) == 0;
        if (!m_linked)
            row->SetRowParam(QStringLiteral("ISERROR"), QStringLiteral("1"));
        m_query->Next();
        --m_remaining;
        return row;
    }
    bool Linked() const { return m_linked; } // the person of the last row

private:
    TIncomeItemManager &m_manager;
    Ref<IDBQuery> m_query;
    bool m_linkPersons;
    Ref<IIncomeRow> m_sample;
    RowReader m_columns;
    IDBValue *m_nsrid;
    IDBValue *m_sdxm;
    IDBValue *m_jzlx = nullptr; // not every kind of income has it
    int m_remaining;
    bool m_linked = true;
};

QString TIncomeItemManager::ItemCondition(const QString &alias) const
{
    QStringList codes;
    for (const QString &code : DoGetSDXMList())
        codes += QuoteSQL(code);
    return QStringLiteral(" AND %1SDXM IN (%2)").arg(alias, codes.join(QLatin1Char(',')));
}

int TIncomeItemManager::LoadObjects(Ref<IIncomeRows> &items, bool clear, bool linkPersons,
                                    IIncomeQueryCondition *condition, IProgressView *progress, IIncomeRows *unlinked)
{
    return Run("LoadObjects", -1, [&] {
        m_error->Clear();
        if (!Ready())
            return -1;
        if (!items)
            items = NewTaxItems();
        if (clear)
            items->Clear();
        const Ref<IIncomeQueryCondition> wanted = condition ? condition : NewQueryCondition();
        return DoLoadObjects(*items, linkPersons, *wanted, progress, unlinked);
    });
}

int TIncomeItemManager::DoLoadObjects(IIncomeRows &items, bool linkPersons, const IIncomeQueryCondition &condition,
                                      IProgressView *progress, IIncomeRows *unlinked)
{
    const IncomeFilter filter(condition);
    const QString from =
        QStringLiteral(" FROM %1 t%2 WHERE t.KJYWRID=%3%4")
            .arg(GetTableName(),
                 filter.needsPersons
                     ? QStringLiteral(" LEFT JOIN KRV_NSRJCXXZB n ON t.KJYWRID=n.KJYWRID AND t.NSRID=n.NSRID")
                     : QString(),
                 QString::number(IncomeMonth::Current().company), filter.sql + ItemCondition(QStringLiteral("t.")));

    const Ref<IDBQuery> query = Rows(QStringLiteral("SELECT t.*") + from + QStringLiteral(" ORDER BY t.ROWID"));
    if (query->RecordCount() == 0)
        return 0;
    const Ref<Reader> reader = MakeRef<Reader>(*this, query, linkPersons);

    if (&items == m_queryItems.Get() && (!unlinked || AreLinked(from))) {
        const Ref<IDBQuery> sums =
            Rows(QStringLiteral("SELECT SUM(%1), SUM(YBTSE) FROM (SELECT t.*").arg(QString::fromLatin1(DoGetIncome()))
                 + from + QLatin1Char(')'));
        dynamic_cast<TIncomeRows &>(items).Open(reader.Get(), PageSize(), sums->Record()->Value(0)->AsMoney(),
                                                sums->Record()->Value(1)->AsMoney());
        return 0;
    }

    const int count = reader->Remaining();
    Steps steps(progress, QStringLiteral("正在加载[%1]信息[%2/%3]，请稍等").arg(GetItemName()), count);
    for (int index = 0; index < count; ++index) {
        steps.MoveTo(index);
        const Ref<IIncomeRow> row = reader->Next();
        if (reader->Linked())
            items.AddTaxItem(row.Get());
        else if (unlinked)
            unlinked->AddTaxItem(row.Get());
    }
    return 0;
}

// Whether each row of the query has a person who may have it. Then rows can wait until somebody looks at them.
bool TIncomeItemManager::AreLinked(const QString &from)
{
    const Ref<IDBQuery> ids = Rows(QStringLiteral("SELECT t.NSRID") + from);
    for (IDBValue *const id = ids->Record()->Value(0); !ids->Eof(); ids->Next()) {
        const INsrItem *const person = FindItemPerson(id->AsText());
        if (!person || DoFilterNsr(*person, nullptr))
            return false;
    }
    return true;
}

int TIncomeItemManager::QueryObjects(Ref<IIncomeRows> &result, IIncomeRows *source, IIncomeQueryCondition *condition,
                                     IProgressView *)
{
    return Run("QueryObjects", -1, [&] {
        m_error->Clear();
        if (!Ready())
            return -1;
        if (!result)
            result = NewTaxItems();
        for (int index = 0; index < source->GetCount(); ++index) {
            IIncomeRow *const row = source->GetTaxItem(index);
            if (!condition || Matches(*row, *condition))
                result->AddTaxItem(row);
        }
        return 0;
    });
}

int TIncomeItemManager::LoadExistData(IIncomeRow *item, bool &found)
{
    found = false;
    return Run("LoadExistData", -1, [&] {
        const Ref<IIncomeQueryCondition> condition = NewQueryCondition();
        condition->SetNSRID(item->NSRID());
        Ref<IIncomeRows> rows = NewTaxItems();
        if (LoadObjects(rows, true, false, condition.Get(), nullptr, nullptr) != 0) {
            return Fail(ecExistingRow,
                        QStringLiteral("查询纳税人[%1]证件号码[%2]的[%3]相关信息出错。")
                            .arg(item->XM(), item->ZZHM(), GetItemName()));
        }
        const int position = DoFilterLoadedList(*item, *rows);
        found = position >= 0;
        if (found)
            item->AssignFrom(rows->GetTaxItem(position));
        return 0;
    });
}

int TIncomeItemManager::DoFilterLoadedList(const IIncomeRow &wanted, const IIncomeRows &stored)
{
    return stored.FindSDXM(wanted.SDXM(), 0);
}
