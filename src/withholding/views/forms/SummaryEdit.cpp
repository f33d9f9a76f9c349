/*
 * Builds the entry form for one summed row of an income item and rate. The constructor lays out
 * the groups of fields, and the overrides tell the base form which items and rates can be chosen
 * and which fields can be typed in. The rates come from the manager for the item and month of the
 * current row. Because a month holds one summed row for each rate, the rate can be chosen only
 * while a row is new, and ConfirmNew asks before an existing row is overwritten.
 */
#include "EditLayouts.h"
#include "Forms.h"
#include "controls/forms/Handlers.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/views/IncomeEdit.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItem.h"
#include "withholding/items/TaxItemColumns.h"
#include "withholding/items/TaxItemGroup.h"

namespace {

using F = TRowField;

// The income items that have a field. Deductions are entered where persons have them, and all items have the rest.
constexpr std::pair<const char *, const char *> FieldsOfItems[] = {
    {"BQQTKC.YXKCDSF", "0402 0403 0489"},
    {"LJZXKC", "0101"},
    {"LJSRE", "0101 0109 0402 0403 0489"},
    {"LJZYKCDJZE", "0101 0109 0402 0403 0489"},
    {"LJQTKC", "0101 0109 0402 0403 0489"},
    {"YKJSE", "0101 0109 0402 0403 0489"},
    {"LJFY", "0402 0403 0489"},
    {"LJJCFY", "0101 0402 0403 0111 0489"},
};

// Enters the sums of many persons who are declared together: one row for each income item and rate.
class TFrm_YJYKReportHzEdit final : public TIncomeEdit {
public:
    TFrm_YJYKReportHzEdit(IKRV_YKYJ_TaxItemManager &ofPersons, const QString &functionCode);

protected:
    QStringList Items() const override;
    QString HelpModule() const override { return m_ofPersons.GetSDXM(); }
    QString Subject() const override { return m_ofPersons.GetItemName(); }
    QString WhyNot(IIncomeRow &row, int direction) const override;
    QString Choices(const QString &property) override;
    QString ChoiceCodes(const QString &property) override;
    QString ShownValue(const QString &property) const override;
    bool IsEditable(const QString &property, const QString &sdxm) const override;
    bool ConfirmNew(bool &overwrites) override;

private:
    QStringList Rates(bool names) const;

    // Held by reference, so the manager has to outlive the form. It settles which items are
    // served, while the rows go through Manager() of the base form.
    IKRV_YKYJ_TaxItemManager &m_ofPersons;
    QString m_functionCode;
};

TFrm_YJYKReportHzEdit::TFrm_YJYKReportHzEdit(IKRV_YKYJ_TaxItemManager &ofPersons, const QString &functionCode)
    : TIncomeEdit("frmYJYKReportHzEdit", 4), m_ofPersons(ofPersons), m_functionCode(functionCode)
{
    AddGroup("所得项目");
    AddItemChoice("cbxSDXM");
    AddPeriod();
    AddGroup("收入及费用",
             {{"SRE", "edtSRE", "本期收入"},
              {"LJSRE", "edtLJSRE", "累计收入"},
              {"FY", "edtFY", "本期费用"},
              {"LJFY", "edtLJFY", "累计费用"},
              {"YJCFY", "cbxYJCFY", "减除费用标准", F::Computed},
              {"LJJCFY", "edtLJJCFY", "累计减除费用"}});
    AddGroup("本期专项扣除", DeductionFields("BQZXKC"));
    AddGroup("本期其他扣除",
             {{"BQQTKC.NJ", "edtNJ", "年金"},
              {"BQQTKC.YXKCDSF", "edtYXKCDSF", "允许扣除的税费"},
              {"BQQTKC.QT", "edtQT", "其他"}});
    AddGroup("累计专项附加扣除", DeductionFields("LJZXFJKC"));
    // Labour, author's pay and royalties deduct no donations.
    const QString code = ofPersons.GetSDXM();
    // Decided once from the manager's own item, so the two donation fields are there or missing
    // for as long as the form lives: 0101 gets them, 0402 doesn't.
    const bool deductsDonations = code.startsWith(QLatin1String("01"));
    std::vector<F> others{{"LJZXKC", "edtLJZXKC", "累计专项扣除"}, {"LJQTKC", "edtLJQTKC", "累计其他扣除"}};
    if (deductsDonations) {
        others.push_back({"ZYKCDJZE", "edtZYKCDJZE", "本期准予扣除的捐赠额"});
        others.push_back({"LJZYKCDJZE", "edtLJZYKCDJZE", "累计准予扣除的捐赠额"});
    }
    AddGroup("其他", others);
    AddGroup("税款计算",
             {{"YNSSDE", "edtYNSSDE", "应纳税所得额", F::Computed},
              {"SL", "cbxSL", "税率/预扣率", F::Choice},
              {"SSKCS", "edtSSKCS", "速算扣除数", F::Computed},
              {"YNSE", "edtYNSE", "应纳税额"},
              {"JMSE", "edtJMSE", "减免税额", F::Computed},
              {"YKJSE", "edtYKJSE", "已缴税额"},
              {"YBTSE", "edtYBTSE", "应补(退)税额", F::Computed},
              {"BZ", "edtBZ", "备注", F::Text}});
    // The button belongs to the base form and is found by its object name. The result is used
    // unchecked, so that name has to stay.
    findChild<QAbstractButton *>(QStringLiteral("btnCancel"))->setText(QStringLiteral("取消"));
}

QStringList TFrm_YJYKReportHzEdit::Items() const
{
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    // Only the manager behind this interface serves several items, and there the function code
    // picks which group of them is offered. Every other manager offers just its own item.
    if (!As<IKRV_YKYJ_TaxItemManagerLWBC>(&m_ofPersons))
        return {m_ofPersons.GetSDXM()};
    return m_functionCode == QLatin1String("06-02-02-00")
        ? QStringList{items->GetCode0401(), items->GetCode0499()}
        : QStringList{items->GetCode0402(), items->GetCode0403(), items->GetCode0489()};
}

QString TFrm_YJYKReportHzEdit::WhyNot(IIncomeRow &row, int direction) const
{
    // A direction other than 0 means a step to a neighbouring row, which has to be a summed row to
    // be shown here. An empty answer means that the row can be edited.
    if (direction != 0 && !As<IKRV_YKYJ_TaxItemHZXM>(&row)) {
        return direction > 0 ? QStringLiteral("下一条数据不是汇总申报明细，不能在本页面编辑。")
                             : QStringLiteral("上一条数据不是汇总申报明细，不能在本页面编辑。");
    }
    return m_ofPersons.ServesSDXM(row.SDXM())
        ? QString()
        : QStringLiteral("所得项目基础数据有问题：所得项目为空，请联系主管税务机关！");
}

QStringList TFrm_YJYKReportHzEdit::Rates(bool names) const
{
    QString captions;
    QString values;
    // Both lists come back as text separated by commas. Choices and ChoiceCodes each hand out one
    // of them, so caption and value belong together by position alone.
    As<IKRV_YKYJ_TaxItemManagerHZXM>(Manager())->GetSLList(Row()->SDXM(), Row()->SDYF(), captions, values);
    return (names ? captions : values).split(u',', Qt::SkipEmptyParts);
}

QString TFrm_YJYKReportHzEdit::Choices(const QString &)
{
    return Rates(true).join(QStringLiteral("\r\n"));
}

QString TFrm_YJYKReportHzEdit::ChoiceCodes(const QString &)
{
    return Rates(false).join(QStringLiteral("\r\n"));
}

QString TFrm_YJYKReportHzEdit::ShownValue(const QString &property) const
{
    if (property != QLatin1String("SL"))
        return TIncomeEdit::ShownValue(property);
    // The choice knows its entries by the text of the rate, so the stored amount is matched back
    // to that text: with 20 stored, the entry "20" is returned. A rate that isn't in the list
    // shows as empty.
    for (const QString &rate : Rates(false)) {
        if (Money(rate.toInt()) == Row()->SL())
            return rate;
    }
    return {};
}

bool TFrm_YJYKReportHzEdit::IsEditable(const QString &property, const QString &sdxm) const
{
    // The order of the tests matters. The rate depends on the mode alone, then the month can close
    // a field for all items, and only after that does the item count.
    if (property == QLatin1String("SL"))
        return Mode() == fmNew;
    if (!TaxItemColumns::IsOpenIn(property, GlobalSystemBusinessInfo()->SDYF()))
        return false;
    // A field in the table is decided by the table alone: LJZXKC is open for 0101 and closed for
    // 0402, whatever the item's group says.
    for (const auto &[field, items] : FieldsOfItems) {
        if (property == QLatin1String(field))
            return QString::fromLatin1(items).split(u' ').contains(sdxm);
    }
    const TaxItemGroup *const group = TaxItemGroups::Find(sdxm);
    // The group knows the last part of a name: "BQQTKC.NJ" is looked up as "NJ". Without a dot
    // lastIndexOf gives -1, so the whole name is used. An item without a group leaves the field
    // open.
    return !group || group->Has(QStringView(property).mid(property.lastIndexOf(u'.') + 1));
}

bool TFrm_YJYKReportHzEdit::ConfirmNew(bool &overwrites)
{
    // Sets overwrites when the row exists already. A failed lookup refuses the new row, since
    // nobody could tell whether it would replace something.
    if (Manager()->LoadExistData(Row(), overwrites) != 0) {
        GlobalUIService()->ShowError(Manager()->GetErrorInfo()->GetMessage());
        return false;
    }
    return !overwrites || GlobalUIService()->Confirm(QStringLiteral("已经存在该税率的本月汇总申报数据，是否覆盖？"));
}

} // namespace

std::unique_ptr<TIncomeEdit> NewReportHzEdit(IKRV_YKYJ_TaxItemManager *manager, const QString &functionCode)
{
    // The manager is dereferenced here, so it can't be null.
    return std::make_unique<TFrm_YJYKReportHzEdit>(*manager, functionCode);
}
