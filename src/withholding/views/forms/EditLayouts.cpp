#include "EditLayouts.h"

#include "withholding/items/TaxItemColumns.h"
#include "withholding/items/TaxItemGroup.h"

namespace {

using F = TRowField;

constexpr F CommercialHealth(const char *control)
{
    return {"BQQTKC.SYJKBX", control, "商业健康保险"};
}

constexpr F DeferredPension(const char *control)
{
    return {"BQQTKC.SYYLBX", control, "税延养老保险"};
}

} // namespace

std::vector<TRowField> DeductionFields(const char *group)
{
    std::vector<F> fields;
    const auto add = [&](const char *ofGroup, const char *name, const F &field) {
        if (qstrcmp(ofGroup, group) == 0 && TaxItemGroups::Wages.IsEntered(QString::fromLatin1(name)))
            fields.push_back(field);
    };
#define AMOUNT(Name, Group, Use, Caption, Items, ...)                                                                  \
    add(Group, #Name,                                                                                                  \
        {Group "." #Name, TaxItemColumn::IsOfYear(TaxItemColumn::Use) ? "edt" #Name "LJ" : "edt" #Name, Caption});
#define COUNT(...)
#define TEXT(...)
#define SHARED(...)
#include "interfaces/withholding/TaxItemColumns.def"
    return fields;
}

namespace {

std::vector<F> With(std::vector<F> fields, std::initializer_list<F> more)
{
    fields.insert(fields.end(), more);
    return fields;
}

// What stands at the end of every form.
std::vector<F> Rest(const char *donation, const char *reduction, const char *withheld, const char *note)
{
    std::vector<F> fields;
    if (donation)
        fields.push_back({"ZYKCDJZE", donation, "准予扣除的捐赠额"});
    fields.push_back({"JMSE", reduction, "减免税额"});
    fields.push_back({"YKJSE", withheld, "已缴税额", F::Computed});
    fields.push_back({"BZ", note, "备注", F::Text});
    return fields;
}

TEditLayout LumpSum(const char *code, const char *income)
{
    return {
        code,
        3,
        {{"收入及免税", {{"SRE", "edtSRE", income}, {"MSSD", "edtMSSD", "免税收入"}}},
         {"本期其他扣除", {{"BQQTKC.QT", "edtQT1", "其他"}, {"BQQTKC.BQQTKCHJ", "edtBQQTKCHJ1", "小计", F::Computed}}},
         {"其他", Rest("edtZYKCDJZE3", "edtJMSE1", "edtYKJSE1", "edtBZ1")}}};
}

TEditLayout Royalty(const char *code)
{
    return {
        code,
        3,
        {{"收入及免税",
          {{"SRE", "edtSRE", "收入"}, {"MSSD", "edtMSSD", "免税收入"}, {"FY", "edtFY", "费用", F::Computed}}},
         {"本期其他扣除", {{"BQQTKC.QT", "edtQT1", "其他"}, {"BQQTKC.BQQTKCHJ", "edtBQQTKCHJ1", "小计", F::Computed}}},
         {"其他", Rest(nullptr, "edtJMSE1", "edtYKJSE1", "edtBZ1")}}};
}

// The second kind is taxed on the income since January.
TEditLayout Labour(const char *code, bool cumulative)
{
    std::vector<F> deductions{CommercialHealth("edtSYJKBX3"), DeferredPension("edtSYYLBX3")};
    if (cumulative)
        deductions.push_back({"BQQTKC.ZYCB", "edtZYCB", "展业成本", F::Computed});
    deductions.push_back({"BQQTKC.YXKCDSF", "edtYXKCDSF", "允许扣除的税费"});
    deductions.push_back({"BQQTKC.QT", "edtQT3", "其他"});
    deductions.push_back({"BQQTKC.BQQTKCHJ", "edtBQQTKCHJ3", "小计", F::Computed});
    TEditLayout layout{
        code,
        3,
        {{"收入及免税",
          {{"SRE", "edtSRE", "收入"}, {"FY", "edtFY", "费用", F::Computed}, {"MSSD", "edtMSSD", "免税收入"}}},
         {"本期其他扣除", deductions}}};
    std::vector<F> rest = Rest(nullptr, "edtJMSE3", "edtYKJSE3", "edtBZ3");
    if (cumulative) {
        layout.groups.push_back(
            {"累计扣除",
             {{"GRYLJ", "edtGRYLJ3", "个人养老金", F::Computed}, {"LJKCHJ", "edtLJKCHJ", "小计", F::Computed}}});
        rest.insert(rest.begin(), {"JCFY", "cbxJCFY1", "减除费用标准", F::Computed});
    }
    layout.groups.push_back({"其他", rest});
    return layout;
}

const std::vector<TEditLayout> &Layouts()
{
    static const std::vector<TEditLayout> layouts{
        {"0101",
         3,
         {{"收入及免税",
           {{"SYGS", "cbxSYGS_GZXJ", "适用公式", F::Choice, 2},
            {"SRE", "edtSRE_GZXJ", "本期收入"},
            {"MSSD", "edtMSSD_GZXJ", "本期免税收入"}}},
          {"本期专项扣除", With(DeductionFields("BQZXKC"), {{"BQZXKC.BQZXKCHJ", "edtBQZXKCHJ", "小计", F::Computed}})},
          {"本期其他扣除",
           With(DeductionFields("BQQTKC"),
                {{"BQQTKC.QT", "edtQT", "其他"}, {"BQQTKC.BQQTKCHJ", "edtBQQTKCHJ", "小计", F::Computed}})},
          {"累计专项附加扣除及个人养老金",
           With(DeductionFields("LJZXFJKC"),
                {{"GRYLJ", "edtGRYLJ", "个人养老金", F::Computed}, {"LJKCHJ", "edtZXFJKCHJLJ", "小计", F::Computed}})},
          {"其他",
           {{"ZYKCDJZE", "edtZYKCDJZE", "准予扣除的捐赠额"},
            {"JMSE", "edtJMSE", "减免税额"},
            {"JCFY", "cbxJCFY", "减除费用标准", F::Computed},
            {"YKJSE", "edtYKJSE", "已缴税额", F::Computed},
            {"BZ", "edtBZ", "备注", F::Text}}}}},
        {"0103",
         3,
         {{"收入及减除费用", {{"SRE", "edtSRE", "全年一次性奖金额"}, {"MSSD", "edtMSSD", "免税收入"}}},
          {"本期其他扣除", {{"BQQTKC.QT", "edtQT", "其他"}, {"BQQTKC.BQQTKCHJ", "edtBQQTKCHJ", "小计", F::Computed}}},
          {"其他", Rest("edtZYKCDJZE", "edtJMSE", "edtYKJSE", "edtBZ")}}},
        {"0107",
         3,
         {{"收入及减除费用",
           {{"SRE", "edtNTBC_SRE", "一次性补偿收入"},
            {"FTYFS", "edtNTBC_FTYFS", "分摊月份数", F::Count},
            {"FTYSRE", "edtNTBC_YFTSRE", "月分摊收入", F::Computed},
            {"MSSD", "edtNTBC_MSSD", "免税收入"},
            {"JCFY", "edtNTBC_JCFY", "减除费用", F::Computed}}},
          {"本期其他扣除",
           {{"BQQTKC.QT", "edtNTBC_QT", "其他"}, {"BQQTKC.BQQTKCHJ", "edtNTBC_QTHJ", "小计", F::Computed}}},
          {"其他", Rest("edtNTBC_ZYKCJZE", "edtNTBC_JMSE", "edtNTBC_YKJSE", "edtNTBC_BZ")}}},
        LumpSum("0108", "一次性补偿收入"),
        {"0109",
         2,
         {{"收入及免税",
           {{"SYGS", "cbxSYGS_GQJL", "适用公式", F::Choice, 2},
            {"SRE", "edtSRE_GQJL", "本月股权激励收入"},
            {"LJSRE", "edtLJSRE_GQJL", "本年累计股权激励收入(不含本月)"},
            {"MSSD", "edtMSSD_GQJL", "本年累计免税收入"}}},
          {"其他",
           {{"BQQTKC.QT", "edtQT_GQJL", "本年累计其他"},
            {"ZYKCDJZE", "edtZYKCDJZE_GQJL", "本年累计准予扣除的捐赠额"},
            {"JMSE", "edtJMSE_GQJL", "本年累计减免税额"},
            {"YKJSE", "edtYKJSE_GQJL", "本年累计已缴税额"},
            {"BZ", "edtBZ_GQJL", "备注", F::Text}}}}},
        {"0110",
         3,
         {{"收入及免税",
           {{"SRE", "edtNJLQ_SRE", "年金领取收入额"},
            {"YWSJFE", "edtYWSJFE", "已完税缴费额"},
            {"QBJFE", "edtQBJFE", "全部缴费额"},
            {"MSSD", "edtNJLQ_MSSD", "免税收入"},
            {"SFYCXLQ", "cbxSFYCXLQ", "是否一次性领取", F::Choice},
            {"LQFS", "cbxLQFS", "领取方式", F::Choice},
            {"LQYY", "cbb_LQYY", "领取原因", F::Choice}}},
          {"本期其他扣除",
           {CommercialHealth("edtNJLQ_SYJKBX"),
            DeferredPension("edtNJLQ_SYYLBX"),
            {"BQQTKC.QT", "edtNJLQ_QT", "其他"},
            {"BQQTKC.BQQTKCHJ", "edtNJLQ_BQQTKCHJ", "小计", F::Computed}}},
          {"其他", Rest("edtNJLQ_ZYKCDJZE", "edtNJLQ_JMSE", "edtNJLQ_YJSE", "edtNJLQ_BZ")}}},
        {"0111",
         3,
         {{"收入及减除费用",
           {{"SRE", "edtSRE", "一次性补贴收入"},
            {"MSSD", "edtMSSD", "免税收入"},
            {"YEARNUM", "edtTQTX_YearNum", "分摊年度数", F::Count},
            {"NJJCFY", "edtTQTX_NJJCFY", "年均减除费用", F::Computed},
            {"JCFY", "edtTQTX_JCFY", "减除费用", F::Computed}}},
          {"本期其他扣除",
           {{"BQQTKC.QT", "edtTQTX_QT", "其他"}, {"BQQTKC.BQQTKCHJ", "edtTQTX_BQQTKCHJ", "小计", F::Computed}}},
          {"其他", Rest("edtTQTX_ZYKCDJZE", "edtTQTX_JMSE", "edtTQTX_YJSE", "edtTQTX_BZ")}}},
        Labour("0401", false),
        Labour("0402", true),
        Royalty("0501"),
        Royalty("0601"),
    };
    return layouts;
}

} // namespace

const TEditLayout &EditLayoutOf(const QString &code)
{
    static const TEditLayout plain = LumpSum("", "收入"); // for whatever needs no more
    const auto layout =
        std::ranges::find(Layouts(), code, [](const TEditLayout &each) { return QLatin1StringView(each.code); });
    return layout != Layouts().end() ? *layout : plain;
}
