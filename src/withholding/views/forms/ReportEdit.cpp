#include "EditLayouts.h"
#include "Forms.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/Withholding.h"
#include "income/views/ForeignPayEdit.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISysConfig.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItem.h"
#include "law/TaxLaw.h"
#include "withholding/items/TaxItemColumns.h"
#include "withholding/items/TaxItemGroup.h"

#include <QApplication>
#include <QLabel>

namespace {

const QString PleaseChoose = QStringLiteral("－请选择－\r\n");
const QString Confirmed60000 = QStringLiteral("上年各月均有申报且全年收入不超过6万元");
const QString Yes = QStringLiteral("1");
const QString No = QStringLiteral("0");

QString Month()
{
    return GlobalSystemBusinessInfo()->SDYF();
}

QStringList Formulas()
{
    return GetSYGSCodeDict()->GetCodeList().split(QStringLiteral("\r\n"), Qt::SkipEmptyParts);
}

QString NamesOf(const IBaseCodeDict &dictionary, std::initializer_list<const char *> codes)
{
    QString names = PleaseChoose;
    for (const char *code : codes)
        names += dictionary.GetNameByCode(QString::fromLatin1(code)) + QStringLiteral("\r\n");
    return names;
}

bool IsHigh(const TEditLayout &layout)
{
    return layout.groups.size() > 4;
}

// Enters one person's income of the month. What an income item shows stands in its layout; here are the rules of single
// items.
class TFrm_YJYKReportEdit final : public TForeignPayEdit {
public:
    explicit TFrm_YJYKReportEdit(const TEditLayout &layout);

protected:
    QStringList Items() const override;
    QString ItemOf(const INsrItem &person) const override;
    QString HelpModule() const override { return Manager()->GetSDXM(); }
    QString Subject() const override { return Manager()->GetItemName(); }
    QString WhyNot(IIncomeRow &row, int direction) const override;
    void StartItem(IIncomeRow &row) override;
    void RowLoaded() override;
    QString Choices(const QString &property) override;
    QString ChoiceCodes(const QString &property) override;
    QString ShownValue(const QString &property) const override;
    bool IsEditable(const QString &property, const QString &sdxm) const override;
    bool CheckEntered() override;

private:
    bool Is(const char *code) const { return qstrcmp(m_layout.code, code) == 0; }
    IKRV_YKYJ_TaxItem &Item() const { return *As<IKRV_YKYJ_TaxItem>(Row()); }
    void WatchPayout();
    void WatchYears();
    void ShowCaps();

    const TEditLayout &m_layout;
    QLabel *m_caps = nullptr;
    QLabel *m_interns = nullptr;
    QString m_remark; // as it is stored
    QString m_payout; // annuities: whether it is paid at once; empty until somebody says
    bool m_deductionsOpen = true;
};

TFrm_YJYKReportEdit::TFrm_YJYKReportEdit(const TEditLayout &layout)
    : TForeignPayEdit("frmYJYKReportEdit", layout.columns, IsHigh(layout)), m_layout(layout)
{
    if (IsHigh(layout))
        AddGroup("基础信息");
    AddPerson();
    const bool isLabour = Is("0401") || Is("0402");
    if (isLabour) {
        AddGroup("所得项目");
        AddItemChoice("cbxSDXM", Is("0402") ? 1 : 2);
        if (Is("0402")) {
            m_interns = new QLabel(QStringLiteral("（其他连续劳务报酬适用于实习学生）"));
            m_interns->setObjectName(QStringLiteral("lblHint"));
            AddCell({}, m_interns, 2);
        }
    } else {
        AddItemChoice("cbxSDXM", 0);
    }
    for (const TEditGroup &group : layout.groups) {
        AddGroup(group.caption);
        for (const TRowField &field : group.fields) {
            AddFields({field});
            if (qstrcmp(field.property, "SRE") == 0 && (Is("0101") || Is("0109")))
                AddDetailButton(Is("0101") ? "btnLLMX_GZXJ" : "btnLLMX_GQJL");
        }
        if (&group != &layout.groups.front())
            continue;
        if (HasFormula())
            AddFormulaHelp("居民身份证的无需选择。如不能确定适用公式，可点击%1进行系统引导", 1);
        AddReplaced(HasFormula());
    }
    m_caps = AddNote(Is("0108") ? "lblTipsJCHT" : "lblCaps", Look::WarningText);
    findChild<QAbstractButton *>(QStringLiteral("btnCancel"))->setText(QStringLiteral("取消"));
    if (Is("0110"))
        WatchPayout();
    if (Is("0111"))
        WatchYears();
}

QStringList TFrm_YJYKReportEdit::Items() const
{
    const Ref<ISDXMCodeDict> items = GetSDXMCodeDict();
    if (Is("0401")) {
        return TaxLaw::LegalAid.HoldsIn(Month())
            ? QStringList{items->GetCode0401(), items->GetCode0404(), items->GetCode0499()}
            : QStringList{items->GetCode0401(), items->GetCode0499()};
    }
    if (Is("0402")) {
        return TaxLaw::FirstJobs.HoldsIn(Month())
            ? QStringList{items->GetCode0402(), items->GetCode0403(), items->GetCode0489()}
            : QStringList{items->GetCode0402(), items->GetCode0403()};
    }
    return {Manager()->GetSDXM()};
}

// Agents, brokers and interns have an income item each.
QString TFrm_YJYKReportEdit::ItemOf(const INsrItem &person) const
{
    if (Is("0401"))
        return {};
    if (!Is("0402"))
        return Manager()->GetSDXM();
    const QString item = ContinuousLabourOf(person.RZSGLX());
    return Items().contains(item) ? item : QString();
}

QString TFrm_YJYKReportEdit::WhyNot(IIncomeRow &row, int direction) const
{
    if (direction != 0 && As<IKRV_YKYJ_TaxItemHZXM>(&row)) {
        return direction > 0 ? QStringLiteral("下一条数据是汇总申报明细，不能在本页面编辑。")
                             : QStringLiteral("上一条数据是汇总申报明细，不能在本页面编辑。");
    }
    return Manager()->IsOwnSDXM(row.SDXM())
        ? QString()
        : QStringLiteral("所得项目基础数据有问题：所得项目为空，请联系主管税务机关！");
}

void TFrm_YJYKReportEdit::StartItem(IIncomeRow &row)
{
    auto *const incentives = As<IKRV_YKYJ_TaxItemManagerGQJL>(Manager());
    if (incentives && incentives->PrepareGQJL(&row) != 0)
        GlobalUIService()->ShowError(Manager()->GetErrorInfo()->GetMessage());
}

void TFrm_YJYKReportEdit::RowLoaded()
{
    m_remark = Row()->BZ();
    if (Is("0110"))
        m_payout = Item().SFYCXLQ() ? Yes : Item().LQFS().isEmpty() ? QString() : No;
    IKRV_YKYJ_CategoryManager *const categories = GetYKYJCategoryManager();
    IKRV_DeclareManager *const declarations = categories ? categories->GetDeclareManager() : nullptr;
    const Ref<IKRV_DeclareInfo> record = declarations ? declarations->GetDeclareInfo() : nullptr;
    // The months after this one were calculated with them.
    m_deductionsOpen = !record || record->SBLX() != dtAmendment || declarations->HasLaterDeclared(record.Get()) != 1;
    ShowCaps();
}

void TFrm_YJYKReportEdit::ShowCaps()
{
    const Ref<IZHCSCodeDict> limits = GetZHCSCodeDict();
    QStringList parts;
    const auto add = [&](const char *text, Money limit) {
        if (!limit.IsZero())
            parts += QString::fromUtf8(text).arg(limit.ToText());
    };
    if (Is("0108")) {
        add("年平均工资为：%1元", limits->GetDDZGNDPJGZ());
    } else if (Is("0101") || Is("0103")) {
        add("公积金可扣除上限为：%1元", limits->GetZYKCGJJBySDYF(Month()));
        add("年金可扣除上限为：%1元", limits->GetZYKCNJBySDYF(Month()));
    }
    m_caps->setText(QStringLiteral("温馨提示：本地区") + parts.join(QStringLiteral("，")));
    m_caps->setHidden(parts.isEmpty());
    if (m_interns)
        m_interns->setHidden(!TaxLaw::FirstJobs.HoldsIn(Month()));
}

QString TFrm_YJYKReportEdit::Choices(const QString &property)
{
    if (property == QLatin1String("SYGS"))
        return FormulaNames(Formulas());
    if (property == QLatin1String("SFYCXLQ"))
        return PleaseChoose + QStringLiteral("是\r\n否\r\n");
    if (property == QLatin1String("LQFS"))
        return NamesOf(*GetNJLQFSCodeDict(), {"01", "02", "03"});
    return property == QLatin1String("LQYY") ? NamesOf(*GetNJLQYYCodeDict(), {"01", "02"}) : QString();
}

QString TFrm_YJYKReportEdit::ChoiceCodes(const QString &property)
{
    if (property == QLatin1String("SYGS"))
        return FormulaCodes(Formulas());
    return property == QLatin1String("SFYCXLQ") ? QStringLiteral("\r\n1\r\n0\r\n")
                                                : QStringLiteral("\r\n01\r\n02\r\n03\r\n");
}

QString TFrm_YJYKReportEdit::ShownValue(const QString &property) const
{
    if (property == QLatin1String("LJKCHJ"))
        return (Item().LJZXFJKCHJ() + Item().GRYLJ()).ToText();
    return property == QLatin1String("SFYCXLQ") ? m_payout : TForeignPayEdit::ShownValue(property);
}

bool TFrm_YJYKReportEdit::IsEditable(const QString &property, const QString &sdxm) const
{
    const QString name = property.mid(property.lastIndexOf(u'.') + 1);
    if (!TaxItemColumns::IsOpenIn(name, Month()))
        return false;
    if (property.startsWith(QLatin1String("LJZXFJKC.")))
        return m_deductionsOpen;
    if (name == QLatin1String("SYYLBX"))
        return GlobalSysConfig()->CanSyylbxUse();
    if (name == QLatin1String("LQFS"))
        return m_payout != Yes;
    if (name == QLatin1String("LQYY"))
        return m_payout != No;
    // Legal aid is exempt as a whole.
    const bool isFixed = name == QLatin1String("MSSD") || name == QLatin1String("JMSE");
    return TForeignPayEdit::IsEditable(property, sdxm) && (!isFixed || sdxm != GetSDXMCodeDict()->GetCode0404());
}

void TFrm_YJYKReportEdit::WatchPayout()
{
    auto *const box = static_cast<TKRVComboBox *>(GetDataControl(QStringLiteral("SFYCXLQ")));
    connect(box, &QComboBox::currentIndexChanged, this, [this, box] {
        if (IsFilling() || !Row())
            return;
        m_payout = box->currentData().toString();
        if (m_payout == Yes)
            Item().SetLQFS({});
        else if (m_payout == No)
            Item().SetLQYY({});
        ComputeAndShow(box);
    });
}

// The years are told when the user goes on to another field, not while he closes the form.
void TFrm_YJYKReportEdit::WatchYears()
{
    auto *const years = static_cast<TKRVEdit *>(GetDataControl(QStringLiteral("YEARNUM")));
    connect(
        qApp, &QApplication::focusChanged, this,
        [this, years](const QWidget *from, const QWidget *to) {
            const int count = years->text().toInt();
            if (from != years || !to || !Body()->isAncestorOf(to) || !years->isEnabled() || (count > 0 && count < 100))
                return;
            GlobalUIService()->ShowWarning(QStringLiteral("分摊年度数不能小于等于0或大于99"));
            years->setFocus();
            years->selectAll();
        },
        Qt::QueuedConnection);
}

// The phrase is kept by the list of confirmed persons alone.
bool TFrm_YJYKReportEdit::CheckEntered()
{
    const bool wasConfirmed = m_remark.contains(Confirmed60000);
    const bool isConfirmed = Row()->BZ().contains(Confirmed60000);
    if ((!Is("0101") && !Is("0402")) || wasConfirmed == isConfirmed)
        return true;
    if (isConfirmed) {
        GlobalUIService()->ShowInfo(QStringLiteral("您填写了“%1”备注，请删除（系统会自动生成该文案，您只需通过"
                                                   "【减除费用扣除确认】功能确认名单即可）。")
                                        .arg(Confirmed60000));
    } else {
        GlobalUIService()->ShowInfo(QStringLiteral("您删除了“%1”的备注，该文案系统会自动调整，您只需通过"
                                                   "【减除费用扣除确认】功能确认名单即可。")
                                        .arg(Confirmed60000));
        Row()->SetBZ(Row()->BZ() + Confirmed60000);
        ComputeAndShow();
    }
    GetDataControl(QStringLiteral("BZ"))->setFocus();
    return false;
}

} // namespace

std::unique_ptr<TIncomeEdit> NewReportEdit(IKRV_YKYJ_TaxItemManager *manager, const QString &)
{
    return std::make_unique<TFrm_YJYKReportEdit>(EditLayoutOf(manager->GetSDXM()));
}
