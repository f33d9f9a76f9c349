#pragma once

#include "GryljItem.h"
#include "GryljItems.h"
#include "income/Statements.h"
#include "interfaces/database/IDBCommand.h"

#include <vector>

struct IKRV_GryljQueryCondition;

// The only place with statements about pension records. Failures raise.
namespace GryljStore {

// Those whose persons the register knows, the newest month first. Each is read when somebody asks for it.
Ref<TKRV_GryljItems::Source> Load(const IKRV_GryljQueryCondition &condition);

// The stored record of the same person and month; null when there is none.
Ref<TKRV_GryljItem> Find(const IKRV_GryljItem &item);
bool IsVoucherTaken(const IKRV_GryljItem &item); // by another record of the person

// Whether the company has records of the current year in one of the states.
bool Has(std::initializer_list<TGryljSubmitState> submitted, int verified = -1);
QSet<QString> PersonsWithOpen(); // records of the current year, which wait to be sent or for their verification

enum Kind { Insert, Update, Delete };

// Writes many records with few statements.
class Writer {
public:
    // One record for a person and month. An update first takes away the row it stands for, whatever its month was.
    void Save(const IKRV_GryljItem &item, Kind kind);
    // The person's whole year, which may keep what failed its verification, and other records with one of the vouchers.
    void Clear(const INsrItem &person, const std::vector<Ref<TKRV_GryljItem>> &vouchers, bool keepsFailed);

private:
    void Run(Ref<IDBCommand> &command, const QString &sql, std::initializer_list<DBValue> values);

    Ref<IDBCommand> m_replace, m_deleteRow, m_deleteMonth, m_deleteYear, m_deleteVoucher;
};

} // namespace GryljStore
