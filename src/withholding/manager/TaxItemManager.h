#pragma once

#include "income/items/IncomeItemManager.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"
#include "withholding/items/TaxItemColumns.h"
#include "withholding/items/TaxItemGroup.h"

class TKRV_YKYJ_TaxItem;

inline const QString OneBonusAYear = QStringLiteral("本年已填写过全年一次性奖金收入，一个纳税年度内只能使用一次。");

// The manager of a group of comprehensive income. What tells the groups apart stands in their descriptions.
class TKRV_YKYJ_TaxItemManager : public TIncomeItemManager, public virtual IKRV_YKYJ_TaxItemManager {
public:
    explicit TKRV_YKYJ_TaxItemManager(const TaxItemGroup &group);

    QString GetTableName() const override { return QString::fromLatin1(m_group.table); }
    QString GetItemName() const override { return QString::fromUtf8(m_group.name); }
    QString GetItemCaption() const override { return GetItemName(); }
    bool IsOwnSDXM(const QString &code) const override { return m_group.Serves(code); }
    bool ServesSDXM(const QString &code) const override;
    Money GetCurrentLJSRE() override { return CurrentSum("LJSRE"); }
    Money GetCurrentBQSRE() override { return CurrentSum("SRE"); }
    Money GetCurrentLJZXFJKC() override { return CurrentSum(SpecialAdditional().toLatin1()); }
    bool IsMonthEmpty() override { return GetCurrentRC() == 0; }
    QString GetPersonRule() const override;

    ResultCode Init() override;
    void SetItemValue(IIncomeRow *item, int column, const QString &text) override;
    ResultCode VerifyObject(IIncomeRow *item, QString &caption, const QString &params) override;
    bool CanDeclare() override;
    ResultCode PrefillPension(IIncomeRows *items, IProgressView *progress) override;

protected:
    static QString SpecialAdditional() { return TaxItemColumns::SumOf(TaxItemColumns::SpecialAdditional); }

    Ref<IIncomeRow> MakeRow() const override;
    Ref<IIncomeRows> MakeRows() const override;
    Ref<IIncomeQueryCondition> MakeCondition() const override;
    QString DoGetColumnConfigName() const override { return QStringLiteral("KRV_YKYJ_TaxItem"); }
    QStringList DoGetSDXMList() const override { return m_group.Codes(); }
    IKRV_DeclareManager *Declarations() const override;
    QByteArray DoGetIncome() const override;
    QByteArrayList DoGetSums() const override;
    void DoNewTaxItem(IIncomeRow &row) override;
    QString DoGetZeroItem(const INsrItem &person, const QString &wanted) const override;
    void DoCheckSave(IIncomeRows *rows, const QString &params) override;
    void DoBeforeSaveObject(IIncomeRow &row, RowTable::Action action) override;
    void DoBeforeLoad() override;
    bool AwaitsTax(const IIncomeRow &row, const QString &property) const override;
    QString DoGetDisplayText(const QString &value, const IColumnInfo &column) override;
    bool ConvertColumnValue(IIncomeRow &row, const IColumnInfo &column, const QString &text) override;
    void DoBeginImport() override { m_stored.Reset(); }
    bool DoAllowRepeatedLines() const override { return true; }
    bool HasOneRowForEach() const override { return m_group.Codes().size() == 1; }
    void DoCompleteImported(IIncomeRow &row, const QStringList &entered) override;
    void SetImportedCell(IIncomeRow &row, const IColumnInfo &column, const QString &text) override;
    std::optional<PersonRefusal> DoFilterNsr(const INsrItem &person, const IIncomeRow *row) override;
    std::optional<PersonRefusal> DoFilterKind(int kind, const IIncomeRow *row) const override;

    Ref<IIncomeRows> AllRows(IProgressView *progress); // of the month, whatever the filter
    // Whoever came this year may have been here before, for which he deducts as well: only his pay tells. Gives what
    // the user has to know about the earlier months.
    QString FetchReturned(IProgressView *progress) const;
    // Has the rows filled, or all of the month, and saves those that changed. fill tells whether there was something
    // for the row; the message names their number.
    int Prefill(IIncomeRows *items, const QString &message, IProgressView *progress,
                const std::function<bool(TKRV_YKYJ_TaxItem &row)> &fill);

    const TaxItemGroup &m_group;

private:
    QStringList ChangingPersons(const IIncomeRows *rows) const;
    QStringList ReductionFaults() const;
    QStringList DonationFaults() const;
    QStringList PensionFaults() const;
    std::pair<Money, Money> YearBeforeDonations(TKRV_YKYJ_TaxItem &row) const;
    QStringList BonusFaults() const;
    QStringList PersonsWithOtherBonus(const QString &nsrid = {}) const; // in another month of the year; of one or all
    void CheckAmendment(IIncomeRows &rows) const;

    QSet<QString> m_confirmed; // of the rows that are saved now
    MonthCache<QHash<QString, Ref<IIncomeRow>>> m_stored; // by person and item, while a sheet is read
};
