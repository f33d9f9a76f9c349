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
    ecNoSuchPerson = 2002022,
    ecAbnormalPerson = 2002023,
    ecExistingRow = 2002035,
    ecDocument = 2002046,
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
          m_sdxm(m_query->Record()->Value(QStringLiteral("SDXM"))),
          m_jzlx(m_query->Record()->Value(QStringLiteral("JZLX"))), m_remaining(m_query->RecordCount())
    { }

    int Remaining() const override { return m_remaining; }

    Ref<IIncomeRow> Next() override
    {
        Ref<IIncomeRow> row = m_manager.MakeRow();
        row->SetSDXM(m_sdxm->AsText());
        m_columns.Read(dynamic_cast<TBusinessObject &>(*row));
        if (m_jzlx->AsText().isEmpty())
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
    IDBValue *m_jzlx;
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
        const Ref<IDBQuery> sums = Rows(QStringLiteral("SELECT SUM(t.SREHS), SUM(t.YBTSE)") + from);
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
        if (!person || !DoFilterNsr(*person).isEmpty())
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
        const int position = rows->FindSDXM(item->SDXM(), 0);
        found = position >= 0;
        if (found)
            item->AssignFrom(rows->GetTaxItem(position));
        return 0;
    });
}

int TIncomeItemManager::UpdateNsrInfo(const QString &key, IIncomeRow *item, bool byNSRID, int row)
{
    return Run("UpdateNsrInfo", -1, [&] {
        m_error->Clear();
        const int result = DoUpdateNsrInfo(key, *item, byNSRID, row);
        if (result != 0)
            m_error->Assign(item->GetErrorInfo());
        return result;
    });
}

// What keeps a row from its person stands in the row alone, since rows are also read while others wait to see
// the manager's last error.
static int RefusePerson(IIncomeRow &row, int code, const QString &message, const char *propName, int rowNumber)
{
    row.GetErrorInfo()->SetError(code, message);
    row.SetErrorMsg({});
    row.AddVerifyInfo(QString::fromLatin1(propName), message, QString::number(rowNumber), false);
    return -1;
}

int TIncomeItemManager::DoUpdateNsrInfo(const QString &key, IIncomeRow &row, bool byNSRID, int rowNumber)
{
    ITaxNsrManager *const persons = GetTaxNsrManager();
    if (!persons)
        return RefusePerson(row, ecException, QStringLiteral("创建纳税人管理接口失败！"), "XM", rowNumber);
    if (INsrItem *const group = persons->FindVirtualNsr(key.toUpper())) {
        row.SetNSRID(group->NSRID());
        row.SetNsr(group);
        return 0;
    }

    const QString type = key.section(QLatin1Char('_'), 0, 0);
    const QString number = key.section(QLatin1Char('_'), 1);
    if (!byNSRID && (type.isEmpty() || number.isEmpty())) {
        return RefusePerson(row, ecDocument, QStringLiteral("证件类型[或证件号码]不符合校验规则，请检查。"), "ZZLX",
                            rowNumber);
    }
    INsrItem *const person = byNSRID ? persons->FindNsrByID(key) : persons->FindNsrByCertificate(type, number);
    if (!person) {
        const QString message = QStringLiteral("当前企业没有证件号码为[%1]的人员信息，请检查。");
        return RefusePerson(row, ecNoSuchPerson, message.arg(byNSRID ? row.ZZHM() : number), "ZZHM", rowNumber);
    }
    row.SetNSRID(person->NSRID());
    row.SetNsr(person);
    const QString reason = DoFilterNsr(*person);
    return reason.isEmpty() ? 0 : RefusePerson(row, ecAbnormalPerson, reason, "XM", rowNumber);
}

QString TIncomeItemManager::DoFilterNsr(const INsrItem &person)
{
    const ISystemBusinessInfo *const periods = GlobalSystemBusinessInfo();
    if (person.NSRZT() == 0 || periods->SDYF() < periods->KJYF())
        return {};
    return QStringLiteral("状态不能为[非正常]。");
}

INsrItems *TIncomeItemManager::GetNsrInfos()
{
    m_personsRead.Get([&](const IncomeMonth &) -> std::optional<bool> {
        m_persons = nullptr;
        if (QueryNsrInfos({}, m_persons) == 0)
            return true;
        LogMessage(QStringLiteral("[QueryNsrInfos]") + m_error->GetMessage());
        return std::nullopt;
    });
    return m_persons.Get();
}

int TIncomeItemManager::QueryNsrInfos(const QString &params, Ref<INsrItems> &persons)
{
    return Run("QueryNsrInfos", -1, [&] {
        m_error->Clear();
        ITaxNsrManager *const reg = GetTaxNsrManager();
        if (!reg)
            return Fail(ecException, QStringLiteral("创建纳税人管理接口失败！"));
        if (!persons)
            persons = reg->NewNsrItems();
        persons->Clear();
        return DoQueryNsrInfos(params, *persons);
    });
}

int TIncomeItemManager::DoQueryNsrInfos(const QString &params, INsrItems &persons)
{
    ITaxNsrManager *const reg = GetTaxNsrManager();
    const auto value = [&](const char *name) { return GetBaseFuncs()->GetValue(params, QString::fromLatin1(name)); };
    const Ref<INsrQueryCondition> condition = reg->NewNsrQueryCondition();
    const bool ofGroup = GetGlobalVars()->GetKjywrInfo()->SFSS() && value("ZZLX") == GetZZLXCodeDict()->GetCode50();

    condition->SetZZLX(value("ZZLX"));
    condition->SetNSRZT(0);
    if (!ofGroup) {
        const auto take = [&](const char *name, void (IQueryCondition::*set)(int)) {
            if (const QString text = value(name); !text.isEmpty())
                (condition.Get()->*set)(text.toInt());
        };
        const ISystemBusinessInfo *const periods = GlobalSystemBusinessInfo();
        if (periods->SDYF() < periods->KJYF())
            condition->SetNSRZT(-1);
        condition->SetPreciseQuery(value("QUERYMATCH") == QLatin1String("PRECISE"));
        condition->SetAdvancedQuery(value("ADVANCE") == QLatin1String("TRUE"));
        condition->SetGH(value("GH"));
        condition->SetXM(value("XM"));
        condition->SetZZHM(value("ZZHM"));
        condition->SetGJ(value("GJ"));
        take("NSRZT", &IQueryCondition::SetNSRZT);
        take("SFGY", &IQueryCondition::SetSFGY);
        take("SFGDTZZ", &IQueryCondition::SetSFGDTZZ);
        take("SFCJLSGL", &IQueryCondition::SetSFCJLSGL);
        take("SFWJR", &IQueryCondition::SetSFWJR);
    }
    if (reg->FindNsrItems(&persons, condition.Get(), nullptr) != 0) {
        m_error->Assign(reg->GetErrorInfo());
        return -1;
    }
    if (ofGroup)
        return 0;
    const Ref<INsrItems> fitting = reg->NewNsrItems();
    for (int index = 0; index < persons.GetCount(); ++index) {
        if (INsrItem *const person = persons.GetNsrItem(index); DoFilterNsr(*person).isEmpty())
            fitting->AddNsrItem(person);
    }
    persons.Assign(fitting.Get());
    return 0;
}
