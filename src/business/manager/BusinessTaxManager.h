#pragma once

#include "Investors.h"
#include "PrepaidTax.h"
#include "Rates.h"
#include "frame/ErrorInfo.h"
#include "income/Answers.h"

// What tells one declaration of business income from the other.
struct BusinessForm {
    const char *manager; // class name, for the log
    TBusinessReport report;
    TDonationKind donations;
    const char *ywlxDm; // for requests
    const char *company; // table of its part
    const char *investors; // table of its rows
    QString name; // in messages
    const PropertyTable &(*companyValues)();
    const PropertyTable &(*investorValues)();
    QStringList derived; // values of the company that aren't stored
    QString donation; // caption of what is deducted for donations
};

// Loads, builds, matches, saves and corrects declarations of business income. Advance and annual ones differ in their
// description, in how their tax is computed and in what is checked.
class TBusinessTaxManager : public TBusinessObject, public virtual IBusinessTaxManager {
public:
    IErrorInfo *GetErrorInfo() override { return m_error.Get(); }
    ResultCode InitByHDXX(const QString &skssqq, const QString &skssqz) override;
    ResultCode DownloadYJXX(const QString &skssqq, const QString &skssqz, IItems *rows,
                            IProgressView *progress) override;
    ResultCode CalculateTax() override;
    ResultCode CalculateTaxForTZZItem(IBusinessInvestor *row) override;
    ResultCode RunGZ(IItems *rows, IProgressView *progress) override;
    ResultCode CheckCanRollBackGZForTZZItem(IBusinessInvestor *row) override;
    ResultCode RollBackGZ(IItems *rows, IProgressView *progress) override;

protected:
    using Row = TBusinessInvestor;

    explicit TBusinessTaxManager(const BusinessForm &form) : m_form(form), m_error(CreateErrorInfo()) { }

    // How the kinds differ.
    virtual IBusinessCompany &Company() const = 0;
    virtual Ref<IBusinessCompany> NewCompany() const = 0;
    virtual Ref<Row> NewRow() const = 0;
    virtual IItems &Rows() const = 0; // the manager's own
    virtual void Begin(const IHDXXQYItem &assessment) = 0; // with an empty company's part
    virtual bool Holds(const IHDXXQYItem &assessment) const = 0; // whether the company's part still says the same
    virtual void Complete(IBusinessCompany &) const { } // with what isn't stored
    virtual ResultCode QueryInvestors(const QString &skssqq, const QString &skssqz, Ref<IHDXXTZZItems> &items) = 0;
    virtual void ComputeCompany() = 0;
    virtual void Compute(Row &row) = 0; // raises when it can't
    virtual Unrounded ProfitShare(const Row &row) const = 0; // before anything is deducted
    // The assessment has changed and some have declared already. Says what to do.
    virtual int AnswerChange(const QString &skssqz);

    template <class Body>
    int Do(const char *operation, Body &&body)
    {
        return Run((QByteArray(m_form.manager) + '.' + operation).constData(), m_error.Get(), body);
    }
    // An answer with a message, other than 0 and -1.
    int Say(int result, const QString &message)
    {
        m_error->SetError(ecMessage, message);
        return result;
    }
    static Row &AsRow(IBusinessInvestor *row);
    static std::vector<Row *> RowsOf(const IItems *rows);
    static void RequirePeriod(const QString &skssqq, const QString &skssqz);

    // The parts of operations; all of them raise a Refusal.
    void Load(const QString &skssqq, const QString &skssqz);
    bool ReadCompany(IBusinessCompany &company, const QString &skssqq, const QString &skssqz) const;
    std::vector<Ref<Row>> ReadRows(const QString &sql, std::initializer_list<DBValue> values) const;
    void Save(const IItems *rows);
    void SaveCompany() const;
    void Build(const QString &skssqq, const QString &skssqz);
    void AttachRecords();
    void ComputeRow(Row &row); // and keeps why it failed
    void Credit(Row &row) const; // prepaid tax, when it is known

    // Takes over who is new in the assessment. The investors can be looked at before.
    int Match(const QString &skssqq, const QString &skssqz,
              const std::function<void(const IHDXXTZZItems &investors)> &look = {});
    bool AnyLocked() const;

    // The steps that every row takes to its tax, once the taxable income is known.
    void TakeRate(Row &row) const;
    void TakeReductions(Row &row) const;
    Money DonationBase(const Row &row) const;

    // Checks. All of them raise the message for the user.
    [[noreturn]] static void Refuse(const Row &row, const QString &message); // behind the name
    struct Captioned {
        Money value;
        const char *caption;
    };
    static void RequireNotNegative(const Row &row, std::initializer_list<Captioned> values);
    void RequireWholeShares() const; // no more than the income is shared out
    void RequireHealthInsurance(const Row &row) const;
    void RequirePensionInsurance(const Row &row) const;
    void RequireReductions(const Row &row) const;
    void RequireDonations(Row &row, QString (*text)(Money)) const;
    void RequireHalving(const Row &row) const;

    const BusinessForm m_form;
    const Ref<IErrorInfo> m_error;

private:
    struct Assessment {
        Ref<IHDXXQYItem> company;
        Ref<IHDXXTZZItems> investors;
    };
    Assessment Ask(const QString &skssqq, const QString &skssqz);
    void AddInvestors(const QString &skssqq, const QString &skssqz, const IHDXXTZZItems &investors);
    Ref<Row> NewRowOf(const QString &skssqq, const QString &skssqz, IHDXXTZZItem *investor) const; // null: unknown
    void LoadParts(const std::vector<Ref<Row>> &rows, const QString &skssqq, const QString &skssqz) const;
    void LoadDonations(Row &row) const;
    void RemoveRow(Row &row) const;
    void StoreRow(Row &row) const;
    void SaveRecords(const std::vector<Row *> &rows) const;
    Ref<ISCJYDeclareInfos> RecordsOf(const Row &row) const; // of its period

    struct CorrectedTable;
    std::vector<CorrectedTable> CorrectedTables(const Row &row) const;
    void Backup(Row &row) const;
    void Restore(Row &row) const;
};

// What another manager answered: its reason becomes ours.
void Require(int result, const IErrorInfo *reason);

// Without decimals that say nothing: 8400, 0.5.
inline QString ShortText(Money amount)
{
    return QString::number(amount.ToDouble(), 'f', QLocale::FloatingPointShortest);
}
