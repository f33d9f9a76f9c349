#include "Forms.h"
#include "controls/fields/KRVRadioButton.h"
#include "frame/services/ClassifiedIncome.h"
#include "frame/services/CodeDictService.h"
#include "income/views/Declaration.h"
#include "income/views/IncomeEdit.h"
#include "income/views/IncomeList.h"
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
    TfrmLGHEdit() : TIncomeEdit("frmLGHEdit")
    {
        AddFilingKind("0700", "pnlXnnsr", {QStringLiteral("rbDetail"), QStringLiteral("rbSummary")});
        AddPerson();
        AddIncome("cbbEdtSDXM", {{"JJBL", "cbbEdtJJBL", "减按计税比例(%)", TRowField::Choice}});
        AddDeductions({Donation, Given, Way, Deducted});
        AddTax();
    }

protected:
    QStringList Items() const override
    {
        const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
        return {items->GetCode0701(), items->GetCode0702(), items->GetCode0703(),
                items->GetCode0704(), items->GetCode0705(), items->GetCode0706(),
                items->GetCode0708(), items->GetCode0709(), items->GetCode0799()};
    }
    QString Choices(const QString &property) override
    {
        if (property != QLatin1String("JJBL"))
            return TIncomeEdit::Choices(property);
        QString shares;
        int usual = 0;
        As<IKRV_FLSD_TaxItemLGH>(Row())->GetJJBLList(shares, usual);
        return shares;
    }
    bool IsEditable(const QString &property, const QString &sdxm) const override
    {
        const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
        return property != QLatin1String("JJBL") || sdxm == items->GetCode0701() || sdxm == items->GetCode0702()
            || sdxm == items->GetCode0709();
    }
    bool IsClosed(const QString &sdxm) const override { return sdxm == GetSDXMCodeDict()->GetCode0708(); }
};

// Property lease.
class TfrmQTCCZLEdit final : public TIncomeEdit {
public:
    TfrmQTCCZLEdit() : TIncomeEdit("frmQTCCZLEdit")
    {
        AddPerson();
        AddIncome("cbxEdtSDXM");
        AddDeductions(
            {Charges, {"JCFY", "edtEdtFYKCBZ", "减除费用", TRowField::Computed}, Deducted, Donation, Given, Way});
        AddTax();
    }

protected:
    QStringList Items() const override { return {GetSDXMCodeDict()->GetCode0801(), GetSDXMCodeDict()->GetCode0899()}; }
};

// Property transfer. What was sold at an auction may lack the voucher of what it had cost; it is then taxed by a
// small share of the price.
class TfrmCCZRSDEdit final : public TIncomeEdit {
public:
    TfrmCCZRSDEdit() : TIncomeEdit("frmCCZRSDEdit")
    {
        AddPerson();
        AddIncome("cbbEdtSDXM");
        m_voucher = AddRadioPair("pnlEdtSFTGCCYZPZ", QStringLiteral("是否提供财产原值凭证"),
                                 {QStringLiteral("rbYES"), QStringLiteral("rbNO")},
                                 {QStringLiteral("是"), QStringLiteral("否")}, 2);
        AddDeductions({{"CCYZ", "edtEdtCCYZ", "财产原值"},
                       Charges,
                       {"QT", "edtEdtQT", "其他"},
                       Donation,
                       Given,
                       Way,
                       {"TZDK", "edtEdtTZDK", "投资抵扣"},
                       Deducted});
        AddTax();
        connect(m_voucher.first, &QAbstractButton::toggled, this, [this](bool provided) {
            if (!IsFilling())
                Handle("TfrmCCZRSDEdit.rbYESClick", [&] { ChooseVoucher(provided); });
        });
    }

protected:
    QStringList Items() const override
    {
        const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
        return {items->GetCode0904(), items->GetCode0905(), items->GetCode0999()};
    }
    void StartItem(IIncomeRow &row) override
    {
        auto *transfer = As<IKRV_FLSD_TaxItemCCZRSD>(&row);
        transfer->SetSFTGCCYZPZ(!IsAuction(row.SDXM()));
        transfer->AdjustByVoucher();
    }
    // The last rate is the one with a voucher, where there are others.
    QString Choices(const QString &property) override
    {
        const QString choices = TIncomeEdit::Choices(property);
        const QString line = QStringLiteral("\r\n");
        const qsizetype last = choices.lastIndexOf(line, -3) + line.size();
        if (property != QLatin1String("SL") || last < line.size())
            return choices;
        return HasVoucher() ? choices.mid(last) : choices.left(last);
    }
    bool IsEditable(const QString &property, const QString &sdxm) const override
    {
        static const QStringList ofVoucher = {"CCYZ", "YXKCSF", "QT"};
        if (property == QLatin1String("TZDK"))
            return sdxm == GetSDXMCodeDict()->GetCode0905();
        return HasVoucher() || !ofVoucher.contains(property);
    }
    void AfterShowData(const QString &sdxm, bool editable) override
    {
        const auto [yes, no] = m_voucher;
        (HasVoucher() ? yes : no)->setChecked(true);
        yes->setEnabled(editable);
        no->setEnabled(editable);
        no->setVisible(IsAuction(sdxm));
    }

private:
    static bool IsAuction(const QString &sdxm) { return sdxm == GetSDXMCodeDict()->GetCode0904(); }
    bool HasVoucher() const { return As<IKRV_FLSD_TaxItemCCZRSD>(Row())->SFTGCCYZPZ() == 1; }
    void ChooseVoucher(bool provided)
    {
        auto *transfer = As<IKRV_FLSD_TaxItemCCZRSD>(Row());
        transfer->SetSFTGCCYZPZ(provided);
        transfer->AdjustByVoucher();
        ComputeAndShow();
    }

    RadioPair m_voucher;
};

// Occasional income.
class TfrmORSDEdit final : public TIncomeEdit {
public:
    TfrmORSDEdit() : TIncomeEdit("frmORSDEdit")
    {
        AddFilingKind("1000", "pnlHZSB", {QStringLiteral("rBtnMX"), QStringLiteral("rBtnHZSB")});
        AddPerson();
        AddIncome("cbbEdtSDXM");
        AddDeductions({Donation, Given, Way, Deducted});
        AddTax();
    }

protected:
    QStringList Items() const override
    {
        const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
        return {items->GetCode1001(), items->GetCode1002(), items->GetCode1003(), items->GetCode1004(),
                items->GetCode1005(), items->GetCode1006(), items->GetCode1008(), items->GetCode1099()};
    }
};

template <class Form>
std::unique_ptr<TIncomeEdit> NewEditForm()
{
    return std::make_unique<Form>();
}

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
