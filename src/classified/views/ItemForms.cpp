/*
 * Defines an edit form for each of the four kinds of income and opens the list that goes with it.
 * A form is put together in its constructor from blocks of the base class, and overrides supply
 * what depends on the kind, such as the items or the choices of a field. Each Show function picks
 * a form class and a manager at compile time; ShowList fetches the manager and hands the list a
 * factory, so that edit forms are made when the list asks for one.
 */
#include "Forms.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/CodeDictService.h"
#include "income/Dictionaries.h"
#include "income/views/Declaration.h"
#include "income/views/IncomeEdit.h"
#include "income/views/IncomeList.h"
#include "income/views/LeaseRates.h"
#include "income/views/VoucherEdit.h"
#include "interfaces/classified/IKRV_FLSD_TaxItem.h"

// The lists and edit forms of the four kinds of classified income.

namespace {

constexpr TRowField Charges{"YXKCSF", "edtEdtYXKCSF", "允许扣除的税费"};
constexpr TRowField Donation{"ZYKCJZE", "edtEdtZYKCJZE", "准予扣除的捐赠额"};
constexpr TRowField Given{"SJJZE", "edtEdtSJJZE", "实际捐赠额"};
constexpr TRowField Way{"JZLX", "cbbEdtJZLX", "捐赠方式", TRowField::Choice};
constexpr TRowField Deducted{"KCJJCXMHJ", "edtEdtKCJJCXMHJ", "扣除及减除项目合计", TRowField::Computed};

// Interest, dividends and bonuses.
class TfrmLGHEdit final : public TIncomeEdit {
public:
    // Within this body virtual calls already reach the overrides below. In a base constructor they
    // wouldn't, so blocks that depend on them have to be added here.
    TfrmLGHEdit() : TIncomeEdit("frmLGHEdit")
    {
        // The code equals summaryCode of this kind in IncomeForms.cpp; a change concerns both
        // places.
        AddFilingKind("0700", "pnlXnnsr", {QStringLiteral("rbDetail"), QStringLiteral("rbSummary")});
        AddPerson();
        AddIncome("cbbEdtSDXM", {{"JJBL", "cbbEdtJJBL", "减按计税比例(%)", TRowField::Choice}});
        AddDeductions({Given, Way, Donation, Deducted});
        AddTax();
    }

protected:
    QStringList Items() const override { return FormItems(ClassifiedItem::Interest); }
    // The choices for JJBL come from the row being edited, so that row must be one of interest.
    // The second result, usual, is fetched only because the call demands it, and is dropped.
    QString Choices(const QString &property) override
    {
        if (property != QLatin1String("JJBL"))
            return TIncomeEdit::Choices(property);
        QString shares;
        int usual = 0;
        As<IKRV_FLSD_TaxItemLGH>(Row())->GetJJBLList(shares, usual);
        return shares;
    }
    // Restricts JJBL alone, which is open for items taxed in part; for other properties the answer
    // is always true.
    bool IsEditable(const QString &property, const QString &sdxm) const override
    {
        return property != QLatin1String("JJBL") || IsTaxedInPart(sdxm);
    }
    // The leading :: is needed: without it the name would find this method again and recurse
    // without end.
    bool IsClosed(const QString &sdxm) const override { return ::IsClosed(sdxm); }
};

// Property lease.
class TfrmQTCCZLEdit final : public TLeaseEdit<TIncomeEdit> {
public:
    TfrmQTCCZLEdit() : TLeaseEdit("frmQTCCZLEdit")
    {
        AddPerson();
        AddIncome("cbxEdtSDXM");
        // Here the computed total Deducted stands before the donation fields; in the other three
        // forms it comes last.
        AddDeductions(
            {Charges, {"JCFY", "edtEdtFYKCBZ", "减除费用", TRowField::Computed}, Deducted, Given, Way, Donation});
        AddTax();
        AddRateNote();
    }

protected:
    QStringList Items() const override { return FormItems(ClassifiedItem::Lease); }
};

// Property transfer.
class TfrmCCZRSDEdit final : public TVoucherEdit<TIncomeEdit> {
public:
    TfrmCCZRSDEdit() : TVoucherEdit("frmCCZRSDEdit")
    {
        AddPerson();
        AddIncome("cbbEdtSDXM");
        AddVoucher();
        AddDeductions({{"CCYZ", "edtEdtCCYZ", "财产原值"},
                       Charges,
                       {"QT", "edtEdtQT", "其他"},
                       Given,
                       Way,
                       Donation,
                       {"TZDK", "edtEdtTZDK", "投资抵扣"},
                       Deducted});
        AddTax();
    }

protected:
    // The hook passes the general row, while the adjustment belongs to the classified interface,
    // hence the cast. This class doesn't override Items, so a base class supplies them.
    void AdjustByVoucher(IIncomeRow &row) override { As<IKRV_FLSD_TaxItem>(&row)->AdjustByVoucher(); }
};

// Occasional income.
class TfrmORSDEdit final : public TIncomeEdit {
public:
    TfrmORSDEdit() : TIncomeEdit("frmORSDEdit")
    {
        // As with interest, the code equals the summaryCode of this kind, but the panel and the
        // buttons have other names.
        AddFilingKind("1000", "pnlHZSB", {QStringLiteral("rBtnMX"), QStringLiteral("rBtnHZSB")});
        AddPerson();
        AddIncome("cbbEdtSDXM");
        AddDeductions({Given, Way, Donation, Deducted});
        AddTax();
    }

protected:
    QStringList Items() const override { return FormItems(ClassifiedItem::Occasional); }
};

// A plain function per form class, whose address serves the list as factory; the caller owns the
// form.
template <class Form>
std::unique_ptr<TIncomeEdit> NewEditForm()
{
    return std::make_unique<Form>();
}

// Gives -1 and opens nothing when there is no manager, otherwise the result of OpenView.
template <class Form, auto Manager>
int ShowList(const char *function, const char *name, ViewId sender)
{
    IIncomeItemManager *const manager = Manager(); // the log says why there is none
    return manager ? OpenView<TIncomeList>(function, name, manager, &NewEditForm<Form>, sender) : -1;
}

} // namespace

int ShowLGHList(ViewId sender)
{
    return ShowList<TfrmLGHEdit, &KRV_FLSD_TaxItemManagerLGH>("ShowLGHList", "frmLGHList", sender);
}

// The form is called frmQTCCZL, unlike the function; the same name stands as list in
// IncomeForms.cpp.
int ShowCCZLList(ViewId sender)
{
    return ShowList<TfrmQTCCZLEdit, &KRV_FLSD_TaxItemManagerCCZL>("ShowCCZLList", "frmQTCCZL", sender);
}

int ShowCCZRSDList(ViewId sender)
{
    return ShowList<TfrmCCZRSDEdit, &KRV_FLSD_TaxItemManagerCCZRSD>("ShowCCZRSDList", "frmCCZRSD", sender);
}

int ShowORSDList(ViewId sender)
{
    return ShowList<TfrmORSDEdit, &KRV_FLSD_TaxItemManagerORSD>("ShowORSDList", "frmORSDList", sender);
}
