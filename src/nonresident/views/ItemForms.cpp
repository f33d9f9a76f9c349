#include "ItemForms.h"

#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "income/ClassifiedRates.h"
#include "income/Dictionaries.h"
#include "income/rows/Exemption.h"
#include "income/views/EditLayout.h"
#include "income/views/ForeignPayEdit.h"
#include "income/views/LeaseRates.h"
#include "income/views/RowChange.h"
#include "income/views/VoucherEdit.h"
#include "interfaces/nonresident/IKRV_FJM_TaxItem.h"
#include "law/TaxLaw.h"

#include <QLabel>

// The forms of non-residents' income: what each shows stands in a table, the rules of single items below it.

namespace {

using F = TRowField;

struct TItemForm : TEditLayout {
    QStringList items; // to choose from, where the group has several
};

constexpr F Exempt{"MSSD", "edtEdtMSSD", "免税收入"};
constexpr F Costs{"FY", "edtEdtFY", "费用", F::Computed};
constexpr F Formula{"SYGS", "cbxSYGS", "适用公式", F::Choice, 2};
constexpr F Other{"QT", "edtQT", "其他"};
constexpr F Standard{"JCFY", "edtEdtJCFY", "减除费用", F::Computed};
constexpr F Donation{"ZYKCDJZE", "edtEdtZYKCDJZE", "准予扣除的捐赠额"};
constexpr F Deducted{"KCJJCXMHJ", "edtEdtKCJJCXMHJ", "扣除及减除项目合计", F::Computed};
constexpr F Charges{"YXKCSF", "edtEdtYXKCSF", "允许扣除的税费"};
constexpr F Treaty{"XDSL", "cbbXDSL", "协定税率(%)", F::Choice};
constexpr F TreatyRelief{"XDJM", "edtEdtXDJM", "协定减免", F::Computed};

constexpr F Income(const char *caption = "收入")
{
    return {"SRE", "edtEdtSRE", caption};
}

constexpr F ItemChoice{"SDXM", "cbbEdtSDXM", "所得项目", F::Choice};

enum TRate { Flat, Progressive };

TEditGroup Tax(TRate rate, const std::vector<F> &treaty = {})
{
    std::vector<F> fields{{"YNSSDE", "edtEdtYNSSDE", "应纳税所得额", F::Computed},
                          {"SL", "cbbEdtSL", "税率(%)", F::Choice}};
    if (rate == Progressive)
        fields.push_back({"SSKCS", "edtEdtSSKCS", "速算扣除数", F::Computed});
    fields.push_back({"YNSE", "edtEdtYNSE", "应纳税额", F::Computed});
    fields.insert(fields.end(), treaty.begin(), treaty.end());
    const F rest[] = {{"JMSE", "edtEdtJMSE", "减免税额"},
                      {"YINGKJSE", "edtEdtYingKJSE", "应扣缴税额", F::Computed},
                      {"YKJSE", "edtEdtYSBSE", "已缴税额", F::Computed},
                      {"YBTSE", "edtEdtSJYNSE", "应补（退）税额", F::Computed},
                      {"BZ", "edtEdtBZ", "备注", F::Text}};
    fields.insert(fields.end(), std::begin(rest), std::end(rest));
    return {"税款计算", fields};
}

TItemForm Form(const char *code, const std::vector<F> &income, const std::vector<F> &deductions, const TEditGroup &tax,
               const QStringList &items = {})
{
    return {{code, 3, {{"本期收入及免税收入", income}, {"扣除及减除", deductions}, tax}}, items};
}

// Taxed on what the year has brought so far.
TItemForm Equity()
{
    return {{"0109",
             2,
             {{"本期收入及免税收入",
               {Formula,
                Income("本月股权激励收入"),
                {"LJXQSR", "edtLJXQSR", "本年累计股权激励收入(不含本月)"},
                {"MSSD", "edtEdtMSSD", "本年累计免税收入"}}},
              {"扣除及减除",
               {{"QT", "edtQT", "本年累计其他"}, {"ZYKCDJZE", "edtEdtZYKCDJZE", "本年累计准予扣除的捐赠额"}, Deducted}},
              {"税款计算",
               {{"YNSSDE", "edtEdtYNSSDE", "应纳税所得额", F::Computed},
                {"SL", "cbbEdtSL", "税率(%)", F::Choice},
                {"SSKCS", "edtEdtSSKCS", "速算扣除数", F::Computed},
                {"YNSE", "edtEdtYNSE", "应纳税额", F::Computed},
                {"JMSE", "edtEdtJMSE", "本年累计减免税额"},
                {"YINGKJSE", "edtEdtYingKJSE", "应扣缴税额", F::Computed},
                {"YKJSE", "edtEdtYSBSE", "本年累计已缴税额"},
                {"YBTSE", "edtEdtSJYNSE", "应补（退）税额", F::Computed},
                {"BZ", "edtEdtBZ", "备注", F::Text}}}}}};
}

const std::vector<TItemForm> &Forms()
{
    static const std::vector<TItemForm> forms{
        Form("0102", {Formula, Income(), Exempt}, {Other, Standard, Donation, Deducted}, Tax(Progressive)),
        Form("0104", {Formula, Income("当月取得数月奖金额"), Exempt}, {Other, Donation, Deducted}, Tax(Progressive)),
        Form("0103", {Income("全年一次性奖金额"), Exempt},
             {Other,
              Charges,
              {"YGZXJSDYJCFYECE", "edtEdtYGZXJYJCFYBZCE", "月工资薪金与减除费用标准差额", F::Computed},
              Donation,
              Deducted},
             Tax(Progressive)),
        Form("0108", {Income("一次性补偿收入"), Exempt}, {Other, Donation, Deducted}, Tax(Progressive)),
        Equity(),
        Form("0114", {Income(), Exempt}, {Other, Donation, Deducted}, Tax(Flat)),
        Form("0401", {ItemChoice, Income(), Costs, Exempt},
             {{"ZYCB", "edtZYCB", "展业成本", F::Computed},
              {"YXKCSF", "edtYXKCDSF", "允许扣除的税费"},
              Other,
              Donation,
              Deducted},
             Tax(Progressive, {{"XDJM", "edtEdtXDJM", "协定减免"}}), {"0401", "0402", "0403", "0404", "0499"}),
        Form("0500", {Income(), Costs, Exempt}, {Donation, Deducted}, Tax(Progressive)),
        Form("0600", {Income(), Costs, Exempt}, {Donation, Deducted}, Tax(Progressive, {Treaty, TreatyRelief})),
        Form("0701", {ItemChoice, Income(), Exempt, {"JJBL", "cbbEdtJJBL", "减按计税比例(%)", F::Choice}},
             {Donation, Deducted}, Tax(Flat, {Treaty, TreatyRelief}), FormItems(ClassifiedItem::Interest)),
        Form("0899", {ItemChoice, Income(), Exempt}, {Charges, Standard, Donation, Deducted}, Tax(Flat),
             FormItems(ClassifiedItem::Lease)),
        Form("0904", {ItemChoice, Income(), Exempt, {"SFTGCCYZPZ", "", "", F::Choice}},
             {{"CCYZ", "edtEdtCCYZ", "财产原值"},
              Charges,
              Other,
              {"TZDK", "edtEdtTZDK", "投资抵扣"},
              Donation,
              Deducted},
             Tax(Flat), FormItems(ClassifiedItem::Transfer)),
        Form("1001", {ItemChoice, Income(), Exempt}, {Donation, Deducted}, Tax(Flat),
             FormItems(ClassifiedItem::Occasional)),
    };
    return forms;
}

bool Is(const QString &property, const char *name)
{
    return property == QLatin1String(name);
}

class TNonResidentEdit : public TForeignPayEdit {
public:
    explicit TNonResidentEdit(const TItemForm &form) : TForeignPayEdit("frmFJMEdit", form.columns), m_form(form) { }
    virtual void Build();

protected:
    virtual void AddField(const TRowField &field);

    QStringList Items() const override;
    QString ItemOf(const INsrItem &) const override { return HasItemChoice() ? QString() : Manager()->GetSDXM(); }
    QString HelpModule() const override { return Manager()->GetSDXM(); }
    void RowLoaded() override { ShowAverageWage(); }
    QString Objection(const QString &property) const override;
    QString Choices(const QString &property) override;
    QString ChoiceCodes(const QString &property) override;
    bool IsEditable(const QString &property, const QString &sdxm) const override;
    bool IsClosed(const QString &sdxm) const override { return ::IsClosed(sdxm); }

private:
    bool IsOf(const char *code) const { return qstrcmp(m_form.code, code) == 0; }
    bool HasItemChoice() const { return !m_form.items.isEmpty(); }
    void ShowAverageWage();

    const TItemForm &m_form;
    QLabel *m_averageWage = nullptr;
};

void TNonResidentEdit::Build()
{
    AddPerson();
    if (!HasItemChoice())
        AddItemChoice("cbbEdtSDXM", 0);
    for (const TEditGroup &group : m_form.groups) {
        AddGroup(group.caption);
        for (const TRowField &field : group.fields)
            AddField(field);
        if (&group != &m_form.groups.front())
            continue;
        if (HasFormula())
            AddFormulaHelp("如不能确定适用公式，可点击%1进行系统引导", 3);
        AddReplaced(HasFormula());
    }
    if (IsOf("0108"))
        m_averageWage = AddNote("lblAverageWage", Look::WarningText);
}

void TNonResidentEdit::AddField(const TRowField &field)
{
    if (Is(field.property, "SDXM"))
        return AddItemChoice(field.control);
    AddFields({field});
    if (Is(field.property, "SRE") && GetDataControl(QStringLiteral("SYGS")))
        AddDetailButton("btnLLMX");
}

// Commissions are for those who earn them, and legal aid has an item of its own.
QStringList TNonResidentEdit::Items() const
{
    if (!HasItemChoice())
        return {Manager()->GetSDXM()};
    QStringList items = m_form.items;
    const Ref<ISDXMCodeDict> codes = GetSDXMCodeDict();
    const Ref<IRZSGCYLXCodeDict> kinds = GetRZSGCYLXCodeDict();
    const QString kind = Person() ? QString::number(Person()->RZSGLX()) : QString();
    if (Person() && kind != kinds->GetInsuranceAgentCode())
        items.removeAll(codes->GetCode0402());
    if (Person() && kind != kinds->GetSecuritiesBrokerCode())
        items.removeAll(codes->GetCode0403());
    if (!TaxLaw::LegalAid.HoldsIn(Row()->SDYF()))
        items.removeAll(codes->GetCode0404());
    return items;
}

QString TNonResidentEdit::Objection(const QString &property) const
{
    return IsOf("0108") && Is(property, "MSSD") && Row()->MSSD() > ExemptCompensation(Row()->SDYF())
        ? QStringLiteral("免税收入不能大于年平均工资的3倍！")
        : QString();
}

void TNonResidentEdit::ShowAverageWage()
{
    if (m_averageWage)
        m_averageWage->setText(
            QStringLiteral("温馨提示：本地年平均工资为：%1元").arg(GetZHCSCodeDict()->GetDDZGNDPJGZ().ToText()));
}

QStringList FormulasOfNonResidents()
{
    QStringList codes;
    for (const QString &code : GetSYGSCodeDict()->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts)) {
        if (code < GetSYGSCodeDict()->GetFormulaCode7())
            codes += code;
    }
    return codes;
}

QString TNonResidentEdit::Choices(const QString &property)
{
    if (Is(property, "SYGS"))
        return FormulaNames(FormulasOfNonResidents());
    QString choices = property;
    int usual = 0;
    if (Is(property, "XDSL")) {
        Row()->GetSLList(choices, usual);
        return choices;
    }
    if (!Is(property, "JJBL"))
        return TForeignPayEdit::Choices(property);
    As<IKRV_FJM_TaxItemLGH>(Row())->GetJJBLList(choices, usual);
    return choices;
}

QString TNonResidentEdit::ChoiceCodes(const QString &property)
{
    if (Is(property, "SYGS"))
        return FormulaCodes(FormulasOfNonResidents());
    // The first choice is to go without a treaty.
    return Is(property, "XDSL") ? QStringLiteral("-1.00") + Choices(property).mid(3) : QString();
}

bool TNonResidentEdit::IsEditable(const QString &property, const QString &sdxm) const
{
    if (Is(property, "SL"))
        return IsOf("0899");
    if (Is(property, "JJBL"))
        return IsTaxedInPart(sdxm);
    const bool isFixed = Is(property, "MSSD") || Is(property, "JMSE"); // legal aid is exempt as a whole
    return TForeignPayEdit::IsEditable(property, sdxm) && (!isFixed || sdxm != GetSDXMCodeDict()->GetCode0404());
}

class TRentEdit final : public TLeaseEdit<TNonResidentEdit> {
public:
    explicit TRentEdit(const TItemForm &form) : TLeaseEdit(form) { }
    void Build() override
    {
        TLeaseEdit::Build();
        AddRateNote();
    }
};

class TTransferEdit final : public TVoucherEdit<TNonResidentEdit> {
public:
    using TVoucherEdit::TVoucherEdit;

protected:
    void AddField(const TRowField &field) override
    {
        Is(field.property, "SFTGCCYZPZ") ? AddVoucher() : TVoucherEdit::AddField(field);
    }
    void AdjustByVoucher(IIncomeRow &row) override
    {
        auto &transfer = *As<IKRV_FJM_TaxItemCCZRSD>(&row);
        const bool hasVoucher = transfer.SFTGCCYZPZ() == 1;
        transfer.SetSL(ClassifiedRates(row.SDXM(), row.SDYF()).ByVoucher(hasVoucher, transfer.SL()));
        if (hasVoucher)
            return;
        transfer.SetCCYZ({});
        transfer.SetYXKCSF({});
        transfer.SetQT({});
    }
};

} // namespace

std::unique_ptr<TIncomeEdit> NewItemForm(const QString &code)
{
    const TItemForm &layout = FindLayout(Forms(), code);
    std::unique_ptr<TNonResidentEdit> form;
    if (code == QLatin1String("0904"))
        form = std::make_unique<TTransferEdit>(layout);
    else if (code == QLatin1String("0899"))
        form = std::make_unique<TRentEdit>(layout);
    else
        form = std::make_unique<TNonResidentEdit>(layout);
    form->Build();
    return form;
}
