#include "RowGrid.h"
#include "controls/fields/KRVComboBox.h"
#include "controls/fields/KRVEdit.h"
#include "controls/fields/KRVLabel.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/PropertyText.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QBoxLayout>
#include <QSignalBlocker>

namespace {

using Column = TRowColumn;
using namespace RowColumns;

constexpr Column Elders[] = {
    Of(Number, 60),
    {"姓名", 120, "XM", Text, NotVerified},
    {"身份证件类型", 120, "ZZLX", Code, NotVerified},
    {"身份证件号码", 175, "ZZHM", Text, NotVerified},
    {"国籍(地区)", 120, "GJDQ", Code, WithChoice},
    IdentityState,
    {"关系", 140, "YNSRGX", Code, Always},
    {"出生日期", 100, "CSRQ", Day, NotFromCard},
    CountsFrom,
    CountsTo,
    Collector,
    LastChange,
    Remark,
    ReportState,
};
constexpr Column CoSupporters[] = {
    {"姓名", 120, "XM", Text, Always},
    {"身份证件类型", 120, "ZZLX", Code, Always},
    {"身份证件号码", 175, "ZZHM", Text, Always},
    {"国籍(地区)", 120, "GJDQ", Code, WithChoice},
    {"更新时间", 100, "GXSJ", Changed},
    Of(Collector, 180),
    ReportState,
};

// Who has an identity card is taken for what nearly all are: a parent.
bool IsByCard(const IKRV_ZXFJKC_SBMXB &row, const QString &property)
{
    return (property == QLatin1String("ZZLX") || property == QLatin1String("ZZHM"))
        && row.ZZLX() == QLatin1String("201") && !row.ZZHM().isEmpty();
}

const TRowKind ElderKind = {.kind = TDeductionKind::SYLR,
                            .columns = Elders,
                            .newRow = [] { return GetZXFJKCSYLRManager()->NewDetail(); },
                            .changed =
                                [](IKRV_ZXFJKC_SBMXB &row, const QString &property) {
                                    if (IsByCard(row, property) && row.YNSRGX().isEmpty())
                                        row.SetYNSRGX(GetRelationShipCodeDict()->GetParentsCode());
                                }};
const TRowKind CoSupporterKind = {.kind = TDeductionKind::GTSYR,
                                  .columns = CoSupporters,
                                  .newRow = [] { return GetZXFJKCSYLRManager()->NewCoSupporter(); },
                                  .isMarked = false};

// The elders, who shares their support, and how.
class TElderForm final : public TGridForm {
public:
    TElderForm()
        : TGridForm(DeductionGroup::SYLR, GetZXFJKCSYLRManager(),
                    {{&ElderKind, "被赡养人信息"}, {&CoSupporterKind, "共同赡养人信息", "btnAdd1", "btnDelete1"}}),
          m_yes(new TKRVRadioButton), m_no(new TKRVRadioButton), m_sharing(new TKRVComboBox), m_amount(new TKRVEdit)
    {
        auto *const line = new QHBoxLayout;
        line->setSpacing(Look::Gap);
        const auto add = [&](const char *caption, QWidget *field, const char *name) {
            auto *const label = new TKRVLabel(QString::fromUtf8(caption));
            label->SetMarked(true);
            label->setBuddy(field);
            field->setObjectName(QLatin1String(name));
            line->addWidget(label);
            line->addWidget(field);
            return label;
        };
        m_yes->setText(QStringLiteral("是"));
        m_no->setText(QStringLiteral("否"));
        add("是否独生子女：", m_yes, "RBtnYes");
        m_no->setObjectName(QStringLiteral("RBtnNo"));
        line->addWidget(m_no);
        line->addSpacing(2 * Look::Gap);
        m_sharingLabel = add("分摊方式：", m_sharing, "cbxFTFS");
        line->addSpacing(2 * Look::Gap);
        add("本年度月扣除金额：", m_amount, "edtBNDYKCJE");
        line->addStretch();
        m_sharing->setMinimumWidth(170);
        for (const Codes::Entry &entry : Codes::Of(CodeList::Sharing))
            m_sharing->addItem(entry.name, entry.code);
        m_amount->SetInputStyle(TKRVEdit::IsFloat);
        m_amount->SetDecimalLength(2);
        m_amount->setMaxLength(40);
        static_cast<QBoxLayout *>(layout())->insertLayout(0, line);
        for (const TRowGrid *grid : {Grids()[1], Grids()[0]})
            ReachBehind(m_amount, grid);

        connect(m_yes, &QAbstractButton::clicked, this, [this] {
            Header().SetNSRSF(GetNSRSFCodeDict()->GetOnlyChildCode());
            Header().SetFTFS(QStringLiteral("-1"));
            Header().SetYKCJE(GetZXFJKCSYLRManager()->GetMonthlyLimit(Year()));
            HeaderChanged();
        });
        connect(m_no, &QAbstractButton::clicked, this, [this] {
            Header().SetNSRSF(GetNSRSFCodeDict()->GetNotOnlyChildCode());
            Header().SetFTFS({});
            Header().SetYKCJE({});
            HeaderChanged();
        });
        connect(m_sharing, &QComboBox::currentIndexChanged, this, [this](int index) {
            Header().SetFTFS(m_sharing->itemData(index).toString());
            SetChanged();
        });
        connect(m_amount, &QLineEdit::textChanged, this, [this] {
            const Money amount = Money::FromDouble(m_amount->Value());
            if (amount == Header().YKCJE())
                return;
            Header().SetYKCJE(amount);
            SetChanged();
        });
    }

    // How something is shared matters as soon as there is somebody to support, or to share with.
    bool IsChanged() const override
    {
        const int persons = Header().GetDetails()->GetCount() + Header().GetOtherDetails()->GetCount();
        return TGridForm::IsChanged() && (persons > 0 || !Header().GXSJ().isEmpty());
    }

protected:
    void Load(IKRV_ZXFJKC_ZRRXXItem &item) override
    {
        TGridForm::Load(item);
        if (Header().NSRSF().isEmpty()) { // most who fill this in for the first time share nothing
            Header().SetNSRSF(GetNSRSFCodeDict()->GetNotOnlyChildCode());
        }
        ShowHeader();
        if (Mode() != EditMode::Browse)
            Adjust(item);
    }
    void Refresh() override
    {
        TGridForm::Refresh();
        ShowHeader();
    }

private:
    bool IsOnlyChild() const { return Header().NSRSF() == GetNSRSFCodeDict()->GetOnlyChildCode(); }
    void HeaderChanged()
    {
        SetChanged();
        ShowHeader();
    }

    void ShowHeader()
    {
        const QSignalBlocker sharing(m_sharing), amount(m_amount);
        const bool isOpen = Mode() != EditMode::Browse && !Header().IsCollectedByTaxpayer();
        const bool isOnly = IsOnlyChild();
        (isOnly ? m_yes : m_no)->setChecked(true);
        m_yes->setEnabled(isOpen);
        m_no->setEnabled(isOpen);
        m_sharingLabel->SetMarked(!isOnly);
        m_sharing->setCurrentIndex(m_sharing->findData(Header().FTFS()));
        m_sharing->setEnabled(isOpen && !isOnly);
        m_amount->setEnabled(isOpen && !isOnly);
        if (Header().YKCJE().IsZero())
            m_amount->clear();
        else
            m_amount->SetNumberText(Header().YKCJE().ToText());
    }

    // An elder counts from the month in which he turns 60. Rows that say otherwise are put right and stored at once.
    void Adjust(IKRV_ZXFJKC_ZRRXXItem &item)
    {
        QDate former;
        for (int index = 0; index < Header().GetDetails()->GetCount(); ++index) {
            auto &row = *Header().GetDetails()->At<IKRV_ZXFJKC_SBMXB>(index);
            const QDate before = row.KCYXQQ();
            if (row.CJLY() == QLatin1String("0"))
                continue;
            row.SetWindow();
            if (row.KCYXQQ().year() == before.year() && row.KCYXQQ().month() == before.month())
                continue;
            former = before;
            if (!row.JLID().isEmpty() || row.CZBZ() == dmDeleted)
                row.SetCZBZ(dmModified);
        }
        if (!former.isValid())
            return;
        IKRV_ZXFJKC_ZrrXXManager *const manager = GetZXFJKCZrrXXManager();
        const Ref<IKRV_ZXFJKC_ZRRXXItem> adjusted = manager->NewItem();
        adjusted->SetNsr(item.GetNsr());
        adjusted->SetBSND(item.BSND());
        adjusted->SetHeader(DeductionGroup::SYLR, &Header());
        if (manager->SavePerson(adjusted.Get()) != 0)
            return GlobalUIService()->ShowInfo(manager->GetErrorInfo()->GetMessage());
        TGridForm::Refresh();
        GlobalUIService()->ShowInfo(
            QStringLiteral("根据相关政策，赡养老人的扣除有效期起为年满60周岁的当月，系统已对您之前采集数据中的"
                           "【%1】进行自动调整，请确认。")
                .arg(former.toString(QStringLiteral("yyyyMMdd"))));
    }

    TKRVRadioButton *m_yes;
    TKRVRadioButton *m_no;
    TKRVComboBox *m_sharing;
    TKRVEdit *m_amount;
    TKRVLabel *m_sharingLabel;
};

} // namespace

TKindForm *NewElderForm()
{
    return new TElderForm;
}
