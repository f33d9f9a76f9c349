/*
 * Keeps one table entry for each kind of classified income and finds it by function code. An entry
 * mixes plain data, such as form names and field lists, with function pointers for the manager and
 * the item codes; these are called only when a caller wants them, so building the table asks no
 * service. The table is built at the first lookup and isn't changed afterwards, so a pointer that
 * FindIncomeForm returns stays valid while the program runs.
 */
#include "IncomeForms.h"

#include "frame/services/ClassifiedIncome.h"
#include "frame/services/CodeDictService.h"

namespace {

using F = TIncomeField;

// Where kind and unit are left out, the defaults of TIncomeField apply: Amount and an empty unit.
constexpr F Income{"SRE", "edtEdtSRE", "收入"};
constexpr F Exempt{"MSSD", "edtEdtMSSD", "免税收入"};
constexpr F Donation{"ZYKCJZE", "edtEdtZYKCJZE", "准予扣除的捐赠额"};
constexpr F Deducted{"KCJJCXMHJ", "edtEdtKCJJCXMHJ", "扣除及减除项目合计", F::Computed};
constexpr F Allowed{"YXKCSF", "edtEdtYXKCSF", "允许扣除的税费"};
constexpr F Note{"BZ", "edtEdtBZ", "备注", F::Text};

// Puts the eight common fields behind those passed in, so the order of the arguments is the order
// of the result. Interest passes JJBL and gets nine fields, the other kinds get eight.
std::vector<F> Tax(std::vector<F> first = {})
{
    // The control can't be derived from the property: YKJSE sits in edtEdtYSBSE and YBTSE in
    // edtEdtSJYNSE.
    const F common[] = {
        {"YNSSDE", "edtEdtYNSSDE", "应纳税所得额", F::Computed},   {"SL", "cbbEdtSL", "税率", F::Choice, "%"},
        {"YNSE", "edtEdtYNSE", "应纳税额", F::Computed},           {"JMSE", "edtEdtJMSE", "减免税额"},
        {"YINGKJSE", "edtEdtYingKJSE", "应扣缴税额", F::Computed}, {"YKJSE", "edtEdtYSBSE", "已缴税额", F::Computed},
        {"YBTSE", "edtEdtSJYNSE", "应补（退）税额", F::Computed},  Note,
    };
    first.insert(first.end(), std::begin(common), std::end(common));
    return first;
}

// With the accessor as a template argument, each instance is a plain function whose address fits
// TIncomeForm::manager, even if the accessor returns a pointer to a derived interface.
template <auto Accessor>
IIncomeItemManager *Manager()
{
    return Accessor();
}

// Stands in for a null pointer, so exempt can be called for each form without a check.
QStringList None()
{
    return {};
}

// Designated initializers must follow the member order of TIncomeForm; a member that is moved
// there has to move in all four entries.
const std::vector<TIncomeForm> &Forms()
{
    static const std::vector<TIncomeForm> forms = {
        {
            .functionCode = "05-02-01-00",
            .list = "frmLGHList",
            .editor = "frmLGHEdit",
            .manager = &Manager<&KRV_FLSD_TaxItemManagerLGH>,
            .items =
                [] {
                    const auto dict = GetSDXMCodeDict();
                    return QStringList{dict->GetCode0701(), dict->GetCode0702(), dict->GetCode0703(),
                                       dict->GetCode0704(), dict->GetCode0705(), dict->GetCode0706(),
                                       dict->GetCode0709(), dict->GetCode0799()};
                },
            .exempt =
                [] {
                    // These three codes are also among the items above, as exempt names a part of
                    // items.
                    const auto dict = GetSDXMCodeDict();
                    return QStringList{dict->GetCode0704(), dict->GetCode0705(), dict->GetCode0706()};
                },
            .summaryCode = "0700",
            .income = {Income, Exempt},
            .deductions = {Donation, Deducted},
            .tax = Tax({{"JJBL", "cbbEdtJJBL", "减按计税比例", F::Choice, "%"}}),
        },
        {
            .functionCode = "05-02-02-00",
            .list = "frmQTCCZL",
            .editor = "frmQTCCZLEdit",
            .manager = &Manager<&KRV_FLSD_TaxItemManagerCCZL>,
            .items =
                [] {
                    return QStringList{GetSDXMCodeDict()->GetCode0801(), GetSDXMCodeDict()->GetCode0899()};
                },
            .exempt = &None,
            .summaryCode = "",
            .income = {Income, Exempt},
            .deductions = {Allowed, {"JCFY", "edtEdtFYKCBZ", "减除费用", F::Computed}, Donation, Deducted},
            .tax = Tax(),
        },
        {
            .functionCode = "05-02-03-00",
            .list = "frmCCZRSD",
            .editor = "frmCCZRSDEdit",
            .manager = &Manager<&KRV_FLSD_TaxItemManagerCCZRSD>,
            .items =
                [] {
                    const auto dict = GetSDXMCodeDict();
                    return QStringList{dict->GetCode0904(), dict->GetCode0905(), dict->GetCode0999()};
                },
            .exempt = &None,
            .summaryCode = "",
            .income = {Income, Exempt},
            .deductions = {{"CCYZ", "edtEdtCCYZ", "财产原值"},
                           Allowed,
                           {"QT", "edtEdtQT", "其他"},
                           {"TZDK", "edtEdtTZDK", "投资抵扣"},
                           Donation,
                           Deducted},
            .tax = Tax(),
        },
        {
            .functionCode = "05-02-06-00",
            .list = "frmORSDList",
            .editor = "frmORSDEdit",
            .manager = &Manager<&KRV_FLSD_TaxItemManagerORSD>,
            .items =
                [] {
                    const auto dict = GetSDXMCodeDict();
                    return QStringList{dict->GetCode1001(), dict->GetCode1002(), dict->GetCode1003(),
                                       dict->GetCode1004(), dict->GetCode1005(), dict->GetCode1006(),
                                       dict->GetCode1008(), dict->GetCode1099()};
                },
            .exempt =
                [] {
                    // The first four of the eight items; income of the other four isn't exempt as
                    // a whole.
                    const auto dict = GetSDXMCodeDict();
                    return QStringList{dict->GetCode1001(), dict->GetCode1002(), dict->GetCode1003(),
                                       dict->GetCode1004()};
                },
            .summaryCode = "1000",
            .income = {Income, Exempt},
            .deductions = {Donation, Deducted},
            .tax = Tax(),
        },
    };
    return forms;
}

} // namespace

const TIncomeForm *FindIncomeForm(const QString &functionCode)
{
    // The comparison is exact, dashes included: "05-02-03-00" gives the third entry, while
    // "05-02-04-00" matches none and gives null.
    for (const TIncomeForm &form : Forms()) {
        if (functionCode == QLatin1String(form.functionCode))
            return &form;
    }
    return nullptr;
}
