/*
 * Adapts the general row manager to restricted shares, with their own declarations, account
 * filter, duplicate check and reading of sheets. The duplicate check rests on m_transfers, which
 * maps the key of a transfer to the id of its row: BeginChecks refills it from the stored month,
 * and VerifyObject both consults and extends it. Rows of one batch are thus compared with each
 * other as well as with the stored ones.
 */
#include "SharesRows.h"

#include "frame/FormatSQL.h"
#include "frame/RowReader.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/RestrictedShares.h"
#include "income/Statements.h"

#include <QSet>

IKRV_DeclareManager *SharesRows::Declarations() const
{
    return GetXSGZRDeclareManager();
}

QString SharesRows::DoFilterRows(const IIncomeQueryCondition &condition) const
{
    // A condition of another kind gives null and so no filter. The text is appended to an existing
    // WHERE, hence the leading AND. It matches any part of the account, and escaping keeps a typed
    // % or _ from acting as a wildcard.
    const auto *const own = dynamic_cast<const IKRV_FLSD_XSGQueryCondition *>(&condition);
    const QString account = own ? own->ZQZH().trimmed() : QString();
    return account.isEmpty() ? QString()
                             : QStringLiteral(" AND t.ZQZH LIKE '%") + GetBaseFuncs()->EscapeLike(account)
            + QStringLiteral("%' ESCAPE '\\'");
}

void SharesRows::BeginChecks(const QStringList &replaced)
{
    m_transfers.clear();
    const QSet<QString> changing(replaced.begin(), replaced.end());
    const IncomeMonth month = IncomeMonth::Current();
    // Reads just the id and the fields that Transfer uses; a field added to the key has to be
    // added here too.
    const Ref<IDBQuery> query =
        Select(QStringLiteral("SELECT WYID,NSRID,ZQZH,GPDM,MGJSJG,SFTGCCYZPZ FROM %1 WHERE KJYWRID=? AND SDYF=?")
                   .arg(GetTableName()),
               {month.company, month.month});
    const auto row = MakeRef<TKRV_FLSD_XSGItem>();
    for (const RowReader reader(query.Get(), row->Properties()); !query->Eof(); query->Next()) {
        reader.Read(*row);
        if (!changing.contains(row->WYID()))
            m_transfers.insert(row->Transfer(), row->WYID());
    }
}

ResultCode SharesRows::VerifyObject(IIncomeRow *item, QString &caption, const QString &params)
{
    // The general checks come first, so only a row that passed them enters the index.
    if (const int result = TIncomeItemManager::VerifyObject(item, caption, params))
        return result;
    return Run("VerifyTransfer", -1, [&] {
        auto &row = dynamic_cast<TKRV_FLSD_XSGItem &>(*item);
        const QString transfer = row.Transfer();
        const auto known = m_transfers.constFind(transfer);
        // Finding its own id is no duplicate, so a row may be checked repeatedly. If R1 and then
        // R2 bring the same key, R1 is entered and R2 is refused.
        if (known == m_transfers.constEnd() || *known == row.WYID()) {
            m_transfers.insert(transfer, row.WYID());
            return 0;
        }
        const QString message = QStringLiteral("该人员同一证券账户、同一股票、同一价格的转让已填写，请合并为一条。");
        // Noted on the row as well as returned, with the sheet's row number if there is one.
        row.AddVerifyInfo(QStringLiteral("GPDM"), message,
                          GetBaseFuncs()->GetValue(params, QStringLiteral("EXCEL_ROW")), false);
        caption = GetColumnInfos()->CaptionOfPropName(QStringLiteral("GPDM"));
        return Fail(ecMessage, message);
    });
}

// No answer is no "no".
void SharesRows::DoCompleteImported(IIncomeRow &row, const QStringList &entered)
{
    const QString proved = QStringLiteral("SFTGCCYZPZ");
    // A new row starts with 1, so an answer left out would pass as yes; -1 makes Verify ask for
    // it.
    if (!entered.contains(proved))
        row.SetPropValueByName(proved, QStringLiteral("-1"));
}

// Sheets drop zeros in front and separate thousands.
void SharesRows::SetImportedCell(IIncomeRow &row, const IColumnInfo &column, const QString &text)
{
    const QString name = column.PropName();
    QString value = text.trimmed();
    if (name == u"GPDM") {
        // A code of 42 becomes 000042. Longer numbers and other texts stay as they are, for Verify
        // to refuse.
        bool isNumber = false;
        value.toUInt(&isNumber);
        if (isNumber)
            value = value.rightJustified(6, u'0');
    } else if (name == u"SFTGCCYZPZ" && value != QStringLiteral("是") && value != QStringLiteral("否")) {
        throw Error(QStringLiteral("项目[%1]应填写“是”或“否”。").arg(column.Caption()));
    }
    // Conversion errors are replaced by a message meant for the person who filled in the sheet.
    try {
        TIncomeItemManager::SetImportedCell(row, column, value);
    } catch (const ConvertError &) {
        throw Error(QStringLiteral("数据格式不正确"));
    }
}

void SharesRows::ReadSheet(const QString &fileName, IIncomeRows &good, IIncomeRows &faulty, IProgressView *progress)
{
    // Thrown as a Refusal, so that the import calling this ends with the reason.
    if (!Ready())
        throw Refusal(GetErrorInfo());
    ReadTemplate(fileName, good, &faulty, progress);
}
