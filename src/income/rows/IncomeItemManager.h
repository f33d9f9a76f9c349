#pragma once

#include "IncomeRows.h"
#include "RowTable.h"
#include "frame/BusinessObject.h"
#include "income/Export.h"
#include "income/IncomeMonth.h"
#include "income/Refusal.h"
#include "interfaces/frame/IColumnInfos.h"
#include "interfaces/frame/IPageInfo.h"
#include "interfaces/income/IIncomeItemManager.h"
#include "interfaces/income/IIncomeQueryCondition.h"
#include "interfaces/taxpayer/INsrItems.h"

struct IDBMechanism;
struct IKRV_DeclareManager;

// The manager of one group of income items. A subclass says what the group is and, where a kind of income
// differs, takes over a step.
class INCOME_API TIncomeItemManager : public TBusinessObject, public virtual IIncomeItemManager {
public:
    ~TIncomeItemManager() override;

    IColumnInfos *GetColumnInfos() override { return m_columns.Get(); }
    QString GetBGTableName() const override { return GetTableName() + QStringLiteral("BG"); }
    QString GetSDXM() const override { return m_SDXM; }
    void SetSDXM(const QString &value) override { m_SDXM = value; }
    bool GetInited() const override { return m_inited; }
    IPageInfo *GetPageInfo() override { return m_pageInfo.Get(); }
    IIncomeQueryCondition *GetQueryCondition() override;
    IIncomeRows *GetQueryItems() override { return m_queryItems.Get(); }
    IIncomeRows *GetPageItems() override;
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    bool GetDuplicateCheck() const override { return m_duplicateCheck; }
    void SetDuplicateCheck(bool value) override { m_duplicateCheck = value; }

    ResultCode Init() override;
    void ResetObjects() override;

    // Rows and their columns.
    QString GetItemValueByCaption(IIncomeRow *item, const QString &caption) override;
    QString GetItemValue(IIncomeRow *item, int column) override;
    QString GetItemValueByPropName(IIncomeRow *item, const QString &propName) override;
    void SetItemValueByCaption(IIncomeRow *item, const QString &caption, const QString &text) override;
    void SetItemValue(IIncomeRow *item, int column, const QString &text) override;
    void SetItemValueByPropName(IIncomeRow *item, const QString &propName, const QString &text) override;
    void AddColumnInfo(IColumnInfo *column) override { m_columns->Add(column); }
    ResultCode NewTaxItem(Ref<IIncomeRow> &item) override;
    Ref<IIncomeRows> NewTaxItems() override;
    Ref<IExportInfo> NewExportInfo() override;
    Ref<IIncomeQueryCondition> NewQueryCondition() override;
    ResultCode VerifyObject(IIncomeRow *item, QString &caption, const QString &params) override;
    ResultCode UpdateTaxItemBasicData(IIncomeRow *, IIncomeRows *, int) override { return 0; }

    // Persons.
    INsrItems *GetNsrInfos() override;
    ResultCode UpdateNsrInfo(const QString &key, IIncomeRow *item, bool byNSRID, int row) override;
    ResultCode QueryNsrInfos(const QString &params, Ref<INsrItems> &persons) override;

    // Loading and saving.
    ResultCode LoadExistData(IIncomeRow *item, bool &found) override;
    ResultCode LoadObjects(Ref<IIncomeRows> &items, bool clear, bool linkPersons, IIncomeQueryCondition *condition,
                           IProgressView *progress, IIncomeRows *unlinked) override;
    ResultCode QueryObjects(Ref<IIncomeRows> &result, IIncomeRows *source, IIncomeQueryCondition *condition,
                            IProgressView *progress) override;
    ResultCode SaveObjects(IIncomeRows *items, const QString &params, IProgressView *progress) override;
    ResultCode SaveObject(IIncomeRow *item, const QString &params) override;

    // Rows made for many persons.
    ResultCode LoadNsrByOption(Ref<INsrItems> &persons, bool clear, IIncomeRows *rows, int option,
                               IProgressView *progress, const QString &month) override;
    ResultCode GenerateZeroSRObjects(INsrItems *persons, IIncomeRows *target, IProgressView *progress,
                                     const QString &params) override;
    ResultCode ImportFromPreMonth(const QString &month, QString &text, IIncomeRows *target,
                                  IProgressView *progress) override;

    // Totals.
    int GetCurrentRS() override { return CurrentTotals().persons; }
    int GetCurrentRC() override { return CurrentTotals().rows; }
    Money GetCurrentSRE() override { return CurrentSum(DoGetIncome()); }
    Money GetCurrentMSSD() override { return CurrentSum("MSSD"); }
    Money GetCurrentYNSE() override { return CurrentSum("YNSE"); }
    Money GetCurrentYINGKJSE() override { return CurrentSum("YINGKJSE"); }
    Money GetCurrentYKJSE() override { return CurrentSum("YKJSE"); }
    Money GetCurrentYBTSE() override { return CurrentSum("YBTSE"); }
    int GetTotalRS(const QString &month, int &count) override;
    int GetTotalSRE(const QString &month, Money &total) override;
    int GetTotalYNSE(const QString &month, Money &total) override;
    int GetTotalYBTSE(const QString &month, Money &total) override;

    // Exchange with sheets, and columns changed as a whole.
    ResultCode ExportObjects(IExportInfo *info, IProgressView *progress) override;
    ResultCode ExportObjects(IExportInfo *info, IColumnInfos *columns, IProgressView *progress) override;
    ResultCode ImportObjects(IIncomeRows *items, const QString &fileName, IProgressView *progress) override;
    ResultCode ModifyEntireColumn(IIncomeRows *items, const QString &operation, const QString &caption,
                                  const QString &value, IProgressView *progress) override;
    ResultCode ImportExcelObjects(const QString &fileName, IIncomeRows *good, IIncomeRows *faulty,
                                  const TExcelColumnInfoRecs &roles, QString &rowMap, IProgressView *progress) override;
    ResultCode ExportErrorObjects(IExportInfo *info, const TExcelColumnInfoRecs &roles,
                                  IProgressView *progress) override;

    bool CanDeclare() override { return true; }
    bool ExistInvalidData() override { return false; }
    bool GetInvalidDataInfo(QString &, const QString &) override { return false; }
    ResultCode DeleteInvalidData(const QString &) override { return 0; }

protected:
    // name stands in the log lines and messages of the operations.
    TIncomeItemManager(const char *name, const QString &sdxm);

    // What the group is.
    virtual Ref<IIncomeRow> MakeRow() const = 0;
    virtual Ref<IIncomeRows> MakeRows() const = 0;
    virtual Ref<IIncomeQueryCondition> MakeCondition() const = 0;
    virtual QString DoGetColumnConfigName() const = 0; // its column configuration
    virtual QStringList DoGetSDXMList() const = 0; // the codes whose rows belong to it
    virtual IKRV_DeclareManager *Declarations() const = 0; // null when there is none

    virtual QByteArray DoGetIncome() const { return "SREHS"; } // the column, or sum of columns, that is its income
    // Columns, or sums of columns, that are added up for the month and kept until a row changes.
    virtual QByteArrayList DoGetSums() const;
    virtual bool SupportsPreMonthCopy() const { return false; }

    // New rows. For a code that the group doesn't have, DoGetNewSDXM gives another or raises ForeignItem.
    virtual QString DoGetNewSDXM(const QString &wanted) const;
    static Refusal ForeignItem(const QString &code);
    virtual void DoNewTaxItem(IIncomeRow &row); // what a new row starts with
    // A row of last month, dated anew, loses what isn't taken over; its tax is computed afterwards.
    virtual void DoCopyTaxItem(IIncomeRow &) { }

    // Loading and saving. A step that refuses raises a Refusal.
    virtual int DoFilterLoadedList(const IIncomeRow &wanted, const IIncomeRows &stored); // which one it is, or -1
    // The columns that tell the rows of a company's month apart. Where duplicates are checked, a new row takes the
    // place of the stored one with the same values.
    virtual QStringList DoGetKeyColumns(const IIncomeRow &row) const;
    virtual void DoCheckSave(IIncomeRows *, const QString &) { } // rows and params, before anything is touched
    virtual void DoBeforeSaveObject(IIncomeRow &, RowTable::Action) { } // refuses this row alone
    // In the transaction, when the rows are in the table. When a month was cleared there are none.
    virtual void DoAfterSaveObjects(const std::vector<IIncomeRow *> &, const QString &) { }
    virtual int Summarize(); // brings the month's declaration record in line with changed rows

    // Cells.
    virtual QString DoGetDisplayText(const QString &value, const IColumnInfo &column);
    virtual bool ConvertColumnValue(IIncomeRow &row, const IColumnInfo &column, const QString &text);
    // A column of many rows is changed at once: before a row gets the new value, and before its tax is computed.
    virtual void DoBeforeModifyColumn(IIncomeRow &, const QString &) { }
    virtual void DoAfterModifyColumn(IIncomeRow &, const QString &) { }
    virtual bool HasOneRowForEach() const { return false; } // person, always
    // Before the lines of a sheet are read.
    virtual void DoBeginImport() { }
    // Whether a person may have several lines, of which the last counts. Else all of them are wrong.
    virtual bool DoAllowRepeatedLines() const { return !m_duplicateCheck; }
    // The row of a line that has its person, and the properties whose cells aren't empty.
    virtual void DoCompleteImported(IIncomeRow &, const QStringList &) { }
    // A cell of a sheet into a new row; raises when the text doesn't fit.
    virtual void SetImportedCell(IIncomeRow &row, const IColumnInfo &column, const QString &text);
    std::pair<Money, Money> SumsOf(const QString &from, const IIncomeQueryCondition &condition, int count);
    virtual int DoUpdateNsrInfo(const QString &key, IIncomeRow &row, bool byNSRID, int rowNumber);

    // Why a person can't have rows of the month. There is no row yet when persons are listed.
    struct PersonRefusal {
        int code;
        QString message;
        QByteArray propName;
    };
    virtual std::optional<PersonRefusal> DoFilterNsr(const INsrItem &person, const IIncomeRow *row);

    // The body guarded under the operation's full name.
    template <class Result, class Body>
    Result Run(const char *operation, Result failure, Body &&body)
    {
        return GuardedOrRefused(m_name + '.' + operation, m_error.Get(), failure, std::forward<Body>(body));
    }
    int Fail(int code, const QString &message);
    bool Ready() { return m_inited || Init() == 0; }
    // " AND SDXM IN ('0701','0702')"
    QString ItemCondition(const QString &alias = {}) const;
    void ForgetTotals() { m_totals.Reset(); }
    Money CurrentSum(const QByteArray &columns); // one of DoGetSums
    void RequireOpenMonth() const; // raises when the month is declared and can't get new rows

private:
    class Reader;
    class SheetImport;
    struct Batch;
    struct Totals {
        int persons = 0;
        int rows = 0;
        QHash<QByteArray, Money> sums;
    };

    int PageSize() const;
    QString DisplayedValue(IIncomeRow &row, const IColumnInfo &column);
    int DoLoadObjects(IIncomeRows &items, bool linkPersons, const IIncomeQueryCondition &condition,
                      IProgressView *progress, IIncomeRows *unlinked);
    int DoQueryNsrInfos(const QString &params, INsrItems &persons);
    QSet<QString> PersonsOfRows(const IIncomeRows *rows, const QString &month, const char *having) const;
    int SaveGenerated(IIncomeRows &rows, IIncomeRows *target, QStringList &refused, IProgressView *progress);
    void ReplaceResultFile(const QString &report);
    int DoGenerateZeroSRObjects(INsrItems &persons, IIncomeRows &target, IProgressView *progress,
                                const QString &params);
    int DoImportFromPreMonth(const QString &month, IIncomeRows *target, IProgressView *progress);
    Batch NewBatch(IIncomeRows *items, const QString &params);
    void ChooseActions(Batch &batch, const PropertyTable &properties) const;
    ResultCode Save(Batch &batch, IProgressView *progress);
    int DoCheckBatch(Batch &batch);
    int DoSaveObjects(Batch &batch, IProgressView *progress);
    int DoSaveObjectsByList(Batch &batch, IProgressView *progress);
    int DoDeleteObjectsBySDYF(const Batch &batch, IProgressView *progress);
    Totals ReadTotals(const IncomeMonth &month, const char *what) const; // what the message names
    Totals CurrentTotals();
    int ReadSum(const char *operation, const QString &month, Money &total, const QByteArray &columns);
    int DoExportObjects(const IExportInfo *info, const std::vector<std::pair<IColumnInfo *, int>> &columns,
                        IProgressView *progress);
    int DoModifyEntireColumn(IIncomeRows &items, const QString &operation, int column, const QString &value,
                             IProgressView *progress);
    bool ChangeCell(IIncomeRow &row, int column, const std::function<QString(const QString &text)> &change,
                    QString &message);

    QByteArray m_name;
    QString m_SDXM;
    bool m_inited = false;
    bool m_duplicateCheck = false;
    Ref<IErrorInfo> m_error;
    Ref<IColumnInfos> m_columns;
    Ref<IPageInfo> m_pageInfo;
    Ref<IIncomeQueryCondition> m_condition;
    Ref<IIncomeRows> m_queryItems;
    Ref<IIncomeRows> m_pageItems;
    MonthCache<Totals> m_totals;
    MonthCache<bool> m_personsRead;
    Ref<INsrItems> m_persons; // empty when they could not be read
    struct {
        QString month;
        QString sdxm;
        QDate first;
        QDate last;
        Money rate;
    } m_rowDefaults; // of the last new row, since most have the same
};
